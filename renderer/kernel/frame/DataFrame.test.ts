/*
 * Checks from outside how frames and series are built, selected, changed, appended, grouped and
 * shared. Two tables drive the plain cases: one of accepted inputs with the columns and rows they
 * give, one of refused calls with their messages. The other tests mostly start from a small frame
 * and read `$columns`, `$data` and `$index` back, since an operation can get the cells right and
 * still lose names or labels. Calls with `inplace` change the frame they are made on, so the order
 * of lines within a test matters.
 */
import { expect, test } from 'vitest';
import { DataFrame } from './DataFrame';
import { Series } from './Series';

/**
 * Makes a new frame on each call, so that a test may change its own in place. The label 'x' stands
 * on rows 0 and 2 to exercise labels that choose several rows.
 */
const people = () =>
  new DataFrame(
    [
      ['Ann', 30],
      ['Bo', 25],
      ['Cy', 41],
    ],
    { columns: ['name', 'age'], index: ['x', 'y', 'x'] },
  );

/**
 * Columns become members at run time, where the type checker cannot see them, hence the cast.
 */
const member = (frame: DataFrame, name: string) => (frame as unknown as Record<string, Series | undefined>)[name];

// The dictionary lists `name` first but yields '2021' first, because JavaScript enumerates
// integer-like keys before other ones.
test.each<[string, unknown, { columns?: string[] } | undefined, (string | number)[], unknown[][]]>([
  ['row lists', [[1, 2]], undefined, [0, 1], [[1, 2]]],
  ['row lists with names', [[1, 2]], { columns: ['a', 'b'] }, ['a', 'b'], [[1, 2]]],
  [
    'records',
    [{ a: 1 }, { b: 2 }],
    undefined,
    ['a', 'b'],
    [
      [1, undefined],
      [undefined, 2],
    ],
  ],
  ['a dictionary', { name: ['n'], 2021: [5] }, undefined, ['2021', 'name'], [[5, 'n']]],
  ['a table', { columns: ['a'], data: [[1]] }, undefined, ['a'], [[1]]],
  ['no rows', [], { columns: ['a'] }, ['a'], []],
])('a frame is made from %s', (_, data, options, columns, rows) => {
  const frame = new DataFrame(data, options);
  expect(frame.$columns).toEqual(columns);
  expect(frame.$data).toEqual(rows);
  expect(frame.size).toBe(rows.length);
});

// The message is also the title of its case. Each call sits in a function so that the error arises
// inside `expect`.
test.each<[string, () => unknown]>([
  ['No data provided', () => new DataFrame(null)],
  ['Input must be a non-null object', () => new DataFrame('text')],
  ['No columns found in input', () => new DataFrame({})],
  ['Column "a" must be an array', () => new DataFrame({ a: 1 })],
  ['Column "b" length mismatch: expected 1, got 2', () => new DataFrame({ a: [1], b: [1, 2] })],
  ['Arrays must have the same length', () => new DataFrame([[1, 2]], { columns: ['a', 'b', 'c'] })],
  ['Row 1 must have 2 elements, got 1', () => new DataFrame([[1, 2], [1]])],
  ['Index length mismatch: expected 1, got 2', () => new DataFrame([[1]], { index: [1, 2] })],
  ['rows must be an array of labels or booleans', () => people().loc({ columns: ['age'] })],
  ["Label 'z' not found in index", () => people().loc({ rows: ['z'] })],
  ['Columns not found: p, q', () => people().loc({ rows: ['x'], columns: ['p', 'age', 'q'] })],
  ['Invalid row indices: 3, -1', () => people().iloc({ rows: [3, 0, -1] })],
  ['Cannot specify both index and columns. Choose one.', () => people().drop({ index: ['x'], columns: ['age'] })],
  ['zz is not a column name', () => people().groupby(['zz'])],
  ['Column name must be a non-empty string', () => people().addColumn(' ', 1)],
  ["Column 'age' already exists. Use override: true to replace it.", () => people().addColumn('age', 1)],
  ['Values array length (1) must match DataFrame size (3)', () => people().addColumn('city', [1])],
  ['Invalid values type. Must be DataFrame, array of objects, or object.', () => people().append('row')],
])('%s', (message, run) => {
  expect(run).toThrow(message);
});

