/*
 * Turns page configurations into widget options and compares parts of them with what an analysis
 * should show. Most tests go through `widget`, which lays a partial config over the bar page of
 * `pageOf` and hands it to `widgetOfPage`; others call the helpers for colours, legends, angles
 * and table widths directly. One test mounts a dashboard in the browser, as its message for an
 * unknown chart type can be seen just there. Several cases feed settings in the places where older
 * analyses have them, so a change to the order in which places are read shows up here.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import type { ComponentPageConfig } from '../../../contracts/workspace';
import type { PlainRecord } from '../../../kernel/records';
import { LMDashboard } from '../../runtime/LMDashboard';
import { withSettings } from '../designer/component/properties/store';
import { keyOf } from '../query/fields';
import { orderField, orders, queryOf } from '../testQuery';
import { asDashboard } from './asDashboard';
import { getExplicitPaletteColors, getSeriesColorConfig, withColorOpacity } from './colours';
import { type ComponentPage, widgetOfPage } from './component';
import { getAxisRotation, getGridConfig, getLegendConfig } from './legend';
import { getTableColumnWidthSettings, normalizeTableWidthMode } from './table';

/**
 * The overrides are spread last and one level deep: a given `query` or `chartProperties` replaces
 * the default as a whole and is not merged with it.
 */
const pageOf = (config: Partial<ComponentPageConfig> = {}): ComponentPage => ({
  ...{ id: 'a', name: '大区金额', hidden: false, pageKind: 'component' },
  config: {
    ...{ chartType: 'Bar', chartProperties: {}, componentStyle: {}, view: {} },
    query: queryOf({ rows: ['大区'], measures: ['金额'] }),
    ...config,
  },
});
const widget = (config?: Partial<ComponentPageConfig>) => widgetOfPage(pageOf(config), [orders]).widget;

test('the same page gives the same widget; looks change no question, fields do', () => {
  expect(JSON.stringify(widget())).toBe(JSON.stringify(widget()));
  // The question is compared as one value, so `toBe` holds for looks that leave it alone and fails
  // as soon as a row field differs.
  const question = (config?: Partial<ComponentPageConfig>) => widget(config).extensions?.adHocSource?.question;
  const looks = { Bar: { yAxis: { axisLabel: { rotate: 120 } }, colors: { palette: 'warm' } } };
  expect(question({ chartProperties: looks })).toBe(question());
  expect(question({ query: queryOf({ rows: ['城市'], measures: ['金额'] }) })).not.toBe(question());
});

test('a column may have any name, also one that every object knows', () => {
  // Lookups in a plain object find these names on its prototype, and assigning to `__proto__`
  // makes no own key. Columns with such names come through where maps or own-key checks are used.
  const names = ['constructor', '__proto__', 'toString'];
  const { dimensions } = widget({ query: queryOf({ rows: names, measures: ['金额'] }) });
  expect(dimensions).toMatchObject(names.map((name) => ({ name })));
});

test('a widget has the title of its page until it gets its own, and the settings of its type alone', () => {
  const chartProperties = {
    Bar: { yAxis: { axisLabel: { rotate: 120 } }, yWarningLine: { enabled: true, value: '120' } },
    Line: { yAxis: { name: 'x' } },
  };
  // The page is a bar chart, so `widgetOfPage` passes on the entry under `Bar`; the axis name
  // under `Line` must leave no trace.
  const { container, chartConfig } = widget({ chartProperties });
  expect(container.title?.text).toBe('大区金额');
  // The stored 120 degrees come out as 90, the limit that `getAxisRotation` also keeps.
  expect(chartConfig.yAxis).toMatchObject({ axisLabel: { rotate: 90 } });
  expect(chartConfig.yAxis).not.toHaveProperty('name', 'x');
  // The value is stored as the text '120' and has to arrive as a number.
  expect(chartConfig.extensions?.referenceLines?.markLine).toMatchObject([{ Axis: 'yAxis', fixedValue: 120 }]);
  const titled = widget({ componentStyle: { title: { text: '销售' } } }).container.title;
  // Strict equality with the untouched title shows that an own text replaces the text and leaves
  // its other settings as they were.
  expect(titled).toEqual({ ...container.title, text: '销售' });
});

