/*
 * Opens whole dashboards in a real browser and checks what a reader gets from the toolbar, the
 * watermark and the area around the page. Each test calls open(), which mounts a dashboard on
 * fixed order rows and keeps it in `dashboard` for the clean-up. Tests of exports call saved()
 * before they click, so that the files land in an array instead of being downloaded, and read
 * workbooks or pictures back from there. Colours are compared as computed styles, which the
 * browser gives in rgb form.
 */
import { Workbook } from '@cj-tech-master/excelts';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chartshow } from '../../../charts/core/base/chartshow';
import { themeManager } from '../../../charts/core/theme/ThemeManager';
import type { DashboardConfig, RuntimeOptions } from '../../../contracts/dashboard';
import type { ChartOptionV2, ColourSetting, Json } from '../../../contracts/widget';
import type { TableV2Host } from '../../table/host/TableV2Host';
import { LMDashboard } from '../LMDashboard';

/**
 * The amounts are picked so that grouping shows: by region they add up to 150.5 and 49.5, by month
 * to 170 for March and 30 for April.
 */
const orders = {
  columns: ['大区', '月', '金额'],
  data: [
    ['华东', '2026-03-31 14:05:00', 120.5],
    ['华东', '2026-04-01 09:00:00', 30],
    ['华南', '2026-03-02 08:00:00', 49.5],
  ],
};

/**
 * `more` is spread last and replaces whole top-level entries. A test that passes `dimensions` or
 * `option` therefore has to give them completely, since nothing is merged inside them.
 */
const bar = (id: string, title: string, more: Partial<ChartOptionV2> = {}) =>
  ({
    version: 2,
    id,
    type: 'Bar',
    container: { title: { show: true, text: title } },
    dimensions: [{ field: '大区', name: '大区', type: 3 }],
    measures: [{ field: '金额', name: '金额', type: 2, aggregate: 'sum', format: { quantile: 1, decimal: 2 } }],
    chartConfig: {},
    interactions: {},
    extensions: {},
    option: { dataConfig: { data_id: 1, data_name: '订单' } },
    ...more,
  }) as ChartOptionV2;

let dashboard: LMDashboard | undefined;
// The dashboard is held outside the tests so that it is destroyed even when one fails halfway.
// Restoring the mocks also gives back the real `createObjectURL` and anchor click that saved()
// replaces.
afterEach(() => {
  themeManager.setMode('light');
  dashboard?.destroy();
  document.body.replaceChildren();
  vi.restoreAllMocks();
});

async function open(config: Partial<DashboardConfig> & Json, options: RuntimeOptions = {}) {
  chartshow.setLang('zh');
  const box = document.body.appendChild(document.createElement('div'));
  box.style.cssText = 'width:800px;height:500px';
  const { charts = [] } = config;
  // Charts stand side by side, 300 pixels apart and 280 wide, so the third one starts at x = 600
  // and none covers another.
  const items = Object.fromEntries(
    charts.map(({ id }, place) => [id, { x: place * 300, y: 0, width: 280, height: 300 }]),
  );
  const canvas = { width: 1600, height: 1000 };
  const request = async () => ({ ...orders });
  // Options of the test come after the standard reader, so a test can bring its own
  // `biDataConfigWithData`, as the one with the lost rows does. In the same way `config` may
  // replace the canvas and the layout in the next statement.
  const given = { options: { biDataConfigWithData: request, ...options } };
  dashboard = LMDashboard.create(box, { canvas, layout: { mode: 'free', items }, ...config }, given);
  // Id 1 is the data set that the bars name in `data_id`. Waiting here lets the tests begin once
  // the update has settled.
  await dashboard.updateData([{ id: 1, name: '订单', type: 2 }]);
  return dashboard;
}

/** The files that the page saves. */
function saved() {
  // A file is pieced together from two calls: `createObjectURL` gets the blob, and the click on
  // the link tells its name. This relies on the blob's address being made before its link is
  // clicked. As both are mocked, the browser downloads nothing.
  const files: { name: string; file: Blob }[] = [];
  let last: Blob;
  vi.spyOn(URL, 'createObjectURL').mockImplementation((blob) => {
    last = blob as Blob;
    return 'blob:x';
  });
  // A plain function is needed here, because `this` is the link that was clicked; an arrow
  // function would not receive it.
  vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(function (this: HTMLAnchorElement) {
    files.push({ name: this.download, file: last });
  });
  return files;
}

