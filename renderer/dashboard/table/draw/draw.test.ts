/*
 * Checks the arithmetic behind the drawing without any page: which rows and columns a viewport
 * needs, where header cells land, and how widths change in a drag. Most plans share one table and
 * viewport, and each test changes only what it is about.
 */
import { expect, test } from 'vitest';
import { AxisGeometry } from './geometry';
import { createRenderPlan, placeHeader } from './plan';
import { resizedWidths } from './resize';

/**
 * Ten columns of 150 make 1500 pixels, forty rows of 25 make 1000.
 */
const columns = new AxisGeometry(10, 150);
const rows = new AxisGeometry(40, 25);
const plan = (more: object) =>
  createRenderPlan({ rowGeometry: rows, columnGeometry: columns, viewportWidth: 600, viewportHeight: 400, ...more });

test('frozen columns leave room for the others, and all stay where everything fits', () => {
  // Three frozen columns would take 450 of the 600 pixels; two are kept, which leaves 300.
  expect(plan({ frozenColumnCount: 3 })).toMatchObject({ frozenColumnCount: 2, frozenWidth: 300 });
  expect(plan({ frozenColumnCount: 99, viewportWidth: 1500 })).toMatchObject({ frozenColumnCount: 10 });
});

test('only what is in view is drawn, and never beyond the ends', () => {
  // The window runs from 250 to 650, so rows 10 to 25; one more on each side gives 9 up to, but
  // without, 27.
  expect(plan({ frozenColumnCount: 2, scrollLeft: 300, scrollTop: 250, overscanRows: 1 })).toMatchObject({
    scrollRows: { start: 9, end: 27 },
    scrollColumns: { start: 3, end: 7 },
  });
  // The furthest scroll is 1000 - 400 = 600.
  expect(plan({ frozenColumnCount: 2, scrollTop: 9999, scrollLeft: -5 })).toMatchObject({
    scrollTop: 600,
    scrollLeft: 0,
    scrollRows: { end: 40 },
    scrollColumns: { start: 2 },
  });
  expect(plan({ rowGeometry: new AxisGeometry(0, 25) }).scrollRows).toEqual({ start: 0, end: 0 });
});

test('rows of their own heights are found like all others', () => {
  const heights = [25, 160, 25, 61];
  const uneven = AxisGeometry.of(heights);
  // The rows begin at 0, 25, 185 and 210, so 184 is still row 1 and 185 already row 2.
  const found = [0, 24, 25, 184, 185, 210, 999].map((offset) => uneven.findIndex(offset));
  expect(found).toEqual([0, 0, 1, 1, 2, 3, 3]);
  expect(uneven.sizes).toEqual(heights);
});

test('header cells take the first column that those above leave free', () => {
  const cell = (text: string, colSpan = 1, rowSpan = 1) => ({ key: text, text, colSpan, rowSpan });
  const placed = placeHeader(
    [
      [cell('A', 2), cell('B', 1, 2)],
      [cell('C'), cell('D'), cell('E')],
    ],
    3,
  );
  // B reaches down into column 2, so C and D fill the second row and E finds no place.
  expect(placed.map(({ text, rowIndex, columnIndex }) => `${text} ${rowIndex}:${columnIndex}`)).toEqual([
    'A 0:0',
    'B 0:2',
    'C 1:0',
    'D 1:1',
  ]);
});

test.each([
  ['wider: the others give room', [100, 100, 100, 100], 160, true, [160, 80, 80, 80]],
  ['much wider: the others keep the least', [100, 100, 100, 100], 500, true, [280, 40, 40, 40]],
  ['narrower: the others take the room', [100, 300], 50, true, [50, 350]],
  ['wider, in a table that grows', [100, 300], 160, false, [160, 300]],
  ['too narrow', [100, 300], 5, false, [40, 300]],
])('a column dragged %s', (_, widths, wanted, keepsTotal, expected) => {
  // With a kept total of 400, three others at their least of 40 leave 280 for the dragged column.
  expect(resizedWidths(widths, 0, wanted, keepsTotal)).toEqual(expected);
});
