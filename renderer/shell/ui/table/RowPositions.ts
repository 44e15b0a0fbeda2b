import type { Key } from 'react';

/** Where the rows of a long list stand. Each is as high as the others, unless it was drawn and measured. */
export class RowPositions {
  /** The upper edges, when not all rows are equally high. */
  private readonly tops: Float64Array | undefined;

  constructor(
    private readonly keys: readonly Key[],
    private readonly rowHeight: number,
    measured: ReadonlyMap<Key, number>,
  ) {
    if (!measured.size) return;
    const tops = new Float64Array(keys.length + 1);
    for (const [index, key] of keys.entries()) {
      tops[index + 1] = (tops[index] ?? 0) + (measured.get(key) ?? rowHeight);
    }
    this.tops = tops;
  }

  /** The upper edge of a row; that of the row after the last is the height of all. */
  top(index: number): number {
    return this.tops ? (this.tops[index] ?? 0) : index * this.rowHeight;
  }

  /** The row at this height, or the one nearest to it. */
  at(height: number): number {
    let low = 0;
    let high = Math.max(0, this.keys.length - 1);
    while (low < high) {
      const middle = Math.ceil((low + high) / 2);
      if (this.top(middle) <= height) low = middle;
      else high = middle - 1;
    }
    return low;
  }
}
