/*
 * Checks how table cells become stored values, how rows become records, and how those records
 * reach a server. Conversion runs on plain arrays: the header row gives unique column names,
 * proposeMapping ties these to fields, and convertRows puts a filled row into `ready` or names
 * what is wrong with it in `problems`. The upload tests drive importRecords against a sample
 * server whose next answers are scripted. They share that server and its records, so each uses
 * record codes of its own and must use up the answers it queues. Row numbers count from 1 with the
 * header included, while `headerRow` is an index from 0.
 */
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { reply } from '../../../../sample-server/http';
import { createSampleServer } from '../../../../sample-server/server';
import type { FormField, FormSchema } from '../../../contracts/form';
import { updateServiceBaseUrl } from '../../../shell/core/service';
import { storage } from '../../../shell/core/storage';
import { fakeHost } from '../../../shell/core/testPage';
import { displayValue } from '../../render/displayValue';
import { recordChecker } from '../../render/field/checkRecord';
import { toStoredValue } from '../../render/values/storedValue';
import { fieldIn, fieldsOf } from '../model/fields';
import { importRecords } from './importRecords';
import { columnHeaders, convertRows, countLines, type ImportRow, proposeHeaderRow, proposeMapping } from './mapping';
import { byReason, spansText } from './outcome';

/**
 * Two people share the name 周杰, so that name leads to no single id and the cell must be reported
 * as `person`, whereas 赵敏 resolves to '1'.
 */
const names = { userMap: { 1: '赵敏', 2: '周杰', 3: '周杰' }, deptNameMap: { 9: '财务部' } };
const regions = [{ label: '华东', value: 'east', children: [{ label: '上海', value: 'sh' }] }];
const choice = { enum: ['a', 'b'], enumNames: ['甲', '乙'] };

// The third entry is either the stored value or the code of the problem. Near pairs mark the
// borders: '1,250.5' has a proper thousands group and is read, '12,5' has not and is refused.
// 1.005 with two decimals must give 1.01, though multiplying by 100 and rounding gives 1, because
// the binary number lies just below. Month 5 falls in the second quarter, so '2026-05' gives
// '2026-2'. The eighteen digits are refused; a JavaScript number couldn't hold them exactly.
test.each<[FormField, unknown, unknown]>([
  [{ type: 'string', widget: 'select', ...choice }, '乙', 'b'],
  [{ type: 'string', widget: 'select', ...choice }, '丙', 'option'],
  [{ type: 'array', widget: 'checkboxes', ...choice }, '甲、b', ['a', 'b']],
  [{ type: 'string', widget: 'employeePicker' }, '赵敏', '1'],
  [{ type: 'string', widget: 'employeePicker' }, '周杰', 'person'],
  [{ type: 'array', widget: 'departmentPicker', props: { multiple: true } }, '财务部', ['9']],
  [{ type: 'number' }, '1,250.5', 1250.5],
  [{ type: 'number' }, '约 5', 'number'],
  [{ type: 'number', props: { precision: 2 } }, 1.005, 1.01],
  [{ type: 'number' }, '12,5', 'number'],
  [{ type: 'number' }, '15%', 0.15],
  [{ type: 'number' }, '110101199003077758', 'number'],
  [{ type: 'string' }, '#N/A', 'error'],
  [{ type: 'string' }, 13800000000, '13800000000'],
  [{ type: 'string', widget: 'date', format: 'date' }, '2024年1月5日', '2024-01-05'],
  [{ type: 'string', widget: 'date', format: 'date' }, 20_240_105, '2024-01-05'],
  [{ type: 'string', widget: 'date', format: 'dateTime' }, '2024-01-05 08:30:00', '2024-01-05 08:30:00'],
  [{ type: 'string', widget: 'date' }, '45292', 'date'],
  [{ type: 'string', widget: 'date' }, '8:30', 'date'],
  [{ type: 'string', widget: 'time', format: 'time' }, '8:30', '08:30:00'],
  [{ type: 'range', widget: 'timeRange' }, '8:30-17:00', 'date'],
  [{ type: 'range', widget: 'timeRange' }, '8:30 ~ 17:00:30', ['08:30:00', '17:00:30']],
  [{ type: 'range', widget: 'dateRange', format: 'date' }, '2024-1-5 ~ 2024-1-7', ['2024-01-05', '2024-01-07']],
  [{ type: 'string', widget: 'date', format: 'quarter' }, '2026年第2季度', '2026-2'],
  [{ type: 'string', widget: 'date', format: 'quarter' }, '2026-05', '2026-2'],
  [{ type: 'string', widget: 'date', format: 'quarter' }, '2026年3月', '2026-1'],
  [{ type: 'string', widget: 'date', format: 'quarter' }, '4 March 2026', '2026-1'],
  [{ type: 'string', widget: 'date', format: 'week' }, 'Week 12 of 2025', '2025-12'],
  [{ type: 'array', widget: 'cascader', props: { options: regions } }, '华东 / 上海', ['east', 'sh']],
  [{ type: 'array', widget: 'cascader', props: { options: regions } }, '华东 / 广州', 'option'],
  [{ type: 'boolean', widget: 'switch' }, '否', false],
  [{ type: 'string', widget: 'percentSlider' }, 0.35, '35%'],
  [{ type: 'string', widget: 'percentSlider' }, '15%', '15%'],
])('%o: %s is stored as %s', (field, cell, expected) => {
  const [own] = fieldsOf({ type: 'object', properties: { field } });
  // A result may lack either key. With `value` preset, both can be read, and a problem takes
  // precedence over a value in the comparison below.
  const { problem, value } = { value: undefined, ...toStoredValue(own!, cell, names) };
  expect(problem ?? value).toEqual(expected);
});

