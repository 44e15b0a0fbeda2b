/*
 * Drives whole workbooks in a real browser page and checks that names, formulas, links, groups,
 * charts and sizes stay in step when sheets are renamed, dragged, merged, copied or loaded anew.
 * Most tests build a book on one shared stage, act through the mouse, the keyboard or methods, and
 * compare the stored template or the tabs with literal values. The books register in a list that
 * is emptied after each test, since many queries search the whole stage. The first tests are about
 * the designer's book, the last ones about the report that people read.
 */
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import { LmMessage } from '../../../widgets/message/LmMessage';
import { randomFrom, sheetOf } from '../fixtures';
import { createDefaultDataGroup } from '../groups/dataGroup';
import type { DataProxy } from '../model/DataProxy';
import { DesignSheet } from './DesignSheet';
import { browserRedirect, spreadsheet } from './factory';
import { Spreadsheet } from './Spreadsheet';

/**
 * The stage has a fixed place and size because the tests measure real boxes: tabs for dragging,
 * the grid and the phone buttons for scrolling.
 */
const stage = document.createElement('div');
stage.style.cssText = 'position: fixed; left: 0; top: 0; width: 900px; height: 400px';
document.body.append(stage);

const books: { destroy(): void }[] = [];
afterEach(() => {
  // Taking the books out of the list while destroying them keeps a later test from destroying one
  // twice. Tabs or charts left on the stage would be found by the next test's queries.
  for (const book of books.splice(0)) book.destroy();
  LmMessage.destroy();
});

const link = { type: 3, url: 'Sales', openType: 1, params: [] } as const;

/**
 * Opens one sheet per name, the first in front. Cell B1 of every sheet reads Sales!A2 and C1 links
 * to Sales, so one of the names has to be Sales for the references to have a target.
 */
function open(...names: string[]) {
  const book = new DesignSheet(stage).loadData(
    names.map((name) => sheetOf(name, [[`${name} 1`, '=Sales!A2', { text: 'there', links: [link] }], [`${name} 2`]])),
  );
  books.push(book);
  const tab = (name: string) =>
    [...stage.querySelectorAll<HTMLElement>('[role="tab"]')].find(({ textContent }) => textContent === name)!;
  /** What the bar shows and what the workbook has must never differ. */
  const order = () => {
    const shown = [...stage.querySelectorAll<HTMLElement>('[role="tab"]')].map(({ textContent }) => textContent);
    // Both the list of names and the sheet in front are compared, so calling this after a step
    // also proves that the selected tab belongs to the sheet that is shown.
    expect([shown, shown[book.bottombar.getSheetIndex()]]).toEqual([
      book.datas.map((data) => data.name),
      book.sheet.data.name,
    ]);
    return shown;
  };
  // Drags one tab to the left or right edge of another. Both boxes are measured before the mouse
  // goes down, so tabs that shift on the way don't change the target.
  const drag = (name: string, over: string, side: 'left' | 'right') => {
    const fire = (type: string, element: HTMLElement, clientX: number, buttons = 1) =>
      element.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX, buttons }));
    const box = tab(name).getBoundingClientRect();
    const target = tab(over).getBoundingClientRect();
    fire('mousedown', tab(name), box.left + 5);
    // The first move goes just 10 pixels, from 5 to 15 inside the tab, and the second one jumps to
    // 2 pixels within the chosen edge of the target.
    fire('mousemove', document.body, box.left + 15);
    fire('mousemove', document.body, side === 'left' ? target.left + 2 : target.right - 2);
    // The release reports 0 as its place, at the left edge of the stage. A drop to the right of
    // the last tab therefore works only if the last move decides where the tab lands.
    fire('mouseup', document.body, 0, 0);
  };
  return { book, tab, order, drag, formulas: () => book.datas.map((data) => data.getCell(0, 1)?.text) };
}

