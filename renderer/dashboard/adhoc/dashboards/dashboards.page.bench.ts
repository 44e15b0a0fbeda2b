/*
 * Measures how long the sample dashboard takes to open and how long a choice in a filter control
 * takes to reach ten charts, and counts drawings and requests on the way. Requests are answered in
 * the page itself, so the times contain no server. The module prepares its state in order at load
 * time: one dashboard is opened and destroyed first, and a second with ten charts is opened and
 * stays for the choices. The benches share one host element and the counter `requests`.
 */
import { page } from 'vitest/browser';
import { bench, figure } from '../../../../e2e/kit/bench';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import { analyses } from '../../../../sample-server/data/reports/analyses';
import type { LibraryChart } from '../../../charts/core/LibraryChart';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { AdHocAnalysisRequest, DashboardPageConfig } from '../../../contracts/workspace';
import type { BaseFilterControl } from '../../runtime/controls/base/BaseFilterControl';
import { LMDashboard } from '../../runtime/LMDashboard';
import { readScope, withScope } from '../filters/targets';
import { createWidgetData } from '../query/widgetData';
import { orders } from '../testQuery';
import { showTitleValues } from '../titles/showValues';
import { followPages, normalizeAdHocSetting } from '../workspace/setting';
import './pageConfig';

const REGIONS = ['华东', '华南', '华北', '西南', '华中'];

const { workspace } = normalizeAdHocSetting(analyses.find(({ id }) => id === 9031)!.setting);
const pages = followPages(workspace.pages, [orders]);
const board = (pages.find(({ pageKind }) => pageKind === 'dashboard')!.config as DashboardPageConfig).deviceConfigs.pc;

let requests = 0;
/**
 * Each call of the second function is one request, which is what the counter relies on.
 */
const widgetData = createWidgetData(
  () => ({ pages, dataSets: [orders] }),
  async ({ params }) => {
    requests++;
    const { d_fields, m_fields, f_fields } = params as AdHocAnalysisRequest;
    // Dimensions stand before measures; the answer below depends on it, as it puts the region
    // names in the first column and numbers in the rest.
    const columns = [...d_fields, ...m_fields].map(({ column_id }) => column_id);
    // Other values for each filter, so that the charts have something to paint.
    const more = REGIONS.findIndex((name) => JSON.stringify(f_fields).includes(name)) * 10;
    // With 华南 in the filters `more` is 10, and the row at index 2 has 210 in its measures. If no
    // region is found, `findIndex` gives -1 and `more` is -10.
    return { columns, data: REGIONS.map((name, row) => columns.map((_, place) => (place ? row * 100 + more : name))) };
  },
);

await page.viewport(1280, 800);
const host = document.createElement('div');
host.style.cssText = 'width: 1200px; height: 700px';
document.body.append(host);
/**
 * A frame callback runs before the browser paints; the timeout set within it fires in a later
 * task, normally after that paint.
 */
const painted = () => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

async function open(config: DashboardConfig): Promise<LMDashboard> {
  const dashboard = LMDashboard.create(host, { ...config }, { options: { staticPath, widgetData } });
  showTitleValues(dashboard);
  // The three waits follow the way of the data: start the update, let the widgets get their
  // answers, then let the browser paint. Leaving one out would end the measurement early.
  await dashboard.updateData([]);
  await dashboard.answered();
  await painted();
  return dashboard;
}

// The engine draws its first chart.
(await open(board)).destroy();

bench('the sample dashboard opens, until it is painted, without the server', {
  run: () => open(board),
  after: (dashboard) => dashboard.destroy(),
  rounds: 7,
  goal: 'at most 500 ms',
});

figure('drawings of each chart while it opens', {
  async measure() {
    const first = await open(board);
    // Patching the prototype catches drawings that do not exist yet, including the very first call
    // of each. The first dashboard is opened just to get hold of it.
    const library = Object.getPrototypeOf((first.charts['by-region'] as unknown as LibraryChart).drawing);
    first.destroy();
    const times = new Map<unknown, number>();
    const { setOption } = library;
    // A plain function, as `this` tells which drawing is being counted; an arrow function would
    // lose it.
    library.setOption = function (...option: unknown[]) {
      times.set(this, (times.get(this) ?? 0) + 1);
      return setOption.apply(this, option);
    };
    const second = await open(board);
    // Leaves time for late drawings, which would otherwise be missing from the counts.
    await new Promise((resolve) => setTimeout(resolve, 500));
    // The prototype is shared by later dashboards, so the original method has to be back before
    // they are measured.
    library.setOption = setOption;
    second.destroy();
    return [...times.values()].join(', ');
  },
  goal: 'one',
});

/** Ten components in view, of which always five ask the same, and a control that drives them all. */
const ten: DashboardConfig = (() => {
  const byId = (id: string) => board.charts.find((chart) => chart.id === id)!;
  // Even places copy 'by-region' and odd ones 'by-kind', five each. Their own ids, c0 to c9, keep
  // the copies apart in the layout and in the scope of the control.
  const charts = Array.from({ length: 10 }, (_, place) => ({
    ...byId(place % 2 ? 'by-kind' : 'by-region'),
    id: `c${place}`,
  }));
  const [scope] = readScope(byId('region'));
  // The first scope of the control is repeated for each of the ten ids, so that one choice filters
  // them all.
  const region = withScope(
    byId('region'),
    charts.map(({ id }) => ({ ...scope!, id })),
  );
  // Five charts to a row: place 7 lies at x = 2 * 380 = 760 and y = 100 + 480 = 580.
  const placeOf = (place: number) => ({ x: (place % 5) * 380, y: 100 + Math.floor(place / 5) * 480, width: 370 });
  const items = Object.fromEntries(charts.map(({ id }, place) => [id, { ...placeOf(place), height: 470 }]));
  return {
    ...board,
    charts: [region, ...charts],
    relations: [],
    controlLayer: [],
    canvas: { ...board.canvas, height: 1080 },
    layout: { mode: 'free', items: { region: { x: 0, y: 0, width: 320, height: 48 }, ...items } },
  };
})();
const dashboard = await open(ten);
const control = dashboard.charts.region as unknown as BaseFilterControl<unknown>;
/**
 * The control and other charts without a drawing add nothing to the list, so `choose` waits for
 * real drawings alone.
 */
const drawings = Object.values(dashboard.charts).flatMap((chart) => (chart as unknown as LibraryChart).drawing ?? []);
const drawn = new Set<unknown>();
for (const drawing of drawings) {
  const { setOption } = drawing;
  drawing.setOption = (...option) => {
    setOption(...option);
    drawn.add(drawing);
  };
}
let turn = 0;
async function choose(): Promise<void> {
  // Cleared before the choice, or drawings noted in the last round would end the wait at once.
  drawn.clear();
  // Going round the five regions makes each choice differ from the one before, so the filter
  // really changes. The first one is 华南, at index 1.
  control.choose([REGIONS[++turn % REGIONS.length]]);
  // The timeout gives way to answers and drawing between two looks. The loop has no limit: it ends
  // when each drawing has been set at least once.
  while (drawn.size < drawings.length) await new Promise((resolve) => setTimeout(resolve));
  await painted();
}

bench('a choice in a control, until ten components are painted, without the server', {
  run: choose,
  goal: 'at most 100 ms',
});

figure('requests of a choice for ten components with two queries', {
  async measure() {
    // Reset right before the choice, so that requests from opening and from earlier rounds do not
    // count.
    requests = 0;
    await choose();
    return String(requests);
  },
  goal: 'two',
});
