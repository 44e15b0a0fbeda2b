/*
 * Pins down how sheet rows are read, converted, run through a chain of steps and spread into
 * levels. Small builders make fields and confirmed nodes; most tests hand these to executePipeline
 * and compare its rows, fields and diagnostics, while the tests of hierarchies also call the chain
 * builders directly. Those builders report by adding to a list that the caller passes in, so each
 * such test starts with an empty one. Diagnostics are compared by code and in order, which makes
 * their sequence part of what is fixed here.
 */
import { expect, test } from 'vitest';
import type { DatasheetColumn, Diagnostic } from '../../contracts/data';
import type { Json } from '../../contracts/widget';
import { buildOneColumnChains, buildRelationChains } from './hierarchy';
import {
  canAddProcessNodeType,
  changeProcessNode,
  executePipeline,
  getSelfLoopRelationPreview,
  insertProcessNode,
  PROCESS_NODE_TYPES,
  removeProcessNode,
  restoreNodes,
} from './pipeline';
import type { PipelineNode, Row } from './records';
import { switchMode } from './selfLoop';
import { convertValue, getUniqueFieldValues, normalizeFields, normalizeRows } from './values';

const { SELECT_FIELDS, ORDER_FIELDS, CAST_FIELDS, EXPAND_COLUMNS, SELF_LOOP } = PROCESS_NODE_TYPES;
/**
 * Key and title are the same word here, so a test that has to tell them apart needs a field of its
 * own.
 */
const field = (name: string, data_type: 1 | 2 | 3 = 3): DatasheetColumn => ({
  ...{ o_name: name, name, data_type, valid: true },
});
/**
 * The id is the type, which lets a diagnostic's nodeId be compared with a type constant. What is
 * in "more" comes last and wins, as where a test sets configStatus to "editing".
 */
const node = (type = '', config: Json = {}, more: Partial<PipelineNode> = {}): PipelineNode => ({
  ...{ id: type, type, config, configStatus: 'submitted', ...more },
});

/**
 * 华东 has two rows for Q1, so their amounts meet when quarters become columns. The counts hold one
 * text that is no number and one blank, which have to be treated differently.
 */
const sales = [
  { region: '华东', quarter: 'Q1', amount: 3, count: '2' },
  { region: '华东', quarter: 'Q2', amount: 4, count: 'x' },
  { region: '华东', quarter: 'Q1', amount: 5, count: '1' },
  { region: '华南', quarter: 'Q2', amount: 6, count: '' },
];
const salesFields = [field('region'), field('quarter'), field('amount', 2), field('count')];

// Type 4 cuts towards zero, so -12.7 gives -12 and not -13. A type may come as text ("2"), and an
// unknown one (7) leaves the value alone. A time with a zone is moved to UTC: 14:05 at +08:00 is
// 06:05.
test.each([
  ['', 2, ''],
  ['  ', 2, ''],
  ['-12.7', 4, -12],
  ['12.5', '2', 12.5],
  ['￥1,399.48', 2, 1399.48],
  [5, 3, '5'],
  ['x', 7, 'x'],
  ['2026-03-31', 1, Date.UTC(2026, 2, 31)],
  ['2026-03-31 14:05', 1, Date.UTC(2026, 2, 31, 14, 5)],
  ['2026-03-31T14:05:00+08:00', 1, Date.UTC(2026, 2, 31, 6, 5)],
  ['2026/3', 1, Date.UTC(2026, 2, 1)],
  ['2024年03月05日', 1, Date.UTC(2024, 2, 5)],
  ['20240305', 1, Date.UTC(2024, 2, 5)],
  [20_240_305, 1, Date.UTC(2024, 2, 5)],
])('%j as type %s is %j', (value, type, expected) => {
  expect(convertValue(value, type)).toEqual({ value: expected });
});

