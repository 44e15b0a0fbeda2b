import { sheetCells } from '../../../charts/core/data/format/sheetCell';
import type { BoundField, FieldFormat } from '../../../contracts/widget';
import { flattenColor } from '../../../kernel/colour/flatten';
import { streamWorkbook } from '../../../platform/workbook';
import type { Named } from '../../../widgets/conditions/operators';
import { addChoices } from '../../runtime/toolbar/choices';
import { placeHeader } from '../draw/plan';
import { fieldOf } from '../model/columns';
import type { TableCell, TableColumn } from '../model/contracts';
import { mergedCell } from '../model/spans';
import { type CellLook, getBodyCellStyle, headerLook } from './looks';
import { type ExportSnapshot, heightOf } from './snapshot';

/** What a worksheet can hold. */
export const MOST_SHEET_ROWS = 1_048_576;

const ROWS_AT_ONCE = 500;
const POINTS_PER_PIXEL = 0.75;
const CELL_PADDING = 5;
const CHARACTER_WIDTH = 7;
const [NARROWEST, WIDEST] = [4, 60];
const WIDEST_TABLE = 400;

/** Widths in characters, as workbooks count them. Very wide tables are made narrower as a whole. */
export function getExcelColumnWidths(pixels: readonly number[]): number[] {
  const widths = pixels.map((width) => Math.max(NARROWEST, (width - CELL_PADDING) / CHARACTER_WIDTH));
  const total = widths.reduce((sum, width) => sum + width, 0);
  const scale = Math.min(1, WIDEST_TABLE / total);
  return widths.map((width) => Number(Math.min(WIDEST, Math.max(NARROWEST, width * scale)).toFixed(2)));
}

const MOST_DECIMALS = 12;

/** The format of a number in the file; nothing where the field says nothing of its own. */
export function getNumberFormat(value: unknown, { format }: Pick<BoundField, 'format'>): string | undefined {
  const { scale, multiplying } = (format ?? {}) as FieldFormat;
  // Elsewhere the scale names a unit, which `sheetCells` knows.
  if (typeof value !== 'number' || !Number.isFinite(value) || typeof scale !== 'number' || multiplying)
    return undefined;
  const decimals = Math.floor(Math.min(scale, MOST_DECIMALS));
  return decimals >= 1 ? `0.${'0'.repeat(decimals)}` : '0';
}

const isBold = (weight: string | number) => weight === 'bold' || Number(weight) >= 600;

const BORDERS: Readonly<Record<string, string>> = { dashed: 'dashed', dotted: 'dotted', double: 'double' };

