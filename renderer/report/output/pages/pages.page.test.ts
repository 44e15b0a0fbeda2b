/*
 * Checks how sheets are cut into pages and how these come out as pictures, as PDF or at the
 * printer. The tests build their sheets with one helper and hand them to layOutRun for the layout,
 * and where the result matters to PagePainter or printSheets as well. Layout tests compare spans
 * of rows and columns. Painting tests decode the JPEG again and read its pixels, with thresholds
 * instead of exact colours because JPEG is lossy. They need a browser with a real canvas, and each
 * makes its own sheets and painter.
 */
import { expect, test } from 'vitest';
import type { SheetRecord } from '../../../contracts/sheet';
import { DataProxy } from '../../grid/model/DataProxy';
import { cardPages } from './cardPages';
import { PagePainter } from './pagePictures';
import { layOutRun, printSheets } from './print';
import type { RowPage } from './split';

/** 500 rows under a head of two rows, with a total below them, and a column wider than the paper. */
function ledger(more: Partial<SheetRecord> = {}): DataProxy {
  const rows: SheetRecord['rows'] = { len: 503 };
  for (let row = 0; row < 503; row++) rows[row] = { cells: { 0: { text: `row ${row}` }, 1: { text: row } } };
  // These settings count rows from 1, but the spans of a page count from 0: end 2 is row 1, and
  // start 503 is row 502.
  const repeat = { repeatRowHead: { start: 1, end: 2 }, repeatRowFoot: { start: 503, end: 503 } };
  // A key in "more" replaces the default as a whole, so a test that gives printOptions loses the
  // repeated rows unless it names them again.
  return new DataProxy('Ledger').setData({
    rows,
    cols: { len: 2, 0: { width: 200 }, 1: { width: 2000 } },
    merges: ['A3:A100'],
    printOptions: { repeat },
    ...more,
  });
}

test('every row is printed once, with head and foot on each page, down and then to the right', () => {
  const { layouts } = layOutRun([ledger()]);
  const [{ pages } = { pages: [] }] = layouts;
  // Pages go down column 0 and then down column 1, so the first half alone has to hold every row.
  const half = pages.length / 2;
  expect(pages.map(({ columns }) => columns.first)).toEqual([...Array(half).fill(0), ...Array(half).fill(1)]);
  const printed = pages.slice(0, half).flatMap(({ rows }) => rows.rows);
  expect(printed[0]!.first).toBe(0);
  expect(printed.at(-1)!.last).toBe(501);
  // The slice drops the first span, so "place" points at the one before: printed[1] has to start
  // at printed[0].last + 1, without a gap or a row that comes twice.
  expect(printed.slice(1).every(({ first }, place) => first === printed[place]!.last + 1)).toBe(true);
  expect(pages.every(({ rows }) => rows.foot?.first === 502)).toBe(true);
  // The first page is left out because rows 0 and 1 are among its own rows and aren't repeated
  // there.
  expect(pages.slice(1, half).every(({ rows }) => rows.head?.last === 1)).toBe(true);
});

test('a sheet is shrunk to its paper on demand, and a foot row of the template is found where it went', () => {
  // Rows 2 to 501 all come from template row 2, and row 502 from template row 3. Foot row 4 of the
  // settings is that template row 3, so it has to be found at 502 and not at 3.
  const or = Object.fromEntries(Array.from({ length: 503 }, (_, row) => [row, row < 2 ? row : row === 502 ? 3 : 2]));
  const repeat = { repeatRowFoot: { start: 4, end: 4 } };
  const { layouts } = layOutRun([ledger({ or, printOptions: { repeat, params: { autoFill: true } } })]);
  // The columns take 200 + 2000 = 2200 px, which at a scale of 0.4 would still be 880 px.
  expect(layouts[0]!.scale).toBeLessThan(0.4);
  expect(layouts[0]!.pages[0]).toMatchObject({ columns: { first: 0, last: 1 }, rows: { foot: { first: 502 } } });
});

