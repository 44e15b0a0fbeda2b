/*
 * Pins down how cells travel by copy, cut, paste and fill, and how a table turns into text and
 * back. Most cases build a DataProxy from rows, set its selection, run one command on it and
 * compare the cells as text. The selection is shared state: commands take their source or target
 * from it, and a successful paste moves it, so the order of the select calls matters. Between copy
 * and paste, the source lives on the clipboard of the DataProxy, not in the selection.
 */
import { expect, test } from 'vitest';
import type { CellArea } from '../../../contracts/sheet';
import { parseRange } from '../../../kernel/cells/addresses';
import { readTable, writeTable } from '../clipboardText';
import { ledger, sheetOf, workbookOf } from '../fixtures';
import { selectionAsText } from './clipboard';
import { DataProxy } from './DataProxy';

/**
 * Indexes count from zero, so "C2" becomes row 1, column 2. The name must parse, since a null
 * result would fail in the destructuring.
 */
function select(data: DataProxy, name: string): void {
  const { sr, sc, er, ec } = parseRange(name)!;
  data.selector.range = { sri: sr, sci: sc, eri: er, eci: ec } satisfies CellArea;
  Object.assign(data.selector, { ri: sr, ci: sc });
}

const open = (rows: readonly (readonly unknown[])[], more = {}) =>
  new DataProxy().setData(sheetOf('Sales', rows, more));
/**
 * Reading moves the selection to the range read. A test that goes on with paste or autofill has to
 * select again first.
 */
const textsOf = (data: DataProxy, name: string) => {
  select(data, name);
  return selectionAsText(data);
};

// The parameters are spread, so each inner array is one row of the table. The last case has an
// empty final row, which survives because every written row ends in a line break.
test.each([
  [['plain', '5"', '"quoted"', 'a\tb', 'line\nline', 'line\r\nline', '😀', '']],
  [['', '', '']],
  [['a'], ['']],
])('cells survive the way over the system clipboard: %j', (...rows) => {
  expect(readTable(writeTable(rows))).toEqual(rows);
});

// A quote counts as quoting when it opens a field and its partner closes that field. In `"x" y`
// text follows the closing quote, and in the unclosed case the partner is missing, so both keep
// their quotes as plain text. A final line break ends the last row without starting another.
test.each([
  [
    'a\tb\r\nc\td\r\n',
    [
      ['a', 'b'],
      ['c', 'd'],
    ],
  ],
  ['a\rb', [['a'], ['b']]],
  ['5"\t"x" y', [['5"', '"x" y']]],
  ['a\n\n', [['a'], ['']]],
  ['"never closed\tb', [['"never closed', 'b']]],
  ['a\t', [['a', '']]],
])('text of another program: %j', (text, rows) => {
  expect(readTable(text)).toEqual(rows);
});

test('a copy fills the selection with whole copies, and its merges with them', () => {
  const data = open([[{ text: 'm', merge: [0, 1] }, '', '', '', '', ''], ['a', 'b'], [], []], { merges: ['A1:B1'] });
  select(data, 'A1:B2');
  data.copy();
  select(data, 'C1:E3');
  expect(data.paste()).toBe(true);
  // The source has 2 by 2 cells and the target 3 by 3, so each side grows to ceil(3 / 2) * 2 = 4
  // and C1:E3 becomes C1:F4. The copies start at C1, E1, C3 and E3, each with its own merge.
  expect(data.selector.range).toEqual({ sri: 0, sci: 2, eri: 3, eci: 5 });
  expect(data.merges.names.toSorted()).toEqual(['A1:B1', 'C1:D1', 'C3:D3', 'E1:F1', 'E3:F3']);
  expect(textsOf(data, 'A1:F4')).toBe('m\t\tm\t\tm\t\na\tb\ta\tb\ta\tb\n\t\tm\t\tm\t\n\t\ta\tb\ta\tb\n');
});

