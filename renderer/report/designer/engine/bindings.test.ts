/*
 * Pins down what a bound cell keeps when its field, role, element or format changes, and how
 * datasets get new names. The binding cases call exchangeField and withRole on plain objects and
 * compare whole results. The element and format case needs a real DataProxy, because it goes
 * through changeData and undo. The last test covers renameSources, which rewrites references, and
 * freeName, which avoids names already taken.
 */
import { expect, test } from 'vitest';
import type { CellBinding, SheetCell } from '../../../contracts/sheet';
import { DataProxy } from '../../grid/model/DataProxy';
import { exchangeField, withRole } from './bindings';
import { setElement, setFormat } from './commands';
import { freeName, renameSources } from './sources';

const amount = { source: 'o', field: 'amount', fieldType: 'number' } as const;
const city = { source: 'o', field: 'city', fieldType: 'text' } as const;
/**
 * The default field matters: exchangeField goes on with a binding only if it has a field or a
 * role, and otherwise treats the cell as empty.
 */
const bound = (binding: CellBinding, more: Partial<SheetCell> = {}): SheetCell => ({
  binding: { source: 'o', field: 'old', ...binding },
  ...more,
});

// Group type 2 is LIST_GROUP, 1 stands for any other group, and undefined means outside groups. In
// the "mean" row the old name survives, since it is mapped to "avg" only for looking it up among
// the allowed aggregates. "merge" is dropped for a measure but kept for a dimension.
test.each<[string, SheetCell | null, number | undefined, typeof amount | typeof city, CellBinding, string]>([
  ['outside groups', null, undefined, amount, { role: 'detail' }, 'down'],
  ['in a list', null, 2, amount, { role: 'detail' }, 'down'],
  ['a number in a group', null, 1, amount, { role: 'measure', aggregate: 'sum' }, 'down'],
  ['a text in a group', null, 1, city, { role: 'dimension' }, 'down'],
  [
    'an average goes on',
    bound({ role: 'measure', aggregate: 'avg', merge: true }, { expandRight: true }),
    1,
    amount,
    { role: 'measure', aggregate: 'avg' },
    'right',
  ],
  [
    'no text has a sum',
    bound({ role: 'measure', aggregate: 'sum' }),
    1,
    city,
    { role: 'measure', aggregate: 'max' },
    'none',
  ],
  [
    'an older record',
    bound({ axisType: 2, aggregate: 'mean' } as CellBinding, { expansion: 'both' }),
    1,
    amount,
    { role: 'measure', aggregate: 'mean' },
    'both',
  ],
  ['merged as before', bound({ role: 'dimension', merge: true }), 1, city, { role: 'dimension', merge: true }, 'none'],
])('a field on a cell: %s', (_, cell, groupType, field, binding, expansion) => {
  const value = `o.${field.field}`;
  expect(exchangeField(field, cell, groupType)).toEqual({ binding: { ...field, value, ...binding }, expansion });
});

test('another role takes the aggregate along, or away', () => {
  expect(withRole({ ...amount, aggregate: 'avg' }, 'measure').aggregate).toBe('avg');
  expect(withRole({ ...amount, aggregate: 'avg' }, 'detail')).toEqual({ ...amount, role: 'detail' });
});

test('another kind and another format leave what has nothing to do with them', () => {
  const data = new DataProxy('A');
  const all = { sri: 0, sci: 0, eri: 0, eci: 2 };
  const formats = [{ quantile: 1 }, { multiplying: 5 }, { date: 'yyyy' }];
  data.changeData(() => {
    data.styles = formats.map((format) => ({ format, color: 'red' }));
    for (const ci of [0, 1, 2]) data.rows.setCell(0, ci, { styleRef: ci });
    data.rows.setCell(0, 0, { ...bound({ role: 'measure', aggregate: 'avg', fieldType: 'number' }), styleRef: 0 });
  });
  // Both changes carry the key 'prefix', and the single undo below is expected to take back the
  // two together.
  for (const text of ['¥', '¥ ']) data.changeData(() => setFormat(data, all, { addPreText: text }), 'prefix');
  expect([0, 1, 2].map((ci) => data.getCellStyle(0, ci)?.format)).toEqual(
    formats.map((format) => ({ ...format, addPreText: '¥ ' })),
  );
  data.undo();
  expect([0, 1, 2].map((ci) => data.getCellStyle(0, ci)?.format)).toEqual(formats);
  const aggregateAs = (name: string) => {
    data.changeData(() => setElement(data, all, name));
    return data.getCell(0, 0)?.binding?.aggregate;
  };
  // The calls build on each other: a number keeps "avg", a text has no average and falls back to
  // "max", and the date then starts from that "max".
  expect([aggregateAs('数值'), aggregateAs('文本'), aggregateAs('日期')]).toEqual(['avg', 'max', 'max']);
});

test('datasets change places, and each reference changes once', () => {
  // The names form a chain, so a second pass would turn "a" into "c". "a.x" also begins with "a.",
  // and the longer name has to win: "a.x.f" becomes "d.f", not "b.x.f".
  const names = new Map([
    ['a', 'b'],
    ['b', 'c'],
    ['a.x', 'd'],
  ]);
  const template = {
    formula: '=IF(A3="a",GETFIELD("a","f"),getfield( \'b\' ,"a"))',
    binding: { source: 'a', field: 'a', value: 'a.f' },
    column: 'a.x.f',
    text: 'a',
  };
  expect(renameSources(template, names)).toEqual({
    formula: '=IF(A3="a",GETFIELD("b","f"),getfield( \'c\' ,"a"))',
    binding: { source: 'b', field: 'a', value: 'b.f' },
    column: 'd.f',
    text: 'a',
  });
  // "Orders" is taken by "orders" whatever the case, and "Orders2" by the oname of the second
  // dataset, so 3 is the first free number.
  expect(
    freeName('Orders', [
      { name: 'orders', type: 3 },
      { name: 'x', oname: 'orders2', type: 4 },
    ]),
  ).toBe('Orders3');
});
