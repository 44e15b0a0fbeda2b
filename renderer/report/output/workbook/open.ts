/*
 * Turns a workbook file into the sheet records of reports. openWorkbook reads the file in two
 * ways: a workbook object gives cells, looks and sizes, and a few raw XML parts give the names,
 * the tables and the usual font. From these it makes one style reader and one FormulaReader for
 * all sheets, and readSheet builds a record from each sheet. Cells that keep the file's value in
 * place of their formula are gathered in one list, which is handed to each sheet in turn.
 */
import { dayNumber, momentText } from '../../../../bridge/workbooks.mjs';
import type { BorderSide, CellStyle, SheetCell, SheetRecord } from '../../../contracts/sheet';
import { cellName, parseRange } from '../../../kernel/cells/addresses';
import { trimWorkbook, workbookParts } from '../../../platform/trimWorkbook';
import { newWorkbook } from '../../../platform/workbook';
import { dataText } from '../../engine/output/dataText';
import { present } from '../../engine/read/styles';
import { scanFormula } from '../../formula/edit/scanFormula';
import { compile } from '../../formula/evaluate/compile';
import { functionTable } from '../../formula/library/functionTable';
import { defaultSettings } from '../../grid/model/settings';
import { elementsOf, FormulaReader, filledFormula, hasNames, readNames } from './names';
import { loadXML, removeRedundant } from './read';
import { isClock, isDuration, isWeekday, readFormat } from './readFormat';
import { POINTS_PER_PIXEL, pixelsOfCharacters } from './styles';

type Book = Awaited<ReturnType<typeof newWorkbook>>;
type Cell = ReturnType<ReturnType<Book['worksheets'][number]['getRow']>['getCell']>;

type CellValue = Cell['value'];

interface FileColour {
  argb?: string;
  theme?: number;
  /**
   * Below 0 it darkens towards black, above 0 it lightens towards white.
   */
  tint?: number;
}

/** Themes list dark before light, cells count light before dark. */
const THEME_ORDER = [1, 0, 3, 2];
const SHRINK = 3;
const LINES = new Set(['thin', 'medium', 'thick', 'dashed', 'dotted', 'double']);

/**
 * Each pair of digits is one channel. For 80, which is 128, a tint of 0.5 gives 191.5, rounded to
 * 192 or c0, and a tint of -0.5 gives 64 or 40.
 */
const tinted = (hex: string, tint = 0) =>
  hex.replaceAll(/../g, (pair) => {
    const part = Number.parseInt(pair, 16);
    const next = tint < 0 ? part * (1 + tint) : part + (255 - part) * tint;
    return Math.round(next).toString(16).padStart(2, '0');
  });

function colourReader(theme: readonly string[]) {
  return (colour: unknown): string | undefined => {
    const { argb, theme: place, tint } = (colour ?? {}) as FileColour;
    // The last six digits leave out the opacity in front of them. Without argb the theme is asked,
    // with its first four places swapped in pairs: 0 reads entry 1, and 1 reads entry 0.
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

const isText = (value: CellValue): boolean =>
  typeof value === 'string' || (typeof value === 'object' && value !== null && 'richText' in value);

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
      // A kind of line that isn't in LINES, such as dashDot, becomes thin, so the border isn't
      // lost.
      const style = (LINES.has(side.style) ? side.style : 'thin') as BorderSide[0];
      return [[name, [style, read(side.color) ?? '#000000']] as const];
    });
    // The usual font fills in name and size one by one, so a cell that sets its size alone still
    // gets a name.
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
      // What a format says of nothing, or of a text in a column of money, is meant for numbers alone.
      format: value === null || isText(value) ? undefined : readFormat(codeOf({ numFmt }), value),
      border: sides.length > 0 ? Object.fromEntries(sides) : undefined,
    });
  };
}

interface ShownAs {
  code?: string;
  from1904?: boolean;
}

/**
 * Goes from the plain kinds of value to the objects and calls itself for what these hold. The
 * result of a formula is read with the same code and the same first day as a typed value, so a
 * computed date is written as a date too.
 */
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

