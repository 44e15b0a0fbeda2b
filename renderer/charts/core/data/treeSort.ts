import type { DataFrame } from '../../../kernel/frame/DataFrame';
import { compareValues } from '../../../kernel/textOrder';
import { type SortSettings, sortDirection } from './columns';

/** The same rows with equal outer values together, each where it came first. */
export const gatherBy = (df: DataFrame, dimensions: readonly string[]): DataFrame =>
  df.iloc({
    rows: gather(
      [...Array(df.size).keys()],
      dimensions.map((id) => df.column(id)!.$data),
    ),
  });

function gather(rows: number[], [cells, ...inner]: readonly (readonly unknown[])[]): number[] {
  if (!cells || rows.length < 2) return rows;
  return [...groupBy(rows, cells).values()].flatMap((group) => gather(group, inner));
}

/**
 * Orders rows as a tree: the rows of one outer value stay together, and each level is sorted for itself or keeps the
 * order in which its values came. Sorted measures order the values of the innermost dimension, unless that is sorted
 * itself; without any sorted dimension, those of the outermost one by their totals.
 */
export function sortBy(df: DataFrame, settings: SortSettings, dimensions: readonly string[]): DataFrame {
  const sortsDimension = dimensions.some((id) => settings.has(id));
  const measures = [...settings].flatMap(([id, sort]) => {
    const cells = dimensions.includes(id) ? undefined : df.column(id)?.$data;
    return cells ? [{ cells, direction: sortDirection(sort)! }] : [];
  });
  if (!sortsDimension && measures.length === 0) return df;

  const cells = dimensions.map((id) => df.column(id)!.$data);
  const measureLevel = sortsDimension ? dimensions.length - 1 : 0;
  const directions = measures.map(({ direction }) => direction);
  const totals = (groups: number[][]) => measures.map((measure) => groups.map((rows) => totalOf(measure.cells, rows)));

  const order = (rows: number[], level: number): number[] => {
    if (level === dimensions.length) return rows;
    const groups = groupBy(rows, cells[level]!);
    const members = [...groups.values()];
    const direction = sortDirection(settings.get(dimensions[level]!));
    if (direction) sortTogether(members, [[...groups.keys()]], [direction]);
    else if (level === measureLevel) sortTogether(members, totals(members), directions);
    return members.flatMap((group) => order(group, level + 1));
  };
  const allRows = [...Array(df.size).keys()];
  // Without dimensions every row stands for itself.
  if (dimensions.length === 0)
    sortTogether(
      allRows,
      measures.map((measure) => measure.cells),
      directions,
    );
  return df.iloc({ rows: order(allRows, 0) });
}

/** By value; nothing and the empty text are one, as they are wherever rows are grouped. */
function groupBy(rows: readonly number[], cells: readonly unknown[]): Map<unknown, number[]> {
  const groups = new Map<unknown, number[]>();
  for (const row of rows) {
    const value = cells[row] ?? '';
    const group = groups.get(value);
    if (group) group.push(row);
    else groups.set(value, [row]);
  }
  return groups;
}

/** Sorts members by lists of keys that stand beside them, the first list before the next. */
function sortTogether<Member>(members: Member[], keys: readonly (readonly unknown[])[], directions: readonly number[]) {
  if (keys.length === 0) return;
  const order = [...members.keys()].sort((left, right) => {
    for (let key = 0; key < keys.length; key++) {
      const difference = directions[key]! * compareValues(keys[key]![left], keys[key]![right]);
      if (difference !== 0) return difference;
    }
    return 0;
  });
  const sorted = order.map((position) => members[position]!);
  for (let position = 0; position < sorted.length; position++) members[position] = sorted[position]!;
}

function totalOf(cells: readonly unknown[], rows: readonly number[]): unknown {
  if (rows.length === 1) return cells[rows[0]!];
  return rows.reduce((total, row) => total + (typeof cells[row] === 'number' ? (cells[row] as number) : 0), 0);
}
