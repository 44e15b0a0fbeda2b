/*
 * Drives tables made by `lmtable` in a real browser, from a definition, rows and fields to the
 * cells that the sheet then holds. Each test gets a fresh box, opens one or more tables in it and
 * mostly compares the sheet's rows as plain lines of text. Input comes in three ways: real clicks
 * and keys, pastes into a selected cell, and events triggered on the sheet as its header icons
 * would. The four sales rows add up to 105, which most expected totals start from.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle, untilSteady } from '../../../e2e/kit/quiet';
import { salesOrders } from '../../../sample-server/data/tables/orders';
import type { RowRecord } from '../../contracts/sheet';
import { saveFilesWith } from '../../platform/download';
import { setConfig } from '../../widgets/base/config';
import { expectNoLeaks } from '../../widgets/base/leakCheck';
import { readTable } from '../grid/clipboardText';
import { linksEvent } from '../grid/legacy/cellLinks';
import { selectionAsText } from '../grid/model/clipboard';
import { valueOfCell } from '../grid/reader';
import type { OlderTableOptions, TableBinding, TableDefinition, TableRows } from './contracts';
import { lmtable } from './index';
import type { OlderTable } from './OlderTable';

/**
 * The name serves as the id as well, so totals, filters and marks can refer to a field by its
 * column's text.
 */
const field = (name: string, type: 2 | 3 = 3, more: object = {}) =>
  ({ uuid: name, name, field: name, type, ...more }) as TableBinding['indexs'][number];
const binding: TableBinding = {
  indexs: [field('大区'), field('城市')],
  columns: [field('金额', 2, { aggregate: 1 })],
};
const rows: TableRows = {
  columns: ['大区', '城市', '金额'],
  data: [
    ['华东', '上海', 30],
    ['华东', '杭州', 20],
    ['华南', '广州', 50],
    ['华南', '深圳', 5],
  ],
};
/**
 * Each row has its own city, and its amount is its number, so a row can be told by either.
 */
const manyRows = (count: number): TableRows => ({
  ...rows,
  data: Array.from({ length: count }, (_, row) => ['华东', `城市${row}`, row]),
});

let place: HTMLElement;
beforeEach(() => {
  // The expected totals and labels are Chinese.
  setConfig({ language: 'zh' });
  place = document.body.appendChild(document.createElement('div'));
  // The size matters: it decides how many columns fit on a page and whether a table has anything
  // to scroll.
  place.style.cssText = 'width: 600px; height: 300px';
});
let made: OlderTable | undefined;
afterEach(() => {
  setConfig({ language: undefined });
  // Only the last table needs ending here, since `lmtable` itself ends the one that stood in the
  // same place.
  made?.destroy();
  place.remove();
});

function open(
  type: 1 | 2 | 3,
  definition: TableDefinition = {},
  given = rows,
  fields = binding,
  options: OlderTableOptions = {},
): OlderTable {
  made = lmtable(place, { type, ...options }, definition, given, fields);
  return made;
}
/**
 * One line for each row of the sheet, cells joined by a space. An empty cell keeps its space: " 杭州
 * 20" has no text in its first column, and "总计  105" none in its second.
 */
const textsOf = ({ sheet: { data } }: OlderTable) =>
  Array.from({ length: data.rows.len }, (_, row) =>
    Array.from({ length: data.cols.len }, (_, column) => data.getCell(row, column)?.text ?? '').join(' '),
  );
const writer =
  ({ sheet }: OlderTable) =>
  (ri: number, ci: number, text: string) => {
    // Goes through selection and paste rather than setting the text directly, so cells that are
    // closed to readers can refuse it.
    sheet.data.selector.set(ri, ci);
    sheet.data.pasteFromText(text);
  };
const PICTURE =
  '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path fill="#123456" d="M0 0h9v9H0Z"/></svg>';
/** Whether any point of the table has this colour. */
const isPainted = ([red, green, blue]: number[]) =>
  [...place.querySelectorAll('canvas')].some((canvas) => {
    const { data } = canvas.getContext('2d')!.getImageData(0, 0, canvas.width, canvas.height);
    // Pixels are four bytes each, so only every fourth place can be a red value; green and blue
    // follow it.
    return data.some((value, at) => at % 4 === 0 && value === red && data[at + 1] === green && data[at + 2] === blue);
  });
const widthsOf = ({ sheet: { data } }: OlderTable) =>
  Array.from({ length: data.cols.len }, (_, column) => Math.round(data.cols.getWidth(column)));

test('the three kinds of tables show their rows, groups and totals', () => {
  const total = { row: [{ column: '大区' }, { column: '总合计行' }], col: [{ column: '总合计列' }] };
  const numbered = { basic: { numberColumns: true, numberColumnsName: '序号', total: true } };
  // In the total row texts are counted and amounts added: 4 regions, 4 cities, and 30 + 20 + 50 +
  // 5 = 105. The row number's column holds the label.
  expect(textsOf(open(1, numbered))).toEqual([
    '序号 大区 城市 金额',
    '1 华东 上海 30',
    '2 华东 杭州 20',
    '3 华南 广州 50',
    '4 华南 深圳 5',
    '合计 4 4 105',
  ]);
  // Only the first row of a group names its region, and each subtotal stands below its group.
  expect(textsOf(open(2, { total }))).toEqual([
    '大区 城市 金额',
    '华东 上海 30',
    ' 杭州 20',
    ' 小计 50',
    '华南 广州 50',
    ' 深圳 5',
    ' 小计 55',
    '总计  105',
  ]);
  const cross = textsOf(open(3));
  expect(cross[0]).toBe('城市 上海 杭州 广州 深圳');
  expect(cross.at(-1)).toMatch(/华南.*50/);
});

