/*
 * These tests check what a click on a linked cell does and how a template sheet is turned into the
 * form of the older pipeline. For links, a small cross table is built with recorders in place of
 * opening addresses, showing sheets and triggering events, so each test compares plain lists. The
 * values sent along come from the cell's row and from the header cells above it, told apart by
 * their template rows. The conversion is checked on one sheet with a data group, whose settings
 * end up on its first range and as icons on its header cells.
 */
import { expect, test } from 'vitest';
import type { CellLink, SheetCell } from '../../../contracts/sheet';
import { sheetOf } from '../fixtures';
import { createDefaultDataGroup } from '../groups/dataGroup';
import { DataProxy } from '../model/DataProxy';
import { getCellDict, linksEvent } from './cellLinks';
import { converters } from './converters';

/**
 * The third argument is the template row that the cell was made from. Cells with an equal one are
 * repetitions of the same row, not headers of each other.
 */
const data = (field: string, text: string | number, o_r: number): SheetCell => ({
  text,
  o_r,
  o_c: 0,
  bindObj: { value: `orders.${field}`, data_type: '3' },
});

/** A cross table: the year heads its column, the quarter below it is merged, and each row has a customer. */
function report() {
  // Every call of report() makes new recorders, so no test sees the clicks of another.
  const opened: string[][] = [];
  const openAddress = (address: string, target = '') => opened.push([address, target]);
  const sheet = new DataProxy('Sales', 0, { openAddress }).setData(
    sheetOf(
      'Sales',
      [
        ['Customers', data('year', 2024, 0)],
        ['', { ...data('quarter', 'Q1', 1), merge: [0, 1] }],
        [data('customer', 'A&B=1 ?', 2), data('amount', 5, 2)],
        [data('customer', 'C', 2), { ...data('amount', 7, 2), PenetrateDict: { 'orders.year': 1999 } }, 'plain'],
      ],
      { merges: ['B2:C2'] },
    ),
  );
  const events: unknown[][] = [];
  const shown: string[] = [];
  const workbook = {
    sheet: { data: sheet, trigger: (...event: unknown[]) => events.push(event) },
    showSheet: (name: string) => shown.push(name),
  };
  const click = (link: Partial<CellLink>, ri: number, ci: number) =>
    linksEvent(link as CellLink, sheet.getCell(ri, ci)!, workbook, ri, ci);
  return { sheet, click, opened, events, shown };
}

test('the values around a data cell are those of its row and of the headers above it', () => {
  const { sheet } = report();
  const dict = (ri: number, ci: number) => getCellDict(ri, ci, sheet.getCell(ri, ci)!, sheet);
  expect(dict(2, 1)).toEqual({
    'orders.year': 2024,
    'orders.quarter': 'Q1',
    'orders.customer': 'A&B=1 ?',
    'orders.amount': 5,
  });
  // The cell's own 1999 replaces the 2024 of the header. Row 2 comes from the same template row as
  // row 3 and is passed over on the way up.
  expect(dict(3, 1)).toMatchObject({ 'orders.year': 1999, 'orders.customer': 'C' });
  // Nothing lies above the first row, and "Customers" shows no field, so only the year beside it
  // is found.
  expect(dict(0, 0)).toEqual({ 'orders.year': 2024 });
});

/**
 * With type 1 the value names a field to look up, here "A&B=1 ?" from the clicked row; with type 2
 * it is taken as it stands.
 */
const field = { key: 'who', type: 1, value: 'orders.customer' };
// A parameter with neither key nor value is dropped, and so is a field that has no value; if none
// remain, the address gets no question mark. Parameters join an existing query with "&" and go
// before the hash.
test.each<[string, object[], string]>([
  ['https://a.b/c', [{ key: '', type: 2, value: '' }, field], 'https://a.b/c?who=A%26B%3D1%20%3F'],
  [
    'https://a.b/c?x=1',
    [{ key: 'a b', type: 2, value: 'ü' }, field],
    'https://a.b/c?x=1&a%20b=%C3%BC&who=A%26B%3D1%20%3F',
  ],
  ['https://a.b/c#part', [{ key: 'a', type: 2, value: '1' }], 'https://a.b/c?a=1#part'],
  ['https://a.b/c', [{ key: 'none', type: 1, value: 'orders.unknown' }], 'https://a.b/c'],
])('the address %s with its parameters', (url, params, address) => {
  const { click, opened } = report();
  click({ type: 2, url, openType: 1, params } as Partial<CellLink>, 2, 1);
  click({ type: 2, url, openType: 2, params: [] }, 2, 1);
  // 7 has no target, so this click opens nothing and two entries remain.
  click({ type: 2, url, openType: 7, params: [] }, 2, 1);
  expect(opened).toEqual([
    [address, '_blank'],
    [url, '_self'],
  ]);
});

