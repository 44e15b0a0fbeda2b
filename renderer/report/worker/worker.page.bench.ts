/*
 * Compares what the page itself pays when a report is expanded in the worker with what the bare
 * copying of its rows costs. Two reports read the same 100,000 rows, one as a flat list and one as
 * groups within groups. Nine rounds fill four lists of times, and the middle value of each list
 * goes into the figure. The rows are built anew before each timed step, so no step gains from what
 * an earlier one read.
 */
import { figure } from '../../../e2e/kit/bench';
import type { RawData } from '../../contracts/reportTemplate';
import type { CellValue } from '../../contracts/sheet';
import { by, list, report, sketch, sum } from '../engine/fixtures/sketch';
import { processReportToSpreadData } from '../engine/index';
import { getWorker, runInWorker } from './dispatch';
import { EXPAND } from './protocol';
import { unpackSheets } from './unpack';

const FIELDS = ['region', 'city', ...Array.from({ length: 18 }, (_, place) => `measure${place}`)];
/**
 * City changes after 20 rows and region with each row, so 1,000 rows hold each of the 1,000 pairs
 * once and every pair gets 100 rows. Measures are quarters from 0 to 2499.75: row 1 has 31 / 4 =
 * 7.75 in `measure0`.
 */
const orders = Array.from({ length: 100_000 }, (_, row): CellValue[] => [
  `Region ${(row * 7919) % 20}`,
  `City ${Math.floor(row / 20) % 50}`,
  ...FIELDS.slice(2).map((_, place) => ((row * 31 + place * 17) % 10_000) / 4),
]);
const rawData = (): RawData => ({
  // Another answer: what was read of the last one is of no use.
  orders: { columnarRows: true, columns: FIELDS, data: orders.map((row) => [...row]) },
});

const dataSources = [{ name: 'orders' }];
const ledger = report(
  sketch(Object.fromEntries(FIELDS.map((field, col) => [`${String.fromCharCode(65 + col)}1`, list(field)])), {
    dataSources,
  }),
);
const nested = report(
  sketch(
    { A1: by('region', 'none'), A2: by('city'), B2: sum('measure0'), C2: by('measure1', 'right'), D2: sum('measure2') },
    { dataSources, groups: [{ range: 'A1:D2', children: [{ range: 'A2:B2' }] }] },
  ),
);

/**
 * Sorts a copy; of nine times it takes the fifth, so a single slow round doesn't count.
 */
const median = (times: readonly number[]) => times.toSorted((one, other) => one - other)[Math.floor(times.length / 2)]!;

/**
 * The clock stops when `work` returns. For a promise that is before its answer, so `sent` leaves
 * out the time spent waiting for the worker.
 */
function timed<Result>(times: number[], work: () => Result): Result {
  const start = performance.now();
  const result = work();
  times.push(performance.now() - start);
  return result;
}

for (const [name, config] of [
  ['a list of 100,000 rows x 20', ledger],
  ['groups in groups over them', nested],
] as const) {
  figure(`the page's part in ${name}`, {
    measure: async () => {
      const [message, sent, read, own]: number[][] = [[], [], [], []];
      for (let round = 0; round < 9; round++) {
        const alone = rawData();
        // `postMessage` copies its data before it returns, so this is the price of the copy alone.
        timed(message!, () => getWorker()!.postMessage({ rawData: alone }));
        const data = rawData();
        const reply = await timed(sent!, () => runInWorker({ action: EXPAND, config, rawData: data, params: {} }));
        timed(read!, () => unpackSheets(reply, data));
        const onPage = rawData();
        timed(own!, () => processReportToSpreadData(config, onPage, {}));
      }
      const inWorker = median(sent!) + median(read!);
      const ratio = (inWorker / median(message!)).toFixed(2);
      return `${inWorker.toFixed(0)} ms, ${ratio} x the message alone; ${median(own!).toFixed(0)} ms without the worker`;
    },
    goal: 'at most 1.3 times the message alone',
  });
}