test('a renamed sheet keeps the formulas and links of all others right, and a taken name is refused', async () => {
  const { book, tab, order, formulas } = open('Sales', 'Costs');
  await userEvent.dblClick(tab('Sales'));
  // Names are compared without regard to case: "costs" counts as taken by Costs, so the sheet
  // stays Sales and the formula in the other sheet is untouched.
  await userEvent.keyboard('costs{Enter}');
  expect([order(), formulas()[1]]).toEqual([['Sales', 'Costs'], '=Sales!A2']);
  await userEvent.dblClick(tab('Sales'));
  // The new name has a space in it, so formulas must put it in quotes: Sales!A2 becomes '年度
  // 销售'!A2, also in the renamed sheet itself.
  await userEvent.keyboard('年度 销售{Enter}');
  expect(document.activeElement).toBe(tab('年度 销售'));
  expect([order(), formulas()]).toEqual([
    ['年度 销售', 'Costs'],
    ["='年度 销售'!A2", "='年度 销售'!A2"],
  ]);
  expect(book.datas[1]!.getCell(0, 2)?.links).toEqual([{ ...link, url: '年度 销售' }]);
});

test('tabs can be dragged both ways, and the shown sheet stays in front', () => {
  const { order, drag } = open('Sales', 'B', 'C', 'D');
  drag('Sales', 'D', 'right');
  expect(order()).toEqual(['B', 'C', 'D', 'Sales']);
  drag('D', 'B', 'left');
  expect(order()).toEqual(['D', 'B', 'C', 'Sales']);
  // Dropping a tab on itself must leave the order as it is.
  drag('B', 'B', 'right');
  expect(order()).toEqual(['D', 'B', 'C', 'Sales']);
});

test('a deleted sheet leaves lost references, and the last one stays', () => {
  const { book, order, formulas } = open('B', 'Sales', 'C');
  book.selectSheet(1);
  book.deleteSheet();
  expect([order(), formulas()]).toEqual([
    ['B', 'C'],
    ['=#REF!', '=#REF!'],
  ]);
  // Without an index the sheet in front goes. After Sales it is B, so this call leaves C, and the
  // next one has to be refused because C is alone.
  book.deleteSheet();
  book.deleteSheet();
  expect(order()).toEqual(['C']);
});

test('a merged sheet stands below its neighbour, where formulas find it again', () => {
  const { book, order, formulas } = open('B', 'Sales', 'C');
  for (const { dataGroupConfig } of book.datas) {
    // Rows and columns count from 0 while labels count from 1, so row 1 is A2. Both sheets get the
    // same region in a group of the same name, which makes the merge resolve a clash.
    dataGroupConfig[0]!.group.manger = [{ label: 'A2-B2', sri: 1, sci: 0, eri: 1, eci: 1 }];
  }
  // B has two rows, so the rows of Sales move down by two: Sales!A2 becomes B!A4 and the region
  // A2-B2 becomes A4-B4. The second Group1 is renamed to Group1(1).
  book.mergeSheet(1);
  expect(book.data.dataGroupConfig).toMatchObject([
    { name: 'Group1', group: { manger: [{ label: 'A2-B2' }] } },
    { name: 'Group1(1)', group: { manger: [{ label: 'A4-B4', sri: 3 }] } },
  ]);
  expect([order(), formulas()]).toEqual([
    ['B', 'C'],
    ['=B!A4', '=B!A4'],
  ]);
  expect([0, 1, 2, 3].map((row) => book.datas[0]!.getCell(row, 0)?.text)).toEqual(['B 1', 'B 2', 'Sales 1', 'Sales 2']);
});

