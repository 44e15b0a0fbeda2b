/*
 * Draws values, tables, dropdowns and charts in a real browser from rows written by hand, and
 * checks what the reader sees and what a pick gives back. Some tests call a native renderer
 * directly. Those that depend on a component's query go through `draw`, which reads a document,
 * makes the view and shows the rows in it. Charts finish later than the call that draws them, so
 * their results are polled for.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { ChartFactory, chartshow, DashboardThemeRuntime } from '../../../charts';
import type { LibraryChart } from '../../../charts/core/LibraryChart';
import type { LMChart } from '../../../charts/core/LMChart';
import { createDefaultVisualTheme } from '../../../charts/core/theme/dashboardPresets';
import { tableTypes } from '../../../dashboard/table';
import { recordOf, recordsIn } from '../../../kernel/records';
import { h } from '../../../widgets/base/h';
import { readDocument } from '../readDocument';
import type { HtmlBiComponent, RuntimeDataset } from '../types';
import { renderNativeDropdown } from './nativeDropdown';
import { renderNativeTable } from './nativeTable';
import { formatRuntimeValue } from './valueText';
import { createView } from './views';

const dataset = (columns: string[], ...data: unknown[][]): RuntimeDataset => ({ columns, data });
const component = (props: object = {}) =>
  ({
    kind: 'filter',
    view: { renderer: 'native', type: 'Select', props },
    query: { dimensions: ['b'], measures: [] },
  }) as unknown as HtmlBiComponent;

// 5 at scale 4 is 1.25, between prefix and unit. A scale of 0 divides nothing, an unknown currency
// leaves the bare number, and the text "007" keeps its zeros. Null reads "--" unless `emptyText`
// says otherwise, even with an empty text.
test.each([
  [{ style: 'percent', precision: 1 }, 0.256, '25.6%'],
  [{ scale: 4, precision: 2, unit: '万', prefix: '约' }, 5, '约1.25万'],
  [{ scale: 0, precision: 21 }, 1234.5, '1,234.5'],
  [{ style: 'currency', currency: 'no such' }, 5, '5'],
  [{ unit: '万' }, '007', '007万'],
  [{ unit: '万' }, null, '--'],
  [{ emptyText: '' }, '', ''],
])('with %j, %j reads "%s"', (format, value, text) => {
  expect(formatRuntimeValue(component({ format }), dataset(['a'], [value]))).toBe(text);
});

test.each([
  ['万', 10_000, 2, 5_527_454, '5.53M'],
  ['千', 1_000, 2, 55_274_540, '55.27M'],
  // 153万 isn't 2M.
  ['万', 10_000, 0, 1_530_000, '1.53M'],
])('numbers in %s have the unit of the reader', (unit, scale, precision, value, text) => {
  // The author's format would give 552.75万 for 5,527,454; an English reader gets 5.53M, worked out
  // from the raw value.
  const format = { scale, precision, unit };
  const language = chartshow.getLang();
  // The language belongs to the whole chart library, so it is put back even if the test fails;
  // later tests would otherwise read other units.
  onTestFinished(() => chartshow.setLang(language));
  chartshow.setLang('en');
  expect(formatRuntimeValue(component({ format }), dataset(['a'], [value]))).toBe(text);
});

test('a table keeps what its place had, and shows every value as text', () => {
  const place = h('div', 'mine').attr('id', 'x').el;
  document.body.append(place);
  // The second row is null instead of a list and still gives a row with one blank cell for each
  // column.
  const table = renderNativeTable(place, dataset(['<b>', 'b'], ['<i>', null], null as never));
  expect(table.isConnected && table.matches('table#x.mine[data-runtime-state=ready]')).toBe(true);
  expect([...table.rows].map(({ cells }) => Array.from(cells, (cell) => cell.innerHTML))).toEqual([
    ['&lt;b&gt;', 'b'],
    ['&lt;i&gt;', ''],
    ['', ''],
  ]);
  // A place that is a table already is filled again and returned itself. Without rows it holds one
  // cell across both columns.
  expect(renderNativeTable(table, dataset(['a', 'b']))).toBe(table);
  expect([table.dataset.runtimeState, table.tBodies[0]!.rows[0]!.cells[0]!.colSpan]).toEqual(['empty', 2]);
  table.remove();
});

/** Draws a component with its rows. A widget is given with the host. */
function draw(view: object, query: object, rows: RuntimeDataset, place = 'div') {
  // The host has a fixed size and stays the same, while the place inside it may be replaced by
  // what is drawn; tests therefore look things up from the host.
  const host = h('div').css({ width: '400px', height: '300px' }).child(h(place)).el;
  document.body.append(host);
  onTestFinished(() => host.remove());
  const page = readDocument({ page: { body_html: '' }, components: { a: { view, query } } })!;
  const theme = new DashboardThemeRuntime(createDefaultVisualTheme());
  const factory = new ChartFactory(tableTypes, theme);
  // The spy lets the call through and only records it, which is how a test gets at the widget.
  // `widget` is undefined where no chart was created.
  const made = vi.spyOn(factory, 'createChart');
  const parts = { document: page, theme, factory, parameters: {}, picked() {}, retry() {} };
  const drawn = createView('a', page.components.a!, host.firstElementChild as HTMLElement, parts);
  drawn.show(rows);
  return { host, drawn, widget: made.mock.results[0]?.value as LMChart };
}

