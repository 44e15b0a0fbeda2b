/*
 * Runs the administration pages in a browser against a fake server and checks both what the user
 * sees and which requests go out. Each test hands its answers to a common setup, which adds
 * default ones, loads the permissions and returns the list of recorded calls. Several tests keep a
 * small server state in a variable, or hold an answer back with a promise, to force an order of
 * events that would otherwise depend on timing.
 */
import type { ReactNode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { untilIdle } from '../../e2e/kit/quiet';
import { PERMISSIONS } from '../contracts/permissions';
import { refreshPermissionSummary } from '../shell/core/permissionSummary';
import { setRoutes } from '../shell/core/routes';
import { runSessionSteps } from '../shell/core/session';
import { storage } from '../shell/core/storage';
import { closePages, fakeServer, show } from '../shell/ui/testUi';
import SystemOverview from './overview';
import { useInTurn } from './people/useInTurn';
import UserManagement from './people/users';
import { AdminChangePassword } from './server/frame/AdminChangePassword';
import Organisations from './server/organisations';
import Appearance from './settings/appearance';
import UserProperties from './settings/user-attributes';
import Watermark from './settings/watermark';

/**
 * Holds the code of each module followed by the codes of its actions, so a test that names no
 * codes runs with all the permissions there are.
 */
const everything = Object.entries(PERMISSIONS).flatMap(([module, actions]) => [module, ...Object.values(actions)]);

type Answers = Parameters<typeof fakeServer>[0];

/**
 * Starts the fake server and gives back its call log. The test's answers are spread last, so they
 * replace a default with the same key.
 */
async function company(answers: Answers, codes = everything) {
  const calls = fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: codes }),
    'GET /api/yqt/department/full_tree/': () => [{ id: 10, name: '总部' }],
    'GET /api/yqt/user/simple_list/': () => [{ id: 12, name: '王芳', username: 'wangfang' }],
    'GET /api/yqt/role/': () => ({ results: [{ id: 3, name: '分析师' }] }),
    'GET /api/yqt/user/permission_options/': () => [{ id: 'view', name: '查看' }],
    ...answers,
  });
  // The pages under test depend on the permissions, so these are read before anything is shown.
  await refreshPermissionSummary();
  // The request for the permissions is dropped from the log. The array is emptied in place,
  // because the server goes on recording into this same one.
  calls.length = 0;
  return calls;
}
/**
 * Leaves only the requests that change something, as method, path and body, so that a test need
 * not care what a page reads.
 */
const sent = (calls: ReturnType<typeof fakeServer>) =>
  calls.filter(({ method }) => method !== 'GET').map(({ method, path, body }) => [method, path, body]);
const button = (name: string) => page.getByRole('button', { name, exact: true });

beforeEach(() => setRoutes([]));

test('a name that is there can be changed but not emptied, a phone number can go, and nothing else is sent', async () => {
  const user = {
    ...{ id: 12, username: 'wangfang', realname: '王芳', mobile: '138', email: 'w@x.cn', type: 1, yqt_type: 0 },
    departments: [{ id: 10, name: '总部' }],
  };
  const calls = await company({
    'GET /api/yqt/user/': () => ({ results: [user], total: 1 }),
    'PATCH /api/yqt/user/12/': () => ({}),
  });
  show(<UserManagement />);
  await button('编辑').click();
  await expect.element(page.getByRole('dialog').getByText('总部')).toBeVisible();
  const field = (name: string) => page.getByRole('dialog').getByRole('textbox', { name });
  await field('姓名').fill('');
  await field('手机号').fill('');
  // The pattern takes the label with or without a space between its two characters.
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /确\s?定/ })
    .click();
  await expect.element(page.getByRole('dialog').getByText('可以修改，但不能清空')).toBeVisible();
  // Clearing the phone number alone would be allowed, but the empty name holds back the whole
  // form.
  expect(sent(calls)).toEqual([]);
  await field('姓名').fill('王芳芳');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /确\s?定/ })
    .click();
  // The body has just the two changed fields. The cleared phone number goes out as an empty
  // string, while the untouched e-mail address is left out.
  await expect.poll(() => sent(calls)).toEqual([['PATCH', '/api/yqt/user/12/', { realname: '王芳芳', mobile: '' }]]);
});

