/*
 * Measures two things in a real browser page: how long a tab with ten charts takes to appear, and
 * whether a wall screen that runs for an hour keeps growing in memory and elements. Both use the
 * same host element and get their rows from the sample tables. The second measurement destroys the
 * tabbed dashboard of the first, so their order matters. It also replaces the page's clock and
 * timers while it runs, and puts them back at its end.
 */
import { cdp } from 'vitest/browser';
import { bench, figure } from '../../../../e2e/kit/bench';
import { dashboards } from '../../../../sample-server/data/reports';
import { boundTo, emptyDashboard, orders, place, widget } from '../../../../sample-server/data/reports/records';
import { tables } from '../../../../sample-server/data/tables';
import type { DataRequest } from '../../../contracts/dashboard';
import type { DataBlock } from '../../../contracts/widget';
import { readSetting } from '../../records/read';
import { LMDashboard } from '../LMDashboard';
import type { BiTabContainer } from './tabs/BiTabContainer';

const host = document.createElement('div');
host.style.cssText = 'width: 1600px; height: 900px';
document.body.append(host);
// Answers whatever the page fetches with an empty table, so no request reaches a server.
window.fetch = async () => Response.json({ columns: [] });

/**
 * Ids are compared as text, so 7 and '7' find the same table; an id without a table rejects the
 * promise.
 */
const answer: DataRequest = async ({ id }): Promise<DataBlock> => {
  const table = tables.find((one) => String(one.id) === String(id))!;
  return { columns: table.columns.map(({ name }) => name), data: [...table.rows(new Date())] };
};
const options = { biDataConfigWithData: answer };
const frame = () => new Promise(requestAnimationFrame);

const charts = Array.from({ length: 10 }, (_, index) =>
  widget(`c${index}`, index % 2 ? 'Line' : 'Bar', boundTo(orders), { dimensions: ['城市'], measures: ['金额'] }),
);
const items = ['a', 'b'].map((id) => ({ id, title: id }));
/**
 * The charts all stand in slot `b`, five to a row: the one with index 7 is at x 740, y 450.
 */
const tabbed = LMDashboard.create(
  host,
  {
    ...emptyDashboard,
    charts: [widget('tabs', 'BiTabContainer', { chartConfig: { biTabConfig: { items } } }), ...charts],
    layout: {
      mode: 'free',
      items: {
        tabs: place(0, 0, 1900, 1000),
        ...Object.fromEntries(
          charts.map(({ id }, index) => [
            id,
            place((index % 5) * 370, Math.floor(index / 5) * 450, 360, 440, { parentId: 'tabs', slotId: 'b' }),
          ]),
        ),
      },
    },
  },
  { options },
);
await tabbed.updateData([orders]);
await new Promise((resolve) => setTimeout(resolve, 1000));
const container = tabbed.charts.tabs as unknown as BiTabContainer;

bench('another tab with ten charts, from the click to their picture', {
  async run() {
    container.setActiveSlot('b');
    // The callback of a frame runs before that frame is painted, so only the second one comes
    // after the new tab was drawn.
    await frame();
    await frame();
  },
  // Goes back to the tab without charts, so that opening `b` is a real change again.
  after: () => void container.setActiveSlot('a'),
  goal: 'at most 100 ms',
});

interface Session {
  send(method: string): Promise<{ metrics: { name: string; value: number }[] }>;
}

figure('an hour of the wall screen 9002, its clock run fast', {
  async measure() {
    // Its elements and memory would otherwise count in both readings.
    tabbed.destroy();
    const session = cdp() as unknown as Session;
    await session.send('Performance.enable');
    const { setting } = dashboards.find(({ id }) => id === 9002)!;
    // Cloned, so that reading the setting can't change the shared sample data.
    const config = readSetting(structuredClone(setting));
    // Sixty times as fast: a minute of it shows an hour.
    const { setTimeout: wait, setInterval: repeat } = window;
    const speed = 60;
    const now = Date.now;
    const begin = now();
    // Clock and timers must run faster by the same factor, because `WidgetTimer` works out its
    // delays from `Date.now()`. A period of 5000 ms then takes about 83 real ms, in which this
    // clock moves on by 5000.
    Date.now = () => begin + (now() - begin) * speed;
    window.setTimeout = ((run: TimerHandler, delay = 0) => wait(run, delay / speed)) as typeof window.setTimeout;
    window.setInterval = ((run: TimerHandler, delay = 0) => repeat(run, delay / speed)) as typeof window.setInterval;
    // Created only after the replacement, so that the timers it starts are already the fast ones.
    const screen = LMDashboard.create(host, { ...config }, { options });
    await screen.updateData(config.data.dataConfig);
    const after = async (minutes: number) => {
      // Uses the real `setTimeout`: 2 minutes of the screen take 2 seconds, 60 take a minute.
      await new Promise((resolve) => wait(resolve, (minutes * 60_000) / speed));
      await session.send('HeapProfiler.collectGarbage');
      // Tabs and pages play, and one has more on it than another.
      const isFirst = () => host.querySelector('[role=tab]')!.ariaSelected === 'true';
      // Both readings wait for the first tab and at least four cells, or they would compare
      // different contents.
      while (!isFirst() || host.querySelectorAll('.gridContainer > .cell').length < 4) await frame();
      const elements = document.querySelectorAll('*').length;
      const { metrics } = await session.send('Performance.getMetrics');
      return [metrics.find(({ name }) => name === 'JSHeapUsedSize')!.value / 1e6, elements] as const;
    };
    // Taken one after the other, so the second hour-long wait begins where the first reading
    // ended.
    const [early, late] = [await after(2), await after(60)];
    screen.destroy();
    // The screen is destroyed first; whatever runs later in this page gets the real timers and
    // clock again.
    Object.assign(window, { setTimeout: wait, setInterval: repeat });
    Date.now = now;
    return `${early[0].toFixed(1)} MB and ${early[1]} elements, then ${late[0].toFixed(1)} MB and ${late[1]}`;
  },
  goal: 'as after the first minute',
});
