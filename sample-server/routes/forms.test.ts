/*
 * Sends HTTP requests to a running sample server and checks what its form, data sheet, permission,
 * message and recycle bin routes answer. One server with a fixed clock is started before the first
 * test and closed after the last, so whatever a test changes is still there for those that follow.
 * Requests go through call, which signs them with the token of a chosen user, and found builds on
 * it to ask for records by filter. Tests that need a form of their own create it first, while
 * others work on the sample forms 701 to 704. A few also reach into the server object for sheet
 * ids and SQL.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import { createSampleServer } from '../server';

/**
 * The clock stands still at this moment, so results do not depend on the day the tests run. The
 * text has no offset, which makes it local time.
 */
const server = createSampleServer({ now: new Date('2026-05-20T10:00:00') });
const tokens = new Map<string, string>();
beforeAll(async () => {
  await server.listen();
  // Logging in comes after listen, and call looks tokens up by these names. A user who is not in
  // this list has to be added to the map before his first request.
  for (const name of ['demo', 'wangfang', 'liuwei', 'chenhao']) tokens.set(name, server.loginByName(name));
});
afterAll(() => server.close());

/**
 * To send a request as somebody else without a body, pass undefined as the third argument:
 * call('GET', path, undefined, 'chenhao').
 */
async function call(method: string, path: string, body?: unknown, user = 'demo') {
  const answer = await fetch(`${server.url}/api/yqt${path}`, {
    method,
    headers: { authorization: `token ${tokens.get(user)}`, 'content-type': 'application/json' },
    body: body === undefined ? undefined : JSON.stringify(body),
  });
  // A 204 answer has no text, and JSON.parse('') would throw, so an empty answer becomes an
  // undefined body.
  const text = await answer.text();
  return { status: answer.status, body: text ? JSON.parse(text) : undefined };
}
/**
 * Strings go into the query as they are and other values as JSON, so filters: [condition] arrives
 * as the JSON text of a list. Only the body comes back, so a refused request shows up as missing
 * results rather than as a status.
 */
const found = async (form: number, query: Record<string, unknown>) => {
  const texts = Object.entries(query).map(([key, value]) => [
    key,
    typeof value === 'string' ? value : JSON.stringify(value),
  ]);
  return (await call('GET', `/form/${form}/data/?${new URLSearchParams(texts)}`)).body;
};

// Each row gives a name, the form, one filter condition and how many of the form's sample records
// should match it.
test.each([
  ['a day in a date with time', 702, { field: 'next_time', operator: 'eq', value: '2026-06-19', dataType: 'date' }, 1],
  ['a field in a group', 703, { field: 'place.line.position', operator: 'gt', value: 30, dataType: 'number' }, 0],
  ['any row of a list', 701, { field: 'costs.price', operator: 'gte', value: 0, dataType: 'number' }, 60],
  [
    'a period that is stored in two places',
    701,
    { field: 'period', operator: 'eq', value: '2026-05-17', dataType: 'date' },
    2, // the start of one, the end of another
  ],
  [
    'a period in which the day lies',
    704,
    { field: 'free.dateRange', operator: 'gt', value: '2026-05-07', dataType: 'date' },
    0,
  ],
  ['words that are partly bold', 704, { field: 'free.richText', operator: 'contains', value: '段重点文' }, 1],
  ['a word of the markup', 704, { field: 'free.richText', operator: 'contains', value: 'strong' }, 0],
])('filters by %s', async (_name, form, condition, expected) => {
  // The page size of 5 keeps the answers short, while count still tells the total: 60 matches give
  // 5 results, 2 matches give 2.
  const { count, results } = await found(form, { filters: [condition], count: '5' });
  expect(count).toBe(expected);
  expect(results.length).toBe(Math.min(5, count));
});

