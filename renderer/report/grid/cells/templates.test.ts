/*
 * Checks how page numbers and parameters take the place of their tokens: in plain text, in
 * formulas that are then calculated, and in the cell lists behind $page(. Both tables share one
 * set of values; the formula table adds two parameters to it.
 */
import { expect, test } from 'vitest';
import '../../formula';
import { sheetOf, workbookOf } from '../fixtures';
import { shownText } from './cellText';
import { hasTemplate, new_templateFun, rewritePageFormula } from './templates';

const $PARAM = [
  { name: 'r', showName: 'Region', value: 'East' },
  { name: 'a', showName: 'Amount', value: { start: '5', end: '20' } },
];
const values = { TOTAL_PAGE: 9, CUR_PAGE: 3, $PARAM };

test.each([
  ['Page $$CUR_PAGE() of $TOTAL_PAGE()', 'Page 3 of 9'],
  ['$$TOTAL_PAGE, $(CUR_PAGE)', '9, 3'],
  ['$PARAM(Region)$PARAM(City)!', 'East!'],
  ['$PARAM(Amount)', '5,20'],
  ['$TOTAL_PAGE costs 5$', '$TOTAL_PAGE costs 5$'],
])('%s reads %s', (text, expected) => {
  expect(new_templateFun(text, values)).toBe(expected);
  expect(hasTemplate(text)).toBe(text !== expected);
});

test.each([
  ['="Page "&$CUR_PAGE()&"/"&$$TOTAL_PAGE', 'Page 3/9'],
  ['=$CUR_PAGE()*A1', '15'],
  ['="of $PARAM(Region)"&A1', 'of East5'],
  ['=$PARAM(Code)', '007'],
  // What a reader has typed is a text, whatever it looks like.
  ['="<"&$PARAM(Quote)&"$PARAM(Quote)>"', '<"&A1&""&A1&">'],
])('the formula %s gives %s', (formula, expected) => {
  const data = workbookOf(sheetOf('Sheet', [[5, formula]])).datas[0]!;
  // Number would turn 007 into 7, so it goes in as a quoted text. The quotes of the other value
  // are doubled, so its A1 is never read as a cell.
  const more = ['007', '"&A1&"'].map((value, place) => ({ name: 'x', showName: ['Code', 'Quote'][place], value }));
  const templates = () => ({ ...values, $PARAM: [...$PARAM, ...more] });
  expect(shownText(data, data.getCell(0, 1)!, 0, 1, undefined, templates).text).toBe(expected);
});

test('a total of a page takes in its last row, and nothing where the page has none', () => {
  const templateRowOf = (row: number) => (row >= 12 && row <= 19 ? 2 : 1);
  // A3 is row 2 from 0, the origin of rows 12 to 19. The first page shows 17 to 19 of them,
  // written from 1 as A18 to A20.
  const page = (sri: number, eri: number) => rewritePageFormula('=SUM($page(A3))+B1', { sri, eri, templateRowOf });
  expect(page(17, 19)).toBe('=SUM($page(A18,A19,A20))+B1');
  expect(page(0, 5)).toBe('=SUM($page())+B1');
});
