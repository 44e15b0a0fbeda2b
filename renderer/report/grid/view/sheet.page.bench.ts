/*
 * Measures in a browser how a large sheet in read mode scrolls, paints, loads and follows a
 * selection, and what memory scrolling leaves behind. All cases work on one workbook built when
 * the module loads, and on one spare canvas that serves for comparison: it shows a plain rectangle
 * for the frame rate and a grouped painting of the cells for the painting time. The canvas lies
 * over the sheet, so a case that measures the sheet's frames hides it first. The scroll position
 * carries over from case to case unless one sets it.
 */
import { beforeAll } from 'vitest';
import { cdp, page } from 'vitest/browser';
import { ledgerSheet } from '../../../../e2e/gallery/sampleSheets';
import { bench, figure } from '../../../../e2e/kit/bench';
import type { SheetRecord } from '../../../contracts/sheet';
import { spreadsheet } from '../workbook/factory';

/** 30 rows and 50 columns in view, on a screen with two points for each pixel. */
const [WIDTH, HEIGHT, RATIO] = [1920, 1080, 2];
const [ROWS, COLUMNS] = [30, 50];
/**
 * The row where the scrolling and the grouped painting start.
 */
const HALF = 500_000;

/**
 * Gives every answer metrics, but they are read only from Performance.getMetrics.
 */
interface Session {
  send(command: string, options?: Record<string, unknown>): Promise<{ metrics: { name: string; value: number }[] }>;
}
const session = cdp() as unknown as Session;

beforeAll(async () => {
  const size = { width: WIDTH, height: HEIGHT, deviceScaleFactor: RATIO, mobile: false };
  await session.send('Emulation.setDeviceMetricsOverride', size);
  await page.viewport(WIDTH, HEIGHT);
});

const stage = document.createElement('div');
stage.style.cssText = `position: fixed; left: 0; top: 0; width: ${WIDTH}px; height: ${HEIGHT}px`;
document.body.append(stage);

/**
 * Shares out what is left of the stage: (1920 - 61) / 50 is 37.18 pixels for a column, (1080 - 36)
 * / 30 is 34.8 for a row.
 */
const columnWidth = (WIDTH - 61) / COLUMNS;
const rowHeight = (HEIGHT - 36) / ROWS;
const ledger = (): SheetRecord => {
  const sheet = ledgerSheet();
  // The widths stand beside len under the index of their column, as in { len: 50, 0: { width:
  // 37.18 } }.
  const widths = Object.fromEntries(Array.from({ length: COLUMNS }, (_, column) => [column, { width: columnWidth }]));
  return { ...sheet, freeze: 'A1', cols: { len: COLUMNS, ...widths } };
};
const book = spreadsheet(stage, {
  mode: 'read',
  showPreviewToolbar: false,
  showBottombar: false,
  ...({ row: { len: 100, height: rowHeight, minHeight: 0 } } as object),
}).loadData(ledger());
const { sheet } = book;

// ---- the same cells another way: grouped by colour and font, without merges, formats and frozen panes

const canvas = document.createElement('canvas');
canvas.width = WIDTH * RATIO;
canvas.height = HEIGHT * RATIO;
canvas.style.cssText = `position: fixed; left: 0; top: 0; width: ${WIDTH}px; height: ${HEIGHT}px; display: none`;
document.body.append(canvas);
const pen = canvas.getContext('2d', { alpha: false })!;

/**
 * Collects first and paints afterwards, so that colour and font are set once for each group and
 * not for each of the 1,500 cells. Each cell in view must exist and have a style, or this throws.
 */
function drawGrouped(first: number): void {
  const { data } = sheet;
  const fills = new Map<string, number[]>();
  const texts = new Map<string, [text: string, x: number, y: number][]>();
  const add = <Value>(groups: Map<string, Value[]>, key: string, ...values: Value[]) => {
    const known = groups.get(key);
    if (known) known.push(...values);
    else groups.set(key, values);
  };
  const [width, height] = [columnWidth * RATIO, rowHeight * RATIO];
  for (let row = 0; row < ROWS; row++) {
    for (let column = 0; column < COLUMNS; column++) {
      const cell = data.getCell(first + row, column)!;
      const { bgcolor = '', color = '', font } = data.styles[cell.styleRef!]!;
      add(fills, bgcolor, column * width, row * height);
      // Such as "bold 24px Arial|" and the colour; the loop over the texts splits it at the bar
      // into font and fillStyle.
      const key = `${font?.bold ? 'bold ' : ''}${12 * RATIO}px Arial|${color}`;
      add(texts, key, [String(cell.text), column * width + 5 * RATIO, (row + 0.5) * height]);
    }
  }
  pen.fillStyle = '#ffffff';
  pen.fillRect(0, 0, canvas.width, canvas.height);
  for (const [color, places] of fills) {
    pen.fillStyle = color;
    // The list is flat, x and y in turn, hence the steps of two.
    for (let at = 0; at < places.length; at += 2) pen.fillRect(places[at]!, places[at + 1]!, width, height);
  }
  pen.strokeStyle = '#8c8c8c';
  pen.lineWidth = RATIO;
  // All 31 horizontal and 51 vertical lines go into one path and need a single stroke.
  pen.beginPath();
  for (let row = 0; row <= ROWS; row++) {
    pen.moveTo(0, row * height);
    pen.lineTo(COLUMNS * width, row * height);
  }
  for (let column = 0; column <= COLUMNS; column++) {
    pen.moveTo(column * width, 0);
    pen.lineTo(column * width, ROWS * height);
  }
  pen.stroke();
  pen.textBaseline = 'middle';
  for (const [key, list] of texts) {
    [pen.font = '', pen.fillStyle = ''] = key.split('|');
    for (const [text, x, y] of list) pen.fillText(text, x, y);
  }
}

