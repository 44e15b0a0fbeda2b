/*
 * Runs DataAppLayout in a real browser, with a faked server and routes that went through
 * processRoutes. showArea builds a "/data" section from the children of each test and returns the
 * router together with the rights that the server answers with. The tests cover which page a
 * section opens, which entry is lit while pages load, after going back or without an entry, and
 * the question about unsaved changes.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { PermissionId } from '../../../contracts/permissions';
import { processRoutes } from '../../core/guards';
import { refreshPermissionSummary } from '../../core/permissionSummary';
import { type AppRoute, lazyPage, setRoutes } from '../../core/routes';
import { useUnsavedChanges } from '../../ui/hooks/useUnsavedChanges';
import { UnsavedChangesGuard } from '../../ui/page/UnsavedChangesGuard';
import { fakeServer, showRoutes } from '../../ui/testUi';
import DataAppLayout from './DataAppLayout';

/**
 * Exact names are needed because the heading of a page contains its label: '甲' would also match
 * '甲页'.
 */
const entry = (name: string) => page.getByRole('navigation').getByRole('button', { name, exact: true });
const heading = (name: string) => page.getByRole('heading', { name, exact: true });

/**
 * The handler reads held.rights at each request, so a test changes the rights by assigning to it
 * and refreshing the summary. The first refresh is awaited before rendering, so the layout starts
 * with known rights.
 */
async function showArea(children: AppRoute[], { rights = [] as string[], at = '/data' } = {}) {
  const held = { rights };
  fakeServer({ 'GET /api/yqt/permissions/summary/': () => ({ operationCodes: held.rights }) });
  await refreshPermissionSummary();
  const routes: AppRoute[] = [
    { path: '/data', element: <DataAppLayout />, children, meta: { isHeader: true } },
    { path: '/start', element: <h1>起始</h1> },
  ];
  setRoutes(routes);
  const router = showRoutes(processRoutes(routes) as never, { at });
  return { router, held };
}

/**
 * The heading is the label with '页' added, which tells the page from its entry.
 */
const simple = (path: string, label: string, requiredPermissions?: PermissionId[]): AppRoute => ({
  path,
  element: <h1>{label}页</h1>,
  meta: { label, ...(requiredPermissions && { requiredPermissions }) },
});

// With m_role alone '甲' is hidden, so "/data" leads on to '乙'. After the change the address is
// already "/data/b", which isn't that of the section, so the refusal shows and the user has to
// click.
test('a section opens its first page that the user may see, and follows the rights that change', async () => {
  const { held, router } = await showArea(
    [simple('a', '甲', ['m_form']), simple('b', '乙', ['m_role']), simple('recycle-bin', '回收站')],
    { rights: ['m_role'] },
  );
  await expect.element(heading('乙页')).toBeVisible();
  await expect.element(entry('乙')).toHaveAttribute('aria-current', 'page');
  await expect.element(entry('甲')).not.toBeInTheDocument();
  held.rights = ['m_form'];
  await refreshPermissionSummary();
  await expect.element(entry('乙')).not.toBeInTheDocument();
  await expect.element(page.getByText('没有访问权限')).toBeVisible();
  await entry('甲').click();
  await expect.element(heading('甲页')).toBeVisible();
  expect(router.state.location.pathname).toBe('/data/a');
});

test('a clicked entry lights up at once, and another click on the shown page takes it back', async () => {
  let arrive!: () => void;
  const loaded = new Promise<void>((resolve) => {
    arrive = resolve;
  });
  // The page can't load before arrive() is called, which keeps the navigation to it pending for as
  // long as the test needs.
  const slow = lazyPage(() => loaded.then(() => ({ default: () => <h1>慢页</h1> })));
  await showArea([simple('a', '甲'), { path: 'slow', element: slow, meta: { label: '慢' } }]);
  await expect.element(heading('甲页')).toBeVisible();
  // The second click goes to the page still shown and has to cancel the pending one; the third
  // proves that the slow page can be asked for again. The old heading stays throughout, as the
  // navigation runs in a transition.
  for (const name of ['慢', '甲', '慢']) {
    await entry(name).click();
    await expect.element(entry(name)).toHaveAttribute('aria-current', 'page');
    await expect.element(heading('甲页')).toBeVisible();
  }
  arrive();
  await expect.element(heading('慢页')).toBeVisible();
});

// "/data/messages/log" has no entry, but '消息' is the only one under "/data/messages/", so
// findEntry takes it.
test('a page without an entry lights up that of its group', async () => {
  const log: AppRoute = { path: 'messages/log', element: <h1>日志</h1>, meta: { hidden: true } };
  await showArea([simple('a', '甲'), simple('messages/tasks', '消息'), log], { at: '/data/messages/log' });
  await expect.element(heading('日志')).toBeVisible();
  await expect.element(entry('消息')).toHaveAttribute('aria-current', 'page');
  await expect.element(entry('甲')).not.toHaveAttribute('aria-current');
});

test('after a step back the shown page is selected, and the other one can be opened again', async () => {
  const { router } = await showArea([simple('a', '甲'), simple('b', '乙')]);
  // Going back restores the location key from which '乙' was clicked. If the old click still
  // counted then, '乙' would be lit again and the second click on it ignored, so one round wouldn't
  // show the error.
  for (const _time of [1, 2]) {
    await entry('乙').click();
    await expect.element(heading('乙页')).toBeVisible();
    await router.navigate(-1);
    await expect.element(heading('甲页')).toBeVisible();
    await expect.element(entry('甲')).toHaveAttribute('aria-current', 'page');
  }
});

// Each way out is tried twice, first staying and then discarding. The dialog must be gone after
// either answer, which shows that the menu's own check and the guard don't both ask.
test('unsaved changes are asked about once on every way out, and never after saving', async () => {
  function Editor() {
    const [text, setText] = useState('');
    const navigate = useNavigate();
    const { leave, release } = useUnsavedChanges(text !== '');
    return (
      <>
        <UnsavedChangesGuard />
        <input aria-label="名称" value={text} onChange={({ target }) => setText(target.value)} />
        <button type="button" onClick={() => leave(() => navigate('/start'))}>
          返回
        </button>
        <button
          type="button"
          onClick={() => {
            // The text is still not empty at this point, so the guard has to be released before
            // navigating or it would ask.
            release();
            void navigate('/start');
          }}
        >
          保存
        </button>
      </>
    );
  }
  const { router } = await showArea([
    { path: 'edit', element: <Editor />, meta: { label: '编辑' } },
    simple('b', '乙'),
  ]);
  const question = page.getByRole('dialog', { name: '有未保存的修改' });
  const waysOut = [
    () => entry('乙').click(),
    () => page.getByRole('button', { name: '返回', exact: true }).click(),
    () => router.navigate('/start'),
  ];
  for (const goOut of waysOut) {
    await page.getByRole('textbox').fill('季度');
    await goOut();
    await page.getByRole('button', { name: '继续编辑' }).click();
    await expect.element(question).not.toBeInTheDocument();
    await expect.element(page.getByRole('textbox')).toHaveValue('季度');
    await expect.element(entry('编辑')).toHaveAttribute('aria-current', 'page');
    await goOut();
    await page.getByRole('button', { name: '放弃并退出' }).click();
    await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
    await expect.element(question).not.toBeInTheDocument();
    // Opens the editor anew and empty for the next way out.
    await router.navigate('/data/edit');
  }
  await page.getByRole('textbox').fill('年度');
  await userEvent.click(page.getByRole('button', { name: '保存' }));
  await expect.element(heading('起始')).toBeVisible();
  await expect.element(question).not.toBeInTheDocument();
});