test('a value that does not fit says why', () => {
  // An id has more digits than a number holds: two people would become one.
  expect(convertValue('110101199003077758', 2)).toEqual({ message: '无法转换为数字' });
  // One text is tried as types 1, 2 and 4 in turn, since each has its own message.
  expect(['abc', 'abc', 'abc'].map((value, place) => convertValue(value, [1, 2, 4][place]))).toEqual([
    { message: '无法转换为日期' },
    { message: '无法转换为数字' },
    { message: '无法转换为整数' },
  ]);
});

test('numbers that are no moments are told of when they become days of 1970', () => {
  const fields = normalizeFields(['day']);
  // As milliseconds the first three fall in January 1970: even 1,700,000,000 is less than 20 days.
  // The fourth is a moment of 2023, and 20240305 is read as a written day, so three are counted.
  const rows = [2024, 45_000, 1_700_000_000, 1_700_000_000_000, '2024-03-05', 20240305].map((day) => ({ day }));
  const cast = node(CAST_FIELDS, { fields: ['day'], dataType: 1 });
  const { diagnostics } = executePipeline(rows, fields, [node(SELECT_FIELDS, { fields: ['day'] }), cast]);
  expect(diagnostics.map(({ code, count }) => [code, count])).toEqual([['cast_1970', 3]]);
});

test('rows come as lists or records, under the keys of their columns', () => {
  // The third column has no name and takes its position, 2, as key. A row that is already a record
  // keeps just its own keys; b is not filled in.
  const payload = { columns: [{ o_name: 'a' }, 'b', {}], data: [[1, 2, 3], { a: 4 }] };
  expect(normalizeRows(payload)).toEqual([{ a: 1, b: 2, 2: 3 }, { a: 4 }]);
  expect(getUniqueFieldValues([{ a: 'x' }, { a: '' }, { a: 'y' }, { a: 'x' }], 'a').map(({ value }) => value)).toEqual([
    'x',
    'y',
  ]);
});

test('rows become columns: numbers that meet add up, types and order are those of the steps', () => {
  // The entry in castTypes outranks dataType, so count becomes a number although the step says
  // text. The unknown field "gone" is reported but does not stop the run.
  const result = executePipeline(sales, salesFields, [
    node(SELECT_FIELDS, { fields: ['region', 'quarter', 'amount', 'count', 'gone'] }),
    node(CAST_FIELDS, { fields: ['count'], dataType: 3, castTypes: { count: 2 } }),
    node(EXPAND_COLUMNS, {
      ...{ indexField: 'quarter', rowFields: ['region'], rowValues: ['Q1', 'Q2'], valueFields: ['amount', 'count'] },
    }),
    node(ORDER_FIELDS, { fields: ['Q2_amount', 'region'] }),
  ]);
  expect(result.status).toBe('completed');
  expect(result.fields.map(({ o_name, data_type }) => `${o_name} ${data_type}`)).toEqual([
    'Q2_amount 2',
    'region 3',
    'Q1_amount 2',
    'Q1_count 2',
    'Q2_count 2',
  ]);
  // For 华东 in Q1 the amounts give 3 + 5 = 8 and the counts 2 + 1 = 3. Q2_count is null in both
  // rows: "x" failed to convert, and the other count was blank.
  expect(result.data).toEqual([
    { Q2_amount: 4, region: '华东', Q1_amount: 8, Q1_count: 3, Q2_count: null },
    { Q2_amount: 6, region: '华南', Q1_amount: null, Q1_count: null, Q2_count: null },
  ]);
  // The one failed cast is "x"; an empty count passes convertValue unchanged and is not counted.
  expect(result.diagnostics.map(({ code, nodeId, count }) => [code, nodeId, count])).toEqual([
    ['field_missing', SELECT_FIELDS, undefined],
    ['cast_failed', CAST_FIELDS, 1],
  ]);
});

