import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { transformWithOxc } from 'vite';
import { afterAll, expect, test, vi } from 'vitest';
import { claimFolder } from './singleInstance';

const folder = mkdtempSync(join(tmpdir(), 'movara-instance-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('a client that starts while another one ends waits and takes its place', async () => {
  const data = join(folder, 'ending');
  const activated = vi.fn();
  const first = await claimFolder(data, activated);
  expect(await claimFolder(data, () => {})).toBeUndefined();
  expect(activated).toHaveBeenCalledOnce();
  first?.leave();
  const next = claimFolder(data, () => {});
  expect(await Promise.race([next, wait(200, 'waiting')])).toBe('waiting');
  first?.release();
  expect(await next).toBeDefined();
  (await next)?.release();
});

test('of several clients that start at once after a killed one, one gets the folder', async () => {
  const source = join(import.meta.dirname, 'singleInstance.ts');
  const script = join(folder, 'start.mjs');
  const { code } = await transformWithOxc(readFileSync(source, 'utf8'), source);
  writeFileSync(
    script,
    `${code}
    while (Date.now() < Number(process.argv[3])); // all begin in the same moment
    console.log((await claimFolder(process.argv[2], () => {})) ? 'first' : 'second');`,
  );
  for (let round = 0; round < 6; round++) {
    const time = String(Date.now() + 500);
    const started = Array.from({ length: 4 }, () =>
      spawn(process.execPath, [script, join(folder, 'data'), time], { stdio: ['ignore', 'pipe', 'inherit'] }),
    );
    const said = await Promise.all(started.map(async (child) => `${await once(child.stdout, 'data')}`.trim()));
    for (const child of started) child.kill('SIGKILL');
    expect(said.sort()).toEqual(['first', 'second', 'second', 'second']);
  }
}, 120_000);
