/** The scripts by which an HTTP API logs in, signs its requests and judges the answers, and the assistant's work on them. */
import type { Id, Json } from '../../../contracts/widget';
import { recordOf } from '../../../kernel/records';
import { storage } from '../../../shell/core/storage';

export type ScriptType = 'token' | 'sign' | 'classify';

/** The section of the authentication that holds each script; the assistant names its scripts by it too. */
export const AUTH_SCRIPT_CONFIG: Record<ScriptType, { field: string }> = {
  token: { field: 'token_provider' },
  sign: { field: 'request_signer' },
  classify: { field: 'response_classifier' },
};

export function resolveAuthScriptType(target: unknown): ScriptType | undefined {
  const types = Object.keys(AUTH_SCRIPT_CONFIG) as ScriptType[];
  return types.find((type) => AUTH_SCRIPT_CONFIG[type].field === target);
}

interface ScriptSnapshot {
  target: unknown;
  /** The script before the update. */
  code: string;
  appliedCode: string;
  /** The whole section before it. */
  section?: Json;
}

const sectionOf = (auth: Json, type: ScriptType): Json => {
  const section = auth[AUTH_SCRIPT_CONFIG[type].field];
  return recordOf(section);
};

/** Puts the assistant's script into its section. Nothing when the update can't be used. */
export function applyAuthScriptEditorUpdate(auth: Json, { target, code }: { target?: unknown; code?: unknown }) {
  const scriptType = resolveAuthScriptType(target);
  if (!scriptType || typeof code !== 'string') return undefined;
  const section = sectionOf(auth, scriptType);
  const changed = { ...section, script: code, ...(scriptType === 'sign' && { mode: 'script' }) };
  const snapshot: ScriptSnapshot = {
    target,
    code: String(section.script ?? ''),
    appliedCode: code,
    section: structuredClone(section),
  };
  return { auth: { ...auth, [AUTH_SCRIPT_CONFIG[scriptType].field]: changed }, scriptType, snapshot };
}

/** Takes an update back, unless the script has changed since. */
export function undoAuthScriptEditorUpdate(auth: Json, { target, code, appliedCode, section }: ScriptSnapshot) {
  const scriptType = resolveAuthScriptType(target);
  if (!scriptType) return { reverted: false, reason: 'invalid', auth } as const;
  const current = sectionOf(auth, scriptType);
  if (String(current.script ?? '') !== appliedCode) return { reverted: false, reason: 'changed', auth } as const;
  const before = section ?? { ...current, script: code };
  return { reverted: true, scriptType, auth: { ...auth, [AUTH_SCRIPT_CONFIG[scriptType].field]: before } } as const;
}

const EXTERNAL_CONNECTION_AI_CONVERSATION_KEY_PREFIX = 'external-connection-ai-conversation';

interface StoredUser {
  id?: Id;
  user_id?: Id;
  pk?: Id;
  username?: string;
  phone?: string;
  org?: { id?: Id };
  org_id?: Id;
}

/** Each user has one conversation for a connection and a kind of script. */
export function getAssistantConversationStorageKey(connectionId?: Id, scriptType?: ScriptType): string | undefined {
  if (!connectionId || !scriptType) return undefined;
  const user = storage.getJSON<StoredUser>('user') ?? {};
  const organisation = user.org?.id ?? user.org_id ?? storage.getJSON<Id>('orgId') ?? 'unknown';
  const person = user.id ?? user.user_id ?? user.pk ?? user.username ?? user.phone ?? 'unknown';
  return [EXTERNAL_CONNECTION_AI_CONVERSATION_KEY_PREFIX, organisation, person, connectionId, scriptType]
    .map(encodeURIComponent)
    .join(':');
}
