/** Pure rules of the trees of local folders. A node without `children` has not been listed yet. */
import type { LocalSpace, LocalSpaceTreeNode } from '../../../../../bridge/records';

type Nodes = LocalSpaceTreeNode[];

export const rootOf = ({ name, path }: LocalSpace): LocalSpaceTreeNode => ({ name, path, kind: 'directory' });

/** The next list, in which entries that were there before keep what is known below them. */
export function mergeNodeChildren(previous: Nodes = [], next: Nodes = []): Nodes {
  const known = new Map(previous.map((node) => [node.path, node.children]));
  return next.map((node) => {
    const before = known.get(node.path);
    if (!before || node.kind !== 'directory') return node;
    return { ...node, children: node.children ? mergeNodeChildren(before, node.children) : before };
  });
}

/** Merges a new listing into the node at `targetPath`, wherever it is. */
export function updateTreeNodeChildren(nodes: Nodes = [], targetPath = '', children: Nodes = []): Nodes {
  return changeChildren(nodes, targetPath, (before) => mergeNodeChildren(before, children));
}

/** What was below a directory that can't be read any more says nothing. */
export function forgetChildren(nodes: Nodes, targetPath: string): Nodes {
  return changeChildren(nodes, targetPath, () => undefined);
}

function changeChildren(nodes: Nodes, path: string, change: (before?: Nodes) => Nodes | undefined): Nodes {
  return nodes.map((node) => {
    if (node.path === path) return { ...node, children: change(node.children) };
    return node.children ? { ...node, children: changeChildren(node.children, path, change) } : node;
  });
}

export function findNode(nodes: Nodes = [], path: string): LocalSpaceTreeNode | undefined {
  for (const node of nodes) {
    const found = node.path === path ? node : findNode(node.children, path);
    if (found) return found;
  }
  return undefined;
}
