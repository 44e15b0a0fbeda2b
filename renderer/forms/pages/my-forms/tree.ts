/** What the tree of forms shows, and in which order. */
import type { Say, TextIn, TextKey } from '../../../locales/texts';
import { isFolder, type ResourceNode } from '../../../shell/ui/resource/resourceNode';
import type { TreeOrder } from '../../../shell/ui/resource/sortTree';
import type { DynamicColumn } from '../../../shell/ui/table/columns';

export const FORM_NODE = 'form';

export interface TreeFilter {
  /** Where the text is looked for. */
  field: 'all' | 'name' | 'note';
  kind: 'all' | 'folders';
  order: TreeOrder;
}

export const NO_FILTER: TreeFilter = { field: 'all', kind: 'all', order: 'none' };

type Choices<Name> = Name extends keyof TreeFilter
  ? { name: Name; values: TextIn<'pages/formRecords', `page.filter.${Name}`>[] }
  : never;
const CHOICES: Choices<keyof TreeFilter>[] = [
  { name: 'field', values: ['all', 'name', 'note'] },
  { name: 'kind', values: ['all', 'folders'] },
  { name: 'order', values: ['none', 'created', 'changed', 'name'] },
];

/** For the button beside the search field. */
export const filterGroups = (t: Say<['pages/formRecords', 'common']>) =>
  CHOICES.map(({ name, values }) => ({
    name,
    title: t(`page.filter.${name}.title`),
    options: values.map((value) => ({
      value,
      label: t(`page.filter.${name}.${value}` as TextKey<'pages/formRecords'>),
    })),
  }));

/** Whether a node is looked for by itself; folders on the way to it stay all the same. */
export function isWantedNode(node: ResourceNode, search: string, { field, kind }: TreeFilter): boolean {
  if (kind === 'folders' && !isFolder(node)) return false;
  const text = search.toLowerCase();
  const has = (value: unknown) => typeof value === 'string' && value.toLowerCase().includes(text);
  return !text || (field !== 'note' && has(node.title)) || (field !== 'name' && has(node.description));
}

/** A published form can't be deleted, and neither can a folder that holds one. */
export const holdsPublished = ({ publish_status, children = [] }: ResourceNode): boolean =>
  Boolean(publish_status) || children.some(holdsPublished);

/** What a folder tells of its forms beside their names and times. */
export const formColumns = (t: Say<['pages/formRecords', 'common']>): DynamicColumn<ResourceNode>[] => [
  {
    key: 'publish_status',
    title: t('page.publishing'),
    dataIndex: 'publish_status',
    width: 140,
    render: (status) => (status ? t('page.isPublished') : ''),
  },
];
