/** What rights can be given on: the resources of each module in their folders. */

import type { TargetKey } from '../../contracts/grants';
import type { Id } from '../../contracts/widget';
import { isRecord, type PlainRecord, recordOf, recordsIn } from '../../kernel/records';
import { sortBySubsSort } from '../../kernel/sortBySubsSort';
import type { Say } from '../../locales/texts';
import { type DataAssetFolder, getDataAssetMyTree } from '../../services/dataAsset';
import { getAllDatasource } from '../../services/datasource';
import { getFormMyListAPI } from '../../services/form';
import { getPermissionResources } from '../../services/permission';
import { getPortalFolderTree, getPortalHomepages, type PortalFolder } from '../../services/portal';
import { getPermissionsKey, operationGroup } from './catalogue';

export interface TargetNode {
  /** Folders and resources are numbered apart, so the kind belongs to the name. */
  key: TargetKey;
  id: Id;
  name: string;
  isGroup: boolean;
  isRoot?: boolean;
  resourceType?: string;
  /** Of a portal entry: 1 analysis, 2 spreadsheet report, 3 form, 4 link. */
  type?: string | number;
  isHomepage?: boolean;
  pc_show?: boolean;
  mobile_show?: boolean;
  create_time?: string;
  /** Nobody can be given a right on it. */
  disablePermission?: boolean;
  children?: TargetNode[];
}

type Translate = Say<'pages/permissions'>;

/** The roots of a module's tree. */
export async function loadPermissionResourceTree(module: string, t: Translate): Promise<TargetNode[]> {
  if (module === 'data_asset') {
    const [root] = listIn(await getDataAssetMyTree());
    return root ? (normalizeAssetTree([root as never])[0]?.children ?? []) : [];
  }
  if (module === 'data_source') return flatList(await getAllDatasource());
  if (module === 'form_data') return flatList(await getFormMyListAPI({ published: true }));
  if (module === 'portal_content') {
    // Also what the administrator may not read himself: nobody could give it back to him otherwise.
    const all = { manage: 1 } as const;
    const [pages, folders] = await Promise.all([getPortalHomepages(all), getPortalFolderTree(all)]);
    return portalTree(listIn(pages), listIn(folders)[0], t);
  }
  if (getPermissionsKey(module).length === 0) return [];
  const nodes = listIn(await getPermissionResources({ module }));
  const operationName = (id: unknown) => nameOfOperation(String(id), t);
  return buildPermissionResourceTree(
    operationGroup(module) ? nodes.map((node) => ({ ...node, name: operationName(node.id) ?? node.name })) : nodes,
  );
}

/** A list comes bare or in one of several wrappings; a single record counts as one entry. */
function listIn(answer: unknown): PlainRecord[] {
  if (Array.isArray(answer)) return answer.filter(isRecord);
  if (!isRecord(answer)) return [];
  const inner = [answer.results, answer.data, answer.list, answer.resources].find(
    (one) => Array.isArray(one) || isRecord(one),
  );
  if (inner !== undefined) return listIn(inner);
  return answer.id === undefined ? [] : [answer];
}

const isNamed = ({ id, name }: { id?: unknown; name?: unknown }) => (id ?? '') !== '' && Boolean(name);

function nodeOf(record: { id?: unknown; name?: unknown }, isGroup: boolean, more?: Partial<TargetNode>): TargetNode {
  const id = record.id as Id;
  return { key: `${isGroup ? 'folder' : 'resource'}:${id}`, id, name: String(record.name), isGroup, ...more };
}

const flatList = (answer: unknown): TargetNode[] =>
  listIn(answer)
    .filter(isNamed)
    .map((record) => nodeOf(record, false));

/** The tree of a list whose entries name their parent. */
export function buildPermissionResourceTree(records: unknown): TargetNode[] {
  const nodes = recordsIn(records)
    .filter(isNamed)
    .map((record) => {
      const metadata = recordOf(record.metadata);
      const more = {
        isRoot: Boolean(record.isRoot),
        resourceType: record.resourceType as string | undefined,
        type: metadata.type as string | undefined,
        pc_show: metadata.pcShow as boolean | undefined,
        mobile_show: metadata.mobileShow as boolean | undefined,
        disablePermission: Boolean(record.disablePermission ?? metadata.disablePermission),
      };
      return { node: nodeOf(record, record.nodeType === 'folder', more), parentId: record.parentId };
    });
  const known = new Map(nodes.map(({ node }) => [node.key, node]));
  const parents = new Map<TargetNode, TargetNode>();
  const roots: TargetNode[] = [];
  for (const { node, parentId } of nodes) {
    const parent = known.get(`folder:${parentId}`) ?? known.get(`resource:${parentId}`);
    if (!parent || isBelow(parent, node, parents)) {
      roots.push(node);
      continue;
    }
    parents.set(node, parent);
    parent.children ??= [];
    parent.children.push(node);
  }
  return roots;
}

/** Records that name each other as parents would otherwise be lost. */
function isBelow(node: TargetNode, above: TargetNode, parents: ReadonlyMap<TargetNode, TargetNode>): boolean {
  for (let next: TargetNode | undefined = node; next; next = parents.get(next)) if (next === above) return true;
  return false;
}

