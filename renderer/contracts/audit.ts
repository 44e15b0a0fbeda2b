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

export type AuditModule = (typeof AUDIT_MODULE_DEFINITIONS)[number];
export type AuditAction = (typeof AUDIT_ACTION_DEFINITIONS)[number];
