/*
 * Finds values in lists and tables, and cuts, turns, sorts or thins out tables. The searches share
 * three helpers that give a place from 0, or -1 for nothing found: one for equal values, one for
 * the last value within a bound, one for the closest value in any order. Callers turn that place
 * into a row, a number from 1 or an error. VLOOKUP and HLOOKUP take one path, HLOOKUP with its
 * table turned first. Shared lists are searched by an index where the wanted text allows it.
 */
import { compare } from '../evaluate/operators';
import { flat, isShared, lineOf, perList, rowsOf, share } from '../lists';
import { errors, flag, isEmpty, isList, number, type Value, whole } from '../values';
import { type LibraryFunction, ofFirstValue, ofLists, optional } from './adapter';
import { hasPattern, Pattern } from './patterns';

type Rows = readonly (readonly Value[])[];

/** Exactly this value; a text may be a pattern. Empty cells equal nothing that is looked for. */
function equalTo(wanted: Value): (value: Value) => boolean {
  // Built once and used for every value of the search. A pattern meets texts only, never numbers.
  const pattern = typeof wanted === 'string' && hasPattern(wanted) ? new Pattern(wanted) : undefined;
  return pattern
    ? (value) => typeof value === 'string' && pattern.test(value)
    : (value) => !isEmpty(value) && !(value instanceof Error) && compare(value, wanted) === 0;
}

/** The first places of texts and numbers, for lists that are searched again and again. */
const firstPlaces = perList((values) => {
  const places = new Map<Value, number>();
  for (const [place, value] of values.entries()) {
    const key = typeof value === 'string' ? value.toLowerCase() : value;
    // The first place stays for repeated values, as a scan from the start would find it: "A", "b",
    // "a" gives 0 for "a" and 1 for "b".
    if (!places.has(key)) places.set(key, place);
  }
  return places;
});

function exactPlace(wanted: Value, values: readonly Value[]): number {
  if (isEmpty(wanted)) return -1;
  // The index knows whole texts in small letters, so a pattern has to go through the values one by
  // one.
  if (typeof wanted === 'string' && !hasPattern(wanted) && isShared(values)) {
    const place = firstPlaces(values).get(wanted.toLowerCase());
    if (place !== undefined) return place;
  }
  // Also reached when the index has no such text. The index keeps kinds apart, so a wanted "5"
  // misses the number 5 there, and `compare` has the last word.
  return values.findIndex(equalTo(wanted));
}

/** The last value that isn't past the wanted one. Errors and values of another kind are passed over. */
function nearestPlace(wanted: Value, values: readonly Value[], isWithin = (order: number) => order <= 0): number {
  // Goes from the end and stops at the first value within the bound, so the list must be in order:
  // 25 in 10, 20, 30 gives place 1. For a falling list callers pass the opposite bound: 25 in 30,
  // 20, 10 gives place 0.
  return values.findLastIndex((value) => typeof value === typeof wanted && isWithin(compare(value, wanted)));
}

/**
 * The column of a shared table is shared as well, which lets `exactPlace` use its index for it.
 */
const firstColumn = perList((rows) => {
  const column = (rows as Rows).map(([value]) => value);
  return isShared(rows) ? share(column) : column;
});

function lookUp(wanted: Value, rows: Rows, column: number, isNearest: boolean): Value {
  if (wanted instanceof Error) return wanted;
  if (column < 1) return errors.value;
  const values = firstColumn(rows as readonly Value[]);
  // A place of -1 gives no row, which becomes `errors.na` below. A column past the end is reported
  // only once a row is found.
  const row = rows[isNearest ? nearestPlace(wanted, values) : exactPlace(wanted, values)];
  if (!row) return errors.na;
  return column <= row.length ? row[column - 1] : errors.ref;
}

/**
 * The first row sets the width: cells missing from shorter rows become undefined, and those beyond
 * it in longer rows are dropped. No rows give no rows.
 */
