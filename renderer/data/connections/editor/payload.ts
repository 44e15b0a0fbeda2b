import type { Json } from '../../../contracts/widget';
import { isRecord } from '../../../kernel/records';
import type { Say } from '../../../locales/texts';
import type {
  ConnectionDraft,
  ConnectionScope,
  ConnectionType,
  ExternalConnection,
  FieldSpec,
  ObjectSchema,
} from '../../../services/externalConnection';

export const HTTP_API = 'http_api';
export const MCP_SERVER = 'mcp_server';

/** Of these the page can make new connections; others are made where they belong, and edited here. */
export const CREATABLE_TYPE_KEYS = [HTTP_API, MCP_SERVER];

/** What the editor's form holds. Structured settings are JSON texts in it, but for those with an editor of their own. */
export interface EditorValues {
  name?: string;
  slug?: string;
  description?: string;
  connection_type: string;
  is_active: boolean;
  config: Json;
  credentials: Json;
  runtime_options: Json;
}

type Structure = 'object' | 'array' | undefined;

/** Whether a field holds a record or a list. A reference to another schema counts as a record. */
export function structureOf({ type, $ref, allOf }: FieldSpec): Structure {
  if (type === 'object' || type === 'array') return type;
  return $ref || allOf?.some((part) => part.$ref) ? 'object' : undefined;
}

const fieldsOf = (schema: ObjectSchema | undefined) => Object.entries(schema?.properties ?? {});

export function schemaDefaults(schema: ObjectSchema | undefined): Json {
  const defaults = fieldsOf(schema).map(([name, spec]) => {
    const usual = { object: {}, array: [] }[spec.type ?? ''];
    return [name, structuredClone(spec.default ?? usual)];
  });
  return Object.fromEntries(defaults.filter(([, value]) => value !== undefined));
}

/** Structured values as texts for the form; `kept` names those with an editor of their own. */
export function toTexts(
  values: Json | undefined,
  schema: ObjectSchema | undefined,
  kept: readonly string[] = [],
): Json {
  const texts = { ...values };
  for (const [name, spec] of fieldsOf(schema)) {
    const value = texts[name];
    if (structureOf(spec) && !kept.includes(name) && value !== null && value !== undefined) {
      texts[name] = JSON.stringify(value, null, 2);
    }
  }
  return texts;
}

/** The way back. Fails with the reader's words for a text that is no JSON. */
export function fromTexts(texts: Json | undefined, schema: ObjectSchema | undefined): Json {
  const values = { ...texts };
  for (const [name, spec] of fieldsOf(schema)) {
    const structure = structureOf(spec);
    const text = values[name];
    if (!structure || typeof text !== 'string') continue;
    values[name] = text.trim() ? JSON.parse(text) : structure === 'array' ? [] : {};
  }
  return values;
}

const OWN_EDITORS = ['auth', 'credential_fields'];
const keptIn = (type: string, names: string[]) => (type === HTTP_API ? names : []);

const script = { language: 'python', script_version: 1, script: '' };

/** The authentication of a new connection: none. */
const newAuth = () => ({
  mode: 'none',
  request_parameters: [],
  request_signer: { mode: 'none', ...script },
  response_classifier: { mode: 'rules', rules: [], default_result: 'auto', ...script },
});

export function newEditorValues(type: ConnectionType): EditorValues {
  const config: Json = {
    ...schemaDefaults(type.config_schema),
    ...(type.key === MCP_SERVER && { transport_type: 'http' }),
    ...(type.key === HTTP_API && { auth: newAuth() }),
  };
  const defaultsOf = (schema: ObjectSchema, kept: string[] = []) => toTexts(schemaDefaults(schema), schema, kept);
  return {
    connection_type: type.key,
    is_active: true,
    config: toTexts(config, type.config_schema, keptIn(type.key, OWN_EDITORS)),
    credentials: defaultsOf(type.credential_schema, keptIn(type.key, ['values'])),
    runtime_options: defaultsOf(type.runtime_options_schema),
  };
}

export function savedEditorValues(record: ExternalConnection, type: ConnectionType | undefined): EditorValues {
  const { name, slug, description, connection_type, is_active, config, masked_credentials, runtime_options } = record;
  return {
    ...{ name, slug, description, connection_type, is_active },
    config: toTexts(config, type?.config_schema, keptIn(connection_type, OWN_EDITORS)),
    credentials: toTexts(masked_credentials, type?.credential_schema, keptIn(connection_type, ['values'])),
    runtime_options: toTexts(runtime_options, type?.runtime_options_schema),
  };
}

/** What a save and a test send. Secrets that nobody touched go back as the masks that the server gave. */
export function buildEditorPayload(
  values: EditorValues,
  type: ConnectionType | undefined,
  scope: ConnectionScope,
): ConnectionDraft {
  return {
    ...values,
    name: values.name?.trim(),
    config: fromTexts(values.config, type?.config_schema),
    credentials: fromTexts(values.credentials, type?.credential_schema),
    runtime_options: fromTexts(values.runtime_options, type?.runtime_options_schema),
    scope,
  };
}

/** What is read of a test request's answer. */
interface RealAnswer {
  success?: boolean;
  status_code?: number;
  classification?: unknown;
}

type Translate = Say<'pages/externalConnections'>;

export function getRealRequestFeedback(answer: RealAnswer | undefined, t: Translate) {
  const { success, status_code: statusCode, classification } = answer ?? {};
  if (success) {
    const content = statusCode ? t('httpApi.realRequestSucceeded', { statusCode }) : t('httpApi.realTestPassed');
    return { type: 'success', content } as const;
  }
  if (!statusCode) return { type: 'warning', content: t('httpApi.realTestFailed') } as const;
  const kind = (isRecord(classification) && classification.type) || t('httpApi.requestFailed');
  return {
    type: 'warning',
    content: t('httpApi.realRequestRejected', { statusCode, classification: kind }),
  } as const;
}