/** Puts the children of a folder in the order that its users gave them, each once; all others follow, folders first. */
function inOrder(nodes: TargetNode[], order: readonly Id[] = []): TargetNode[] {
  const known = new Set<TargetKey>();
  const once = nodes.filter(({ key }) => !known.has(key) && known.add(key));
  const sortable = once.map((node) => ({
    node,
    id: String(node.id),
    type: node.isGroup ? 'folder' : 'entry',
    create_time: node.create_time,
  }));
  const named = new Set(order.map(String));
  const isPlaced = ({ type, id }: (typeof sortable)[0]) => named.has(type === 'folder' ? `sub_${id}` : id);
  const placed = sortBySubsSort(sortable.filter(isPlaced), order);
  return [...placed, ...sortBySubsSort(sortable.filter((one) => !isPlaced(one)))].map(({ node }) => node);
}

type AssetFolder = DataAssetFolder & { sub?: DataAssetFolder[]; datasheet?: DataAssetFolder['datasheets'] };

export function normalizeAssetTree(folders: readonly AssetFolder[]): TargetNode[] {
  return folders.filter(isNamed).map((folder) => {
    const sheets = (folder.datasheets ?? folder.datasheet ?? []).filter(isNamed);
    const children = [
      ...normalizeAssetTree(folder.subs ?? folder.sub ?? []),
      ...sheets.map((sheet) => nodeOf(sheet, false, { create_time: sheet.create_time })),
    ];
    return nodeOf(folder, true, { create_time: folder.create_time, children: inOrder(children, folder.subs_sort) });
  });
}

export function normalizePortalFolderTree(folders: readonly PortalFolder[]): TargetNode[] {
  return folders.filter(isNamed).map((folder) => {
    const entries = (folder.items ?? []).filter(isNamed);
    const children = [
      ...normalizePortalFolderTree(folder.subs ?? []),
      ...entries.map((entry) => {
        const { type, pc_show, mobile_show, create_time } = entry;
        return nodeOf(entry, false, { type, pc_show, mobile_show, create_time });
      }),
    ];
    const { type, create_time } = folder;
    const below = children.length > 0 ? { children: inOrder(children, folder.subs_sort) } : {};
    return nodeOf(folder, true, { type, create_time, ...below });
  });
}

function portalTree(pages: PlainRecord[], root: PlainRecord | undefined, t: Translate): TargetNode[] {
  const home = nodeOf({ id: 'portal_homepage_root', name: t('labels.portalHomepage') }, true, {
    disablePermission: true,
    children: pages.filter(isNamed).map((page) => nodeOf(page, false, { type: page.type as number, isHomepage: true })),
  });
  const folders = root ? normalizePortalFolderTree([{ ...root, name: t('labels.portalRoot') } as PortalFolder]) : [];
  return [home, ...folders];
}

/** What each kind of portal entry can be asked for beside reading. */
const PORTAL_CODES: Record<string, readonly string[]> = {
  1: ['export', 'print'],
  2: ['export', 'print'],
  3: ['export', 'print', 'add', 'edit', 'delete', 'import'],
};
const codesBelow = new WeakMap<TargetNode, ReadonlySet<string>>();

/** Whether a code means something on a node. A folder has the codes of all that is in it. */
export function appliesTo(node: TargetNode, code: string, module: string): boolean {
  if (node.disablePermission) return false;
  return module !== 'portal_content' || code === 'read' || portalCodes(node).has(code);
}

/** What can be allowed or denied on a node. */
export const codesOf = (node: TargetNode, module: string): readonly string[] =>
  getPermissionsKey(module).filter((code) => appliesTo(node, code, module));

function portalCodes(node: TargetNode): ReadonlySet<string> {
  if (!node.isGroup && !node.children) {
    if (node.isHomepage) return new Set(['edit']);
    const codes = PORTAL_CODES[String(node.type)] ?? [];
    return new Set(codes.filter((code) => code !== 'print' || node.pc_show));
  }
  const known = codesBelow.get(node) ?? new Set((node.children ?? []).flatMap((child) => [...portalCodes(child)]));
  codesBelow.set(node, known);
  return known;
}

/** The features have codes; their names are page texts. That of "f_user_reset_pwd" stands under "reset_pwd". */
function nameOfOperation(id: string, t: Translate): string | undefined {
  const words = id.split('_');
  const keys = id.startsWith('m_')
    ? [`operations.${id}`]
    : words.map((_word, place) => `actions.${words.slice(place).join('_')}`);
  const textOf = t as (key: string, values: { defaultValue: string }) => string;
  return keys.map((key) => textOf(key, { defaultValue: '' })).find(Boolean);
}

/** A node with the folders around it, the nearest first. */
export interface TargetPlace {
  node: TargetNode;
  folders: TargetNode[];
}

export function indexTargets(roots: readonly TargetNode[]): Map<TargetKey, TargetPlace> {
  const index = new Map<TargetKey, TargetPlace>();
  const walk = (nodes: readonly TargetNode[], folders: TargetNode[]) => {
    for (const node of nodes) {
      index.set(node.key, { node, folders });
      if (node.children) walk(node.children, node.isGroup ? [node, ...folders] : folders);
    }
  };
  walk(roots, []);
  return index;
}

/** All that lies below a node. */
export const nodesBelow = ({ children = [] }: TargetNode): TargetNode[] =>
  children.flatMap((child) => [child, ...nodesBelow(child)]);
