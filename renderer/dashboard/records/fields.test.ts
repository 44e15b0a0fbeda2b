/*
 * Checks how saved bindings are matched to the fields of a dataset, and what becomes of their
 * types, marks and formats. Matching, typing and marking share one small dataset, so a change to
 * it can turn results in several tests. Object identity is tested besides content, since bindings
 * that are already right have to come back as the same array.
 */
import { expect, test } from 'vitest';
import type { BoundField, FieldFormat } from '../../contracts/widget';
import { findSourceField, normalizeEditorFormat, reconcileFieldBindings, resolveFieldType } from './fields';

/**
 * The order counts: 金额(求和) comes first, so a lookup that cut names off too early would return it
 * for 金额.
 */
const fields = [
  { name: '金额(求和)', data_type: 3 as const, uuid: 'a' },
  { name: '金额', data_type: 2 as const, id: 7 },
  { name: '日期', data_type: 1 as const, o_name: 'c3', uuid: 'd' },
];

test.each<[string, object, string | undefined]>([
  ['its uuid, though the names differ', { uuid: 'd', name: '金额' }, '日期'],
  ['its id', { id: '7', name: '别的' }, '金额'],
  ['its whole name before one that is cut off', { name: '金额', id: 99 }, '金额'],
  ['its whole name with the aggregation', { name: '金额(求和)' }, '金额(求和)'],
  ['its name without an aggregation of any language', { name: '日期(Count)' }, '日期'],
  ['the key of its column', { name: '总额', column: 'c3' }, '日期'],
  ['nothing for a name in brackets of its own', { name: '日期(旧)' }, undefined],
  ['nothing without a key', { name: '', uuid: '' }, undefined],
])('a binding is found by %s', (_, binding, name) => {
  expect(findSourceField(fields, binding)?.name).toBe(name);
});

test('the type is that of the dataset, else the saved one, else a text', () => {
  // The first binding says 3 but its field says 2, the second has only its own '1', and the third
  // falls back to 3.
  const types = [{ name: '金额', type: 3 }, { name: '没有', data_type: '1' }, { name: '没有' }];
  expect(types.map((binding) => resolveFieldType(fields, binding))).toEqual([2, 1, 3]);
});

const bound = (name: string, over: Partial<BoundField> = {}): BoundField => ({ name, uuid: name, ...over });
const flags = (bindings: BoundField[], known: typeof fields | undefined) =>
  reconcileFieldBindings(bindings, known).map(({ noSuchField }) => Boolean(noSuchField));

test('fields that a dataset lost are marked, and only while it is known', () => {
  // 金额 is found and 城市 is not; one lost level is enough to mark the whole binding.
  const levels = bound('金额', { drill: [bound('金额'), bound('城市')] });
  const named = bound('总额', { field: '金额' });
  const bindings = [bound('金额'), bound('城市'), levels, named, bound('日期', { noSuchField: true })];
  expect(flags(bindings, fields)).toEqual([false, true, true, false, false]);
  expect(flags(bindings, [])).toEqual([true, true, true, true, true]);
  expect(reconcileFieldBindings(bindings, undefined)).toBe(bindings);
  expect(reconcileFieldBindings([bound('金额')], [{ name: '金额', data_type: 2, valid: false }])[0]).toMatchObject({
    noSuchField: true,
  });
  expect(flags([bound('大区')], [{ name: '区域', o_name: '大区', uuid: 'r', data_type: 1 }])).toEqual([false]); // another name since
  // The first pass makes new records, as no binding here has a data_type yet; the second finds
  // nothing to change.
  const once = reconcileFieldBindings(bindings, fields);
  expect(reconcileFieldBindings(once, fields)).toBe(once);
});

const base: FieldFormat = { quantile: 0, multiplying: 0, decimal: '', replaceNull: { type: 0, value: '' } };
// A row names only what differs from the base, whose other keys must survive. In the third row
// rateValue 2 wins over percentage, which alone would give 5.
test.each<[FieldFormat, FieldFormat]>([
  [{ scale: 'percent' }, { multiplying: 5 }],
  [{ scale: 3 }, { multiplying: 3 }],
  [{ rateValue: 2, percentage: true } as FieldFormat, { multiplying: 2 }],
  [{ percentage: true }, { multiplying: 5 }],
  [{ decimal: 0 }, { decimal: '' }],
  [
    { decimalValue: 2, prefix: '¥', suffix: '元', dateFormat: 'yyyy' },
    { decimal: 2, addPrefix: '¥', addSuffix: '元', date: 'yyyy' },
  ],
  [{ thousandSeparator: false, quantile: 1 }, { quantile: 1 }],
  [{ thousandSeparator: true }, { quantile: 1 }],
  [{ replaceNull: { value: '-' } }, { replaceNull: { type: 0, value: '-' } }],
])('the saved format %j shows %j', (saved, shown) => {
  const before = structuredClone(saved);
  expect(normalizeEditorFormat(base, saved)).toMatchObject({ ...base, ...shown });
  expect(saved).toEqual(before);
});
