interface SortableNode {
  id?: string | number | null;
  key?: string | number | null;
  type?: string;
  create_time?: string | null;
}

const FOLDER = 'sub_';

interface SortOptions {
  /** Children without a saved place come first, the newest at the top, so that a new one is seen. */
  newestFirst?: boolean;
}

/**
 * Puts the children of a folder into the order that the user gave them (`subsSort`); those without a place follow by
 * age. Where nothing is stored, folders come first. The list itself is sorted, and returned.
 */
export function sortBySubsSort<Node extends SortableNode>(
  children: Node[],
  subsSort?: readonly (string | number)[] | null,
  { newestFirst = false }: SortOptions = {},
): Node[] {
  if (!children?.length) return children;
  if (!Array.isArray(subsSort) || !subsSort.length) {
    const isFile = ({ type }: Node) => Number(type !== 'folder');
    return children.sort((one, other) => isFile(one) - isFile(other) || byAge(one, other));
  }
  const places = new Map<string, number>();
  for (const [place, entry] of subsSort.entries()) if (!places.has(String(entry))) places.set(String(entry), place);

  // A folder and an entity may have the same id. An entry in the words of the other kind counts where nobody else has it.
  const idOf = (node: Node) => String(node.id || node.key);
  const nameOf = (node: Node) => (node.type === 'folder' ? FOLDER + idOf(node) : idOf(node));
  const otherNameOf = (node: Node) => (node.type === 'folder' ? idOf(node) : FOLDER + idOf(node));
  const names = new Set(children.map(nameOf));
  const unplaced = newestFirst ? -1 : Infinity;
  const placeOf = (node: Node) => {
    const other = otherNameOf(node);
    return places.get(nameOf(node)) ?? (names.has(other) ? undefined : places.get(other)) ?? unplaced;
  };
  return children.sort((one, other) => {
    const [left, right] = [placeOf(one), placeOf(other)];
    if (left !== right) return left - right;
    return newestFirst ? byAge(other, one) : byAge(one, other);
  });
}

function byAge(one: SortableNode, other: SortableNode): number {
  const time = ({ create_time }: SortableNode) => (create_time ? Date.parse(create_time) : 0);
  return time(one) - time(other) || 0; // a time that can't be read is as old as any other
}
