/*
 * Runs the older expansion from template to shown values, by two ways in. Tests of `LMDATAHANDLER`
 * turn a sketched sheet into an older option first and read the result back through `ptox`; the
 * others hand a whole report to `expandOlder` and look at its records. Most expectations are rows
 * of text, one string for each row, in which a dash stands for an empty cell.
 */
import { afterEach, expect, test, vi } from 'vitest';
import type { ReportDataset, SheetRecord } from '../../contracts/sheet';
import { by, list, report, shown, sketch, sum, table } from '../engine/fixtures/sketch';
import { converters } from '../grid/legacy/converters';
import { v2ToInternal } from '../template/toInternal';
import { LMDATAHANDLER } from './index';
import { ptox } from './output';
import { expandOlder } from './report';

afterEach(() => vi.unstubAllGlobals());

/**
 * The sketch is spread last, so data sources of its own replace the empty list.
 */
const option = (...[cells, more]: Parameters<typeof sketch>) =>
  converters(v2ToInternal(report({ dataSources: [], ...sketch(cells, more) }))[0]!);
/**
 * Any sheet type but 'design' will do: a designed sheet is padded to 100 rows and 26 columns.
 */
const seen = (sheet: ReturnType<typeof option>) => shown(ptox([sheet], 0, 'report')[0][0]!);

test('datasets on the web are asked with their own headers alone, and keep their places however long they take', async () => {
  const asked: unknown[] = [];
  const answers: Record<string, unknown> = {
    slow: { result: { items: [{ a: 1 }, { a: 0 }] } },
    fast: [{ b: 'x' }, { b: '' }, { b: 'z' }],
    none: {},
  };
  // The promise runs its function at once, so this is set before any request can call it.
  let answerSlow!: () => void;
  const othersAsked = new Promise<void>((resolve) => {
    answerSlow = resolve;
  });
  vi.stubGlobal('fetch', async (address: string, { method, headers, body }: RequestInit) => {
    asked.push([method, address, headers, body]);
    // The name is read from behind "own/", so a request that skipped the server address would fail
    // right here.
    const [, name] = /own\/(\w+)/.exec(address)!;
    if (name === 'none') answerSlow();
    // The first dataset gets its answer only once the third has been asked. If they were asked one
    // after another, this would wait forever.
    if (name === 'slow') await othersAsked;
    return name === 'lost' ? new Response('', { status: 500 }) : Response.json(answers[name!]);
  });
  const sheet = option(
    { A1: list('a@slow'), B1: list('b@fast'), C1: list('c@none') },
    { groups: [{ range: 'A1:C1' }] },
  );
  // With the path '$.data' a reply that is itself a list gives its items as rows.
  const web = (name: string, more: object = {}) => ({ name, type: 2, url: `/${name}`, xpath: '$.data', ...more });
  const datasets = [
    web('slow', { method: 'post', headers: { Key: 'k' }, body: { year: 2026 }, xpath: '$.data.result.items[*]' }),
    web('fast', { params: { q: '大 区' } }),
    web('none', { xpath: '$.data.rows' }),
  ];
  // Copied before the expansion, to show at the end that neither the sheet nor the datasets were
  // written to.
  const before = structuredClone([sheet, datasets]);
  const expanded = await LMDATAHANDLER.pivot(sheet, datasets, {}, (address) => `/own${address}`);
  // Side by side by their positions: nought is a value, and a shorter dataset ends earlier.
  expect(seen(expanded)).toEqual(['1 x -', '0  -', '- z -']);
  // The order is that of the datasets, because each request goes out before the first answer is
  // awaited. The key of the first reaches no other, and only a body that isn't text adds a content
  // type.
  expect(asked).toEqual([
    ['POST', '/own/slow', { 'Content-Type': 'application/json', Key: 'k' }, '{"year":2026}'],
    ['GET', '/own/fast?q=%E5%A4%A7+%E5%8C%BA', {}, undefined],
    ['GET', '/own/none', {}, undefined],
  ]);
  expect([sheet, datasets]).toEqual(before);
  // A failed request rejects the whole expansion, with the dataset's name put before the message.
  await expect(LMDATAHANDLER.pivot(sheet, [web('lost')], {}, (address) => `/own${address}`)).rejects.toThrow(
    'lost: HTTP 500',
  );
});

test.each([
  ['datasets, of which the first of a name counts', [dataset('orders', 'n\n1\n2'), dataset('orders', 'n\n3')]],
  ['a table without a name', { columns: ['n'], data: [[1], [2]] }],
  ['rows without a name', [{ n: 1 }, { n: 2 }]],
  ['tables by their ids', { orders: { columns: ['n'], data: [[1], [2]] } }],
])('data come as %s', (_, data) => {
  // A table or rows without a name serve every source of the sheet, so the cell finds them
  // whatever dataset it names.
  const expanded = LMDATAHANDLER._pivot(option({ A1: list('n') }), data);
  expect(seen(expanded)).toEqual(['1', '2']);
  // Scripts of authors read the older records.
  expect(expanded.CellConfig!.map(({ Row, Column, Value, o_r, Type }) => [Row, Column, Value, o_r, Type])).toEqual([
    [0, 0, 1, 0, 2],
    [1, 0, 2, 0, 2],
  ]);
});

