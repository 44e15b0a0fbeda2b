/*
 * Runs the list of messages and the log of their runs in a browser against a fake server. The
 * permissions are loaded before a page is shown, because the actions depend on them. The first
 * test changes the server's data and the outcome of a request while the page is open, and the
 * second compares two runs that differ in their channel.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { PERMISSIONS } from '../../../contracts/permissions';
import { refreshPermissionSummary } from '../../../shell/core/permissionSummary';
import { getTaskPermKeys } from '../../../shell/core/permissions';
import { fakeServer, show } from '../../../shell/ui/testUi';
import { PushTaskList } from './PushTaskList';
import TaskExecutionLog from './TaskExecutionLog';

const RUN = '手动执行';
const rowOf = (name: string) => page.getByRole('row').filter({ hasText: name });

test('rows follow the runs of others, and get their state back when the server refuses one', async () => {
  const tasks = [
    { id: 1, type: 1, name: '日报', status: 1, activate: true },
    { id: 2, type: 5, name: '周报', status: 0, activate: true },
  ];
  // Does nothing until the run is requested; then it holds the function that makes that request
  // fail.
  let refuse = (): void => undefined;
  const calls = fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: Object.values(PERMISSIONS.m_push) }),
    'GET /api/yqt/push_task/': () => ({ results: tasks, count: tasks.length }),
    'POST /api/yqt/push_task/batch_status/': () => tasks.slice(0, 1),
    'POST /api/yqt/push_task/batch_run/': () =>
      new Promise((_answer, fail) => {
        // The request stays open until the test calls this, which leaves time to see the waiting
        // state.
        refuse = () => fail(new Error('no mail server'));
      }),
  });
  await refreshPermissionSummary();
  show(<PushTaskList />);

  await expect.element(rowOf('日报')).toHaveTextContent('运行中');
  await rowOf('周报').getByText(RUN).click();
  await page.getByRole('dialog').getByRole('button', { name: RUN }).click();
  await expect.element(rowOf('周报')).toHaveTextContent('等待中');
  refuse();
  await expect.element(rowOf('周报')).toHaveTextContent('空闲');
  // The fake server answers with these same objects, so its next status answer already says that
  // the run has ended.
  tasks[0]!.status = 0;
  await expect.element(rowOf('日报')).toHaveTextContent('空闲');
  // The status may be asked for any number of times, so the set compares the distinct bodies: only
  // message 1, which was running, was ever asked about.
  const asked = calls.filter(({ path }) => path.endsWith('/batch_status/'));
  expect(new Set(asked.map(({ body }) => JSON.stringify(body)))).toEqual(new Set(['{"ids":[1]}']));
});

test('a message that was sent can be recalled, but no e-mail', async () => {
  // Status 0 is the one that permits a recall; both runs share it, so only the channel can make
  // the difference.
  const run = { start_time: '2026-01-05T09:00:00Z', type: 0, status: 0 };
  const results = [
    { ...run, id: 1, task_name: '邮件日报', task_type: 1 },
    { ...run, id: 2, task_name: '群日报', task_type: 3 },
  ];
  fakeServer({
    'GET /api/yqt/permissions/summary/': () => ({ operationCodes: [getTaskPermKeys().log] }),
    'GET /api/yqt/push_task_log/': () => ({ results, count: results.length }),
  });
  await refreshPermissionSummary();
  show(<TaskExecutionLog />);
  await expect.element(rowOf('群日报').getByText('撤回')).toBeVisible();
  // Waits for the mail row first, because query() does not wait and would also find nothing in a
  // table that is still empty.
  await expect.element(rowOf('邮件日报')).toBeVisible();
  expect(rowOf('邮件日报').getByText('撤回').query()).toBeNull();
});
