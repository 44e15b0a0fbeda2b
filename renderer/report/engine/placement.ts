import type { Rect } from '../../contracts/sheet';
import { growsDown } from './analyze/groups';
import type { RegionExpansion } from './layouts/layout';
import type { ModelRow } from './read/model';
import type { RegionPlan } from './records';

/** Where the parts of a sheet go when data have filled those around them. Columns and rows of a range are the template's. */

export interface BlockPlan extends RegionPlan {
  range: Rect;
  /** The columns that get longer with it: its own, and those of cells that grow down beside it. */
  grows: ReadonlySet<number>;
}

/** Regions that share template rows. */
export interface Block {
  sr: number;
  er: number;
  plans: BlockPlan[];
}

export interface PlacedRegion extends RegionExpansion {
  plan: BlockPlan;
  /** How far to the right of its own columns it stands. */
  shift: number;
}

export function blocksOf(plans: readonly RegionPlan[], rows: readonly ModelRow[]): Block[] {
  const blocks: Block[] = [];
  for (const plan of plans) {
    const { range } = plan;
    if (!range) continue;
    const own = Array.from({ length: range.ec - range.sc + 1 }, (_, place) => range.sc + place);
    const beside = rows
      .filter(({ index }) => index >= range.sr && index <= range.er)
      .flatMap(({ cells }) => cells.filter(growsDown).map(({ col }) => col));
    const placed = { ...plan, range, grows: new Set([...own, ...beside]) };
    const last = blocks.at(-1);
    if (last && range.sr <= last.er) {
      last.plans.push(placed);
      last.er = Math.max(last.er, range.er);
    } else blocks.push({ sr: range.sr, er: range.er, plans: [placed] });
  }
  return blocks;
}

const sharesRows = (one: Rect, other: Rect) => one.sr <= other.er && one.er >= other.sr;

function isAbove({ range, grows }: BlockPlan, { sr, sc, ec }: Rect): boolean {
  if (range.er >= sr) return false;
  for (let column = sc; column <= ec; column++) if (grows.has(column)) return true;
  return false;
}

const growthOf = ({ columns, plan: { range } }: PlacedRegion) =>
  columns ? columns.length - (range.ec - range.sc + 1) : 0;

/** How far something has moved to the right: as far as the regions left of it have grown. */
export function shiftAt(regions: readonly PlacedRegion[], place: Rect): number {
  const before = regions.filter(({ plan: { range } }) => range.ec < place.sc && sharesRows(range, place));
  return Math.max(0, ...before.map((region) => region.shift + growthOf(region)));
}

/** The first row for something that stands below regions of its block, however long these have become. */
export const rowBelow = (regions: readonly PlacedRegion[], place: Rect): number =>
  Math.max(
    0,
    ...regions
      .filter(({ plan }) => isAbove(plan, place))
      .map(({ plan, nextRow }) => nextRow + place.sr - plan.range.er - 1),
  );

/** The regions of a block, each after those that move it: left of it, or above it. */
export function inLayoutOrder(plans: readonly BlockPlan[]): BlockPlan[] {
  const moves = (one: BlockPlan, { range }: BlockPlan) =>
    (one.range.ec < range.sc && sharesRows(one.range, range)) || isAbove(one, range);
  const ordered: BlockPlan[] = [];
  const pending = [...plans];
  while (pending.length > 0) {
    const next = pending.findIndex((plan) => !pending.some((other) => moves(other, plan)));
    ordered.push(...pending.splice(Math.max(0, next), 1));
  }
  return ordered;
}

/** The template columns of a block's output, in order; empty when nothing in it has grown. */
export function columnsOf(regions: readonly PlacedRegion[]): number[] {
  const columns: number[] = [];
  let next = 0;
  for (const region of regions) {
    const { range } = region.plan;
    if (!region.columns || range.sc < next) continue;
    while (next < range.sc) columns.push(next++);
    columns.push(...region.columns);
    next = range.ec + 1;
  }
  return columns;
}
