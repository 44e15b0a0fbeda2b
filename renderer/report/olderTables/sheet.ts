/*
 * Turns a table model and its look into a sheet record whose body cells are made only when a row
 * is asked for. toSheet builds the header rows and lists all merges at once, then hands a
 * TableSheetRows a function that makes a body row on demand through bodyRow, bodyCell and refOf.
 * These closures share the styles array that the returned record also holds, so making a row later
 * can still place a style in it. The small helpers before toSheet translate borders, fonts, bars,
 * texts and numbers into the terms of sheets.
 */
import { withAlpha } from '../../charts/core/theme/withAlpha';
import { warnPicture } from '../../charts/types/shared/warnText';
import type { BindObj, BorderSide, CellStyle, RowRecord, SheetCell, SheetRecord } from '../../contracts/sheet';
import { FieldType } from '../../contracts/widget';
import { placeHeader } from '../../dashboard/table/draw/plan';
import { type CellLook, getBodyCellStyle, headerLook, writtenText } from '../../dashboard/table/export/looks';
import { fieldOf, typeOf } from '../../dashboard/table/model/columns';
import type { CellProgress, TableCell, TableColumn, TableRow } from '../../dashboard/table/model/contracts';
import { mergedCell } from '../../dashboard/table/model/spans';
import { cellName } from '../../kernel/cells/addresses';
import { isGiven, recordOf } from '../../kernel/records';
import { placeStyle } from '../grid/model/styles';
import type { TableField, TableLook, TableModel } from './contracts';
import { isTotal } from './filledTotals';
import { cellFormat, warnedFormat } from './formats';
import { TableSheetRows } from './rows';

/** Sheets have sizes of fonts in points. */
const POINTS = 0.75;
/** Pixels for each step by which a sheet indents. */
const INDENT = 7;

const LINES = { solid: 'thin', dashed: 'dashed', dotted: 'dotted', double: 'double' } as const;

/**
 * Width counts for solid lines alone: 1 stays thin, 2 becomes medium, 3 or more thick. Dashed,
 * dotted and double keep their names at any width. A style missing from LINES, or no colour, means
 * no border.
 */
function borderOf({ borderStyle, borderColor, borderWidth }: CellLook): CellStyle['border'] {
  const line = LINES[borderStyle as keyof typeof LINES];
  if (!line || !borderColor) return undefined;
  const width = borderWidth >= 3 ? 'thick' : borderWidth >= 2 ? 'medium' : 'thin';
  const side: BorderSide = [line === 'thin' ? width : line, borderColor];
  return { top: side, right: side, bottom: side, left: side };
}

/**
 * An alignment other than left, center or right falls back to left. A font of 16 pixels becomes 12
 * points. The weight is tested twice because Number('bold') is NaN and would fail the comparison
 * with 600.
 */
function styleOf(look: CellLook): CellStyle {
  return {
    bgcolor: look.background,
    color: look.color,
    align: (['left', 'center', 'right'] as const).find((one) => one === look.horizontal) ?? 'left',
    valign: 'middle',
    textwrap: look.wraps,
    underline: look.textDecoration.includes('underline'),
    strike: look.textDecoration.includes('line-through'),
    font: {
      name: String(look.fontFamily),
      size: look.fontSize * POINTS,
      bold: Number(look.fontWeight) >= 600 || look.fontWeight === 'bold',
      italic: look.fontStyle === 'italic',
    },
    border: borderOf(look),
  };
}

/** The bar of a cell in the colour that its author chose. */
function barOf(
  { startPercent, percent, basePercent, color, onlyBar }: CellProgress,
  settings: unknown,
): SheetCell['bar'] {
  const { isGradient, opacity } = recordOf(settings);
  // A bar that starts before its base runs to the left. With startPercent 20, percent 30 and
  // basePercent 50 it gets start 0.2, length 0.3 and zero 0.5, and a gradient fades left. A base
  // at 0 or 100 lies on the edge and gives no zero.
  const isBelow = startPercent < basePercent;
  return {
    start: startPercent / 100,
    length: percent / 100,
    color: isGiven(opacity) ? String(withAlpha(color, Number(opacity))) : color,
    onlyBar,
    ...(basePercent > 0 && basePercent < 100 && { zero: basePercent / 100 }),
    ...(Boolean(isGradient) && { fades: isBelow ? ('left' as const) : ('right' as const) }),
  };
}

