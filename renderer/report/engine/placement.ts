import type { GroupPagingRange, Rect } from '../../contracts/sheet';
import { type CellPosition, holdsCell, holdsRange, rangeName } from '../../kernel/cells/addresses';
import { growsDown } from './analyze/groups';
import type { RegionExpansion } from './layouts/layout';
import type { CoordinateMap } from './merges/CoordinateMap';
import { expandMergeRange } from './merges/index';
import type { ModelRow, SheetModel } from './read/model';
import { rangeToRect } from './read/validate';
import type { RegionPlan } from './records';

/** Where the parts of a sheet go when data have filled those around them. Columns and rows of a range are the template's. */

export interface BlockPlan extends RegionPlan {
  range: Rect;
  /** Its place among the regions of the sheet. */
  index: number;
  /** The cells that grow down beside it. */
  beside: readonly CellPosition[];
}

/** Regions that share template rows. */
export interface Block {
  sr: number;
  er: number;
  plans: BlockPlan[];
}

export interface PlacedRegion extends RegionExpansion {
  plan: BlockPlan;
  startRow: number;
  /** How many cells it has. */
  size: number;
  /** How far to the right of its own columns it stands. */
  shift: number;
}

function blocksOf(plans: readonly RegionPlan[], rows: readonly ModelRow[]): Block[] {
  const blocks: Block[] = [];
  for (const [index, plan] of plans.entries()) {
    const { range } = plan;
    if (!range) continue;
    const beside = rows
      .filter(({ index }) => index >= range.sr && index <= range.er)
      .flatMap(({ index, cells }) => cells.filter(growsDown).map(({ col }) => ({ row: index, col })))
      .filter(({ row, col }) => !holdsCell(range, row, col));
    const placed = { ...plan, range, index, beside };
    const last = blocks.at(-1);
    if (last && range.sr <= last.er) {
      last.plans.push(placed);
      last.er = Math.max(last.er, range.er);
    } else blocks.push({ sr: range.sr, er: range.er, plans: [placed] });
  }
  return blocks;
}

const sharesRows = (one: Rect, other: Rect) => one.sr <= other.er && one.er >= other.sr;

/** The last rows of a region, and of what grows beside it, that stand above a place in its columns. */
function rowsAbove({ range, beside }: BlockPlan, { sr, sc, ec }: Rect): number[] {
  const rows = beside.filter(({ row, col }) => row < sr && col >= sc && col <= ec).map(({ row }) => row);
  return range.er < sr && range.sc <= ec && range.ec >= sc ? [...rows, range.er] : rows;
}

const growthOf = ({ columns, plan: { range } }: PlacedRegion) =>
  columns ? columns.length - (range.ec - range.sc + 1) : 0;

/** How far something has moved to the right: as far as the regions left of it have grown. */
export function shiftAt(regions: readonly PlacedRegion[], place: Rect): number {
  const before = regions.filter(({ plan: { range } }) => range.ec < place.sc && sharesRows(range, place));
  return Math.max(0, ...before.map((region) => region.shift + growthOf(region)));
}

/** The first row for something that stands below others in its block, however long these have become. */
export function rowBelow(regions: readonly PlacedRegion[], place: Rect): number {
  const endOf = ({ plan, nextRow, coordinates }: PlacedRegion, row: number) =>
    row === plan.range.er ? nextRow : (coordinates.span(row)?.[1] ?? -1) + 1;
  const free = regions.flatMap((region) =>
    rowsAbove(region.plan, place).map((row) => endOf(region, row) + place.sr - row - 1),
  );
  return Math.max(0, ...free);
}

/** The regions of a block, each after those that move it: left of it, or above it. */
export function inLayoutOrder(plans: readonly BlockPlan[]): BlockPlan[] {
  const moves = (one: BlockPlan, { range }: BlockPlan) =>
    (one.range.ec < range.sc && sharesRows(one.range, range)) || rowsAbove(one, range).length > 0;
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
  const grown = regions.filter((region) => region.columns);
  for (const region of grown.sort((one, other) => one.plan.range.sc - other.plan.range.sc)) {
    const { range } = region.plan;
    if (range.sc < next) continue;
    while (next < range.sc) columns.push(next++);
    columns.push(...region.columns!);
    next = range.ec + 1;
  }
  return columns;
}

interface Filled {
  addRow(index: number): void;
  addBlock(block: Block): void;
}

/** Fills a sheet from top to bottom: rows without data stand once, regions as often as their layout says. */
export function fillRows(sheet: Filled, plans: readonly RegionPlan[], { rows, merges }: SheetModel): void {
  const blocks = blocksOf(plans, rows);
  // The last rows of a merge may have no cells of their own.
  const ends = [
    ...rows.map(({ index }) => index),
    ...blocks.map(({ er }) => er),
    ...merges.map((range) => rangeToRect(range).er),
  ];
  const count = ends.reduce((last, row) => Math.max(last, row), -1) + 1;
  for (let row = 0; row < count; row++) {
    const block = blocks.find(({ sr }) => sr === row);
    if (!block) sheet.addRow(row);
    else {
      sheet.addBlock(block);
      row = block.er;
    }
  }
}

/** The merges of the template that no region holds, in the output. */
export const mergesAround = (
  merges: readonly string[],
  regions: readonly PlacedRegion[],
  coordinates: CoordinateMap,
): Rect[] =>
  merges
    .map(rangeToRect)
    .filter((merge) => !regions.some(({ plan: { range } }) => holdsRange(range, merge)))
    .flatMap((merge) => {
      const first = shiftAt(regions, merge);
      const last = shiftAt(regions, { ...merge, sc: merge.ec });
      const copies = [...expandMergeRange(merge, coordinates)];
      return copies.map(({ sr, sc, er, ec }) => ({ sr, sc: sc + first, er, ec: ec + last }));
    });

/** The rows of each group, for reports whose pages follow their groups. */
export const pagingRangesOf = (regions: readonly PlacedRegion[]): GroupPagingRange[] =>
  regions.flatMap(({ groups = [], plan }) =>
    groups.map(([startRow, endRow]) => ({
      label: plan.label ?? '',
      range: rangeName(plan.range),
      startRow,
      endRow,
    })),
  );
