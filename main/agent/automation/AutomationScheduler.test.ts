/*
 * Drives the scheduler against a sample server over real HTTP and a real folder, and judges it
 * mostly by the runs that arrive at the server. The tests share the variables below, which a fresh
 * set-up fills before each of them. Server, token and device reach the scheduler through
 * functions, so a test can change them under a running one. Creating a second scheduler on the
 * same folder stands for a restart of the client: it finds what the first one has stored, and
 * nothing that was merely in its memory.
 */
import { mkdirSync, renameSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { AutomationTask } from '../../../bridge/records';
import { createSampleServer, type SampleServer } from '../../../sample-server/server';
import { httpFetch } from '../../platform/http';
import { EncryptedRecordStore } from '../records/EncryptedRecordStore';
import { ProcessedFiles } from '../records/ProcessedFiles';
import { makeTestFolder, storesIn, testEncryption, testFiles } from '../testHost';
import { AutomationScheduler } from './AutomationScheduler';
import { TriggerOutbox } from './TriggerOutbox';

const DEVICE = 'device-1';
let folder: string;
let server: SampleServer;
/**
 * Tests reassign it to change servers, or point its url at a closed port to take the server away.
 */
let active: { id: string; url: string } | undefined;
let token: string;
/**
 * The listener of the scheduler created last. Calling it makes that scheduler look at server and
 * folders again.
 */
let onActiveChanged: () => void;
let notices: string[];
let warnings: string[];
let scheduler: AutomationScheduler;

beforeEach(async () => {
  folder = makeTestFolder('automation');
  mkdirSync(join(folder, 'root'));
  server = createSampleServer({ seed: 'empty' });
  active = { id: 'a', url: await server.listen() };
  token = server.loginByName('demo');
  notices = [];
  warnings = [];
  scheduler = createScheduler();
});
// The scheduler stops before the server closes and the folder goes, so that none of its timers
// finds them missing.
afterEach(async () => {
  vi.useRealTimers();
  scheduler.stop();
  await server.close();
  rmSync(folder, { recursive: true });
});

function createScheduler() {
  const openStore = storesIn(folder);
  const log = { error() {}, warn: (text: string) => warnings.push(text) };
  const servers = {
    getActive: () => active,
    onActiveChanged: (listener: () => void) => {
      onActiveChanged = listener;
      return () => {};
    },
  };
  const secrets = { getToken: () => token, getDeviceId: () => DEVICE };
  // Outbox and scheduler share this one: files are done when the outbox has delivered their
  // trigger, and the scheduler has to see that in its next scan.
  const processed = new ProcessedFiles(openStore('processed'));
  const store = new EncryptedRecordStore<never>({ name: 'triggers', openStore, encryption: testEncryption });
  return new AutomationScheduler({
    servers,
    secrets,
    settings: { getClientDeviceName: () => '林清的电脑' },
    getTaskRoot: async () => join(folder, 'root'),
    outbox: new TriggerOutbox({ store, processed, servers, secrets, fetch: httpFetch, log }),
    processed,
    commands: openStore('commands'),
    files: testFiles(),
    clientVersion: '1.0.0',
    fetch: httpFetch,
    notify: ({ title }) => notices.push(title),
    log,
  });
}

/**
 * Puts a task on the server, in place of one with the same id. By default it is a manual one for
 * this device, whose id stands between spaces and must be recognised all the same.
 */
const addTask = (fields: Partial<AutomationTask>) => {
  const task: AutomationTask = {
    id: 1,
    name: '汇总',
    execution_target: 'client',
    device_id: ` ${DEVICE} `,
    schedule_type: 'manual',
    updated_at: new Date(Date.now() + 1000).toISOString(),
    ...fields,
  };
  server.areas.automation.tasks.set(task.id, task);
  return task;
};

/**
 * Writes a file below the task folder and sets back its time. A minute is the default because a
 * file changed just now counts as still growing and is left for later; 0 seconds makes such a
 * file.
 */
const putFile = (name: string, content = 'x', ageSeconds = 60) => {
  const path = join(folder, 'root', name);
  mkdirSync(join(path, '..'), { recursive: true });
  writeFileSync(path, content);
  // Goes by Date, so under a faked clock the age is relative to the faked time.
  const time = Date.now() / 1000 - ageSeconds;
  utimesSync(path, time, time);
  return path;
};
/**
 * Written in capitals while the files end in .csv, so matching must ignore case.
 */
const watching = { client_options: { file_patterns: ['*.CSV'] } };
/**
 * One list of paths per run, in the order of arrival; a run without files gives an empty list.
 */
const sentFiles = () =>
  server.areas.automation.runs.map(({ client_event }) => client_event.files.map((file) => file.relative_path));

test('a new file starts its task once, a changed one again; hidden and deep ones and its own results never', async () => {
  const task = addTask(watching);
  const first = putFile('a.csv');
  // Three folders deep is still looked at; x/y/z/w/c.csv, one deeper, is not.
  putFile('x/y/z/b.csv');
  for (const name of ['x/y/z/w/c.csv', '.hidden/d.csv', '.e.csv', '~$a.csv', 'f.xlsx', 'task_runs/1/g.csv']) {
    putFile(name);
  }
  expect(await scheduler.runTask(task, 'schedule')).toMatchObject({
    result_summary: '已提交服务端执行',
    processed_files: expect.arrayContaining([first]),
  });
  await scheduler.runTask(task, 'schedule');
  // Six bytes in place of one, so the file differs from the one already sent.
  putFile('a.csv', 'longer');
  await scheduler.runTask(task, 'schedule');
  // The second run has nothing new to take along, but it was asked for directly and goes out with
  // an empty list.
  expect(sentFiles()).toEqual([expect.arrayContaining(['a.csv', 'x/y/z/b.csv']), [], ['a.csv']]);
});

test('what the commands of a run write into the folder starts no run, also while they go on', async () => {
  const task = addTask(watching);
  putFile('a.csv');
  putFile('old.csv');
  const root = join(folder, 'root');
  await scheduler.runTask(task, 'schedule');
  // Both a new file and a changed old one come from the work itself. The scan inside checks them
  // while the work goes on, the one behind it after its end.
  await scheduler.asOwnWork(task, 'r1', async () => {
    putFile('summary.csv');
    putFile('old.csv', 'longer');
    expect(await scheduler.scanWorkspaceForNewFiles(task, root)).toEqual([]);
  });
  expect(await scheduler.scanWorkspaceForNewFiles(task, root)).toEqual([]);
  // Here before the work begins, so it isn't a result of it, even though that work fails. The
  // error has to reach the caller as well.
  putFile('b.csv');
  await expect(scheduler.asOwnWork(task, 'r1', () => Promise.reject(new Error('killed')))).rejects.toThrow('killed');
  expect(await scheduler.scanWorkspaceForNewFiles(task, root)).toMatchObject([{ name: 'b.csv' }]);
});

test('what a command has written starts no run either when the client ended before it', async () => {
  // Only Date is faked; real timers go on, which requests and polling need.
  vi.useFakeTimers({ toFake: ['Date'] });
  const task = addTask(watching);
  putFile('a.csv');
  await scheduler.runTask(task, 'schedule');
  // Resolves from within the work, once its file is written, so that the test goes on while the
  // work itself never ends.
  await new Promise<void>((hasBegun) => {
    void scheduler.asOwnWork(task, 'r1', () => {
      putFile('summary.csv', 'x', 0);
      hasBegun();
      return new Promise(() => {}); // nothing comes after it: the client has gone
    });
  });
  scheduler.stop();
  // An hour later summary.csv has long settled, so its age can't be why the scan leaves it out.
  vi.setSystemTime(Date.now() + 3600_000);
  scheduler = createScheduler();
  expect(await scheduler.scanWorkspaceForNewFiles(task, join(folder, 'root'))).toEqual([]);
  // Ten minutes old, thus written fifty minutes after the command: too late to be taken for its
  // result.
  putFile('later.csv', 'x', 600); // while there was no client
  scheduler = createScheduler();
  await scheduler.start();
  await expect.poll(() => sentFiles()).toEqual([['a.csv'], ['later.csv']]);
});

test('an older file that comes during a command starts no run but goes to the next one; a moved one does not', async () => {
  const task = addTask(watching);
  const day = 24 * 3600;
  const done = putFile('done.csv', 'x', 2 * day);
  await scheduler.start();
  await expect.poll(() => sentFiles()).toEqual([['done.csv']]);
  await scheduler.asOwnWork(task, 'r1', async () => {
    mkdirSync(join(folder, 'root', 'archive'));
    // Moving keeps size and time, by which the file can be known again under its new path.
    renameSync(done, join(folder, 'root', 'archive', 'done.csv'));
    // Its time lies a day back, before the command began, as with a file copied in from elsewhere.
    // It can't be told from a result for certain, so it starts nothing but isn't dropped either.
    putFile('invoice.csv', 'longer', day);
  });
  scheduler.stop();
  scheduler = createScheduler();
  const look = vi.spyOn(scheduler, 'scanWorkspaceForNewFiles');
  await scheduler.start();
  // Waits for a scan that has found the invoice, as otherwise the missing run could just mean that
  // nobody had looked yet.
  await vi.waitFor(() => expect(look).toHaveResolvedWith([expect.objectContaining({ name: 'invoice.csv' })]));
  putFile('new.csv');
  onActiveChanged();
  const both = expect.arrayContaining(['invoice.csv', 'new.csv']);
  // The new file starts the run, and the invoice goes along with it.
  await expect.poll(() => sentFiles()).toEqual([['done.csv'], both]);
});

test('files that arrived while the client was closed start their task at the next start, settled ones only', async () => {
  vi.useFakeTimers({ toFake: ['Date'] }); // however long it takes, one of the files is new
  addTask(watching);
  putFile('a.csv');
  // Changed at this very moment, so it may not be complete and is left out.
  putFile('growing.csv', 'x', 0);
  await scheduler.start();
  await expect.poll(() => sentFiles()).toEqual([['a.csv']]);
});

test('a look at server and folders that takes long is not joined by others', async () => {
  await scheduler.start();
  let answer = () => {};
  // Holds back the answer of the next look until the test calls answer().
  server.control.next(/device-sync/, { until: new Promise<void>((resolve) => (answer = resolve)) });
  // The first signal begins the slow look. The other four come while it lasts and share a single
  // one after it, so with that of the start there are three looks, not six.
  for (let look = 0; look < 5; look += 1) onActiveChanged();
  const looks = () => server.control.calls(/device-sync/);
  await expect.poll(() => looks()).toHaveLength(2); // the first one, and the slow one
  const task = addTask({});
  answer();
  await expect.poll(() => looks()).toHaveLength(3); // one for all others
  await scheduler.runTask(task, 'manual');
  // A run by hand triggers no look of its own.
  expect(looks()).toHaveLength(3);
});

test('without the server a trigger waits, goes out later, and only then are its files done', async () => {
  const task = addTask(watching);
  const names = Array.from({ length: 200 }, (_, index) => `${index}.csv`);
  for (const name of names) putFile(name);
  const url = active!.url;
  active!.url = 'http://127.0.0.1:1';
  // The second click finds the trigger of the first still waiting. The files aren't reported as
  // processed, as nothing has reached the server.
  for (let time = 0; time < 2; time += 1) {
    expect(await scheduler.runTask(task, 'manual')).toEqual({
      status: 'success',
      result_summary: '触发已加入离线队列',
      processed_files: [],
      is_waiting: true,
    });
  }
  active!.url = url;
  scheduler.stop();
  scheduler = createScheduler();
  // Makes the delivery at the start fail too, so the trigger has to outlive a restart and a
  // breakdown.
  server.control.next(/client-runs/, { status: 500 });
  await scheduler.start();
  expect(server.areas.automation.runs).toHaveLength(0);
  // Had the files been marked when the trigger was queued, the scan would be empty here, and a
  // lost trigger would take them along.
  expect(await scheduler.scanWorkspaceForNewFiles(task, join(folder, 'root'))).toHaveLength(names.length);
  // Running another task delivers what waits first, hence the order of the two lists below.
  await scheduler.runTask(addTask({ id: 2 }), 'manual');
  expect(sentFiles().map((files) => files.toSorted())).toEqual([names.toSorted(), []]);
  expect(server.control.calls(/client-runs/)).toHaveLength(3); // the failed one, and each trigger once
  expect(await scheduler.scanWorkspaceForNewFiles(task, join(folder, 'root'))).toHaveLength(0);
});

test('of all times that were missed without the server one run is left, and so it is of impatient clicks', async () => {
  const task = addTask({});
  const { url } = active!;
  active!.url = 'http://127.0.0.1:1';
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 4, 1) });
  // Ten triggers in all. Those of the schedule fall into different hours, so it isn't a shared
  // minute that makes them one.
  for (let hour = 0; hour < 5; hour++) {
    vi.setSystemTime(Date.UTC(2026, 4, 1, hour));
    await scheduler.runTask(task, 'schedule');
    await scheduler.runTask(task, 'manual');
  }
  vi.useRealTimers();
  active!.url = url;
  await scheduler.runTask(addTask({ id: 2 }), 'manual');
  // Schedule and click are kept apart, so one of each is left, followed by the trigger that
  // brought them out.
  expect(server.areas.automation.runs.map((run) => [run.task_id, run.client_event.trigger_type])).toEqual([
    [1, 'manual'],
    [1, 'schedule'],
    [2, 'manual'],
  ]);
});

