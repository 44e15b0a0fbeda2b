/** The table of feature permissions; `useFeaturePermission` tells which of them the user holds. */
import { PERMISSIONS } from '../../contracts/permissions';

export { type ModuleId, PERMISSIONS } from '../../contracts/permissions';

const TASK_ACTIONS = ['add', 'edit', 'detail', 'log', 'enable', 'run', 'preview', 'trial', 'export', 'del'] as const;

export type TaskPermKeys = { [Action in (typeof TASK_ACTIONS)[number]]: string | undefined };

/** The push-task permissions; an absent one passes every check. */
export function getTaskPermKeys(): TaskPermKeys {
  const codes: Record<string, string> = PERMISSIONS.m_push;
  const base = Object.keys(codes)
    .find((key) => key.includes('_task_add'))
    ?.replace('_add', '');
  return Object.fromEntries(TASK_ACTIONS.map((action) => [action, base && codes[`${base}_${action}`]])) as TaskPermKeys;
}
