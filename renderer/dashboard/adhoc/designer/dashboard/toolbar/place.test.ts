/*
 * Checks where the tools stand, using plain boxes in a frame of 1000 by 600, so no page has to be
 * drawn.
 */
import { expect, test } from 'vitest';
import { placeStrip, placeTextTools } from './place';

const frame = { width: 1000, height: 600 };
const box = (left: number, top: number, right: number, bottom: number) => ({ left, top, right, bottom });

// On the right, 990 + 2 + 32 = 1024 exceeds 1000, so left becomes 600 - 32 - 2 = 566. The lowest
// top is 600 - 156 - 2 = 442.
test.each([
  ['beside the widget', box(100, 50, 400, 300), { left: 402, top: 50 }],
  ['on its other side where the page ends', box(600, 50, 990, 300), { left: 566, top: 50 }],
  ['in view where it fills all of it', box(-20, -300, 1200, 900), { left: 2, top: 2 }],
  ['above the lower edge', box(100, 550, 400, 900), { left: 402, top: 442 }],
  ['nowhere for one that is scrolled away', box(100, -300, 400, -10), undefined],
])('the tools of a widget stand %s', (_, selection, expected) => {
  expect(placeStrip(selection, frame, 156)).toEqual(expected);
});

// Left is at most 1000 - 780 - 2 = 218, and 10 - 46 is negative, so top becomes 2.
test.each([
  ['above it', box(100, 200, 400, 260), { left: 100, top: 154, width: 780 }],
  ['in view', box(700, 10, 1400, 60), { left: 218, top: 2, width: 780 }],
])('the tools of a text stand %s', (_, selection, expected) => {
  expect(placeTextTools(selection, frame)).toEqual(expected);
});