// Three views of form 701 have to agree: the ordered list, the search by traveller, and SQL over
// its data sheet.
test('a form is sorted and searched by what people read, and its sheet holds the same rows', async () => {
  const { results } = await found(701, { ordering: 'place,-total', count: '60' });
  const places = results.map(({ data }: { data: { place: string } }) => data.place);
  // The copy matters: sort works in place, so sorting places itself would compare the list with
  // itself and pass in any order. Only the first sort key, place, is checked here.
  expect(places).toEqual([...places].sort((one, other) => one.localeCompare(other, 'zh')));
  // The search looks in the traveller field alone, so that its count can be compared with an SQL
  // condition on the same field.
  const { count } = await found(701, { search: '刘伟', search_mode: 'fields', search_fields: 'traveller' });
  const sheet = {
    type: 'db',
    sql: "select count(*) from 差旅报销单 where 出差人 = '刘伟'",
    preview_rows: 1,
    params: [],
  };
  // The SQL names the sheet by the form's name and the column by the field's title. Its single row
  // has a single cell, the count.
  expect((await call('POST', '/datasheet/preview/', sheet)).body.data[0][0]).toBe(count);
});

// A form without fields is left out of the published list, so the same id is missing before the
// first field and present after it.
test('a form that was just designed can be chosen for data sheets, whose columns follow its fields', async () => {
  const { id } = (await call('POST', '/form/', { name: '采购申请', folder: 'all' })).body;
  const choices = async () =>
    (await call('GET', '/form/my_list/?published=true')).body.results.map((form: { id: number }) => form.id);
  const preview = async () =>
    (await call('POST', '/datasheet/preview/', { type: 'form', form: id, params: [], preview_rows: 10 })).body.data;
  expect(await choices()).not.toContain(id);
  const properties: Record<string, object> = {};
  const data: Record<string, unknown> = {};
  // Both objects grow from round to round: the first saves and enters only 事由, the second 事由 and
  // 合计 together. This shows that a sheet which has already been read takes up a later field.
  for (const [key, title, value] of [
    ['reason', '事由', '打印纸'],
    ['total', '合计', 40.28],
  ] as const) {
    // typeof gives 'string' and 'number' here, which are also the names of the JSON schema types.
    properties[key] = { type: typeof value, title, widget: 'input' };
    data[key] = value;
    await call('PATCH', `/form/${id}/`, { config: { type: 'object', properties } });
    await call('POST', `/form/${id}/data/`, { data });
    // The first row has to be the record just entered: after the second round it must hold '打印纸'
    // and 40.28. The slice cuts off the sheet's own columns at both ends, the number and the time
    // of creation.
    expect((await preview())[0].slice(1, -1)).toEqual(Object.values(data));
  }
  expect(await choices()).toContain(id);
});

test('analyses have the fields of a form as it is now, under the names that users have given them', async () => {
  const { id } = (await call('POST', '/form/', { name: '巡检', folder: 'all' })).body;
  const sheet = async () => (await call('GET', `/datasheet/${id}/`)).body;
  // Each title also serves as the key of its field, and every call sends the full list of fields,
  // so the second save repeats 地点. Only 台数 is a number, because it is summed below.
  const save = (...titles: string[]) => {
    const properties = Object.fromEntries(
      titles.map((title) => [title, { type: title === '台数' ? 'number' : 'string', title, widget: 'input' }]),
    );
    return call('PATCH', `/form/${id}/`, { config: { type: 'object', properties } });
  };
  // The two columns are the sheet's own. Reading them this early would expose a sheet that keeps
  // the columns of its first reading.
  expect((await sheet()).columns).toHaveLength(2); // somebody looks before the form has a field
  await save('地点');
  const { columns } = await sheet();
  // The sheet has an id of its own beside the form's. The reads above go by the form's id, the
  // change below by the sheet's.
  const own = server.areas.forms.find(id).form.sheet;
  // The new name is set beside o_name, which stays 地点 and still ties the column to its field.
  const renamed = columns.map((column: { o_name: string }) =>
    column.o_name === '地点' ? { ...column, name: '厂区' } : column,
  );
  await call('PATCH', `/datasheet/${own}/`, { columns: renamed });
  await save('地点', '台数');
  await call('POST', `/form/${id}/data/`, { data: { 地点: '东区', 台数: 3 } });

  const names = ['编号', '厂区', '台数', '创建时间'];
  // The name 厂区 has to survive the second save, which sends the field with its old title 地点 again,
  // and the new field joins behind it.
  expect((await sheet()).columns.map(({ name }: { name: string }) => name)).toEqual(names);
  expect((await call('POST', `/datasheet/${own}/data/`, {})).body.columns).toEqual(names);
  // The analysis asks by the fields' original names although the sheet shows 厂区. With one record,
  // the sum of 台数 for 东区 is 3.
  const asked = { d_fields: [{ column_id: '地点' }], m_fields: [{ column_id: '台数', aggregate: 'sum' }] };
  expect((await call('POST', `/datasheet/${own}/analysis_data/`, asked)).body.data).toEqual([['东区', 3]]);
});

