import type { CellValue, Rect } from '../../contracts/sheet';
import { type CellSource, FilledCell } from './layouts/cell';
import type { FieldRef, RegionPlan } from './records';

/** The cells that a template row has in the output, from left to right. Every row made from it shares them. */
export interface RowShape {
  templateRow: number;
  sources: readonly CellSource[];
}

interface ShapeRows {
  shape: RowShape;
  rows: Int32Array;
  items: Int32Array;
}

/** A region that stands once for each value of a key, and the first output row of each copy. */
export interface RepeatedRegion {
  range: Rect;
  starts: readonly number[];
  plan?: RegionPlan;
  /** The template cells whose values tell the copies apart. */
  keys?: readonly FieldRef[];
}

const FIRST_ROOM = 1024;

/** A list of whole numbers that grows. What nobody has set is 0. */
class Numbers {
  #values: Int32Array = new Int32Array(FIRST_ROOM);

  at(place: number): number {
    return this.#values[place] ?? 0;
  }

  set(place: number, value: number): void {
    if (place >= this.#values.length) this.reserve(place + 1);
    this.#values[place] = value;
  }

  /** Makes room for so many, and for some more. */
  reserve(count: number): void {
    if (count <= this.#values.length) return;
    const longer = new Int32Array(Math.max(count + FIRST_ROOM, this.#values.length * 2));
    longer.set(this.#values);
    this.#values = longer;
  }

  /** The first of them, in a list that may be given away. */
  slice(count: number): Int32Array {
    return this.#values.slice(0, count);
  }

  static of(values: Int32Array): Numbers {
    const numbers = new Numbers();
    numbers.#values = values;
    return numbers;
  }
}

/** What a grid has noted, as plain data. */
export interface GridNotes {
  rowCount: number;
  shapes: readonly RowShape[];
  repeated: readonly RepeatedRegion[];
  latest: Int32Array;
  former: Int32Array;
  shapeOf: Int32Array;
  itemOf: Int32Array;
}

/**
 * The cells of a finished sheet. It notes only which shape and which item made each output row, and makes a cell when
 * somebody reads it.
 */
export class GridCells {
  /** One more than the last row with a cell. */
  rowCount = 0;
  colCount = 0;
  readonly repeated: RepeatedRegion[] = [];
  /** Completes a cell that somebody reads: binds its formula, and lays styles over it that follow values. */
  finish?: (cell: FilledCell) => void;
  readonly #shapes: RowShape[] = [];
  readonly #numbers = new Map<RowShape, number>();
  /** Side by side, several shapes may share a row: each entry names the one that was there before it. 0 is none. */
  #latest = new Numbers();
  #former = new Numbers();
  #shapeOf = new Numbers();
  #itemOf = new Numbers();
  #byShape: readonly ShapeRows[] | undefined;
  #entries = 0;
  #size = 0;

  /** Writes the cells of a shape into an output row, filled from one item of the data. */
  putRow(row: number, shape: RowShape, item = 0): void {
    this.#put(row, this.#numberOf(shape), item);
    this.#size += shape.sources.length;
  }

  /** The same for each of the first items, whose shapes stand one below the other. */
  putRows(first: number, shapes: readonly RowShape[], items: number): void {
    const numbers = shapes.map((shape) => this.#numberOf(shape));
    const count = items * numbers.length;
    for (const list of [this.#shapeOf, this.#itemOf]) list.reserve(this.#entries + 1 + count);
    this.#latest.reserve(first + count);
    let row = first;
    for (let item = 0; item < items; item++) for (const number of numbers) this.#put(row++, number, item);
    for (const { sources } of shapes) this.#size += sources.length * items;
  }

  #numberOf(shape: RowShape): number {
    let number = this.#numbers.get(shape);
    if (number === undefined) {
      number = this.#shapes.push(shape) - 1;
      this.#numbers.set(shape, number);
      this.colCount = Math.max(this.colCount, (shape.sources.at(-1)?.col ?? -1) + 1);
    }
    return number;
  }

  #put(row: number, shape: number, item: number): void {
    const entry = ++this.#entries;
    this.#byShape = undefined;
    this.#shapeOf.set(entry, shape);
    this.#itemOf.set(entry, item);
    // Hardly a row has several shapes: the list of those before is as long as it has to be.
    const former = this.#latest.at(row);
    if (former > 0) this.#former.set(entry, former);
    this.#latest.set(row, entry);
    if (row >= this.rowCount) this.rowCount = row + 1;
  }

  /** Notes where the lines of a group begin. Inner groups come before those around them. */
  addRepeated({ starts, ...region }: RepeatedRegion): void {
    const known = this.repeated.find(({ plan }) => plan === region.plan);
    // A region that is repeated itself has the same groups in each of its copies.
    if (known) known.starts = [...known.starts, ...starts];
    else this.repeated.push({ ...region, starts });
  }

  get shapes(): readonly RowShape[] {
    return this.#shapes;
  }

  /** The shapes that made a row and their items, the latest first. */
  *shapesOf(row: number): Iterable<[shape: RowShape, item: number]> {
    for (let entry = this.#latest.at(row); entry > 0; entry = this.#former.at(entry)) {
      yield [this.#shapes[this.#shapeOf.at(entry)]!, this.#itemOf.at(entry)];
    }
  }

  /** What a cell shows; nothing for a formula, whose value is not known yet. */
  valueAt(row: number, col: number): CellValue {
    for (const [{ sources }, item] of this.shapesOf(row)) {
      const source = sources.find((candidate) => candidate.col === col);
      if (source) return source.textOf(source.recordOf(item));
    }
    return undefined;
  }

  /** One cell, complete. */
  fill(source: CellSource, row: number, item: number): FilledCell {
    const cell = new FilledCell(source, row, item);
    this.finish?.(cell);
    return cell;
  }

  /** The template row that a row was made from first; rows without cells follow the one above them. */
  templateRowOf(row: number): number {
    let filled = row;
    while (filled > 0 && this.#latest.at(filled) === 0) filled--;
    let entry = this.#latest.at(filled);
    while (this.#former.at(entry) > 0) entry = this.#former.at(entry);
    return this.#shapes[this.#shapeOf.at(entry)]?.templateRow ?? 0;
  }

  /** For each shape the rows that it has made, from top to bottom, and their items. */
  rowsByShape(): readonly ShapeRows[] {
    this.#byShape ??= this.#readRowsByShape();
    return this.#byShape;
  }

  #readRowsByShape(): ShapeRows[] {
    const counts = new Int32Array(this.#shapes.length);
    for (let entry = 1; entry <= this.#entries; entry++) counts[this.#shapeOf.at(entry)]!++;
    const found = this.#shapes.map((shape, number) => {
      const size = counts[number]!;
      return { shape, rows: new Int32Array(size), items: new Int32Array(size) };
    });
    counts.fill(0);
    for (let row = 0; row < this.rowCount; row++) {
      for (let entry = this.#latest.at(row); entry > 0; entry = this.#former.at(entry)) {
        const number = this.#shapeOf.at(entry);
        const place = counts[number]!++;
        found[number]!.rows[place] = row;
        found[number]!.items[place] = this.#itemOf.at(entry);
      }
    }
    return found;
  }

  /** The cells that may be nodes of a tree. */
  *treeCells(): Iterable<FilledCell> {
    if (!this.#shapes.some(({ sources }) => sources.some(({ isNode }) => isNode))) return;
    for (let row = 0; row < this.rowCount; row++) {
      for (const [{ sources }, item] of this.shapesOf(row)) {
        for (const source of sources) if (source.isNode) yield this.fill(source, row, item);
      }
    }
  }

  get size(): number {
    return this.#size;
  }

  get notes(): GridNotes {
    const count = this.#entries + 1;
    return {
      rowCount: this.rowCount,
      shapes: this.#shapes,
      repeated: this.repeated,
      latest: this.#latest.slice(this.rowCount),
      former: this.#former.slice(count),
      shapeOf: this.#shapeOf.slice(count),
      itemOf: this.#itemOf.slice(count),
    };
  }

  /** The same grid from its notes. No row is added to it any more. */
  static of({ rowCount, shapes, repeated, latest, former, shapeOf, itemOf }: GridNotes): GridCells {
    const grid = new GridCells();
    grid.rowCount = rowCount;
    grid.#shapes.push(...shapes);
    grid.repeated.push(...repeated);
    grid.#latest = Numbers.of(latest);
    grid.#former = Numbers.of(former);
    grid.#shapeOf = Numbers.of(shapeOf);
    grid.#itemOf = Numbers.of(itemOf);
    grid.#entries = shapeOf.length - 1;
    for (const { sources } of shapes) grid.colCount = Math.max(grid.colCount, (sources.at(-1)?.col ?? -1) + 1);
    return grid;
  }
}
