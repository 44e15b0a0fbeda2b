/*
 * Pins down how QueryForm turns parameter records into choices and values, and how those change.
 * Most tests build a form through the helper filled, which hands it one small sheet, act as the
 * reader through choose, and compare the offered names and the values. Others build the form
 * directly to check starting values, written choices, refused input and what collect returns.
 * Lists that are read on demand get a mocked load whose answers the tests release themselves, so
 * that the order of replies is under control.
 */
import { expect, test, vi } from 'vitest';
import type { QueryParam } from '../../contracts/query';
import { QueryForm } from './QueryForm';

/**
 * The rows overlap on purpose. 中山 is a district of 上海 and also a city of 华南, so matching must go
 * by column; 南山 lies under two cities, so choices must be made unique; 甲 occurs in both regions.
 */
const ROWS = [
  ['华东', '上海', '中山', '甲'],
  ['华东', '杭州', '西湖', '乙'],
  ['华南', '广州', '天河', '甲'],
  ['华南', '深圳', '南山', '丙'],
  ['华南', '中山', '南山', '丁'],
].map(([大区, 城市, 区, 客户]) => ({ 大区, 城市, 区, 客户 }));
const SHEET = { id: 101, name: '订单', response_data: ROWS };

let lastId = 0;
/**
 * Ids go on counting across tests, so lastId is the id of the newest record. The style is written
 * as a string here, but more can overwrite it with a number, and both forms are used below.
 */
const param = (name: string, styleType: number, more: Partial<QueryParam> = {}): QueryParam => ({
  id: ++lastId,
  name,
  type: 1,
  linkColumn: name,
  styleType: String(styleType),
  ...more,
});
/**
 * Whatever is in more replaces whole fields: a sheetOptions given there is not merged with the one
 * above.
 */
const fromSheet = (name: string, styleType = 1, more: Partial<QueryParam> = {}) =>
  param(name, styleType, {
    optionsType: 2,
    linkSheet: '订单',
    sheetOptions: { actual: name, show: name },
    ...more,
  });
/**
 * The number is the depth in the cascade, which need not follow the order of the records.
 */
const layer = (NumberLayers: number) => ({ cascadeOption: { open: true, NumberLayers } });
/**
 * The two names differ by a prefix to show which goes where: the form finds the value under 大区 and
 * sends it to the loader as p_大区.
 */
const readWith = (...names: string[]) => ({
  associationParamsOption: {
    open: true,
    assParams: names.map((name) => ({ sheetParamsValue: `p_${name}`, paramsValue: name })),
  },
});

/**
 * Works by name, which has a limit where two parameters share one: item finds the first, while
 * values keeps the last.
 */
function filled(params: QueryParam[], host?: ConstructorParameters<typeof QueryForm>[1]) {
  const form = new QueryForm(params, host);
  form.setSheetData([SHEET]);
  const item = (name: string) => form.items.find((one) => one.param.name === name)!;
  return {
    form,
    item,
    choose: (name: string, value: unknown) => form.setValue(item(name).param.id, value, 'reader'),
    offered: (name: string) => item(name).options.map((option) => option.name),
    values: () => Object.fromEntries(form.items.map(({ param: { name }, value }) => [name, value])),
  };
}

test('choices with one column, for names or for values, have it for both', () => {
  const { item } = filled([
    fromSheet('大区', 1, { sheetOptions: { show: '大区', actual: '' } }),
    fromSheet('客户', 1, { sheetOptions: { show: '', actual: '客户' } }),
  ]);
  expect(item('大区').options[0]).toEqual({ name: '华东', value: '华东' });
  expect(item('客户').options[0]).toEqual({ name: '甲', value: '甲' });
});

