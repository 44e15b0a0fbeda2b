/** What the user may do with the records of a form. */
import type { Id } from '../../contracts/widget';
import { isRecord, recordOf } from '../../kernel/records';
import { getPermissionByFormId, getPermissionByItemId } from '../../services/permission';
import { useLoaded } from '../../shell/ui/hooks/useLoaded';

const ACTIONS = ['add', 'edit', 'delete', 'import', 'export'] as const;
export type RecordAction = (typeof ACTIONS)[number];
export type RecordPermissions = Readonly<Record<RecordAction, boolean>>;

const all = (allowed: (action: RecordAction) => boolean) =>
  Object.fromEntries(ACTIONS.map((action) => [action, allowed(action)])) as RecordPermissions;

/** While nobody knows better. */
export const DEFAULT_PERMS = all(() => false);
export const ALL_PERMS = all(() => true);

/** Answers say it by action, or list the allowed ones. */
function permissionsIn(answer: unknown): RecordPermissions {
  const rights = isRecord(answer) && answer.data ? answer.data : answer;
  const { operations = rights } = recordOf(rights);
  return all((action) =>
    Array.isArray(operations) ? operations.includes(action) : isRecord(operations) && operations[action] === true,
  );
}

async function read(subject: Id): Promise<RecordPermissions> {
  const [kind, ...id] = String(subject).split(':');
  const request = kind === 'item' ? getPermissionByItemId : getPermissionByFormId;
  try {
    return permissionsIn(await request(id.join(':')));
  } catch (error) {
    console.error('useItemPermission: 获取权限失败', error);
    return DEFAULT_PERMS;
  }
}

/** By the published item, or else by the form. Switched off, it allows everything. */
export function useItemPermission(
  item: Id | undefined,
  { enabled = true, formId }: { enabled?: boolean; formId?: Id },
) {
  const subject = item ? `item:${item}` : formId ? `form:${formId}` : undefined;
  const { value, loading, reload } = useLoaded(enabled ? subject : undefined, read);
  const permissions = !enabled ? ALL_PERMS : (!loading && value) || DEFAULT_PERMS;
  return { permissions, loading, refresh: reload, can: (action: RecordAction) => permissions[action] };
}
