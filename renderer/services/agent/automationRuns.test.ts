/*
 * Checks how `appendRunPage` decides whether more runs follow once a second page joins a full
 * first one, for the different forms a server's answer can take.
 */
import { expect, test } from 'vitest';
import { appendRunPage, NO_RUNS } from './automationRuns';

const runs = (count: number) => Array.from({ length: count }, (_, id) => ({ id, status: 'success' }));

test.each([
  ['the next page', { next_page: 3, count: 20 }, 10, true],
  ['no next page', { next_page: null, count: 99 }, 10, false],
  ['yes', { next_page: true }, 1, true],
  ['an address', { next: 'https://…?p=3', count: 20 }, 10, true],
  ['more runs than are known', { next: null, count: 25 }, 10, true],
  ['as many runs as are known', { count: 15 }, 5, false],
  ['nothing, after a full page', {}, 10, true],
  ['nothing, after the rest', {}, 9, false],
])('where the server tells %s, it is known whether runs follow', (_case, answer, added, hasMore) => {
  // The first page holds 10 runs, so a `count` of 25 exceeds the 20 known after ten more, while a
  // `count` of 15 equals 10 + 5.
  const first = appendRunPage(NO_RUNS, { page: 1, size: 10 }, runs(10));
  const second = appendRunPage(first, { page: 2, size: 10 }, { results: runs(added), ...answer });
  expect([second.runs.length, second.page, second.hasMore]).toEqual([10 + added, 2, hasMore]);
});
