/*
 * Draws a small square in the corner of the overlay in a real page and reads its pixels back, for
 * several pixel ratios and zooms.
 */
import { expect, test } from 'vitest';
import { OverlayCanvas } from './OverlayCanvas';

test('what is drawn over the cells lies where they are at every zoom, and stays when the view gets a little wider', () => {
  const overlay = new OverlayCanvas(document.body);
  const drawn = (x: number, y: number, ratio: number) =>
    overlay.context().getImageData(Math.floor(x * ratio), Math.floor(y * ratio), 1, 1).data[3]! > 0;
  for (const [width, height, ratio, scale] of [
    [900, 600, 1, 1],
    [1800, 1200, 1, 0.5],
    [600, 400, 3, 1.5],
  ] as const) {
    overlay.setSize(width, height, ratio, scale);
    overlay.clear();
    overlay.context().fillRect(width - 10, height - 10, 10, 10);
    const { clientWidth, clientHeight, width: pixels } = overlay.context().canvas;
    expect([clientWidth >= width * scale, clientHeight >= height * scale]).toEqual([true, true]);
    expect(pixels / clientWidth).toBeCloseTo(ratio / scale, 2);
    // At ratio 3, widths of 600 and 601 need 1800 and 1803 pixels, and both round up to 2048. The
    // canvas isn't resized, which would erase the square.
    overlay.setSize(width + 1, height, ratio, scale);
    expect([drawn(width - 5, height - 5, ratio), drawn(width - 15, height - 5, ratio)]).toEqual([true, false]);
  }
});
