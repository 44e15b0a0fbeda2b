/*
 * Runs whole tables in a real browser through buttons, pointer and keys, and checks the screen,
 * the model, the saved options and the exported files. Tables are opened with `open`, which puts
 * them into the current `box` and notes them in `tables`, so that afterEach can destroy them even
 * when a test fails. A test that needs a second container calls createBox, which makes the new one
 * current. Expected numbers follow from the small dataset `orders`, unless a test brings its own
 * rows.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { chartshow } from '../../charts/core/base/chartshow';
import type { ChartOptionV2, DataBlock } from '../../contracts/widget';
import type { PlainRecord } from '../../kernel/records';
import { newWorkbook } from '../../platform/workbook';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { writeTablePdf } from './export/pdf';
import { writeTableWorkbook } from './export/workbook';
import type { TableV2Host } from './host/TableV2Host';
import { tableTypes } from './index';
import type { TableType } from './model/contracts';
import { field, sumOf } from './testTable';

/**
 * As 6 is a multiple of 3, each city belongs to one region: 城0 and 城3 to 区0, 城1 and 城4 to 区1, 城2
 * and 城5 to 区2. A city has ten rows, and the amount of row n is n * 1000 + 0.5.
 */
const orders: DataBlock = {
  columns: ['大区', '城市', '金额', '日期'],
  data: Array.from({ length: 60 }, (_, row) => [
    `区${row % 3}`,
    `城${row % 6}`,
    row * 1000 + 0.5,
    `2026-03-${String((row % 30) + 1).padStart(2, '0')} 10:00`,
  ]),
};
const region = field('大区');
const city = field('城市');
const amount = sumOf('金额', { format: { quantile: 1 } });

/**
 * The container that `open` uses. Tests that call createBox again point it at a new element.
 */
let box: HTMLElement;
let tables: TableV2Host[] = [];

function createBox(): void {
  box = document.createElement('div');
  box.style.cssText = 'width: 600px; height: 300px';
  document.body.append(box);
}

beforeEach(async () => {
  // The tests find buttons and options by their Chinese labels, so the language has to be set
  // before a table is made.
  chartshow.setLang('zh');
  await page.viewport(1000, 700);
  createBox();
});
afterEach(() => {
  // Real timers and the original methods come back before the tables are destroyed. Some tests
  // have already destroyed theirs, so `destroy` has to bear a second call.
  vi.useRealTimers();
  vi.restoreAllMocks();
  for (const table of tables) table.destroy();
  tables = [];
  box.remove();
});

async function open(type: TableType, option: Partial<ChartOptionV2>, data = orders): Promise<TableV2Host> {
  const { module } = tableTypes.find((one) => one.type === type)!;
  const table = new module(box, { id: 'a', ...option }) as TableV2Host;
  // Noted before it starts, so that a table whose start or update fails is still destroyed
  // afterwards.
  tables.push(table);
  table.ensureRuntimeInit();
  await table.update(null, data);
  return table;
}

/**
 * A table of plain rows. The column numbers used in the tests count from 0: region, city, amount,
 * date. A `measures` in `more` replaces these fields, as it is spread last.
 */
const details = (chartConfig: PlainRecord = {}, more: Partial<ChartOptionV2> = {}) =>
  open('BaseTable', {
    measures: [region, city, { ...amount, aggregate: null }, field('日期', { type: 1 })],
    chartConfig,
    ...more,
  });

/** The cells that can be seen. */
function cellsOf({ table }: TableV2Host): HTMLElement[] {
  // Rows may be drawn above or below the visible part. Only cells that overlap the root's height
  // count; sideways nothing is left out but cells without width.
  const { top, bottom } = table!.root.getBoundingClientRect();
  return [...table!.root.querySelectorAll<HTMLElement>('.lm-table-v2__cell')].filter((cell) => {
    const own = cell.getBoundingClientRect();
    return own.width > 0 && own.bottom > top && own.top < bottom;
  });
}
/**
 * Reads the model and not the screen, so it gives the first row of the current page after filter
 * and sort.
 */
