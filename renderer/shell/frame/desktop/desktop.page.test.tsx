/*
 * Runs the whole frame, from ClientShell down to the pages, in a real browser against a faked
 * server. fakeHost adds a faked desktop client; tests without it run as a plain browser. showFrame
 * logs a user in and renders the given pages below "/", and showDisk builds on it for the tree of
 * local folders. Many tests hold an answer back with a promise they resolve themselves, so that
 * the state in between can be checked without relying on time.
 */
import { use, useEffect } from 'react';
import { Outlet } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { LocalSpaceTreeNode } from '../../../../bridge/records';
import { untilIdle } from '../../../../e2e/kit/quiet';
import type { PermissionId } from '../../../contracts/permissions';
import { forgetUser, setLoginOrg } from '../../core/auth';
import { restoreClientLayout, toggleSidebar } from '../../core/clientLayout';
import { processRoutes } from '../../core/guards';
import { onBackOnline } from '../../core/networkStatus';
import { type AppRoute, lazyPage, setRoutes } from '../../core/routes';
import { service } from '../../core/service';
import { storage } from '../../core/storage';
import { fakeHost, fakeServer, showRoutes } from '../../ui/testUi';
import { ClientShell, FirstPage } from '.';

const user = { id: 1, name: '林清', org: { id: 1, name: '云岭智造集团' } };
/**
 * Answers for the requests that a test doesn't care about. Tests spread this first, so that a
 * handler of their own for the same address replaces it.
 */
const quiet = {
  'GET /api/yqt/apps/': () => [],
  'GET /api/yqt/message/unread_count/': () => ({ count: 0 }),
  'GET /api/yqt/login_settings/': () => ({}),
  'GET /api/kr/account/self/': () => user,
};
/**
 * The quiet answers together with a fixed set of rights.
 */
const summary = (operationCodes: string[]) => ({
  ...quiet,
  'GET /api/yqt/permissions/summary/': () => ({ operationCodes }),
});

// Nothing of the user from the test before may remain; showFrame logs in again.
beforeEach(forgetUser);

/**
 * Token and login are set before rendering, since ClientShell in a browser would otherwise
 * redirect to the login at once. The user has two organisations, which the test of changing them
 * relies on.
 */
function showFrame(pages: AppRoute[], at = '/', byHash = false) {
  const children: AppRoute[] = [{ index: true, element: <FirstPage /> }, ...pages];
  const routes: AppRoute[] = [{ path: '/', element: <ClientShell />, children }];
  setRoutes(routes);
  storage.set('token', 't');
  setLoginOrg({ token: 't', user, orgs: [user.org, { id: 2, name: '云岭新零售' }] });
  return showRoutes(processRoutes(routes) as never, { at, byHash });
}

const Report = () => <h1>报表页</h1>;
const Data = () => <h1>数据页</h1>;

