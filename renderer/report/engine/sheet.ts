/*
 * Turns a sheet's template and its data into placed cells, with the merges, columns and styles
 * that belong to them. A builder takes single rows and blocks of regions, and writes them at a
 * position that moves down as it goes. It also records which output rows a template row has
 * become, and which regions were placed. Finishing reads those records to place merges, open
 * segments and settle styles, so it has to follow the last row.
 */
import type { ColumnsPaging, GroupPagingRange } from '../../contracts/sheet';
import { holdsCell } from '../../kernel/cells/addresses';
import { growsDown } from './analyze/groups';
import { GridCells, type RowShape } from './cells';
import { aggregateRegion, type RegionRows, selectRows } from './data/regionRows';
import { type DataStore, ReadonlyDataFrame } from './data/store';
import { finalizeGrid } from './finalize';
import { layOut } from './layouts/index';
import { totalSource } from './layouts/layout';
import { canShareRows, shareRows, withSharedRows } from './layouts/parallel';
import { tieredShape } from './layouts/tiered';
import { CoordinateMap } from './merges/CoordinateMap';
import { joinMerges, mergesOfRegion, withoutOverlaps } from './merges/index';
import { MergeIntervalIndex } from './merges/MergeIntervalIndex';
import {
  type Block,
  columnsOf,
  fillRows,
  inLayoutOrder,
  mergesAround,
  type PlacedRegion,
  pagingRangesOf,
  rowBelow,
  shiftAt,
} from './placement';
import { createPhysicalExecutionPlan, type PhysicalExecutionPlan } from './plan/plan';
import type { ModelRow, SheetModel, TemplateCell } from './read/model';
import type { RegionPlan } from './records';
import { indexesOf, type RuntimeIndexes } from './references/instances';
import { createSegment, SegmentReader } from './segments/VirtualSegment';
import type { ReportFormulas } from './styles/ReportFormulas';
import type { StyleRules } from './styles/rules';

/** A sheet with its data in place. */
export interface SheetExpansion {
  cells: GridCells;
  rowCount: number;
  colCount: number;
  merges: MergeIntervalIndex;
  styleRules: StyleRules;
  /** Tells of each region whether it is described or stored, and why. */
  execution: PhysicalExecutionPlan;
  segments: SegmentReader;
  /** The template column of each output column. */
  columns: readonly number[];
  groupPagingRanges: GroupPagingRange[];
  columnsPaging?: ColumnsPaging;
}

export function expandSheet(
  model: SheetModel,
  plans: readonly RegionPlan[],
  store: DataStore,
  formulas: ReportFormulas,
): SheetExpansion {
  const sheet = new SheetBuilder(model, store, createPhysicalExecutionPlan(model, plans, store));
  fillRows(sheet, plans, model);
  return sheet.finish(formulas);
}

class SheetBuilder {
  readonly #cells = new GridCells();
  readonly #coordinates = new CoordinateMap();
  readonly #regions: PlacedRegion[] = [];
  readonly #rows: ReadonlyMap<number, ModelRow>;
  /** The template column of each output column, as far as regions have grown to the right. */
  #columns: number[] = [];
  /**
   * The first output row below all that has been placed so far; it never moves back up.
   */
  #nextRow = 0;

  constructor(
    readonly model: SheetModel,
    readonly store: DataStore,
    readonly execution: PhysicalExecutionPlan,
  ) {
    this.#rows = new Map(model.rows.map((row) => [row.index, row]));
  }

