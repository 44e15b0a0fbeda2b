/*
 * Checks the tree that createTreeData builds from stored header entries and the current fields of
 * a table. The stored list decides order, grouping and typed names, while the fields decide which
 * field headers exist at all. Shape and names are compared through a short outline, visibility on
 * the nodes themselves.
 */
import { expect, test } from 'vitest';
import { createTreeData, type HeaderNode } from './headerTree';

const fields = [
  { uuid: 'a', name: 'Amount', type: 2, show: false },
  { uuid: 'b', name: 'Date', type: 1 },
  { uuid: 'c', name: 'City' },
];
/**
 * A node without children becomes its bare name, one with children a pair of name and outline, so
 * an empty group looks like a field here.
 */
const outline = (nodes: readonly HeaderNode[]): unknown[] =>
  nodes.map(({ name, children }) => (children.length > 0 ? [name, outline(children)] : name));

test.each([
  ['nothing stored: the fields in their order', undefined, ['Amount', 'Date', 'City']],
  [
    'groups within groups; new fields at the end, lost ones gone',
    [
      { name: 'Outer', id: 'g', type: '1' },
      { name: 'Inner', id: 'h', pid: 'g', type: 1 },
      { name: 'Renamed', uuid: 'b', pid: 'h', type: 2 },
      { name: 'Lost', id: 'x', pid: 'g', type: 2 },
    ],
    [['Outer', [['Inner', ['Renamed']]]], 'Amount', 'City'],
  ],
  [
    'a group that is gone, and groups that lie in each other',
    [
      { name: 'Date', id: 'b', pid: 'gone', type: 2 },
      { name: 'One', id: 'g', pid: 'h', type: 1 },
      { name: 'Two', id: 'h', pid: 'g', type: 1 },
    ],
    ['Date', 'One', 'Two', 'Amount', 'City'],
  ],
])('%s', (_name, stored, expected) => {
  expect(outline(createTreeData(stored, fields))).toEqual(expected);
});

test('a header follows the name of its field, unless its author has typed another one', () => {
  const now = (id: string, name: string) => ({ uuid: id, name, field: `${id}0` });
  const stored = [
    { id: 'a', name: 'Amount', fieldName: 'Amount', type: 2 },
    { id: 'b', name: 'Mine', fieldName: 'Amount', type: 2 },
    // Records of other clients don't say how the field was called.
    { id: 'c', name: 'c0', type: 2 },
    { id: 'd', name: 'Mine', type: 2 },
  ];
  // The stored c0 equals the dataset name of field c, so it doesn't count as typed and gives way
  // to "New c".
  const renamed = ['a', 'b', 'c', 'd'].map((id) => now(id, `New ${id}`));
  expect(outline(createTreeData(stored, renamed))).toEqual(['New a', 'Mine', 'New c', 'Mine']);
});

test('a header is shown unless it or its field says no', () => {
  const stored = [
    { id: 'b', type: 2, show: false },
    { id: 'c', type: 2, show: 'false' },
    { id: 'g', type: 1 },
  ];
  // The nodes come as b, c, g and then a, which is not stored and takes show: false from its
  // field.
  expect(createTreeData(stored, fields).map(({ show }) => show)).toEqual([false, false, true, false]);
});