test.each([
  // Two cards of 100 px in each column, below a title of 60 px that stands on every page.
  [
    'as on the screen',
    { itemsPerColumn: 2, subsequentItemsPerColumn: 3 },
    [
      [0, 8],
      [9, 20],
      [21, 32],
      [33, 40],
    ],
  ],
  // The paper has room for 1044 px: the title and eight cards with the gaps between them.
  [
    'between two cards where they are higher than the paper',
    { itemsPerColumn: 30 },
    [
      [0, 32],
      [33, 40],
    ],
  ],
])('labels lie on paper %s', (_, capacity, expected) => {
  const rows: SheetRecord['rows'] = { len: 41, 0: { height: 60, cells: { 0: { text: 'Title' } } } };
  // Every fourth row is a gap, so a card is 3 * 35 = 105 px high. Title, eight cards and seven
  // gaps take 60 + 840 + 70 = 970 px; a ninth card would make it 1085 px, more than the paper has.
  for (let row = 1; row < 41; row++)
    rows[row] = { height: row % 4 === 0 ? 10 : 35, cells: { 0: { text: `row ${row}` } } };
  const repeatRowHead = { start: 1, end: 1, enable: true };
  // Unlike repeatRowHead, startRow counts from 0: the title is row 0 and the cards start at row 1.
  // Two cards then end at row 8, and the next three take rows 9 to 20.
  const columnsPaging = { startRow: 1, blockRowStride: 4, itemGapRows: 1, repeatRowHead, ...capacity };
  const [layout] = layOutRun([
    ledger({ rows, merges: [], cols: { len: 1 }, columnsPaging, printOptions: undefined }),
  ]).layouts;
  expect(layout!.pages.map(({ rows: { rows } }) => [rows[0]!.first, rows.at(-1)!.last])).toEqual(expected);
  expect(layout!.pages.map(({ rows: { head } }) => head?.first)).toEqual([
    undefined,
    ...expected.slice(1).map(() => 0),
  ]);
});

test('the last page of labels is as long as the others on demand, with its foot below', () => {
  const rows: SheetRecord['rows'] = { len: 12 };
  for (let row = 0; row < 12; row++) rows[row] = { cells: { 0: { text: `row ${row}` } } };
  const repeatRowFoot = { start: 12, end: 12, enable: true };
  const columnsPaging = { startRow: 1, blockRowStride: 2, itemsPerColumn: 4, repeatRowFoot };
  const labels = ledger({ rows, merges: [], columnsPaging, _sheetPaging: { type: 2, tailFill: 1 } });
  const rowsOf = ({ rows: [own], fill = [], foot }: RowPage) => [own!.last - own!.first + 1, fill.length, foot?.first];
  // Row 0 and four cards of two rows make 9 rows. One card is left for the second page, so 8 - 2 =
  // 6 rows fill the space above the foot.
  expect(cardPages(labels, columnsPaging, 12).map(rowsOf)).toEqual([
    [9, 0, 11],
    [2, 6, 11],
  ]);
  expect(layOutRun([labels]).layouts[0]!.pages.map(({ rows: page }) => rowsOf(page))[1]).toEqual([2, 0, 11]);
});

test('the lines of a table go on to the end of its last page, without its texts', async () => {
  const border = Object.fromEntries(['top', 'bottom', 'left', 'right'].map((side) => [side, ['medium', '#ff0000']]));
  const cells = { 0: { text: 'x', styleRef: 0 } };
  const texts = ['Total', 'Foot'].map((text) => ({ height: 50, cells: { 0: { text } } }));
  const rows = { len: 4, 0: { height: 50, cells }, 1: { height: 50, cells }, 2: texts[0]!, 3: texts[1]! };
  // The foot is template row 2 and stands in row 3. Going up from the end, row 1 is the first
  // whose upper neighbour has the same template row, so the list ends there, above the total.
  const data = ledger({
    ...{ rows, or: { 0: 0, 1: 0, 2: 1, 3: 2 }, cols: { len: 1, 0: { width: 200 } }, merges: [], styles: [{ border }] },
    _sheetPaging: { type: 2, tailFill: 1, repeatRowFoot: { start: 3, end: 3, enable: true } },
  } as Partial<SheetRecord>);
  const { layouts, paper } = layOutRun([data]);
  const painter = new PagePainter(layouts, paper, () => []);
  const picture = await createImageBitmap(await painter.paint(1));
  const ctx = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  ctx.drawImage(picture, 0, 0);
  const { left, top, iheight } = layouts[0]!.paper;
  const ratio = picture.width / paper.owidth;
  const colours = (y: number) => {
    // The strip is one pixel high and starts 5 px left of the margin, so that it crosses both the
    // left border and the text.
    const { data: pixels } = ctx.getImageData((left - 5) * ratio, (top + y) * ratio, 100 * ratio, 1);
    // Pixels come as red, green, blue and alpha, so every fourth place is a red value and the next
    // one its green.
    const has = (test: (red: number, green: number) => boolean) =>
      pixels.some((red, place) => place % 4 === 0 && test(red, pixels[place + 1]!));
    return [has((red, green) => red > 150 && green < 100), has((red) => red < 80)];
  };
  // Middles of rows 50 px high: two of the list, the total, two places in the filled part, and the
  // foot, which is placed upwards from the bottom margin.
  const rowsOnPaper = [25, 75, 125, 175, iheight - 120, iheight - 25];
  expect(rowsOnPaper.map(colours)).toEqual([
    [true, true],
    [true, true],
    [false, true],
    [true, false],
    [true, false],
    [false, true],
  ]);
});

