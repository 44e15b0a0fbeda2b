/*
 * Pins down how a fresh reading of a source is joined with the user's columns, and how columns are
 * then matched to the fields of a target table.
 */
import { expect, test } from 'vitest';
import type { EtlColumn } from '../../../../contracts/jobs';
import { mapColumns, mergeColumns } from './columns';

const column = (o_name: string, more: Partial<EtlColumn> = {}): EtlColumn => ({
  o_name,
  name: o_name,
  data_type: 3,
  produce_type: 1,
  ...more,
});
const extended = (o_name: string) => column(o_name, { produce_type: 4, default_value: 'x' });

test('a look at the source keeps types, titles and extended columns, and drops what is gone', () => {
  const present = [column('金额', { name: 'amount', data_type: 2 }), column('旧'), extended('批次'), extended('来源')];
  // The list mixes bare names with records, and has a duplicate and an empty name, which are both
  // skipped. The bare '来源' counts as an ordinary column, so it replaces the extended one; '批次'
  // comes with produce_type 4 and keeps the user's.
  const read = [
    '金额',
    { o_name: '新', data_type: 1 as const },
    { o_name: '批次', produce_type: 4 },
    '来源',
    '金额',
    '',
  ];
  expect(mergeColumns(present, read)).toEqual([
    present[0],
    column('新', { data_type: 1 }),
    present[2],
    column('来源'), // the source has a column of this name now
  ]);
  expect(mergeColumns(present, []).map(({ o_name }) => o_name)).toEqual(['批次', '来源']);
});

test('free columns find their place in a table by name; what was chosen or left out stays', () => {
  const columns = [
    column('Order_No'),
    column('order no'),
    column('total', { name: 'note' }),
    column('city', { name: '' }),
    column('day', { name: 'gone' }),
  ];
  const names = (targets: string[], isFree: (one: EtlColumn) => boolean) =>
    mapColumns(columns, targets, isFree).map(({ name }) => name);
  const table = ['orderno', 'note', 'total', 'city', 'day'];
  // 'Order_No' and 'order no' both reduce to "orderno"; the first takes the place and the second
  // gets none. 'note' is in use by 'total', so it is not given out again.
  expect(names(table, ({ name, o_name }) => name === o_name)).toEqual(['orderno', '', 'note', '', 'gone']);
  expect(names(table, () => true)).toEqual(['orderno', '', 'note', 'city', 'day']);
  expect(names([], () => true)).toEqual(columns.map(({ name }) => name)); // its columns are still being read
});
