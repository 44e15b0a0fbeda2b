/*
 * Checks reports whose items stand in several columns, from the arithmetic up to whole sheets. The
 * first tests pin down how many items a page takes, how high it is, how settings are normalized
 * and which slot an item gets. The last two expand sketched sheets and look at the cells, widths
 * and paging that come out.
 */
import { expect, test } from 'vitest';
import { expand, list, shown, sketch, table } from '../fixtures/sketch';
import {
  getAvailablePageHeight,
  getColumnSlot,
  normalizeColumnsRuntimeConfig,
  resolveColumnPageCapacity,
} from './pageCapacity';

/**
 * Two template rows per item and two rows above the region: the expected numbers below rest on
 * these.
 */
const items = { groupRows: [], range: { sr: 3, sc: 0, er: 4, ec: 1 }, count: 25, startRow: 2 };
const paper = { type: 2 };
const page = { staticTemplateHeight: 100, pageLayoutContext: paper };
// The two numbers are the items per column on the first page and on later ones. In "20 rows with
// gaps" an item of two rows needs a third for its gap, except the last: 6 items take 17 of the 18
// rows left on the first page, 7 take all 20 of the next.
test.each<[string, object, number, number]>([
  ['a number of its own', { itemsPerColumn: '10', pageLayoutContext: { type: 1, count: 9 } }, 10, 10],
  ['balanced columns', { count: 3, capacityMode: 'balanced', pageLayoutContext: paper }, 9, 9],
  ['a number of the page', { pageLayoutContext: { pageSize: 7.5 } }, 7, 7],
  [
    '20 rows',
    {
      pageLayoutContext: { type: '1', count: 20 },
      repeatRowHead: { start: 1, end: 2 },
      repeatRowFoot: { start: 9, end: 9 },
    },
    8,
    8,
  ],
  ['20 rows with gaps', { itemGapRows: 1, pageLayoutContext: { type: 1, count: 20 } }, 6, 7],
  ['A4', page, 18, 20],
  ['A4 with gaps', { ...page, itemGapRows: 1 }, 12, 14],
  ['A4 on its side', { ...page, pageLayoutContext: { type: 2, params: { direction: '1' } } }, 13, 15],
  ['a paper of 29.7 cm', { pageLayoutContext: { paper: { params: { unit: 3, width: 21, height: 29.7 } } } }, 20, 20],
  ['a page too small for one item', { pageLayoutContext: { printableHeight: 10 } }, 1, 1],
  ['nothing', { count: 2 }, 13, 13],
])('a column holds as much as %s allows', (_, setting, itemsPerColumn, subsequentItemsPerColumn) => {
  expect(resolveColumnPageCapacity(setting as never, items)).toEqual({ itemsPerColumn, subsequentItemsPerColumn });
});

test('margins and repeated rows take from the height of a page, and a scale gives', () => {
  const padding = { top: { value: 1, unitVal: 3 }, bottom: { value: 10 } };
  const context = { type: 2, params: { padding }, repeatHeaderHeight: 50, footerHeight: 20, scale: 0.5 };
  // The top padding counts as 1 cm, 96 / 2.54 or about 37.8, and the bottom one as 10. The 70 are
  // header and footer, 50 + 20. A scale of 0.5 doubles what is left, to about 2005.
  expect(getAvailablePageHeight(context)).toBeCloseTo((1120.32 - 96 / 2.54 - 10 - 70) * 2, 2);
  expect(getAvailablePageHeight({ height: 500, margins: { top: 20, bottom: 30 } })).toBe(450);
  expect([undefined, {}, { type: 1 }].map(getAvailablePageHeight)).toEqual([0, 0, 0]);
  // What has no print settings is printed with margins of 1 cm.
  expect(getAvailablePageHeight({ type: 2 })).toBeCloseTo(1120.32 - 2 * (96 / 2.54), 2);
});

test('settings of older templates count too', () => {
  expect(normalizeColumnsRuntimeConfig({ columnCount: '3.7', gap: 2, defaultRowHeight: 0 })).toEqual({
    count: 3,
    direction: 'down',
    itemGapRows: 0,
    itemGapCols: 2,
    defaultRowHeight: 25,
  });
  // There has to be at least one column, since expandColumns builds its shapes from this count and
  // looks one up for each item.
  expect([0, 'abc', 0.5].map((count) => normalizeColumnsRuntimeConfig({ count }).count)).toEqual([1, 1, 1]);
});

