import { sheetName } from '../../../kernel/workbookLimits';
import { newWorkbook, sheetDate } from '../../../platform/workbook';
import type { ExportTableModel } from '../query/exportTable';
import { t } from '../texts';

export type Workbook = Awaited<ReturnType<typeof newWorkbook>>;
export type Sheet = ReturnType<Workbook['addWorksheet']>;

const [HEADER, GROUP, BORDER, TEXT] = ['FFF1F5F9', 'FFF8FAFC', 'FFCBD5E1', 'FF334155'];
const solid = (argb: string) => ({ type: 'pattern', pattern: 'solid', fgColor: { argb } }) as const;

const NUMBER_FORMAT = '#,##0.######';
const [LEAST_DIMENSION, LEAST_VALUE, WIDEST] = [12, 18, 50];

/** Then the page gets a turn. */
const ROWS_AT_ONCE = 2000;

export async function createWorkbook(): Promise<Workbook> {
  const workbook = await newWorkbook();
  workbook.creator = 'TavixServer';
  workbook.created = new Date();
  return workbook;
}

const WIDE = /[^\x20-\xff]/g;

/** How many narrow letters take as much room. */
export const displayWidth = (value: unknown): number => {
  const text = String(value ?? '');
  return text.length + (text.match(WIDE)?.length ?? 0);
};

/** What a cell takes. Texts stay texts, whatever they begin with. */
const cellOf = (value: unknown): string | number | boolean | Date | null => {
  if (value === undefined || value === null) return null;
  if (value instanceof Date) return sheetDate(value);
  return typeof value === 'number' || typeof value === 'boolean' ? value : String(value);
};

/** The widths of the columns: as wide as their widest value, within reason. */
export function columnWidths({ columns, rows, dimensionCount }: ExportTableModel): number[] {
  const widths = columns.map((header, column) =>
    Math.max(column < dimensionCount ? LEAST_DIMENSION : LEAST_VALUE, displayWidth(header) + 3),
  );
  for (const row of rows) {
    for (let column = 0; column < widths.length; column++) {
      // Nothing is wider than that in the end.
      if (widths[column]! < WIDEST) widths[column] = Math.max(widths[column]!, displayWidth(row[column]) + 3);
    }
  }
  return widths.map((width) => Math.min(width, WIDEST));
}

/** Whether a row belongs to a group that is marked: every other one, by the first column. */
function* groupBands(rows: ExportTableModel['rows']): Generator<boolean> {
  let isMarked = false;
  for (const [place, row] of rows.entries()) {
    if (place === 0 || !Object.is(row[0], rows[place - 1]![0])) isMarked = !isMarked;
    yield isMarked;
  }
}

/** Styles are shared by all cells that look the same: workbooks keep each once. */
const styles = (isDimension: boolean, isMarked: boolean, isNumber: boolean) => ({
  alignment: { vertical: 'middle' as const, ...(isDimension && { horizontal: 'left' as const }) },
  ...(isMarked && { fill: solid(GROUP) }),
  // A year or a number of a customer is no amount.
  ...(isNumber && !isDimension && { numFmt: NUMBER_FORMAT }),
});
const STYLES = [false, true].map((isDimension) =>
  [false, true].map((isMarked) => [false, true].map((isNumber) => styles(isDimension, isMarked, isNumber))),
);

/** Writes a table into a sheet, in the look of all tables of analyses. */
export async function writeDataSheet(sheet: Sheet, model: ExportTableModel): Promise<void> {
  const { columns, rows, dimensionCount, merges } = model;
  sheet.columns = columnWidths(model).map((width) => ({ width }));
  sheet.views = [{ state: 'frozen', ySplit: 1 }];
  const header = sheet.addRow(columns);
  header.height = 22;
  header.eachCell((cell) => {
    cell.style = {
      font: { bold: true, color: { argb: TEXT } },
      fill: solid(HEADER),
      alignment: { horizontal: 'center', vertical: 'middle' },
      border: { bottom: { style: 'thin', color: { argb: BORDER } } },
    };
  });
  const bands = groupBands(rows);
  for (const [place, values] of rows.entries()) {
    const isMarked = Number(bands.next().value);
    const row = sheet.addRow(values.map(cellOf));
    row.height = 20;
    for (let column = 0; column < columns.length; column++) {
      const isDimension = Number(column < dimensionCount);
      row.getCell(column + 1).style = STYLES[isDimension]![isMarked]![Number(typeof values[column] === 'number')]!;
    }
    if (place % ROWS_AT_ONCE === ROWS_AT_ONCE - 1) await new Promise((resolve) => setTimeout(resolve));
  }
  for (const { column, startRow, endRow } of merges) {
    sheet.mergeCells(startRow + 2, column + 1, endRow + 2, column + 1);
  }
}

/** A PNG with its size on the page. */
export interface ChartPicture {
  base64: string;
  width: number;
  height: number;
}

const [MOST_WIDTH, MOST_HEIGHT] = [1400, 900];

/** The size of a picture in its sheet. */
export function pictureSize({ width, height }: Pick<ChartPicture, 'width' | 'height'>) {
  const scale = Math.min(1, MOST_WIDTH / width, MOST_HEIGHT / height);
  const fit = (side: number) => Math.max(1, Math.round(side * scale));
  return { width: fit(width), height: fit(height) };
}

export function addImageSheet(workbook: Workbook, picture: ChartPicture | undefined, name = t('picture')): void {
  const sheet = workbook.addWorksheet(name);
  if (!picture) {
    sheet.getCell('A1').value = t('noPicture');
    return;
  }
  const image = workbook.addImage({ base64: picture.base64, extension: 'png' });
  sheet.addImage(image, { tl: { col: 0, row: 0 }, ext: pictureSize(picture) });
}

/** A name that no sheet has yet, which is taken from now on. */
export function makeWorksheetName(preferred: string, taken: Set<string>): string {
  const name = sheetName(preferred.replace(/["<>|]/g, '').trim() || t('data'), [...taken], (number) => `_${number}`);
  taken.add(name);
  return name;
}

export interface SummaryRow {
  name: string;
  dataSetId: string;
  rowCount: number;
  status: string;
}

/** What the workbook of a dashboard holds, what it lacks, and by which choices it is narrowed. */
export function populateDashboardSummarySheet(
  sheet: Sheet,
  name: string,
  rows: readonly SummaryRow[],
  choices: readonly string[][],
): void {
  sheet.columns = [28, 24, 14, 18].map((width) => ({ width }));
  sheet.views = [{ state: 'frozen', ySplit: 4 }];
  sheet.addRow([t('dashboard'), name || t('unnamedDashboard')]);
  sheet.addRow([t('exportTime'), sheetDate(new Date())]).getCell(2).numFmt = 'yyyy-mm-dd hh:mm:ss';
  sheet.addRow([]);
  const addHeader = (texts: readonly string[]) =>
    sheet.addRow(texts).eachCell((cell) => {
      cell.style = { font: { bold: true, color: { argb: TEXT } }, fill: solid(HEADER) };
    });
  addHeader([t('component'), t('dataSet'), t('rowCount'), t('status')]);
  for (const { name: own, dataSetId, rowCount, status } of rows)
    sheet.addRow([own, dataSetId || '-', rowCount, status]);
  const [header, ...narrowedBy] = choices;
  if (!header) return;
  sheet.addRow([]);
  addHeader(header);
  sheet.addRows(narrowedBy);
}
