import { readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { expect, vi } from 'vitest';
import { HEARTBEAT_INTERVAL_MS } from '../../limits';
import { httpFetch } from '../../platform/http';
import { workerTest } from './workerRig';

workerTest('a tool runs once in its folder, however often the server names the call', async ({ rig }) => {
  await rig.connect();
  const write = rig.call('Write', { path: 'notes/a.txt', content: '内容' });
  expect(await write.finished).toMatchObject({
    action: 'completed',
    payload: { result: expect.stringMatching(/^Wrote 2 characters/), artifact: { name: 'a.txt', size: 6 } },
  });
  expect(readFileSync(await rig.file('notes/a.txt'), 'utf8')).toBe('内容');

  const append = rig.bash('echo run >> runs.txt; sleep 0.2');
  for (let time = 0; time < 5; time++) {
    rig.server.control.streams(/stream/)[0]?.send({ type: 'invocation_available', invocation_id: append.id });
  }
  await append.finished;
  expect(readFileSync(await rig.file('runs.txt'), 'utf8')).toBe('run\n');
});

workerTest('on a full disk a call fails at once and says so, and the next one runs', async ({ rig }) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await rig.connect();
  rig.isDiskFull = true;
  const refused = rig.bash('echo run >> runs.txt');
  expect(await refused.finished).toMatchObject({
    action: 'failed',
    payload: { error_code: 'LOCAL_TOOL_FAILED', error_message: expect.stringMatching(/^ENOSPC/) },
  });
  rig.isDiskFull = false;
  expect((await rig.bash('echo again >> runs.txt').finished).action).toBe('completed');
  expect(readFileSync(await rig.file('runs.txt'), 'utf8')).toBe('again\n');
});

workerTest('a long number among the arguments keeps its digits, a long token its type', async ({ rig }) => {
  rig.http = async (address, options) => {
    const response = await httpFetch(address, options);
    if (!address.includes('/local-tool-invocations/')) return response;
    return new Response((await response.text()).replaceAll('"order number"', '202401011234567891'), response);
  };
  await rig.connect();
  const call = rig.call('Write', { path: 'a.txt', content: 'order number' });
  call.fencing_token = 1_767_225_600_000_000; // as of a server that counts by the microsecond
  expect((await call.finished).action).toBe('completed');
  expect(readFileSync(await rig.file('a.txt'), 'utf8')).toBe('202401011234567891');
});

workerTest('paths outside the folder fail, and the message names no local folder', async ({ rig }) => {
  const secret = path.join(rig.folder, 'secret.txt');
  writeFileSync(secret, 'secret');
  symlinkSync(secret, await rig.file('link.txt'));
  await rig.connect();
  for (const target of ['../../../../secret.txt', secret, 'link.txt']) {
    expect(await rig.call('Read', { path: target }).finished).toMatchObject({
      action: 'failed',
      payload: { error_code: 'LOCAL_TOOL_FAILED', error_message: expect.not.stringContaining(rig.folder) },
    });
  }
});

workerTest.for([
  ['Read', {}, 'completed'],
  ['Write', { local_access_mode: 'full' }, 'completed'],
  ['no_such_tool', {}, 'rejected'],
  ['no_such_tool', { local_access_mode: 'full' }, 'failed'],
  ['Write', { automation_task_id: '12' }, 'rejected'],
  ['Read', { automation_task_id: '12' }, 'completed'],
  ['Write', { automation_task_id: '13' }, 'completed'],
  ['Read', { automation_task_id: '14' }, 'failed'],
] as const)('without a word from the server, %s in %j is %s', async ([tool, more, action], { rig }) => {
  const task = { execution_target: 'client', name: 't', schedule_type: 'manual' } as const;
  rig.tasks.set('12', { ...task, id: 12, access_mode: 'ask' });
  rig.tasks.set('13', { ...task, id: 13, access_mode: 'full' });
  writeFileSync(await rig.file('a.txt'), 'a');
  writeFileSync(path.join(await rig.workspaces.getAutomationTaskRoot('12'), 'a.txt'), 'a');
  await rig.connect();
  const invocation = rig.call(tool, { path: 'a.txt', content: 'b' }, { requires_confirmation: undefined, ...more });
  expect((await invocation.finished).action).toBe(action);
  expect(rig.changes).toEqual([]);
});

