/*
 * Expands each sample report with both engines and compares their first sheets, once as stored and
 * once with a sort and a filter set in the headers. One set of answers feeds both. The older
 * engine applies the header states itself, while for the newer one they are worked into the config
 * beforehand.
 */
import { expect, test } from 'vitest';
import { olderReports } from '../../../sample-server/data/reports/olderReports';
import { cardOrders } from '../../../sample-server/data/tables/cardOrders';
import { monthlySales, orderTargets } from '../../../sample-server/data/tables/orderTargets';
import type { ReportV2Config, TemplateSheet } from '../../contracts/reportTemplate';
import type { ReportDataset } from '../../contracts/sheet';
import { type HeaderStates, withHeaderStates } from '../grid/loading/headerState';
import { expandConfig } from '../template/upgrade';
import { expandOlder } from './report';

/**
 * Month 11 is December. A fixed day gives the same rows on every run.
 */
const now = new Date(2026, 11, 31);
const answerOf = ({ name, columns, rows }: typeof cardOrders) => ({
  name,
  response_data: { columns: columns.map((column) => column.name), data: [...rows(now)].slice(0, 3000) },
});

/** The reader has sorted by the first column, downwards, and left out a region. */
const headersOf = ({ name, rows = [] }: TemplateSheet): HeaderStates => {
  const [found] = rows.flatMap(({ index, cells }) =>
    cells.flatMap(({ col, binding }) => (binding ? { o_r: index, o_c: col, binding } : [])),
  );
  // Needs a sheet with at least one bound cell; without one this line throws.
  const { binding, ...place } = found!;
  const datacell = { ...place, bindObj: { value: `${binding.source}.${binding.field}`, data_type: '3' as const } };
  const condition = { column: '订单.地区', type: 6, value: '华东', data_type: 3 as const };
  const filter = { ...place, name: '订单.地区', data_type: '3' as const, header_r: 0, header_c: 0 };
  return new Map([
    [
      name,
      {
        sortCell: [{ row: 1, col: 0, datacell, sort: 'desc' }],
        filterCell: { 地区: { ...filter, _filter: [{ logic: 1, params: [condition] }] } },
      },
    ],
  ]);
};

test.each(
  olderReports.flatMap((sample) => [
    { ...sample, isSorted: false },
    { ...sample, isSorted: true },
  ]),
)("$name is what today's engine would show, sorted and filtered by its headers: $isSorted", ({ setting, isSorted }) => {
  const { config, data } = setting as { config: ReportV2Config; data: { dataConfig: { id?: number }[] } };
  // A dataset with neither of the two ids gets the monthly sales.
  const answers: ReportDataset[] = data.dataConfig.map(({ id }) =>
    id === cardOrders.id
      ? answerOf(cardOrders)
      : id === orderTargets.id
        ? answerOf(orderTargets)
        : { name: 'sales', response_data: monthlySales(now) },
  );
  // Only the newer engine gets the second source as "other". Source and answer are both picked by
  // position 1, so the two lists must have the same order.
  const renamed = structuredClone(config);
  renamed.sheets[0]!.dataSources![1]!.name = 'other';
  const twin = answers.map((answer, place) => (place === 1 ? { ...answer, name: 'other' } : answer));
  const headers = isSorted ? headersOf(config.sheets[0]!) : undefined;
  // Taken before the older engine runs, to prove that it leaves its arguments alone; the twin
  // shares its rows with these answers.
  const before = structuredClone([config, answers]);
  const [older] = expandOlder(config, answers, headers);
  expect([config, answers]).toEqual(before);
  const [newer] = expandConfig(withHeaderStates(renamed, headers), twin);
  // These two settings aren't compared. Whatever the older sheet has beyond the wanted properties
  // doesn't fail the test either.
  const { validations: _, columnsReportConfig: __, ...wanted } = newer!;
  expect(older).toMatchObject(wanted);
});
