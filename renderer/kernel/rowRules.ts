import type { RowPermissionRule, RuleGroup } from '../contracts/grants';
import { isRecord } from './records';

/** The groups of a stored row rule: the record of today, or the bare list of older ones. */
export function groupsOf(stored: unknown): RuleGroup[] {
  const list = isRecord(stored)
    ? [{ logic: stored.logic, params: stored.params }, ...(Array.isArray(stored.children) ? stored.children : [])]
    : stored;
  if (!Array.isArray(list)) return [];
  return (list as RuleGroup[]).filter((group) => Array.isArray(group?.params) && group.params.length > 0);
}

export function toRule([first, ...others]: readonly RuleGroup[]): RowPermissionRule {
  return {
    logic: first?.logic ?? 1,
    params: first?.params ?? [],
    ...((others.length > 0 || !first) && { children: others }),
  };
}