workerTest('a cancelled call ends, whether it waits or runs', async ({ rig }) => {
  const { localTools } = rig.server.areas;
  await rig.connect();
  const running = [1, 2, 3].map((number) => rig.bash(`echo ${number} >> started.txt; sleep 100`));
  await expect.poll(() => running.map(({ progress, outcome }) => outcome ?? progress.length)).toEqual([1, 1, 1]);
  const waiting = rig.bash('echo waiting >> started.txt');
  localTools.cancel(waiting.id);
  expect((await waiting.finished).payload).toMatchObject({ error_code: 'LOCAL_TOOL_CANCELLED' });
  for (const { id } of running) localTools.cancel(id);
  for (const { finished } of running) expect((await finished).action).toBe('cancelled');
  expect(readFileSync(await rig.file('started.txt'), 'utf8')).not.toContain('waiting');
});

workerTest('what ran when the connection changed is reported as interrupted and not run again', async ({ rig }) => {
  await rig.connect();
  const interrupted = rig.bash('echo run >> runs.txt; sleep 100');
  const asked = rig.bash('echo asked >> runs.txt', { requires_confirmation: true });
  await expect.poll(() => interrupted.progress.length > 0 && rig.changes.length > 0).toBeTruthy();
  rig.server.areas.localTools.renewEpochs();
  expect(await interrupted.finished).toMatchObject({
    action: 'failed',
    payload: { error_code: 'LOCAL_TOOL_INTERRUPTED' },
  });
  // What had not started is claimed anew, and the user is asked again.
  await expect.poll(() => asked.fencing_token === 2 && rig.worker.getPendingConfirmations().length === 1).toBeTruthy();
  expect(await rig.worker.decideConfirmation(asked.id, 'confirmed')).toEqual({ ok: true });
  expect((await asked.finished).action).toBe('completed');
  expect(readFileSync(await rig.file('runs.txt'), 'utf8')).toBe('run\nasked\n');
});

workerTest(
  'a run ends when its lease is lost or the server wants it to, not when a heartbeat fails',
  async ({ rig }) => {
    const { control } = rig.server;
    vi.useFakeTimers({ shouldAdvanceTime: true });
    await rig.connect();
    const lost = rig.bash('sleep 100');
    const unwanted = rig.bash('sleep 100');
    const untouched = rig.bash('sleep 0.5; echo done');
    await expect.poll(() => [lost, unwanted, untouched].every(({ progress }) => progress.length)).toBeTruthy();
    const heartbeat = ({ id }: typeof lost) => `/api/agents/local-tool-invocations/${id}/heartbeat/`;
    control.next(heartbeat(lost), { status: 409, body: { error_code: 'STALE_FENCING_TOKEN' } });
    control.next(heartbeat(unwanted), { status: 200, body: { cancel_requested: true } });
    control.next(heartbeat(untouched), { status: 500 });
    vi.advanceTimersByTime(HEARTBEAT_INTERVAL_MS);
    expect((await lost.finished).payload.error_code).toBe('LOCAL_TOOL_INTERRUPTED');
    expect((await unwanted.finished).action).toBe('cancelled');
    expect((await untouched.finished).payload.result).toBe('done\n');
    vi.useRealTimers();
  },
);

workerTest('what one user left behind runs no second time when they come back after another', async ({ rig }) => {
  const { server, secrets } = rig;
  await rig.connect();
  const streamOf = (username: string) => {
    secrets.setToken(server.loginByName(username));
    const before = server.control.streams(/stream/);
    return expect.poll(() => server.control.streams(/stream/).some((stream) => !before.includes(stream))).toBeTruthy();
  };
  const accountId = [...server.areas.localTools.devices.values()][0]?.accountId;
  const left = rig.bash('echo run >> runs.txt; sleep 100', { accountId });
  await expect.poll(() => left.progress).not.toHaveLength(0);
  await streamOf('wangfang');
  await expect.poll(() => server.control.calls(/pending/).length).toBeGreaterThan(1);
  await streamOf('demo');
  expect((await left.finished).payload.error_code).toBe('LOCAL_TOOL_INTERRUPTED');
  expect(readFileSync(await rig.file('runs.txt'), 'utf8')).toBe('run\n');
});
