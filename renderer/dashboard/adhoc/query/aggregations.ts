import { isRatio } from '../../../charts/core/data/weightedMean';
import { FieldType } from '../../../contracts/widget';
import type { ShelfField } from '../../../contracts/workspace';
import { type AggregationName, cellAggType } from '../../../kernel/aggregation';
import { type AnyField, typeOf } from './fields';

export type ShelfKey = 'rows' | 'columns' | 'measures' | 'filters';

/** A table whose rows are those of the data set. */
export const DETAIL_TABLE = 'BaseTable';
export const CROSS_TABLE = 'Crosstabs';

/** Whether the measures of a type are shown as they stand in the data set, until their author wants something else. */
export const isRawValueChartType = (chartType: string): boolean => chartType === DETAIL_TABLE;

/** Their marks show how single values are spread. */
export const SINGLE_VALUES: readonly string[] = ['BoxPlot', 'ViolinPlot', 'Histogram'];

/** An aggregation by its name; "none" leaves values as they are. */
export type Aggregation = AggregationName | 'none';

/** What a stored aggregation means; nothing when nobody knows it. */
export function readAggregation(stored: unknown): Aggregation | undefined {
  if (stored === 'none' || stored === 0) return 'none';
  return cellAggType.resolveAggName(stored);
}

/** What a field begins with on a shelf. */
export function getDefaultAggregate(field: AnyField, shelf: string, chartType = ''): Aggregation {
  const type = typeOf(field);
  if (shelf === 'measures' && isRawValueChartType(chartType)) return 'none';
  if (shelf === 'filters') return type === FieldType.number ? 'sum' : 'head';
  if (type === FieldType.date) return 'count';
  if (type !== FieldType.number) return 'dcount';
  return isRatio(field.formula) ? 'weightMean' : 'sum';
}

/** The type of what a chart shows of a field: a count is a number, whatever is counted. */
export const shownTypeOf = (field: ShelfField): FieldType =>
  ['count', 'dcount'].includes(field.aggregate ?? '') ? FieldType.number : typeOf(field);
