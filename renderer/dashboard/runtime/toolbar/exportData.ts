import type { DataHandler } from '../../../charts/core/data/DataHandler';
import { type SheetCell, sheetCells } from '../../../charts/core/data/format/sheetCell';
import type { DashboardWidget } from '../../../contracts/dashboard';
import { isRecord } from '../../../kernel/records';
import { sheetName } from '../../../kernel/workbookLimits';
import { streamWorkbook } from '../../../platform/workbook';
import type { Named } from '../../../widgets/conditions/operators';
import { addChoices } from './choices';

/** The data of one widget; the first row names the columns. Long tables make their rows while they are read. */
export interface ExportRows {
  name?: string;
  data: Iterable<readonly unknown[]>;
  /** What its reader has filtered by in the widget itself. */
  choices?: readonly Named<string>[];
}

/** What a widget answers for its sheet. Tables and others with rows of their own have `exportData`. */
type Exported = DashboardWidget & {
  exportData?(): ExportRows | null;
  dataHandler?: DataHandler;
};

/** The rows that a widget shows, as cells; null where it has none. */
export function getChartData(widget: DashboardWidget): ExportRows | null {
  const { id, exportData, dataHandler } = widget as Exported;
  try {
    if (exportData) return exportData.call(widget);
    const df = dataHandler?.df;
    if (!dataHandler || !df) return null;
    const { renderIndexs, bindMeasures } = dataHandler;
    const fields = [...renderIndexs, ...bindMeasures];
    const readers = df.$columns.map((column) => {
      const field = fields.find(({ uuid }) => uuid === column);
      return field ? sheetCells(dataHandler.shownField(field)) : (value: unknown) => ({ value }) as SheetCell;
    });
    const header = df.$columns.map((column) => dataHandler.fileLabel(String(column)));
    const rows = df.$data.map((row) => row.map((value, place) => readers[place]?.(value)));
    return { name: widget.getOption().container?.title?.text, data: [header, ...rows] };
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

/** As many rows tell how wide the columns are: in the file they come before all rows. */
const MEASURED_ROWS = 1000;
/** Then the page gets a turn. */
const ROWS_AT_ONCE = 500;

interface Sheet {
  name: string;
  rows: ExportRows['data'];
  widths: number[];
  choices: readonly Named<string>[];
}

/** The sheet of a widget; nothing where it has no data, or can't tell them. */
function sheetOf(widget: DashboardWidget, fallback: string, taken: readonly string[]): Sheet | undefined {
  const exported = getChartData(widget);
  if (!exported) return undefined;
  const { name, data: rows, choices = [] } = exported;
  const widths: number[] = [];
  let count = 0;
  try {
    for (const row of rows) {
      for (const [column, value] of row.entries()) {
        widths[column] = Math.max(widths[column] ?? 0, widthOf(cellOf(value)));
      }
      if (++count === MEASURED_ROWS) break;
    }
  } catch (error) {
    console.error('导出图表数据时出错:', error);
    return undefined;
  }
  const title = String(name ?? '').replace(/[:\\/?*[\]]/g, '');
  return count > 1 ? { name: sheetName(title.trim() || fallback, taken), rows, widths, choices } : undefined;
}

/**
 * A workbook with a sheet for each widget that has data; nothing when none has any. A last one names the choices that narrow
 * them, where there are any.
 */
export async function writeDashboardWorkbook(
  widgets: readonly DashboardWidget[],
  choicesFor: (widget: DashboardWidget) => readonly Named<string>[] = () => [],
): Promise<Blob | undefined> {
  const { paletteEntry } = await import('../../palette'); // which knows this toolbar, too
  const sheets: Sheet[] = [];
  for (const [place, widget] of widgets.entries()) {
    if (widget.definitions.isFilterChart) continue; // what it offers is no data of the page
    const names = sheets.map(({ name }) => name);
    const sheet = sheetOf(widget, paletteEntry(widget.definitions.type)?.text ?? `Sheet${place + 1}`, names);
    if (sheet) sheets.push({ ...sheet, choices: [...choicesFor(widget), ...sheet.choices] });
  }
  if (sheets.length === 0) return undefined;
  return streamWorkbook(async (workbook) => {
    for (const { name, rows, widths } of sheets) {
      const sheet = workbook.addWorksheet(name, { views: [{ state: 'frozen', ySplit: 1 }] });
      sheet.columns = widths.map((width) => ({ width: Math.min(width + 2, WIDEST) }));
      let count = 0;
      for (const values of rows) {
        const cells = values.map(cellOf);
        const row = sheet.addRow(cells.map(({ value }) => value));
        if (count === 0) row.font = { bold: true };
        for (const [column, { numFmt }] of cells.entries()) if (numFmt) row.getCell(column + 1).numFmt = numFmt;
        row.commit();
        if (++count % ROWS_AT_ONCE === 0) await new Promise((resolve) => setTimeout(resolve));
      }
      await sheet.commit();
    }
    await addChoices(workbook, new Map(sheets.map(({ name, choices }) => [name, choices])));
  });
}
