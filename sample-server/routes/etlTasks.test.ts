/*
 * Runs imports on a fresh sample server and checks what they leave in the warehouse tables and in
 * the log. The tests start tasks directly through the job book in server.areas.etlTasks, because
 * its run can be awaited; the first also listens on a port, to stop a task and read the log over
 * HTTP.
 */
import { expect, test } from 'vitest';
import type { JobLog } from '../../renderer/contracts/jobs';
import { createSampleServer } from '../server';

test('an import that is stopped writes nothing, and earlier runs had the rows that one has today', async () => {
  const server = createSampleServer();
  await server.listen();
  const { tasks } = server.areas.etlTasks;
  // No seeded job may claim to have run without telling when.
  expect(tasks.jobs.filter((job) => job.execute_count && !job.last_execute_time)).toEqual([]);
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  // Without a body JSON.stringify gives undefined, so a GET is sent with none.
  const call = async <Answer>(method: string, path: string, body?: object): Promise<Answer> => {
    const answer = await fetch(`${server.url}/api/yqt/${path}`, { method, headers, body: JSON.stringify(body) });
    return answer.json() as Promise<Answer>;
  };
  const named = (name: string) => tasks.jobs.find((task) => task.name === name)!;
  const written = (name: string) => server.store.tables(1).some((table) => table.name === `dw_${name}`);

  const stopped = named('订单明细');
  // Not awaited yet: the stop has to arrive while the import is under way, so the test first polls
  // for status 1.
  const run = tasks.run(stopped);
  await expect.poll(() => stopped.status).toBe(1);
  await call('POST', 'etl_task/batch_stop/', { ids: [stopped.id] });
  // The second import is the counterpart that nobody stops, which shows that a run does write its
  // table.
  await Promise.all([run, tasks.run(named('门店预算'))]);
  expect([written('订单明细'), written('门店预算')]).toEqual([false, true]);

  const { results } = await call<{ results: JobLog[] }>('GET', 'etl_task_log/?p=1&count=500');
  const counts = results.filter(({ task, status }) => task === named('门店预算').id && status === 0);
  // More than one, so that at least one earlier run is compared with the run just made. All have
  // to tell the same 2 rows.
  expect(counts.length).toBeGreaterThan(1);
  expect(new Set(counts.map(({ count }) => count))).toEqual(new Set([2]));
  await server.close();
});

test('a schedule waits for an import that runs already, and says what has gone', async () => {
  const server = createSampleServer();
  const { tasks } = server.areas.etlTasks;
  const named = (name: string) => tasks.jobs.find((task) => task.name === name)!;
  const [customers, schedule] = [named('客户档案'), named('早班数据准备')];
  // The schedule still names this task, so its run has to report one as gone.
  tasks.remove([named('订单明细')]);
  const earlier = tasks.log.length;
  // Starts the import first, so that the schedule finds it running.
  const run = tasks.run(customers);
  await tasks.run(schedule);
  await run;
  // New entries stand at the front, the latest start first. 客户档案 appears once: the schedule waited
  // for the running import and did not start a second.
  expect(tasks.log.slice(0, tasks.log.length - earlier).map(({ task_name, note }) => [task_name, note])).toEqual([
    ['每日销售汇总', ''],
    ['早班数据准备', '其中 1 个任务已被删除'],
    ['客户档案', ''],
  ]);
  await server.close();
});

// Update 0 leaves just the 15 rows of the source; update 2 keeps the stored rows as well, which
// makes 75.
test.each([
  [0, '', 15],
  [2, '客户编号', 75],
])(
  'an import into a table that is there leaves its other columns, with update %i',
  async (update_type, primary_key, rows) => {
    const server = createSampleServer();
    const { tasks } = server.areas.etlTasks;
    const task = tasks.jobs.find(({ name }) => name === '每日销售汇总')!;
    const table = () => server.store.tables(1).find(({ name }) => name === 'dw_客户档案')!;
    const { columns } = table();
    const mapped = (o_name: string, name: string) => ({ o_name, name, data_type: 3, produce_type: 1 }) as const;
    Object.assign(task, { sheet_type: 1, sheet_name: 'dw_客户档案', update_type, primary_key });
    // One source field feeds two targets: the key column that exists and 类别, which is new and has
    // to come last.
    task.columns = [mapped('大区', '大区'), mapped('产品类别', '客户编号'), mapped('产品类别', '类别')];
    await tasks.run(task);
    const types = (list: typeof columns) => list.map(({ name, data_type }) => [name, data_type]);
    expect(types(table().columns)).toEqual([...types(columns), ['类别', 3]]);
    const { data } = await server.store.run(1, { sql: 'select count(*) from dw_客户档案', values: [] });
    expect(data).toEqual([[rows]]);
    await server.close();
  },
);
