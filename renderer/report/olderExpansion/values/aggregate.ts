import type { CellValue } from '../../../contracts/sheet';
import { type AggregationPolicy, aggregateAll, type ColumnAggregation, cellAggType } from '../../../kernel/aggregation';
import type { Column } from '../../../kernel/frame/Column';
import { amountOf } from '../../../kernel/numbers';
import { extremeDate, isEmpty } from '../../engine/data/aggregate';

/** Sums and means take numbers only, counts leave out what is empty, and written numbers can be the smallest or largest. */
const policy: AggregationPolicy = { isEmpty, comparable: amountOf, amount: amountOf, ofNothing: 0 };

/** Names that templates of today have for the older kinds. */
const OLDER_NAMES: Readonly<Record<string, ColumnAggregation>> = {
  counta: 'count',
  countnotempty: 'count',
  distinctcount: 'dcount',
  first: 'head',
};

const COUNTS: readonly ColumnAggregation[] = ['count', 'dcount'];

/** The first or the last value in the order of the dataset, however the rows are sorted. */
function endOf(column: Column | undefined, rows: readonly number[], end: 'head' | 'tail'): CellValue {
  let found = -1;
  for (const row of column ? rows : []) {
    const isFurther = found < 0 || (end === 'head' ? row < found : row > found);
    if (isFurther && !isEmpty(column!.at(row))) found = row;
  }
  return found < 0 ? '' : (column!.at(found) as CellValue);
}

/** What some rows of a column come to. */
export function totalOf(column: Column | undefined, rows: readonly number[], aggregate = ''): CellValue {
  const known = cellAggType.resolveAggName(aggregate) ?? 'sum';
  const name = OLDER_NAMES[aggregate.toLowerCase()] ?? (known === 'weightMean' ? 'mean' : known);
  if (name === 'head' || name === 'tail') return endOf(column, rows, name);
  const values: unknown[] = [];
  for (const row of column ? rows : []) {
    const value = column!.at(row);
    if (!isEmpty(value)) values.push(value);
  }
  if (!COUNTS.includes(name)) {
    if (values.length === 0) return '';
    // Names can't be added up or compared, nor dates be added up: one stands for all.
    if (values.every((value) => amountOf(value) === undefined)) {
      const date = name === 'min' || name === 'max' ? extremeDate(values, name) : undefined;
      return date ?? endOf(column, rows, 'head');
    }
  }
  return aggregateAll(name, values, policy) as CellValue;
}
