/** The credentials of an HTTP API: which of them an authentication needs, and where each value goes. */

import type { Json } from '../../../contracts/widget';
import type { Say } from '../../../locales/texts';
import type { EditorValues } from './payload';

export interface CredentialField {
  key: string;
  label: string;
  type: 'text' | 'password';
  required: boolean;
  secret: boolean;
}

export type AuthMode = 'none' | 'api_key' | 'basic' | 'static_token' | 'dynamic_token';
export const AUTH_MODES: readonly AuthMode[] = ['none', 'api_key', 'basic', 'static_token', 'dynamic_token'];

export interface Credentials {
  fields: CredentialField[];
  values: Json;
}

const API_KEY = 'api_key';

/** The credential that the template "{{credentials.rate_key}}" names. */
export function apiKeyCredential(placement: unknown): string {
  const { value_template: template } = (placement ?? {}) as { value_template?: unknown };
  return /\{\{\s*credentials\.([^}]*?)\s*\}\}/.exec(String(template ?? ''))?.[1] || API_KEY;
}

const secret = (key: string, label: string): CredentialField => ({
  key,
  label,
  type: 'password',
  required: true,
  secret: true,
});

/** The credentials that a mode brings with it; of a mode that leaves them to the user, nothing. */
export function fieldsOfMode(
  mode: string,
  t: Say<'pages/externalConnections'>,
  apiKey = API_KEY,
): CredentialField[] | undefined {
  switch (mode) {
    case 'none':
      return [];
    case 'api_key':
      return [secret(apiKey, 'API Key')];
    case 'basic':
      return [
        { key: 'username', label: t('httpApi.username'), type: 'text', required: true, secret: false },
        secret('password', t('httpApi.password')),
      ];
    case 'static_token':
      return [secret('token', 'Token')];
    default:
      return undefined;
  }
}

/** Drops what only another mode needs, and adds what this one does. The user's own credentials stay. */
export function normalizeAuthCredentials(
  mode: string,
  { fields, values }: Credentials,
  t: Say<'pages/externalConnections'>,
  apiKey = API_KEY,
): Credentials {
  const needed = fieldsOfMode(mode, t, apiKey);
  if (!needed) return { fields, values };
  const allowed = needed.map(({ key }) => key);
  const isGone = (key: string) =>
    [API_KEY, apiKey, 'username', 'password', 'token'].includes(key) && !allowed.includes(key);
  const kept = fields.filter(({ key }) => !isGone(key));
  const added = needed.filter(({ key }) => !kept.some((field) => field.key === key));
  return {
    fields: [...kept, ...added],
    values: Object.fromEntries(Object.entries(values).filter(([key]) => !isGone(key))),
  };
}

/** The sections of the authentication that a mode needs and the record lacks. */
export function modeSections(mode: string, auth: Json, isNew: boolean): Json {
  const sections: Json = {};
  if (mode === 'api_key') {
    const value_template = `{{credentials.${apiKeyCredential(auth.placement)}}}`;
    sections.placement = { location: 'header', name: 'X-API-Key', value_template };
  }
  if (mode === 'dynamic_token') {
    const empty = { language: 'python', script_version: 1, script: '' };
    sections.token_provider = { mode: 'script', ...empty, default_ttl_seconds: 7200 };
  }
  // A saved connection without one sends its token in a way of its own.
  if (isNew && (mode === 'static_token' || mode === 'dynamic_token')) {
    sections.token_placement = { location: 'header', name: 'Authorization', prefix: 'Bearer', template: '' };
  }
  return Object.fromEntries(Object.entries(sections).filter(([name]) => !auth[name]));
}

/** The form's values with all that the chosen mode needs, and without what only another one does. */
export function withMode(values: EditorValues, isNew: boolean, t: Say<'pages/externalConnections'>): EditorValues {
  const { config, credentials } = values;
  const auth = (config.auth ?? {}) as Json;
  const mode = String(auth.mode ?? 'none');
  const before = { fields: config.credential_fields ?? [], values: credentials.values ?? {} } as Credentials;
  const after = normalizeAuthCredentials(mode, before, t, apiKeyCredential(auth.placement));
  return {
    ...values,
    config: {
      ...config,
      credential_fields: after.fields,
      auth: { ...auth, mode, ...modeSections(mode, auth, isNew) },
    },
    credentials: { ...credentials, values: after.values },
  };
}

/**
 * Changes a row. Under a new key it keeps its value, unless that key has one already. A stored secret is known to the
 * page only by its mask, so it can't move: it has to be typed again.
 */
export function updateField(
  { fields, values }: Credentials,
  place: number,
  change: Partial<CredentialField>,
  masked: Json = {},
): Credentials {
  const before = fields[place];
  if (!before) return { fields, values };
  const after = { ...before, ...change };
  const [oldKey, newKey] = [before.key.trim(), after.key.trim()];
  const { [oldKey]: value, ...rest } = values;
  const isMask = before.secret && value !== undefined && value === masked[oldKey];
  const changed = { fields: fields.with(place, after), values };
  // Nor can a stored secret be shown from now on.
  if (isMask && !after.secret) return { ...changed, values: rest };
  if (oldKey === newKey || !oldKey) return changed;
  const moves = newKey && value !== undefined && !isMask && !(newKey in rest);
  return { ...changed, values: moves ? { ...rest, [newKey]: value } : rest };
}

export function removeField({ fields, values }: Credentials, place: number): Credentials {
  const { [fields[place]?.key.trim() ?? '']: _gone, ...rest } = values;
  return { fields: fields.toSpliced(place, 1), values: rest };
}
