/*
 * Tests `validateReportRefs` and the helpers that read references, from several sides. One sample
 * report with lost names has its messages compared word for word, the other spreadsheets must
 * yield no lost name, and small sheets written here cover single cases. The language is set first
 * because the expected messages are Chinese.
 */
import { beforeAll, expect, test } from 'vitest';
import { reports } from '../../../../../sample-server/data/reports';
import { referenceCheck } from '../../../../../sample-server/data/reports/referenceCheck';
import { tables } from '../../../../../sample-server/data/tables';
import type { ReportV2Config, TemplateSheet } from '../../../../contracts/reportTemplate';
import type { ReportDatasetEntry } from '../../../../contracts/sheet';
import { setConfig } from '../../../../widgets/base/config';
import { compatible } from '../../../template/upgrade';
import { truncate } from './messages';
import { extractGetfieldRefs, parseRef, readStaticString } from './references';
import { validateReportRefs } from './walkers';

beforeAll(() => setConfig({ language: 'zh' }));

/** A stored report with the fields that its data sheets have. */
function opened({ setting }: { setting: unknown }) {
  const { config, data } = setting as { config: unknown; data: { dataConfig: ReportDatasetEntry[] } };
  // The columns come from the sample table with the same id. Without such a table the list is
  // empty, which `extractFieldNames` treats like no list at all.
  const datasets = data.dataConfig.map((entry) => ({
    ...entry,
    columns: tables.find(({ id }) => id === Number(entry.id))?.columns ?? [],
  }));
  return validateReportRefs(compatible(config, { dataArray: datasets }), datasets);
}

// The order counts too: cells come first, then formulas, groups, warnings and drill-through, and
// the query parameters last. A lost dataset is an error, while a lost field is a warning.
test('each lost name is told once, with its place and what there is instead', () => {
  const fields = '日期、地区、客户、卡号、数量、金额';
  expect(opened(referenceCheck).map(({ severity, category, message }) => [severity, category, message])).toEqual([
    ['error', 'binding', '单元格 B2：引用的数据源「退货」已不存在（现有：订单）'],
    ['warn', 'binding', `单元格 C2：字段「折扣」不在数据源「订单」中（现有：${fields}）`],
    ['warn', 'binding', '单元格 D2 角色为度量(measure)但缺少聚合方式 aggregate，转换时会报错'],
    ['error', 'formula', '单元格 E2 的公式：引用的数据源「退货」已不存在（现有：订单）'],
    ['warn', 'formula', `单元格 F2 的公式：字段「折扣」不在数据源「订单」中（现有：${fields}）`],
    ['warn', 'group', `分组 A2:G2：字段「评分」不在数据源「订单」中（现有：${fields}）`],
    ['warn', 'group', `分组 A2:G2：字段「状态」不在数据源「订单」中（现有：${fields}）`],
    ['warn', 'warn', `单元格 G2 的预警(列 C)：字段「折扣」不在数据源「订单」中（现有：${fields}）`],
    ['warn', 'drill', `单元格 G2 穿透参数「编号」：字段「客户编号」不在数据源「订单」中（现有：${fields}）`],
    ['error', 'param', '参数「大区」 关联数据表：引用的数据源「大区表」已不存在（现有：订单）'],
    ['warn', 'param', `参数「客户」 显示列：字段「客户简称」不在数据源「订单」中（现有：${fields}）`],
    ['warn', 'param', '参数「客户」：关联的数据表参数「年份」不存在（现有参数：无）'],
  ]);
});

/**
 * `referenceCheck` is left out because the test above expects problems in it.
 */
const spreadsheets = reports.filter(({ type, id }) => type === 20 && id !== referenceCheck.id);
test.each(spreadsheets)('all that "$name" names is there', (report) => {
  // A measure without an aggregate is a sum, and gets one when it is opened.
  expect(opened(report).filter(({ badValue }) => badValue !== '')).toEqual([]);
});

/**
 * The fields of "orders" are known only from its first row of data, and one has a dot in its name.
 * "eu.orders" has a dot in its own name, a second name, a field that is no longer valid, and its
 * parameters as JSON text. "open" has nothing from which fields could be known.
 */
const datasets = [
  { name: 'orders', type: 1, response_data: [{ amount_q1: 1, 'unit.price': 2 }] },
  {
    name: 'eu.orders',
    oname: '订单',
    type: 4,
    columns: [{ name: 'amount' }, { name: 'old', valid: false }],
    params: '[{"name":"year"}]',
  },
  { name: 'open', type: 4, columns: [] },
] satisfies (Omit<ReportDatasetEntry, 'params'> & { params?: unknown })[];

/**
 * Shortens each problem to its kind and the lost name, such as "field gone".
 */
const problemsOf = (sheet: Partial<TemplateSheet>, parameters?: unknown) =>
  validateReportRefs(
    { version: '2.0', parameters, sheets: [{ name: 'A', ...sheet }] } as ReportV2Config,
    datasets as never,
  ).map(({ badValue, refKind }) => `${refKind} ${badValue}`);
/**
 * A sheet with a single cell in A1.
 */
const cell = (more: object) => ({ rows: [{ index: 0, cells: [{ col: 0, ...more }] }] });
const bound = (source: string, field: string) => cell({ binding: { source, field, role: 'detail' } });

