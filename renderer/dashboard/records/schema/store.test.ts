/*
 * Runs settings through the panel's round trip: a small schema is filled from a saved record,
 * edited in place and laid back over that record. The tests compare the saved result with what was
 * there before, so that an edit reaches its own setting and leaves the rest alone. Most go through
 * `edit`, which opens, changes and saves in that order, while others look only at what the panel
 * would show. The record `saved` is shared between them, so no step may alter it.
 */
import { expect, test } from 'vitest';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { deepCopy } from '../../../kernel/records';
import { openSettings } from './open';
import { buildV2StyleEchoConfig, echoSettings, type PanelTab } from './store';

/**
 * The keys `ofTomorrow` and `unknown` appear in no schema below, so they show whether a save keeps
 * what the panel does not know.
 */
const extensions = { barStyle: { barWidth: 40, ofTomorrow: 1 }, unknown: { kept: true } };
/**
 * The same extensions stand at the top and inside `chartConfig`, which makes a save of the chart
 * tab write both copies.
 */
const saved = {
  version: 2,
  id: 'a',
  type: 'Bar',
  dimensions: [],
  measures: [],
  chartConfig: { legend: { show: true, textStyle: { color: '#ff0000' }, type: 'scroll' }, extensions },
  extensions,
  container: { style: { borderWidth: '2px', zoom: 1 }, ofTomorrow: true },
  interactions: {
    click: { dataPoint: 'crossFilter' },
    toolbar: [{ type: 1 }],
    responseEvent: { linkage_open: true, ofTomorrow: 1 },
    tooltipCarousel: { open: true, interval: 500 },
  },
  autoRefresh: { interval: 5 },
} as unknown as ChartOptionV2;

/**
 * `default` holds the value before filling and the shown value after it, so tests edit a control
 * by setting its `default`.
 */
const control = (key: string, own: unknown, widget = 'input'): SchemaBlock => ({ key, widget, default: own });
const group = (key: string, ...children: SchemaBlock[]): SchemaBlock => ({ key, children });

/** Opens the settings as a panel does, edits some, and saves. */
function edit(tab: PanelTab, schema: SchemaBlock[], change: (schema: SchemaBlock[]) => void, chart = saved) {
  // `change` has to alter the items themselves, since its return value is ignored and `store` is
  // called without them.
  const { items, store } = openSettings(schema, chart, tab);
  change(items);
  return store(chart);
}

test('a setting of a saved chart changes in both places, can follow the theme again, and takes nothing along', () => {
  const schema = [
    group('legend', control('show', true, 'switch'), control('textStyle', {}, 'fontStyle')),
    group('extensions', group('barStyle', control('barWidth', null, 'slider'))),
  ];
  // The path leads to `extensions`, `barStyle`, `barWidth`, so it depends on the order of the
  // groups in `schema`.
  const width = (value: unknown) => (filled: SchemaBlock[]) => {
    filled[1]!.children![0]!.children![0]!.default = value;
  };
  const wide = edit('chart', schema, width(60));
  // Only the width goes from 40 to 60, and in both copies alike.
  for (const copy of [wide.extensions, wide.chartConfig.extensions]) {
    expect(copy).toEqual({ ...extensions, barStyle: { barWidth: 60, ofTomorrow: 1 } });
  }
  // This starts from `wide`, so there is a stored 60 to take away. A null width and an empty text
  // style remove their keys instead of being saved as values.
  const automatic = edit(
    'chart',
    schema,
    (filled) => {
      width(null)(filled);
      filled[0]!.children![1]!.default = {};
    },
    wide,
  );
  expect(automatic.extensions.barStyle).toEqual({ ofTomorrow: 1 });
  expect(automatic.chartConfig.legend).toEqual({ show: true, type: 'scroll' });
  // Two saves later the shared record still has its width of 40.
  expect(saved.extensions).toEqual(extensions);
});

// An empty schema must leave both interactions and refresh alone. The last case shows clicks as a
// list, yet the single action of the record has to come back in its own form.
test.each<[PanelTab, SchemaBlock[]]>([
  ['container', [group('style', control('borderWidth', '0px'))]],
  ['dynamic', []],
  ['dynamic', [group('interactions', group('tooltipCarousel', control('open', false), control('interval', 1)))]],
  ['event', [group('responseEvent', control('linkage_open', false))]],
  ['event', [group('clickEvent', control('events', [])), group('toolbarEvent', control('toolbar', []))]],
])('%s: what nobody changed stays, also what the panel does not show', (tab, schema) => {
  expect(edit(tab, schema, () => {})).toEqual(saved);
});

