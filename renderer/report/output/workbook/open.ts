import { dayNumber, momentText } from '../../../../bridge/workbooks.mjs';
import type { BorderSide, CellStyle, SheetCell, SheetRecord } from '../../../contracts/sheet';
import { cellName, parseRange } from '../../../kernel/cells/addresses';
import { trimWorkbook, workbookParts } from '../../../platform/trimWorkbook';
import { newWorkbook } from '../../../platform/workbook';
import { dataText } from '../../engine/output/dataText';
import { present } from '../../engine/read/styles';
import { elementsOf, FormulaReader, hasNames, readNames } from './names';
import { loadXML, removeRedundant } from './read';
import { isClock, isDuration, isWeekday, readFormat } from './readFormat';
import { POINTS_PER_PIXEL, pixelsOfCharacters } from './styles';

type Book = Awaited<ReturnType<typeof newWorkbook>>;
type Cell = ReturnType<ReturnType<Book['worksheets'][number]['getRow']>['getCell']>;

type CellValue = Cell['value'];

interface FileColour {
  argb?: string;
  theme?: number;
  tint?: number;
}

/** Themes list dark before light, cells count light before dark. */
const THEME_ORDER = [1, 0, 3, 2];
const SHRINK = 3;
const LINES = new Set(['thin', 'medium', 'thick', 'dashed', 'dotted', 'double']);

const tinted = (hex: string, tint = 0) =>
  hex.replaceAll(/../g, (pair) => {
    const part = Number.parseInt(pair, 16);
    const next = tint < 0 ? part * (1 + tint) : part + (255 - part) * tint;
    return Math.round(next).toString(16).padStart(2, '0');
  });

function colourReader(theme: readonly string[]) {
  return (colour: unknown): string | undefined => {
    const { argb, theme: place, tint } = (colour ?? {}) as FileColour;
    const hex = argb?.slice(-6) ?? (place === undefined ? undefined : theme[THEME_ORDER[place] ?? place]);
    return hex && /^[\da-f]{6}$/i.test(hex) ? `#${tinted(hex, tint)}` : undefined;
  };
}

const codeOf = ({ numFmt }: Pick<Cell, 'numFmt'>) => (typeof numFmt === 'object' ? numFmt.formatCode : numFmt);

/** Files say nothing of numbers that stand on the right, and days are numbers to them. */
const isNumeric = (value: CellValue): boolean =>
  typeof value === 'number' ||
  value instanceof Date ||
  (typeof value === 'object' && value !== null && 'result' in value && isNumeric(value.result as CellValue));

type Font = Pick<NonNullable<CellStyle['font']>, 'name' | 'size'>;

const STYLES_PART = 'xl/styles.xml';

/** Cells without a look have the first font of their file. */
function usualFont(styles: string | undefined): Font {
  const [font] = elementsOf(styles, 'font');
  const textOfTag = (tag: string) => font?.getElementsByTagNameNS('*', tag)[0]?.getAttribute('val') ?? undefined;
  return { name: textOfTag('name'), size: Number(textOfTag('sz')) || undefined };
}

function styleReader(theme: readonly string[], usual: Font) {
  const read = colourReader(theme);
  return ({ font, fill, border, alignment, numFmt, value }: Cell): CellStyle => {
    const sides = (['top', 'right', 'bottom', 'left'] as const).flatMap((name) => {
      const side = border?.[name];
      if (!side?.style) return [];
      const style = (LINES.has(side.style) ? side.style : 'thin') as BorderSide[0];
      return [[name, [style, read(side.color) ?? '#000000']] as const];
    });
    const { name = usual.name, size = usual.size, bold, italic } = font ?? {};
    const { horizontal = isNumeric(value) ? 'right' : undefined, vertical, wrapText, indent } = alignment ?? {};
    return present({
      font: present({ name, size, bold: bold || undefined, italic: italic || undefined }),
      color: read(font?.color),
      underline: Boolean(font?.underline) || undefined,
      strike: font?.strike || undefined,
      bgcolor: fill?.type === 'pattern' && fill.pattern === 'solid' ? read(fill.fgColor) : undefined,
      align: (['left', 'center', 'right'] as const).find((side) => side === horizontal),
      valign: (['top', 'middle', 'bottom'] as const).find((side) => side === vertical) ?? 'bottom',
      textwrap: wrapText || undefined,
      wrapType: alignment?.shrinkToFit ? SHRINK : undefined,
      indent: indent || undefined,
      // What a format says of nothing is meant for numbers alone.
      format: value === null ? undefined : readFormat(codeOf({ numFmt }), value),
      border: sides.length > 0 ? Object.fromEntries(sides) : undefined,
    });
  };
}

interface ShownAs {
  code?: string;
  from1904?: boolean;
}

