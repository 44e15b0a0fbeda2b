import type { ReportDataset } from '../../contracts/sheet';
import type { Json } from '../../contracts/widget';
import { rangeName } from '../../kernel/cells/addresses';
import { listOf } from '../../kernel/records';
import { shareDates } from '../engine/analyze/periods';
import { analyze } from '../engine/analyze/regions';
import { MergeIntervalIndex } from '../engine/merges/MergeIntervalIndex';
import { present } from '../engine/read/styles';
import { ReportFormulas, storedCells } from '../engine/styles/ReportFormulas';
import type { OlderCell, SheetOption } from '../grid/legacy/converters';
import { assertV2Config } from '../template/detect';
import { type PlacedSheet, placeSheet } from './expand/place';
import { SheetWriter } from './expand/SheetWriter';
import { firstDataset, readDatasets, transformData } from './intake/datasets';
import { axiosApiRequest, loadDatasets, type ServerAddress } from './intake/requests';
import { FINISHED } from './output';
import { readTemplate } from './template/sheet';
import { FormulaReader, referredCells } from './values/formulas';

/**
 * The older expansion: one sheet at a time, from a template that may hold anything. It shows the reports that the newer
 * engine refuses. The caller's sheet and datasets stay as they are.
 */
export function _pivot(sheet: SheetOption, data: unknown): SheetOption {
  const template = readTemplate(sheet, firstDataset(data));
  const { model } = template;
  const sources = model.rows.flatMap(({ cells }) => cells.flatMap(({ binding }) => binding?.source ?? []));
  const store = readDatasets(data, [...new Set(sources)]);
  shareDates([{ model, store }]);
  const writer = new SheetWriter(template, referredCells(model));
  const failures: string[] = [];
  const placed = placeSheet(writer, analyze(model).plans, store, (error) => {
    console.error('[Report]', error);
    failures.push(error instanceof Error ? error.message : String(error));
  });
  const formulas = new FormulaReader(writer, new MergeIntervalIndex(placed.merges));
  for (const cell of writer.formulas) cell.shown.formulaBinding = formulas.read(cell);
  const hasWarnings = writer.warn(() => {
    const rows = { len: placed.rowCount, ...writer.rows.map((cells) => ({ cells })) };
    const own = { name: String(sheet.name), rows, cols: { len: writer.columnCount } };
    return new ReportFormulas(listOf(data) as ReportDataset[]).add(storedCells(own));
  });
  for (const merge of placed.merges) writer.merge(merge);
  const { GroupConfig, dataGroupConfig, ...settings } = sheet;
  const option: SheetOption = present({
    ...settings,
    ...headsOf(writer, placed),
    stylesConfig: writer.styles.list,
    groupPagingRanges: placed.groupPagingRanges,
    columnsPaging: placed.columnsPaging,
    error_msg: failures[0],
  });
  Object.assign(option, {
    [FINISHED]: { rows: writer.rows, merges: placed.merges.map(rangeName), hasWarnings },
  });
  // The grid takes the finished rows. Only scripts of authors ask for the older records, of which there may be a million.
  let cells: OlderCell[] | undefined;
  Object.defineProperty(option, 'CellConfig', {
    enumerable: true,
    get: () => {
      cells ??= writer.olderCells();
      return cells;
    },
  });
  return option;
}

/** The same, after the datasets that lie on the web have been asked for their rows. */
export async function pivot(
  sheet: SheetOption,
  data: unknown,
  _columns?: unknown,
  serverAddress?: ServerAddress,
): Promise<SheetOption> {
  return _pivot(sheet, await loadDatasets(data, serverAddress));
}

/** The sizes of all rows and columns, and where in the template each comes from. */
function headsOf({ model, templateRows, columnCount, folded }: SheetWriter, { columns, rowCount }: PlacedSheet): Json {
  const [rows, widths] = [
    new Map(model.rows.map((row) => [row.index, row])),
    new Map(model.columns.map((column) => [column.index, column])),
  ];
  const [or, oc]: Record<number, number>[] = [{}, {}];
  const RowHead = Array.from({ length: rowCount }, (_, row) => {
    // Rows without cells follow the one above them.
    const own = templateRows[row] ?? or![row - 1] ?? 0;
    or![row] = own;
    const { height = model.defaultRowHeight, hide } = rows.get(own) ?? {};
    return present({ Row: row, height, hide: hide || folded.has(row) || undefined });
  });
  const beyond = columns.reduce((last, column) => Math.max(last, column), -1) + 1;
  const ColumnHead = Array.from({ length: columnCount }, (_, column) => {
    const own = columns[column] ?? beyond + column - columns.length;
    oc![column] = own;
    const { width = model.defaultColWidth, hide } = widths.get(own) ?? {};
    return present({ Column: column, width: width ?? DEFAULT_WIDTH, hide });
  });
  return { RowHead, ColumnHead, or, oc };
}

const DEFAULT_WIDTH = 100;

/** What scripts of authors find of this on the page. */
export const LMDATAHANDLER = { pivot, _pivot, transformData, axiosApiRequest, assertV2Config };
