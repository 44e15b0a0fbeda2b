/*
 * Reads pixels and counts paintings to check what a pane keeps on its canvases and when it paints
 * anew. A pane is placed before it paints, since the size of its tiles comes from there.
 * Destroying it hands its canvases to a common store, from which a later pane may get them.
 */
import { expect, test } from 'vitest';
import { leaveCanvas, takeCanvas } from './spareCanvases';
import { TiledPane, type TilePainter } from './TiledPane';

test('a pane that stands between two pixels of the screen shows nothing that was never painted', () => {
  const pane = new TiledPane(({ ctx, el }) => {
    ctx.fillStyle = '#ff0000';
    ctx.fillRect(0, 0, el.width, el.height);
  });
  pane.place({ left: 0, top: 0, width: 300, height: 100 }, 1, 1);
  const isPainted = (x: number) => {
    const context = pane.el.querySelector('canvas')!.getContext('2d')!;
    return context.getImageData(x, 50, 1, 1).data.join() === '255,0,0,255';
  };
  // A width of 300 gives tiles of 512. The view covers pixels 50 to 349, and one more is painted
  // on each side.
  pane.render(50, 0);
  expect([49, 350].map(isPainted)).toEqual([true, true]);
  // Nor does the ground between two tiles, which have a line in common.
  pane.render(400, 0);
  // Here 399 is the extra pixel on the left, and 512 the column behind the tile's own 512 pixels,
  // shared with the next tile.
  expect([399, 512].map(isPainted)).toEqual([true, true]);
  pane.destroy();
});

test('a pane whose edge is dragged back and forth keeps its picture', () => {
  let paintings = 0;
  const pane = new TiledPane(() => {
    paintings++;
  });
  const size = (width: number) => {
    pane.place({ left: 0, top: 0, width, height: 100 }, 1, 1);
    pane.prepare(0, 0);
    pane.show(0, 0);
  };
  // 500 gives tiles 512 wide, 520 gives 768. Those also serve the later widths, being at most one
  // step of 256 above the 512 that 480 and 500 need.
  for (const width of [500, 520]) size(width);
  const before = paintings;
  for (const width of [500, 520, 480, 520]) size(width);
  expect(paintings).toBe(before);
  pane.destroy();
});

test('a pane takes over the canvases of one that has gone, with nothing of what was painted there', async () => {
  const markup = '<foreignObject width="9" height="9"><i xmlns="http://www.w3.org/1999/xhtml">a</i></foreignObject>';
  const foreign = new Image();
  const file = new Blob([`<svg xmlns="http://www.w3.org/2000/svg">${markup}</svg>`], { type: 'image/svg+xml' });
  foreign.src = URL.createObjectURL(file);
  await foreign.decode();
  const show = (paint: TilePainter) => {
    const pane = new TiledPane(paint);
    pane.place({ left: 0, top: 0, width: 200, height: 90 }, 1, 1);
    pane.render(0, 0);
    return { pane, canvas: pane.el.querySelector('canvas')! };
  };
  const before = show(({ ctx }) => {
    ctx.fillRect(0, 0, 200, 90);
    ctx.drawImage(foreign, 0, 0);
  });
  // Its picture is for the eye alone.
  expect(() => before.canvas.toDataURL()).toThrow();
  before.pane.destroy();
  const { pane, canvas } = show(() => {});
  expect(canvas).toBe(before.canvas);
  // The painter did nothing, so this white is the ground that the pane lays first. Reading would
  // throw if the canvas were still barred by the foreign picture.
  expect(canvas.getContext('2d')!.getImageData(100, 50, 1, 1).data.join()).toBe('255,255,255,255');
  pane.destroy();
});

test('of canvases that no pane needs only as many are kept as a screen shows', () => {
  const canvases = Array.from({ length: 4 }, () => takeCanvas(2000, 2000));
  for (const canvas of canvases) {
    Object.assign(canvas, { width: 2000, height: 2000 });
    leaveCanvas(canvas);
  }
  // The canvas left first is the one given up.
  expect(canvases.map(({ width }) => width)).toEqual([0, 2000, 2000, 2000]);
});
