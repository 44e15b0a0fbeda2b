/*
 * Checks on a real folder tree with symbolic links which real path a read or a write reaches, and
 * which targets are refused. The tree is made once and shared, so a test must leave it as it was.
 * In the tables, paths are relative to the test folder and undefined stands for a rejection.
 */
import { mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { LocalExecutionContext } from '../contracts';
import { makeTestFolder } from '../testHost';
import { resolveReadPath, resolveWritePath, verifyWrittenPath } from './paths';

let folder: string;
let task: LocalExecutionContext;
let chat: LocalExecutionContext;

beforeAll(() => {
  folder = makeTestFolder('paths');
  const at = (name: string) => path.join(folder, name);
  for (const name of ['root/runs/1', 'root-beside', 'outside']) mkdirSync(at(name), { recursive: true });
  for (const name of ['root/data.csv', 'root/runs/1/made.txt', 'outside/secret.txt'])
    writeFileSync(at(name), 'as it was');
  symlinkSync(at('outside'), at('root/runs/1/way-out'));
  symlinkSync(at('outside/secret.txt'), at('root/runs/1/file-out'));
  // A relative link counts from its own folder: three steps up from root/runs/1 is the test
  // folder, so this leads to outside/new.txt, which does not exist. realpath fails on it, and only
  // readlink shows where a write would land.
  symlinkSync('../../../outside/new.txt', at('root/runs/1/nowhere'));
  symlinkSync('loop', at('root/runs/1/loop'));
  symlinkSync(at('root'), at('alias'));
  const root = at('root');
  chat = { read_roots: [root], write_root: root, cwd: root, conversation_id: 'c', mode: 'conversation' };
  // The run reads all of root but writes only below root/runs/1, while cwd stays root. A relative
  // name therefore has two possible meanings.
  task = { ...chat, write_root: at('root/runs/1'), mode: 'automation' };
});
afterAll(() => rmSync(folder, { recursive: true }));

// made.txt is missing in cwd but exists in the write root, so it is found there; missing/file
// exists in neither and stays under cwd. root-beside shares the beginning of its name with root,
// yet its relative path is ../root-beside, hence outside.
test.each([
  ['data.csv', 'root/data.csv'],
  ['made.txt', 'root/runs/1/made.txt'],
  ['runs/../data.csv', 'root/data.csv'],
  ['missing/file', 'root/missing/file'],
  ['{folder}/alias/data.csv', 'root/data.csv'],
  ['../outside/secret.txt', undefined],
  ['{folder}/outside/secret.txt', undefined],
  ['{folder}/root-beside', undefined],
  ['runs/1/way-out/secret.txt', undefined],
  ['file-out', undefined],
])('reading %s reaches %s', async (given, expected) => {
  // The tables are built before beforeAll has set folder, so {folder} is filled in only here.
  const read = async () => path.relative(folder, await resolveReadPath(task, given.replace('{folder}', folder)));
  if (expected) expect(await read()).toBe(expected);
  else await expect(read()).rejects.toThrow(/^Path is outside the workspace: /);
});

// new/out.csv first becomes root/new/out.csv, outside the write root, and then
// root/runs/1/new/out.csv, which is taken. Both tries fail for ../../data.csv: from the write root
// it reaches root/data.csv, which may only be read.
test.each([
  ['new/out.csv', 'root/runs/1/new/out.csv'],
  ['runs/1/made.txt', 'root/runs/1/made.txt'],
  ['{folder}/alias/runs/1/made.txt', 'root/runs/1/made.txt'],
  ['{folder}/root/data.csv', undefined],
  ['../../data.csv', undefined],
  ['way-out/new.txt', undefined],
  ['file-out', undefined],
  ['nowhere', undefined],
])('writing %s reaches %s', async (given, expected) => {
  const write = async () => path.relative(folder, await resolveWritePath(task, given.replace('{folder}', folder)));
  if (expected) expect(await write()).toBe(expected);
  else await expect(write()).rejects.toThrow(/^Path is outside the writable folder: /);
});

test('a link to itself is no place to write', async () => {
  // A loop is not reported as a missing file, so realPathOf passes the system's error on at once;
  // its wording is left open here.
  await expect(resolveWritePath(task, 'loop')).rejects.toThrow();
});

// file-out passes the check for existence, since that follows the link, and fails only by its real
// path. The write root itself counts as inside, its relative path being empty.
test('a written file counts only when it really lies in the write root', async () => {
  const inRun = (name: string) => path.join(task.write_root, name);
  expect(await verifyWrittenPath(inRun('made.txt'), task.write_root)).toBe(inRun('made.txt'));
  expect(await verifyWrittenPath(task.write_root, task.write_root)).toBe(task.write_root);
  await expect(verifyWrittenPath(inRun('file-out'), task.write_root)).rejects.toThrow(
    `写入后的目标路径超出允许目录: ${inRun('file-out')}`,
  );
  await expect(verifyWrittenPath(inRun('absent'), task.write_root)).rejects.toThrow(
    `写入目标不存在: ${inRun('absent')}`,
  );
  expect(readFileSync(path.join(folder, 'outside/secret.txt'), 'utf8')).toBe('as it was');
});
