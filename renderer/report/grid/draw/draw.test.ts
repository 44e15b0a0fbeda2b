/*
 * Checks the geometry of diagonal headers, progress bars and placed pictures as plain numbers,
 * without a canvas. Headers come out as fractions of the cell, bars and pictures in pixels.
 */
import { expect, test } from 'vitest';
import { placePicture } from './pictures';
import { progressOf } from './progress';
import { layOutSlash } from './slash';

/**
 * Every text measures the same, so with a padding of 0.05 the first one below has its middle at x
 * = 1 - 0.05 - 0.1 = 0.85.
 */
const sizeOf = () => [0.2, 0.1] as const;
const layOut = (text: string, type: number) => layOutSlash({ text, type }, {}, sizeOf, [0.05, 0.05]);
const round = (value: unknown) =>
  JSON.parse(JSON.stringify(value, (_, part) => (typeof part === 'number' ? Math.round(part * 1000) / 1000 : part)));

test('a diagonal header has a line between each two texts', () => {
  // The empty part between the bars is dropped, which leaves two texts and one line.
  const two = layOut('A||B', 0)!;
  expect(two.slashLine.map(({ x, y }) => [x, y])).toEqual([
    [
      [0, 0],
      [1, 1],
    ],
  ]);
  expect(round(two.texts.map(({ text, x, y }) => [text, x, y]))).toEqual([
    ['A', 0.85, 0.1],
    ['B', 0.15, 0.9],
  ]);
  // Type 1 starts at the bottom left. The middle text is the mean of that corner, both line ends
  // and the top right corner: x = (0 + 0.667 + 1 + 1) / 4.
  const three = layOut('A|B|C', 1)!;
  expect(round(three.slashLine.map(({ x, y }) => [x, y]))).toEqual([
    [
      [0, 1],
      [0.667, 0],
    ],
    [
      [0, 1],
      [1, 0.333],
    ],
  ]);
  // The middle text has the far corner in its part.
  expect(round([three.texts[1]!.x, three.texts[1]!.y])).toEqual([0.667, 0.333]);
  expect(layOut('A', 0)).toBeUndefined();
});

// A width of 106 leaves room for 100. In the fourth row the negative side has (106 - 20) * 0.5 =
// 43, so a full bar ends at 46, short of the zero line at 53.
test.each([
  [{ mix: 0.5 }, 10, { bar: { start: 3, length: 50 } }],
  [{ mix: 0.5 }, -10, { bar: { start: 53, length: 50 } }],
  [{ mix: 0.5, isSplit: true, splitMix: 0.6 }, 10, { bar: { start: 43, length: 30 }, zero: 43 }],
  [{ mix: 1, isSplit: true, splitMix: 0.5 }, '-10', { bar: { start: 3, length: 43 }, zero: 53 }],
  [{ mix: 1, isSplit: true, splitMix: 0.5 }, 0, { zero: 53 }],
  [{ mix: 1 }, 'none', {}],
])('the progress bar of %j for %s', (setting, value, expected) => {
  expect(round(progressOf(setting, value, 106))).toEqual(expected);
});

test.each([
  [1, 1, { x: 0, y: 0, width: 200, height: 100 }, { x: 10, y: 10, width: 50, height: 50 }],
  [3, 1, { x: 50, y: 0, width: 100, height: 100 }, { x: 10, y: 10, width: 50, height: 50 }],
  [4, 1, { x: 0, y: 0, width: 200, height: 100 }, { x: 10, y: 22.5, width: 50, height: 25 }],
])('a picture of display %i', (display, count, from, to) => {
  const places = placePicture({ width: 200, height: 100 }, { x: 10, y: 10, width: 50, height: 50 }, display);
  expect(places).toHaveLength(count);
  expect(places[0]).toEqual({ from, to });
});

test('a small picture is repeated until its cell is full', () => {
  // Tiles start at 0, 10 and 20 each way, and the last ones reach past the edge at 25.
  expect(placePicture({ width: 10, height: 10 }, { x: 0, y: 0, width: 25, height: 25 }, 2)).toHaveLength(9);
});