test.each(['copied', 'cut'])('a data region %s to another sheet stays one there, as one step', (way) => {
  const field = (value: string) => ({
    binding: { value, field: value, datasetName: 'orders' },
    expansion: 'down' as const,
  });
  const region = { label: 'A2-B2', sri: 1, sci: 0, eri: 1, eci: 1 };
  const group = (name: string, areas: (typeof region)[]) => ({
    ...createDefaultDataGroup(name, 1),
    order: [{ column: 'city' }],
    group: { type: 1 as const, manger: areas },
  });
  // Both sheets have one style at index 0, red here and blue there. A pasted cell that kept its
  // bare index would turn blue, so the style has to be carried over with it.
  const book = new DesignSheet(stage).loadData([
    sheetOf(
      'Sales',
      [
        [{ text: 'By city', merge: [0, 1] }, '', '=SUM(B2)'],
        [{ ...field('city'), styleRef: 0 }, field('amount'), '=B2*C1'],
      ],
      { styles: [{ color: 'red' }], merges: ['A1:B1'], dataGroupConfig: [group('Cities', [region])] },
    ),
    sheetOf(
      'Total',
      [
        ['=Sales!B2', '', ''],
        ['', '', ''],
        ['', '', ''],
        ['', '', ''],
      ],
      { styles: [{ color: 'blue' }] },
    ),
  ]);
  books.push(book);
  const [sales, total] = book.datas as [DataProxy, DataProxy];
  // A detached copy, so that the edits below can't reach into the state that undo is compared
  // with.
  const before = structuredClone(book.getV2Config());
  sales.selector.range = { sri: 0, sci: 0, eri: 1, eci: 2 };
  if (way === 'cut') sales.cut();
  else sales.copy();
  book.selectSheet(1);
  // The clipboard remembers which sheet its range belongs to, and the target must not take the
  // range of Sales for one of its own.
  expect(total.clipboard.rangeOn(total)).toBeUndefined();
  // The block starts at A1 and lands at B3, two rows down and one column right. So A2-B2 becomes
  // B4-C4, the merge A1:B1 becomes B3:C3, and B2*C1 becomes C4*D3.
  total.selector.range = { sri: 2, sci: 1, eri: 2, eci: 1 };
  expect(total.paste()).toBe(true);

  expect(total.getCell(3, 1)).toMatchObject(field('city'));
  expect(total.styles[total.getCell(3, 1)!.styleRef!]).toMatchObject({ color: 'red' });
  expect([total.merges.names, total.getCell(3, 3)?.text]).toEqual([['B3:C3'], '=C4*D3']);
  expect(total.dataGroupConfig).toMatchObject([
    { name: 'Cities', order: [{ column: 'city' }], group: { type: 1, manger: [{ label: 'B4-C4', sri: 3, sci: 1 }] } },
  ]);
  // A reference from outside follows cells that were cut, from Sales!B2 to Total!C4. After a copy
  // the source is still there, and the reference stays with it.
  expect(total.getCell(0, 0)?.text).toBe(way === 'cut' ? '=Total!C4' : '=Sales!B2');
  const areas = sales.dataGroupConfig.flatMap((entry) => entry.group.manger);
  expect([sales.getCell(1, 0)?.binding?.value, areas.length, sales.merges.names]).toEqual(
    way === 'cut' ? [undefined, 0, []] : ['city', 1, ['A1:B1']],
  );
  const after = structuredClone(book.getV2Config());
  // One undo has to restore both sheets, and nothing may be left to undo after it: the change of
  // sheet in between is no step of its own.
  expect(book.undo()).toBe(true);
  expect([book.getV2Config(), book.history.canUndo]).toEqual([before, false]);
  book.redo();
  expect(book.getV2Config()).toEqual(after);
});

test('a template that is opened and stored again keeps all that it said, also of rows that have moved', () => {
  const chart = {
    position: { x: 10, y: 20, w: 300, h: 200 },
    chartOption: { series: [] },
    group: 'A2-B2',
    type: '1-1',
  };
  const template: ReportV2Config = {
    version: '2.0',
    name: 'Orders',
    parameters: { paramsManagement: {} },
    showSheetTabs: 0,
    sheets: [
      {
        name: 'Sales',
        rows: [
          {
            index: 1,
            height: 40,
            cells: [
              { col: 0, binding: { source: 'orders', field: 'city', role: 'dimension' }, expandDown: true },
              { col: 1, text: '4006381333931', element: 'barcode', valueType: 12, barcodeType: 3 },
            ],
          },
        ],
        styles: [],
        merges: [],
        columns: [],
        groups: [{ range: 'A2:B2', label: 'A2-B2', repeat: { isRepeat: true, repeatKey: 'k', repeatValue: 'v' } }],
        validations: [{ range: 'B2:B9', type: 'number' }],
        conditionalFormats: [{ range: { sr: 1, sc: 0, er: 1, ec: 1 }, rules: [{ condition: 'isBlank', style: {} }] }],
        dataSources: [{ name: 'orders', id: '17', sourceRef: '17', sourceType: 'dataset', displayName: 'Orders' }],
        defaultRowHeight: 30,
        pageLayoutContext: { columns: 2 },
        showRowCol: 0,
        charts: { c1: chart },
      },
    ],
  };
  const book = new DesignSheet(stage).designData(template);
  books.push(book);
  // Row 0 isn't in the template and takes the default height of 30, while row 1 has its own 40.
  expect([0, 1].map((row) => book.data.rows.getHeight(row))).toEqual([30, 40]);
  // The stored sheet also has this setting, which the template doesn't name. It is set aside so
  // that the rest can be compared as a whole.
  const { waterMaskImageConfig: _, ...stored } = book.getV2Config().sheets[0]!;
  expect({ ...book.getV2Config(), sheets: [stored] }).toEqual(template);

  // Two rows go in above row 0. Everything that names a row must shift by two: index 1 becomes 3,
  // and B2:B9 becomes B4:B11. The chart's group moves too, but its position in pixels stays.
  book.data.insert('row', 2, 0);
  expect(book.getV2Config().sheets[0]).toMatchObject({
    rows: [{ index: 3, height: 40 }],
    groups: [{ range: 'A4:B4' }],
    validations: [{ range: 'B4:B11' }],
    conditionalFormats: [{ range: { sr: 3, er: 3 } }],
    charts: { c1: { ...chart, group: 'A4-B4' } },
  });
  book.data.undo();
  expect(book.getV2Config().sheets[0]).toMatchObject(stored);

  book.copySheet();
  // Only the values are compared, so the copied chart is free to have another id than c1.
  expect(Object.values(book.getV2Config().sheets[1]!.charts!)).toEqual([chart]);
});

