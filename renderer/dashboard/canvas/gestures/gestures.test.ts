/*
 * Checks the arithmetic of resizing, moving, turning and snapping on plain boxes, without a stage
 * or an element. Each test passes in start boxes and how the pointer went, then compares the boxes
 * that come back. Snap lines are built once and shared by the last test's checks of snapping,
 * moving and resizing.
 */
import { expect, test } from 'vitest';
import type { Box } from '../contracts';
import { boundsOf } from '../edits/place';
import { move } from './move';
import { type Grip, resize } from './resize';
import { linesOf, snapTo } from './snap';
import { turn } from './turn';

const box = (x: number, y: number, width: number, height: number, rotate = 0): Box => ({ x, y, width, height, rotate });
/**
 * Rounding away tiny trigonometric errors can leave -0, which `toEqual` tells apart from 0; `|| 0`
 * evens that out.
 */
const rounded = (boxes: Box[]) =>
  boxes.map((own) => Object.fromEntries(Object.entries(own).map(([key, value]) => [key, Math.round(value) || 0])));
const one = (own: Box) => [expect.objectContaining({ ...own })];

const RIGHT: Grip = { x: 1, y: 0 };
const CORNER: Grip = { x: 1, y: 1 };
const FIRST: Grip = { x: -1, y: -1 };

// The side across from the grip must stay put. Pulled by 500, the first corner stops at 16 by 16,
// so x is 100 - 16 = 84 and y is 50 - 16 = 34.
test.each<[string, Box, Grip, [number, number], Box, boolean?]>([
  ['a side', box(10, 10, 100, 50), RIGHT, [20, 99], box(10, 10, 120, 50)],
  ['the first corner', box(10, 10, 100, 50), FIRST, [-10, 5], box(0, 15, 110, 45)],
  ['a corner, in proportion', box(0, 0, 100, 50), CORNER, [100, 0], box(0, 0, 200, 100), true],
  ['a side, in proportion', box(0, 0, 100, 50), RIGHT, [100, 0], box(0, -25, 200, 100), true],
  ['beyond the other side', box(0, 0, 100, 50), FIRST, [500, 500], box(84, 34, 16, 16)],
  ['what is small already', box(0, 0, 10, 50), RIGHT, [-9, 0], box(0, 0, 10, 50)],
  // Its right side points down.
  ['a side of a turned widget', box(0, 0, 100, 50, 90), RIGHT, [0, 20], box(-10, 10, 120, 50, 90)],
])('%s is pulled', (_, start, grip, [x, y], expected, keepsRatio = false) => {
  expect(rounded(resize([start], grip, { x, y }, { keepsRatio }).boxes)).toEqual(one(expected));
});

test('a group grows as a whole, turned members along their own sides, and none gets too small', () => {
  const start = [box(0, 0, 100, 100), box(100, 100, 60, 20, 90)];
  expect(boundsOf(start)).toEqual(box(0, 0, 140, 140));
  const { boxes } = resize(start, RIGHT, { x: 140, y: 0 });
  // The group doubles in width only. The member turned by 90 degrees has its height along that
  // axis, so 20 becomes 40 while its width stays 60.
  expect(rounded(boxes)).toEqual([box(0, 0, 200, 100), box(230, 90, 60, 40, 90)]);
  // The turned member's short side of 20 sets the limit for the group: 16 / 20 = 0.8.
  expect(Math.min(...resize(start, FIRST, { x: 999, y: 999 }).boxes.flatMap((one) => [one.width, one.height]))).toBe(
    16,
  );
});

test('a turn goes around the middle, in whole degrees or steps of 15', () => {
  const from = { x: 50, y: -20 };
  expect(rounded(turn([box(0, 0, 100, 100)], from, { x: 120, y: 50 }))).toEqual([box(0, 0, 100, 100, 90)]);
  // The step applies to the final angle: 10 plus about 8 gives 18, which goes to 15.
  expect(turn([box(0, 0, 100, 100, 10)], from, { x: 60, y: -20 }, true)[0]!.rotate).toBe(15);
  const pair = turn([box(0, 0, 20, 20), box(80, 0, 20, 20)], { x: 50, y: 0 }, { x: 60, y: 10 });
  expect(rounded(pair)).toEqual([box(40, -40, 20, 20, 90), box(40, 40, 20, 20, 90)]);
});

test('edges and middles are caught by the nearest line within reach', () => {
  const lines = linesOf([box(100, 0, 50, 40), box(300, 200, 10, 10, 90)], { horizontal: [77], vertical: [] });
  expect(lines).toEqual({ x: [100, 125, 150, 300, 305, 310], y: [0, 20, 40, 77, 200, 205, 210] });
  expect([snapTo([96, 99], lines.x, 5), snapTo([94], lines.x, 5), snapTo([], lines.x, 5)]).toEqual([
    { by: 1, line: 100 },
    { by: 0 },
    { by: 0 },
  ]);
  // The right edge arrives at 102 and goes back by 2 to 100. The top at 76 is 1 from 77, nearer
  // than the bottom at 196 is to 200.
  const moved = move([box(0, 300, 40, 20), box(0, 400, 40, 20)], { x: 62, y: -224 }, lines, 5);
  expect(moved).toEqual({ boxes: [box(60, 77, 40, 20), box(60, 177, 40, 20)], lines: { x: 100, y: 77 } });
  const sized = resize([box(0, 0, 90, 50)], CORNER, { x: 8, y: 30 }, { lines, reach: 5 });
  expect([sized.boxes, sized.lines]).toEqual([[box(0, 0, 100, 77)], { x: 100, y: 77 }]);
});