/**
 * Covers the shapes where a column isn't simply a property of the record: a group, a range that is
 * stored under two bound keys, and a list whose two number fields have the same title.
 */
const schema: FormSchema = {
  type: 'object',
  properties: {
    name: { type: 'string', title: '名称' },
    contact: { type: 'object', title: '联系人', properties: { phone: { type: 'string', title: '电话' } } },
    period: { type: 'range', title: '时间', widget: 'dateRange', bind: ['from', 'to'] },
    orders: {
      type: 'array',
      title: '订单',
      items: {
        type: 'object',
        properties: { qty: { type: 'number', title: '金额' }, price: { type: 'number', title: '金额' } },
      },
    },
  },
};

test('the columns below the title row become records, with groups, first rows of lists and bound values', async () => {
  // The last row has text only under the column without a title, which belongs to no field. It
  // must give neither a record nor a problem.
  const rows = [
    ['2024 年订单'],
    ['名称', '电话', '金额', '金额', undefined, '时间'],
    ['甲', '010', 3, 5.5, 'x', '2024-1-5 至 2024-1-6'],
    ['乙', '020', '多', 1],
    [undefined, '', undefined, undefined, '制表：丙'],
  ];
  const fields = fieldsOf(schema);
  // The single cell of the first line doesn't make it a header; the line with two known titles
  // does. The result is an index, so 1 means the second line.
  expect(proposeHeaderRow([['2024 年订单'], ['名称', '电话'], ['甲', '010']])).toBe(1);
  const headerRow = 1;
  // Headers are the keys of the mapping and so must differ: the second 金额 gets a suffix, and the
  // blank one at index 4 is named by its place, 5.
  const headers = columnHeaders(rows, headerRow, (place) => `第 ${place} 列`);
  expect(headers).toEqual(['名称', '电话', '金额', '金额 (2)', '第 5 列', '时间']);
  const mapping = proposeMapping(headers, fields);
  const { ready, problems } = await convertRows({ rows, headerRow, headers, mapping, schema, fields, names });
  // The row at index 2 is reported as row 3. The amounts of one line become the first item of the
  // list, and the range leaves no `period` key, only `from` and `to`.
  expect(ready).toEqual([
    {
      row: 3,
      data: {
        name: '甲',
        contact: { phone: '010' },
        orders: [{ qty: 3, price: 5.5 }],
        from: '2024-01-05',
        to: '2024-01-06',
      },
    },
  ]);
  // One bad cell keeps the whole row out of `ready`, although its other amount is fine.
  expect(problems).toEqual([{ row: 4, header: '金额', cell: '多', problem: 'number' }]);
});

test('rows that look like further lines of one record are told from those of several', () => {
  const headers = ['名称', '金额'];
  const fields = fieldsOf(schema);
  const mapping = proposeMapping(headers, fields);
  // The second 甲 repeats the name above it with another amount, which makes 1 repeated row. The
  // last two rows have an amount but no name, which makes 2 bare ones. 乙 has the same amount as
  // the row before it, but a new name, and counts as neither.
  const rows = [headers, ['甲', 3], ['甲', 4], ['乙', 4], [undefined, 5], [undefined, 6]];
  const count = (columns: typeof mapping) => countLines({ rows, headerRow: 0, headers, mapping: columns, fields });
  expect(count(mapping)).toEqual({ repeated: 1, bare: 2 });
  // Without a column that fills the list there are no lines to tell apart, so equal names alone
  // count for nothing.
  expect(count({ 名称: 'name' })).toEqual({ repeated: 0, bare: 0 });
});

