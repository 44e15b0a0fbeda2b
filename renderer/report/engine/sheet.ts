import type { ColumnsPaging, GroupPagingRange, Rect } from '../../contracts/sheet';
import { holdsCell, holdsRange, rangeName } from '../../kernel/cells/addresses';
import { growsDown } from './analyze/groups';
import { GridCells } from './cells';
import { aggregateRegion, type RegionRows, selectRows } from './data/regionRows';
import { type DataStore, ReadonlyDataFrame } from './data/store';
import { finalizeGrid } from './finalize';
import { layOut } from './layouts/index';
import { type RegionExpansion, totalSource } from './layouts/layout';
import { canShareRows, shareRows, withSharedRows } from './layouts/parallel';
import { tieredShape } from './layouts/tiered';
import { CoordinateMap } from './merges/CoordinateMap';
import { expandMergeRange, joinMerges, mergesOfRegion } from './merges/index';
import { MergeIntervalIndex } from './merges/MergeIntervalIndex';
import type { ModelRow, SheetModel, TemplateCell } from './read/model';
import { rangeToRect } from './read/validate';
import type { RegionPlan } from './records';
import type { StyleRules } from './styles/rules';

/** A sheet with its data in place. */
export interface SheetExpansion {
  cells: GridCells;
  rowCount: number;
  colCount: number;
  merges: MergeIntervalIndex;
  styleRules: StyleRules;
  /** The template column of each output column. */
  columns: readonly number[];
  groupPagingRanges: GroupPagingRange[];
  columnsPaging?: ColumnsPaging;
}

interface PlacedRegion extends RegionExpansion {
  plan: RegionPlan;
  range: Rect;
  shift: number;
}

/** Regions that share template rows. */
interface Block {
  sr: number;
  er: number;
  plans: (RegionPlan & { range: Rect })[];
}

/** Fills a sheet from top to bottom: rows without data stand once, regions as often as their layout says. */
export function expandSheet(model: SheetModel, plans: readonly RegionPlan[], store: DataStore): SheetExpansion {
  const sheet = new SheetBuilder(model, store);
  const blocks = blocksOf(plans);
  const count = Math.max(-1, ...model.rows.map(({ index }) => index), ...blocks.map(({ er }) => er)) + 1;
  for (let row = 0; row < count; row++) {
    const block = blocks.find(({ sr }) => sr === row);
    if (!block) sheet.addRow(row);
    else {
      sheet.addBlock(block);
      row = block.er;
    }
  }
  return sheet.finish();
}

function blocksOf(plans: readonly RegionPlan[]): Block[] {
  const blocks: Block[] = [];
  for (const plan of plans) {
    const { range } = plan;
    if (!range) continue;
    const last = blocks.at(-1);
    if (last && range.sr <= last.er) {
      last.plans.push({ ...plan, range });
      last.er = Math.max(last.er, range.er);
    } else blocks.push({ sr: range.sr, er: range.er, plans: [{ ...plan, range }] });
  }
  return blocks;
}

const growthOf = ({ columns, range }: PlacedRegion) => (columns ? columns.length - (range.ec - range.sc + 1) : 0);

/** How far something has moved to the right: as far as the regions left of it have grown. */
function shiftAt(regions: readonly PlacedRegion[], { sr, er, sc }: Rect): number {
  const before = regions.filter(({ range }) => range.ec < sc && range.sr <= er && range.er >= sr);
  return Math.max(0, ...before.map((region) => region.shift + growthOf(region)));
}

class SheetBuilder {
  readonly #cells = new GridCells();
  readonly #coordinates = new CoordinateMap();
  readonly #regions: PlacedRegion[] = [];
  readonly #rows: ReadonlyMap<number, ModelRow>;
  /** The template column of each output column, as far as regions have grown to the right. */
  #columns: number[] = [];
  #nextRow = 0;

  constructor(
    readonly model: SheetModel,
    readonly store: DataStore,
  ) {
    this.#rows = new Map(model.rows.map((row) => [row.index, row]));
  }