const firstOf = ({ tableModel }: TableV2Host, column: number) => tableModel!.rows[0]!.cell(column).text;
const headerButton = (table: TableV2Host, action: string, column: number) =>
  table.rootEl.el.querySelector<HTMLButtonElement>(
    `[data-lm-table-header-action="${action}"][data-lm-table-header-column-index="${column}"]`,
  )!;

function drag(table: TableV2Host, column: number, by: number): void {
  const handle = table.rootEl.el.querySelector<HTMLElement>(`[data-lm-table-resize-column="${column}"]`)!;
  const { left, top } = handle.getBoundingClientRect();
  // The handle gets the press, but the document gets the move and the release, as in a real drag
  // where the pointer leaves the narrow handle.
  const at = (type: string, x: number) =>
    new PointerEvent(type, { bubbles: true, clientX: left + x, clientY: top, pointerId: 1, buttons: 1 });
  handle.dispatchEvent(at('pointerdown', 0));
  document.dispatchEvent(at('pointermove', by));
  document.dispatchEvent(at('pointerup', by));
}

/**
 * Fills in a condition but doesn't confirm it: the caller gets the dialog and decides between
 * confirming, cancelling and the Enter key.
 */
const filterBy = async (table: TableV2Host, column: number, operator: string, value: string) => {
  headerButton(table, 'filter', column).click();
  const dialog = page.getByRole('dialog');
  // Counting from 0, the third combobox of the dialog is the one that chooses the operator.
  await dialog.getByRole('combobox').nth(2).click();
  await page.getByRole('option', { name: operator, exact: true }).click();
  await dialog.getByPlaceholder('请输入内容').fill(value);
  return dialog;
};

test('each kind of file holds the rows that the reader has left, in their order', async () => {
  const styleEffect = { tableWarn: { prefix: { isOpen: true, value: '!' } } };
  const warn = [{ conditions: [{ column: '城市', type: 1, value: '城4' }], styleEffect }];
  const table = await details({}, { measures: [region, { ...city, warn } as never, { ...amount, aggregate: null }] });
  // At least 57,000 leaves rows 57, 58 and 59, whose cities are 城3, 城4 and 城5. The two clicks on
  // sort below turn them round to a descending order.
  await filterBy(table, 2, '大于等于', '57000');
  await userEvent.keyboard('{Enter}');
  headerButton(table, 'sort', 2).click();
  headerButton(table, 'sort', 2).click();
  const saved = vi.spyOn(URL, 'createObjectURL');
  expect(await table._export(1)).toBe(true);
  const lines = (await (saved.mock.calls[0]![0] as Blob).text()).split('\n');
  // The city stands before the amount, so commas within a written number can't shift it. The
  // prefix shows that what a warning does to a text also reaches the file.
  expect(lines.map((line) => line.split(',')[1])).toEqual(['城市', '城5', '!城4', '城3']);
  // The header counts as a row on both sides: one line of names and three of data.
  expect([...table.exportData()!.data]).toHaveLength(lines.length);
});

test('a file says in its header that masked names may be those of several people', async () => {
  const table = await open('GroupTable', { dimensions: [region], measures: [amount] });
  table.setMaskedColumns({ 大区: { mask_type: 'masking_rule' } });
  // The table is given its data again after the masks were set, and the header is read after that.
  await table.update(null, orders);
  const [header] = table.exportData()!.data;
  const { headerRows } = table.getTableExportOptions().model;
  // Two ways to the header, the rows for a file and the model for the other exports, have to give
  // the same texts.
  expect([header, headerRows[0]!.map(({ text }) => text)]).toEqual(Array(2).fill(['大区 (同名合并)', '金额']));
});

