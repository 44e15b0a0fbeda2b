import type { CellValue, Rect } from '../../../contracts/sheet';
import { cellKey, holdsCell, parseCellKey } from '../../../kernel/cells/addresses';
import type { CellRef } from '../../formula/syntax/index';
import type { GridCells, RepeatedRegion, RowShape } from '../cells';
import type { CellSource } from '../layouts/cell';

/** A cell of the finished sheet. */
export interface OutputCell {
  row: number;
  col: number;
}

/** One template cell in one output column: the rows that its shape has made, from top to bottom, and their items. */
export interface Instances {
  source: CellSource;
  shape: RowShape;
  rows: Int32Array;
  items: Int32Array;
}

/** The place of the first entry that is not below a value, in a list that ascends. */
export function lowerBound(values: ArrayLike<number>, value: number): number {
  let [low, high] = [0, values.length];
  while (low < high) {
    const middle = (low + high) >> 1;
    if (values[middle]! < value) low = middle + 1;
    else high = middle;
  }
  return low;
}

/**
 * All cells that a template cell has become, named as ranges: a list of a hundred thousand rows is one. Formulas that ask
 * for the same cells get the same list of ranges.
 */
export class InstanceSet {
  /** The rows that hold any instance, and where the unbroken run begins that each belongs to. */
  #runs: { rows: Int32Array; starts: Int32Array } | undefined;
  #cells: readonly OutputCell[] | undefined;
  readonly #known = new Map<string, readonly Rect[]>();
  readonly #copies = new Map<unknown, Instances>();
  readonly #fitting = new Map<CellSource, readonly Instances[]>();
  readonly #byRepetition = new WeakMap<readonly number[], Repetitions>();

  constructor(readonly places: readonly Instances[]) {}

  onRow(row: number): OutputCell[] {
    return this.places
      .filter(({ rows }) => rows[lowerBound(rows, row)] === row)
      .map(({ source: { col } }) => ({ row, col }));
  }

  /** Those in one copy of a region, whose copies begin in the given rows. */
  ofRepetition(starts: readonly number[], row: number): InstanceSet | undefined {
    let repetitions = this.#byRepetition.get(starts);
    if (!repetitions) {
      repetitions = new Repetitions(this.places, starts);
      this.#byRepetition.set(starts, repetitions);
    }
    return repetitions.around(row);
  }

  /** Row by row. */
  get cells(): readonly OutputCell[] {
    this.#cells ??= cellsOf(this.all());
    return this.#cells;
  }

  /** The rows that hold any of them. */
  get rows(): Int32Array {
    this.#runs ??= this.#readRuns();
    return this.#runs.rows;
  }

  /** The columns that fit that of a formula: found once for all its rows. */
  forColumn(source: CellSource, fits: (source: CellSource, other: CellSource) => boolean): readonly Instances[] {
    let fitting = this.#fitting.get(source);
    if (!fitting) {
      fitting = this.places.filter((instances) => fits(source, instances.source));
      this.#fitting.set(source, fitting);
    }
    return fitting;
  }

  /** Those in the copy of the columns that a formula stands in, or the first ones. */
  besides(source: CellSource): Instances {
    const copy = source.filling?.colKeys?.record;
    let found = this.#copies.get(copy);
    if (!found) {
      found = this.places.find(({ source: { filling } }) => filling?.colKeys?.record === copy) ?? this.places[0]!;
      this.#copies.set(copy, found);
    }
    return found;
  }

  all(): readonly Rect[] {
    return this.between(0, Number.POSITIVE_INFINITY);
  }

  /** The instances from one row up to another, which doesn't belong to them. */
  between(first: number, end: number): readonly Rect[] {
    const key = `${first} ${end}`;
    let ranges = this.#known.get(key);
    if (!ranges) {
      ranges = this.places.flatMap((place) => rangesOf(place, first, end));
      this.#known.set(key, ranges);
    }
    return ranges;
  }

  /** The nearest instances above a row, as far up as each row has one. */
  blockAbove(row: number): readonly Rect[] {
    this.#runs ??= this.#readRuns();
    const { rows, starts } = this.#runs;
    const place = lowerBound(rows, row) - 1;
    return place < 0 ? [] : this.between(starts[place]!, rows[place]! + 1);
  }

  #readRuns() {
    const [first] = this.places;
    const isSingle = this.places.every(({ rows }) => rows === first!.rows);
    const all = isSingle ? first!.rows : Int32Array.from(new Set(this.places.flatMap(({ rows }) => [...rows]))).sort();
    const starts = new Int32Array(all.length);
    all.forEach((row, place) => {
      starts[place] = place > 0 && all[place - 1] === row - 1 ? starts[place - 1]! : row;
    });
    return { rows: all, starts };
  }
}

