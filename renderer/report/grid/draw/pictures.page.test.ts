/*
 * Draws an SVG that has only a view box onto a narrow and a wide canvas, and expects the same
 * pixels on both.
 */
import { expect, test } from 'vitest';
import { loadPicture } from '../cells/loadPicture';
import { drawPart, placePicture } from './pictures';

test('a drawing without a size of its own fills its place on a canvas of any size', async () => {
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 4"><path fill="red" d="M2 2h2v2H2Z"/></svg>';
  const { image, ...size } = await loadPicture(`data:image/svg+xml,${encodeURIComponent(drawing)}`);
  const corners = [50, 3000].map((width) => {
    const ctx = Object.assign(document.createElement('canvas'), { width, height: 60 }).getContext('2d')!;
    for (const place of placePicture(size, { x: 5, y: 5, width: 40, height: 40 }, 4)) drawPart(ctx, image, size, place);
    // The place runs from 5 to 45, so 15 falls in the empty quarter and 35 in the red one.
    return [15, 35].map((at) => ctx.getImageData(at, at, 1, 1).data[0]);
  });
  expect(corners).toEqual([
    [0, 255],
    [0, 255],
  ]);
});