test('what a reader has arranged survives new data, and only the widths are saved', async () => {
  const table = await details({ basic: { pagination: { show: true, pagination: { size: 20 } } } });
  const dialog = await filterBy(table, 2, '大于', '9000');
  await dialog.getByRole('button', { name: '确定' }).click();
  headerButton(table, 'sort', 2).click();
  headerButton(table, 'sort', 2).click();
  table.changePage(3);
  drag(table, 0, 50);
  const sorted = headerButton(table, 'sort', 2);
  sorted.focus();
  const state = () => [table.tableModel!.meta, firstOf(table, 2), Math.round(table.table!.getWidthCols()[0]!)];
  const before = state();
  // More than 9,000 leaves rows 9 to 59, which are 51. Sorted downwards, page 3 begins behind 40
  // rows, at row 19 with 19,000.5. The first of four equal columns has 600 / 4 = 150 pixels, and
  // the drag adds 50.
  expect(before).toEqual([expect.objectContaining({ currentPage: 3, totalRows: 51 }), '19,000.5', 200]);

  // A new outer array with the same rows stands for a fresh reply.
  await table.update(null, { ...orders, data: orders.data!.slice() });
  expect(state()).toEqual(before);
  // The same element must keep the focus, so an update may not replace the header's buttons.
  expect(document.activeElement).toBe(sorted);

  // structuredClone throws on functions and DOM elements, so this also shows that the option holds
  // plain data.
  const saved = structuredClone(table.getOption());
  expect(JSON.stringify(saved)).not.toContain('_filter');
  table.destroy();
  createBox();
  const again = await open('BaseTable', saved);
  // The filter was not saved, so all 60 rows are back, while the dragged width remains.
  expect(again.tableModel!.meta.totalRows).toBe(60);
  expect(Math.round(again.table!.getWidthCols()[0]!)).toBe(200);
});

test('a table that was never in sight keeps the widths with which it was saved, and is drawn once it shows', async () => {
  // An element that isn't displayed measures 0 pixels. Widths worked out from that would overwrite
  // the saved percentages.
  box.style.display = 'none';
  const widthCols = ['40%', '20%', '20%', '20%'];
  const table = await details({ basic: { widthCols } });
  expect(table.getOption().chartConfig).toMatchObject({ basic: { widthCols } });
  expect(cellsOf(table)).toHaveLength(0);
  box.style.display = '';
  await expect.poll(() => cellsOf(table).length).toBeGreaterThan(20);
  // 40% of the box's 600 pixels.
  expect(Math.round(table.table!.getWidthCols()[0]!)).toBe(240);
});

test('a filter changes nothing before it is confirmed, and there is one dialog at a time', async () => {
  const table = await details();
  const dialog = await filterBy(table, 2, '大于', '9000');
  await dialog.getByRole('button', { name: '取消' }).click();
  expect(table.tableModel!.rows).toHaveLength(60);
  expect(table.getFilterField(table.tableModel!.columns[2]!)!._filter).toEqual([]);

  headerButton(table, 'filter', 2).click();
  // Nothing is clicked before typing: the dialog itself has to put the focus into the field for
  // the value.
  await userEvent.keyboard('9000');
  expect(document.activeElement).toHaveProperty('value', '9000');
  headerButton(table, 'filter', 3).click();
  // Opening the filter of another column has to close the first dialog, not add a second one.
  await expect.poll(() => document.querySelectorAll('[role=dialog]').length).toBe(1);
  await expect.element(page.getByRole('dialog')).toHaveTextContent('日期');
  // A condition without a value waits for one.
  await page.getByRole('button', { name: '确定' }).click();
  expect(table.tableModel!.rows).toHaveLength(60);
});

test('branches fold by their buttons and stay folded with new data', async () => {
  const table = await open('GroupTable', { dimensions: [region, city], measures: [amount] });
  const texts = () => table.tableModel!.rows.map(({ cells }) => cells.map(({ text }) => text).join(' '));
  await page.getByRole('button', { name: '收起分组' }).first().click();
  const folded = texts();
  // The two spaces stand round the empty text of the city. 城0 has 270,005 and 城3 has 300,005,
  // together 570,010.
  expect(folded[0]).toBe('区0  570,010');
  // Three regions with two cities each make six rows; folding one region leaves five.
  expect(folded).toHaveLength(5);
  // The new region comes first and moves the others down. 区0 must stay folded all the same, so the
  // state can't hang on a row's position.
  await table.update(null, { ...orders, data: [['新区', '甲', 1, ''], ['新区', '乙', 1, ''], ...orders.data!] });
  expect(texts().filter((text) => text.startsWith('区0'))).toEqual([folded[0]]);
  await page.getByRole('button', { name: '收起全部分组' }).click();
  expect(texts()).toHaveLength(4);
  await page.getByRole('button', { name: '展开全部分组' }).click();
  // Four regions by now, each with two cities: 4 rows when folded and 8 when open.
  expect(texts()).toHaveLength(8);
});