test('a click whose answer got lost, and the impatient ones behind it, are one run', async () => {
  const task = addTask({});
  // The server takes the trigger but the client never hears of it, so it has to send it again.
  server.control.next(/client-runs/, { drop: 'answer' });
  server.control.next(/client-runs/, { drop: true });
  for (let click = 0; click < 3; click++) await scheduler.runTask(task, 'manual');
  // Each click sends the waiting trigger once more rather than a new one. So the server gets three
  // calls and can tell that they mean the same run.
  expect(server.control.calls(/client-runs/)).toHaveLength(3);
  expect(server.areas.automation.runs).toHaveLength(1);
});

test('a refused trigger is a failed run, and a task that only the page knows runs from its record', async () => {
  // Not on the server, which therefore refuses its trigger; just the record handed over makes the
  // scheduler know it.
  const unknown = { id: 9, name: '', execution_target: 'client', device_id: DEVICE, schedule_type: 'manual' } as const;
  await expect(scheduler.runTaskNow(9, unknown)).rejects.toThrow('任务不存在');
  expect(warnings.at(-1)).toMatch(/触发请求已丢弃 id=.*: 任务不存在/);
  // The record is completed on the way in: the id becomes a string, and the empty name gets a
  // default.
  expect(scheduler.getTask(9)).toMatchObject({ id: '9', name: '未命名任务', access_mode: 'default' });
  // A record for another device isn't accepted, even when the page hands it over.
  await expect(scheduler.runTaskNow(8, { ...unknown, id: 8, device_id: 'other' })).rejects.toThrow('未找到任务: 8');
});

