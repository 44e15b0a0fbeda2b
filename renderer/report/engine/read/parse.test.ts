/*
 * Pins down what the reader accepts, refuses and rewrites. Small templates go through the whole of
 * parse, so the check, the expansion flags, merges, joins and conditions are seen working
 * together, not as single helpers. The tests of styles and borders at the end call their functions
 * directly, without a template. Nothing is shared between tests but three small helpers that
 * build, parse and unpack a template with one cell.
 */
import { expect, test } from 'vitest';
import type { ReportV2Config, TemplateStyle } from '../../../contracts/reportTemplate';
import { sketch } from '../fixtures/sketch';
import { parse } from './parse';
import { parseBorderEdge, styleToInternal, styleToV2 } from './styles';

const read = (config: unknown) => parse(config as ReportV2Config);
/**
 * The cell stands at row 0, column 1, both counted from zero, which is B1. Members of `more` are
 * spread last and so could replace the rows.
 */
const withCell = (cell: object, more: object = {}) => ({
  version: '2.0',
  sheets: [{ name: 'S', rows: [{ index: 0, cells: [{ col: 1, ...cell }] }], ...more }],
});
const cellOf = (cell: object, more?: object) => read(withCell(cell, more)).sheets[0]!.rows[0]!.cells[0]!;

// The version must be the text "2.0", so the number 2 fails. In the duplicate case the second
// source has no name and goes by its id, which collides with the first.
test.each<[string, unknown]>([
  ['Config must be a non-null object', undefined],
  ['Config must be a non-null object', null],
  ['Missing required field: version', { sheets: [] }],
  ['Unsupported version: 2, expected "2.0"', { version: 2, sheets: [] }],
  ['sheets must be a non-empty array', { version: '2.0', sheets: [] }],
  ['Each sheet must have a name', { version: '2.0', sheets: [{ name: '' }] }],
  ['Each dataSource must have a name', withCell({}, { dataSources: [{}] })],
  ['Duplicate dataSource name: a', withCell({}, { dataSources: [{ name: 'a' }, { id: 'a' }] })],
  ['Invalid expansion value: sideways', withCell({ expansion: 'sideways' })],
  ['Invalid dataType value: money', withCell({ dataType: 'money' })],
])('%s', (message, config) => {
  expect(() => read(config)).toThrow(message);
});

// A flag counts only when it is true: with expandDown false the name "right" decides, while a true
// expandDown overrules it.
test.each([
  [{ expandDown: true, expansion: 'right' }, 'down'],
  [{ expandDown: true, expandRight: true }, 'both'],
  [{ expandDown: false, expansion: 'right' }, 'right'],
  [{ expansion: 'none' }, 'none'],
  [{}, undefined],
])('a cell with %j grows %s', (cell, expansion) => {
  expect(cellOf(cell).expansion).toBe(expansion);
});

// A sheet without data sources accepts a binding to any source; once it lists some, the binding
// must name one of them. An unknown field type costs only that member, not the binding.
test.each<[string, object, object | undefined, object | undefined]>([
  ['a known source', { source: 'orders', role: 'detail' }, undefined, { source: 'orders', role: 'detail' }],
  [
    'a source that the sheet lacks',
    { source: 'orders', role: 'detail' },
    { dataSources: [{ name: 'sales' }] },
    undefined,
  ],
  ['no source', { role: 'detail' }, undefined, undefined],
  ['no role', { source: 'orders' }, undefined, undefined],
  ['an unknown type', { source: 'o', role: 'detail', fieldType: 'x' }, undefined, { source: 'o', role: 'detail' }],
])('a binding with %s', (_, binding, sheet, expected) => {
  // toEqual treats an undefined member like a missing one, so the expected `binding: undefined`
  // also fits a cell without that key.
  expect(cellOf({ text: 'stays', binding }, sheet)).toEqual({ col: 1, text: 'stays', binding: expected });
});

