/*
 * Runs the store on real files in one temporary folder, where each test has file names of its own.
 * Opening another store on the same path stands for a restart, as the constructor reads the file
 * anew. Trouble is staged on the disk itself: cut content, a directory in the way, a process
 * killed while it writes.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { transformWithOxc } from 'vite';
import { afterAll, expect, test, vi } from 'vitest';
import { KeyValueStore } from './keyValueStore';

const folder = mkdtempSync(join(tmpdir(), 'movara-store-'));
afterAll(() => rmSync(folder, { recursive: true }));

test('values and the order of their keys survive a restart, and a copy can be changed freely', () => {
  const file = join(folder, 'inner', 'order.json');
  const store = new KeyValueStore(file);
  // A plain object would move `2` and `10` to the front and take `__proto__` for its prototype.
  // Setting `b` again keeps its first place.
  for (const key of ['b', '10', '__proto__', '2']) store.set(key, { key });
  store.set('b', [1]);
  store.delete('2');
  (store.get('b') as number[]).push(2);

  expect(new KeyValueStore(file).get('b')).toEqual([1]);
  expect(new KeyValueStore(file).get('__proto__')).toEqual({ key: '__proto__' });
  expect(JSON.parse(readFileSync(file, 'utf8')).map(([key]: [string]) => key)).toEqual(['b', '10', '__proto__']);
});

test('a damaged file is set aside, not replaced', () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const file = join(folder, 'damaged.json');
  writeFileSync(file, '[["servers",[{"id"');
  const store = new KeyValueStore(file);
  // The constructor has already renamed the broken file, so this write creates a new one beside
  // it.
  store.set('servers', []);
  const aside = readdirSync(folder).find((name) => name.startsWith('damaged.json.damaged-'));
  expect(readFileSync(join(folder, aside ?? ''), 'utf8')).toBe('[["servers",[{"id"');
  expect(log).toHaveBeenCalledOnce();
});

test('a change that a power cut kept from the disk leaves the old values', async () => {
  const file = join(folder, 'cut.json');
  const store = new KeyValueStore(file);
  store.set('name', 'old');
  await vi.waitFor(() => expect(readdirSync(folder)).not.toContain('cut.json.old'));
  store.set('name', 'new');
  // Nothing is awaited from here on: the pending flush could otherwise finish and remove the
  // `.old` file before it is needed.
  expect(readFileSync(`${file}.old`, 'utf8')).toContain('old');
  writeFileSync(file, '');
  vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(new KeyValueStore(file).get('name')).toBe('old');
  expect(new KeyValueStore(file).get('name')).toBe('old');
});

test('a disk that refuses keeps the old values, and brings nothing deleted back', () => {
  const file = join(folder, 'full.json');
  const store = new KeyValueStore(file);
  store.set('token', 'secret');
  store.set('name', 'old');
  mkdirSync(`${file}.new`); // nothing can be written beside the file now
  expect(() => store.set('name', 'new')).toThrow('EISDIR');
  // `delete` drops the key from memory before it writes, while `set` takes the new value over only
  // after the rename: so `token` is gone and `name` is still `old`.
  expect(() => store.delete('token')).toThrow('EISDIR');
  expect([store.get('name'), store.get('token')]).toEqual(['old', undefined]);
  rmdirSync(`${file}.new`);
  store.set('name', 'new');
  expect(new KeyValueStore(file).get('token')).toBeUndefined();
});

test('a process killed while it writes leaves the old or the new state', async () => {
  const file = join(folder, 'killed.json');
  const source = join(import.meta.dirname, 'keyValueStore.ts');
  const script = join(folder, 'write.mjs');
  // The child is plain Node, so it gets the class as JavaScript, with the loop behind it in the
  // same module.
  const { code } = await transformWithOxc(readFileSync(source, 'utf8'), source);
  writeFileSync(
    script,
    `${code}
    const store = new KeyValueStore(process.argv[2]);
    const { count, filler } = store.get('state');
    for (let next = count + 1; ; next++) {
      store.set('state', { count: next, filler });
      if (next === count + 1) console.log('writing');
    }`,
  );
  const filler = 'x'.repeat(200_000);
  new KeyValueStore(file).set('state', { count: 0, filler });
  let last = 0;
  const end = Date.now() + 10_000; // a busy machine does fewer rounds
  for (let round = 0; round < 50 && Date.now() < end; round++) {
    const child = spawn(process.execPath, [script, file], { stdio: ['ignore', 'pipe', 'inherit'] });
    // The child prints only after its first `set` has returned, so the count grows in each round:
    // with 7 stored, 8 is there before the kill.
    await once(child.stdout, 'data');
    // Waits 0 to 9 ms, so that the kills hit different moments.
    await setTimeout(round % 10);
    child.kill('SIGKILL');
    await once(child, 'exit');
    const state = new KeyValueStore(file).get('state') as { count: number; filler: string };
    expect(state.filler).toBe(filler);
    expect(state.count).toBeGreaterThan(last);
    last = state.count;
  }
}, 120_000);