// The title 编号 is also the name of the sheet's own first column, and Shop and shop differ in case
// only. Three different values show whether a column was lost or mixed up with another.
test('fields may have the name of another, or of what the data sheet tells of each record itself', async () => {
  const { id } = (await call('POST', '/form/', { name: '来访', folder: 'all' })).body;
  const properties = Object.fromEntries(
    ['编号', 'Shop', 'shop'].map((title, place) => [`f${place}`, { type: 'number', title, widget: 'inputNumber' }]),
  );
  await call('PATCH', `/form/${id}/`, { config: { type: 'object', properties } });
  await call('POST', `/form/${id}/data/`, { data: { f0: 12, f1: 3, f2: 4 } });
  const { body } = await call('POST', `/datasheet/${id}/data/`, {});
  // Without the sheet's own first and last columns, the row holds the three fields in the order of
  // the schema.
  expect(body.data.map((row: unknown[]) => row.slice(1, -1))).toEqual([[12, 3, 4]]);
});

test('deleted forms and data sheets come back from the recycle bin, alone or with their folder', async () => {
  const bin = async () => (await call('GET', '/recycle_bin/private/?count=3')).body.results;
  // Takes whatever entry the bin lists first, which the tests expect to be the latest deletion. A
  // restore therefore has to follow the deletion it is meant for, with no other in between.
  const restore = async () => {
    const [newest] = await bin();
    await call('POST', '/recycle_bin/restore_many/?scope=private', { ids: [newest.id] });
    return newest;
  };
  const folder = (await call('POST', '/form/folder/', { name: '归档', parent: 'all' })).body.id;
  const form = (await call('POST', '/form/', { name: '旧表', folder })).body.id;
  // Gives the name of the first form in each folder only, and undefined for an empty one. The
  // checks for 旧表 work as long as that form stands first in its folder.
  const namesIn = async () =>
    (await call('GET', '/form/tree/')).body.subs.map((sub: { forms: { name: string }[] }) => sub.forms[0]?.name);

  await call('DELETE', `/form/${form}/`);
  expect(await namesIn()).not.toContain('旧表');
  const next = (await call('POST', '/form/', { name: '新表', folder })).body.id;
  // The id of a form in the bin must not be given out again, or the restored form would share it
  // with the new one.
  expect(next).not.toBe(form);
  expect(await restore()).toMatchObject({ res_desc: '旧表', res_type: 'form' });
  // 新表 goes first, so that the folder holds 旧表 alone when it is deleted. Restoring the folder then
  // brings back that one form.
  await call('DELETE', `/form/${next}/`);
  await call('DELETE', `/form/folder/${folder}/`);
  // Deleting the folder has taken its form along, so the form no longer answers under its own
  // address either.
  expect((await call('GET', `/form/${form}/`)).status).toBe(404);
  expect(await restore()).toMatchObject({ res_desc: '归档', res_type: 'form_folder' });
  expect(await namesIn()).toContain('旧表');

  const sheets = async () => JSON.stringify((await call('GET', '/data_asset/my_tree/')).body);
  const before = await sheets();
  await call('DELETE', '/data_asset/folder/13/'); // with another folder in it
  expect(await sheets()).not.toContain('历史项目');
  expect(await restore()).toMatchObject({ res_type: 'datasheet_folder' });
  const after = await sheets();
  expect(after).toContain('历史项目');
  // Lengths are compared and not texts, so the restored folders may stand at another place in the
  // tree as long as nothing is lost or doubled.
  expect(after.length).toBe(before.length);
});