test('the same minute gives a schedule the same key, a manual run always a key of its own', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 4, 1, 8, 30, 10) });
  const task = addTask({});
  await scheduler.runTask(task, 'schedule');
  // Forty seconds on, yet still 8:30, so the second trigger of the schedule is the same run.
  vi.setSystemTime(Date.UTC(2026, 4, 1, 8, 30, 50));
  await scheduler.runTask(task, 'schedule');
  await scheduler.runTask(task, 'manual');
  await scheduler.runTask(task, 'manual');
  vi.useRealTimers();
  expect(server.areas.automation.runs.map((run) => run.client_event.trigger_type)).toEqual([
    'schedule',
    'manual',
    'manual',
  ]);
});

test('a task that moves away stops at once; another server or user never meets the old tasks', async () => {
  // An hour ahead, so that nothing comes due during the test.
  const soon = { schedule_type: 'once', run_at: new Date(Date.now() + 3_600_000).toISOString() } as const;
  addTask(soon);
  addTask({ id: 2, schedule_type: 'cron', cron_expr: 'bad' });
  addTask({ id: 3, ...soon });
  await scheduler.start();
  expect(warnings).toEqual(['[AutomationScheduler] 任务 2 的 cron 表达式无效: bad']);
  // The task with the bad expression is warned about but stays in the list.
  expect(scheduler.listTasks()).toHaveLength(3);

  // Takes the place of task 1, which now belongs to another device.
  addTask({ ...soon, device_id: 'other' });
  await scheduler.pullTasks(false);
  expect(scheduler.listTasks().map(({ id }) => id)).toEqual([2, 3]);

  server.areas.automation.tasks.clear();
  // The url stays and only the id differs, so it is the id that separates the tasks of two
  // servers.
  active = { id: 'b', url: active!.url };
  await scheduler.pullTasks(false);
  expect(scheduler.listTasks()).toEqual([]);
  // The list starts anew for the other server: the look asks for everything and reports no active
  // task, as those of the first must not be counted.
  expect(server.control.calls(/device-sync/).at(-1)?.query).toMatchObject({ full: '1', active_task_count: '0' });
});