/** A text of the data is never computed: one that begins like a formula becomes the formula of a text. */
export const ownText = (text: string) =>
  text.trimStart().startsWith('=') ? `="${text.replaceAll(/["\\]/g, '\\$&')}"` : text;

/**
 * Blank strings stay strings here and end as undefined, since Number('') would make them 0. '12'
 * gives 12; NaN and infinite values give undefined, so that the caller falls back to the text.
 */
const numberIn = (value: unknown): number | undefined => {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : undefined;
};

/** The sheet that shows a table. Its cells come about when they are seen. */
export function toSheet(model: TableModel, look: TableLook): SheetRecord {
  const { columns, rows, headerRows, spans } = model;
  const { tokens, widths, heights, headerHeight, isForm } = look;
  const styles: CellStyle[] = [];
  const merges: string[] = [];
  const top = headerRows.length;
  // Does two things: notes the range in merges and returns the property for the cell at its start,
  // which counts the additional rows and columns. A span of 2 rows and 3 columns gives [1, 2]; a
  // single cell notes nothing and returns an empty object to spread.
  const merge = (row: number, column: number, rowSpan: number, colSpan: number) => {
    if (rowSpan > 1 || colSpan > 1)
      merges.push(`${cellName(row, column)}:${cellName(row + rowSpan - 1, column + colSpan - 1)}`);
    return rowSpan > 1 || colSpan > 1 ? { merge: [rowSpan - 1, colSpan - 1] as [number, number] } : {};
  };
  const locked = isForm ? { editable: false } : {};

  // ---- header

  const header: RowRecord[] = headerRows.map(() => ({ cells: {}, height: headerHeight }));
  const byKey = new Map(columns.map((column) => [column.key, column]));
  const headRef = placeStyle(styles, styleOf({ ...headerLook(tokens), wraps: headerHeight === undefined }));
  for (const { text, columnKey, rowIndex, columnIndex, rowSpan, colSpan } of placeHeader(headerRows, columns.length)) {
    const column = byKey.get(columnKey ?? '');
    // Headings that match no column, and that of row numbers, have no field and so get neither
    // columnID nor icons.
    const field = column && !column.isNumber ? fieldOf(column) : undefined;
    header[rowIndex]!.cells[columnIndex] = {
      text: ownText(text ?? ''),
      styleRef: headRef,
      ...merge(rowIndex, columnIndex, rowSpan, colSpan),
      ...(field && { columnID: field.uuid }),
      ...(field && look.icons.length > 0 && { icon: look.icons.map((event) => ({ icon: event, event })) }),
      ...locked,
    };
  }

  // ---- body

  const all = [
    { start: 0, end: rows.length },
    { start: 0, end: columns.length },
  ] as const;
  // Body merges must be listed now, as rows made later add none. The returned property is dropped
  // here because bodyCell writes its own.
  for (const { row, column, rowSpan, colSpan } of spans.query(...all)) merge(top + row, column, rowSpan, colSpan);
  const fields = columns.map((column) => fieldOf(column) as TableField | undefined);
  /** Readers go on with the numbers of a form, and only cells know a format with parentheses. */
  const holdsNumbers = columns.map(
    (column, place) => typeOf(column) === FieldType.number && (isForm || Number(fields[place]?.format?.minus) === 1),
  );
  const formats = holdsNumbers.map((isHeld, place) => (isHeld ? cellFormat(fields[place]?.format) : undefined));
  const bindings = columns.map(
    (column, place): BindObj => ({
      value: fields[place]?.uuid ?? column.key,
      data_type: String(typeOf(column)) as BindObj['data_type'],
    }),
  );
  const snapshot = {
    model,
    tokens,
    columnWidths: widths,
    rowHeights: heights,
    headerHeight: headerHeight ?? 0,
    wrapsText: typeof heights !== 'number',
  };

  /** Most cells share a record of their look. */
  const known = new WeakMap<TableCell['style'], Map<string, number>>();
  // Looks are cached by the identity of the style object, then by a key of whatever else changes
  // the result. Anything new that affects the look has to enter the key too, or cells would share
  // a wrong style.
  const refOf = ({ style, text, writing }: TableCell, place: number, column: number, isMerged: boolean): number => {
    const own = known.get(style) ?? new Map<string, number>();
    known.set(style, own);
    // Of several lines in a row that has no room for them the first one shows whole.
    const isLong = !isMerged && !snapshot.wrapsText && text.includes('\n');
    // 20 pixels give 3 steps; 3 pixels round to 0 and leave the indent out.
    const indent = Math.round((Number(writing?.indent) || 0) / INDENT);
    const warned = holdsNumbers[column] && writing ? warnedFormat(fields[column]?.format, writing) : undefined;
    // Only the parity of the row counts. The column enters just where it has a format, so that
    // columns without one can share a style.
    const key = `${place % 2}${isLong}${indent}${formats[column] ? `:${column}` : ''}${warned ? JSON.stringify(warned) : ''}`;
    let ref = own.get(key);
    // Compared with undefined so that a ref of 0 counts as known.
    if (ref === undefined) {
      const format = warned ?? formats[column];
      const look = styleOf(getBodyCellStyle({ style }, place, snapshot));
      ref = placeStyle(styles, {
        ...look,
        ...(isLong && { valign: 'top' }),
        ...(indent > 0 && { indent }),
        ...(format && { format }),
      });
      own.set(key, ref);
    }
    return ref;
  };

  // A field that says nothing about editing is open. Outside forms this has no effect, as locked
  // is empty there.
  const isOpenFor = (row: TableRow, column: TableColumn) =>
    !isTotal(row, column) && !column.isNumber && fields[column.index]?.editable !== false;
  const bodyCell = (row: TableRow, place: number, column: TableColumn): SheetCell => {
    const { index } = column;
    const span = spans.get(place, index);
    // Only the first cell of a span carries text and merge; the covered ones stay in the row with
    // their own style and an empty text.
    const isAnchor = !span || (span.row === place && span.column === index);
    const cell = span && isAnchor ? mergedCell(rows, span) : row.cell(index);
    const typed = look.typed?.(row, column);
    const number = holdsNumbers[index] ? numberIn(cell.value) : undefined;
    const { progress, writing } = cell;
    const badge = isAnchor && warnPicture(writing?.image);
    // What was typed comes first and skips ownText, then a held number, then the written text. The
    // ?? keeps a 0 that || would lose.
    return {
      text: isAnchor ? (typed ?? number ?? ownText(writtenText(cell))) : '',
      styleRef: refOf(cell, place, index, Boolean(span)),
      ...(row.type !== 'total' && { bindObj: bindings[index] }),
      ...(span && isAnchor && { merge: [span.rowSpan - 1, span.colSpan - 1] as [number, number] }),
      ...(progress && typed === undefined && { bar: barOf(progress, fields[index]?.processbar) }),
      ...(badge && { badge }),
      ...(!isOpenFor(row, column) && locked),
    };
  };
  const bodyRow = (place: number): RowRecord => ({
    cells: Object.fromEntries(columns.map((column) => [column.index, bodyCell(rows[place]!, place, column)])),
    height: heightOf(place),
  });

  // Reads usual, declared below it, which works because rows are made only after both are set.
  const heightOf = (place: number) => (typeof heights === 'number' ? heights : (heights[place] ?? usual));
  const usual = typeof heights === 'number' ? heights : LEAST_HEIGHT;
  // Without heightOf the provider places rows by one height, so the header must have it as well.
  // Rows of 30 under a header of 40 are asked one by one.
  const isEven = typeof heights === 'number' && (headerHeight ?? usual) === usual;
  const provider = new TableSheetRows({
    rowCount: top + rows.length,
    colCount: columns.length,
    top,
    heightOf: isEven ? undefined : (row) => (row < top ? (headerHeight ?? usual) : heightOf(row - top)),
    // Sheet rows count the header, places do not: below 2 header rows, row 5 is place 3.
    make: (row) => header[row] ?? bodyRow(row - top),
  });
  return {
    name: 'table',
    styles,
    merges,
    rows: { len: provider.rowCount },
    cols: { len: columns.length, ...Object.fromEntries(widths.map((width, place) => [place, { width }])) },
    rowProvider: provider,
    freeze: cellName(top, look.frozenColumns),
    validations: columns.flatMap(({ index }) => {
      const { type, values } = recordOf(fields[index]?.validator);
      // Naming the first body cell is enough, since getTemplateRow maps the rows below to that
      // one.
      const first = cellName(top, index);
      return isForm && type === 'list' && Array.isArray(values) ? [{ range: `${first}:${first}`, type, values }] : [];
    }),
    settings: { row: { len: provider.rowCount, height: usual, minHeight: 0 } } as SheetRecord['settings'],
    ...(rows.length === 0 && { error_msg: '数据为空' }),
  };
}

/**
 * May stand below toSheet because it is read only when that is called, after the module has
 * loaded.
 */
const LEAST_HEIGHT = 25;