/** A look in the words of workbooks, which know no transparent colours. */
function styleOf(look: CellLook, surface: string | undefined, numFmt: string | undefined) {
  const ground = flattenColor(look.background, flattenColor(surface) && `#${flattenColor(surface)}`) ?? 'FFFFFF';
  const argb = (colour: string | undefined) => {
    const flat = flattenColor(colour, `#${ground}`);
    return flat ? { color: { argb: `FF${flat}` } } : {};
  };
  const line = {
    style: look.borderWidth > 1 ? 'medium' : (BORDERS[look.borderStyle] ?? 'thin'),
    ...argb(look.borderColor),
  };
  return {
    fill: { type: 'pattern', pattern: 'solid', fgColor: { argb: `FF${ground}` } },
    font: {
      name: look.fontFamily.split(',')[0]!.replace(/["']/g, '').trim(),
      size: Math.round(look.fontSize * POINTS_PER_PIXEL * 10) / 10,
      ...argb(look.color),
      bold: isBold(look.fontWeight),
      italic: look.fontStyle === 'italic',
      underline: look.textDecoration === 'underline',
    },
    alignment: { horizontal: look.horizontal, vertical: 'middle', wrapText: look.wraps },
    ...(look.borderStyle !== 'none' && { border: { top: line, right: line, bottom: line, left: line } }),
    ...(numFmt && { numFmt }),
  };
}

type SheetStyle = ReturnType<typeof styleOf>;

/** The styles of a file, each once: rows by the thousand share a handful of them. */
class Styles {
  readonly #known = new Map<string, SheetStyle>();
  /** By the style of the cell itself, which most cells share too. */
  readonly #ofCells = new WeakMap<object, Map<string, SheetStyle>>();

  constructor(private readonly snapshot: ExportSnapshot) {}

  get(look: CellLook, numFmt?: string): SheetStyle {
    const key = JSON.stringify([look, numFmt]);
    let style = this.#known.get(key);
    if (!style) {
      style = styleOf(look, this.snapshot.tokens.surface, numFmt);
      this.#known.set(key, style);
    }
    return style;
  }

  ofCell(cell: TableCell, row: number, numFmt = ''): SheetStyle {
    const known = this.#ofCells.get(cell.style) ?? new Map<string, SheetStyle>();
    const key = (row % 2) + numFmt;
    let style = known.get(key);
    if (!style) {
      style = this.get(getBodyCellStyle(cell, row, this.snapshot), numFmt);
      this.#ofCells.set(cell.style, known.set(key, style));
    }
    return style;
  }
}

/** How the cells of a column come into the file: numbers and dates stay such, all else becomes the text that shows. */
export function cellWriter(column: TableColumn) {
  const field = fieldOf(column);
  if (!field) return ({ value }: TableCell) => ({ value: value as number | null, numFmt: undefined });
  const write = sheetCells(field);
  return ({ value, text, writing }: TableCell) => {
    if (writing) {
      const { multiplier, scale } = writing;
      return sheetCells({
        ...field,
        format: { ...field.format, ...writing, multiplying: multiplier ?? scale } as FieldFormat,
      })(value);
    }
    const cell = write(value);
    // The name of a total stands in the column of a dimension, without the format of that.
    if (typeof cell.value === 'string') return { value: text };
    return { ...cell, numFmt: getNumberFormat(cell.value, field) ?? cell.numFmt };
  };
}

const NAME = 'Sheet1';

/** The whole table as a workbook with its header, merged cells and look. A second sheet names the choices that narrow it. */
export function writeTableWorkbook(snapshot: ExportSnapshot, choices: readonly Named<string>[] = []): Promise<Blob> {
  const { model, tokens, columnWidths, headerHeight } = snapshot;
  const { columns, rows, headerRows, spans } = model;
  return streamWorkbook(async (workbook) => {
    workbook.creator = 'TavixServer';
    workbook.created = new Date();
    const top = headerRows.length;
    const sheet = workbook.addWorksheet(NAME, { views: [{ state: 'frozen', ySplit: top }] });
    sheet.columns = getExcelColumnWidths(columnWidths).map((width) => ({ width }));
    const styles = new Styles(snapshot);
    const header = styles.get(headerLook(tokens));
    const cellAt = (row: number, column: number) => sheet.getRow(row + 1).getCell(column + 1);
    for (const row of headerRows.keys()) {
      sheet.getRow(row + 1).height = headerHeight * POINTS_PER_PIXEL;
      for (const column of columns.keys()) cellAt(row, column).style = header as never;
    }
    for (const { rowIndex, columnIndex, rowSpan, colSpan, text } of placeHeader(headerRows, columns.length)) {
      cellAt(rowIndex, columnIndex).value = text;
      if (rowSpan * colSpan > 1) {
        sheet.mergeCells(rowIndex + 1, columnIndex + 1, rowIndex + rowSpan, columnIndex + colSpan);
      }
    }
    for (const row of headerRows.keys()) sheet.getRow(row + 1).commit();

    const writers = columns.map(cellWriter);
    for (const [place, row] of rows.entries()) {
      const line = sheet.getRow(top + place + 1);
      line.height = heightOf(snapshot, place) * POINTS_PER_PIXEL;
      for (const column of columns.keys()) {
        const span = spans.get(place, column);
        if (span && (span.row !== place || span.column !== column)) continue;
        const cell = span ? mergedCell(rows, span) : row.cell(column);
        const own = line.getCell(column + 1);
        const { value, numFmt } = writers[column]!(cell);
        own.value = value;
        own.style = styles.ofCell(cell, place, numFmt) as never;
        if (!span) continue;
        const [first, last] = [top + span.row + 1, top + span.row + span.rowSpan];
        sheet.mergeCells(first, span.column + 1, last, span.column + span.colSpan);
      }
      line.commit();
      if (place % ROWS_AT_ONCE === ROWS_AT_ONCE - 1) await new Promise((resolve) => setTimeout(resolve));
    }
    await sheet.commit();
    await addChoices(workbook, new Map([[NAME, choices]]));
  });
}
