import { figure } from '../../../e2e/kit/bench';
import type { RawData } from '../../contracts/reportTemplate';
import type { CellValue } from '../../contracts/sheet';
import { by, list, report, sketch, sum } from '../engine/fixtures/sketch';
import { processReportToSpreadData } from '../engine/index';
import { getWorker, processReportToSpreadDataAsync } from './dispatch';

const FIELDS = ['region', 'city', ...Array.from({ length: 18 }, (_, place) => `measure${place}`)];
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

/** For how long the page could do nothing else while some work went on. */
async function blocked(work: () => Promise<unknown>): Promise<number> {
  const { port1, port2 } = new MessageChannel();
  let sum = 0;
  let last = performance.now();
  let isOver = false;
  const beat = () => {
    const now = performance.now();
    if (now - last > 1) sum += now - last;
    last = now;
    if (!isOver) port1.postMessage(null);
  };
  port2.onmessage = beat;
  port1.postMessage(null);
  await work();
  beat();
  isOver = true;
  port1.close();
  return sum;
}

async function median(measure: () => Promise<number>): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 7; round++) times.push(await measure());
  return times.sort((one, other) => one - other)[3]!;
}

for (const [name, config] of [
  ['a list of 100,000 rows x 20', ledger],
  ['groups in groups over them', nested],
] as const) {
  figure(`the page waits for ${name}`, {
    measure: async () => {
      await processReportToSpreadDataAsync(config, rawData(), {});
      const inWorker = await median(() => {
        const data = rawData();
        return blocked(() => processReportToSpreadDataAsync(config, data, {}));
      });
      const message = await median(() => {
        const data = rawData();
        return blocked(async () => getWorker()!.postMessage({ rawData: data }));
      });
      const onPage = await median(() => {
        const data = rawData();
        return blocked(async () => processReportToSpreadData(config, data, {}));
      });
      const ratio = (inWorker / message).toFixed(2);
      return `${inWorker.toFixed(0)} ms, ${ratio} x the message alone; ${onPage.toFixed(0)} ms without the worker`;
    },
    goal: 'at most 1.3 times the message alone',
  });
}