test('a year of orders adds up to what dashboards show, down, across, and with row numbers', () => {
  const orders = {
    columns: salesOrders.columns.map(({ name }) => name),
    data: [...salesOrders.rows(new Date(2026, 5, 15))] as unknown[][],
  };
  const place = (name: string) => orders.columns.indexOf(name);
  // Adds up the raw rows apart from the table, for one region or for all, as the figure to compare
  // with.
  const sum = (region?: string) =>
    orders.data.reduce(
      (all, row) => all + (!region || row[place('大区')] === region ? Number(row[place('金额')]) : 0),
      0,
    );
  const fields = { indexs: [field('大区'), field('城市'), field('产品')], columns: binding.columns };
  const total = { row: [{ column: '大区' }, { column: '总合计行' }], col: [{ column: '总合计列' }] };
  for (const numberColumns of [false, true]) {
    const grouped = textsOf(open(2, { total, basic: { numberColumns } }, orders, fields));
    // The first subtotal that has a row of 华东 above it. Subtotals of regions standing earlier
    // don't match, wherever the group comes in the order.
    const ofRegion = grouped.find(
      (text, row) => text.includes('小计') && grouped.slice(0, row).some((one) => one.includes('华东')),
    )!;
    expect([Number(ofRegion.split(' ').at(-1)), Number(grouped.at(-1)!.split(' ').at(-1))]).toEqual([
      sum('华东'),
      sum(),
    ]);
  }
  const cross = textsOf(open(3, { total }, orders, fields))
    .at(-1)!
    .split(' ')
    .map(Number);
  expect(cross.at(-1)).toBe(sum());
  // The label isn't a number, so `|| 0` takes it out of the sum of the columns.
  expect(cross.slice(0, -1).reduce((all, one) => all + (one || 0), 0)).toBe(sum());
});

test('a definition leaves out rows before anything is counted, marks what is out of line, and draws bars', async () => {
  // Filters and warnings share this shape: a group whose `params` hold the conditions on a column.
  const conditions = (column: string, type: number, value: unknown, data_type: 2 | 3) => [
    { params: [{ column, type, value, data_type }] },
  ];
  const table = open(
    1,
    {
      basic: { total: true },
      filters: [{ params: conditions('城市', 7, '深圳', 3) }],
      warn: [
        {
          conditions: conditions('金额', 4, 25, 2),
          scope: 'row',
          styleEffect: {
            tableWarn: {
              backgroundColor: { isOpen: true, value: '#ff0000' },
              borderStyle: { isOpen: true, value: 'thick' },
              indent: { isOpen: true, value: 14 },
              image: { isOpen: true, value: { type: 1, name: PICTURE } },
            },
          },
        },
      ],
    },
    { ...rows, data: [...rows.data, ['华北', '北京', -50]] },
    {
      indexs: [field('大区'), field('城市', 3, { show: 0 })],
      columns: [field('金额', 2, { processbar: { positiveValue: { color: '#00ff00' } } })],
    },
  );
  // 深圳 is gone before the total is made: 30 + 20 + 50 - 50 = 50. The hidden city has no column
  // either.
  expect(textsOf(table)).toEqual(['大区 金额', '华东 30', '华东 20', '华南 50', '华北 -50', '合计 50']);
  const { data } = table.sheet;
  // Of the amounts 30, 20, 50 and -50, those above 25 stand in rows 1 and 3. The style is read in
  // the region's column, as the warning covers the row.
  const marked = [1, 2, 3, 4].filter((row) => data.getCellStyle(row, 0)?.bgcolor === '#ff0000');
  expect(marked).toEqual([1, 3]);
  expect(data.getCellStyle(1, 0)?.border?.top?.[0]).toBe('thick');
  expect(data.getCellStyle(1, 1)?.indent).toBe(2);
  // The column runs from -50 to 50, so zero lies at 0.5, and the bar of 50 takes the half to its
  // right.
  expect(data.getCell(3, 1)?.bar).toMatchObject({ start: 0.5, length: 0.5, zero: 0.5, color: '#00ff00' });
  // 18, 52, 86 is the fill #123456 of the picture. An image loads in its own time, hence the
  // polling.
  await expect.poll(() => isPainted([18, 52, 86])).toBe(true);
});

test('headers stand over their own data, whatever else their tree names', () => {
  const group = (id: string, pid?: string) => ({ id, pid, name: id, type: 1 });
  // "gone" names no field and "empty" has no columns below it, so neither may leave a header. The
  // tree also names 城市 before 大区, against the order of the fields.
  const mergeHead = [group('where'), group('inside', 'where'), group('empty', 'where')].concat(
    ['gone', '城市', '大区'].map((id) => ({ id, pid: 'inside', name: '', type: 2 })),
  );
  const fields = { indexs: binding.indexs, columns: [...binding.columns, field('hidden', 2, { show: false })] };
  const { data } = open(1, { head: { mergeHead } }, rows, fields).sheet;
  const heads = ['0:0', '1:0', '2:0', '2:1', '0:2'].map((place) => {
    const [row, column] = place.split(':').map(Number) as [number, number];
    const { text, merge, columnID } = data.getCell(row, column)!;
    // The header is three rows high, so row 3 is the first with data. Its text shows whether a
    // header moved together with its column.
    return [text, merge, columnID, data.getCell(3, column)!.text];
  });
  // A merge tells how many more rows and columns a cell covers. 金额, which the tree doesn't name,
  // comes last and reaches down over [2, 0], all three header rows.
  expect(heads).toEqual([
    ['where', [0, 1], undefined, '上海'],
    ['inside', [0, 1], undefined, '上海'],
    ['城市', undefined, '城市', '上海'],
    ['大区', undefined, '大区', '华东'],
    ['金额', [2, 0], '金额', '30'],
  ]);
});

test('text of the data is never computed, and rows that can’t be read leave no old ones standing', () => {
  // Quotes, a backslash and a tab would break the copied text apart if they weren't written so
  // that `readTable` can take them back.
  const text = '=LEN("a\\b")\t1';
  const table = open(1, {}, { ...rows, data: [[text, '=1+1', 1]] });
  const { data } = table.sheet;
  data.selector.set(1, 0);
  data.selector.setEnd(1, 2);
  expect(readTable(selectionAsText(data))).toEqual([[text, '=1+1', '1']]);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // The filter has to go through the rows, but no `data` comes with them, so the table can't be
  // built. The header line is then all that remains.
  table.update({ filters: [{ params: [{ params: [{ column: '城市', type: 1, value: 1 }] }] }] }, {
    columns: ['大区'],
  } as never);
  expect(textsOf(table)).toHaveLength(1);
  // Scripts of former years hand in what they have.
  for (const wrong of [null, 'x', 7, []]) {
    expect(() => open(2, wrong as never, wrong as never, { indexs: wrong, columns: wrong } as never)).not.toThrow();
  }
});