/**
 * The rows for this have 额 twice and 区 twice among their columns, so a figure can be found only by
 * its position, not by its name.
 */
const TWICE = {
  dimensions: ['区'],
  measures: ['额', { field: '额', aggregate: 'mean' }, { field: '区', aggregate: 'count' }],
};

test('each figure of one field is its own, and a count of the names beside them is one', async () => {
  const rows = dataset(['区', '额', '额', '区'], ['东', 600, 200, 3]);
  const { widget } = draw({ type: 'Bar' }, TWICE, rows);
  await expect.poll(() => widget.dataHandler.df?.$data).toEqual([['东', 600, 200, 3]]);
  const { host } = draw({ type: 'Table', renderer: 'native' }, TWICE, rows);
  const texts = Array.from(host.querySelectorAll('tr'), ({ cells }) => Array.from(cells, (cell) => cell.textContent));
  expect(texts).toEqual([
    ['区', '额(Sum)', '额(Average)', '区(Count)'],
    ['东', '600', '200', '3'],
  ]);
});

test('the bar that narrows other components stands out as long as it does', async () => {
  const query = { dimensions: ['区'], measures: ['额'] };
  const { drawn, widget } = draw({ type: 'Bar' }, query, dataset(['区', '额'], ['东', 600], ['西', 400]));
  const bars = () => recordsIn(recordsIn((widget as LibraryChart).chartOptions?.series)[0]?.data);
  await expect.poll(() => (widget as LibraryChart).chartOptions?.series).toBeDefined();
  // Picks 东 as a click on its bar would; the mark that follows relates to this choice.
  widget.emitSelectData({ indexs: [{ name: '区', value: '东' }] });
  drawn.markChosen!(true);
  await expect.poll(() => bars().map(({ itemStyle }) => recordOf(itemStyle).opacity)).toEqual([0.3]);
  drawn.markChosen!(false);
  // The two figures are still in the series, but no longer as records with a style of their own.
  await expect.poll(bars).toEqual([]);
});

test('a table of the page writes figures as their author wants them, and all else as it is', () => {
  const rows = dataset(['年', '额', '量'], [2026, 1_280_045.5, 28004], [2027, null, 3]);
  // Only 额 asks for separators, so the year 2026 and the amount 28004 must stay without them. The
  // missing figure of 2027 is a blank cell.
  const query = { dimensions: ['年'], measures: [{ field: '额', format: { thousandSeparator: true } }, '量'] };
  const { host } = draw({ type: 'Table', renderer: 'native' }, query, rows);
  const texts = Array.from(host.querySelectorAll('td'), ({ textContent }) => textContent);
  expect(texts).toEqual(['2026', '1,280,045.5', '28004', '2027', '', '3']);
});

