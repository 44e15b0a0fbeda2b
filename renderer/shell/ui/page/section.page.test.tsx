/*
 * Runs parts of the shell in a real browser against a fake server: section tabs, page heads, the
 * service catalogue and the splitter. The route tests register their routes in the core first and
 * show the page afterwards, since menus and catalogue read from there. What the user would see is
 * the main check; recorded calls, local storage and measured sizes cover the rest.
 */
import { Button } from 'antd';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { PermissionId } from '../../../contracts/permissions';
import { refreshPermissionSummary } from '../../core/permissionSummary';
import { type AppRoute, setRoutes } from '../../core/routes';
import { ServiceCatalogPanel } from '../catalog/ServiceCatalogPanel';
import { SplitterLayout } from '../layout/SplitterLayout';
import { fakeServer, show, showRoutes } from '../testUi';
import { ChromeHeader } from './ChromeHeader';
import { PublishPendingCountProvider } from './PublishPendingCount';
import { TabLayout } from './TabLayout';

const tab = (path: string, label: string): AppRoute => ({ path, element: <p>{label} page</p>, meta: { label } });

test('the tabs of a section are its routes, and the one for pending work tells how much there is', async () => {
  // The result list is empty on purpose: the 3 expected on the tab has to come from `total`, not
  // from counting rows.
  fakeServer({ 'GET /api/yqt/publish_request/': () => ({ total: 3, results: [] }) });
  const layout = (
    <PublishPendingCountProvider>
      <TabLayout />
    </PublishPendingCountProvider>
  );
  const publish = { path: 'publish', element: layout, meta: { label: '发布', isTabMenu: true } };
  const children = [{ ...publish, children: [tab('done', '已处理'), tab('pending', '待处理')] }];
  const routes: AppRoute[] = [{ path: '/portal', meta: { isHeader: true }, children }];
  setRoutes(routes);
  showRoutes(routes as never, { at: '/portal/publish/done' });
  await expect.element(page.getByRole('heading', { name: '发布' })).toBeVisible();
  await page.getByRole('tab', { name: '待处理 (3)' }).click();
  await expect.element(page.getByText('待处理 page')).toBeVisible();
  // The exact name matters: names match by substring otherwise, so "已处理 (3)" would pass too, and
  // this tab must carry no count.
  await expect.element(page.getByRole('tab', { name: '已处理', exact: true })).toBeVisible();
});

test('a head is as high without buttons', async () => {
  show(
    <>
      <ChromeHeader title="日志" />
      <ChromeHeader title="用户" actions={<Button>新增</Button>} />
    </>,
  );
  await expect.element(page.getByRole('heading', { name: '用户' })).toBeVisible();
  // The heads come in document order, so the first has no buttons and the second has one.
  const [log, users] = [...document.querySelectorAll('header')].map(({ offsetHeight }) => offsetHeight);
  expect(log).toBe(users);
});

test('a service becomes a favourite, opens, and leads the recent ones from then on', async () => {
  // The favourites depend on the calls recorded so far: none before the POST, `m_push` after it.
  // The handler may name `calls` because it runs only on a request, when the variable has long
  // been set.
  const calls = fakeServer({
    'GET /api/yqt/favorite_module/': () => ({ value: calls.some(({ method }) => method === 'POST') ? ['m_push'] : [] }),
    'POST /api/yqt/favorite_module/': () => ({}),
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['m_form', 'm_push'] }),
  });
  // Nine earlier visits, old0 to old8, so that the list at the end shows both where a new visit
  // goes and which one drops out.
  localStorage.setItem('zjsc', JSON.stringify(Array.from({ length: 9 }, (_, n) => ({ n_code: `old${n}` }))));
  const service = (path: string, label: string, right: PermissionId): AppRoute => ({
    path,
    element: <p>{label} page</p>,
    meta: { label, requiredPermissions: [right] },
  });
  const children = [service('a', '报表', 'm_form'), service('b', '推送', 'm_push')];
  setRoutes([{ path: '/work', meta: { isHeader: true, label: '工作' }, children }]);
  // Both services require a permission, so the codes from the fake server have to be in place
  // before the panel draws.
  await refreshPermissionSummary();
  const onClose = vi.fn();
  const router = showRoutes([{ path: '*', element: <ServiceCatalogPanel open onClose={onClose} /> }]);
  await page.getByPlaceholder('搜索服务').fill('推');
  await expect.element(page.getByRole('button', { name: '报表' })).not.toBeInTheDocument();
  await page.getByRole('button', { name: '收藏', exact: true }).click();
  await expect.element(page.getByText('收藏成功')).toBeVisible();
  // The body carries the permission code as the module, not the route's path `b`.
  expect(calls.find(({ method }) => method === 'POST')?.body).toEqual({ module: 'm_push', module_name: '推送' });
  await page.getByRole('button', { name: '我的服务' }).click();
  // The search for "推" had hidden "报表"; choosing a category has to bring it back.
  await page.getByRole('button', { name: '工作' }).click();
  await expect.element(page.getByRole('button', { name: '报表' })).toBeVisible();
  await page.getByRole('button', { name: '我的服务' }).click();
  await page.getByRole('button', { name: '推送' }).click();
  expect(router.state.location.pathname).toBe('/work/b');
  expect(onClose).toHaveBeenCalled();
  const visits = JSON.parse(localStorage.getItem('zjsc') ?? '');
  // The opened service comes first and old0 to old7 follow: the list keeps its length of nine, and
  // old8 falls off the end.
  expect(visits.map(({ n_code }: { n_code: string }) => n_code)).toEqual([
    'm_push',
    ...Array.from({ length: 8 }, (_, n) => `old${n}`),
  ]);
});

test('the divider of two panels stops at their limits', async () => {
  show(
    <SplitterLayout leftPanel="links" rightPanel="rechts" leftDefaultSize={270} leftMinSize={250} leftMaxSize={600} />,
  );
  await expect.element(page.getByText('links')).toBeVisible();
  const width = () => document.querySelector('.ant-splitter-panel')?.getBoundingClientRect().width;
  const handle = document.querySelector('.ant-splitter-bar-dragger')!;
  // Both targets lie beyond a limit: 900 has to end at the maximum of 600, and 20 at the minimum
  // of 250. As the width is clamped, a repeated drag ends at the same place, which makes the retry
  // below harmless.
  for (const [x, expected] of [
    [900, 600],
    [20, 250],
  ] as const) {
    // A drag that begins while the page is still busy with the last one moves nothing.
    await vi.waitFor(async () => {
      await userEvent.dragAndDrop(handle, document.querySelector('.ant-splitter')!, { targetPosition: { x, y: 300 } });
      expect(width()).toBe(expected);
    });
  }
});
