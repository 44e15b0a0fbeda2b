/*
 * Runs the whole page in a browser against a fake server, for two stories about saving. The first
 * loses the login with unsaved work and opens the page again; the second keeps saving while the
 * next page is on its way. Flags and promises held by the test decide when the server or a route
 * answers, and `calls` keeps the requests for the checks.
 */
import { lazy } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { runSessionSteps } from '../../shell/core/session';
import { storage } from '../../shell/core/storage';
import { closePages, fakeServer, showRoutes } from '../../shell/ui/testUi';
import VisualDataTablePage from './index';

test('what was not saved when the login ended outlasts a source that can’t be read, and a colleague’s save', async () => {
  let isDown = false;
  const columns = [{ o_name: '金额', name: '金额', data_type: 2, valid: true }];
  // The handler reads this variable on each request, so assigning it later acts as a save by
  // someone else.
  let visual_config = { nodes: [] as object[], groups: [] };
  const calls = fakeServer({
    'GET /api/yqt/datasheet/1/': () => ({
      id: 1,
      name: '月报',
      type: 13,
      columns,
      processing_source: 2,
      visual_config,
    }),
    'GET /api/yqt/datasheet/2/': () =>
      isDown ? Response.json({}, { status: 502 }) : { id: 2, name: '订单', type: 1, columns },
    'POST /api/yqt/datasheet/visual/preview/': () => ({ columns, data: [], schemas: {} }),
    'PATCH /api/yqt/datasheet/visual/1/': () => ({}),
  });
  storage.setJSON('user', { id: 7 });
  const open = () => showRoutes([{ path: '/:id', element: <VisualDataTablePage /> }], { at: '/1' });
  const name = page.getByRole('textbox', { name: '数据表名称' });
  open();
  await name.fill('年报');
  // Ending the session makes the page put its unsaved work aside, here the new name.
  await runSessionSteps('expiry');
  closePages();
  // A 502 is neither 403 nor 404, so loading fails as a whole instead of going on without a
  // source, and the work put aside must survive that.
  isDown = true;
  const config = { rules: [{ field: '金额', direction: 'desc' }] };
  visual_config = { nodes: [{ id: 'a', type: 'sort', name: '', note: '', group_id: null, config }], groups: [] };
  open();
  // Ant Design puts a space between the two characters of a Chinese button label, hence the
  // optional blank.
  const retry = page.getByRole('button', { name: /重\s?试/ });
  await expect.element(retry).toBeVisible();
  isDown = false;
  await retry.click();
  await expect.element(name).toHaveValue('年报');
  await page.getByRole('button', { name: /保\s?存/ }).click();
  const sent = () => calls.find(({ method }) => method === 'PATCH')?.body;
  // The typed name goes out together with the step that the server got meanwhile, not with the
  // empty list this page began from.
  await expect.poll(sent).toMatchObject({ name: '年报', visual_config });
});

test('a new table is made once, however often its author saves before the next page is there', async () => {
  const columns = [{ o_name: '金额', name: '金额', data_type: 2, valid: true }];
  let make = () => {};
  // Holds back the answer to the first save, so that the second shortcut falls into the wait.
  const isMade = new Promise<void>((resolve) => (make = resolve));
  const calls = fakeServer({
    'GET /api/yqt/datasheet/2/': () => ({ id: 2, name: '订单', type: 1, columns }),
    'POST /api/yqt/datasheet/visual/preview/': () => ({ columns, data: [], schemas: {} }),
    'POST /api/yqt/datasheet/visual/': async ({ body }) => {
      await isMade;
      return { ...(body as object), id: 9 };
    },
  });
  // Previews end in `/preview/` and are not counted.
  const made = () => calls.filter(({ path }) => path.endsWith('/visual/'));
  let arrive = () => {};
  const hasArrived = new Promise<void>((resolve) => (arrive = resolve));
  // The target route stays pending until `arrive` is called, which leaves the old page usable
  // although the address has already changed.
  const DataCentre = lazy(() => hasArrived.then(() => ({ default: () => '数据中心' })));
  const routes = [
    { path: '/new', element: <VisualDataTablePage /> },
    { path: '*', element: <DataCentre /> },
  ];
  const router = showRoutes(routes, { at: '/new?source=2' });
  const name = page.getByRole('textbox', { name: '数据表名称' });
  await name.fill('年报');
  const save = page.getByRole('button', { name: /保\s?存/ });
  await userEvent.keyboard('{Control>}s{/Control}');
  await expect.poll(made).toHaveLength(1);
  await userEvent.keyboard('{Control>}s{/Control}');
  make();
  await expect.poll(() => router.state.location.search).toBe('?node=9');
  // Once the button has stopped loading, its loading state can't be what holds back the next two
  // saves.
  await expect.poll(() => save.element().className).not.toContain('loading');
  await userEvent.keyboard('{Control>}s{/Control}');
  await save.click();
  arrive();
  await expect.element(page.getByText('数据中心')).toBeVisible();
  expect(made()).toHaveLength(1);
});
