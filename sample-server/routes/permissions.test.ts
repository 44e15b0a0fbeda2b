/*
 * Checks over HTTP who may see, use and change what, against one sample server that all tests
 * share. A typical test saves grants as `demo` through `grant`, then repeats a request as another
 * user through `call` and compares the answers; some look directly into `server.areas`. Grants,
 * accounts and sheets outlive the test that made them, so the order of the tests matters, and
 * several tests take their grants back at the end. Most tests name a user twice, by login name for
 * requests and by id for grants, and the two must fit.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { ColumnEntry, ExplicitPermission, GrantRecord } from '../../renderer/contracts/grants';
import { accounts } from '../data/company';
import { NEEDED } from '../permissions/features';
import { createSampleServer } from '../server';

/**
 * A fixed clock keeps the sample data, whose times count back from it, the same on each run.
 */
const server = createSampleServer({ now: new Date('2026-06-15T08:00:00Z') });
beforeAll(() => server.listen());
afterAll(() => server.close());

/**
 * Logs the user in anew for each request, so a session ended by an earlier step doesn't disturb
 * it. The status is not checked: a refusal comes back as an object with `detail`, which the tests
 * compare. The answer must have a JSON body, so deletions answered with 204 go through `fetch`
 * instead.
 */
async function call<Answer>(user: string, method: string, path: string, body?: object): Promise<Answer> {
  const headers = { authorization: `token ${server.loginByName(user)}`, 'content-type': 'application/json' };
  const response = await fetch(`${server.url}/api/yqt${path}`, { method, headers, body: body && JSON.stringify(body) });
  return (await response.json()) as Answer;
}

/**
 * Principal and target are written as `type:id`, so `user:103` on `folder:31` reads as one line.
 * It saves as `demo` and changes just the entries named; a value of null takes an entry away.
 */
const grant = (module: string, principal: string, target: string, permissions: GrantRecord) => {
  const [type, id] = principal.split(':');
  const [targetType, instanceId] = target.split(':');
  const changes = [{ targetType, instanceId, permissions }];
  return call<{ revision: number; permissions: ExplicitPermission[] }>('demo', 'PUT', '/permissions/explicit/batch/', {
    ...{ module, principal: { type, id }, changes },
  });
};
type Verdicts = {
  resource: { id: unknown; nodeType: string };
  capabilities: Record<string, { allowed: boolean; source: { principalType: string; inherited: boolean } }>;
}[];
/**
 * Asks as `demo` about another user and gives three things: whether the action is allowed, which
 * type of principal decided, and whether the decision came from a folder above. The result is
 * undefined if the target or the code isn't listed.
 */
async function verdict(module: string, user: number, target: string, code: string) {
  const all = await call<Verdicts>('demo', 'GET', `/permissions/effective/?module=${module}&user_id=${user}`);
  const found = all.find(({ resource }) => `${resource.nodeType}:${resource.id}` === target)?.capabilities[code];
  return found && [found.allowed, found.source.principalType, found.source.inherited];
}

test('the deepest grant decides, there the user before the nearest department before the roles', async () => {
  // A function, because the same question is put again after each grant.
  const export321 = () => verdict('portal_content', 103, 'resource:321', 'export');
  // Both reports start with a department's grant from a folder above, one allowing the export and
  // the other denying it.
  expect(await verdict('portal_content', 103, 'resource:311', 'export')).toEqual([true, 'department', true]);
  expect(await export321()).toEqual([false, 'department', true]);
  await grant('portal_content', 'user:103', 'folder:31', { export: 'allow' });
  expect(await export321()).toEqual([false, 'department', true]); // the folder below it is nearer
  // The role ranks last among principals, yet it wins here because its grant sits on the report
  // itself and the department's only on a folder.
  await grant('portal_content', 'role:3', 'resource:321', { export: 'allow' });
  expect(await export321()).toEqual([true, 'role', false]);
  // From here on the grants lie on the same report, so the rank of the principal decides: the
  // department overrules the role, and then the user overrules the department.
  await grant('portal_content', 'department:10', 'resource:321', { export: 'deny' });
  expect(await export321()).toEqual([false, 'department', false]);
  await grant('portal_content', 'user:103', 'resource:321', { export: 'allow' });
  expect(await export321()).toEqual([true, 'user', false]);
  // Without any grant others use and read, administrators may do all.
  expect(await verdict('portal_content', 103, 'resource:331', 'read')).toEqual([true, null, false]);
  // A principal type of null shows that no grant decided and the default applied, which depends on
  // whether the user is an administrator.
  expect(await verdict('portal_content', 103, 'resource:331', 'delete')).toEqual([false, null, false]);
  expect(await verdict('portal_content', 101, 'resource:331', 'delete')).toEqual([true, null, false]);
});