// `constructor` is a key that plain objects inherit, so a lookup of chart types without an own-key
// check would find something for it and take it for known.
test.each(['Future', 'constructor'])('a component of the unknown type “%s” says so in its place', async (name) => {
  const host = document.body.appendChild(document.createElement('div'));
  const record = { ...widget({ chartType: name }), id: name };
  const dashboard = LMDashboard.create(host, { ...asDashboard(record, { width: 400, height: 300 }) });
  await expect.element(page.getByText(name, { exact: true })).toBeVisible();
  // The dashboard is destroyed while its host is still in the document; the host goes after it.
  dashboard.destroy();
  host.remove();
});

test('codes of older analyses keep their look', () => {
  // The outer key is the chart type by which `widgetOfPage` chooses; the inner one is a place
  // within the settings of that type.
  const codes = { BarCode: { BarCode: { codeSet: { type: 'EAN13' } } } };
  expect(widget({ chartType: 'BarCode', chartProperties: codes }).chartConfig.codeSet).toMatchObject({ type: 'EAN13' });
});

test('sizes of older rings and bubbles count', () => {
  const chartProperties = { Ring: { pie: { outerRadius: 50 } }, Bubble: { scatter: { maxSize: 80, opacity: 0.4 } } };
  // Both types share one `chartProperties`, and each call draws from the entry of its own type.
  const drawn = (chartType: string) => widget({ chartType, chartProperties }).chartConfig;
  expect(drawn('Ring').extensions).toMatchObject({ ringLayout: { outerRadius: 50 } });
  expect(drawn('Bubble')).toMatchObject({
    customBubble: { MaxsymbolSize: 80 },
    series: [{ itemStyle: { opacity: 0.4 } }],
  });
});

// Each row has a word for the test's name, the chart type, the older settings of that type, and
// the change that an author makes later. The change differs from what the older settings lead to:
// an older legend at the right, for example, is moved to 'left'.
test.each([
  ['a legend', 'Bar', { legend: { position: 'right' } }, { legend: { OffsetStartX: 'left' } }],
  ['the room around', 'Bar', { legend: { position: 'right' } }, { grid: { right: 7 } }],
  [
    'colours',
    'Bar',
    { colors: { palette: 'warm' } },
    { extensions: { seriesColors: { newColor: [{ columsName: '金额', seriesIndex: 0, color: '#123456' }] } } },
  ],
  ['the widths of', 'GroupTable', { tableColumnWidths: { 金额: 200 } }, { basic: { widthType: 2 } }],
  ['turned labels', 'Bar', { xAxisRotate: 45 }, { xAxis: { axisLabel: { rotate: 0 } } }],
  [
    'warning lines',
    'Bar',
    { yWarningLine: { enabled: true, value: 5 } },
    { extensions: { referenceLines: { markLine: [{ Axis: 'yAxis', fixedValue: 8 }] } } },
  ],
])('%s of an older analysis is there until its author sets another one', (_, chartType, older, change) => {
  const config = { ...pageOf({ chartType, chartProperties: { [chartType]: older as never } }).config };
  // Without this check a change that equals the outcome of the older settings would let the next
  // line pass even if `withSettings` did nothing.
  expect(widget(config).chartConfig).not.toMatchObject(change);
  expect(widget(withSettings(config, 'chart', change)).chartConfig).toMatchObject(change);
});

// The three cases name the field by its key beside an outdated column name, by its plain name, and
// by the name it was given later. In the first case the key has to win over '旧名'.
test.each([{ field: keyOf(orderField('金额')), column: '旧名' }, { column: '金额' }, { showName: '营业额' }])(
  'conditions that name a renamed field as %o name the column that the chart has',
  (names) => {
    const amount = orderField('金额', { format: { newName: '营业额' } });
    const params: PlainRecord[] = [{ ...names, type: 3, value: 5 }];
    const query = queryOf({ rows: ['大区'] });
    const warn = [{ id: 'w', conditions: [{ logic: 1, params }], styleEffect: {} }];
    query.measures = [{ ...amount, warn, shapeRules: [{ fieldKey: keyOf(amount), type: 3, value: 5 }] }];
    const { measures } = widget({ chartType: 'GroupTable', query });
    const [measure] = measures as { uuid: string; warn: typeof warn; shapeRules: { fieldKey: string }[] }[];
    const [condition] = measure!.warn[0]!.conditions[0]!.params;
    // The field occurs once, so its `uuid` is its column name without a suffix, and both the
    // condition and the shape rule can be compared with it.
    expect([condition!.column, measure!.shapeRules[0]!.fieldKey]).toEqual([measure!.uuid, measure!.uuid]);
  },
);

