/*
 * Pins down which names and codes resolve to an aggregation and what each aggregation gives for
 * awkward columns. One list of expected values serves two paths, aggregateAll on a column alone
 * and createAggMap with aggregateFrame on groups, so the two can't drift apart.
 */
import { expect, test } from 'vitest';
import { aggregateAll, type ColumnAggregation, cellAggType, chartPolicy } from '../../../kernel/aggregation';
import { DataFrame } from '../../../kernel/frame/DataFrame';
import { isMissing } from '../../../kernel/records';
import type { FieldLists } from '../../contracts';
import { aggregateFrame, createAggMap } from './aggregate';

test.each([
  [0, undefined],
  ['none', undefined],
  [undefined, undefined],
  ['avg', 'mean'],
  ['average', 'mean'],
  ['Sum', undefined],
  ['1', 'sum'],
  ['99', undefined],
  ['constructor', undefined],
  [99, undefined],
  [11, 'weightMean'],
  ['dcount', 'dcount'],
])('the aggregation %s is %s', (aggregate, name) => {
  expect(cellAggType.resolveAggName(aggregate)).toBe(name);
});

/**
 * Adding 0.1, 0.2 and -0.3 in floating point leaves a tiny remainder, so the expected 0 for
 * `balanced` holds only if sums are tidied.
 */
const columns = {
  numbers: [0.1, 0.2, 3, 3],
  mixed: [0, '', null, '0', 'a', 4, false],
  texts: ['b', null, 'a', 'b'],
  empty: [null, undefined],
  broken: [1, Number.NaN],
  balanced: [0.1, 0.2, -0.3],
};

// Expected values stand in the order of the keys of `columns`. The mean of `mixed` divides its sum
// 4 by its count 3, giving 1.333333.
test.each<[ColumnAggregation, unknown[]]>([
  ['sum', [6.3, 4, 0, 0, Number.NaN, 0]],
  ['count', [4, 3, 3, 0, 2, 3]],
  ['min', [0.1, 0, 'a', null, 1, -0.3]],
  ['max', [3, 4, 'b', null, 1, 0.2]],
  ['mean', [1.575, 1.333333, 0, 0, Number.NaN, 0]],
  ['dcount', [3, 3, 2, 0, 2, 3]],
  ['head', [0.1, 0, 'b', null, 1, 0.1]],
  ['tail', [3, false, 'b', undefined, Number.NaN, -0.3]],
  ['sumEmpty', [6.3, 4, 0, null, Number.NaN, 0]],
  ['meanEmpty', [1.575, 1.333333, 0, null, Number.NaN, 0]],
])('%s of each column, alone and as groups of one frame', (name, expected) => {
  expect(Object.values(columns).map((values) => aggregateAll(name, values, chartPolicy))).toEqual(expected);

  const rows = Object.entries(columns).flatMap(([column, values]) => values.map((value) => [column, value]));
  const option = { columns: [{ uuid: 'v', name: 'v', aggregate: name }], filters: [], tooltips: [] };
  const grouped = aggregateFrame(
    new DataFrame(rows, { columns: ['k', 'v'] }),
    ['k'],
    createAggMap(option as unknown as FieldLists),
  );
  // Groups must come out in the order in which their keys first appear in the rows.
  expect(grouped.$data).toEqual(Object.keys(columns).map((column, group) => [column, expected[group]]));
});

test.each([99, '99', 'mode'])(
  'the unknown aggregation %j is refused: any other in its place would look right',
  (aggregate) => {
    const columns = [{ uuid: 'v', name: 'v', aggregate }];
    expect(() => createAggMap({ columns, filters: [], tooltips: [] } as unknown as FieldLists)).toThrow(
      String(aggregate),
    );
  },
);

test('rows that each stand for several count as often', () => {
  // The weights make eight numbers, 0 four times, 1 three times and 5 once: sum 8, mean 1, median
  // 0.5, variance 20 / 8. The text adds only its weight 2 to the count.
  const found = (['sum', 'count', 'mean', 'median', 'variance', 'stddev'] as const).map((name) =>
    aggregateAll(name, [1, 5, 0, 'x'], { ...chartPolicy, isEmpty: isMissing }, [3, 1, 4, 2]),
  );
  expect(found).toEqual([8, 10, 1, 0.5, 2.5, Math.sqrt(2.5)]);
});
