import type { Say } from '../../../locales/texts';

/** The codes of the log that have a text. Others show as they are. */
export const AUDIT_MODULE_DEFINITIONS = [
  ...['user', 'department', 'role', 'organisation', 'permission', 'session'],
  ...['report', 'dashboard', 'datasheet', 'form', 'portal', 'flow', 'agent', 'system'],
  ...['connection', 'masking', 'model', 'watermark'],
] as const;
export const AUDIT_ACTION_DEFINITIONS = [
  ...['login', 'logout', 'create', 'update', 'delete', 'move', 'run'],
  ...['export', 'import', 'publish', 'reset_password'],
] as const;
export const AUDIT_RESULT_DEFINITIONS = ['success', 'failed'] as const;

const TEXTS = {
  modules: new Set<string>(AUDIT_MODULE_DEFINITIONS),
  actions: new Set<string>(AUDIT_ACTION_DEFINITIONS),
  results: new Set<string>(AUDIT_RESULT_DEFINITIONS),
};

export const auditText = (t: Say<'pages/auditLog'>, kind: keyof typeof TEXTS, code: unknown): string =>
  TEXTS[kind].has(String(code)) ? t(`pages/auditLog:${kind}.${code}`) : String(code ?? '');
