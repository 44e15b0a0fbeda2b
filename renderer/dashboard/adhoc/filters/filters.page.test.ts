/*
 * Checks filter controls from dialog to stored widget: the editor turns a control type into
 * choices and back, the targets tell which widgets it drives, and the widget functions write,
 * upgrade and link it. The tests share the small data sets and builders below, whose differences
 * in column names and types decide what matches. Within the test of targets the steps build on
 * each other, as the scope saved by the first is fed to the later ones.
 */
import { expect, test } from 'vitest';
import { widget } from '../../../../sample-server/data/reports/records';
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { ChartOptionV2, FieldType } from '../../../contracts/widget';
import type { AdHocDataSet } from '../../../contracts/workspace';
import { findSourceField, type SourceField } from './binding';
import {
  buildFilterEffect,
  createFilterEditor,
  type FilterEditor,
  forField,
  presentationOptions,
  readCustomOptions,
  withPresentation,
  writeCustomOptions,
} from './editor';
import { buildFilterTargets, patchTarget, usedFields } from './targets';
import { FILTER_TYPES } from './types';
import { configureFilter, filterTitleWidth, upgradeFilter, withSelectorTargets } from './widget';

const column = (o_name: string, name: string, data_type: FieldType = 3) => ({ o_name, name, data_type, valid: true });
/**
 * Holds just the properties that these tests need, hence the cast through `unknown`.
 */
const dataSet = (id: string, fields: ReturnType<typeof column>[], params: string[] = []) =>
  ({ id, name: `set ${id}`, fields, params: params.map((name) => ({ name })) }) as unknown as AdHocDataSet;
/**
 * A and B have 大区 under different column names, c1 and x7, so B is matched by name and type. C
 * shares both names with A but has type 2, so it must not match.
 */
const dataSets = [
  dataSet('A', [column('c1', '大区'), column('c2', '城市'), column('c3', '金额', 2)], ['大区', '年']),
  dataSet('B', [column('x9', '金额', 2), column('x7', '大区')]),
  dataSet('C', [column('c1', '大区', 2)]),
];
const region: SourceField = { field: 'c1', name: '大区', dataSetId: 'A', data_type: 3 };

/**
 * The field is c1 unless told otherwise, even over B, which has no such column.
 */
const chart = (id: string, dataSetId: string, field = 'c1'): ChartOptionV2 =>
  widget(id, 'Bar', { extensions: { adHocSource: { dataSetId } }, dimensions: [{ field, name: field }] });
/**
 * An empty `dashboardFilter` is enough: a widget counts as a control as soon as that key is
 * defined.
 */
const control = (more: Partial<ChartOptionV2> = {}) =>
  widget('f', 'TextDropDown', { extensions: { dashboardFilter: {} } }, more);
const page = (...charts: ChartOptionV2[]) => ({ charts }) as DashboardConfig;

// The selection mode is carried over where the new presentation allows it, so textMultiple ends as
// MultiplePanel. YearMonthList stays because its own presentation and mode already fit.
test.each<[string, FilterEditor['presentation'], string]>([
  ['TextDropDown', 'panel', 'SinglePanel'],
  ['textMultiple', 'panel', 'MultiplePanel'],
  ['CheckBox', 'numberSlider', 'numberSilder'],
  ['YearMonthList', 'dateList', 'YearMonthList'],
  ['YearList', 'datePanel', 'YearMonthDayPanel'],
  ['CheckBox', 'numberRange', 'NumberRange'],
  ['NumberRange', 'list', 'Radio'],
])('a %s that becomes a "%s" is a %s', (type, presentation, expected) => {
  expect(withPresentation(createFilterEditor({ type }), presentation).controlType).toBe(expected);
});

