import type { RepeatRows } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { parseRange } from '../../../kernel/cells/addresses';
import { isAbsent, isRecord } from '../../../kernel/records';
import type { SheetModel } from '../read/model';
import { type AnalysisGroup, groupName, inferCrossTableGroupFromRows, inferMainGroupFromRows } from './groups';

/** A sheet may be laid out in columns or as a tree. Both settings name the group that they are for. */

/** A setting whose group the sheet doesn't have. */
export interface Diagnostic {
  setting: 'columnsReport' | 'treeReport';
  target: string;
}

export const DEFAULT_ROW_HEIGHT = 25;

const targetOf = ({ targetGroup, group }: Json) => String(targetGroup || group || '');

/** The groups of a sheet, and those that its settings or cells imply. */
export function applySheetReportConfigs(model: SheetModel): { groups: AnalysisGroup[]; diagnostics: Diagnostic[] } {
  const { columnsReport, treeReport, viewReportType: view } = model;
  const inColumns = isInColumns(columnsReport, view);
  const asTree = isAsTree(treeReport, view);

  const groups: AnalysisGroup[] = [...model.groups];
  if (groups.length === 0) {
    const implied = inColumns || asTree ? inferMainGroupFromRows(model.rows) : inferCrossTableGroupFromRows(model.rows);
    if (implied) groups.push(implied);
  }

  const diagnostics: Diagnostic[] = [];
  const change = (setting: Diagnostic['setting'], config: Json, apply: (group: AnalysisGroup) => AnalysisGroup) => {
    if (groups.length === 0) return;
    const index = findTargetGroupIndex(groups, config);
    if (index < 0) diagnostics.push({ setting, target: targetOf(config) });
    else groups[index] = apply(groups[index]!);
  };
  if (inColumns) {
    const config = normalizeColumnsConfig(columnsReport!, model);
    change('columnsReport', config, (group) => {
      const height = Number(config.staticTemplateHeight) || getColumnsStaticTemplateHeight(group, config, model);
      const columns = height > 0 ? { ...config, staticTemplateHeight: height } : config;
      return { ...group, layout: 'columns', columns, noAggregate: group.noAggregate ?? true };
    });
  }
  if (asTree) {
    const config = normalizeTreeConfig(treeReport!);
    change('treeReport', config, (group) => ({ ...group, tree: config }));
  }
  return { groups, diagnostics };
}

/** The place of the group that the sheet lays out in columns; -1 where it does so with none. */
export const columnsGroupIndex = (groups: readonly AnalysisGroup[], columnsReport: unknown, view: unknown): number =>
  isRecord(columnsReport) && isInColumns(columnsReport, view) ? findTargetGroupIndex(groups, columnsReport) : -1;

/** Whether a sheet with this setting is laid out in columns. `view`: the kind of the whole report, where it has one. */
export const isInColumns = (columnsReport: Json | undefined, view: unknown): boolean =>
  (isAbsent(view) || Number(view) === 1) && isColumnsReportEnabled(columnsReport);

export const isAsTree = (treeReport: Json | undefined, view: unknown): boolean =>
  (isAbsent(view) || Number(view) === 2) && isTreeReportEnabled(treeReport, !isAbsent(view));

function isColumnsReportEnabled(config: Json | undefined): boolean {
  if (!config || config.enabled === false) return false;
  const { columns, count, columnCount, itemsPerColumn, rowsPerColumn } = config;
  return (
    config.enabled === true ||
    targetOf(config) !== '' ||
    [columns, count, columnCount, itemsPerColumn, rowsPerColumn].some((value) => Number(value) > 0)
  );
}

/** Without a switch of its own, the kind of the report decides; without that too, whether the setting says anything. */
function isTreeReportEnabled(config: Json | undefined, hasView: boolean): boolean {
  if (!config) return false;
  if (typeof config.enabled === 'boolean') return config.enabled;
  return hasView || targetOf(config) !== '' || Boolean(config.idField && config.parentField);
}

/** The group that a setting names by its range or label; the first one for a setting that names none. */
function findTargetGroupIndex(groups: readonly AnalysisGroup[], config: Json): number {
  const find = (name: string) =>
    groups.findIndex(({ range, label }) => groupName(range) === name || groupName(label) === name);
  const target = targetOf(config);
  if (target) return find(groupName(target));
  return config.range ? Math.max(0, find(groupName(config.range))) : 0;
}

