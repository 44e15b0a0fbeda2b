/** The data sheets and forms that a user sends along as context, and the trees to choose them from. */
import type { DataAssetFolder } from '../../services/dataAsset';
import type { FormSummary } from '../../services/form';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';
import { toResourceTree } from '../../shell/ui/resource/toResourceTree';
import type { ChatResource, Message, MessageMetadata } from '../core/types';

/** A node of the trees, and an entry of the choice. "table" and "datasheet" are both data sheets. */
export type DataNode = {
  key: string;
  id?: string | number;
  title: string;
  type: 'folder' | 'table' | 'datasheet' | 'form';
  create_time?: string;
  children?: DataNode[];
};

export interface DataSelection {
  keys: string[];
  nodes: DataNode[];
}

export type SheetNames = ReadonlyMap<string, string>;

const NOTHING: DataSelection = { keys: [], nodes: [] };

/** One sheet has one key, in whichever tree it stands. */
export function getDataSelectionKey(type: string, id: string | number): string {
  return `${type === 'form' ? 'form' : 'datasheet'}:${id}`;
}

const formatter = (prefix: string, sheetType: 'table' | 'datasheet') => {
  const format = ({ key, id, title, type, create_time, children }: ResourceNode): DataNode =>
    type === sheetType
      ? { key: getDataSelectionKey(type, key), id, title, type: sheetType, create_time }
      : { key: `${prefix}:${id}`, title, type: 'folder', create_time, children: (children ?? []).map(format) };
  return (roots: unknown): DataNode[] =>
    Array.isArray(roots)
      ? roots.map((root: DataAssetFolder) => format(toResourceTree(root, { entities: 'datasheets', type: sheetType })))
      : [];
};

export const formatTreeData = formatter('data-center-folder', 'table');
export const formatMyData = formatter('my-data-folder', 'datasheet');

export function formatFormData(answer: FormSummary[] | { results?: FormSummary[] }): DataNode[] {
  const forms = Array.isArray(answer) ? answer : (answer?.results ?? []);
  return forms.map(({ id, name, create_time }) => ({
    key: getDataSelectionKey('form', id),
    id,
    title: name,
    type: 'form',
    create_time,
  }));
}

/** The leaves of a tree by their key. */
export function indexLeaves(tree: readonly DataNode[]): Map<string, DataNode> {
  const leaves = new Map<string, DataNode>();
  const walk = (nodes: readonly DataNode[]) => {
    for (const node of nodes) {
      if (node.type === 'folder') walk(node.children ?? []);
      else leaves.set(node.key, node);
    }
  };
  walk(tree);
  return leaves;
}

export function collectSheetNames(tree: readonly DataNode[]): SheetNames {
  return new Map([...indexLeaves(tree).values()].map(({ id, title }) => [String(id), title]));
}

/** What a send carries of the choice. */
export function toResources(nodes: readonly DataNode[]): ChatResource[] {
  return nodes.map(({ type, id, key, title }) => ({
    type: type === 'form' ? 'form' : 'datasheet',
    id: id ?? key,
    name: title,
  }));
}

interface StoredResource {
  type?: string;
  id?: string | number;
  key?: string | number;
  value?: string | number;
  name?: string;
  title?: string;
}

const DATA_TYPES = ['datasheet', 'table', 'form'];

export function getDatasheetsFromMetadata(
  metadata: MessageMetadata | undefined,
  sheetNames: SheetNames = new Map(),
): DataSelection {
  const resources: (StoredResource | null)[] = [metadata?.resource_refs, metadata?.resources].find(Array.isArray) ?? [];
  const nodes = new Map<string, DataNode>();
  for (const { type = '', id, key, value, name, title } of resources.filter((entry) => entry !== null)) {
    const identity = String(id || key || value || '').trim();
    if (!DATA_TYPES.includes(type) || !identity) continue;
    const nodeKey = getDataSelectionKey(type, identity);
    if (nodes.has(nodeKey)) continue;
    const shown = name || title || sheetNames.get(identity) || identity;
    nodes.set(nodeKey, { key: nodeKey, id: identity, title: shown, type: type as DataNode['type'] });
  }
  return { keys: [...nodes.keys()], nodes: [...nodes.values()] };
}

/** The choice of the last message that recorded one; an empty one ends an earlier one. */
export function getLastUserDatasheets(messages: readonly Message[], sheetNames?: SheetNames): DataSelection {
  const recorded = messages.findLast(
    ({ role, metadata }) =>
      role === 'user' && metadata && (Object.hasOwn(metadata, 'resource_refs') || Object.hasOwn(metadata, 'resources')),
  );
  return recorded ? getDatasheetsFromMetadata(recorded.metadata, sheetNames) : NOTHING;
}
