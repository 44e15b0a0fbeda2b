import type { CellBatch, CellStyle, Rect, RowProvider, RowRecord, Walk } from '../../contracts/sheet';

import { placeInEvenRows } from '../engine/provider/evenRows';

const CACHED_ROWS = 2000;
const BATCH_ROWS = 500;

interface RowSource {
  rowCount: number;
  colCount: number;
  /** Rows of the header; all others are alike. */
  top: number;
  /** Nothing where all rows have the height of the sheet. */
  heightOf?(row: number): number;
  make(row: number): RowRecord;
}

/** Makes the rows of a sheet when somebody looks at them, and keeps the last ones. */
export class TableSheetRows implements RowProvider {
  readonly rowCount: number;
  readonly colCount: number;
  readonly #known = new Map<number, RowRecord>();

  constructor(private readonly source: RowSource) {
    this.rowCount = source.rowCount;
    this.colCount = source.colCount;
  }

  getRow(row: number): RowRecord | undefined {
    if (row < 0 || row >= this.rowCount) return undefined;
    let made = this.#known.get(row);
    if (!made) {
      made = this.source.make(row);
      this.#known.set(row, made);
      if (this.#known.size > CACHED_ROWS) this.#known.delete(this.#known.keys().next().value!);
    }
    return made;
  }

  /** What is said of the first row below the header holds for all of them. */
  getTemplateRow(row: number): number {
    return Math.min(row, this.source.top);
  }

  *iterateRange({ sr, sc, er, ec }: Rect, { batchSize = BATCH_ROWS, signal }: Walk = {}): Iterable<CellBatch> {
    for (let first = sr; first <= er && !signal?.aborted; first += batchSize) {
      const last = Math.min(first + batchSize - 1, er);
      const cells: CellBatch['cells'] = [];
      for (let row = first; row <= last; row++) {
        const { cells: own = {} } = this.getRow(row) ?? {};
        for (let col = sc; col <= ec; col++) {
          const cell = own[col];
          if (cell) cells.push({ row, col, cell });
        }
      }
      yield { range: { sr: first, sc, er: last, ec }, cells };
    }
  }

  getRowHeight(row: number, defaultHeight: number): number {
    return this.source.heightOf?.(row) ?? defaultHeight;
  }

  /** Rows of several heights are asked one by one. */
  rangeReduceIf(
    first: number,
    end: number,
    distance: number,
    defaultHeight: number,
  ): [next: number, top: number, height: number] | undefined {
    if (this.source.heightOf) return undefined;
    return placeInEvenRows(first, end, distance, defaultHeight);
  }

  eachCachedRow(visit: (row: number, record: RowRecord) => void): void {
    for (const [row, record] of this.#known) visit(row, record);
  }

  maxCell(_styles: CellStyle[]): [number, number] {
    return [this.rowCount - 1, this.colCount - 1];
  }

  fork(): RowProvider {
    return new TableSheetRows(this.source);
  }

  /** Makes all rows anew when they are looked at again. */
  forget(): void {
    this.#known.clear();
  }

  destroy(): void {
    this.forget();
  }
}