test('rows are selected by label, position and truth value', () => {
  const frame = people();
  const both = frame.loc({ rows: ['x'], columns: ['age'] });
  expect([both.$data, both.$index]).toEqual([
    [[30], [41]],
    ['x', 'x'],
  ]);
  // Positions keep their order and may repeat, so row 2 comes out twice.
  expect(frame.iloc({ rows: [2, 0, 2] }).$data.map(([name]) => name)).toEqual(['Cy', 'Ann', 'Cy']);
  expect(frame.iloc({ columns: [1] }).$data).toEqual([[30], [25], [41]]);
  // The mask is shorter than the frame: two values are looked at, and row 2 is left out. The kind
  // of the first value decides between mask and labels.
  expect(frame.query(new Series([false, true])).$data).toEqual([['Bo', 25]]);
  expect(frame.query(new Series(['y'])).$data).toEqual([['Bo', 25]]);
  // An empty series has no first truth value, so it counts as a list of no labels: no rows, but
  // all columns.
  const none = frame.query(new Series([]));
  expect([none.$columns, none.$data]).toEqual([['name', 'age'], []]);
  frame.query(new Series([true, false, true]), { inplace: true });
  expect([frame.size, frame.$index, member(frame, 'age')?.$data]).toEqual([2, ['x', 'x'], [30, 41]]);
});

test('columns are renamed, dropped, added and replaced', () => {
  const frame = people();
  expect(frame.rename({ age: 'years', nobody: 'x' }).$columns).toEqual(['name', 'years']);
  // Names are changed one after the other, so 'age' is already 'years' when 'nobody' throws. The
  // members are still published again, which is why 'years' answers below and 'age' does not.
  expect(() => frame.rename({ age: 'years', nobody: 'x' }, { inplace: true })).toThrow('nobody is not a column name');
  expect([frame.$columns, member(frame, 'years')?.$columns, member(frame, 'age')]).toEqual([
    ['name', 'years'],
    'years',
    undefined,
  ]);
  const dropped = frame.drop({ columns: ['name'] });
  expect([dropped.$columns, dropped.$index]).toEqual([['years'], [0, 1, 2]]);
  // Unlike an unknown column, an unknown label is passed over.
  expect(frame.drop({ index: ['x', 'unknown'] }).$index).toEqual(['y']);
  // The replaced column stays at its position, while the new one goes to the end.
  const added = frame.addColumn('city', 'Rome').addColumn('years', [1, 2, 3], { override: true });
  expect([added.$columns, added.$data[1], added.$index]).toEqual([
    ['name', 'years', 'city'],
    ['Bo', 2, 'Rome'],
    ['x', 'y', 'x'],
  ]);
});

test('appended rows bring their own columns and continue the labels by count', () => {
  const frame = new DataFrame([{ a: 1 }], { index: ['x'] });
  // Without given labels a new row is labelled by its position in the joined frame: 1 + 0 gives 1
  // after 'x'.
  const longer = frame.append({ b: 2 }).append([{ a: 3 }], ['z']);
  expect(longer.$columns).toEqual(['a', 'b']);
  expect(longer.$data).toEqual([
    [1, undefined],
    [undefined, 2],
    [3, undefined],
  ]);
  expect(longer.$index).toEqual(['x', 1, 'z']);
  // A frame without rows contributes no columns, so 'a' disappears.
  expect(new DataFrame([], { columns: ['a'] }).append({ b: 1 }).$columns).toEqual(['b']);
  // The number 0 and the record key '0' have the same text and meet in one column; otherwise there
  // would be four.
  expect(new DataFrame([[1, 2]]).append({ 0: 3, 1: 4 }).$data).toEqual([
    [1, 2],
    [3, 4],
  ]);
});

test('a column never hides a member of the frame', () => {
  // Both names already exist on a frame, so no member is defined for them, and `column` remains
  // the way to the values.
  const frame = new DataFrame([{ size: 7, constructor: 2 }]);
  expect([frame.size, frame.column('size')?.$data, frame.constructor]).toEqual([1, [7], DataFrame]);
});

