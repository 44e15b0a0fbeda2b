import { amountOf, tidySum } from '../../../kernel/numbers';
import { isGiven } from '../../../kernel/records';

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

const textOf = (value: unknown): string => (typeof value === 'object' ? JSON.stringify(value) : String(value));

const total = (numbers: readonly (readonly [number, number])[]) =>
  tidySum(numbers.reduce((sum, [value, rows]) => sum + value * rows, 0));

/** The value in the middle of all rows, or the mean of the two that are. */
function medianOf(numbers: readonly (readonly [number, number])[], count: number): number {
  const sorted = numbers.toSorted(([one], [other]) => one - other);
  const at = (place: number) => {
    let passed = 0;
    return sorted.find(([, rows]) => {
      passed += rows;
      return place < passed;
    })![0];
  };
  return (at(Math.floor((count - 1) / 2)) + at(Math.floor(count / 2))) / 2;
}

/** One value for many; nothing when it needs numbers and there are none. */
export function aggregateCountedValues(values: readonly CountedValue[], aggregate: string): number | undefined {
  const given = values.filter(([value, rows]) => isGiven(value) && rows > 0);
  if (aggregate === 'count') return given.reduce((sum, [, rows]) => sum + rows, 0);
  if (aggregate === 'dcount') return new Set(given.map(([value]) => textOf(value))).size;
  const numbers = given.flatMap(([value, rows]) => {
    const number = amountOf(value);
    return number === undefined ? [] : [[number, rows] as const];
  });
  if (numbers.length === 0) return undefined;
  const count = numbers.reduce((sum, [, rows]) => sum + rows, 0);
  const mean = () => total(numbers) / count;
  const variance = () => {
    const middle = mean();
    return numbers.reduce((sum, [value, rows]) => sum + (value - middle) ** 2 * rows, 0) / count;
  };
  switch (aggregate) {
    case 'max':
      return numbers.reduce((best, [value]) => Math.max(best, value), Number.NEGATIVE_INFINITY);
    case 'min':
      return numbers.reduce((best, [value]) => Math.min(best, value), Number.POSITIVE_INFINITY);
    case 'avg':
      return mean();
    case 'median':
      return medianOf(numbers, count);
    case 'variance':
      return variance();
    case 'stddev':
      return Math.sqrt(variance());
    default:
      return total(numbers);
  }
}

export const aggregateDocumentFieldValues = (values: readonly unknown[], aggregate: string): number | undefined =>
  aggregateCountedValues(
    values.map((value) => [value, 1] as const),
    aggregate,
  );
