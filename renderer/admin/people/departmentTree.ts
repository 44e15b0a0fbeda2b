import { normalizeListResponse } from '../../kernel/records';
import type { DepartmentRecord } from '../../services/organisation';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';

export interface DepartmentNode extends ResourceNode {
  key: string;
  type: 'department' | 'organization';
  /** The record as the server sent it; absent for the organisation itself. */
  raw?: DepartmentRecord;
  children?: DepartmentNode[];
  isLeaf?: boolean;
}

/** The department above, whether or not the user can see it; null at the top. */
export function parentIdOf({ parent }: DepartmentRecord): string | null {
  const id = typeof parent === 'object' ? parent?.id : parent;
  return id === undefined || id === null || id === '' ? null : String(id);
}

/** Departments whose parent is not in the list stand at the top, and so does one of those that name each other. */
export function buildDepartmentTree(answer: unknown): DepartmentNode[] {
  const nodes = new Map<string, DepartmentNode>();
  for (const raw of normalizeListResponse<DepartmentRecord>(answer)) {
    if (raw.id === undefined || raw.id === null || raw.id === '') continue;
    const key = String(raw.id);
    nodes.set(key, { key, title: raw.name ?? '', type: 'department', raw });
  }
  const parents = new Map<string, string>();
  const isBelow = (key: string | undefined, above: string): boolean =>
    key !== undefined && (key === above || isBelow(parents.get(key), above));
  const roots: DepartmentNode[] = [];
  for (const node of nodes.values()) {
    const above = nodes.get((node.raw && parentIdOf(node.raw)) ?? '');
    if (!above || isBelow(above.key, node.key)) {
      roots.push(node);
      continue;
    }
    parents.set(node.key, above.key);
    above.children ??= [];
    above.children.push(node);
  }
  for (const node of nodes.values()) node.isLeaf = !node.children;
  return roots;
}
