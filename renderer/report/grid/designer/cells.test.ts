/*
 * Runs the designer's cell helpers on a real DataProxy and checks what they leave in its cells,
 * and which fields they read out of them. Each call of design() builds a new sheet, so undo steps
 * don't carry over between tests. Helpers that work on a selection get a bare workbook around the
 * same data, so a test selects first and then calls them. The browser names at the end need no
 * sheet.
 */
import { expect, test } from 'vitest';
import type { CellBinding, CellLink } from '../../../contracts/sheet';
import { sheetOf } from '../fixtures';
import { DataProxy } from '../model/DataProxy';
import { BrowserType } from './browserType';
import {
  createColumns,
  dataCell,
  getCellType,
  getDataCell,
  getRangeDataCells,
  getRangeNCells,
  isMergeCell,
  rangeSetCell,
  setCellStyle,
  showCellStyle,
} from './cells';
import { getLinkCellStyle, getRenderLinkStyle, saveCellLinks } from './links';

const amount: CellBinding = {
  source: 'orders',
  field: 'amount',
  role: 'measure',
  aggregate: 'avg',
  fieldType: 'number',
};
const city: CellBinding = { value: 'orders.city', role: 'dimension', fieldType: 'text' };

/**
 * Row 0 has a number field, a text field bound by value alone, and a plain text; column 3 and row
 * 1 start without cells. The first and third cell share style 0.
 */
function design() {
  const data = new DataProxy('Sales').setData(
    sheetOf(
      'Sales',
      [
        [
          { text: '', binding: amount, styleRef: 0 },
          { text: '', binding: city },
          { text: 'plain', styleRef: 0 },
        ],
        [],
      ],
      {
        styles: [{ color: 'red', font: { size: 12 } }],
        cols: { len: 4 },
      },
    ),
  );
  const workbook = { sheet: { data, trigger: () => undefined } };
  const select = (sri: number, sci: number, eri = sri, eci = sci) => {
    data.selector.set(sri, sci);
    data.selector.range = { sri, sci, eri, eci };
  };
  return { data, workbook, select };
}

test('a binding reaches bound cells only, with the aggregate of their type', () => {
  const { data } = design();
  const range = { sri: 0, sci: 0, eri: 1, eci: 3 };
  // With judge on, the key aggregate only has to be present, even as undefined, for the field type
  // to decide: number turns avg into sum, text gets max.
  rangeSetCell(range, data, { binding: { role: 'measure', aggregate: undefined } }, true);
  const bindings = [0, 1, 2, 3].map((ci) => data.getCell(0, ci)?.binding);
  expect(bindings).toEqual([
    { ...amount, aggregate: 'sum' },
    { ...city, role: 'measure', aggregate: 'max', source: 'orders', field: 'city' },
    undefined,
    undefined,
  ]);
  rangeSetCell(range, data, { binding: { role: 'detail' } });
  expect(data.getCell(0, 0)?.binding).not.toHaveProperty('aggregate');
  // Each rangeSetCell is one step, however many cells it wrote, so two undos lead back to avg.
  data.undo();
  data.undo();
  expect(data.getCell(0, 0)?.binding).toEqual(amount);
});

test('a style change of one of two cells that share a style leaves the other as it was', () => {
  const { data } = design();
  // The merged style goes in through addStyle and only this cell's styleRef moves to it, so size
  // 12 stays beside bold and the other cell keeps its look.
  rangeSetCell({ sri: 0, sci: 0, eri: 0, eci: 0 }, data, { style: { font: { bold: true } } });
  expect(data.getCellStyle(0, 0)).toEqual({ color: 'red', font: { size: 12, bold: true } });
  expect(data.getCellStyle(0, 2)).toEqual({ color: 'red', font: { size: 12 } });
});

test('a diagonal header takes the place of text and data, a picture only that of text', () => {
  const { data } = design();
  const one = (ci: number) => ({ sri: 0, sci: ci, eri: 0, eci: ci });
  rangeSetCell(one(0), data, { valueType: 'image', text: 'a.png' });
  rangeSetCell(one(2), data, { valueType: 'image', text: 'a.png' });
  expect([data.getCell(0, 0)?.text, data.getCell(0, 2)?.text]).toEqual(['', 'a.png']);
  rangeSetCell(one(0), data, { slash: { text: 'a|b' } });
  expect(data.getCell(0, 0)).toMatchObject({ text: '', binding: null, editable: true, slash: { text: 'a|b' } });
});

test('what the first selected cell is', () => {
  const { data, workbook, select } = design();
  const type = () => getCellType(workbook);
  select(0, 0);
  expect(type()).toMatchObject({ type: 2, dataType: 'number', expansion: 'none', binding: amount, valueType: null });
  expect(dataCell(workbook)).toBe(true);
  // No cell exists here, so the type falls back to 6, and the dialog gets null instead of an empty
  // object.
  select(1, 3);
  expect(type()).toEqual({ type: 6, dataType: 'text', expansion: 'none', binding: null, valueType: null });
  expect(showCellStyle({ spreadSheet: workbook }, '数值')).toBe(null);
  data.setCellConfig(1, 3, { expandDown: true, valueType: 12, barCodeType: 0 });
  expect(type()).toMatchObject({ expansion: 'down', dataType: null, valueType: 'barcode' });
  expect(showCellStyle({ spreadSheet: workbook }, '条形码')).toEqual({ barCodeType: 1 });
  select(0, 0, 0, 2);
  expect([isMergeCell(workbook), dataCell(workbook)]).toEqual([false, false]);
  // Before the merge all three cells had to show data, and the plain one doesn't. Afterwards only
  // the first cell is asked, and it is bound.
  data.merge();
  expect([isMergeCell(workbook), dataCell(workbook)]).toEqual([true, true]);
});