test('a copied cell is marked by its own value, and by those of others as before', () => {
  const marked = (...columns: string[]) => [
    { filter: { logic: 1, params: [{ params: columns.map((column) => ({ column })) }] } },
  ];
  const data = open([[1, { text: '=A1*2', warn: marked('0:1', '0:0') }]]);
  select(data, 'B1');
  data.copy();
  select(data, 'C2');
  data.paste();
  // The condition "0:1" named B1 itself, so in C2 it becomes "1:2". The condition "0:0" names A1,
  // another cell, and stays as it was, although a formula would have moved.
  expect(data.getCell(1, 2)?.warn).toEqual(marked('1:2', '0:0'));
  // The paste left the selection on C2, and autofill takes its source from the selection.
  select(data, 'B1');
  data.autofill({ sri: 0, sci: 2, eri: 0, eci: 2 });
  expect([0, 1, 2].map((column) => data.getCell(0, column)?.warn)).toEqual([
    undefined,
    marked('0:1', '0:0'),
    marked('0:2', '0:0'),
  ]);
});

test.each([
  ['A1', 'A2:A4', '=A1+$B$1', ['=A2+$B$1', '=A3+$B$1', '=A4+$B$1']],
  ['C1', 'D3', '=A1*B$1+Costs!A1', ['=B3*C$1+Costs!B3']],
  ['A1', 'B2', 'A1 is 5', ['A1 is 5']],
])('%s copied into %s: %s goes there as %j', (from, to, text, copies) => {
  const data = open([[], [], [], []]);
  const { sr, sc } = parseRange(from)!;
  data.setCellText(sr, sc, text);
  // The three turns take different ways: replacing whole cells, writing just their text, and
  // filling in a form. Relative references must move alike in all of them.
  for (const [mode, what] of [
    ['design', 'all'],
    ['design', 'text'],
    ['edit', 'all'],
  ] as const) {
    data.settings = { ...data.settings, mode };
    select(data, from);
    data.copy();
    select(data, to);
    expect(data.paste(what)).toBe(true);
    expect(textsOf(data, to).trim().split('\n')).toEqual(copies);
    // Without this the next turn would paste over the copies of this one and could pass without
    // writing anything.
    data.undo();
  }
});

test('source and target may overlap', () => {
  const data = open([[1], [2], [3], ['']]);
  select(data, 'A1:A3');
  data.copy();
  select(data, 'A2');
  data.paste();
  // All source cells are read before the first write. Copying cell by cell from the top would
  // carry the 1 from A1 down through A4.
  expect(textsOf(data, 'A1:A4')).toBe('1\n1\n2\n3\n');
});

test('cut cells take what names them along, also from other sheets', () => {
  const { datas } = workbookOf(
    sheetOf('Sales', [[1, '=A1+A2'], [2, '=SUM(A1:A2)'], []]),
    sheetOf('Costs', [['=Sales!A1', '=Sales!C2']]),
  );
  const [sales, costs] = datas as [DataProxy, DataProxy];
  sales.rows.setHeight(0, 60);
  select(sales, 'A1:A2');
  sales.cut();
  select(sales, 'C2');
  sales.paste();
  expect([1, 2].map((row) => sales.getCellTextOrDefault(row - 1, 1))).toEqual(['=C2+C3', '=SUM(C2:C3)']);
  // The height belongs to the row and stays behind when its cell leaves. A cut can be pasted once,
  // so the clipboard is empty afterwards.
  expect([sales.rows.getHeight(0), sales.getCell(0, 0), sales.clipboard.isClear]).toEqual([60, null, true]);
  expect(textsOf(costs, 'A1:B1')).toBe('=Sales!C2\t=Sales!C2\n');
  sales.undo();
  sales.redo();
  sales.undo();
  expect(sales.getCellTextOrDefault(0, 1)).toBe('=A1+A2');
  // Both formulas read Sales!C2 after the move, but the second one did so from the start. Undo
  // must tell them apart, which works because the replaced cells are remembered instead of being
  // computed backwards.
  expect(textsOf(costs, 'A1:B1')).toBe('=Sales!A1\t=Sales!C2\n');
});

