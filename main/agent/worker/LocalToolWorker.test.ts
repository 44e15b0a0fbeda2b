import { expect, test, vi } from 'vitest';
import { DEFAULT_ALLOWED_TOOLS, DEFAULT_SENSITIVE_TOOLS } from '../policy/access';
import { parseDeviceEvent } from './LocalToolWorker';
import { workerTest } from './workerRig';

workerTest('the server learns the tools once, and again when it has forgotten the device', async ({ rig }) => {
  const { control, areas } = rig.server;
  await rig.connect();
  const [device] = areas.localTools.devices.values();
  const { tool_names = [], tool_schemas = [] } = device?.registration ?? {};
  expect(tool_names.slice(0, 3)).toEqual(['Read', 'Write', 'Edit']);
  expect(tool_schemas.map(({ name }) => name)).toEqual(tool_names);
  // A tool that the policy doesn't know would be refused in every conversation.
  expect([...DEFAULT_ALLOWED_TOOLS, ...DEFAULT_SENSITIVE_TOOLS].sort()).toEqual(tool_names.toSorted());
  await rig.restart();
  expect(control.calls(/register/)).toHaveLength(1);

  areas.localTools.devices.clear();
  await rig.restart();
  expect(control.calls(/register/)).toHaveLength(2);
});

workerTest('another login ends the stream, and all that was asked for the first one', async ({ rig }) => {
  await rig.connect();
  const [stream] = rig.server.control.streams(/stream/);
  rig.bash('echo', { requires_confirmation: true });
  await expect.poll(() => rig.worker.getPendingConfirmations()).not.toHaveLength(0);
  rig.secrets.setToken(rig.server.loginByName('wangfang'));
  await expect.poll(() => stream?.closed).toBeTruthy();
  expect(rig.worker.getPendingConfirmations()).toEqual([]);
  await expect.poll(() => rig.server.control.streams(/stream/)).not.toHaveLength(0);
});

workerTest('waits grow to half a minute, and end with a switch to another server', async ({ rig }) => {
  vi.useFakeTimers();
  vi.spyOn(Math, 'random').mockReturnValue(0);
  const tries: number[] = [];
  rig.http = async () => {
    tries.push(Date.now());
    throw new Error('connect ECONNREFUSED');
  };
  rig.worker.start();
  await vi.advanceTimersByTimeAsync(100_000);
  expect(tries.slice(1).map((time, index) => (time - (tries[index] ?? 0)) / 1000)).toEqual([1, 2, 4, 8, 16, 30, 30]);
  expect(rig.lines[0]).toBe('[LocalToolWorker] 设备通道已断开: connect ECONNREFUSED');

  const { length } = tries;
  rig.servers.setActive(rig.servers.add({ name: 'other', url: 'http://other' }).id);
  rig.secrets.setToken('token');
  await vi.advanceTimersByTimeAsync(2000);
  expect(tries.length).toBeGreaterThan(length);
  vi.useRealTimers();
  vi.restoreAllMocks();
});

test.each([
  ['event: ready\ndata: {"connection_epoch":\ndata: 7}', { type: 'ready', data: { connection_epoch: 7 } }],
  [': comment\nevent: ready\ndata: {}', undefined],
  ['event:a\r\nevent: b', { type: 'b', data: {} }],
  ['data: null', { type: '', data: {} }],
])('the frame %j is read as %j', (frame, event) => {
  expect(parseDeviceEvent(frame)).toEqual(event);
});

workerTest.for(['0', '-1', '1.5', '"x"', 'null'])('the epoch %s ends the stream', async (epoch, { rig }) => {
  rig.http = async (address) =>
    address.includes('/stream/')
      ? new Response(`event: ready\ndata: {"connection_epoch": ${epoch}}\n\n`)
      : Response.json({ device_token: 'x' });
  rig.worker.start();
  await expect.poll(() => rig.lines).not.toHaveLength(0);
  expect(rig.lines[0]).toBe('[LocalToolWorker] 设备通道已断开: 设备连接世代无效');
});
