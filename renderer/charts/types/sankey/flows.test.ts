/*
 * Checks how rows of two names and a value become the nodes and links of a flow diagram:
 * direction, order, skipped values, and nodes per dimension where shared names would form a ring.
 * `drawn` turns a result into short arrays and strings, so that a case compares ids, columns, ends
 * and row numbers at once.
 */
import { expect, test } from 'vitest';
import { flowsOf } from './flows';

const drawn = (rows: unknown[][]) => {
  const { data, links } = flowsOf(rows);
  return [
    data.map(({ id, name, col }) => [id ?? name, name, col]),
    links.map(({ source, target, value, dataIndex }) => `${source}>${target} ${value} (${dataIndex})`),
  ];
};

test('flows run from the second dimension to the first', () => {
  expect(
    drawn([
      ['A', 'X', 5],
      ['C', 'X', 0],
      ['B', 'X', 3],
      ['D', 'X', null],
    ]),
  ).toEqual([
    [
      ['X', 'X', 1],
      ['A', 'A', 0],
      ['B', 'B', 0],
    ],
    ['X>A 5 (0)', 'X>B 3 (2)'],
  ]);
  expect(
    drawn([
      ['B', 'A', 1],
      ['C', 'B', 1],
    ])[0],
  ).toEqual([
    ['A', 'A', 1],
    ['B', 'B', 1],
    ['C', 'C', 0],
  ]);
  // Whole numbers are sorted first; other names keep the order in which links bring them in,
  // source before target. '07' has a leading zero and so counts as text.
  expect(
    drawn([
      ['b', 10, 1],
      [2, 'b', 1],
      ['__proto__', 'a', 1],
      ['07', 'a', 1],
    ])[0]!.map(([name]) => name),
  ).toEqual([...['2', '10', 'b', 'a', '__proto__', '07']]);
  expect(drawn([])).toEqual([[], []]);
});

test.each([
  [
    'a flow back',
    [
      ['B', 'A', 2],
      ['A', 'B', 1],
    ],
    ['1:A>0:B 2 (0)', '1:B>0:A 1 (1)'],
  ],
  [
    'a flow to itself',
    [
      ['A', 'A', 2],
      ['C', 'B', 1],
    ],
    ['1:A>0:A 2 (0)', '1:B>0:C 1 (1)'],
  ],
])('%s keeps the dimensions apart', (_, rows, links) => {
  const [nodes, flows] = drawn(rows);
  expect(flows).toEqual(links);
  expect(nodes).toContainEqual(['0:A', 'A', 0]);
});
