/*
 * Compiles lists of steps over two small tables and runs the queries in a real `SampleStore`, so
 * the generated SQL is tested by its rows and not by its wording. `steps` makes the nodes,
 * `compile` builds the query, and `run` also executes it and gives the cells. Refusals are tested
 * on the result of `compile` alone, without running anything. The tests share one store and only
 * read from it; it is filled once before them and closed after the last.
 */
import { afterAll, expect, test } from 'vitest';
import type { DatasheetColumn, VisualNode } from '../../../renderer/contracts/data';
import type { Json } from '../../../renderer/contracts/widget';
import { SampleStore } from '../index';
import { type Cell, date, number, type SampleTable, text } from '../tables';
import { compileSteps, numbered, type StepTable } from './index';

/**
 * Months count from 0, so this is noon on 15 June 2026, local time. The expected days and months
 * up to now depend on it.
 */
const now = new Date(2026, 5, 15, 12);
const store = new SampleStore(() => now);
afterAll(() => store.close());

const sales: SampleTable = {
  ...{ id: 1, name: 'sales', folder: '' },
  columns: [date('day'), text('region'), number('amount'), text('tags')],
  // The days come in each form that a cell may have here: text with a time, text without one,
  // milliseconds, and null. The last row is null but for a text with a quote in it, which would
  // break SQL that is put together carelessly.
  rows: () => [
    ['2026-01-31 10:00:00', '华东', 3, 'a,b'],
    ['2026-02-01', '华南', 5, ''],
    [Date.parse('2026-02-28T09:30:00'), '华东', 4, 'c'],
    [null, null, null, "x'y"],
  ],
};
const targets: SampleTable = {
  ...{ id: 2, name: 'targets', folder: '', columns: [text('area'), number('target')] },
  // "华东" is there twice to tell a join of the first match from a join of all, and "华北" has no
  // partner in `sales`.
  rows: () => [
    ['华东', 10],
    ['华东', 20],
    ['华北', 30],
  ],
};
for (const table of [sales, targets]) store.add(table);
/**
 * `numbered` adds the row places that the steps need in their input. The name serves as the key
 * too, so the configs below can use plain names.
 */
const tableOf = ({ name, columns }: SampleTable): StepTable => ({
  select: numbered({ sql: `select * from ${name}`, values: [] }),
  fields: columns.map((column): DatasheetColumn => ({ ...column, o_name: column.name, valid: true })),
});

/**
 * The ids are the places in the list as texts, so "0" in `schemas` and `diagnostics` means the
 * first step.
 */
const steps = (...list: [type: string, config: Json][]) =>
  list.map(
    ([type, config], place): VisualNode => ({
      ...{ id: String(place), type, config, name: '', note: '', group_id: null },
    }),
  );
/**
 * Any sheet id gives `targets`, so the `sheet: 2` in the configs isn't looked up.
 */
const compile = (nodes: VisualNode[]) => compileSteps(tableOf(sales), nodes, { now, sheet: () => tableOf(targets) });
async function run(...list: [type: string, config: Json][]): Promise<Cell[][]> {
  const { select, diagnostics } = compile(steps(...list));
  // `compileSteps` still gives a query of the steps before a refused one. Without this check a
  // refusal would show up only as puzzling rows.
  expect(diagnostics).toEqual({});
  return (await store.run(1, select)).data;
}
/**
 * Drops the columns of `sales` that aren't named. Columns added by earlier steps aren't mentioned
 * and stay, so `only()` without names shows just those.
 */
const only = (...fields: string[]): [string, Json] => [
  'field_settings',
  {
    fields: ['day', 'region', 'amount', 'tags']
      .filter((key) => !fields.includes(key))
      .map((field) => ({ field, valid: false })),
  },
];
const last = (rows: Cell[][]) => rows.map((row) => row.at(-1));

// Each case lists the results for the four rows of `sales`. From 2026-01-31 to 2026-06-15 there
// are 28 + 31 + 30 + 31 + 15 = 135 days. For 5, CEIL(2.5) - FLOOR(-2.5) is 3 + 3 = 6, which shows
// that negative numbers are rounded down and not towards 0.
test.each<[string, string, Cell[]]>([
  ['arithmetic', 'ROUND(`amount` / 2 - -1, 1)', [2.5, 3.5, 3, null]],
  ['a condition', "IF(AND(`amount` >= 4, `region` <> '华南'), '高', \"低\")", ['低', '低', '高', '低']],
  ['texts', 'CONCAT(LEFT(`region`, 1), RIGHT(`tags`, 2), LEN(`tags`))', ['华,b3', '华0', '华c1', "'y3"]],
  ['dates', 'YEAR(`day`) * 100 + MONTH(`day`)', [202601, 202602, 202602, null]],
  ['days', 'DATEDIFF(TODAY(), `day`)', [135, 134, 107, null]],
  ['hostile text', "REPLACE(`region`, '华东', \"');--\")", ["');--", '华南', "');--", '']],
  ['whole numbers', 'CEIL(`amount` / 2) - FLOOR(-`amount` / 2)', [4, 6, 4, null]],
])('formula: %s', async (_title, expression, expected) => {
  expect(last(await run(['formula_column', { name: 'x', expression }]))).toEqual(expected);
});

