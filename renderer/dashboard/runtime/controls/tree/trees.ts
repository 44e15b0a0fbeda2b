export interface TreeNode {
  id: string;
  label: string;
  children: TreeNode[];
}

/** Absent values and zeros name nothing. */
const textOf = (value: unknown): string => (value === undefined || value === null || value === 0 ? '' : String(value));

const isNothing = (parent: string) => ['', 'undefined', 'null'].includes(parent);

/**
 * The roots of a tree that is given by the parent of each node. Each id is there once, below the first parent that is named
 * for it. A node whose parent doesn't exist, or is the node itself, is a root; what goes round in a circle has none.
 */
export function buildTree(ids: readonly unknown[], parents: readonly unknown[]): TreeNode[] {
  const nodes = new Map<string, TreeNode & { parent: string }>();
  ids.forEach((value, place) => {
    const id = textOf(value);
    if (id && !nodes.has(id)) nodes.set(id, { id, label: id, children: [], parent: textOf(parents[place]) });
  });
  const roots: TreeNode[] = [];
  for (const node of nodes.values()) {
    const parent = isNothing(node.parent) || node.parent === node.id ? undefined : nodes.get(node.parent);
    (parent?.children ?? roots).push(node);
  }
  return roots;
}

export interface CascadeNode {
  value: string;
  label: string;
  children?: CascadeNode[];
}

/** The top of a tree whose levels are columns: each row is a path, which ends at its first empty value. */
export function buildCascadeTree(levels: readonly (readonly unknown[])[]): CascadeNode[] {
  const top: CascadeNode[] = [];
  const known = new Map<CascadeNode[], Map<string, CascadeNode>>();
  const rows = levels[0]?.length ?? 0;
  for (let row = 0; row < rows; row++) {
    let siblings = top;
    let above: CascadeNode | undefined;
    for (const level of levels) {
      const value = textOf(level[row]);
      if (!value) break;
      if (above) siblings = above.children ??= [];
      const byValue = known.get(siblings) ?? new Map<string, CascadeNode>();
      known.set(siblings, byValue);
      let node = byValue.get(value);
      if (!node) {
        node = { value, label: value };
        byValue.set(value, node);
        siblings.push(node);
      }
      above = node;
    }
  }
  return top;
}

/** The last values below a path; those of a leaf are its own. */
export function leavesBelow(tree: readonly CascadeNode[], path: readonly unknown[]): string[] {
  let nodes = tree;
  let chosen: CascadeNode | undefined;
  for (const value of path) {
    chosen = nodes.find((node) => node.value === value);
    nodes = chosen?.children ?? [];
  }
  const leavesOf = (node: CascadeNode): string[] => node.children?.flatMap(leavesOf) ?? [node.value];
  return chosen ? leavesOf(chosen) : [];
}
