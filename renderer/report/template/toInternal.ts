import type { ReportV2Config, TemplateGroup, TemplateSheet } from '../../contracts/reportTemplate';
import type { Json } from '../../contracts/widget';
import { cellKey, parseCellKey } from '../../kernel/cells/addresses';
import { othersOf } from '../../kernel/others';
import { deepCopy, safeEntries } from '../../kernel/records';
import { columnsGroupIndex } from '../engine/analyze/reportSettings';
import { normalizeGroupPaging } from '../engine/read/paging';
import { listed } from '../engine/read/parse';
import { expandFlatStyleAliases, present, styleToInternal, styleToV2 } from '../engine/read/styles';
import { cellToDesigner, cellToInternal, parseMerges } from './cells';
import { ROOT_LEVEL_KEYS } from './detect';
import { freezeToPageFreezeConfig, groupsToDesignerDataGroupConfig, groupToDesigner, groupToInternal } from './groups';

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

/**
 * A template of today's form as a list of older sheets. Those that the designer edits also carry what only the template
 * knows. `groupWord`: what the designer calls a group.
 */
export function v2ToInternal(
  config: ReportV2Config,
  isDesign = false,
  groupWord?: string,
): { name: string; SheetData: Json }[] {
  const { sheets, parameters, ...root } = deepCopy(config);
  const ofReport = ROOT_LEVEL_KEYS.map((key) => [key, root[key]]);
  return sheets.map((sheet, index) => ({
    name: sheet.name,
    SheetData: present({
      ...sheetToInternal(sheet, config.viewReportType, isDesign, groupWord),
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

function sheetToInternal(sheet: TemplateSheet, view: unknown, isDesign: boolean, groupWord?: string): Json {
  const { merges, styles, paging, treeReport, columnsReport, freeze } = sheet;
  const [rows, groups] = [listed(sheet.rows), listed(sheet.groups)];
  const [toCell, toGroup] = isDesign ? [cellToDesigner, groupToDesigner] : [cellToInternal, groupToInternal];
  const others = (stored: object, known: object) => (isDesign ? othersOf(stored, known) : undefined);
  const cells = rows.flatMap(({ index, cells: row }) => listed(row).map((cell) => toCell(cell, index)));
  const known = new Map(cells.map((cell) => [cellKey(Number(cell.row), Number(cell.column)), cell]));
  for (const [key, spans] of parseMerges(listed(merges))) {
    const { row, col } = parseCellKey(key);
    const cell = known.get(key);
    // A merge lives in its first cell, also where that is empty.
    if (cell) Object.assign(cell, spans);
    else cells.push({ ...cellToInternal({ col }, row), ...spans });
  }
  const ranges = groups.map((group) => toGroup(group));
  return {
    ...Object.fromEntries(safeEntries(sheet).filter(([key]) => !CONVERTED.has(key))),
    cellConfig: cells,
    groupConfig: ranges,
    dataGroupConfig: groupsToDesignerDataGroupConfig(ranges, columnsGroupIndex(groups, columnsReport, view), groupWord),
    stylesConfig: (styles ?? []).map((style) => {
      const flat = styleToInternal(style);
      return present({ ...flat, others: others(expandFlatStyleAliases(style ?? {}), styleToV2(flat)) });
    }),
    columnHead: listed(sheet.columns).map(({ index, width, hide, ...more }) =>
      present({ column: index, width, hide, others: others(more, {}) }),
    ),
    rowHead: rows
      .map(({ index, height, hide, auto, cells: _, ...more }) =>
        present({ height, hide, auto: auto || undefined, others: others(more, {}), row: index }),
      )
      .filter((head) => Object.keys(head).length > 1),
    _sheetPaging: normalizeGroupPaging(byRange(paging, groups)),
    treeReportConfig: byRange(treeReport, groups),
    columnsReportConfig: columnsReport && {
      type: columnsReport.direction === 'right' ? 2 : 1,
      ...byRange(columnsReport, groups),
    },
    pageFreezeConfig: freezeToPageFreezeConfig(freeze),
  };
}
