import type { Rect } from '../../../contracts/sheet';
import { holdsRange, parseRange, rangeName } from '../../../kernel/cells/addresses';
import { MergeIntervalIndex } from '../../engine/merges/MergeIntervalIndex';

/** The merged ranges of a sheet. The anchor of each also says in its cell how far it reaches. */
export class Merges {
  private stored: readonly string[] = [];
  private read: { ranges: readonly Rect[]; index: MergeIntervalIndex } | undefined;

  /** As records write them. The list is replaced with every change, and never written to. */
  get names(): readonly string[] {
    return this.stored;
  }

  set names(names: readonly string[]) {
    this.stored = names;
    this.read = undefined;
  }

  private get known() {
    if (!this.read) {
      const ranges = this.stored.flatMap((name) => parseRange(name) ?? []);
      this.read = { ranges, index: new MergeIntervalIndex(ranges) };
    }
    return this.read;
  }

  get ranges(): readonly Rect[] {
    return this.known.ranges;
  }

  set ranges(ranges: readonly Rect[]) {
    this.names = ranges.map(rangeName);
  }

  /** The merges that share a cell with the range. */
  query(range: Rect): Rect[] {
    return [...this.known.index.query(range)];
  }

  at(ri: number, ci: number): Rect | undefined {
    return this.known.index.find(ri, ci);
  }

  /** The range, grown until no merge crosses its edge. */
  union(range: Rect): Rect {
    const grown = this.query(range).reduce(
      (all, merge) => ({
        sr: Math.min(all.sr, merge.sr),
        sc: Math.min(all.sc, merge.sc),
        er: Math.max(all.er, merge.er),
        ec: Math.max(all.ec, merge.ec),
      }),
      range,
    );
    return holdsRange(range, grown) ? range : this.union(grown);
  }

  /** Whether a merge lies partly inside and partly outside the range. */
  isCut(range: Rect): boolean {
    return this.query(range).some((merge) => !holdsRange(range, merge));
  }
}
