/*
 * Checks that a report comes out the same from the worker as from the page, and how jobs behave
 * when they overlap, fail or lose their worker. The sheets of the table run over one large
 * dataset, while the later tests use reports of a single cell. All tests share the worker that
 * `getWorker` hands out. The last test ends it for good, so tests that need it have to stand
 * before that one.
 */
import { expect, test, vi } from 'vitest';
import type { RawData, TemplateSheet } from '../../contracts/reportTemplate';
import type { CellValue, SheetRecord, WarnRule } from '../../contracts/sheet';
import { by, list, report, sketch, sum } from '../engine/fixtures/sketch';
import { processReportToSpreadData } from '../engine/index';
import { getWorker, processReportToSpreadDataAsync, runInWorker } from './dispatch';
import { EXPAND, type WorkerReply } from './protocol';

/**
 * Twice the `LEAST_ROWS` of `sortsManyValues`. It looks at every tenth row here: `id` shows 4,000
 * different values and counts as many, while `city` has at most 901 and doesn't.
 */
const COUNT = 40_000;
/**
 * Scattered values that are the same in each run. `Math.imul` keeps the product within 32 bits,
 * and `>>>` makes it non-negative, so the result lies from 0 to `size - 1`. Row 0 with step 7919
 * and size 40 gives 7919 >>> 7 = 61, and 61 % 40 = 21, hence `R21`.
 */
const pick = (row: number, step: number, size: number) => (Math.imul(row + 1, step) >>> 7) % size;
/**
 * Parents form one tree: rows 1 to 7 hang below row 0, rows 8 to 15 below row 1. Row 0 needs its
 * null, because 0 / 8 would make it its own parent. About every ninth city is null, so empty keys
 * are grouped too.
 */
const orders = Array.from({ length: COUNT }, (_, row): CellValue[] => [
  row,
  row > 0 ? Math.floor(row / 8) : null,
  `R${pick(row, 7919, 40)}`,
  pick(row, 1299709, 9) ? `C${pick(row, 15485863, 900)}` : null,
  `P${pick(row, 49979687, 4)}`,
  pick(row, 86028121, 1000) / 4,
]);
const columns = ['id', 'parent', 'region', 'city', 'product', 'amount'];
/**
 * One row for each region that `orders` can name, so the join finds exactly one partner for every
 * order. Managers repeat after seven.
 */
const regions = Array.from({ length: 40 }, (_, row) => ({ region: `R${row}`, manager: `M${row % 7}` }));
const rawData: RawData = {
  orders: { columnarRows: true, columns, data: orders },
  regions,
};

const dataSources = [{ name: 'orders' }, { name: 'regions' }];
const merged = { merge: true };
const warn: WarnRule[] = [
  {
    filter: { logic: 1, params: [{ logic: 1, params: [{ column: '', data_type: 2, type: 3, value: 200 }] }] },
    stylesConfig: { color: '#ff0000' },
  },
];
const links = [{ type: 2, url: 'a', openType: 1, params: [{ key: 'k', type: 1, value: 'city' }] }] as never;

/**
 * Title, cells and further settings of each sheet. The title fills `%s` in the name of the test,
 * and the settings are laid over the common `dataSources`.
 */
const sheets: [string, Parameters<typeof sketch>[0], Partial<TemplateSheet>][] = [
  [
    'a list with a total, warnings and links',
    {
      A1: 'City',
      B1: '=SUM(B2)',
      A2: { ...list('city'), links },
      B2: { ...list('amount'), warn },
      C2: { formula: '=B2/SUM(B2[!0])', expansion: 'down' },
    },
    { groups: [{ range: 'A2:C2', noAggregate: true, sort: [{ field: 'amount', direction: 'desc' }] }] },
  ],
  [
    'subtotals',
    {
      A1: by('region', 'down', merged),
      B1: by('city', 'down', merged),
      C1: list('id'),
      D1: list('amount'),
      B2: 'sum',
      D2: '=SUM(D1)',
      A3: 'all',
      D3: {},
    },
    { groups: [{ range: 'A1:D3', noAggregate: true }] },
  ],
  [
    'a cross table',
    { A1: 'City', B1: by('product', 'right'), A2: by('city'), B2: sum('amount', 'both'), C2: by('region') },
    { groups: [{ range: 'A1:C2' }] },
  ],
  [
    'groups in groups',
    {
      A1: by('region', 'none'),
      B1: by('product', 'right'),
      A2: by('city'),
      B2: sum('amount', 'both'),
      A3: 'sum',
      B3: { formula: '=SUM(B2)', expansion: 'right' },
    },
    { groups: [{ range: 'A1:B3', children: [{ range: 'A2:B3' }] }] },
  ],
  [
    'blocks of joined rows',
    { A1: by('id'), B1: by('manager@regions'), A2: by('amount') },
    {
      groups: [
        {
          range: 'A1:B2',
          join: {
            mainSource: 'orders',
            relations: [{ source: 'regions', on: { local: 'region', foreign: 'region' } }],
          },
        },
      ],
    },
  ],
  [
    'columns',
    { A1: by('id'), A2: by('city'), A3: by('amount') },
    { groups: [{ range: 'A1:A3', noAggregate: true }], columnsReport: { enabled: true, count: 3 } },
  ],
  [
    'a folded tree',
    { A1: list('id'), B1: list('parent'), C1: list('amount') },
    {
      groups: [{ range: 'A1:C1' }],
      treeReport: { enabled: true, idField: 'id', parentField: 'parent', defaultExpanded: false },
    },
  ],
  [
    'a region for each key',
    { A1: 'City', A2: list('city'), B2: list('amount'), C2: list('id'), B3: '=SUM(B2)' },
    { groups: [{ range: 'A1:C3', repeat: { isRepeat: true, repeatKey: 'region' } }] },
  ],
];

