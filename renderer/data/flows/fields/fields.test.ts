/*
 * Checks the plain functions behind the fields, without rendering a component. Most cases feed in
 * stored values of older, partial or broken shape and compare what the editors would get and what
 * would be written back. Two things are pinned down again and again: unusable input doesn't throw,
 * and data that an edit doesn't concern is kept where the function promises that.
 */
import { expect, test, vi } from 'vitest';
import { readConditions } from './conditions/conditions';
import { changeInterval, intervalText } from './dates/interval';
import { convertValueToList } from './filter/filterItems';
import { changeRow, readMapping, writeMapping } from './mapping/mapping';
import { exportedRules } from './rules/rules';
import { rowsOf, setCell, setEntry } from './table/tables';

test('mapping rows of both forms: one that was not changed goes back as it came', () => {
  // The older form keeps the input columns beside the output, which stands under id; the newer one
  // separates them as INPUT and OUTPUT. Both have to read as the same kind of row.
  const older = { 大区: '华东', id: 'east' };
  const newer = { INPUT: { 大区: '华南' }, OUTPUT: 'south' };
  // The key own stands for data that the mapping doesn't use and that still has to be written
  // back.
  const stored = { value: '', m_value: ['大区'], value_map: [older, newer], value_map_enable: false, own: 1 };
  const mapping = readMapping(stored);
  expect(mapping.rows.map(({ input, output }) => [input, output])).toEqual([
    [{ 大区: '华东' }, 'east'],
    [{ 大区: '华南' }, 'south'],
  ]);
  expect(mapping.value_map_enable).toBe(false);
  expect(writeMapping(mapping)).toMatchObject(stored);

  // Only the first row is edited, so only that one is written in the newer form; the second has to
  // come back as stored.
  const rows = mapping.rows.with(0, changeRow(mapping.rows[0]!, { output: 'E' }));
  expect(writeMapping({ ...mapping, rows }).value_map).toEqual([
    { INPUT: { 大区: '华东' }, OUTPUT: 'E', OUTPUT_TYPE: 'value' },
    newer,
  ]);
  expect(readMapping('text')).toMatchObject({
    value: 'text',
    value_map_enable: false,
    rows: [{ kind: 'value', output: null }],
  });
  expect(writeMapping(readMapping(undefined)).value_map).toEqual([]);
});

test('a date interval', () => {
  // Months count from 0, so 2 is March. The fixed clock makes the end of "datas" predictable.
  vi.useFakeTimers({ now: new Date(2026, 2, 5, 8, 30) });
  expect(changeInterval(['', ''], false, { type: 'datas', time: '2026-03-01' })).toEqual(['2026-03-01', '2026-03-05']);
  vi.useRealTimers();
  expect(changeInterval(['a', 'b'], false, { type: 'start', time: 'c' })).toEqual(['c', 'b']);
  expect(changeInterval(['a', 'b'], false, { type: 'end', time: '' })).toEqual(['a', '']);
  expect(changeInterval(['a', 'b'], true, { type: 'start_and_end', time: 'c', time2: 'd' })).toEqual(['c', 'd']);
  // The gap is 10 blanks wide, the length of "YYYY-MM-DD".
  expect(intervalText(['2026-03-01', ''], false)).toBe(`2026-03-01 - ${' '.repeat(10)}`);
  expect(intervalText(undefined, true)).toBe('');
});

test('stored conditions and filters of any shape can be edited', () => {
  expect(readConditions(undefined)).toEqual([[['', 'text_equal', '']]]);
  expect(readConditions([])).toEqual([]);
  // The text between the groups and the null inside the last one are dropped, and ["a"] is filled
  // up. "kept" survives although "empty" needs no right operand.
  expect(readConditions([[['a']], 'broken', [null, ['b', 'empty', 'kept']]])).toEqual([
    [['a', 'text_equal', '']],
    [['b', 'empty', 'kept']],
  ]);
  // The value 0 is deliberate: a check for truthiness would lose it.
  const leaf = { column: 'a', type: 'greater', value: 0 };
  expect(convertValueToList([{ ...leaf, extra: 1 }, { logic: 'or', params: [leaf] }, 5])).toEqual([
    leaf,
    { logic: 'or', params: [leaf] },
  ]);
});

test('tables of a document keep what no definition knows', () => {
  // With nothing stored there is one empty row to fill in, while a stored list without this key,
  // as at the end of the test, gives no rows.
  const items = { key: 'items', type: 'list', children: [{ key: 'name', type: 'str' }] };
  expect(rowsOf(undefined, items)).toEqual([[]]);
  const other = { key: 'other', type: 'x' };
  const stored = [other, { key: 'items', type: 'list', children: [[{ key: 'name', value: 'a', own: 1 }]] }];
  const [row] = rowsOf(stored, items);
  const changed = setEntry(stored, items, { children: [setCell(row!, 'name', 'b')] });
  expect(changed).toEqual([other, { key: 'items', type: 'list', children: [[{ key: 'name', value: 'b', own: 1 }]] }]);
  expect(rowsOf([other], items)).toEqual([]);
});

test('an export names conditions, and the rules keep their codes', () => {
  const rules = [
    { id: '1', field: 'a', condition: 'empty', value: '' },
    { id: '2', field: 'b', condition: 'odd', value: '' },
  ];
  // Called twice to show that the rules aren't changed: had the first call put the label into the
  // first rule, the second would find no option for it and give "". The unknown "odd" gives ""
  // both times.
  const names = () => exportedRules(rules, [{ value: 'empty', label: '为空' }]).map(({ condition }) => condition);
  expect([names(), names()]).toEqual([
    ['为空', ''],
    ['为空', ''],
  ]);
});
