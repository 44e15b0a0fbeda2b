/*
 * Calls the helpers behind the filter controls directly, with plain values and no dashboard or
 * page. They build trees, sort options, judge empty values, turn dates into ranges, link fields,
 * share out widths and strip an old card style. Much of the input comes as parallel columns, in
 * which one position across the arrays makes up one record. The tests share no data, and the only
 * global state touched is the clock, which the test of relative ranges replaces and then gives
 * back.
 */
import { expect, test, vi } from 'vitest';
import { getSortData } from './base/options';
import { isMissing, isRejected } from './base/rejection';
import { withoutOldCard } from './choice/oldCard';
import { boundsOf, getDateValue, getRangeDate, presetsOf, processDate } from './date/dates';
import { ALL, linkFields } from './selector/chain';
import { groupWidths } from './selector/widths';
import { buildCascadeTree, buildTree, leavesBelow, type TreeNode } from './tree/trees';

/** A tree as a text: "a(b c)". */
const written = (nodes: readonly TreeNode[]): string =>
  nodes.map(({ id, children }) => id + (children.length > 0 ? `(${written(children)})` : '')).join(' ');

// A parent that is not among the ids, such as 'x' in the first row, makes its node a root. In the
// third row the first 'b' wins, 'a' becomes a root, and 'c' and 'd' drop out because no root leads
// to them. In the last row parent 0 counts as none although a node 0 is listed, and that node is
// left out.
test.each([
  [['a', 'b', 'c'], ['', 'a', 'x'], 'a(b) c'],
  [['a', 'b'], ['null', 'undefined'], 'a b'],
  // Twice the same id, a node that is its own parent, and two that go round in a circle.
  [['a', 'b', 'b', 'c', 'd'], ['a', 'a', 'x', 'd', 'c'], 'a(b)'],
  [[1, 2, 0], [0, 1, 1], '1(2)'],
])('the nodes %j with the parents %j are the tree %s', (ids, parents, tree) => {
  expect(written(buildTree(ids, parents))).toBe(tree);
});

test('levels of values make a tree, in which a branch stands for its leaves', () => {
  // Each array is one level, so the paths read downwards: A-X, A-Y, B and one without a first
  // level. The null ends its path, which leaves B a leaf, and Z is dropped because nothing stands
  // above it.
  const tree = buildCascadeTree([
    ['A', 'A', 'B', ''],
    ['X', 'Y', null, 'Z'],
  ]);
  const leaf = (value: string) => ({ value, label: value });
  expect(tree).toEqual([{ ...leaf('A'), children: [leaf('X'), leaf('Y')] }, leaf('B')]);
  // A path that leads nowhere, like 'C', yields an empty list and not an error.
  expect([['A'], ['A', 'Y'], ['B'], ['C']].map((path) => leavesBelow(tree, path))).toEqual([
    ['X', 'Y'],
    ['Y'],
    ['B'],
    [],
  ]);
});

test('options are sorted by their values, and the list itself stays as it is', () => {
  const list = (...values: unknown[]) => values.map((value) => ({ name: '', value }));
  const numbers = list(3, 10, 2);
  expect(getSortData(numbers, 1)).toEqual(list(2, 3, 10));
  expect(getSortData(numbers, '2')).toEqual(list(10, 3, 2));
  expect(getSortData(numbers, 0)).toEqual(numbers);
  // Comparing by character codes would put 'Banana' before 'apple', and '10月' before '9月' in the
  // next case.
  expect(getSortData(list('Banana', 'apple'), 1)).toEqual(list('apple', 'Banana'));
  expect(getSortData(list('10月', '9月'), 1)).toEqual(list('9月', '10月'));
  expect(numbers).toEqual(list(3, 10, 2));
});

// Zero is a real value. A pair of empty ends counts as empty although the array has two entries.
test.each([
  ['', true, true],
  ['x', false, false],
  [0, false, false],
  // To choose nothing of a list is a choice.
  [[], true, false],
  [[1, 2], false, false],
  [['', ''], true, true],
])('a required control with %j: missing %s, refused %s', (value, missing, refused) => {
  expect([isMissing(value, { required: true }), isRejected(value, { required: true })]).toEqual([missing, refused]);
  expect(isRejected(value, { required: true, filterEmpty: 'empty' })).toBe(false);
  expect(isMissing(value, {})).toBe(false);
});

