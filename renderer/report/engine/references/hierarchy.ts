import type { Rect } from '../../../contracts/sheet';
import { textOf } from '../../../kernel/frame/Column';
import type { CellRef } from '../../formula/syntax/index';
import { allRows } from '../data/sort';
import type { FormulaPlace } from './choices';
import { chosen, DimensionLine, type Items, itemsOf } from './dimension';
import {
  type InstanceSet,
  type Instances,
  instanceAt,
  lowerBound,
  type OutputCell,
  type RuntimeIndexes,
  rangesOf,
  rangesOfCells,
} from './instances';
import type { HierarchicalDescriptor, HierarchySegment } from './selectors';

/** References by the values around the formula: the year before, the last month, all quarters of a region. */
export class HierarchyReader {
  readonly #lines = new Map<Instances, DimensionLine>();
  /** The same of cards, whose lines are their items. */
  readonly #cards = new Map<Instances, DimensionLine>();
  /** The heads of the columns that a dimension repeats to the right. */
  readonly #heads = new Map<InstanceSet, Items>();
  /** Where the layers of references have led: the items of a layer, by the values chosen before it. */
  readonly #layers = new Map<string, Items>();
  /** What lists of rows mean for a reference: the same list for many formulas. */
  readonly #sets = new WeakMap<readonly number[], Map<string, readonly Rect[]>>();

  constructor(readonly indexes: RuntimeIndexes) {}

  /** The cells that a selector means; none when it counts beyond the first or last value. */
  resolve(target: InstanceSet, ref: CellRef, descriptor: HierarchicalDescriptor, place: FormulaPlace): readonly Rect[] {
    const { vertical, horizontal, layers = [] } = descriptor;
    if (layers.length > 1) return this.#rangesOf(this.#resolveLayers(layers, place), target, place);
    const inOtherGroup = vertical && !horizontal && this.#besideInGroup(ref, vertical, place);
    if (inOtherGroup) return inOtherGroup;
    const rows = vertical ? this.#rowsOf(vertical, place, Boolean(horizontal)) : [place.row];
    const columns = horizontal && this.#columnsOf(horizontal, ref, place);
    return this.#rangesOf(rows, target, place, columns);
  }

