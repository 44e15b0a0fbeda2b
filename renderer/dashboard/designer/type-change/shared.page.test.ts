/*
 * Checks which types may replace each other and what a widget keeps when its type changes. The
 * first tests go through the real palette and chart definitions, so they depend on the fields each
 * type declares there. The last one tries the picking of shared settings alone, on plain objects.
 */
import { beforeAll, expect, test } from 'vitest';
import { boundTo, dimension, measure, orders, titled, widget } from '../../../../sample-server/data/reports/records';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { setConfig } from '../../../widgets/base/config';
import { paletteEntry } from '../../palette';
import { asType, getChartRequirementSignature, getCompatibleChartTypes, pickSharedObject } from './shared';

beforeAll(() => setConfig({ language: 'zh' }));

const typesFor = (type: string) =>
  getCompatibleChartTypes(type).flatMap(({ childArr }) => childArr.map((one) => one.type));

test('types that take the same fields stand for each other, controls among themselves', () => {
  // The lists may hold more types than these, so a new type with the same needs breaks nothing
  // here.
  expect(typesFor('Bar')).toEqual(expect.arrayContaining(['Bar', 'Line', 'Area']));
  expect(typesFor('TextDropDown')).toEqual(expect.arrayContaining(['Radio', 'textMultiple']));
  expect(typesFor('Bar').filter((type) => typesFor('TextDropDown').includes(type))).toEqual([]);
  // Without a signature there is nothing to compare, so not even the type itself is offered.
  for (const type of ['Clock', 'PanelContainer', 'no such type']) {
    expect([getChartRequirementSignature(type), typesFor(type)], type).toEqual([null, []]);
  }
});

const bar = (title: string): ChartOptionV2 => ({
  ...widget('a', 'Bar', titled(title), boundTo(orders), {
    dimensions: [dimension('大区')],
    measures: [measure('金额')],
    interactions: { click: { dataPoint: 'crossFilter' } },
    autoRefresh: { interval: 30 },
    chartConfig: { legend: { show: true, top: 4 }, series: [{ barWidth: 12 }] } as never,
    drilldown: { 大区: ['大区', '城市'] },
  }),
});

test('a bar chart that becomes lines and bars again has its data, title, events, refresh and legend', () => {
  const before = bar('各大区销售额');
  // Settings must pass both changes: what lines don't have is already gone when the bars return.
  // Hence the legend is checked below, but not barWidth.
  const after = asType(asType(before, 'Line'), 'Bar');
  const { dimensions, measures, option, drilldown, autoRefresh } = before;
  expect(after).toMatchObject({ id: 'a', type: 'Bar', dimensions, measures, option, drilldown, autoRefresh });
  expect(after.container.title?.text).toBe('各大区销售额');
  expect(after.interactions.click).toEqual(before.interactions.click);
  expect(after.chartConfig.legend).toMatchObject({ show: true });
});

test('a title that nobody has written follows the type', () => {
  // The title equals the palette's name for bars, so it counts as unwritten. The title in the test
  // above differs from that name and stays.
  expect(asType(bar(paletteEntry('Bar')!.text), 'Line').container.title?.text).toBe(paletteEntry('Line')!.text);
});

test.each([
  [{ a: 1, b: 2 }, ['a'], { a: 1 }],
  [{ a: { b: 1, c: 2 } }, ['a.b'], { a: { b: 1 } }],
  [{ a: { b: 1, c: 2 } }, ['a'], { a: { b: 1, c: 2 } }],
  [{ a: [{ b: 1, c: 2 }, { c: 3 }] }, ['a.b'], { a: [{ b: 1 }] }],
  [{ a: null, b: { c: 1 } }, ['a.x', 'd'], undefined],
])('of %o the shared places %o are taken', (value, shared, expected) => {
  // The base is empty at the root, so paths start with the bare key. Lists add nothing to a path:
  // with a.b shared, each entry of a is asked for b, and { c: 3 }, which has none, drops out of
  // the list.
  expect(pickSharedObject(value, '', new Set(shared))).toEqual(expected);
});