/** A sheet without the provider, and some of its rows. */
function contentOf({ rowProvider, ...record }: SheetRecord) {
  const count = record.rows.len;
  // 300 places spread from the first row to the last: of 40,000 rows these are 0, 133, 267 and so
  // on up to 39,999. Both sheets are read at the same places in the same order before their cache
  // numbers are taken, so those numbers can be compared as well.
  const rows = Array.from({ length: 300 }, (_, place) => Math.floor((place * (count - 1)) / 299));
  return [
    record,
    rowProvider && rows.map((row) => [rowProvider.getRow(row), rowProvider.getTemplateRow(row)]),
    rowProvider?.getCacheStats?.(),
  ];
}

test.each(sheets)('%s comes from the worker as the page makes it', async (_, cells, more) => {
  const config = report(sketch(cells, { dataSources, ...more }));
  const [own] = processReportToSpreadData(config, rawData, {});
  // The worker is asked directly first, because the comparison at the end would also hold for rows
  // that were made on the page.
  const reply = await runInWorker({ action: EXPAND, config, rawData, params: {} });
  expect('packedRows' in reply[0]!).toBe(true);
  const [sent] = await processReportToSpreadDataAsync(config, rawData, {});
  expect(contentOf(sent!)).toEqual(contentOf(own!));
});

/**
 * The only cell holds the name of the sheet, so a result shows which job it belongs to.
 */
const small = (name: string) => ({ ...report(sketch({ A1: name })), name });

test('jobs share the worker, and each hears of its own sheets', async () => {
  const heard: string[] = [];
  const run = (name: string) =>
    processReportToSpreadDataAsync(small(name), {}, {}, {}, (phase, total, message) => {
      heard.push(`${name} ${phase}/${total} ${message}`);
    }).then(([sheet]) => {
      heard.push(`${name} done`);
      return sheet!.rows[0]!.cells[0]!.text;
    });
  expect(await Promise.all([run('a'), run('b')])).toEqual(['a', 'b']);
  const steps = ['0/1 Processing sheet 1/1...', '1/1 Complete', 'done'];
  // How the lines of the two jobs mix is left open; only the order within one job is checked.
  // `done` has to come last, so all progress is heard before the promise resolves.
  expect(heard.filter((line) => line.startsWith('b'))).toEqual(steps.map((step) => `b ${step}`));
});

test('the worker answers what it can do, and nothing else', async () => {
  const job = { config: small('a'), rawData: {}, params: {} };
  await expect(runInWorker({ action: 'other', ...job })).rejects.toThrow('Unsupported worker action: other');
  const answers: WorkerReply[] = [];
  const worker = getWorker()!;
  const hear = ({ data }: MessageEvent<WorkerReply>) => answers.push(data);
  worker.addEventListener('message', hear);
  // None of these gets an answer: no message at all, a start without an id, and a stop for a job
  // that isn't there. The start after them has an id and is refused by name, so its error has to
  // be the first thing heard.
  for (const message of [undefined, { type: 'start' }, { type: 'stop', id: 'x' }]) worker.postMessage(message);
  worker.postMessage({ type: 'start', id: 'last' });
  await vi.waitFor(() => expect(answers).toHaveLength(1));
  expect(answers[0]).toEqual({ type: 'error', id: 'last', payload: { message: 'Unsupported worker action: ' } });
  worker.removeEventListener('message', hear);
});

test('a report that is wrong says so, and rows that cannot be sent are read here', async () => {
  const nameless = report({ name: '' });
  await expect(processReportToSpreadDataAsync(nameless, {}, {})).rejects.toThrow('Each sheet must have a name');
  // A function can't be cloned into a message, so these params can't reach a worker, yet the sheet
  // has to come.
  const [sheet] = await processReportToSpreadDataAsync(small('a'), {}, { format: () => 'x' });
  expect(sheet!.rows[0]!.cells[0]!.text).toBe('a');
});

test('jobs in flight end on the page when the worker dies, and so do all later ones', async () => {
  const worker = getWorker()!;
  // With sending silenced no reply can arrive, so both jobs are still open when the error strikes.
  const post = vi.spyOn(worker, 'postMessage').mockImplementation(() => {});
  const waiting = [
    processReportToSpreadDataAsync(small('a'), {}, {}),
    processReportToSpreadDataAsync(small('b'), {}, {}),
  ];
  worker.dispatchEvent(new ErrorEvent('error'));
  const texts = (await Promise.all(waiting)).map(([sheet]) => sheet!.rows[0]!.cells[0]!.text);
  // Two posts mean that both jobs had gone to the worker and that neither was posted again
  // afterwards.
  expect([texts, post.mock.calls.length, getWorker()]).toEqual([['a', 'b'], 2, undefined]);
  expect(await processReportToSpreadDataAsync(small('c'), {}, {})).toHaveLength(1);
  // `runInWorker` has no way back to the page and rejects; only `processReportToSpreadDataAsync`
  // falls back.
  await expect(runInWorker({ action: EXPAND, config: small('d'), rawData: {}, params: {} })).rejects.toThrow(
    'Worker not available',
  );
});