test('a folder with reports of a kind that somebody may not delete stays', async () => {
  const { id } = await call<{ id: number }>('demo', 'POST', '/report/folder/', { name: '混合', parent: 1 });
  // One report of each kind goes into the folder, because they are deleted under different rights
  // and wangfang loses just one of these.
  for (const type of [1, 20]) {
    await call('demo', 'POST', '/report/', { name: `r${type}`, type, folder: id, setting: {} });
  }
  await grant('operation:analysis', 'user:102', 'resource:f_report_del', { grant: 'deny' });
  const answer = await call<{ detail?: string }>('wangfang', 'DELETE', `/report/folder/${id}/`);
  // Being allowed to delete the other report is not enough: the folder is refused as a whole.
  expect(answer.detail).toBe('没有操作权限');
});

test('a folder and a sheet with one id are two, and an old grant on a folder that is named a resource counts', async () => {
  // The sample data has both a folder and a sheet with the id 102. The denial on the folder must
  // not reach the sheet of the same number.
  await grant('data_asset', 'user:103', 'folder:102', { use: 'deny' });
  expect(await verdict('data_asset', 103, 'folder:102', 'use')).toEqual([false, 'user', false]);
  expect(await verdict('data_asset', 103, 'resource:102', 'use')).toEqual([true, null, false]);
  // This grant comes with the sample data. It decides directly on folder 13 and, as an inherited
  // one, on the sheet 102.
  expect(await verdict('data_asset', 107, 'folder:13', 'use')).toEqual([false, 'department', false]);
  expect(await verdict('data_asset', 107, 'resource:102', 'use')).toEqual([false, 'department', true]);
});

test('what was taken away is gone everywhere: rows, sheets, features', async () => {
  const rowsOf = (user: string) => call<{ data?: unknown[][] }>(user, 'POST', '/datasheet/101/data/', {});
  const { data = [] } = await rowsOf('wangfang');
  // At first wangfang gets 2,400 of 12,000 rows. The set of pairs has one member, so all her rows
  // have the same region and an empty sixth column.
  expect([data.length, new Set(data.map((row) => `${row[1]} ${row[5]}`))]).toEqual([2400, new Set(['华东 null'])]);
  // Null removes her row filter, after which the full sheet comes back.
  await grant('data_asset', 'user:102', 'resource:101', { row_permissions: null });
  expect((await rowsOf('wangfang')).data).toHaveLength(12_000);
  // A denial on the folder for her department now closes the sheet, while `demo` still reads it in
  // full.
  await grant('data_asset', 'department:11', 'folder:11', { use: 'deny' });
  expect(await rowsOf('wangfang')).toEqual({ detail: '没有使用该数据表的权限' });
  expect((await rowsOf('demo')).data).toHaveLength(12_000);

  // The second sample account is the one with id 102, to whom the next grant goes.
  const wangfang = accounts[1]!;
  expect(server.areas.permissions.summary(wangfang, 1).operationCodes).toContain('f_report_add');
  // Denying the page must take the features under it away too, so no code with `report` in it is
  // left in either list.
  await grant('operation:analysis', 'user:102', 'folder:m_report', { grant: 'deny' });
  const held = server.areas.permissions.summary(wangfang, 1);
  expect([...held.productCodes, ...held.operationCodes].filter((code) => code.includes('report'))).toEqual([]);
});

// Runs once for each entry of NEEDED, whose keys look like `METHOD /path`, so a newly listed
// change is tested without further work here.
test.each(Object.keys(NEEDED))('who may only read is refused: %s', async (change) => {
  // Takes the agents from the visitor as well, so that those changes are refused like the others.
  await grant('operation:agents', 'user:104', 'folder:m_ai_agent', { grant: 'deny' });
  const [method = '', path = ''] = change.split(' ');
  const headers = { authorization: `token ${server.loginByName('visitor')}` };
  // Fills in an id for the placeholder, 9001 for reports and 1 elsewhere. The request has no body,
  // so the refusal must come before the body is read.
  const response = await fetch(server.url + path.replace(':id', path.includes('/report/:id') ? '9001' : '1'), {
    method,
    headers,
  });
  expect([response.status, await response.json()]).toEqual([403, { detail: '没有操作权限' }]);
});

test('who sees a part of a data sheet has no query of his own, unless somebody allows it', async () => {
  const query = { type: 'db', data_source: 1, sql: 'select 大区, 客户 from 销售订单', params: [] };
  // The same query is sent before and after the grant, so the grant alone explains the different
  // answer.
  const ask = () => call<object>('visitor', 'POST', '/datasheet/preview/', query);
  expect(await ask()).toEqual({ detail: '没有使用该数据库连接的权限' });
  await grant('data_source', 'user:104', 'resource:1', { use: 'allow' });
  expect(await ask()).toHaveProperty('data');
});

