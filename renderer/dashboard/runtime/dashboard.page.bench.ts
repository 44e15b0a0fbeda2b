/*
 * Measures whole dashboards in a browser on generated rows, with no server behind them. page makes
 * a configuration, and open puts a dashboard into the shared host and returns once its first
 * update has settled. The counter requests is shared too: open sets it to zero, and the figures
 * read it. The dashboards for the click and the layout are opened once at the top level and used
 * by run after run.
 */
import { cdp } from 'vitest/browser';
import { bench, figure } from '../../../e2e/kit/bench';
import { LibraryChart } from '../../charts/core/LibraryChart';
import type { DashboardConfig } from '../../contracts/dashboard';
import type { ChartOptionV2, DataBlock } from '../../contracts/widget';
import { createDrawing } from '../../platform/drawing';
import { LMDashboard } from './LMDashboard';

const columns = ['region', 'product', 'city', 'month', 'sales', 'cost'];
const dimensions = columns.slice(0, 4);

/** A reply as it comes from the server, still as text. */
const replyOf = (rows: number): string => {
  const texts = Array.from({ length: rows }, (_, row) => {
    // Everything follows from the row number, so the data are the same each time. Row 7 has
    // product 7 and city 33, since 7 * 7919 = 55433. The factor shares no divisor with 100, so 100
    // rows in turn name 100 different cities.
    const [product, city] = [row % 200, (row * 7919) % 100];
    return `["大区 ${row % 6}","产品 ${product}","城市 ${city}","月份 ${row % 12}",${(row % 997) + 0.5},${row % 13}]`;
  });
  return `{"columns":${JSON.stringify(columns)},"data":[${texts.join()}]}`;
};

const host = document.createElement('div');
host.style.cssText = 'width: 1600px; height: 900px';
document.body.append(host);
// What the dashboard fetches by itself gets a reply without columns. Rows don't come this way but
// through biDataConfigWithData.
window.fetch = async () => Response.json({ columns: [] });

function page(count: number, more: Partial<DashboardConfig> = {}): Partial<DashboardConfig> {
  const charts = Array.from({ length: count }, (_, place) => ({
    version: 2,
    id: `w${place}`,
    type: 'Bar',
    dimensions: [dimensions[place % 4]!],
    measures: ['sales', 'cost'],
    option: { dataConfig: { data_id: 1 } },
  })) as unknown as ChartOptionV2[];
  // Five widgets to a row, with gaps of 14 pixels: the one at place 7 lies at x 768, y 270.
  const items = Object.fromEntries(
    charts.map(({ id }, place) => [
      id,
      { x: (place % 5) * 384, y: Math.floor(place / 5) * 270, width: 370, height: 256 },
    ]),
  );
  return { canvas: {}, charts, layout: { mode: 'free', items }, ...more };
}

let requests = 0;
async function open(
  config: Partial<DashboardConfig>,
  answer: () => DataBlock | Promise<DataBlock>,
): Promise<LMDashboard> {
  // Starts anew for each dashboard, so the count read after opening is that of the latest one.
  requests = 0;
  const biDataConfigWithData = async () => {
    requests++;
    return answer();
  };
  const dashboard = LMDashboard.create(host, { ...config }, { options: { biDataConfigWithData } });
  await dashboard.updateData([]);
  return dashboard;
}
const close = (dashboard: LMDashboard) => dashboard.destroy();

const large = JSON.parse(replyOf(100_000)) as DataBlock;
/**
 * The 100,000 rows are parsed once, outside the measured time. Each answer gets its own outer
 * list, while the rows in it are shared.
 */
const fresh = (): DataBlock => ({ columns, data: large.data.slice() });
const openTwenty = () => open(page(20), fresh);

bench('20 widgets on one dataset of 100,000 rows, from its reply to the last one painted', {
  run: openTwenty,
  after: close,
  rounds: 5,
  goal: 'at most 1 s',
});