test('totals that the file leaves out are computed as in the form, and those that it has stay', async () => {
  // Without `value` the field gets no reactions, since spreading undefined adds nothing. The name
  // of a dependency is its path without the list: 'lines[].quantity' is read as `$deps.quantity`.
  const number = (title: string, value?: string, ...sources: string[]): FormField => ({
    ...{ type: 'number', title },
    ...(value && {
      reactions: {
        dependencies: sources.map((source) => ({ source, property: 'value', name: source.replace('lines[].', '') })),
        fulfill: { state: { value } },
      },
    }),
  });
  const lines = {
    quantity: number('数量'),
    price: number('单价'),
    amount: number('金额', '{{ $deps.quantity * $deps.price }}', 'lines[].quantity', 'lines[].price'),
  };
  // `total` reads `amount`, which itself is computed from quantity and price. One pass in the
  // order of the properties would sum amounts that don't exist yet.
  const form: FormSchema = {
    type: 'object',
    properties: {
      // It stands before what it reads.
      total: number('合计', '{{ $fn.SUM($deps.amount) }}', 'lines[].amount'),
      lines: { type: 'array', title: '明细', items: { type: 'object', properties: lines } },
    },
  };
  const headers = ['数量', '单价', '合计'];
  const fields = fieldsOf(form);
  const rows = [headers, [3, 0.1], [2, 5, 9]];
  const mapping = proposeMapping(headers, fields);
  const { ready } = await convertRows({ rows, headerRow: 0, headers, mapping, schema: form, fields, names });
  // 3 * 0.1 is 0.30000000000000004 in JavaScript, yet 0.3 is expected for both the amount and the
  // total. In the second record the amount is computed as 2 * 5 = 10, while the total keeps the 9
  // of the file.
  expect(ready.map(({ data }) => data)).toEqual([
    { total: 0.3, lines: [{ quantity: 3, price: 0.1, amount: 0.3 }] },
    { total: 9, lines: [{ quantity: 2, price: 5, amount: 10 }] },
  ]);
});

test('a row that the form would refuse stays out, and fields without a column have their defaults', async () => {
  const isUrgent = { source: 'urgent', property: 'value' as const, name: 'urgent' };
  // `state` is required but has no column, so only its default lets a row pass. `reason` is
  // required just where `urgent` is true, which has to be decided for each row.
  const form: FormSchema = {
    type: 'object',
    properties: {
      name: { type: 'string', title: '名称', required: true },
      state: { type: 'string', title: '状态', required: true, default: '新建' },
      urgent: { type: 'boolean', title: '加急', widget: 'switch' },
      reason: {
        ...{ type: 'string', title: '原因' },
        reactions: [{ dependencies: [isUrgent], fulfill: { state: { required: '{{ $deps.urgent === true }}' } } }],
      },
      phone: { type: 'string', title: '电话', rules: [{ pattern: '^\\d+$', message: '只能是数字' }] },
      count: { type: 'number', title: '数量', props: { min: 1, max: 100 } },
      share: { type: 'string', title: '占比', widget: 'percentSlider' },
      tags: { type: 'array', title: '标签', widget: 'checkboxes', enum: ['a', 'b'], max: 1 },
    },
  };
  const headers = ['名称', '加急', '原因', '电话', '数量', '占比', '标签'];
  const fields = fieldsOf(form);
  // Rows 3 to 5 break one rule each. Row 6 sits exactly on the limits (100, 100%, one tag) and
  // must pass; row 7 goes one beyond each of the three. Its empty phone isn't held against the
  // digits pattern, nor its empty reason against a row that isn't urgent.
  const rows = [
    headers,
    ['甲', '否'],
    [undefined, '否', '无'],
    ['乙', '是'],
    ['丙', '是', '断货', 'x1'],
    ['丁', '是', '断货', '12', 100, '100%', 'a'],
    ['戊', '否', '', '', 101, '101%', 'a、b'],
  ];
  const conversion = {
    rows,
    headerRow: 0,
    headers,
    mapping: proposeMapping(headers, fields),
    schema: form,
    fields,
    names,
  };
  const broken = recordChecker(form, (key, title = '') => `${title} ${key}`);
  const { ready, problems } = await convertRows({
    ...conversion,
    sources: { globalProps: {}, globalConfig: {} },
    check: async (values) => (await broken(values)).map(({ title, message }) => `${title}: ${message}`),
  });
  expect(ready.map(({ row, data }) => [row, data.name, data.state])).toEqual([
    [2, '甲', '新建'],
    [6, '丁', '新建'],
  ]);
  // Problems found by the check carry a `message`, those of a cell that can't be read a `problem`
  // code; the `in` test tells them apart. A row may be listed several times, as row 7 is.
  expect(problems.map((found) => [found.row, 'message' in found && found.message])).toEqual([
    [3, '名称: 名称 required_field'],
    [4, '原因: 原因 required_field'],
    [5, '电话: 只能是数字'],
    [7, '数量:  number_between'],
    [7, '占比:  number_between'],
    [7, '标签:  most_choices'],
  ]);
});