test('after a failed binding the next save changes the same watermark and binds everything again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let isDown = true;
  // With null as the default watermark there is none yet, so the first save has to create one and
  // gets the id 5.
  const calls = await company({
    'GET /api/yqt/watermark/default/': () => Response.json(null),
    'GET /api/yqt/portal/folder/tree/': () => ({ id: 1, name: '门户', subs: [] }),
    'GET /api/yqt/data_asset/my_tree/': () => ({ id: 1, name: '数据中心', subs: [] }),
    'POST /api/yqt/watermark/': () => ({ id: 5 }),
    'PATCH /api/yqt/watermark/5/': () => ({ id: 5 }),
    'POST /api/yqt/watermark/portal/': () => ({}),
    'POST /api/yqt/watermark/datasheets/': () => ({}),
    'POST /api/yqt/watermark/users/': () => {
      // Only the binding of users fails. By then the watermark itself can exist on the server,
      // which is the half-finished state the second save must cope with.
      if (isDown) throw new Error('down');
    },
  });
  show(<Watermark />);
  await page.getByRole('switch').first().click();
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.element(page.getByText('保存失败')).toBeVisible();
  isDown = false;
  // From here on the log holds the second save alone.
  calls.length = 0;
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.element(page.getByText('保存成功。水印还没有适用范围')).toBeVisible();
  const addresses = sent(calls).map(
    ([method, path]) => `${method} ${String(path).slice('/api/yqt/watermark/'.length)}`,
  );
  // A PATCH to 5 and no second POST shows that the id from the failed save was kept. All three
  // bindings are repeated, including those that had not failed; sorting makes their order
  // irrelevant.
  expect(addresses.sort()).toEqual(['PATCH 5/', 'POST datasheets/', 'POST portal/', 'POST users/']);
});

test('of a watermark that two administrators change, each keeps his part', async () => {
  // Plays the record on the server, which both administrators change.
  const stored = {
    ...{ id: 5, enabled: true, watermark_type: 0, content: '内部', font_size: 12, angle: 30 },
    scope: { portal_ids: [], sheet_ids: [], user_ids: [12] },
  };
  // The page gets a copy. Were it given the object itself, the later change to the record would
  // show up in the page without being read.
  const calls = await company({
    'GET /api/yqt/watermark/default/': () => structuredClone(stored),
    'GET /api/yqt/portal/folder/tree/': () => ({ id: 1, name: '门户', subs: [] }),
    'GET /api/yqt/data_asset/my_tree/': () => ({ id: 1, name: '数据中心', subs: [] }),
    'PATCH /api/yqt/watermark/5/': ({ body }) => Object.assign(stored, body),
    'POST /api/yqt/watermark/portal/': () => ({}),
    'POST /api/yqt/watermark/datasheets/': () => ({}),
    'POST /api/yqt/watermark/users/': () => ({}),
  });
  show(<Watermark />);
  await page.getByRole('spinbutton', { name: '字号' }).fill('20');
  // The other administrator saves after this page has read the record: the page still knows angle
  // 30 and user 12 alone.
  Object.assign(stored, { angle: 60, scope: { portal_ids: [31], sheet_ids: [], user_ids: [12, 13] } });
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  // The font size comes from this page, the rest from the other administrator. A PATCH that
  // carried the whole form would have put the angle back to 30.
  expect(stored).toMatchObject({ font_size: 20, angle: 60, scope: { portal_ids: [31], user_ids: [12, 13] } });
  const bound = sent(calls).flatMap(([method, , body]) => (method === 'POST' ? [(body as { ids: unknown }).ids] : []));
  // The bindings go out for portals, datasheets and users in turn, with the other administrator's
  // ids. The scope as first loaded would have given [], [] and [12].
  expect(bound).toEqual([[31], [], [12, 13]]);
});

test('nothing can be typed while a save is under way', async () => {
  let answer = () => {};
  // The promise runs its function at once, so `answer` is the real resolver before anyone can call
  // it.
  const allowed = new Promise<void>((resolve) => (answer = resolve));
  const stored = { loginTitle: '云岭' };
  await company({
    'GET /api/yqt/login_settings/': () => stored,
    async 'PUT /api/yqt/login_settings/'({ body }) {
      // Keeps the save under way until the test calls `answer`, so the locked state can be
      // observed without a race.
      await allowed;
      return Object.assign(stored, body);
    },
  });
  show(<Appearance />);
  const title = page.getByRole('textbox', { name: '登录标题' });
  await title.fill('云岭集团');
  // The element is taken before the save, and its ancestors are then searched for `inert`, which
  // bars typing and focus.
  const input = title.element();
  await page.getByRole('button', { name: /保\s?存/ }).click();
  await expect.poll(() => input.closest('[inert]')).toBeTruthy();
  answer();
  await expect.element(page.getByText('保存成功')).toBeVisible();
  await expect.element(title).toHaveValue('云岭集团');
  // Typing works again after the save, and the new text counts as a change that can be saved.
  await title.fill('云岭智造');
  await expect.element(page.getByRole('button', { name: /保\s?存/ })).toBeEnabled();
});

