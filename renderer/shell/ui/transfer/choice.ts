/** Pure rules of the tree transfer picker: what can be chosen, and how each step of the user changes the choice. */
import type { Key, ReactNode } from 'react';

export interface TransferNode {
  /** Identifies the node in the picker; where it is missing, `id` does. */
  key?: Key;
  /** The item that the node stands for; one item may stand in several places. */
  id?: Key;
  title?: ReactNode;
  label?: ReactNode;
  name?: ReactNode;
  children?: TransferNode[];
  disabled?: boolean;
  disableCheckbox?: boolean;
  [field: string]: unknown;
}

export const keyOf = ({ key, id }: TransferNode): Key | undefined => key ?? id;
export const textOf = ({ title, label, name }: TransferNode): ReactNode => title ?? label ?? name;

/** Where a branch stands for what it holds, this one stands for nothing. */
export const isEmptyBranch = ({ children }: TransferNode): boolean => children?.length === 0;

/** Parents before their children. */
export function walk<Node extends { children?: Node[] }>(nodes: readonly Node[], visit: (node: Node) => void): void {
  for (const node of nodes) {
    visit(node);
    if (node.children) walk(node.children, visit);
  }
}

export function collectKeys(nodes: readonly TransferNode[]): Set<Key> {
  const keys = new Set<Key>();
  walk(nodes, (node) => {
    const key = keyOf(node);
    if (key !== undefined) keys.add(key);
  });
  return keys;
}

/** The keys that can be chosen one by one: every node when `checkStrictly` is set, else those that hold no others. */
export function collectSelectableKeys(nodes: readonly TransferNode[], checkStrictly: boolean): Key[] {
  const keys: Key[] = [];
  walk(nodes, (node) => {
    const key = keyOf(node);
    const isOpen = !node.disabled && !node.disableCheckbox && (checkStrictly || !node.children);
    if (key !== undefined && isOpen) keys.push(key);
  });
  return keys;
}

/** A node that matches stays whole; another one stays for its matching children. */
export function filterTree<Node extends TransferNode>(nodes: Node[], search: string): Node[] {
  if (!search) return nodes;
  const wanted = search.toLowerCase();
  const filter = (list: TransferNode[]): TransferNode[] =>
    list.flatMap((node) => {
      if (
        String(node.title ?? node.name ?? '')
          .toLowerCase()
          .includes(wanted)
      )
        return [node];
      const children = filter(node.children ?? []);
      return children.length ? [{ ...node, children }] : [];
    });
  return filter(nodes) as Node[];
}

export interface Choice {
  value: readonly Key[];
  /** The whole tree of the active tab, and what the search leaves of it. */
  tree: TransferNode[];
  shownTree: TransferNode[];
  checkStrictly: boolean;
}

/** `reported` is what the shown tree has ticked; choices that the search hides and those of other tabs stay. */
export function check({ value, tree, shownTree, checkStrictly }: Choice, reported: readonly Key[]): Key[] {
  const shown = collectKeys(shownTree);
  const kept = (checkStrictly ? value : withContents(value, tree)).filter((key) => !shown.has(key));
  const next = [...new Set([...kept, ...reported])];
  return checkStrictly ? next : withFullBranches(next, tree);
}

export function selectAll({ value, tree, shownTree, checkStrictly }: Choice, isSelected: boolean): Key[] {
  const selectable = collectSelectableKeys(shownTree, checkStrictly);
  const all = new Set(selectable);
  const before = checkStrictly ? value : withContents(value, tree);
  const next = isSelected ? [...new Set([...before, ...selectable])] : before.filter((key) => !all.has(key));
  return checkStrictly ? next : withFullBranches(next, tree);
}

/** With `checkStrictly` an item leaves the choice in all its places at once. */
export function remove(
  { value, tree, checkStrictly }: Choice,
  node: TransferNode,
  nodes: Map<Key, TransferNode>,
): Key[] {
  const removed = keyOf(node);
  const item = node.id ?? node.key;
  if (!checkStrictly) {
    return withFullBranches(
      withContents(value, tree).filter((key) => key !== removed),
      tree,
    );
  }
  return value.filter((key) => {
    const other = nodes.get(key);
    return other && item !== undefined ? (other.id ?? other.key) !== item : key !== removed;
  });
}

/** A chosen branch stands for all that it holds. */
function withContents(value: readonly Key[], tree: TransferNode[]): Key[] {
  const chosen = new Set(value);
  walk(tree, (node) => {
    const key = keyOf(node);
    if (!node.children?.length || key === undefined || !chosen.has(key)) return;
    for (const inner of collectSelectableKeys(node.children, false)) chosen.add(inner);
  });
  return [...chosen];
}

/** A branch is chosen exactly when everything in it is, also what the search hides. */
function withFullBranches(value: Key[], tree: TransferNode[]): Key[] {
  const chosen = new Set(value);
  const settle = (nodes: TransferNode[]): { open: number; left: number } => {
    const sum = { open: 0, left: 0 };
    for (const node of nodes) {
      const key = keyOf(node);
      const closed = node.disabled || node.disableCheckbox || isEmptyBranch(node);
      if (!node.children?.length) {
        if (closed || key === undefined) continue;
        sum.open += 1;
        if (!chosen.has(key)) sum.left += 1;
        continue;
      }
      const inner = settle(node.children);
      sum.open += inner.open;
      sum.left += inner.left;
      if (key === undefined || closed) continue;
      if (inner.open > 0 && inner.left === 0) chosen.add(key);
      else chosen.delete(key);
    }
    return sum;
  };
  settle(tree);
  return [...chosen];
}
