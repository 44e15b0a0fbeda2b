/*
 * Checks which operator is planned for small sketched sheets, or for which reason their rows are
 * stored. Each entry of the table gives cells, further sheet settings and, where the size matters,
 * a record count. From these decide runs the real parser, the analysis and the plan, and joins the
 * outcomes of the regions into one string. The data frame knows its row count but throws when it
 * is read, so a rule that touched a record would fail its case.
 */
import { expect, test } from 'vitest';
import type { TemplateSheet } from '../../../contracts/reportTemplate';
import { analyze } from '../analyze/regions';
import { DataStore, ReadonlyDataFrame } from '../data/store';
import { by, list, report, sketch, sum } from '../fixtures/sketch';
import { parse } from '../read/parse';
import { createPhysicalExecutionPlan } from './plan';

/** Rows that can be counted, but not read. */
const unread = (rowCount: number) =>
  new ReadonlyDataFrame(rowCount, [], () => {
    throw new Error('Planning reads no data');
  });

const decide = (sheet: TemplateSheet, rowCount: number): string => {
  // The sheet is spread last, so data sources of its own would replace the default one.
  const [model] = parse(report({ dataSources: [{ name: 'orders' }], ...sheet })).sheets;
  const { plans } = analyze(model!);
  const { decisions } = createPhysicalExecutionPlan(model!, plans, new DataStore([['orders', unread(rowCount)]]));
  // The reason goes first because stored regions all share one operator, which could not tell the
  // rules apart. Several regions would give several words, so a single expected word also proves
  // that the sketch has one region.
  return decisions.map(({ selectedOperator, fallbackReason }) => fallbackReason ?? selectedOperator).join(' ');
};

/**
 * Over two columns, 60,000 records make 120,000 cells, more than the default budget of 100,000.
 * The 50,000 of the short list make exactly 100,000, which does not exceed it.
 */
const MANY = 60_000;
/**
 * B1 stays free, so that cases can put a total or another formula into the title row.
 */
const rows = { A1: 'City', A2: list('city'), B2: list('amount') };
const group = { groups: [{ range: 'A2:B2', noAggregate: true }] };
/**
 * Row 3 is left for the summaries that cases add, and B1 is empty, which gives one of them a cell
 * outside the detail to refer to.
 */
const grid = { A2: by('city'), B2: sum('amount') };
const warn = [{ stylesConfig: { color: 'red' } }];
/**
 * Lies on a cell of the list. Cases that move it to D9 show that a list minds only formats on its
 * own cells, while groups in groups are refused for a format anywhere on the sheet.
 */
const format = { range: 'A2:A2', rules: [{ condition: 'empty', style: {} }] };
const blocks = { A1: by('city'), A2: by('region') };
/**
 * B1 grows to the right, which makes this a cross table. One record is enough for its case, as
 * choose.ts hands that check a budget of zero cells.
 */
const cross = { A1: 'x', B1: by('product', 'right'), A2: by('city'), B2: sum('amount', 'both') };
const nested = { A1: by('region', 'none'), A2: by('city'), B2: sum('amount') };
/**
 * The single child is what leads to the nested-group rules.
 */
const inner = { groups: [{ range: 'A1:C3', children: [{ range: 'A2:C2' }] }] };
const blockGroup = (more: object = {}) => ({ groups: [{ range: 'A1:B2', ...more }] });
/**
 * The range ends at column B, so the text that a case puts into C2 stands outside it.
 */
const columns = { ...group, columnsReport: { enabled: true, count: 2 } };