test('steps compute with the amounts that a column of texts has', async () => {
  const expression = "IF(`amount` = 3, '1,250.00', IF(`amount` = 4, '50%', '待定'))";
  const price: [string, Json] = ['formula_column', { name: 'price', data_type: 3, expression }];
  const half: [string, Json] = ['formula_column', { name: 'half', expression: '`price` / 2 - `price`' }];
  // "1,250.00" counts as 1250, so 625 - 1250 is -625, and "50%" counts as 0.5, so 0.25 - 0.5 is
  // -0.25. "待定" is no amount and gives null.
  expect(last(await run(price, half))).toEqual([-625, null, -0.25, null]);
  const sum = { group_fields: [], aggregations: [{ field: 'price', function: 'sum' }] };
  expect(last(await run(price, ['group_by', sum]))).toEqual([1250.5]);
});

test('a formula that is declared as numbers gives numbers, and what is none counts in no total', async () => {
  const expression = "REPLACE(IF(`amount` = 3, '1,250', IF(`amount` = 4, '70', '待定')), ',', '')";
  const price: [string, Json] = ['formula_column', { name: 'price', data_type: 2, expression }];
  expect(last(await run(price))).toEqual([1250, '待定', 70, '待定']);
  const totals = ['sum', 'avg', 'min', 'max', 'count'].map((name) => ({ name, field: 'price', function: name }));
  // Only 1250 and 70 are numbers: their sum is 1320 and their mean 660, not 330 as with zeros for
  // the other two. The count takes all four, since the texts are values too.
  expect(await run(price, ['group_by', { group_fields: [], aggregations: totals }])).toEqual([
    [1320, 660, 70, 1250, 4],
  ]);
});

test.each([
  ['`gone`', '字段不存在：gone'],
  ['`amount` `amount`', '不应出现“amount”'],
  ['IF(1)', 'IF 的参数个数不正确'],
  ['`amount`; drop', '无法识别：; drop'],
  ['amount', '无法识别：amount'],
])('formula %s is refused: %s', (expression, message) => {
  const { diagnostics, fields } = compile(steps(['formula_column', { name: 'x', expression }]));
  expect(diagnostics['0']?.[0]?.message).toBe(message);
  // The refused step adds no column, so the four fields of `sales` are what is left.
  expect(fields).toHaveLength(4);
});

