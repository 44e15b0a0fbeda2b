/*
 * Runs the message page in a browser against a fake server and checks marking, navigation and
 * refusal from the user's side. The first test follows one batch mark through request, reload,
 * number and event; the others cover the permission for a message's place and a mark that the
 * server turns down.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { MESSAGE_COUNT_EVENT } from '../../../services/message';
import { fetchFeaturePermissions } from '../../core/featurePermissions';
import { fakeServer, show, showRoutes } from '../../ui/testUi';
import MyMessage from '.';

/**
 * Ids equal positions, 0 to 29, so an expected id tells at once on which page a row stands.
 */
const messages = Array.from({ length: 30 }, (_, id) => ({ id, title: `消息 ${id}`, is_read: false }));

test('two messages are marked as read: nothing stays selected, the same page is read again, and counters hear once', async () => {
  let unread = 30;
  // The second page starts at 20 × (2 - 1) = 20 and holds the ids 20 to 29.
  const calls = fakeServer({
    'GET /api/yqt/message/': ({ query }) => ({ results: messages.slice(20 * (Number(query.p) - 1)), count: 30 }),
    'GET /api/yqt/message/unread_count/': () => ({ count: unread }),
    'POST /api/yqt/message/batch_read/': () => {
      // The number drops with the POST, so a 28 on the screen proves a reading made after the
      // mark.
      unread = 28;
    },
  });
  const heard = vi.fn();
  window.addEventListener(MESSAGE_COUNT_EVENT, heard);
  show(<MyMessage hideTitle />);
  await expect.element(page.getByText('30条')).toBeVisible();
  await page.getByTitle('2', { exact: true }).click();
  // The box at index 0 is skipped; indexes 1 and 2 are the first two rows of page two, which gives
  // the ids 20 and 21 expected below.
  await page.getByRole('checkbox').nth(1).click();
  await page.getByRole('checkbox').nth(2).click();
  await page.getByRole('button', { name: '标记为已读' }).click();
  await expect.element(page.getByText('28条')).toBeVisible();
  await expect.element(page.getByRole('button', { name: '标记为已读' })).not.toBeInTheDocument();
  const sent = calls.findIndex(({ method }) => method === 'POST');
  expect(calls[sent]?.body).toEqual({ ids: [20, 21] });
  // What follows the POST must hold exactly one list request, still for page 2 and still for
  // unread messages.
  const after = calls.slice(sent + 1).filter(({ path }) => path === '/api/yqt/message/');
  expect(after.map(({ query }) => query)).toEqual([{ is_read: 'false', p: '2', count: '20' }]);
  expect(heard).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('heading')).not.toBeInTheDocument();
  // No message is marked this time: the new number must arrive with the list when the user
  // refreshes it.
  unread = 31;
  await page.getByRole('button', { name: '刷新' }).click();
  await expect.element(page.getByText('31条')).toBeVisible();
});

test('a message leads to the place where its reader does what it asks, if he may', async () => {
  // Both messages are already read, so opening them sends no mark, for which this server has no
  // handler.
  const asked = { id: 1, title: '日报', type: 'publish', is_read: true };
  const task = { id: 2, title: '推送', type: 'task', is_read: true };
  fakeServer({
    'GET /api/yqt/message/': () => ({ results: [asked, task], count: 2 }),
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: ['m_publish'] }),
  });
  // The permissions are loaded before the page is shown, because the dialog's button depends on
  // them.
  await fetchFeaturePermissions();
  const router = showRoutes([{ path: '*', element: <MyMessage /> }]);
  const open = (name: string) => page.getByRole('row', { name }).getByRole('button', { name: '查看' }).click();
  await open('推送');
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The type task has no place in PLACES, so the button is missing whatever the permissions are.
  await expect.element(page.getByRole('button', { name: '前往' })).not.toBeInTheDocument();
  await page.getByRole('button', { name: '关闭' }).click();
  await open('日报');
  await page.getByRole('button', { name: '前往发布管理' }).click();
  expect(router.state.location.pathname).toBe('/dataspace/publish');
});

test('a refused mark leaves the selection', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  fakeServer({
    'GET /api/yqt/message/': () => ({ results: messages.slice(0, 3) }),
    'POST /api/yqt/message/batch_read/': () => {
      throw new Error('refused');
    },
  });
  show(<MyMessage />);
  await page.getByRole('checkbox').nth(1).click();
  await page.getByRole('button', { name: '标记为已读' }).click();
  // One row is still selected, since the failed mark never reaches clearSelection.
  await expect.element(page.getByText('已选择 1 条')).toBeVisible();
  // The reply carries no count, so the total of 3 comes from its rows.
  await expect.element(page.getByText('共 3 条')).toBeVisible();
});
