/*
 * Checks `align` and `moveTo` by the places that they leave in small pages built from records.
 * Most tests share one page of three widgets that differ in size and place; the others add locks,
 * turns or a container.
 */
import { expect, test } from 'vitest';
import { place, widget } from '../../../../sample-server/data/reports/records';
import type { LayoutItem } from '../../../contracts/dashboard';
import { patchLayers } from '../../canvas/edits/flags';
import { readSetting } from '../../records/read';
import { type AlignCommand, align, moveTo } from './align';

/**
 * The id decides the type: "row" becomes a container that places its own widgets, any other id a
 * bar chart.
 */
const page = (items: Record<string, LayoutItem>) =>
  readSetting({
    version: 2,
    charts: Object.keys(items).map((id) => widget(id, id === 'row' ? 'FlexContainer' : 'Bar')),
    layout: { mode: 'free', items },
  });
/**
 * The common box runs from 0 to 600 across and from 10 to 400 down; the expected places follow
 * from it.
 */
const three = page({ a: place(0, 10, 100, 50), b: place(150, 100, 60, 70), c: place(400, 300, 200, 100) });
const placesOf = ({ layout: { items } }: typeof three) => Object.values(items).map(({ x, y }) => [x, y]);

// For "right", a goes to 600 - 100 = 500 and b to 600 - 60 = 540. For "across", 240 is left
// between a and c once b is taken off, so both gaps are 120 and b starts at 220.
test.each<[AlignCommand, number[][]]>([
  [
    'left',
    [
      [0, 10],
      [0, 100],
      [0, 300],
    ],
  ],
  [
    'center',
    [
      [250, 10],
      [270, 100],
      [200, 300],
    ],
  ],
  [
    'right',
    [
      [500, 10],
      [540, 100],
      [400, 300],
    ],
  ],
  [
    'top',
    [
      [0, 10],
      [150, 10],
      [400, 10],
    ],
  ],
  [
    'middle',
    [
      [0, 180],
      [150, 170],
      [400, 155],
    ],
  ],
  [
    'bottom',
    [
      [0, 350],
      [150, 330],
      [400, 300],
    ],
  ],
  [
    'across',
    [
      [0, 10],
      [220, 100],
      [400, 300],
    ],
  ],
  [
    'down',
    [
      [0, 10],
      [150, 145],
      [400, 300],
    ],
  ],
])('%s', (command, expected) => {
  expect(placesOf(align(three, ['a', 'b', 'c'], command))).toEqual(expected);
});

test('locked widgets stay, and count', () => {
  const locked = patchLayers(three, ['a'], { chartLock: true });
  expect(placesOf(align(locked, ['a', 'b', 'c'], 'right'))).toEqual([
    [0, 10],
    [540, 100],
    [400, 300],
  ]);
  // With the middle one locked, no widget lies between two that stay, so nothing moves.
  const between = patchLayers(three, ['b'], { chartLock: true });
  expect(align(between, ['a', 'b', 'c'], 'across').layout.items).toEqual(three.layout.items);
});

test('turned widgets are lined up as they are seen, and widgets of a row stay in it', () => {
  // Turned by 90 degrees, b is seen 50 wide from x 225. To be seen at 0 it has to be stored at 200
  // - 225 = -25.
  const turned = page({ a: place(0, 0, 100, 100), b: place(200, 0, 100, 50, { rotate: 90 }) });
  expect(placesOf(align(turned, ['a', 'b'], 'left'))).toEqual([
    [0, 0],
    [-25, 0],
  ]);
  const row = page({
    row: place(50, 0, 500, 100),
    a: place(0, 0, 9, 9, { parentId: 'row' }),
    b: place(90, 0, 9, 9, { parentId: 'row' }),
  });
  // `toBe` asks for the same object: without moves no new config is made.
  expect(align(row, ['a', 'b'], 'left')).toBe(row);
});

test('a typed place moves the selection as a whole', () => {
  expect(placesOf(moveTo(three, ['b', 'c'], 'x', 50))).toEqual([
    [0, 10],
    [50, 100],
    [300, 300],
  ]);
  // A single widget goes by its stored x of 30, not by the 55 at which it is seen.
  const turned = page({ a: place(30, 0, 100, 50, { rotate: 90 }) });
  expect(placesOf(moveTo(turned, ['a'], 'x', 10))).toEqual([[10, 0]]);
});
