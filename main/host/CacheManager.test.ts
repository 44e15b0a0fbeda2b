/*
 * Runs the cache on real files in a temporary folder, with a clock that moves one tick each time
 * it is asked. Each test gets a fresh folder, and a second call of open() stands for a restart:
 * the new cache starts with no reads in memory and has to rely on the index and the value files
 * that the first one left.
 */
import { mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeEach, expect, test } from 'vitest';
import { CACHE_AGE_LIMIT_MS, CACHE_SIZE_LIMIT } from '../limits';
import { KeyValueStore } from '../platform/keyValueStore';
import { CacheManager } from './CacheManager';

const base = mkdtempSync(join(tmpdir(), 'movara-cache-'));
afterAll(() => rmSync(base, { recursive: true }));

let folder: string;
let index: KeyValueStore;
let time = 0;
const open = () => new CacheManager(new KeyValueStore(join(folder, 'index.json')), join(folder, 'files'), () => ++time);

beforeEach(() => {
  folder = mkdtempSync(join(base, 'run-'));
  index = new KeyValueStore(join(folder, 'index.json'));
});

test('values survive a restart; a file that is gone is forgotten', async () => {
  const cache = open();
  expect(cache.getStats()).toEqual({ totalSize: 0, entryCount: 0, maxSize: CACHE_SIZE_LIMIT });
  await cache.set('../报表', { rows: [1, 2] });
  await cache.set('b', undefined);
  const later = open();
  expect(await later.get('../报表')).toEqual({ rows: [1, 2] });
  expect(await later.get('b')).toBeNull();
  // The text {"rows":[1,2]} takes 14 bytes. The undefined value was stored as null, which takes 4
  // and counts as an entry although it reads like a missing one.
  expect(later.getStats()).toMatchObject({ totalSize: 18, entryCount: 2 });
  for (const name of readdirSync(join(folder, 'files'))) rmSync(join(folder, 'files', name));
  expect(await later.get('../报表')).toBeNull();
  expect(later.getStats().entryCount).toBe(1);
});

test('the least recently read values make room, also when they were read in an earlier run', async () => {
  index.set('maxSizeBytes', 30);
  const earlier = open();
  // With its quotes each value takes 10 bytes, so three of them fill the 30 exactly.
  for (const key of ['a', 'b', 'c']) await earlier.set(key, 'x'.repeat(8));
  await earlier.get('a');
  earlier.close();
  const cache = open();
  // The new value leaves 20 bytes for the others. Reading "a" made it the most recent, so "b" is
  // now the oldest and goes.
  await cache.set('d', 'x'.repeat(8));
  const found = await Promise.all(['a', 'b', 'c', 'd'].map((key) => cache.get(key)));
  expect(found.map((value) => value !== null)).toEqual([true, false, true, true]);
  await cache.set('a', 'x'.repeat(6)); // its old size does not count
  expect(cache.getStats()).toMatchObject({ totalSize: 28, entryCount: 3 });
  // Its 102 bytes exceed the whole limit: the others go, and it is stored all the same.
  await cache.set('large', 'x'.repeat(100));
  expect(cache.getStats().entryCount).toBe(1);
  expect(readdirSync(join(folder, 'files'))).toHaveLength(1);
});

test('old values are served until the next start forgets them', async () => {
  const cache = open();
  await cache.set('old', 1);
  time += CACHE_AGE_LIMIT_MS;
  await cache.set('new', 2);
  writeFileSync(join(folder, 'files', 'begun.new'), '');
  // This read makes the entry recent but not younger, since prune goes by the time of creation.
  expect(await cache.get('old')).toBe(1);
  cache.prune();
  expect([await cache.get('old'), await cache.get('new')]).toEqual([null, 2]);
  expect(readdirSync(join(folder, 'files'))).toHaveLength(1);
  cache.clear();
  expect(await cache.get('new')).toBeNull();
  expect(readdirSync(join(folder, 'files'))).toEqual([]);
});