// Two kinds of slowness are played here: '数据' and '月报' wait for their code, while '迟' has its code
// but suspends when drawn.
test('a clicked page lights up at once and shows when it is there, unless the user has gone elsewhere', async () => {
  fakeHost({});
  fakeServer(summary([]));
  // The executor of a Promise runs at once, so the variable is set before it is used; the `!`
  // tells TypeScript so.
  let finish!: () => void;
  const loaded = new Promise<void>((resolve) => (finish = resolve));
  const slow = lazyPage(() => loaded.then(() => ({ default: Data })));
  // A promise with the function that opens it. That function is called through a closure, as
  // `open` is assigned only when the promise is created.
  const gate = () => {
    let open!: () => void;
    return { promise: new Promise<void>((resolve) => (open = resolve)), open: () => open() };
  };
  const [drawn, read] = [gate(), gate()];
  // use() suspends until the gate opens and then returns undefined, so the heading comes from the
  // right side of `??`.
  const Late = () => use(drawn.promise) ?? <h1>迟页</h1>;
  const last = lazyPage(() => read.promise.then(() => ({ default: () => <h1>月报页</h1> })));
  showFrame([
    {
      path: 'workspace',
      meta: { isHeader: true },
      children: [
        { path: 'a', element: <Report />, meta: { label: '报表' } },
        { path: 'b', element: slow, meta: { label: '数据' } },
        { path: 'c', element: <h1>表单页</h1>, meta: { label: '表单' } },
        { path: 'd', element: <Late />, meta: { label: '迟' } },
        { path: 'e', element: last, meta: { label: '月报' } },
      ],
    },
  ]);
  const heading = (name: string) => page.getByRole('heading', { name });
  const item = (name: string) => page.getByRole('button', { name });
  // The text of the content area while a page is awaited, and undefined when nothing is.
  const busyText = () => document.querySelector('[aria-busy="true"]')?.textContent;
  await expect.element(heading('报表页')).toBeVisible();
  expect(document.querySelector('.yqt-page-header')).toBeNull();
  await item('数据').click();
  await expect.element(item('数据')).toHaveAttribute('aria-current', 'page');
  // The old page stays on screen, marked as busy, while the code of the new one loads.
  await expect.poll(busyText).toContain('报表页');

  // This click takes a newer turn, so the earlier one for '数据' must stop after its preload instead
  // of navigating.
  await item('表单').click();
  await expect.element(heading('表单页')).toBeVisible();
  finish();
  // The code of '数据' has arrived by now. Checking again only after things have settled would
  // reveal a page that still pushed itself in.
  await untilIdle();
  await expect.element(heading('表单页')).toBeVisible();
  await expect.element(item('表单')).toHaveAttribute('aria-current', 'page');

  // The abandoned page isn't lost: its code is there, and a new click opens it.
  await item('数据').click();
  await expect.element(heading('数据页')).toBeVisible();
  expect(busyText()).toBeUndefined();

  // A page that comes late doesn't undo the click on another one.
  await item('迟').click();
  // The navigation to '迟' is already under way when '月报' is clicked. When '迟' finally draws, its
  // turn is older than the latest one, so '月报' stays lit and still comes.
  await item('月报').click();
  drawn.open();
  await expect.element(heading('迟页')).toBeVisible();
  await expect.element(item('月报')).toHaveAttribute('aria-current', 'page');
  read.open();
  await expect.element(heading('月报页')).toBeVisible();
});

// All three ways compete with the redirect of FirstPage, which can't happen until the rights are
// known. The later wish of the user has to win over it.
test.each(['by its address', 'by an address that a notice has set', 'by the sidebar'])(
  'who goes elsewhere before the first page is known, %s, stays there',
  async (way) => {
    fakeHost({ 'settings:getLocalSpaces': () => [] });
    // Placeholders that the two executors below replace at once: tellRights lets the permission
    // summary answer, load delivers the page of messages.
    let [tellRights, load] = [() => {}, () => {}];
    const rights = new Promise<void>((resolve) => (tellRights = resolve));
    const loaded = new Promise<void>((resolve) => (load = resolve));
    fakeServer({ ...quiet, 'GET /api/yqt/permissions/summary/': () => rights.then(() => ({ operationCodes: [] })) });
    const first = { path: 'first', element: <Report />, meta: { label: '报表' } };
    const pages = [
      { path: 'workspace', meta: { isHeader: true }, children: [first] },
      { path: 'messages', element: lazyPage(() => loaded.then(() => ({ default: Data }))) },
    ];
    const isNotice = way.includes('notice');
    // An address set by a notice is a change of the hash, so only that case needs a router that
    // works by hash.
    const router = showFrame(pages, '/', isNotice);
    await expect.element(page.getByRole('main')).toBeVisible();
    await vi.waitUntil(() => document.querySelector('.yqt-app-page')?.firstElementChild);
    // The button is in the document already but not yet accessible, so it is looked for by
    // selector here and by role below.
    await vi.waitUntil(() => document.querySelector('[aria-label=添加本地空间]'));
    // They would move when the others come.
    expect(page.getByRole('button', { name: /报表|添加本地空间/ }).elements()).toEqual([]);
    // Who waits long gets to the own files nevertheless.
    for (const wait of document.querySelector('nav')!.getAnimations({ subtree: true })) wait.finish();
    await expect.element(page.getByRole('button', { name: '添加本地空间' })).toBeVisible();
    // With a new address the redirect must not happen after the rights arrive, so the test waits
    // for the menu instead of a first page.
    if (way !== 'by the sidebar') {
      if (isNotice) location.hash = '/messages';
      else void router.navigate('/messages');
      tellRights();
      await expect.element(page.getByRole('button', { name: '报表' })).toBeVisible();
    } else {
      // Here the redirect does happen while the clicked page is still loading. It arrives as a
      // REPLACE, which leaves the click standing, so '报表页' shows first and '数据页' follows.
      await page.getByRole('button', { name: '消息' }).click();
      tellRights();
      await expect.element(page.getByText('报表页')).toBeVisible();
    }
    load();
    await expect.element(page.getByText('数据页')).toBeVisible();
  },
);

