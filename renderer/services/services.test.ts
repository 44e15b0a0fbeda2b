/*
 * Runs the service functions against a sample server that really listens, and checks both what
 * they send and what they make of the answers. A long table compares the last request that the
 * server received with the expected method, path, query and body. One test then plays through the
 * life of a user, and the remaining ones mostly queue an answer with `server.control.next` right
 * before a call and compare what the caller gets. The server and the token in `storage` are shared
 * by all tests, so a queued answer has to be used up by the call that follows it.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { createSampleServer } from '../../sample-server/server';
import { updateAdminBaseUrl, updateServiceBaseUrl } from '../shell/core/service';
import { storage } from '../shell/core/storage';
import { fakeHost } from '../shell/core/testPage';
import { LoginAPI } from './account';
import * as action from './action';
import { getAuthList } from './admin_authList';
import * as organisations from './admin_orgList';
import * as accounts from './admin_userManage';
import { agentApi } from './agent';
import { getAuditLog } from './auditLog';
import * as authorisation from './authorisation';
import * as bi from './bi';
import {
  biAdHocAnalysisData,
  biDataConfigWithData,
  biDataFastData,
  getColmunById,
  getDataAssetTableData,
} from './datasheet';
import { getConnection } from './datasource';
import { getEtlTaskById, sqltest } from './etlTask';
import { executeExternalConnectionCapability, getExternalConnection } from './externalConnection';
import { getDagrunsAPI } from './flowRun';
import { getImplememtAPI } from './flowScene';
import * as form from './form';
import { postHtmlBiQuery } from './htmlBi';
import * as masking from './masking_rule';
import { getNotices } from './notice';
import * as organisation from './organisation';
import * as permission from './permission';
import { getPortalDetail } from './portal';
import { readPushTask } from './pushTask';
import * as share from './share';
import * as sheet from './sheet';
import * as userExtension from './userExtension';

/**
 * Whatever the seed is called, the tests rely on the accounts `demo` and `chenhao`, on department
 * 12 and on role 2 being there.
 */
const server = createSampleServer({ seed: 'empty' });

// The address is known only once the server listens, so both base URLs are set after that and
// before the first call. Ordinary and administration calls have separate bases; here both lead to
// the same server, which lets one list of calls record them all.
beforeAll(async () => {
  fakeHost();
  // Many calls below are meant to fail, and what they log would bury the real results of the run.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const url = await server.listen();
  updateServiceBaseUrl(url);
  updateAdminBaseUrl(url);
});
afterAll(() => server.close());

/**
 * Turns an expected rejection into a value that can be compared. Both handlers go into one `then`,
 * so the error that `expect.unreachable` throws when the call succeeds fails the test. With a
 * `catch` chained behind it, that error would come back as if it were the failure of the call.
 */
const rejectionOf = (call: Promise<unknown>) =>
  call.then(
    () => expect.unreachable(),
    (failure) => failure,
  );

/**
 * The table checks only that this body arrives as it was given, or inside the expected wrapping,
 * so its members needn't suit each endpoint. The Chinese text shows that other scripts survive the
 * way.
 */
const data = { name: '名称' };
/**
 * The slash is there on purpose: the id has to arrive as a%2Fb. Left as it is, it would split into
 * two segments and address another path.
 */
const id = 'a/b';