test('a cascade narrows the layers below and clears what they no longer offer', () => {
  const { choose, offered, values } = filled([
    fromSheet('大区', 1, layer(1)),
    fromSheet('区', 2, layer(3)),
    fromSheet('城市', 1, layer(2)),
  ]);
  choose('大区', '华东');
  choose('城市', '上海');
  choose('区', ['中山']);
  expect(offered('区')).toEqual(['中山']);
  // No row of 华南 has the city 上海 or the district 中山, so both layers are cleared: the single choice
  // to an empty string, the multiple one to an empty array. 南山 is offered once although two rows
  // hold it.
  choose('大区', '华南');
  expect(offered('城市')).toEqual(['广州', '深圳', '中山']);
  expect(offered('区')).toEqual(['天河', '南山']);
  expect(values()).toEqual({ 大区: '华南', 城市: '', 区: [] });
  // The lowest layer is chosen before the one above it. The last row has 南山 under the city 中山, so
  // the later choice of the city leaves it standing.
  choose('区', ['南山']);
  choose('城市', '中山');
  expect(values()).toEqual({ 大区: '华南', 城市: '中山', 区: ['南山'] });
});

test('a change of the reader clears all that depends on it, once, and a circle ends', () => {
  const { form, choose, values } = filled([
    fromSheet('大区'),
    fromSheet('城市', 2, readWith('大区', '客户')),
    fromSheet('客户', 1, readWith('城市')),
    param('产品', 10),
  ]);
  const heard = vi.fn();
  // The second round starts with 甲 still chosen, so it also goes through the circle from a filled
  // form.
  for (let time = 0; time < 2; time++) {
    choose('大区', time === 0 ? '华东' : '华南');
    choose('城市', ['上海']);
    choose('客户', '甲');
    // The customer took the city back, as each is read with the other.
    expect(values()).toEqual({ 大区: time === 0 ? '华东' : '华南', 城市: [], 客户: '甲', 产品: '' });
  }
  // Listens only from here on, so the calls counted below come from the last two choices. The
  // first gives one call with three ids, for 大区 and the two lists that depend on it, 客户 only by
  // way of 城市. Choosing the same value again gives no call.
  form.on(heard);
  choose('大区', '华东');
  expect(values()).toMatchObject({ 城市: [], 客户: '' });
  expect(heard.mock.calls.map(([ids]) => ids.length)).toEqual([3]);
  choose('大区', '华东');
  expect(heard).toHaveBeenCalledOnce();
});

test('choices outlive new rows as long as they are offered', () => {
  const { form, choose, values } = filled([fromSheet('大区', 1, { defaultValue: 1 }), fromSheet('客户', 4)]);
  choose('大区', '华南');
  choose('客户', ['甲', '丁']);
  // Leaves out the fifth row, the only one with 丁, so 客户 shrinks to 甲. 大区 stays at 华南 and does not
  // fall back to its default, the first choice.
  form.setSheetData([{ ...SHEET, response_data: ROWS.slice(0, 4) }]);
  expect(values()).toEqual({ 大区: '华南', 客户: ['甲'] });
  // An empty answer is not taken as proof that the choices are gone: nothing is cleared.
  form.setSheetData([{ ...SHEET, response_data: [] }]);
  expect(values()).toEqual({ 大区: '华南', 客户: ['甲'] });
});

// Each row gives a title, the fields of the record, the value from the address and the expected
// start. 西北 is in none of the rows of the sheet, so it shows that a starting value is kept even if
// the sheet doesn't offer it. Lists with several choices split a text at its commas; 华南,西北 becomes
// two values.
test.each<[string, Partial<QueryParam>, unknown, unknown]>([
  ['a default', { defaultValue: 3, customDefaultValue: '华东' }, undefined, '华东'],
  ['the first one', { defaultValue: '1' }, undefined, '华东'],
  ['the address before the default', { defaultValue: 1 }, '华南', '华南'],
  ['what the address names, also when it has no rows', { defaultValue: 1 }, '西北', '西北'],
  ['all of several', { styleType: 2, defaultValue: 2 }, undefined, ['华东', '华南']],
  [
    'a default without rows, which would else show all',
    { defaultValue: 3, customDefaultValue: '西北' },
    undefined,
    '西北',
  ],
  [
    'several, also those without rows',
    { styleType: 4, defaultValue: 3, customDefaultValue: '华南,西北' },
    undefined,
    ['华南', '西北'],
  ],
  ['several in the address', { styleType: 4, defaultValue: 2 }, '华南,华东', ['华南', '华东']],
])('before the reader comes, a list has %s', (_name, more, urlQueryValue, expected) => {
  const { values } = filled([fromSheet('大区', 1, { ...more, urlQueryValue })]);
  expect(values().大区).toEqual(expected);
});