function normalizeTreeConfig(config: Json): Json {
  const { indentSize, showIcon, defaultExpanded, includeEmpty, indent, icon, isUnfold, isHierarchyEmpty } = config;
  return {
    ...config,
    indentSize: indentSize ?? indent,
    showIcon: showIcon ?? icon,
    defaultExpanded: defaultExpanded ?? isUnfold,
    includeEmpty: includeEmpty ?? isHierarchyEmpty,
  };
}

function normalizeColumnsConfig(config: Json, model: SheetModel): Json {
  const count = Number(config.count ?? config.columns ?? config.columnCount);
  const paging = isRecord(model.paging) ? (model.paging as Json) : {};
  const settings: Json = {
    ...config,
    count: count > 0 && Number.isFinite(count) ? count : 1,
    direction: config.direction === 'right' ? 'right' : 'down',
    capacityMode: config.capacityMode ?? 'page',
    itemGapCols: config.itemGapCols ?? config.spacing ?? config.gap ?? 0,
    itemGapRows: config.itemGapRows ?? 0,
    defaultRowHeight: config.defaultRowHeight ?? model.defaultRowHeight ?? DEFAULT_ROW_HEIGHT,
    repeatRowHead: config.repeatRowHead ?? paging.repeatRowHead,
    repeatRowFoot: config.repeatRowFoot ?? paging.repeatRowFoot,
    tailFill: config.tailFill ?? paging.tailFill,
  };
  const page = config.pageLayoutContext ?? model.pageLayoutContext ?? model.print ?? model.paging ?? { type: 2 };
  return { ...settings, pageLayoutContext: isRecord(page) ? withRepeatRowHeights(page, settings, model) : page };
}

/** What the repeated rows take of every page. */
function withRepeatRowHeights(page: Json, { repeatRowHead, repeatRowFoot }: Json, model: SheetModel): Json {
  const head = getRepeatRowsHeight(repeatRowHead, model);
  const foot = getRepeatRowsHeight(repeatRowFoot, model);
  return {
    ...(head > 0 && page.headerHeight === undefined && { repeatHeaderHeight: head }),
    ...(foot > 0 && page.footerHeight === undefined && { repeatFooterHeight: foot }),
    ...page,
  };
}

/** The repeated rows as positions from 0, the last included; nothing when the block doesn't count. */
export function repeatedRows(block: unknown): [first: number, last: number] | undefined {
  if (!isRecord(block)) return undefined;
  const { start, end, enable, checked } = block as Partial<RepeatRows>;
  if (enable === false || checked === false) return undefined;
  const [first, last] = [Number(start), Number(end)];
  return first >= 1 && last >= first && Number.isFinite(last) ? [first - 1, last - 1] : undefined;
}

const heightOfRows = (rows: readonly number[], model: SheetModel, defaultHeight: number): number => {
  const heights = new Map(model.rows.map(({ index, height }) => [index, height]));
  return rows.reduce((sum, row) => sum + (heights.get(row) ?? defaultHeight), 0);
};

/** No page has room for as many, and a mistyped number would hold the report up. */
const MOST_ROWS = 10_000;

const rowsBetween = (first: number, last: number) =>
  Array.from({ length: Math.min(last - first + 1, MOST_ROWS) }, (_, place) => first + place);

function getRepeatRowsHeight(block: unknown, model: SheetModel): number {
  const rows = repeatedRows(block);
  return rows ? heightOfRows(rowsBetween(...rows), model, model.defaultRowHeight ?? DEFAULT_ROW_HEIGHT) : 0;
}

/** The height of the rows around the group, which stand once, on the first page. */
function getColumnsStaticTemplateHeight(group: AnalysisGroup, config: Json, model: SheetModel): number {
  const range = parseRange(group.range ?? '');
  const indexes = model.rows.map(({ index }) => index);
  if (!range || indexes.length === 0) return 0;
  const named = String(config.pageRange || config.templateRange || config.range || '');
  const page = (groupName(named) !== groupName(group.range) && parseRange(named)) || {
    ...range,
    sr: Math.min(...indexes),
    er: Math.max(...indexes),
  };
  if (page.sr > range.sr || page.er < range.er) return 0;
  const others = [[range.sr, range.er], repeatedRows(config.repeatRowHead), repeatedRows(config.repeatRowFoot)];
  const rows = rowsBetween(page.sr, page.er).filter(
    (row) => !others.some((block) => block && row >= block[0]! && row <= block[1]!),
  );
  return heightOfRows(rows, model, Number(config.defaultRowHeight) || DEFAULT_ROW_HEIGHT);
}
