/*
 * Checks how charts behave with 1500 cities, more than the 1000 members that are drawn. The first
 * test counts marks, compares totals and looks for the remark that only the largest are shown. The
 * second adds up the shares that a tooltip reports.
 */
import { expect, test } from 'vitest';
import { isRecord, listOf, recordOf } from '../../kernel/records';
import type { SeriesOption } from '../../platform/drawing';
import type { WidgetRecord } from '../contracts';
import type { LibraryChart } from '../core/LibraryChart';
import { widgetsOfSize } from './testWidgets';

/** Charts of more members than anybody can tell apart. */

const make = widgetsOfSize(400, 300);

/**
 * Even cities belong to region B and odd ones to A. City 7 has the only negative value, so the sum
 * is 1124250 - 14 = 1124236.
 */
const cities = Array.from({ length: 1500 }, (_, city) => [
  city % 2 ? 'A' : 'B',
  `city ${city}`,
  city === 7 ? -7 : city,
]);
const sumOfAll = cities.reduce((sum, [, , value]) => sum + Number(value), 0);
const record: WidgetRecord = {
  dimensions: ['region', 'city'],
  measures: [{ name: 'sales', type: 2, aggregate: 'sum' }],
};

/** The values of all marks, down to those that hang on others. */
const valuesIn = (marks: unknown): number[] =>
  listOf(marks).flatMap((mark) => {
    // A mark is a bare number, a record with a value, or a branch with children. A branch gives
    // only the values of its leaves, so nothing counts twice, and a record without a value or a
    // null gives none.
    const { value = mark, children } = recordOf(mark);
    return children ? valuesIn(children) : isRecord(value) || value === null ? [] : [Number(value)];
  });

test.each([
  ['GroupBar', 1000, undefined],
  // What is above zero and what is below it are one more each.
  ['GroupStackBar', 1002, sumOfAll],
  ['GroupLine', 1000, undefined],
  ['Tree', 1000, undefined],
  // One for each region.
  ['Sankey', 1002, sumOfAll + 7],
])('a %s draws the largest, says so, and keeps totals where it has any', async (type, marks, total) => {
  const chart = await make<LibraryChart>(type, record, { columns: ['region', 'city', 'sales'], data: cities });
  const remark = () => chart.rootEl.el.querySelector('[class$=chart_shared]')?.textContent;
  const all = listOf<SeriesOption>(chart.chartOptions.series);
  // Sankey keeps its amounts in links, the other types in data.
  const values = all.flatMap(({ data, links }) => valuesIn(links ?? data));
  // Bars and lines have one series for each city, so there the series are counted instead of the
  // values.
  const drawn = type === 'Sankey' || type === 'Tree' ? values.length : all.length;
  expect([drawn, Math.max(...values) >= 1499, remark()]).toEqual([marks, true, '仅最大的 1000 项']);
  // For Sankey the expected total is 7 higher than the sum, which is the total without the
  // negative city.
  if (total !== undefined) expect(values.reduce((sum, value) => sum + value, 0)).toBe(total);
  // 900 cities are below the limit, so the remark has to go away again.
  await chart.update(null, { columns: ['region', 'city', 'sales'], data: cities.slice(0, 900) });
  expect(remark()).toBeUndefined();
});

test('the shares in a tooltip are those of the whole, also where members are too small to be drawn', async () => {
  const data = { columns: ['region', 'city', 'sales'], data: cities };
  const { chartOptions } = await make<LibraryChart>('GroupPercentStackBar', record, data);
  // One point for each series, all of the first category, as an axis tooltip would pass them. That
  // category is B, because city 0 comes first.
  const points = listOf<SeriesOption>(chartOptions.series).map(({ name = '', data = [] }, seriesIndex) => {
    return { name: 'B', seriesName: name, seriesIndex, dataIndex: 0, value: data[0] };
  });
  const text = String((chartOptions.tooltip!.formatter as (all: unknown) => string)(points));
  const shares = [...text.matchAll(/\(([\d.]+)%\)/g)].map(([, share]) => Number(share));
  // A precision of 0 digits allows the rounded shares to be off by less than 0.5 in total.
  expect(shares.reduce((sum, share) => sum + share, 0)).toBeCloseTo(100, 0);
});
