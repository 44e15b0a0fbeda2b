/*
 * Checks by tables which containers accept a widget, how far neighbours are pushed apart, and
 * which background a page gets. Items are plain records keyed by widget id, so no dashboard has to
 * be mounted. The rule and gap functions only read their input, which lets the cases share
 * fixtures and run in any order.
 */
import { expect, test } from 'vitest';
import type { LayoutItem } from '../../../contracts/dashboard';
import { pageBackground, resolveCanvasBackground, themeBackground } from './background';
import { getDashboardGapOffsets } from './gaps';
import { canSetLayoutParent, getLayoutDepth, getLayoutDescendantIds, getLayoutSlotAncestors } from './rules';

const chartTypes = {
  panel: 'PanelContainer',
  inner: 'FlexContainer',
  tabs: 'BiTabContainer',
  old: 'Tabs',
  bar: 'Bar',
  1: 'PanelContainer',
  2: 'PanelContainer',
  3: 'PanelContainer',
  4: 'PanelContainer',
  5: 'PanelContainer',
};
/**
 * Walking up from either one leads back to it, so its depth is infinite and no depth limit admits
 * a further widget.
 */
const ring = { panel: { parentId: 'inner' }, inner: { parentId: 'panel' } };
/**
 * Widget 5 stands in four containers. Putting bar into it gives depth 5, which is still allowed;
 * with panel inside 5, bar would reach depth 6 and is refused. These two rows therefore hold the
 * default limit at exactly 5. The numeric parent ids also check that ids are compared as strings.
 */
const deep = { 2: { parentId: 1 }, 3: { parentId: 2 }, 4: { parentId: 3 }, 5: { parentId: 4 } };

test.each<[string, Record<string, LayoutItem>, string | null, boolean]>([
  ['bar', {}, null, true],
  ['bar', {}, 'panel', true],
  ['bar', {}, 'nobody', false],
  ['panel', {}, 'bar', false],
  ['panel', {}, 'panel', false],
  ['tabs', {}, 'old', false],
  ['panel', {}, 'tabs', true],
  ['panel', { inner: { parentId: 'panel' } }, 'inner', false],
  ['bar', ring, 'panel', false],
  ['bar', deep, '5', true],
  ['bar', { ...deep, panel: { parentId: 5 } }, 'panel', false],
])('%s with the layout %j may stand in %s: %s', (chartId, items, parentId, expected) => {
  expect(canSetLayoutParent({ items, chartTypes, chartId, parentId })).toBe(expected);
});

test('containers know what is in them, and ends where they contain themselves', () => {
  const items = { panel: {}, inner: { parentId: 'panel' }, bar: { parentId: 'inner' }, tabs: {} };
  // Deepest first: bar has depth 2 and inner 1, so whoever works through the list meets contents
  // before their container.
  expect(getLayoutDescendantIds(items, 'panel')).toEqual(['bar', 'inner']);
  expect([getLayoutDepth(items, 'bar'), getLayoutDepth(ring, 'panel')]).toEqual([2, Number.POSITIVE_INFINITY]);
});

test('the tabs around widgets are named once, the outer ones first', () => {
  // The slot named content is no tab and is left out. The id outer has no entry of its own, which
  // simply ends the chain there.
  const items = {
    panel: { parentId: 'outer', slotId: 't1' },
    tabs: { parentId: 'panel', slotId: 'content' },
    bar: { parentId: 'tabs', slotId: 't2' },
    line: { parentId: 'tabs', slotId: 't2' },
  };
  expect(getLayoutSlotAncestors(items, ['bar', 'line'])).toEqual([
    { parentId: 'outer', slotId: 't1' },
    { parentId: 'tabs', slotId: 't2' },
  ]);
});

const box = (x: number, y: number, more: LayoutItem = {}): LayoutItem => ({ x, y, width: 100, height: 50, ...more });

// Offsets are added to the stored place and carry on along the row. With a gap of 10, the box at
// 105 moves 5 to 110 and now ends at 210, so the one at 210 has to move 10 to 220. An overlap of a
// single pixel, 99 against 100, already counts as intended and moves nothing.
test.each<[string, LayoutItem[], [number, number][]]>([
  [
    'push each other on',
    [box(0, 0), box(105, 0), box(210, 0)],
    [
      [0, 0],
      [5, 0],
      [10, 0],
    ],
  ],
  [
    'that touch get the whole gap',
    [box(0, 0), box(100, 0), box(0, 50)],
    [
      [0, 0],
      [10, 0],
      [0, 10],
    ],
  ],
  [
    'that overlap stay',
    [box(0, 0), box(99, 0)],
    [
      [0, 0],
      [0, 0],
    ],
  ],
  [
    'of other rows stay',
    [box(0, 0), box(100, 60)],
    [
      [0, 0],
      [0, 0],
    ],
  ],
  [
    'in other containers stay',
    [box(0, 0), box(100, 0, { parentId: 'p' })],
    [
      [0, 0],
      [0, 0],
    ],
  ],
])('neighbours %s', (_name, items, expected) => {
  // Spreading the array makes each index the widget id, which is how the offsets are looked up
  // below.
  const offsets = getDashboardGapOffsets({ ...items } as never, 10);
  expect(getDashboardGapOffsets({ ...items } as never, '10px')).toEqual(offsets);
  expect(items.map((_item, place) => Object.values(offsets.get(String(place))!))).toEqual(expected);
});

test('without a gap nothing moves', () => {
  // The map is empty instead of holding zero offsets, so callers must cope with a missing entry.
  for (const gap of [0, -1, Number.NaN, undefined]) expect(getDashboardGapOffsets({ a: box(0, 0) }, gap).size).toBe(0);
});

const surface = 'var(--lm-surface-bg, #fff)';
// A value counts unless show is explicitly false; an empty one falls back to the surface colour.
test.each([
  [{ show: false, value: '#123456' }, surface],
  [{ show: true, value: '' }, surface],
  [{ show: true, value: '#123456' }, '#123456'],
  [{ value: '#123456' }, '#123456'],
  [{ mode: 'auto' }, surface],
  [{ light: '#fff', dark: '#000' }, '#fff'],
  ['', surface],
  ['linear-gradient(red, blue)', 'linear-gradient(red, blue)'],
])('the ground %j is %s', (setting, expected) => expect(resolveCanvasBackground(setting)).toBe(expected));

test('pictures of a page', () => {
  const page = { backgroundColor: '#000', backgroundImage: '/a.png', backgroundSize: 2 };
  expect(pageBackground(page, 'pc')).toMatchObject({ backgroundImage: 'url("/a.png")', backgroundRepeat: 'repeat' });
  const sizeOf = (backgroundSize: unknown) => pageBackground({ ...page, backgroundSize } as never, 'pc').backgroundSize;
  // Sizes arrive as numbers or as CSS text: text passes through unchanged, and a missing size ends
  // up as contain.
  expect([3, 'cover', '50% auto', 4, undefined].map(sizeOf)).toEqual([
    'cover',
    'cover',
    '50% auto',
    'contain',
    'contain',
  ]);
  expect(pageBackground(page, 'app')).not.toHaveProperty('backgroundImage');
  expect(themeBackground({ type: 'image', fallbackColor: '#111' })).toMatchObject({
    background: '#111',
    backgroundImage: 'none',
  });
});