test('reports are for those who may see their kind, and for readers of the portal with what these link to', async () => {
  // A refused report has no `name` in its answer, which is how reading is told from refusal.
  const read = async (id: number) => {
    const { name } = await call<{ name?: string }>('wuxia', 'GET', `/report/${id}/`);
    return name !== undefined;
  };
  const { entries } = server.areas.portal.of(1);
  // Finds a report of type 3 that the portal publishes; it must stay readable when the right to
  // its kind is gone.
  const published = entries
    .map(({ pc_src }) => Number(pc_src))
    .find((id) => server.areas.reports.find(id, 1)?.type === 3)!;
  const others = server.areas.reports
    .of(1)
    .filter(({ type }) => type === 3)
    .map(({ id }) => id);
  // Makes sure that wuxia can read them all beforehand, or the refusals below would prove nothing.
  expect(await Promise.all([published, ...others].map(read))).not.toContain(false);
  await grant('operation:analysis', 'user:109', 'folder:m_dashboard', { grant: 'deny' });
  expect(await read(published)).toBe(true);
  const left = await Promise.all(others.map(read));
  // At least one must be closed, not all: the list isn't cleared of reports that the portal
  // publishes or links to.
  expect(left).toContain(false);
  const tree = JSON.stringify(await call('wuxia', 'GET', '/report/tree/'));
  // Readable through the portal doesn't mean listed in the tree. The comma after the id keeps a
  // longer number that begins the same from matching.
  expect(tree).not.toContain(`"id":${published},`);
});

test('nobody reads what a colleague keeps for himself by putting it into a report of the portal, or linking to it', async () => {
  const columns = [{ o_name: '部门', name: '部门', data_type: 3 }];
  const source_config = { type: 'db', data_source: 1, sql: 'select 部门 from 部门', params: [] };
  const own = { name: '自用', folder: 2, type: 1, columns, source_config };
  // The sheet belongs to zhoujie; chenhao is the colleague who tries to reach it.
  const { id } = await call<{ id: number }>('zhoujie', 'POST', '/datasheet/', own);
  const { entries } = server.areas.portal.of(1);
  const shown = entries.map(({ pc_src }) => server.areas.reports.find(pc_src, 1)).find((one) => one?.type === 3)!;
  const data = { dataConfig: [{ id }] };
  const hidden = { name: '自用', type: 3, setting: { data } };
  const { id: reportId } = await call<{ id: number }>('zhoujie', 'POST', '/report/', hidden);
  const read = () => call<object>('chenhao', 'POST', `/datasheet/${id}/data/`, {});
  // Keeps the published report's other settings and replaces only the part under test.
  const publish = (user: string, more: object) =>
    call<object>(user, 'PATCH', `/report/${shown.id}/`, { setting: { ...(shown.setting as object), ...more } });
  expect(await call('chenhao', 'POST', '/report/', hidden)).toHaveProperty('id'); // a copy, which isn't in the portal
  // Putting the sheet into a published report would open it to the portal's readers, so it is
  // refused to somebody who can't see it himself.
  expect(await publish('chenhao', { data })).toEqual({ detail: '报表里有您看不到的数据表' });
  // The link leads to zhoujie's report, which uses the sheet. Saving it must not open the sheet to
  // chenhao.
  await publish('chenhao', { links: [{ reportId }] });
  expect(await read()).not.toHaveProperty('data');
  // The same change made by the sheet's owner does share it, and chenhao can read the rows.
  await publish('zhoujie', { data });
  expect(await read()).toHaveProperty('data');
});

test('who may not export data sheets exports his own, and a folder with sheets that he may not see stays', async () => {
  await grant('operation:data', 'user:108', 'resource:f_datasheet_export', { grant: 'deny' });
  const exported = (id: unknown) => call<object>('zhoujie', 'POST', '/datasheet/export/', { ids: [id] });
  // Sheet 102 is somebody else's, so here the missing right to export counts.
  expect(await exported(102)).toEqual({ detail: '没有操作权限' });
  const columns = [{ o_name: '部门', name: '部门', data_type: 3 }];
  const source_config = { type: 'db', data_source: 1, sql: 'select 部门 from 部门', params: [] };
  const own = { name: '我的部门', folder: 2, type: 1, columns, source_config };
  const { id } = await call<{ id: number }>('zhoujie', 'POST', '/datasheet/', own);
  // With the right still denied, the export works for a sheet that zhoujie has made himself.
  expect(await exported(id)).toHaveProperty('download_url');

  // One closed sheet in folder 14 is enough to keep the whole folder from being deleted.
  await grant('data_asset', 'user:108', 'resource:104', { use: 'deny' });
  expect(await call('zhoujie', 'DELETE', '/data_asset/folder/14/')).toEqual({
    detail: '文件夹中有您无权使用的数据表，不能删除',
  });
});

test.each([
  ['data_source', '/api/yqt/datasource/'],
  ['external_connection', '/external-connections/manage/'],
  ['knowledge_base', '/api/agents/knowledge-bases/usable/'],
  ['enterprise_skill', '/api/agents/skill-configs/available/'],
  ['digital_employee', '/api/agents/digital-employees/workbench/'],
])('of the module %s, what a colleague may not use is out of his sight', async (module, path) => {
  // Logs in anew for each call and keeps the ids in the order in which the route lists them.
  const list = async () => {
    const headers = { authorization: `token ${server.loginByName('wuxia')}` };
    const found = (await (await fetch(server.url + path, { headers })).json()) as { id: unknown }[];
    return found.map(({ id }) => id);
  };
  // Whichever entry comes first is denied, so the test doesn't depend on particular ids. The rest
  // must remain complete and in the same order.
  const [denied, ...others] = await list();
  await grant(module, 'user:109', `resource:${denied}`, { use: 'deny' });
  expect(await list()).toEqual(others);
});