// No fakeHost is called, so this runs as a plain browser and PageHeader has to be there.
test('an address without the right to it shows the refusal, and a browser has a head around it', async () => {
  fakeServer(summary(['m_user']));
  const secret: AppRoute = {
    path: 'secret',
    element: <Report />,
    meta: { label: '秘密', requiredPermissions: ['m_role'] },
  };
  const allowed: AppRoute = {
    path: 'users',
    element: <Data />,
    meta: { label: '用户', requiredPermissions: ['m_user'] },
  };
  const router = showFrame(
    [{ path: 'settings', meta: { isHeader: true, label: '设置' }, children: [secret, allowed] }],
    '/settings/secret',
  );
  await expect.element(page.getByText('没有访问权限')).toBeVisible();
  await expect.element(page.getByText('报表页')).not.toBeInTheDocument();
  expect(document.querySelector('.yqt-page-header')).not.toBeNull();
  // The same rights hide '秘密' from the menus, so "/" skips it and leads on to '用户'.
  await router.navigate('/');
  await expect.element(page.getByText('数据页')).toBeVisible();
});

// The size is set before rendering, so the frame starts narrow and the sidebar closed.
test('on a phone the sidebar gives way to the page that was chosen there', async () => {
  await page.viewport(390, 800);
  fakeServer(summary([]));
  const children = [
    { path: 'a', element: <Report />, meta: { label: '报表' } },
    { path: 'b', element: <Data />, meta: { label: '数据' } },
  ];
  showFrame([{ path: 'workspace', meta: { isHeader: true }, children }]);
  await expect.element(page.getByRole('heading', { name: '报表页' })).toBeVisible();
  const item = page.getByRole('button', { name: '数据' });
  await expect.element(item).not.toBeInTheDocument();
  await page.getByRole('button', { name: '显示侧边栏' }).click();
  // The sidebar closes by itself because the location has changed, not because of the click as
  // such.
  await item.click();
  await expect.element(page.getByRole('heading', { name: '数据页' })).toBeVisible();
  await expect.element(item).not.toBeInTheDocument();
  // The size is put back for the tests that follow.
  await page.viewport(1280, 800);
  restoreClientLayout();
  await expect.element(item).toBeVisible(); // it was closed for want of room alone
});

// While isDown is set the summary can't be read, so FirstPage offers another try in place of a
// 403. The retry alone has to be enough, without loading the page again.
test('rights that could not be read are no refusal, and are asked for again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  let isDown = true;
  fakeHost({});
  fakeServer({
    ...quiet,
    'GET /api/yqt/permissions/summary/': () => {
      if (isDown) throw new Error('down');
      return { operationCodes: ['m_user'] };
    },
  });
  const users: AppRoute = {
    path: 'users',
    element: <Data />,
    meta: { label: '用户', requiredPermissions: ['m_user'] },
  };
  showFrame([{ path: 'settings', meta: { isHeader: true, label: '设置' }, children: [users] }]);
  // Ant Design puts a space between the two characters of a short Chinese button, hence the
  // optional \s.
  const retry = page.getByRole('button', { name: /重\s?试/ });
  await expect.element(retry).toBeVisible();
  isDown = false;
  await retry.click();
  await expect.element(page.getByText('数据页')).toBeVisible();
});

// The handler reads operationCodes at each request, so assigning to it acts as the administrator's
// change.
test('rights that an administrator changes reach the open window when the user comes back to it', async () => {
  fakeHost({});
  let operationCodes = ['m_form'];
  fakeServer({ ...quiet, 'GET /api/yqt/permissions/summary/': () => ({ operationCodes }) });
  const pageFor = (right: PermissionId, label: string): AppRoute => ({
    path: right,
    element: <h1>{label}</h1>,
    meta: { label, requiredPermissions: [right] },
  });
  const children = [pageFor('m_form', '旧'), pageFor('m_push', '新')];
  showFrame([{ path: 'workspace', meta: { isHeader: true }, children }]);
  await expect.element(page.getByRole('heading', { name: '旧' })).toBeVisible();
  operationCodes = ['m_push'];
  // The clock jumps thirty seconds ahead without waiting. The value is taken before Date.now is
  // replaced, so it stays fixed.
  const later = Date.now() + 30_000;
  vi.spyOn(Date, 'now').mockImplementation(() => later);
  window.dispatchEvent(new Event('focus'));
  // The page that is open is refused in its place; the user isn't moved to '新' but has to choose
  // it.
  await expect.element(page.getByText('没有访问权限')).toBeVisible();
  await page.getByRole('button', { name: '新', exact: true }).click();
  await expect.element(page.getByRole('heading', { name: '新' })).toBeVisible();
});

