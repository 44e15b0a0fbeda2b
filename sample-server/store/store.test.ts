/*
 * Runs SQL made by the sample store and compares the rows with fixed figures. One store holding
 * all sample tables serves most tests through `first`, which asks that store even when the SQL
 * comes from another one. Tests that rename columns, set rights or add sheets build a store of
 * their own and close it, so the shared figures stay put. The last tests cover what bounds a
 * query: reading only, a time limit, and placeholders turned into bound values.
 */
import { afterAll, expect, test } from 'vitest';
import type { RowPermissionRule, SheetRights } from '../../renderer/contracts/grants';
import { amountOf, askedAmount } from '../../renderer/kernel/numbers';
import { accounts } from '../data/company';
import { tables } from '../data/tables';
import { salesOrders } from '../data/tables/orders';
import { bindSql, quoted, SampleStore } from './index';
import { dayText, number, text } from './tables';

/**
 * Months count from zero, so this is noon on 15 June 2026. The counts for "today" and for single
 * months below hold only for this clock.
 */
const now = new Date(2026, 5, 15, 12);
const store = new SampleStore(() => now);
for (const table of tables) store.add(table);
afterAll(() => store.close());

const [demo, , , visitor] = accounts as [(typeof accounts)[0], ...typeof accounts];
/**
 * Later tests put only `orders.sql` into their queries and leave out its values, which works as
 * long as this select for `demo` binds none.
 */
const orders = store.sheet(101, demo!);
const first = async (sql: string, values: (string | number | null)[] = []) =>
  (await store.run(1, { sql, values })).data;

test('the orders have the totals that every other area counts on', async () => {
  const from = `from (${orders.sql})`;
  expect(await first(`select sum("金额"), count(*) ${from}`)).toEqual([[5_527_454, 12_000]]);
  // The five regions add up to the total above, so a change to the sample orders has to move both
  // expectations together.
  expect(await first(`select "大区", sum("金额") ${from} group by 1 order by 2 desc`)).toEqual([
    ['华东', 1_580_711],
    ['华南', 1_284_698],
    ['华北', 1_084_513],
    ['华中', 886_036],
    ['西南', 691_496],
  ]);
});

test.each([
  ['on the first day of a month', new Date(2027, 0, 1)],
  ['in the middle of a short month', new Date(2026, 1, 13)],
  ['on the last day of a year', new Date(2026, 11, 31)],
])('the orders of the last twelve months are those of whole months, %s', (_when, today) => {
  const months = new Map<string, number>();
  const days = [...salesOrders.rows(today)].map(([day]) => String(day));
  for (const day of days) months.set(day.slice(0, 7), (months.get(day.slice(0, 7)) ?? 0) + 1);
  expect(months.size).toBe(12);
  // The newest month counts as well. On 1 January 2027 it has a single day so far, yet it must
  // hold more than 27 * 32 = 864 orders, all of them on that day.
  for (const count of months.values()) expect(count).toBeGreaterThan(27 * 32);
  expect(days.toSorted().at(-1)?.slice(0, 10)).toBe(dayText(today));
});

const condition = (column: string, data_type: number, type: number, value: unknown) => ({
  column,
  data_type,
  type,
  value,
});
// Dates compare as exactly as they are written: "2026-05" takes in the whole month. Of the 66
// orders of today, 64 come after midnight, so two lie at midnight itself. The range of texts gives
// 2400, the share of one region, because one of its two bounds leaves out its own text.
test.each<[string, unknown, number]>([
  ['nothing', undefined, 12_000],
  ['a number as text', { params: [condition('状态', 2, 1, '0')] }, 1715],
  ['a range', { params: [condition('数量', 2, 4, 3), condition('数量', 2, 6, 5)] }, 4000],
  ['today', { params: [{ ...condition('下单日期', 1, 1, ''), date_type: 2, date_dynamic_value: '$(1)' }] }, 66],
  ['after midnight', { params: [condition('下单日期', 1, 3, '2026-06-15 00:00:00')] }, 64],
  ['a month', { params: [condition('下单日期', 1, 1, '2026-05')] }, 1023],
  [
    'two groups joined from left to right',
    [
      { params: [{ ...condition('大区', 3, 1, '华东'), logic: 2 }, condition('大区', 3, 4, '华南')] },
      { logic: 1, params: [condition('产品', 3, 7, '笔')] },
    ],
    4402,
  ],
  ['texts from one to another', { params: [condition('大区', 3, 22, '华北'), condition('大区', 3, 23, '华南')] }, 2400],
  ['a hostile text', { params: [condition('客户', 3, 1, "' or 1=1 --")] }, 0],
])('conditions: %s', async (_name, tree, count) => {
  const { sql, values } = store.where(tree);
  expect(await first(`select count(*) from (${orders.sql}) where ${sql}`, values)).toEqual([[count]]);
});

