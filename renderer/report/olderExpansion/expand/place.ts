/*
 * Lays out one sheet from top to bottom, keeping the next free output row and a map from template
 * rows to the output rows they became. Plain rows come in through addRow and rows with groups
 * through addBlock, and both move the next free row on. In a block the groups are expanded first
 * and the cells beside them written after, since those follow the copies that the groups made.
 * finish has to come last, because the merges around groups need the whole map and all regions.
 */
import type { GroupFilter } from '../../../contracts/reportTemplate';
import type { ColumnsPaging, GroupPagingRange, Rect } from '../../../contracts/sheet';
import { holdsCell } from '../../../kernel/cells/addresses';
import { growsDown } from '../../engine/analyze/groups';
import type { DataStore } from '../../engine/data/store';
import { ReadonlyDataFrame } from '../../engine/data/store';
import { CoordinateMap } from '../../engine/merges/CoordinateMap';
import { joinMerges, withoutOverlaps } from '../../engine/merges/index';
import {
  type Block,
  type BlockPlan,
  columnsOf,
  fillRows,
  inLayoutOrder,
  mergesAround,
  type PlacedRegion,
  pagingRangesOf,
  rowBelow,
  shiftAt,
} from '../../engine/placement';
import type { ModelRow, TemplateCell } from '../../engine/read/model';
import type { RegionPlan } from '../../engine/records';
import { passingRows, recordsOf } from '../intake/records';
import { Records } from '../values/Records';
import { expandGroup, type Group } from './group';
import type { SheetWriter, Source } from './SheetWriter';
import { sharedLines } from './sharedLines';
import { Member } from './trees';

/** A sheet whose groups and free cells stand in their places. */
export interface PlacedSheet {
  merges: readonly Rect[];
  /** The template column of each output column, as far as groups have grown to the right. */
  columns: readonly number[];
  rowCount: number;
  groupPagingRanges: GroupPagingRange[];
  columnsPaging?: ColumnsPaging;
}

/**
 * Stands in for the records of a cell whose source the data lacks, and of a group whose records
 * could not be read, so both go on as with empty data.
 */
const NO_ROWS = new ReadonlyDataFrame(0, [], () => undefined);

/** Fills a sheet from top to bottom. Groups side by side begin together, and what is below them moves down. */
export function placeSheet(
  sheet: SheetWriter,
  plans: readonly RegionPlan[],
  data: DataStore,
  failed: (error: unknown) => void,
): PlacedSheet {
  const placing = new Placing(sheet, data, failed);
  // The sheet is as large as its cells, wherever its heads and groups end.
  fillRows(placing, plans, sheet.model);
  return placing.finish();
}

class Placing {
  readonly #sheet: SheetWriter;
  readonly #data: DataStore;
  readonly #failed: (error: unknown) => void;
  readonly #rows: ReadonlyMap<number, ModelRow>;
  readonly #coordinates = new CoordinateMap();
  readonly #regions: PlacedRegion[] = [];
  readonly #free = new Map<TemplateCell, { records: Records; about: Member }>();
  #columns: number[] = [];
  /**
   * The first output row below all that is placed so far; it never goes back.
   */
  #nextRow = 0;

  constructor(sheet: SheetWriter, data: DataStore, failed: (error: unknown) => void) {
    this.#sheet = sheet;
    this.#data = data;
    this.#failed = failed;
    this.#rows = new Map(sheet.model.rows.map((row) => [row.index, row]));
  }