// Each case has a name, a sheet, the expected problems and, where needed, query parameters. In
// "amount, ,gone" the dataset is found by its `oname`, "amount" exists, the blank is passed over,
// and only "gone" is left. `groupBy` counts only when paging goes by group, so the same lost name
// is reported in one case and not in the other.
test.each<[string, Partial<TemplateSheet>, string[], unknown?]>([
  ['a dataset whose fields nobody knows', bound('open', 'any'), []],
  ['a field that is no longer valid', bound('eu.orders', 'old'), ['field old']],
  [
    'the other name of a dataset, in small letters',
    cell({ formula: "=getfield ( '订单' , 'amount, ,gone')" }),
    ['field gone'],
  ],
  ['the same lost dataset twice in a formula', cell({ formula: '=GETFIELD("x","a")+GETFIELD("x","b")' }), ['source x']],
  [
    'a dataset that a formula works out',
    cell({ formula: '=GETFIELD(A1,"a")+GETFIELD("x"&"y","a")+MYGETFIELD("x","a")' }),
    [],
  ],
  ['paging by rows of any number', { ...bound('orders', 'amount_q1'), paging: { type: 3, groupBy: 'gone' } }, []],
  [
    'paging by a group',
    { ...bound('orders', 'amount_q1'), paging: { type: 'perGroup', groupBy: 'gone' } },
    ['field gone'],
  ],
  ['a tree', { ...bound('orders', 'amount_q1'), treeReport: { idField: 'id' } }, ['field id']],
  ['choices from a list that the author wrote', {}, [], [{ name: 'p', optionsType: 1, linkSheet: 'gone' }]],
  [
    'a parameter that filters another dataset than the one of its choices',
    {},
    [],
    [{ name: 'p', optionsType: 2, linkSheet: 'eu.orders', linkColumn: 'amount_q1' }],
  ],
])('%s', (_, sheet, found, parameters) => {
  // The whole list is compared, so an empty one proves that nothing was reported. In the last case
  // "amount_q1" is missing from "eu.orders" but exists in "orders", which is enough.
  expect(problemsOf(sheet, parameters)).toEqual(found);
});

test('a formula is told that what it reads of another sheet moves with its rows and columns', () => {
  // Grows down from A1; its copy in C1 grows to the right instead.
  const list = { col: 0, expandDown: true, binding: { source: 'orders', field: 'amount_q1', role: 'detail' as const } };
  // Stands in row 2, below the list, so it is pushed down when A1 grows.
  const total = [
    { col: 0, text: 'Total' },
    { col: 1, formula: '=SUM(A1)' },
    { col: 4, text: 'Stays' },
  ];
  const sheets = [
    {
      name: 'List',
      rows: [
        { index: 0, cells: [list, { ...list, col: 2, expandDown: false, expandRight: true }, { col: 3, text: 'Sum' }] },
        { index: 1, cells: total },
      ],
    },
    {
      name: 'Sum',
      ...cell({ formula: '=list!B2+SUM(List!A:A)+SUM(List!C:Z)+SUM(List!D:D)+List!D1+SUM(List!E:E)+List!D2' }),
    },
  ];
  // The sheet is called "List" but the formula says "list!B2": case doesn't matter for finding it,
  // and the problem keeps the spelling of the formula.
  const [problem, ...others] = validateReportRefs({ version: '2.0', sheets } as ReportV2Config, datasets as never);
  expect(problem).toMatchObject({ severity: 'warn', category: 'formula', sheetName: 'Sum', badValue: 'list!B2' });
  // The proposed formula finds the row by the text "Total" in its first cell, wherever that row
  // ends up.
  expect(problem!.message).toContain('SUMIF(List!A:A,"Total",List!B:B)');
  // D1 is pushed right by C1, and column D with it; D2 is pushed down by A1. Columns A and C:Z
  // still hold all that grows. E2 moves down but stays in column E, so E:E is not reported.
  expect(others.map(({ badValue }) => badValue)).toEqual(['List!D:D', 'List!D1', 'List!D2']);
});

test('texts are read as fields, with all that names may hold', () => {
  const isSource = (name: string) => ['orders', 'eu.orders'].includes(name);
  // "_B3" may name a cell or belong to the field, so both readings are given, the longer field
  // first.
  expect(parseRef('orders.amount_B3', isSource)).toEqual([
    { source: 'orders', field: 'amount_B3' },
    { source: 'orders', field: 'amount' },
  ]);
  // The source ends where a known name ends, not at a fixed dot: "orders" is one here, while "eu"
  // alone is none in the next line.
  expect(parseRef('orders.unit.price', isSource)).toEqual([{ source: 'orders', field: 'unit.price' }]);
  expect(parseRef('eu.orders.amount', isSource)).toEqual([{ source: 'eu.orders', field: 'amount' }]);
  // A quote inside a text may be doubled or follow a backslash. A joined text, a cell and a lone
  // quote have no fixed value.
  expect(['"a""b"', "'a\\'b'", '"a"&"b"', 'A1', '"'].map(readStaticString)).toEqual([
    'a"b',
    "a'b",
    undefined,
    undefined,
    undefined,
  ]);
  // The name inside a text is no call, calls nested in others are found, and a third argument is
  // ignored.
  expect(extractGetfieldRefs('=IF("GETFIELD(",GETFIELD("a","x,y"),SUM(GETFIELD("b","z",1)))')).toEqual([
    { source: 'a', fields: ['x', 'y'] },
    { source: 'b', fields: ['z'] },
  ]);
  // The number is that of all names, not of those left out.
  expect(truncate(Array.from({ length: 9 }, (_, index) => `f${index}`))).toBe('f0、f1、f2、f3、f4、f5、f6、f7 等 9 个');
});
