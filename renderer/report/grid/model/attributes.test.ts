/*
 * Checks how choices made for a selection reach the sheet: borders, styles, totals, merges and
 * typed text, with undo. Most tests start from an empty sheet of five by five cells with one
 * merge, apply a choice through DataProxy, and read cells or the selector back. Later calls in a
 * test build on what earlier ones left.
 */
import { expect, test } from 'vitest';
import { parseRange } from '../../../kernel/cells/addresses';
import { sheetOf } from '../fixtures';
import type { BorderChoice } from './borders';
import { DataProxy } from './DataProxy';

function open(selected: string) {
  const cells = Array.from({ length: 5 }, () => ['', '', '', '', '']);
  const data = new DataProxy().setData(sheetOf('Sales', cells, { merges: ['D4:E5'] }));
  data.changeData(() => {
    data.rows.getCellOrNew(3, 3).merge = [1, 1];
  });
  const { sr, sc, er, ec } = parseRange(selected)!;
  data.selector.set(sr, sc);
  data.selector.range = { sri: sr, sci: sc, eri: er, eci: ec };
  return data;
}

/** Which sides each cell has: "t" top, "r" right, "b" bottom, "l" left. */
const sides = (data: DataProxy) =>
  Array.from({ length: 5 }, (_, ri) =>
    Array.from({ length: 5 }, (__, ci) => {
      // The key alone counts, not its value: a side left behind with the style "none" would still
      // show here.
      const border = data.getCellStyle(ri, ci)?.border ?? {};
      return ['top', 'right', 'bottom', 'left'].map((side) => (side in border ? side[0] : '')).join('') || '-';
    }).join(' '),
  );

// D4:E5 counts as one cell: D4 takes all four sides, E4, D5 and E5 none, while D3 and E3 above
// each get a bottom. Nothing lies right of column E or below row 5 to share a line with.
test.each<[string, BorderChoice['mode'], string[]]>([
  ['B2:C3', 'outside', ['- b b - -', 'r tl tr l -', 'r bl rb l -', '- t t - -', '- - - - -']],
  ['B2:C3', 'inside', ['- - - - -', '- rb bl - -', '- tr tl - -', '- - - - -', '- - - - -']],
  ['B2:C3', 'horizontal', ['- - - - -', '- b b - -', '- t t - -', '- - - - -', '- - - - -']],
  ['B2:C3', 'vertical', ['- - - - -', '- r l - -', '- r l - -', '- - - - -', '- - - - -']],
  ['A1:A2', 'left', ['l - - - -', 'l - - - -', '- - - - -', '- - - - -', '- - - - -']],
  ['D4:E5', 'all', ['- - - - -', '- - - - -', '- - - b b', '- - r trbl -', '- - r - -']],
])('the borders %s, %s belong to both cells beside each line', (selected, mode, expected) => {
  const data = open(selected);
  data.setSelectedCellAttr('border', { mode, style: 'thin', color: '#000' });
  expect(sides(data)).toEqual(expected);
  data.setSelectedCellAttr('border', { mode: 'none', style: 'thin', color: '#000' });
  expect(sides(data).join(' ').replaceAll(' ', '')).toMatch(/^-+$/);
});

test('one choice for many cells changes their styles, not those of others that looked the same', () => {
  const data = new DataProxy().setData(
    sheetOf('Sales', [[{ text: 'a', styleRef: 0 }, { text: 'b', styleRef: 0 }, { text: 'c' }]], {
      styles: [{ font: { size: 12 }, color: 'red' }],
    }),
  );
  data.selector.set(0, 0);
  data.setSelectedCellAttr('font-bold', true);
  data.setSelectedCellAttr('underline', true);
  data.setSelectedCellFormat({ decimal: 2 });
  // This is no style key, so it lands on the cell itself and the style compared below lacks it.
  data.setSelectedCellAttr('editable', false);
  expect(data.getCellStyle(0, 0)).toEqual({
    font: { size: 12, bold: true },
    color: 'red',
    underline: true,
    format: { decimal: 2 },
  });
  expect([data.getCellStyle(0, 1), data.getCell(0, 0)?.editable]).toEqual([
    { font: { size: 12 }, color: 'red' },
    false,
  ]);
  // C1 has no style yet: the size gives it a new one, and the colour then makes that equal to
  // style 0.
  data.selector.set(0, 2);
  data.setSelectedCellAttr('font-size', 12);
  data.setSelectedCellAttr('color', 'red');
  // An equal style is not stored twice.
  expect(data.getCell(0, 2)?.styleRef).toBe(0);
});

// The total of B2:B5 goes to B6, one row past the sheet's five, so the sheet has to grow first.
test.each([
  ['B2:B5', [['B6', '=SUM(B2:B5)']]],
  [
    'B2:C3',
    [
      ['B4', '=SUM(B2:B3)'],
      ['C4', '=SUM(C2:C3)'],
    ],
  ],
  ['B2:D2', [['E2', '=SUM(B2:D2)']]],
  ['B2', [['B2', '=SUM()']]],
])('the total of %s', (selected, totals) => {
  const data = open(selected);
  data.setSelectedCellAttr('formula', 'SUM');
  for (const [name, formula] of totals) {
    const { sr, sc } = parseRange(name!)!;
    expect(data.getCellTextOrDefault(sr, sc)).toBe(formula);
  }
});

test('a selected column stays the only one, also under a title that reaches over others', () => {
  const data = open('A1:C1');
  data.merge();
  data.selector.set(-1, 1);
  const { range } = data.selector;
  data.setSelectedCellAttr('font-bold', true);
  expect(data.selector.range).toEqual(range);
});

test('what is typed after cells were merged or have gone stands in a cell that shows', () => {
  const data = open('A1');
  data.selector.set(2, 1);
  // The selection runs backwards, from B3 up to A1, yet the text must land in A1, the cell that
  // the merge shows.
  data.selector.setEnd(0, 0);
  data.merge();
  data.setSelectedCellText('merged', 'finished');
  expect(data.getCell(0, 0)?.text).toBe('merged');
  data.unmerge();
  // The undo merges A1:B3 again and hides B2, so the selection has to move to A1 and span the
  // merge.
  data.selector.set(1, 1);
  data.undo();
  expect([data.selector.ri, data.selector.ci, data.selector.range]).toEqual([0, 0, { sri: 0, sci: 0, eri: 2, eci: 1 }]);
  // Index 4 is the last of five rows; once it is gone, the selection falls back to 3.
  data.selector.set(4, 0);
  data.delete('row');
  expect([data.rows.len, data.selector.range.eri, data.selector.ri]).toEqual([4, 3, 3]);
});