test.each([
  ['2024-02-10', 'month', undefined, ['2024-02-01', '2024-02-29']],
  ['2023-02-10', 'month', 'YYYY/MM/DD', ['2023/02/01', '2023/02/28']],
  ['2024-02-10', 'year', undefined, ['2024-01-01', '2024-12-31']],
  ['2024-02-10', 'date', 'YYYY-MM-DD HH:mm:ss', ['2024-02-10 00:00:00', '2024-02-10 23:59:59']],
  ['', 'date', undefined, ['', '']],
] as const)('%s as a %s covers %s', (date, type, pattern, ends) => {
  expect(processDate(date, type, pattern)).toEqual(ends);
});

test('ranges that are named by their distance from today', () => {
  vi.useFakeTimers({ now: new Date(2024, 1, 15) });
  // The code 99 is unknown and falls out, while '7' works as text too.
  expect(presetsOf([20, 99, '7']).map(({ key }) => key)).toEqual(['jinqitian', 'benyue']);
  expect(boundsOf({ range: 2, dynamic: 7 })).toEqual({ min: '2024-02-01', max: '2024-02-29' });
  // With only a start given, the range has no upper bound.
  expect(boundsOf({ range: 3, start: '2024-02-10' })).toEqual({ min: '2024-02-10' });
  expect(['2', 24].map((dynamicDefault) => getDateValue({ setDefault: 2, dynamicDefault }))).toEqual([
    '2024-02-01',
    '2024-02-14',
  ]);
  expect(getRangeDate({ setDefault: 2, dynamicDefault: 8 }, 'month')).toEqual(['2024-01', '2024-01']);
  // The end that was not set stays an empty text, so the pair keeps its two places.
  expect(getRangeDate({ setDefault: 3, customEndDefult: '2024-02-10' }, 'date')).toEqual(['', '2024-02-10']);
  vi.useRealTimers();
});

test('a field offers what the choices before it leave, and a text stands for all its values', () => {
  const months = { raw: ['01-05', '01-07', '02-03'], shown: ['Jan', 'Jan', 'Feb'] };
  const cities = { raw: ['a', 'b', 'c'], shown: ['A', 'B', 'C'] };
  const chain = (...wanted: Parameters<typeof linkFields>[1]) => linkFields([months, cities], wanted, [false, true]);
  const [month, city] = chain('Jan', 'B');
  expect(month!.offers[0]).toEqual({ label: 'Jan', values: ['01-05', '01-07'] });
  expect([city!.offers.map(({ label }) => label), city!.chosen]).toEqual([['A', 'B'], 'B']);
  // 'Feb' leaves only the third row and thus city 'C', so the wanted 'B' is no longer offered and
  // the choice falls back to ALL.
  expect(chain('Feb', 'B').map(({ chosen }) => chosen)).toEqual(['Feb', ALL]);
});

// Two proportions don't fit three groups, so all get equal shares. With '1,3' the widths are 1/4
// and 3/4. A group without an absolute width gets 100px.
test.each([
  [3, { methodControl: 2, proportion: '1,2' }, ['33.33%', '33.33%', '33.33%']],
  [2, { methodControl: 2, proportion: '1,3' }, ['25.00%', '75.00%']],
  [2, { methodControl: 3, absolute: '120' }, ['120px', '100px']],
])('%i groups with %j are %j wide', (count, style, widths) => {
  expect(groupWidths(count, style)).toEqual(widths);
});

test('a drop-down loses its old card, and keeps the frame that its author gave it', () => {
  const styled = (style: object) => withoutOldCard({ container: { style: { ...style } } }).container!.style;
  const card = 'linear-gradient(180deg, rgba(255,255,255,0.96) 0%, rgba(245,248,252,0.92) 100%)';
  expect(
    styled({ padding: '4px 8px', background: card, borderColor: '#eee', borderWidth: '1px', borderRadius: '12px' }),
  ).toEqual({
    padding: '0',
    background: '',
    backgroundColor: 'transparent',
    borderRadius: '0px',
    borderWidth: '0px',
    borderStyle: 'solid',
    borderColor: 'transparent',
    boxShadow: 'none',
  });
  const own = {
    background: '#fff5e6',
    borderWidth: '2px',
    borderColor: 'red',
    boxShadow: '0 8px 24px rgba(15, 23, 42, 0.06)',
  };
  // The author's background and border survive, and only the shadow is taken away.
  expect(styled(own)).toMatchObject({
    background: '#fff5e6',
    borderWidth: '2px',
    borderColor: 'red',
    boxShadow: 'none',
  });
  expect(styled({ borderColor: 'red' })).toEqual({ borderColor: 'red' });
});
