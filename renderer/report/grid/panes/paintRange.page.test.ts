/*
 * Paints small sheets onto real canvases and reads the pixels back, to check borders, cut texts,
 * pictures and fonts. Most tests build a sheet from styles and rows, paint it whole and look at
 * places worked out from columns 100 and rows 25 sheet pixels in size. One test compares that
 * direct painting with the same sheet put together from the tiles of a scrolled pane. Where
 * pictures load late, a first painting is awaited and a second one is measured.
 */
import { expect, test } from 'vitest';
import { orderForm } from '../../../../e2e/gallery/sampleSheets';
import type { BorderSide, CellStyle } from '../../../contracts/sheet';
import { fontOf } from '../../output/workbook/styles';
import { LatePictures } from '../cells/LatePictures';
import { SheetCells } from '../cells/SheetCells';
import { Draw } from '../draw/Draw';
import { cssFont, textWidth } from '../draw/fonts';
import { beginningOf } from '../draw/wrap';
import { sheetOf } from '../fixtures';
import { DataProxy } from '../model/DataProxy';
import { paintRange } from './paintRange';
import { TiledPane } from './TiledPane';

const noValues = { TOTAL_PAGE: 1, CUR_PAGE: 1, $PARAM: [] };
const sourceOf = (data: DataProxy) =>
  new SheetCells(data, {
    pictures: new LatePictures(() => undefined),
    templates: () => noValues,
    isPaper: true,
  });

/**
 * The ground is laid first because a new canvas is transparent and would read as black. What
 * `paintRange` returns is not awaited, so this suits sheets that are complete at the first
 * painting.
 */
function paint(data: DataProxy, ratio: number, width = 400, height = 200) {
  const draw = new Draw(document.createElement('canvas'), width, height, false, undefined, ratio);
  draw.ctx.fillStyle = '#ffffff';
  draw.ctx.fillRect(0, 0, draw.el.width, draw.el.height);
  paintRange(draw, sourceOf(data), { sr: 0, sc: 0, er: data.rows.len - 1, ec: data.cols.len - 1 });
  return draw;
}

/**
 * Takes canvas pixels, not sheet pixels, and rounds them, so callers multiply by the ratio.
 * Opacity is dropped: an unpainted pixel reads as #000000.
 */
const colorAt = ({ ctx }: Draw, x: number, y: number) =>
  `#${[...ctx.getImageData(Math.round(x), Math.round(y), 1, 1).data.slice(0, 3)].map((part) => part.toString(16).padStart(2, '0')).join('')}`;

const RED: BorderSide = ['thin', '#ff0000'];
const frame = { top: RED, right: RED, bottom: RED, left: RED };

/**
 * The grid is off, so that lines come from the borders of the styles alone.
 */
function sheet(styles: CellStyle[], rows: unknown[][], merges: string[] = []): DataProxy {
  const data = new DataProxy('Sheet', 0, { showGrid: false });
  return data.setData({ ...sheetOf('Sheet', rows), styles, merges });
}

test.each([0.5, 1, 1.1, 2, 4])('at %s canvas pixels for each of the sheet borders meet without a gap', (ratio) => {
  const cell = { styleRef: 0 };
  const data = sheet(
    [{ border: frame }],
    [
      [cell, cell, cell],
      [cell, cell, cell],
    ],
  );
  const draw = paint(data, ratio);
  // Three columns of 100 and two rows of 25; at ratio 1.1 that makes 330 by 55 canvas pixels.
  const [right, bottom] = [300, 50].map((length) => Math.round(length * ratio)) as [number, number];
  // Collects the colours along a line that are not red, with both ends included, so that a gap at
  // an outer corner counts too.
  const along = (length: number, color: (at: number) => string) =>
    Array.from({ length: length + 1 }, (_, at) => color(at)).filter((found) => found !== '#ff0000');
  for (const x of [0, 100, 200, 300]) expect(along(bottom, (at) => colorAt(draw, x * ratio, at))).toEqual([]);
  for (const y of [0, 25, 50]) expect(along(right, (at) => colorAt(draw, at, y * ratio))).toEqual([]);
  // Between them there is room.
  expect(colorAt(draw, 50 * ratio, 12 * ratio)).toBe('#ffffff');
});

test('a border of no style draws nothing, the wider of two borders shows, and merged cells have no lines inside', () => {
  const none = { border: { right: ['none', '#ff0000'] as BorderSide } };
  const thick = { border: { right: ['thick', '#0000ff'] as BorderSide } };
  const thin = { border: frame };
  const data = sheet(
    [none, thick, thin],
    [
      [{ styleRef: 0 }, '', ''],
      [{ styleRef: 1 }, { styleRef: 2 }, ''],
      [{ styleRef: 2, merge: [1, 1] }, { styleRef: 2 }, ''],
      [{ styleRef: 2 }, { styleRef: 2 }, ''],
    ],
    ['A3:B4'],
  );
  const draw = paint(data, 1);
  // Height 12 is the middle of the first row and 37 of the second, where a thick blue right border
  // meets a thin red left one.
  expect(colorAt(draw, 100, 12)).toBe('#ffffff');
  expect(colorAt(draw, 100, 37)).toBe('#0000ff');
  // The merged cell covers 0 to 200 across and 50 to 100 down. The first two places lie on the
  // lines that would part its four cells, the third on its right edge.
  expect([colorAt(draw, 100, 75), colorAt(draw, 50, 75), colorAt(draw, 200, 75)]).toEqual([
    '#ffffff',
    '#ffffff',
    '#ff0000',
  ]);
});