test('rows that a script changes in place and hands in again show as they are now', () => {
  const own = structuredClone(rows);
  for (const type of [1, 2, 3] as const) {
    const table = open(type, {}, own);
    // The list grows from one kind of table to the next. Adding the type gives each turn new
    // amounts, 32 and 71 first, so none of an earlier turn can pass for them.
    own.data[0]![2] = 31 + type;
    own.data.push(['华北', `城市${type}`, 70 + type]);
    table.update(undefined, own);
    const shown = textsOf(table).join(' ').split(' ');
    expect(shown).toEqual(expect.arrayContaining([`${31 + type}`, `${70 + type}`]));
  }
});

test('what a script leaves out, or writes as a text, changes no total', () => {
  // One row ends early, one is no row at all, and one goes on behind the last column.
  const uneven = { ...rows, data: [...rows.data, ['华北'], null, ['华北', '北京', 7, 'more']] } as TableRows;
  // The missing row still stands as an empty one and is counted: 7 rows, and 105 + 7 = 112. The
  // cell "more" has no column and is left out.
  expect(textsOf(open(1, { basic: { total: true } }, uneven)).slice(5)).toEqual([
    '华北  ',
    '  ',
    '华北 北京 7',
    '合计 7 112',
  ]);
  // Fields may have gone since somebody chose their totals.
  const total = {
    row: ['大区', '产品', '总合计行', '总合计行'].map((column) => ({ column })),
    col: ['大区', '总合计列'].map((column) => ({ column })),
  };
  // With the city hidden its rows fall together into one for each region: 30 + 20 = 50 and 50 + 5
  // = 55.
  const fields = { indexs: [field('大区'), field('城市', 3, { show: false })], columns: binding.columns };
  const asText = { indexs: [field('大区')], columns: [field('金额', 2, { aggregate: '1' })] };
  expect(textsOf(open(2, { total }, rows, asText))).toEqual(['大区 金额', '华东 50', '华南 55', '总计 105']);
  // In a crosstab these settings, too, must end in plain sums.
  for (const aggregate of ['1', 0, 'none']) {
    const cross = { ...fields, columns: [field('金额', 2, { aggregate })] };
    expect(textsOf(open(3, { total }, rows, cross))).toEqual(['大区 金额', '华东 50', '华南 55', '总计 105']);
  }
  expect(textsOf(open(3, { total }, rows)).at(-1)).toBe('总计 30 20 50 5 105');
});

test('pages have the rows that they should, and lead to the first one from numbers that there are none of', async () => {
  // The size is a text here, as saved definitions may have it.
  const pagination = { show: true, type: 1, size: '3', tailFill: true };
  const table = open(1, { basic: { total: true, heightSetting: { type: 2 }, pagination } });
  // The header and three rows; the total waits for the last page.
  expect(textsOf(table)).toHaveLength(4);
  table.turnTo(2);
  // Two empty rows fill the last page up to three. The total counts the rows of both pages.
  expect(textsOf(table)).toEqual(['大区 城市 金额', '华南 深圳 5', '  ', '  ', '合计 4 105']);
  const field = page.getByRole('spinbutton');
  // 9 lies behind the last page and 0 before the first; either leads to page 1.
  for (const typed of ['9', '0']) {
    await field.fill(typed);
    await userEvent.keyboard('{Enter}');
    await expect.element(field).toHaveValue(1);
  }
  expect(textsOf(table)[1]).toContain('上海');
  // With type 3 each region has a page of its own.
  const groups = open(2, { basic: { pagination: { show: true, type: 3 } } });
  groups.turnTo(2);
  expect(textsOf(groups)[1]).toContain('广州');
  const columns = open(1, { basic: { widthType: 1, fixedWidth: 250, pagination: { show: true, type: 2 } } });
  columns.turnTo(2);
  // Two columns of 250 fit into 600 pixels, so the third one is alone on page 2. Columns of other
  // pages stay in the sheet with no width.
  expect(widthsOf(columns)).toEqual([0, 0, 250]);
});

test('a header sorts and filters, unless a script does that itself', async () => {
  const table = open(1, { basic: { filter: true, sort: true, total: true } });
  const { sheet } = table;
  sheet.trigger('icon-click', sheet.data.getCell(0, 2)!, 0, 2, 'desc');
  expect(textsOf(table)[1]).toContain('广州');
  sheet.trigger('icon-click', sheet.data.getCell(0, 0)!, 0, 0, 'filter');
  // All values start ticked, so a click on one takes its rows away.
  await userEvent.click(page.getByText('华南 (2)'));
  await expect.poll(() => textsOf(table)).toEqual(['大区 城市 金额', '华东 上海 30', '华东 杭州 20', '合计 2 50']);
  expect(table.isHeaderInUse(0, 0)).toBe(true);
  sheet.trigger('icon-click', sheet.data.getCell(0, 1)!, 0, 1, 'filter');
  // What another column hides isn't there to be chosen.
  await expect.element(page.getByText('上海 (1)')).toBeVisible();
  expect(page.getByText('广州 (1)').query()).toBeNull();
  await userEvent.keyboard('{Escape}');
  const heard = vi.fn();
  // Once a script listens for the icons, sorting is left to it. The table keeps 30 in front, where
  // an ascending order would have put 20.
  sheet.on('icon-click', heard);
  sheet.trigger('icon-click', sheet.data.getCell(0, 2)!, 0, 2, 'asc');
  expect([heard.mock.calls.length, textsOf(table)[1]]).toEqual([1, '华东 上海 30']);
});

