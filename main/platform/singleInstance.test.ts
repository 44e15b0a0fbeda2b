/*
 * Tests how processes agree on who owns a data folder: handing over at the end, an owner that
 * hangs, and a race after a kill. The first test plays both clients in one process; the others
 * spawn real ones, since a blocked or killed owner can't be played from within.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { transformWithOxc } from 'vite';
import { afterAll, expect, test, vi } from 'vitest';
import { claimFolder, SilentClient } from './singleInstance';

const folder = mkdtempSync(join(tmpdir(), 'movara-instance-'));
afterAll(() => rmSync(folder, { recursive: true }));

/** A program of its own that knows `claimFolder`. */
async function writeScript(file: string, script: string): Promise<void> {
  // The script is appended to the compiled module, so it calls `claimFolder` without an import.
  const source = join(import.meta.dirname, 'singleInstance.ts');
  const { code } = await transformWithOxc(readFileSync(source, 'utf8'), source);
  writeFileSync(file, `${code}\n${script}`);
}

test('a client that starts while another one ends waits and takes its place', async () => {
  const data = join(folder, 'ending');
  const activated = vi.fn();
  const first = await claimFolder(data, activated);
  expect(await claimFolder(data, () => {})).toBeUndefined();
  expect(activated).toHaveBeenCalledOnce();
  first?.leave();
  const next = claimFolder(data, () => {});
  // After `leave` the owner answers that it is ending, which stops the second one's timer. Its
  // claim stays open until `release` cuts the connection.
  expect(await Promise.race([next, wait(200, 'waiting')])).toBe('waiting');
  first?.release();
  expect(await next).toBeDefined();
  (await next)?.release();
});

test('a client that hangs is named to who starts another one', async () => {
  const data = join(folder, 'hanging');
  const script = join(folder, 'hang.mjs');
  // The endless loop blocks the event loop: the system still accepts connections, but no answer
  // comes, so the claim gives up after 300 ms.
  await writeScript(script, "await claimFolder(process.argv[2], () => {}); console.log('first'); while (true);");
  const hanging = spawn(process.execPath, [script, data], { stdio: ['ignore', 'pipe', 'inherit'] });
  await once(hanging.stdout, 'data');
  await expect(claimFolder(data, () => {}, 300)).rejects.toThrow(`start again: ${hanging.pid}`);
  // Without the file the process number is unknown, yet the error stays the same.
  rmSync(join(data, 'client.pid'));
  await expect(claimFolder(data, () => {}, 300)).rejects.toThrow(SilentClient);
  hanging.kill('SIGKILL');
});

test('of several clients that start at once after a killed one, one gets the folder', async () => {
  const script = join(folder, 'start.mjs');
  await writeScript(
    script,
    `while (Date.now() < Number(process.argv[3])); // all begin in the same moment
    console.log((await claimFolder(process.argv[2], () => {})) ? 'first' : 'second');`,
  );
  for (let round = 0; round < 6; round++) {
    // Half a second lets all four processes load before they race.
    const time = String(Date.now() + 500);
    const started = Array.from({ length: 4 }, () =>
      spawn(process.execPath, [script, join(folder, 'data'), time], { stdio: ['ignore', 'pipe', 'inherit'] }),
    );
    const said = await Promise.all(started.map(async (child) => `${await once(child.stdout, 'data')}`.trim()));
    // A killed owner can't remove its socket, so each round after the first begins with a stale
    // one.
    for (const child of started) child.kill('SIGKILL');
    expect(said.sort()).toEqual(['first', 'second', 'second', 'second']);
  }
}, 120_000);