test('who may not use a digital employee gets no answer of it', async () => {
  // Looks at the status alone, since a successful answer is a stream and not one JSON value.
  const ask = async () => {
    const headers = { authorization: `token ${server.loginByName('sunli')}`, 'content-type': 'application/json' };
    const body = JSON.stringify({ message: '你好', agent_id: 'de-1' });
    return (await fetch(`${server.url}/api/agents/chat/stream/`, { method: 'POST', headers, body })).status;
  };
  // The first call shows that sunli may use it, so the later 403 must come from the grant.
  expect(await ask()).toBe(200);
  await grant('digital_employee', 'user:107', 'resource:de-1', { use: 'deny' });
  expect(await ask()).toBe(403);
});

test('a query through a connection needs the right to it', async () => {
  // The denial is on the connection itself, and a query typed in by hand must respect it too.
  await grant('data_source', 'user:109', 'resource:1', { use: 'deny' });
  const query = { type: 'db', data_source: 1, sql: 'select * from 部门', params: [] };
  expect(await call('wuxia', 'POST', '/datasheet/preview/', query)).toEqual({ detail: '没有使用该数据库连接的权限' });
});

test('a new colleague works with the data at once, and whoever is removed is out at once', async () => {
  const person = { username: 'lina', realname: '李娜', password: 'movara2026', departments: [16] };
  const { id } = await call<{ id: number }>('demo', 'POST', '/user/', person);
  // The token is taken once and used for both reads. The second must fail because the session has
  // ended, which a fresh login would hide.
  const headers = { authorization: `token ${server.loginByName('lina')}`, 'content-type': 'application/json' };
  const read = () => fetch(`${server.url}/api/yqt/datasheet/101/data/`, { method: 'POST', headers, body: '{}' });
  // All 12,000 rows are there without any grant made for the new account.
  expect((await (await read()).json()).data).toHaveLength(12_000);
  await fetch(`${server.url}/api/yqt/user/${id}/`, {
    method: 'DELETE',
    headers: { authorization: `token ${server.loginByName('demo')}` },
  });
  // 401 and not 403: the token no longer belongs to a session, so it isn't a question of rights.
  expect((await read()).status).toBe(401);
});

test('a blocked account is out at once, and comes in neither by its phone nor with a new password', async () => {
  const { id, phone } = server.areas.accounts.peopleOf(1).find(({ username }) => username === 'sunli')!;
  const token = server.loginByName('sunli');
  // One body carries the fields for the three ways of coming in, so the same helper can try each.
  const comeIn = async (way: string) => {
    const answer = await fetch(`${server.url}/api/kr/account/${way}/`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ phone, code: '246810', password: 'movara2026', invite_code: 'YUNLING2026' }),
    });
    return answer.status;
  };
  // Blocking goes through the ordinary edit of a user, which signs the account out when it ends up
  // inactive.
  await call('demo', 'PATCH', `/user/${id}/`, { is_active: false });
  expect(server.session(token)).toBeUndefined();
  // Each way must fail by itself, since each could otherwise open a new session for a blocked
  // account.
  for (const way of ['sms_login', 'forget_pwd', 'join_org']) expect(await comeIn(way)).toBe(400);
  await call('demo', 'PATCH', `/user/${id}/`, { is_active: true });
  // After unblocking, the same body lets sunli in, so the three refusals were due to the block and
  // not to wrong input.
  expect(await comeIn('sms_login')).toBe(200);
  const again = server.loginByName('sunli');
  await call('demo', 'PATCH', `/user/${id}/`, { password: 'movara2027' });
  expect(server.session(again)).toBeUndefined(); // somebody else may know the old one
});

test('nobody gets the phone number by which a colleague comes in', async () => {
  const [own, other] = ['wuxia', 'liuwei'].map((name) => accounts.find(({ username }) => username === name)!);
  const refusal = { detail: '该手机号已注册' };
  // Covers the edit of an existing account; the next request covers a new one, which must be
  // refused before the account is made.
  expect(await call('demo', 'PATCH', `/user/${own!.id}/`, { mobile: other!.phone })).toEqual(refusal);
  const person = { username: 'twin', realname: '李双', password: 'movara2026', mobile: other!.phone };
  expect(await call('demo', 'POST', '/user/', person)).toEqual(refusal);
  // A number that already belongs to the same account is no conflict, otherwise no form that sends
  // it back unchanged could be saved.
  expect(await call('demo', 'PATCH', `/user/${own!.id}/`, { mobile: own!.phone })).toMatchObject({
    mobile: own!.phone,
  });
});

