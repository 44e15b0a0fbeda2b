/*
 * Turns an expanded sheet into the record that the grid loads. Settings are gathered from the
 * report and the sheet first; name, styles, merges and sizes are then laid over them. One
 * SheetRows makes the rows, either at once into the record or later through a row provider. It
 * shares its style list with the record, so that styles it derives show up in both.
 */
import type { TemplateSheet } from '../../../contracts/reportTemplate';
import type { SheetRecord } from '../../../contracts/sheet';
import type { Json } from '../../../contracts/widget';
import { rangeName } from '../../../kernel/cells/addresses';
import { deepCopy, safeEntries } from '../../../kernel/records';
import type { ExecutionBudget } from '../plan/estimate';
import { needsRowProvider } from '../provider/decision';
import { LargeRowProvider } from '../provider/provider';
import type { SheetModel } from '../read/model';
import { normalizeGroupPaging } from '../read/paging';
import { present } from '../read/styles';
import type { SheetExpansion } from '../sheet';
import { headerCells } from './header';
import { SheetRows } from './rows';
import { SheetStyles } from './style';

/** Settings of a template sheet that the engine turns into something else. All others reach the grid as they are. */
const CONVERTED = new Set<keyof TemplateSheet>([
  'rows',
  'styles',
  'merges',
  'groups',
  'dataSources',
  'columns',
  'conditionalFormats',
  'columnsReport',
  'treeReport',
  'paging',
  'print',
  'pageLayoutContext',
  'defaultRowHeight',
  'defaultColWidth',
]);

/** Settings of the whole report, which every sheet carries. */
const REPORT_KEYS = ['paramsConfig', 'apiConfig', 'toolbarButtonList', 'showSheetTabs'];
/** Settings that a sheet has of its own. What comes with the report is that of its first sheet. */
const FIRST_SHEET_KEYS = ['columnsReportConfig', 'treeReportConfig', '_sheetPaging', 'pageProtection', 'showRowCol'];

/**
 * The last resort, when no style rule, template column or model default gives a width.
 */
const DEFAULT_COLUMN_WIDTH = 100;

export interface SheetOutput {
  model: SheetModel;
  /** The sheet as the caller has it: the reader leaves out what only the grid knows. */
  v2Sheet: Partial<TemplateSheet>;
  metadata: Json;
  isFirst: boolean;
  budget?: ExecutionBudget;
}

/** The record that the grid loads. */
export function gridToSpreadData(
  {
    cells,
    rowCount,
    colCount,
    merges,
    columns,
    groupPagingRanges,
    columnsPaging,
    styleRules,
    segments,
  }: SheetExpansion,
  output: SheetOutput,
): SheetRecord {
  const { model, v2Sheet, budget } = output;
  const styles = new SheetStyles(model.styles);
  const templateCells = new Map(model.rows.map(({ index, cells: row }) => [index, row]));
  // Its constructor already appends the styles of rule combinations and tree cells to styles.list,
  // so that the list has them before a provider is asked for any row.
  const rows = new SheetRows({
    model,
    cells,
    styles,
    styleRules,
    merges,
    headers: headerCells(v2Sheet.groups, (row, col) => templateCells.get(row)?.find((cell) => cell.col === col)),
  });
  const record: SheetRecord = {
    ...settingsOf(output),
    name: model.name,
    styles: styles.list,
    merges: merges.ranges.map(rangeName),
    validations: model.validations,
    rows: { len: rowCount },
    cols: { len: colCount },
    oc: {},
    groupPagingRanges,
    ...(columnsPaging && { columnsPaging }),
  };
  // Paging is read from the record because settingsOf has normalized it there. With a provider,
  // record.rows gets no rows here, just its len.
  if (needsRowProvider(cells.size, record._sheetPaging, budget)) {
    record.rowProvider = new LargeRowProvider({ rows, segments }, rowCount, colCount);
  } else {
    record.or = {};
    for (let row = 0; row < rowCount; row++) {
      record.rows[row] = rows.row(row);
      record.or[row] = rows.templateRow(row);
    }
  }
  const settings = new Map(model.columns.map((column) => [column.index, column]));
  // Several output columns may come from one template column and then share its settings. A width
  // of 0 counts as given, since ?? passes over null and undefined alone.
  for (let column = 0; column < colCount; column++) {
    const templateColumn = columns[column]!;
    const { width, hide } = settings.get(templateColumn) ?? {};
    const ownWidth = styleRules.widthOf(column) ?? width ?? model.defaultColWidth ?? DEFAULT_COLUMN_WIDTH;
    record.cols[column] = present({ width: ownWidth, hide });
    record.oc![column] = templateColumn;
  }
  return record;
}

function settingsOf({ v2Sheet, metadata, isFirst, model }: SheetOutput): Partial<SheetRecord> {
  const kept = safeEntries(v2Sheet).filter(([key]) => !CONVERTED.has(key));
  const ofReport = safeEntries(metadata).filter(
    ([key]) => REPORT_KEYS.includes(key) || (isFirst && FIRST_SHEET_KEYS.includes(key)),
  );
  // Paging, print, columnsReport and treeReport are in CONVERTED, so they are left out of the kept
  // settings and return here under other names.
  const own: Partial<SheetRecord> = {
    viewReportType: model.viewReportType === undefined ? undefined : Number(model.viewReportType),
    columnsReportConfig: v2Sheet.columnsReport as SheetRecord['columnsReportConfig'],
    treeReportConfig: v2Sheet.treeReport as SheetRecord['treeReportConfig'],
    _sheetPaging: v2Sheet.paging,
    printOptions: v2Sheet.print,
  };
  // Later spreads win: the report's settings, then the sheet's kept ones, then its own. Undefined
  // members are dropped before the sheet is laid over the report, so a first sheet without paging
  // keeps the report's _sheetPaging.
  const settings = deepCopy({ ...Object.fromEntries(ofReport), ...present({ ...Object.fromEntries(kept), ...own }) });
  return present({ ...settings, _sheetPaging: normalizeGroupPaging(settings._sheetPaging) });
}
