/** What the tree of sheets shows, and in which order. */
import type { ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { isFolder } from '../../../shell/ui/resource/resourceNode';

export interface TreeFilter {
  /** Where the text is looked for. */
  field: 'all' | 'name' | 'note';
  kind: 'all' | 'sql' | 'workbook';
  order: 'none' | 'created' | 'changed' | 'name';
}

export const NO_FILTER: TreeFilter = { field: 'all', kind: 'all', order: 'none' };

const CHOICES: { name: keyof TreeFilter; values: string[] }[] = [
  { name: 'field', values: ['all', 'name', 'note'] },
  { name: 'kind', values: ['all', 'sql', 'workbook'] },
  { name: 'order', values: ['none', 'created', 'changed', 'name'] },
];

/** For the button beside the search field. */
export const filterGroups = (canOrder: boolean, t: (key: string) => string) =>
  CHOICES.filter(({ name }) => canOrder || name !== 'order').map(({ name, values }) => ({
    name,
    title: t(`filter.${name}.title`),
    options: values.map((value) => ({ value, label: t(`filter.${name}.${value}`) })),
  }));

const KINDS = { sql: 1, workbook: 2 };

/** Whether a node is looked for by itself; folders on the way to it stay all the same. The kind is that of sheets only. */
export function isWantedNode(node: ResourceNode, search: string, { field, kind }: TreeFilter): boolean {
  if (kind !== 'all' && !isFolder(node) && node.datasetType !== KINDS[kind]) return false;
  const text = search.toLowerCase();
  const has = (value: unknown) =>
    String(value ?? '')
      .toLowerCase()
      .includes(text);
  return !text || (field !== 'note' && has(node.title)) || (field !== 'name' && has(node.note));
}

const collator = new Intl.Collator('zh-CN', { numeric: true });
const time = (value: unknown) => (value ? Date.parse(String(value)) || 0 : 0);

const ORDERS: Record<Exclude<TreeFilter['order'], 'none'>, (one: ResourceNode, other: ResourceNode) => number> = {
  created: (one, other) => time(one.create_time) - time(other.create_time),
  changed: (one, other) => time(one.update_time) - time(other.update_time),
  name: (one, other) => collator.compare(one.title, other.title),
};

/** The children of every folder in the chosen order, folders first. The top keeps its own. */
export function sortTree(nodes: ResourceNode[], order: TreeFilter['order']): ResourceNode[] {
  if (order === 'none') return nodes;
  const compare = ORDERS[order];
  const sorted = (node: ResourceNode): ResourceNode => {
    if (!node.children) return node;
    const children = node.children.map(sorted);
    children.sort((one, other) => Number(isFolder(other)) - Number(isFolder(one)) || compare(one, other));
    return { ...node, children };
  };
  return nodes.map(sorted);
}