test.each<[string, ReactNode, name: RegExp | string]>([
  ['login appearance', <Appearance />, '登录标题'],
  ['watermark', <Watermark />, /内容/],
])('what was typed into the settings of the %s when the login ended is there again', async (_page, settings, name) => {
  await company({
    'GET /api/yqt/login_settings/': () => ({ loginTitle: '云岭' }),
    'GET /api/yqt/watermark/default/': () => ({ id: 5, watermark_type: 0, content: '内部' }),
    'GET /api/yqt/portal/folder/tree/': () => ({ id: 1, name: '门户', subs: [] }),
    'GET /api/yqt/data_asset/my_tree/': () => ({ id: 1, name: '数据中心', subs: [] }),
  });
  storage.setJSON('user', { id: 7 });
  const text = page.getByRole('textbox', { name }).first();
  show(settings);
  await text.fill('云岭集团');
  // The expiry steps run while the settings are still on the page with the typed text in them;
  // only then are the pages closed.
  await runSessionSteps('expiry');
  closePages();
  // The server still answers with the old values, so the typed text can only come from what was
  // kept on the client.
  show(settings);
  await expect.element(text).toHaveValue('云岭集团');
  await expect.element(page.getByRole('button', { name: /保\s?存/ })).toBeEnabled();
});

test('quick typing asks for one preview, and the newest answer shows', async () => {
  let answerFirst = () => {};
  const late = new Promise<void>((resolve) => (answerFirst = resolve));
  const calls = await company({
    'GET /api/yqt/user/extension_config/': () => ({ enabled: false }),
    'POST /api/yqt/user/extension_preview/': async ({ body }) => {
      const { system_username: name } = body as { system_username: string };
      // The first preview, asked for without a name, hangs until the test releases it. The one for
      // a typed name is answered at once and so overtakes it.
      if (!name) await late;
      return { results: [{ username: name || 'everybody' }], count: 1 };
    },
  });
  show(<UserProperties />);
  // The click puts the focus into the field, which is where `insertText` writes.
  await page.getByPlaceholder('按用户名筛选').click();
  // In one go: on a busy machine a second may pass between two keys.
  for (const letter of 'wan') document.execCommand('insertText', false, letter);
  await expect.element(page.getByRole('cell', { name: 'wan' })).toBeVisible();
  // Now the outdated answer arrives, with "everybody" in it. Waiting for idle gives the page time
  // to apply it wrongly before the second look.
  answerFirst();
  await untilIdle();
  await expect.element(page.getByRole('cell', { name: 'wan' })).toBeVisible();
  const asked = calls.filter(({ path }) => path.endsWith('extension_preview/'));
  // One request for the empty filter and one for the finished word: "w" and "wa" were never asked
  // for.
  expect(asked.map(({ body }) => (body as { system_username: string }).system_username)).toEqual(['', 'wan']);
});

test('settings that could not be read can neither be seen nor saved', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await company({ 'GET /api/yqt/user/extension_config/': () => Response.json({}, { status: 404 }) });
  show(<UserProperties />);
  await expect.element(page.getByText('服务器暂不支持此功能')).toBeVisible();
  await expect.element(page.getByRole('button', { name: /保\s?存/ })).not.toBeInTheDocument();
});

