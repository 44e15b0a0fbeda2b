import { textOf } from '../../../kernel/frame/Column';
import type { CellRef } from '../../formula/syntax/index';
import type { FormulaPlace } from './choices';
import { chosen, DimensionLine } from './dimension';
import type { InstanceSet, Instances, OutputCell, RuntimeIndexes } from './instances';
import { lowerBound } from './instances';
import type { HierarchicalDescriptor, HierarchySegment } from './selectors';

/** References by the values around the formula: the year before, the last month, all quarters of a region. */
export class HierarchyReader {
  readonly #lines = new Map<Instances, DimensionLine>();

  constructor(readonly indexes: RuntimeIndexes) {}

  /** The cells that a selector means; none when it counts beyond the first or last value. */
  resolve(target: InstanceSet, ref: CellRef, descriptor: HierarchicalDescriptor, place: FormulaPlace): OutputCell[] {
    const { vertical, horizontal, layers = [] } = descriptor;
    if (layers.length > 1) return this.#resolveLayers(target, layers, place);
    const rows = vertical && this.#rowsOf(vertical, place, Boolean(horizontal));
    const columns = horizontal && this.#columnsOf(horizontal, ref, place);
    if (!columns) return (rows ?? []).flatMap((row) => instanceAt(target, row, place) ?? []);
    return (rows ?? [place.row]).flatMap((row) =>
      columns.flatMap((col) => target.onRow(row).filter((cell) => cell.col === col)),
    );
  }

  /** The values of a dimension; nothing for a template cell that stands nowhere. */
  lineOf(dimension: CellRef): DimensionLine | undefined {
    const instances = this.indexes.of(dimension)?.places[0];
    if (!instances) return undefined;
    let line = this.#lines.get(instances);
    if (!line) {
      line = new DimensionLine(instances);
      this.#lines.set(instances, line);
    }
    return line;
  }

  #rowsOf({ dimension, offset }: HierarchySegment, place: FormulaPlace, isCrossed: boolean): number[] {
    const line = this.lineOf(dimension);
    if (!line) return [];
    const row = ownRow(place);
    if (!isCrossed) return line.rowsAt(row, offset);
    // Where a row and a column cross, the row is counted among all, whatever its outer values are.
    const items = line.items(() => true).map((item) => item.row);
    return chosen(items, offset, items.indexOf(row));
  }

  /** The output columns in which the referenced cell stands below the chosen values. */
  #columnsOf({ dimension, offset }: HierarchySegment, ref: CellRef, { col }: FormulaPlace): number[] {
    const heads = (this.indexes.of(dimension)?.places ?? [])
      .flatMap(({ source, rows }) => (rows.length > 0 ? [{ row: rows[0]!, col: source.col }] : []))
      .filter((head) => textOf(this.indexes.valueAt(head)) !== '')
      .sort((one, other) => one.col - other.col);
    const current = heads.findLast((head) => head.col <= col);
    const values = [...new Set(heads.map((head) => textOf(this.indexes.valueAt(head))))];
    const headsOf = (value: string | undefined) =>
      heads.filter((head) => value !== undefined && textOf(this.indexes.valueAt(head)) === value);
    let found = chosen(heads, offset, undefined);
    if (offset?.type === 'relative') {
      const own = current && textOf(this.indexes.valueAt(current));
      const position = headsOf(own).indexOf(current!);
      const entries = current ? headsOf(values[values.indexOf(own!) + offset.value]) : [];
      found = entries.length > 0 ? [entries[Math.min(position, entries.length - 1)]!] : [];
    }
    return found.map((head) => head.col + ref.col - dimension.col);
  }

  /** Each layer but the last chooses a value, and the next one counts among its rows alone. */
  #resolveLayers(target: InstanceSet, layers: readonly HierarchySegment[], place: FormulaPlace): OutputCell[] {
    const own = ownRow(place);
    const first = this.lineOf(layers[0]!.dimension);
    if (!first) return [];
    let candidates: ReadonlySet<number> | undefined;
    for (const [depth, { dimension, offset }] of layers.entries()) {
      const line = this.lineOf(dimension);
      if (!line || !offset) return [];
      const items = line.items((row) => candidates?.has(row) ?? first.sharesOuter(row, own));
      const ownText = line.items((row) => row === own)[0]?.text;
      if (depth === layers.length - 1) {
        const here = items.findIndex(({ row }) => row === own);
        // Among the rows of another year the own month is found by its name.
        const current = here >= 0 ? here : items.findIndex(({ text }) => text === ownText);
        return chosen(items, offset, current < 0 ? undefined : current).flatMap(
          ({ row }) => instanceAt(target, row, place) ?? [],
        );
      }
      const values = [...new Set(items.map(({ text }) => text))];
      const current = ownText === undefined ? -1 : values.indexOf(ownText);
      const [value] = chosen(values, offset, current < 0 ? undefined : current);
      candidates = new Set(items.filter(({ text }) => text === value).map(({ row }) => row));
    }
    return [];
  }
}

/** A row below a group stands where its group begins. */
const ownRow = ({ row, source, item }: FormulaPlace): number => source.filling?.closes?.starts[item] ?? row;

/** The instance on a row, in the formula's own column key where it has one; below a group, the one that closes it. */
function instanceAt(target: InstanceSet, row: number, { source }: FormulaPlace): OutputCell | undefined {
  const copy = source.filling?.colKeys?.record;
  const inCopy = target.places.filter(({ source: { filling } }) => filling?.colKeys?.record === copy);
  const { rows, items, source: found } = (inCopy[0] ?? target.places[0])!;
  const place = lowerBound(rows, row);
  const at = rows[place];
  if (at === undefined) return undefined;
  const closes = found.filling?.closes;
  const isOwn = at === row || (closes !== undefined && closes.starts[items[place]!]! <= row);
  return isOwn ? { row: at, col: found.col } : undefined;
}
