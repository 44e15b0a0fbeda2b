/*
 * Follows rich text from markup to picture in a real page, since cleaning, measuring and decoding
 * need a DOM. It also checks which texts count as rich, and how cells with equal keys share one
 * picture.
 */
import { expect, test, vi } from 'vitest';
import { LatePictures } from '../cells/LatePictures';
import { htmlKey, htmlPicture, isHtml, sanitizeHtml } from './html';

test('rich text runs nothing and loads nothing', async () => {
  const requested = vi.spyOn(window, 'fetch');
  const ran = vi.fn();
  // Inline handlers look names up on the window, so a local mock alone would never be reached.
  Object.assign(window, { ran });
  const hostile = `<p onclick="ran()" style="color: red; background: url(/bad.png)">one
    <img src="/bad.png" onerror="ran()"><img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=">
    <a href="javascript:ran()">two</a><script>ran()</script><iframe src="/bad"></iframe><style>@import "/bad.css"</style></p>`;
  const clean = sanitizeHtml(hostile);
  expect(clean).not.toMatch(/bad|ran\(|script|iframe|style>/);
  expect(clean).toContain('color: red');
  expect(clean).toContain('data:image/gif');
  // The raw markup goes in here, because the picture has to clean it by itself.
  const { image, width } = await htmlPicture(hostile, { width: 120, style: {} });
  expect([width, image.naturalWidth]).toEqual([120, 120]);
  expect(ran).not.toHaveBeenCalled();
  expect(requested).not.toHaveBeenCalled();
  // Images and style sheets don't pass through `fetch`, so the spy alone would miss them.
  expect(performance.getEntriesByType('resource').filter(({ name }) => name.includes('/bad'))).toEqual([]);
});

test.each([
  ['<p>text</p>', true],
  [' <b>a</b> and <i>b</i> ', true],
  ['a < b and c > d', false],
  ['<5 mm>', false],
  ['<unknown>x</unknown>', false],
])('%s is rich text: %s', (text, expected) => {
  expect(isHtml(text)).toBe(expected);
});

test('five hundred equal cells make one picture, which goes when all of them are far away', async () => {
  const painted: string[] = [];
  const pictures = new LatePictures((cells) => painted.push(...[...cells].map(String)));
  const look = { width: 80, style: {} };
  const load = vi.fn(() => htmlPicture('<b>x</b>', look));
  const ask = (row: number) => pictures.get(htmlKey('<b>x</b>', look), load, row, 0);
  for (let row = 0; row < 500; row++) ask(row);
  await ask(0).loading;
  // Row 0 was asked for twice but is painted once.
  expect([load.mock.calls.length, painted.length, ask(1).picture?.width]).toEqual([1, 500, 80]);
  pictures.keepNear(500, 520);
  expect(ask(499).picture).toBeDefined();
  // Row 499 outlasted the range from 500, just beside it, but not this one. Asking for it again
  // finds nothing and starts the second load.
  pictures.keepNear(550, 560);
  expect(ask(499).picture).toBeUndefined();
  expect(load).toHaveBeenCalledTimes(2);
});