test('rows that have failed for one reason stand together', () => {
  // Rows 2, 3 and 7 share a reason although row 5 stands between them; only neighbouring numbers
  // join into a span, hence '2–3, 7'.
  const failures = [2, 3, 5, 7].map((row) => ({ row, reason: row === 5 ? '编号已存在' : '已停止' }));
  expect(byReason(failures).map(({ reason, rows }) => [reason, spansText(rows)])).toEqual([
    ['已停止', '2–3, 7'],
    ['编号已存在', '5'],
  ]);
});

describe('rows whose answer was lost', () => {
  const server = createSampleServer();
  const devices = server.areas.forms.find(703);
  // The first record has row 2, as if a header stood above it in row 1.
  const rowsOf = (...codes: string[]) => codes.map((code, place) => ({ row: place + 2, data: { code, name: '新购' } }));
  const arrived = (codes: string[]) => codes.filter((code) => devices.all.some(({ data }) => data.code === code));
  // The address is known only once the server listens, and requests need the token, so both are
  // set before any test runs. Errors on the console are silenced, as these tests provoke failures.
  beforeAll(async () => {
    fakeHost();
    vi.spyOn(console, 'error').mockImplementation(() => {});
    updateServiceBaseUrl(await server.listen());
    storage.set('token', server.loginByName('demo'));
  });
  afterAll(() => server.close());
  // A single pause of 0 ms means one more look for lost rows without waiting; the default pauses
  // add up to 20 seconds.
  const send = (rows: ImportRow[], size = 2) => importRecords({ formId: 703, rows, size, pauses: [0] });

  test('count as imported once they are there, and may come later where they are not', async () => {
    // The slices are a and b, c and d, then e. The first is stored but its answer is dropped, the
    // second never reaches the server, and the third is stored but answered with 504. Counting the
    // records afterwards gives 2 + 1 successes, and rows 4 and 5 stay unknown because they might
    // still arrive.
    server.control.next(/batch/, { drop: 'answer' });
    server.control.next(/batch/, { drop: true });
    server.control.next(/batch/, { edit: () => reply(504) });
    const codes = ['a', 'b', 'c', 'd', 'e'];
    expect(await send(rowsOf(...codes))).toMatchObject({ success: 3, failures: [], unknown: [4, 5] });
    expect(arrived(codes)).toEqual(['a', 'b', 'e']);
  });

  test('are found when a slow server has stored them after its gateway gave up', async () => {
    const rows = rowsOf('late 1', 'late 2');
    // The batch itself stores nothing here. The pass-through entry is for the count taken before
    // sending; the next one creates the rows during the first look but returns the old count. That
    // look therefore finds nothing, and only the one after the pause does.
    server.control.next(/batch/, { status: 504 });
    server.control.next(/data\/$/, { edit: (body) => body });
    server.control.next(/data\/$/, {
      edit(body) {
        for (const { data } of rows) devices.create(data, server.areas.accounts.everybody[0]!);
        return body;
      },
    });
    expect(await send(rows)).toMatchObject({ success: 2, failures: [], unknown: [] });
  });

  test('have failed where the server itself says so, whatever an earlier import has left there', async () => {
    const rows = rowsOf('again');
    // Leaves a record with the same values behind. In the second import the count hasn't grown
    // since its start, so 0 added records are fewer than the 1 row sent, and the old record isn't
    // mistaken for the new one.
    await send(rows);
    server.control.next(/batch/, { status: 500 });
    expect(await send(rows)).toMatchObject({ success: 0, failures: [{ row: 2 }], unknown: [] });
  });

  test('are sent in halves to a server that stumbles over one of them', async () => {
    // The answers follow the halving: p to s fail, p and q pass, r and s fail, r passes, s fails.
    // Once a slice is down to one row it isn't split further, so s alone is reported, as row 5.
    for (const status of [500, 200, 500, 200, 500])
      server.control.next(/batch/, status === 500 ? { status } : { edit: (body) => body });
    const result = await send(rowsOf('p', 'q', 'r', 's'), 4);
    expect(result).toMatchObject({ success: 3, failures: [{ row: 5 }], unknown: [] });
    expect(arrived(['p', 'q', 'r', 's'])).toEqual(['p', 'q', 'r']);
  });

  test('are the last ones that go to a server out of reach', async () => {
    // Lets the first count through, so that the import knows its starting point before everything
    // else is dropped.
    server.control.next(/data\/$/, { edit: (body) => body });
    server.control.next(/703/, { drop: true, times: Number.POSITIVE_INFINITY });
    const result = await send(rowsOf('x', 'y', 'z'));
    // x and y were sent and can't be looked up, so they are unknown. That ends the import: z is
    // never sent and is certain to be missing, which makes it a failure.
    expect(result).toMatchObject({ success: 0, failures: [{ row: 4 }], unknown: [2, 3] });
  });
});

