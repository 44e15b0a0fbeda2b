/*
 * Times the older expansion on reports that the newer engine refuses, against the newer engine on
 * the same rows with the second dataset renamed. The answers are built from the sample tables and
 * kept as one JSON text, so that every parse gives equal rows in new objects. Both sides read the
 * same `answers`, which `after` replaces.
 */
import { bench } from '../../../e2e/kit/bench';
import { olderReports } from '../../../sample-server/data/reports/olderReports';
import { cardOrders } from '../../../sample-server/data/tables/cardOrders';
import { monthlySales, orderTargets } from '../../../sample-server/data/tables/orderTargets';
import type { ReportV2Config } from '../../contracts/reportTemplate';
import type { ReportDataset } from '../../contracts/sheet';
import { countCells } from '../engine/fixtures/sketch';
import { expandConfig } from '../template/upgrade';
import { expandOlder } from './report';

/**
 * Month 11 is December. A fixed day keeps the sample rows from depending on when the bench runs.
 */
const now = new Date(2026, 11, 31);
const tables: Readonly<Record<number, typeof cardOrders>> = { 108: cardOrders, 118: orderTargets };

/** Another reply each time: what was read of the last one is of no use. */
const answersTo = (ids: readonly (number | undefined)[]) => {
  const text = JSON.stringify(
    ids.map((id) => {
      // An id that is missing or has no table here gets the monthly sales.
      const table = tables[id ?? 0];
      if (!table) return { name: 'sales', response_data: monthlySales(now) };
      const columns = table.columns.map(({ name }) => name);
      return { name: table.name, response_data: { columns, data: [...table.rows(now)] } };
    }),
  );
  return () => JSON.parse(text) as ReportDataset[];
};

for (const { name, setting } of olderReports) {
  const { config, data } = setting as { config: ReportV2Config; data: { dataConfig: { id?: number }[] } };
  const read = answersTo(data.dataConfig.map(({ id }) => id));
  // A copy, since the older side still needs the shared name. The baseline gives the answer at
  // place 1 the same new name, so that source and rows still meet.
  const renamed = structuredClone(config);
  renamed.sheets[0]!.dataSources![1]!.name = 'other';
  let answers = read();
  bench(`${name}: 20,000 rows that today's engine refuses`, {
    run: () => expandOlder(config, answers).map(countCells),
    baseline: () =>
      expandConfig(
        renamed,
        answers.map((answer, place) => (place === 1 ? { ...answer, name: 'other' } : answer)),
      ).map(countCells),
    after: () => {
      answers = read();
    },
    goal: 'at most twice as long as with another name for the second dataset',
  });
}