test('a copy of a sheet is closed to whom the sheet is, and a folder with published reports stays', async () => {
  await grant('data_asset', 'user:106', 'resource:102', { use: 'deny' });
  // Chenhao may see just his own records of the form, a limit that must carry over to copies of
  // sheets fed by it.
  await grant('form_data', 'user:103', 'resource:701', { operations: ['see'], scope: 'own', fields: {} });
  const sheets = [server.areas.forms.find(701).form.sheet, 124]; // the form's own, and one that was made of it
  // The copies are made by `demo`, who isn't limited, so any restriction seen below must come from
  // the originals.
  await call('demo', 'POST', '/datasheet/copy/', { ids: [102, ...sheets] });
  const copies = async (user: string) => {
    const sheets = await call<{ id: number; name: string }[]>(user, 'GET', '/datasheet/simplelist/');
    return sheets.filter(({ name }) => name.endsWith(' 副本'));
  };
  // Two of three copies: the one of sheet 102 is hidden from liuwei, as its original is.
  expect(await copies('liuwei')).toHaveLength(2);
  const records = (id: unknown) => call<{ data: unknown[] }>('chenhao', 'POST', `/datasheet/${id}/data/`, {});
  for (const sheet of sheets) {
    const { name } = server.areas.dataAssets.all(1).find((one) => String(one.id) === String(sheet))!;
    const copy = (await copies('chenhao')).find((one) => one.name === `${name} 副本`)!;
    // For chenhao the copy must have as many rows as the original shows him, not as many as `demo`
    // sees.
    expect((await records(copy.id)).data).toHaveLength((await records(sheet)).data.length);
  }
  // Both grants are taken back, because later tests use the same people.
  await grant('form_data', 'user:103', 'resource:701', { operations: null, scope: null, fields: null });
  await grant('data_asset', 'user:106', 'resource:102', { use: null });
  const folder = server.areas.reports.find(9001, 1)!.folder;
  // The folder of report 9001 stays even for an administrator.
  expect(await call('demo', 'DELETE', `/report/folder/${folder}/`)).toEqual({
    detail: '文件夹中有已申请发布的报表，不可删除',
  });
});

test('whoever moves to another region sees its rows a moment later, whoever has left meanwhile', async () => {
  const text = (title: string) => ({ type: 'string', title, widget: 'input' });
  // The form acts as the list of who is responsible for which region; its sheet then becomes the
  // source of user attributes.
  const { id } = await call<{ id: number }>('demo', 'POST', '/form/', { name: '分工', folder: 'all' });
  const properties = { user: text('用户名'), region: text('负责大区') };
  await call('demo', 'PATCH', `/form/${id}/`, { config: { type: 'object', properties } });
  const data = { user: 'chenhao', region: '华东' };
  const record = await call<{ id: number }>('demo', 'POST', `/form/${id}/data/`, { data });
  const { sheet } = server.areas.forms.find(id).form;
  // Rows of the sheet are matched to people by this column, so the record with `chenhao` in it
  // supplies his region.
  const config = { enabled: true, sheet_id: sheet, username_field_id: '用户名' };
  // An administrator is made just to save the configuration and then leave, which must not stop it
  // from working.
  const person = { username: 'leaving', realname: '周全', password: 'movara2026', mobile: '' };
  const administrator = await call<{ id: number }>('demo', 'POST', '/user/', person);
  await call('demo', 'POST', '/user/set_admin/', { ids: [administrator.id], is_admin: true });
  await call('leaving', 'PUT', '/user/extension_config/', config);
  const { accounts: people } = server.areas;
  people.leave(people.everybody.find((one) => one.id === administrator.id)!, 1);
  const region = async () => {
    const { values } = await call<{ values: Record<string, string> }>('chenhao', 'GET', '/user/extension_context/');
    return values.负责大区;
  };
  expect(await region()).toBe('华东');
  // Changes the record and not the account, so the new value has to come through the sheet.
  await call('demo', 'PATCH', `/form/${id}/data/${record.id}/`, { data: { region: '华南' } });
  // The new value may take a moment to arrive, so the question is repeated for up to five seconds.
  await expect.poll(region, { timeout: 5000 }).toBe('华南');
  // Points the configuration to sheet 127, so later tests don't depend on this form.
  await call('demo', 'PUT', '/user/extension_config/', { ...config, sheet_id: 127 });
});

