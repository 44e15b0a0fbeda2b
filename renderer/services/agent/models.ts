/*
 * Builds the calls for model providers, their models, token usage and selectable agents on
 * whatever client `modelCalls` is handed. Provider lists take one path: the request, then
 * `unwrapList` to get a plain array from either answer shape, then `withoutKey` on each record.
 * The paged list adds a step on this side, where `pageOfProviders` filters, sorts and cuts the
 * full list on every call. Nothing is kept between calls, so a change on the server shows with the
 * next read.
 */
import { reading } from '../../shell/core/service';
import { type AgentHttp, agentPath, type Id, type Page, type ServerRecord, unwrapList } from './request';

/** Providers with their models as children; `value` is the model's id. */
export interface ModelNode {
  value?: Id;
  title: string;
  selectable?: boolean;
  /**
   * Both spellings are declared, and nothing in this module turns one into the other.
   */
  isDefault?: boolean;
  is_default?: boolean;
  children?: ModelNode[];
}

export interface LLMModel {
  /**
   * Optional because the same shape travels in `LLMProviderValues`, where a model that is not
   * stored yet has no id.
   */
  id?: Id;
  model_name: string;
  display_name?: string;
  /** "chat", "embedding" or "asr". */
  model_type?: string;
  /** "inherit" takes that of the provider. */
  api_protocol?: string;
  lifecycle?: string;
  /** Of its type. */
  is_default?: boolean;
  is_planner_default?: boolean;
  thinking_enabled?: boolean;
  is_active?: boolean;
  supports_vision?: boolean;
  input_price?: number;
  output_price?: number;
  cached_price?: number;
  currency?: string;
  context_size?: number | null;
  summary_threshold?: number | null;
}

export interface LLMProvider {
  id: Id;
  name: string;
  provider_type?: string;
  access_mode?: string;
  default_api_protocol?: string;
  base_url?: string;
  /** Servers keep the key itself to themselves. */
  has_api_key?: boolean;
  is_active?: boolean;
  models?: LLMModel[];
}

/** `api_key` goes only when it was typed: without it the server keeps what it has. */
export interface LLMProviderValues extends Partial<Omit<LLMProvider, 'id' | 'has_api_key'>> {
  api_key?: string;
  deleted_model_ids?: Id[];
}

export interface TokenUsageQuery {
  group_by?: string;
  date_from?: string;
  date_to?: string;
  provider_type?: string;
  model_name?: string;
  user_id?: Id;
}

/**
 * Shared by the rows and the days of a usage answer, so a figure added here appears in both types.
 */
export interface TokenMetrics {
  prompt_tokens?: number;
  cached_tokens?: number;
  completion_tokens?: number;
  total_tokens?: number;
  cost?: number;
}

/** A value for each dimension that was asked for, and the user's names. */
export interface TokenUsageRow extends TokenMetrics {
  provider_type?: string;
  model_name?: string;
  user_id?: Id;
  [field: string]: unknown;
}

export type TokenUsageDay = TokenMetrics & { date: string };

export interface SelectableAgent {
  id: Id;
  name?: string;
  agent_mode?: string;
  is_system?: boolean;
  [field: string]: unknown;
}

export interface ProviderQuery {
  name?: string;
  /** Field names joined by ","; "-" before one sorts it descending. */
  ordering?: string;
  p?: number;
  count?: number;
}

/** Some servers still send the key itself: it goes no further than here. */
const withoutKey = ({ api_key, ...provider }: LLMProvider & { api_key?: string }): LLMProvider => ({
  ...provider,
  has_api_key: provider.has_api_key ?? Boolean(api_key),
});