test('a total whose name reaches beyond the frozen columns says it once', async () => {
  const table = await open('GroupTable', {
    dimensions: [region, city],
    measures: [amount],
    chartConfig: {
      basic: { freezeCols: 1 },
      total: { totalEvent: [{ TotalSelection: '总合计行', TotalName: '总计' }] },
    },
  });
  // The name covers region and city, of which only the first is frozen. Drawn in both parts, it
  // would be found twice.
  expect(cellsOf(table).filter(({ textContent }) => textContent === '总计')).toHaveLength(1);
});

test.each([0.5, 1, 1.5])('header, frozen, merged and scrolled cells line up at a scale of %s', async (scale) => {
  box.style.transform = `scale(${scale})`;
  box.style.transformOrigin = '0 0';
  const names = Array.from({ length: 8 }, (_, place) => `m${place}`);
  // Groups of 30 rows make ten merged cells, each taller than one row.
  const data = Array.from({ length: 300 }, (_, row) => [
    `组${Math.floor(row / 30)}`,
    `行${row}`,
    ...names.map(() => row),
  ]);
  const table = await open(
    'GroupTable',
    {
      dimensions: [field('g'), field('n')],
      measures: names.map((name) => sumOf(name)),
      chartConfig: { basic: { widthType: 1, freezeCols: 2 } },
    },
    { columns: ['g', 'n', ...names], data },
  );
  const { scroller } = table.table!;
  // The start, an odd place in between, and one far beyond the end, which the browser cuts down to
  // the last possible position.
  for (const [left, top] of [
    [0, 0],
    [333, 3017],
    [9999, 99999],
  ] as const) {
    scroller.scrollTo(left, top);
    // Scroll events are handled at the start of a frame; the second wait leaves time for what is
    // drawn in answer to them.
    await new Promise(requestAnimationFrame);
    await new Promise(requestAnimationFrame);
    // The left edges of the header cells by their column number. They are measured after the
    // scroll, as the header moves sideways too.
    const header = new Map(
      [...table.rootEl.el.querySelectorAll('.lm-table-v2__header-cell')].map((cell) => [
        cell.ariaColIndex,
        cell.getBoundingClientRect().left,
      ]),
    );
    const rows = new Map<string, number>();
    const cells = cellsOf(table);
    for (const cell of cells) {
      const { left: own, top: at } = cell.getBoundingClientRect();
      // Merged cells are not compared with the header, the others must agree within 0.05 pixels.
      if (!cell.classList.contains('lm-table-v2__cell--merged'))
        expect(own).toBeCloseTo(header.get(cell.ariaColIndex)!, 1);
      const { row } = cell.parentElement!.dataset;
      // The first cell met in a row sets the height for the rest, so the frozen and the scrolled
      // part of that row are held against each other.
      if (row) expect(at).toBeCloseTo(rows.get(row) ?? at, 1);
      if (row) rows.set(row, at);
    }
    const merged = cells.filter((cell) => cell.classList.contains('lm-table-v2__cell--merged'));
    // Without these two checks the loop above would also pass with hardly a cell on the screen.
    expect(merged.length).toBeGreaterThan(0);
    expect(rows.size).toBeGreaterThan(8);
  }
  expect(cellsOf(table).some(({ textContent }) => textContent === '行299')).toBe(true);
});