test('items fill the columns of a page before they go to the next', () => {
  const capacity = { itemsPerColumn: 4, subsequentItemsPerColumn: 5 };
  const slotOf = (item: number, direction: 'down' | 'right' = 'down') =>
    Object.values(getColumnSlot(item, { count: 3, direction }, capacity));
  // Each list holds page, row slot, column slot and the item rows of earlier pages. The first page
  // takes 3 * 4 = 12 items and later ones 15, so item 12 opens the second page after 4 rows, and
  // item 27 the third after 4 + 5 = 9. Running right, item 5 is in row 1, column 2.
  expect([slotOf(5), slotOf(12), slotOf(27), slotOf(5, 'right')]).toEqual([
    [0, 1, 1, 0],
    [1, 0, 0, 4],
    [2, 0, 0, 9],
    [0, 1, 2, 0],
  ]);
});

/**
 * 100 is enough for several pages and an uneven end: the first page takes 18 labels and later ones
 * 21, so the fifth gets the remaining 19.
 */
const addresses = table(`name city\n${Array.from({ length: 100 }, (_, place) => `N${place} C${place}`).join('\n')}`);

test.each(['down', 'right'] as const)('labels that run %s are all there, each once', (direction) => {
  const setting = { count: 3, direction, itemGapCols: 1, itemGapRows: 1, pageLayoutContext: { type: 1, count: 20 } };
  const sheet = sketch(
    { A1: 'Labels', A2: list('name'), A3: list('city'), A4: 'end' },
    {
      groups: [{ range: 'A2:A3' }],
      merges: ['A3:A3'],
      columnsReport: setting,
      columns: [
        { index: 0, width: 200 },
        { index: 1, width: 20 },
      ],
    },
  );
  const record = expand(sheet, addresses);
  const words = shown(record).join(' ').split(' ');
  // A label lost or written twice at a page break shows up here as a count other than 1.
  for (let place = 0; place < 100; place++) {
    for (const word of [`N${place}`, `C${place}`]) expect(words.filter((found) => found === word)).toHaveLength(1);
  }
  expect(shown(record).slice(0, 5)).toEqual([
    'Labels - - - -',
    direction === 'down' ? 'N0 - N6 - N12' : 'N0 - N1 - N2',
    direction === 'down' ? 'C0 - C6 - C12' : 'C0 - C1 - C2',
    '- - - - -',
    direction === 'down' ? 'N1 - N7 - N13' : 'N3 - N4 - N5',
  ]);
  expect(shown(record).at(-1)).toBe('end - - - -');
  // Three cards and two gaps make five columns. A gap takes the width of the template column to
  // the right of the card, here 20.
  expect([0, 1, 2, 3, 4].map((column) => record.cols[column]!.width)).toEqual([200, 20, 200, 20, 200]);
  // Six cards with gaps take 17 of the 19 rows below the title, seven take all 20 rows of a later
  // page. The stride of 3 is two template rows and one gap.
  expect(record.columnsPaging).toEqual({
    itemsPerColumn: 6,
    subsequentItemsPerColumn: 7,
    startRow: 1,
    blockRowStride: 3,
    itemGapRows: 1,
  });
});

test('cards side by side are numbered one after the other', () => {
  const { rows } = expand(
    sketch(
      { A1: list('month'), B1: '=&A1' },
      { groups: [{ range: 'A1:B1' }], columnsReport: { count: 2, direction: 'right' } },
    ),
    table('month\n5\n7\n9'),
  );
  // The months are 5, 7 and 9, so 1, 2 and 3 can only be the positions of the cards. The third
  // card starts the second row.
  const numbers = [rows[0]!.cells[1], rows[0]!.cells[3], rows[1]!.cells[1]].map(
    (cell) => cell!.formulaBinding!.refs[0],
  );
  expect(numbers).toMatchObject([{ value: 1 }, { value: 2 }, { value: 3 }]);
});