// A row holds the call, the request as "METHOD path?query", and the body if one is expected.
// Functions that take a kind or a `share_uid` have rows with and without it, because the argument
// changes the path or the query: `getShareList` asks /share/ by default and /form_share/ for
// "form".
test.each<[call: () => Promise<unknown>, request: string, sent?: object]>([
  [
    () => action.getActionsimplelist({ is_trigger: 1, api: 'crm' }),
    'GET /api/kr/action/simplelist/?is_trigger=1&api=crm',
  ],
  [() => action.getInfoAPI({ api: 'crm', action: 'x' }), 'POST /api/kr/action/info/', { api: 'crm', action: 'x' }],
  [() => accounts.getAccountList({ p: 2 }), 'GET /api/admin/account/?p=2'],
  [() => accounts.addAccount(data), 'POST /api/admin/account/add/', data],
  [() => accounts.resetAccountPassword(data, id), 'POST /api/admin/account/a%2Fb/reset_password/', data],
  [() => accounts.updateAccount(id, data), 'POST /api/admin/account/a%2Fb/modify/', data],
  [() => accounts.disableAccount(id, data), 'PATCH /api/admin/account/a%2Fb/', data],
  [() => accounts.deleteAccount(id), 'DELETE /api/admin/account/a%2Fb/'],
  [() => organisations.orgUserList({ search: '王' }, id), 'GET /api/admin/org/a%2Fb/users/?search=%E7%8E%8B'],
  [() => organisations.updateOrgList(data, id), 'PATCH /api/admin/org/a%2Fb/', data],
  [
    () => organisations.setAdmin({ ids: [1], is_admin: true }, id),
    'POST /api/admin/org/a%2Fb/set_admin/',
    { ids: [1], is_admin: true },
  ],
  [() => organisations.removeUsers(id, { ids: [1] }), 'POST /api/admin/org/a%2Fb/remove_users/', { ids: [1] }],
  [() => organisation.getUserList({ p: 1, count: 20, yqt_type: 2 }), 'GET /api/yqt/user/?p=1&count=20&yqt_type=2'],
  [() => organisation.getDepartmentFullTree({ share_uid: 's' }), 'GET /api/yqt/department/full_tree/?share_uid=s'],
  [() => organisation.updateUser(id, data), 'PATCH /api/yqt/user/a%2Fb/', data],
  [() => organisation.deleteUser(id), 'DELETE /api/yqt/user/a%2Fb/'],
  [
    () => permission.getExplicitPermissions({ module: 'm', principal_type: 'role', principal_id: 3 }),
    'GET /api/yqt/permissions/explicit/?module=m&principal_type=role&principal_id=3',
  ],
  [() => permission.getPermissionByItemId(id), 'GET /api/yqt/permissions/item/a%2Fb/'],
  [() => getAuditLog({ p: 2, count: 20, action: 'login' }), 'GET /api/yqt/audit_log/?p=2&count=20&action=login'],
  [() => biDataConfigWithData({ id, params: data }, 'u1'), 'POST /api/yqt/datasheet/a%2Fb/data/?share_uid=u1', data],
  [() => share.getShareList({ p: 1 }), 'GET /api/yqt/share/?p=1'],
  [() => share.getShareList({}, 'form'), 'GET /api/yqt/form_share/'],
  [() => share.createShare({ id, req: data }), 'POST /api/yqt/report/a%2Fb/create_share/', data],
  [() => share.createShare({ id, req: data }, 'form'), 'POST /api/yqt/form/a%2Fb/share/', data],
  [() => share.updateShare({ sid: id, data }, 'report'), 'PATCH /api/yqt/share/a%2Fb/', data],
  [() => share.deleteShare({ sid: id }, 'form'), 'DELETE /api/yqt/form_share/a%2Fb/'],
  [() => share.getShareInfo(data), 'POST /api/yqt/share/info/', data],
  [() => sheet.setSheet(data), 'POST /api/yqt/report/', data],
  [() => bi.updateReport({ id, params: data }), 'PATCH /api/yqt/report/a%2Fb/', data],
  [() => bi.getReport(id), 'GET /api/yqt/report/a%2Fb/'],
  [() => bi.getReport(id, 'u1'), 'GET /api/yqt/report/a%2Fb/?share_uid=u1'],
  [() => bi.getDatasheetSimplelist(), 'GET /api/yqt/publicsheet/simplelist/'],
  [() => bi.previewBiDashboardStyle(id, data as never), 'POST /api/yqt/bi/a%2Fb/style_preview/', data],
  [
    () => biAdHocAnalysisData({ id, params: data }, 'u1'),
    'POST /api/yqt/datasheet/a%2Fb/analysis_data/?share_uid=u1',
    data,
  ],
  [() => biDataFastData({ id, params: data }), 'POST /api/yqt/datasheet/a%2Fb/fast_data/', data],
  [() => sheet.getReportParamsList(id), 'GET /api/yqt/rs/a%2Fb/params/'],
  [() => userExtension.getUserExtensionConfig(), 'GET /api/yqt/user/extension_config/'],
  [() => userExtension.updateUserExtensionConfig(data), 'PUT /api/yqt/user/extension_config/', data],
  [() => userExtension.getUserExtensionPreview(data), 'POST /api/yqt/user/extension_preview/', data],
  [() => userExtension.getUserExtensionContext(), 'GET /api/yqt/user/extension_context/'],
  [
    () => userExtension.getUserExtensionContext({ fieldsOnly: true }),
    'GET /api/yqt/user/extension_context/?fields_only=true',
  ],
  [() => masking.getList({ p: 1 }), 'GET /api/yqt/masking_rule/?p=1'],
  [() => masking.createThirdApp(data as never), 'POST /api/yqt/masking_rule/', data],
  [() => masking.updateThirdApp({ id, ...data } as never), 'PATCH /api/yqt/masking_rule/a%2Fb/', { id, ...data }],
  [() => masking.deleteThirdApp({ id }), 'DELETE /api/yqt/masking_rule/a%2Fb/', { id }],
  [() => form.getFormDataAPI(id, { p: 1, search: '王' }), 'GET /api/yqt/form/a%2Fb/data/?p=1&search=%E7%8E%8B'],
  [() => form.updateFormDataAPI(id, 3, data), 'PATCH /api/yqt/form/a%2Fb/data/3/', { data }],
  [() => form.approveFormDataAPI(3, id), 'POST /api/yqt/form/a%2Fb/data/3/approve/'],
  [() => form.sumbitBatchFormAPI(id, [data]), 'POST /api/yqt/form/a%2Fb/data/batch/', { data_list: [data] }],
  [
    () => form.saveFormSortConfigAPI(id, 'enterprise', { rules: [] }),
    'PUT /api/yqt/form/a%2Fb/sort_config/?scope=enterprise',
    { rules: [] },
  ],
  [
    () => form.getSheetOptionValues(id, { value_column: 'a', label_column: 'b' }),
    'POST /api/yqt/datasheet/a%2Fb/option_values/',
    { value_column: 'a', label_column: 'b' },
  ],
  [() => authorisation.getAuthList({ api: 'crm' }), 'GET /api/kr/auth/?api=crm'],
  [() => authorisation.updateAuth({ id, data }), 'PATCH /api/kr/auth/a%2Fb/', data],
  [() => authorisation.verif(id), 'GET /api/kr/auth/a%2Fb/verify/'],
  [
    () => authorisation.getOauthUrlIdApi({ api: 'crm', auth_id: 3 }),
    'POST /api/kr/auth/oauth_url/',
    { api: 'crm', auth_id: 3 },
  ],
])('%s', async (call, request, sent = {}) => {
  // Whether the server accepts the call is of no interest here, since it records refused requests
  // too. A call that sent nothing would leave the request of the row before as the last one, and
  // the comparison would fail.
  await call().catch(() => {});
  const received = server.control.calls().at(-1);
  // Writes the received query in one encoding, so 王 is compared as %E7%8E%8B. Without a query the
  // text is empty, and the next line then leaves out the question mark as well.
  const query = new URLSearchParams(received?.query).toString();
  expect(`${received?.method} ${received?.path}${query && `?${query}`}`).toBe(request);
  // A row without a third member expects an empty object, which is what the server records for a
  // request without a body.
  expect(received?.body).toEqual(sent);
});

