import { isRecord, safeEntries } from '../../kernel/records';

/*
 * Reading and changing trees of layers. Trees come from saved records and from assistants, and may even contain
 * themselves: every walk meets each node once, ends after `limit` nodes, and never goes deeper than this.
 */
const MAX_DEPTH = 100;

export interface TreeNode<Self> {
  id?: string | number;
  children?: Self[];
}

/** Where a node stands: at `index` among the children of `parent`, or of the root list. */
export interface Place<Node> {
  node: Node;
  index: number;
  depth: number;
  parent?: Place<Node>;
}

/** Every node with its place, each before its children. */
export function* walkLayers<Node extends TreeNode<Node>>(
  nodes: readonly Node[] | undefined,
  limit: number,
): Generator<Place<Node>> {
  const seen = new Set<Node>();
  const open: Place<Node>[] = [];
  const enter = (list: unknown, parent?: Place<Node>) => {
    const depth = parent ? parent.depth + 1 : 0;
    if (!Array.isArray(list) || depth > MAX_DEPTH) return;
    for (let index = Math.min(list.length, limit) - 1; index >= 0; index--) {
      open.push({ node: list[index], index, depth, parent });
    }
  };
  enter(nodes);
  while (open.length > 0 && seen.size < limit) {
    const place = open.pop()!;
    if (!isRecord(place.node) || seen.has(place.node)) continue;
    seen.add(place.node);
    yield place;
    enter(place.node.children, place);
  }
}

/** The place of the first node of that id. */
export function findLayer<Node extends TreeNode<Node>>(
  nodes: readonly Node[] | undefined,
  id: string | number,
  limit: number,
): Place<Node> | undefined {
  for (const place of walkLayers(nodes, limit)) if (String(place.node.id) === String(id)) return place;
  return undefined;
}

/** A copy with the plain values of each node. `isKept` sees each copied node with its children, and may leave it out. */
export function copyLayers<Node extends TreeNode<Node>>(
  nodes: readonly Node[] | undefined,
  limit: number,
  isKept: (copy: Node) => boolean = () => true,
): Node[] {
  const seen = new Set<unknown>();
  const copyList = (list: unknown, depth: number): Node[] => {
    const copies: Node[] = [];
    if (!Array.isArray(list) || depth > MAX_DEPTH) return copies;
    for (const node of list) {
      if (seen.size >= limit) break;
      if (!isRecord(node) || seen.has(node)) continue;
      seen.add(node);
      const isPlain = ([, value]: [string, unknown]) => typeof value !== 'object' || value === null;
      const copy = Object.fromEntries(safeEntries(node).filter(isPlain)) as unknown as Node;
      if (Array.isArray(node.children)) copy.children = copyList(node.children, depth + 1);
      if (isKept(copy)) copies.push(copy);
    }
    return copies;
  };
  return copyList(nodes, 0);
}

/** The tree without the first node of that id, and the node. Only the lists above it are new. */
export function removeLayer<Node extends TreeNode<Node>>(
  nodes: readonly Node[],
  id: string | number,
  limit: number,
): { node?: Node; nodes: readonly Node[] } {
  const place = findLayer(nodes, id, limit);
  if (!place) return { nodes };
  return { node: place.node, nodes: replaceList(nodes, place, (list) => list.toSpliced(place.index, 1)) };
}

/**
 * The tree with a node before, after or as the last one inside the first node of that id. Only the lists above it are
 * new. Without such a node the tree stays as it is.
 */
export function insertLayer<Node extends TreeNode<Node>>(
  nodes: readonly Node[],
  target: string | number,
  node: Node,
  position: 'before' | 'after' | 'inside',
  limit: number,
): readonly Node[] {
  const place = findLayer(nodes, target, limit);
  if (!place) return nodes;
  return replaceList(nodes, place, (list) => {
    if (position !== 'inside') return list.toSpliced(place.index + (position === 'after' ? 1 : 0), 0, node);
    const group = { ...place.node, children: [...(place.node.children ?? []), node], chartOpen: true };
    return list.with(place.index, group);
  });
}

/** Puts another list in place of the one that holds a node, and copies of the nodes above it. */
function replaceList<Node extends TreeNode<Node>>(
  nodes: readonly Node[],
  { parent }: Place<Node>,
  change: (list: readonly Node[]) => Node[],
): readonly Node[] {
  if (!parent) return change(nodes);
  const children = change(parent.node.children ?? []);
  return replaceList(nodes, parent, (list) => list.with(parent.index, { ...parent.node, children }));
}
