import { expect, test } from 'vitest';
import { TiledPane } from './TiledPane';

test('a pane that stands between two pixels of the screen shows nothing that was never painted', () => {
  const pane = new TiledPane(({ ctx, el }) => {
    ctx.fillStyle = '#ff0000';
    ctx.fillRect(0, 0, el.width, el.height);
  });
  pane.place({ left: 0, top: 0, width: 300, height: 100 }, 1, 1);
  pane.render(50, 0);
  const context = pane.el.querySelector('canvas')!.getContext('2d')!;
  const around = [49, 350].map((x) => [...context.getImageData(x, 50, 1, 1).data]);
  pane.destroy();
  expect(around).toEqual([
    [255, 0, 0, 255],
    [255, 0, 0, 255],
  ]);
});