// Each step builds on the ones before it, so their order matters. The token in `storage` decides
// who acts: `demo`, then the new user, `demo` again, and at last `chenhao`.
test('an administrator creates a user, authorises them, gives a new password and removes them', async () => {
  storage.set('token', server.loginByName('demo'));
  const request = {
    username: 'helin',
    realname: '何琳',
    password: 'first-one',
    departments: [12],
    roles: [2],
    yqt_type: 2,
  };
  const { id = '' } = await organisation.createUser(request);
  // The same username a second time is refused. The call rejects with the body of the answer
  // itself, whereas the 403 at the end of this test is looked for under `response`.
  expect(await rejectionOf(organisation.createUser(request))).toEqual({ detail: '该用户名已存在' });
  // Searches by the real name, on the first page. The given query is spread last, so it can add a
  // filter on `yqt_type` or, when empty, find the user whatever their type.
  const find = async (query: object) =>
    (await organisation.getUserList({ p: 1, count: 20, search: '何琳', ...query })).results;
  // The department was sent as the bare id 12 and comes back as a record with its name.
  // `toMatchObject` allows further members in a record, but the list must hold exactly one user.
  expect(await find({ yqt_type: 2 })).toMatchObject([
    { username: 'helin', departments: [{ id: 12, name: '财务部' }], roles: [{ name: '部门主管' }], type: 1 },
  ]);
  await organisation.setYqtType({ ids: [id], yqt_type: 0 });
  // Looks in both lists, since the user must have left type 2 as well as arrived in type 0.
  expect([await find({ yqt_type: 2 }), await find({ yqt_type: 0 })]).toMatchObject([[], [{ id }]]);
  await organisation.setUserAdmin({ ids: [id], is_admin: true });
  await organisation.updateUser(id, { password: 'second' });
  // A login with the new password proves that the change took effect. Its token makes the new user
  // the one who acts in the next two checks.
  const { token = '' } = await LoginAPI({ username: 'helin', password: 'second' });
  storage.set('token', token);
  expect(await permission.getEffectivePermissions({ module: 'personnel_role', user_id: id })).toHaveLength(4);
  // Being an administrator doesn't help here: nobody removes their own account. The user therefore
  // still exists, and `demo` has to come back to delete them.
  expect(await rejectionOf(organisation.deleteUser(id))).toEqual({ detail: '不能移除自己' });
  storage.set('token', server.loginByName('demo'));
  await organisation.deleteUser(id);
  // Asks without a type, so an empty list means that the user is gone and not merely moved to
  // another type.
  expect(await find({})).toEqual([]);
  storage.set('token', server.loginByName('chenhao'));
  expect(await rejectionOf(organisation.deleteUser(101))).toMatchObject({ response: { status: 403 } });
  // `storage` outlives this test, and the following ones are to run without a login.
  storage.remove('token');
});