test('conditions that do not say how they read a value read it as its column, named or shown by a cell', () => {
  const binding = { source: 'orders', field: 'amount', role: 'detail', fieldType: 'number' };
  const dataSources = [{ name: 'orders', fields: [{ name: 'day', data_type: 1 }] }];
  const columns = ['orders.amount', '0:1', 'orders.day', 'gone'];
  // "0:1" points at the cell in row 0, column 1, which shows orders.amount, hence a number like
  // the first. The last condition brings its own data_type and must keep it.
  const filter = { params: [{ params: [...columns.map((column) => ({ column })), { column: 'day', data_type: 3 }] }] };
  const sheet = read(withCell({ binding, warn: [{ filter }] }, { dataSources, groups: [{ range: 'B1', filter }] }))
    .sheets[0]!;
  for (const own of [sheet.groups[0]!.filter, sheet.rows[0]!.cells[0]!.warn![0]!.filter] as (typeof filter)[]) {
    const kinds = own.params[0]!.params.map((condition) => (condition as { data_type?: number }).data_type);
    expect(kinds).toEqual([2, 2, 1, undefined, 3]);
  }
});

test('spans become merges, once', () => {
  // Two rows and three columns from B1 reach D2. When the sheet lists B1:D2 as well, it stays
  // once, in its listed place.
  const merges = (listed: string[]) => read(withCell({ rowSpan: 2, colSpan: 3 }, { merges: listed })).sheets[0]!.merges;
  expect([merges([]), merges(['A5:B5', 'B1:D2'])]).toEqual([['B1:D2'], ['A5:B5', 'B1:D2']]);
});

test('joins name their fields in three ways', () => {
  // The middle pair lacks its source field and must drop out, which leaves two pairs: the first
  // becomes `on`, and both go into `onFields`.
  const pairs = [
    { sourceField: 'a', targetField: 'b' },
    { sourceField: '', targetField: 'x' },
    { sourceField: 'c', targetField: 'd' },
  ];
  const on = { local: 'a', foreign: 'b' };
  const onFields = [on, { local: 'c', foreign: 'd' }];
  const relations = [
    { targetSource: 'r', fields: pairs },
    { source: 'r', on },
    { source: 'r', on, onFields },
  ];
  const sheet = sketch({}, { groups: [{ range: 'A1:B2', join: { mainSource: 'm', relations } }] });
  expect(read({ version: '2.0', sheets: [sheet] }).sheets[0]!.groups[0]!.join!.relations).toEqual([
    { source: 'r', on, onFields },
    { source: 'r', on },
    { source: 'r', on, onFields },
  ]);
});

test('a style is the same after the way to the grid and back', () => {
  const style: TemplateStyle = {
    font: {
      family: 'Arial',
      size: 12,
      bold: true,
      italic: false,
      underline: true,
      strikethrough: true,
      color: '#123456',
    },
    fill: { color: '#fff' },
    alignment: { horizontal: 'center', vertical: 'middle', wrap: true },
    border: { top: { style: 'dashed', color: '#ccc' } },
    format: { decimal: 2 },
  };
  expect(styleToV2(styleToInternal(style))).toEqual(style);
  // The group's own colour #000 beats the alias `bg`, while fontSize has no rival and moves into
  // the font.
  expect(styleToInternal({ bg: '#fff', fill: { color: '#000' }, fontSize: 9 } as TemplateStyle)).toEqual({
    bgcolor: '#000',
    font: { size: 9 },
  });
});

// Later words win: "Solid red 2" is first thin, then medium because of the width 2. A width of 3
// or more is thick, and an edge given as a record without a style is thin.
test.each([
  ['2px dashed #ccc', 'dashed', '#ccc'],
  ['3px', 'thick', '#000'],
  ['Solid red 2', 'medium', 'red'],
  ['1px solid rgb(1, 2, 3)', 'thin', 'rgb(1, 2, 3)'],
  ['', 'none', '#000'],
  [' None ', 'none', '#000'],
  [{ color: 'red' }, 'thin', 'red'],
])('the border %j is %s in %s', (edge, style, color) => {
  expect(parseBorderEdge(edge)).toEqual({ style, color });
});
