/*
 * Lets a real client run automation tasks and local tools for the sample server. One walk binds a
 * folder, sets up tasks, waits for their triggers, then sends the listed tool calls one by one and
 * compares the answers. The steps share the run's files, so their order is part of the test. The
 * other walk restarts the client during a command and checks that the command ended and its
 * failure was reported.
 */
import { existsSync, mkdirSync, statSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, vi } from 'vitest';
import { walk } from './kit/walk';

/** The client looks for tasks and files once a minute, and whenever a server is chosen. */
const lookNow = (page: Page) =>
  page.evaluate(async () => {
    const servers = window.DesktopBridge?.server;
    // Choosing the server that is already active is enough to set off the look.
    await servers?.setActive((await servers.getActive())?.id ?? '');
  });

/**
 * Reads the file that the step before it fetched, so it depends on that order. ensure_ascii=False
 * keeps 部门 readable in the output; escaped characters wouldn't fit the expected pattern.
 */
const readTable = `import json
rows = json.load(open("table_103.json"))
open("图 一.png", "wb").write(b"x")
print(json.dumps(rows[:1], ensure_ascii=False))`;

/**
 * A string has to equal the whole result, a pattern may fit a part of it. Without an artifact,
 * none is checked.
 */
type Step = [tool: string, args: Record<string, unknown>, answer: string | RegExp, artifact?: string];