test('text that has no room ends at the edge of its cell, and a parted line at the last whole letter', () => {
  const data = sheet(
    [
      { font: { size: 14 }, color: '#000000' },
      { wrapType: 2, valign: 'top', font: { size: 14 } },
    ],
    [
      [{ text: '很长很长很长很长很长很长的一段文字', styleRef: 0 }, ''],
      [{ text: '很长很长很长很长很长很长', styleRef: 1 }, ''],
    ],
  );
  // Makes room for several lines; the two rows then end at 85, the height checked below.
  data.rows.setHeight(1, 60);
  const { ctx } = paint(data, 1);
  const isWhite = (x: number, y: number, width: number, height: number) =>
    ctx.getImageData(x, y, width, height).data.every((part) => part === 255);
  // Shows that there is text at all, without which the checks for white would prove nothing.
  expect(isWhite(0, 0, 100, 25)).toBe(false);
  expect(isWhite(100, 0, 100, 85)).toBe(true);
  // No letter reaches into the margin of the wrapped cell.
  expect(isWhite(96, 26, 4, 58)).toBe(true);
});

test('a number without room shows how it begins, and that it goes on', () => {
  const font = cssFont({ size: 12 });
  // The width is exactly that of the expected text. A width of 1 has no room even for the sign
  // that it goes on, which is given all the same.
  expect(beginningOf('1234567', font, textWidth(font, '1234…'))).toBe('1234…');
  expect(beginningOf('1234567', font, 1)).toBe('…');
  // Dashes leave the upper half of the line white, where the digits behind them would be.
  const upperHalf = (text: string) => {
    // Four digits aligned to the right cross this strip. If the long text showed its end instead
    // of its beginning, its digits would stand here too.
    const { ctx } = paint(sheet([{ align: 'right' }], [[{ text, styleRef: 0 }]]), 1);
    return ctx.getImageData(40, 8, 55, 3).data.every((part) => part === 255);
  };
  expect([upperHalf('8888'), upperHalf(`${'-'.repeat(40)}8888`)]).toEqual([false, true]);
});

test.each([
  ['left', '8', true],
  ['left', 'H', false],
  ['center', 'H', true],
] as const)('on the %s a cell full of "%s" says that it goes on: %s', (align, sign, goesOn) => {
  // Forty signs are far wider than the cell of 100. A text that is merely cut at the edge puts ink
  // in the strip near the right; one that ends in dots leaves it white.
  const { ctx } = paint(sheet([{ align }], [[{ text: sign.repeat(40), styleRef: 0 }]]), 1);
  // Above the last dots all is white.
  expect(ctx.getImageData(85, 6, 10, 5).data.every((part) => part === 255)).toBe(goesOn);
});

test('a sheet painted in tiles is the sheet painted as a whole, to the pixel', async () => {
  const data = new DataProxy('Order', 0, { row: { len: 40, height: 25, minHeight: 0 } }).setData(orderForm);
  // The direct painting and the tiles share this source, so pictures that arrived for the first
  // are there for the second.
  const source = sourceOf(data);
  const whole = { sr: 0, sc: 0, er: 20, ec: 11 };
  for (const ratio of [1, 1.3, 2]) {
    const [width, height] = [1000, 420].map((length) => Math.round(length * ratio)) as [number, number];
    // A place that is no multiple of the cell size, so that cells are cut at the edges of the
    // view.
    const at = { x: Math.round(37 * ratio), y: Math.round(61 * ratio) };
    const canvas = document.createElement('canvas');
    // Letters have other edges on a canvas that may be transparent.
    canvas.getContext('2d', { alpha: false });
    const draw = new Draw(canvas, 1200, 620, false, undefined, ratio);
    // The first painting only brings in what loads late. The ground is then laid anew, or
    // half-transparent edges would be painted twice and come out darker.
    await Promise.all(paintRange(draw, source, whole));
    draw.ctx.fillStyle = '#ffffff';
    draw.ctx.fillRect(0, 0, draw.el.width, draw.el.height);
    paintRange(draw, source, whole);

    const pane = new TiledPane((tile, part) => void paintRange(tile, source, whole, part));
    // Only an element in the document has a place that `getBoundingClientRect` can measure.
    document.body.append(pane.el);
    // One page pixel for each canvas pixel, so that measured places serve as canvas places below.
    pane.place({ left: 0, top: 0, width, height }, ratio, 1);
    // One part after the other, as when somebody scrolls.
    pane.render(0, 0);
    // At ratio 1 the tiles are 1024 by 210. The first view needs one column and two rows of them;
    // this place has those completed and a second column and third row added, so seams between
    // separate paintings are compared as well.
    pane.prepare(at.x, at.y);
    pane.show(at.x, at.y);
    const composed = document.createElement('canvas').getContext('2d')!;
    Object.assign(composed.canvas, { width, height });
    const corner = pane.el.getBoundingClientRect();
    // Puts the visible tiles together as the page would. Hidden ones are spare and may hold an old
    // picture.
    for (const tile of pane.el.querySelectorAll('canvas')) {
      const { left, top } = tile.getBoundingClientRect();
      if (tile.style.display !== 'none')
        composed.drawImage(tile, Math.round(left - corner.left), Math.round(top - corner.top));
    }
    const expected = draw.ctx.getImageData(at.x, at.y, width, height).data;
    const shown = composed.getImageData(0, 0, width, height).data;
    // Counts single colour values, four for each pixel, and lets differences of up to 40 out of
    // 255 pass.
    const wrong = shown.reduce((count, part, place) => count + Number(Math.abs(part - expected[place]!) > 40), 0);
    expect(wrong, `parts of pixels at ratio ${ratio}`).toBe(0);
    pane.destroy();
  }
});