test.each([
  '12.50',
  '-1,399.48',
  '￥1001',
  '１２。５％',
  '+5',
  ' 1 234 ',
  '1.5e3',
  '007',
  '007%',
  '310115198001011234',
  '12,5',
  '12万',
  '2024-03-05',
  '',
  '%',
  '1e999',
])('the database reads %j as everybody does', async (text) => {
  // The second argument picks the reading: 0 for what a column holds, 1 for a number that a
  // condition asks for. Each must agree with its counterpart in the kernel, and null in the
  // database stands for undefined there.
  const [found] = await first('select amount(?, 0), amount(?, 1)', [text, text]);
  expect(found).toEqual([amountOf(text) ?? null, askedAmount(text) ?? null]);
});

test('written amounts of a column of numbers add up, also of one that was declared later or comes from a query', async () => {
  const own = new SampleStore(() => now);
  const columns = [text('单号'), number('金额'), text('运费')];
  const rows = [
    ['007', '1,250.00', '￥8'],
    ['008', 80, '待定'],
  ];
  own.add({ id: 1, name: '账目', folder: '', columns, rows: () => rows });
  own.add({ id: 2, name: '查询', folder: '', columns, query: 'select * from 账目', queryParams: [] });
  for (const id of [1, 2]) {
    // 运费 was added as a text column and becomes a number only here, so its stored "￥8" has to be
    // read as an amount afterwards.
    const declared = own.columns(id, demo!).map((column) => ({ ...column, data_type: column.name === '单号' ? 3 : 2 }));
    own.changeColumns(id, demo!, declared as never);
    const { sql, values } = own.sheet(id, demo!);
    const found = `select sum("金额"), sum("运费"), min("单号"), max("运费") from (${sql})`;
    // 1,250.00 and 80 give 1330. "待定" is no amount and stays a text: it adds nothing to the sum of
    // 8, and it is the maximum because SQLite orders texts after numbers. 单号 remains a text and
    // keeps its zeros.
    expect((await own.run(1, { sql: found, values })).data).toEqual([[1330, 8, '007', '待定']]);
  }
  // This condition runs on the stored table instead of the sheet's select, so the WHERE text
  // itself must read "￥8" as 8.
  const { sql, values } = own.where({ params: [condition('运费', 2, 1, '8')] });
  expect((await own.run(1, { sql: `select "单号" from 账目 where ${sql}`, values })).data).toEqual([['007']]);
  own.close();
});

test('a column of numbers keeps codes and long ids as they are, and filters find all that is in it', async () => {
  const own = new SampleStore(() => now);
  const rows = [['007'], ['622202100011123456'], [12], ['1,250'], ['12']];
  own.add({ id: 1, name: '卡', folder: '', columns: [number('号')], rows: () => rows });
  own.add({ id: 2, name: '查询', folder: '', columns: [number('号')], query: 'select * from 卡', queryParams: [] });
  own.add({ id: 3, name: '数', folder: '', columns: [number('号')], rows: () => [[7], [12]] });
  const found = async (id: number, value?: string) => {
    const select = own.sheet(id, demo!, value === undefined ? [] : [{ name: '号', value }]);
    return (await own.run(1, select)).data.flat();
  };
  // Only texts that are amounts turn into numbers, such as "1,250" into 1250. A code with leading
  // zeros and an id with too many digits for a number stay texts.
  for (const id of [1, 2]) expect(await found(id)).toEqual(['007', '622202100011123456', 12, 1250, 12]);
  // The number 12 and the text "12" are both found, while a comma in the filter separates two
  // wanted values.
  expect(await found(1, '12')).toEqual([12, 12]);
  expect(await found(1, '007,622202100011123456')).toEqual(['007', '622202100011123456']);
  expect(await found(3, '12')).toEqual([12]);
  own.close();
});