test('a run stops at the first step that is not confirmed or not right, with the rows that reached it', () => {
  const select = node(SELECT_FIELDS, { fields: ['region'] });
  // The clash between expanding and self loop is found before the first step runs: the rows are
  // the input and nodeResults is empty, although the select step alone would be fine.
  const both = executePipeline(sales, salesFields, [select, node(EXPAND_COLUMNS), node(SELF_LOOP)]);
  expect(both).toMatchObject({ status: 'invalid', data: sales, nodeResults: [] });
  expect(both.diagnostics.map(({ code }) => code)).toEqual(['mutually_exclusive_nodes']);
  // Here the select step has already run, so the rows that come back hold region alone.
  const open = executePipeline(sales, salesFields, [select, node(CAST_FIELDS, {}, { configStatus: 'editing' })]);
  expect(open.diagnostics).toMatchObject([{ code: 'unsubmitted_node', nodeId: CAST_FIELDS }]);
  expect(open.data[0]).toEqual({ region: '华东' });
  // A step is checked against the fields that reach it, not those of the sheet: quarter exists in
  // sales, but the select step has dropped it.
  const lost = executePipeline(sales, salesFields, [select, node(EXPAND_COLUMNS, { indexField: 'quarter' })]);
  expect(lost).toMatchObject({ status: 'invalid', diagnostics: [{ code: 'field_missing', fields: ['quarter'] }] });
});

test('amounts become columns whole: blanks, texts of numbers and cents included', () => {
  // The numbers add up to exactly 0: 1012.5 + 0.1 + 0.2 - 1012.8. Adding them as binary fractions
  // may leave a tiny remainder, and toEqual would not accept it. Only 待定 counts as no number; null
  // and the blank do not.
  const values = [null, '待定', '1,012.50', '', 0.1, 0.2, -1012.8];
  // The counts are texts from 000 to 006 in a text field, so they are not added: the first stays
  // and the six others are reported.
  const rows = values.map((amount, row) => ({ region: '华东', quarter: 'Q1', amount, count: `00${row}` }));
  const expand = { indexField: 'quarter', rowFields: ['region'], rowValues: ['Q1'], valueFields: ['amount', 'count'] };
  const { data, diagnostics } = executePipeline(rows, salesFields, [node(EXPAND_COLUMNS, expand)]);
  expect(data).toEqual([{ region: '华东', Q1_amount: 0, Q1_count: '000' }]);
  expect(diagnostics).toMatchObject([
    { code: 'no_numbers', field: 'amount', count: 1 },
    { code: 'texts_met', field: 'count', count: 6 },
  ]);
  // Naming Q1 twice would give two columns one key, and one of them would overwrite the other in
  // each record.
  const twice = { ...expand, rowValues: ['Q1', 'Q1'] };
  expect(executePipeline(rows, salesFields, [node(EXPAND_COLUMNS, twice)]).diagnostics).toMatchObject([
    { code: 'duplicate_column', name: 'Q1_amount' },
  ]);
});

test('only the steps from the changed one on run again', () => {
  // Both runs have to get the same object, because the first leaves its step results in it for the
  // second.
  const memory = { steps: [] };
  const chain = [node(SELECT_FIELDS, { fields: ['amount', 'region'] }), node(ORDER_FIELDS, { fields: ['region'] })];
  const first = executePipeline(sales, salesFields, chain, { memory });
  const changed = changeProcessNode(chain, ORDER_FIELDS, { config: { fields: ['amount'] } });
  const second = executePipeline(sales, salesFields, changed, { memory });
  // toBe asks for the very same array; an equal one would mean that the select step had run again.
  expect(second.nodeResults[0]?.data).toBe(first.nodeResults[0]?.data);
  expect(Object.keys(second.data[0]!)).toEqual(['amount', 'region']);
});

