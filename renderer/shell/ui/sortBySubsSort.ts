interface SortableNode {
  id?: string | number | null;
  key?: string | number | null;
  type?: string;
  create_time?: string | null;
}

/**
 * Puts the children of a folder into the order that the user gave them (`subsSort`); those without a place follow by
 * age. Where nothing is stored, folders come first. The list itself is sorted, and returned.
 */
export function sortBySubsSort<Node extends SortableNode>(
  children: Node[],
  subsSort?: readonly (string | number)[] | null,
): Node[] {
  if (!children?.length) return children;
  if (!Array.isArray(subsSort) || !subsSort.length) {
    const isFile = ({ type }: Node) => Number(type !== 'folder');
    return children.sort((one, other) => isFile(one) - isFile(other) || byAge(one, other));
  }
  const places = new Map<string, number>();
  for (const [place, entry] of subsSort.entries()) if (!places.has(String(entry))) places.set(String(entry), place);
  const placeOf = (node: Node) => {
    const id = String(node.id || node.key);
    return Math.min(places.get(`sub_${id}`) ?? Infinity, places.get(id) ?? Infinity);
  };
  return children.sort((one, other) => {
    const [left, right] = [placeOf(one), placeOf(other)];
    return left === right ? byAge(one, other) : left - right;
  });
}

function byAge(one: SortableNode, other: SortableNode): number {
  const time = ({ create_time }: SortableNode) => (create_time ? Date.parse(create_time) : 0);
  return time(one) - time(other) || 0; // a time that can't be read is as old as any other
}