figure('what that takes of the server and of the main thread', {
  async measure() {
    // The browser reports only tasks of 50 ms or more as long, so a 0 that stays means that none
    // was seen, and is shown as under 50.
    let longest = 0;
    const observer = new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) longest = Math.max(longest, duration);
    });
    observer.observe({ type: 'longtask' });
    const dashboard = await openTwenty();
    // Entries reach the observer some time after their task. Disconnecting at once could lose the
    // last ones.
    await new Promise((resolve) => setTimeout(resolve, 100));
    // Comes before closing, so that taking the dashboard down isn't counted.
    observer.disconnect();
    close(dashboard);
    return `${requests} request, longest task ${longest === 0 ? 'under 50' : Math.round(longest)} ms`;
  },
  goal: '1 request, no task above 200 ms',
});

const orders = replyOf(12_000);
const readOrders = () => JSON.parse(orders) as DataBlock;
const example = await open(page(8), readOrders);
const drawn = Object.values(example.charts).filter((widget) => widget instanceof LibraryChart);
/**
 * The options of real charts, taken before their dashboard goes, let the baseline draw the same
 * pictures without a dashboard around them.
 */
const options = drawn.map(({ chartOptions }) => chartOptions);
close(example);

bench('a dashboard of 8 charts on 12,000 rows, from nothing to the last one painted', {
  run: async (): Promise<{ destroy(): void }> => open(page(8), readOrders),
  baseline: () => {
    // The result isn't used: parsing belongs to the work that the baseline shares with the
    // dashboard, so its time has to count here too.
    readOrders();
    const drawings = options.map((option) => {
      const element = document.createElement('div');
      element.style.cssText = 'width: 370px; height: 256px';
      host.append(element);
      const drawing = createDrawing(element, {});
      drawing.setOption(option, true);
      return drawing;
    });
    return {
      destroy() {
        for (const drawing of drawings) drawing.dispose();
        host.replaceChildren();
      },
    };
  },
  after: (made) => made.destroy(),
  goal: 'at most twice the drawing alone',
});

const targets = Array.from({ length: 6 }, (_, place) => `w${place + 1}`);
const linked = await open(page(7, { relations: [{ type: 'crossFilter', source: 'w0', targets }] }), readOrders);
let clicked = 0;
bench('a click that filters six charts on 12,000 rows', {
  run: async () => {
    // Moves on to the next of the six regions, and after the last back to the first, so no click
    // repeats the choice before it.
    linked.charts.w0!.emitSelectData({ indexs: [{ name: 'region', value: `大区 ${clicked++ % 6}` }] });
    // The click gives nothing to wait for here. The run ends when an update of each of the six
    // targets has settled.
    await Promise.all(targets.map((id) => linked.charts[id]!.update(null)));
  },
  goal: 'at most 100 ms',
});

/**
 * Without rows there are no data to draw, which leaves the layout of the 200 widgets as the main
 * work.
 */
const crowded = await open(
  page(200, { appearanceVersion: 2, visualTheme: { version: 1, presetId: '', overrides: {} } }),
  () => ({
    columns,
    data: [],
  }),
);
bench('the layout of 200 widgets', {
  run: () => {
    crowded.applyLayoutHierarchy();
    // Reading a height makes the browser finish the pending layout at once, so its cost falls
    // within the run.
    return crowded.mainEl.el.offsetHeight;
  },
  goal: 'at most 20 ms',
});

interface Session {
  send(method: string): Promise<{ metrics: { name: string; value: number }[] }>;
}

figure('what a dashboard does in 10 s in which nothing is due', {
  async measure() {
    close(crowded);
    // Work that closing has set off gets a second to die down before the first count.
    await new Promise((resolve) => setTimeout(resolve, 1000));
    const session = cdp() as unknown as Session;
    await session.send('Performance.enable');
    const counts = async () => {
      const { metrics } = await session.send('Performance.getMetrics');
      return ['LayoutCount', 'RecalcStyleCount'].map((name) => metrics.find((metric) => metric.name === name)!.value);
    };
    requests = 0;
    const before = await counts();
    await new Promise((resolve) => setTimeout(resolve, 10_000));
    // The metrics are running totals, so only the difference tells what the ten seconds took: 40
    // layouts before and 43 after make 3.
    const [layouts, styles] = (await counts()).map((count, place) => count - before[place]!);
    return `${requests} requests, ${layouts} layouts, ${styles} style changes`;
  },
  goal: 'nothing',
});