test('steps are added, removed and restored by the rules of the chain', () => {
  // The stored list has no select step, so one with all fields is put in front. A config that is a
  // list becomes an empty record, the number 5 becomes a text id, and the unknown type is kept but
  // marked invalid.
  const chain = restoreNodes(
    [
      { type: CAST_FIELDS, config: [] },
      { id: 5, type: 'other' },
    ] as unknown[],
    [field('a'), field('b')],
  );
  expect(chain.map(({ id, type, validationStatus }) => [id, type, validationStatus])).toEqual([
    ['select-fields', SELECT_FIELDS, 'unknown'],
    ['restored-node-1', CAST_FIELDS, 'unknown'],
    ['5', 'other', 'invalid'],
  ]);
  expect(chain.map(({ config }) => config)).toEqual([{ fields: ['a', 'b'] }, {}, {}]);
  const offered = (nodes: PipelineNode[], isAtEnd: boolean) =>
    Object.values(PROCESS_NODE_TYPES).filter((type) => canAddProcessNodeType(type, nodes, isAtEnd));
  // Select and cast are in the chain already and are not offered twice. Away from the end,
  // expanding and self loop drop out too.
  expect(offered(chain, true)).toEqual([ORDER_FIELDS, EXPAND_COLUMNS, SELF_LOOP]);
  expect(offered(chain, false)).toEqual([ORDER_FIELDS]);
  expect(offered([node(SELF_LOOP)], true)).toEqual([ORDER_FIELDS]);
  // The select step holds the first place: an insertion at 0 lands at 1, and a removal of that
  // step answers -1.
  expect(insertProcessNode(chain, node(ORDER_FIELDS), 0).place).toBe(1);
  expect(removeProcessNode(chain, 'select-fields').removedIndex).toBe(-1);
  expect(removeProcessNode(chain, '5').nodes).toHaveLength(2);
});

const codesOf = (diagnostics: Diagnostic[]) => diagnostics.map(({ code }) => code);

// With length 2, 110101 is cut into 11, 1101 and 110101, and zeros fill the shorter ones up to
// 110000 and 110100. Where no row has such a code, a gap keeps the lower rows on their level.
// Codes of different lengths go by their beginnings instead: 1, 12, 123.
test.each([
  ['one length', ['110000', '110100', '110101'], 2, ['110000', '110000 110100 110100', '110000 110100 110101']],
  ['a level without a row', ['110000', '110101'], 2, ['110000', '110000 - 110101']],
  ['two levels of three', ['110000', '110101'], 3, ['110000 110000', '110000 110101']],
  ['any lengths', ['1', '12', '123'], 2, ['1', '1 12', '1 12 123']],
])('codes of %s', (_title, codes, divideLength, expected) => {
  const diagnostics: Diagnostic[] = [];
  const rows = codes.map((code) => ({ code }));
  const chains = buildOneColumnChains(rows, 'code', { divideLength }, diagnostics);
  const texts = chains.map((chain) => chain.map((row) => String(row?.code ?? '-')).join(' '));
  expect(texts.slice(1)).toEqual(expected.slice(1));
  expect(diagnostics).toEqual([]);
});

test('codes that are missing', () => {
  const diagnostics: Diagnostic[] = [];
  expect(buildOneColumnChains([], 'code', {}, diagnostics)).toEqual([]);
  expect(diagnostics).toEqual([]);
  // With no usable code at all there are no chains; with one usable code, the blank row still has
  // its place, with an empty chain.
  expect(buildOneColumnChains([{ code: '' }, { code: null }], 'code', {}, diagnostics)).toEqual([]);
  expect(buildOneColumnChains([{ code: 'a' }, { code: ' ' }], 'code', {}, diagnostics)[1]).toEqual([]);
  expect(codesOf(diagnostics)).toEqual(['relation_not_found', 'empty_node_id']);
});

const person = (id: unknown, above: unknown): Row => ({ id, above });

