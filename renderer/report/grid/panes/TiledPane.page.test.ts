import { expect, test } from 'vitest';
import { TiledPane } from './TiledPane';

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
  pane.render(50, 0);
  expect([49, 350].map(isPainted)).toEqual([true, true]);
  // Nor does the ground between two tiles, which have a line in common.
  pane.render(400, 0);
  expect([399, 512].map(isPainted)).toEqual([true, true]);
  pane.destroy();
});
