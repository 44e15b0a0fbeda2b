/*
 * Runs the folder threads of UserFiles against real temporary folders, where slow regular
 * expressions keep a thread as busy as a hanging drive would. Silence, recovery, long searches and
 * the refusal of links are checked through the public methods alone.
 */
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { UserFiles } from './UserFiles';

function openFolders(patienceMs: number) {
  // The temporary path may itself contain a link, which read would refuse, so it is resolved
  // first.
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'user-files-')));
  const [lost, near] = [join(folder, 'lost'), join(folder, 'near')];
  for (const root of [lost, near]) mkdirSync(root);
  const files = new UserFiles({ roots: () => [lost, near], patienceMs, silenceText: (root) => `No answer: ${root}` });
  onTestFinished(async () => {
    await files.stop();
    rmSync(folder, { recursive: true });
  });
  return { lost, near, files };
}

test('a folder that does not answer fails alone, at once for the next who asks, until it is back', async () => {
  const { lost, near, files } = openFolders(1000);
  // To try this pattern on this name takes seconds: the thread is as busy as one that waits for a drive.
  writeFileSync(join(lost, `${'a'.repeat(26)}b`), '');
  const hanging = files.tree(lost, 0, /^(a|a)+$/);
  await expect(hanging).rejects.toThrow(`No answer: ${lost}`);
  await expect(files.stat(lost)).rejects.toThrow(`No answer: ${lost}`);
  expect(await files.stat(near)).toMatchObject({ kind: 'directory' });
  // The late answer to the abandoned tree call ends the silence; until then each try is rejected
  // at once and counts as undefined.
  await expect.poll(() => files.stat(lost).catch(() => undefined)).toMatchObject({ kind: 'directory' });
});

test('a long search goes on where nothing matches', async () => {
  const { lost, files } = openFolders(1000);
  // Each name takes the pattern a moment, all together longer than the patience.
  for (let count = 0; count < 300; count++) writeFileSync(join(lost, `${'a'.repeat(19)}${count}`), '');
  // Any message from the thread, even one without an answer, restarts the patience of 1000 ms.
  expect(await files.find(lost, { wanted: [/^(a|a)+$/], ignored: [], deepest: 0 })).toEqual([]);
});

test('a file is read only where it really stands', async () => {
  const { lost, near, files } = openFolders(10_000);
  writeFileSync(join(lost, 'file'), 'text');
  symlinkSync(lost, join(near, 'link'));
  // Two bytes are asked for: 116 and 101 are the "te" of "text", while size stays that of the
  // whole file.
  expect(await files.read(join(lost, 'file'), 2)).toEqual({ size: 4, bytes: new Uint8Array([116, 101]) });
  await expect(files.read(join(near, 'link', 'file'), 4)).rejects.toThrow();
  expect(await files.read(lost, 4)).toBeUndefined();
  await expect(files.read(join(lost, 'absent'), 4)).rejects.toMatchObject({ code: 'ENOENT' });
});