test('no new colleague changes what the whole company relies on, and the audit log says who has', async () => {
  // One newcomer without roles and one with two, since neither case may open these changes.
  for (const [username, roles] of [
    ['hanmei', []],
    ['lilei', [2, 3]],
  ] as const) {
    await call('demo', 'POST', '/user/', { username, realname: username, password: 'movara2026', roles });
    for (const path of ['/datasource/2/', '/masking_rule/1/']) {
      // Tries both deleting and changing, on a connection and on a masking rule that others depend
      // on.
      const answers = [await call(username, 'DELETE', path), await call(username, 'PATCH', path, { host: 'x' })];
      expect(answers).toEqual([{ detail: '没有操作权限' }, { detail: '没有操作权限' }]);
    }
  }
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const model = JSON.stringify({ is_active: false });
  // From here four changes follow in different areas, each of which must leave a note in the log.
  await fetch(`${server.url}/api/agents/llm-providers/provider-3/`, { method: 'PATCH', headers, body: model });
  await call('demo', 'PATCH', '/watermark/1/', { opacity: 0.2 });
  await grant('connector', 'role:2', 'resource:connector-1', { use: 'deny' });
  await call('demo', 'DELETE', '/datasource/3/');
  type Log = { results: { module_path: string; action: string; note: string }[] };
  const { results } = await call<Log>('demo', 'GET', '/audit_log/?p=1&count=5');
  // Newest first. The fifth entry is the creation of lilei, so the refused attempts made after it
  // left no notes.
  expect(results.map(({ module_path, action, note }) => [module_path, action, note])).toEqual([
    ['connection', 'delete', '旧仓库系统'],
    ['permission', 'update', '部门主管'],
    ['watermark', 'update', '内部资料'],
    ['model', 'update', expect.any(String)],
    ['user', 'create', 'lilei'],
  ]);
  await grant('connector', 'role:2', 'resource:connector-1', { use: null });
});

test('a table built step by step keeps masked customers apart, and shows nothing that is made of them', async () => {
  const { columns } = await call<{ columns: ColumnEntry[] }>('demo', 'GET', '/datasheet/101/');
  // Customers get rule 3, which keeps the first character, and quantities rule 4, which replaces
  // the whole value. Other columns that are listed get no rule.
  const masks: Record<string, number | null> = { 客户: 3, 数量: 4 };
  // The city is left out of the list, which is how a column is closed to a user altogether.
  const shown = columns.filter(({ o_name }) => o_name !== '城市');
  const col_permissions = shown.map(({ o_name }) => ({ o_name, masking_rule: masks[o_name!] ?? null }));
  // Turns a list of steps into the configuration that the server expects, with the position as the
  // id.
  const nodes = (...steps: [type: string, config: object][]) => ({
    nodes: steps.map(([type, config], place) => ({ id: String(place), type, config })),
    groups: [],
  });
  const make = (name: string, visual_config: object) =>
    call<{ id: number }>('demo', 'POST', '/datasheet/visual/', { name, processing_source: 101, visual_config });
  // Three totals with different outcomes: amounts are open, quantities are masked, and customers
  // are merely counted, which reveals no name.
  const grouped = (field: string) => ({
    group_fields: [field],
    aggregations: [
      { name: '合计', field: '金额', function: 'sum' },
      { name: '件数', field: '数量', function: 'sum' },
      { name: '客户数', field: '客户', function: 'dcount' },
    ],
  });
  // Computes a column from masked names, so its result must be withheld as well.
  const formula: [string, object] = ['formula_column', { name: '首字', data_type: 3, expression: 'LEFT(`客户`, 3)' }];
  const tables = [
    await make('按客户', nodes(['group_by', grouped('客户')], formula)),
    await make('按城市', nodes(['group_by', grouped('城市')])),
    await make('筛选', nodes(['filter', { conditions: [{ field: '客户', operator: 1, value: '客户101' }] }])),
  ];
  type Rows = { columns: string[]; data: unknown[][]; masked_columns: object };
  const rows = (user: string, { id }: { id: number }) => call<Rows>(user, 'POST', `/datasheet/${id}/data/`, {});
  // What `demo` sees is read before the grant and serves as the measure for liuwei's answers.
  const open = await Promise.all(tables.map((table) => rows('demo', table)));
  await grant('data_asset', 'user:106', 'resource:101', { col_permissions });
  const seen = await Promise.all(tables.map((table) => rows('liuwei', table)));
  const column = ({ columns: names, data }: Rows, name: string) => data.map((row) => row[names.indexOf(name)]);

  // Guards against a comparison of nearly empty tables, which would pass without proving anything.
  expect(open[0]!.data.length).toBeGreaterThan(100);
  for (const place of [0, 1]) {
    // Equal values in equal order show that grouping used the real names. Had it used the masked
    // ones, customers with the same first character would have merged.
    for (const name of ['合计', '客户数']) expect(column(seen[place]!, name)).toEqual(column(open[place]!, name));
    // Sums of a masked column come back as null, not as a masked number.
    expect(new Set(column(seen[place]!, '件数'))).toEqual(new Set([null]));
  }
  // The expected names are built from the open ones by rule 3: a name of five characters becomes
  // its first and four asterisks.
  expect(new Set(column(seen[0]!, '客户'))).toEqual(
    new Set(column(open[0]!, '客户').map((name) => `${String(name)[0]}${'*'.repeat(String(name).length - 1)}`)),
  );
  // Neither a formula over masked names nor the closed city column, though grouped by, gives any
  // value away.
  expect(new Set([...column(seen[0]!, '首字'), ...column(seen[1]!, '城市')])).toEqual(new Set([null]));
  expect([Object.keys(seen[0]!.masked_columns), Object.keys(seen[1]!.masked_columns)]).toEqual([
    ['客户', '件数', '首字'],
    ['城市', '件数'],
  ]);
  // Filtering by a real name would tell which rows are that customer's, so liuwei gets no rows
  // where `demo` gets some.
  expect([open[2]!.data.length > 0, seen[2]!.data]).toEqual([true, []]);
  // Nor does the processing of such a table, which its author has made with all that he sees.
  const chosen = { nodes: [{ id: '1', type: 'select_fields', config: { fields: ['客户', '合计'] } }] };
  // Processing cuts the first table down to two columns, on top of the steps that built it.
  await call('demo', 'PATCH', `/datasheet/${tables[0]!.id}/`, { processing_config: chosen });
  const processed = await Promise.all(['demo', 'liuwei'].map((user) => rows(user, tables[0]!)));
  expect(processed.map(({ columns: names }) => names)).toEqual([
    ['客户', '合计'],
    ['客户', '合计'],
  ]);
  // These two columns come first in the table, so cutting each earlier row to two values gives the
  // expected result, masked for liuwei and open for `demo`.
  expect(processed[1]!.data).toEqual(seen[0]!.data.map((row) => row.slice(0, 2)));
  expect(processed[0]!.data).toEqual(open[0]!.data.map((row) => row.slice(0, 2)));
  // Lifts the column limits again, so that sheet 101 is as before for liuwei.
  await grant('data_asset', 'user:106', 'resource:101', { col_permissions: null });
});