/** What an agent asks of this device, one after the other, and what it reads. */
const work = (serverUrl: string): Step[] => [
  ['Ls', {}, 'task_runs/\n华东 一月.csv'],
  ['Read', { path: '华东 一月.csv' }, '月份,金额\n1月,120'],
  ['Glob', { pattern: '**/*.csv' }, '华东 一月.csv'],
  ['Write', { path: 'out/汇总 一.csv', content: '合计,100' }, /^Wrote 6 characters/, '汇总 一.csv'],
  ['Edit', { path: 'out/汇总 一.csv', edits: [{ oldText: '100', newText: '120' }] }, /^Applied 1/, '汇总 一.csv'],
  ['Bash', { command: 'cat task_runs/*/out/*' }, '合计,120'],
  // A new file in the watched folder, old enough to count as settled.
  ['Bash', { command: 'sort *.csv > 排序.csv && touch -d "1 minute ago" 排序.csv' }, ''],
  ['Write', { path: 'n.ipynb', content: '{"cells":[{"cell_type":"code","source":"a"}]}' }, /^Wrote/, 'n.ipynb'],
  ['NotebookEdit', { path: 'n.ipynb', cell_index: 0, source: 'b' }, 'Updated notebook cell 0 in n.ipynb'],
  ['WebFetch', { url: `${serverUrl}/api/yqt/system/ping/` }, '{"status":"ok"}'],
  ['NotebookRead', { path: 'n.ipynb' }, '# Cell 0 (code)\nb\n'],
  ['write_local_excel', { path: '表 一.xlsx', sheets: [{ name: '一', rows: [['a'], [1]] }] }, /^已生成/, '表 一.xlsx'],
  ['preview_excel_file', { path: '表 一.xlsx' }, /\[一\]: 1 列 \(a\)，共 1 行/],
  ['fetch_table_data', { table_ids: ['103'] }, /^--- 数据表: 103 ---\n文件路径: .*table_103.json/, 'table_103.json'],
  ['fetch_form_data', { form_ids: ['701'] }, /^--- 表单: 701 ---/, 'form_701.json'],
  ['run_script', { script: readTable }, /^\[\{"部门": ?"/, '图 一.png'],
];

walk('a task starts with a new file, at its time and by hand, and works with all tools', async ({ client, server }) => {
  const { automation, localTools } = server.areas;
  const main = await client.logIn(server);
  const folder = join(client.userDataDir, 'local-space', '月度 报表');
  // The folder has to exist before it is bound to task 7.
  mkdirSync(folder);
  await main.evaluate((path) => window.DesktopBridge?.automation.bindWorkspace('7', path), folder);
  const task = {
    name: '汇总',
    execution_target: 'client',
    device_id: await main.evaluate(async () => (await window.DesktopBridge?.automation.getStatus())?.deviceId),
    access_mode: 'full',
    updated_at: new Date(Date.now() + 1000).toISOString(),
  } as const;
  // Both patterns also fit files that the tools make later, such as 汇总 一.csv and table_103.json;
  // the last check relies on these starting no further run.
  const client_options = { file_patterns: ['*.csv', '*.json'] };
  automation.tasks.set('7', { ...task, id: '7', schedule_type: 'manual', client_options });
  // With six fields the first stands for seconds, so this task is due every second.
  automation.tasks.set('8', { ...task, id: '8', schedule_type: 'cron', cron_expr: '* * * * * *' });
  const triggersOf = (id: string) =>
    automation.runs
      .filter(({ task_id }) => task_id === id)
      .map(({ client_event }) => [client_event.trigger_type, ...client_event.files.map(({ name }) => name)]);

  const file = join(folder, '华东 一月.csv');
  writeFileSync(file, '月份,金额\n1月,120');
  // 1e9 seconds after 1970 falls in 2001, which makes the file look long settled.
  utimesSync(file, 1e9, 1e9); // a file of this moment may still grow
  // Each try first makes the client look and then reads the triggers, so the test doesn't depend
  // on the look once a minute.
  const triggers = expect.poll(
    async () => {
      await lookNow(main);
      return triggersOf('7');
    },
    { interval: 500 },
  );
  // One entry, however many looks it took: a file that has been handled doesn't start the task
  // again.
  await triggers.toEqual([['schedule', '华东 一月.csv']]);
  await expect.poll(() => triggersOf('8')[0]).toEqual(['schedule']);

  // The calls wait for one another. Write stores 合计,100, Edit turns 100 into 120, and the cat
  // after it must print 合计,120.
  for (const [tool_name, args, answer, artifact] of work(server.url)) {
    const call = { tool_name, arguments: args, automation_task_id: '7', run_id: 'r1', conversation_id: 'c7' };
    const { payload } = await localTools.call(call).finished;
    expect(payload, tool_name).toMatchObject({
      result: typeof answer === 'string' ? answer : expect.stringMatching(answer),
      ...(artifact && { artifact: { name: artifact } }),
    });
  }
  const [device] = localTools.devices.values();
  // The address is irrelevant for the names. Sets, because Write and Bash occur twice; they must
  // be equal, so a registered tool without a step fails as well.
  expect(new Set(device?.registration.tool_names)).toEqual(new Set(work('').map(([name]) => name)));
  expect(automation.announced).toMatchObject([{ id: 'c7', client_source: 'client' }]);

  // What the run has made is no new file.
  await lookNow(main);
  expect(await main.evaluate(() => window.DesktopBridge?.automation.runTask('7'))).toEqual({
    ok: true,
    summary: { status: 'success', result_summary: '已提交服务端执行', processed_files: [], is_waiting: false },
  });
  expect(triggersOf('7')).toEqual([['schedule', '华东 一月.csv'], ['manual']]);
});

walk(
  'quitting ends the commands of agents, and the server hears of it after the next start',
  async ({ client, server }) => {
    await client.logIn(server);
    const beats = join(client.userDataDir, 'beats');
    // The loop in the background adds a line every 0.1 s, while sleep 300 keeps the call itself
    // open. Ending the command therefore has to include its child processes.
    const command = `(while sleep 0.1; do echo >> '${beats}'; done) & sleep 300`;
    const call = { tool_name: 'Bash', arguments: { command }, conversation_id: 'c1', requires_confirmation: false };
    const running = server.areas.localTools.call(call);
    // The file shows that the command really runs before the client is restarted.
    await vi.waitUntil(() => existsSync(beats));
    await client.restart();
    const { size } = statSync(beats);
    // The call was made before the restart and gets its answer from the client started after it.
    expect(await running.finished).toMatchObject({
      action: 'failed',
      payload: { error_code: 'LOCAL_TOOL_INTERRUPTED' },
    });
    // A loop that had survived would have gone on writing while the answer was awaited.
    expect(statSync(beats).size).toBe(size);
  },
);
