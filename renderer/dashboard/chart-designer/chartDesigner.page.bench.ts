/*
 * Measures how fast the chart designer opens and repaints, with a plain dashboard that draws the
 * same bar chart as the yardstick. Both sides get the same page, source and rows, so that a
 * difference comes from the designer's own work. The first measurement builds and destroys its
 * subjects in each round. The later ones share one workbench and one lone dashboard, and each edit
 * starts from the record that the last one left in the session.
 */
import { bench, figure } from '../../../e2e/kit/bench';
import type { DashboardConfig, DataSource } from '../../contracts/dashboard';
import type { DatasheetColumn } from '../../contracts/data';
import type { DesignerOptions } from '../../contracts/designer';
import type { ChartOptionV2, DataBlock } from '../../contracts/widget';
import { LMDashboard } from '../runtime/LMDashboard';
import { changeField, fieldsIn, wholeRecord } from './binding/fields';
import type { Session } from './binding/Session';
import { ControlDesigner } from './ControlDesigner';
import { Workbench } from './Workbench';

/**
 * Worked out from the row number, so that each run gets the same rows: row 100 is R4, C10, 100. As
 * 90 is a multiple of 6, a city lies in one region only, and the six regions have 2,000 rows each.
 */
const rows: DataBlock = {
  columns: ['region', 'city', 'sales'],
  data: Array.from({ length: 12_000 }, (_, row) => [`R${row % 6}`, `C${row % 90}`, row % 997]),
};
const column = (name: string, data_type: 2 | 3): DatasheetColumn => ({ o_name: name, name, data_type, valid: true });
const columns = [column('region', 3), column('city', 3), column('sales', 2)];
const source: DataSource = { id: 1, name: 'orders', type: 2 };
/**
 * Counts the calls for rows alone; reading the columns of the dataset isn't counted.
 */
let requests = 0;
const options: DesignerOptions = {
  type: 1,
  biDataConfig: async (id) => ({ id, name: 'orders', type: 1, columns }),
  biDataConfigWithData: async () => {
    requests++;
    return rows;
  },
};
window.fetch = async () => Response.json({ columns: [] });

/**
 * The fields are bare names here. `changeField` finds a field by its `uuid`, so the edits below
 * start from the session's chart and not from this record.
 */
const bar = wholeRecord({
  id: 'bar',
  type: 'Bar',
  dimensions: ['region'],
  measures: ['sales'],
  option: { dataConfig: { data_id: 1, data_name: 'orders' } },
});
const page: DashboardConfig = {
  version: 2,
  canvas: { width: 700, height: 600 },
  layout: { mode: 'free', items: { bar: { x: 0, y: 0, width: 700, height: 600 } } },
  charts: [bar],
  relations: [],
  watermark: {},
  toolbar: {},
  controlLayer: [],
  paramsConfig: {},
  data: { dataConfig: [source] },
};
const edited = { chartData: bar, headerOption: { title: 'Sales' }, dataSheets: [source], page };

const host = document.createElement('div');
host.style.cssText = 'width: 700px; height: 600px';
document.body.append(host);

/**
 * A frame callback still runs before its frame is painted. The timeout set inside it comes after
 * that, so whoever awaits this continues behind the paint.
 */
const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

async function openAlone(): Promise<LMDashboard> {
  const dashboard = LMDashboard.create(host, { ...page }, { options });
  await dashboard.updateData([source]);
  await painted();
  return dashboard;
}

async function openDesigner(): Promise<ControlDesigner> {
  const designer = new ControlDesigner(options);
  designer.echoData(edited);
  designer.show();
  // Asked again after each frame. A canvas alone isn't enough as long as some part of the designer
  // still waits.
  while (
    document.querySelector('.lmchart-cm_page [data-waiting]') ||
    !document.querySelector('.lmchart-cm_page canvas')
  )
    await painted();
  return designer;
}

bench<{ destroy(): void }>('from a click on a bar chart to its designer with rows', {
  run: openDesigner,
  baseline: openAlone,
  // `openDesigner` searches the whole document, so a designer left from the last round would end
  // its wait too early.
  after: (made) => made.destroy(),
  rounds: 9,
  goal: "the chart's own drawing and 150 ms",
});

