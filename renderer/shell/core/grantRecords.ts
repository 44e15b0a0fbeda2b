import type { ColumnEntry, ExplicitPermission, GrantRecord } from '../../contracts/grants';
import type { Id } from '../../contracts/widget';
import { isRecord, type PlainRecord } from '../../kernel/records';
import { groupsOf, toRule } from '../../kernel/rowRules';

/** A grant as the server lists it, of any age, in the one form that pages know; none where a part of it is missing. */
export function readGrant(stored: unknown): ExplicitPermission[] {
  if (!isRecord(stored) || !isRecord(stored.permissions)) return [];
  const type = stored.principal_type === 'dept' ? 'department' : stored.principal_type;
  const grant = {
    id: stored.id,
    principal_type: type,
    principal_id: stored.principal_id ?? stored.principalId,
    target_type: stored.target_type ?? stored.targetType,
    instance_id: stored.instance_id ?? stored.instanceId,
    permissions: readPermissions(stored.permissions),
  } as ExplicitPermission;
  const isWhole = Boolean(grant.target_type) && (grant.instance_id ?? '') !== '';
  return isWhole ? [grant] : [];
}

/** Entries without a meaning stay as null, so that a reset clears them too. */
function readPermissions(permissions: PlainRecord): GrantRecord {
  const read: GrantRecord = { ...permissions };
  if ('row_permissions' in permissions) {
    const groups = groupsOf(permissions.row_permissions);
    read.row_permissions = groups.length > 0 ? toRule(groups) : null;
  }
  if ('col_permissions' in permissions) read.col_permissions = readColumns(permissions.col_permissions);
  return read;
}

/** A list of entries or bare names; in the oldest records true for each column that shows. */
function readColumns(stored: unknown): ColumnEntry[] | null {
  if (isRecord(stored)) return readColumns(Object.keys(stored).filter((column) => stored[column] === true));
  if (!Array.isArray(stored)) return null;
  return stored.flatMap((entry): ColumnEntry[] => {
    const record: PlainRecord = isRecord(entry) ? entry : { name: entry };
    const isEmpty = Object.entries(record).every(([key, name]) => key === 'masking_rule' || (name ?? '') === '');
    return isEmpty ? [] : [{ ...record, masking_rule: (record.masking_rule as Id | undefined) ?? null }];
  });
}