test('a new administrator keeps the right when the quota changes, and nobody stands under another organisation', async () => {
  // The administrators of organisation 2 as the server knows them. The organisation list and the
  // user list are both built from this set at each request, so they agree after a change.
  const admins = new Set([1]);
  let answerFirst = () => {};
  const late = new Promise<void>((resolve) => (answerFirst = resolve));
  const organisation = (id: number, name: string) => ({
    ...{ id, code: `O${id}`, name, bi_user_limit: 5 },
    admins: id === 2 ? [...admins].map((admin) => ({ id: admin, name: `管理员${admin}` })) : [],
  });
  const calls = await company({
    'GET /api/admin/org/': () => [organisation(1, '甲公司'), organisation(2, '乙公司')],
    'GET /api/admin/org/1/users/': async () => {
      // The users of the first organisation arrive only after the second one has been chosen.
      await late;
      return [{ id: 8, username: 'late' }];
    },
    'GET /api/admin/org/2/users/': () => [{ id: 7, username: 'wang', is_admin: admins.has(7) }],
    'POST /api/admin/org/2/set_admin/': () => void admins.add(7),
    'PATCH /api/admin/org/2/': () => ({}),
  });
  show(<Organisations />);
  const tree = page.getByRole('tree');
  await tree.getByText('甲公司').click();
  await tree.getByText('乙公司').click();
  await button('设为管理员').click();
  // The late list is released while the second organisation is open; its user must not appear
  // there.
  answerFirst();
  await untilIdle();
  await expect.element(page.getByText('late')).not.toBeInTheDocument();
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /确\s?定/ })
    .click();
  await expect.element(button('取消管理员')).toBeVisible();
  await page.getByRole('button', { name: /编\s?辑/ }).click();
  await page.getByRole('spinbutton').fill('9');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /确\s?定/ })
    .click();
  // Administrator 7 was appointed after the first reading of the list, which had only 1. A save
  // built from that older list would send [1] and take the new right away again.
  await expect
    .poll(() => sent(calls).at(-1))
    .toEqual(['PATCH', '/api/admin/org/2/', { code: 'O2', name: '乙公司', bi_user_limit: 9, admins: [1, 7] }]);
});

test('a refused password keeps the dialog and what was typed', async () => {
  const calls = await company({
    'POST /api/admin/account/change_password/': () => Response.json({ detail: '当前密码不正确' }, { status: 400 }),
  });
  const dialog = (isOpen: boolean) => (
    <AdminChangePassword trigger={isOpen} closeModal={() => {}} username="administrator" />
  );
  show(dialog(true));
  const ok = page.getByRole('dialog').getByRole('button', { name: /确\s?定/ });
  const old = page.getByPlaceholder('请输入当前密码');
  await old.fill('old');
  await page.getByPlaceholder('请输入新密码').fill('new');
  // The repeated password is still empty here, so the form must stop by itself without asking the
  // server.
  await ok.click();
  await expect.element(page.getByText('两次输入的密码不一致')).toBeVisible();
  expect(sent(calls)).toEqual([]);
  await page.getByPlaceholder('请再次输入新密码').fill('new');
  await ok.click();
  await expect.element(page.getByText('当前密码不正确')).toBeVisible();
  await expect.element(old).toHaveValue('old');
  // The repetition serves only the check in the dialog and is not sent.
  expect(sent(calls).at(-1)?.[2]).toEqual({ o_password: 'old', n_password: 'new' });
});

test('the overview shows what it can read, and asks only for what its reader may see', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The user count depends on the query: 4 with a `yqt_type`, 3000 without. The roles fail with
  // status 500, which must not keep the two user figures from showing.
  const calls = await company(
    {
      'GET /api/yqt/user/': ({ query }) => ({ results: [], total: query.yqt_type ? 4 : 3000 }),
      'GET /api/yqt/role/': () => Response.json({}, { status: 500 }),
    },
    ['m_user', 'm_role'],
  );
  show(<SystemOverview />);
  await expect.element(page.getByText('3,000')).toBeVisible();
  await expect.element(page.getByText('4 名用户尚未授权')).toBeVisible();
  // The two user requests differ only in their query. Nothing else is asked for, since the reader
  // holds just these two module codes.
  expect(calls.map(({ path }) => path)).toEqual(['/api/yqt/user/', '/api/yqt/user/', '/api/yqt/role/']);
});

test('a quick second move waits for a slow first one, and the list is read once after both', async () => {
  const done: string[] = [];
  let answer = () => {};
  const late = new Promise<void>((resolve) => (answer = resolve));
  // Makes a change that notes its name when it finishes. The refused one waits for `late`, then
  // notes its name and fails, so the log shows its place in the order too.
  const change = (name: string) => async () => {
    if (name === 'refused') await late;
    done.push(name);
    if (name === 'refused') throw new Error(name);
  };
  function Order() {
    const inTurn = useInTurn(change('list'));
    // Both moves start within one click, the second while the first is certainly unanswered.
    const move = () => void [inTurn(change('refused')), inTurn(change('quick'))];
    return (
      <button type="button" onClick={move}>
        Move
      </button>
    );
  }
  show(<Order />);
  await button('Move').click();
  await untilIdle();
  // The quick move needs no waiting of its own, so an empty log proves that it is being held
  // behind the first.
  expect(done).toEqual([]);
  answer();
  // The failure of the first move does not cancel the second, and the list is read once at the end
  // instead of after each move.
  await expect.poll(() => done).toEqual(['refused', 'quick', 'list']);
});