const toolbar = { toolbar: { downloadExcel__open: true, download__open: true, print__open: true, full__open: true } };
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('the workbook has a sheet for each widget, with numbers and dates to compute with', async () => {
  const months = bar('c', '每月', {
    dimensions: [{ field: '月', name: '月', type: 1, format: { dateFormat: 'yyyy-MM' } }],
  });
  // The title has 37 characters, and Excel allows 31 for the name of a sheet. Two charts share it,
  // so the second is cut to 28 characters to leave room for the three of "(2)".
  const name = '各大区的销售额和订单数以及它们与去年同期相比的变化和增长率以及其他说明文字';
  const files = saved();
  const { on } = await open(
    { charts: [bar('a', name), bar('b', name), months], toolbar },
    { downloadFileName: '销/售' },
  );
  const exported = vi.fn();
  // `on` was taken off the dashboard by destructuring and has lost its receiver, so it is handed
  // back with `call`.
  on.call(dashboard, 'toolbar_download', exported);
  await button('导出Excel').click();
  await vi.waitUntil(() => files.length === 1);
  // The slash in the given name cannot stand in a file name and is dropped.
  expect(files[0]?.name).toBe('销售.xlsx');
  expect(exported).toHaveBeenCalledOnce();
  const workbook = new Workbook();
  await workbook.xlsx.load(await files[0]!.file.arrayBuffer());
  expect(workbook.worksheets.map((sheet) => sheet.name)).toEqual([
    name.slice(0, 31),
    `${name.slice(0, 28)}(2)`,
    '每月',
  ]);
  // The values of a row count from 1, so the unused place 0 is cut off before comparing.
  const rowsOf = (place: number) => {
    const rows: unknown[][] = [];
    workbook.worksheets[place]!.eachRow((row) => rows.push((row.values as unknown[]).slice(1)));
    return rows;
  };
  expect(rowsOf(0)).toEqual([
    ['大区', '金额'],
    ['华东', 150.5],
    ['华南', 49.5],
  ]);
  // The two decimals live in the cell's number format only; the value stays the number 150.5, so
  // formulas can use it.
  expect(workbook.worksheets[0]!.getCell('B2').numFmt).toBe('#,##0.00');
  // Both March rows fall into one month, 120.5 + 49.5 = 170, and the month is a true date at its
  // first day in UTC, not the text "2026-03".
  expect(rowsOf(2).slice(1)).toContainEqual([new Date('2026-03-01T00:00:00Z'), 170]);
});

test('a failed export is told in one sentence, and counts for nothing', async () => {
  const files = saved();
  await open({ charts: [bar('a', 'a')], toolbar });
  const exported = vi.fn();
  dashboard!.on('toolbar_download', exported);
  // Failing here breaks the export of the picture after the click. The error it logs is expected,
  // so the console is silenced.
  vi.spyOn(window, 'createImageBitmap').mockRejectedValue(new Error('no memory'));
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await button('导出图片').click();
  await expect.element(page.getByText('图片没有导出，请重试')).toBeVisible();
  expect([files, exported.mock.calls]).toEqual([[], []]);

  await open({ charts: [], toolbar });
  // The first dashboard is still in the page and has a button of the same name, so the one of the
  // second dashboard is taken.
  await userEvent.click(button('导出Excel').last());
  await expect.element(page.getByText('没有可以导出的数据')).toBeVisible();
  expect(files).toEqual([]);
});

test('a workbook without the rows that did not come says so', async () => {
  const files = saved();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const lost = bar('b', 'b', { option: { dataConfig: { data_id: 2, data_name: '退货' } } });
  // Only data set 2 fails, so the workbook still has the rows of the first chart and is saved,
  // together with the warning.
  const read = async ({ id }: { id: unknown }) => (id === 2 ? Promise.reject(new Error('500')) : { ...orders });
  await open({ charts: [bar('a', 'a'), lost], toolbar }, { biDataConfigWithData: read });
  await button('导出Excel').click();
  await expect.element(page.getByText('部分数据没有加载成功，导出的文件中没有它们')).toBeVisible();
  expect(files).toHaveLength(1);
});

