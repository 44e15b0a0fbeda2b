import type { CellArea } from '../../../contracts/sheet';
import { areaOf } from '../../../kernel/cells/addresses';
import type { Cols } from './Cols';
import type { Merges } from './Merges';
import type { Rows } from './Rows';

/** The selected cells, and the active one among them, from which a selection is extended. */
export class Selector {
  ri = 0;
  ci = 0;
  range: CellArea = { sri: 0, sci: 0, eri: 0, eci: 0 };
  /** Whether somebody has selected anything since the sheet was opened. */
  isChosen = false;

  constructor(private readonly sheet: { rows: Rows; cols: Cols; merges: Merges }) {}

  /** The cell that takes what is typed, with all that it is merged with, also where a selected column cuts through it. */
  get active(): CellArea {
    const { ri, ci } = this;
    const merge = this.sheet.merges.at(ri, ci);
    return merge ? areaOf(merge) : { sri: ri, sci: ci, eri: ri, eci: ci };
  }

  get size(): [rows: number, columns: number] {
    const { sri, sci, eri, eci } = this.range;
    return [eri - sri + 1, eci - sci + 1];
  }

  get multiple(): boolean {
    const [rows, columns] = this.size;
    return rows > 1 || columns > 1;
  }

  /** Selects a cell, with all that it is merged with; -1 stands for the whole column, row or sheet. */
  set(ri: number, ci: number): void {
    const { rows, cols, merges } = this.sheet;
    const merge = ri >= 0 && ci >= 0 ? merges.at(ri, ci) : undefined;
    this.range = merge
      ? areaOf(merge)
      : {
          sri: Math.max(ri, 0),
          sci: Math.max(ci, 0),
          eri: ri < 0 ? rows.len - 1 : ri,
          eci: ci < 0 ? cols.len - 1 : ci,
        };
    this.ri = this.range.sri;
    this.ci = this.range.sci;
  }

  /**
   * After cells have gone or were merged: the active cell is one that shows, and no merge is selected in part. Whole
   * columns and rows stay those that were selected, also under a title that reaches over more of them.
   */
  follow(): void {
    const { rows, cols, merges } = this.sheet;
    const row = (index: number) => Math.min(index, Math.max(rows.len - 1, 0));
    const column = (index: number) => Math.min(index, Math.max(cols.len - 1, 0));
    const { sri, sci, eri, eci } = this.range;
    const range = { sr: row(sri), sc: column(sci), er: row(eri), ec: column(eci) };
    const isWhole = (range.sr === 0 && range.er === rows.len - 1) || (range.sc === 0 && range.ec === cols.len - 1);
    const active = isWhole ? undefined : merges.at(row(this.ri), column(this.ci));
    this.range = areaOf(isWhole ? range : merges.union(range));
    this.ri = active?.sr ?? row(this.ri);
    this.ci = active?.sc ?? column(this.ci);
  }

  /** Extends the selection from the active cell to this one; -1 stands for the last row or column. */
  setEnd(ri: number, ci: number): void {
    const { rows, cols, merges } = this.sheet;
    const row = ri < 0 ? rows.len - 1 : ri;
    const column = ci < 0 ? cols.len - 1 : ci;
    this.range = areaOf(
      merges.union({
        sr: Math.min(this.ri, row),
        sc: Math.min(this.ci, column),
        er: Math.max(this.ri, row),
        ec: Math.max(this.ci, column),
      }),
    );
  }
}