test('a component whose place is a table has all the room of it', async () => {
  const rows = dataset(['区', '额'], ['东', 600]);
  const query = { dimensions: ['区'], measures: ['额'] };
  const { host } = draw({ type: 'GroupTable' }, query, rows, 'table');
  // A table element shrinks to its content by default, so the full 400 pixels of the host show
  // that the widget didn't get such a box.
  expect(host.firstElementChild!.clientWidth).toBe(400);
  await expect.poll(() => host.textContent).toContain('600');
});

test('values that the reader may not see say so', async () => {
  const rows = { ...dataset(['区', '额'], ['东', null]), masked_columns: { 额: { mask_type: 'col_permission' } } };
  const query = { dimensions: ['区'], measures: ['额'] };
  // The text is the cells in a row: headers 区 and 额, then 东, and 无权限 in place of the null.
  expect(draw({ type: 'Table', renderer: 'native' }, query, rows).host.textContent).toBe('区额东无权限');
  const { host } = draw({ type: 'Bar' }, query, rows);
  await expect.poll(() => host.textContent).toContain('may not see');
  // Here the values are altered, not withheld: 东* is shown as it came, and the header adds that
  // equal names have been merged.
  const masked = { ...dataset(['区', '额'], ['东*', 3]), masked_columns: { 区: { mask_type: 'masking_rule' } } };
  const table = draw({ type: 'Table', renderer: 'native' }, query, masked).host;
  expect(table.textContent).toBe('区（同名合并）额东*3');
});

test.each([
  ['MM-dd', '03-15', '2026-03-15'],
  ['第q季度', '第1季度', '2026-01,2026-02,2026-03'],
])('a filter shows each %s once, and picks all of it', async (dateFormat, shown, value) => {
  const select = document.createElement('select');
  document.body.append(select);
  const byDay = component();
  byDay.query.dimensions = [{ field: 'b', format: { dateFormat } }];
  let chosen: unknown;
  // Both rows fall on the same day, one with a time, so they must end up as one choice.
  renderNativeDropdown(select, byDay, dataset(['b'], ['2026-03-15'], ['2026-03-15 09:00']), (picked) => {
    chosen = picked;
  });
  // One option for the day or quarter, and one more beside it.
  expect(select.options).toHaveLength(2);
  await userEvent.selectOptions(select, shown);
  // What is picked says more than what is shown: 03-15 gives the date with its year, and the first
  // quarter gives its three months joined by commas.
  expect(chosen).toBe(value);
  select.remove();
});

test('a choice stays when the list comes anew, also when its value is gone, and values keep their type', async () => {
  const select = document.createElement('select');
  select.append(new Option('请选择', ''));
  document.body.append(select);
  const chosen: unknown[] = [];
  const fill = (...values: unknown[]) => {
    const rows = dataset(['a', 'b'], ...values.map((value) => ['x', value]));
    renderNativeDropdown(select, component(), rows, (value) => chosen.push(value));
    // The selected text comes first, then the options in their order.
    return [select.selectedOptions[0]!.text, ...Array.from(select.options, ({ text }) => text)];
  };
  // The second 3 and the null give no option, and the blank choice that was in the list before
  // stays at its head.
  expect(fill(3, 3, null, 5)).toEqual(['请选择', '请选择', '3', '5']);
  await userEvent.selectOptions(select, '5');
  // The number 5, not the text that an option's value would give.
  expect(chosen).toEqual([5]);
  expect(fill(5, 7)).toEqual(['5', '请选择', '5', '7']);
  // 5 is no longer in the rows but still chosen, so it is kept at the end of the list.
  expect(fill(7)).toEqual(['5', '请选择', '7', '5']);
  await userEvent.selectOptions(select, '请选择');
  // The blank choice reports an empty text. With it 5 is let go, and the next list has only what
  // its rows hold.
  expect([chosen.at(-1), fill(7)]).toEqual(['', ['请选择', '请选择', '7']]);
  select.remove();
});