// The record is made by demo and changed by wangfang, which tells the creator apart from the last
// editor.
test('a save changes the keys that it names, and null clears one', async () => {
  const made = (await call('POST', '/form/701/data/', { data: { place: '上海', remark: '<p>x</p>' } })).body;
  const path = `/form/701/data/${made.id}/`;
  await call('PATCH', path, { data: { place: '北京', remark: null } }, 'wangfang');
  expect((await call('GET', path)).body).toMatchObject({
    data: { place: '北京' },
    last_editor: '王芳',
    creator: '林清',
  });
  // toMatchObject ignores additional keys, so it would not notice a remark that is still there.
  // This check needs the key itself to be gone, not just empty.
  expect((await call('GET', path)).body.data).not.toHaveProperty('remark');
  // The first log entry is the latest change, and it names the field by key and by title with both
  // values.
  const [change] = (await call('GET', `${path}operation_logs/`)).body;
  expect(change.changes[0]).toEqual({ field: 'place', title: '目的地', old: '上海', new: '北京' });
});

// The form's approvers are demo, wangfang and liuwei. chenhao is none of them and gets 403,
// although he may see the record.
test('a countersign needs all three approvers, and nobody else', async () => {
  const path = `/form/701/data/${(await found(701, {})).results[0].id}/`;
  expect((await call('POST', `${path}approve/`, {}, 'chenhao')).status).toBe(403);
  const answers = [];
  // The approvals run one after another, because the expected statuses depend on the order: one of
  // three, two of three, then done.
  for (const user of ['demo', 'wangfang', 'liuwei'])
    answers.push((await call('POST', `${path}approve/`, {}, user)).body);
  expect(answers.map(({ approval_status }) => approval_status)).toEqual(['auditing', 'auditing', 'audited']);
  expect(answers[0].approval_progress).toEqual({ policy: 'all', approved_count: 1, required_count: 3 });
  // demo has approved already, so a second approval changes nothing and is refused with 400 rather
  // than counted twice.
  expect((await call('POST', `${path}approve/`, {})).status).toBe(400);
  // Changing an approved record takes its approval back, so the countersign starts again from
  // nothing.
  expect((await call('PATCH', path, { data: { place: '杭州' } })).body.approval_status).toBe('unaudited');
});

test('approvers hear of a new record, and its author of the last approval', async () => {
  // Asks for one unread approval message only, which has to be the latest one sent to that user.
  const messages = async (user: string) => {
    const { results } = (await call('GET', '/message/?is_read=false&type=approval&p=1&count=1', undefined, user)).body;
    return results[0].title;
  };
  // The data of an existing record serves as a template for the new one.
  const { data } = (await found(701, {})).results[0];
  const { id } = (await call('POST', '/form/701/data/', { data }, 'chenhao')).body;
  expect(await messages('liuwei')).toBe('「差旅报销单」的填报记录等待审批');
  // chenhao hears of the approval only when the last of the three has approved. Each step has to
  // finish before the next, and the one who acts gets no message himself.
  for (const user of ['demo', 'wangfang', 'liuwei']) await call('POST', `/form/701/data/${id}/approve/`, {}, user);
  expect(await messages('chenhao')).toBe('「差旅报销单」的填报记录已通过审批');
  await call('DELETE', `/form/701/data/${id}/`);
});

// The approver here is a department and not a person. Any of its staff may approve, and without a
// policy for all of them one approval is enough.
test('the staff of an approving department approve, and a deleted record leaves its number to nobody', async () => {
  const { id } = (await call('POST', '/form/', { name: '请购单', folder: 'all' })).body;
  const approval = { mode: 'simple', approverType: 'department', approvers: [{ id: '15', name: '华东大区' }] };
  const config = { type: 'object', properties: {}, 'x-form-extensions': { approval } };
  await call('PATCH', `/form/${id}/`, { config });
  const enter = async () => (await call('POST', `/form/${id}/data/`, { data: {} })).body.id;
  // The elements are evaluated from left to right, so second is the later record and holds the
  // highest number so far.
  const [first, second] = [await enter(), await enter()];
  // demo made the form and the record, but does not belong to department 15 and so cannot approve.
  expect((await call('POST', `/form/${id}/data/${first}/approve/`, {})).status).toBe(403);
  const answer = await call('POST', `/form/${id}/data/${first}/approve/`, {}, 'chenhao');
  expect(answer.body.approval_status).toBe('audited');
  await call('DELETE', `/form/${id}/data/${second}/`);
  // second had the highest number when it was deleted. Counting on from the highest that is left
  // would give its number out again.
  expect(await enter()).toBeGreaterThan(second);
});

