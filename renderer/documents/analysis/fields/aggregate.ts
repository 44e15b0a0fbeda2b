import { type AggregationPolicy, aggregateAll, type ColumnAggregation } from '../../../kernel/aggregation';
import { amountOf } from '../../../kernel/numbers';
import { isMissing, ownValue } from '../../../kernel/records';

/** With the names under which documents keep them, whatever language their author has. */
export const DOCUMENT_FIELD_AGGREGATES = {
  count: '计数',
  dcount: '去重计数',
  max: '最大值',
  min: '最小值',
  avg: '平均值',
  median: '中位数',
  stddev: '标准差',
  variance: '方差',
  sum: '求和',
} as const;
export type DocumentFieldAggregate = keyof typeof DOCUMENT_FIELD_AGGREGATES;

/** 1 date, 2 number, 3 text. */
type FieldType = 1 | 2 | 3;

const OFFERED: Readonly<Record<FieldType, readonly DocumentFieldAggregate[]>> = {
  1: ['count', 'dcount', 'min', 'max'],
  2: Object.keys(DOCUMENT_FIELD_AGGREGATES) as DocumentFieldAggregate[],
  3: ['count', 'dcount'],
};

/** What authors can choose from. */
export const aggregatesFor = (type: number): readonly DocumentFieldAggregate[] =>
  OFFERED[type as FieldType] ?? OFFERED[3];

export const getDocumentFieldAggregate = (type: number): DocumentFieldAggregate => (type === 2 ? 'sum' : 'count');

/** A value of a field, and how many rows have it. */
export type CountedValue = readonly [value: unknown, rows: number];

const NAMES: Readonly<Record<DocumentFieldAggregate, ColumnAggregation>> = {
  ...{ count: 'count', dcount: 'dcount', max: 'max', min: 'min', avg: 'mean', median: 'median', stddev: 'stddev' },
  ...{ variance: 'variance', sum: 'sum' },
};

const documentPolicy: AggregationPolicy = {
  isEmpty: isMissing,
  comparable: amountOf,
  amount: amountOf,
  identity: (value) => (typeof value === 'object' ? JSON.stringify(value) : String(value)),
  ofNothing: null,
};

/** One value for many; nothing when it needs numbers and there are none. */
export function aggregateCountedValues(values: readonly CountedValue[], aggregate: string): number | undefined {
  const given = values.filter(([, rows]) => rows > 0);
  const [own, weights] = [given.map(([value]) => value), given.map(([, rows]) => rows)];
  const name = ownValue<ColumnAggregation>(NAMES, aggregate) ?? 'sum';
  return (aggregateAll(name, own, documentPolicy, weights) ?? undefined) as number | undefined;
}

export const aggregateDocumentFieldValues = (values: readonly unknown[], aggregate: string): number | undefined =>
  aggregateCountedValues(
    values.map((value) => [value, 1] as const),
    aggregate,
  );