const transpose = (rows: Rows): Rows => (rows[0] ?? []).map((_, column) => rows.map((row) => row[column]));

/** A row, a column or a cell of a list; 0 means all of them. A list of one row or column needs one number only. */
function choose(list: Value, row: number, column: number | undefined): Value {
  if (row < 0 || (column ?? 0) < 0) return errors.value;
  // With one number, a single line is counted along its length: 2 in 10, 20, 30 gives 20, whether
  // it lies across or down. A table with several rows and columns falls through, and the number
  // picks a whole row.
  if (column === undefined) {
    const line = isList(list) && !list.some(isList) ? list : lineOf(rowsOf(list));
    if (line && row > 0) return row <= line.length ? line[row - 1] : errors.ref;
  }
  const rows = rowsOf(list);
  // A row past the end leaves an empty slice, which gives `errors.ref` on the next line.
  const chosen = row === 0 ? rows : rows.slice(row - 1, row);
  if (chosen.length === 0 || (column ?? 0) > chosen[0]!.length) return errors.ref;
  const cells = column ? chosen.map((line) => [line[column - 1]]) : chosen;
  // Only a row and a column together give a bare cell; otherwise the result stays a table, even
  // with one row.
  return row && column ? cells[0]![0] : cells;
}

/**
 * By XLOOKUP's match mode: 1 accepts larger values, -1 smaller ones. Other modes find no entry
 * here, so only an equal value will do.
 */
const NEAREST: Record<string, (order: number) => boolean> = { 1: (order) => order >= 0, '-1': (order) => order <= 0 };

/** The place nearest to a value on one side, wherever it stands in the list. */
function closestPlace(wanted: Value, values: readonly Value[], isWithin: (order: number) => boolean): number {
  let closest = -1;
  for (const [place, value] of values.entries()) {
    if (typeof value !== typeof wanted || !isWithin(compare(value, wanted))) continue;
    // The turned sign asks whether this value lies between the wanted one and the closest so far.
    // For 25 in 40, 10, 30 with larger values allowed, 40 is taken, 10 is skipped and 30 replaces
    // 40. Of equal values the later one stays.
    if (closest < 0 || isWithin(-compare(value, values[closest]))) closest = place;
  }
  return closest;
}