test.each<[string, string, Parameters<typeof sketch>[0], Partial<TemplateSheet>, number?]>([
  ['a list', 'group-detail', rows, {}],
  ['a list with its total in the title', 'group-detail', { ...rows, B1: '=SUM(B2)' }, group],
  ['a short list', 'below-threshold', rows, {}, 50_000],
  ['no records', 'no-data', rows, {}, 0],
  ['an average by hand', 'formula-reference', { ...rows, B1: '=SUM(B2)/COUNT(B2)' }, group],
  ['paging by paper', 'split-sheet-paging', rows, { paging: { type: 2 } }],
  ['a format on its cells', 'conditional-formats', rows, { conditionalFormats: [format] }],
  ['a format elsewhere', 'group-detail', rows, { conditionalFormats: [{ ...format, range: 'D9:D9' }] }],
  ['a warning', 'dynamic-cell-style', { ...rows, B2: { ...list('amount'), warn } }, {}],
  ['cells that fold', 'tree-cell', { ...rows, B2: { ...list('amount'), collapsible: true } }, {}],
  ['a filter', 'filter', rows, { groups: [{ range: 'A2:B2', filter: { field: 'a', operator: '=', value: 1 } }] }],
  ['a tree', 'tree', rows, { ...group, treeReport: { enabled: true } }],
  ['a merge over its cells', 'merge', rows, { ...group, merges: ['A2:B2'] }],
  ['a merged title', 'group-detail', rows, { ...group, merges: ['A1:B1'] }],
  ['a formula for each record', 'detail-formula', { ...rows, C2: '=B2*2' }, { groups: [{ range: 'A2:C2' }] }],
  ['a total below', 'group-detail', { ...grid, B3: '=SUM(B2)' }, { groups: [{ range: 'A2:B3' }] }],
  [
    'more than a total below',
    'unsupported-summary-formula',
    { ...grid, B3: '=SUM(B2)+1' },
    { groups: [{ range: 'A2:B3' }] },
  ],
  ['a median below', 'unsupported-summary-function', { ...grid, B3: '=MEDIAN(B2)' }, { groups: [{ range: 'A2:B3' }] }],
  [
    'a total of chosen cells',
    'unsupported-summary-selector',
    { ...grid, B3: '=SUM(B2[!0])' },
    { groups: [{ range: 'A2:B3' }] },
  ],
  [
    'a total of other cells',
    'summary-reference-outside-detail',
    { ...grid, B3: '=SUM(B1)' },
    { groups: [{ range: 'A2:B3' }] },
  ],
  [
    'subtotals',
    'tiered-summary',
    { A1: by('region'), B1: by('city'), C1: sum('a'), B2: 'sum', A3: 'all' },
    { groups: [{ range: 'A1:C3' }] },
  ],
  ['nothing that grows', 'unsupported-layout', { A1: by('city', 'none') }, { groups: [{ range: 'A1:A1' }] }],
  ['blocks', 'block-repeat', blocks, blockGroup()],
  ['sorted blocks', 'unsupported-plan-feature', blocks, blockGroup({ sort: [{ field: 'city', direction: 'asc' }] })],
  ['blocks with a formula', 'unsupported-cell-feature', { ...blocks, B1: '=A1' }, blockGroup()],
  ['blocks for each key', 'unsupported-layout', blocks, blockGroup({ repeat: { isRepeat: true, repeatKey: 'city' } })],
  ['columns', 'columns', { A2: by('city'), B2: by('region') }, columns],
  ['columns beside a text', 'static-cells-outside-range', { ...rows, C2: 'x' }, columns],
  ['a cross table', 'cross-table', cross, {}, 1],
  ['groups in groups', 'nested-group', nested, inner],
  ['small groups in groups', 'below-threshold', nested, inner, 10],
  ['groups in groups with a share', 'formula-reference', { ...nested, C2: '=B2/SUM(B2[!0])' }, inner],
  [
    'groups in groups beside any format',
    'conditional-formats',
    nested,
    { ...inner, conditionalFormats: [{ ...format, range: 'D9:D9' }] },
  ],
])('%s: %s', (_, expected, cells, more, count = MANY) => {
  // Only a count that is left out becomes MANY; the 0 of the case without records stays 0.
  expect(decide(sketch(cells, more), count)).toBe(expected);
});