// chenhao does not see purchase.price in this form and may not change grade. He sends the whole
// purchase group back, as a form page would, without the price that he never got.
test('staff neither see nor change what they have no right to, and a save of theirs keeps it', async () => {
  const path = '/form/703/data/7035000/';
  const before = (await call('GET', path)).body.data;
  const seen = (await call('GET', path, undefined, 'chenhao')).body.data;
  expect(seen.purchase).not.toHaveProperty('price');
  // The request tries two things at once: a grade that he may not set, and a group that lacks a
  // key. Neither may cause an error or touch the stored values.
  await call('PATCH', path, { data: { grade: 99, purchase: { ...seen.purchase, supplier: '东海机电' } } }, 'chenhao');
  const after = (await call('GET', path)).body.data;
  // Only the supplier differs from before. The grade is the old one, and the price is still there
  // although the request left it out.
  expect(after).toEqual({ ...before, purchase: { ...before.purchase, supplier: '东海机电' } });

  // demo now changes two fields in one save, one of which is hidden from chenhao. The log shows
  // him the same entry without the price.
  await call('PATCH', path, { data: { purchase: { ...after.purchase, price: 1234, supplier: '精博自动化' } } });
  const changed = async (user: string) => {
    const [{ changes }] = (await call('GET', `${path}operation_logs/`, undefined, user)).body;
    return changes.map(({ field }: { field: string }) => field);
  };
  expect([await changed('demo'), await changed('chenhao')]).toEqual([
    ['purchase.supplier', 'purchase.price'],
    ['purchase.supplier'],
  ]);
  // Asks the store for the sheet as chenhao gets it, to make sure that SQL does not give him what
  // the form hides.
  const { form } = server.areas.forms.find(703);
  const { sql, values } = server.store.sheet(
    form.sheet,
    server.areas.accounts.peopleOf(1).find(({ username }) => username === 'chenhao')!,
  );
  // count(column) skips nulls: 0 for the price means that the column exists but is empty in every
  // row, while the supplier is filled in all 5000.
  const { data } = await server.store.run(1, {
    sql: `select count("购置价格（元）"), count("供应商") from (${sql})`,
    values,
  });
  expect(data).toEqual([[0, 5000]]); // its data sheet hides as much

  // Choices taken from a hidden field would tell its values, so the list is empty for him.
  const prices = '/form/data/option_values/?form_id=703&value_field=purchase.price';
  expect((await call('GET', prices, undefined, 'chenhao')).body.results).toEqual([]);
});

test('a batch with a device number that exists is refused whole', async () => {
  // The good entry stands first, so it is already created when the second one is refused.
  const data_list = [{ code: 'NEU-1' }, { code: 'SB-00001' }];
  const refused = await call('POST', '/form/703/data/batch/', { data_list });
  expect(refused).toMatchObject({ status: 400, body: { detail: '设备编号“SB-00001”已存在' } });
  // The refusal alone does not prove that nothing was kept. NEU-1 being free afterwards does.
  const same = await call('POST', '/form/703/check_duplicate/', { field: 'code', value: 'NEU-1' });
  expect(same.body).toEqual({ duplicate: false, results: [] });
});

// The reference is stored in the check, form 702, and read here from the other side, the device in
// form 703.
test('devices know the checks that refer to them', async () => {
  const { results } = await found(702, {});
  const [group] = (await call('GET', `/form/703/data/${results[0].data.ledger.id}/references/`)).body;
  expect(group).toMatchObject({ form_id: 702, source_field: 'ledger', source_field_title: '台账记录' });
  // The record in the group has to equal the one from the list of form 702 in full, not just by
  // id.
  expect(group.records).toContainEqual(results[0]);
});

