/*
 * Tells which rights a request asks for, by its method and address. An entry in NEEDED is either a
 * fixed list or a function that works the list out from the request and the server's present
 * records. Those functions mostly look for the stored thing that the address names and turn to the
 * body only where there is none, so that a request cannot lower what it needs by describing a
 * stored thing differently. They have to run before the change, while the records still show the
 * old state. An address without an entry gives undefined, which is not the same as an empty list.
 */
import type { ActionId, PermissionId } from '../../renderer/contracts/permissions';
import { REPORT_RIGHTS } from '../../renderer/contracts/reportRights';
import { reportKind } from '../../renderer/kernel/reportKind';
import type { SampleRequest } from '../http';
import type { SampleServer } from '../server';

/**
 * The rights are alternatives: holding one of the list is enough. Adding an id to a list therefore
 * widens access, and an empty list asks for nothing.
 */
type Rights = readonly PermissionId[];
/** Some rights depend on what is changed. Where none is needed, the list is empty. */
type Needed = Rights | ((request: SampleRequest, server: SampleServer) => Rights);

/**
 * The dashboard's keys stand for those of all kinds, so each kind in REPORT_RIGHTS needs the same
 * actions for the lookups below to compile. 'see' is left out, which keeps it from being passed to
 * `report` or `anyReport`.
 */
type ReportAction = Exclude<keyof (typeof REPORT_RIGHTS)['dashboard'], 'see'>;

/** The right to the kind of the report that the address names. */
const report =
  (action: ReportAction): Needed =>
  ({ params, organisationId }, { areas }) => {
    // The search is bound to the requester's organisation, so the id of another organisation's
    // report counts as not found.
    const found = areas.reports.find(params.id, organisationId);
    // The kind is taken from the stored report and not from the body, so a PATCH that sends
    // another `type` is still measured by what the report is now. A report that is not found asks
    // for no right here.
    return found ? [REPORT_RIGHTS[reportKind(found)][action]] : [];
  };
/**
 * A new report has no stored record yet, so its kind can only come from the body. `type` goes
 * through Number because the body is untyped and may hold it as text; '3' and 3 then lead to the
 * same kind.
 */
const newReport: Needed = ({ body }) => [
  REPORT_RIGHTS[reportKind({ type: Number(body.type), setting: body.setting })].add,
];
/** Folders hold reports of all kinds. */
const anyReport = (...actions: ReportAction[]): Rights =>
  Object.values(REPORT_RIGHTS).flatMap((rights) => actions.map((action) => rights[action]));

/** What a user has made for himself needs no right. */
const shared =
  (collection: string, ...rights: ActionId[]): Needed =>
  ({ params, body }, { areas }) => {
    // The stored item wins over the body. The body counts only where the address has no id, or
    // where the collection or the item does not exist, as when something is created. For a stored
    // skill with scope 'org', a PATCH that sends scope 'user' therefore still needs the right.
    const item = areas.agentCatalog.collections.get(collection)?.get(params.id ?? '') ?? body;
    // Two marks tell that something is personal, and either one is enough: `scope` or `source_ns`.
    // An item that has neither counts as shared and needs one of the rights.
    return item.scope === 'user' || item.source_ns === 'user' ? [] : rights;
  };
/**
 * Works like `shared`, but external connections are kept in a list of their own instead of a
 * collection of the catalogue, and only `scope` marks them as personal.
 */
const connection =
  (...rights: ActionId[]): Needed =>
  ({ params, body }, { areas }) => {
    // Address parameters are text, hence the String around the stored id. Without an id in the
    // address, `params.id` is undefined and equals no text, so nothing is found and the body
    // decides.
    const stored = areas.externalConnections.connections.find(({ id }) => String(id) === params.id);
    // The stored scope goes before the one in the body: changing a connection from 'org' to 'user'
    // needs the right, since it is still shared when the request arrives.
    return (stored ?? body).scope === 'user' ? [] : rights;
  };