// Letters differ in width from font to font, so the lines break elsewhere and the heights needed
// differ.
test.each(['serif', 'monospace', 'sans-serif'])('wrapped texts are whole in %s', async (fontName) => {
  const texts = [
    '设备在夜班运行期间出现异常振动，已通知维修人员到现场检查并更换轴承。',
    'The pump was replaced during the night shift; please check the pressure again tomorrow.',
    '混合 mixed 文本 with English，以及数字12345678901234567890等内容',
    '第一行\n第二行',
  ];
  const table = await open(
    'BaseTable',
    {
      measures: [field('a'), field('b')],
      chartConfig: {
        basic: { widthType: 1, fixedWidth: 170, heightSetting: { type: 2, warpType: 2 } },
        body: { fontName },
      },
    },
    { columns: ['a', 'b'], data: texts.map((text) => [text, text.slice(0, 20)]) },
  );
  // One pixel is allowed for rounding. The next line compares texts and not a count, so a failure
  // names the cells that were cut.
  const cut = cellsOf(table).filter(({ scrollHeight, clientHeight }) => scrollHeight > clientHeight + 1);
  expect(cut.map(({ textContent }) => textContent)).toEqual([]);
});

test('the pointer shows what is cut off, in cells and in the header', async () => {
  const texts = ['很长很长很长的一段说明文字', '短'];
  const long = '很长很长很长的一个列名';
  const table = await open(
    'BaseTable',
    { measures: [field(long), field('b')], chartConfig: { basic: { widthType: 1, fixedWidth: 90 } } },
    { columns: [long, 'b'], data: [texts] },
  );
  const shown = [...table.rootEl.el.querySelectorAll<HTMLElement>('.lm-table-v2__header-text'), ...cellsOf(table)];
  // The event has to bubble, as a listener may sit further up than the element itself.
  for (const element of shown) element.dispatchEvent(new PointerEvent('pointerover', { bubbles: true }));
  // Short texts keep an empty title, which the filter drops: the long column name and the long
  // cell remain, header first.
  expect(shown.map(({ title }) => title).filter(Boolean)).toEqual([long, texts[0]]);
});

test('the last of two million rows can be reached', async () => {
  // Even at 20 pixels a row this would take 40 million pixels, more than Chromium gives a single
  // element. The scroll position therefore can't simply be the row number times its height.
  const data = Array.from({ length: 2_000_000 }, (_, row) => [row]);
  const table = await open('BaseTable', { measures: [field('a', { type: 2 })] }, { columns: ['a'], data });
  // The browser cuts this number down to the furthest position that there is.
  table.table!.scroller.scrollTop = Number.MAX_SAFE_INTEGER;
  await expect.poll(() => cellsOf(table).map(({ textContent }) => textContent)).toContain('1999999');
});

const link = { type: 'navigate', url: 'https://example.com/', target: '_blank' };

/** The cell with this text, pressed and released where a pointer would. */
function click(table: TableV2Host, text: string): MouseEvent {
  // Takes the first visible cell whose whole text is equal. That includes signs drawn by buttons
  // in the cell, such as the minus of an open group.
  const cell = cellsOf(table).find(({ textContent }) => textContent === text)!;
  const { left, top } = cell.getBoundingClientRect();
  const at = { bubbles: true, clientX: left + 20, clientY: top + 5 };
  cell.dispatchEvent(new PointerEvent('pointerdown', at));
  const event = new MouseEvent('click', at);
  cell.dispatchEvent(event);
  // Returned so that a test can compare the pointer's place with where something opened.
  return event;
}