// The first row takes codes with names as labels, one for each of 5000 devices. The second reads a
// field inside a list, whose repeated values give 5 different choices.
test.each([
  ['/form/data/option_values/?form_id=703&value_field=code&label_field=name', 5000],
  ['/form/data/option_values/?form_id=701&value_field=costs.kind', 5],
])('other forms take their options from %s', async (path, count) => {
  expect((await call('GET', path)).body.results).toHaveLength(count);
});

// Rights for chenhao, user 103, are set on form 701, tried out and withdrawn at the end, because
// later requests use the same server.
test('a form gives each reader the records, fields and operations of his rights', async () => {
  const changes = (permissions: object) => ({
    ...{ module: 'form_data', principal: { type: 'user', id: 103 } },
    changes: [{ targetType: 'resource', instanceId: 701, permissions }],
  });
  // The right of the inner field goes before that of its list: costs is hidden as a whole, yet
  // costs.price remains, so each row shows the price alone.
  const fields = { costs: 'hidden', 'costs.price': 'edit', place: 'read' };
  const own = { operations: ['see', 'add'], scope: 'own', fields };
  await call('PUT', '/permissions/explicit/batch/', changes(own));
  const { body } = await call('GET', '/form/701/data/?count=100', undefined, 'chenhao');
  expect(new Set(body.results.map(({ creator }: { creator: string }) => creator))).toEqual(new Set(['陈浩']));
  const [{ id, data }] = body.results;
  expect(Object.keys(data.costs[0])).toEqual(['price']);
  expect((await call('GET', '/form/701/field_permissions/', undefined, 'chenhao')).body).toMatchObject({
    place: 'readonly',
    'costs.kind': 'hidden',
  });
  // He sees his own record but has no edit right, so even an empty change is refused with 403. A
  // record of somebody else, below, is a 404, as if it did not exist.
  expect((await call('PATCH', `/form/701/data/${id}/`, { data: {} }, 'chenhao')).status).toBe(403);
  const others = (await found(701, {})).results.find(({ creator }: { creator: string }) => creator !== '陈浩');
  expect((await call('GET', `/form/701/data/${others.id}/`, undefined, 'chenhao')).status).toBe(404);
  // Null takes an explicit grant back, in contrast to an empty list, which would grant nothing.
  // The 200 below shows that he may edit again as before.
  await call('PUT', '/permissions/explicit/batch/', changes({ operations: null, scope: null, fields: null }));
  expect((await call('PATCH', `/form/701/data/${id}/`, { data: { place: '上海' } }, 'chenhao')).status).toBe(200);
});

/**
 * Sets the explicit rights of one user on one form. User 103 is chenhao and 106 is liuwei in the
 * tests below.
 */
const grantForm = (user: number, form: number, permissions: object) =>
  call('PUT', '/permissions/explicit/batch/', {
    ...{ module: 'form_data', principal: { type: 'user', id: user } },
    changes: [{ targetType: 'resource', instanceId: form, permissions }],
  });
/**
 * Creating a form takes only a name and a folder, so its fields follow in a second request.
 * Without an approval the key is undefined, and JSON leaves it out.
 */
const newForm = async (properties: object, approval?: object) => {
  const { id } = (await call('POST', '/form/', { name: '月度登记', folder: 'all' })).body;
  await call('PATCH', `/form/${id}/`, { config: { type: 'object', properties, 'x-form-extensions': { approval } } });
  return id as number;
};
const text = (title: string) => ({ type: 'string', title, widget: 'input' });