const condition101 = (column: string, type: number, value: unknown, more = {}) => ({
  ...{ column, data_type: 3 as const, type, value },
  ...more,
});
/**
 * Builds a store whose reader has the given rights and only the attribute `region`. Masking rule 1
 * keeps the first character, as in "书*"; any other id replaces the whole value. The caller must
 * close the store.
 */
const rightsOf = (rights: SheetRights) => {
  const limited = new SampleStore(() => now, {
    sheetRights: () => rights,
    attributesOf: () => ({ region: '华东' }),
    maskingRule: (id) => ({
      ...{ algorithm: id === 1 ? 0 : 1, keep_prefix: 1, keep_suffix: 0, replace_char: '', replace_value: '已隐藏' },
    }),
  });
  limited.add(tables[0]!);
  return limited;
};

test('a reader sees no value of a hidden column, in no filter and no total, and masked ones only masked', async () => {
  const entry = (o_name: string, masking_rule: number | null = null) => ({ o_name, masking_rule });
  const limited = rightsOf({
    rows: null,
    columns: [entry('产品', 1), entry('城市', 2), entry('金额'), entry('数量', 1)],
  });
  const { sql, values } = limited.sheet(101, visitor!);
  const counted = `select count("客户"), count(*), sum("金额"), min("产品"), min("城市"), max("数量") from (${sql})`;
  // A hidden column is still there but empty: `count("客户")` is 0 while all 12,000 rows remain.
  expect(await first(counted, values)).toEqual([[0, 12_000, 5_527_454, '书*', '已隐藏', '*']]);
  const filtered = limited.sheet(101, visitor!, [{ name: '客户', value: '客户7' }]);
  // Filtering by a value of the hidden column finds no row, so the filter does not tell whether
  // the value exists.
  expect(await first(filtered.sql, filtered.values)).toEqual([]);

  // Other names change nothing of it, also where two columns swap theirs.
  const swapped: Record<string, string> = { 客户: '金额', 金额: '客户', 城市: '地点' };
  const columns = limited.columns(101, visitor!);
  // 客户 and 金额 trade names here. Rights must follow the stored column and not the shown name, so
  // "金额" now counts 0 and "客户" carries the total.
  const renamed = columns.map((column) => ({ ...column, name: swapped[column.name] ?? column.name }));
  limited.changeColumns(101, visitor!, renamed);
  // The filter still uses the earlier name 城市 and the masked value. The total stays 5,527,454, so
  // no row drops out.
  const known = limited.sheet(101, visitor!, [{ name: '城市', value: '已隐藏' }]);
  const total = `select count("金额"), sum("客户"), min("地点") from (${known.sql})`;
  expect(await first(total, known.values)).toEqual([[0, 5_527_454, '已隐藏']]);
  expect(limited.maskedColumns(101, visitor!)).toMatchObject({
    ...{ 金额: { mask_type: 'col_permission' }, 产品: { mask_type: 'masking_rule' } },
  });
  limited.process(101, visitor!, {
    columns: [...renamed.slice(0, 1), { ...renamed[0]!, o_name: 'new', name: '新' }],
  } as never);
  // A second column made from the first one must be reported under its new name too.
  expect(limited.maskedColumns(101, visitor!)).toHaveProperty('新');
  limited.close();
});

// Several rules widen what is seen, 2400 + 2400 = 4800, while a child group joined to its rule
// narrows 2400 to 800. A rule that names a missing attribute or column shows nothing, even when it
// excludes a value and would otherwise let rows through.
test.each<[string, RowPermissionRule[], number]>([
  ['one of two values', [{ params: [condition101('大区', 1, ['华东', '华南'])] }], 4800],
  ['none of two values', [{ params: [condition101('大区', 6, ['华东', '华南'])] }], 7200],
  [
    'what any rule shows',
    [{ params: [condition101('大区', 1, '华东')] }, { params: [condition101('大区', 1, '华南')] }],
    4800,
  ],
  ['the own region', [{ params: [condition101('大区', 1, 'region', { value_type: 2 })] }], 2400],
  ['an attribute that the reader lacks', [{ params: [condition101('大区', 6, 'grade', { value_type: 2 })] }], 0],
  ['a column that is gone', [{ params: [condition101('区域', 6, '华东')] }], 0],
  [
    'a second group',
    [
      {
        params: [condition101('大区', 1, '华东')],
        children: [{ logic: 1, params: [condition101('城市', 1, '上海')] }],
      },
    ],
    800,
  ],
])('a reader sees the rows of the rules: %s', async (_name, rows, count) => {
  const limited = rightsOf({ rows, columns: null });
  const { sql, values } = limited.sheet(101, visitor!);
  expect(await first(`select count(*) from (${sql})`, values)).toEqual([[count]]);
  limited.close();
});

