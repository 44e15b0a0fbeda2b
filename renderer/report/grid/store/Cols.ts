/*
 * Supplies column widths to the layout in `Lines`: one run of the default width, overlaid by what
 * single columns store, and read back through the axis.
 */
import type { ColumnRecord } from '../../../contracts/sheet';
import type { Draft } from './Draft';
import { Lines } from './Lines';

export interface ColumnDefaults {
  len: number;
  width: number;
  /** Of the column with the row numbers. */
  indexWidth: number;
  minWidth: number;
}

export class Cols extends Lines<ColumnRecord> {
  width: number;
  indexWidth: number;
  minWidth: number;

  constructor({ len, width, indexWidth, minWidth }: ColumnDefaults, draft?: Draft) {
    super(len, draft);
    this.width = width;
    this.indexWidth = indexWidth;
    this.minWidth = minWidth;
  }

  /** The sizes of columns that have none of their own. */
  use({ width, indexWidth, minWidth }: Omit<ColumnDefaults, 'len'>): void {
    // Only `width` enters the runs; a new `minWidth` leaves stored widths as they are.
    if (this.width !== width) this.resized();
    Object.assign(this, { width, indexWidth, minWidth });
  }

  protected copyOf(column?: ColumnRecord): ColumnRecord {
    return { ...column };
  }

  protected ownSize({ hide, width }: ColumnRecord): number | undefined {
    // Hiding wins but keeps the stored width: 120 counts as 0 until shown again. A width of 0
    // falls back to the default.
    return hide ? 0 : width || undefined;
  }

  protected baseRuns() {
    return [{ first: 0, end: this.len, size: this.width }];
  }

  getWidth(ci: number): number {
    return this.axis.size(ci);
  }

  setWidth(ci: number, width: number): void {
    // With a `minWidth` of 60, 20 is stored as 60.
    this.getOrNew(ci).width = Math.max(width, this.minWidth);
    this.resized();
  }
}
