/*
 * Runs the areas of the application store against a sample server that really listens, and reads
 * the results back through their selectors, `auth` or storage. One server and one store serve the
 * whole file, so whatever a test changes there stays for the next unless it is put back. A fresh
 * login precedes each test, because several of them end by clearing the identity. Where timing
 * matters, requests are left pending while the login or the server address changes under them.
 */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createSampleServer } from '../../../sample-server/server';
import { changeLogParams, changeTabkey, selectApplicationTabs } from './applications';
import { auth, clearIdentity, fetchUserProfile, loginSuccess } from './auth';
import { clearExplicitPermissions, cloneRpPt, isPermissionConflict, upsertRpPt } from './explicitPermissions';
import { fetchFeaturePermissions, normalizePermissionSummary, selectModuleIds } from './featurePermissions';
import { applyFilterRules } from './filterRules';
import { restoreIdentity } from './identity';
import { changeTableList, selectTableList } from './listStates';
import { getLoginSettings, selectLoginTitle } from './loginSettings';
import { getTaskPermKeys, PERMISSIONS } from './permissions';
import { changeFrom, selectRunLogQuery } from './runLogs';
import { updateServiceBaseUrl } from './service';
import { onLogout } from './session';
import { storage } from './storage';
import { useAppStore } from './store';
import { fakeHost } from './testPage';

const server = createSampleServer({ seed: 'empty' });
/**
 * Applies a selector to the state of this moment, without a component.
 */
const read = <Value>(selector: (state: ReturnType<typeof useAppStore.getState>) => Value) =>
  selector(useAppStore.getState());

beforeAll(async () => {
  // The host must be there before the first token is stored: with a host, tokens stay in memory
  // and do not enter the browser's storage.
  fakeHost();
  updateServiceBaseUrl(await server.listen());
});
afterAll(() => server.close());
beforeEach(() => {
  const token = server.loginByName('demo');
  storage.set('token', token);
  loginSuccess({ token });
});

test('an explicit permission is saved, found again, copied and cleared', async () => {
  const principal = { principal_type: 'user', principal_id: 103 } as const;
  const target = { module_type: 'm_report', target_type: 'resource', instance_id: '7' } as const;
  const saved = await upsertRpPt({ ...principal, ...target, permissions: { view: 'allow', edit: 'deny' } });
  expect(saved).toMatchObject({ instance_id: '7', permissions: { view: 'allow', edit: 'deny' } });
  // User 104 gets a copy of what 103 was granted. The clearing below then names the entries by
  // `saved`, the record of 103, but acts on 104.
  await cloneRpPt({ module_types: ['m_report'], principal_type: 'user', principal_src: 103, principal_dsts: [104] });
  const copied = await clearExplicitPermissions({
    module: 'm_report',
    principalType: 'user',
    principalId: 104,
    permissions: saved ? [saved] : [],
  });
  expect(copied).toEqual([]); // a grant goes with its last entry
  // From here the server's call list is empty, so the last check proves that clearing no
  // permissions sends no request at all.
  server.control.forgetCalls();
  const nothing = { module: 'm_report', principalType: 'user', principalId: 104, permissions: [] } as const;
  expect(await clearExplicitPermissions({ ...nothing, permissions: [] })).toEqual([]);
  expect(server.control.calls()).toEqual([]);
});

test('a change on an outdated revision is a conflict, and the next one starts from a fresh revision', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const change = {
    principal_type: 'role',
    principal_id: 5,
    module_type: 'm_report',
    target_type: 'folder',
    instance_id: 9,
    permissions: { view: 'allow' },
  } as const;
  await upsertRpPt(change);
  // Someone else's change is imitated by raising the revision on the server only. The client still
  // holds the one from its first save, so the second save fails; the third passes without any help
  // from the test, so the client must have let go of the outdated revision.
  server.areas.permissions.revision += 1;
  const failure = await upsertRpPt(change).catch((error) => error);
  expect(isPermissionConflict(failure)).toBe(true);
  expect(await upsertRpPt(change)).toMatchObject({ instance_id: 9 });
});

// Both saves start before either has an answer. Sent with the same revision, the later one would
// fail as in the test above, so they have to queue.
test('changes made at once follow each other, and are no conflict', async () => {
  const folder = { module_type: 'm_report', target_type: 'folder', permissions: { view: 'allow' } } as const;
  const change = (instance_id: number) =>
    upsertRpPt({ ...folder, principal_type: 'department', principal_id: 11, instance_id });
  expect(await Promise.all([change(1), change(2)])).toMatchObject([{ instance_id: 1 }, { instance_id: 2 }]);
});

