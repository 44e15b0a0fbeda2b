/** The models of a provider while they are edited. */
import { type Join, joinLists, joinRecords } from '../../kernel/join';
import type { LLMModel, LLMProvider, LLMProviderValues } from '../../services/agent/models';

export interface ModelRow extends LLMModel {
  /** Unique within the dialog: a new model has no id yet. */
  _key: string;
}

/**
 * A plain string is a model whose name is known but not whether it sees; an object can tell that
 * too.
 */
type KnownModel = string | { value: string; supports_vision?: boolean };

/** What is known of models by their name, for each kind of provider. */
export const COMMON_MODEL_OPTIONS: Record<string, Record<string, readonly KnownModel[]>> = {
  openai_compatible: {
    chat: [
      { value: 'yl-chat-plus', supports_vision: true },
      { value: 'yl-chat-fast', supports_vision: false },
      { value: 'yl-code', supports_vision: false },
      'yl-chat-mini',
    ],
    embedding: ['yl-embed'],
    asr: ['yl-speech'],
  },
};

export const MODEL_TYPES = ['chat', 'embedding', 'asr'] as const;
export const LIFECYCLES = ['active', 'preview', 'deprecated', 'retired'] as const;
export const API_PROTOCOLS = ['chat_completions', 'responses'] as const;
export const INHERIT = 'inherit';

const CHAT = 'chat';
/**
 * A model without a type counts as a chat model. Comparisons of types go through this, so that an
 * empty type and 'chat' share one default.
 */
const typeOf = ({ model_type }: Pick<LLMModel, 'model_type'>) => model_type || CHAT;
const nameOf = (model: KnownModel) => (typeof model === 'string' ? model : model.value);

export function knownModelNames(providerType: string | undefined, modelType: string | undefined): string[] {
  // A kind of provider without an entry of its own takes the list of openai_compatible: 'new_kind'
  // with 'embedding' gives ['yl-embed']. A type that is not in the list gives no names.
  const kinds = COMMON_MODEL_OPTIONS[providerType ?? ''] ?? COMMON_MODEL_OPTIONS.openai_compatible;
  return (kinds?.[modelType || CHAT] ?? []).map(nameOf);
}

/** Whether a model can read pictures, as far as its name tells. */
export function getModelVisionSupport(
  providerType: string | undefined,
  modelType: string | undefined,
  name: string | undefined,
): 'yes' | 'no' | 'unknown' {
  // Models of other types never read pictures, so their name isn't looked up.
  if ((modelType || CHAT) !== CHAT) return 'no';
  const kinds = COMMON_MODEL_OPTIONS[providerType ?? ''] ?? COMMON_MODEL_OPTIONS.openai_compatible;
  const known = name ? kinds?.chat?.find((model) => nameOf(model) === name) : undefined;
  // 'unknown' is kept apart from 'no' so that callers leave the user's setting alone.
  // 'yl-chat-mini' ends here, since it is listed as a plain string.
  if (typeof known !== 'object' || known.supports_vision === undefined) return 'unknown';
  return known.supports_vision ? 'yes' : 'no';
}

const newModel = {
  model_type: CHAT,
  api_protocol: INHERIT,
  lifecycle: 'active',
  is_default: false,
  is_planner_default: false,
  thinking_enabled: true,
  is_active: true,
  supports_vision: false,
  input_price: 0,
  output_price: 0,
  cached_price: 0,
  currency: 'CNY',
  context_size: 256_000,
  summary_threshold: 70,
};

/**
 * The default key comes from the clock, so rows made within one millisecond would share it.
 * Whoever makes several at once has to pass keys of their own, as newModelsOf does.
 */
export const newRow = (isFirst: boolean, key = `model-${Date.now()}`): ModelRow => ({
  ...newModel,
  _key: key,
  model_name: '',
  display_name: '',
  is_default: isFirst,
});

/** Stored models as rows. What a server leaves out gets its usual value; what it knows better than we do stays. */
export function rowsOf({ models = [] }: Pick<LLMProvider, 'models'>): ModelRow[] {
  return models.map((model, place) => {
    // Empty values are dropped so that they can't overwrite the usual ones below; false and 0
    // count as given and stay. A chat model stored with a context_size of null thus gets 256000,
    // while a price of 0 remains 0.
    const given = Object.entries(model).filter(([, value]) => value !== undefined && value !== null && value !== '');
    // Decides which defaults apply. The order of the spreads matters: general defaults, then the
    // blanks for models that don't chat, then what the server gave.
    const isChat = typeOf(model) === CHAT;
    return {
      ...newModel,
      ...(!isChat && { context_size: null, summary_threshold: null, thinking_enabled: false }),
      ...Object.fromEntries(given),
      display_name: model.display_name ?? '',
      model_name: model.model_name,
      _key: `model-${place}-${Date.now()}`,
    };
  });
}

/**
 * A union of pairs that ties each field to its own type of value, so a price can't be set to a
 * text. The -? keeps undefined out of the union for optional fields.
 */
type Change = { [Field in keyof LLMModel]-?: [field: Field, value: LLMModel[Field]] }[keyof LLMModel];