test('a control keeps what suits another field, else takes what that begins with', () => {
  const date: SourceField = { ...region, data_type: 1 };
  const number: SourceField = { ...region, data_type: 2 };
  const list = createFilterEditor({ type: 'CheckBox' });
  // The very same editor comes back, not a copy, when the new field also offers its presentation.
  expect(forField(list, number)).toBe(list);
  expect(forField(list, date)).toMatchObject({ controlType: 'YearMonthDayRange', selectionMode: 'range' });
  expect(forField(createFilterEditor({ type: 'InputFilter' }), number).controlType).toBe('NumberRange');
  const offered = (type: string) => presentationOptions(region, type).map(({ value }) => value);
  // The selector is added at the end only because the control already is one; a Radio gets the
  // four others.
  expect(offered('PanelSelector')).toEqual(['dropdown', 'panel', 'list', 'input', 'selectorPanel']);
  expect(offered('Radio')).toHaveLength(4);
  // Before a field is chosen, a control has a name all the same.
  for (const type of Object.keys(FILTER_TYPES)) {
    const { presentation } = createFilterEditor({ type });
    expect(presentationOptions(undefined, type).map(({ value }) => value)).toContain(presentation);
  }
});

test('what a control does is written in the words of its kind, and what no dialog knows stays', () => {
  const current = { sort: 2, minType: 'fixed', min: 3, max: 9 } as never;
  const slider = createFilterEditor({ type: 'numberSilder', chartConfig: { filterEffect: current } });
  // A slider has no settings of its own to write, so min 3 and max 9 survive from the stored
  // effect.
  expect(buildFilterEffect(slider, current)).toEqual({ ...(current as object), required: false, filterEmpty: 'stop' });
  // A search box knows no first value: only `static` sets a default, so 'x' is written as an empty
  // text.
  const search = { ...createFilterEditor({ type: 'InputFilter' }), defaultMode: 'first' as const, defaultValue: 'x' };
  // Coming from a slider, min and max are dropped as settings of dialogs, while sort and minType
  // stay.
  expect(buildFilterEffect(search, current, 'numberSlider')).toEqual({
    ...{ sort: 2, minType: 'fixed', required: false, filterEmpty: 'stop' },
    ...{ setDefault: false, defaultValue: '', textTips: expect.any(String), filterType: 'obscure' },
  });
  const choice = { ...createFilterEditor(), defaultMode: 'first' as const, valueSource: 'custom' as const };
  // Four lines give two options: the blank one is dropped, and the two 华南 are equal once trimmed.
  const effect = buildFilterEffect({ ...choice, customOptions: readCustomOptions('东=华东\n\n 华南 \n华南') });
  const customOption = [
    { name: '东', value: '华东' },
    { name: '华南', value: '华南' },
  ];
  expect(effect).toMatchObject({ setOption: true, customOption, setDefault: true, dynamicDefault: true, sort: 0 });
  const again = createFilterEditor({ chartConfig: { filterEffect: effect } });
  expect([again.defaultMode, again.valueSource, writeCustomOptions(again.customOptions)]).toEqual([
    ...['first', 'custom', '东=华东\n华南'],
  ]);
});