test('whoever gets an organisation of his own administers that one alone, and can work in it', async () => {
  const [zhoujie] = server.areas.accounts.everybody.filter(({ username }) => username === 'zhoujie');
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const body = JSON.stringify({ code: 'NORTH', name: '云岭华北', admins: [zhoujie!.id], bi_user_limit: 5 });
  const { id } = await (await fetch(`${server.url}/api/admin/org/`, { method: 'POST', headers, body })).json();
  // Asks for the rights of the same account in a given organisation, since administering one must
  // not count in another.
  const held = (organisation: number) => server.areas.permissions.summary(zhoujie!, organisation).productCodes;
  expect([held(id).includes('m_user'), held(1).includes('m_user')]).toEqual([true, false]);
  // The second argument picks the new organisation for the session; the helper `call` has no way
  // to choose one.
  const own = { authorization: `token ${server.login(zhoujie!, id)}` };
  for (const path of ['data_asset/my_tree', 'data_asset/tree', 'report/tree', 'department/manageable']) {
    // The path is part of the compared value, so a failure names the route. The new organisation
    // has to answer these even with nothing in it yet.
    expect([path, (await fetch(`${server.url}/api/yqt/${path}/`, { headers: own })).status]).toEqual([path, 200]);
  }
});

test('a new role has nothing of the one that was deleted before it', async () => {
  const headers = { authorization: `token ${server.loginByName('demo')}` };
  const add = () => call<{ id: number }>('demo', 'POST', '/role/', { name: '临时' });
  const first = await add();
  // The grant is tied to the id of the role and is not taken back before the role is deleted.
  await grant('operation:system_management', `role:${first.id}`, 'folder:m_user', { grant: 'allow' });
  await fetch(`${server.url}/api/yqt/role/${first.id}/`, { method: 'DELETE', headers });
  // The same name is free again, but the id must differ, or the new role would take over that
  // grant.
  expect((await add()).id).not.toBe(first.id);
});

test('who sees a part of a sheet cannot make it the whole for everybody', async () => {
  // Counts what `demo` sees, which stands for the sheet as everybody else gets it.
  const rows = async () => (await call<{ data: unknown[][] }>('demo', 'POST', '/datasheet/117/data/', {})).data.length;
  const params = [{ column: '编号', data_type: 2 as const, type: 3, value: 5 }];
  // Limits chenhao to some of the rows, so that anything he saves would be built on a part.
  await grant('data_asset', 'user:103', 'resource:117', { row_permissions: { logic: 1, params } });
  const before = await rows();
  // Each row names its superior by number; the processing follows these links up to 20 levels.
  const config = {
    mode: 'two_column',
    nodeField: '编号',
    parentField: '上级编号',
    resultFields: ['名称'],
    maxDepth: 20,
  };
  const processing_config = { nodes: [{ id: '1', type: 'self_loop', config }] };
  const change = () => call('chenhao', 'PATCH', '/datasheet/117/', { processing_config });
  // The refusal must give the reason, that he sees only a part, so its text is checked and not
  // just that it failed.
  expect(await change()).toEqual({ detail: expect.stringContaining('一部分') });
  expect(await rows()).toBe(before);
  await grant('data_asset', 'user:103', 'resource:117', { row_permissions: null });
  // With the limit gone the very same change is accepted, and the number of rows still doesn't
  // change.
  expect(await change()).toMatchObject({ processing_config });
  expect(await rows()).toBe(before);
});

