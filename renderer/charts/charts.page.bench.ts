/*
 * Measures in a real browser how long charts take to draw and to change their theme, and how much
 * memory they leave behind. The replies are built once and shared, while `create` and `draw` set
 * up the widgets for each run. Order matters at the end: the 20 charts in `shown` serve the theme
 * switch and are destroyed by the memory figure, which therefore has to come last.
 */
import { cdp } from 'vitest/browser';
import { bench, figure } from '../../e2e/kit/bench';
import type { SavedField } from './contracts';
import type { LMChart } from './core/LMChart';
import { themeManager } from './core/theme/ThemeManager';
import { ChartFactory } from './types/ChartFactory';

const columns = ['region', 'product', 'city', 'month', 'sales', 'cost', 'margin'];

/** A reply as it comes from the server: nothing in it is shared between its rows. */
function createReply(rows: number): { columns: string[]; data: unknown[][] } {
  const texts = Array.from({ length: rows }, (_, row) => {
    // 7919 shares no factor with 100, so the cities come mixed but evenly: rows 0, 1 and 2 give 0,
    // 19 and 38.
    const [region, product, city] = [row % 6, row % 1000, (row * 7919) % 100];
    return `["大区 ${region}","产品 ${product}","城市 ${city}","月份 ${row % 12}",${(row % 997) + 0.5},${row % 13},${row % 7}]`;
  });
  return { columns, data: JSON.parse(`[${texts.join()}]`) };
}

const large = createReply(100_000);
const small = createReply(1000);
/**
 * A new object with a new outer list over the same rows, so that a draw does not meet the very
 * reply of an earlier one.
 */
const fresh = ({ data }: typeof large) => ({ columns, data: data.slice() });

const factory = new ChartFactory();

function create(dimension: string, measures: SavedField[]): LMChart {
  const element = document.createElement('div');
  document.body.append(element);
  const widget = factory.createChart('Bar', element, { dimensions: [dimension], measures })!;
  widget.setStyle({ width: '600px', height: '360px' });
  widget.ensureRuntimeInit();
  return widget;
}

async function draw(dimension: string, measures: SavedField[], reply: typeof large): Promise<LMChart> {
  const widget = create(dimension, measures);
  await widget.update(null, fresh(reply));
  return widget;
}

const destroy = (widgets: LMChart | LMChart[]) => {
  for (const widget of [widgets].flat()) widget.destroy();
};

bench('first paint of a bar chart, 100,000 rows in 100 groups', {
  run: () => draw('city', ['sales'], large),
  after: destroy,
  goal: 'at most 100 ms',
});

bench('first paint of a bar chart, 1000 categories and 3 measures', {
  run: () => draw('product', ['sales', 'cost', 'margin'], small),
  after: destroy,
  goal: 'at most 150 ms',
});

async function drawTwenty(): Promise<LMChart[]> {
  const reply = fresh(large);
  // Region, product, city and month in turn, five charts for each.
  const widgets = Array.from({ length: 20 }, (_, place) => create(columns[place % 4]!, ['sales', 'cost']));
  await Promise.all(widgets.map((widget) => widget.update(null, reply)));
  return widgets;
}

bench('20 charts on one reply of 100,000 rows', { run: drawTwenty, after: destroy, rounds: 5, goal: 'at most 1 s' });

figure('longest task while 20 charts are drawn', {
  async measure() {
    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    observer.observe({ type: 'longtask' });
    const widgets = await drawTwenty();
    // The observer gets its entries in a later task. Without this pause the last long ones could
    // be missed.
    await new Promise((resolve) => setTimeout(resolve, 100));
    observer.disconnect();
    destroy(widgets);
    // The browser reports tasks as long from 50 ms on, so no entry means that none reached that.
    return longest === 0 ? 'under 50 ms' : `${Math.round(longest)} ms`;
  },
  goal: 'at most 200 ms',
});

const shown = await drawTwenty();
bench('a theme switch of 20 charts', {
  // Turns the mode round in each run; setting the same one again would measure no switch.
  run: () => themeManager.setMode(themeManager.mode === 'dark' ? 'light' : 'dark'),
  goal: 'at most 1 s',
});

/** A function of its own: the one that measures would hold on to what it has awaited last. */
async function drawAndDestroy(): Promise<void> {
  destroy(await drawTwenty());
}

figure('memory that 20 destroyed charts leave, by rounds of drawing', {
  async measure() {
    destroy(shown);
    // One round before the first reading, so that what is set up once and then kept does not count
    // as left behind.
    await drawAndDestroy();
    const before = await usedMemory();
    for (let round = 0; round < 5; round++) await drawAndDestroy();
    return `${(((await usedMemory()) - before) / 5 / 1024 / 1024).toFixed(2)} MB a round`;
  },
  goal: 'at most 0.1 MB',
});

interface DebugSession {
  send(method: string): Promise<{ usedSize: number }>;
}

async function usedMemory(): Promise<number> {
  const session = cdp() as unknown as DebugSession;
  // More than one pass, since the first can free objects whose cleanup lets go of others.
  for (let turn = 0; turn < 3; turn++) await session.send('HeapProfiler.collectGarbage');
  return (await session.send('Runtime.getHeapUsage')).usedSize;
}
