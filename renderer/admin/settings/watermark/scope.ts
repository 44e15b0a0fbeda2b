/**
 * Where a watermark applies: folders of the portal, data sheets and users. Their ids are numbered apart, so the keys of each
 * tree have a beginning of their own.
 */
import type { Id } from '../../../contracts/widget';
import type { DataAssetFolder } from '../../../services/dataAsset';
import type { PortalFolder } from '../../../services/portal';
import type { Watermark } from '../../../services/watermarks';
import type { User } from '../../../shell/core/auth';

export interface ScopeNode {
  key: string;
  id?: Id;
  title: string;
  nodeType: 'all' | 'folder' | 'report' | 'table' | 'user';
  /** Of a portal entry or a sheet. */
  kind?: number;
  children?: ScopeNode[];
}

export type Scope = Watermark['scope'];

/** Those that a watermark can be bound to; others only group them. */
export interface ScopeTrees {
  portal: ScopeNode[];
  sheets: ScopeNode[];
  users: ScopeNode[];
}

/** The folders of the portal. What a record says itself counts more. */
export const formatTreeData = (folders: readonly PortalFolder[] = []): ScopeNode[] =>
  folders.map(({ subs = [], items = [], ...folder }) => {
    const entries = items.map(
      ({ id, name, type }): ScopeNode => ({ key: `entry_${id}`, title: name, nodeType: 'report', kind: type }),
    );
    const children = [...formatTreeData(subs), ...entries];
    return {
      ...{ key: `f_${folder.id}`, title: folder.name, nodeType: 'folder' as const },
      ...(folder as Partial<ScopeNode>),
      ...(children.length && { children }),
    };
  });

export const portalTree = (root: PortalFolder): ScopeNode[] => [
  { key: 'portal', title: root.name, nodeType: 'all', children: formatTreeData(root.subs) },
];

export function sheetTree({ name, subs = [], datasheets = [] }: DataAssetFolder, place = 'sheets'): ScopeNode[] {
  const sheets = datasheets.map(
    ({ id, name: title, type }): ScopeNode => ({ key: `sheet_${id}`, id, title, nodeType: 'table', kind: type }),
  );
  const children = [...subs.flatMap((sub) => sheetTree(sub, `${place}_${sub.id}`)), ...sheets];
  return [{ key: place, title: name, nodeType: place === 'sheets' ? 'all' : 'folder', children }];
}

export const userNodes = (users: readonly User[], nameOf: (user: User) => string): ScopeNode[] =>
  users.map((user) => ({ key: `user_${user.id}`, title: nameOf(user), nodeType: 'user' }));

function idsByKey(nodes: readonly ScopeNode[], nodeType: ScopeNode['nodeType'], known = new Map<string, Id>()) {
  for (const node of nodes) {
    if (node.nodeType === nodeType && node.id !== undefined) known.set(node.key, node.id);
    idsByKey(node.children ?? [], nodeType, known);
  }
  return known;
}

const found = (keys: readonly string[], ids: ReadonlyMap<string, Id>) => [
  ...new Set(keys.flatMap((key) => ids.get(key) ?? [])),
];

/** Those of a stored scope that no tree shows: who can't see them can't mean to take the watermark from them. */
function unseen(before: readonly Id[] = [], shown: ReadonlyMap<string, Id>): Id[] {
  const visible = new Set([...shown.values()].map(String));
  return before.filter((id) => !visible.has(String(id)));
}

/** What the ticked keys stand for, with what the stored scope has beyond the trees. */
export function scopeOf(
  keys: readonly string[],
  { portal, sheets }: ScopeTrees,
  before: Partial<Scope> | undefined = {},
): Scope {
  const [folderIds, sheetIds] = [idsByKey(portal, 'folder'), idsByKey(sheets, 'table')];
  return {
    portal_ids: [...found(keys, folderIds), ...unseen(before.portal_ids, folderIds)],
    sheet_ids: [...found(keys, sheetIds), ...unseen(before.sheet_ids, sheetIds)],
    user_ids: keys.flatMap((key) => {
      const id = /^user_(\d+)/.exec(key)?.[1];
      return id === undefined ? [] : Number(id);
    }),
  };
}

/** The keys to tick for a stored scope. */
export function keysOf(scope: Partial<Scope> | undefined, { portal, sheets }: ScopeTrees): string[] {
  const keysWith = (nodes: readonly ScopeNode[], nodeType: ScopeNode['nodeType'], ids: readonly Id[] = []) => {
    const wanted = new Set(ids.map(String));
    return [...idsByKey(nodes, nodeType)].flatMap(([key, id]) => (wanted.has(String(id)) ? key : []));
  };
  return [
    ...keysWith(portal, 'folder', scope?.portal_ids),
    ...keysWith(sheets, 'table', scope?.sheet_ids),
    ...(scope?.user_ids ?? []).map((id) => `user_${id}`),
  ];
}