// ---- measuring

const nextFrame = () => new Promise<number>(requestAnimationFrame);

/** Frames a second and how many of them came in time, while something is done in each. */
async function framesOf(step: (index: number) => void, count = 240): Promise<string> {
  // The first 20 steps warm up and aren't counted, so a count of 240 leaves 220 gaps.
  for (let index = 0; index < 20; index++) {
    await nextFrame();
    step(index);
  }
  const gaps: number[] = [];
  let last = await nextFrame();
  for (let index = 20; index < count; index++) {
    step(index);
    const now = await nextFrame();
    gaps.push(now - last);
    last = now;
  }
  // 220 gaps that add up to 3,667 ms make 60 frames a second.
  const rate = (1000 * gaps.length) / gaps.reduce((sum, gap) => sum + gap, 0);
  // A frame at 60 Hz takes 16.7 ms, so 17 leaves a little room for the clock.
  const inTime = gaps.filter((gap) => gap <= 17).length / gaps.length;
  return `${rate.toFixed(0)} frames a second, ${(inTime * 100).toFixed(0)} of 100 within 17 ms`;
}

const whiteRectangle = (index: number) => {
  // Two whites that hardly differ, so that each step really changes the picture.
  pen.fillStyle = index % 2 ? '#ffffff' : '#fefefe';
  pen.fillRect(0, 0, canvas.width, canvas.height);
};

const scrolling = (name: string, place: (index: number) => number) =>
  figure(`scroll ${name}, beside a white rectangle`, {
    measure: async () => {
      canvas.style.display = '';
      const white = await framesOf(whiteRectangle);
      canvas.style.display = 'none';
      // Moves on by one row a frame, from row 500,000.
      const own = await framesOf((index) => sheet.verticalScrollbar.move({ top: place(index) }));
      return `${own}; the rectangle: ${white}`;
    },
    goal: 'as many as the rectangle, 95 of 100 within 17 ms',
  });

scrolling('by row', (index) => (HALF + index) * rowHeight);

figure('new pages a second while the bar is dragged', {
  measure: async () => {
    canvas.style.display = 'none';
    // Read by name, so the type checker won't notice when one of these fields is renamed.
    const shown = () => Reflect.get(Reflect.get(sheet.table, 'panes'), 'shown');
    let [last, pages] = [shown(), 0];
    const start = performance.now();
    for (let index = 0; performance.now() - start < 3000; index++) {
      // Jumps by 7,919 rows a frame and wraps round at 999,000: step 126 is at row 997,794, step
      // 127 at 6,713. So neighbouring frames have no rows in common.
      sheet.verticalScrollbar.move({ top: ((index * 7919) % 999_000) * rowHeight });
      await nextFrame();
      // Counts at most one page a frame; the sum is divided by the three seconds that the loop
      // lasts.
      if (shown() !== last) pages += 1;
      last = shown();
    }
    return `${(pages / 3).toFixed(0)}`;
  },
  goal: 'at least 20',
});

/** Canvases only note what they are told, until somebody looks at them. */
const flush = (canvases: Iterable<HTMLCanvasElement>) => {
  for (const one of canvases) one.getContext('2d')?.getImageData(0, 0, 1, 1);
};
bench('paint 1,500 cells anew, beside the grouped prototype', {
  run: () => {
    sheet.table.render();
    flush(stage.querySelectorAll('canvas'));
  },
  baseline: () => {
    drawGrouped(HALF);
    flush([canvas]);
  },
  goal: 'at most 1.5 times as long',
});
bench('load a sheet and paint it, on a page that has drawn before', {
  run: () => {
    book.loadData(ledger());
    flush(stage.querySelectorAll('canvas'));
  },
  goal: 'at most 50 ms',
});

figure('selecting by dragging', {
  measure: async () => {
    const times: number[] = [];
    for (let index = 0; index < 100; index++) {
      await nextFrame();
      const start = performance.now();
      // The first step starts a new selection and the others extend it. Rows 2 to 26 and columns 2
      // to 41 stay within the 30 by 50 of the view.
      sheet.selectorSet(index > 0, 2 + (index % 25), 2 + (index % 40), true);
      times.push(performance.now() - start);
    }
    // Sorted upwards, index 95 is the 96th of 100 times, so 95 frames took no longer.
    return `${times.sort((one, other) => one - other)[95]!.toFixed(2)} ms of script in 95 of 100 frames`;
  },
  goal: 'at most 2 ms',
});

figure('memory after scrolling through 100,000 rows', {
  measure: async () => {
    const heap = async () => {
      // Collects before each reading, so that only what is still held counts.
      await session.send('HeapProfiler.collectGarbage');
      const { metrics } = await session.send('Performance.getMetrics');
      return metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value / 1e6;
    };
    await session.send('Performance.enable');
    sheet.resetScrollXY();
    sheet.table.render();
    const before = await heap();
    for (let row = 0; row < 100_000; row += ROWS) {
      sheet.verticalScrollbar.move({ top: row * rowHeight });
      // Waits for a frame only every 600 rows, at each twentieth move; the moves between follow
      // each other directly.
      if (row % (ROWS * 20) === 0) await nextFrame();
    }
    // Gives work that was put off time to finish before canvases and heap are counted.
    await new Promise((resolve) => setTimeout(resolve, 1500));
    const pixels = [...stage.querySelectorAll('canvas')].reduce((sum, { width, height }) => sum + width * height, 0);
    // One view is the spare canvas, 3840 by 2160 pixels.
    const views = pixels / (canvas.width * canvas.height);
    return `${((await heap()) - before).toFixed(1)} MB of heap more, canvases of ${views.toFixed(1)} views`;
  },
  goal: 'at most 20 MB and 3 views',
});