test('columns have the widths of the definition, give way to a dragged one, and fill a view of another size', async () => {
  place.style.width = '1000px';
  // Widths may be pixels, shares of the view or pixels written as text: 25% of 1000 is 250.
  const shares = open(1, { basic: { widthCols: { 0: 80, 1: '25%', 2: '120.5' } } });
  expect([0, 1, 2].map((ci) => shares.sheet.data.cols.getWidth(ci))).toEqual([80, 250, 120.5]);
  const table = open(1, { basic: { widthCols: ['20%', '30%', '50%'] } });
  const { left, top } = place.getBoundingClientRect();
  const edge = (x: number, type: string, buttons = 1) => {
    // The drag starts on the sheet, but its moves and its end are heard by the document, as the
    // pointer may leave the table.
    const target = type === 'mousedown' ? table.sheet.overlayerEl.el : document;
    target.dispatchEvent(new MouseEvent(type, { clientX: left + x, clientY: top + 10, buttons, bubbles: true }));
  };
  // 20% of 1000 puts the first border at 200; 199 is close enough to take hold of it.
  edge(199, 'mousedown');
  edge(400, 'mousemove');
  edge(400, 'mouseup', 0);
  // The dragged column keeps its 400, and the other two share the 600 that are left.
  expect(widthsOf(table)).toEqual([400, 228, 372]);
  place.style.width = '500px';
  // Half the view gives half of each width, the dragged one included.
  await expect.poll(() => widthsOf(table)).toEqual([200, 114, 186]);
});

test('a table that plays goes on from where it is when other rows come, and tells each end', async () => {
  const definition = { carousel: { open: true, scrollType: 2, interval: 300 } };
  const table = open(1, definition, manyRows(60));
  const { sheet } = table;
  const top = () => sheet.data.scroll.y;
  await expect.poll(top).toBeGreaterThan(0);
  const before = top();
  // One row more under the same definition must not send the table back to its start.
  table.update(definition, manyRows(61), binding);
  expect(top()).toBeGreaterThanOrEqual(before);
  await expect.poll(top).toBeGreaterThan(before);
  const finished = vi.fn();
  sheet.on('carouselFinished', finished);
  // Sent to the end by hand, so the next step finishes the round: it is told once, and the table
  // begins again at the top.
  sheet.verticalScrollbar.move({ top: sheet.verticalScrollbar.end });
  await expect.poll(() => finished.mock.calls.length).toBe(1);
  expect(top()).toBe(0);
});

test('a table that plays waits for the pointer, and one that fits into its place stands still', async () => {
  const carousel = { open: true, scrollType: 1, speed: 20, mouseHover: true };
  const beside = document.body.appendChild(document.createElement('p'));
  beside.textContent = 'beside';
  // The pointer may still rest where an earlier test left it, and over the table it would hold up
  // the playing.
  await userEvent.hover(beside);
  const { sheet } = open(1, { carousel }, manyRows(500));
  const top = () => sheet.data.scroll.y;
  await expect.poll(top).toBeGreaterThan(0);
  await userEvent.hover(place);
  // A movement that has begun may run on for a moment, so the position is read once it no longer
  // changes.
  await untilSteady(top);
  const waiting = top();
  await userEvent.hover(beside);
  await expect.poll(top).toBeGreaterThan(waiting);
  beside.remove();
  const finished = vi.fn();
  sheet.on('carouselFinished', finished);
  made!.update(undefined, rows);
  await untilIdle();
  // Four rows fit into the box, so there is nothing to play, and no end to tell of.
  expect([top(), finished.mock.calls.length]).toEqual([0, 0]);
});

