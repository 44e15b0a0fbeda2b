/*
 * Measures the designer in a real page with a fixed report and a fixed block of data: how long it
 * takes to open compared with the viewer, how fast a palette shows, and whether a change by the
 * assistant asks for data again. The measurements share one host element and one set of options,
 * so a designer has to be destroyed before the next one is built in the same place. The request
 * counter is shared as well, and is set back just before the part that it is read for.
 */
import { bench, figure } from '../../../../e2e/kit/bench';
import { untilIdle } from '../../../../e2e/kit/quiet';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import { salesOverview } from '../../../../sample-server/data/reports/salesOverview';
import type { DesignerOptions } from '../../../contracts/designer';
import type { DataBlock } from '../../../contracts/widget';
import { LMDashboard } from '../../runtime/LMDashboard';
import { buildDashboardPropertyPatchConfig } from '../assistant/patches';
import { openReport } from '../page/load';
import { Designer } from './Designer';

const host = document.createElement('div');
host.style.cssText = 'position: fixed; inset: 0';
document.body.append(host);
// A response is built for each call, because its body can be read only once.
window.fetch = async () => Response.json({ columns: [] });

const columns = ['下单日期', '大区', '城市', '产品类别', '产品', '客户', '数量', '金额'];
/**
 * Place 7 gives region R2, city C7 and customer K7: five regions and twenty cities repeat, while
 * the customers all differ.
 */
const row = (place: number) => ['2026-05-01', `R${place % 5}`, `C${place % 20}`, 'A', 'P', `K${place}`, 1, place];
const data: DataBlock = { columns, data: Array.from({ length: 2000 }, (_, place) => row(place)) };
let requests = 0;
const options: DesignerOptions = {
  type: 3,
  staticPath,
  biDataConfigWithData: async () => {
    requests++;
    return data;
  },
  biDataConfig: async (id) => ({ id, name: '销售订单', type: 1, columns: [] }),
};
const config = openReport(salesOverview as never);

bench('the sales overview opens in its designer, until it is drawn', {
  async run() {
    const designer = new Designer(host, options, config);
    await designer.canvas.reportInstance!.answered();
    await untilIdle();
    return designer;
  },
  async baseline() {
    const dashboard = LMDashboard.create(host, { ...config, previewType: 'pc' }, { options });
    // Not awaited here: `answered()` below is what the run waits for.
    void dashboard.updateData(config.data.dataConfig);
    await dashboard.answered();
    await untilIdle();
    return dashboard as never;
  },
  after: (one) => one.destroy(),
  goal: 'at most 1.3 times as long as in the viewer',
});

figure('a palette opens', {
  async measure() {
    const designer = new Designer(host, options, config);
    await designer.canvas.reportInstance!.answered();
    // The buttons stand in the order of their numbers, from 1, hence the `- 1`. Three different
    // entries are pressed, since a second press on the same one would close it.
    const times = [2, 5, 8].map((entry) => {
      const start = performance.now();
      designer.el.querySelectorAll<HTMLElement>('.left_but_item')[entry - 1]!.click();
      // Reading the height forces the layout, so the time covers that and not just the building of
      // elements.
      void host.offsetHeight;
      return performance.now() - start;
    });
    designer.destroy();
    return times.map((time) => `${time.toFixed(0)} ms`).join(', ');
  },
  goal: 'at most 50 ms',
});

figure('the assistant paints a chart', {
  async measure() {
    const designer = new Designer(host, options, config);
    await designer.canvas.reportInstance!.answered();
    // Drops the requests that opening the report made.
    requests = 0;
    const patch = { charts: [{ id: 'regions', chartConfig: { color: ['#d4380d'] } }] };
    const start = performance.now();
    designer.proposals.show(buildDashboardPropertyPatchConfig(designer.config, patch)!);
    const time = performance.now() - start;
    // Leaves time for requests that start late. The time was taken before, so this wait is not in
    // it.
    await new Promise((resolve) => setTimeout(resolve, 500));
    designer.destroy();
    return `${time.toFixed(0)} ms, ${requests} requests`;
  },
  goal: 'no request',
});
