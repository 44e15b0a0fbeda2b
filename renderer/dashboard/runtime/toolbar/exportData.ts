import type { DataHandler } from '../../../charts/core/data/DataHandler';
import { type SheetCell, sheetCells } from '../../../charts/core/data/format/sheetCell';
import type { DashboardWidget } from '../../../contracts/dashboard';
import { isRecord } from '../../../kernel/records';
import { newWorkbook, sheetName, workbookFile } from '../../../platform/workbook';

/** The data of one widget; the first row names the columns. */
export interface ExportRows {
  name?: string;
  data: readonly (readonly unknown[])[];
}

/** What a widget answers for its sheet. Tables and others with rows of their own have `exportData`. */
type Exported = DashboardWidget & {
  exportData?(): ExportRows | null;
  dataHandler?: DataHandler;
};

/** The rows that a widget shows, as cells; null where it has none. */
export function getChartData(widget: DashboardWidget): ExportRows | null {
  const { id, exportData, dataHandler, definitions } = widget as Exported;
  try {
    if (exportData) return exportData.call(widget);
    const df = dataHandler?.df;
    if (!dataHandler || !df) return null;
    const { renames, renderIndexs, bindMeasures } = dataHandler;
    const fields = [...renderIndexs, ...bindMeasures];
    const readers = df.$columns.map((column) => {
      const field = fields.find(({ uuid }) => uuid === column);
      return field ? sheetCells(field) : (value: unknown) => ({ value }) as SheetCell;
    });
    const header = df.$columns.map((column) => renames[column] ?? column);
    const rows = df.$data.map((row) => row.map((value, place) => readers[place]?.(value)));
    return { name: widget.getOption().container?.title?.text || definitions.type, data: [header, ...rows] };
  } catch (error) {
    console.error(`获取图表 ${id} 数据失败:`, error);
    return null;
  }
}

const isCell = (value: unknown): value is SheetCell => isRecord(value) && 'value' in value;

function cellOf(value: unknown): SheetCell {
  if (isCell(value)) return value;
  const isPlain = value === null || typeof value !== 'object' || value instanceof Date;
  return { value: isPlain ? (value as SheetCell['value']) : JSON.stringify(value) };
}

const WIDEST = 60;

/** Wide letters take the room of two others. */
const widthOf = ({ value }: SheetCell) => String(value ?? '').replace(/[^\x20-\xff]/g, 'xx').length;

/** A workbook with a sheet for each widget that has data; nothing when none has any. */
export async function writeDashboardWorkbook(widgets: readonly DashboardWidget[]): Promise<Blob | undefined> {
  const workbook = await newWorkbook();
  for (const [place, widget] of widgets.entries()) {
    if (widget.definitions.isFilterChart) continue; // what it offers is no data of the page
    const rows = getChartData(widget);
    if (!rows || rows.data.length < 2) continue;
    const title = String(rows.name ?? '').replace(/[:\\/?*[\]]/g, '');
    const names = workbook.worksheets.map(({ name }) => name);
    const name = sheetName(title.trim() || `Sheet${place + 1}`, names);
    const sheet = workbook.addWorksheet(name, { views: [{ state: 'frozen', ySplit: 1 }] });
    try {
      writeRows(sheet, rows);
    } catch (error) {
      console.error('导出图表数据时出错:', error);
      workbook.removeWorksheet(sheet.id);
    }
  }
  return workbook.worksheets.length > 0 ? workbookFile(workbook) : undefined;
}

type Worksheet = ReturnType<Awaited<ReturnType<typeof newWorkbook>>['addWorksheet']>;

function writeRows(sheet: Worksheet, { data: [header = [], ...rows] }: ExportRows): void {
  sheet.addRow(header.map((value) => cellOf(value).value)).font = { bold: true };
  const widths = header.map((value) => widthOf(cellOf(value)));
  for (const values of rows) {
    const cells = values.map(cellOf);
    const row = sheet.addRow(cells.map(({ value }) => value));
    for (const [column, cell] of cells.entries()) {
      if (cell.numFmt) row.getCell(column + 1).numFmt = cell.numFmt;
      widths[column] = Math.max(widths[column] ?? 0, widthOf(cell));
    }
  }
  for (const [column, width] of widths.entries()) sheet.getColumn(column + 1).width = Math.min(width + 2, WIDEST);
}
