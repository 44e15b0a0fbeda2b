import type { ColumnCodes } from '../../../kernel/frame/Column';
import { groupRows } from '../../../kernel/frame/Groupby';
import type { CellSource } from '../layouts/cell';
import { type Instances, lowerBound } from './instances';
import type { ReferenceOffset } from './selectors';

/** Lists of numbers, one after the other: the members of group 3 stand between `starts[3]` and `starts[4]`. */
interface Lists {
  starts: Int32Array;
  members: Int32Array;
}

function listsOf(groups: Int32Array, count: number, isMember: (place: number) => boolean): Lists {
  const starts = new Int32Array(count + 1);
  groups.forEach((group, place) => {
    if (isMember(place)) starts[group + 1]!++;
  });
  for (let group = 0; group < count; group++) starts[group + 1]! += starts[group]!;
  const next = starts.slice();
  const members = new Int32Array(starts[count]!);
  groups.forEach((group, place) => {
    if (isMember(place)) members[next[group]!++] = place;
  });
  return { starts, members };
}

const lengthOf = ({ starts }: Lists, group: number) => starts[group + 1]! - starts[group]!;

/** The member at a position, the last one for a position behind it. */
const memberAt = ({ starts, members }: Lists, group: number, position: number) =>
  members[Math.min(starts[group]! + position, starts[group + 1]! - 1)];

/** Rows or columns that show a value, and the values among them in the order in which they first stand. */
export interface Items {
  lines: readonly number[];
  /** What each of them shows. */
  texts: readonly string[];
  values: readonly string[];
  byValue: ReadonlyMap<string, { rank: number; lines: readonly number[] }>;
}

export function itemsOf(lines: readonly number[], textAt: (line: number) => string): Items {
  const filled = lines.filter((line) => textAt(line) !== '');
  const texts = filled.map(textAt);
  const byValue = new Map<string, { rank: number; lines: number[] }>();
  texts.forEach((text, place) => {
    const known = byValue.get(text);
    if (known) known.lines.push(filled[place]!);
    else byValue.set(text, { rank: byValue.size, lines: [filled[place]!] });
  });
  return { lines: filled, texts, values: [...byValue.keys()], byValue };
}

/**
 * The values of a dimension down its rows, within the dimensions left of it. Formulas ask it for the value before, the
 * first or the last one. It is read once for all of them.
 */
export class DimensionLine {
  readonly #rows: Int32Array;
  readonly #isEmpty: (place: number) => boolean;
  /** For each row the group of its outer values, and within that the group of its own value. */
  readonly #outerOf: Int32Array;
  readonly #valueOf: Int32Array;
  /** The rows of each outer group, the values in it, and the rows of each value. */
  readonly #outer: Lists;
  readonly #values: Lists;
  readonly #entries: Lists;
  readonly #texts: (place: number) => string;
  readonly #rowsOfOuter = new Map<number, readonly number[]>();
  #filled: readonly number[] | undefined;

  constructor({ source, shape, rows, items }: Instances) {
    this.#rows = rows;
    const own = codesOf(source, items);
    const parents = parentsOf(source, shape.sources, items);
    const outer = groupRows(parents, rows.length);
    const values = groupRows([...parents, own], rows.length);
    const empty = own.texts.indexOf('');
    this.#texts = (place) => own.texts[own.codes[place]!]!;
    this.#isEmpty = (place) => own.codes[place] === empty;
    this.#outerOf = outer.of;
    this.#valueOf = values.of;
    const isItem = (place: number) => !this.#isEmpty(place);
    this.#outer = listsOf(outer.of, outer.count, isItem);
    this.#entries = listsOf(values.of, values.count, isItem);
    const outerOfValue = values.firstRows.map((place) => outer.of[place]!);
    this.#values = listsOf(outerOfValue, outer.count, (value) => lengthOf(this.#entries, value) > 0);
  }

  #placeOf(row: number): number | undefined {
    const place = lowerBound(this.#rows, row);
    return this.#rows[place] === row && !this.#isEmpty(place) ? place : undefined;
  }

