/*
 * Follows one file through the dialogs, a write and a read, on a real disk with a link and a pipe
 * beside it. Access has to come from a dialog of the same window, so it is tried before the
 * dialogs and from a second window too.
 */
import { execFileSync } from 'node:child_process';
import { linkSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { makeTestFolder, testFiles } from '../agent/testHost';
import type { ClientWindow } from '../platform/types';
import { FileAccess } from './FileAccess';

test('pages write the files that the user has chosen for them, each as a whole', async () => {
  const folder = makeTestFolder('files');
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const [file, link, pipe] = ['report.csv', 'link.csv', 'pipe'].map((name) => join(folder, name)) as [
    string,
    string,
    string,
  ];
  writeFileSync(file, 'old');
  linkSync(file, join(folder, 'kept')); // shows what becomes of the old content
  symlinkSync(file, link);
  // Opening a pipe without a writer would block, so the read below must refuse it instead of
  // waiting.
  execFileSync('mkfifo', [pipe]);
  const window = {} as ClientWindow;
  const files = new FileAccess(
    { showSaveDialog: async () => link, showOpenDialog: async () => [file, pipe] },
    { findSpaceForPath: () => Promise.reject(new Error('No space')) },
    testFiles(),
  );
  await expect(files.writeFile(window, link, 'new')).rejects.toThrow('Invalid file path');
  await files.showSaveDialog(window, {});
  await files.showOpenDialog(window, {});
  await files.writeFile(window, link, { base64: Buffer.from('新').toString('base64') });
  // The write went through the link to its target. The second name still holds "old", so the file
  // was replaced by a new one, not overwritten in place.
  expect([await files.readFile(window, file), readFileSync(join(folder, 'kept'), 'utf8')]).toEqual(['新', 'old']);
  await expect(files.readFile(window, pipe)).rejects.toThrow('Not a regular file');
  await expect(files.readFile({} as ClientWindow, file)).rejects.toThrow('Invalid file path');
  // No temporary file is left behind.
  expect(readdirSync(folder).sort()).toEqual(['kept', 'link.csv', 'pipe', 'report.csv']);
});