/** Imports and schedules are tasks of one list: the one that is meant, or the new one, tells which right is asked for. */
const job =
  (forImport: ActionId, forSchedule: ActionId): Needed =>
  (request, { areas }) => {
    // Taken out whole, because `of` and `named` are called on it below; detached from `tasks` they
    // would lose their `this`.
    const { tasks } = areas.etlTasks;
    const { params, body, organisationId } = request;
    // Holds at most the task whose id stands in the address, searched among those of the
    // organisation. For addresses without an id, such as the batch ones, it stays empty.
    const named = tasks.of(organisationId).filter(({ id }) => String(id) === params.id);
    // The first task decides for the whole request: the one from the address, else the first that
    // `named` gives. The default applies only when both lists are empty, and then the body itself
    // is read as the new task. The order matters, since a task from the address must not be
    // outvoted by what the body says.
    const [{ mode } = body] = [...named, ...tasks.named(request)];
    // Only mode 10, as a number or as text, asks for the schedule's right. Everything else, a
    // missing mode included, since Number(undefined) is NaN, asks for the import's. For batch_run,
    // a first task with mode 10 gives ['f_schedule_run'] and one without a mode gives
    // ['f_etl_run'].
    return [Number(mode) === SCHEDULE ? forSchedule : forImport];
  };
/**
 * May stand below `job`, because it is read only when a request comes in. Building NEEDED merely
 * creates the functions; a call of one of them while the module loads, above this line, would
 * throw.
 */
const SCHEDULE = 10;

/** The right to make flows is enough for those that the user has made. */
const flow =
  (...rights: ActionId[]): Needed =>
  (request, { areas }) =>
    areas.flows.isOwn(request) ? [...rights, 'f_kr_flow_add'] : rights;

