/*
 * A small table library: `Frame` holds column names and rows, `Series` the cells of one column in
 * the same order. Operations look columns up by name through `place` and build a new frame.
 * `merge` and `group` both sort rows into groups by a text key from `keyOf`. Frames may share row
 * arrays with the frame they came from, so a row must never be written to.
 */
import { RefusedRequest } from '../http';
import type { Cell } from '../store';

/** A column by itself, or what is computed of columns. */
export class Series {
  constructor(readonly cells: Cell[]) {}

  map(change: (cell: Cell, place: number) => Cell): Series {
    return new Series(this.cells.map(change));
  }
}

/**
 * Drops empty cells before the conversion, because Number(null) would count as 0.
 */
const numbersIn = (cells: readonly Cell[]) => cells.filter((cell) => cell !== null).map(Number);

/** What becomes of the cells of a group. Empty ones don't count. */
export const totals: Record<string, (cells: readonly Cell[]) => Cell> = {
  // A group of empty cells adds up to 0, not null.
  sum: (cells) => numbersIn(cells).reduce((sum, cell) => sum + cell, 0),
  // Divides by the cells that count: 2, null and 4 give 6 / 2 = 3. With none, the divisor 1 avoids
  // 0 / 0 and the mean is 0.
  mean: (cells) =>
    totals.sum!(cells) === null ? null : (totals.sum!(cells) as number) / (numbersIn(cells).length || 1),
  count: (cells) => cells.filter((cell) => cell !== null).length,
  nunique: (cells) => new Set(cells.filter((cell) => cell !== null)).size,
  min: (cells) => extreme(cells, -1),
  max: (cells) => extreme(cells, 1),
  first: (cells) => cells.find((cell) => cell !== null) ?? null,
};

/**
 * Null has no place in this order; callers sort it out before.
 */
const compare = (one: Cell, other: Cell): number => (one === other ? 0 : one! < other! ? -1 : 1);

/**
 * The sign turns the comparison round: for the minimum of 3, null and 1, comparing 1 with 3 gives
 * -1, times -1 is above 0, so 1 wins. Only empty cells give null.
 */
const extreme = (cells: readonly Cell[], sign: number): Cell =>
  cells.reduce<Cell>(
    (best, cell) => (cell !== null && (best === null || sign * compare(cell, best) > 0) ? cell : best),
    null,
  );

/**
 * Groups come in the order of their first rows, and rows keep their order within a group.
 */
function groupBy(rows: readonly Cell[][], key: (row: Cell[]) => string): Map<string, Cell[][]> {
  const groups = new Map<string, Cell[][]>();
  for (const row of rows) {
    const group = groups.get(key(row));
    if (group) group.push(row);
    else groups.set(key(row), [row]);
  }
  return groups;
}

const MOST_ROWS = 1_000_000;

/**
 * JSON keeps 1 and "1" apart and shows where one cell ends. Null equals null here, so empty keys
 * match each other.
 */
const keyOf = (cells: readonly Cell[]) => JSON.stringify(cells);

/** A small data frame, for the scripts of the demo. It is never changed; each operation gives a new one. */
export class Frame {
  constructor(
    readonly columns: readonly string[],
    readonly rows: readonly Cell[][],
  ) {}

  /**
   * Refuses an unknown column, so the methods that call it never go on with the place -1.
   */
  place(column: unknown): number {
    const found = this.columns.indexOf(String(column));
    if (found < 0) throw new RefusedRequest(400, `KeyError: '${column}'`);
    return found;
  }

  column(name: unknown): Series {
    const place = this.place(name);
    return new Series(this.rows.map((row) => row[place] ?? null));
  }

  select(names: readonly unknown[]): Frame {
    const places = names.map((name) => this.place(name));
    return new Frame(
      names.map(String),
      this.rows.map((row) => places.map((place) => row[place] ?? null)),
    );
  }

  /**
   * Goes by place, so the mask must have been made from a frame with the same rows in the same
   * order. Null, 0 and empty text drop a row just as false does.
   */
  where(mask: Series): Frame {
    return new Frame(
      this.columns,
      this.rows.filter((_row, place) => mask.cells[place]),
    );
  }

  /**
   * A known column is replaced where it stands, a new one goes to the end. A single value fills
   * every row; a series that is too short leaves null.
   */
  with(name: string, value: Series | Cell): Frame {
    const cellAt = (place: number) => (value instanceof Series ? (value.cells[place] ?? null) : value);
    const known = this.columns.indexOf(name);
    if (known >= 0)
      return new Frame(
        this.columns,
        this.rows.map((row, place) => row.with(known, cellAt(place))),
      );
    return new Frame(
      [...this.columns, name],
      this.rows.map((row, place) => [...row, cellAt(place)]),
    );
  }