// The user sends lines back without their prices, so the server has to find out which old line
// each of them was. Position is no help once a line is taken out.
test('a price that somebody does not see stays with its line when he takes out, adds and changes others', async () => {
  const items = {
    type: 'object',
    properties: { product: text('产品'), day: text('日期'), unit: text('单位'), price: text('单价') },
  };
  const id = await newForm({ lines: { type: 'array', title: '明细', widget: 'list', items } });
  const day = '2026-05-01';
  // Day and unit are the same in all three lines, so only the product tells them apart. Each price
  // names its product, which makes a mix-up visible.
  const lines = ['A', 'B', 'C'].map((product) => ({ product, day, unit: '个', price: `price of ${product}` }));
  const path = `/form/${id}/data/${(await call('POST', `/form/${id}/data/`, { data: { lines } })).body.id}/`;
  await grantForm(103, id, { operations: ['see', 'edit'], scope: 'all', fields: { 'lines.price': 'hidden' } });
  const [, second, third] = (await call('GET', path, undefined, 'chenhao')).body.data.lines;
  // A is taken out, B gets another day, C stays and N is new. Going by position would give B the
  // price of A; instead B and C keep theirs and N has none.
  const changed = [{ ...second, day: '2026-05-02' }, third, { product: 'N', day: '2026-06-01', unit: '个' }];
  await call('PATCH', path, { data: { lines: changed } }, 'chenhao');
  const prices = (await call('GET', path)).body.data.lines.map(({ price }: { price?: string }) => price);
  expect(prices).toEqual(['price of B', 'price of C', undefined]);
  // Clearing the whole list is allowed and takes the hidden prices with it.
  await call('PATCH', path, { data: { lines: null } }, 'chenhao');
  expect((await call('GET', path)).body.data).toEqual({});
});

// The amount is computed from quantity and price, so a user who does not see the price sends it
// back empty. A line may thus differ in several fields and still be the same line.
test('a hidden price stays with a line whose amount changes with its quantity, or that has changed most', async () => {
  const reactions = {
    dependencies: ['quantity', 'price'].map((name) => ({ source: `lines[].${name}`, property: 'value', name })),
    fulfill: { state: { value: '{{ $deps.quantity * $deps.price }}' } },
  };
  const properties = { product: text('产品'), quantity: text('数量'), unit: text('单位'), price: text('单价') };
  const items = { type: 'object', properties: { ...properties, amount: { ...text('金额'), reactions } } };
  const id = await newForm({ lines: { type: 'array', title: '明细', widget: 'list', items } });
  const line = { quantity: 2, unit: '个', amount: 20 };
  const lines = ['A', 'B', 'C'].map((product) => ({ ...line, product, price: `price of ${product}` }));
  const path = `/form/${id}/data/${(await call('POST', `/form/${id}/data/`, { data: { lines } })).body.id}/`;
  await grantForm(103, id, { operations: ['see', 'edit'], scope: 'all', fields: { 'lines.price': 'hidden' } });
  const [first, second, third] = (await call('GET', path, undefined, 'chenhao')).body.data.lines;
  // Values that share nothing with the original lines, for a line that is changed as far as
  // possible.
  const other = { quantity: 9, unit: '箱', amount: '' };
  // In the first case B changes in every field, in the second C keeps only its product, and in the
  // third A takes the product of B while B still has it. Each time the prices have to stay in the
  // order A, B, C.
  for (const changed of [
    [first, { ...other, product: 'N' }, { ...third, quantity: 9, amount: '' }],
    [first, second, { ...third, ...other }],
    [{ ...first, product: 'B', quantity: 9, amount: '' }, { ...second, quantity: 7, amount: '' }, third],
  ]) {
    // demo sees the prices and puts all three lines back first, so that every round starts from
    // the same record.
    await call('PATCH', path, { data: { lines } });
    await call('PATCH', path, { data: { lines: changed } }, 'chenhao');
    const prices = (await call('GET', path)).body.data.lines.map(({ price }: { price?: string }) => price);
    expect(prices).toEqual(['price of A', 'price of B', 'price of C']);
  }
});