interface OpenedWorkbook {
  sheets: SheetRecord[];
  /** Cells whose formulas reports can't compute: they have the values of the file, which no longer follow others. */
  fixed: string[];
}

/** The sheets of a workbook file with their texts, formulas, looks, merges and sizes. */
export async function openWorkbook(file: Blob): Promise<OpenedWorkbook> {
  const book = await newWorkbook();
  const bytes = new Uint8Array(await file.arrayBuffer());
  await book.xlsx.load(trimWorkbook(bytes).buffer);
  const themes = Object.values((book.model as { themes?: Record<string, string> }).themes ?? {});
  const parts = workbookParts(bytes, (path) => hasNames(path) || path === STYLES_PART);
  const readStyle = styleReader(loadXML(String(themes[0] ?? '')), usualFont(parts.get(STYLES_PART)));
  // The size is asked for when a formula names whole columns or rows without a sheet, so a
  // workbook without such formulas is never measured.
  const formulas = new FormulaReader(readNames(parts), (name) => filledSize(book.getWorksheet(name)));
  const fixed: string[] = [];
  const sheets = book.worksheets.map((sheet) => readSheet(sheet, readStyle, formulas, fixed));
  return { sheets: removeRedundant(sheets), fixed };
}

type Worksheet = Book['worksheets'][number];

/**
 * Kept for each sheet, as measuring goes through its filled cells and every formula with a whole
 * column asks again.
 */
const sizes = new WeakMap<Worksheet, { rows: number; columns: number }>();