test('a picture over a cell reaches into others, one inside a cell ends with it, and paper has both whole', async () => {
  const { el, ctx } = new Draw(document.createElement('canvas'), 4, 4, false, undefined, 1);
  ctx.fillStyle = '#ff0000';
  ctx.fillRect(0, 0, 4, 4);
  const url = el.toDataURL();
  const data = sheet([], [['a', 'b', 'c'], ['a'], ['a'], ['a'], ['a'], ['a']]);
  // Keys are row and column, counted from 0. The first picture covers 70 to 130 across and 10 to
  // 70 down; the second is far larger than its cell, which spans 200 to 300 and 100 to 125.
  data.setData({
    waterMaskImageConfig: {
      // Its numbers come from text fields.
      '0:0': { url, w: '60', h: '60', x: '70', y: '10', layer: 2 } as never,
      '4:2': { url, w: 300, h: 300, layer: 1, opacity: 50 },
    },
  });
  /** The colours at some places of the rows from `first` on. */
  const colors = async (isPaper: boolean, first: number, places: [x: number, y: number][]) => {
    const source = new SheetCells(data, {
      pictures: new LatePictures(() => undefined),
      templates: () => noValues,
      isPaper,
    });
    const range = { sr: first, sc: 0, er: 5, ec: 2 };
    const draw = new Draw(document.createElement('canvas'), 400, 200, false, undefined, 2);
    await Promise.all(source.paintOver(draw, range));
    draw.ctx.fillStyle = '#ffffff';
    draw.ctx.fillRect(0, 0, 800, 400);
    // This call does the painting that is measured, and its empty answer says that no picture is
    // still awaited.
    expect(source.paintOver(draw, range)).toEqual([]);
    return places.map(([x, y]) => colorAt(draw, x * 2, y * 2));
  };
  // Red at half opacity on white gives 127.5 for green and blue, which may be rounded either way.
  const [red, white, pale] = ['#ff0000', '#ffffff', expect.stringMatching(/^#ff(7f7f|8080)$/)];
  // Painting starts at the second row, so places stand 25 higher: 43 is 68 in the sheet, still
  // inside the first picture, and 47 is 72, below it. Likewise 90 is 115, within the cell of the
  // second picture, and 103 is 128, past its end.
  expect(
    await colors(false, 1, [
      [100, 43],
      [100, 47],
      [250, 90],
      [250, 103],
    ]),
  ).toEqual([red, white, pale, white]);
  expect(
    await colors(true, 0, [
      [100, 68],
      [100, 72],
    ]),
  ).toEqual([red, white]);
  // The row of the first one stands elsewhere.
  expect(
    await colors(true, 1, [
      [100, 43],
      [250, 90],
    ]),
  ).toEqual([white, pale]);
});

test('sizes of fonts are points, of which a workbook says as many, and a text without one has 12 pixels', () => {
  const styles = [{ font: { size: 12 } }, { font: { bold: true } }];
  const cells = sourceOf(sheet(styles, [[{ text: 'a', styleRef: 0 }, { text: 'a', styleRef: 1 }, 'a']]));
  // Each font is a list of families; the first entry also holds weight and size.
  const fonts = [0, 1, 2].map((column) => cells.picture(0, column)?.font?.split(', '));
  expect(fonts.map((font) => font?.[0])).toEqual(['16px Arial', 'bold 12px Arial', '12px Arial']);
  // Letters that it lacks come from the fonts behind it.
  expect(fonts.map((font) => font?.at(-1))).toEqual(['sans-serif', 'sans-serif', 'sans-serif']);
  // The same styles in points: 12 stays 12, while the default of 12 pixels is 9 points, at three
  // points for four pixels.
  expect([...styles, {}].map((style) => fontOf(style).size)).toEqual([12, 9, 9]);
});
