/*
 * Serves the rows of a sheet one at a time: getRow makes a row when it is asked for and keeps it
 * in a bounded cache. Ranges, references and totals go to an operator, which uses cached cells
 * where it finds them and makes the others without caching them. Rows and operator both hang on
 * one field that destroy clears; from then on lookups find nothing, walks are empty and fork
 * throws.
 */
import type {
  CellBatch,
  CellStyle,
  CellValue,
  FormulaReference,
  Rect,
  RowProvider,
  RowRecord,
  SheetCell,
  ValueHandle,
  Walk,
} from '../../../contracts/sheet';
import type { SheetRows } from '../output/rows';
import { placeInEvenRows } from './evenRows';
import { MaterializedOverlayOperator, type ProvidedSheet } from './operator';

const CACHED_ROWS = 2000;

/** Hands the rows of a large sheet out one by one, and keeps those that were asked for last. */
export class LargeRowProvider implements RowProvider {
  readonly #cache = new Map<number, RowRecord>();
  #operator: MaterializedOverlayOperator | undefined;

  constructor(
    sheet: ProvidedSheet,
    readonly rowCount: number,
    readonly colCount: number,
  ) {
    // The operator gets a function instead of a copy, so it also sees rows that are cached later.
    this.#operator = new MaterializedOverlayOperator(sheet, (row) => this.#cache.get(row)?.cells);
  }

  /** What its rows are made of; nothing once it has ended. */
  get sheet(): ProvidedSheet | undefined {
    return this.#operator?.sheet;
  }

  get #rows(): SheetRows | undefined {
    return this.sheet?.rows;
  }

  getRow(row: number): RowRecord | undefined {
    if (!this.#rows || row < 0 || row >= this.rowCount) return undefined;
    const known = this.#cache.get(row);
    if (known) return known;
    const made = this.#rows.row(row);
    // A row without cells is still a record if it has a height or is hidden. Otherwise it is not
    // cached and is made anew at the next call.
    if (Object.keys(made.cells).length === 0 && made.height === undefined && !made.hide) return undefined;
    // Record 2,001 pushes out the one that was added first, so no more than 2,000 remain after a
    // call.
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

  iterateRange(range: Rect, options?: Walk): Iterable<CellBatch> {
    return this.#operator?.iterateRange(range, options) ?? [];
  }

  resolveReference(reference: FormulaReference, scope?: unknown): ValueHandle {
    return this.#operator?.resolveReference(reference, scope) ?? { kind: 'invalid', error: 'The sheet is closed.' };
  }

  iterateValues(handle: ValueHandle, options?: Walk): Iterable<CellValue> {
    return this.#operator?.iterateValues(handle, options) ?? [];
  }

  reduce(handle: ValueHandle, reducer: string): number {
    return this.#operator?.reduce(handle, reducer) ?? 0;
  }

  isRowHidden(row: number): boolean {
    return this.#rows?.isHidden(row) ?? false;
  }

  getRowHeight(row: number, defaultHeight: number): number | undefined {
    // Hiding is asked first, so a hidden row measures 0 even if it has a height of its own.
    return this.isRowHidden(row) ? 0 : (this.#rows?.height(row) ?? defaultHeight);
  }

  sumHeight(first: number, end: number, defaultHeight: number): number | undefined {
    if (!this.#rows) return undefined;
    // The end is not included: rows 10 to 15 at a height of 20 give 5 * 20 = 100.
    if (this.#rows.areEven) return Math.max(0, end - first) * defaultHeight;
    let sum = 0;
    for (let row = first; row < end; row++) sum += this.getRowHeight(row, defaultHeight)!;
    return sum;
  }

  /** Rows of several heights are asked one by one. */
  rangeReduceIf(
    first: number,
    end: number,
    distance: number,
    defaultHeight: number,
  ): [next: number, top: number, height: number] | undefined {
    if (!this.#rows?.areEven) return undefined;
    // With rows 10 to 20, a distance of 45 and a height of 20, two rows are passed; the result is
    // next 13, top 40, height 20.
    return placeInEvenRows(first, end, distance, defaultHeight);
  }

  eachCachedRow(visit: (row: number, record: RowRecord) => void): void {
    // Visits only what is cached and makes no row.
    for (const [row, record] of this.#cache) visit(row, record);
  }

  maxCell(_styles: CellStyle[]): [row: number, column: number] {
    // Counts from zero and goes by the size of the sheet, whether or not that last cell holds
    // anything.
    return [this.rowCount - 1, this.colCount - 1];
  }

  /** Another provider over the same rows: the sheet that copies this one may outlive it. */
  fork(): RowProvider {
    if (!this.#operator) throw new Error('The rows of this sheet have been released.');
    // The fork shares the sheet but has its own cache and operator, so destroying one leaves the
    // other working.
    return new LargeRowProvider(this.#operator.sheet, this.rowCount, this.colCount);
  }

  getCacheStats(): Record<string, number> {
    const segments = this.#operator?.sheet.segments.segments ?? [];
    const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0);
    const virtualRowCount = sum(segments.map(({ rowCount }) => rowCount));
    // Rows outside the segments: of 1,000 rows with segments of 600 and 300, 100 remain.
    const sourceRowCount = this.#operator ? this.rowCount - virtualRowCount : 0;
    return {
      rowCacheSize: this.#cache.size,
      sourceRowCount,
      materializedSourceRowCount: sourceRowCount,
      virtualRowCount,
      virtualSegmentCount: segments.length,
      compactGroupCount: sum(segments.map(({ groupRows }) => (groupRows ? groupRows.length - 1 : 0))),
      compactIndexBytes: sum(segments.map(({ compactIndexBytes }) => compactIndexBytes)),
    };
  }

  destroy(): void {
    this.#operator = undefined;
    this.#cache.clear();
  }
}