// A known mode wins over own widths, as 1 with own ones stays 'fixed'. For a mode without an
// entry, such as 4, the own widths decide between 'custom' and 'equal'.
test.each([
  ['auto', false, 'equal'],
  ['', true, 'custom'],
  [4, false, 'equal'],
  [1, true, 'fixed'],
])('the widths %j, with own ones: %s, are %s', (mode, hasOwn, expected) => {
  expect(normalizeTableWidthMode(mode, hasOwn)).toBe(expected);
});

// The third field shares the name A with the first, so it counts as the same column and is
// dropped. For the first, 99.6 in `componentStyle` wins over 80 and is rounded to 100; for `c`, 30
// is raised to the least width of 40. The numbers in the names count the columns that remain.
test('a column has one width, and that of the newer place', () => {
  const fields = [{ field: 'a', name: 'A' }, { field: 'c' }, { field: 'b', name: 'A' }];
  const chartProperties = { tableColumnWidths: { a: 80, c: 30 } };
  const settings = getTableColumnWidthSettings({
    chartProperties,
    componentStyle: { tableColumnWidths: { A: 99.6 } },
    fields,
  });
  expect(settings.map(({ name, width }) => [name, width])).toEqual([
    ['列宽1', 100],
    ['列宽2', 40],
  ]);
});

test('an own colour stands before those of its palette, once, and measures take them in turn', () => {
  expect(getExplicitPaletteColors({ palette: 'default' })).toBeUndefined();
  const [first, second] = getExplicitPaletteColors({ palette: 'warm' })!;
  // The own colour is one that the palette has in second place: it moves to the front and is left
  // out further on, so the first two swap.
  const own = getExplicitPaletteColors({ palette: 'warm', customColor: second })!;
  expect(own.slice(0, 2)).toEqual([second, first]);
  expect(new Set(own).size).toBe(own.length);
  // One measure more than there are colours: the last index equals `own.length`, its remainder is
  // 0, and it takes the first colour again.
  const measures = Array.from({ length: own.length + 1 }, (_, place) => ({ name: `m${place}` }));
  const { newColor } = getSeriesColorConfig(measures, { palette: 'warm', customColor: second });
  expect(newColor.at(-1)!.color).toBe(newColor[0]!.color);
  expect(getSeriesColorConfig(measures.slice(0, 1)).newColor[0]!.color).toEqual({ mode: 'auto' });
});

// Opacity is applied to colours of six digits alone, so '#f00' stays as it is. 150 is cut to 100
// percent, at which a colour is returned unchanged.
test.each([
  ['#ff0000', 50, 'rgba(255, 0, 0, 0.5)'],
  ['#f00', 50, '#f00'],
  ['', 50, '#ffffff'],
  ['#ff0000', 150, '#ff0000'],
])('%s at %d %% is %s', (colour, opacity, expected) => {
  expect(withColorOpacity(colour, opacity)).toBe(expected);
});

// The first place with a given value decides: an empty one is passed over and the 30 of
// `axisLabel` counts, while 'x' is taken, is no number and gives undefined. Angles end at 90 and
// -90.
test.each([
  [{ xAxisRotate: 120 }, 90],
  [{ xRotate: -100 }, -90],
  [{ xAxisRotate: '', xAxis: { axisLabel: { rotate: 30 } } }, 30],
  [{ xAxisRotate: 'x' }, undefined],
])('%j turns labels by %s', (settings, expected) => {
  expect(getAxisRotation(settings, 'x')).toBe(expected);
});

test('a legend makes room on its side', () => {
  expect(getLegendConfig({ position: 'right' })).toMatchObject({
    ...{ orient: 'vertical', OffsetStartX: 'right', OffsetStartY: 'middle', iconPosition: 'top' },
    textStyle: { width: 16 },
  });
  expect(getLegendConfig({ position: 'top' })).toMatchObject({ OffsetStartX: 'center', OffsetStartY: 'top' });
  // A hidden legend returns the plain margins before the right axis is looked at, hence 40 and not
  // 72.
  expect(getGridConfig({ show: false }, true).right).toBe(40);
  // The legend's 112 already exceeds the 72 of a right axis; the larger one counts, not their sum.
  expect(getGridConfig({ position: 'right' }, true).right).toBe(112);
  expect(getGridConfig({ position: 'top' }, true)).toMatchObject({ right: 72, top: 64 });
});
