/**
 * The feature permissions that pages ask for, by module and action. The server's permission summary lists the ones that
 * the user holds.
 *
 *   meta: { requiredPermissions: ['m_user'] }                              // a route
 *   hasFeature(PERMISSIONS.m_user.f_user_edit)                             // an action, with useFeaturePermission()
 */
type Codes<Prefix extends string, Action extends string> = { [Name in `f_${Prefix}_${Action}`]: Name };

function module<Prefix extends string, Action extends string>(
  prefix: Prefix,
  ...actions: Action[]
): Codes<Prefix, Action> {
  return Object.fromEntries(actions.map((action) => [`f_${prefix}_${action}`, `f_${prefix}_${action}`])) as Codes<
    Prefix,
    Action
  >;
}

export const PERMISSIONS = {
  // Analysis and reports
  m_report: module('report', 'add', 'edit', 'del', 'move', 'share', 'publish', 'export', 'print'),
  m_dashboard: module('dashboard', 'add', 'edit', 'del', 'share', 'publish', 'export'),
  m_adhoc: module('adhoc', 'add', 'edit', 'del', 'share', 'publish', 'export'),
  m_document: module('document', 'add', 'edit', 'del', 'share', 'export'),

  // Forms
  m_form: module('form', 'add', 'edit', 'del', 'share', 'publish', 'import', 'export'),

  // Data
  m_connection: module('connection', 'add', 'edit', 'del', 'test'),
  m_external_connection: module('external_connection', 'add', 'edit', 'del', 'test'),
  m_datasheet: module('datasheet', 'add', 'edit', 'del', 'move', 'run', 'preview', 'import', 'export', 'share'),
  m_caliber: module('caliber', 'add', 'edit', 'del'),
  m_masking: module('masking', 'add', 'edit', 'del'),
  m_push: module('push_task', 'add', 'edit', 'detail', 'log', 'enable', 'run', 'preview', 'trial', 'export', 'del'),
  m_etl: module('etl', 'add', 'edit', 'del', 'run', 'enable', 'log'),
  m_schedule: module('schedule', 'add', 'edit', 'del', 'run', 'enable', 'log'),
  m_pipeline: module('pipeline', 'add', 'edit', 'del', 'run', 'publish', 'log'),
  m_kr: module('kr_flow', 'add', 'edit', 'del', 'enable', 'run', 'log', 'move'),

  // Agents
  m_ai_agent: module('ai_agent', 'add', 'edit', 'delete'),
  m_ai_task: module('ai_task', 'add', 'edit', 'delete', 'run', 'log'),
  m_ai_skill: module('ai_skill', 'add', 'edit', 'delete', 'enable', 'import', 'export'),
  m_ai_connector: module('ai_connector', 'add', 'edit', 'delete', 'test'),
  m_ai_memory: module('ai_memory', 'add', 'edit', 'delete'),
  m_ai_llm: module('ai_llm', 'add', 'edit', 'delete', 'test'),
  m_ai_channel: module('ai_channel', 'add', 'edit', 'delete'),
  m_ai_employee: module('ai_employee', 'add', 'edit', 'delete', 'embed', 'share'),
  m_ai_knowledge: module('ai_knowledge', 'add', 'edit', 'delete', 'upload'),

  // Portal
  m_portal: module('portal', 'add', 'edit', 'del', 'publish'),
  m_publish: module('publish', 'approve', 'withdraw'),

  // Administration
  m_user: module('user', 'add', 'edit', 'reset_pwd', 'dc_type', 'del', 'sync'),
  m_dept: module('dept', 'add', 'edit', 'del', 'sort'),
  m_role: module('role', 'add', 'edit', 'del', 'sort'),
  m_permission: module('permission', 'edit'),
  m_session: module('session', 'end'),
  m_appearance: module('appearance', 'edit'),
  m_watermark: module('watermark', 'edit'),
  m_org: module('org', 'edit'),
  m_log: module('log', 'export'),
  m_recycle: module('recycle', 'restore', 'del'),
  m_user_extension: module('user_extension', 'edit'),
  m_notice: module('notice', 'add', 'edit', 'del', 'publish'),

  // The server itself: whoever runs it may do everything there
  m_server: {},
};

export type ModuleId = keyof typeof PERMISSIONS;
export type ActionId = { [Module in ModuleId]: keyof (typeof PERMISSIONS)[Module] }[ModuleId];
export type PermissionId = ModuleId | ActionId;