test('rights that arrive after their user has left are dropped', async () => {
  let answer = () => {};
  // The executor runs at once, so `answer` already holds `resolve` when the next line uses the
  // promise. The first summary request stays unanswered until `answer()` is called.
  const until = new Promise<void>((resolve) => (answer = resolve));
  server.control.next('/api/yqt/permissions/summary/', { until });
  const late = fetchFeaturePermissions();
  await clearIdentity();
  storage.set('token', server.loginByName('visitor'));
  await fetchFeaturePermissions();
  // The first user's answer is let go only after the visitor's rights are in the store. Released
  // earlier, it could not show that a late answer leaves newer rights alone.
  answer();
  await expect(late).rejects.toThrow();
  expect(read(selectModuleIds)).toEqual(['m_report', 'm_dashboard', 'm_ai_agent', 'm_portal']);
});

test('the permission summary reads the same bare and in `data`, and goes with the user', async () => {
  // `m_x` stands among the operations but counts as a module, 'a' appears in both lists, and the
  // doubled 'f' is kept once.
  const summary = { productCodes: ['a'], operationCodes: ['m_x', 'a', 'f', 'f'], revision: 3 };
  const expected = { moduleIds: ['a', 'm_x'], featureIds: ['a', 'f'], revision: 3, resourceModules: {} };
  expect(normalizePermissionSummary(summary)).toEqual(expected);
  expect(normalizePermissionSummary({ data: summary })).toEqual(expected);
  expect(normalizePermissionSummary(null).moduleIds).toEqual([]);
  await fetchFeaturePermissions();
  expect(read(selectModuleIds)).toContain('m_user');
  await clearIdentity();
  expect(read(selectModuleIds)).toEqual([]);
});

test('whoever stays logged in is known as he is now', async () => {
  // An outdated record: another name, type 1 and an organisation without a name. The server's
  // values must replace it in the store and in storage.
  storage.setJSON('user', { id: 101, username: 'demo', name: '林青', type: 1, org: { id: 1 } });
  fakeHost({ 'auth:getToken': () => storage.get('token') });
  await restoreIdentity();
  // `restoreIdentity` may be done before the server's record has arrived, hence the polling.
  await expect.poll(() => auth.get().user).toMatchObject({ name: '林清', type: 0, org: { name: '云岭智造集团' } });
  expect(storage.getJSON('user')).toMatchObject({ name: '林清' });
});

test('at logout every area clears up, whatever the one before it does', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const cleared = vi.fn();
  // The steps are kept for the whole module, so the functions that take them back are collected.
  // Left registered, the failing step would run at each later `clearIdentity` in this file.
  const ends = [
    onLogout(() => {
      throw new Error('stream already closed');
    }),
    onLogout(cleared),
  ];
  await clearIdentity();
  expect(cleared).toHaveBeenCalledOnce();
  expect(log).toHaveBeenCalledWith('clearAIAgentSession: 清理 AI Lumo缓存失败', expect.any(Error));
  for (const end of ends) end();
});

test('the profile loads once per login, and is stored as long as that lasts', async () => {
  server.control.forgetCalls();
  // Two calls at once share one request and the third finds the profile loaded: three calls, one
  // request. Only `force` asks again.
  await Promise.all([fetchUserProfile(), fetchUserProfile()]);
  await fetchUserProfile();
  expect(server.control.calls('/api/kr/account/self/')).toHaveLength(1);
  await fetchUserProfile({ force: true });
  expect(auth.get().userProfile?.yqt_type).toBe(2);
  expect(storage.getJSON('userProfile')).toEqual(auth.get().userProfile);
  await clearIdentity();
  expect(storage.getJSON('userProfile')).toBeNull();
});