test('groups keep the order of their first rows, whole numbers come first, and commas merge nothing', () => {
  const groups = (data: unknown[][], keys: number[]) => new DataFrame(data).groupby(keys);
  expect(Object.keys(groups([[2021], ['x'], [2019], [2020]], [0]).colDict)).toEqual(['2019', '2020', '2021', 'x']);
  expect(Object.keys(groups([['b'], ['a']], [0]).colDict)).toEqual(['b', 'a']);
  // 1 and '1' share a group because keys are compared as texts, yet the group keeps the values as
  // they were.
  expect(
    groups(
      [
        [1, 'p'],
        ['1', 'q'],
      ],
      [0],
    ).colDict,
  ).toEqual({ 1: { 0: [1, '1'], 1: ['p', 'q'] } });

  // Both pairs would read 'A,B,C' if joined by a comma. Rows 0 and 2 belong together, row 1 stands
  // alone.
  const commas = groups(
    [
      ['A,B', 'C', 1],
      ['A', 'B,C', 2],
      ['A,B', 'C', 4],
    ],
    [0, 1],
  );
  expect(Object.values(commas.keyToValue)).toEqual([
    ['A,B', 'C'],
    ['A', 'B,C'],
  ]);
  expect(Object.values(commas.colDict).map((group) => group[2])).toEqual([[1, 4], [2]]);

  expect(groups([[5], [6]], []).keyToValue).toEqual({ '': [] });
  expect(groups([], []).keyToValue).toEqual({});
});

test('grouping by wide keys agrees with a plain grouping by value', () => {
  // The three keys allow 2999 × 2903 × 2, over 17 million, combinations, yet no two rows share
  // one. Row 2999 repeats the first key of row 0, but its second is 895 instead of 0. Any merged
  // groups would show as a size above 1.
  const rows = Array.from({ length: 3000 }, (_, row) => [(row * 7919) % 2999, (row * 104729) % 2903, row % 2]);
  const expected = new Map<string, number>();
  for (const [a, b, c] of rows) expected.set(`${a}|${b}|${c}`, (expected.get(`${a}|${b}|${c}`) ?? 0) + 1);
  const grouped = new DataFrame(rows).groupby([0, 1, 2]);
  const sizes = new Map(
    Object.entries(grouped.colDict).map(([key, group]) => [key.replaceAll(',', '|'), group[0]!.length]),
  );
  expect(sizes).toEqual(expected);
});

test('frames over one reply share what was read of it, and keep apart when a frame changes', () => {
  const reply = {
    columns: ['a', 'b'],
    data: [
      ['x', 1],
      ['y', 2],
    ],
  };
  const first = DataFrame.ofReply(reply);
  const second = DataFrame.ofReply(reply);
  // `toBe` asks for the very same list, not just an equal one.
  expect(first.column('a')!.$data).toBe(second.column('a')!.$data);
  first.addColumn('c', 0, { inplace: true });
  // The override returns a new frame with its own list of names, so the rename does not reach
  // `second`.
  second.addColumn('a', 0, { override: true }).rename({ a: 'z' }, { inplace: true });
  // Renaming in place writes into the frame's list of names. Were that list the reply's own,
  // `second` would show 'z' too.
  DataFrame.ofReply(reply).rename({ a: 'z' }, { inplace: true });
  expect([first.$columns, second.$columns, reply.data]).toEqual([
    ['a', 'b', 'c'],
    ['a', 'b'],
    [
      ['x', 1],
      ['y', 2],
    ],
  ]);
});

test('a series answers by position and compares each value', () => {
  const series = new Series({ age: [30, 25, 41] });
  // In a series -1 counts from the end and gives row 2, and 9 gives undefined, where `iloc` of a
  // frame throws for both.
  const picked = series.iloc([-1, 0, 9]);
  expect([series.$columns, picked.$data, picked.$index]).toEqual(['age', [41, 30, undefined], [2, 0, undefined]]);
  expect(new Series([0, 1, -1]).compare(0, 'gt').$data).toEqual([false, true, false]);
  expect(series.compare([1, 25, 50], 'ge').$data).toEqual([true, true, false]);
  expect(() => series.compare([1], 'eq')).toThrow('Arrays must have the same length');
});
