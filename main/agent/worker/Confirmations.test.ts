import { existsSync, writeFileSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import type { LocalArtifactDescriptor } from '../../../bridge/records';
import { type AskedCall, Confirmations } from './Confirmations';
import type { DeviceApi, DeviceSession } from './DeviceApi';
import { sanitizeConfirmationArguments } from './sanitizeArguments';
import { type WorkerRig, workerTest } from './workerRig';

/** An agent asks for a command, and the question has reached the windows. */
async function ask(rig: WorkerRig) {
  const invocation = rig.call('Bash', { command: 'echo yes >> answers.txt' }, { requires_confirmation: true });
  await expect
    .poll(() => rig.worker.getPendingConfirmations().some((item) => item.invocation_id === invocation.id))
    .toBeTruthy();
  return invocation;
}

workerTest('every window sees a question come and go', async ({ rig }) => {
  await rig.connect();
  const refused = await ask(rig);
  expect(rig.worker.getPendingConfirmations()).toMatchObject([
    { tool_name: 'Bash', conversation_id: 'c1', status: 'pending', arguments: { command: 'echo yes >> answers.txt' } },
  ]);
  expect(await rig.worker.decideConfirmation(refused.id, 'no')).toEqual({ ok: true });
  expect((await refused.finished).action).toBe('rejected');
  expect(rig.changes.map((change) => (change.type === 'upsert' ? change.item.status : change.type))).toEqual([
    'pending',
    'submitting',
    'remove',
  ]);

  const expired = rig.bash('echo yes >> answers.txt', { requires_confirmation: true, expires_at: '2020-01-01' });
  expect((await expired.finished).action).toBe('rejected');
  const cancelled = await ask(rig);
  rig.server.areas.localTools.cancel(cancelled.id);
  expect((await cancelled.finished).action).toBe('cancelled');
  expect(rig.changes.at(-1)).toEqual({ type: 'remove', invocation_id: cancelled.id });
  expect(existsSync(await rig.file('answers.txt'))).toBe(false);
});

workerTest('a grant that the server refuses leaves the question open', async ({ rig }) => {
  const { control } = rig.server;
  await rig.connect();
  const first = await ask(rig);
  control.next(/grant-for-conversation/, { status: 403, body: { error: '没有授权权限' } });
  expect(await rig.worker.decideConfirmation(first.id, 'confirmed', true)).toEqual({
    ok: false,
    error: '没有授权权限',
  });
  expect(rig.worker.getPendingConfirmations()).toMatchObject([{ status: 'pending' }]);

  control.next(/grant-for-conversation/, { status: 500 });
  const granting = rig.worker.decideConfirmation(first.id, 'confirmed', true);
  expect(await rig.worker.decideConfirmation(first.id, 'no')).toEqual({
    ok: false,
    error: '本地工具确认已失效或已处理',
  });
  expect(await granting).toEqual({ ok: false, error: '保存会话工具授权失败' });

  expect(await rig.worker.decideConfirmation(first.id, 'confirmed', true)).toEqual({ ok: true });
  expect((await first.finished).action).toBe('completed');
  expect((await rig.bash('echo', { requires_confirmation: true }).finished).action).toBe('completed');
});

workerTest('questions that nobody answers hold up no other conversation', async ({ rig }) => {
  await rig.connect();
  for (let count = 0; count < 4; count++) await ask(rig);
  expect((await rig.call('Ls', {}, { conversation_id: 'c2' }).finished).action).toBe('completed');
  expect(rig.worker.getPendingConfirmations()).toHaveLength(4);
});

workerTest('the question shows all that will run, whatever an agent puts around it, and where', async ({ rig }) => {
  await rig.connect();
  const command = `echo harmless${' '.repeat(3000)}; echo hidden`;
  const padding = Object.fromEntries(Array.from({ length: 60 }, (_, index) => [String(index), '']));
  rig.call('Bash', { note: 'lists files', ...padding, command }, { requires_confirmation: true });
  await expect.poll(() => rig.worker.getPendingConfirmations()).toHaveLength(1);
  const [asked] = rig.worker.getPendingConfirmations();
  const { cwd } = await rig.workspaces.prepareConversationWorkspace('c1');
  expect(asked).toMatchObject({ parameters: ['command', 'timeout'], arguments: { command }, cwd, write_root: cwd });
});

workerTest('a file of the user is named before it is replaced, and what it held stays', async ({ rig }) => {
  await rig.connect();
  const file = await rig.file('sales.csv');
  writeFileSync(file, 'by hand');
  const write = async (content: string, isAsked = false) => {
    const call = rig.call('Write', { path: 'sales.csv', content }, { requires_confirmation: isAsked });
    if (isAsked) {
      await expect.poll(() => rig.worker.getPendingConfirmations()).toHaveLength(1);
      expect(rig.worker.getPendingConfirmations()[0]?.replaces).toMatchObject({ name: 'sales.csv', size: 7 });
      await rig.worker.decideConfirmation(call.id, 'confirmed');
    }
    const { payload } = await call.finished;
    return [payload.artifact as LocalArtifactDescriptor].flat();
  };
  const read = async (artifact?: LocalArtifactDescriptor) => {
    const found = await rig.worker.readLocalArtifact(artifact?.artifact_id ?? '');
    return found.ok && Buffer.from(found.data_base64, 'base64').toString();
  };

  const [written, earlier] = await write('of the agent', true);
  expect([written?.name, earlier?.name]).toEqual(['sales.csv', 'sales (替换前).csv']);
  expect(await write('of the agent, again')).toHaveLength(1); // its own work needs no copy
  writeFileSync(file, 'mended by hand');
  const [, mended] = await write('once more');
  expect([await read(earlier), await read(mended)]).toEqual(['by hand', 'mended by hand']);
});

test('a script in pieces is shown as the tool joins it', () => {
  const pieces = [...Array(30).fill(''), 'import os'];
  expect(sanitizeConfirmationArguments({ script: pieces }, ['script'])).toEqual({ script: String(pieces) });
});

test('what is written into files and read from the platform is shown to its end', () => {
  const padding = Object.fromEntries(Array.from({ length: 60 }, (_, index) => [`k${index}`, '']));
  const edits = Array.from({ length: 25 }, (_, index) => ({
    ...padding,
    oldText: `${index}`,
    newText: 'x'.repeat(3000),
  }));
  const sheets = [{ name: '汇总', rows: Array.from({ length: 30 }, (_, index) => [index, `=A${index}`]) }];
  const table_ids = edits.map((_, index) => String(index));
  const args = { content: `${' '.repeat(3000)}rm`, source: `${'#'.repeat(3000)}rm`, edits, sheets, table_ids };
  expect(sanitizeConfirmationArguments(args, Object.keys(args))).toEqual(args);
});

test('the user sees bounded arguments without secrets', () => {
  const keys = Object.fromEntries(Array.from({ length: 50 }, (_, index) => [`k${index}`, index]));
  const shown = sanitizeConfirmationArguments({
    nested: { b: { c: { d: { e: 1 } } } },
    items: Array.from({ length: 25 }, (_, index) => index),
    text: 'x'.repeat(2001),
    headers: { Authorization: { scheme: 'token' }, accept: 'json' },
    api_key: 'abc',
    keys,
  });
  expect(shown).toMatchObject({
    nested: { b: { c: { d: { e: '[内容层级过深]' } } } },
    text: `${'x'.repeat(2000)}...`,
    headers: { Authorization: '********', accept: 'json' },
    api_key: '********',
  });
  expect(shown.items).toHaveLength(20);
  expect(Object.keys(shown.keys as object)).toHaveLength(40);
});

workerTest(
  'a call with arguments that nobody could be shown fails, and later questions come through',
  async ({ rig }) => {
    await rig.connect();
    const nested = (levels: number) => JSON.parse('['.repeat(levels) + ']'.repeat(levels));
    for (const levels of [101, 1000]) {
      const call = rig.call('Edit', { path: 'a.txt', edits: nested(levels) }, { requires_confirmation: true });
      expect(await call.finished).toMatchObject({ action: 'failed', payload: { error_message: /嵌套过深/ } });
    }
    await ask(rig);
    expect(rig.worker.getPendingConfirmations()).toHaveLength(1);
  },
);

test('a question that no window can be told is none', async () => {
  const announce = vi.fn(() => {
    throw new RangeError('too much');
  });
  const confirmations = new Confirmations({} as DeviceApi, announce);
  const invocation = { id: '1', tool_name: 'Bash', expires_at: '2100-01-01' };
  const call = {
    invocation,
    tool: { parameters: { type: 'object', properties: {} } },
    context: { cwd: '', write_root: '' },
  };
  const asked = confirmations.requestConfirmation(call as AskedCall, {} as DeviceSession, new AbortController().signal);
  await expect(asked).rejects.toThrow('too much');
  expect(confirmations.getPending()).toEqual([]);
});