test('what was done last is undone first, on whichever sheet, and in the end the report is as it was', () => {
  const chart = { position: { x: 10, y: 20, w: 300, h: 200 }, chartOption: {}, group: 'A1-B2', type: '1-1' };
  const cells = (name: string) => [
    {
      index: 0,
      cells: [
        { col: 0, text: name },
        { col: 1, formula: '=Sales!A1+Costs!A1' },
      ],
    },
  ];
  // Each sheet has a formula that reads both sheets, so renaming, deleting or merging either one
  // also changes cells elsewhere, which undo has to bring back.
  const book = new DesignSheet(stage).designData(
    {
      version: '2.0',
      viewReportType: 1,
      sheets: [
        { name: 'Sales', rows: cells('Sales'), charts: { c1: chart } },
        { name: 'Costs', rows: cells('Costs') },
      ],
    },
    undefined,
    [{ name: 'orders', type: 1 }],
  );
  books.push(book);
  expect(book.history.canUndo).toBe(false);
  const pick = randomFrom(8);
  // The result is used as an index, so it has to be a whole number from 0 to one below the
  // argument.
  const actions = [
    () => book.sheet.data.setCellText(pick(4), pick(3), `text ${pick(99)}`),
    () => book.sheet.data.insert('row', 1, pick(3)),
    () => book.sheet.data.delete('column'),
    () => book.sheet.data.setSelectedCellAttr('font-bold', pick(2) > 0),
    () => book.selectSheet(pick(book.datas.length)),
    () => book.addSheet(),
    () => book.copySheet(),
    () => book.deleteSheet(pick(book.datas.length)),
    () => book.mergeSheet(pick(book.datas.length)),
    () => book.renameSheet(pick(book.datas.length), `Sheet ${pick(9999)}`),
    () => book.changeSheet(pick(book.datas.length), pick(book.datas.length)),
    () => book.set({ viewReportType: pick(3) }),
    () => book.set({ showRowCol: pick(2), datasets: [{ name: `dataset ${pick(9)}`, type: 1 }] }),
    () => book.sheet.createChart({ option: {}, type: '1-1' }, 'A1-B2'),
    () => {
      // A chart is deleted as a user would do it, by selecting it and pressing the key on its
      // element. On a sheet without charts the step does nothing.
      const [selected] = Object.keys(book.sheet.data.charts ?? {});
      if (selected) book.sheet.charts.select(selected);
      const element = book.sheet.getSelectedChart()?.el.el;
      element?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true }));
    },
  ];
  const template = () => structuredClone(book.getV2Config());
  const before = template();
  const done: unknown[] = [];
  for (let step = 0; step < 70; step++) {
    actions[pick(actions.length)]!();
    // Steps and undo entries needn't match one to one, as a refused rename or deletion changes
    // nothing. That is why states are collected here and looked up later, not paired by number.
    done.push(template());
  }
  const after = template();
  const undone: unknown[] = [];
  // Undo must return false once nothing is left, or this loop wouldn't end. Reaching the first
  // state also requires that the history holds all 70 steps.
  while (book.undo()) undone.push(template());
  expect(template()).toEqual(before);
  // Each state on the way back was one on the way there.
  for (const state of undone.slice(0, -1)) expect(done).toContainEqual(state);
  while (book.redo());
  expect(template()).toEqual(after);
  while (book.undo());
  expect(template()).toEqual(before);
  // The stored template could be right while the bar still shows old tabs, so the page is checked
  // as well.
  expect([...stage.querySelectorAll('[role="tab"]')].map(({ textContent }) => textContent)).toEqual(['Sales', 'Costs']);
});