test('a file is sent as a form, and a bare list of modules gets its count', async () => {
  const form = new FormData();
  form.set('file', new Blob(['1,2']), '数据.csv');
  // Only the upload as the server received it counts, not its opinion of the content, so a refusal
  // is ignored.
  await sheet.upload(form).catch(() => {});
  expect(server.control.calls().at(-1)?.files).toMatchObject([{ field: 'file', name: '数据.csv' }]);
  server.control.next('/api/admin/system/yqt_modules/', { status: 200, body: [1, 2, 3] });
  expect(await getAuthList()).toEqual({ results: [1, 2, 3], count: 3 });
  // The bare list above had no count and got its length, 3. This answer brings its own count, and
  // 9 must stay although the page is empty; counting the results would give 0.
  server.control.next('/api/admin/system/yqt_modules/', { status: 200, body: { results: [], count: 9 } });
  expect(await getAuthList({ params: { p: 1 } })).toEqual({ results: [], count: 9 });
});

test('what a record lacks is absent, in whichever way the server says so', async () => {
  const answer = (path: string, body: object) => server.control.next(path, { status: 200, body });
  // `key` becomes `id`, and the two members that are null disappear.
  answer('/api/yqt/datasource/7/', { key: 7, name: '业务库', port: null, odbc_conn_str: null });
  expect(await getConnection(7)).toEqual({ id: 7, name: '业务库' });
  // Here a null `config` turns into an empty object instead of disappearing, so callers can read
  // members from it without a check.
  answer('/external-connections/7/', { id: 7, config: null, masked_credentials: null });
  expect(await getExternalConnection(7)).toEqual({ id: 7, config: {} });
  // Three repairs in one record: the missing `name` is taken from `oname`, null `columns` become
  // an empty list, and `params`, which came as the text "[]", is parsed into a list.
  answer('/api/yqt/datasheet/7/', { id: 7, oname: '订单', primary_key: null, columns: null, params: '[]' });
  expect(await getColmunById(7)).toEqual({ id: 7, oname: '订单', name: '订单', columns: [], params: [] });
  server.control.next(/org/, { status: 200, body: [{ id: 7, name: '分公司', admins: null }] });
  expect(await organisations.getServerOrganisations()).toEqual([{ id: 7, name: '分公司' }]);
});