test('settings that a caller gives hold for every sheet', () => {
  const settings = { params: { direction: 1, padding: { top: { value: 100 } } } };
  const sheets = [ledger(), ledger({ printOptions: { params: { direction: 2 } } })];
  const { layouts } = layOutRun(sheets, settings);
  expect(layouts.map(({ isLandscape, paper }) => [isLandscape, paper.top])).toEqual([
    [true, 100],
    [true, 100],
  ]);
  // Now each sheet goes by its own options: the first names no direction and the second names 2,
  // and neither is landscape.
  expect(layOutRun(sheets).layouts.map(({ isLandscape }) => isLandscape)).toEqual([false, false]);
});

test('a chart beside the cells comes to paper, on a page of its own where it has to', () => {
  const chart = { image: new Image(), x: 600, y: 20, width: 500, height: 300 };
  const cells = ledger({ rows: { len: 1, 0: { cells: { 0: { text: 'x' } } } }, cols: { len: 1 }, merges: [] });
  const [layout] = layOutRun([cells], {}, [[chart]]).layouts;
  // The second page starts at a column behind the only one of the sheet, where there is just the
  // chart, which reaches to 600 + 500 = 1100 px.
  expect(layout!.pages.map(({ columns, rows }) => [columns.first, rows.rows[0]!.first])).toEqual([
    [0, 0],
    [expect.any(Number), 0],
  ]);
});

test('a file has all pages, and an address where one is asked for', async () => {
  const seen: string[] = [];
  const address = await printSheets(
    [ledger({ printOptions: { params: { autoFill: true, direction: 1 } } })],
    undefined,
    {
      mode: 'pdfDataUrl',
      parameters: () => [],
      progress: (done, total) => seen.push(`${done}/${total}`),
    },
  );
  expect(address).toMatch(/^data:application\/pdf;base64,/);
  const file = atob(address!.split(',')[1]!);
  // The word boundary keeps "/Type /Pages", the node above the pages in a PDF, out of the count.
  expect(file.match(/\/Type \/Page\b/g)).toHaveLength(seen.length);
  expect(seen.at(-1)).toBe(`${seen.length}/${seen.length}`);
});

test('a strip of paper may be five metres long', async () => {
  const paper = { type: '6', params: { unit: '3', width: '5', height: '500' } };
  const strip = ledger({ printOptions: { paper, params: { autoFill: true } } });
  // Above 65,500 / 4 = 16,375 px on the long side, PagePainter has to go below four canvas pixels
  // for each page pixel. A canvas that gives no picture would reject here.
  await expect(printSheets([strip], undefined, { mode: 'pdfDataUrl', parameters: () => [] })).resolves.toBeTruthy();
});

test('the printer gets every page as a picture that is there', async () => {
  const printed: number[] = [];
  const observer = new MutationObserver((changes) => {
    for (const frame of changes.flatMap(({ addedNodes }) => [...addedNodes])) {
      if (!(frame instanceof HTMLIFrameElement)) continue;
      // The collection is live, so pictures that join the document later are still in it when
      // print is called.
      const { images } = frame.contentDocument!;
      // Records widths in place of the dialog. A picture that hasn't loaded has a naturalWidth of
      // 0.
      frame.contentWindow!.print = () => void printed.push(...[...images].map(({ naturalWidth }) => naturalWidth));
    }
  });
  observer.observe(document.body, { childList: true });
  await printSheets([ledger({ printOptions: { params: { autoFill: true } } })], undefined, { parameters: () => [] });
  observer.disconnect();
  expect(printed.length).toBeGreaterThan(1);
  expect(printed.every((width) => width > 3000)).toBe(true);
});

test('a sheet that lies the other way is turned clockwise onto the paper of the first', async () => {
  const red = {
    rows: { len: 1, 0: { height: 60, cells: { 0: { text: 'x', styleRef: 0 } } } },
    cols: { len: 1 },
    merges: [],
  };
  const printOptions = (direction: number) => ({ params: { direction } });
  const sheets = [2, 1].map((direction) =>
    ledger({ ...red, styles: [{ bgcolor: '#ff0000' }], printOptions: printOptions(direction) }),
  );
  const { layouts, paper } = layOutRun(sheets);
  const painter = new PagePainter(layouts, paper, () => []);
  const corners = [];
  // One after the other, since both pages are drawn on the painter's one canvas.
  for (const number of [1, 2]) {
    const picture = await createImageBitmap(await painter.paint(number));
    const { width, height } = picture;
    const ctx = new OffscreenCanvas(width, height).getContext('2d')!;
    ctx.drawImage(picture, 0, 0);
    const isRed = (x: number, y: number) => ctx.getImageData(x, y, 1, 1).data[1]! < 100;
    corners.push([width < height, isRed(20, 20), isRed(width - 20, 20)]);
  }
  // The paper stays upright for both. Turned clockwise, the red cell goes from the top left to the
  // top right; the other way round it would be at the bottom left and both points would be white.
  expect(corners).toEqual([
    [true, true, false],
    [true, false, true],
  ]);
});
