/** Where something goes that is dragged in the catalogue. All functions leave the tree as it is. */
import {
  findResource,
  isFolder,
  type NodeKey,
  pathToResource,
  type ResourceNode,
  ROOT_KEY,
} from '../../shell/ui/resource/resourceNode';

/** Above the entries with which the portal opens; they stand in no folder. */
export const HOME_PAGES = 'dpHomePage';

/** A drop, as the tree tells of it. */
export interface DropEvent {
  dragNode: { key: NodeKey };
  /** `pos` ends with the number of the node among its siblings: "0-1-3". */
  node: { key: NodeKey; pos: string; dragOverGapTop?: boolean; dragOverGapBottom?: boolean };
  dropToGap: boolean;
  dropPosition: number;
}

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

export type DropRelation = 'inside' | 'before' | 'after';

export function getDropRelation(
  { node, dropToGap, dropPosition }: DropEvent,
  siblings: readonly ResourceNode[],
): DropRelation | undefined {
  if (!dropToGap) return 'inside';
  if (node.dragOverGapTop) return 'before';
  if (node.dragOverGapBottom) return 'after';
  const place = siblings.findIndex(({ key }) => key === node.key);
  if (place < 0) return undefined;
  const last = Number(node.pos.split('-').at(-1));
  const index = Number.isInteger(last) ? last : place;
  if (dropPosition < index) return 'before';
  return dropPosition > index ? 'after' : dropPosition < 0 ? 'before' : 'after';
}

/** What a drop asks for. One that would change nothing goes a step past its neighbour, as whoever drags it wants. */
export function buildPortalMoveCommand(tree: readonly ResourceNode[], event: DropEvent): PortalMoveCommand | undefined {
  const { key: dragged } = event.dragNode;
  const way = pathToResource(tree, event.node.key);
  const dropNode = way.at(-1);
  if (!dropNode) return undefined;
  if (!event.dropToGap) {
    const isUpwards = getFlatNodeIndex(tree, dragged) > getFlatNodeIndex(tree, dropNode.key);
    const first = dropNode.children?.find(({ key }) => key !== dragged);
    return { targetParent: dropNode, beforeNode: (isUpwards && first) || null };
  }
  const targetParent = way.at(-2);
  const children = targetParent?.children ?? [];
  const relation = getDropRelation(event, children);
  const siblings = children.filter(({ key }) => key !== dragged);
  const place = siblings.indexOf(dropNode);
  if (!targetParent || !relation || relation === 'inside' || place < 0) return undefined;
  const wanted = siblings[relation === 'before' ? place : place + 1] ?? null;

  const now = children.findIndex(({ key }) => key === dragged);
  const following = children[now + 1] ?? null;
  if (now < 0 || following !== wanted) return { targetParent, beforeNode: wanted };
  const stoodAfter = now > children.indexOf(dropNode);
  return { targetParent, beforeNode: stoodAfter ? dropNode : (siblings[place + 1] ?? null) };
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

interface Drag {
  dragged: NodeKey;
  target: NodeKey;
  /** 0 is into the node, any other value beside it. */
  dropPosition: number;
}

/** Whether something may go there. Home pages and the two roots keep their places, and no folder goes into itself. */
export function isAllowedDrop(tree: readonly ResourceNode[], { dragged, target, dropPosition }: Drag): boolean {
  const way = pathToResource(tree, target);
  const from = pathToResource(tree, dragged);
  const isFixed = [ROOT_KEY, HOME_PAGES].includes(String(dragged)) || from[0]?.key === HOME_PAGES;
  if (!way.length || !from.length || isFixed || way[0]?.key === HOME_PAGES || target === dragged) return false;
  const parent = dropPosition === 0 ? way.at(-1) : way.at(-2);
  return parent !== undefined && isFolder(parent) && !way.some(({ key }) => key === dragged);
}