test('a new control filters whatever has its field; one that is set up leaves later widgets alone', () => {
  const charts = [chart('a', 'A'), chart('b', 'B'), chart('c', 'C'), chart('gone', 'Z'), widget('t', 'BiTabContainer')];
  // Without a scope the control is new, so a match alone decides `isuse`. Z has no data set and
  // the tab container is no target, so neither gets a row.
  const rows = buildFilterTargets({ config: page(control(), ...charts), filterId: 'f', source: region, dataSets });
  expect(rows.map(({ id, targetValue, isuse }) => [id, targetValue, isuse])).toEqual([
    ['a', 'c1', true],
    ['b', 'x7', true],
    ['c', '', false],
  ]);
  const configured = configureFilter({
    chart: control(),
    source: region,
    dataSetName: 'set A',
    editor: createFilterEditor(),
    targets: [patchTarget(rows[0]!, { mappingType: 2 }, region), { ...rows[1]!, isuse: false }],
    updateTitle: true,
  });
  expect(configured).toMatchObject({
    container: { title: { text: '大区', labelPosition: 'left', titleWidth: '48px' } },
    option: { dataConfig: { data_id: 'A', row: 0, preview_row: 0 } },
  });
  const scope = configured.interactions.filterControl!.filterScope as never[];
  // Changing `a` to a parameter looks for 大区 among the parameters of A. Those carry no type, so
  // its entry has no `data_type`.
  expect(scope).toEqual([
    { id: 'a', filed: '大区', type: 2, isuse: true },
    { id: 'b', filed: 'x7', type: 1, isuse: false, data_type: 3 },
  ]);

  const config = page(configured, ...charts, chart('later', 'A'));
  const again = { config, filterId: 'f', dataSets, scope };
  const usesOf = (targets: typeof rows) => targets.map(({ id, targetValue, isuse }) => `${id} ${targetValue} ${isuse}`);
  // `later` does match c1, but stays unused since a saved scope exists; the parameter of `a` keeps
  // its name.
  expect(usesOf(buildFilterTargets({ ...again, source: region }))).toEqual([
    ...['a 大区 true', 'b x7 false', 'c  false', 'later c1 false'],
  ]);
  // The city takes the place of the region everywhere.
  const city = findSourceField(dataSets, 'A::c2')!;
  // For another field the saved mapping is ignored, so `a` goes from its parameter back to a
  // field, c2. Its saved `isuse` still counts.
  expect(usesOf(buildFilterTargets({ ...again, source: city, isOtherField: true }))).toEqual([
    ...['a c2 true', 'b  false', 'c  false', 'later c2 false'],
  ]);
  // B lacks c1, Z is unknown and the control is skipped; `a` and `later` share one key.
  expect([...usedFields(config, dataSets)]).toEqual(['A::c1', 'C::c1']);
});

test.each([
  [{ text: '销售大区' }, '64px'],
  [{ text: 'a' }, '48px'],
  [{ content: '很长很长很长很长很长很长的名称' }, '160px'],
  [{ text: '销售大区', titleWidth: '80px' }, '64px'],
  [{ text: '销售大区', titleWidth: '120px' }, '120px'],
])('the title %j is %s wide', (title, width) => {
  // A stored width of 80px gives way to the 64px of the text, whereas 120px is kept.
  expect(filterTitleWidth(title)).toBe(width);
});

test('controls of older dashboards get the form of today, once', () => {
  const older = control({
    type: 'textMultiple',
    extensions: { dashboardFilter: { version: 1, note: 'kept' } },
    dimensions: [{ name: '大区', field: 'c1', type: 3 }],
    option: { dataConfig: { data_id: 'A' } },
  });
  const next = upgradeFilter(older);
  expect(next.extensions.dashboardFilter).toMatchObject({
    ...{ version: 3, note: 'kept', sourceField: { field: 'c1', dataSetId: 'A' } },
    editor: { presentation: 'dropdown', selectionMode: 'multiple' },
  });
  expect(next.measures).toMatchObject([{ field: 'c1', aggregate: 'head' }]);
  // Upgrading again must return the same object, not an equal one.
  expect(upgradeFilter(next)).toBe(next);
});

test('a selector has one relation of its own, and leaves those of others', () => {
  // It has the same source but no `generatedBy`, and that mark is all that tells the selector's
  // own relation from it.
  const other = { type: 'crossFilter' as const, source: 's', targets: ['x'] };
  const linked = withSelectorTargets([other], 's', ['a', 'a', '', 'b']);
  expect(linked).toEqual([other, { ...other, targets: ['a', 'b'], generatedBy: 'dashboard-selector' }]);
  // Without targets the selector's own relation goes altogether instead of staying empty.
  expect(withSelectorTargets(linked, 's', [])).toEqual([other]);
});