// A chain runs from the top down to the row itself. Ids are compared as trimmed texts, so " 2 "
// finds the number 2. A circle ends before a row would come twice, and a lost parent is reported
// for the rows further down as well. Parents 0 and -1 mean the top and are not reported as lost.
test.each([
  ['a tree', [person(1, null), person(2, 1), person(3, ' 2 ')], ['1', '1 2', '1 2 3'], []],
  ['a circle', [person('A', 'B'), person('B', 'A')], ['B A', 'A B'], ['cycle', 'cycle']],
  ['a lost parent', [person(2, 9), person(3, 2)], ['2', '2 3'], ['orphan', 'orphan']],
  ['an id twice', [person(1, 0), person(1, -1), person(2, 1)], ['1', '1', '1 2'], ['duplicate_node_id']],
  ['no id', [person('', 1), person(1, '')], ['', '1'], ['empty_node_id', 'cycle']],
])('parents: %s', (_title, rows, expected, codes) => {
  const diagnostics: Diagnostic[] = [];
  const chains = buildRelationChains(rows, 'id', 'above', 20, diagnostics);
  expect(chains.map((chain) => chain.map((row) => row?.id).join(' '))).toEqual(expected);
  expect(codesOf(diagnostics)).toEqual(codes);
});

test('a chain may be as long as the limit, and no longer', () => {
  const diagnostics: Diagnostic[] = [];
  // Ids run from 1 to 21, each below the one before, so just the last row, at index 20, would need
  // 21 levels; its chain is cut to 20.
  const rows = Array.from({ length: 21 }, (_, level) => person(level + 1, level));
  const chains = buildRelationChains(rows, 'id', 'above', 20, diagnostics);
  expect(diagnostics).toMatchObject([{ code: 'depth_limit', rowIndex: 20, maxDepth: 20 }]);
  expect(chains.slice(-2).map((chain) => chain.length)).toEqual([20, 20]);
});

test('a hierarchy becomes a column for each level; in a sample a lost parent is only a warning', () => {
  const rows = [person(1, null), person(2, 1), person(3, 7)];
  const config = { mode: 'two_column', nodeField: 'id', parentField: 'above', resultFields: ['id'], maxDepth: 20 };
  const fields = [field('id'), field('above')];
  const loop = node(SELF_LOOP, { ...config, levelNames: ['公司'], relationBuilt: true });
  // Row 3 names a parent 7 that is not there. For a whole sheet this is an error and the run
  // fails.
  expect(executePipeline(rows, fields, [loop]).status).toBe('failed');
  const sample = executePipeline(rows, fields, [loop], { isSample: true });
  expect(sample).toMatchObject({ status: 'completed', diagnostics: [{ code: 'orphan', level: 'warning' }] });
  // With a single result field the level name stands alone as the title. Level 2 was given no name
  // and gets the default one.
  expect(sample.fields.slice(2).map(({ o_name, name }) => [o_name, name])).toEqual([
    ['id__level_1', '公司'],
    ['id__level_2', 'id-层级2'],
  ]);
  expect(sample.data[1]).toEqual({ id: 2, above: 1, id__level_1: 1, id__level_2: 2 });
  expect(getSelfLoopRelationPreview(rows, fields, loop, true)).toEqual([
    { key: 'id__level_1', level: 1, values: ['1', '3'] },
    { key: 'id__level_2', level: 2, values: ['2'] },
  ]);
  expect(getSelfLoopRelationPreview(rows, fields, node(SELF_LOOP, config), true)).toEqual([]);
});

test('another way to tell the hierarchy keeps what is offered there', () => {
  const only = (key: string) => (found: unknown) => found === key;
  const config = { mode: 'two_column', nodeField: 'id', parentField: 'above', resultFields: ['id', 'name'] };
  // In this direction the result fields are filtered by what "code" offers, so id stays and name
  // goes, whatever "result" would accept.
  const change = switchMode(config, 'one_column', { code: only('id'), relation: only('id'), result: only('name') });
  expect(change).toMatchObject({ levelIdField: 'id', nodeField: undefined, resultFields: ['id'], levelNames: [] });
  expect(change.parentField).toBeUndefined();
  const lost = switchMode(config, 'one_column', { code: only('x'), relation: only('id'), result: only('name') });
  expect(lost.levelIdField).toBeUndefined();
});