test('the tasks of a new login are known within seconds', async () => {
  const login = token;
  token = '';
  addTask({});
  await scheduler.start();
  expect(scheduler.listTasks()).toEqual([]);
  token = login;
  // Nobody tells the scheduler of the login; it has to notice by itself.
  await expect.poll(() => scheduler.listTasks()).toHaveLength(1);
});

test('a paused task and one whose time is over start only by hand', async () => {
  vi.useFakeTimers({ toFake: ['Date'] }); // nothing comes due before it is known
  const run_at = new Date(Date.now() + 300).toISOString();
  putFile('a.csv');
  addTask({ ...watching, schedule_type: 'once', run_at, is_enabled: false });
  // Its time ended in 1970, so the run that comes due must not start.
  addTask({ ...watching, id: 2, schedule_type: 'once', run_at, effective_end: new Date(0).toISOString() });
  // The same moment as the others but within its time. Once it has run, the other two have had
  // their chance as well.
  const running = addTask({ id: 3, schedule_type: 'once', run_at, effective_start: new Date(0).toISOString() });
  await scheduler.start();
  vi.useRealTimers();
  await expect.poll(() => server.areas.automation.runs.map(({ task_id }) => task_id)).toEqual([running.id]);
  await scheduler.runTaskNow(1);
  // Task 3 has no patterns and sends no files; the click on the paused task 1 takes a.csv along.
  expect(sentFiles()).toEqual([[], ['a.csv']]);
});

