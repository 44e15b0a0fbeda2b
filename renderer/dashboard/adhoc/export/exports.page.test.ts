/*
 * Runs the exports on real dashboards whose answers are made up, and reads the files back. The
 * first tests check single rules for sheets: bands, number formats, widths, picture sizes and
 * names. The later ones build a dashboard from component pages and look at the chart picture, the
 * workbook and the PDF. Files are caught where a link to them would be made, so their order in the
 * list is the order of the exports.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import type { DataRequest } from '../../../contracts/dashboard';
import type { AdHocAnalysisRequest } from '../../../contracts/workspace';
import { drawingsAtRest, drawingsIn } from '../../../platform/drawing';
import { newWorkbook } from '../../../platform/workbook';
import { readSetting } from '../../records/read';
import type { BaseFilterControl } from '../../runtime/controls/base/BaseFilterControl';
import { LMDashboard } from '../../runtime/LMDashboard';
import { asDashboard, type Size } from '../chart/asDashboard';
import { type ComponentPage, widgetOfPage } from '../chart/component';
import type { ExportTableModel } from '../query/exportTable';
import { createWidgetData } from '../query/widgetData';
import { orders, queryOf } from '../testQuery';
import { captureChartImage } from './component';
import { exportDashboardExcel, exportDashboardPdf } from './dashboard';
import { columnWidths, createWorkbook, makeWorksheetName, pictureSize, writeDataSheet } from './sheets';

afterEach(() => vi.restoreAllMocks());

const table = (rows: unknown[][], more: Partial<ExportTableModel> = {}): ExportTableModel => ({
  columns: ['年', '金额'],
  rows,
  dimensionCount: 1,
  merges: [],
  ...more,
});

test('groups of rows are banded, amounts are written as such, and a year as it is', async () => {
  const sheet = (await createWorkbook()).addWorksheet('a');
  const rows = [
    [2026, 1200.5],
    [2026, '=1+1'],
    [2027, null],
    [2028, 3],
  ];
  // Rows of the merge count from the first row of data, which is row 2 of the sheet. Rows 0 to 1
  // are therefore A2 to A3, and A4 stands alone.
  await writeDataSheet(sheet, table(rows, { merges: [{ column: 0, startRow: 0, endRow: 1 }] }));
  const styled = (address: string) => {
    const { value, numFmt, fill } = sheet.getCell(address);
    return [value, numFmt, fill?.type === 'pattern'];
  };
  // The band follows the group and not the single row: both rows of 2026 are filled, the one of
  // 2027 is not. The year has no number format because it is a dimension, and a text that begins
  // with an equals sign stays a text.
  expect(styled('A2')).toEqual([2026, undefined, true]);
  expect(styled('B2')).toEqual([1200.5, '#,##0.######', true]);
  expect(styled('B3')).toEqual(['=1+1', undefined, true]);
  expect(styled('A4')).toEqual([2027, undefined, false]);
  expect(styled('B4')).toEqual([null, undefined, false]);
  expect([sheet.getCell('A3').isMerged, sheet.getCell('A4').isMerged]).toEqual([true, false]);
});

test.each([
  [[['a', 'b']], [12, 18]],
  [[['x'.repeat(60), '中'.repeat(10)]], [50, 23]],
])('%j takes columns of %j', (rows, widths) => {
  // Short texts still get 12 and 18, and sixty letters are held at 50. Ten Chinese characters get
  // 23, so they count for more than one each.
  expect(columnWidths(table(rows))).toEqual(widths);
});

test('pictures fit their sheet, and sheets of one name are told apart', () => {
  // The wide picture is halved on both sides and keeps its proportions. The smaller one is not
  // enlarged.
  expect([pictureSize({ width: 2800, height: 900 }), pictureSize({ width: 700, height: 450 })]).toEqual([
    { width: 1400, height: 450 },
    { width: 700, height: 450 },
  ]);
  const taken = new Set(['目录']);
  const long = 'n'.repeat(31);
  // Each call adds to the taken names, so the order matters. A sheet name has at most 31
  // characters: the long one keeps 29 of them to make room for its suffix.
  expect(['目录', 'A/B', 'A/B', long, long].map((name) => makeWorksheetName(name, taken))).toEqual([
    ...['目录_2', 'AB', 'AB_2', long, `${long.slice(0, 29)}_2`],
  ]);
});

/** A dashboard with a component of each page, which is as large as it says. */
async function dashboardOf(pages: readonly ComponentPage[], size: Size, ask: DataRequest): Promise<LMDashboard> {
  const widgetData = createWidgetData(() => ({ pages, dataSets: [orders] }), ask);
  const host = document.createElement('div');
  // Only an element in the document has a size, and both the charts and the PDF are measured.
  document.body.append(host);
  onTestFinished(() => host.remove());
  const dashboard = LMDashboard.create(host, {}, { options: { staticPath: '/static', widgetData } });
  onTestFinished(() => dashboard.destroy());
  const widgets = pages.map((page) => widgetOfPage(page, [orders]).widget);
  const one = asDashboard(widgets[0]!, size);
  // One below the other at steps of 300, their own height, so that none covers another.
  const items = Object.fromEntries(
    widgets.map(({ id }, place) => [id, { x: 0, y: place * 300, width: 500, height: 300 }]),
  );
  dashboard.update({ ...one, charts: widgets, layout: { mode: 'free', items }, canvas: size });
  await dashboard.answered();
  return dashboard;
}

