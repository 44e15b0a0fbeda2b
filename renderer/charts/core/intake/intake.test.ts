/*
 * Pins down how saved records become the settings, fields and clicks of a widget. Most cases pair
 * a small input with its full result, and nothing is drawn. Several also check what must stay as
 * it was: the record handed in, a saved dimension, or the very object where there is nothing to
 * change.
 */
import { expect, test } from 'vitest';
import type { BoundField, Interactions, WidgetRecord } from '../../contracts';
import { normalizeAdHocAppearance } from './adHoc';
import { readFields, withLevels } from './binding';
import { buildClickEvents } from './clickEvents';
import { dropNulls, readRecord } from './readRecord';

/**
 * Shared between tests. `readFields` completes deep copies, so the ids and usages it fills in do
 * not reach this constant.
 */
const drilling = [{ name: 'a', uuid: 'a', drill: [{ name: 'b', uuid: 'b' }] }] as BoundField[];

// In the second row the record's own position 7 replaces 1, the unknown text "other" becomes a
// cross filter, and the number 5 is dropped.
test.each<[Interactions['click'], object[]]>([
  [
    { dataPoint: 'crossFilter', axisLabel: { type: 'drill' } },
    [
      { position: 1, eventType: 1 },
      { position: 2, eventType: 2 },
    ],
  ],
  [
    { dataPoint: [{ type: 'drill', position: 7 }, 'other', 5] },
    [
      { position: 7, eventType: 2 },
      { position: 1, eventType: 1 },
    ],
  ],
  [
    { dataPoint: { type: 'navigate', url: '/a', target: '_blank' } },
    [{ position: 1, eventType: 3, url: '/a', target: '_blank', content: null }],
  ],
  [undefined, []],
])('the clicks %o', (click, events) => {
  expect(buildClickEvents({ click })).toEqual(events);
});

test('a dimension with levels drills on a click', () => {
  const derive = { deriveDimensionDrill: true };
  const onLabels = { click: { axisLabel: 'drill' } };
  const added = { position: 1, eventType: 2 };
  // The label drill has position 2, so a data point drill is still derived and comes last.
  expect(buildClickEvents(onLabels, drilling, derive)).toEqual([{ position: 2, eventType: 2 }, added]);
  // The data point drills already, so no second drill is added.
  expect(buildClickEvents({ click: { dataPoint: 'drill' } }, drilling, derive)).toEqual([added]);
  expect(buildClickEvents({}, [], derive)).toEqual([]);
});

test('a record that names only its measures leaves the dimensions, also when it names none', () => {
  const current = { dimensions: drilling, measures: drilling };
  const names = (record: WidgetRecord) => {
    const fields = readFields(record, current);
    return fields && [fields.dimensions, fields.measures].map((own) => own.map(({ name }) => name));
  };
  // A missing list keeps the current fields, whereas an empty one is taken at its word and clears
  // them.
  expect(names({ measures: ['m'] })).toEqual([['a'], ['m']]);
  expect(names({ measures: [] })).toEqual([['a'], []]);
  // `undefined` tells that the record says nothing about fields, which differs from two empty
  // lists.
  expect(names({ chartConfig: {} })).toBeUndefined();
});

test('lists may have gaps', () => {
  // Gaps stand both among the fields and among the levels of one; the level "b" is a bare text
  // that has to become a record.
  const [gap, field] = [null as never, { name: 'a', drill: [null as never, 'b'] }];
  const bound = { data_name: 'x', indexs: [gap, field], columns: [gap] };
  // The same fields come once in the present form and once as an older binding, which take
  // different ways through `readFields`.
  for (const record of [
    { dimensions: [gap, field], measures: [gap] },
    { dataConfig: bound as never },
  ] as WidgetRecord[]) {
    const { dimensions, measures } = readFields(record, { dimensions: [], measures: [] })!;
    expect([dimensions.map(({ drill }) => drill!.map(({ name }) => name)), measures]).toEqual([[['b']], []]);
  }
  // A list of nothing but gaps offers no levels, and the dimension keeps the ones it has.
  expect(withLevels(drilling, { a: [null], b: [] })).toEqual(drilling);
  // Axes and series find their settings by place.
  const settings = { xAxis: [null], yAxis: [null, { min: null, max: 5 }], series: [{ data: [null] }] };
  // The first y axis becomes an empty record so that the second stays at index 1. A list with no
  // axis but null goes away, and a null among the points of a series stays.
  expect(dropNulls(settings)).toEqual({ yAxis: [{}, { max: 5 }], series: [{ data: [null] }] });
});

