import { readFileSync, writeFileSync } from 'node:fs';
import { expect, vi } from 'vitest';
import { EncryptedRecordStore } from '../records/EncryptedRecordStore';
import { storesIn, testEncryption } from '../testHost';
import type { LocalToolOutboxRecord } from './ResultOutbox';
import { type WorkerRig, workerTest } from './workerRig';

/** What stands in the file now. */
const outbox = (folder: string) =>
  new EncryptedRecordStore<Partial<LocalToolOutboxRecord>>({
    name: 'local-tool-outbox',
    openStore: storesIn(folder),
    encryption: testEncryption,
  });
const isStored = (rig: WorkerRig, id: string) => outbox(rig.folder).has(`${rig.servers.getActive()?.id}:${id}`);

workerTest('results wait for the server over a restart and arrive once, in order', async ({ rig }) => {
  const { server } = rig;
  await rig.connect();
  const calls = [1, 2, 3].map((number) => rig.bash(`until [ -e end-${number} ]; do sleep 0.02; done`));
  await expect.poll(() => calls.every(({ progress }) => progress.length > 0)).toBeTruthy();
  const port = Number(new URL(server.url).port);
  await server.close();
  for (const number of [1, 2, 3]) {
    writeFileSync(await rig.file(`end-${number}`), '');
    await expect.poll(() => outbox(rig.folder).entries()).toHaveLength(number);
  }
  await rig.worker.stop();
  // As an earlier client kept it, and with the id of a call to come.
  outbox(rig.folder).set('1001', { server_id: 'another server', action: 'completed' });

  await server.listen(port);
  await rig.restart();
  for (const { finished } of calls) expect((await finished).action).toBe('completed');
  expect(server.control.calls(/completed/).map(({ path }) => path.split('/')[4])).toEqual(calls.map(({ id }) => id));
  await expect.poll(() => outbox(rig.folder).entries()).toHaveLength(1);
  expect((await rig.call('Ls', {}, { id: '1001' }).finished).action).toBe('completed');
  expect(outbox(rig.folder).has('another server:1001')).toBe(true);
});

workerTest('one broken result holds up no other, and a server in trouble is asked again', async ({ rig }) => {
  const { control } = rig.server;
  vi.useFakeTimers({ shouldAdvanceTime: true });
  await rig.connect();
  control.next(/completed/, { status: 400, times: 2 });
  const broken = rig.bash('echo broken >> runs.txt');
  await expect.poll(() => control.calls(/completed/)).toHaveLength(1);
  expect((await rig.call('Ls', {}).finished).action).toBe('completed');

  control.next(/completed/, { status: 500 });
  const later = rig.call('Ls', {});
  await expect.poll(() => isStored(rig, later.id)).toBeTruthy();
  await vi.advanceTimersByTimeAsync(5000);
  expect((await later.finished).action).toBe('completed');
  expect((await broken.finished).action).toBe('completed');
  expect(readFileSync(await rig.file('runs.txt'), 'utf8')).toBe('broken\n');
  vi.useRealTimers();
});

workerTest(
  'a result that the server refuses for the moment comes again by itself, before later ones',
  async ({ rig }) => {
    const { control } = rig.server;
    vi.useFakeTimers({ shouldAdvanceTime: true });
    await rig.connect();
    control.next(/completed/, { status: 423, body: { error: 'locked' }, times: 2 });
    const calls = [rig.call('Ls', {}), rig.call('Ls', {})];
    await expect.poll(() => calls.every(({ id }) => isStored(rig, id))).toBeTruthy();
    await expect.poll(() => control.calls(/completed/)).toHaveLength(2);
    const [first] = control.calls(/completed/);
    await vi.advanceTimersByTimeAsync(5000);
    for (const { finished } of calls) expect((await finished).action).toBe('completed');
    const paths = control.calls(/completed/).map(({ path }) => path);
    expect(paths.slice(0, 3)).toEqual(Array(3).fill(first?.path));
    expect(paths).toHaveLength(4);
    vi.useRealTimers();
  },
);

workerTest('a result over which the server breaks down each time holds up no other for ever', async ({ rig }) => {
  await rig.connect();
  rig.server.control.next(/stuck\/completed/, { status: 500, times: 1000 });
  const stuck = rig.call('Ls', {}, { id: 'stuck' });
  await expect.poll(() => isStored(rig, stuck.id)).toBeTruthy();
  const others = [];
  for (let count = 0; count < 5; count += 1) {
    const other = rig.call('Ls', {}); // the end of each tries the stuck one again
    await expect.poll(() => other.outcome ?? isStored(rig, other.id)).toBeTruthy();
    others.push(other);
  }
  for (const { finished } of others) expect((await finished).action).toBe('completed');
  expect(isStored(rig, stuck.id)).toBe(true);
});

workerTest(
  'a result that the server refuses under its old claim arrives under a new one, without a second run',
  async ({ rig }) => {
    await rig.connect();
    rig.server.control.next(/completed/, { status: 409, body: { error_code: 'STALE_INVOCATION_CONNECTION' } });
    const done = rig.bash('echo run >> runs.txt; echo done');
    await expect.poll(() => rig.server.control.calls(/completed/)).toHaveLength(1);
    rig.server.areas.localTools.renewEpochs();
    expect(await done.finished).toMatchObject({ action: 'completed', payload: { result: 'done\n' } });
    expect(readFileSync(await rig.file('runs.txt'), 'utf8')).toBe('run\n');
  },
);
