/*
 * Shows the report grid in the gallery: forms, a very long table, a filled report with a chart,
 * and the designer. Records are made by functions that run when a sample is built, so the costly
 * ones cost nothing until then. The read and edit samples go through one helper that creates a
 * workbook, loads the records and then lets the sample add to it. The designer sample starts from
 * the report's bare configuration instead of from processed rows.
 */
import type { SheetRecord } from '../../../renderer/contracts/sheet';
import { processReportToSpreadData } from '../../../renderer/report/engine/index';
import type { SheetChart } from '../../../renderer/report/grid/view/charts/ChartsElement';
import { DesignSheet } from '../../../renderer/report/grid/workbook/DesignSheet';
import { spreadsheet } from '../../../renderer/report/grid/workbook/factory';
import type { WorkbookOptions } from '../../../renderer/report/grid/workbook/Workbook';
import { salesByRegion } from '../../../sample-server/data/reports/salesByRegion';
import { ledgerSheet, orderForm } from '../sampleSheets';
import type { SectionFactory } from '../section';

const SIZE = { width: '1000px', height: '560px', border: '1px solid var(--lm-color-border)' };

function placeIn(holder: HTMLElement): HTMLElement {
  const place = document.createElement('div');
  Object.assign(place.style, SIZE);
  holder.append(place);
  return place;
}

/**
 * The first call fixes what to show, the second builds it in a holder. Options come after the
 * default, so a sample could turn the preview toolbar back on. The prepare step runs after loading
 * because it works on the sheet that is then in the book.
 */
const show =
  (records: () => SheetRecord[], options: WorkbookOptions, prepare?: (book: ReturnType<typeof spreadsheet>) => void) =>
  (holder: HTMLElement) => {
    const place = placeIn(holder);
    const book = spreadsheet(place, { showPreviewToolbar: false, ...options });
    book.loadData(records());
    prepare?.(book);
    return {
      destroy() {
        // The book is taken down while its element is still in the page, and the element goes
        // last.
        book.destroy();
        place.remove();
      },
    };
  };

const SALES = [
  ['华东', '上海', 32, 30210],
  ['华东', '杭州', 18, 15240],
  ['华东', '南京', 11, 9820],
  ['华南', '广州', 27, 24150],
  ['华南', '深圳', 24, 22480],
  ['华北', '北京', 30, 28900],
];

/**
 * The column names must stand in the order of the values in each sales row, because rows are
 * passed as bare arrays: the first one reads region 华东, city 上海, quantity 32, amount 30210.
 */
const sales = () => {
  const { config } = salesByRegion[0]!.setting as { config: Parameters<typeof processReportToSpreadData>[0] };
  const columns = ['region', 'city', 'quantity', 'amount'];
  return {
    config,
    records: processReportToSpreadData(config, { orders: { columnarRows: true, columns, data: SALES } }, {}),
  };
};

const byCity: SheetChart = {
  position: { x: 540, y: 70, w: 380, h: 260 },
  group: 'A3-E5',
  type: '1-1',
  chartOption: { tooltip: {}, legend: {}, xAxis: { type: 'category' }, yAxis: {}, series: [{ type: 'bar' }] },
};

/** Finished reports, forms and a very long table on the report's own sheet. */
export const reports: SectionFactory = (say) => ({
  id: 'report',
  title: say('报表', 'Reports'),
  samples: [
    { label: say('订货单', 'Order'), wide: true, build: show(() => [orderForm], { mode: 'read', showGrid: false }) },
    { label: say('填写', 'To fill in'), wide: true, build: show(() => [orderForm], { mode: 'edit' }) },
    {
      label: say('一百万行', 'A million rows'),
      wide: true,
      build: show(() => [ledgerSheet()], { mode: 'read', showBottombar: false }),
    },
    {
      label: say('图表', 'Charts'),
      wide: true,
      build: show(
        () => sales().records,
        { mode: 'read' },
        (book) => {
          // The chart is drawn from the report's configuration as well as the sheet, so the book
          // is given it before the chart is created.
          book._v2Config = sales().config;
          book.sheet.initChart(byCity, 'gallery-chart');
        },
      ),
    },
    {
      label: say('设计', 'Design'),
      wide: true,
      build: (holder) => {
        const place = placeIn(holder);
        // The designer receives the configuration itself, with no rows filled in.
        const book = new DesignSheet(place).designData(sales().config);
        book.sheet.initChart(byCity, 'design-chart', true);
        return {
          destroy() {
            book.destroy();
            place.remove();
          },
        };
      },
    },
  ],
});