test('readers see the buttons that they have a right to, and those of the author lead on', async () => {
  const content = { reportId: 7 };
  const { toolbar: standard } = toolbar;
  const widget = bar('a', 'a', { interactions: { toolbar: [{ type: 1 }, { type: 2 }, { type: 3 }] } });
  await open(
    { charts: [widget], toolbar: { toolbar: { ...standard, customButton: [{ name: '更多', content }] } } },
    { permissions: { export: false, print: false } },
  );
  await expect.element(button('控件放大')).toBeInTheDocument();
  for (const name of ['导出图片', '导出Excel']) expect(button(name).query()).toBeNull();
  const names = [...document.querySelectorAll('[role=toolbar] button')].map(({ textContent }) => textContent);
  // Of the four standard buttons both exports and printing fall away with the two rights. Full
  // screen needs neither, and the author's own button follows it.
  expect(names).toEqual(['全屏', '更多']);
  const asked = vi.fn();
  dashboard!.on('_penetrate', asked);
  await button('更多').click();
  expect(asked).toHaveBeenCalledWith({ content, values: null });
});

test('a toolbar and a watermark whose colour was left to the page suit it, and chosen ones stay', async () => {
  const look = async (color: string | ColourSetting) => {
    // This helper runs several times within one test, so the previous dashboard has to go before
    // the next one opens.
    dashboard?.destroy();
    const looks = { watermark__type: 1, watermark__content: '内部', watermark__contentStyle: { color } };
    const watermark = { watermark__open: true, ...looks } as DashboardConfig['watermark'];
    const canvas = { width: 1600, height: 1000, style: { background: '#101820' } };
    const config = { charts: [], canvas, toolbar: { toolbar: { full__open: true, color } } };
    const { rootEl } = await open({ ...config, watermark });
    const text = rootEl.el.querySelector('.lmdashboard-watermark text')!;
    return [getComputedStyle(rootEl.el.querySelector('[role=toolbar]')!).backgroundColor, getComputedStyle(text).fill];
  };
  // The canvas is dark, #101820, so a colour left to the page gives a dark strip and light
  // watermark text.
  const automatic = await look({ mode: 'auto' });
  expect(automatic).toEqual(['rgb(24, 28, 38)', 'rgb(233, 236, 242)']);
  // What designers store for it.
  expect([await look('#1F2430'), await look('rgba(0, 0, 0, 1)')]).toEqual([automatic, automatic]);
  expect(await look('#ff0000')).toEqual(['rgb(255, 0, 0)', 'rgb(255, 0, 0)']);
  expect(await look({ mode: 'manual', light: '#ff0000' })).toEqual(['rgb(255, 0, 0)', 'rgb(255, 0, 0)']);
});