/** Changes one field of a row, and what follows from it in this and the other rows. */
export function updateModelField<Row extends LLMModel>(
  rows: readonly Row[],
  index: number,
  [field, value]: Change,
  providerType?: string,
): Row[] {
  const before = rows[index];
  // An index outside the list changes nothing. This includes the -1 that findIndex gives in
  // joinModels when a model is gone from the joined list.
  if (!before) return [...rows];
  const changed: Row = { ...before, [field]: value };
  const others = rows.filter((_row, place) => place !== index);
  if (field === 'model_type') {
    // A model that moves to another type keeps its default mark only if that type has none yet;
    // otherwise the type would end up with two.
    const hasDefault = others.some((row) => row.is_default && typeOf(row) === typeOf(changed));
    if (hasDefault) changed.is_default = false;
    if (typeOf(changed) !== CHAT) {
      Object.assign(changed, {
        api_protocol: INHERIT,
        thinking_enabled: false,
        supports_vision: false,
        context_size: null,
        summary_threshold: null,
        is_planner_default: false, // the planner thinks in words
      });
    }
  }
  if (field === 'model_name') {
    // Looks at the changed row, so the new name counts. A name that isn't known leaves the switch
    // as the user set it.
    const support = getModelVisionSupport(providerType, changed.model_type, changed.model_name);
    if (support !== 'unknown') changed.supports_vision = support === 'yes';
  }
  // Turning a default on turns it off elsewhere: is_default among rows of the same type,
  // is_planner_default in all rows. Turning one off touches no other row. Rows that don't change
  // keep their identity.
  return rows.map((row, place) => {
    if (place === index) return changed;
    if (field === 'is_default' && value && typeOf(row) === typeOf(changed)) return { ...row, is_default: false };
    if (field === 'is_planner_default' && value) return { ...row, is_planner_default: false };
    return row;
  });
}

interface FetchedModel {
  name: string;
  display_name?: string;
  context_size?: number;
}

const SMALL_CONTEXT = 4096;

/** The rows for those of a provider's models that are not listed yet. */
export function newModelsOf(rows: readonly ModelRow[], fetched: readonly FetchedModel[]): ModelRow[] {
  // Compared by name, since a fetched model has no id.
  const known = new Set(rows.map(({ model_name }) => model_name));
  return fetched
    .filter(({ name }) => !known.has(name))
    .map(({ name, display_name = '', context_size = SMALL_CONTEXT }, place) => ({
      ...newRow(!rows.length && place === 0, `model-fetch-${Date.now()}-${place}`),
      model_name: name,
      display_name,
      context_size,
    }));
}

export interface ProviderForm {
  name?: string;
  provider_type?: string;
  access_mode?: string;
  default_api_protocol?: string;
  base_url?: string;
  /** Only what was typed: a stored key never comes back. */
  api_key?: string;
  is_active?: boolean;
}

/**
 * Also supplies what a stored provider lacks when providerForm opens it.
 */
export const newProvider: ProviderForm = {
  is_active: true,
  provider_type: 'openai_compatible',
  access_mode: 'proxy',
  default_api_protocol: 'chat_completions',
};

export function providerForm(provider: LLMProvider): ProviderForm {
  const { name, provider_type, access_mode, default_api_protocol, base_url, is_active } = provider;
  return {
    name,
    provider_type: provider_type || newProvider.provider_type,
    access_mode: access_mode || newProvider.access_mode,
    default_api_protocol: default_api_protocol || newProvider.default_api_protocol,
    base_url,
    is_active: is_active !== false,
  };
}

const trimmed = (text: string | undefined) => text?.trim() ?? '';

export function providerPayload(form: ProviderForm, rows: readonly ModelRow[]) {
  // The key is taken out here so that it can't slip into the payload with the other fields. The
  // rows lose their _key below, as it has a meaning only within the dialog.
  const { api_key, name, base_url, ...fields } = form;
  const payload: LLMProviderValues = {
    ...fields,
    name: trimmed(name),
    base_url: trimmed(base_url),
    models: rows.map(({ _key, ...model }) => ({
      ...model,
      model_name: model.model_name.trim(),
      display_name: trimmed(model.display_name),
    })),
  };
  // A blank key leaves the property out altogether rather than sending an empty text.
  return trimmed(api_key) ? { ...payload, api_key: trimmed(api_key) } : payload;
}

/**
 * New models have no id yet, so two people's additions are told apart by name.
 */
const modelKey = ({ id, model_name }: LLMModel) => id ?? model_name;
const modelName = ({ display_name, model_name }: LLMModel) => display_name || model_name;
const joinRows = joinLists<LLMModel>({ keyOf: modelKey, nameOf: modelName, join: joinRecords() });

/** The models of a provider that two people have edited. Each kind has one default, also when both have chosen one. */
export const joinModels: Join<LLMModel[] | undefined> = (before, own, theirs) => {
  // The plain join treats each model by itself, so two people who chose different defaults can
  // leave both marked. The loops below repair that through updateModelField, with the own choice
  // winning.
  const joined = joinRows(before, own, theirs);
  const clashes = [...joined.clashes];
  let models = joined.value ?? [];
  for (const field of ['is_default', 'is_planner_default'] as const) {
    for (const model of own ?? []) {
      const isThis = (one: LLMModel) => modelKey(one) === modelKey(model);
      // Only a mark that the own side has newly set counts. One that was there before is skipped,
      // or it would undo a default that the other person has changed meanwhile.
      if (!model[field] || before?.find(isThis)?.[field]) continue;
      const next = updateModelField(models, models.findIndex(isThis), [field, true]);
      // Names the models that lose their mark. If own chose m2 and theirs m3, m2 stays the default
      // and 'm3' is reported as a clash.
      clashes.push(...models.filter((one, place) => one[field] && !next[place]?.[field]).map(modelName));
      models = next;
    }
  }
  return { value: models, clashes };
};

/** A stored key is for the stored address alone: any other would get it from us. */
export const needsNewKey = (provider: LLMProvider | undefined, address: string | undefined): boolean =>
  Boolean(provider?.has_api_key) && trimmed(address) !== trimmed(provider?.base_url);
