/*
 * Checks for which report layouts `sharedNames` returns a masked column whose names repeat. Each
 * case gives groups and template rows, from which `shared` builds a config of one sheet and a
 * matching dataset. The same layout then runs again with two different names, where nothing may be
 * returned.
 */
import { expect, test } from 'vitest';
import type { TemplateCell, TemplateGroup } from '../../../contracts/reportTemplate';
import { sharedNames } from './sharedNames';

const cell = (col: number, field: string, more: Partial<TemplateCell> = {}): TemplateCell => ({
  ...{ col, expandDown: true },
  binding: { source: 'orders', field, role: field === 'amount' ? 'measure' : 'dimension' },
  ...more,
});
const line = [cell(0, 'city'), cell(1, 'customer'), cell(2, 'amount')];
const across = [cell(1, 'customer', { expandDown: false, expandRight: true })];
const total = { cells: [{ col: 0, text: 'Total' }, { col: 2 }] };

/**
 * By default both rows carry the same masked name: one distinct value in two rows, so the column
 * counts as repeated.
 */
function shared(groups: TemplateGroup[], rows: { cells: TemplateCell[] }[], customers = ['王*', '王*']) {
  const sheets = [{ name: 'S', groups, rows: rows.map((row, index) => ({ index, ...row })) }];
  // City is null in both rows and some layouts group by it, yet no case expects it in the result:
  // its kind of mask doesn't count.
  const masked_columns = { customer: { mask_type: 'masking_rule' }, city: { mask_type: 'col_permission' } };
  const data = customers.map((customer) => [null, customer, 5]);
  const response_data = { columns: ['city', 'customer', 'amount'], data, masked_columns };
  return sharedNames({ version: '2.0', sheets }, [{ name: 'orders', response_data }]);
}

const list = { noAggregate: true };
test.each<[string, TemplateGroup[], { cells: TemplateCell[] }[], boolean]>([
  ['added up by name', [{ range: 'A1:C1' }], [{ cells: line }], true],
  ['listed one by one', [{ range: 'A1:C1', ...list }], [{ cells: line }], false],
  ['listed without any group', [], [{ cells: line }], false],
  ['listed with subtotals', [{ range: 'A1:C3', ...list }], [{ cells: line }, total, total], true],
  [
    'listed in the group of their city',
    [{ range: 'A1:C1', children: [{ range: 'B1:C1', ...list }] }],
    [{ cells: line }],
    false,
  ],
  [
    'around the list of their orders',
    [{ range: 'A1:C1', children: [{ range: 'C1:C1', ...list }] }],
    [{ cells: line }],
    true,
  ],
  [
    'across a table',
    [{ range: 'A1:C2' }],
    [{ cells: across }, { cells: [line[0]!, cell(1, 'amount', { expandRight: true })] }],
    true,
  ],
  [
    'each with a page of its own',
    [{ range: 'A1:C1', ...list, repeat: { isRepeat: true, repeatKey: 'customer' } }],
    [{ cells: line }],
    true,
  ],
])('masked names that are %s', (_, groups, rows, areShared) => {
  expect(shared(groups, rows)).toEqual(areShared ? ['customer'] : []);
  // Two different names in two rows: nothing repeats, so the result is empty whatever the layout.
  expect(shared(groups, rows, ['王*', '李*'])).toEqual([]);
});
