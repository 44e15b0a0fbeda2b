/** Sheets of a spreadsheet file as HTML tables. All texts and styles are escaped: they come from the file. */
import { dayNumber, momentText } from '../../../../bridge/workbooks.mjs';
import { type CleanHtml, ownHtml } from '../../../kernel/html/markup';

/**
 * The values are unknown because they come from the file. cssColour takes argb before rgb and
 * ignores what isn't a string.
 */
interface Colour {
  argb?: unknown;
  rgb?: unknown;
}

interface BorderSide {
  style?: string;
  color?: Colour;
}

export interface CellStyle {
  font?: {
    name?: string;
    size?: number;
    bold?: boolean;
    italic?: boolean;
    underline?: unknown;
    strike?: boolean;
    color?: Colour;
  };
  fill?: { type?: string; pattern?: string; fgColor?: Colour; bgColor?: Colour };
  border?: Partial<Record<'left' | 'right' | 'top' | 'bottom', BorderSide>>;
  alignment?: { horizontal?: string; vertical?: string; wrapText?: boolean; indent?: number };
}

interface StyledCell {
  value?: unknown;
  /**
   * Either the format itself or an object that holds it; dateText and numberText accept both.
   */
  numFmt?: string | { formatCode?: string };
  style?: CellStyle;
}

/** What is read of a sheet that has styles. Rows and columns count from 1. */
export interface StyledSheet {
  rowCount: number;
  columnCount: number;
  model?: { merges?: string[] };
  /**
   * Tells whether days count from 1904, which the conversion of dates to day numbers and back has
   * to know.
   */
  workbook?: { properties: { date1904?: boolean } };
  getColumn(column: number): { width?: number; hidden?: boolean };
  getRow(row: number): { height?: number; getCell(column: number): StyledCell };
}

/** A sheet of formatted texts. Rows and columns count from 0. */
export interface PlainSheet {
  rows: string[][];
  merges: { s: { r: number; c: number }; e: { r: number; c: number } }[];
}

/**
 * May throw or return an empty string; numberText then shows the bare number.
 */
export type NumberFormatter = (format: string, value: number) => string;

const ESCAPES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };
/**
 * One pass over the text, so the & of a new entity isn't escaped again. Quotes are included
 * because styles go into an attribute.
 */
