/** Who is named as an approver: entries hold the id of a person or a department under several names. */
import { isRecord } from '../../../kernel/records';
import type { User } from '../../../shell/core/auth';
import { collectDepartmentIds } from '../../render/values/currentUser';
import type { ApprovalSettings } from '../../settings/records';

export const APPROVER_ID_KEYS = ['id', 'value', 'key', 'uid', 'user_id'] as const;
const DEPARTMENT_APPROVER_ID_KEYS = ['department_id', 'dept_id', 'id', 'value'] as const;

/** Adds every id that a value holds, at any depth. */
export function addApprovalCandidateIds(
  target: Set<string>,
  value: unknown,
  keys: readonly string[] = APPROVER_ID_KEYS,
): void {
  if (value === undefined || value === null || value === '') return;
  if (Array.isArray(value)) {
    for (const entry of value) addApprovalCandidateIds(target, entry, keys);
  } else if (isRecord(value)) {
    for (const key of keys) if (Object.hasOwn(value, key)) addApprovalCandidateIds(target, value[key], keys);
  } else target.add(String(value));
}

/** Whether the form's author has named this person, or a department of theirs. */
export function isApprover({ approvers, approverType }: ApprovalSettings, user: User | undefined): boolean {
  const isByDepartment = approverType === 'department';
  const named = new Set<string>();
  addApprovalCandidateIds(named, approvers, isByDepartment ? DEPARTMENT_APPROVER_ID_KEYS : APPROVER_ID_KEYS);
  const own = isByDepartment ? collectDepartmentIds(user) : [String(user?.id ?? '')];
  return own.some((id) => named.has(id));
}