export function modelCalls(http: AgentHttp) {
  // The pieces follow "llm-providers" in the path: none reads the whole collection, "effective"
  // reads ".../llm-providers/effective/". An answer that is neither a list nor a page has no
  // `map`, so the promise rejects.
  const providersAt = async (...path: string[]) =>
    unwrapList(await http.get<LLMProvider[] | Page<LLMProvider>>(agentPath('llm-providers', ...path))).map(withoutKey);
  const getLLMProviders = () => providersAt();

  return {
    getLLMModelsTree: () => http.get<ModelNode[]>(agentPath('llm-models', 'tree')),
    getLLMProviders,
    getEffectiveLLMProviders: () => providersAt('effective'),
    /** The server has no paging here: filter, order and page are made on the full list. */
    getLLMProviderList: async (query: ProviderQuery = {}) => pageOfProviders(await getLLMProviders(), query),
    // A single record needs no unwrapping, but passes through `withoutKey` like those of the
    // lists.
    getLLMProvider: async (id: Id) => withoutKey(await http.get<LLMProvider>(agentPath('llm-providers', id))),
    createLLMProvider: (provider: LLMProviderValues) =>
      http.post<LLMProvider>(agentPath('llm-providers'), provider, { listedAt: agentPath('llm-providers') }),
    partialUpdateLLMProvider: (id: Id, patch: LLMProviderValues) =>
      http.patch<LLMProvider>(agentPath('llm-providers', id), patch),
    deleteLLMProvider: (id: Id) => http.delete<void>(agentPath('llm-providers', id)),
    testLLMProvider: (id: Id) => http.post<{ message: string }>(agentPath('llm-providers', id, 'test')),
    probeLLMModel: (id: Id) => http.post<{ ok: boolean; message?: string }>(agentPath('llm-models', id, 'probe')),
    /** Asks the provider behind `base_url` for its models. */
    fetchLLMProviderModels: (provider: {
      base_url: string;
      provider_type: string;
      api_key?: string;
      provider_id?: Id;
    }) =>
      http.post<{ models: { name: string; display_name?: string; context_size?: number }[] }>(
        agentPath('llm-providers', 'fetch-models'),
        provider,
        reading,
      ),
    // Both `results` and `trend` may be absent from the answer, so callers need a fallback for
    // each.
    getTokenUsage: (query: TokenUsageQuery) =>
      http.get<{ results?: TokenUsageRow[]; trend?: TokenUsageDay[] }>(agentPath('token-usage'), {
        params: { ...query },
      }),

    getSelectableAgentConfigs: async () =>
      unwrapList(await http.get<SelectableAgent[] | Page<SelectableAgent>>(agentPath('agent-configs', 'selectable'))),
    // The shared client shows no message of its own here, so the caller has to deal with a
    // rejected call itself.
    getAgentByScope: (scope: string) =>
      http.get<SelectableAgent>(agentPath('agent-configs', 'by-scope', scope), { skipErrorMessage: true }),
    getEffectiveOrgSettings: () => http.get<ServerRecord>(agentPath('org-settings', 'effective')),
  };
}

/**
 * Pages start at 1. `count` is the page size in the query but the number of all matches in the
 * result: with 45 matches, `p` 2 and `count` 20 give entries 20 to 39 and a `count` of 45.
 */
function pageOfProviders(providers: LLMProvider[], { name, ordering, p = 1, count = 20 }: ProviderQuery) {
  // Without a name this is "", which every string includes, so no provider is filtered out.
  const wanted = name?.toLowerCase() ?? '';
  const found = providers.filter((provider) =>
    String(provider.name ?? '')
      .toLowerCase()
      .includes(wanted),
  );
  // "-is_active,name" becomes ["-is_active", "name"]. `filter(Boolean)` removes the "" that
  // splitting an empty ordering leaves.
  const fields = (ordering ?? '').split(',').filter(Boolean);
  // Sorting happens in place, which is harmless to the list passed in because `filter` has made a
  // new array.
  found.sort((one, other) => {
    for (const field of fields) {
      const name = field.replace(/^-/, '') as keyof LLMProvider;
      const order = compare(one[name], other[name]);
      // The first field that tells the two apart decides; later ones only break ties.
      if (order) return field.startsWith('-') ? -order : order;
    }
    return 0;
  });
  // The cut comes last, so that filter and order cover the full list. A page past the end is
  // empty.
  return { results: found.slice((p - 1) * count, p * count), count: found.length };
}

/**
 * Numbers are subtracted, anything else is compared as text: 9 comes before 10, but "9" after
 * "10". A missing value counts as "", so it comes first in ascending order and last in descending.
 */
function compare(one: unknown, other: unknown): number {
  if (typeof one === 'number' && typeof other === 'number') return one - other;
  return String(one ?? '').localeCompare(String(other ?? ''));
}
