/*
 * Checks the helpers that charts and dashboards share, from tips about field counts to cookies,
 * address parameters, saved texts and trees, against results written out by hand. The language of
 * `chartshow` is state that the tests have in common: a test sets it before it asks for a text,
 * and the hook below puts zh back. The cookie test puts a plain object in place of `document`,
 * which the hook removes as well.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { BoundField } from '../../contracts';
import { createTreeNode } from '../data/nodeTree';
import { ChartDefinition, type FieldCount } from '../definition/ChartDefinition';
import { chartshow } from './chartshow';
import { columnsDescription, isFormatColumns } from './fieldCounts';
import { convertTreeData, firstAvailableValue, getSearchType, isURL } from './filterControls';
import { CookieManager, get_urlParams, trimEnd, trimStart } from './page';
import { aggregationOfLabel, isTextOfKey } from './texts';

afterEach(() => {
  chartshow.setLang('zh');
  vi.unstubAllGlobals();
});

// A lone number is both minimum and maximum, and -1 as the maximum means no limit. In Chinese the
// upper end of a range is written as a numeral and the lower one as a digit, so [1, 3] reads 1到三个.
// A maximum of 0 leaves that kind of field out of the tip.
test.each<[FieldCount, FieldCount, string, string]>([
  [1, [1, -1], '需要一个维度和最少1个度量', 'Dimension: 1, Measure: at least 1'],
  [2, 0, '需要两个维度', 'Dimension: 2'],
  [[0, -1], [0, 3], '任意个维度和最多3个度量', 'Dimension: any number, Measure: at most 3'],
  [[1, 3], 1, '需要1到三个维度和一个度量', 'Dimension: 1 to 3, Measure: 1'],
  [0, [0, -1], '任意个度量', 'Measure: any number'],
])('a type of %j dimensions and %j measures', (indexCount, columnCount, zh, en) => {
  // Texts are looked up at the moment of the call, so the tip is built anew after a change of
  // language.
  const tip = () => {
    const definitions = Object.assign(new ChartDefinition(), { indexCount, columnCount });
    return columnsDescription({ definitions })[1];
  };
  chartshow.setLang('zh');
  expect(tip()).toBe(`（控件使用提示：${zh}）`);
  chartshow.setLang('en');
  expect(tip()).toBe(`(Tip: ${en})`);
});

test('a widget with spare fields asks for fewer, not for more', () => {
  chartshow.setLang('en');
  const definitions = Object.assign(new ChartDefinition(), { indexCount: 0, columnCount: 1 });
  // Just the lengths decide, so empty objects do for fields. With at most 0 dimensions and 1
  // measure, (1, 1) has a dimension too many and (0, 2) a measure.
  const lead = (dimensions: number, measures: number) =>
    columnsDescription({
      definitions,
      dataHandler: { bindDimensions: Array(dimensions).fill({}), bindMeasures: Array(measures).fill({}) },
    })[0];
  expect([lead(0, 0), lead(1, 1), lead(0, 2)]).toEqual([
    expect.stringContaining('Drag fields'),
    ...Array(2).fill(expect.stringContaining('Too many')),
  ]);
});

test('cookies keep any value', () => {
  const page = { cookie: '' };
  vi.stubGlobal('document', page);
  const cookies = new CookieManager();
  cookies.setCookie('a', { uid: '中;=' });
  expect(page.cookie).toMatch(/^a=[^;=]+;path=\/$/);
  // A browser gives back pairs without the path, hence the split. The value of b is broken
  // percent-encoding and stays as it is, c yields plain, and neither is JSON, so both answer null
  // like the missing e.
  page.cookie = `b=%E0%A4%A; ${page.cookie.split(';')[0]}; c=plain=x; d="t"`;
  expect(['a', 'b', 'c', 'd', 'e'].map((name) => cookies.getCookie(name))).toEqual([
    { uid: '中;=' },
    null,
    null,
    't',
    null,
  ]);
});

test.each([
  ['?a=1&b=x%20y', { a: '1', b: 'x y' }],
  ['?t=abc==&t=2&%E4%B8%AD=%E0%A4%A', { t: '2', 中: '%E0%A4%A' }],
  ['', {}],
])('the address %s', (search, params) => {
  expect(get_urlParams(search)).toEqual(params);
});

test('texts around a value come off as they are written', () => {
  expect([
    trimStart('$$5', '$'),
    trimStart('5', '$'),
    trimEnd('5.0元', '.'),
    trimEnd('5元', '元'),
    trimStart(5, '5'),
  ]).toEqual(['$5', '5', '5.0元', '5', 5]);
});

test('a field is found by its name before a level of that name', () => {
  const level = (name: string, uuid: string) => ({ name, uuid, drill: undefined }) as BoundField;
  const drilled = { ...level('region', 'r'), drill: [level('region', 'r'), level('city', 'c')] };
  expect(isFormatColumns([drilled], 'city')?.uuid).toBe('c');
  expect(isFormatColumns([drilled, level('city', 'own')], 'city')?.uuid).toBe('own');
  expect(isFormatColumns([drilled], 'x')).toBeNull();
});

test('records keep texts in the language in which they were written', () => {
  chartshow.setLang('en');
  expect([
    isTextOfKey('固定值', 'gudingzhi'),
    isTextOfKey('Fixed value', 'gudingzhi'),
    isTextOfKey('x', 'gudingzhi'),
  ]).toEqual([true, true, false]);
  // The Chinese name is found although English is set, since a label is compared with the text in
  // both languages.
  expect([aggregationOfLabel('求和'), aggregationOfLabel('Count'), aggregationOfLabel('x')]).toEqual([1, 2, 0]);
});

test('rows become a tree of their members', () => {
  const rows = [
    ['East', 'Shanghai', 4],
    ['South', 'Shenzhen', 3],
    ['East', 'Hangzhou', 2],
  ];
  const leaf = (value: string, measure: number) => ({
    value,
    columnName: 'city',
    children: [{ value: measure, children: [] }],
  });
  expect(createTreeNode(rows, ['region', 'city'], ['city']).children).toEqual([
    { value: 'East', columnName: 'region', children: [leaf('Shanghai', 4), leaf('Hangzhou', 2)] },
    { value: 'South', columnName: 'region', children: [leaf('Shenzhen', 3)] },
  ]);
});

test('what filter controls share', () => {
  // Plain objects inherit `toString`, so the modes are asked for their own keys, and an unknown
  // name falls back to 2, the code for containing.
  expect([getSearchType(), getSearchType('accurate'), getSearchType('toString')]).toEqual([2, 1, 2]);
  expect(firstAvailableValue(null, undefined, 0, 1)).toBe(0);
  expect(['https://a.b/c', '//a', '/a', 'a b', 'javascript:a'].map(isURL)).toEqual([true, true, false, false, false]);
  expect(convertTreeData([{ id: 1, label: 'a', children: [{ id: 2, label: 'b', children: [] }] }])).toEqual([
    { key: 1, title: 'a', children: [{ key: 2, title: 'b' }] },
  ]);
});
