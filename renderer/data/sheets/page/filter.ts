/** What the tree of sheets shows, and in which order. */
import type { Say, TextIn, TextKey } from '../../../locales/texts';
import type { ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { isFolder } from '../../../shell/ui/resource/resourceNode';
import type { TreeOrder } from '../../../shell/ui/resource/sortTree';

export interface TreeFilter {
  /** Where the text is looked for. */
  field: 'all' | 'name' | 'note';
  kind: 'all' | 'sql' | 'workbook';
  order: TreeOrder;
}

export const NO_FILTER: TreeFilter = { field: 'all', kind: 'all', order: 'none' };

type Choices<Name> = Name extends keyof TreeFilter
  ? { name: Name; values: TextIn<'pages/dataAsset', `filter.${Name}`>[] }
  : never;
const CHOICES: Choices<keyof TreeFilter>[] = [
  { name: 'field', values: ['all', 'name', 'note'] },
  { name: 'kind', values: ['all', 'sql', 'workbook'] },
  { name: 'order', values: ['none', 'created', 'changed', 'name'] },
];

/** For the button beside the search field. */
export const filterGroups = (canOrder: boolean, t: Say<['pages/dataAsset', 'pages/dataApplication', 'common']>) =>
  CHOICES.filter(({ name }) => canOrder || name !== 'order').map(({ name, values }) => ({
    name,
    title: t(`filter.${name}.title`),
    options: values.map((value) => ({ value, label: t(`filter.${name}.${value}` as TextKey<'pages/dataAsset'>) })),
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