test('a run that came due while the machine slept is not lost to a look at the list right after', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  addTask({ schedule_type: 'once', run_at: new Date(Date.now() + 300).toISOString() });
  await scheduler.start();
  // The clock jumps past the moment of the run while its timer is still waiting, as after sleep. A
  // look that planned the task anew now would find its time over and drop it.
  vi.setSystemTime(Date.now() + 3_600_000);
  await scheduler.pullTasks(true);
  vi.useRealTimers();
  await expect.poll(() => server.areas.automation.runs).toHaveLength(1);
});

test.each([401, 409, 422, 423, 500])(
  'a trigger that the server refuses with %i is kept and comes again',
  async (status) => {
    server.control.next(/client-runs/, { status });
    expect(await scheduler.runTask(addTask({}), 'manual')).toMatchObject({ result_summary: '触发已加入离线队列' });
    // The waiting trigger goes out before the new one, so the server gets them in the order in
    // which they were made.
    expect(await scheduler.runTask(addTask({ id: 2 }), 'manual')).toMatchObject({ result_summary: '已提交服务端执行' });
    expect(server.areas.automation.runs.map(({ task_id }) => task_id)).toEqual([1, 2]);
  },
);

test('a trigger that the server will never take holds up no other', async () => {
  // Unlike the statuses above, this one is final: the run fails at once and nothing is kept that
  // could block the next.
  server.control.next(/client-runs/, { status: 413 });
  await expect(scheduler.runTask(addTask({}), 'manual')).rejects.toThrow('HTTP 413');
  await scheduler.runTask(addTask({ id: 2 }), 'manual');
  expect(server.areas.automation.runs.map(({ task_id }) => task_id)).toEqual([2]);
});

test('a trigger over which the server breaks down each time holds up no other for ever', async () => {
  // Each of the five runs tries trigger 1 first. After breakdowns one to four the others wait; the
  // fifth reaches the limit, and 2 to 5 go out in the same pass.
  server.control.next(/client-runs/, { status: 500, times: 5 });
  for (const id of [1, 2, 3, 4, 5]) await scheduler.runTask(addTask({ id }), 'manual');
  expect(server.areas.automation.runs.map(({ task_id }) => task_id)).toEqual([2, 3, 4, 5]);
});

test('a server that breaks down over everything for a while gets all triggers afterwards, in their order', async () => {
  // Kept in a variable because the server goes on reading it: clearing the status below ends the
  // outage.
  const outage: { status?: number; times: number } = { status: 500, times: 1000 };
  server.control.next(/client-runs/, outage);
  // More than the five breakdowns after which a trigger no longer holds up others, so the order
  // has to last beyond that point too.
  const ids = Array.from({ length: 12 }, (_, index) => index);
  for (const id of ids) await scheduler.runTask(addTask({ id }), 'manual');
  outage.status = undefined;
  await scheduler.start();
  expect(server.areas.automation.runs.map(({ task_id }) => task_id)).toEqual(ids);
});

test('the end of the login is announced once', async () => {
  server.areas.automation.expiresAt = new Date(Date.now() + 2 * 24 * 3_600_000).toISOString();
  await scheduler.pullTasks(true);
  // The second look gets the same date of expiry and must not announce it again.
  await scheduler.pullTasks(false);
  expect(notices).toEqual(['登录即将过期']);
});