test("users' text can only read", async () => {
  expect(await first('select count(*) from 部门 -- all of them')).toEqual([[25]]);
  expect(await first('select 1;')).toEqual([[1]]);
  for (const text of ['delete from 部门', 'pragma query_only = off', 'select 1; delete from 部门']) {
    await expect(first(text), text).rejects.toMatchObject({ status: 400 });
  }
  // The result doesn't matter here; the next count shows that the 25 rows are still there after a
  // text that closes a parenthesis early.
  await first('select 1) ; delete from 部门 --');
  expect(await first('select count(*) from 部门')).toEqual([[25]]);
  expect(quoted('a`b')).toBe('`a``b`');
});

test('a copied sheet that keeps the id of its pattern is refused, with a free one', () => {
  const copied = new SampleStore(() => now);
  const [first, second] = [501, 502].map((id) => tables.find((table) => table.id === id)!);
  copied.addNew(first!);
  copied.addNew(second!);
  // 501 and 502 are taken by now, so 503 is the id to suggest.
  expect(() => copied.addNew({ ...first!, name: '副本' })).toThrow(
    `Two sample sheets have the id 501: "${first!.name}" and "副本". Take 503 for one of them.`,
  );
  copied.close();
});

test('an endless query ends with a reason, and others are answered meanwhile', async () => {
  const endless = {
    sql: 'with recursive n(i) as (select 1 union all select i + 1 from n) select count(*) from n',
    values: [],
  };
  const busy = new SampleStore(() => now);
  for (const table of tables) busy.add(table);
  // The expectation is attached at once and awaited only at the end, so the rejection is handled
  // whenever it comes. With a limit of 3600 seconds, this query is still running during the steps
  // below.
  const ended = expect(busy.run(1, endless, { seconds: 3600 })).rejects.toThrow('数据库已停止');
  const count = { sql: 'select count(*) from 部门', values: [] };
  expect(await busy.run(1, count)).toMatchObject({ data: [[25]] });
  await expect(busy.run(1, endless, { seconds: 0.5 })).rejects.toThrow('查询超过 0.5 秒，已停止');
  expect(await busy.run(1, count)).toMatchObject({ data: [[25]] });
  // Closing is what ends the first query, so it must come before the wait for `ended`; the other
  // way round the test would wait for the limit.
  busy.close();
  await ended;
});

// biome-ignore-start lint/suspicious/noTemplateCurlyInString: the placeholders of SQL texts
test.each<[string, object, string, unknown[]]>([
  ['a = ${x,1}', {}, 'a = ?', ['1']],
  ['a in (${x})', { x: "1,2') or 1=1" }, 'a in (?)', ["1,2') or 1=1"]],
  ['a in (${x,a,b})', { x: '1,2,3' }, 'a in (?, ?, ?)', ['1', '2', '3']],
  ["a = ${x,O'Neil} and b = 'c'", {}, "a = ? and b = 'c'", ["O'Neil"]],
  ["a in ('${x,a,b}') -- ${x}", {}, 'a in (?, ?) -- ${x}', ['a', 'b']],
  ["a like '%it''s ${x}%' and b = \"${x}\"", { x: '%' }, 'a like ? and b = "${x}"', ["%it's %%"]],
])('placeholders become bound values: %s', (text, given, sql, values) => {
  const params = Object.entries(given).map(([name, value]) => ({ name, value }));
  // A placeholder that lists several defaults splits a given "1,2,3" into three values, whereas a
  // plain one binds a text with commas as one. Inside single quotes the whole literal becomes one
  // value, with its doubled quotes undone. Comments and double-quoted names stay as written.
  expect(bindSql(text, [], params)).toEqual({ sql, values });
});
// biome-ignore-end lint/suspicious/noTemplateCurlyInString: the placeholders of SQL texts
