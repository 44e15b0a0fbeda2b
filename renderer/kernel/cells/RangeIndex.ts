import type { Rect } from '../../contracts/sheet';

/** Finds among very many ranges those that meet an area, as quickly for one row as for a screen full. */
export class RangeIndex {
  private readonly sorted: readonly Rect[];
  /** Of the ranges between two positions, the last row of all is kept at their middle one. */
  private readonly reach: Float64Array;

  constructor(ranges: readonly Rect[]) {
    this.sorted = [...ranges].sort((one, other) => one.sr - other.sr || one.sc - other.sc);
    this.reach = new Float64Array(ranges.length);
    this.measure(0, ranges.length);
  }

  private measure(from: number, to: number): number {
    if (from >= to) return -1;
    const middle = (from + to) >> 1;
    const reach = Math.max(this.sorted[middle]!.er, this.measure(from, middle), this.measure(middle + 1, to));
    this.reach[middle] = reach;
    return reach;
  }

  /** The ranges that share a cell with the area, from top to bottom. */
  query(area: Rect): Rect[] {
    const found: Rect[] = [];
    const search = (from: number, to: number) => {
      const middle = (from + to) >> 1;
      if (from >= to || this.reach[middle]! < area.sr) return;
      search(from, middle);
      const range = this.sorted[middle]!;
      if (range.sr > area.er) return;
      if (range.er >= area.sr && range.sc <= area.ec && range.ec >= area.sc) found.push(range);
      search(middle + 1, to);
    };
    search(0, this.sorted.length);
    return found;
  }
}
