/*
 * Takes pictures and parts of a page through what makes files or paper of them: PDF, capture,
 * print frame, watermark and file name. Most results are read back as they came out, such as marks
 * in the PDF's text, colours of pixels and computed styles, which needs a browser that lays out
 * and paints. Elements are built in the body, which is emptied after each test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { captureElement, captureScale } from '../capture';
import { sanitizeFileName } from '../download';
import { writePdf, writePicturePdf } from './pdfPages';
import { printableCopy, printFrame } from './printFrame';
import { makeSVG, replacePlaceholders, watermarkLayer } from './watermarkTile';

afterEach(() => document.body.replaceChildren());

function picture(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d')!.fillRect(0, 0, width, height);
  return canvas.convertToBlob({ type: 'image/jpeg' });
}

/** The pages, and the pictures in the file. */
async function countIn(pdf: Blob) {
  const text = await pdf.text();
  const count = (mark: RegExp) => text.match(mark)?.length ?? 0;
  // The `\b` keeps "/Type /Pages", the node that lists the pages, out of the count.
  return { pages: count(/\/Type \/Page\b/g), pictures: count(/\/Subtype \/Image/g) };
}

// At 2100 points for 210 mm a point is 0.1 mm, and a rest of up to 0.099 mm gets no page. So 2980
// points, with 1 mm left over, and 8911, with 0.1 mm, take one more; 4897 at a width of 1731 leave
// 0.09 mm, under their limit of 0.12.
test.each([
  [2100, 2970, 1],
  [2100, 2980, 2],
  [2100, 4200, 2],
  [2100, 5940, 2],
  [1731, 4897, 2], // 594.1 mm by the last point's rounding
  [2100, 8911, 4],
])('a picture of %i x %i points takes %i pages and stands in the file once', async (width, height, pages) => {
  expect(await countIn(await writePicturePdf(await picture(width, height)))).toEqual({ pages, pictures: 1 });
});

test('pages of their own size carry a picture each', async () => {
  const [one, other] = [await picture(40, 20), await picture(20, 40)];
  // Pictures are shared by the identity of their `Blob`: `one` stands on two pages but once in the
  // file.
  const pages = [one, other, one].map((jpeg) => ({ picture: jpeg, width: 400, height: 200 }));
  const pdf = await writePdf(pages, { unit: 'px', format: [400, 200], isLandscape: true });
  expect(await countIn(pdf)).toEqual({ pages: 3, pictures: 2 });
  // With the `px_scaling` hotfix a pixel is 0.75 pt, so 400 by 200 become 300 by 150.
  expect(await pdf.text()).toContain('/MediaBox [0 0 300. 150.]');
});

// The last two scales bring the longer side to 32,767 and 16,384 pixels.
test.each([
  [{ width: 15_000, height: 1000 }, 2],
  [{ width: 15_001, height: 1000 }, 0.5],
  [{ width: 1920, height: 21_600 }, 32_767 / 21_600],
  [{ width: 14_000, height: 14_000 }, 16_384 / 14_000],
])('a view of %j is captured at scale %d', (size, scale) => {
  expect(captureScale(size)).toBeCloseTo(scale, 6);
});

test('a picture of a scrolled part has what sticks to its edge, and the part stays as it was', async () => {
  document.body.innerHTML = `<main style="width:100px"><div style="height:20px;overflow:auto"><p style="display:flex;width:500px;margin:0">
    <b style="position:sticky;left:0;width:20px;height:20px;background:rgb(255,0,0)"></b>
    <i style="width:480px;background:rgb(0,0,255)"></i></p></div></main>`;
  const page = document.querySelector('main')!;
  const part = document.querySelector('div')!;
  // Scrolled by 200, the red part still sticks at 0 to 20. Had it moved along with the rest, blue
  // would show at 10.
  part.scrollLeft = 200;
  const before = page.innerHTML;
  const picture = await createImageBitmap(await captureElement(page, { scale: 1 }));
  const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  const colourAt = (x: number) => [...context.getImageData(x, 5, 1, 1).data.slice(0, 3)];
  expect([colourAt(10), colourAt(60)]).toEqual([
    [255, 0, 0],
    [0, 0, 255],
  ]);
  expect([page.innerHTML, part.scrollLeft]).toEqual([before, 200]);
});

test('a frame prints what stands on the page, with what was drawn and typed there', async () => {
  document.body.innerHTML = `<style>.shown { color: rgb(1, 2, 3) }</style>
    <div id="page"><canvas width="4" height="4"></canvas><input><b class="shown">文字</b><i class="no-print">x</i></div>`;
  const page = document.querySelector<HTMLElement>('#page')!;
  const context = page.querySelector('canvas')!.getContext('2d')!;
  context.fillRect(0, 0, 4, 4);
  page.querySelector('input')!.value = '华东';
  const seen: object[] = [];
  // Bound before the spy takes its place, or the mock would call itself without end.
  const append = document.body.append.bind(document.body);
  vi.spyOn(document.body, 'append').mockImplementation((frame) => {
    append(frame);
    const view = (frame as HTMLIFrameElement).contentWindow as Window & typeof globalThis;
    // Takes the place of the dialog and reads the paper while the frame still exists: the event at
    // its end removes it.
    view.print = () => {
      const { document: paper } = view;
      const drawn = paper.images[0]!;
      seen.push({
        colour: view.getComputedStyle(paper.querySelector('.shown')!).color,
        typed: paper.querySelector('input')!.value,
        drawn: [drawn.naturalWidth, drawn.complete],
        left: paper.querySelectorAll('.no-print').length,
        title: paper.title,
      });
      view.dispatchEvent(new Event('afterprint'));
    };
  });
  await printFrame({ content: [printableCopy(page)], title: '销售总览', withPageStyles: true });
  // The colour's rule stands outside `#page`, so it arrives with the page styles and not with the
  // copy.
  expect(seen).toEqual([{ colour: 'rgb(1, 2, 3)', typed: '华东', drawn: [4, true], left: 0, title: '销售总览' }]);
  expect(document.querySelector('iframe')).toBeNull();
});

test('a watermark shows names as they are written, and lets clicks through', async () => {
  // In a plain replacement string `$&` would bring back the placeholder, so this name shows that
  // values go in literally.
  const reader = { username: '<script>$&', realname: '林清' };
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the places for names
  const text = replacePlaceholders('${username} ${realName}/${phone}', reader);
  expect(text).toBe('<script>$& 林清/');
  document.body.innerHTML = '<div style="position:relative;width:300px;height:200px"><button>x</button></div>';
  const layer = watermarkLayer({ width: 100, height: 50, angle: 0, opacity: 0.5, text });
  document.querySelector('div')!.append(layer);
  expect(layer.textContent).toBe(text);
  const { left, top } = document.querySelector('button')!.getBoundingClientRect();
  // The layer lies over the button, but `pointer-events:none` takes it out of the hit test.
  expect(document.elementFromPoint(left + 2, top + 2)?.tagName).toBe('BUTTON');
  expect(makeSVG('image', { 'xlink:href': '/a.png' }).href.baseVal).toBe('/a.png');
});

// Long names are cut at 120 characters, and one of which nothing is left becomes "export".
test.each([
  ['销售:总览 2026/06', '销售总览 202606'],
  ['..\\a\n"b"|', 'ab'],
  ['长'.repeat(200), '长'.repeat(120)],
  [' ?? ', 'export'],
])('a file of "%s" is named "%s"', (name, expected) => {
  expect(sanitizeFileName(name)).toBe(expected);
});