// Ownership has to follow the account and not the name shown. chenhao, user 103, therefore takes
// the name of demo, 林清, who made the other record.
test('one keeps the own records under a new name, and nobody gets those of a deleted form', async () => {
  const id = await newForm({ pay: text('工资') });
  await grantForm(103, id, { operations: ['see', 'add'], scope: 'own', fields: {} });
  // liuwei gets an empty list of operations, so he may not even see records.
  await grantForm(106, id, { operations: [], scope: 'own', fields: {} });
  await call('POST', `/form/${id}/data/`, { data: { pay: '9000' } });
  await call('POST', `/form/${id}/data/`, { data: { pay: '8000' } }, 'chenhao');
  const rename = (user: number, realname: string) => call('PATCH', `/user/${user}/`, { realname });
  await rename(103, '林清');
  const pays = async (user: string) => {
    const choices = await call('GET', `/form/data/option_values/?form_id=${id}&value_field=pay`, undefined, user);
    return choices.body.results.map(({ value }: { value: string }) => value);
  };
  // Going by names, chenhao would now find 9000, the record of demo, instead of his own 8000.
  expect([await pays('chenhao'), await pays('liuwei')]).toEqual([['8000'], []]);
  await rename(103, '陈浩');
  // Read before the deletion, because find throws for a form that is no longer in the list.
  const { sheet } = server.areas.forms.find(id).form;
  await call('DELETE', `/form/${id}/`);
  const rows = async (user: string) => (await call('POST', `/datasheet/${sheet}/data/`, {}, user)).body.data.length;
  // The sheet outlives its form with the same limits: both records for demo, one for chenhao and
  // none for liuwei.
  expect([await rows('demo'), await rows('chenhao'), await rows('liuwei')]).toEqual([2, 1, 0]);
});

// With the policy 'all', who has to approve depends on who is in the department. The test changes
// its staff between approvals and watches one finished and one open record.
test('a countersign is not undone by who comes, nor held up by who leaves or sees own records only', async () => {
  const approvers = [{ id: 16 }];
  const id = await newForm({}, { mode: 'simple', approverType: 'department', approvePolicy: 'all', approvers });
  await grantForm(109, id, { operations: ['see'], scope: 'own', fields: {} });
  // wuxia is not among the users logged in at the start, and call would send "token undefined" for
  // her.
  tokens.set('wuxia', server.loginByName('wuxia'));
  const enter = async () => `/form/${id}/data/${(await call('POST', `/form/${id}/data/`, { data: {} })).body.id}/`;
  const [first, second] = [await enter(), await enter()];
  const state = async (path: string) => (await call('GET', path)).body.approval_status;
  // The first record is finished before the new colleague joins, the second is approved only after
  // that.
  expect((await call('POST', `${first}approve/`, {}, 'wuxia')).body.approval_status).toBe('audited');
  const person = { username: 'newwest', realname: '新同事', password: 'movara2026', departments: [16] };
  const { id: colleague } = (await call('POST', '/user/', person)).body;
  await call('POST', `${second}approve/`, {}, 'wuxia');
  // The newcomer does not reopen what was finished, but his approval is now missing on the second
  // record.
  expect([await state(first), await state(second)]).toEqual(['audited', 'auditing']);
  await call('DELETE', `/user/${colleague}/`);
  // Nobody approves again in between: once the colleague is gone, the approval that is already
  // there is enough.
  expect(await state(second)).toBe('audited');
});

test.each(['read', 'hidden'])(
  'what a form computes is stored, also where its user has the right "%s" to it',
  async (right) => {
    // total is computed as twice pieces. note has the same right but no reaction, which is the
    // difference the test is about.
    const dependencies = [{ source: 'pieces' }];
    const reactions = [{ dependencies, fulfill: { state: { value: '{{ $deps.pieces * 2 }}' } } }];
    const id = await newForm({ pieces: text('件数'), total: { ...text('合计'), reactions }, note: text('备注') });
    await grantForm(103, id, {
      operations: ['see', 'add', 'edit'],
      scope: 'all',
      fields: { total: right, note: right },
    });
    const path = `/form/${id}/data/${(await call('POST', `/form/${id}/data/`, { data: { total: 2, note: 'a' } })).body.id}/`;
    const after = async (data: object) => {
      await call('PATCH', path, { data }, 'chenhao');
      return (await call('GET', path)).body.data;
    };
    // The server does not compute by itself: pieces becomes 5, but total stays 2 because the
    // request did not send it.
    expect(await after({ pieces: 5 })).toEqual({ pieces: 5, total: 2, note: 'a' });
    // The total of 12 is taken although the user has no right to edit it, because the form
    // computes it. The note sent along is ignored and stays 'a'.
    expect(await after({ pieces: 6, total: 12, note: 'b' })).toEqual({ pieces: 6, total: 12, note: 'a' });
    // An empty result is stored as well, and does not count as a value that was left out.
    expect(await after({ pieces: 7, total: '' })).toEqual({ pieces: 7, total: '', note: 'a' });
  },
);