// The number at the end of a text grows by the distance from the source, and leading zeros keep
// their width: 009 gives 010. Filling upwards counts down, so x5 in A4 puts x2 into A1, three rows
// above. Text without a number is repeated.
test.each([
  ['A1', 'A2:A4', 'A1', 'A2 A3 A4'],
  ['A1', 'A2:A4', '=A1+$B$1', '=A2+$B$1 =A3+$B$1 =A4+$B$1'],
  ['A1', 'B1:C1', '=A1', '=B1 =C1'],
  ['A1', 'A2:A3', 'No-009', 'No-010 No-011'],
  ['A1', 'A2:A3', 7, '8 9'],
  ['A1', 'A2:A3', 'v1.5', 'v2.5 v3.5'],
  ['A1', 'A2:A3', 'Jan', 'Jan Jan'],
  ['A1', 'A2:A3', '2024/02/28', '2024/02/29 2024/03/01'],
  ['A4', 'A1:A3', 'x5', 'x2 x3 x4'],
  ['A3', 'A1:A2', 'x1', 'x-1 x0'],
])('%s filled into %s: %s goes on with %s', (from, to, text, filled) => {
  const data = open([[], [], [], []]);
  const { sr, sc } = parseRange(from)!;
  data.setCellText(sr, sc, text);
  const { sr: sri, sc: sci, er: eri, ec: eci } = parseRange(to)!;
  select(data, from);
  data.autofill({ sri, sci, eri, eci });
  expect(
    textsOf(data, to)
      .trim()
      .split(/[\t\n]/)
      .join(' '),
  ).toBe(filled);
});

test('two cells go on as a pair', () => {
  const data = open([[1, 'a'], [2, 'b'], [], [], []]);
  select(data, 'A1:B2');
  data.autofill({ sri: 2, sci: 0, eri: 4, eci: 1 });
  // The pair is repeated in steps of two rows, and each number grows by the distance of its copy:
  // 1 + 2 and 2 + 2, then 1 + 4. The second half of the last copy falls outside the target and is
  // dropped.
  expect(textsOf(data, 'A3:B5')).toBe('3\ta\n4\tb\n5\ta\n');
});

test('in a form nothing changes a locked cell, whichever way it comes', () => {
  const data = open([
    [{ text: 'total', editable: false }, 1],
    ['x', 2],
  ]);
  data.settings = { ...data.settings, mode: 'edit' };
  const messages: string[] = [];
  const tell = (message: string) => messages.push(message);
  select(data, 'B1:B2');
  data.copy();
  select(data, 'A1');
  expect(data.paste('all', tell)).toBe(false);
  expect(data.pasteFromText('1\n2', tell)).toBe(false);
  data.setCellText(0, 0, 'changed');
  data.setSelectedCellAttr('font-bold', true);
  // A1 is locked but may still serve as a source, so A2 turns from "x" into "total".
  data.autofill({ sri: 1, sci: 0, eri: 1, eci: 0 });
  data.insert('row');
  data.delete('column');
  // Cutting the locked A1 leaves the earlier copy of B1:B2 on the clipboard. The paste at B2
  // therefore writes the 1 from B1 there, which the next expectation shows.
  data.cut();
  select(data, 'B2');
  data.paste();
  data.autofill({ sri: 0, sci: 0, eri: 0, eci: 0 });
  expect(textsOf(data, 'A1:B2')).toBe('total\t1\ntotal\t1\n');
  select(data, 'A1:B2');
  data.deleteCell('text');
  expect(textsOf(data, 'A1:B2')).toBe('total\t\n\t\n');
  data.undo();
  select(data, 'B1');
  data.cut();
  select(data, 'A2');
  data.paste();
  expect(textsOf(data, 'A1:B2')).toBe('total\t\n1\t1\n');
  // The text moved but no lock came with it, so A2 and B2 remain writable.
  expect(data.canWrite({ sri: 1, sci: 0, eri: 1, eci: 1 })).toBe(true);
  expect(messages).toEqual(['目标区域包含不可编辑的单元格', '目标区域包含不可编辑的单元格']);
});

