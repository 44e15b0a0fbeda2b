/** The folders and reports of the analysis page. */

import type { Id } from '../../contracts/widget';
import type { Say } from '../../locales/texts';
import type { ReportEntry } from '../../services/reportTree';
import { isFolder, pathToResource, type ResourceNode } from '../../shell/ui/resource/resourceNode';
import type { TreeDrop } from '../../shell/ui/resource/useRowDrag';
import { type ViewedKind, viewedKind } from '../../shell/ui/viewers';

export const REPORT_NODE = 'report';

export const TREE = {
  entities: 'reports',
  type: REPORT_NODE,
  fieldsOf: ({ type, clone_choices, publish_status, analysis_mode, note }: ReportEntry) => ({
    reportType: type,
    clone_choices,
    publish_status,
    note,
    ...(analysis_mode !== undefined && { analysis_mode }),
  }),
} as const;

export const idOf = ({ id, key }: ResourceNode): Id => id ?? key;

export const kindOf = ({ reportType, analysis_mode }: ResourceNode): ViewedKind =>
  viewedKind({ type: Number(reportType), analysis_mode: analysis_mode as string | undefined });

const DASHBOARD_OR_AD_HOC = 3;

/** Whether only the report itself tells its kind: lists may leave it out. */
export const hidesItsKind = (node: ResourceNode): boolean =>
  node.reportType === DASHBOARD_OR_AD_HOC && !('analysis_mode' in node);

/** The tree without the reports that the user may not see. Folders know that they hold such reports. */
export function withSeen(folder: ResourceNode, isSeen: (report: ResourceNode) => boolean): ResourceNode {
  const { children = [] } = folder;
  const seen = children
    .filter((node) => isFolder(node) || isSeen(node))
    .map((node) => (isFolder(node) ? withSeen(node, isSeen) : node));
  const hidesReports = seen.length < children.length || seen.some((node) => node.hidesReports);
  return { ...folder, ...(folder.children && { children: seen }), ...(hidesReports && { hidesReports }) };
}

/** Whether somebody may delete all that is in a folder. */
export const mayEmpty = (folder: ResourceNode, mayDelete: (report: ResourceNode) => boolean): boolean =>
  !folder.hidesReports &&
  (folder.children ?? []).every((node) => (isFolder(node) ? mayEmpty(node, mayDelete) : mayDelete(node)));

/** Where a search looks: "1" name and description, "2" the name, "3" the description. */
type SearchField = '1' | '2' | '3';
/** "4" all kinds, "5" analyses, "6" spreadsheet reports. */
type KindFilter = '4' | '5' | '6';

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
export const filterGroups = (t: Say<['pages/analysis', 'common']>) =>
  CHOICES.map(({ name, values }) => ({
    name,
    title: t(`filter.${name}`),
    options: values.map((value) => ({ value, label: t(`filter.${value}`) })),
  }));

/** Whether a node is looked for by itself. Folders on the way to one stay all the same. */
export function isWantedNode(node: ResourceNode, search: string, { field, kind }: TreeFilter): boolean {
  const kinds = KINDS[kind];
  if (kinds && !kinds.includes(Number(node.reportType))) return false;
  const text = search.toLowerCase();
  const has = (value: unknown) => typeof value === 'string' && value.toLowerCase().includes(text);
  return !text || (field !== '3' && has(node.title)) || (field !== '2' && has(node.note));
}

/** The folder into which something was dragged, and the order of all that is in it then; nothing for a useless drop. */
export function folderAfterDrop(tree: readonly ResourceNode[], { dragged, target, place }: TreeDrop) {
  const way = pathToResource(tree, target);
  const node = way.at(-1);
  const folder = place === 'inside' && node && isFolder(node) ? node : way.at(-2);
  const isInside = pathToResource(tree, folder?.key).some(({ key }) => key === dragged);
  if (!folder || dragged === target || isInside) return undefined;
  const order = (folder.children ?? []).map(({ key }) => key).filter((key) => key !== dragged);
  const found = order.indexOf(target);
  const index = found < 0 ? 0 : place === 'before' ? found : found + 1;
  return { folder, subs_sort: order.toSpliced(index, 0, dragged) };
}
