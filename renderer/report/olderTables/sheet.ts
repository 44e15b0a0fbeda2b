import type { CellStyle, RowRecord, SheetCell, SheetRecord } from '../../contracts/sheet';
import { type CellLook, getBodyCellStyle, headerLook, writtenText } from '../../dashboard/table/export/looks';
import { fieldOf } from '../../dashboard/table/model/columns';
import { mergedCell } from '../../dashboard/table/model/spans';
import { cellName } from '../../kernel/cells/addresses';
import { dataText } from '../engine/output/dataText';
import type { TableLook, TableModel } from './contracts';
import { TableSheetRows } from './rows';

/** Sheets have sizes of fonts in points. */
const POINTS = 0.75;

const NONE = 'none';

function styleOf(look: CellLook, wraps = look.wraps): CellStyle {
  const side = [look.borderStyle === 'solid' ? 'thin' : look.borderStyle, look.borderColor ?? ''] as [string, string];
  const hasBorder = Boolean(look.borderColor) && look.borderStyle !== NONE;
  return {
    bgcolor: look.background,
    color: look.color,
    align: (['left', 'center', 'right'] as const).find((one) => one === look.horizontal) ?? 'left',
    valign: 'middle',
    textwrap: wraps,
    underline: look.textDecoration.includes('underline'),
    strike: look.textDecoration.includes('line-through'),
    font: {
      name: look.fontFamily,
      size: look.fontSize * POINTS,
      bold: Number(look.fontWeight) >= 600 || look.fontWeight === 'bold',
      italic: look.fontStyle === 'italic',
    },
    ...(hasBorder && { border: { top: side, right: side, bottom: side, left: side } as CellStyle['border'] }),
  };
}

/** The sheet that shows a table. Its cells come about when they are seen. */
export function toSheet(model: TableModel, look: TableLook): SheetRecord {
  const { columns, rows, headerRows, spans, frozenColumnCount } = model;
  const { tokens, widths, rowHeight, icons } = look;
  const styles: CellStyle[] = [];
  const places = new Map<string, number>();
  const styleRef = (style: CellStyle): number => {
    const key = JSON.stringify(style);
    const known = places.get(key);
    if (known !== undefined) return known;
    places.set(key, styles.length);
    return styles.push(style) - 1;
  };
  const merges: string[] = [];
  const top = headerRows.length;

  const header: RowRecord[] = headerRows.map(() => ({ cells: {} }));
  const headRef = styleRef(styleOf(headerLook(tokens)));
  const taken = new Set<string>();
  for (const [ri, cells] of headerRows.entries()) {
    let ci = 0;
    for (const { text, columnKey, rowSpan, colSpan } of cells) {
      while (taken.has(`${ri}:${ci}`)) ci++;
      const column = columns.find(({ key }) => key === columnKey);
      const merge: [number, number] | undefined = rowSpan > 1 || colSpan > 1 ? [rowSpan - 1, colSpan - 1] : undefined;
      const hasIcons = column && !column.isNumber && fieldOf(column);
      header[ri]!.cells[ci] = {
        text: dataText(text),
        styleRef: headRef,
        ...(merge && { merge }),
        ...(hasIcons && icons.length > 0 && { icon: icons.map((event) => ({ icon: event, event })) }),
        ...(hasIcons && { bindObj: { value: column.key } as SheetCell['bindObj'] }),
      };
      if (merge) merges.push(`${cellName(ri, ci)}:${cellName(ri + merge[0], ci + merge[1])}`);
      for (let row = 0; row < rowSpan; row++) {
        for (let one = 0; one < colSpan; one++) taken.add(`${ri + row}:${ci + one}`);
      }
      ci += colSpan;
    }
  }
  for (const { row, column, rowSpan, colSpan } of spans.query(
    { start: 0, end: rows.length },
    { start: 0, end: columns.length },
  )) {
    merges.push(`${cellName(top + row, column)}:${cellName(top + row + rowSpan - 1, column + colSpan - 1)}`);
  }

  const snapshot = {
    model,
    tokens,
    columnWidths: widths,
    rowHeights: rowHeight,
    headerHeight: rowHeight,
    wrapsText: false,
  };
  const bodyRow = (place: number): RowRecord => {
    const cells: RowRecord['cells'] = {};
    for (const column of columns) {
      const span = spans.get(place, column.index);
      const isAnchor = !span || (span.row === place && span.column === column.index);
      const cell = span && isAnchor ? mergedCell(rows, span) : rows[place]!.cell(column.index);
      const key = fieldOf(column)?.uuid ?? column.key;
      cells[column.index] = {
        text: look.typed?.(rows[place]!.key, column.key) ?? (isAnchor ? dataText(writtenText(cell)) : ''),
        styleRef: styleRef(styleOf(getBodyCellStyle(cell, place, snapshot), false)),
        bindObj: { value: key } as SheetCell['bindObj'],
        ...(span && isAnchor && { merge: [span.rowSpan - 1, span.colSpan - 1] as [number, number] }),
      };
    }
    return { cells };
  };
  const provider = new TableSheetRows(top + rows.length, columns.length, (row) => header[row] ?? bodyRow(row - top));
  return {
    name: 'table',
    styles,
    merges,
    rows: { len: provider.rowCount },
    cols: { len: columns.length, ...Object.fromEntries(widths.map((width, place) => [place, { width }])) },
    rowProvider: provider,
    freeze: cellName(top, frozenColumnCount),
    settings: { row: { len: provider.rowCount, height: rowHeight, minHeight: 0 } } as SheetRecord['settings'],
    ...(rows.length === 0 && { error_msg: '数据为空' }),
  };
}
