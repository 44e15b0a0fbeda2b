/*
 * Measures how fast controls react on a real dashboard in a page: from a choice to repainted
 * charts, from nothing to twenty ready controls, and the opening of a long list. The answer to
 * data requests is built once and served from memory, so neither server nor network is part of the
 * times. All dashboards go through open, which also sets back the request counter that the figure
 * reads.
 */
import { bench, figure } from '../../../../e2e/kit/bench';
import { boundTo, control, measure, orders, widget } from '../../../../sample-server/data/reports/records';
import { tables } from '../../../../sample-server/data/tables';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { ChartOptionV2, DataBlock } from '../../../contracts/widget';
import { LMDashboard } from '../LMDashboard';
import type { BaseFilterControl } from './base/BaseFilterControl';

const table = tables.find(({ id }) => id === orders.id)!;
const reply: DataBlock = { columns: table.columns.map(({ name }) => name), data: [...table.rows(new Date())] };

const host = document.createElement('div');
host.style.cssText = 'width: 1600px; height: 900px';
document.body.append(host);
// Keeps other requests of the page from reaching a server; they get an answer without columns.
window.fetch = async () => Response.json({ columns: [] });

let requests = 0;
/**
 * Resets the counter, so it tells about the dashboard opened last. Waiting for updateData means
 * that callers get a dashboard whose data has been asked for.
 */
async function open(charts: ChartOptionV2[], answer = reply): Promise<LMDashboard> {
  requests = 0;
  // Six widgets to a row: the one at place 7 lies at x = 310 and y = 210.
  const items = Object.fromEntries(
    charts.map(({ id }, place) => [
      id,
      { x: (place % 6) * 310, y: Math.floor(place / 6) * 210, width: 300, height: 200 },
    ]),
  );
  const config: Partial<DashboardConfig> = { canvas: {}, charts, layout: { mode: 'free', items } };
  const biDataConfigWithData = async () => {
    requests++;
    return answer;
  };
  const dashboard = LMDashboard.create(host, config, { options: { biDataConfigWithData } });
  await dashboard.updateData([orders]);
  return dashboard;
}

const options = (field: string): Partial<ChartOptionV2> => ({
  ...boundTo(orders),
  dimensions: [field],
  measures: [measure(field, 'head')],
});

const fields = ['大区', '城市', '产品类别', '产品', '客户'];
const targets = Array.from({ length: 10 }, (_, place) => `chart${place}`);
const regions = ['华东', '华南', '华北', '西南', '华中'];
const filtered = await open([
  control('region', 'TextDropDown', { title: '大区', field: '大区', targets }, {}, options('大区')),
  ...targets.map((id, place) => {
    // Ten charts share five fields, so each field is used by two of them.
    return widget(id, 'Bar', boundTo(orders), { dimensions: [fields[place % 5]!], measures: [measure('金额')] });
  }),
]);
let chosen = 0;
bench('from a choice to ten repainted charts on 12,000 rows', {
  run: async () => {
    // The listeners must be in place before the choice is made, or a chart that paints early would
    // be missed and the run would never end.
    const painted = targets.map((id) => {
      return new Promise<void>((resolve) => filtered.charts[id]!.on('firstDataRender', () => resolve()));
    });
    const region = filtered.charts.region as unknown as BaseFilterControl<unknown>;
    // Moves through the five regions in turn, so no run repeats the choice of the one before it.
    region.choose([regions[chosen++ % regions.length]]);
    await Promise.all(painted);
  },
  goal: 'at most 100 ms',
});

/**
 * Four types and five fields have no common divisor, so the twenty controls are twenty different
 * pairs of type and field.
 */
const twenty = Array.from({ length: 20 }, (_, place) => {
  const types = ['TextDropDown', 'textMultiple', 'Radio', 'CheckBox'];
  const field = fields[place % 5]!;
  return control(`c${place}`, types[place % 4]!, { title: field, field, targets: [] }, {}, options(field));
});
bench('twenty controls on one dataset of 12,000 rows, from nothing to ready for input', {
  run: () => open(twenty),
  after: (dashboard) => dashboard.destroy(),
  goal: 'at most 300 ms',
});
figure('what they ask of the server', {
  async measure() {
    // The count starts at zero in open and is read once the twenty controls have their data.
    (await open(twenty)).destroy();
    return `${requests} request`;
  },
  goal: '1 request',
});

const customOption = Array.from({ length: 10_000 }, (_, value) => ({ name: `选项 ${value}`, value }));
const scope = { title: '选项', field: '数量', targets: [] };
const long = await open([control('c', 'TextDropDown', scope, { setOption: true, customOption })]);
bench('the list of 10,000 options opens', {
  run: () => {
    host.querySelector<HTMLElement>('.lm-select')!.click();
    // Reading the height forces the browser to lay out the page, so that work falls within the
    // measured time.
    return host.offsetHeight;
  },
  // A further click closes the list, so the next run opens it again; without this, every second
  // run would measure the closing.
  after: () => {
    if (long.rootEl.el.querySelector('.lm-select-open')) host.querySelector<HTMLElement>('.lm-select')!.click();
  },
  goal: 'at most 50 ms',
});
