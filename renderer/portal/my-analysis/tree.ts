/** The folders and reports of the analysis page. */
import type { ReportEntry } from '../../services/reportTree';
import type { ResourceNode } from '../../shell/ui/resource/resourceNode';

export const REPORT_NODE = 'report';

export const TREE = {
  entities: 'reports',
  type: REPORT_NODE,
  fieldsOf: ({ type, clone_choices, publish_status, analysis_mode }: ReportEntry) => ({
    reportType: type,
    clone_choices,
    publish_status,
    analysis_mode,
  }),
} as const;

/** Where a search looks: "1" name and description, "2" the name, "3" the description. */
export type SearchField = '1' | '2' | '3';
/** "4" all kinds, "5" analyses, "6" spreadsheet reports. */
export type KindFilter = '4' | '5' | '6';

const KINDS: Record<KindFilter, readonly number[] | undefined> = { 4: undefined, 5: [1, 2, 3], 6: [20, 21, 22] };

export interface TreeFilter {
  field: SearchField;
  kind: KindFilter;
}

export const NO_FILTER: TreeFilter = { field: '1', kind: '4' };

const CHOICES = [
  { name: 'field', values: ['1', '2', '3'] },
  { name: 'kind', values: ['4', '5', '6'] },
] as const;

/** For the button beside the search field. */
export const filterGroups = (t: (key: string) => string) =>
  CHOICES.map(({ name, values }) => ({
    name,
    title: t(`filter.${name}`),
    options: values.map((value) => ({ value, label: t(`filter.${value}`) })),
  }));

/** Whether a node is looked for by itself. Folders on the way to one stay all the same. */
export function isWantedNode(node: ResourceNode, search: string, { field, kind }: TreeFilter): boolean {
  const text = search.toLowerCase();
  const has = (value: unknown) => typeof value === 'string' && value.toLowerCase().includes(text);
  const isFound = !text || (field !== '3' && has(node.title)) || (field !== '2' && has(node.description));
  const kinds = KINDS[kind];
  return isFound && (node.type !== REPORT_NODE || !kinds || kinds.includes(Number(node.reportType)));
}