test('around a light page the ground is that of a dark client', async () => {
  const canvas = { width: 1600, height: 1000, style: { background: '#ffffff' } };
  // This panel colour is treated as one that nobody chose: the panel turns out white on a light
  // client and dark on a dark one. The colour #ffeedd further down is kept in dark mode.
  const panelStyles = { isOpen: true, queryStyle: '1', position: '1', panelBackground: 'rgb(242, 243, 244)' };
  const asked = (own: object) =>
    ({ paramsConfig: { panelStyles: { ...panelStyles, ...own } } }) as Partial<DashboardConfig>;
  const { rootEl, mainEl } = await open({ charts: [], canvas, toolbar, ...asked({}) });
  const panel = rootEl.el.querySelector('.lmparams-holder')!;
  // The order is toolbar, query panel, the area around the page, and the canvas. The canvas has
  // its own white ground, so it is the one that stays white when the mode changes.
  const grounds = () =>
    [rootEl.el.querySelector('[role=toolbar]')!, panel, mainEl.el.parentElement!.parentElement!, mainEl.el].map(
      (element) => getComputedStyle(element).backgroundColor,
    );
  const [white, dark] = ['rgb(255, 255, 255)', 'rgb(24, 28, 38)'];
  expect(grounds()).toEqual([white, white, white, white]);
  themeManager.setMode('dark');
  expect(grounds()).toEqual([dark, dark, dark, white]);
  // The text must turn light along with the ground: each of its channels has to be 200 or more.
  expect(getComputedStyle(panel).color).toMatch(/^rgba?\(2\d\d, 2\d\d, 2\d\d/);
  dashboard!.update(asked({ panelBackground: '#ffeedd' }));
  expect(grounds()).toEqual([dark, 'rgb(255, 238, 221)', dark, white]);
});

test('the picture of a page without a ground of its own is not see-through', async () => {
  const files = saved();
  await open({ charts: [], canvas: { width: 200, height: 100, style: { background: 'transparent' } }, toolbar });
  await button('导出图片').click();
  await vi.waitUntil(() => files.length > 0);
  // A canvas of one pixel receives just the top left corner of the picture. An alpha of 255 there
  // means that the ground was filled, and the other three values that it is white.
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.drawImage(await createImageBitmap(files[0]!.file), 0, 0);
  expect([...context.getImageData(0, 0, 1, 1).data]).toEqual([255, 255, 255, 255]);
});

test('a button has the icon that its author chose, and the usual one where that says nothing', async () => {
  const drawing = '<svg viewBox="0 0 8 8" onload="hacked()"><path d="M0 0h8v8z"/></svg>';
  const entries = {
    full__open: true,
    full__icon: { open: true, type: 1, color: '#ff0000', icon: drawing },
    refresh__open: true,
    refresh__icon: { open: true, type: 1, color: '', icon: 'sync' },
  };
  await open({ charts: [], toolbar: { toolbar: entries } });
  // The drawing keeps its own viewBox and takes the chosen colour as its fill, while its `onload`
  // is left out. "sync" is no drawing, so the refresh button shows the usual icon with its 16 by
  // 16 viewBox.
  const [full, refresh] = [...document.querySelectorAll('[role=toolbar] svg')];
  expect([full!.getAttribute('viewBox'), full!.getAttribute('fill')]).toEqual(['0 0 8 8', '#ff0000']);
  expect(full!.outerHTML).not.toContain('hacked');
  expect(refresh!.getAttribute('viewBox')).toBe('0 0 16 16');
});

test('the last sheet of a workbook names the choices that narrow the others, also in that of a single table', async () => {
  const files = saved();
  const toTable = { id: 't', filed: '大区', data_type: 3, type: 1, isuse: true };
  // The option has a name that differs from its value, so the sheet can prove that it shows what
  // the reader saw, 南方, and not the value 华南 by which the rows are narrowed.
  const control = bar('c', '选大区', {
    type: 'TextDropDown',
    chartConfig: { filterEffect: { setOption: true, customOption: [{ name: '南方', value: '华南' }] } },
    interactions: { filterControl: { filterScope: [toTable] } },
    option: {},
    dimensions: [],
    measures: [],
  } as never);
  const selector = { field: '大区', name: '大区', type: 3, usage: 'filter' } as const;
  // Its choice waits for the query button.
  const path = { ...control, id: 'p', type: 'CascaderFilter', dimensions: [{ ...selector, usage: undefined }] };
  const data = { dataConfig: { data_id: 1, data_name: '订单' } };
  await open({
    charts: [
      bar('a', '图', { dimensions: [{ field: '月', name: '月', type: 1 }, selector] }),
      bar('t', '表', { type: 'GroupTable' }),
      control,
      { ...path, option: data } as never,
      bar('q', '', { type: 'SearchButton' }),
    ],
    toolbar,
  });
  const table = dashboard!.charts.t as unknown as TableV2Host;
  const field = table.getFilterField(table.tableModel!.columns[1]!)!;
  // Sets a filter on the amount column directly, without its menu. Both sums, 150.5 and 49.5, are
  // above 40, so this filter alone still leaves two rows.
  field._filter = [{ logic: 1, params: [{ type: 3, value: 40, data_type: 2 }] }];
  table._filter_fn();
  const choose = (id: string, value: string) =>
    (dashboard!.charts[id] as never as { choose(values: string[]): void }).choose([value]);
  choose('c', '华南');
  // One row is left once the choice of 华南 has reached the table. Exporting earlier could catch the
  // table before it was narrowed.
  await vi.waitUntil(() => table.tableModel!.rows.length === 1);
  choose('p', '华东');
  await button('导出Excel').click();
  await vi.waitUntil(() => files.length === 1);
  await table._export(2);
  const lastSheets = files.map(async ({ file }) => {
    const workbook = new Workbook();
    await workbook.xlsx.load(await file.arrayBuffer());
    const rows: string[] = [];
    workbook.worksheets.at(-1)!.eachRow((row) => rows.push((row.values as unknown[]).slice(1).join(' | ')));
    return rows;
  });
  // The workbook of the dashboard names the sheet that each choice narrows. That of the single
  // table lists just the table's own two and says 全部 in place of a sheet.
  expect(await Promise.all(lastSheets)).toEqual([
    ['筛选 | 取值 | 工作表', '大区 | 华东 | 图', '选大区 | 南方 | 表', '金额 | 大于 40 | 表'],
    ['筛选 | 取值 | 工作表', '选大区 | 南方 | 全部', '金额 | 大于 40 | 全部'],
  ]);
});