  addRow(index: number): void {
    const cells = this.#rows.get(index)?.cells ?? [];
    const sources = cells.map((cell) => this.#staticSource(cell, index, cell.col));
    this.#cells.putRow(this.#nextRow, { templateRow: index, sources });
    this.#coordinates.add(index, this.#nextRow++);
  }

  addBlock({ sr, er, plans }: Block): void {
    const start = this.#nextRow;
    const regions: PlacedRegion[] = [];
    const inOrder = plans.toSorted((left, right) => left.range.sc - right.range.sc);
    const filled = this.#shareRows(inOrder.map((plan) => aggregateRegion(plan, selectRows(plan, this.store))));
    for (const [place, plan] of inOrder.entries()) {
      const { range } = plan;
      const shift = shiftAt(regions, range);
      const rows = filled[place]!;
      const startRow = start + range.sr - sr;
      const { model, store } = this;
      const expansion = layOut({ model, store, rows, range, startRow, shift, cells: this.#cells });
      regions.push({ ...expansion, plan, range, shift });
      this.#nextRow = Math.max(this.#nextRow, expansion.nextRow);
    }
    for (let row = sr; row <= er; row++) this.#addBeside(row, regions, start + row - sr);
    this.#regions.push(...regions);
    const columns = columnsOf(regions);
    if (columns.length > this.#columns.length) this.#columns = columns;
  }

  /** Tables over the same rows of the template that go by the same dimension have each of its values on one row. */
  #shareRows(regions: RegionRows[]): RegionRows[] {
    const spanOf = ({ plan: { range } }: RegionRows) => `${range!.sr}-${range!.er}`;
    const isTiered = ({ plan }: RegionRows) => tieredShape(this.model, plan) !== undefined;
    return regions.map((rows) => {
      const neighbours = regions.filter((other) => spanOf(other) === spanOf(rows));
      const canShare = canShareRows(neighbours) && !neighbours.some(isTiered);
      return canShare ? withSharedRows(rows, shareRows(neighbours)) : rows;
    });
  }

  /** The cells of a row that no region has: they stand beside its first copy, and those that grow down beside each. */
  #addBeside(index: number, regions: readonly PlacedRegion[], ownRow: number): void {
    const sharing = regions.filter(({ range }) => index >= range.sr && index <= range.er);
    const [longest] = sharing.toSorted((one, other) => other.coordinates.count(index) - one.coordinates.count(index));
    const beside = (this.#rows.get(index)?.cells ?? []).filter(
      ({ col }) => !sharing.some(({ range }) => holdsCell(range, index, col)),
    );
    const shapeOf = (cells: readonly TemplateCell[]) => ({
      templateRow: index,
      sources: cells.map((cell) =>
        this.#staticSource(
          cell,
          index,
          cell.col + shiftAt(regions, { sr: index, er: index, sc: cell.col, ec: cell.col }),
        ),
      ),
    });
    const growing = shapeOf(beside.filter(growsDown));
    const once = shapeOf(beside.filter((cell) => !growsDown(cell)));
    let first: number | undefined;
    for (const row of longest!.coordinates.getExpandedRows(index)) {
      first ??= row;
      this.#coordinates.add(index, row);
      if (growing.sources.length > 0) this.#cells.putRow(row, growing);
    }
    if (once.sources.length === 0) return;
    if (first === undefined) this.#coordinates.add(index, ownRow);
    this.#cells.putRow(first ?? ownRow, once);
    this.#nextRow = Math.max(this.#nextRow, (first ?? ownRow) + 1);
  }

  /** A bound cell outside all regions shows what the whole of its source gives. */
  #staticSource(cell: TemplateCell, row: number, col: number) {
    const source = cell.binding?.source ?? '';
    const frame = this.store.has(source) ? this.store.get(source) : NO_ROWS;
    return totalSource(cell, row, col, { frame, aggregate: 'first' });
  }

  finish(): SheetExpansion {
    const modelMerges = this.model.merges;
    const inRegions = this.#regions.flatMap((region) => mergesOfRegion(region, { ...region, modelMerges }));
    const around = modelMerges
      .map(rangeToRect)
      .filter((merge) => !this.#regions.some(({ range }) => holdsRange(range, merge)))
      .flatMap((merge) => {
        const first = shiftAt(this.#regions, merge);
        const last = shiftAt(this.#regions, { ...merge, sc: merge.ec });
        return [...expandMergeRange(merge, this.#coordinates)].map(({ sr, sc, er, ec }) => ({
          sr,
          sc: sc + first,
          er,
          ec: ec + last,
        }));
      });
    const merges = new MergeIntervalIndex(
      joinMerges(inRegions, around)
        .filter(({ sr, sc, er, ec }) => er > sr || ec > sc)
        .sort((one, other) => one.sr - other.sr || one.sc - other.sc),
    );
    const colCount = merges.ranges.reduce((count, { ec }) => Math.max(count, ec + 1), this.#cells.colCount);
    const columns = [...this.#columns];
    const moved = columns.length > 0 ? Math.max(...columns) + 1 : 0;
    for (let column = 0; columns.length < colCount; column++) columns.push(moved + column);
    return {
      cells: this.#cells,
      rowCount: this.#nextRow,
      colCount,
      merges,
      styleRules: finalizeGrid(this.#cells, merges, this.model.conditionalFormats),
      columns,
      columnsPaging: this.#regions.find(({ columnsPaging }) => columnsPaging)?.columnsPaging,
      groupPagingRanges: this.#regions.flatMap(({ groups, plan, range }) =>
        (groups ?? []).map(([startRow, endRow]) => ({
          label: plan.label ?? '',
          range: rangeName(range),
          startRow,
          endRow,
        })),
      ),
    };
  }
}

const NO_ROWS = new ReadonlyDataFrame(0, [], () => undefined);

/** The template columns of a block's output, in order; empty when nothing in it has grown. */
function columnsOf(regions: readonly PlacedRegion[]): number[] {
  const columns: number[] = [];
  let next = 0;
  for (const region of regions) {
    const { range } = region;
    if (!region.columns || range.sc < next) continue;
    while (next < range.sc) columns.push(next++);
    columns.push(...region.columns);
    next = range.ec + 1;
  }
  return columns;
}
