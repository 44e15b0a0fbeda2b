/*
 * Gathers several sheets into one record and makes a single sheet of it at the end. addBelow and
 * addBeside work out how far the new part has to move and leave the rest to `copy`, which shifts
 * cells, merges and pictures alike. Each addition starts from the size that the previous one left,
 * so the order of calls is the order of the results.
 */
import type { CellValue, SheetRecord } from '../../../contracts/sheet';
import { intersection, rangeName } from '../../../kernel/cells/addresses';
import { dataText } from '../../engine/output/dataText';
import { filledValue } from '../../grid/cells/cellText';
import type { TemplateValues } from '../../grid/cells/templates';
import { DataProxy } from '../../grid/model/DataProxy';
import { placeStyle } from '../../grid/model/styles';

/**
 * The results of one sheet as one sheet. Each keeps its looks, and has values in place of its formulas, since these would
 * mean other cells here.
 */
export class JoinedSheet {
  private readonly record: SheetRecord;

  constructor(
    name: string,
    private readonly templates: (data: DataProxy) => TemplateValues,
  ) {
    this.record = { name, styles: [], merges: [], rows: { len: 0 }, cols: { len: 0 }, waterMaskImageConfig: {} };
  }

  /** Puts the rows of a sheet below those that are there, from a row on that counts from 0. */
  addBelow(next: DataProxy, firstRow = 0): void {
    const { rows, cols } = this.record;
    // A wider sheet sets the widths of all columns, and a narrower one changes none. `len` comes
    // last because columnsOf does not give it.
    if (next.cols.len > cols.len) Object.assign(cols, columnsOf(next, 0, 0), { len: next.cols.len });
    this.copy(next, firstRow, 0, rows.len - firstRow, 0);
  }

  /** Puts the columns of a sheet beside those that are there. */
  addBeside(next: DataProxy, firstColumn = 0): void {
    const { cols } = this.record;
    // With 4 columns there and a start at 1 the offset is 3, so column 1 of the new sheet lands at
    // 4.
    const offset = cols.len - firstColumn;
    Object.assign(cols, columnsOf(next, firstColumn, offset), { len: next.cols.len + offset });
    this.copy(next, 0, firstColumn, 0, offset);
  }

  private copy(next: DataProxy, firstRow: number, firstColumn: number, down: number, right: number): void {
    const { rows, styles, merges } = this.record;
    const lastRow = next.rows.len - 1;
    for (let row = firstRow; row <= lastRow; row++) {
      const source = next.rows.get(row);
      if (!source) continue;
      // Beside other results the row is already there and keeps its height; only a new row takes
      // that of its source.
      rows[row + down] ??= { cells: {}, height: next.rows.getHeight(row), ...(source.hide && { hide: true }) };
      const target = rows[row + down]!.cells;
      for (const key in source.cells) {
        const column = Number(key);
        if (column < firstColumn) continue;
        // The formula is left behind along with its binding, and the style number too, as it
        // counts in the styles of the source.
        const { formula: _, formulaBinding: __, merge, styleRef, ...cell } = source.cells[column]!;
        const style = next.styles[styleRef ?? -1];
        target[column + right] = {
          ...cell,
          text: this.valueOf(next, row, column),
          ...(style && { styleRef: placeStyle(styles, style) }),
          ...(merge && { merge }),
        };
      }
    }
    // A start row beyond the end of the sheet copies nothing, and the maximum keeps the rows
    // already counted.
    rows.len = Math.max(rows.len, lastRow + 1 + down);
    const part = { sr: firstRow, sc: firstColumn, er: lastRow, ec: next.cols.len - 1 };
    for (const merge of next.merges.query(part)) {
      // A merge that begins before the start is cut to the part that is copied.
      const kept = intersection(merge, part);
      if (!kept) continue;
      const { sr, sc, er, ec } = kept;
      merges.push(rangeName({ sr: sr + down, sc: sc + right, er: er + down, ec: ec + right }));
    }
    for (const [place, picture] of Object.entries(next.waterMaskImageConfig)) {
      const [row = 0, column = 0] = place.split(':').map(Number);
      if (row < firstRow || column < firstColumn) continue;
      this.record.waterMaskImageConfig![`${row + down}:${column + right}`] = picture;
    }
  }

  private valueOf(data: DataProxy, row: number, column: number): CellValue {
    const cell = data.getCell(row, column)!;
    // Template values come from the source sheet, not from the joined one.
    return dataText(filledValue(data, cell, row, column, () => this.templates(data)));
  }

  create(settings: DataProxy['settings']): DataProxy {
    return new DataProxy(this.record.name, 0, settings).setData(this.record);
  }
}

/**
 * Keyed by their new places: of 3 columns from 1 on, with an offset of 2, columns 1 and 2 become 3
 * and 4.
 */
const columnsOf = ({ cols }: DataProxy, first: number, offset: number): SheetRecord['cols'] => {
  const columns = Array.from({ length: cols.len - first }, (_, place) => first + place);
  const entries = columns.map((column) => [
    column + offset,
    { width: cols.getWidth(column), ...(cols.isHide(column) && { hide: true }) },
  ]);
  return Object.fromEntries(entries);
};