test('list pages find their last search again, four of them for each login', () => {
  // The second '/a' moves that entry behind '/d', which leaves '/b' as the oldest. '/e' then makes
  // five, and '/b' drops out: '/c', '/d', '/a', '/e'.
  for (const url of ['/a', '/b', '/c', '/d', '/a', '/e']) changeTableList({ url, current: 1 });
  // Only `formData` is given, yet `current` is still 1 afterwards: a change is merged into the
  // entry of its page.
  changeTableList({ url: '/e', formData: { name: '华东' } });
  expect(read(selectTableList).map(({ url }) => url)).toEqual(['/c', '/d', '/a', '/e']);
  expect(read(selectTableList).at(-1)).toMatchObject({ current: 1, formData: { name: '华东' } });
  // Entries belong to a token as well as a page, so '/e' under another token is a second entry and
  // does not overwrite the first.
  auth.set({ token: 'another' });
  changeTableList({ url: '/e' });
  expect(read(selectTableList).filter(({ url }) => url === '/e')).toHaveLength(2);
});

test('a change of page keeps the log search, a new search replaces it', () => {
  changeLogParams({ appid: '7', log_parmas: { state: 1 } });
  // With only paging fields, the parameters are merged and `state: 1` survives. The later call
  // with `state: 2` is a new search, so `pageSize` and `p` vanish with the old one.
  changeLogParams({ appid: '7', log_parmas: { pageSize: 50, p: 2 } });
  changeTabkey({ appid: '7', tabkey: '3' });
  expect(read(selectApplicationTabs).at(-1)).toEqual({
    appid: '7',
    tabkey: '3',
    logParams: { state: 1, pageSize: 50, p: 2 },
  });
  changeLogParams({ appid: '7', log_parmas: { state: 2 } });
  expect(read(selectApplicationTabs).at(-1)?.logParams).toEqual({ state: 2 });

  // The empty state and the empty end of the range must not reach the query as filters. `toEqual`
  // treats an undefined field like a missing one, so either form passes.
  changeFrom({ nodeId: 4, state: '', execute_date: ['2026-01-01 00:00:00', ''] });
  expect(read(selectRunLogQuery)).toEqual({
    nodeId: 4,
    flowId: null,
    start_date_gte: '2026-01-01 00:00:00',
    p: 1,
    count: 20,
  });
});

test('login settings without a usable title or logo fall back', async () => {
  // The title is blank though not empty, and only the full logo is given; the lite logo is
  // expected to take that one over.
  Object.assign(server.areas.accounts.loginSettings, { loginTitle: '  ', fullLoginLogo: '/media/logo.png' });
  await getLoginSettings();
  expect(read(selectLoginTitle)).toBe('MovaraAI应用平台');
  expect(read((state) => state.SettingSlice.liteLoginLogo)).toBe('/media/logo.png');

  server.areas.accounts.loginSettings.loginTitle = '云岭数据平台';
  // The address changes while the settings are on their way. The answer belongs to the former
  // server, so its title must not appear.
  const late = getLoginSettings();
  updateServiceBaseUrl('http://another.example');
  await late;
  expect(read(selectLoginTitle)).toBe('MovaraAI应用平台');
  updateServiceBaseUrl(server.url);

  // Loads real settings first, so that the next load, which finds none, has something to reset.
  // The title and the logo must both go, and `loading` must end.
  await getLoginSettings();
  updateServiceBaseUrl(`${server.url}/a-server-without-settings`);
  await getLoginSettings();
  expect(read((state) => state.SettingSlice)).toMatchObject({ loginTitle: 'MovaraAI应用平台', loading: false });
  expect(read((state) => state.SettingSlice.liteLoginLogo)).toBeUndefined();
  // The address is shared by the whole file; the right one must be back before another test sends
  // a request.
  updateServiceBaseUrl(server.url);
});

test('filter rules compare without converting, except that texts are searched in any case', () => {
  const rows = [
    { name: 'Alpha', n: 1 },
    { name: 'beta', n: 2 },
  ];
  const pass = (operator: string, field: string, value: unknown) =>
    applyFilterRules(rows, [{ operator, field, value }]).map(({ n }) => n);
  expect(pass('includes', 'name', 'ALPH')).toEqual([1]);
  // The text '1' does not equal the number 1, so no row passes. An operator that is not known lets
  // every row through.
  expect(pass('equal', 'n', '1')).toEqual([]);
  expect(pass('notEqual', 'n', 1)).toEqual([2]);
  expect(pass('greaterThan', 'n', 1)).toEqual([2]);
  expect(pass('unknown', 'n', 1)).toEqual([1, 2]);
});

test('push-task actions have their feature codes', () => {
  expect(getTaskPermKeys()).toMatchObject({ add: 'f_push_task_add', del: 'f_push_task_del' });
  expect(PERMISSIONS.m_kr.f_kr_flow_enable).toBe('f_kr_flow_enable');
});
