/** Where something goes that is dragged in the catalogue. All functions leave the tree as it is. */
import {
  findResource,
  isFolder,
  type NodeKey,
  pathToResource,
  type ResourceNode,
} from '../../shell/ui/resource/resourceNode';
import type { TreeDrop } from '../../shell/ui/resource/useRowDrag';

/** Above the entries with which the portal opens; they stand in no folder. */
export const HOME_PAGES = 'dpHomePage';

export interface PortalMoveCommand {
  targetParent: ResourceNode;
  /** The child before which the node goes; null for the end. */
  beforeNode: ResourceNode | null;
}

/** The place of a node when all folders are open; -1 for one that is not there. */
export function getFlatNodeIndex(tree: readonly ResourceNode[], key: NodeKey): number {
  let index = -1;
  const visit = (nodes: readonly ResourceNode[]): boolean =>
    nodes.some((node) => {
      index += 1;
      return node.key === key || visit(node.children ?? []);
    });
  return visit(tree) ? index : -1;
}

/** What a drop asks for. One that would change nothing goes a step past its neighbour, as whoever drags it wants. */
export function buildPortalMoveCommand(
  tree: readonly ResourceNode[],
  { dragged, target, place }: TreeDrop,
): PortalMoveCommand | undefined {
  const way = pathToResource(tree, target);
  const dropNode = way.at(-1);
  if (!dropNode) return undefined;
  if (place === 'inside') {
    const isUpwards = getFlatNodeIndex(tree, dragged) > getFlatNodeIndex(tree, target);
    const first = dropNode.children?.find(({ key }) => key !== dragged);
    return { targetParent: dropNode, beforeNode: (isUpwards && first) || null };
  }
  const targetParent = way.at(-2);
  const children = targetParent?.children ?? [];
  const siblings = children.filter(({ key }) => key !== dragged);
  const index = siblings.indexOf(dropNode);
  if (!targetParent || index < 0) return undefined;
  const wanted = siblings[place === 'before' ? index : index + 1] ?? null;

  const now = children.findIndex(({ key }) => key === dragged);
  const following = children[now + 1] ?? null;
  if (now < 0 || following !== wanted) return { targetParent, beforeNode: wanted };
  const stoodAfter = now > children.indexOf(dropNode);
  return { targetParent, beforeNode: stoodAfter ? dropNode : (siblings[index + 1] ?? null) };
}

const withoutNode = (nodes: readonly ResourceNode[], key: NodeKey): ResourceNode[] =>
  nodes.flatMap((node) => {
    if (node.key === key) return [];
    if (!node.children || !pathToResource(node.children, key).length) return [node];
    const children = withoutNode(node.children, key);
    return [{ ...node, children: children.length ? children : undefined }];
  });

/** The tree as it is after a move. */
export function moveNodeInTree(
  tree: readonly ResourceNode[],
  dragged: NodeKey,
  target: NodeKey,
  before: NodeKey | undefined,
): readonly ResourceNode[] {
  const node = findResource(tree, dragged);
  if (!node) return tree;
  const insert = (nodes: readonly ResourceNode[]): ResourceNode[] =>
    nodes.map((one) => {
      if (one.key === target) {
        const children = one.children ?? [];
        const place = children.findIndex(({ key }) => key === before);
        return { ...one, children: children.toSpliced(place < 0 ? children.length : place, 0, node) };
      }
      return one.children ? { ...one, children: insert(one.children) } : one;
    });
  return insert(withoutNode(tree, dragged));
}

/** What stands outside the folders, and the two roots, keep their places. */
export function isAllowedDrag(tree: readonly ResourceNode[], dragged: NodeKey): boolean {
  const way = pathToResource(tree, dragged);
  return way.length > 1 && way[0]?.key !== HOME_PAGES;
}

/** Whether something may go there. No folder goes into itself, and nothing among the home pages. */
export function isAllowedDrop(tree: readonly ResourceNode[], { dragged, target, place }: TreeDrop): boolean {
  const way = pathToResource(tree, target);
  if (!isAllowedDrag(tree, dragged) || way[0]?.key === HOME_PAGES) return false;
  const parent = place === 'inside' ? way.at(-1) : way.at(-2);
  return parent !== undefined && isFolder(parent) && !way.some(({ key }) => key === dragged);
}
