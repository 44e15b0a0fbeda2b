/*
 * Pins down which place a point on the screen stands for, between the fields of a container and on
 * a single field.
 */
import { expect, test } from 'vitest';
import { getSlotInsertIndex, indexOnField, type Slot } from './positions';

const slot = (index: number, left: number, top: number, width = 100, height = 40): Slot => ({
  index,
  box: { left, top, right: left + width, bottom: top + height },
});
/** Two fields side by side, and one below them. */
const slots = [slot(2, 0, 50, 200), slot(0, 0, 0), slot(1, 100, 0), slot(Number.NaN, 0, 0)];

// The slots are out of order and one has the index NaN, so these rows also cover sorting and
// skipping: below all gives 3, not 4.
test.each([
  ['above all', 50, -5, 0],
  ['on the left half of the first', 20, 20, 0],
  ['on its right half', 80, 20, 1],
  ['left of a row', -10, 20, 0],
  ['right of a row', 260, 20, 2],
  ['between the rows', 50, 45, 2],
  ['below all', 50, 300, 3],
])('a point %s', (_name, x, y, index) => {
  expect(getSlotInsertIndex(slots, { x, y })).toBe(index);
});

test('without fields or without a point the first place is taken', () => {
  expect([getSlotInsertIndex([], { x: 1, y: 1 }), getSlotInsertIndex(slots, undefined)]).toEqual([0, 0]);
});

// The middle lies at y 20 and x 50, so y 10 stays before the field and x 80 goes behind it.
test('on a field its middle decides, for columns from left to right', () => {
  const point = { x: 80, y: 10 };
  expect([indexOnField(slot(3, 0, 0), point, false), indexOnField(slot(3, 0, 0), point, true)]).toEqual([3, 4]);
});