test('a chart that was moved or deleted comes back, and is stored where it stands', () => {
  const chart = { position: { x: 50, y: 60, w: 300, h: 200 }, chartOption: {}, group: 'A1-B2', type: '1-1' };
  const book = new DesignSheet(stage).designData({
    version: '2.0',
    sheets: [{ name: 'Sales', rows: [], charts: { c1: chart } }],
  });
  books.push(book);
  // Looked up anew at each call, because deleting the chart removes its element and undo puts one
  // back.
  const element = () => stage.querySelector<HTMLElement>('#c1');
  const fire = (type: string, clientX: number, buttons = 1) =>
    (type === 'mousedown' ? element()! : document).dispatchEvent(
      new MouseEvent(type, { bubbles: true, clientX, clientY: 100, buttons }),
    );
  const position = () => (book.getV2Config().sheets[0]!.charts as { c1?: typeof chart }).c1?.position;
  fire('mousedown', 100);
  // A press without a move is a selection and must not leave an empty step in the history.
  fire('mouseup', 100, 0);
  expect(book.history.canUndo).toBe(false);
  fire('mousedown', 100);
  // The mouse goes 40 pixels to the right, so x changes from 50 to 90, both in the stored template
  // and on the page.
  fire('mousemove', 140);
  fire('mouseup', 140, 0);
  expect([position()?.x, element()?.style.left]).toEqual([90, '90px']);
  element()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Delete', bubbles: true }));
  expect([position(), element()]).toEqual([undefined, null]);
  // The first undo brings the chart back at 90, the second one returns it to 50.
  book.sheet.undo();
  book.sheet.undo();
  expect([position(), element()?.style.left]).toEqual([chart.position, '50px']);
});

test('sheets of a file take the place of an empty sheet that is alone, and stand behind all others', () => {
  const book = new DesignSheet(stage).designData({});
  books.push(book);
  const names = () => book.datas.map(({ name }) => name);
  // The empty Sheet1 gives way, so the incoming sheet can keep that name and the formula in Costs
  // still finds it. The next Costs meets a sheet of its name and becomes Costs(1).
  book.addRecords([sheetOf('Sheet1', [['a']]), sheetOf('Costs', [['=Sheet1!A1']])]);
  expect([names(), book.sheet.data.name]).toEqual([['Sheet1', 'Costs'], 'Sheet1']);
  book.addRecords([sheetOf('Costs', [['b']])]);
  expect(names()).toEqual(['Sheet1', 'Costs', 'Costs(1)']);
  while (book.undo());
  expect([names(), book.data.contentRange().eri]).toEqual([['Sheet1'], 0]);
});

test('a report that has nothing yet opens as one empty sheet', () => {
  const book = new DesignSheet(stage).designData({});
  books.push(book);
  expect(book.getV2Config().sheets).toMatchObject([{ name: 'Sheet1', rows: [] }]);
});

test('a report that was enlarged stays so when its next rows come', () => {
  const { book } = open('Sales', 'Costs');
  book.applyZoom(1.5);
  book.loadData([sheetOf('Costs', [[1]]), sheetOf('Sales', [[2]]), sheetOf('New', [[3]])]);
  // Sizes go by name and not by place: Costs is now first and stays at 1, while Sales keeps 1.5 in
  // second place. New has no earlier size and is expected at 1.5 too.
  expect([book.sheet.sheetScale, book.datas.map(({ sheetScale }) => sheetScale)]).toEqual([1, [1, 1.5, 1.5]]);
});

test('each sheet keeps its own size, and new names are free ones', () => {
  const { book, order } = open('Sales', 'Sheet1');
  // The size is rounded to whole percents: 1.504 is kept as 1.5 and shown as 150%.
  book.applyZoom(1.504);
  book.selectSheet(1);
  expect(book.sheet.sheetScale).toBe(1);
  book.selectSheet(0);
  expect([book.sheet.sheetScale, stage.textContent!.includes('150%')]).toEqual([1.5, true]);
  book.addSheet();
  // The check for free names disregards case, so "sales" collides with Sales and gets a number,
  // just as the unnamed sheet before skipped the taken Sheet1.
  book.addSheet('sales');
  expect(order()).toEqual(['Sales', 'Sheet1', 'Sheet2', 'sales(1)']);
});

