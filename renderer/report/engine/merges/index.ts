import type { Rect } from '../../../contracts/sheet';
import { holdsRange } from '../../../kernel/cells/addresses';
import { rangeToRect } from '../read/validate';
import type { CoordinateMap } from './CoordinateMap';
import { MergeIntervalIndex } from './MergeIntervalIndex';

/** The first merges, and of the others those that meet none of them: two merges never share a cell. */
export function joinMerges(first: readonly Rect[], others: Iterable<Rect>): Rect[] {
  if (first.length === 0) return [...others];
  const taken = new MergeIntervalIndex(first);
  return [...first, ...[...others].filter((merge) => [...taken.query(merge)].length === 0)];
}

/** Of merges from top to bottom those that meet none above them. */
export function withoutOverlaps(merges: readonly Rect[]): Rect[] {
  /** The last row that is taken in each column. */
  const taken: number[] = [];
  return merges.filter(({ sr, sc, er, ec }) => {
    for (let col = sc; col <= ec; col++) if ((taken[col] ?? -1) >= sr) return false;
    for (let col = sc; col <= ec; col++) taken[col] = er;
    return true;
  });
}

/**
 * A template's merge in the output: it is repeated wherever its rows stand together. Where only some of them repeat, it
 * reaches from the first row of its beginning to the last of its end. A merge whose rows are gone is gone.
 */
export function* expandMergeRange({ sr, sc, er, ec }: Rect, coordinates: CoordinateMap): Iterable<Rect> {
  const isCell = sr === er && ec === sc;
  if (!isCell && coordinates.standTogether(sr, er)) {
    for (const row of coordinates.getExpandedRows(sr)) yield { sr: row, sc, er: row + er - sr, ec };
    return;
  }
  const [first, last] = [coordinates.span(sr), coordinates.span(er)];
  if (first && last) yield { sr: first[0], sc, er: last[1], ec };
}

/** The merges of a region: those that its layout has made, and those of the template that it left as they were. */
export function mergesOfRegion(
  {
    merges,
    consumedMerges,
    coordinates,
  }: { merges: Rect[]; consumedMerges?: ReadonlySet<string>; coordinates: CoordinateMap },
  { modelMerges, range, shift }: { modelMerges: readonly string[]; range: Rect; shift: number },
): Rect[] {
  const carried = modelMerges
    .filter((name) => !consumedMerges?.has(name))
    .map(rangeToRect)
    .filter((merge) => holdsRange(range, merge))
    .flatMap((merge) => [...expandMergeRange(merge, coordinates)])
    .map(({ sr, sc, er, ec }) => ({ sr, sc: sc + shift, er, ec: ec + shift }));
  return joinMerges(merges, carried);
}
