import type { CellValue } from '../../../contracts/sheet';
import { type AggregationName, cellAggType, createCalcMethods } from '../../../kernel/aggregation';
import type { Column } from '../../../kernel/frame/Column';
import { isEmpty } from '../../engine/data/aggregate';

const readNumber = (value: unknown): number => (isEmpty(value) ? Number.NaN : Number(value));

/** Sums and means take numbers only, counts leave out what is empty, and numeric texts can be the smallest or largest. */
export const CalcMethods = createCalcMethods({
  isEmpty,
  comparable: (value) => (Number.isNaN(readNumber(value)) ? undefined : readNumber(value)),
});

/** Names that templates of today have for the older kinds. */
const OLDER_NAMES: Readonly<Record<string, AggregationName>> = {
  counta: 'count',
  countnotempty: 'count',
  distinctcount: 'dcount',
  first: 'head',
  weightmean: 'mean',
};

const COUNTS: readonly AggregationName[] = ['count', 'dcount'];

/** What some rows of a column come to. */
export function totalOf(column: Column | undefined, rows: readonly number[], aggregate = ''): CellValue {
  const name = OLDER_NAMES[aggregate.toLowerCase()] ?? cellAggType.resolveAggName(aggregate) ?? 'sum';
  const values: unknown[] = [];
  for (const row of column ? rows : []) {
    const value = column!.at(row);
    if (isEmpty(value)) continue;
    if (name === 'head') return value as CellValue;
    values.push(value);
  }
  if (!COUNTS.includes(name)) {
    if (values.length === 0) return '';
    // Names and dates can't be added up or compared: one stands for all.
    const isOfTexts = values.every((value) => Number.isNaN(Number(value)));
    if (isOfTexts) return values.at(name === 'tail' ? -1 : 0) as CellValue;
  }
  return CalcMethods[name]([values])[0] as CellValue;
}