test('choices that follow from another column are those of its row, in whatever order the columns stand', async () => {
  // A key that the entries lack, or an empty cell above, gives an empty list, so no label can
  // match.
  const choices = (entries: string) => `{{ ({ ${entries} })[$deps.above] || [] }}`;
  // The fixed `enum` only stands in until the reaction supplies the real choices; 选项1 must not
  // turn up among the options.
  const follows = (source: string, entries: string): Partial<FormField> => ({
    enum: ['选项1'],
    reactions: {
      dependencies: [{ source, property: 'value', name: 'above' }],
      fulfill: { state: { dataSource: choices(entries) } },
    },
  });
  const option = (label: string, value: string) => `{ label: '${label}', value: '${value}' }`;
  // City '1' is 上海 in region e but 广州 in region s, so a stored city can be understood only
  // together with its region.
  const form: FormSchema = {
    type: 'object',
    properties: {
      region: { type: 'string', title: '区域', widget: 'select', enum: ['e', 's'], enumNames: ['华东', '华南'] },
      city: {
        ...{ type: 'string', title: '城市', widget: 'select' },
        ...follows('region', `e: [${option('上海', '1')}, ${option('杭州', '2')}], s: [${option('广州', '1')}]`),
      },
      shop: {
        ...{ type: 'array', title: '门店', widget: 'checkboxes' },
        ...follows('city', `1: [${option('一店', 'a')}, ${option('二店', 'b')}]`),
      },
    },
  };
  // The columns stand in the reverse order of their dependencies: shops need the city, and the
  // city needs the region. Converting from left to right would look for shops before a city is
  // known.
  const headers = ['门店', '城市', '区域'];
  const fields = fieldsOf(form);
  const rows = [
    headers,
    ['一店、二店', '上海', '华东'],
    ['', '广州', '华南'],
    ['', '上海', '华南'],
    ['一店', '', '华南'],
  ];
  const mapping = proposeMapping(headers, fields);
  const { ready, problems } = await convertRows({ rows, headerRow: 0, headers, mapping, schema: form, fields, names });
  expect(ready.map(({ data }) => data)).toEqual([
    { region: 'e', city: '1', shop: ['a', 'b'] },
    { region: 's', city: '1' },
  ]);
  // 上海 exists, but not in 华南, so row 4 is refused. Row 5 has a shop but no city, and so no choices
  // to find it in.
  expect(problems).toMatchObject([
    { row: 4, header: '城市', problem: 'option' },
    { row: 5, header: '门店', problem: 'option' },
  ]);
  const [, city, shop] = fields;
  // Narrowed to a record of region s, the field shows '1' as 广州, not as 上海, which has the same
  // value in the other region.
  expect(displayValue(fieldIn(city!, { region: 's' }).field, '1').text).toBe('广州');
  // A filter has no row.
  expect([city, shop].map((field) => field!.options.map(({ value }) => value))).toEqual([
    ['1', '2'],
    ['a', 'b'],
  ]);
});
