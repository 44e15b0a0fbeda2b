/**
 * The feature permissions that pages ask for, by module and action. The server's permission summary lists the ones that
 * the user holds. Names are written in full, so that a search finds who asks for them.
 *
 *   meta: { requiredPermissions: ['m_user'] }                              // a route
 *   hasFeature(PERMISSIONS.m_user.f_user_edit)                             // an action, with useFeaturePermission()
 */
const module = <Name extends `f_${string}`>(...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, name])) as { [Each in Name]: Each };

/**
 * `module` maps each action's name to itself, so PERMISSIONS.m_user.f_user_edit is the text
 * 'f_user_edit' and has that literal as its type. A name that doesn't begin with f_ fails to
 * compile. Take the names from here and don't build them from the module's: m_etl has f_etl_del,
 * but m_ai_task has f_ai_task_delete, and the actions of m_push begin with f_push_task_. A module
 * without actions stays as an empty object, because its key alone makes it a ModuleId.
 */
export const PERMISSIONS = {
  // Analysis and reports
  m_report: module(
    'f_report_add',
    'f_report_edit',
    'f_report_del',
    'f_report_share',
    'f_report_publish',
    'f_report_export',
    'f_report_print',
  ),
  m_dashboard: module(
    'f_dashboard_add',
    'f_dashboard_edit',
    'f_dashboard_del',
    'f_dashboard_share',
    'f_dashboard_publish',
    'f_dashboard_export',
  ),
  m_adhoc: module('f_adhoc_add', 'f_adhoc_edit', 'f_adhoc_del', 'f_adhoc_share', 'f_adhoc_publish', 'f_adhoc_export'),
  m_document: module(
    'f_document_add',
    'f_document_edit',
    'f_document_del',
    'f_document_share',
    'f_document_publish',
    'f_document_export',
  ),

  // Forms
  m_form: module(
    'f_form_add',
    'f_form_edit',
    'f_form_del',
    'f_form_share',
    'f_form_publish',
    'f_form_import',
    'f_form_export',
  ),

  // Data
  m_connection: module('f_connection_add', 'f_connection_edit', 'f_connection_del', 'f_connection_test'),
  m_external_connection: module(
    'f_external_connection_add',
    'f_external_connection_edit',
    'f_external_connection_del',
    'f_external_connection_test',
  ),
  m_datasheet: module(
    'f_datasheet_add',
    'f_datasheet_edit',
    'f_datasheet_del',
    'f_datasheet_preview',
    'f_datasheet_import',
    'f_datasheet_export',
  ),
  m_caliber: module('f_caliber_add', 'f_caliber_edit', 'f_caliber_del'),
  m_masking: module('f_masking_add', 'f_masking_edit', 'f_masking_del'),
  m_push: module(
    'f_push_task_add',
    'f_push_task_edit',
    'f_push_task_log',
    'f_push_task_enable',
    'f_push_task_run',
    'f_push_task_del',
  ),
  m_etl: module('f_etl_add', 'f_etl_edit', 'f_etl_del', 'f_etl_run', 'f_etl_enable', 'f_etl_log'),
  m_schedule: module(
    'f_schedule_add',
    'f_schedule_edit',
    'f_schedule_del',
    'f_schedule_run',
    'f_schedule_enable',
    'f_schedule_log',
  ),
  m_pipeline: module('f_pipeline_add', 'f_pipeline_edit', 'f_pipeline_run', 'f_pipeline_publish', 'f_pipeline_log'),
  m_kr: module(
    'f_kr_flow_add',
    'f_kr_flow_edit',
    'f_kr_flow_del',
    'f_kr_flow_enable',
    'f_kr_flow_run',
    'f_kr_flow_log',
  ),

  // Agents
  m_ai_agent: {},
  m_ai_task: module('f_ai_task_add', 'f_ai_task_edit', 'f_ai_task_delete', 'f_ai_task_run', 'f_ai_task_log'),
  m_ai_skill: module(
    'f_ai_skill_add',
    'f_ai_skill_edit',
    'f_ai_skill_delete',
    'f_ai_skill_enable',
    'f_ai_skill_import',
    'f_ai_skill_export',
  ),
  m_ai_connector: module('f_ai_connector_edit'),
  m_ai_memory: module('f_ai_memory_add', 'f_ai_memory_edit', 'f_ai_memory_delete'),
  m_ai_llm: module('f_ai_llm_add', 'f_ai_llm_edit', 'f_ai_llm_delete', 'f_ai_llm_test'),
  m_ai_channel: module('f_ai_channel_add', 'f_ai_channel_edit', 'f_ai_channel_delete'),
  m_ai_employee: module(
    'f_ai_employee_add',
    'f_ai_employee_edit',
    'f_ai_employee_delete',
    'f_ai_employee_embed',
    'f_ai_employee_share',
  ),
  m_ai_knowledge: module('f_ai_knowledge_add', 'f_ai_knowledge_edit', 'f_ai_knowledge_delete', 'f_ai_knowledge_upload'),

  // Portal
  m_portal: module('f_portal_add', 'f_portal_edit', 'f_portal_del'),
  m_publish: module('f_publish_approve', 'f_publish_withdraw'),

  // Administration
  m_user: module('f_user_add', 'f_user_edit', 'f_user_reset_pwd', 'f_user_dc_type', 'f_user_del'),
  m_dept: module('f_dept_add', 'f_dept_edit', 'f_dept_del', 'f_dept_sort'),
  m_role: module('f_role_add', 'f_role_edit', 'f_role_del', 'f_role_sort'),
  m_permission: module('f_permission_edit'),
  m_session: module('f_session_end'),
  m_appearance: module('f_appearance_edit'),
  m_watermark: module('f_watermark_edit'),
  m_org: module('f_org_edit'),
  m_log: {},
  m_recycle: module('f_recycle_restore', 'f_recycle_del'),
  m_user_extension: module('f_user_extension_edit'),
  m_notice: module('f_notice_add', 'f_notice_del'),

  // The server itself: whoever runs it may do everything there
  m_server: {},
};

/**
 * Follows the keys above, so a new module needs no second entry here. Removing or renaming one
 * turns its uses that are typed with these ids into compile errors, such as 'm_dashboard' in
 * REPORT_RIGHTS.
 */
export type ModuleId = keyof typeof PERMISSIONS;
/**
 * Takes the keys of each module separately and then joins them by indexing with ModuleId. A plain
 * keyof over the union of the modules would keep only the keys that they all share, which are
 * none. m_session gives 'f_session_end', while an empty module such as m_log gives never and so
 * adds nothing to the union.
 */
export type ActionId = { [Module in ModuleId]: keyof (typeof PERMISSIONS)[Module] }[ModuleId];
/**
 * Modules and actions share one flat set of texts, and their prefixes m_ and f_ keep them apart.
 * REPORT_RIGHTS relies on this: its `see` is a module, 'm_report', while its `add` is an action,
 * 'f_report_add'.
 */
export type PermissionId = ModuleId | ActionId;
