/** The folders and entities of a resource page, and pure rules over their tree. */
import type { ReactNode } from 'react';

export interface ResourceNode {
  /** "all" for the root. */
  key: string | number;
  id?: string | number;
  title: string;
  /** "all" for the root, "folder", or the page's own kind of entity. */
  type: string;
  children?: ResourceNode[];
  subs_sort?: (string | number)[];
  create_time?: string;
  update_time?: string;
  selectable?: boolean;
  /** A root whose content is still being read for the first time. */
  isUnread?: boolean;
  [field: string]: unknown;
}

export type NodeKey = ResourceNode['key'];

export const ROOT_KEY = 'all';

export const isFolder = ({ type }: ResourceNode) => type === 'folder' || type === 'all';

export function findResource(nodes: readonly ResourceNode[], key: NodeKey | undefined): ResourceNode | undefined {
  for (const node of nodes) {
    const found = node.key === key ? node : findResource(node.children ?? [], key);
    if (found) return found;
  }
  return undefined;
}

export function indexResources(nodes: readonly ResourceNode[], index = new Map<NodeKey, ResourceNode>()) {
  for (const node of nodes) {
    index.set(node.key, node);
    if (node.children) indexResources(node.children, index);
  }
  return index;
}

/** From the root down to the node itself. */
export function pathToResource(nodes: readonly ResourceNode[], key: NodeKey | undefined): ResourceNode[] {
  for (const node of nodes) {
    if (node.key === key) return [node];
    const below = pathToResource(node.children ?? [], key);
    if (below.length) return [node, ...below];
  }
  return [];
}

const matches = (node: ResourceNode, search: string) => node.title.toLowerCase().includes(search.toLowerCase());

/** The root and the folders; with a search text, those that match with all below them, and the way to them. */
export function filterFolders(nodes: readonly ResourceNode[], search = ''): ResourceNode[] {
  return nodes.filter(isFolder).flatMap((node) => {
    const isMatch = !search || matches(node, search);
    const children = filterFolders(node.children ?? [], isMatch ? '' : search);
    if (!isMatch && !children.length) return [];
    return [{ ...node, children: children.length ? children : undefined }];
  });
}

/**
 * What matches, entities too, and the folders on the way there. `wanted` is a part of the name, or the page's own test;
 * without any, the list itself.
 */
export function filterResources(
  nodes: ResourceNode[],
  wanted: string | ((node: ResourceNode) => boolean) = '',
): ResourceNode[] {
  const search = typeof wanted === 'string' ? wanted.trim().toLowerCase() : '';
  if (typeof wanted === 'string' && !search) return nodes;
  const isWanted = typeof wanted === 'string' ? (node: ResourceNode) => matches(node, search) : wanted;
  const filter = (list: ResourceNode[]): ResourceNode[] =>
    list.flatMap((node) => {
      const children = filter(node.children ?? []);
      if (!children.length && !isWanted(node)) return [];
      return [{ ...node, children: children.length ? children : undefined }];
    });
  return filter(nodes);
}

/** The nodes that match, and those on the way to them. */
export function keysLeadingTo(nodes: readonly ResourceNode[], search: string): NodeKey[] {
  return nodes.flatMap((node) => {
    const below = keysLeadingTo(node.children ?? [], search);
    return below.length || matches(node, search) ? [node.key, ...below] : [];
  });
}

interface Branch<Key> {
  key: Key;
  children?: readonly Branch<Key>[];
}

/** The folders to open from the top, until they show about so many nodes. */
export function foldersToOpen<Key extends NodeKey>(nodes: readonly Branch<Key>[], most: number): Key[] {
  const open: Key[] = [];
  let shown = nodes.length;
  const visit = (list: readonly Branch<Key>[]) => {
    for (const { key, children } of list) {
      if (!children?.length || shown >= most) continue;
      open.push(key);
      shown += children.length;
      visit(children);
    }
  };
  visit(nodes);
  return open;
}

/** What the user can do with a node: a button, or a button that opens a menu. */
export type NodeAction =
  | { type?: undefined; icon: ReactNode; label?: string; onClick(node: ResourceNode): void }
  | { type: 'dropdown'; icon: ReactNode; label?: string; items: NodeActionItem[] };

export interface NodeActionItem {
  key: string;
  label: ReactNode;
  icon?: ReactNode;
  danger?: boolean;
  /** Does the same on the node that the arrow keys have reached. */
  shortcut?: 'F2' | 'Delete';
  onClick(node: ResourceNode): void;
}

/** The usual ones, which `useResourceActions` knows. */
export type ResourceAction = 'addFolder' | 'rename' | 'copy' | 'move' | 'remove';

export interface Renaming {
  node: ResourceNode;
  value: string;
  prevValue: string;
}
