/*
 * Sends small job scripts through `callWorker` into real child processes and checks what comes
 * back: a value, the job's own error, or the failure of a process that ended early or was killed.
 * Every call overwrites the same script file, so calls must be awaited one after another.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { callWorker } from './callWorker';

let folder: string;
beforeAll(() => {
  folder = mkdtempSync(join(tmpdir(), 'worker-'));
});
afterAll(() => rmSync(folder, { recursive: true }));

const limits = { timeoutMs: 60_000, memoryMb: 64 };
const call = (job: string, more = {}) => {
  const file = join(folder, 'job.worker.mjs');
  writeFileSync(file, `process.once('message', (job) => { ${job} });`);
  return callWorker(pathToFileURL(file), { size: 2n }, { ...limits, ...more });
};

test('a job answers or says why not', async () => {
  // The bigint gets across only with the advanced serialization: 2n + 1n gives 3n, where JSON
  // would throw.
  expect(await call('process.send({ value: job.size + 1n }, () => process.exit())')).toBe(3n);
  await expect(call('process.send({ error: "no such sheet" }, () => process.exit())')).rejects.toThrow('no such sheet');
});

test('a job that ends its process, never ends or is no longer wanted ends alone', async () => {
  await expect(call('process.abort()')).rejects.toThrow('The file could not be processed');
  // Each array takes about 8 MB, so some eight of them reach the 64 MB limit.
  await expect(call('const rows = []; for (;;) rows.push(new Array(1e6).fill(rows))')).rejects.toThrow(
    'The file could not be processed',
  );
  await expect(call('for (;;);', { timeoutMs: 300 })).rejects.toThrow('takes too long');
  await expect(call('for (;;);', { signal: AbortSignal.timeout(300) })).rejects.toThrow('abort');
});
