/** Who can be given rights: departments, which pass theirs on to those below them, and roles. */

import type { Id } from '../../contracts/widget';
import { normalizeListResponse } from '../../kernel/records';
import { type Department, getDepartmentFullTree, getRoleList } from '../../services/organisation';
import type { Principal } from './GrantIndex';

export type GroupType = 'department' | 'role';

export interface PrincipalNode {
  key: string;
  id: Id;
  name: string;
  /** The principal itself, then those whose rights it takes over, the nearest first. */
  chain: readonly [Principal, ...Principal[]];
  children?: PrincipalNode[];
}

const MOST_ROLES = 1000;

/** All departments in their tree, or all roles. */
export async function loadPrincipals(type: GroupType): Promise<PrincipalNode[]> {
  if (type === 'department') return departmentNodes(normalizeListResponse(await getDepartmentFullTree()));
  const roles = normalizeListResponse<Department>(await getRoleList({ p: 1, count: MOST_ROLES }));
  return roles.map((role) => nodeOf('role', role, []));
}

export function departmentNodes(departments: readonly Department[], above: readonly Principal[] = []): PrincipalNode[] {
  return departments.map((department) => {
    const node = nodeOf('department', department, above);
    return department.subs?.length ? { ...node, children: departmentNodes(department.subs, node.chain) } : node;
  });
}

const nodeOf = (type: GroupType, { id, name }: Department, above: readonly Principal[]): PrincipalNode => ({
  key: `${type}:${id}`,
  id,
  name: name ?? '',
  chain: [{ type, id }, ...above],
});