test('a format dialog writes what it showed, to all selected cells', () => {
  const { data, workbook, select } = design();
  select(0, 2, 1, 2);
  setCellStyle({ name: '数值', style: { decimal: 2 } }, workbook);
  expect([data.getCellStyle(0, 2)?.format, data.getCellStyle(1, 2)?.format]).toEqual([{ decimal: 2 }, { decimal: 2 }]);
  expect(showCellStyle({ spreadSheet: workbook }, '数值')).toEqual({ decimal: 2 });
  setCellStyle({ name: '二维码', style: { codeType: 0 } }, workbook);
  expect(data.getCell(1, 2)).toMatchObject({ valueType: 'qrcode', codeType: 1 });
  // The toolbar only says what it chose last.
  rangeSetCell(data.selector.range, data, { element: 'text' });
  // Only element was written, so the cell still holds valueType qrcode; the kind follows element
  // here.
  expect(getCellType(workbook)).toMatchObject({ valueType: null });
});

test('what is typed over a field takes its place', () => {
  const { data } = design();
  const { binding } = data.getCell(0, 0)!;
  // Text that spells source.field, here orders.amount, leaves the binding in place; any other text
  // removes it.
  data.setCellText(0, 0, `${binding!.source}.${binding!.field}`);
  expect(data.getCell(0, 0)?.binding).toEqual(binding);
  data.setCellText(0, 0, 'Total');
  expect(data.getCell(0, 0)?.binding).toBeUndefined();
  data.undo();
  expect(data.getCell(0, 0)?.binding).toEqual(binding);
});

test('fields of a sheet and of datasets', () => {
  const { data } = design();
  expect(getDataCell(data)).toEqual([
    { label: 'orders.amount', name: 'orders.amount', value: '0:0', data_type: 2 },
    { label: 'orders.city', name: 'orders.city', value: '0:1', data_type: 3 },
  ]);
  // The city binding has a value but no field, so its cell is listed with the plain one. Column 3
  // has no cell and appears in neither list.
  const ranges = [{ sri: 0, sci: 0, eri: 0, eci: 3 }];
  const columns = (cells: { col: number }[]) => cells.map(({ col }) => col);
  expect([columns(getRangeDataCells(ranges, data)), columns(getRangeNCells(ranges, data))]).toEqual([[0], [1, 2]]);
  // Dataset a is read from its columns, b from the types in its first row, and c has no row to
  // read and adds nothing.
  expect(
    createColumns([
      { name: 'a', columns: [{ name: '金额', value: 'amount', data_type: 2 }] },
      { name: 'b', response_data: [{ x: 1, y: 'text' }] },
      { name: 'c', response_data: [] },
    ]),
  ).toEqual([
    { name: 'a.金额', value: 'a.amount', data_type: 2 },
    { name: 'b.x', value: 'b.x', data_type: 'number' },
    { name: 'b.y', value: 'b.y', data_type: 'text' },
  ]);
});

test('cells with links look like links, unless their author chose another look', () => {
  const { data, workbook, select } = design();
  const link: CellLink = { type: 3, url: 'Costs', openType: 1, params: [] };
  const styled = { event: 'penetrate', style: { open: true, color: 'green' } } as CellLink;
  select(0, 2);
  saveCellLinks(workbook, [link]);
  expect(data.getCell(0, 2)?.links).toEqual([link]);
  expect(data.getCellStyle(0, 2)).toMatchObject({ underline: true, font: { size: 12 } });
  expect(getLinkCellStyle([link, styled])).toEqual({ color: 'green', underline: true });
  expect(getRenderLinkStyle({ links: [link] }, { color: 'red' })).toEqual({ underline: true });
  // Removing the links overwrites their look with an empty colour and false; the keys stay in the
  // style.
  saveCellLinks(workbook, []);
  expect(data.getCellStyle(0, 2)).toMatchObject({ color: '', underline: false });
});

// Chrome's agent also names Safari, so Chrome has to be looked for before Safari is settled on.
// Only IE gets a version; for the others num repeats the name.
test.each([
  ['Mozilla/5.0 (compatible; MSIE 9.0; Windows NT 6.1)', { name: 'IE', num: '9.0' }],
  ['Mozilla/5.0 Gecko/20100101 Firefox/128.0', { name: 'FF', num: 'FF' }],
  ['Mozilla/5.0 Chrome/128.0 Safari/537.36', { name: 'Chrome', num: 'Chrome' }],
  ['Mozilla/5.0 Version/17 Safari/605', { name: 'Safari', num: 'Safari' }],
  ['curl/8', undefined],
])('%s', (agent, browser) => {
  expect(BrowserType(agent)).toEqual(browser);
});