test('all columns of a wide table are in its file', async () => {
  const columns = Array.from({ length: 250 }, (_, column) => `c${column}`);
  const wide = { columns, data: [columns] };
  const fields = { indexs: columns.map((name) => field(name)), columns: [] };
  const files: Blob[] = [];
  // Catches the file that would otherwise be downloaded.
  saveFilesWith((file) => files.push(file));
  await open(1, { basic: { widthType: 1, fixedWidth: 100 } }, wide, fields).export_pdf(null);
  const pages = [...(await files[0]!.text()).matchAll(/\/MediaBox \[0 0 ([\d.]+)/g)].map(([, width]) => Number(width));
  // 250 columns of 100 pixels are wider than 14,400 units, the usual limit for a side of a PDF
  // page, so the columns go on over a second page.
  expect(pages).toEqual([14400, 14400]);
});

test('marked rows are those of a value', () => {
  const table = open(1);
  // Row 0 is the header, so the third and fourth records stand in rows 3 and 4.
  expect(table.highLightRange({ name: '大区', value: '华南' }).map(({ sri }) => sri)).toEqual([3, 4]);
  // Called without a value it takes the mark away, and no value is left to look for.
  table.highLight();
  expect(table.highLightRange()).toEqual([]);
});

test('whoever fills in a cell reads the values that it may have', async () => {
  const city = field('城市', 3, { validator: { type: 'list', values: ['上海', '苏州'] } });
  const { sheet } = open(1, {}, rows, { ...binding, indexs: [field('大区'), city] }, { mode: 'edit' });
  sheet.selectorSet(false, 1, 1);
  sheet.editorSet();
  // The choice comes from the validator's list, and picking it writes the cell without typing.
  await userEvent.click(page.getByText('苏州'));
  expect(sheet.data.getCell(1, 1)?.text).toBe('苏州');
});

test('readers fill in what is open to them, and what they did outlasts a turned page', () => {
  const fields = {
    indexs: [
      field('大区', 3, { editable: false }),
      field('城市', 3, { validator: { type: 'list', values: ['上海'] } }),
    ],
    columns: [field('金额', 2, { format: { quantile: 1, decimal: 2, minus: 1 } })],
  } as TableBinding;
  const basic = { total: true, pagination: { show: true, size: 3 } };
  const table = open(1, { basic }, rows, fields, { mode: 'edit' });
  const write = writer(table);
  // The header and the closed region must refuse these two. That they did shows only after the
  // pages have been turned, where both still have their old texts.
  write(0, 2, 'x');
  write(1, 0, 'x');
  // The list allows 上海 alone. The text is taken all the same, and the cell is marked as invalid.
  write(1, 1, '南京');
  write(1, 2, '1234567');
  // Rows behind the last one would belong to no record.
  const refused = vi.fn();
  table.sheet.data.selector.set(3, 1);
  // The page ends with row 3, so the second line has no record to go to. The paste is refused as a
  // whole, which the callback hears of once.
  expect(table.sheet.data.pasteFromText('广州\n深圳', refused)).toBe(false);
  expect([refused.mock.calls.length, table.sheet.data.rows.len]).toEqual([1, 4]);
  expect(table.sheet.data.isInvalid(1, 1)).toBe(true);
  expect(table.sheet.data.isInvalid(2, 0)).toBe(false);
  table.turnTo(2);
  write(1, 2, '6');
  write(1, 2, '7');
  // Amounts from the other page count too: 1234567 + 20 + 50 + 7.
  expect(textsOf(table).at(-1)).toBe('合计 4 1234644');
  // Takes back the 7 but not the 6 before it, and the total follows.
  table.undo();
  expect(textsOf(table).slice(1)).toEqual(['华南 深圳 6', '合计 4 1234643']);
  table.turnTo(1);
  expect(textsOf(table).slice(0, 3)).toEqual(['大区 城市 金额', '华东 南京 1234567', '华东 杭州 20']);
  expect(table.sheet.data.getCellStyle(1, 2)?.format).toEqual({ quantile: 1, decimal: 2, minus: 1 });
  table.sheet.trigger('icon-click', {}, 0, 2, 'desc');
  // Sorting goes by what was filled in: the record had 30, which would come after 50.
  expect(textsOf(table)[1]).toBe('华东 南京 1234567');
  table.sheet.trigger('icon-click', {}, 0, 2, 'none');
  // It belongs to its record, wherever that stands.
  write(2, 2, '8');
  // The filter moves 杭州 from row 2 to row 1, and the 8 goes with it. This definition asks for no
  // total, so there is none.
  table.update({ filters: [{ params: [{ params: [{ column: '城市', type: 1, value: '杭州', data_type: 3 }] }] }] });
  expect(textsOf(table)).toEqual(['大区 城市 金额', '华东 杭州 8']);
});

test('totals follow what readers fill in, down and across, as their author has them counted', () => {
  const row = [{ column: '大区' }, { column: '总合计行' }];
  const totals = (table: OlderTable) => textsOf(table).filter((text) => /[小总]计/.test(text));
  const grouped = open(2, { total: { row } }, rows, binding, { mode: 'edit' });
  writer(grouped)(1, 2, '￥1,000');
  // The currency sign and the comma don't keep the text from counting as 1000: 1000 + 20 = 1020,
  // and with the other 55 it makes 1075. The cell itself shows what was typed.
  expect(totals(grouped)).toEqual([' 小计 1020', ' 小计 55', '总计  1075']);
  // A group has one name, wherever its rows go.
  grouped.sheet.data.setCellText(1, 0, '东区');
  grouped.sheet.trigger('icon-click', {}, 0, 2, 'desc');
  // In descending order the totals go ahead of the rows that they sum up.
  expect(textsOf(grouped).slice(1, 4)).toEqual(['总计  1075', '东区 小计 1020', ' 上海 ￥1,000']);
  const unnamed = {
    ...rows,
    data: [
      [null, '上海', 30],
      ['', '杭州', 20],
    ],
  };
  const nameless = open(2, { total: { row } }, unnamed, binding, { mode: 'edit' });
  writer(nameless)(1, 2, '1');
  // Null and an empty text make one group without a name: 1 + 20 = 21.
  expect(totals(nameless)).toEqual([' 小计 21', '总计  21']);
  const means = open(2, { total: { row, aggs: { 金额: 5 } } }, rows, binding, { mode: 'edit' });
  writer(means)(1, 2, '0');
  // Here totals are means, and the 0 counts as a value: (0 + 20) / 2 = 10, (50 + 5) / 2 = 27.5,
  // and 75 / 4 = 18.75 over all four.
  expect(totals(means)).toEqual([' 小计 10', ' 小计 27.5', '总计  18.75']);

  const quarters = {
    ...rows,
    data: [
      ['华东', 'Q1', 10],
      ['华东', 'Q2', 20],
      ['华南', 'Q1', 30],
    ],
  };
  const both = { total: { row: [{ column: '总合计行' }], col: [{ column: '总合计列' }] } };
  const cross = open(3, both, quarters, binding, { mode: 'edit' });
  // Leaves out the two header rows of the crosstab.
  const numbers = () => textsOf(cross).slice(2);
  const write = writer(cross);
  expect(numbers()).toEqual(['华东 10 20 30', '华南 30  30', '总计 40 20 60']);
  // 华南 has no record for Q2, yet the empty crossing can be filled in, and it then counts in both
  // directions.
  write(3, 2, '5');
  write(3, 1, '1');
  // This is the total of the row, which readers can't write: it stays at 1 + 5 = 6.
  write(3, 3, '99');
  expect(numbers()).toEqual(['华东 10 20 30', '华南 1 5 6', '总计 11 25 36']);
  // Brings back the 30 that the 1 replaced. The refused 99 left no step to undo.
  cross.undo();
  expect(numbers()).toEqual(['华东 10 20 30', '华南 30 5 35', '总计 40 25 65']);
  // Sorts by the column of totals, and the total row takes part: 65, 35, 30.
  cross.sheet.trigger('icon-click', {}, 1, 3, 'desc');
  expect(numbers()).toEqual(['总计 40 25 65', '华南 30 5 35', '华东 10 20 30']);
});

test('below a filter in the header totals count what is left, and what readers fill in there', async () => {
  const row = [{ column: '大区' }, { column: '总合计行' }];
  const table = open(2, { total: { row } }, rows, binding, { mode: 'edit' });
  const write = writer(table);
  write(1, 2, '100');
  write(2, 2, '1000');
  table.sheet.trigger('icon-click', {}, 0, 1, 'filter');
  // Takes 杭州 away, and its 1000 leaves the totals: 100 + 55 = 155.
  await userEvent.click(page.getByText('杭州 (1)'));
  await expect
    .poll(() => textsOf(table).slice(1))
    .toEqual(['华东 上海 100', ' 小计 100', '华南 广州 50', ' 深圳 5', ' 小计 55', '总计  155']);
  // Row 3 is now 广州, where the first subtotal stood before the filter. The text must reach the
  // record that is shown there: 60 + 5 = 65.
  write(3, 2, '60');
  expect(textsOf(table).slice(-2)).toEqual([' 小计 65', '总计  165']);
  table.sheet.trigger('icon-click', {}, 0, 2, 'desc');
  expect(textsOf(table).slice(1, 3)).toEqual(['总计  165', '华东 上海 100']);
});

test('tables that come and go leave nothing behind, also those that nobody ends', async () => {
  await expectNoLeaks(() => {
    const create = () => lmtable(place, { type: 2 }, { basic: { pagination: { show: true, size: 2 } } }, rows, binding);
    create();
    // Made in the same place without ending the first, which has to be gone from the page by then.
    const table = create();
    expect(place.children).toHaveLength(1);
    table.update({ body: { height: 30 } });
    table.destroy();
    // A second end must do no harm.
    table.destroy();
    // Timers of the page know nothing of that.
    table.update({ carousel: { open: true, scrollType: 1 } }, rows);
    // After its end the table must neither draw nor start to play, or something would be left
    // behind.
    table.carouselEvent();
  });
});

test('a saved table opens and closes its blocks, whose headings stay, and is saved as it was', () => {
  const table = open(1);
  // The closed block takes in the two rows below its heading.
  const fold = { isOpen: false, row: 2, showRow: 0 };
  const range = { min: 0, max: 10, type: 1, positiveColor: '#00ff00' };
  const param = (key: string, type: 1 | 2, value: string) => ({ key, type, value });
  // Type 1 brings a fixed value, while type 2 names an entry of the cell's `PenetrateDict`. The
  // one without a key and the one whose entry is missing should not reach the address.
  const params = [param('', 1, ''), param('A&B=1 ?', 1, 'A&B=1 ?'), param('city', 2, 'city'), param('none', 2, 'none')];
  const link = { type: 2, url: 'https://example.com/', openType: 1, params };
  const hidden = (text: string) => ({ cells: { 0: { text, style: 0 } }, hide: true });
  const saved = {
    name: 'sheet',
    styles: [{ color: '#123456', format: { addPrefix: '#', replaceNull: '-' } }],
    rows: {
      0: { cells: { 0: { text: '华东', style: 0, fold }, 1: { text: 5, processBarWarn: range, isChecked: true } } },
      1: hidden('上海'),
      2: hidden('杭州'),
      3: { cells: { 0: { text: '华南', links: [link], PenetrateDict: { city: '上海' } } } },
      len: 4,
    },
    cols: { len: 2 },
    autofilter: { ref: 'A1:B4' },
    interfaceData: { rows: { 3: { cells: { 1: { text: 0 } } } } },
  };
  table.loadData(saved as never);
  // Opening blocks, styles and bars needs additions to the cells, but what was saved must still be
  // there as it was.
  expect(table.getData()[0]).toMatchObject(saved);
  const { data } = table.sheet;
  expect(data.getCellStyle(0, 0)?.format).toEqual({ addPreText: '#', replaceNullText: '-' });
  // 5 lies halfway between 0 and 10, hence the length of 0.5.
  expect(data.getCell(0, 1)?.bar).toMatchObject({ start: 0, length: 0.5, color: '#00ff00' });
  const shown = () => [0, 1, 2, 3].filter((row) => !data.rows.isHide(row));
  expect(shown()).toEqual([0, 3]);
  data.setUnfolded(0, 0, true);
  expect(shown()).toEqual([0, 1, 2, 3]);
  // The 0 comes from `interfaceData`, since the cell has no text of its own. A cell outside the
  // table gives an empty text.
  expect([table.getCheckedRows().length, table.getCellValue(3, 1), table.getCellValue(9, 9)]).toEqual([1, 0, '']);
  const openAddress = vi.fn();
  data.settings.openAddress = openAddress;
  linksEvent(data.getCell(3, 0)!.links![0], data.getCell(3, 0)!, table, 3, 0);
  const address = new URL(openAddress.mock.calls[0]![0]);
  // The signs &, = and ? come back whole, so they were encoded on their way into the address.
  expect([...address.searchParams]).toEqual([
    ['A&B=1 ?', 'A&B=1 ?'],
    ['city', '上海'],
  ]);
});

test('formulas read and show as older tables had them', () => {
  const table = open(1, {}, rows, binding, { mode: 'edit' });
  // A1 is -5, B1 is empty, and C1 to F1 hold 1 to 4. The formulas are written into A2.
  const cells = Object.fromEntries([-5, '', 1, 2, 3, 4].map((text, column) => [column, { text }]));
  table.loadData({ name: 'sheet', rows: { len: 2, 0: { cells } }, cols: { len: 6 } } as never);
  const { data } = table.sheet;
  const shown = (formula: string) => {
    data.setCellText(1, 0, formula);
    return valueOfCell(data, data.getCell(1, 0)!, 1, 0);
  };
  const formulas = [
    '=',
    '=B1',
    '=-A1',
    '=SUM(C1:F1)',
    '=SUM(F1:C1)',
    '=0.1+0.2',
    '=1.5',
    '=1/3',
    '=1--2',
    '=2=2',
    "=1!='1'",
    '=ROW()',
  ];
  // A range may run backwards: F1:C1 still gives 10. More than six decimals end as a text with
  // exactly six, while 1.5 stays a number. ROW counts from 1, so the second row gives 2.
  expect(formulas.map(shown)).toEqual(['', '', 5, 10, 0, '0.300000', 1.5, '0.333333', 3, true, true, 2]);
  // A formula that can't be computed shows its own text, without the leading sign and with single
  // quotes.
  expect(['=FOO(1)', '=FOO("x")', '=1+', 'text'].map(shown)).toEqual(['FOO(1)', "FOO('x')", '1+', 'text']);

  // Formulas that lead back to themselves have no value, also for whoever reads them.
  for (const [column, text] of ['=B2+5', '=A2+1', '=B2+"!"', '=D2'].entries()) data.setCellText(1, column, text);
  const all = () => [0, 1, 2, 3].map((column) => valueOfCell(data, data.getCell(1, column)!, 1, column));
  // Read twice, as the second reading must not find a half-made result of the first.
  expect([all(), all()]).toEqual(Array(2).fill(['=B2+5', '=A2+1', "=B2+'!'", '=D2']));
  // A plain number in B2 breaks the circle, so A2 becomes 1 + 5.
  data.setCellText(1, 1, 1);
  expect(all().slice(0, 2)).toEqual([6, 1]);
});

test('a warning writes the numbers of a table to fill in as it does elsewhere', () => {
  const conditions = [{ params: [{ column: '金额', type: 4, value: 25, data_type: 2 as const }] }];
  const tableWarn = { prefix: { isOpen: true, value: '¥' }, decimal: { isOpen: true, value: 2 } };
  const warn = [{ conditions, scope: 'cell', styleEffect: { tableWarn } }] as TableDefinition['warn'];
  const { data } = open(1, { warn }, rows, binding, { mode: 'edit' }).sheet;
  // In a table to fill in, the cells keep their plain numbers, and the sign and decimals go into
  // the format of the style. Otherwise the prefix would become part of what is edited.
  expect([1, 2].map((row) => data.getCell(row, 2)?.text)).toEqual([30, 20]);
  expect([1, 2].map((row) => data.getCellStyle(row, 2)?.format)).toMatchObject([
    { addPreText: '¥', decimal: 2 },
    undefined,
  ]);
});

test('the values of a long column can be chosen one by one, in a list that stays in the window', async () => {
  // At the lower left corner a card below the header would reach out of the window, so it has to
  // move both up and to the right.
  place.style.cssText = 'position: fixed; left: 0; bottom: 0; width: 600px; height: 150px';
  // 1200 cities are more than the 1000 that the list has room for.
  const table = open(1, { basic: { filter: true } }, manyRows(1200));
  const { sheet } = table;
  sheet.trigger('icon-click', sheet.data.getCell(0, 0)!, 0, 0, 'filter');
  const card = () => document.querySelector('.lm-popover')!.getBoundingClientRect();
  expect(card().left).toBeGreaterThanOrEqual(0);
  expect(card().bottom).toBeLessThanOrEqual(innerHeight);
  await userEvent.keyboard('{Escape}');
  sheet.trigger('icon-click', sheet.data.getCell(0, 1)!, 0, 1, 'filter');
  // Unticks the cities that the search found, also the 200 that the list doesn't show. The one
  // ticked next is then the only one left.
  await userEvent.click(page.getByRole('checkbox', { name: '全选' }));
  await userEvent.click(page.getByText('城市7 (1)'));
  await expect.poll(() => textsOf(table)).toEqual(['大区 城市 金额', '华东 城市7 7']);
});

test('a formula that a reader types keeps its result wherever its row goes', () => {
  const table = open(1, { basic: { total: true } }, rows, binding, { mode: 'edit' });
  const write = writer(table);
  const amounts = ({ sheet: { data } } = table) =>
    Array.from({ length: data.rows.len - 1 }, (_, row) => valueOfCell(data, data.getCell(row + 1, 2)!, row + 1, 2));
  const sort = (kind: string) => table.sheet.trigger('icon-click', {}, 0, 2, kind);
  // C3 is the amount of 杭州, so 20 * 2 = 40. After the sort another record stands in that row, and
  // the formula must keep to its own.
  write(1, 2, '=C3*2');
  sort('desc');
  expect(amounts().map(Number)).toEqual([50, 40, 20, 5, 115]);
  sort('none');
  write(2, 2, '100');
  // The formula still follows 杭州: 100 * 2 = 200, which the total takes in as well: 200 + 100 + 50
  // + 5.
  expect(amounts().map(Number)).toEqual([200, 100, 50, 5, 355]);

  const paged = open(1, { basic: { pagination: { show: true, size: 2 } } }, rows, binding, { mode: 'edit' });
  paged.turnTo(2);
  // Here C2 means the page's first record, 广州 with 50.
  writer(paged)(2, 2, '=C2+1');
  paged.turnTo(1);
  const [whole] = paged.getData();
  // In the whole table C2 is another cell, so the result 51 is saved there rather than the
  // formula.
  expect((whole!.rows as never as Record<number, RowRecord>)[4]!.cells[2]!.text).toBe(51);
  paged.turnTo(2);
  expect(amounts(paged)).toEqual([50, 51]);
});

test('a saved table has the pages of the definition, and is saved as a whole', () => {
  const table = open(1, { basic: { pagination: { show: true, size: 2 } } }, rows, binding, { mode: 'edit' });
  const cells = (text: string) => ({ cells: { 0: { text } } });
  // Frozen at A2, the first row is the header and stands on each page.
  const saved = { name: 'sheet', freeze: 'A2', cols: { len: 1 } };
  table.loadData({
    ...saved,
    rows: { len: 4, 0: cells('大区'), 1: cells('a'), 2: cells('b'), 3: cells('c') },
  } as never);
  expect(textsOf(table)).toEqual(['大区', 'a', 'b']);
  table.turnTo(2);
  expect(textsOf(table)).toEqual(['大区', 'c']);
  table.sheet.data.setCellText(1, 0, 'd');
  // The "d" typed in row 1 of page 2 belongs to row 3 of the whole. The last entry is `len`, a
  // number without cells.
  expect(Object.values(table.getData()[0]!.rows).map((row) => (row as { cells?: object }).cells)).toMatchObject([
    { 0: { text: '大区' } },
    { 0: { text: 'a' } },
    { 0: { text: 'b' } },
    { 0: { text: 'd' } },
    undefined,
  ]);
  table.loadData({ ...saved, rows: { len: 4, 1: cells('1'), 2: cells('=A2+A4'), 3: cells('3') } } as never);
  const valueIn = (row: number) => valueOfCell(table.sheet.data, table.sheet.data.getCell(row, 0)!, row, 0);
  // A4 lies on the other page and still counts: 1 + 3 = 4.
  expect(valueIn(2)).toBe(4);
  table.sheet.dataSetCellText('5', 'finished', 1, 0);
  expect(valueIn(2)).toBe(8);
  table.turnTo(2);
  // Formulas of a saved table go by the addresses of the whole. A2 is the 5 on page 1, not this
  // cell, though it is in the second row of its page.
  table.sheet.dataSetCellText('=A2', 'finished', 1, 0);
  expect(valueIn(1)).toBe(5);
  table.update(undefined, rows);
  expect(textsOf(table)).toEqual(['大区 城市 金额', '华东 上海 30', '华东 杭州 20']);
});

test('a saved table has a page for each group or for the columns that fit, and others on its further tabs', async () => {
  // Six rows: the header, four cities and the total.
  const saved = open(2, { total: { row: [{ column: '总合计行' }] } }).getData()[0]!;
  const groups = open(1, { basic: { pagination: { show: true, type: 3 } } });
  groups.loadData([saved, { ...saved, name: 'again' }]);
  groups.turnTo(2);
  // The total belongs to no region and comes along on the last page.
  expect(textsOf(groups)).toEqual(['大区 城市 金额', '华南 广州 50', ' 深圳 5', '总计  105']);
  groups.selectSheet(1);
  // The other tab begins with its own first page, while the first tab was on its second.
  expect(textsOf(groups)).toEqual(['大区 城市 金额', '华东 上海 30', ' 杭州 20']);
  expect(groups.getData().map(({ rows: { len } }) => len)).toEqual([6, 6]);
  groups.selectSheet(0);
  groups.turnTo(2);
  expect(textsOf(groups).at(-1)).toBe('总计  105');

  const columns = open(1, { basic: { pagination: { show: true, type: 2 } } });
  const cols = { len: 3, 0: { width: 250 }, 1: { width: 300 }, 2: { width: 350 } };
  columns.loadData({ ...saved, cols });
  // 250 + 300 fit into 600 pixels, and 350 more do not.
  expect(widthsOf(columns)).toEqual([250, 300, 0]);
  columns.turnTo(2);
  expect(widthsOf(columns)).toEqual([0, 0, 350]);
  // Columns of the other page have no width on the screen, but they are saved with their own.
  expect(columns.getData()[0]!.cols).toEqual(cols);
  // A wider view has room for all.
  place.style.width = '950px';
  await expect.poll(() => widthsOf(columns)).toEqual([250, 300, 350]);
});

test('a sheet that a script has put together shows its warnings, and one that is damaged nothing', () => {
  const table = open(1, {}, manyRows(50));
  // Cells may come as a list with gaps, row 1 is missing and no lengths are given; the size has to
  // follow from the last row and column in use.
  const part = { name: 'part', rows: { 0: { cells: [null, { text: 'a' }] }, 2: { cells: { 2: { text: 'b' } } } } };
  for (const load of ['loadData', 'dealSheet'] as const) {
    table.update({}, rows);
    table[load](part as never);
    expect(textsOf(table)).toEqual([' a ', '  ', '  b']);
  }
  table.update({}, manyRows(50));
  const finished = vi.fn();
  table.sheet.on('carouselFinished', finished);
  const { end } = table.sheet.verticalScrollbar;
  // Reaching the end is told once. The second `end` in a row answers true without telling again;
  // only after a return to 0 does it count anew, which makes two.
  expect([0, end, end, 0, end].map((top) => table.isResetScroll(top))).toEqual([false, true, true, false, true]);
  expect(finished).toHaveBeenCalledTimes(2);
  const warnStyle = [{ act_on: 2, stylesConfig: { bgcolor: '#ff0000', borderStyle: 'thick', font: { bold: true } } }];
  const cells = { 0: { text: 'a', style: 0, warnStyle }, 1: { text: 'b', style: 0 } };
  const styles = [{ font: { size: 9 } }];
  table.dealSheet({ name: 'own', styles, merges: [], rows: { len: 1, 0: { cells } }, cols: { len: 2 } } as never);
  // The warning sits on the first cell and also reaches the second. It adds bold to that cell's
  // font and leaves its size at 9.
  const look = table.sheet.data.getCellStyle(0, 1);
  expect([look?.bgcolor, look?.border?.left?.[0], look?.font]).toEqual(['#ff0000', 'thick', { size: 9, bold: true }]);
  // Without a sheet it keeps the one that is shown.
  table.dealSheet();
  expect(textsOf(table)).toEqual(['a b']);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  for (const load of [table.pageLoad, table.dealSheet]) {
    // There are no rows in it. Nothing may be thrown, and nothing of the sheet before may stay.
    load.call(table, { name: 'broken' } as never);
    expect(textsOf(table).join('').trim()).toBe('');
  }
});

test('each table speaks the language that was set when it was made', async () => {
  lmtable.locale('en', { sort: { asc: 'A to Z' } });
  const table = open(1, { basic: { total: true, sort: true, pagination: { show: true, size: 2 } } });
  // Set before the page is turned, so a table that asked for the language only while drawing would
  // change to Chinese here.
  lmtable.locale('zh');
  table.turnTo(2);
  expect(textsOf(table).at(-1)).toBe('Total 4 105');
  table.sheet.tooltipMenu.show({ cell: {}, ri: 0, ci: 0 }, 10, 10);
  // The message handed to `locale` takes the place of the built-in one.
  await expect.element(page.getByText('A to Z')).toBeVisible();
  expect(place.textContent).toContain('4 in total');
});