// Here the loss of the right comes to light through a refused save, not through the focus. The
// input has no state elsewhere, so its text survives only if the page stays mounted.
test('an editor keeps the work of a user whose right was taken away, and says that it stays unsaved', async () => {
  fakeHost({});
  let operationCodes = ['f_form_edit'];
  fakeServer({
    ...quiet,
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes }),
    'PATCH /api/yqt/form/1/': () => Response.json({ detail: '没有操作权限' }, { status: 403 }),
  });
  const editor: AppRoute = { path: 'form', element: <input />, meta: { requiredPermissions: ['f_form_edit'] } };
  showFrame([editor], '/form');
  await page.getByRole('textbox').fill('季度预算');
  operationCodes = [];
  const later = Date.now() + 5000;
  vi.spyOn(Date, 'now').mockImplementation(() => later);
  // The test stands in for an editor that saves: the 403 is expected, and its rejection is
  // swallowed so that only the reaction of the frame is checked.
  await service.patch('/api/yqt/form/1/', {}, { skipErrorMessage: true }).catch(() => {});
  await expect.element(page.getByText('不能保存')).toBeVisible();
  await expect.element(page.getByRole('textbox')).toHaveValue('季度预算');
});

// First the page opens while the server is gone and must be mounted again on its return. Then the
// connection is lost after the page had opened well, and a new mount would throw away the input.
test('a page that opened without its server opens anew when that is back, and keeps what was entered', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  fakeHost({});
  fakeServer(summary([]));
  // The fetch in place after fakeServer, kept so that the connection can be restored later.
  const answer = fetch;
  // A rejected TypeError is how fetch reports that there was no connection, as opposed to an
  // answer with an error status.
  const lose = () => vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  // Counts the mounts of the form, not its renders, as it is called from an effect without
  // dependencies.
  const opened = vi.fn();
  const read = () => service.get('/api/yqt/probe/', { skipErrorMessage: true }).catch(() => {});
  function Form() {
    useEffect(() => {
      opened();
      void read();
    }, []);
    return <input />;
  }
  // Starts at another address while the server still answers, so that the form itself is what
  // opens without it.
  const router = showFrame([{ path: 'form', element: <Form /> }], '/messages');
  lose();
  await router.navigate('/form');
  await expect.poll(() => opened).toHaveBeenCalledTimes(1);
  vi.stubGlobal('fetch', answer);
  // The second mount comes without any action of the user, once the server answers again.
  await expect.poll(() => opened).toHaveBeenCalledTimes(2);

  await page.getByRole('textbox').fill('季度预算');
  lose();
  await read();
  // That nothing was mounted again can be checked only after the return has been noticed, so the
  // test registers a listener of its own and waits for it.
  const back = vi.fn();
  onBackOnline(back);
  vi.stubGlobal('fetch', answer);
  await expect.poll(() => back).toHaveBeenCalled();
  await expect.element(page.getByRole('textbox')).toHaveValue('季度预算');
  expect(opened).toHaveBeenCalledTimes(2);
});

// The profile is held back to show both states: until it has come the entry stays, so a slow
// answer doesn't make the menu flicker for those who have the portal.
test('the data portal goes only when the profile has come without it', async () => {
  let answer!: (profile: object) => void;
  fakeHost({});
  // `answer` is set only when the profile is requested, and belongs to the latest such request.
  fakeServer({ ...summary([]), 'GET /api/kr/account/self/': () => new Promise((resolve) => (answer = resolve)) });
  const portal = { path: 'portal', element: <Report />, meta: { label: '门户页', requireDataPortal: true } };
  showFrame([
    {
      path: 'workspace',
      meta: { isHeader: true },
      children: [portal, { path: 'b', element: <Data />, meta: { label: '数据' } }],
    },
  ]);
  const item = page.getByRole('button', { name: '门户页' });
  await expect.element(item).toBeVisible();
  answer({ yqt_type: 0 });
  await expect.element(item).not.toBeInTheDocument();
});