/**
 * Months count from zero, so this is 29 February 2024 at three in the afternoon. The hour matters:
 * the range with minutes must run from 00:00 to 23:59 and not end at 15:00.
 */
const NOW = new Date(2024, 1, 29, 15);

// With dateDefaultValueType 2 the default is relative to now, and a customDefaultValue is ignored:
// 3 gives 2024-01-01, not 2020-01-01. With type 1 the same 3 takes the custom text, if it is a
// date. A month in the address gives its first day to a single date and both its ends to a range.
// An address that can't be read as a date, such as soon, leaves the default in force.
test.each<[Partial<QueryParam>, unknown]>([
  [{ dateDefaultValueType: 2, defaultValue: '2' }, '2024-02-01'],
  [{ dateDefaultValueType: 2, defaultValue: 99 }, '2024-02-29'],
  [{ dateDefaultValueType: 2, defaultValue: 3, customDefaultValue: '2020-01-01' }, '2024-01-01'],
  [{ dateDefaultValueType: 1, defaultValue: 3, customDefaultValue: '华东' }, ''],
  [{ dateDefaultValueType: 1, defaultValue: 3, customDefaultValue: '2020-01-02' }, '2020-01-02'],
  [{ dateDefaultValueType: 3, defaultValue: '2023/05/06', dateFormat: 'yyyy年MM月dd日' }, '2023年05月06日'],
  [{ dateDefaultValueType: 2, defaultValue: 1, urlQueryValue: '2023-07' }, '2023-07-01'],
  [{ dateDefaultValueType: 2, defaultValue: 1, urlQueryValue: 'soon' }, '2024-02-29'],
  [{ dateFormat: 'yyyy', urlQueryValue: '2023-07,2023-08,2023-09' }, '2023'],
  [{ urlQueryValue: '2023-07-05 10:00,2023-07-05 10:59' }, '2023-07-05'],
  [
    { styleType: 9, dateDefaultValueType: 2, dateStartDefaultValue: 21, dateEndDefaultValue: 1 },
    ['2024-01-01', '2024-02-29'],
  ],
  [
    {
      styleType: 9,
      dateDefaultValueType: 2,
      dateStartDefaultValue: 1,
      dateEndDefaultValue: 1,
      dateFormat: 'yyyy-MM-dd HH:mm',
    },
    ['2024-02-29 00:00', '2024-02-29 23:59'],
  ],
  [{ styleType: 9, urlQueryValue: '2023-02' }, ['2023-02-01', '2023-02-28']],
  [{ styleType: 7, startValue: '5', urlQueryValue: '1,9' }, ['1', '9']],
  [{ styleType: 7, startValue: '5' }, ['5', '']],
])('%j begins with %j', (more, expected) => {
  const form = new QueryForm([param('日期', 8, more)], { now: () => NOW });
  expect(form.items[0]!.value).toEqual(expected);
});

test.each([
  ['2023-02', {}, ['2023-02-01', '2023-02-28']],
  ['2023-02', { dateFormat: 'yyyy-MM' }, ['2023-02', '2023-02']],
  ['2023-04,2023-05,2023-06', {}, ['2023-04-01', '2023-06-30']],
  ['2023-02-05,2023-02-07', {}, ['2023-02-05', '2023-02-07']],
])('two dates that a click fills with %s are its ends', (urlQueryValue, more, expected) => {
  // Both records get the same address value, and their order decides which end each takes. Three
  // months from 2023-04 to 2023-06 thus give the first day of April and the last day of June,
  // while a format without days leaves both at the month.
  const form = new QueryForm(['从', '到'].map((name) => param(name, 8, { urlQueryValue, ...more })));
  expect(form.items.map(({ value }) => value)).toEqual(expected);
});

