/** How far what lies below a node is checked. */
export interface CheckState {
  all: boolean;
  some: boolean;
}

/** The state of each node that has children, in one walk. A node that was checked itself counts as a part of it. */
export function checkStates<Node>(
  nodes: readonly Node[],
  childrenOf: (node: Node) => readonly Node[],
  isChecked: (node: Node) => boolean,
): Map<Node, CheckState> {
  const states = new Map<Node, CheckState>();
  const walk = (siblings: readonly Node[]): CheckState => {
    const together = { all: siblings.length > 0, some: false };
    for (const node of siblings) {
      const isOwn = isChecked(node);
      const children = childrenOf(node);
      const below = children.length > 0 ? walk(children) : null;
      if (below) states.set(node, { all: below.all, some: below.some || isOwn });
      together.all &&= isOwn && below?.all !== false;
      together.some ||= isOwn || below?.some === true;
    }
    return together;
  };
  walk(nodes);
  return states;
}

/** All nodes of a list and below, depth first. */
export function* nodesBelow<Node>(
  nodes: readonly Node[],
  childrenOf: (node: Node) => readonly Node[],
): Generator<Node> {
  for (const node of nodes) {
    yield node;
    yield* nodesBelow(childrenOf(node), childrenOf);
  }
}
