/*
 * Times how a dashboard becomes a PDF and how a large table becomes a workbook. Two pages are
 * built beforehand, the sample dashboard and one ten times as tall made of its copies, and both
 * have their data before a measurement starts. The measurements share these pages, which are
 * destroyed at the end.
 */
import { afterAll, beforeAll, vi } from 'vitest';
import { bench, figure } from '../../../../e2e/kit/bench';
import { salesOverview } from '../../../../sample-server/data/reports/salesOverview';
import { tables } from '../../../../sample-server/data/tables';
import type { DashboardConfig, DashboardWidget } from '../../../contracts/dashboard';
import { captureElement } from '../../../platform/capture';
import { writePicturePdf } from '../../../platform/output/pdfPages';
import { LMDashboard } from '../LMDashboard';
import { writeDashboardWorkbook } from './exportData';
import { exportDashboard } from './exports';

const orders = tables.find(({ id }) => id === 101)!;
const columns = orders.columns.filter(({ formula }) => !formula).map(({ name }) => name);
const rows = [...orders.rows(new Date())];
/**
 * Each request gets the same rows from memory, so no server plays a part in the times.
 */
const request = async () => ({ columns, data: rows });

/**
 * Each copy appends its number to the ids of charts, items and parents alike, so "a" becomes "a0"
 * to "a9" and children stay within their copy. Only items without a parent move down, by 1080 for
 * each screen; the others keep their saved position.
 */
const SCREENS = 10;
const setting = salesOverview.setting as DashboardConfig;
/** The same page ten times below each other. */
const long: DashboardConfig = {
  ...setting,
  canvas: { ...setting.canvas, height: SCREENS * 1080, scaling: 'keepRatio' },
  charts: Array.from({ length: SCREENS }, (_, screen) =>
    setting.charts.map((chart) => ({ ...chart, id: `${chart.id}${screen}` })),
  ).flat(),
  layout: {
    mode: 'free',
    items: Object.fromEntries(
      Array.from({ length: SCREENS }, (_, screen) =>
        Object.entries(setting.layout.items).map(([id, { parentId, ...item }]) => [
          `${id}${screen}`,
          parentId ? { ...item, parentId: `${parentId}${screen}` } : { ...item, y: (item.y ?? 0) + screen * 1080 },
        ]),
      ).flat(),
    ),
  },
  relations: [],
};

let pages: LMDashboard[];
beforeAll(async () => {
  // Clicks from code on links do nothing here, so repeated exports start no downloads.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {});
  pages = [setting, long].map((config) => {
    const box = document.body.appendChild(document.createElement('div'));
    box.style.cssText = 'width:1280px;height:720px';
    return LMDashboard.create(box, structuredClone(config) as never, { options: { biDataConfigWithData: request } });
  });
  for (const page of pages) await page.updateData(setting.data.dataConfig);
  // Some drawings move for ever.
  const moving = document.body.appendChild(document.createElement('div'));
  moving.style.cssText = 'position:fixed;top:0;height:9px;background:red';
  // Changes a width in each frame, so the page is never at rest while it is captured. The bar
  // grows from 0 to 98 px and more, then starts again.
  requestAnimationFrame(function move(now) {
    moving.style.width = `${now % 99}px`;
    requestAnimationFrame(move);
  });
});
afterAll(() => {
  for (const page of pages) page.destroy();
});

bench('a dashboard becomes a PDF', {
  run: () => exportDashboard(pages[0]!, 'pdf'),
  goal: 'at most 1 s',
});
bench('a page of ten screens becomes a PDF', {
  run: () => exportDashboard(pages[1]!, 'pdf'),
  goal: 'at most 4 s',
});

/**
 * Has just what the workbook's writer needs of a widget that brings its own rows; the cast hides
 * the rest.
 */
const table = {
  id: 'orders',
  definitions: { type: 'BaseTable' },
  // The first row names the columns, as the writer expects.
  exportData: () => ({ name: '明细', data: [columns, ...rows] }),
} as unknown as DashboardWidget;
bench('12,000 orders become a workbook', {
  // No function for choices is passed, so the workbook gets no sheet of them.
  run: () => writeDashboardWorkbook([table]),
  goal: 'at most 1 s',
});

figure('a picture of 3840 × 2160 points in a PDF', {
  async measure() {
    // Captured before the clock starts: only the wrapping of a finished picture into a PDF is
    // timed.
    const picture = await captureElement(pages[0]!.mainEl.el, { format: 'jpeg' });
    const start = performance.now();
    await writePicturePdf(picture);
    return `${Math.round(performance.now() - start)} ms`;
  },
  goal: 'at most 100 ms',
});