test('a click tells the row as the dataset has it, and two events ask beside the pointer first', async () => {
  const selections = async (dataPoint: unknown[]) => {
    const table = await details({}, { interactions: { click: { dataPoint } } });
    // The method is replaced, so clicks are recorded and nothing is sent on.
    return { table, told: vi.spyOn(table, 'emitSelectData').mockImplementation(() => {}) };
  };
  const one = await selections(['crossFilter']);
  click(one.table, '2,000.5');
  // Row 2 is told with its raw number 2000.5, not with the text 2,000.5 that the cell shows.
  expect(one.told.mock.calls[0]![0].indexs).toMatchObject([
    { realname: '大区', value: '区2' },
    { realname: '城市', value: '城2' },
    { realname: '金额', value: 2000.5 },
    { realname: '日期', value: '2026-03-03 10:00' },
  ]);
  getSelection()!.selectAllChildren(cellsOf(one.table)[0]!); // somebody copies a text
  click(one.table, '2,000.5');
  // Still one call: while a text is selected, a click counts as part of copying and tells nothing.
  expect(one.told).toHaveBeenCalledOnce();
  one.table.destroy();

  createBox();
  // Under a scale, positions inside the box and on the screen differ, so a menu placed by the
  // wrong ones would open away from the pointer.
  box.style.transform = 'scale(0.5)';
  box.style.transformOrigin = '0 0';
  const two = await selections(['crossFilter', link]);
  const { clientX, clientY } = click(two.table, '2,000.5');
  // With two events on the same click nothing happens until the reader has chosen one.
  expect(two.told).not.toHaveBeenCalled();
  const choice = page.getByText('联动', { exact: true });
  const { left, top } = choice.element().getBoundingClientRect();
  expect(Math.hypot(left - clientX, top - clientY)).toBeLessThan(40);
  await choice.click();
  expect(two.told).toHaveBeenCalledOnce();
  await expect.element(choice).not.toBeInTheDocument();
});

test('a jump takes along what the table was drilled by, and what its selector bar says', async () => {
  const year = { name: '日期', field: '日期', type: 1, usage: 'filter', format: { date: 'yyyy-MM' } };
  const table = await open('GroupTable', {
    dimensions: [{ ...region, drill: [region, city] }, year] as never,
    measures: [amount],
    interactions: { click: { dataPoint: [link] } } as never,
  });
  const penetrate = vi.fn();
  // Stands in for the dashboard round the table, so that the jump ends in a mock whose arguments
  // can be read.
  Object.assign(table, { $parent: { rootEl: table.rootEl, penetrateManager: { penetrate } } });
  table.drillDown({ name: '大区', value: '区0' });
  await expect.poll(() => firstOf(table, 0)).toBe('城0');
  click(table, '城0');
  // The clicked city, the region drilled by, and the filter field, whose value has the month
  // format that it was given. Their order doesn't matter, and more entries would be accepted.
  const taken = ['城市 城0', '大区 区0', '日期 2026-03'].map((text) => {
    const [name, value] = text.split(' ');
    return expect.objectContaining({ name, value });
  });
  expect(penetrate.mock.lastCall![0].indexs).toEqual(expect.arrayContaining(taken));
});

test('a click on a merged cell means its group, and one on a total what that sums up', async () => {
  const total = { totalEvent: [{ TotalSelection: '大区', TotalName: '小计' }] };
  const table = await open('GroupTable', {
    dimensions: [region, city],
    measures: [amount],
    chartConfig: { total },
    interactions: { click: { dataPoint: ['crossFilter'] } },
  });
  const told = vi.spyOn(table, 'emitSelectData').mockImplementation(() => {});
  // The minus belongs to the button that folds the group. Of several subtotals the first visible
  // one is clicked, which is that of 区0.
  for (const text of ['-区0', '城3', '小计']) click(table, text);
  const values = told.mock.calls.map(([{ indexs }]) => indexs.map(({ value }) => value));
  // The subtotal tells its region alone, since it sums up both cities.
  expect(values).toEqual([['区0'], ['区0', '城3'], ['区0']]);

  // A region has several cities: none of them is meant.
  await table.update({
    dimensions: [region, { ...city, drill: [city, field('日期', { type: 1 })] }],
    interactions: { click: { dataPoint: ['drill'] } },
  });
  const labels = () => table.tableModel!.columns.map(({ label }) => label);
  click(table, '-区0');
  // The click on the region changes nothing, because the drill path belongs to the city.
  expect(labels()).toEqual(['大区', '城市', '金额']);
  click(table, '城3');
  // A single city is clear, so the date takes the place of the city column.
  expect(labels()).toEqual(['大区', '日期', '金额']);
});