test('a header filter and a header sort remember which field they stand for', () => {
  const bindObj = { value: 'orders.city', data_type: '3' } as const;
  const header = { text: 'City', icon: [{ icon: 'sort', event: 'sort' as const }] };
  // The data cell stands in row 1 on the screen but carries row 4 as its origin, so the
  // expectations can tell the two apart.
  const book = spreadsheet(stage).loadData(sheetOf('Sheet', [[header], [{ text: 'Rome', bindObj, o_r: 4, o_c: 0 }]]));
  books.push(book);
  // Nothing was filled in, so the handler sets its state without waiting for a confirmation, and
  // the test can read it right after the clicks.
  const click = (kind: string) => book.sheet.trigger('icon-click', book.data.getCell(0, 0)!, 0, 0, kind);
  click('asc');
  click('desc');
  click('filter');
  // A second sort on the same header replaces the first one, so only "desc" is left.
  expect(book.sortCell).toEqual([{ row: 0, col: 0, datacell: { bindObj, o_r: 4, o_c: 0 }, sort: 'desc' }]);
  expect(book.filterCell).toMatchObject({ 'orders.city': { data_type: '3', header_r: 0, o_r: 4 } });
  // A filter that leaves no row must still be found from its header.
  book.loadData(sheetOf('Sheet', [[header]]));
  // With the data row gone, the field comes from the saved filter, found by its header's row and
  // column. The filters are kept by sheet name, so the new sheet must be called Sheet again.
  expect(book.getLinkDataCell(header, 0, 0)).toEqual({ bindObj, o_r: 4, o_c: 0 });
});

test('a sheet that was saved by its designer can only be read in a report that is', () => {
  const [saved] = open('Sales').book.getData();
  // The mode given in the options wins over what the designer stored in the sheet, and the write
  // below has no effect.
  const book = spreadsheet(stage, { mode: 'read' }).loadData(saved!);
  books.push(book);
  book.data.setCellText(0, 0, 'changed');
  expect([book.data.settings.mode, book.data.getCell(0, 0)?.text]).toEqual(['read', 'Sales 1']);
});

test('on a phone the last rows come out from under the buttons, also by the scroll bar', async () => {
  const book = new Spreadsheet(stage, { showPreviewToolbar: false }, { browserType: 'phone' });
  books.push(book);
  book.loadData(
    sheetOf(
      'Sheet',
      Array.from({ length: 60 }, (_, row) => [`${row}`]),
    ),
  );
  const { sheet, data } = book;
  // Far more than 60 rows need, so the sheet stops at its farthest position.
  sheet.scrollBy(0, 10_000);
  const grid = stage.querySelector('.lm-report-sheet-grid')!.getBoundingClientRect();
  // The lower edge of the last row on the screen: the top of the grid, plus the column headers,
  // plus the height of all rows, less what is scrolled away.
  const end = grid.top + data.headers.height + data.rows.axis.total() - data.scroll.y;
  // The two bounds together say that the last row clears the buttons without leaving a larger gap
  // than the 96 pixels reserved for them.
  expect(end).toBeGreaterThan(grid.bottom - 96);
  expect(end).toBeLessThanOrEqual(stage.querySelector('[role="toolbar"]')!.getBoundingClientRect().top);
  const farthest = data.scroll.y;
  sheet.verticalScrollbar.move({ top: 0 });
  stage.querySelector('.lm-report-scrollbar-vertical')!.scrollTop = 10_000;
  // The browser reports scrolling later, so the position is polled. Dragging the bar to its end
  // must reach the same place as scrolling the sheet, to within half a pixel.
  await expect.poll(() => data.scroll.y).toBeCloseTo(farthest, 0);
});

test('a phone gets no toolbar above the sheet', () => {
  // Both strings contain "Linux", so that word alone can't make a phone.
  expect(browserRedirect('Mozilla/5.0 (Linux; Android 14; Pixel 8)')).toBe('phone');
  expect(browserRedirect('Mozilla/5.0 (X11; Linux x86_64) Chrome/156')).toBe('pc');
});
