/** What a drop in the department tree or in the list of roles asks the server for. Keys are compared as texts. */
import type { Key } from 'react';
import type { TreeDrop } from '../../shell/ui/resource/useRowDrag';
import { type DepartmentNode, parentIdOf } from './departmentTree';

interface Node {
  key: Key;
  children?: Node[];
}

export interface DepartmentMove {
  id: number;
  parent_id: number | null;
  before_id: number | null;
  /** It gets another department above it, which has this name. */
  newParent?: string;
  /** Is opened to show the moved department. */
  expandKey: string;
}

const isSame = (one: Key | undefined, other: Key | undefined) => String(one) === String(other);
const numberOrNull = (key: Key | null) => (key === null ? null : Number(key));

export const containsNode = (node: Node, key: Key): boolean =>
  isSame(node.key, key) || (node.children ?? []).some((child) => containsNode(child, key));

/** The node behind the dragged one when it stands beside the drop node; undefined when that is not among them. */
function getBeforeId(siblings: readonly Node[], dragged: Key, dropped: Key, isAfter: boolean): Key | null | undefined {
  const others = siblings.filter(({ key }) => !isSame(key, dragged));
  const place = others.findIndex(({ key }) => isSame(key, dropped));
  if (place < 0) return undefined;
  return others[place + (isAfter ? 1 : 0)]?.key ?? null;
}

const followerOf = (siblings: readonly Node[], key: Key): Key | null =>
  siblings[siblings.findIndex((node) => isSame(node.key, key)) + 1]?.key ?? null;

function findNode(nodes: readonly DepartmentNode[], key: Key): DepartmentNode | undefined {
  for (const node of nodes) {
    const found = isSame(node.key, key) ? node : findNode(node.children ?? [], key);
    if (found) return found;
  }
  return undefined;
}

const parentNodeOf = (nodes: readonly DepartmentNode[], key: Key): DepartmentNode | undefined => {
  for (const node of nodes) {
    const children = node.children ?? [];
    const found = children.some((child) => isSame(child.key, key)) ? node : parentNodeOf(children, key);
    if (found) return found;
  }
  return undefined;
};

interface DepartmentDrop {
  treeData: readonly DepartmentNode[];
  rootKey: string;
  drop: TreeDrop;
}

/**
 * Undefined when the drop changes nothing or is not allowed. Departments whose parent the user may not manage stand at the
 * top of the tree: they are put in order among those that really belong together, and stay where they belong.
 */
export function buildDepartmentMovePayload({ treeData, rootKey, drop }: DepartmentDrop): DepartmentMove | undefined {
  const dragged = findNode(treeData, drop.dragged);
  const dropped = findNode(treeData, drop.target);
  const isInGap = drop.place !== 'inside';
  if (!dragged || !dropped || dragged.key === rootKey || containsNode(dragged, dropped.key)) return undefined;

  const [firstChild] = (dropped.children ?? []).filter(({ key }) => key !== dragged.key);
  const isOnRoot = !isInGap && dropped.key === rootKey;
  // On the organisation itself means in front of what is shown first there.
  const beside = isInGap ? dropped : isOnRoot ? firstChild : undefined;
  const shownParent = isInGap ? parentNodeOf(treeData, dropped.key) : dropped;
  if (!shownParent || (isOnRoot && !beside)) return undefined;
  const realParent = (node: DepartmentNode) => (node.raw ? parentIdOf(node.raw) : null);
  const parent = beside ? realParent(beside) : dropped.key;
  const siblings = (shownParent.children ?? []).filter((node) => realParent(node) === parent);

  const before = beside
    ? getBeforeId(siblings, dragged.key, beside.key, drop.place === 'after')
    : (firstChild?.key ?? null);
  if (before === undefined) return undefined;
  const isUnchanged = realParent(dragged) === parent && isSame(followerOf(siblings, dragged.key) ?? '', before ?? '');
  if (isUnchanged) return undefined;
  return {
    id: Number(dragged.key),
    parent_id: numberOrNull(parent),
    before_id: numberOrNull(before),
    newParent: realParent(dragged) === parent ? undefined : shownParent.title,
    expandKey: shownParent.key,
  };
}

interface RoleDrop {
  /** In their present order. */
  roles: readonly Node[];
  drop: TreeDrop;
}

export function buildRoleReorderPayload({
  roles,
  drop: { dragged, target, place },
}: RoleDrop): { id: number; before_id: number | null } | undefined {
  if (isSame(dragged, target)) return undefined;
  const before = getBeforeId(roles, dragged, target, place === 'after');
  if (before === undefined || isSame(followerOf(roles, dragged) ?? '', before ?? '')) return undefined;
  return { id: Number(dragged), before_id: numberOrNull(before) };
}

/** A list with one entry moved in front of another, or to the end, as the server will order it. */
export function placeBefore<Entry extends { id: Key }>(
  list: readonly Entry[],
  { id, before_id }: { id: Key; before_id: Key | null },
  change: Partial<Entry> = {},
): Entry[] {
  const moved = list.filter((entry) => isSame(entry.id, id)).map((entry) => ({ ...entry, ...change }));
  const others = list.filter((entry) => !isSame(entry.id, id));
  const place = others.findIndex((entry) => before_id !== null && isSame(entry.id, before_id));
  return others.toSpliced(place < 0 ? others.length : place, 0, ...moved);
}
