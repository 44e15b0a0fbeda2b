/*
 * Checks the way from a finished sheet to the option of a chart: `readGroup` collects the numbers
 * of a group, and `chartOption` puts them into the stored option. The first two tests share one
 * sheet, which the engine fills from a sample template with three orders. The last one sketches
 * small sheets of its own, to test how rows are labelled and kept apart.
 */
import { expect, test } from 'vitest';
import { salesByRegion } from '../../../../../sample-server/data/reports/salesByRegion';
import type { ReportV2Config } from '../../../../contracts/reportTemplate';
import { by, expand, list, sketch, sum, table } from '../../../engine/fixtures/sketch';
import { processReportToSpreadData } from '../../../engine/index';
import { DataProxy } from '../../model/DataProxy';
import { chartOption, choicesOf } from './chartOption';
import { readGroup } from './groupData';

const { config } = salesByRegion[0]!.setting as { config: ReportV2Config };
const columns = ['region', 'city', 'quantity', 'amount'];
const rows = [
  ['East', 'Rome', 3, 30],
  ['East', 'Oslo', 4, 40],
  ['West', 'Lima', 5, 50],
];
const [record] = processReportToSpreadData(config, { orders: { columnarRows: true, columns, data: rows } }, {});
/**
 * Unless the data has a pivot record for the key, `readGroup` finds the template sheet by this
 * name.
 */
const data = new DataProxy('Sales').setData(record!);
const stored = { xAxis: { type: 'category' }, series: [{ type: 'bar', barWidth: 5 }] };

test('a chart shows the rows of its group without their subtotals, and a filter leaves out what it doesn’t choose', () => {
  const group = readGroup(data, 'A3-E5', config)!;
  const { xAxis, series } = chartOption(stored, false, group);
  // Sorted, because the order of the cities isn't what is tested here.
  expect([(xAxis as { data: string[] }).data.toSorted(), (xAxis as { name: string }).name]).toEqual([
    ['Lima', 'Oslo', 'Rome'],
    'city',
  ]);
  expect(series).toMatchObject([{ type: 'bar', barWidth: 5, name: 'quantity' }, { name: 'amount' }]);
  const choices = choicesOf(group);
  expect(Object.keys(choices)).toEqual(['orders.region', 'orders.city']);
  // The city filter still has all its values, but an observation must pass every field, so only
  // Lima is left.
  const west = chartOption(stored, false, group, { ...choices, 'orders.region': ['West'] });
  expect(west).toMatchObject({ xAxis: { data: ['Lima'] }, series: [{ data: [5] }, { data: [50] }] });
  // An empty list lets nothing through, while a field that isn't named shows all. The series keep
  // their places because their names then come from the value fields.
  const none = chartOption(stored, false, group, { 'orders.region': [] });
  expect(none).toMatchObject({ xAxis: { data: [] }, series: [{ data: [] }, { data: [] }] });
});

test('a pie has a part for each row, and a group that is gone none at all', () => {
  const group = readGroup(data, 'A3-E5', config)!;
  const [series] = chartOption({ series: [{ type: 'pie' }] }, true, group).series as { data: unknown[] }[];
  // A pie takes the first value field only: Lima's quantity 5, not its amount 50.
  expect(series!.data).toContainEqual({ name: 'Lima', value: 5 });
  expect(readGroup(data, 'H1-J3', config)).toBeUndefined();
});

// Grouped days fall together by the month shown, so 1 + 3 makes 4. A list keeps both January rows:
// the second gets a place of its own under the same label.
test.each([
  ['months by what their cells show', by('day'), sum('amount'), ['2026-01', '2026-02'], [4, 5]],
  [
    'each row of a list, also where two are called alike',
    list('day'),
    list('amount', 'down', { fieldType: 'number' }),
    ['2026-01', '2026-01', '2026-02'],
    [1, 3, 5],
  ],
])('a chart has %s', (_, day, amount, labels, values) => {
  const styles = [{ format: { date: 'yyyy-MM' } }];
  const cells = { A1: { ...day, styleRef: 0 }, B1: amount, C1: amount }; // the second one adds no places
  const sheet = sketch(cells, { styles, groups: [{ range: 'A1:C1' }] });
  const shown = new DataProxy('Sheet').setData(
    expand(sheet, table('day amount\n2026-01-07 1\n2026-01-09 3\n2026-02-03 5')),
  );
  const group = readGroup(shown, 'A1-C1', { version: '2.0', sheets: [sheet] })!;
  expect(chartOption(stored, false, group)).toMatchObject({ xAxis: { data: labels }, series: [{ data: values }] });
});
