/*
 * Checks how relabel swaps keys for labels, through nested fields and lists, and which key it adds
 * when two names would clash.
 */
import { expect, test } from 'vitest';
import { relabel } from './relabel';

/**
 * "no" and "name" share a label on purpose: the one that comes later in the data becomes "名称
 * (name)".
 */
const fields: Parameters<typeof relabel>[1] = [
  { key: 'a', label: 'A' },
  { key: 'b', label: 'B', children: [{ key: 'c', label: 'C' }] },
  { key: 'no', label: '名称' },
  { key: 'name', label: '名称' },
  { key: 'bare', label: '' },
];

test.each([
  ['at every depth, and unknown keys stay', { a: 1, b: { c: 2 }, x: 3 }, { A: 1, B: { C: 2 }, x: 3 }],
  ['in every element of a list', { b: [{ c: 1 }, null, 'text', { c: 2 }] }, { B: [{ C: 1 }, null, 'text', { C: 2 }] }],
  ['two fields of one name keep both values', { no: 1, name: 2 }, { 名称: 1, '名称 (name)': 2 }],
  ['a name that is also a key', { a: 1, A: 2 }, { 'A (a)': 1, A: 2 }],
  ['without a label the key serves', { bare: 0 }, { bare: 0 }],
])('fields show their names: %s', (_case, data, named) => {
  expect(relabel(data, fields)).toEqual(named);
});