test('a list that depends on others is read when it opens; the answer to an older question is dropped', async () => {
  // Holds the resolver of each request in the order of asking, so the test can answer the second
  // before the first. Undefined instead of names stands for a request that brought nothing.
  const answers: ((customers: string[] | undefined) => void)[] = [];
  const load = vi.fn(
    () =>
      new Promise<{ response_data: { columns: string[]; data: unknown[][] } } | undefined>((resolve) => {
        answers.push((names) =>
          resolve(names && { response_data: { columns: ['客户'], data: names.map((name) => [name]) } }),
        );
      }),
  );
  const { form, item, choose, offered, values } = filled(
    [fromSheet('大区'), fromSheet('客户', 2, readWith('大区', '没有'))],
    { load },
  );
  const { id } = item('客户').param;
  choose('大区', '华东');
  choose('客户', ['甲', '丙']);
  // The load must be called before openOptions first waits, because the expectation follows
  // without an await. 没有 names no parameter of this form and is still sent, with an empty value.
  const first = form.openOptions(id);
  expect(load).toHaveBeenLastCalledWith(
    101,
    [],
    [
      { name: 'p_大区', value: '华东' },
      { name: 'p_没有', value: '' },
    ],
    {},
    0,
    '订单',
  );
  // While the question is open the former choices stay on offer.
  expect([item('客户').loading, offered('客户')]).toEqual([true, ['甲', '乙', '丙', '丁']]);
  const second = form.openOptions(id);
  // The repeated 甲 is offered once, and 丙, which this answer lacks, drops out of the value. The
  // older answer with 丁 arrives afterwards and changes neither.
  answers[1]!(['甲', '乙', '甲']);
  await second;
  answers[0]!(['丁']);
  await first;
  expect([item('客户').loading, offered('客户'), values().客户]).toEqual([false, ['甲', '乙'], ['甲']]);

  const third = form.openOptions(id);
  // An answer without rows ends the loading but keeps the list that was there.
  answers[2]!(undefined);
  await third;
  expect([item('客户').loading, offered('客户')]).toEqual([false, ['甲', '乙']]);
  choose('大区', '华南');
  expect(values().客户).toEqual([]);
});

test('a saved query brings the same query again, whatever was changed since', () => {
  const { form, choose, values } = filled([
    fromSheet('大区', 1, layer(1)),
    fromSheet('城市', 1, { ...layer(2), defaultValue: 1 }),
    fromSheet('客户', 2, { type: 2, quoteType: 1 }),
    param('日期', 9, { dateDefaultValueType: 2, dateStartDefaultValue: 1, dateEndDefaultValue: 1 }),
    param('产品', 10, { defaultValue: 3, customDefaultValue: '纸' }),
    param('产品', 10),
    param('金额', 7),
  ]);
  choose('大区', '华南');
  choose('城市', '深圳');
  choose('客户', ['甲', '丙']);
  choose('日期', ['2024-03-01', '2024-03-31']);
  // Hits the first of the two parameters named 产品, whose default is 纸. The plan must bring back
  // this empty text and not the default; the second one is reached by its index below.
  choose('产品', '');
  form.setValue(form.items[5]!.param.id, '笔', 'reader');
  choose('金额', ['', '9']);
  const before = form.collect('submit').values;
  // Goes through JSON as a stored plan would, which shows that nothing in it relies on undefined
  // or on shared objects. The values for 客户 are kept without the quotes that submitting adds.
  const plan = JSON.parse(JSON.stringify(form.collect('plan').values));
  expect(plan[2].value).toEqual(['甲', '丙']);
  form.reset();
  expect(values()).toMatchObject({ 大区: '', 客户: [] });
  choose('大区', '华东');
  form.showPlan(plan);
  expect(form.collect('submit').values).toEqual(before);
  expect(form.items.map(({ source }) => source)).toEqual(Array(7).fill('plan'));

  // Quotes around stored values are stripped, a null range becomes two empty ends, and the unknown
  // name 谁 is passed over. Parameters that the plan doesn't mention return to their start: 大区 to
  // empty and 城市 to its first choice, 上海.
  form.showPlan([
    { name: '客户', value: ["'甲'", "'丙'"] },
    { name: '日期', value: null },
    { name: '谁', value: 1 },
  ]);
  expect(values()).toMatchObject({ 客户: ['甲', '丙'], 日期: ['', ''], 大区: '', 城市: '上海' });
});