  /** A cell outside all groups stands once, for all rows of its dataset that pass its own filter. */
  #putFree(row: number, index: number, cell: TemplateCell, col: number, beside?: Member): void {
    // A cell that grows down is put once beside each copy of its row. Its filter runs the first
    // time only, and later copies share the result.
    let free = this.#free.get(cell);
    if (!free) {
      const { source = '' } = cell.binding ?? {};
      const frame = this.#data.has(source) ? this.#data.get(source) : NO_ROWS;
      const about = new Member(this.#sheet.all);
      const { filter } = (this.#sheet.template.bases.get(cell)?.older.DataConfig ?? {}) as {
        filter?: GroupFilter;
      };
      // A cell without a binding has no records, whatever its filter says.
      const rows = Array.from({ length: cell.binding ? frame.rowCount : 0 }, (_, place) => place);
      for (const passing of passingRows(frame, rows, { filter })) about.rows.push(passing);
      free = { records: new Records(frame), about };
      this.#free.set(cell, free);
    }
    const { binding } = cell;
    // Many rows may pass the filter while the cell stands once, so without an aggregate of its own
    // it takes the first.
    const shows = binding && { ...cell, binding: { ...binding, aggregate: binding.aggregate || 'first' } };
    const source: Source = { cell, templateRow: index, col, across: this.#sheet.allAcross, shows };
    // A bound cell is about its own filtered rows even beside a group; an unbound one takes the
    // member of the line next to it.
    const about = cell.binding ? free.about : (beside ?? this.#sheet.all);
    this.#sheet.write(row, index, [source], free.records, about);
  }

  addRow(index: number): void {
    this.#sheet.templateRows[this.#nextRow] ??= index;
    for (const cell of this.#rows.get(index)?.cells ?? []) this.#putFree(this.#nextRow, index, cell, cell.col);
    // A template row without cells still takes an output row, which keeps blank rows in the
    // layout.
    this.#coordinates.add(index, this.#nextRow++);
  }

  /**
   * A failure is reported and leaves the group empty, so the rest of the sheet is still placed.
   * The zeros for start row and shift are replaced when addBlock expands the group.
   */
  #groupOf(plan: BlockPlan): Group {
    const sheet = this.#sheet;
    let frame = NO_ROWS;
    try {
      frame = recordsOf(plan, this.#data);
    } catch (error) {
      this.#failed(error);
    }
    const within = new Member(sheet.all);
    for (let row = 0; row < frame.rowCount; row++) within.rows.push(row);
    return { sheet, plan, range: plan.range, frame, within, startRow: 0, shift: 0 };
  }

  addBlock({ sr, er, plans }: Block): void {
    const start = this.#nextRow;
    const regions: PlacedRegion[] = [];
    const sideways = plans.toSorted((one, other) => one.range.sc - other.range.sc);
    // All groups are read before the first is expanded, because sharedLines compares the records
    // of neighbours.
    const groups = new Map(sideways.map((plan) => [plan, this.#groupOf(plan)]));
    for (const plan of inLayoutOrder(sideways)) {
      const { range } = plan;
      const neighbours = sideways.filter((other) => other.range.sr === range.sr && other.range.er === range.er);
      const shift = shiftAt(regions, range);
      // A group keeps its distance from the top of the block unless one above it has grown. With a
      // block from template row 5 that starts at output row 12, a group at row 7 starts at 14, or
      // at 20 if rowBelow gives 20.
      const startRow = Math.max(start + range.sr - sr, rowBelow(regions, range));
      const shared = sharedLines(neighbours.map((other) => groups.get(other)!));
      const expansion = expandGroup({ ...groups.get(plan)!, startRow, shift, shared });
      regions.push({ ...expansion, plan, shift, startRow, size: 0 });
      // Groups side by side may end on different rows; what follows the block starts below the
      // longest.
      this.#nextRow = Math.max(this.#nextRow, expansion.nextRow);
    }
    for (let row = sr; row <= er; row++) this.#addBeside(row, regions, start + row - sr);
    this.#regions.push(...regions);
    const columns = columnsOf(regions);
    if (columns.length > this.#columns.length) this.#columns = columns;
  }

  /** The cells of a row that no group has: beside its first copy, and those that grow down beside each. */
  #addBeside(index: number, regions: readonly PlacedRegion[], ownRow: number): void {
    const sharing = regions.filter(({ plan: { range } }) => index >= range.sr && index <= range.er);
    // Groups that share this row may have copied it a different number of times. The one with the
    // most copies sets the rows for the cells beside them, and the row has to lie in at least one
    // group.
    const [longest] = sharing.toSorted((one, other) => other.coordinates.count(index) - one.coordinates.count(index));
    const copies = [...longest!.coordinates.getExpandedRows(index)];
    const own = copies[0] ?? ownRow;
    const cells = (this.#rows.get(index)?.cells ?? []).filter(
      ({ col }) => !sharing.some(({ plan: { range } }) => holdsCell(range, index, col)),
    );
    // What stands above in the same columns may have grown past these rows.
    const above = regions.filter(({ plan: { range } }) => range.er < index);
    // One distance for the whole row keeps its cells level. If the first copy is at 10 and the
    // lowest free row above its cells is 13, all copies move down by 3.
    const down = Math.max(
      0,
      ...cells.map(({ col }) => rowBelow(above, { sr: index, sc: col, er: index, ec: col }) - own),
    );
    for (const cell of cells) {
      const col = cell.col + shiftAt(regions, { sr: index, er: index, sc: cell.col, ec: cell.col });
      for (const row of growsDown(cell) ? copies : [own]) {
        // The member is looked up at the row before the move down, as that is where the group
        // wrote its line.
        this.#putFree(row + down, index, cell, col, growsDown(cell) ? this.#sheet.abouts[row] : undefined);
        this.#nextRow = Math.max(this.#nextRow, row + down + 1);
      }
    }
    // A row that no group has written and that has no cells beside it gets no place in the map.
    for (const row of copies.length > 0 ? copies : cells.length > 0 ? [own] : [])
      this.#coordinates.add(index, row + down);
  }

  finish(): PlacedSheet {
    const around = mergesAround(this.#sheet.model.merges, this.#regions, this.#coordinates);
    const inGroups = this.#regions.flatMap((region) => region.merges);
    // Merges of a single cell or with reversed ends are dropped, and the rest are ordered by row,
    // then column, before overlaps are dealt with.
    const merges = joinMerges(inGroups, around)
      .filter(({ sr, sc, er, ec }) => er >= sr && ec >= sc && (er > sr || ec > sc))
      .sort((one, other) => one.sr - other.sr || one.sc - other.sc);
    return {
      merges: withoutOverlaps(merges),
      columns: this.#columns,
      rowCount: this.#nextRow,
      columnsPaging: this.#regions.find(({ columnsPaging }) => columnsPaging)?.columnsPaging,
      groupPagingRanges: pagingRangesOf(this.#regions),
    };
  }
}