const componentOf = (id: string, row: string): ComponentPage => ({
  ...{ id, name: '销售', hidden: false, pageKind: 'component' },
  config: {
    ...{ chartType: 'Bar', chartProperties: {}, componentStyle: {}, view: {} },
    query: queryOf({ rows: [row], measures: ['金额'] }),
  },
});

test('the picture of a chart has its bars as long as they will be', async () => {
  const answer = async () => ({ columns: ['大区', '金额'], data: [['华东', 5]] });
  const { mainEl } = await dashboardOf([componentOf('a', '大区')], { width: 500, height: 300 }, answer);
  // Taken right after the answers, when the bars may still be growing. It can equal the later
  // picture only if the capture itself waits for them.
  const growing = await captureChartImage(mainEl.el);
  await drawingsAtRest(drawingsIn(mainEl.el));
  expect(growing!.width).toBeGreaterThan(400);
  expect(growing).toEqual(await captureChartImage(mainEl.el));
});

test('a dashboard is saved with a sheet for each component, and says which could not be read', async () => {
  const files: Blob[] = [];
  vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    files.push(file as Blob);
    return 'blob:x';
  });
  vi.spyOn(console, 'error').mockReturnValue();
  const pages = [componentOf('a', '大区'), componentOf('b', '城市'), componentOf('c', '客户')];
  const dashboard = await dashboardOf(pages, { width: 4000, height: 3000 }, async ({ params }) => {
    const [{ column_id = '' } = {}] = (params as AdHocAnalysisRequest).d_fields;
    // The third component is refused, which gives the export one failure between real results and
    // the end of the list.
    if (column_id === '客户') throw new Error('没有权限');
    return { columns: [column_id, '金额'], data: [[`${column_id}1`, 5]] };
  });
  const [first] = dashboard.v2Charts;
  // The scope names the first component only, so the choice made below must be listed for its
  // sheet alone.
  const filterScope = [{ id: String(first!.id), filed: '大区', data_type: 3 as const, type: 1 as const, isuse: true }];
  const control = {
    ...first!,
    id: 'region',
    type: 'InputFilter',
    extensions: {},
    interactions: { filterControl: { filterScope } },
  };
  dashboard.update({ charts: [...dashboard.v2Charts, control] });
  // Nothing waits for the new answer here, as the export does so itself.
  (dashboard.charts.region as unknown as BaseFilterControl<string>).choose('大区1');
  const request = { dashboard, name: '总览', pages, dataSets: [orders] };
  await exportDashboardExcel(request);
  const workbook = await newWorkbook();
  await workbook.xlsx.load(await files[0]!.arrayBuffer());
  // Three components share a title, but the refused one leaves no sheet behind, and the control
  // never gets one.
  expect(workbook.worksheets.map(({ name }) => name)).toEqual(['Contents', '销售', '销售_2']);
  expect(workbook.getWorksheet('销售_2')!.getCell('A2').value).toBe('城市1');
  const summary = workbook.worksheets[0]!.getSheetValues().flat().join();
  // Each entry has the name, the data set, the count of rows and the status. For the refused one
  // it is the text that the widget shows, not the message that was thrown.
  expect(summary).toContain('销售,101,1,Done,销售,101,1,Done,销售,101,0,The data could not be loaded');
  expect(summary).toContain('Filter,Value,Sheets,销售,contains 大区1,销售');

  const sizeOf = async (file: Blob) => {
    // Latin-1 makes one character of each byte, so the binary parts of the PDF don't disturb the
    // search.
    const text = new TextDecoder('latin1').decode(await file.arrayBuffer());
    return /MediaBox \[0 0 ([\d.]+) ([\d.]+)\]/.exec(text)?.slice(1).map(Number);
  };
  await exportDashboardPdf(request);
  // A PDF measures in points, of which a pixel takes 0.75: 4000 by 3000 pixels become 3000 by
  // 2250.
  expect(await sizeOf(files[1]!)).toEqual([3000, 2250]);
  // From a phone, the page for large screens.
  const { v2Layout: layout, v2Charts: charts } = dashboard;
  const designed = readSetting({ version: 2, canvas: { width: 2000, height: 1000 }, layout, charts });
  await exportDashboardPdf({ ...request, designed });
  // The file has the designed 2000 by 1000 pixels, as 1500 by 750 points, while the dashboard is
  // back at its own width of 4000.
  expect([await sizeOf(files[2]!), dashboard.mainEl.el.offsetWidth]).toEqual([[1500, 750], 4000]);
});