test('what a saved query asks for is offered, until the reader rules it out elsewhere', () => {
  const { form, choose, offered, values } = filled([
    fromSheet('大区', 1, layer(1)),
    fromSheet('城市', 1, layer(2)),
    fromSheet('客户', 2, { defaultValue: 3, customDefaultValue: '丁,戊' }),
    fromSheet('区', 4),
  ]);
  // 华北, 北京 and 海淀 occur in no row. The form adds them to what is offered, 华北 after the two regions
  // of the sheet, and keeps them when the same rows are set again.
  const saved = { 大区: '华北', 城市: '北京', 区: ['天河', '海淀'] };
  form.showPlan(Object.entries(saved).map(([name, value]) => ({ name, value })));
  expect([values(), offered('大区')]).toEqual([{ ...saved, 客户: ['丁', '戊'] }, ['华东', '华南', '华北']]);
  form.setSheetData([SHEET]);
  expect(values()).toEqual({ ...saved, 客户: ['丁', '戊'] });
  // The reader's choice ends that exception: 北京 doesn't belong to 华南, so it leaves both the value
  // and the list.
  choose('大区', '华南');
  expect([values(), offered('城市')]).toMatchObject([{ 大区: '华南', 城市: '' }, ['广州', '深圳', '中山']]);
});

test('a list whose rows were lost asks for them when it opens', async () => {
  const rows = { columns: ['大区', '城市'], data: ROWS.map(({ 大区, 城市 }) => [大区, 城市]) };
  // The first request brings nothing and later ones bring rows. No sheet data is set beforehand,
  // so both lists begin empty.
  const load = vi.fn().mockResolvedValueOnce(undefined).mockResolvedValue({ response_data: rows });
  const form = new QueryForm([fromSheet('大区'), fromSheet('城市', 4)], { load });
  const offered = () => form.items.map(({ options }) => options.length);
  // Only 大区 is opened, yet 城市 gets its five choices as well, since both use the same sheet. The
  // third opening finds the rows there and sends no further request, hence two calls.
  for (const expected of [
    [0, 0],
    [2, 5],
    [2, 5],
  ]) {
    await form.openOptions(form.items[0]!.param.id);
    expect(offered()).toEqual(expected);
  }
  expect(load.mock.calls.map((call) => call[5])).toEqual(['订单', '订单']);
});

// Where no choice has a value, the names serve as values, except that 全部 beside others means the
// empty value. Alone it keeps its name. Once another choice has a value, as 甲 has 1, the empty
// value written for 全部 stands.
test.each([
  [
    [{ name: '甲' }, { name: '乙', value: '' }],
    ['甲', '乙'],
  ],
  [
    [
      { name: '全部', value: '' },
      { name: '甲', value: 1 },
    ],
    ['', 1],
  ],
  [[{ name: '全部', value: '' }], ['全部']],
  [
    [{ name: '全部' }, { name: '甲' }, { name: '乙', value: '' }],
    ['', '甲', '乙'],
  ],
])('choices written as %j mean %j', (options, expected) => {
  const [item] = new QueryForm([param('一', 1, { options } as never)]).items;
  expect(item?.options.map(({ value }) => value)).toEqual(expected);
});