const escapeHtml = (text: string) => text.replace(/[&<>"']/g, (character) => ESCAPES[character]!);

/** Which cells begin a merged range, and which lie in one. A hidden column takes no part in a span. */
class Merges {
  /**
   * Attributes for the first cell of a range. Keys are "row:column", so counting from 0 or from 1
   * both work if the caller keeps to one.
   */
  readonly #spans = new Map<string, string>();
  /**
   * The other cells of each range, which get no element at all.
   */
  readonly #covered = new Set<string>();
  /** Ranges that begin in a hidden column and reach into others. */
  readonly #visible = new Set<string>();

  constructor(private readonly isHidden: (column: number) => boolean = () => false) {}

  /**
   * A range over columns 2 to 4 with column 3 hidden gets colspan 2: hidden cells take no place in
   * the table, so counting them would push the following cells to the right. Bounds are inclusive.
   */
  add(top: number, left: number, bottom: number, right: number): void {
    const rows = bottom - top + 1;
    let columns = 0;
    for (let column = left; column <= right; column += 1) columns += this.isHidden(column) ? 0 : 1;
    const spans = (rows > 1 ? ` rowspan="${rows}"` : '') + (columns > 1 ? ` colspan="${columns}"` : '');
    // A range that lies wholly in hidden columns isn't entered, so its first cell stays hidden.
    if (columns > 0) this.#visible.add(`${top}:${left}`);
    for (let row = top; row <= bottom; row += 1) {
      for (let column = left; column <= right; column += 1) this.#covered.add(`${row}:${column}`);
    }
    // The loops have covered the first cell too, but it must be written because it carries the
    // text and the spans.
    this.#covered.delete(`${top}:${left}`);
    this.#spans.set(`${top}:${left}`, spans);
  }

  isCovered = (row: number, column: number) => this.#covered.has(`${row}:${column}`);
  /**
   * The first cell of a merge is shown even in a hidden column if the merge reaches a shown one;
   * otherwise the text of the merge would vanish.
   */
  isShown = (row: number, column: number) => !this.isHidden(column) || this.#visible.has(`${row}:${column}`);
  spansOf = (row: number, column: number) => this.#spans.get(`${row}:${column}`) ?? '';
}

const RANGE = /^([A-Z]+)(\d+):([A-Z]+)(\d+)$/;

/**
 * Letters are digits of base 26 without a zero: A is 1, Z is 26, and AB is 1 * 26 + 2 = 28.
 * Expects capitals, as RANGE ensures.
 */
function columnNumber(letters: string): number {
  return Array.from(letters).reduce((sum, letter) => sum * 26 + letter.charCodeAt(0) - 64, 0);
}

/** "A1:C3", counted from 1; undefined for a range of another form. */
function readRange(range: string) {
  const [, left, top, right, bottom] = RANGE.exec(range) ?? [];
  if (!left || !right) return undefined;
  return { top: Number(top), left: columnNumber(left), bottom: Number(bottom), right: columnNumber(right) };
}

/**
 * Writes a styled sheet up to the given limits. All merges must be known before the first row is
 * written, since a range decides about cells in later rows and columns.
 */
export function _worksheetToHtml(
  sheet: StyledSheet,
  format?: NumberFormatter,
  rowLimit = Infinity,
  columnLimit = Infinity,
): CleanHtml {
  // A sheet without rows still gives a table with one empty cell.
  if (!sheet.rowCount) return ownHtml`<table id="excel-table"><tr><td></td></tr></table>`;
  const merges = new Merges((column) => Boolean(sheet.getColumn(column).hidden));
  const rowCount = Math.min(sheet.rowCount, rowLimit);
  const columnCount = Math.min(sheet.columnCount, columnLimit); // the reader looks at all rows for it
  for (const range of sheet.model?.merges ?? []) {
    const place = readRange(range);
    if (!place || place.top > rowCount) continue;
    // Cut to the part that is written, so that no span reaches beyond the last row or column. With
    // a limit of 100 rows, a merge of rows 99 to 105 gets rowspan 2.
    merges.add(place.top, place.left, Math.min(place.bottom, rowCount), Math.min(place.right, columnCount));
  }
  const from1904 = sheet.workbook?.properties.date1904;
  const pieces = ['<table id="excel-table" style="width:max-content;min-width:100%;table-layout:auto;"><colgroup>'];
  for (let column = 1; column <= columnCount; column += 1) pieces.push(columnElement(sheet.getColumn(column)));
  pieces.push('</colgroup>');
  for (let row = 1; row <= rowCount; row += 1) {
    const line = sheet.getRow(row);
    const { height } = line;
    pieces.push(height ? `<tr style="height:${Math.max(1, height)}px">` : '<tr>');
    for (let column = 1; column <= columnCount; column += 1) {
      // The merged cell already fills this place; another element would shift the rest of the row.
      if (merges.isCovered(row, column)) continue;
      const cell = line.getCell(column);
      // Cells of hidden columns stay in the table but take no space, in keeping with their column
      // element.
      const style = merges.isShown(row, column) ? styleDeclarations(cell.style) : 'display:none';
      pieces.push(
        `<td${merges.spansOf(row, column)}${style && ` style="${escapeHtml(style)}"`}>${escapeHtml(cellText(cell, format, from1904))}</td>`,
      );
    }
    pieces.push('</tr>');
  }
  pieces.push('</table>');
  return pieces.join('') as CleanHtml; // all that comes from the file is escaped
}

export function plainWorksheetToHtml({ rows, merges: ranges }: PlainSheet): CleanHtml {
  const merges = new Merges();
  // Ranges that begin below the last row are dropped and longer ones cut to it. Columns aren't
  // cut, because there is no column limit here.
  for (const { s, e } of ranges) {
    if (s.r < rows.length) merges.add(s.r, s.c, Math.min(e.r, rows.length - 1), e.c);
  }
  // Rows may differ in length; shorter ones are filled with empty cells. Starting at 1 gives a
  // sheet of empty rows one column.
  const columnCount = rows.reduce((longest, row) => Math.max(longest, row.length), 1);
  const pieces = ['<table id="excel-table">'];
  rows.forEach((texts, row) => {
    pieces.push('<tr>');
    for (let column = 0; column < columnCount; column += 1) {
      if (merges.isCovered(row, column)) continue;
      pieces.push(`<td${merges.spansOf(row, column)}>${escapeHtml(texts[column] ?? '')}</td>`);
    }
    pieces.push('</tr>');
  });
  pieces.push('</table>');
  return pieces.join('') as CleanHtml; // all that comes from the file is escaped
}

/**
 * Widths become pixels at 6 per unit, so 10 gives 60px, with at least 20px to keep narrow columns
 * visible. A missing or zero width is left to the browser.
 */
function columnElement({ hidden, width }: { hidden?: boolean; width?: number }): string {
  if (hidden) return '<col style="display:none">';
  return width && width > 0 ? `<col style="width:${Math.max(20, Math.round(width * 6))}px">` : '<col>';
}

/**
 * The order of the cases matters: the "in" tests need an object, so empty and plain values are
 * dealt with first. Formula results and link texts pass through again, because they can be of any
 * of these kinds themselves.
 */
function cellText({ value, numFmt }: StyledCell, format?: NumberFormatter, from1904?: boolean): string {
  if (value === null || value === undefined) return '';
  if (typeof value === 'number') return numberText(value, numFmt, format);
  if (typeof value !== 'object') return String(value);
  // Turned into a day number, so that a date can go through the same formats as a number.
  if (value instanceof Date) return dateText(dayNumber(value, from1904), numFmt, format, from1904);
  if ('richText' in value && Array.isArray(value.richText)) return value.richText.map((run) => run.text ?? '').join('');
  // A shared formula that has neither a result nor a formula text ends as an empty cell.
  if (['formula', 'sharedFormula', 'result'].some((member) => member in value)) {
    const { result, formula = '' } = value as { result?: unknown; formula?: string };
    // What scripts write has no results before a spreadsheet program has opened it.
    return result === undefined && formula ? `=${formula}` : cellText({ value: result, numFmt }, format, from1904);
  }
  if ('hyperlink' in value) {
    const { text, hyperlink } = value as { text?: unknown; hyperlink?: unknown };
    // A link without text shows its address.
    return cellText({ value: text }) || String(hyperlink ?? '');
  }
  return 'error' in value ? String(value.error) : String(value);
}

/** The formats that follow the country of the reader, as "4/1/26" does. */
const BY_COUNTRY = /^m+[/-]d+[/-]yy/i;

/** As its format says. */
function dateText(days: number, numFmt: StyledCell['numFmt'], format?: NumberFormatter, from1904?: boolean): string {
  const pattern = typeof numFmt === 'object' ? numFmt.formatCode : numFmt;
  // Formats such as m/d/yy, dates without a format and days before the first one are written by
  // momentText instead.
  if (pattern && !BY_COUNTRY.test(pattern) && days >= 0) return numberText(days, numFmt, format);
  // Drops seconds that are zero: "08:30:00" becomes "08:30", while "08:30" alone doesn't match and
  // stays.
  return momentText(days, from1904, pattern).replace(/(:\d\d):00$/, '$1');
}

function numberText(value: number, numFmt: StyledCell['numFmt'], format: NumberFormatter | undefined): string {
  const pattern = typeof numFmt === 'object' ? numFmt.formatCode : numFmt;
  if (!Number.isFinite(value) || !pattern || !format) return String(value);
  try {
    // An empty answer counts as no answer, so the cell shows its number rather than nothing.
    return format(pattern, value) || String(value);
  } catch {
    return String(value);
  }
}

/**
 * Takes RRGGBB, or AARRGGBB with the opacity first, and returns an empty string for anything else.
 * 80FF0000 becomes rgba(255,0,0,0.50).
 */
export function cssColour(colour: Colour | undefined): string {
  const text = colour?.argb ?? colour?.rgb;
  if (typeof text !== 'string') return '';
  // Leaves hex digits alone, so nothing else from the file can get into the style.
  const digits = text.replace(/[^0-9a-f]/gi, '');
  if (digits.length === 6) return `#${digits}`;
  if (digits.length !== 8) return '';
  const alpha = Number.parseInt(digits.slice(0, 2), 16);
  // An opacity of 00 is read as opaque, like FF: 00FF0000 gives #FF0000 and not an invisible
  // colour.
  if (alpha === 0 || alpha === 255) return `#${digits.slice(2)}`;
  const parts = [2, 4, 6].map((at) => Number.parseInt(digits.slice(at, at + 2), 16));
  return `rgba(${parts.join(',')},${(alpha / 255).toFixed(2)})`;
}

/**
 * Styles that aren't listed get 1px. A double line needs 3px to show two strokes and a gap.
 */
const BORDER_WIDTHS: Record<string, string> = { medium: '2px', thick: '3px', double: '3px' };

export function cssBorder(side: BorderSide | undefined): string {
  if (!side?.style) return '';
  const { style } = side;
  // Every style with "dash" in its name becomes dashed, and the ones CSS has no match for, such as
  // thin or hair, become solid.
  const line = /dash/i.test(style) ? 'dashed' : style === 'dotted' || style === 'double' ? style : 'solid';
  return `${BORDER_WIDTHS[style] ?? '1px'} ${line} ${cssColour(side.color) || '#b0b0b0'}`;
}

/**
 * A value without an entry here or in VERTICAL gives no declaration, so the browser's default
 * applies.
 */
const HORIZONTAL: Record<string, string> = {
  center: 'center',
  centerContinuous: 'center',
  distributed: 'justify',
  justify: 'justify',
  fill: 'left',
  left: 'left',
  right: 'right',
};
const VERTICAL: Record<string, string> = { top: 'top', center: 'middle', middle: 'middle', bottom: 'bottom' };

/**
 * The result isn't escaped yet: the font name stands in double quotes, so a caller has to escape
 * the whole before putting it into an attribute.
 */
export function styleDeclarations({ font, fill, border, alignment }: CellStyle = {}): string {
  const patterned = fill?.type === 'pattern' && fill.pattern && fill.pattern !== 'none';
  // The foreground colour comes first because it is the one a solid fill shows; the background
  // colour serves if the other can't be read.
  const background = patterned ? cssColour(fill.fgColor) || cssColour(fill.bgColor) : '';
  // A missing or unreadable indent becomes 0 and adds no padding; an indent of 2 gives 10 + 2 * 10
  // = 30px.
  const indent = Number(alignment?.indent) || 0;
  // Quotes, backslashes, semicolons, braces and line breaks are removed from the font name, or it
  // could end its string and add declarations of its own.
  const declarations: [property: string, value: string | false | undefined][] = [
    ['font-family', font?.name && `"${font.name.replace(/["\\\n\r;{}]/g, '')}"`],
    ['font-size', Number.isFinite(font?.size) && `${font?.size}pt`],
    ['font-weight', font?.bold && '700'],
    ['font-style', font?.italic && 'italic'],
    ['text-decoration', Boolean(font?.underline) && 'underline'],
    ['text-decoration', font?.strike && 'line-through'],
    ['color', cssColour(font?.color)],
    ['background-color', background],
    ['border-left', cssBorder(border?.left)],
    ['border-right', cssBorder(border?.right)],
    ['border-top', cssBorder(border?.top)],
    ['border-bottom', cssBorder(border?.bottom)],
    ['text-align', HORIZONTAL[alignment?.horizontal ?? '']],
    ['vertical-align', VERTICAL[alignment?.vertical ?? '']],
    ['white-space', alignment?.wrapText && 'normal'],
    ['word-break', alignment?.wrapText && 'break-word'],
    ['padding-left', indent > 0 && `${10 + indent * 10}px`],
  ];
  // Empty, false and undefined values drop out, so a cell without any style gives an empty string
  // and gets no style attribute.
  return declarations.flatMap(([property, value]) => (value ? `${property}:${value}` : [])).join(';');
}
