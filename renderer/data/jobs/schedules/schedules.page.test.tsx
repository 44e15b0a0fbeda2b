/*
 * Runs the schedule page in a browser with real routes and a fake server that records its calls.
 * One test covers saving twice while the list is still loading, the other a stored task that is no
 * longer among the tasks on offer.
 */
import { use } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { fakeServer, showRoutes } from '../../../shell/ui/testUi';
import SchedulePage from './JobScheduleDetail';

test('a new schedule is made once, also when its author saves again before the list is back', async () => {
  const calls = fakeServer({
    'GET /api/yqt/etl_task/simple/': () => [],
    'POST /api/yqt/etl_task/': () => ({ id: 5 }),
  });
  // Unset on the first visit, so the list shows at once. Once it holds a promise, `use` suspends
  // the list and the editor stays on screen although the address has already changed.
  let isRead: Promise<void> | undefined;
  const List = () => {
    if (isRead) use(isRead);
    return <h1>列表</h1>;
  };
  const routes = [
    { path: '/', element: 'start' },
    { path: '/list', element: <List /> },
    { path: '/list/:id', element: <SchedulePage /> },
  ];
  const router = showRoutes(routes);
  await router.navigate('/list');
  // "new" matches `/list/:id`, so the same page component serves new and stored schedules.
  await router.navigate('/list/new');
  await page.getByRole('textbox', { name: '名称' }).fill('每日更新');
  let arrive = () => {};
  isRead = new Promise((resolve) => (arrive = resolve));
  // antd may put a space between the two characters of a button, hence the optional blank.
  const save = page.getByRole('button', { name: /保\s?存/ });
  await save.click();
  await expect.poll(() => router.state.location.pathname).toBe('/list');
  // A loading antd button ignores clicks. Without this wait the second click could be swallowed,
  // and the test would pass without proving anything.
  await expect.poll(() => save.element().className).not.toContain('loading');
  await save.click();
  arrive();
  await expect.element(page.getByRole('heading', { name: '列表' })).toBeVisible();
  expect(calls.filter(({ method }) => method === 'POST')).toHaveLength(1);
});

test('a schedule names the import that somebody has deleted', async () => {
  // The schedule runs 3 and 4722, but the server lists only 3.
  fakeServer({
    'GET /api/yqt/etl_task/simple/': () => [{ id: 3, name: '客户档案', mode: 1, type: 1 }],
    'GET /api/yqt/etl_task/5/': () => ({ id: 5, name: '早班', refresh_type: 2, schedule_config: '{"order":[3,4722]}' }),
  });
  showRoutes([{ path: '/:id', element: <SchedulePage /> }], { at: '/5' });
  await page.getByRole('complementary').getByRole('button', { name: '4722（已失效）' }).click();
  await expect.element(page.getByText('1. 客户档案 2. 4722（已失效）')).toBeVisible();
});