test('in a protected form only what the author has opened can be changed, and it stays open', () => {
  const open1 = { text: '1', editable: true };
  const data = open([['title', { ...open1, merge: [0, 1] }], ['sum', open1, { text: '2' }], []], { merges: ['B1:C1'] });
  data.settings = { ...data.settings, mode: 'edit' };
  const writable = () =>
    ['A1', 'B1:C1', 'B2', 'C2', 'B1:C2', 'A3'].filter((name) => {
      const { sr, sc, er, ec } = parseRange(name)!;
      return data.canWrite({ sri: sr, sci: sc, eri: er, eci: ec });
    });
  expect(writable()).toHaveLength(6);
  data.pageProtection = 1;
  expect(writable()).toEqual(['B1:C1', 'B2']);
  select(data, 'B2');
  data.cut();
  select(data, 'B1:C1');
  // The source is one cell and the target a merged one. The write check covers the whole merge,
  // B1:C1, which is open.
  expect(data.paste()).toBe(true);
  select(data, 'A1:C3');
  data.deleteCell('text');
  expect(textsOf(data, 'A1:C3')).toBe('title\t\t\nsum\t\t2\n\t\t\n');
  // Deleting text passes over the closed cells and leaves the open ones their editable mark, so
  // the same two places can be filled in again.
  expect(writable()).toEqual(['B1:C1', 'B2']);
});

test('in a form a text moves between single and merged cells', () => {
  const locked = { text: 'locked', editable: false };
  const data = open(
    [
      [{ text: 'name', merge: [0, 1] }, '', locked],
      ['', locked],
    ],
    { merges: ['A1:B1'] },
  );
  data.settings = { ...data.settings, mode: 'edit' };
  const move = (from: string, to: string) => {
    select(data, from);
    data.cut();
    select(data, to);
    expect(data.paste()).toBe(true);
    return textsOf(data, 'A1:B2');
  };
  // The merged source counts as its first cell alone. Taken as two columns, it would reach B2,
  // which is locked, and the paste would be refused.
  expect(move('A1:B1', 'A2')).toBe('\t\nname\tlocked\n');
  expect(move('A2', 'A1:B1')).toBe('name\t\n\tlocked\n');
});

test('a paste over a part of a merge is refused, and text never goes under one', () => {
  const data = open(
    [
      [{ text: 'm', merge: [1, 1] }, '', 'a'],
      ['', '', 'b'],
    ],
    { merges: ['A1:B2'] },
  );
  let message = '';
  select(data, 'C1:C2');
  data.copy();
  select(data, 'B1');
  expect(data.paste('all', (text) => (message = text))).toBe(false);
  expect(message).toBe('不能粘贴到合并单元格的一部分');
  select(data, 'A1:B2');
  // A single text is checked against the whole selection, here the complete merge. Checked against
  // A1 alone, it would cut the merge and be refused.
  expect(data.pasteFromText('new')).toBe(true);
  expect(data.pasteFromText('x\tunder\n\tunder')).toBe(true);
  expect([data.getCellTextOrDefault(0, 0), data.getCell(0, 1)?.text, data.getCell(1, 1)?.text]).toEqual([
    'x',
    undefined,
    undefined,
  ]);
});

test('rows on demand are copied as they show, and an edit takes only its own row out of them', () => {
  const provider = ledger(1_000_000);
  const data = new DataProxy('Ledger').setData({ ...sheetOf('Ledger', []), cols: { len: 3 }, rowProvider: provider });
  data.setCellText(900_000, 1, 'changed');
  // Names count rows from one and indexes from zero, so the changed row 900,000 is the middle one
  // of these three.
  select(data, 'A900000:B900002');
  data.copy();
  expect(textsOf(data, 'A900000:B900002')).toBe('899999\ttext 899999\n900000\tchanged\n900001\ttext 900001\n');
  select(data, 'A1');
  expect(data.paste()).toBe(true);
  expect(data.getCellTextOrDefault(1, 1)).toBe('changed');
  data.insert('row');
  data.delete('row');
  // Five keys for a million rows show that the rows of the provider are not stored by copying,
  // inserting or deleting.
  expect([data.rows.len, Object.keys(data.rows.getData()).length]).toEqual([1_000_000, 5]);
  data.undo();
  expect(data.getCellTextOrDefault(1, 1)).toBe('text 1');
  expect(data.rowProvider).toBe(provider);
});