const workbench = new Workbench(edited, options, { save: () => {}, leave: () => {} });
document.body.append(workbench.el.el);
const alone = LMDashboard.create(host, { ...page }, { options });
await Promise.all([alone.updateData([source]), painted()]);
await painted();

const { session }: { session: Session } = workbench;
/**
 * Sum becomes mean, and whatever else becomes sum. Two calls in a row thus never ask for the same
 * aggregation, and each edit has something to repaint.
 */
const other = (chart: ChartOptionV2) => {
  const [field] = fieldsIn(chart, 'columns');
  return changeField(chart, field!.uuid, { aggregate: field!.aggregate === 'sum' ? 'mean' : 'sum' });
};
/**
 * The baseline keeps a record of its own and toggles that, so its edits don't reach the session.
 */
let shown = session.chart;

bench('from another aggregation to the repainted preview, of 12,000 rows', {
  run: async () => {
    session.edit(other(session.chart));
    await painted();
    await painted();
  },
  baseline: async () => {
    shown = other(shown);
    alone.update({ charts: [shown] });
    await painted();
    await painted();
  },
  goal: 'at most 1.5 times as long',
});

/**
 * Values from 0 to 5 name regions that the rows have, so each warning meets a bar.
 */
const marked = (chart: ChartOptionV2, value: number) => {
  const conditions = [{ logic: 1, params: [{ column: 'region', data_type: 3 as const, type: 1, value: `R${value}` }] }];
  const warn = [{ conditions, styleEffect: { type: 2, color: '#ff0000' } }];
  return changeField(chart, fieldsIn(chart, 'columns')[0]!.uuid, { warn });
};
let turn = 0;

bench('from a changed warning to the repainted preview, while its dialog is open', {
  run: async () => {
    session.tryOut(marked(session.chart, turn++ % 6));
    await painted();
    await painted();
  },
  baseline: async () => {
    // The preview, too, waits for its frame.
    requestAnimationFrame(() => alone.update({ charts: [marked(shown, turn % 6)] }));
    await painted();
    await painted();
  },
  goal: 'at most 1.2 times as long',
});

figure('requests that other aggregations and sorts send', {
  async measure() {
    // Opening the workbench has asked for rows already; only what the ten edits send may count.
    requests = 0;
    for (let turn = 0; turn < 10; turn++) {
      session.edit(other(session.chart));
      await painted();
    }
    return String(requests);
  },
  goal: '0',
});

figure('the longest task while a field is dragged over all lists', {
  async measure() {
    const item = workbench.el.el.querySelector('.lmchart-l_fields [data-id="city"]')!;
    const zones = [...workbench.el.el.querySelectorAll('.lmchart-zone')].map((zone) => zone.getBoundingClientRect());
    const send = (target: EventTarget, type: string, x: number, y: number) =>
      target.dispatchEvent(new PointerEvent(type, { clientX: x, clientY: y, button: 0, bubbles: true }));
    /** From the first callback of a frame to the end of its layout. */
    const frameOf = (move: () => void) =>
      new Promise<number>((resolve) => {
        // Both callbacks belong to the same frame and run in the order they were asked for. The
        // first stands before whatever `move` requests, the second behind it. The message is a
        // task of its own, so it arrives once the frame's layout is done.
        let start = 0;
        requestAnimationFrame(() => {
          start = performance.now();
        });
        move();
        requestAnimationFrame(() => {
          const { port1, port2 } = new MessageChannel();
          port1.onmessage = () => resolve(performance.now() - start);
          port2.postMessage(null);
        });
      });
    send(item, 'pointerdown', 20, 100);
    let longest = 0;
    for (const { left, top, width, height } of zones) {
      // Steps of a twentieth of the width, at half the height: a list 200 px wide is crossed from
      // 0 to 190 px.
      for (let step = 0; step < 20; step++) {
        const move = () => send(document, 'pointermove', left + (width * step) / 20, top + height / 2);
        longest = Math.max(longest, await frameOf(move));
      }
    }
    // Cancelled and not released, so that the drag doesn't end as a drop.
    send(document, 'pointercancel', 0, 0);
    return `${longest.toFixed(1)} ms`;
  },
  goal: 'at most 16 ms',
});
