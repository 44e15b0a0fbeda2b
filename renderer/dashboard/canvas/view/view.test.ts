/*
 * Checks the limits and rounding of zoom, page height and angles, each with plain numbers and no
 * drawn page.
 */
import { expect, test } from 'vitest';
import { place, widget } from '../../../../sample-server/data/reports/records';
import { readSetting } from '../../records/read';
import { wholeAngle } from '../../runtime/layout/angles';
import { heightFor } from './height';
import { fittingZoom, nextZoom } from './zoom';

// The narrower ratio decides: 1000 / 1920 is 0.52, so 50. For 250 the result of 10 is raised to
// 20, and 4000 gives 210, as fitting has no upper limit.
test.each([
  [1000, 600, 50],
  [250, 150, 20],
  [4000, 4000, 210],
])('a page of 1920 x 1080 in a view of %i x %i is shown at %i %%', (width, height, expected) => {
  expect(fittingZoom({ width, height }, { width: 1920, height: 1080 })).toBe(expected);
});

test.each([
  [100, 'add', 110],
  [200, 'add', 200],
  [20, 'reduce', 20],
  [25, 'reduce', 15],
  [70, undefined, 70],
] as const)('a zoom of %i %%, %s: %i %%', (zoom, step, expected) => {
  expect(nextZoom(zoom, step)).toBe(expected);
});

// The widget starts at 380, so one of 620 needs 1024 with the room below it. Not a number falls
// back to the stored 900.
test.each([
  [undefined, 1234.6, 1, 1235],
  [undefined, 1234.6, 10, 1230],
  [undefined, 0, 1, 320],
  [undefined, Number.NaN, 1, 900],
  [620, 700, 1, 1024],
  [620, 30_000, 1, 20_000],
])('with a widget %s high, a page of %i in steps of %i gets %i', (height, wanted, step, expected) => {
  const items = height ? { a: place(0, 380, 100, height) } : {};
  const charts = Object.keys(items).map((id) => widget(id, 'Bar'));
  const config = readSetting({ version: 2, canvas: { height: 900 }, charts, layout: { mode: 'free', items } });
  expect(heightFor(config, wanted, step)).toBe(expected);
});

test('turns have one number each', () => {
  expect([0, 360, 181, -180, 725.4, -0.2].map(wholeAngle)).toEqual([0, 0, -179, 180, 5, 0]);
});