test('links to sheets, to reports, and to nothing', () => {
  const { click, opened, events, shown } = report();
  // The sheet is already the one shown, so no switch is asked for.
  click({ type: 3, url: 'Sales' }, 2, 1);
  click({ type: 3, url: 'Costs' }, 2, 1);
  // An event alone is no link: without an address or a report the click ends before anything is
  // triggered.
  click({ type: 1, event: 'penetrate' }, 2, 1);
  const drill = { reportId: 5, event: 'penetrate' };
  click(drill, 3, 0);
  expect([shown, opened]).toEqual([['Costs'], []]);
  // The year 1999 is missing because it belongs to the amount cell, and the click is on the
  // customer beside it.
  const values = { 'orders.customer': 'C', 'orders.amount': 7 };
  expect(events).toEqual([['penetrate', drill, values]]);
  events.length = 0;
  // Without a name of its own the link triggers "penetrate" once; with another name it triggers
  // both, "penetrate" first.
  for (const event of [undefined, 'open_customer']) click({ reportId: 5, event }, 2, 1);
  expect(events.map(([event]) => event)).toEqual(['penetrate', 'penetrate', 'open_customer']);
});

test('a template sheet for the older pipeline, which stays as it is itself', () => {
  // The second range has neither indexes nor a position, and its label isn't read as one. Its size
  // then comes from the heads: three rows and two columns give eri 2 and eci 1.
  const group = {
    ...createDefaultDataGroup('分组1'),
    filter: [{ logic: 1, params: [] }],
    group: { type: 1, manger: [{ position: 'A2:B3', label: 'A2-B3' }, { label: 'D1-D2' }] },
    header: {
      open: true,
      range: '',
      columns: [
        { column: 'A2', type: [2, 1] },
        { column: 'B2', type: [] },
      ],
    },
  };
  const SheetData = {
    print: { paper: 1 },
    rowHead: [{ row: 0, height: 30 }, { row: 1 }, { row: 2 }],
    columnHead: [{ column: 0, width: 70 }, { column: 1 }],
    dataGroupConfig: [group],
    cellConfig: [
      { row: 1, column: 0, value: 'Region', secret: 1 },
      { row: 1, column: 1, value: 'City' },
      { row: 2, column: 0, value: 'orders.region', type: 2, dataConfig: { value: 'orders.region', order: 1, more: 2 } },
    ],
  };
  const before = structuredClone(SheetData);
  const option = converters({ name: 'Sales', SheetData });
  expect(option).toMatchObject({
    name: 'Sales',
    print: { paper: 1 },
    RowHead: [{ Row: 0, height: 30 }, { Row: 1 }, { Row: 2 }],
    ColumnHead: [{ Column: 0, width: 70 }, { Column: 1 }],
    GroupConfig: [
      { sri: 1, sci: 0, eri: 2, eci: 1, no_agg: false, filter: group.filter, repeat: { isRepeat: false } },
      // Without a place of its own a range is the whole sheet.
      { sri: 0, sci: 0, eri: 2, eci: 1 },
    ],
  });
  // Row 1, column 0 is A2, whose types 2 and 1 give "sort" and "filter" in that order. B2 lists no
  // types and A3 has no header entry, so neither gets an icon. The keys "secret" and "more" have
  // no older name and are left out.
  expect(option.CellConfig).toEqual([
    { Row: 1, Column: 0, Value: 'Region', icon: ['sort', 'filter'].map((icon) => ({ icon, event: icon })) },
    { Row: 1, Column: 1, Value: 'City' },
    { Row: 2, Column: 0, Value: 'orders.region', Type: 2, DataConfig: { value: 'orders.region', Order: 1 } },
  ]);
  expect(SheetData).toEqual(before);
  // For a design the data groups are not read, and this sheet has no groupConfig of its own.
  expect(converters({ name: 'Sales', SheetData }, true)).not.toHaveProperty('GroupConfig');
});