/** What each request needs: any of these rights. What tries out or concerns the user's own things needs none. */
export const NEEDED: Partial<Record<string, Needed>> = {
  'POST /api/yqt/etl_task/': job('f_etl_add', 'f_schedule_add'),
  'PATCH /api/yqt/etl_task/:id/': job('f_etl_edit', 'f_schedule_edit'),
  'POST /api/yqt/etl_task/import/': ['f_etl_add'],
  'POST /api/yqt/etl_task/run_excel/': ['f_etl_run'],
  'POST /api/yqt/etl_task/batch_run/': job('f_etl_run', 'f_schedule_run'),
  'POST /api/yqt/etl_task/batch_stop/': job('f_etl_run', 'f_schedule_run'),
  'POST /api/yqt/etl_task/batch_update/': job('f_etl_enable', 'f_schedule_enable'),
  'POST /api/yqt/etl_task/deletemany/': job('f_etl_del', 'f_schedule_del'),

  'POST /api/yqt/push_task/': ['f_push_task_add'],
  'PATCH /api/yqt/push_task/:id/': ['f_push_task_edit'],
  'POST /api/yqt/push_task/batch_run/': ['f_push_task_run'],
  'POST /api/yqt/push_task/batch_enable/': ['f_push_task_enable'],
  'POST /api/yqt/push_task/batch_disable/': ['f_push_task_enable'],
  'POST /api/yqt/push_task/deletemany/': ['f_push_task_del'],

  'POST /api/yqt/pipeline/': ['f_pipeline_add'],
  'PATCH /api/yqt/pipeline/:id/': ['f_pipeline_add', 'f_pipeline_edit'],
  'POST /api/yqt/pipeline/:id/publish/': ['f_pipeline_publish'],
  'POST /api/yqt/pipeline/:id/deploy/': ['f_pipeline_publish'],
  'POST /api/yqt/pipeline/:id/rollback/': ['f_pipeline_publish'],
  'POST /api/yqt/pipeline/:id/run/': ['f_pipeline_run'],
  'POST /api/yqt/pipeline_run/:id/cancel/': ['f_pipeline_run'],
  'POST /api/yqt/pipeline_run/:id/retry/': ['f_pipeline_run'],

  'PATCH /api/kr/flow/:id/': flow('f_kr_flow_edit', 'f_kr_flow_enable'),
  'POST /api/kr/flow/:id/manual_run/': ['f_kr_flow_run'],
  'POST /api/kr/node/': flow('f_kr_flow_edit'),
  'PATCH /api/kr/node/:id/': flow('f_kr_flow_edit'),
  'DELETE /api/kr/node/:id/': flow('f_kr_flow_edit'),

  'POST /api/yqt/datasource/': ['f_connection_add'],
  'PATCH /api/yqt/datasource/:id/': ['f_connection_edit'],
  'DELETE /api/yqt/datasource/:id/': ['f_connection_del'],

  'POST /api/yqt/caliber/item/': ['f_caliber_add'],
  'PATCH /api/yqt/caliber/item/:id/': ['f_caliber_edit'],
  'DELETE /api/yqt/caliber/item/:id/': ['f_caliber_del'],

  'POST /api/yqt/masking_rule/': ['f_masking_add'],
  'PATCH /api/yqt/masking_rule/:id/': ['f_masking_edit'],
  'DELETE /api/yqt/masking_rule/:id/': ['f_masking_del'],

  'POST /api/yqt/portal/folder/': ['f_portal_add'],
  'PATCH /api/yqt/portal/folder/:id/': ['f_portal_edit'],
  'DELETE /api/yqt/portal/folder/:id/': ['f_portal_del'],
  'POST /api/yqt/portal/folder/deletemany/': ['f_portal_del'],
  'POST /api/yqt/portal/': ['f_portal_add'],
  'PATCH /api/yqt/portal/:id/': ['f_portal_edit'],
  'DELETE /api/yqt/portal/:id/': ['f_portal_del'],
  'POST /api/yqt/portal/deletemany/': ['f_portal_del'],
  'POST /api/yqt/portal/move/': ['f_portal_edit'],

  'POST /api/yqt/publish_request/:id/accept/': ['f_publish_approve'],
  'POST /api/yqt/publish_request/:id/deny/': ['f_publish_approve'],
  'DELETE /api/yqt/publish_request/:id/': ['f_publish_withdraw'],
  'POST /api/yqt/form/:id/publish/': ['f_form_publish'],
  'POST /api/yqt/form/:id/share/': ['f_form_share'],

  'GET /api/yqt/etl_task_log/': ['f_etl_log', 'f_schedule_log'],
  'GET /api/yqt/push_task_log/': ['f_push_task_log'],
  'POST /api/yqt/push_task_log/:id/recall/': ['f_push_task_log'],
  'GET /api/yqt/pipeline_run/': ['f_pipeline_log', 'f_pipeline_run'],
  'POST /api/yqt/pipeline_run/:id/resolve/': ['f_pipeline_run'],
  'POST /api/kr/dag_run/list/': ['f_kr_flow_log'],
  'GET /api/kr/run_summary/': ['f_kr_flow_log'],
  'POST /api/kr/run_summary/retry/': ['f_kr_flow_run'],
  'POST /api/kr/dag_run/:flow/retry/': ['f_kr_flow_run'],
  'POST /api/kr/dag_run/:flow/terminate/': ['f_kr_flow_run'],
  'POST /api/kr/implement/': ['f_kr_flow_add'],
  'POST /api/kr/implement/:id/clone/': ['f_kr_flow_add'],
  'PATCH /api/kr/implement/:id/': ['f_kr_flow_edit'],
  'POST /api/kr/implement/:id/unbind/': ['f_kr_flow_edit'],
  'DELETE /api/kr/implement/:id/': ['f_kr_flow_del'],
  'POST /api/kr/node/:id/clone/': flow('f_kr_flow_edit'),
  'POST /api/kr/node/:id/move/': flow('f_kr_flow_edit'),
  'POST /api/kr/node/:id/add_branch/': flow('f_kr_flow_edit'),

  'POST /api/yqt/datasource/test/': ['f_connection_test', 'f_connection_add', 'f_connection_edit'],
  'POST /external-connections/': connection('f_external_connection_add'),
  'PATCH /external-connections/:id/': connection('f_external_connection_edit'),
  'DELETE /external-connections/:id/': connection('f_external_connection_del'),
  'POST /external-connections/:id/test/': connection('f_external_connection_test', 'f_external_connection_edit'),
  'POST /api/yqt/caliber/folder/': ['f_caliber_add'],
  'PATCH /api/yqt/caliber/folder/:id/': ['f_caliber_edit'],
  'DELETE /api/yqt/caliber/folder/:id/': ['f_caliber_del'],
  'POST /api/yqt/caliber/template/import/': ['f_caliber_add'],
  'POST /api/yqt/caliber/import/': ['f_caliber_add'],

  'POST /api/yqt/report/folder/': anyReport('add', 'edit'),
  'PATCH /api/yqt/report/folder/:id/': anyReport('add', 'edit'),
  'POST /api/yqt/report/folder/:id/move/': anyReport('add', 'edit'),
  'DELETE /api/yqt/report/folder/:id/': anyReport('del'),
  'POST /api/yqt/report/': newReport,
  'POST /api/yqt/report/:id/copy/': report('add'),
  'PATCH /api/yqt/report/:id/': report('edit'),
  'POST /api/yqt/report/:id/move/': report('edit'),
  'DELETE /api/yqt/report/:id/': report('del'),
  'GET /api/yqt/report/:id/export/': report('export'),
  'POST /api/yqt/report/:id/publish/': report('publish'),
  'POST /api/yqt/report/:id/cancel_publish/': report('publish'),
  'POST /api/yqt/report/:id/create_share/': report('share'),
  'POST /api/yqt/form/:id/cancel_publish/': ['f_form_publish'],
  'POST /api/yqt/form/folder/': ['f_form_add', 'f_form_edit'],
  'PATCH /api/yqt/form/folder/:id/': ['f_form_add', 'f_form_edit'],
  'POST /api/yqt/form/folder/:id/move/': ['f_form_edit'],
  'POST /api/yqt/form/:id/move/': ['f_form_edit'],

  'POST /api/agents/chat/stream/': ['m_ai_agent'],
  'GET /api/agents/automation/tasks/': ['m_ai_task'],
  'GET /api/agents/automation/sidebar/': ['m_ai_task'],
  'POST /api/agents/automation/tasks/': ['f_ai_task_add'],
  'PUT /api/agents/automation/:id/': ['f_ai_task_edit'],
  'POST /api/agents/automation/:id/toggle/': ['f_ai_task_edit'],
  'POST /api/agents/automation/:id/skill/draft/': ['f_ai_task_edit'],
  'PUT /api/agents/automation/:id/skill/draft/': ['f_ai_task_edit'],
  'DELETE /api/agents/automation/:id/skill/draft/': ['f_ai_task_edit'],
  'POST /api/agents/automation/:id/skill/publish/': ['f_ai_task_edit'],
  'DELETE /api/agents/automation/:id/': ['f_ai_task_delete'],
  'POST /api/agents/automation/:id/run/': ['f_ai_task_run'],
  'POST /api/agents/automation/runs/:run/cancel/': ['f_ai_task_run'],
  'GET /api/agents/automation/runs/': ['f_ai_task_log'],
  'GET /api/agents/automation/:id/runs/': ['f_ai_task_log'],
  'DELETE /api/agents/automation/runs/:run/': ['f_ai_task_delete'],
  'GET /api/agents/memories/': ['m_ai_memory'],
  'POST /api/agents/memories/': ['f_ai_memory_add'],
  'PATCH /api/agents/memories/:id/': ['f_ai_memory_edit'],
  'PUT /api/agents/memories/:id/': ['f_ai_memory_edit'],
  'DELETE /api/agents/memories/:id/': ['f_ai_memory_delete'],
  'POST /api/agents/memories/:id/restore/': ['f_ai_memory_delete'],
  'DELETE /api/agents/memories/:id/purge/': ['f_ai_memory_delete'],
  'POST /api/agents/memories/clear/': ['f_ai_memory_delete'],
  'POST /api/agents/connectors/activation/': ['f_ai_connector_edit'],
  'POST /api/agents/llm-providers/:id/test/': ['f_ai_llm_test'],
  'POST /api/agents/llm-models/:id/probe/': ['f_ai_llm_test'],
  'POST /api/agents/skill-configs/': shared('skill-configs', 'f_ai_skill_add'),
  'POST /api/agents/skill-configs/create-with-files/': shared('skill-configs', 'f_ai_skill_add'),
  'POST /api/agents/skill-configs/install-from-zip/': shared('skill-configs', 'f_ai_skill_import'),
  'GET /api/agents/skill-configs/:id/download/': shared('skill-configs', 'f_ai_skill_export'),
  'PATCH /api/agents/skill-configs/:id/': shared('skill-configs', 'f_ai_skill_edit', 'f_ai_skill_enable'),
  'PUT /api/agents/skill-configs/:id/': shared('skill-configs', 'f_ai_skill_edit'),
  'PUT /api/agents/skill-configs/:id/files/': shared('skill-configs', 'f_ai_skill_edit'),
  'DELETE /api/agents/skill-configs/:id/files/': shared('skill-configs', 'f_ai_skill_edit'),
  'POST /api/agents/skill-configs/:id/upload-asset/': shared('skill-configs', 'f_ai_skill_edit', 'f_ai_skill_add'),
  'DELETE /api/agents/skill-configs/:id/': shared('skill-configs', 'f_ai_skill_delete'),
  'POST /api/agents/prompt-templates/': ({ body }, { areas }) => {
    // A new template belongs to a skill, so the skill named in the body decides and not the
    // template itself. This is why `shared` does not serve here: it would judge by the scope that
    // the body claims for the template.
    const skill = areas.agentCatalog.collections.get('skill-configs')?.get(String(body.skill_id));
    // Only a stored skill whose `source_ns` is 'user' lifts the need. A missing or unknown
    // `skill_id` finds nothing, and the right is then asked for.
    return skill?.source_ns === 'user' ? [] : ['f_ai_skill_edit'];
  },
  'PATCH /api/agents/prompt-templates/:id/': shared('prompt-templates', 'f_ai_skill_edit'),
  'PUT /api/agents/prompt-templates/:id/': shared('prompt-templates', 'f_ai_skill_edit'),
  'POST /api/agents/prompt-templates/:id/toggle-pin/': shared('prompt-templates', 'f_ai_skill_edit'),
  'DELETE /api/agents/prompt-templates/:id/': shared('prompt-templates', 'f_ai_skill_edit'),
  'POST /api/agents/knowledge-bases/': shared('knowledge-bases', 'f_ai_knowledge_add'),
  'PATCH /api/agents/knowledge-bases/:id/': shared('knowledge-bases', 'f_ai_knowledge_edit'),
  'PUT /api/agents/knowledge-bases/:id/': shared('knowledge-bases', 'f_ai_knowledge_edit'),
  'POST /api/agents/knowledge-bases/:id/rebuild/': shared('knowledge-bases', 'f_ai_knowledge_edit'),
  'DELETE /api/agents/knowledge-bases/:id/': shared('knowledge-bases', 'f_ai_knowledge_delete'),
  'POST /api/agents/knowledge-base-folders/': shared('knowledge-base-folders', 'f_ai_knowledge_add'),
  'PATCH /api/agents/knowledge-base-folders/:id/': shared('knowledge-base-folders', 'f_ai_knowledge_edit'),
  'DELETE /api/agents/knowledge-base-folders/:id/': shared('knowledge-base-folders', 'f_ai_knowledge_delete'),

  'POST /api/agents/digital-employees/': ['f_ai_employee_add'],
  'PATCH /api/agents/digital-employees/:id/': ['f_ai_employee_edit'],
  'PUT /api/agents/digital-employees/:id/': ['f_ai_employee_edit'],
  'POST /api/agents/digital-employees/:id/enable/': ['f_ai_employee_edit'],
  'POST /api/agents/digital-employees/:id/disable/': ['f_ai_employee_edit'],
  'DELETE /api/agents/digital-employees/:id/': ['f_ai_employee_delete'],
  'POST /api/agents/digital-employees/:id/channels/': ['f_ai_employee_add', 'f_ai_employee_edit'],
  'PUT /api/agents/digital-employees/:id/channels/:channel/': ['f_ai_employee_edit'],
  'DELETE /api/agents/digital-employees/:id/channels/:channel/': ['f_ai_employee_edit'],
  'POST /api/agents/digital-employees/:id/embed-apps/': ['f_ai_employee_embed'],
  'PUT /api/agents/digital-employees/:id/embed-apps/:item/': ['f_ai_employee_embed'],
  'DELETE /api/agents/digital-employees/:id/embed-apps/:item/': ['f_ai_employee_embed'],
  'POST /api/agents/digital-employees/:id/embed-apps/:item/rotate-secret/': ['f_ai_employee_embed'],
  'POST /api/agents/digital-employees/:id/public-links/': ['f_ai_employee_share'],
  'PUT /api/agents/digital-employees/:id/public-links/:item/': ['f_ai_employee_share'],
  'DELETE /api/agents/digital-employees/:id/public-links/:item/': ['f_ai_employee_share'],

  'POST /api/yqt/notice/': ['f_notice_add'],
  'DELETE /api/yqt/notice/:id/': ['f_notice_del'],
  'PATCH /api/yqt/org/update_profile/': ['f_org_edit'],
};
