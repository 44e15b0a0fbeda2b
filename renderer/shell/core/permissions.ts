/** The table of feature permissions; `useFeaturePermission` tells which of them the user holds. */
import { PERMISSIONS, type PermissionId } from '../../contracts/permissions';

export { PERMISSIONS } from '../../contracts/permissions';

const { f_push_task_add, f_push_task_edit, f_push_task_log, f_push_task_enable, f_push_task_run, f_push_task_del } =
  PERMISSIONS.m_push;

type TaskAction = 'add' | 'edit' | 'detail' | 'log' | 'enable' | 'run' | 'preview' | 'trial' | 'export' | 'del';
export type TaskPermKeys = Partial<Record<TaskAction, PermissionId>>;

/** The push-task permissions; an absent one passes every check. */
export const getTaskPermKeys = (): TaskPermKeys => ({
  add: f_push_task_add,
  edit: f_push_task_edit,
  log: f_push_task_log,
  enable: f_push_task_enable,
  run: f_push_task_run,
  del: f_push_task_del,
});
