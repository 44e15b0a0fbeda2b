import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { LocalArtifactDescriptor } from '../../../bridge/records';
import { MAX_INLINE_RESULT_BYTES } from '../../limits';
import { type LocalExecutionContext, textResult } from '../contracts';
import { SpreadRecordStore } from '../records/SpreadRecordStore';
import { makeTestFolder, storesIn, testEncryption, testFiles } from '../testHost';
import { LocalArtifacts } from './LocalArtifacts';
import { collectArtifactCandidates, packResult } from './toolResult';

let folder: string;
let activeServer: string;
let artifacts: LocalArtifacts;
let context: LocalExecutionContext;

const owner = { serverId: 'server-a', deviceId: 'device' };
const invocation = { id: 'i1', tool_name: 'Bash' };
const inWork = (name: string) => path.join(folder, 'work', name);
const sha256 = (content: string) => createHash('sha256').update(content).digest('hex');

beforeEach(() => {
  folder = makeTestFolder('artifacts');
  mkdirSync(inWork('sub'), { recursive: true });
  activeServer = 'server-a';
  artifacts = new LocalArtifacts({
    artifactStore: new SpreadRecordStore({ name: 'a', openStore: storesIn(folder), encryption: testEncryption }),
    servers: { getActive: () => ({ id: activeServer, url: '' }) },
    secrets: { getDeviceId: () => 'device' },
    files: testFiles(),
    say: String,
  });
  const root = path.join(folder, 'work');
  context = { read_roots: [root], write_root: root, cwd: root, conversation_id: 'c', mode: 'conversation' };
});
afterEach(() => rmSync(folder, { recursive: true }));

test('one byte above the limit makes a large output a file of this device', async () => {
  const text = '字'.repeat(MAX_INLINE_RESULT_BYTES / 3);
  const inline = text + 'a'.repeat(MAX_INLINE_RESULT_BYTES - Buffer.byteLength(text));
  const payload = async (output: string, details = {}) => {
    const result = await packResult('Bash', textResult(output, details), context, path.join(folder, 'outputs'));
    return artifacts.prepareSuccessPayload(owner, invocation, result);
  };
  expect(await payload(inline)).toEqual({
    result: inline,
    result_hash: sha256(JSON.stringify(inline)),
  });

  writeFileSync(inWork('a.csv'), 'a,b');
  const large = await payload(`${inline}b`, { artifacts: [{ path: inWork('a.csv') }] });
  const [file, output] = large.artifact as [LocalArtifactDescriptor, LocalArtifactDescriptor];
  expect(file).toMatchObject({ name: 'a.csv', media_type: 'text/csv', size: 3, sha256: sha256('a,b') });
  expect(output).toMatchObject({ name: 'Bash.txt', size: MAX_INLINE_RESULT_BYTES + 1, sha256: sha256(`${inline}b`) });
  expect(String(large.result).split('\n').slice(0, 3)).toEqual([
    `本地工具输出较大（${MAX_INLINE_RESULT_BYTES + 1} 字节），完整内容已保存为设备本地产物。`,
    `artifact_id: ${output.artifact_id}`,
    '',
  ]);
  const read = await artifacts.readLocalArtifact(output.artifact_id);
  expect(read.ok && Buffer.from(read.data_base64, 'base64').toString()).toBe(`${inline}b`);
});

test('only files that really lie in the write root are artifacts', async () => {
  writeFileSync(inWork('made.png'), '1');
  writeFileSync(inWork('sub/table.pkl'), '1');
  writeFileSync(path.join(folder, 'outside.txt'), '1');
  symlinkSync(path.join(folder, 'outside.txt'), inWork('link.txt'));
  const details = {
    path: inWork('made.png'),
    artifacts: [
      { path: inWork('made.png'), filename: '../shown.png', mime_type: 'image/png' },
      { path: inWork('link.txt') },
      { path: path.join(folder, 'outside.txt') },
      { path: inWork('absent') },
      { path: 5 },
      'text',
    ],
    pkl_paths: [inWork('sub/table.pkl')],
  };
  expect(await collectArtifactCandidates('Write', details, context)).toEqual([
    { path: inWork('made.png'), name: 'shown.png', media_type: 'image/png' },
    { path: inWork('sub/table.pkl'), name: 'table.pkl', media_type: 'application/octet-stream' },
  ]);
  expect(await collectArtifactCandidates('Bash', { path: inWork('made.png') }, context)).toEqual([]);
});

test('a file is saved under the name and at the place that the user chooses', async () => {
  writeFileSync(inWork('a.txt'), 'content');
  const made = await packResult('Write', textResult('', { path: inWork('a.txt') }), context, folder);
  const { artifact } = artifacts.prepareSuccessPayload(owner, invocation, made);
  const id = (artifact as LocalArtifactDescriptor).artifact_id;
  const target = path.join(folder, 'copy.txt');
  const offered: unknown[] = [];
  const choose = (answer?: string) => async (options: unknown) => {
    offered.push(options);
    return answer;
  };
  expect(await artifacts.saveLocalArtifact(id, '../x:y', choose())).toEqual({ ok: true, canceled: true });
  expect(offered).toEqual([{ defaultPath: 'x_y' }]);
  const saved = { ok: true, canceled: false, filePath: target };
  expect(await artifacts.saveLocalArtifact(id, undefined, choose(target))).toEqual(saved);
  expect(readFileSync(target, 'utf8')).toBe('content');
  expect(await artifacts.saveLocalArtifact(id, 'a.txt', choose(inWork('a.txt')))).toMatchObject({ canceled: false });
  expect(readFileSync(inWork('a.txt'), 'utf8')).toBe('content');

  const shown: string[] = [];
  const show = async (file: string) => void shown.push(file);
  expect(await artifacts.showLocalArtifact(id, show)).toEqual({ ok: true });
  expect(await artifacts.showLocalArtifact('unknown', show)).toMatchObject({ ok: false });
  expect(shown).toEqual([inWork('a.txt')]);

  const error = async (artifactId: string) => {
    const answer = await artifacts.saveLocalArtifact(artifactId, 'a', choose(path.join(folder, 'never')));
    return answer.ok ? undefined : answer.error;
  };
  expect(await error('x'.repeat(129))).toBe('本地文件标识无效');
  expect(await error('unknown')).toBe('该文件不在当前客户端设备上');
  rmSync(inWork('a.txt'));
  expect(await error(id)).toBe('本地文件已不存在');
  activeServer = 'server-b';
  expect(await error(id)).toBe('该文件不在当前客户端设备上');
  expect(existsSync(path.join(folder, 'never'))).toBe(false);
});