  /**
   * Looks up each own row's key in an index of the other frame and gives one row per match. Left
   * and outer also keep own rows without a match, right and outer add the other's unmatched rows
   * at the end. Any other `how` works as an inner join.
   */
  merge(other: Frame, left: readonly string[], right: readonly string[], how: string): Frame {
    const [own, others] = [left.map((name) => this.place(name)), right.map((name) => other.place(name))];
    // A key of the same name on both sides appears once, taken from this frame. Keys of different
    // names both stay.
    const isShared = (name: string, place: number) => others.includes(place) && left[others.indexOf(place)] === name;
    const taken = other.columns.flatMap((name, place) => (isShared(name, place) ? [] : [{ name, place }]));
    const index = groupBy(other.rows, (row) => keyOf(others.map((place) => row[place] ?? null)));
    const found = new Set<Cell[]>();
    let count = 0;
    const rows = this.rows.flatMap((row) => {
      const matches = index.get(keyOf(own.map((place) => row[place] ?? null))) ?? [];
      for (const match of matches) found.add(match);
      // Counted before the rows are laid out, so a join that explodes stops early: if each row has
      // 1000 matches, the 1001st is refused.
      count += matches.length;
      if (count > MOST_ROWS) throw new RefusedRequest(400, '结果超过一百万行');
      if (!matches.length && how !== 'left' && how !== 'outer') return [];
      // One empty match stands in for none, so the row appears once with null in the other's
      // columns.
      const sides = matches.length ? matches : [[]];
      return sides.map((match) => [...row, ...taken.map(({ place }) => match[place] ?? null)]);
    });
    if (how === 'right' || how === 'outer') {
      for (const row of other.rows) {
        if (found.has(row)) continue;
        // The key values move into this frame's key columns. A right row with the key 7 shows 7
        // there and null in the remaining own columns.
        const keys = this.columns.map((_name, place) =>
          own.includes(place) ? (row[others[own.indexOf(place)]!] ?? null) : null,
        );
        rows.push([...keys, ...taken.map(({ place }) => row[place] ?? null)]);
      }
    }
    // Names that both have are told apart as people know it.
    const isDouble = (name: string) => taken.some((one) => one.name === name) && this.columns.includes(name);
    // If both have `amount`, they become `amount_x` and `amount_y`. A shared key isn't in `taken`
    // and keeps its name.
    const names = this.columns.map((name) => (isDouble(name) ? `${name}_x` : name));
    return new Frame([...names, ...taken.map(({ name }) => (isDouble(name) ? `${name}_y` : name))], rows);
  }

  /**
   * One row per distinct key, sorted by the keys; a total keeps the name of its column. Empty keys
   * form a group of their own, and an empty `by` puts all rows into one.
   */
  group(by: readonly string[], aggregations: readonly { column: string; total: string }[]): Frame {
    const places = by.map((name) => this.place(name));
    const groups = groupBy(this.rows, (row) => keyOf(places.map((place) => row[place] ?? null)));
    const rows = [...groups.values()].map((group) => [
      ...places.map((place) => group[0]![place] ?? null),
      ...aggregations.map(({ column, total }) => {
        const place = this.place(column);
        const aggregate = totals[total];
        if (!aggregate) throw new RefusedRequest(400, `演示服务器不支持汇总方式 ${total}`);
        return aggregate(group.map((row) => row[place] ?? null));
      }),
    ]);
    const frame = new Frame([...by, ...aggregations.map(({ column }) => column)], rows);
    return frame.sort(
      by,
      by.map(() => true),
    );
  }

  /** Empty cells stay last. */
  sort(by: readonly string[], ascending: readonly boolean[]): Frame {
    const places = by.map((name) => this.place(name));
    const order = (one: Cell[], other: Cell[]) => {
      for (const [turn, place] of places.entries()) {
        const [first, second] = [one[place] ?? null, other[place] ?? null];
        // Returned before the direction is applied, so descending order doesn't bring empty cells
        // to the top. Two empty ones tie and the next column decides.
        if (first === null || second === null) return Number(first === null) - Number(second === null);
        const result = compare(first, second);
        if (result) return ascending[turn] === false ? -result : result;
      }
      return 0;
    };
    return new Frame(this.columns, this.rows.toSorted(order));
  }

  /**
   * Keeps the first row of each key with all its columns, even if only some are compared.
   */
  distinct(names: readonly string[] = this.columns): Frame {
    const places = names.map((name) => this.place(name));
    const seen = new Set<string>();
    const rows = this.rows.filter((row) => {
      const key = keyOf(places.map((place) => row[place] ?? null));
      // `add` returns the set, which is truthy, so a new key is noted and its row kept in one
      // expression.
      return !seen.has(key) && seen.add(key);
    });
    return new Frame(this.columns, rows);
  }

  rename(names: Map<unknown, unknown>): Frame {
    return new Frame(
      this.columns.map((name) => String(names.get(name) ?? name)),
      this.rows,
    );
  }

  /**
   * Puts the other's rows under these, matched by column name: a, b over b, c gives a, b, c, with
   * null where a frame lacks the column. Equal rows are not merged.
   */
  below(other: Frame): Frame {
    const columns = [...new Set([...this.columns, ...other.columns])];
    const spread = (frame: Frame) => {
      const places = columns.map((name) => frame.columns.indexOf(name));
      return frame.rows.map((row) => places.map((place) => row[place] ?? null));
    };
    return new Frame(columns, [...spread(this), ...spread(other)]);
  }
}
