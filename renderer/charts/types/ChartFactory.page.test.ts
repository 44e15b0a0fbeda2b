/*
 * Creates real widgets in a page element and checks which class, key, theme and data they end up
 * with. Most tests go through `create`, which notes each widget in `made`; after each test these
 * are destroyed and the element is removed. Tests that call `LMChartFactory` directly have to note
 * their widget themselves.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { WidgetRecord } from '../contracts';
import type { LMChart } from '../core/LMChart';
import { DashboardThemeRuntime } from '../core/theme/DashboardThemeRuntime';
import { createDefaultVisualTheme } from '../core/theme/dashboardPresets';
import { Bar } from './bar/Bar';
import { ChartFactory, discardChartInstanceOnTypeChange, getConfiguredChartType } from './ChartFactory';
import { typeRecords } from './chartMap';
import { LMChartFactory } from './LMChartFactory';
import type { WidgetClass } from './TypeRecord';

let made: LMChart[] = [];
let element: HTMLElement;
beforeEach(() => {
  element = document.createElement('div');
  document.body.append(element);
});
afterEach(() => {
  for (const widget of made) widget.destroy();
  made = [];
  element.remove();
});

/**
 * Expects a known type: for an unknown one the factory returns null, which would land in `made`
 * and break the clean-up. The default factory is made anew for each call.
 */
function create(type: string, config?: WidgetRecord, factory = new ChartFactory()): LMChart {
  const widget = factory.createChart(type, element, config)!;
  made.push(widget);
  return widget;
}

test('a type that became a mode is drawn by that, and remembers its own key', () => {
  // Frozen, because a write to it would throw in module code: the widget has to take its settings
  // without changing the caller's record.
  const config: WidgetRecord = Object.freeze({ useType: 'isDesigner' });
  const standard = create('standardBar', config) as Bar;
  expect(standard).toBeInstanceOf(Bar);
  expect([standard._mode, standard.definitions.type, standard.definitions.columnCount]).toEqual(['standard', 'Bar', 1]);
  expect([standard._originalType, standard.useType, getConfiguredChartType(standard)]).toEqual([
    'standardBar',
    'isDesigner',
    'standardBar',
  ]);
  // Made after the standard bar, so this also shows that the mode's column count of 1 did not leak
  // into the definitions of a plain Bar.
  expect([create('Bar')._originalType, create('Bar').definitions.columnCount]).toEqual([undefined, [1, -1]]);
});

test('every widget knows the key under which it was asked for, or it would be saved as another one', () => {
  const keys = typeRecords.flatMap(({ entries }) => entries.map(({ type }) => type));
  expect(keys.map((type) => getConfiguredChartType(create(type)))).toEqual(keys);
});

// An ad hoc source or a dashboard filter makes the widget note its type, whether the extensions
// lie inside `chartConfig` or beside it. Other extensions, such as a legend, do not.
test.each<[WidgetRecord, string | undefined]>([
  [{ chartConfig: { extensions: { adHocSource: {} } } }, 'Bar'],
  [{ extensions: { dashboardFilter: true } }, 'Bar'],
  [{ extensions: { legend: {} } }, undefined],
])('a widget of %j was asked for as %s', (config, type) => {
  expect(create('Bar', config)._configuredType).toBe(type);
});

test('the theme of the factory wins, and a custom type serves every factory', () => {
  class Own extends Bar {}
  const runtime = new DashboardThemeRuntime(createDefaultVisualTheme());
  // This factory exists before the custom type is registered through another one, and must still
  // find it. The null runtime in the record must not displace the factory's own.
  const earlier = new ChartFactory([], runtime);
  new ChartFactory([{ type: 'Own', module: Own }]);
  const widget = create('Own', { _themeRuntime: null }, earlier);
  expect(widget).toBeInstanceOf(Own);
  expect(widget.themeRuntime).toBe(runtime);
});

test('rows that a script changes in place and hands in again are drawn as they are now', async () => {
  const [dimensions, measures] = [[{ name: '城市', type: 3 }], [{ name: '金额', type: 2, aggregate: 'sum' }]];
  const widget = LMChartFactory('Bar', element, { dimensions, measures } as WidgetRecord)!;
  made.push(widget);
  // The same object is handed in twice with a changed amount. A check for a new reference alone
  // would miss the second change and still show 1.
  const rows = { columns: ['城市', '金额'], data: [['上海', 1]] };
  for (const amount of [1, 2]) {
    rows.data[0]![1] = amount;
    await widget.updateData(rows);
    expect(widget.dataHandler.getFormatDataByColumn('金额').map(Number)).toEqual([amount]);
  }
});

test('an unknown type leaves a notice in its place', () => {
  // 'constructor' is a name that every plain object inherits, so a careless lookup would find
  // something under it.
  expect(new ChartFactory().createChart('constructor', element)).toBeNull();
  expect(element.textContent).toContain('constructor');
  expect(element.querySelector('.lmdashboard-chart_error')).not.toBeNull();
});

test('a widget is kept while its type stays', () => {
  const widget = create('standardBar');
  const charts: Record<string, LMChart> = { a: widget };
  expect(discardChartInstanceOnTypeChange(charts, { id: 'a', type: 'standardBar' })).toBe(widget);
  // A record without a type says nothing of a change, so the widget stays.
  expect(discardChartInstanceOnTypeChange(charts, { id: 'a' })).toBe(widget);
  // 'toString' is inherited by `charts` but is no widget of its own, so nothing is found under it.
  expect(discardChartInstanceOnTypeChange(charts, { id: 'toString', type: 'Bar' })).toBeNull();
  // Both types are drawn by the class Bar, so the comparison has to use the configured key. The
  // widget is destroyed here and again after the test, so `destroy` must bear a second call.
  expect(discardChartInstanceOnTypeChange(charts, { id: 'a', type: 'Bar' })).toBeNull();
  expect([charts, widget._destroyed]).toEqual([{}, true]);
});

test('types are found by names, key and tags', () => {
  const found = (word?: string) => ChartFactory.searchMeta(word).map(({ type }) => type);
  const bars = ['Bar', 'standardBar', 'stepBar'];
  // Other types may match the same words; keeping just the three bars leaves the expectation
  // independent of them.
  const foundBars = (word: string) => found(word).filter((type) => bars.includes(type));
  expect([foundBars('STEP'), foundBars('柱'), foundBars('column')]).toEqual([['stepBar'], bars, bars]);
  expect(found('nothing')).toEqual([]);
  expect(found()).toEqual(ChartFactory.getAllMeta().map(({ type }) => type));
  expect((Bar as WidgetClass).meta).toBe(ChartFactory.getMetaByType('Bar'));
});

test('pages set the static path of single widgets', () => {
  // The path is set on the factory function itself and holds for widgets made from then on,
  // including those of any test added below.
  LMChartFactory.staticPath = '/static';
  const widget = LMChartFactory('Bar', element)!;
  made.push(widget);
  expect(widget.staticPath).toBe('/static');
});
