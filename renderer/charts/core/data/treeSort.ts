import type { DataFrame } from '../../../kernel/frame/DataFrame';
import { compareValues } from '../../../kernel/textOrder';
import { type SortSettings, sortDirection } from './columns';

interface Member {
  rows: number[];
  keys: readonly unknown[];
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

  const measureLevel = sortsDimension ? dimensions.length - 1 : 0;
  const directions = measures.map(({ direction }) => direction);
  const byMeasures = (rows: number[]): Member => ({ rows, keys: measures.map(({ cells }) => totalOf(cells, rows)) });

  const cells = dimensions.map((id) => df.column(id)!.$data);

  const order = (rows: number[], level: number): number[] => {
    const id = dimensions[level];
    if (id === undefined) {
      // Without dimensions every row stands for itself.
      return level > 0
        ? rows
        : inOrder(
            rows.map((row) => byMeasures([row])),
            directions,
          );
    }
    const groups = groupBy(rows, cells[level]!);
    const direction = sortDirection(settings.get(id));
    const members = Array.from(groups, ([value, group]): Member => ({ rows: order(group, level + 1), keys: [value] }));
    if (direction) return inOrder(members, [direction]);
    if (level === measureLevel)
      return inOrder(
        members.map((member) => byMeasures(member.rows)),
        directions,
      );
    return members.flatMap((member) => member.rows);
  };
  return df.iloc({ rows: order([...Array(df.size).keys()], 0) });
}

function groupBy(rows: readonly number[], cells: readonly unknown[]): Map<unknown, number[]> {
  const groups = new Map<unknown, number[]>();
  for (const row of rows) {
    const group = groups.get(cells[row]);
    if (group) group.push(row);
    else groups.set(cells[row], [row]);
  }
  return groups;
}

function inOrder(members: Member[], directions: readonly number[]): number[] {
  members.sort((left, right) => {
    for (const [position, direction] of directions.entries()) {
      const difference = direction * compareValues(left.keys[position], right.keys[position]);
      if (difference !== 0) return difference;
    }
    return 0;
  });
  return members.flatMap(({ rows }) => rows);
}

function totalOf(cells: readonly unknown[], rows: readonly number[]): unknown {
  if (rows.length === 1) return cells[rows[0]!];
  return rows.reduce((total, row) => total + (typeof cells[row] === 'number' ? (cells[row] as number) : 0), 0);
}