test('lists of a record that the server has written as null are empty', async () => {
  // The pattern matches whatever path is asked next, so each queued answer must be followed by
  // exactly one call. The record is wrapped as a page with a single result.
  const answer = (body: object) => server.control.next(/./, { status: 200, body: { results: [body], count: 1 } });
  answer({ id: 7, departments: null, users: [3] });
  // Unlike the single records above, the member stays, as an empty list that can be looped over at
  // once. A list that has entries, such as `users`, is left alone.
  expect((await getNotices({ p: 1, count: 9 })).results).toEqual([{ id: 7, departments: [], users: [3] }]);
  answer({ id: 7, flows: null });
  expect((await getImplememtAPI({ p: 1, count: 9 })).results).toEqual([{ id: 7, flows: [] }]);
});

test.each<[string, () => Promise<unknown>]>([
  ['departments', () => organisation.getDepartmentFullTree()],
  ['portal entries', () => getPortalDetail({ id: 1 })],
  ['runs of flows', () => getDagrunsAPI({ data: {}, params: { appid: null } })],
  ['messages', () => readPushTask(1)],
  ['employees', () => agentApi.getDigitalEmployee(1)],
])('%s lack what the server has written as null, their inner records too', async (_what, read) => {
  // Has null at several depths. `subs` must go both at the top and inside `children`, but what
  // stands within `setting` is kept as it is. The null in `values` stays too: dropping it would
  // move the 1 from index 1 to index 0.
  const body = { id: 1, subs: null, children: [{ id: 2, subs: null, setting: { kept: null } }], values: [null, 1] };
  server.control.next(/./, { status: 200, body });
  expect(await read()).toEqual({ id: 1, children: [{ id: 2, setting: { kept: null } }], values: [null, 1] });
});

test('a record that stands in a wrapping lacks them, too', async () => {
  // The record is one level down, under `data`. The caller gets it without the wrapping, and the
  // null `params` inside `sql_model` is gone as well.
  server.control.next(/./, {
    status: 200,
    body: { code: 200, data: { id: 1, sql_model: { sql: 'a', params: null } } },
  });
  expect(await getEtlTaskById(1)).toEqual({ id: 1, sql_model: { sql: 'a' } });
});

test.each<[string, () => Promise<unknown>]>([
  ['a public link', () => share.getShareInfo({ sid: 's' })],
  ['the rows of a source', () => getDataAssetTableData({ type: 'sheet' } as never, { skipErrorMessage: true })],
  ['the rows of a live page', () => postHtmlBiQuery({}, {})],
  ['the runs of flows', () => getDagrunsAPI({ data: {}, params: { appid: null } }, { skipErrorMessage: true })],
  ['the rows of a query', () => sqltest({ sql: 'select 1', data_source: 1, params: [] })],
  ['the columns of an application', () => executeExternalConnectionCapability(1, 'columns')],
  ['pieces of knowledge', () => agentApi.searchKnowledgeBase(1, '退货')],
])('an empty answer is none to whoever asks for %s', async (_what, read) => {
  // Status 200 with null as the body looks like success, yet these readers must reject. Otherwise
  // their callers would take null for a result and fail only later, when they read from it.
  server.control.next(/./, { status: 200, body: null });
  // The failure carries the response with its status 200, which tells an empty answer apart from a
  // refusal such as the 403 above.
  expect(await rejectionOf(read())).toMatchObject({ response: { status: 200 } });
});