test.each([
  ['全部', ''],
  ['甲', '甲'],
])('a report whose author has written "%s" as its default begins with "%s"', (customDefaultValue, expected) => {
  const options = [{ name: '全部' }, { name: '甲' }, { name: '乙' }];
  const own = { options, defaultValue: 3, customDefaultValue } as never;
  // Kind 1 holds a single value and kind 2 an array, in which the empty value of 全部 becomes no
  // entry at all.
  expect([1, 2].map((kind) => new QueryForm([param('一', kind, own)]).items[0]!.value)).toEqual([
    expected,
    [expected].filter(Boolean),
  ]);
});

test('a list that begins with all of its choices has no empty value among them', () => {
  const all = { options: [{ name: '全部' }, { name: '甲' }, { name: '乙' }], defaultValue: 2 };
  expect(new QueryForm([param('一', 2, all as never)]).items[0]!.value).toEqual(['甲', '乙']);
});

// Under valueType 2 thousands separators and a currency sign pass, but a unit doesn't. One bad end
// is enough to refuse a range, while an empty end is accepted.
test.each([
  [10, 2, '1,001', false],
  [10, 2, '￥1001', false],
  [10, 2, '12 kg', true],
  [10, 3, '12 kg', false],
  [7, 2, ['5', 'x'], true],
  [7, 2, ['', '5'], false],
])('a control of kind %d for type %d refuses %j: %s', (kind, valueType, value, isRefused) => {
  const form = new QueryForm([param('数量', kind, { valueType })]);
  form.setValue(form.items[0]!.param.id, value, 'reader');
  expect(form.wrong?.name).toBe(isRefused ? '数量' : undefined);
});

/**
 * A plain text, a text with a quote in it and a number: enough to see whether quoting and the type
 * of a value come out right.
 */
const options = ['a', "b'", 3].map((value) => ({ name: `${value}!`, value }));

// An empty single choice or text is left out, while an empty multiple choice or range is submitted
// as null. Check boxes turn 3 into a string, unlike the other list with several choices. Quoting
// applies to multiple choices of type 2; a quote inside is doubled, so b' becomes 'b'''. A blank
// end of a number range is dropped, but the spaces around a number stay.
test.each<[string, number, Partial<QueryParam>, unknown, unknown]>([
  ['one choice', 1, {}, 3, 3],
  ['no choice', 3, {}, '', undefined],
  ['several', 2, {}, ['a', 3], ['a', 3]],
  ['check boxes', 4, {}, ['a', 3], ['a', '3']],
  ['none of several', 2, {}, [], null],
  ['a column is never quoted', 4, { quoteType: 1 }, ['a'], ['a']],
  ['single quotes', 4, { type: 2, quoteType: 1 }, ["b'"], ["'b'''"]],
  ['double quotes', 2, { type: 2, quoteType: '2' }, ['a'], ['"a"']],
  ['quotes by default', 2, { type: 2 }, ['a'], ['"a"']],
  ['no quotes', 2, { type: 2, quoteType: 0 }, ['a'], ['a']],
  ['one choice is not quoted', 1, { type: 2, quoteType: 1 }, 'a', 'a'],
  ['a number range', 7, {}, [' 1', '  '], { start: ' 1' }],
  ['an empty range', 11, {}, ['', ''], null],
  ['dates', 9, {}, ['2024-03-01', '2024-03-31'], ['2024-03-01', '2024-03-31']],
  ['no dates', 9, {}, null, null],
  ['a text', 10, {}, 'x', 'x'],
  ['no text', 10, {}, '', undefined],
])('submitted: %s', (_name, styleType, more, chosen, expected) => {
  const form = new QueryForm([param('名', styleType, { options, rangeType: 2, linkColumn: '列', ...more })]);
  form.setValue(form.items[0]!.param.id, chosen, 'reader');
  const [submitted] = form.collect('submit').values;
  const [read] = form.collect('read').values;
  expect([submitted?.value, read?.value]).toEqual([expected, expected]);
  if (!submitted) return;
  // Submitting names the linked column and leaves out what identifies the parameter. Reading adds
  // its own name and id for the host; lastId fits because the form has a single parameter.
  expect(submitted.name).toBe('列');
  expect('realname' in submitted || 'id' in submitted).toBe(false);
  expect(read).toMatchObject({ realname: '名', id: lastId });
  expect(submitted.rangeType).toBe([7, 9, 11].includes(styleType) ? 2 : undefined);
});