test('a grant goes with its last entry, and only who may change grants can do so', async () => {
  const saved = await grant('connector', 'role:2', 'resource:connector-1', { use: 'deny' });
  expect(saved.permissions).toMatchObject([{ principal_type: 'role', permissions: { use: 'deny' } }]);
  const emptied = await grant('connector', 'role:2', 'resource:connector-1', { use: null });
  // Taking away the last entry removes the whole grant instead of leaving an empty one, and counts
  // as a single new revision.
  expect(emptied).toEqual({ revision: saved.revision + 1, permissions: [] });
  // Even an empty list of changes is refused to chenhao, so the right is checked before the
  // content.
  const body = { module: 'connector', principal: { type: 'user', id: 103 }, changes: [] };
  expect(await call('chenhao', 'PUT', '/permissions/explicit/batch/', body)).toEqual({ detail: expect.any(String) });
  // Here `demo`, who has id 101, tries to take the page for permissions from himself.
  const denyOwn = () => grant('operation:system_management', 'user:101', 'folder:m_permission', { grant: 'deny' });
  expect(await denyOwn()).toEqual({ detail: '不能取消自己修改权限的权限' });
  // The refused attempt must not have saved anything, and an unchanged revision shows that.
  expect(server.areas.permissions.revision).toBe(emptied.revision);
  // Keeping the right to edit through a grant of its own doesn't help, since the denial would
  // still hide the page.
  await grant('operation:system_management', 'user:101', 'resource:f_permission_edit', { grant: 'allow' });
  expect(await denyOwn()).toEqual({ detail: '不能取消自己修改权限的权限' }); // the page would be gone
});

test.each([
  ['POST', '/api/yqt/form/', 'visitor'],
  ['PATCH', '/api/yqt/form/703/', 'visitor'],
  ['DELETE', '/api/yqt/form/703/', 'visitor'],
  ['POST', '/api/agents/llm-providers/', 'chenhao'],
  ['PATCH', '/api/agents/llm-providers/provider-1/', 'chenhao'],
  ['DELETE', '/api/agents/channels/channel-1/', 'chenhao'],
  ['POST', '/api/agents/channels/channel-1/disable/', 'chenhao'],
])('%s %s is refused to %s, whatever his page shows', async (method, path, user) => {
  const headers = { authorization: `token ${server.loginByName(user)}`, 'content-type': 'application/json' };
  // One body serves the different routes, so the cases differ just in method, path and user.
  const body = JSON.stringify({ name: 'x', base_url: 'https://a.example' });
  expect((await fetch(server.url + path, { method, headers, body })).status).toBe(403);
});

test('the right to imports opens no schedule, though both are tasks of one list', async () => {
  await grant('operation:data', 'user:106', 'folder:m_schedule', { grant: 'deny' });
  const { jobs } = server.areas.etlTasks.tasks;
  // Picks the first task that is or isn't a schedule, told apart by mode 10, and tries to activate
  // it.
  const change = (isSchedule: boolean) => {
    const { id } = jobs.find(({ mode }) => (mode === 10) === isSchedule)!;
    return call<object>('liuwei', 'POST', '/etl_task/batch_update/', { ids: [id], activate: true });
  };
  expect(await change(true)).toEqual({ detail: '没有操作权限' });
  // The import goes through while schedules are denied, so the right is checked by the kind of
  // task and not by the list.
  expect(await change(false)).not.toHaveProperty('detail');
});

test.each([
  ['report', 'analysis', 'f_dashboard_edit', 9001],
  ['form', 'forms', 'f_form_edit', 701],
])('who may only make a %s saves his own, and no other', async (kind, group, right, other) => {
  // Takes away the right to edit but not the one to create, so whatever sunli may still save he
  // may because it is his.
  await grant(`operation:${group}`, 'user:107', `resource:${right}`, { grant: 'deny' });
  const { id } = await call<{ id: number }>('sunli', 'POST', `/${kind}/`, { name: '我的', type: 3 });
  const rename = (one: number) => call<object>('sunli', 'PATCH', `/${kind}/${one}/`, { name: '新的' });
  expect(await rename(id)).toMatchObject({ name: '新的' });
  // The same rename on an entry that he hasn't made shows that the exception covers his own alone.
  expect(await rename(other)).toEqual({ detail: '没有操作权限' });
});

test('who may only make flows puts steps into his own, and into no other', async () => {
  await grant('operation:data', 'user:107', 'resource:f_kr_flow_edit', { grant: 'deny' });
  const headers = { authorization: `token ${server.loginByName('sunli')}`, 'content-type': 'application/json' };
  // Flows have a base path of their own, so `call` can't be used here.
  const post = async (path: string, body: object) =>
    (await fetch(`${server.url}/api/kr/${path}/`, { method: 'POST', headers, body: JSON.stringify(body) })).json();
  // Creating the entry also makes its flow, and sunli owns both.
  const { flows } = await post('implement', { label: '我的', interface: 'custom_flow' });
  const addStep = (flow: number) => post('node', { flow, api: '', action: 'branch' });
  expect(await addStep(flows[0].id)).toHaveProperty('flow.id', flows[0].id);
  // Flow 7101 comes from the sample data and isn't his, so the missing right to edit counts again.
  expect(await addStep(7101)).toEqual({ detail: '没有操作权限' });
});