test.each([
  ['glides 20 pixels a second', { scrollType: 1, speed: 1 }, 2000, 40],
  ['steps from row to row', { scrollType: 2, interval: 100 }, 650, 50],
])('a table %s, also while data arrive', async (_, settings, time, expected) => {
  const table = await details({}, { interactions: { tooltipCarousel: { open: true, ...settings } } as never });
  // Only these are replaced. setTimeout stays real, and the clock that `performance` gives moves
  // with the faked frames.
  vi.useFakeTimers({
    toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'setInterval', 'clearInterval', 'performance'],
  });
  // The carousel begins anew with the timers of the test.
  table.interactions = {};
  table.render();
  table.interactions = { tooltipCarousel: { open: true, ...settings } } as never;
  table.render();
  vi.advanceTimersByTime(time / 2);
  // A render halfway stands for arriving data. If it began the movement anew, the distance at the
  // end would fall short.
  table.render();
  vi.advanceTimersByTime(time / 2);
  // Up to 3 pixels are allowed, as frames don't end exactly on the measured time.
  expect(Math.abs(table.table!.scrollTop - expected)).toBeLessThan(3);
});

test('pages turn by themselves and begin anew behind the last one', async () => {
  const chartConfig = { basic: { pagination: { show: true, pagination: { size: 40 } } } };
  // Replaced before the table is opened, so that the interval it sets is already the one moved by
  // hand.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  const table = await details(chartConfig, {
    interactions: { tooltipCarousel: { scrollType: 3, pageSpeed: 2 } } as never,
  });
  const pages = [10_000, 10_000].map((time) => {
    vi.advanceTimersByTime(time);
    return table.tableModel!.meta.currentPage;
  });
  // 60 rows at 40 a page make two pages: the first ten seconds lead to page 2, the next ten back
  // to page 1.
  expect(pages).toEqual([2, 1]);
});

test('a workbook has all rows that the filters leave, with sums, merges and types as on the screen', async () => {
  const table = await open('GroupTable', {
    dimensions: [region, city],
    measures: [amount],
    chartConfig: {
      total: { totalEvent: [{ TotalSelection: '总合计行', TotalName: '总计' }] },
      basic: { pagination: { show: true, pagination: { size: 2 } } },
    },
  });
  const workbook = await newWorkbook();
  // The file is written and then read back, so the checks see what a reader of the file would
  // find.
  await workbook.xlsx.load(await (await writeTableWorkbook(table.getTableExportOptions())).arrayBuffer());
  const [sheet] = workbook.worksheets;
  const rows = Array.from({ length: sheet!.rowCount }, (_, row) =>
    [1, 2, 3].map((column) => sheet!.getCell(row + 1, column).value),
  );
  expect(rows[0]).toEqual(['大区', '城市', '金额']);
  // The page size of 2 must not limit the file. 城0 has rows 0, 6, 12 and so on to 54: 270 * 1000 +
  // 10 * 0.5 = 270,005.
  expect(rows[1]).toEqual(['区0', '城0', 270_005]);
  // The row numbers 0 to 59 add up to 1,770, which with 60 halves gives 1,770,030.
  expect(rows.at(-1)).toEqual(['总计', '总计', 1_770_030]);
  // Both cities of 区0 share one region cell, so the cell in the third line belongs to the one
  // above it.
  expect(sheet!.getCell('A3').master.address).toBe('A2');
  expect(sheet!.getCell('C2').numFmt).toContain('#,##0');
  expect(sheet!.views[0]).toMatchObject({ state: 'frozen', ySplit: 1 });
});

test('a table on paper repeats its header on each page', async () => {
  const table = await details();
  // This decoding gives one character for each byte, so the binary parts can't disturb the search
  // for plain markers.
  const text = new TextDecoder('latin1').decode(
    await (await writeTablePdf(table.getTableExportOptions())).arrayBuffer(),
  );
  expect(text.startsWith('%PDF')).toBe(true);
  // The word boundary keeps the page tree, whose type is `/Pages`, out of the count.
  expect(text.match(/\/Type \/Page\b/g)).toHaveLength(2);
});

