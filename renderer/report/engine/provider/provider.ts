import type { CellBatch, CellStyle, Rect, RowProvider, RowRecord, SheetCell, Walk } from '../../../contracts/sheet';
import type { SheetRows } from '../output/rows';

const CACHED_ROWS = 2000;
const BATCH_ROWS = 200;

/** Hands the rows of a large sheet out one by one, and keeps those that were asked for last. */
export class LargeRowProvider implements RowProvider {
  readonly #cache = new Map<number, RowRecord>();
  #rows: SheetRows | undefined;

  constructor(
    rows: SheetRows,
    readonly rowCount: number,
    readonly colCount: number,
  ) {
    this.#rows = rows;
  }

  getRow(row: number): RowRecord | undefined {
    if (!this.#rows || row < 0 || row >= this.rowCount) return undefined;
    const known = this.#cache.get(row);
    if (known) return known;
    const made = this.#rows.row(row);
    if (Object.keys(made.cells).length === 0 && made.height === undefined && !made.hide) return undefined;
    this.#cache.set(row, made);
    // A map keeps its entries in the order in which they came.
    if (this.#cache.size > CACHED_ROWS) this.#cache.delete(this.#cache.keys().next().value!);
    return made;
  }

  getCell(row: number, column: number): SheetCell | undefined {
    return this.getRow(row)?.cells[column];
  }

  getTemplateRow(row: number): number {
    return this.#rows?.templateRow(row) ?? row;
  }

  *iterateRange({ sr, sc, er, ec }: Rect, { batchSize = BATCH_ROWS, signal }: Walk = {}): Iterable<CellBatch> {
    let first = sr;
    let cells: CellBatch['cells'] = [];
    for (let row = sr; row <= er && this.#rows; row++) {
      if (signal?.aborted) return;
      // A total over one column needs no other cells.
      const found = this.#cache.get(row)?.cells ?? this.#rows.cells(row, sc, ec);
      for (const [column, cell] of Object.entries(found)) {
        const col = Number(column);
        if (col >= sc && col <= ec) cells.push({ row, col, cell });
      }
      if (row < er && row - first + 1 < Math.max(1, batchSize)) continue;
      yield { range: { sr: first, sc, er: row, ec }, cells };
      first = row + 1;
      cells = [];
    }
  }

  isRowHidden(row: number): boolean {
    return this.#rows?.isHidden(row) ?? false;
  }

  getRowHeight(row: number, defaultHeight: number): number | undefined {
    return this.isRowHidden(row) ? 0 : (this.#rows?.height(row) ?? defaultHeight);
  }

  sumHeight(first: number, end: number, defaultHeight: number): number | undefined {
    if (!this.#rows) return undefined;
    if (this.#rows.areEven) return Math.max(0, end - first) * defaultHeight;
    let sum = 0;
    for (let row = first; row < end; row++) sum += this.getRowHeight(row, defaultHeight)!;
    return sum;
  }

  /** Rows of one height need no search: the answer is the row after the one that the distance falls in, its top and height. */
  rangeReduceIf(
    first: number,
    end: number,
    distance: number,
    defaultHeight: number,
  ): [next: number, top: number, height: number] | undefined {
    if (!this.#rows?.areEven) return undefined;
    const passed = Math.max(0, Math.floor(distance / defaultHeight));
    const count = Math.max(0, end - first);
    const top = Math.min(passed, Math.max(0, count - 1)) * defaultHeight;
    return [Math.min(end, first + Math.min(passed, count) + 1), top, defaultHeight];
  }

  eachCachedRow(visit: (row: number, record: RowRecord) => void): void {
    for (const [row, record] of this.#cache) visit(row, record);
  }

  maxCell(_styles: CellStyle[]): [row: number, column: number] {
    return [this.rowCount - 1, this.colCount - 1];
  }

  /** Another provider over the same rows: the sheet that copies this one may outlive it. */
  fork(): RowProvider {
    if (!this.#rows) throw new Error('The rows of this sheet have been released.');
    return new LargeRowProvider(this.#rows, this.rowCount, this.colCount);
  }

  getCacheStats(): Record<string, number> {
    return { rowCacheSize: this.#cache.size, sourceRowCount: this.#rows ? this.rowCount : 0 };
  }

  destroy(): void {
    this.#rows = undefined;
    this.#cache.clear();
  }
}
