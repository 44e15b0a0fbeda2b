import type { CellArea, Rect } from '../../../contracts/sheet';
import type { Axis, SizedArea } from '../contracts';

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

const sizeOf = (axis: Axis, first: number, last: number) => axis.start(last + 1) - axis.start(first);

/** Where a range lies, from the first row and column on. */
export const boxOf = (rows: Axis, cols: Axis, { sr, sc, er, ec }: Rect): Box => ({
  left: cols.start(sc),
  top: rows.start(sr),
  width: sizeOf(cols, sc, ec),
  height: sizeOf(rows, sr, er),
});

export const sized = (rows: Axis, cols: Axis, area: CellArea): SizedArea => ({
  ...area,
  w: sizeOf(cols, area.sci, area.eci),
  h: sizeOf(rows, area.sri, area.eri),
});
