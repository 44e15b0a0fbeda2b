import type { ActionId } from '../../renderer/contracts/permissions';

/** What each change needs: any of these rights. What only reads, tries out or concerns the user's own things needs none. */
export const NEEDED: Partial<Record<string, readonly ActionId[]>> = {
  // Imports and schedules are tasks of one kind.
  'POST /api/yqt/etl_task/': ['f_etl_add', 'f_schedule_add'],
  'PATCH /api/yqt/etl_task/:id/': ['f_etl_edit', 'f_schedule_edit'],
  'POST /api/yqt/etl_task/import/': ['f_etl_add'],
  'POST /api/yqt/etl_task/run_excel/': ['f_etl_run'],
  'POST /api/yqt/etl_task/batch_run/': ['f_etl_run', 'f_schedule_run'],
  'POST /api/yqt/etl_task/batch_stop/': ['f_etl_run', 'f_schedule_run'],
  'POST /api/yqt/etl_task/batch_update/': ['f_etl_enable', 'f_schedule_enable'],
  'POST /api/yqt/etl_task/deletemany/': ['f_etl_del', 'f_schedule_del'],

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

  'PATCH /api/kr/flow/:id/': ['f_kr_flow_edit', 'f_kr_flow_enable'],
  'POST /api/kr/flow/:id/manual_run/': ['f_kr_flow_run'],
  'POST /api/kr/node/': ['f_kr_flow_edit'],
  'PATCH /api/kr/node/:id/': ['f_kr_flow_edit'],
  'DELETE /api/kr/node/:id/': ['f_kr_flow_edit'],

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
  'POST /api/yqt/report/:id/publish/': ['f_dashboard_publish', 'f_adhoc_publish', 'f_report_publish'],
  'POST /api/yqt/form/:id/publish/': ['f_form_publish'],
  'POST /api/yqt/report/:id/create_share/': [
    ...(['f_dashboard_share', 'f_adhoc_share', 'f_report_share', 'f_document_share'] as const),
  ],
  'POST /api/yqt/form/:id/share/': ['f_form_share'],
};