test('every setting of a record has one place', () => {
  const record: WidgetRecord = {
    color: ['#111111'],
    legend: { show: false },
    chartConfig: {
      legend: { show: true },
      yAxis: { yAxisMin: 1 },
      extensions: { dataLimit: { show: false, dataTruncationLength: 4 }, yAxisConfig: { yAxisMin: 5, yAxisMax: 9 } },
    },
    dataTruncation: { dataTruncationLength: 8 },
    extensions: { dataLimit: { show: true }, tooltipFormatter: 'x**/*y' },
  };
  // A deep copy is needed here: a second reference would change along with the record and hide a
  // write to it.
  const before = structuredClone(record);
  const read = readRecord(record);
  expect(record).toEqual(before);
  // The chart's own values win: its legend over the one beside it, and its minimum 1 over the
  // extension's 5. The maximum 9 is filled in from the extension, as the axis has none.
  expect(read.chartConfig).toMatchObject({
    color: ['#111111'],
    legend: { show: true },
    yAxis: { yAxisMin: 1, yAxisMax: 9 },
    tooltip: { formatterContent: 'x**/*y' },
  });
  // The outer extensions win with `show: true`; the length 4 from the chart's extensions wins over
  // the 8 in `dataTruncation`.
  expect(read.extensions).toMatchObject({ dataLimit: { show: true, dataTruncationLength: 4 } });
  // Identity matters, not equality: a change made through either path must be seen through the
  // other.
  expect(read.chartConfig!.extensions).toBe(read.extensions);
  // The whole record may stand in the option that a designer hands over.
  expect(readRecord({ id: '1', option: read, container: { title: { show: true } } } as WidgetRecord)).toMatchObject({
    chartConfig: { color: ['#111111'] },
    container: { title: { show: true } },
  });
});

// A record in place of a switch or a label position is spread out beside it. It counts as switched
// on unless it says `show: false`, and a text that already stands outside wins over the one
// within. A title without `show` gets none.
test.each([
  [{ show: { text: '地区' } }, { show: true, text: '地区' }],
  [
    { show: { show: false, text: '旧' }, text: '地区' },
    { show: false, text: '地区' },
  ],
  [
    { show: true, text: '地区', labelPosition: { value: 'left', titleWidth: '60px' } },
    { show: true, text: '地区', labelPosition: 'left', titleWidth: '60px' },
  ],
  [{ text: '地区' }, { text: '地区' }],
])('the title %j is read as %j', (title, expected) => {
  expect(readRecord({ container: { title } } as never).container?.title).toEqual(expected);
});

test('what an older switch holds stands beside it', () => {
  const { chartConfig } = readRecord({
    chartConfig: { xAxis: [{ axisLabel: { show: { rotate: 45, margin: 4 } as never, margin: 8 } }] },
    extensions: { dataLimit: { show: { dataTruncationLength: 5 } } as never, rightYAxis: { isUse: { name: 'R' } } },
  });
  // The outer margin 8 wins over the 4 inside the switch, while `rotate` is found only inside.
  // `isUse` is unpacked in the same way as `show`.
  expect(chartConfig).toEqual({
    xAxis: [{ axisLabel: { show: true, rotate: 45, margin: 8 } }],
    extensions: { dataLimit: { show: true, dataTruncationLength: 5 }, rightYAxis: { isUse: true, name: 'R' } },
  });
});

test('the padding of an ad-hoc component moves to its content', () => {
  const padded = { component: { padding: '4px', radius: 1 } };
  expect(normalizeAdHocAppearance(padded, { adHocSource: {} })).toEqual({
    component: { contentPadding: '4px', radius: 1 },
  });
  // Without a mark of the ad-hoc workspace the same object comes back, not a copy.
  expect(normalizeAdHocAppearance(padded, {})).toBe(padded);
  const both = { component: { padding: '4px', contentPadding: '2px' } };
  // A content padding that is already set is kept, and the outer padding stays where it is.
  expect(normalizeAdHocAppearance(both, { adHocRuntime: {} })).toBe(both);
});

// The drill path starts with the dimension itself under its own name, hence "Town" before "shop".
// The lowest level, a filter and a field in no list get no path.
test.each<[Partial<BoundField>, string[]]>([
  [{ field: 'region' }, ['region', 'city', 'shop']],
  [{ name: 'Town', field: 'city' }, ['Town', 'shop']],
  [{ field: 'shop' }, []],
  [{ field: 'region', usage: 'filter' }, []],
  [{ field: 'year' }, []],
])('the levels of %j', (dimension, levels) => {
  const saved = { name: dimension.field!, uuid: 'd', ...dimension };
  // Levels are found by the entries of a list, among them texts and records alike; a value that is
  // no list, such as `empty`, is passed over.
  const [drillable] = withLevels([saved], { region: ['region', { field: 'city' }, 'shop'], empty: null });
  expect(drillable!.drill?.map(({ name }) => name) ?? []).toEqual(levels);
  // The levels go into a new record, and the saved dimension stays without them.
  expect(saved.drill).toBeUndefined();
});
