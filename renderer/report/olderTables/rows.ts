import type { CellBatch, CellStyle, Rect, RowProvider, RowRecord, Walk } from '../../contracts/sheet';

const CACHED_ROWS = 2000;
const BATCH_ROWS = 500;

/** Makes the rows of a sheet when somebody looks at them, and keeps the last ones. All have one height. */
export class TableSheetRows implements RowProvider {
  readonly #known = new Map<number, RowRecord>();

  constructor(
    readonly rowCount: number,
    readonly colCount: number,
    private readonly make: (row: number) => RowRecord,
  ) {}

  getRow(row: number): RowRecord | undefined {
    if (row < 0 || row >= this.rowCount) return undefined;
    let made = this.#known.get(row);
    if (!made) {
      made = this.make(row);
      this.#known.set(row, made);
      if (this.#known.size > CACHED_ROWS) this.#known.delete(this.#known.keys().next().value!);
    }
    return made;
  }

  getTemplateRow(row: number): number {
    return row;
  }

  *iterateRange({ sr, sc, er, ec }: Rect, { batchSize = BATCH_ROWS, signal }: Walk = {}): Iterable<CellBatch> {
    for (let first = sr; first <= er && !signal?.aborted; first += batchSize) {
      const last = Math.min(first + batchSize - 1, er);
      const cells: CellBatch['cells'] = [];
      for (let row = first; row <= last; row++) {
        for (const [column, cell] of Object.entries(this.getRow(row)?.cells ?? {})) {
          const col = Number(column);
          if (col >= sc && col <= ec) cells.push({ row, col, cell });
        }
      }
      yield { range: { sr: first, sc, er: last, ec }, cells };
    }
  }

  sumHeight(first: number, end: number, defaultHeight: number): number {
    return Math.max(0, end - first) * defaultHeight;
  }

  getRowHeight(_row: number, defaultHeight: number): number {
    return defaultHeight;
  }

  rangeReduceIf(first: number, end: number, distance: number, defaultHeight: number): [number, number, number] {
    const passed = Math.max(0, Math.floor(distance / defaultHeight));
    const count = Math.max(0, end - first);
    const top = Math.min(passed, Math.max(0, count - 1)) * defaultHeight;
    return [Math.min(end, first + Math.min(passed, count) + 1), top, defaultHeight];
  }

  eachCachedRow(visit: (row: number, record: RowRecord) => void): void {
    for (const [row, record] of this.#known) visit(row, record);
  }

  maxCell(_styles: CellStyle[]): [number, number] {
    return [this.rowCount - 1, this.colCount - 1];
  }

  fork(): RowProvider {
    return new TableSheetRows(this.rowCount, this.colCount, this.make);
  }

  destroy(): void {
    this.#known.clear();
  }
}