test('a dimension stays on its side when somebody drills into it', async () => {
  const product = { ...field('城市', { axis: 2 }), drill: [field('城市'), field('日期', { type: 1 })] };
  const table = await open('Crosstabs', {
    dimensions: [{ ...region, axis: 1 }, product],
    measures: [amount],
  });
  table.updateBread({ name: '城市', value: '城1' } as never);
  // The ten rows of 城1 fall on five different days. With the column of the region that makes six.
  await expect.poll(() => table.tableModel!.columns.length).toBe(6);
  // The corner names the field that runs across. It has to be the date now, where the city was
  // before.
  expect(table.tableModel!.headerRows[0]![0]!.text).toBe('日期');
});

test('a table that ran for a while leaves nothing behind', async () => {
  // What all tables share stays.
  (await details()).destroy();
  await expectNoLeaks(async () => {
    createBox();
    // This container is removed within the check, as afterEach would come too late for it.
    const own = box;
    const table = await open('Crosstabs', {
      dimensions: [
        { ...region, axis: 1 },
        { ...city, axis: 2 },
      ],
      measures: [amount],
      interactions: { tooltipCarousel: { open: true }, click: { dataPoint: ['crossFilter'] } } as never,
    });
    // The filter dialog is left open and the carousel is running when the table is destroyed, so
    // `destroy` has to clear up both.
    headerButton(table, 'filter', 1).click();
    headerButton(table, 'sort', 1).click();
    table.table!.scroller.scrollTop = 50;
    await new Promise(requestAnimationFrame);
    table.destroy();
    own.remove();
  });
});

test('cells are heard by row and column, also after a scroll; keys choose and click one where that does something', async () => {
  const columns = [...'abcdefghij'];
  const table = await open(
    'BaseTable',
    {
      measures: columns.map((name) => field(name)),
      chartConfig: { basic: { freezeCols: 1, widthType: 1 } },
      interactions: { click: { dataPoint: ['crossFilter'] } },
    },
    { columns, data: Array.from({ length: 60 }, (_, row) => columns.map((name) => `${name}${row}`)) },
  );
  const chosen = vi.fn();
  table.on('selectData', chosen);
  const rowsHeard = () =>
    [...table.table!.root.querySelectorAll('[role=row]')].map((row) => {
      // The cells of one row needn't be children of the row's element; the ids in `aria-owns` give
      // them in reading order. An id without an element makes this throw.
      const cells = row.getAttribute('aria-owns')!.split(' ');
      return cells.map((id) => document.getElementById(id)!.textContent).join(' ');
    });
  // Cut to eleven characters, because how many columns are drawn further right doesn't matter
  // here. The header is heard as a row too.
  await expect
    .poll(() =>
      rowsHeard()
        .slice(0, 2)
        .map((row) => row.slice(0, 11)),
    )
    .toEqual(['a b c d e f', 'a0 b0 c0 d0']);

  table.table!.scroller.focus();
  await userEvent.keyboard('{ArrowDown}{PageDown}{PageDown}{PageDown}{End}');
  // The focus stays on the scroller, which names the chosen cell by its id. That cell has to exist
  // even after jumps far beyond what was drawn at first.
  const cell = document.getElementById(document.activeElement!.getAttribute('aria-activedescendant')!)!;
  expect(cell.textContent).toBe('j30');
  // Choosing by keys also has to scroll the cell into sight.
  expect(cellsOf(table)).toContain(cell);
  // The frozen first column is still heard in front, and the pattern leaves open which columns
  // come between it and the last four.
  await expect.poll(() => rowsHeard().find((row) => row.endsWith('j30'))).toMatch(/^a30 .*g30 h30 i30 j30$/);
  await userEvent.keyboard('{Enter}');
  // Enter does what a click does: the cell's value is told through the event to which the test
  // listens.
  expect(chosen.mock.calls[0]![0].indexs).toContainEqual(expect.objectContaining({ value: 'j30' }));
});
