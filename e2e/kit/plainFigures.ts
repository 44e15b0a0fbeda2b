import type { BoundField, FilterParameter } from '../../renderer/contracts/widget';

/** Random rows as people have them, random settings, and what a plain calculation makes of them. */

let seed = 1;

/** Each run has its own settings, always the same ones. */
export function begin(run: number): void {
  seed = run * 7919;
  dice(2);
}

export function dice(sides: number): number {
  seed = (seed * 48271) % 2147483647;
  return seed % sides;
}
export const chance = (sides: number): boolean => dice(sides) === 0;
export const pick = <Value>(list: readonly Value[]): Value => list[dice(list.length)]!;

export const COLUMNS = ['大区', '城市', '日期', '金额', '数量', '单价'];
/** A calculated column, whose mean is weighted. */
export const FORMULA = '`金额` / `数量`';
export type Row = Record<string, string | number | null>;

export const amountIn = (value: unknown): number | undefined =>
  value === null || value === '' ? undefined : Number(String(value).replaceAll(',', ''));

const randomRows = (): Row[] =>
  Array.from({ length: 3 + dice(30) }, () => {
    const amount = pick([null, '', 0, -dice(500), '1,234.5', dice(1000), dice(100_000) / 100, `${dice(900)}`]);
    const count = pick([null, 0, 1 + dice(9), 1 + dice(9)]);
    return {
      大区: pick(['北', '南', '东', null, '']),
      城市: pick(['甲', '乙', '丙', '1,2', null]),
      日期: chance(12) ? null : `202${4 + dice(2)}-0${1 + dice(9)}-${10 + dice(18)}`,
      金额: amount,
      数量: count,
      单价: count && amountIn(amount) !== undefined ? amountIn(amount)! / count : null,
    };
  });

const PERIODS = [
  ['yyyy', 4],
  ['yyyy-MM', 7],
  ['yyyy-MM-dd', 10],
] as const;

/** Rows, some of their fields to group them by, and what is wanted of each group. */
export function randomQuestion({ dimensions, measures }: { dimensions: number; measures: number }) {
  const rows = randomRows();
  const [date, length] = pick(PERIODS);
  const sorted = () => (chance(3) ? { sort: pick(['asc', 'desc']) } : {});
  const names = ['大区', '城市', '日期'].toSorted(() => dice(3) - 1).slice(0, dimensions);
  const figures = Array.from({ length: measures }, () => pick(['金额', '数量', '单价']));
  return {
    rows,
    data: { columns: COLUMNS, data: rows.map((row) => COLUMNS.map((name) => row[name])) },
    dimensions: names.map((name) => {
      const own = name === '日期' ? { type: 1, format: { date } } : { type: 3 };
      return { field: name, name, uuid: name, ...own, ...sorted() } as BoundField;
    }),
    measures: [...new Set(figures)].map((name) => {
      const aggregate = name === '单价' ? 'weightMean' : pick(['sum', 'mean', 'max', 'min', 'count', 'dcount']);
      return { field: name, name, uuid: name, type: 2, aggregate, ...sorted() } as BoundField;
    }),
    /** What a row belongs to by a field, as it is shown. */
    nameIn: (row: Row, field: string) => String(row[field] ?? '').slice(0, field === '日期' ? length : undefined),
    /** The choice of a reader. */
    control: chance(3) ? { name: '大区', value: ['北', '南'], data_type: 3, search_type: 1 } : undefined,
    /** The conditions of an author: on single rows, and on groups. */
    least: chance(3) ? 100 : undefined,
    leastSum: chance(3) ? 300 : undefined,
  };
}
export type Question = ReturnType<typeof randomQuestion>;

export const controlsOf = ({ control }: Question): FilterParameter[] => (control ? [control as FilterParameter] : []);

export const above = (value: number) => [{ logic: 1, params: [{ type: 3, value, data_type: 2 }] }];

/** The rows that count. */
export const keptRows = ({ rows, control, least }: Question): Row[] =>
  rows.filter(
    (row) =>
      (!control || control.value.includes(String(row.大区))) &&
      (least === undefined || (amountIn(row.金额) ?? Number.NaN) > least),
  );

export function groupRows(rows: readonly Row[], keyOf: (row: Row) => unknown): Row[][] {
  const groups = new Map<string, Row[]>();
  for (const row of rows)
    groups.set(JSON.stringify(keyOf(row)), [...(groups.get(JSON.stringify(keyOf(row))) ?? []), row]);
  return [...groups.values()];
}

export const sumUp = (numbers: readonly number[]): number => numbers.reduce((sum, one) => sum + one, 0);

/** Whether a figure is the expected one, but for what rounding takes. Nothing and 0 are one here. */
export function isNear(shown: unknown, expected: unknown, tolerance = 1e-5): boolean {
  const [own, other] = [shown, expected].map((value) => Number(value ?? 0)) as [number, number];
  return Math.abs(own - other) <= tolerance * (1 + Math.abs(other));
}

/** What a measure comes to for some rows. */
export function figureOf(
  rows: readonly Row[],
  { field, aggregate }: Pick<BoundField, 'field' | 'aggregate'>,
): number | null {
  const amounts = (name: string) => rows.map((row) => amountIn(row[name])).filter((value) => value !== undefined);
  const numbers = amounts(field!);
  const counted = numbers.filter((value) => value !== 0);
  const [total, pieces] = [sumUp(amounts('金额')), sumUp(amounts('数量'))];
  if (aggregate === 'weightMean') return pieces === 0 ? null : total / pieces;
  if (aggregate === 'count') return counted.length;
  if (aggregate === 'dcount') return new Set(counted).size;
  if (aggregate === 'sum') return sumUp(numbers);
  if (aggregate === 'mean') return numbers.length === 0 ? 0 : sumUp(numbers) / numbers.length;
  if (numbers.length === 0) return null;
  return aggregate === 'max' ? Math.max(...numbers) : Math.min(...numbers);
}
