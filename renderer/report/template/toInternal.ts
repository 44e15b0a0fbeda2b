import type { ReportV2Config, TemplateGroup, TemplateSheet } from '../../contracts/reportTemplate';
import type { Json } from '../../contracts/widget';
import { cellKey, parseCellKey } from '../../kernel/cells/addresses';
import { deepCopy, safeEntries } from '../../kernel/records';
import { normalizeGroupPaging } from '../engine/read/paging';
import { listed } from '../engine/read/parse';
import { present, styleToInternal } from '../engine/read/styles';
import { cellToInternal, parseMerges } from './cells';
import { ROOT_LEVEL_KEYS } from './detect';
import { freezeToPageFreezeConfig, groupsToDesignerDataGroupConfig, groupToInternal } from './groups';

/** Parts of a sheet that stand elsewhere in the older form. Everything else is kept under its own name. */
const CONVERTED = new Set<keyof TemplateSheet>([
  'name',
  'rows',
  'merges',
  'groups',
  'styles',
  'columns',
  'paging',
  'treeReport',
  'columnsReport',
  'freeze',
]);

/** A template of today's form as a list of older sheets, which the designer edits. */
export function v2ToInternal(config: ReportV2Config): { name: string; SheetData: Json }[] {
  const { sheets, parameters, ...root } = deepCopy(config);
  const ofReport = ROOT_LEVEL_KEYS.map((key) => [key, root[key]]);
  return sheets.map((sheet, index) => ({
    name: sheet.name,
    SheetData: present({
      ...sheetToInternal(sheet),
      ...(index === 0 && { paramsConfig: parameters, ...Object.fromEntries(ofReport) }),
    }),
  }));
}

/**
 * Settings that name a group by its label. The older form calls each group by its range, and so must they, or their report
 * is a plain list from then on.
 */
function byRange<Settings extends object>(settings: Settings | undefined, groups: readonly TemplateGroup[]) {
  if (!settings) return undefined;
  const rangeOf = (name: unknown) => groups.find(({ label, range }) => range && label && label === name)?.range;
  const named = Object.entries(settings).filter(([key, name]) => TARGETS.has(key) && rangeOf(name));
  return { ...settings, ...Object.fromEntries(named.map(([key, name]) => [key, rangeOf(name)])) };
}

const TARGETS = new Set(['targetGroup', 'group', 'groupRange']);

function sheetToInternal(sheet: TemplateSheet): Json {
  const { merges, styles, paging, treeReport, columnsReport, freeze } = sheet;
  const [rows, groups] = [listed(sheet.rows), listed(sheet.groups)];
  const cells = rows.flatMap(({ index, cells: row }) => listed(row).map((cell) => cellToInternal(cell, index)));
  const known = new Map(cells.map((cell) => [cellKey(Number(cell.row), Number(cell.column)), cell]));
  for (const [key, spans] of parseMerges(listed(merges))) {
    const { row, col } = parseCellKey(key);
    const cell = known.get(key);
    // A merge lives in its first cell, also where that is empty.
    if (cell) Object.assign(cell, spans);
    else cells.push({ ...cellToInternal({ col }, row), ...spans });
  }
  const ranges = groups.map(groupToInternal);
  return {
    ...Object.fromEntries(safeEntries(sheet).filter(([key]) => !CONVERTED.has(key))),
    cellConfig: cells,
    groupConfig: ranges,
    dataGroupConfig: groupsToDesignerDataGroupConfig(ranges),
    stylesConfig: (styles ?? []).map(styleToInternal),
    columnHead: listed(sheet.columns).map(({ index, width, hide }) => present({ column: index, width, hide })),
    rowHead: rows
      .filter(({ height, hide }) => height !== undefined || hide)
      .map(({ index, height, hide }) => present({ row: index, height, hide })),
    _sheetPaging: normalizeGroupPaging(byRange(paging, groups)),
    treeReportConfig: byRange(treeReport, groups),
    columnsReportConfig: columnsReport && {
      type: columnsReport.direction === 'right' ? 2 : 1,
      ...byRange(columnsReport, groups),
    },
    pageFreezeConfig: freezeToPageFreezeConfig(freeze),
  };
}