  /**
   * One template row outside the blocks becomes one output row: with 5 as the next row, template
   * row 3 goes to 5 and the next becomes 6. An index that the model lacks still takes up an empty
   * row.
   */
  addRow(index: number): void {
    const cells = this.#rows.get(index)?.cells ?? [];
    const sources = cells.map((cell) => this.#staticSource(cell, index, cell.col));
    this.#cells.putRow(this.#nextRow, { templateRow: index, sources });
    this.#coordinates.add(index, this.#nextRow++);
  }

  /**
   * Data is selected for all regions before any is placed, since neighbours may have to agree on
   * their rows. The cells beside the regions come last, because they follow the copies that the
   * regions made.
   */
  addBlock({ sr, er, plans }: Block): void {
    const start = this.#nextRow;
    const regions: PlacedRegion[] = [];
    const sideways = plans.toSorted((left, right) => left.range.sc - right.range.sc);
    const filled = this.#shareRows(sideways.map((plan) => aggregateRegion(plan, selectRows(plan, this.store))));
    for (const plan of inLayoutOrder(sideways)) {
      const { range } = plan;
      const shift = shiftAt(regions, range);
      const rows = filled[sideways.indexOf(plan)]!;
      // A region keeps its distance from the top of the block unless one above has grown into it.
      // In a block from template row 4 that starts at output row 10, a region from row 6 starts at
      // 12, or at 15 if that is the first row below the others.
      const startRow = Math.max(start + range.sr - sr, rowBelow(regions, range));
      const { model, store } = this;
      const before = this.#cells.size;
      const expansion = layOut({ model, store, rows, range, startRow, shift, cells: this.#cells });
      // layOut writes into the shared cells, so the growth of their number is the size of this
      // region alone.
      regions.push({ ...expansion, plan, shift, startRow, size: this.#cells.size - before });
      this.#nextRow = Math.max(this.#nextRow, expansion.nextRow);
    }
    for (let row = sr; row <= er; row++) this.#addBeside(row, regions, start + row - sr);
    this.#regions.push(...regions);
    const columns = columnsOf(regions);
    // The widest block decides for the whole sheet; of equally wide ones the first.
    if (columns.length > this.#columns.length) this.#columns = columns;
  }

  /** Tables over the same rows of the template that go by the same dimension have each of its values on one row. */
  #shareRows(regions: RegionRows[]): RegionRows[] {
    const spanOf = ({ plan: { range } }: RegionRows) => `${range!.sr}-${range!.er}`;
    const isTiered = ({ plan }: RegionRows) => tieredShape(this.model, plan) !== undefined;
    return regions.map((rows) => {
      // A region counts among its own neighbours. One tiered region among them keeps all of them
      // from sharing.
      const neighbours = regions.filter((other) => spanOf(other) === spanOf(rows));
      const canShare = canShareRows(neighbours) && !neighbours.some(isTiered);
      return canShare ? withSharedRows(rows, shareRows(neighbours)) : rows;
    });
  }

  /** The cells of a row that no region has: they stand beside its first copy, and those that grow down beside each. */
  #addBeside(index: number, regions: readonly PlacedRegion[], ownRow: number): void {
    const sharing = regions.filter(({ plan: { range } }) => index >= range.sr && index <= range.er);
    // The region with the most copies of this row decides how often growing cells repeat. Each row
    // of a block must belong to some region, since the result is read without a check.
    const [longest] = sharing.toSorted((one, other) => other.coordinates.count(index) - one.coordinates.count(index));
    const beside = (this.#rows.get(index)?.cells ?? []).filter(
      ({ col }) => !sharing.some(({ plan: { range } }) => holdsCell(range, index, col)),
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
    const copies = [...longest!.coordinates.runsOf(index)];
    // A row of which that region made no copy falls back to its distance from the top of the
    // block.
    const own = copies[0]?.[0] ?? ownRow;
    // What stands above in the same columns may have grown past these rows.
    const above = regions.filter(({ plan: { range } }) => range.er < index);
    const free = beside.map(({ col }) => rowBelow(above, { sr: index, sc: col, er: index, ec: col }));
    // If the row belongs at 8 and the regions above reach through row 10, this gives 3. All cells
    // beside move by the same amount, so they stay on one line.
    const down = Math.max(0, ...free.map((row) => row - own));
    const put = (row: number, shape: RowShape) => {
      this.#cells.putRow(row + down, shape);
      this.#nextRow = Math.max(this.#nextRow, row + down + 1);
    };
    const growing = shapeOf(beside.filter(growsDown));
    const once = shapeOf(beside.filter((cell) => !growsDown(cell)));
    const filled = growing.sources.length > 0 ? copies : [];
    for (const [first, last] of filled) for (let row = first; row <= last; row++) put(row, growing);
    if (once.sources.length > 0) put(own, once);
    // Merges around the regions are placed by these coordinates. Cells that moved down have left
    // the rows of their region, so only rows written here count: with copies at 8 to 10, a move of
    // 3 and no growing cell, a single cell is recorded at 11 alone.
    const standing = down > 0 ? filled : copies;
    const single: typeof copies = once.sources.length > 0 ? [[own, own]] : [];
    for (const [first, last] of standing.length > 0 ? standing : single) {
      this.#coordinates.add(index, first + down, last + down);
    }
  }

  /** A bound cell outside all regions shows what the whole of its source gives. */
  #staticSource(cell: TemplateCell, row: number, col: number) {
    const source = cell.binding?.source ?? '';
    const frame = this.store.has(source) ? this.store.get(source) : NO_ROWS;
    return totalSource(cell, row, col, { frame, aggregate: 'first' });
  }

  /** Opens the second door to regions that are too large to be stored. */
  #readSegments(colCount: number, indexes: () => RuntimeIndexes): SegmentReader {
    const { model, execution } = this;
    const results = this.#regions.map((region) => {
      const segment = createSegment(region, execution.getDecision(region.plan.index)!, colCount);
      return { regionIndex: region.plan.index, size: region.size, segment };
    });
    // This first reader holds all segments and serves only to test the nested ones for gaps. Those
    // that fail are refused, and the reader that is returned is built without them.
    const reader = new SegmentReader(
      results.flatMap(({ segment }) => segment ?? []),
      indexes,
    );
    const checked = results.map((result) => {
      const { segment } = result;
      const isRefused = segment?.type === 'nested' && reader.readsGaps(segment, model);
      return isRefused ? { ...result, segment: undefined, reason: 'gaps' } : result;
    });
    execution.recordResult(checked);
    return new SegmentReader(
      checked.flatMap(({ segment }) => segment ?? []),
      indexes,
    );
  }

  finish(formulas: ReportFormulas): SheetExpansion {
    const { name, merges: modelMerges, conditionalFormats: formats } = this.model;
    const inRegions = this.#regions.flatMap((region) =>
      mergesOfRegion(region, { modelMerges, range: region.plan.range, shift: region.shift }),
    );
    const around = mergesAround(modelMerges, this.#regions, this.#coordinates);
    // Ranges of a single cell are dropped too: row 4 with columns 2 to 3 stays, with column 2
    // alone it goes. Sorting comes before the removal of overlaps, which thus meets the ranges
    // from the top left.
    const merges = new MergeIntervalIndex(
      withoutOverlaps(
        joinMerges(inRegions, around)
          // Columns of a cross table may have changed places, and then nothing is left to merge.
          .filter(({ sr, sc, er, ec }) => er >= sr && ec >= sc && (er > sr || ec > sc))
          .sort((one, other) => one.sr - other.sr || one.sc - other.sc),
      ),
    );
    const colCount = merges.ranges.reduce((count, { ec }) => Math.max(count, ec + 1), this.#cells.colCount);
    const columns = [...this.#columns];
    // Columns beyond those of the regions continue after the highest template column in use. With
    // [0, 1, 1, 2] and six columns this is 3, and the rest become 3 and 4. Without regions each
    // column stands for itself.
    const moved = columns.length > 0 ? Math.max(...columns) + 1 : 0;
    for (let column = 0; columns.length < colCount; column++) columns.push(moved + column);
    const indexes = indexesOf(this.#cells);
    const segments = this.#readSegments(colCount, indexes);
    return {
      cells: this.#cells,
      execution: this.execution,
      segments,
      rowCount: this.#nextRow,
      colCount,
      merges,
      styleRules: finalizeGrid(this.#cells, { name, merges, formats, indexes, segments, formulas }),
      columns,
      columnsPaging: this.#regions.find(({ columnsPaging }) => columnsPaging)?.columnsPaging,
      groupPagingRanges: pagingRangesOf(this.#regions),
    };
  }
}

const NO_ROWS = new ReadonlyDataFrame(0, [], () => undefined);