function textOf(value: CellValue, shown: ShownAs = {}): SheetCell['text'] {
  const { code, from1904 } = shown;
  if (value === null || value === undefined) return undefined;
  if (value instanceof Date) {
    const days = dayNumber(value, from1904);
    // Formulas add up hours, as numbers of days.
    return isDuration(code) || (days < 1 && isClock(code)) ? days : momentText(days, from1904, code);
  }
  if (typeof value === 'boolean') return String(value).toUpperCase();
  if (typeof value === 'number' && isWeekday(code)) return momentText(value, from1904, code);
  if (typeof value !== 'object') return value;
  if ('richText' in value) return value.richText.map(({ text }) => text).join('');
  if ('error' in value) return String(value.error);
  if ('result' in value) return textOf(value.result as CellValue, shown);
  return 'text' in value ? textOf(value.text as CellValue) : undefined;
}

/** The sheets of a workbook file with their texts, formulas, looks, merges and sizes. */
export async function openWorkbook(file: Blob): Promise<SheetRecord[]> {
  const book = await newWorkbook();
  const bytes = new Uint8Array(await file.arrayBuffer());
  await book.xlsx.load(trimWorkbook(bytes).buffer);
  const themes = Object.values((book.model as { themes?: Record<string, string> }).themes ?? {});
  const parts = workbookParts(bytes, (path) => hasNames(path) || path === STYLES_PART);
  const readStyle = styleReader(loadXML(String(themes[0] ?? '')), usualFont(parts.get(STYLES_PART)));
  const formulas = new FormulaReader(readNames(parts), (name) => filledSize(book.getWorksheet(name)));
  return removeRedundant(book.worksheets.map((sheet) => readSheet(sheet, readStyle, formulas)));
}

type Worksheet = Book['worksheets'][number];

const sizes = new WeakMap<Worksheet, { rows: number; columns: number }>();

/** How many rows and columns hold anything. */
function filledSize(sheet: Worksheet | undefined): { rows: number; columns: number } {
  const size = (sheet && sizes.get(sheet)) ?? { rows: 1, columns: 1 };
  if (!sheet || sizes.has(sheet)) return size;
  sheet.eachRow((row, number) => {
    size.rows = number;
    row.eachCell((_, column) => {
      size.columns = Math.max(size.columns, column);
    });
  });
  sizes.set(sheet, size);
  return size;
}

function readSheet(sheet: Worksheet, readStyle: (cell: Cell) => CellStyle, formulas: FormulaReader): SheetRecord {
  const styles: CellStyle[] = [];
  const places = new Map<string, number>();
  const styleRefOf = (cell: Cell): number => {
    const style = readStyle(cell);
    const key = JSON.stringify(style);
    if (!places.has(key)) places.set(key, styles.push(style) - 1);
    return places.get(key)!;
  };
  const from1904 = sheet.workbook.properties.date1904;
  const contentOf = (cell: Cell, row: number): SheetCell['text'] => {
    // A merged cell says the same as the first one.
    if (cell.isMerged && cell.master !== cell) return undefined;
    const formula = cell.formula && formulas.read(cell.formula, { sheet: sheet.name, row });
    return formula ? `=${formula}` : dataText(textOf(cell.value, { code: codeOf(cell), from1904 }));
  };
  const rows: SheetRecord['rows'] = { len: sheet.rowCount };
  sheet.eachRow({ includeEmpty: false }, (row, number) => {
    const cells: Record<number, SheetCell> = {};
    row.eachCell({ includeEmpty: true }, (cell, column) => {
      const text = contentOf(cell, number - 1);
      cells[column - 1] = { ...(text !== undefined && { text }), styleRef: styleRefOf(cell) };
    });
    const height = row.height ? Math.round(row.height / POINTS_PER_PIXEL) : undefined;
    rows[number - 1] = { cells, ...present({ height, hide: row.hidden || undefined }) };
  });
  const merges = (sheet.model.merges ?? []) as string[];
  for (const { sr, sc, er, ec } of merges.flatMap((name) => parseRange(name) ?? [])) {
    rows[sr] ??= { cells: {} };
    rows[sr].cells[sc] = { ...rows[sr].cells[sc], merge: [er - sr, ec - sc] };
  }
  const { columnCount } = sheet; // it looks through all rows
  const cols: SheetRecord['cols'] = { len: Math.max(columnCount, 26) };
  for (let column = 1; column <= columnCount; column++) {
    const { width, hidden } = sheet.getColumn(column);
    if (width || hidden) {
      cols[column - 1] = present({ width: width ? pixelsOfCharacters(width) : undefined, hide: hidden || undefined });
    }
  }
  const view = sheet.views?.[0];
  const freeze = view?.state === 'frozen' ? cellName(view.ySplit ?? 0, view.xSplit ?? 0) : 'A1';
  const hide = (sheet.state ?? 'visible') !== 'visible' || undefined;
  return { name: sheet.name, styles, merges, rows, cols, freeze, ...present({ hide }) };
}
