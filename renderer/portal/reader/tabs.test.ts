/*
 * Checks the rules for tabs without a page: which content stays alive, what shows after closing
 * and how many labels fit. The states are built by opening ids one after the other, so the order
 * of ids is the order of visits.
 */
import { expect, test } from 'vitest';
import { closeTab, type HistoryLabel, MAX_CACHED_TABS, NO_TABS, openTab, type PortalTabs, stripOf } from './tabs';

/**
 * An id that begins with "home" makes a home page.
 */
const label = (id: string): HistoryLabel => ({ id, label: id, type: 1, isHomepage: id.startsWith('home') });
const open = (ids: string[], tabs = NO_TABS): PortalTabs => ids.reduce((all, id) => openTab(all, label(id)), tabs);
const idsOf = ({ allHistoryLabels }: PortalTabs) => allHistoryLabels.map(({ id }) => id).join(' ');
const names = (prefix: string, count: number) => Array.from({ length: count }, (_, place) => `${prefix}${place}`);

test('the tab that was not visited for longest ends, a home page only among home pages, and both stay in the strip', () => {
  const full = open(['home', ...names('t', MAX_CACHED_TABS - 1)]);
  // t0 is visited again, so t1 is now the oldest besides home. The ninth id, "new", pushes t1 out,
  // though home has the lowest visit number.
  const next = open(['t0', 'new'], full);
  expect(next.cached).not.toContain('t1');
  expect(next.cached).toEqual(expect.arrayContaining(['home', 't0', 'new']));
  expect(idsOf(next)).toBe(`home ${names('t', MAX_CACHED_TABS - 1).join(' ')} new`);

  // Here all others are home pages, so the oldest of them goes; the tab just opened is spared.
  const pages = open([...names('home', MAX_CACHED_TABS), 'new']);
  expect(pages.cached).toHaveLength(MAX_CACHED_TABS);
  expect([pages.cached.includes('home0'), pages.cached.includes('new')]).toEqual([false, true]);
});

test.each([
  ['b', 'a c d', 'c'],
  ['d', 'a b c', 'c'],
])('closing %s leaves %s, and shows %s', (id, left, shown) => {
  // Opening "a" twice adds no second label and does not move the first.
  const { tabs, next } = closeTab(open(['a', 'b', 'c', 'd', 'a']), id);
  expect([idsOf(tabs), next]).toEqual([left, shown]);
});

test('closing the only tab leaves nothing', () => expect(closeTab(open(['a']), 'a')).toEqual({ tabs: NO_TABS }));

test.each([
  [0, ''],
  [40 + 144, 'c'],
  [40 + 144 + 10 + 143, 'c'],
  [40 + 144 + 10 + 144, 'b c'],
  [2000, 'a b c'],
])('a strip of %i px shows "%s"', (width, shown) => {
  // 337 px gives 307 / 154, rounded down to one tab; one pixel more gives exactly two.
  const { historyLabel, historyLabelMore } = stripOf(['a', 'b', 'c'].map(label), width);
  expect(historyLabel.map(({ id }) => id).join(' ')).toBe(shown);
  expect([...historyLabelMore, ...historyLabel].map(({ id }) => id)).toEqual(['a', 'b', 'c']);
});