/** The instances of a template cell by the copy of a region in which they stand. */
class Repetitions {
  readonly #starts: readonly number[];
  /** Each copy may have been laid out by itself, or all of them in one go. */
  readonly #apart = new Map<number, Instances[]>();
  readonly #through: Instances[] = [];
  readonly #sets = new Map<number, InstanceSet | undefined>();

  constructor(places: readonly Instances[], starts: readonly number[]) {
    this.#starts = starts;
    for (const instances of places) {
      const copy = this.#copyAt(instances.rows[0]!);
      if (copy !== this.#copyAt(instances.rows.at(-1)!)) this.#through.push(instances);
      else this.#apart.set(copy, [...(this.#apart.get(copy) ?? []), instances]);
    }
  }

  #copyAt(row: number): number {
    return lowerBound(this.#starts, row + 1);
  }

  around(row: number): InstanceSet | undefined {
    const copy = this.#copyAt(row);
    if (!this.#sets.has(copy)) {
      const own = [...(this.#apart.get(copy) ?? []), ...this.#cut(copy)];
      this.#sets.set(copy, own.length > 0 ? new InstanceSet(own) : undefined);
    }
    return this.#sets.get(copy);
  }

  *#cut(copy: number): Iterable<Instances> {
    const [start = 0, end = Number.POSITIVE_INFINITY] = [this.#starts[copy - 1], this.#starts[copy]];
    // Instances of one shape share their rows, here too.
    const parts = new Map<Int32Array, Pick<Instances, 'rows' | 'items'>>();
    for (const instances of this.#through) {
      let part = parts.get(instances.rows);
      if (!part) {
        const [first, last] = [lowerBound(instances.rows, start), lowerBound(instances.rows, end)];
        part = { rows: instances.rows.subarray(first, last), items: instances.items.subarray(first, last) };
        parts.set(instances.rows, part);
      }
      if (part.rows.length > 0) yield { ...instances, ...part };
    }
  }
}

/** The instance on a row; of a row that closes groups, the one that closes the group around it. */
export function instanceAt({ rows, items, source }: Instances, row: number): OutputCell | undefined {
  const place = lowerBound(rows, row);
  const at = rows[place];
  if (at === undefined) return undefined;
  const closes = source.filling?.closes;
  const isOwn = at === row || (closes !== undefined && closes.starts[items[place]!]! <= row);
  return isOwn ? { row: at, col: source.col } : undefined;
}

/** The rows of one column as ranges. */
export function rangesOf(
  { rows, source: { col } }: Pick<Instances, 'rows' | 'source'>,
  first = 0,
  end = Number.POSITIVE_INFINITY,
): Rect[] {
  const ranges: Rect[] = [];
  for (let place = lowerBound(rows, first); place < rows.length && rows[place]! < end; place++) {
    const row = rows[place]!;
    const last = ranges.at(-1);
    if (last?.er === row - 1) last.er = row;
    else ranges.push({ sr: row, sc: col, er: row, ec: col });
  }
  return ranges;
}

export const countCells = (ranges: readonly Rect[]): number =>
  ranges.reduce((count, { sr, sc, er, ec }) => count + (er - sr + 1) * (ec - sc + 1), 0);

/** The cell of ranges that hold just one. */
export function singleCell([range, another]: readonly Rect[]): OutputCell | undefined {
  const isSingle = range && !another && range.sr === range.er && range.sc === range.ec;
  return isSingle ? { row: range.sr, col: range.sc } : undefined;
}

/** The cells of some ranges, row by row. */
export function cellsOf(ranges: readonly Rect[]): OutputCell[] {
  const cells = ranges.flatMap(({ sr, sc, er, ec }) => {
    const found: OutputCell[] = [];
    for (let row = sr; row <= er; row++) for (let col = sc; col <= ec; col++) found.push({ row, col });
    return found;
  });
  return ranges.length > 1 ? cells.sort((one, other) => one.row - other.row || one.col - other.col) : cells;
}

/** Cells that stand below one another become one range. */
export function rangesOfCells(found: Iterable<OutputCell>): Rect[] {
  const lastOfColumn = new Map<number, Rect>();
  const ranges: Rect[] = [];
  for (const { row, col } of found) {
    const last = lastOfColumn.get(col);
    if (last?.er === row - 1) last.er = row;
    else {
      const range = { sr: row, sc: col, er: row, ec: col };
      lastOfColumn.set(col, range);
      ranges.push(range);
    }
  }
  return ranges;
}

/** Where each template cell of a sheet went. Nothing is kept per cell, and no formula searches the sheet. */
export class RuntimeIndexes {
  readonly #cells: GridCells;
  readonly #sets = new Map<string, InstanceSet>();
  readonly #refs: readonly CellRef[];
  readonly #agreed = new WeakMap<readonly Rect[], OutputCell | undefined>();

  constructor(cells: GridCells) {
    this.#cells = cells;
    const found = new Map<string, Instances[]>();
    for (const { shape, rows, items } of cells.rowsByShape()) {
      for (const source of shape.sources) {
        const key = keyOf({ row: source.templateRow, col: source.cell.col });
        const places = found.get(key) ?? [];
        places.push({ source, shape, rows, items });
        found.set(key, places);
      }
    }
    for (const [key, places] of found) this.#sets.set(key, new InstanceSet(places));
    this.#refs = Array.from(found.keys(), parseCellKey).sort(
      (one, other) => one.row - other.row || one.col - other.col,
    );
  }

  /** Nothing for a template cell that has become none. */
  of(ref: CellRef): InstanceSet | undefined {
    return this.#sets.get(keyOf(ref));
  }

  /**
   * The same as a formula sees it: in a region that is repeated, those of its own copy. Where it counts along a dimension
   * that tells the copies apart, it looks at all of them.
   */
  near(ref: CellRef, place: Place, dimension?: CellRef): InstanceSet | undefined {
    const region = this.#cells.repeated.find((known) => isAround(known, ref, place) && !isKey(known, dimension));
    return region ? this.of(ref)?.ofRepetition(region.starts, place.row) : this.of(ref);
  }

  /** The instances of a cell in one copy of the region whose copies a dimension names: the copy around a row. */
  inCopy(ref: CellRef, dimension: CellRef, place: Place, row = place.row): InstanceSet | undefined {
    const region = this.#cells.repeated.find((known) => isAround(known, dimension, place));
    return isKey(region, dimension) ? this.of(ref)?.ofRepetition(region!.starts, row) : undefined;
  }

  /** Whether a cell has one value in the whole copy of a region that a formula stands in. */
  namesCopy(ref: CellRef, place: Place): boolean {
    return isKey(
      this.#cells.repeated.find((known) => isAround(known, ref, place)),
      ref,
    );
  }

  /** The template cells in a range that have become any, row by row. */
  within(range: Rect): CellRef[] {
    return this.#refs.filter(({ row, col }) => holdsCell(range, row, col));
  }

  /** A cell of each template row that a range reaches, from top to bottom, if it can be one of the range. */
  rowsWithin(range: Rect): CellRef[] {
    const rows = new Map<number, CellRef>();
    for (const ref of this.#refs) {
      const isInside = holdsCell(range, ref.row, ref.col);
      if (ref.row >= range.sr && ref.row <= range.er && (isInside || !rows.has(ref.row))) rows.set(ref.row, ref);
    }
    return [...rows.values()];
  }

  /** What a cell shows; nothing for a formula, whose value is not known yet. */
  valueAt({ row, col }: OutputCell): CellValue {
    return this.#cells.valueAt(row, col);
  }

  /** The first of some cells, if all of them show the same. */
  agreed(ranges: readonly Rect[]): OutputCell | undefined {
    if (!this.#agreed.has(ranges)) {
      const [first, ...others] = cellsOf(ranges);
      const value = first && this.valueAt(first);
      this.#agreed.set(ranges, others.every((cell) => this.valueAt(cell) === value) ? first : undefined);
    }
    return this.#agreed.get(ranges);
  }
}

type Place = Pick<OutputCell, 'row'> & { source: CellSource };

const isAround = ({ range }: RepeatedRegion, ref: CellRef, { source }: Place) =>
  holdsCell(range, ref.row, ref.col) && holdsCell(range, source.templateRow, source.cell.col);

const isKey = (region: RepeatedRegion | undefined, ref: CellRef | undefined) =>
  region?.keys?.some(({ row, col }) => row === ref?.row && col === ref.col) ?? false;

const keyOf = ({ row, col }: CellRef) => cellKey(row, col);

/** The indexes of a sheet: made when a formula asks for them first. */
export function indexesOf(cells: GridCells): () => RuntimeIndexes {
  let indexes: RuntimeIndexes | undefined;
  return () => {
    indexes ??= new RuntimeIndexes(cells);
    return indexes;
  };
}