function dataset(name: string, text: string): ReportDataset {
  return { name, response_data: table(text) as ReportDataset['response_data'] };
}

const values = ({ rows, cols }: SheetRecord) => shown({ rows, cols } as SheetRecord);

test('a template opens whatever is wrong with it', () => {
  // The expansion reports failures to the console; this keeps them out of the test's output.
  const error = vi.spyOn(console, 'error').mockReturnValue();
  const sheet = sketch(
    {
      A1: { ...by('region'), dataType: 'colour' as never },
      B1: { ...sum('amount'), expansion: 'sideways' as never },
      A3: 'end',
    },
    {
      groups: [
        { range: 'nowhere' },
        { range: 'A1:B1', join: { mainSource: 'orders', joinType: 'right', relations: [] } },
      ],
      merges: ['?', 'A3:B3'],
    },
  );
  const [record] = expandOlder(report(sheet), [dataset('orders', 'region amount\nEast 1')]);
  // The group with the unknown join fails alone: the row below it is still there, and its merge
  // has moved up from A3:B3 to A2:B2. The merge '?' is dropped, and the message names the refused
  // join.
  expect([values(record!).at(-1), record!.merges, record!.error_msg]).toEqual([
    'end -',
    ['A2:B2'],
    '不支持的连接类型: right',
  ]);
  error.mockRestore();
});

test('a dataset that was renamed since still fills the cells that know it by its former name', () => {
  const sheet = {
    ...sketch({ A1: by('region'), B1: sum('amount') }, { groups: [{ range: 'A1:B1' }] }),
    dataSources: [{ name: 'orders', sourceType: 'dataset', sourceRef: '17' }],
  };
  // The names differ, so only the id ties them together: 17 as a number here, '17' as text in the
  // source.
  const answer = { ...dataset('all orders', 'region amount\nEast 1\nWest 2'), id: 17 };
  expect(values(expandOlder(report(sheet), [answer])[0]!)).toEqual(['East 1', 'West 2']);
});

test('relative places run on into the neighbouring year, others stay in their own', () => {
  const cells = {
    A1: by('year'),
    B1: by('month'),
    C1: sum('amount'),
    D1: { formula: '=C1[B1:-1]', expansion: 'down' as const },
    E1: { formula: '=C1[B1:!1]', expansion: 'down' as const },
  };
  const [record] = expandOlder(report(sketch(cells, { groups: [{ range: 'A1:E1' }] })), [
    dataset('orders', 'year month amount\n2025 11 1\n2025 12 2\n2026 1 3\n2026 2 4'),
  ]);
  const found = [3, 4].map((column) =>
    [0, 1, 2, 3].map((row) => {
      // A reference of any kind but 'scalar' counts as undefined, as in the first row, which has
      // nothing before it.
      const [reference] = record!.rows[row]!.cells[column]!.formulaBinding!.refs;
      return reference!.kind === 'scalar' ? reference!.runtimeRow : undefined;
    }),
  );
  // Rows 0 and 1 are 2025, rows 2 and 3 are 2026. With -1, January 2026 in row 2 finds December
  // 2025 in row 1. With !1 each row finds the later month of its own year, row 1 or row 3.
  expect(found).toEqual([
    [undefined, 0, 1, 2],
    [1, 1, 3, 3],
  ]);
});

test('a relative date may stand where others have their value', () => {
  // The column carries its dataset before it and its cell behind it, and still has to find the
  // field `day`.
  const condition = { column: 'orders.day_A1', type: 4, data_type: 'datetime', date_value_type: 2, value: '$(1)' };
  const filter = { logic: 1, params: [{ logic: 1, params: [condition] }] } as never;
  const sheet = sketch({ A1: list('day') }, { groups: [{ range: 'A1:A1', filter }] });
  // The dates lie so far apart that the result doesn't hang on today. The row without a date
  // doesn't pass either.
  const rows = [{ day: '2001-01-01' }, { day: '9999-01-01' }, { day: null }];
  expect(values(expandOlder(report(sheet), [{ name: 'orders', response_data: rows }])[0]!)).toEqual(['9999-01-01']);
});

test('sums take numbers, also written ones, and what can be neither added up nor counted shows once', () => {
  // One cell for each aggregate, side by side from A1 to J1, all over the same field.
  const cells = Object.fromEntries(
    ['sum', 'mean', 'count', 'dcount', 'min', 'max', 'head', 'tail', 'sumEmpty', 'weightMean'].map(
      (aggregate, column) => [`${String.fromCharCode(65 + column)}1`, sum('mixed', 'none', { aggregate })],
    ),
  );
  const rows = [{ mixed: null }, { mixed: 1 }, { mixed: '5' }, { mixed: 1 }, { mixed: '' }, { mixed: 0.2 }];
  const [record] = expandOlder(report(sketch(cells)), [{ name: 'orders', response_data: rows }]);
  // Null and the empty text are left out, which leaves 1, '5', 1 and 0.2. Their sum is 7.2, the
  // mean 7.2 / 4 = 1.8, the count 4, and 3 of them differ. The head is 1, not the null before it.
  expect(values(record!)).toEqual(['7.2 1.8 4 3 0.2 5 1 0.2 7.2 1.8']);
});