// A distance counts from the side that is named: `right: 20` becomes a `leftDistance` of 20 from
// the right. Where both sides are given, left wins, and a stored `OffsetStartX` wins over a plain
// `left`.
test.each([
  [{ right: 20 }, { OffsetStartX: 'right', leftDistance: 20 }],
  [
    { bottom: 10, left: 'center' },
    { OffsetStartX: 'center', OffsetStartY: 'bottom', topDistance: 10, leftDistance: 0 },
  ],
  [
    { left: 30, right: 5, top: 'middle' },
    { OffsetStartX: 'left', leftDistance: 30, OffsetStartY: 'middle' },
  ],
  [
    { OffsetStartX: 'right', leftDistance: 4, left: 9 },
    { OffsetStartX: 'right', leftDistance: 4 },
  ],
])('the legend %j stands where the panel shows it', (legend, shown) => {
  expect(buildV2StyleEchoConfig({ ...saved, chartConfig: { legend } } as ChartOptionV2).legend).toMatchObject(shown);
});

test('settings of old are shown, and edited, whichever place they have in the record', () => {
  const old = {
    version: 2,
    id: 'a',
    type: 'WaterFill',
    tooltip: { show: false },
    extensions: { chartStyle: { backgroundColor: '#123456' } },
  };
  const chart = old as unknown as ChartOptionV2;
  const schema = [
    group('tooltip', control('show', true, 'switch')),
    group('extensions', group('background', control('bgColor', ''))),
  ];
  // Filling happens in place, so a copy keeps `schema` unfilled for the edit that follows.
  const shown = echoSettings(deepCopy(schema), chart, 'chart');
  expect([shown[0]!.children![0]!.default, shown[1]!.children![0]!.children![0]!.default]).toEqual([false, '#123456']);
  // Only the tooltip is edited, but the colour found under `chartStyle` is saved as
  // `background.bgColor` too.
  const shownAgain = edit(
    'chart',
    schema,
    ([tooltip]) => Object.assign(tooltip!.children![0]!, { default: true }),
    chart,
  );
  expect([shownAgain.chartConfig.tooltip, shownAgain.extensions.background]).toEqual([
    { show: true },
    { bgColor: '#123456' },
  ]);
});

test('an edit of one section moves nothing in the others, whatever a panel begins with there', () => {
  const plain = { ...saved, chartConfig: {}, extensions: {} };
  const schema = [group('legend', control('left', 'left')), group('tooltip', control('show', true, 'switch'))];
  const changed = edit(
    'chart',
    schema,
    ([, tooltip]) => Object.assign(tooltip!.children![0]!, { default: false }),
    plain,
  );
  // The legend's initial `left` was never in the record and nobody changed it, so no legend may
  // appear.
  expect(changed.chartConfig).toEqual({ tooltip: { show: false } });
});

test('of several axes, the first is shown and edited', () => {
  const axes = [{ name: 'A', ofTomorrow: 1 }, { name: 'B' }];
  const chart = { ...saved, chartConfig: { yAxis: axes }, extensions: {} } as unknown as ChartOptionV2;
  const schema = [group('yAxis', control('name', ''))];
  const change = ([axis]: SchemaBlock[]) => Object.assign(axis!.children![0]!, { default: 'C' });
  // The axes stay a list: the name lands in the first entry beside its unknown key, and the second
  // is untouched.
  expect(edit('chart', schema, change, chart).chartConfig).toEqual({
    yAxis: [{ name: 'C', ofTomorrow: 1 }, { name: 'B' }],
  });
});

test('what a dialog edits beside its control is filled in, and stays where nobody has opened it', () => {
  // `customWidth` has neither widget nor default, being edited through the dialog of the control
  // before it.
  const schema = [group('basic', control('widthType', 2, 'columnWidth'), { key: 'customWidth' })];
  const customWidth = [{ name: 'a', value: 1, width: 80, columns: ['a'] }];
  const chart = { ...saved, chartConfig: { basic: { widthType: 3, customWidth } } } as unknown as ChartOptionV2;
  expect(edit('chart', schema, () => {}, chart).chartConfig).toMatchObject({ basic: { customWidth } });
  // An empty list is a value of its own and is saved, unlike the null that removes a width.
  const emptied = edit('chart', schema, ([basic]) => Object.assign(basic!.children![1]!, { default: [] }), chart);
  expect(emptied.chartConfig).toMatchObject({ basic: { customWidth: [] } });
});