  #rankOf(place: number): number {
    const { starts, members } = this.#values;
    const outer = this.#outerOf[place]!;
    return lowerBound(members.subarray(starts[outer], starts[outer + 1]), this.#valueOf[place]!);
  }

  /** Which value a row stands at, from 1. */
  ordinal(row: number): number {
    const place = this.#placeOf(row);
    return place === undefined ? 1 : this.#rankOf(place) + 1;
  }

  /** The rows that an offset means, seen from a row. A relative one counts values, and keeps the place within them. */
  rowsAt(row: number, offset: ReferenceOffset | undefined): readonly number[] {
    if (offset?.type !== 'relative') return chosen(this.rowsBeside(row), offset, undefined);
    const place = this.#placeOf(row);
    if (place === undefined) return [];
    const outer = this.#outerOf[place]!;
    const rank = this.#rankOf(place) + offset.value;
    if (!(rank >= 0 && rank < lengthOf(this.#values, outer))) return [];
    const value = this.#valueOf[place]!;
    const position = lowerBound(this.#entries.members.subarray(this.#entries.starts[value]), place);
    const target = memberAt(this.#entries, memberAt(this.#values, outer, rank)!, position);
    return [this.#rows[target!]!];
  }

  /** The group of rows that agree with this one in everything left of the dimension. */
  outerOf(row: number): number {
    return this.#outerOf[Math.min(lowerBound(this.#rows, row), this.#rows.length - 1)]!;
  }

  /** The rows of that group that have a value: one list for all who ask. */
  rowsBeside(row: number): readonly number[] {
    const outer = this.outerOf(row);
    let rows = this.#rowsOfOuter.get(outer);
    if (!rows) {
      const { starts, members } = this.#outer;
      rows = Array.from(members.subarray(starts[outer], starts[outer + 1]), (member) => this.#rows[member]!);
      this.#rowsOfOuter.set(outer, rows);
    }
    return rows;
  }

  /** All rows that have a value. */
  get rows(): readonly number[] {
    this.#filled ??= Array.from(this.#rows).filter((_, place) => !this.#isEmpty(place));
    return this.#filled;
  }

  /** What a row shows; the empty text where it shows nothing. */
  textAt(row: number): string {
    const place = this.#placeOf(row);
    return place === undefined ? '' : this.#texts(place);
  }
}

/** What an offset chooses of a list: all without one, else the entry that it counts to, if there is one. */
export function chosen<Entry>(
  entries: readonly Entry[],
  offset: ReferenceOffset | undefined,
  current: number | undefined,
): readonly Entry[] {
  if (!offset) return entries;
  const from = { absolute: -1, 'absolute-reverse': entries.length, relative: current ?? Number.NaN }[offset.type];
  const entry = entries[offset.type === 'absolute-reverse' ? from - offset.value : from + offset.value];
  return entry === undefined ? [] : [entry];
}

function codesOf(source: CellSource, items: Int32Array): ColumnCodes {
  if (!source.value) return { codes: new Int32Array(items.length), texts: [String(source.cell.text ?? '')] };
  const { codes, texts } = source.value.codes;
  return { codes: Int32Array.from(items, (item) => codes[source.recordOf(item)]!), texts };
}

/**
 * The dimensions that hold another one: those left of it whose values are merged, or where none is, those whose values
 * repeat. Numbers repeat by chance, so that measures are never among them.
 */
function parentsOf(source: CellSource, sources: readonly CellSource[], items: Int32Array): ColumnCodes[] {
  const left = sources.filter(
    ({ col, cell }) => col < source.col && cell.binding && cell.binding.role !== 'measure' && !cell.formula,
  );
  const merged = left.filter(({ cell }) => cell.binding!.merge);
  if (merged.length > 0) return merged.map((parent) => codesOf(parent, items));
  return left.map((parent) => codesOf(parent, items)).filter(hasRepeats);
}

function hasRepeats({ codes, texts }: ColumnCodes): boolean {
  const seen = new Set<number>();
  return codes.some((code) => texts[code] !== '' && seen.size === seen.add(code).size);
}
