/*
 * Runs automation tasks against a real sample server over HTTP, and looks into `server.areas` for
 * what the answers don't show. The first test starts tasks by hand and reads the conversation that
 * each run leaves; the second uses two accounts to check ownership, and calls `runDue` with a
 * chosen time in place of waiting. Each test listens on its own server before the first request
 * and closes it at the end.
 */
import { expect, test } from 'vitest';
import { createSampleServer } from '../server';

test('a task answers its prompt, and leaves the file that it shall write or says that it did not', async () => {
  const server = createSampleServer();
  await server.listen();
  server.areas.agentChat.pace = 0;
  const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
  const call = async <Reply>(method: string, path: string, body?: object): Promise<Reply> => {
    const answer = await fetch(`${server.url}/api/agents/${path}`, { method, headers, body: JSON.stringify(body) });
    return answer.json() as Promise<Reply>;
  };
  const { runs } = server.areas.agentCatalog.tasks;
  // Creates a task, runs it and returns what its conversation holds at the end. `place` is spread
  // last, so it can replace the execution target.
  const answersTo = async (prompt: string, place: object = {}, status = 'success') => {
    const task = { name: '汇总', prompt, schedule_type: 'manual', execution_target: 'server', ...place };
    const { id } = await call<{ id: string }>('POST', 'automation/tasks/', task);
    const run = await call<{ id: string; conversation_id: string }>('POST', `automation/${id}/run/`, {});
    // The run's address answers while the work still goes on, so the end has to be polled for; a
    // run that ends with another status fails here by timeout.
    await expect.poll(() => runs.find((one) => one.id === run.id)?.status).toBe(status);
    const { messages, files = {} } = server.areas.agentService.conversations.get(run.conversation_id)!;
    return { last: messages.at(-1)!.content, count: messages.length, files: Object.values(files) };
  };
  const exported = await answersTo('把上半年各大区的销售额导出为 csv 文件。');
  expect(exported.last).toContain('在上面的回答里');
  expect(exported.files[0]).toContain('华东');
  const away = await answersTo('把上半年各大区的销售额存成 csv 文件。', { execution_target: 'client' }, 'failed');
  expect(away.last).toBe('没有写入文件：您的电脑没有连接。');
  expect((await answersTo('把会议照片写成一份清单。', {}, 'failed')).last).toMatch(/^没有写入文件/);
  // Just the prompt and its answer: no remark about a file is added when none was asked for.
  expect((await answersTo('上半年各大区的销售额')).count).toBe(2);
  const customers = await answersTo('Save the sales by customer last month as a csv file.');
  expect(customers.files[0]?.trim().split('\n').length).toBeGreaterThan(200); // the answer shows 20 of them
  expect((await answersTo('Save the sales by region as a csv file.')).last).toMatch(/in the answer above/);
  await server.close();
});

test('a task is its maker’s alone, and runs here at its times', async () => {
  const server = createSampleServer();
  await server.listen();
  server.areas.agentChat.pace = 0;
  const ask = async (username: string, method: string, path: string, body?: object) => {
    const headers = { authorization: `token ${server.loginByName(username)}`, 'content-type': 'application/json' };
    const url = `${server.url}/api/agents/automation/${path}`;
    const answer = await fetch(url, { method, headers, body: JSON.stringify(body) });
    return { status: answer.status, body: await answer.json() };
  };
  const times = { schedule_type: 'interval', interval_minutes: 5, is_enabled: true };
  const task = { name: '工资核对', prompt: '上个月的销售额', execution_target: 'server', ...times };
  const { id } = (await ask('demo', 'POST', 'tasks/', task)).body;
  const own = { ...task, execution_target: 'client', access_mode: 'full', device_id: 'd1' };
  const { id: hers } = (await ask('wangfang', 'POST', 'tasks/', { ...own, name: '别人的任务' })).body;
  // Two different refusals: `task-2` isn't hers, and her own task doesn't own `plan-1`.
  for (const task of ['task-2', hers]) {
    expect((await ask('wangfang', 'GET', `${task}/skill/versions/plan-1/`)).status).toBe(404);
  }

  // The whole answer as text, so that a name is found at whatever depth it stands.
  const namesFor = async (username: string, path: string) => JSON.stringify((await ask(username, 'GET', path)).body);
  expect(await namesFor('wangfang', 'tasks/')).not.toContain('工资核对');
  expect((await ask('wangfang', 'PUT', `${id}/`, { ...task, prompt: '删除文件' })).status).toBe(404);
  expect(await namesFor('demo', 'device-sync/?device_id=d1')).not.toContain('别人的任务');

  const { runs, runDue, tasks } = server.areas.agentCatalog.tasks;
  const runsOfIt = () => runs.filter((run) => run.task === id).length;
  // The first turn is five minutes ahead, so nothing is due yet.
  runDue();
  expect(runsOfIt()).toBe(0);
  // Six minutes ahead the task is due and runs once. Its next turn is reckoned from the real
  // clock, five minutes from now, so the plain call after this finds nothing due.
  runDue(Date.now() + 6 * 60_000);
  runDue();
  expect(runsOfIt()).toBe(1);
  expect(await namesFor('wangfang', 'runs/')).not.toContain('工资核对');
  const past = new Date(0).toISOString();
  // Changes the stored record directly; it is fetched anew because `runDue` has replaced it above.
  Object.assign(tasks.get(hers)!, { next_run_at: past });
  runDue();
  expect(tasks.get(hers)).not.toMatchObject({ next_run_at: past });
  expect(runs.some((run) => run.task === hers)).toBe(false); // her computer begins them
  await server.close();
});
