import type {
  CellBatch,
  CellValue,
  FormulaReference,
  Rect,
  SheetCell,
  ValueHandle,
  Walk,
} from '../../../contracts/sheet';
import { reduceValues } from '../../../kernel/cells/reduceValues';
import type { SheetRows } from '../output/rows';
import type { SegmentReader } from '../segments/VirtualSegment';

const BATCH_ROWS = 200;

/** What a provider makes its rows of. Its forks share it. */
export interface ProvidedSheet {
  rows: SheetRows;
  segments: SegmentReader;
}

/** Reads values of a large sheet for formulas, without a thought for heights and pages. */
export class MaterializedOverlayOperator {
  constructor(
    readonly sheet: ProvidedSheet,
    readonly known: (row: number) => Record<number, SheetCell> | undefined,
  ) {}

  *iterateRange({ sr, sc, er, ec }: Rect, { batchSize = BATCH_ROWS, signal }: Walk = {}): Iterable<CellBatch> {
    let first = sr;
    let cells: CellBatch['cells'] = [];
    for (let row = sr; row <= er; row++) {
      if (signal?.aborted) return;
      // A total over one column needs no other cells.
      const found = this.known(row) ?? this.sheet.rows.cells(row, sc, ec);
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

  *iterateValues(handle: ValueHandle, options?: Walk): Iterable<CellValue> {
    if (handle.kind === 'instanceSet') yield* this.sheet.segments.iterateValues(handle, options);
    else if (handle.kind === 'range') {
      for (const { cells } of this.iterateRange(handle.range, options)) for (const { cell } of cells) yield cell.text;
    } else if (handle.kind === 'scalar') {
      const { row, col } = handle.address;
      const cell = this.sheet.rows.cells(row, col, col)[col];
      if (cell) yield cell.text;
    }
  }

  reduce(handle: ValueHandle, reducer: string): number {
    return reduceValues(this.iterateValues(handle), reducer);
  }

  /** The cells of a segment that a template cell has become; elsewhere the cells that the formula already knows. */
  resolveReference(reference: FormulaReference, scope?: unknown): ValueHandle {
    const handle = this.sheet.segments.resolveReference(reference, scope);
    if (handle) return handle;
    const { templateRow: row, templateCol: col, endTemplateRow, endTemplateCol, token } = reference;
    if (row === undefined || col === undefined) return { kind: 'invalid', error: `Cannot resolve ${token}` };
    if (endTemplateRow === undefined || endTemplateCol === undefined) return { kind: 'scalar', address: { row, col } };
    return { kind: 'range', range: { sr: row, sc: col, er: endTemplateRow, ec: endTemplateCol } };
  }
}