// The last column is the number of organisations expected afterwards. A list that can't be read or
// isn't an array must leave the old two in place, and the change itself must succeed all the same.
test.each([
  ['with the new list', () => [user.org], 1],
  ['also when that list can not be read', () => Promise.reject(new Error('down')), 2],
  ['also when the answer is no list', () => ({ detail: 'none' }), 2],
])('another organisation brings its token, menus and data, %s', async (_name, readOrgs, orgs) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const host = fakeHost({});
  let agree!: () => void;
  // Holds back the answer to the change, so that the busy state of the user's button can be seen.
  const agreed = new Promise<void>((resolve) => (agree = resolve));
  const second = { token: 't2', user: { ...user, org: { id: 2, name: '云岭新零售' } } };
  // The rights depend on the stored token: '新' can appear only if the summary was read again after
  // the new token was stored.
  fakeServer({
    ...quiet,
    'GET /api/yqt/permissions/summary/': () => ({
      operationCodes: storage.get('token') === 't2' ? ['m_push'] : ['m_form'],
    }),
    'POST /api/kr/account/choose_org/': () => agreed.then(() => second),
    'GET /api/kr/account/orgs/': readOrgs,
  });
  const pageFor = (path: PermissionId, label: string): AppRoute => ({
    path,
    element: <h1>{label}</h1>,
    meta: { label, requiredPermissions: [path] },
  });
  // Counts how often the section is mounted. It must be twice, once for each organisation, so that
  // no data of the first one remains in its state.
  const opened = vi.fn();
  function Section() {
    useEffect(opened, []);
    return <Outlet />;
  }
  const children = [pageFor('m_form', '旧'), pageFor('m_push', '新')];
  showFrame([{ path: 'workspace', meta: { isHeader: true }, element: <Section />, children }]);
  await expect.element(page.getByRole('heading', { name: '旧' })).toBeVisible();
  await page.getByRole('button', { name: /林清/ }).click();
  await page.getByRole('menuitem', { name: '云岭新零售' }).click();
  await expect.element(page.getByRole('button', { name: /林清/ })).toHaveAttribute('aria-busy', 'true');
  agree();
  await expect.element(page.getByRole('heading', { name: '新' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: '旧' })).not.toBeInTheDocument();
  await expect.poll(() => opened.mock.calls.length).toBe(2);
  // The desktop client has to get the new token too, not just the requests of the page.
  expect(host.requests).toContainEqual(['auth:setToken', 't2', expect.anything()]);
  await page.getByRole('button', { name: /林清/ }).click();
  // The menu has three items with two organisations and a single one with one, so its length tells
  // which list is in use.
  await expect.poll(() => page.getByRole('menuitem').elements().length).toBe(orgs === 1 ? 1 : 3);
});

const file = (path: string): LocalSpaceTreeNode => ({ name: path.split('/').at(-1)!, path, kind: 'file' });
/**
 * Has no children, so what is inside has to be listed separately.
 */
const folder = (path: string): LocalSpaceTreeNode => ({ ...file(path), kind: 'directory' });

/**
 * The listing of each folder by its path. A missing or undefined one stands for a folder that
 * can't be read, an empty array for one without files.
 */
type Disk = Record<string, LocalSpaceTreeNode[] | undefined>;

/** The frame with one local space, "/w", on a disk that the test changes. */
function showDisk(disk: Disk) {
  // Folders that another test left open must not be remembered here. It comes before showFrame,
  // which stores the token.
  localStorage.clear();
  const host = fakeHost({
    'settings:getLocalSpaces': () => [{ id: 's', name: '工作', path: '/w' }],
    'localSpace:listTree': (path: string) => {
      // An empty array is truthy, so an empty folder is listed and only a missing one throws. The
      // text has the form of Node's own error, which the tree shows as '没有读取权限'.
      if (!disk[path]) throw new Error(`EACCES: permission denied, scandir '${path}'`);
      return { ...folder(path), children: disk[path] };
    },
  });
  fakeServer(summary([]));
  showFrame([]);
  const tree = page.getByRole('region', { name: '本地空间' });
  return {
    host,
    tree,
    entry: (name: string) => tree.getByText(name, { exact: true }),
    // Changes the disk first and reports it afterwards, since the tree lists the folder again on
    // hearing of it. Without a list the folder becomes unreadable.
    change(path: string, list?: LocalSpaceTreeNode[]) {
      disk[path] = list;
      host.send('localSpace:treeChanged', { spacePath: '/w', directoryPath: path });
    },
  };
}

