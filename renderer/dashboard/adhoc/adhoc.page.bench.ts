/*
 * Times how fast a changed ad-hoc page is redrawn and how fast 100,000 rows become a workbook. One
 * mounted dashboard serves the redraws: `show` swaps the shared `page`, updates the dashboard,
 * then waits for its answer and its paint, while a stub in place of the server counts its calls in
 * `requests`. The workbook bench leaves its longest pause in `longest`, so the figure that reads
 * it stands after it.
 */
import { bench, figure } from '../../../e2e/kit/bench';
import type { DataBlock } from '../../contracts/widget';
import type { AdHocAnalysisRequest, ComponentPageConfig } from '../../contracts/workspace';
import { newWorkbook, workbookFile } from '../../platform/workbook';
import { LMDashboard } from '../runtime/LMDashboard';
import { asDashboard } from './chart/asDashboard';
import { type ComponentPage, widgetOfPage } from './chart/component';
import { createWorkbook, writeDataSheet } from './export/sheets';
import { buildAdHocExcelExportModel } from './query/exportTable';
import { createWidgetData } from './query/widgetData';
import { orders, queryOf } from './testQuery';

const SIZE = { width: 900, height: 560 };
/**
 * A frame's callback runs before the browser paints, so the timeout set inside it lets that paint
 * go first.
 */
const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

const pageOf = (dimension: string, chartProperties: ComponentPageConfig['chartProperties'] = {}): ComponentPage => ({
  ...{ id: 'a', name: 'a', hidden: false, pageKind: 'component' },
  config: {
    ...{ chartType: 'Bar', chartProperties, componentStyle: {}, view: {} },
    query: queryOf({ rows: [dimension], measures: ['金额'] }),
  },
});

const host = document.createElement('div');
host.style.cssText = `width: ${SIZE.width}px; height: ${SIZE.height}px`;
document.body.append(host);
let page = pageOf('大区');
let requests = 0;
const widgetData = createWidgetData(
  () => ({ pages: [page], dataSets: [orders] }),
  async ({ params }) => {
    requests++;
    const { d_fields, m_fields } = params as AdHocAnalysisRequest;
    const columns = [...d_fields, ...m_fields].map(({ column_id }) => column_id);
    // Two cells a row fit the one dimension and one measure that `pageOf` binds.
    return { columns, data: Array.from({ length: 12 }, (_, row) => [`${columns[0]} ${row}`, row * 1000]) };
  },
);
const dashboard = LMDashboard.create(host, {}, { options: { staticPath: '/static', widgetData } });

/** Until the chart shows the page as it is now. */
async function show(next: ComponentPage): Promise<void> {
  // Has to come before the update, because `widgetData` reads `page` through its closure when it
  // is asked.
  page = next;
  dashboard.update(asDashboard(widgetOfPage(page, [orders]).widget, SIZE));
  await dashboard.answered();
  await painted();
}

await show(page);
/**
 * Two benches share it and use only its parity, so each run shows something else than the run
 * before.
 */
let turn = 0;

bench('a dropped field, until its chart is painted, without the server', {
  run: () => show(pageOf(['大区', '城市'][++turn % 2]!)),
  goal: 'at most 100 ms',
});

bench('a changed setting, until it is painted', {
  run: () => show(pageOf('大区', { Bar: { yAxis: { axisLabel: { fontSize: 10 + (++turn % 2) } } } })),
  goal: 'at most 50 ms',
});

figure('requests for ten changed settings', {
  measure: async () => {
    await show(pageOf('大区'));
    // Reset after the plain page is shown, so that a request caused by returning to it does not
    // count.
    requests = 0;
    for (let step = 0; step < 10; step++)
      await show(pageOf('大区', { Bar: { yAxis: { axisLabel: { fontSize: 10 + step } } } }));
    return String(requests);
  },
  goal: 'none',
});

const names = ['大区', '城市', '产品类别', '产品', '数量', '金额'];
/**
 * Row 4100, for example, holds R0, C2, K20, P4100, 26 and 6150.
 */
const large: DataBlock = {
  columns: names,
  data: Array.from({ length: 100_000 }, (_, row) => [
    ...[`R${Math.floor(row / 20_000)}`, `C${Math.floor(row / 2000)}`, `K${Math.floor(row / 200)}`, `P${row}`],
    ...[row % 97, row * 1.5],
  ]),
};
const binding = widgetOfPage(
  {
    ...page,
    config: {
      ...page.config,
      chartType: 'GroupTable',
      query: queryOf({ rows: names.slice(0, 4), measures: names.slice(4) }),
    },
  },
  [orders],
).binding;

const longest = { pause: 0 };

bench('a workbook of 100,000 rows and six columns', {
  run: async () => {
    const workbook = await createWorkbook();
    let last = performance.now();
    // Ticks come when the thread is free, so a long gap means that it was blocked: ticks at 10, 14
    // and 190 ms give a pause of 176 ms.
    const clock = setInterval(() => {
      const now = performance.now();
      longest.pause = Math.max(longest.pause, now - last);
      last = now;
    });
    await writeDataSheet(workbook.addWorksheet('a'), buildAdHocExcelExportModel(large, binding));
    const file = await workbookFile(workbook);
    clearInterval(clock);
    return file;
  },
  baseline: async () => {
    const workbook = await newWorkbook();
    workbook.addWorksheet('a').addRows([names, ...large.data]);
    return workbookFile(workbook);
  },
  rounds: 3,
  goal: 'at most 1.3 times as long',
});

figure('the longest pause beside it', { measure: () => `${Math.round(longest.pause)} ms`, goal: 'at most 200 ms' });