export const lookup = {
  ...ofFirstValue({
    VLOOKUP: (wanted, table, column, isNearest) =>
      lookUp(wanted, rowsOf(table), whole(column), optional(isNearest, flag, true)),
    HLOOKUP: (wanted, table, row, isNearest) =>
      lookUp(wanted, transpose(rowsOf(table)), whole(row), optional(isNearest, flag, true)),
    // Without a type, the last value up to the wanted one is taken, which needs a rising list; a
    // negative type needs a falling one.
    MATCH: (wanted, list, type) => {
      if (wanted instanceof Error) return wanted;
      const code = optional(type, number, 1);
      const values = flat(list);
      const place =
        code === 0
          ? exactPlace(wanted, values)
          : nearestPlace(wanted, values, code > 0 ? undefined : (order) => order >= 0);
      return place < 0 ? errors.na : place + 1;
    },
    LOOKUP: (wanted, list, results) => {
      if (wanted instanceof Error) return wanted;
      const rows = rowsOf(list);
      // A table wider than it is high is searched along its first row, any other down its first
      // column. Without separate results, the answer comes from the opposite edge.
      const isWide = (rows[0]?.length ?? 0) > rows.length;
      const table = isWide ? transpose(rows) : rows;
      const place = nearestPlace(wanted, firstColumn(table as readonly Value[]));
      if (place < 0) return errors.na;
      return results === undefined ? table[place]!.at(-1) : (flat(results)[place] ?? errors.na);
    },
    XLOOKUP: (wanted, list, results, otherwise, matchMode, searchMode) => {
      if (wanted instanceof Error) return wanted;
      const values = flat(list);
      const isBackward = optional(searchMode, number, 1) < 0;
      const nearest = NEAREST[optional(matchMode, number, 0)];
      const searched = isBackward ? values.toReversed() : values;
      let place = exactPlace(wanted, searched);
      if (place < 0 && nearest) place = closestPlace(wanted, searched, nearest);
      if (place < 0) return otherwise === undefined ? errors.na : otherwise;
      // Turns a place in the reversed list back into one of the given list: with four values, 0
      // becomes 3. The results below are in the given order.
      if (isBackward) place = values.length - 1 - place;
      const rows = rowsOf(results);
      // A single row of results for several searched values is read across, one cell for each
      // value; otherwise the place names a row.
      const isAcross = rows.length === 1 && values.length > 1;
      const line = isAcross ? rows.map((row) => row[place]) : (rows[place] ?? []);
      return line.length === 1 ? line[0] : [line];
    },
  }),
  ...ofLists({
    INDEX: (list, row, column) => {
      if (list instanceof Error) return list;
      return choose(list, whole(row), column === undefined ? undefined : whole(column));
    },
    /** With a list of numbers the choices become the columns of a table. */
    CHOOSE: (index, ...choices) => {
      // Choices count from 1, so 0 or a number past the last choice finds nothing and gives
      // `errors.value`.
      if (!isList(index)) return choices[whole(index) - 1] ?? errors.value;
      const places = flat(index).map(whole);
      if (places.some((place) => place < 1 || place > choices.length)) return errors.value;
      const columns = places.map((place) => choices[place - 1]);
      const lists = columns.map((column) => (isList(column) ? flat(column) : undefined));
      const length = Math.max(1, ...lists.map((list) => list?.length ?? 1));
      // The longest list sets the height. Shorter lists are filled with empty texts, while a
      // single value is repeated in each row: 1, 2 beside "x" gives the rows 1, "x" and 2, "x".
      return Array.from({ length }, (_, row) =>
        columns.map((column, place) => (lists[place] ? (lists[place][row] ?? '') : column)),
      );
    },
    /** Both take the reference, not its value: the evaluation answers for them. */
    ROW: () => errors.value,
    COLUMN: () => errors.value,
    ROWS: (list) => (list instanceof Error ? list : rowsOf(list).length),
    COLUMNS: (list) => (list instanceof Error ? list : (rowsOf(list)[0]?.length ?? 0)),
    TRANSPOSE: (list) => transpose(rowsOf(list)),
    SORT: (list, index, order, isByColumn) => {
      // Sorting columns is done by turning the table, sorting its rows and turning it back, so the
      // index then names a row.
      const isAcross = optional(isByColumn, flag, false);
      const rows = isAcross ? transpose(rowsOf(list)) : rowsOf(list);
      const place = optional(index, whole, 1) - 1;
      const sign = optional(order, number, 1);
      if (!rows[0] || place < 0 || place >= rows[0].length || Math.abs(sign) !== 1) return errors.value;
      // Works on a copy, leaving the given rows as they are; rows with equal cells keep their
      // order.
      const sorted = rows.toSorted((one, other) => sign * compareCells(one[place], other[place]));
      return isAcross ? transpose(sorted) : sorted;
    },
    UNIQUE: (list) => {
      const seen = new Set<string>();
      return rowsOf(list).filter((row) => {
        // The whole row is the key, with texts in small letters and kinds kept apart: "A" and "a"
        // are the same, 1 and "1" are not. The first row of equals stays as it is written.
        const key = JSON.stringify(row.map((value) => (typeof value === 'string' ? value.toLowerCase() : value)));
        return !seen.has(key) && seen.add(key);
      });
    },
  }),
} satisfies Record<string, LibraryFunction>;

/** Empty cells come last, as in every sorted list. */
const compareCells = (one: Value, other: Value) =>
  isEmpty(one) || isEmpty(other) ? Number(isEmpty(one)) - Number(isEmpty(other)) : compare(one, other);