// Goes through one tree step by step, so each part relies on the folders that the earlier ones
// left open.
test('open folders follow the disk and stay open; one that can not be read says so and tries again', async () => {
  const disk: Disk = {
    '/w': [folder('/w/docs'), folder('/w/locked')],
    '/w/docs': [folder('/w/docs/deep')],
    '/w/docs/deep': [file('/w/docs/deep/a.txt')],
  };
  const { host, entry, change } = showDisk(disk);
  // Parents come first, as a folder has no entry before the one around it is open. 'locked' has no
  // listing on this disk and fails.
  for (const name of ['工作', 'docs', 'deep', 'locked']) await entry(name).click();
  await expect.element(page.getByRole('alert').getByText('没有读取权限')).toBeVisible();
  await expect.element(entry('a.txt')).toBeVisible();

  // The new listing names 'deep' without its children. That a.txt still shows proves that what was
  // known of the open folder is carried over.
  change('/w/docs', [folder('/w/docs/deep'), file('/w/docs/new.csv')]);
  await expect.element(entry('new.csv')).toBeVisible();
  await expect.element(entry('a.txt')).toBeVisible();

  const empty = entry('文件夹是空的');
  // An open folder that becomes empty says so, and the note goes when a file appears.
  change('/w/docs/deep', []);
  await expect.element(empty).toBeVisible();
  change('/w/docs/deep', [file('/w/docs/deep/a.txt')]);
  await expect.element(entry('a.txt')).toBeVisible();
  await expect.element(empty).not.toBeInTheDocument();

  // The disk is changed without a report, so only the click can lead to another listing.
  disk['/w/locked'] = [file('/w/locked/b.txt')];
  await entry('locked').click();
  await expect.element(entry('b.txt')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();

  // Closing and opening a folder that is already known must not ask the host again, so the number
  // of requests stays the same.
  const listings = () => host.requests.filter(([channel]) => channel === 'localSpace:listTree').length;
  const before = listings();
  await entry('docs').click();
  await entry('docs').click();
  expect(listings()).toBe(before);

  // The button for more shows on hovering. This is the only space, so removing it is refused with
  // a message.
  await userEvent.hover(entry('工作'));
  await page.getByRole('button', { name: '更多' }).click();
  await page.getByRole('menuitem', { name: '移除本地空间' }).click();
  await expect.element(page.getByText('至少保留一个本地空间')).toBeVisible();
});

// "/net" gets a promise that never settles. If the spaces were opened one after another, "/w"
// would wait for it for ever.
test('open folders open again after a restart, also beside a drive that no longer answers', async () => {
  const spaces = ['/net', '/w'].map((path) => ({ id: path, name: path, path }));
  const listTree = (path: string) =>
    path === '/net' ? new Promise(() => {}) : { ...folder(path), children: [file(`${path}/a.txt`)] };
  fakeHost({ 'settings:getLocalSpaces': () => spaces, 'localSpace:listTree': listTree });
  fakeServer(summary([]));
  // Written before the frame renders, as if left by an earlier run. Both halves of a key are equal
  // because the spaces here have their path as id.
  storage.setJSON('local_space_open_folders', ['/net|/net', '/w|/w']);
  showFrame([]);
  await expect.element(page.getByText('a.txt')).toBeVisible();
});

// Covers two ways of vanishing, a folder missing from its parent and a parent that can't be read,
// and then a sidebar that is merely hidden.
test('a folder that comes back opens again, and open ones stay so while the sidebar is hidden', async () => {
  const top = [folder('/w/docs')];
  const { tree, entry, change } = showDisk({ '/w': top, '/w/docs': [file('/w/docs/a.txt')] });
  for (const name of ['工作', 'docs']) await entry(name).click();
  await expect.element(entry('a.txt')).toBeVisible();
  change('/w', []);
  await expect.element(entry('docs')).not.toBeInTheDocument();
  change('/w', top);
  await entry('docs').click(); // it is a new one, and closed
  // If the folder had come back open, the click before would have closed it and a.txt would be
  // missing.
  await expect.element(entry('a.txt')).toBeVisible();

  // Now the whole space is unreadable for a while. Afterwards 'docs' is closed again as well, and
  // the alert has to go.
  change('/w', undefined);
  await expect.element(page.getByRole('alert')).toBeVisible();
  change('/w', top);
  await entry('docs').click();
  await expect.element(entry('a.txt')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();

  // Hiding the sidebar removes the tree from the document, so the open folders have to be kept
  // outside it. This time a.txt shows without another click.
  toggleSidebar();
  await expect.element(tree).not.toBeInTheDocument();
  toggleSidebar();
  await expect.element(entry('a.txt')).toBeVisible();
});