  /**
   * A group's value may stand above its lines. The value before then means the line at the same place of the group before;
   * nothing where the value stands beside the formula.
   */
  #besideInGroup(ref: CellRef, { dimension, offset }: HierarchySegment, place: FormulaPlace) {
    const heads = this.indexes.inCopy(dimension, dimension, place);
    if (offset?.type !== 'relative' || !heads || heads.onRow(place.row).length > 0) return undefined;
    const [row] = this.lineOf(dimension, place)?.rowsAt(heads.rows[0]!, offset) ?? [];
    const found = row === undefined ? undefined : this.indexes.inCopy(ref, dimension, place, row);
    if (!found) return [];
    const own = this.indexes.inCopy(ref, dimension, place)?.besides(place.source).rows ?? [];
    const position = lowerBound(own, place.row);
    const other = found.besides(place.source);
    if (own[position] !== place.row) return rangesOf(other);
    const line = other.rows[Math.min(position, other.rows.length - 1)]!;
    return rangesOf(other, line, line + 1);
  }

  /** The values of a dimension around a formula; nothing for a template cell that stands nowhere. `outer`: the first layer. */
  lineOf(dimension: CellRef, place: FormulaPlace, outer = dimension): DimensionLine | undefined {
    const instances = this.indexes.near(dimension, place, outer)?.places[0];
    if (!instances) return undefined;
    let line = this.#lines.get(instances);
    if (!line) {
      line = new DimensionLine(instances);
      this.#lines.set(instances, line);
    }
    return line;
  }

  /** Which value of its dimension a formula stands at, from 1. Cards count one after the other, also side by side. */
  ordinal(dimension: CellRef, { row }: OutputCell, place: FormulaPlace): number {
    const instances = this.indexes.near(dimension, place, dimension)?.places[0];
    const { filling } = instances?.source ?? {};
    if (!instances || !filling?.keyedByItem || filling.plan !== place.source.filling?.plan) {
      return this.lineOf(dimension, place)?.ordinal(row) ?? 1;
    }
    let cards = this.#cards.get(instances);
    if (!cards) {
      const items = allRows(filling.frame.rowCount);
      cards = new DimensionLine({ ...instances, rows: items, items });
      this.#cards.set(instances, cards);
    }
    return cards.ordinal(place.item);
  }

  /** The instances on some rows: in the columns that are given, or in those of the formula's own copy. */
  #rangesOf(
    rows: readonly number[],
    target: InstanceSet,
    { source }: FormulaPlace,
    columns?: readonly number[],
  ): readonly Rect[] {
    const read = () =>
      rangesOfCells(
        rows.flatMap((row) =>
          columns
            ? columns.flatMap((col) => target.onRow(row).filter((cell) => cell.col === col))
            : (instanceAt(target.besides(source), row) ?? []),
        ),
      );
    if (rows.length < 2) return read();
    const sets = this.#sets.get(rows) ?? new Map<string, readonly Rect[]>();
    this.#sets.set(rows, sets);
    const { templateRow, cell, col } = target.besides(source).source;
    const key = [templateRow, cell.col, ...(columns ? ['in', ...columns] : [col])].join();
    const known = sets.get(key) ?? read();
    sets.set(key, known);
    return known;
  }

  #rowsOf({ dimension, offset }: HierarchySegment, place: FormulaPlace, isCrossed: boolean): readonly number[] {
    const line = this.lineOf(dimension, place);
    if (!line) return [];
    const row = ownRow(place);
    if (!isCrossed) return line.rowsAt(row, offset);
    // Where a row and a column cross, the row is counted among all, whatever its outer values are.
    return chosen(line.rows, offset, indexOf(line.rows, row));
  }

  /** The output columns in which the referenced cell stands below the chosen values. */
  #columnsOf({ dimension, offset }: HierarchySegment, ref: CellRef, { col }: FormulaPlace): readonly number[] {
    const instances = this.indexes.of(dimension);
    if (!instances) return [];
    const { lines, texts, values, byValue } = this.#headsOf(instances);
    const columnOf = (head: number) => head + ref.col - dimension.col;
    if (offset?.type !== 'relative') return chosen(lines, offset, undefined).map(columnOf);
    const current = lines.findLastIndex((head) => head <= col);
    const own = byValue.get(texts[current] ?? '');
    if (!own) return [];
    const others = byValue.get(values[own.rank + offset.value] ?? '')?.lines ?? [];
    const position = own.lines.indexOf(lines[current]!);
    return others
      .slice(0, position + 1)
      .slice(-1)
      .map(columnOf);
  }

  #headsOf(instances: InstanceSet): Items {
    let heads = this.#heads.get(instances);
    if (!heads) {
      const rowOf = new Map(instances.places.map(({ source, rows }) => [source.col, rows[0] ?? -1]));
      const cols = [...rowOf.keys()].sort((one, other) => one - other);
      heads = itemsOf(cols, (col) => textOf(this.indexes.valueAt({ row: rowOf.get(col)!, col })));
      this.#heads.set(instances, heads);
    }
    return heads;
  }

  /** Each layer but the last chooses a value, and the next one counts among its rows alone. */
  #resolveLayers(layers: readonly HierarchySegment[], place: FormulaPlace): readonly number[] {
    const own = ownRow(place);
    const first = this.lineOf(layers[0]!.dimension, place);
    if (!first) return [];
    let rows = first.rowsBeside(own);
    let path = `${rows[0]}`;
    for (const [depth, { dimension, offset }] of layers.entries()) {
      const line = this.lineOf(dimension, place, layers[0]!.dimension);
      if (!line || !offset) return [];
      path += `\0${dimension.row},${dimension.col}`;
      const items = this.#layers.get(path) ?? itemsOf(rows, (row) => line.textAt(row));
      this.#layers.set(path, items);
      const ownValue = items.byValue.get(line.textAt(own));
      if (depth === layers.length - 1) {
        // Among the rows of another year the own month is found by its name.
        const current = indexOf(items.lines, own) ?? indexOf(items.lines, ownValue?.lines[0]);
        return chosen(items.lines, offset, current);
      }
      const [value] = chosen(items.values, offset, ownValue?.rank);
      if (value === undefined) return [];
      path += `\0${value}`;
      rows = items.byValue.get(value)!.lines;
    }
    return [];
  }
}

/** The place of a row in an ascending list. */
function indexOf(rows: readonly number[], row: number | undefined): number | undefined {
  if (row === undefined) return undefined;
  const place = lowerBound(rows, row);
  return rows[place] === row ? place : undefined;
}

/** A row below a group stands where its group begins. */
const ownRow = ({ row, source, item }: FormulaPlace): number => source.filling?.closes?.starts[item] ?? row;