/** How many rows and columns hold anything. */
function filledSize(sheet: Worksheet | undefined): { rows: number; columns: number } {
  // A sheet that isn't found, or holds nothing, counts as one row and one column, so that D:D
  // still becomes a range, D1:D1.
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

/** The formula of a cell. One that was filled into many cells stands in the first of them alone. */
function formulaIn(sheet: Worksheet, cell: Cell): string | undefined {
  const { value } = cell;
  if (typeof value !== 'object' || value === null || !('sharedFormula' in value)) return cell.formula;
  // The shared formula is given as the address of the cell that holds it. If B2 holds A2*2, then
  // B5 lies 3 rows and 0 columns away and gets A5*2.
  const first = sheet.getCell(value.sharedFormula);
  return filledFormula(first.formula ?? '', cell.row - first.row, cell.col - first.col);
}

/** Whether a formula gives several cells their values, which the file has in each of them. */
function fillsOthers(value: CellValue): boolean {
  const isArray = typeof value === 'object' && value !== null && 'shareType' in value && value.shareType === 'array';
  const area = isArray ? parseRange(value.ref) : undefined;
  return area !== undefined && (area.er > area.sr || area.ec > area.sc);
}

/** Whether reports know all that a formula says: else its cell would show its text. */
const isKnown = (formula: string): boolean =>
  compile(formula) !== undefined && scanFormula(formula).calls.every(({ name }) => Object.hasOwn(functionTable, name));

const PIXELS_PER_LETTER_POINT = 1.75;

/** Files say nothing of rows that are as high as their largest letters. Wrapped texts are fitted where they are read. */
function usualHeight(looks: readonly CellStyle[]): number | undefined {
  if (looks.some(({ textwrap }) => textwrap)) return undefined;
  // The 0 keeps Math.max from giving -Infinity for a row without texts. Letters of 20 points ask
  // for 35 pixels, which are used if the default row is lower.
  const largest = Math.max(0, ...looks.map(({ font }) => Number(font?.size) || 0));
  const height = Math.ceil(largest * PIXELS_PER_LETTER_POINT);
  return height > defaultSettings.row.height ? height : undefined;
}

/**
 * The order of steps matters: rows come first, then the formulas put aside, since only after the
 * last row is it known whether the file has values, then the merges, which add to cells already
 * read. Rows and columns of the file count from 1, those of the record from 0.
 */
function readSheet(
  sheet: Worksheet,
  readStyle: (cell: Cell) => CellStyle,
  formulas: FormulaReader,
  fixed: string[],
): SheetRecord {
  const styles: CellStyle[] = [];
  const places = new Map<string, number>();
  const styleRefOf = (cell: Cell): number => {
    const style = readStyle(cell);
    const key = JSON.stringify(style);
    // Equal looks share one entry, found by their JSON text; push returns the new length, so the
    // place is one less.
    if (!places.has(key)) places.set(key, styles.push(style) - 1);
    return places.get(key)!;
  };
  const from1904 = sheet.workbook.properties.date1904;
  // These are the same cell objects that stand in rows, so a formula set on them at the end
  // reaches the sheet. A copy made on the way would break that link.
  const withValues: [SheetCell, formula: string, name: string][] = [];
  // Turns true with the first formula that has a value in the file. The cells put aside then keep
  // what the file has, even if it is nothing; otherwise they get their formulas as text.
  let hasValues = false;
  const contentOf = (cell: Cell, row: number): SheetCell => {
    // A merged cell says the same as the first one.
    if (cell.isMerged && cell.master !== cell) return {};
    const own = present({ text: dataText(textOf(cell.value, { code: codeOf(cell), from1904 })) });
    const written = formulaIn(sheet, cell);
    const formula = written && formulas.read(written, { sheet: sheet.name, row });
    if (!formula) return own;
    hasValues ||= own.text !== undefined;
    if (isKnown(`=${formula}`) && !fillsOthers(cell.value)) return { text: `=${formula}` };
    withValues.push([own, `=${formula}`, `${sheet.name}!${cell.address}`]);
    return own;
  };
  const rows: SheetRecord['rows'] = { len: sheet.rowCount };
  sheet.eachRow({ includeEmpty: false }, (row, number) => {
    const cells: Record<number, SheetCell> = {};
    row.eachCell({ includeEmpty: true }, (cell, column) => {
      cells[column - 1] = Object.assign(contentOf(cell, number - 1), { styleRef: styleRefOf(cell) });
    });
    // Cells with a look but no text don't make a row higher.
    const looks = Object.values(cells).flatMap(({ text, styleRef }) => (text === undefined ? [] : styles[styleRef!]!));
    const height = row.height ? Math.round(row.height / POINTS_PER_PIXEL) : usualHeight(looks);
    rows[number - 1] = { cells, ...present({ height, hide: row.hidden || undefined }) };
  });
  // Some programs write formulas alone.
  for (const [cell, formula, name] of withValues) {
    if (hasValues) fixed.push(name);
    else cell.text = formula;
  }
  const merges = (sheet.model.merges ?? []) as string[];
  for (const { sr, sc, er, ec } of merges.flatMap((name) => parseRange(name) ?? [])) {
    // A merge may begin in a row that has no record yet, so one is made. The pair says how many
    // rows and columns follow the first: A1:B3 gives [2, 1].
    rows[sr] ??= { cells: {} };
    rows[sr].cells[sc] = { ...rows[sr].cells[sc], merge: [er - sr, ec - sc] };
  }
  const { columnCount } = sheet; // it looks through all rows
  // Even a narrow sheet gets 26 columns, A to Z.
  const cols: SheetRecord['cols'] = { len: Math.max(columnCount, 26) };
  for (let column = 1; column <= columnCount; column++) {
    const { width, hidden } = sheet.getColumn(column);
    if (width || hidden) {
      cols[column - 1] = present({ width: width ? pixelsOfCharacters(width) : undefined, hide: hidden || undefined });
    }
  }
  const view = sheet.views?.[0];
  // The first cell that still scrolls: one frozen row and two frozen columns give C2, and A1
  // leaves nothing frozen.
  const freeze = view?.state === 'frozen' ? cellName(view.ySplit ?? 0, view.xSplit ?? 0) : 'A1';
  const hide = (sheet.state ?? 'visible') !== 'visible' || undefined;
  return { name: sheet.name, styles, merges, rows, cols, freeze, ...present({ hide }) };
}