// Most cases end with `only` to keep the expected rows short. In "groups" the smallest day of "华东"
// is the one in milliseconds, because SQLite sorts numbers before texts. In "a part of a time" 1
// February 2026 is a Sunday and still belongs to week 5.
test.each<[string, [string, Json][], Cell[][]]>([
  [
    'the total of a group on each row',
    [['aggregate_column', { name: 'x', group_fields: ['region'], field: 'amount' }], only('region')],
    [
      ['华东', 7],
      ['华南', 5],
      ['华东', 7],
      [null, null],
    ],
  ],
  [
    'different values of all rows',
    [['aggregate_column', { name: 'x', group_fields: [], field: 'region', function: 'dcount' }], only('region')],
    [
      ['华东', 2],
      ['华南', 2],
      ['华东', 2],
      [null, 2],
    ],
  ],
  [
    'the first match of another sheet',
    [
      ['add_columns', { sheet: 2, left_field: 'region', right_field: 'area', select_fields: ['target'] }],
      only('region'),
    ],
    [
      ['华东', 10],
      ['华南', null],
      ['华东', 10],
      [null, null],
    ],
  ],
  [
    'all matches, and only these',
    [
      [
        'left_join',
        {
          sheet: 2,
          kind: 'inner',
          conditions: [{ left_field: 'region', right_field: 'area' }],
          select_fields: ['target'],
        },
      ],
      only('amount'),
    ],
    [
      [3, 10],
      [3, 20],
      [4, 10],
      [4, 20],
    ],
  ],
  [
    'rows below',
    [['union', { sheet: 2, mappings: [{ left_field: 'region', right_field: 'area' }] }], only('region', 'amount')],
    [
      ['华东', 3],
      ['华南', 5],
      ['华东', 4],
      [null, null],
      ['华东', null],
      ['华东', null],
      ['华北', null],
    ],
  ],
  [
    'groups',
    [
      [
        'group_by',
        {
          group_fields: ['region'],
          aggregations: [{ field: 'amount' }, { field: 'day', function: 'min', name: 'first' }],
        },
      ],
    ],
    [
      ['华东', 7, Date.parse('2026-02-28T09:30:00')],
      ['华南', 5, '2026-02-01'],
      [null, null, null],
    ],
  ],
  [
    'a filter',
    [
      ['filter', { conditions: [{ field: 'region', operator: 2, value: '华' }, { formula: '`amount` > 3' }] }],
      only('amount'),
    ],
    [[5], [4]],
  ],
  [
    'one of two',
    [
      [
        'filter',
        {
          logic: 'or',
          conditions: [
            { field: 'amount', operator: 1, value: 3 },
            { field: 'region', operator: 3 },
          ],
        },
      ],
      only('amount'),
    ],
    [[3], [null]],
  ],
  [
    'empty values last',
    [['sort', { rules: [{ field: 'amount', direction: 'desc' }] }], only('amount')],
    [[5], [4], [3], [null]],
  ],
  [
    'the first of the sorted rows stays',
    [
      ['sort', { rules: [{ field: 'amount', direction: 'desc' }] }],
      ['deduplicate', { fields: ['region'] }],
      only('amount'),
    ],
    [[5], [4], [null]],
  ],
  [
    'a part of a time',
    [['extract_time', { name: 'x', field: 'day', part: 'week' }], only('region')],
    [
      ['华东', 5],
      ['华南', 5],
      ['华东', 9],
      [null, null],
    ],
  ],
  [
    'whole months between times',
    [['time_diff', { name: 'x', left_field: '__now__', right_field: 'day', unit: 'month' }], only('region')],
    [
      ['华东', 4],
      ['华南', 4],
      ['华东', 3],
      [null, null],
    ],
  ],
  [
    'values as columns',
    [
      [
        'pivot',
        {
          row_fields: [],
          column_field: 'region',
          value_field: 'amount',
          values: ['华南', '华东'],
          output_names: ['S', 'E'],
        },
      ],
    ],
    [[5, 7]],
  ],
  [
    'columns as rows',
    [
      only('region', 'amount'),
      ['unpivot', { id_fields: ['region'], value_fields: ['amount'], attribute_name: 'k', value_name: 'v' }],
    ],
    [
      ['华东', 'amount', 3],
      ['华南', 'amount', 5],
      ['华东', 'amount', 4],
      [null, 'amount', null],
    ],
  ],
  [
    'parts as columns',
    [['split', { field: 'tags', separator: ',', into: 'columns', output_names: ['p', 'q'] }], only()],
    [
      ['a', 'b'],
      ['', null],
      ['c', null],
      ["x'y", null],
    ],
  ],
  [
    'parts as rows',
    [['split', { field: 'tags', separator: ',', into: 'rows' }], only('tags')],
    [['a'], ['b'], [''], ['c'], ["x'y"]],
  ],
  [
    'the first value that equals, and the first condition that holds',
    [
      ['assign_column', { name: 'x', field: 'region', rules: [{ value: '华东', result: 'E' }], other: '-' }],
      [
        'condition_label',
        { name: 'y', labels: [{ label: '大', conditions: [{ field: 'amount', operator: 3, value: 3 }] }] },
      ],
      only(),
    ],
    [
      ['E', null],
      ['-', '大'],
      ['E', '大'],
      ['-', null],
    ],
  ],
])('%s', async (_title, list, expected) => {
  expect(await run(...list)).toEqual(expected);
});

test('texts that become numbers lose nothing that is none', async () => {
  const written = "IF(`region` = '华南', '1,250', `tags`)";
  const rows = await run(
    ['formula_column', { name: 'x', data_type: 3, expression: written }],
    ['field_settings', { fields: [{ field: 'x', data_type: 2 }] }],
  );
  // `field_settings` puts the fields it lists first, so `x` is the first cell here. Only "1,250"
  // reads as a number; the other texts stay as they were.
  expect(rows.map(([x]) => x)).toEqual(['a,b', 1250, 'c', "x'y"]);
});

test('a column is not joined over another one, and what follows is not read', () => {
  const { diagnostics, schemas } = compile(
    steps(
      ['formula_column', { name: 'target', expression: '1' }],
      [
        'left_join',
        { sheet: 2, conditions: [{ left_field: 'region', right_field: 'area' }], select_fields: ['target'] },
      ],
      ['filter', { conditions: [] }],
    ),
  );
  // The join is refused before its schema is stored, and the loop ends there, so neither it nor
  // the filter has an entry.
  expect(Object.keys(schemas)).toEqual(['0']);
  expect(diagnostics).toMatchObject({ 1: [{ message: '列名已存在：target，请先重命名', fields: ['target'] }] });
});
