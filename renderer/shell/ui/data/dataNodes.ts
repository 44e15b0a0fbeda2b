/** The trees from which data sheets and forms are chosen. */
import type { Id } from '../../../contracts/widget';
import type { DataAssetEntry, DataAssetFolder } from '../../../services/dataAsset';
import type { FormFolder, FormSummary } from '../../../services/form';
import type { ResourceNode } from '../resource/resourceNode';
import { toResourceTree } from '../resource/toResourceTree';

/** Where data comes from: the data centre, the user's own sheets, forms. */
export const DATA_SOURCE = { dataCenter: 'table', myData: 'datasheet', formData: 'form' } as const;
export type DataSource = (typeof DATA_SOURCE)[keyof typeof DATA_SOURCE];

/** "table" and "datasheet" are both data sheets. */
export type DataNode = {
  key: string;
  id?: Id;
  title: string;
  type: 'folder' | DataSource;
  /** How a sheet was made. */
  datasetType?: number;
  create_time?: string;
  children?: DataNode[];
};

export type SheetNames = ReadonlyMap<string, string>;

/** One sheet has one key, in whichever tree it stands. */
export function getDataSelectionKey(type: string, id: Id): string {
  return `${type === DATA_SOURCE.formData ? 'form' : 'datasheet'}:${id}`;
}

/** The nodes of a tree whose entities are of one kind. */
const toNodes = (prefix: string, source: DataSource, root: ResourceNode): DataNode => {
  const { key, id, title, type, create_time, datasetType, children = [] } = root;
  if (type !== source) {
    const nodes = children.map((child) => toNodes(prefix, source, child));
    return { key: `${prefix}:${id}`, title, type: 'folder', create_time, children: nodes };
  }
  return {
    key: getDataSelectionKey(type, key),
    id,
    title,
    type: source,
    datasetType: datasetType as number | undefined,
    create_time,
  };
};

const formatter = (prefix: string, source: DataSource) => {
  const options = {
    entities: 'datasheets',
    type: source,
    fieldsOf: ({ type }: DataAssetEntry) => ({ datasetType: type }),
  } as const;
  return (roots: unknown): DataNode[] =>
    Array.isArray(roots)
      ? roots.map((root: DataAssetFolder) => toNodes(prefix, source, toResourceTree(root, options)))
      : [];
};

export const formatTreeData = formatter('data-center-folder', DATA_SOURCE.dataCenter);
export const formatMyData = formatter('my-data-folder', DATA_SOURCE.myData);

export const formatFormTree = (root: FormFolder): DataNode[] =>
  toNodes('form-folder', 'form', toResourceTree(root, { entities: 'forms', type: 'form' })).children ?? [];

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
