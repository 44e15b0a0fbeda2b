/** What the server says that a user may do, and what a change of it has to send. */
import type { ExplicitPermission, GrantRecord, TargetKey } from '../../contracts/grants';
import { isRecord } from '../../kernel/records';
import type { EffectivePermission } from '../../services/permission';
import { readGrant } from '../../shell/core/grantRecords';
import type { Change } from './change';
import { type CodeState, type GrantIndex, mergedGrant, type Principal, pathOf } from './GrantIndex';
import { nodesBelow, type TargetNode } from './resourceTree';
import type { ModuleTree } from './trees';

export const indexVerdicts = (items: readonly EffectivePermission[]) =>
  new Map(items.map((item) => [keyOf(item), item]));

const keyOf = ({ resource }: EffectivePermission): TargetKey =>
  `${resource.nodeType === 'folder' ? 'folder' : 'resource'}:${resource.id}`;

export function stateOfVerdict(item: EffectivePermission | undefined, code: string): CodeState {
  const { allowed = false, source } = item?.capabilities?.[code] ?? {};
  if (source?.principalType === 'user') return { allowed, source: source.inherited ? 'above' : 'own' };
  const from = source?.principalName;
  if (source?.principalType === 'role') return { allowed, source: 'role', from };
  return { allowed, source: source?.principalType ? 'department' : 'usual', from };
}

/** Rules on rows, columns or records that a user has by a department or a role. */
export interface RulesFromElsewhere {
  grant: GrantRecord;
  from: string;
}

export function rulesFromElsewhere(item: EffectivePermission | undefined): RulesFromElsewhere | undefined {
  if (!isRecord(item?.special)) return undefined;
  const { source, ...permissions } = item.special;
  const [read] = readGrant({ target_type: 'resource', instance_id: item.resource.id, permissions });
  return read && { grant: read.permissions, from: isRecord(source) ? String(source.principalName ?? '') : '' };
}

/** Whether a row can go back to what holds without the user's own grant, or takes that over from a folder above. */
export function resetStateOf(
  hasOwnGrant: boolean,
  item: EffectivePermission | undefined,
): 'own' | 'inherited' | undefined {
  if (hasOwnGrant) return 'own';
  const verdicts = Object.values(item?.capabilities ?? {});
  const isAbove = verdicts.some((verdict) => verdict?.source?.principalType === 'user' && verdict.source.inherited);
  return isAbove ? 'inherited' : undefined;
}

/**
 * The user's own grant becomes a copy of all that holds for him, with one code changed. On a folder it governs everything
 * inside, so the grants there go.
 */
export function copiedState(
  codes: readonly string[],
  isAllowed: (code: string) => boolean,
  { row_permissions, col_permissions }: GrantRecord,
  below: readonly ExplicitPermission[],
): Change {
  const permissions: GrantRecord = Object.fromEntries(codes.map((code) => [code, isAllowed(code) ? 'allow' : 'deny']));
  if (row_permissions) permissions.row_permissions = row_permissions;
  if (col_permissions) permissions.col_permissions = col_permissions;
  return { permissions, clear_permissions: [...below] };
}

export interface GrantsOnNode {
  node: TargetNode;
  grants: ExplicitPermission[];
}

/** The grants that a principal has on what lies in a folder. */
export function grantsBelow(
  node: TargetNode,
  principal: Principal,
  index: GrantIndex,
  { places }: ModuleTree,
): GrantsOnNode[] {
  return nodesBelow(node).flatMap((inner) => {
    const place = places.get(inner.key);
    const grants = place ? index.on(principal, pathOf(place, places)) : [];
    return grants.length > 0 ? [{ node: inner, grants }] : [];
  });
}

/** The sheets that would open wholly if their grants went. */
export const limitedSheets = (below: readonly GrantsOnNode[]): string[] =>
  below.flatMap(({ node, grants }) => {
    const { row_permissions, col_permissions } = mergedGrant(grants);
    return row_permissions || col_permissions ? [node.name] : [];
  });