test('what is required and missing is named, and the rest follows', () => {
  const required = { required: '1' };
  const form = new QueryForm([
    param('一', 4, { ...required, options }),
    param('二', 10, { ...required, defaultValue: 3, customDefaultValue: '0' }),
    param('三', 7, required),
    param('四', 5, required),
    param('五', 8),
  ]);
  const { values, missing } = form.collect('read');
  // The text 0 counts as filled in. Required and empty parameters are listed as missing and not
  // sent as null. 四 is required too but is in neither list, and 五 is merely empty.
  expect([values.map(({ realname }) => realname), missing.map(({ name }) => name)]).toEqual([['二'], ['一', '三']]);
  expect(form.collect('plan').missing).toEqual([]);
});

test('records with gaps open as far as they go', () => {
  // The null and the empty object are dropped, and the choice with only a value takes its name
  // from it.
  const broken = {
    options: [null, { name: '全部', value: '' }, { value: 3 }, {}],
    sheetOptions: null,
    cascadeOption: null,
  };
  const form = new QueryForm([
    param('一', 1, broken as never),
    { ...param('二', 2), ...fromSheet('没有', 2, { sheetOptions: undefined }), id: undefined } as never,
    param('三', 1, { associationParamsOption: { open: true } } as never),
  ]);
  form.setSheetData([SHEET]);
  expect(form.items[0]!.options).toEqual([
    { name: '全部', value: '' },
    { name: '3', value: 3 },
  ]);
  expect(form.items[1]!.param.id).toBeTruthy();
  // Only the multiple choice leaves an entry, null; the two single ones are empty and so left out.
  expect(form.collect('submit').values.map(({ value }) => value)).toEqual([null]);
});

test('changes can be taken back as a whole', () => {
  const { form, choose, offered, values } = filled([fromSheet('大区', 1, layer(1)), fromSheet('城市', 2, layer(2))]);
  choose('大区', '华东');
  choose('城市', ['上海']);
  // Keeps the state of this moment. Calling the function it returns restores the values and the
  // narrowed list of cities together.
  const back = form.hold();
  choose('大区', '华南');
  back();
  expect([values(), offered('城市')]).toEqual([{ 大区: '华东', 城市: ['上海'] }, ['上海', '杭州']]);
});

test('a list that was read with other values, or still is, gives way to the one before', async () => {
  // Replaced on each request, so it answers the latest one; an earlier request can no longer be
  // answered from here.
  let answer = (_names: string[]) => {};
  const load = vi.fn(
    () =>
      new Promise<object>((resolve) => {
        answer = (names) => resolve({ response_data: { columns: ['客户'], data: names.map((name) => [name]) } });
      }),
  );
  const { form, item, choose, offered, values } = filled([fromSheet('大区'), fromSheet('客户', 1, readWith('大区'))], {
    load,
  });
  const read = (names: string[]) => {
    const reading = form.openOptions(item('客户').param.id);
    answer(names);
    return reading;
  };
  choose('大区', '华东');
  await read(['甲', '乙']);
  choose('客户', '乙');
  const back = form.hold();
  choose('大区', '华南');
  await read(['甲', '丙']);
  // Still unanswered when the changes are taken back. Its answer with 丁 then has to be ignored,
  // and the loading mark has to be gone, or the restored list 甲, 乙 would not fit the restored
  // choice 乙.
  const late = form.openOptions(item('客户').param.id);
  back();
  answer(['丁']);
  await late;
  expect([values(), offered('客户'), item('客户').loading]).toEqual([
    { 大区: '华东', 客户: '乙' },
    ['甲', '乙'],
    false,
  ]);
});
