import { expect, test } from 'vitest';
import { type HtmlBiComponent, isLent } from '../types';
import { compileChartLibOption, compileHtmlBiComponent, decompileHtmlBiComponent } from './compile';
import { isComponentId } from './fields';

/**
 * The overrides are spread last and only one level deep: a case that gives `props` replaces the
 * empty ones, and one that gives `dimensions` replaces the whole list.
 */
const component = (kind: HtmlBiComponent['kind'], view: object = {}, query: object = {}): HtmlBiComponent => ({
  kind,
  view: { renderer: 'lmchart', type: 'Bar', appearance: {}, props: {}, ...view },
  query: {
    ...{ source: '101', dimensions: ['大区'], measures: [{ field: '金额', name: '总额' }], filters: [], sort: [] },
    runtime_filter_fields: ['大区'],
    ...query,
  },
});

// One letter and up to 63 further characters: `a` with 63 underscores has 64 and passes, with 64
// it has 65 and fails.
test.each([
  ['a', true],
  [`a${'_'.repeat(63)}`, true],
  [`a${'_'.repeat(64)}`, false],
  ['1a', false],
  ['_a', false],
  ['a.b', false],
  ['a b', false],
  ['', false],
])('the id "%s" may be used: %s', (id, isAllowed) => {
  expect(isComponentId(id)).toBe(isAllowed);
});

/**
 * The blanks around the name matter: a framed chart shows it trimmed, yet the round trip below
 * must return them as they were written.
 */
const titled = { props: { title: ' 金额 ' } };

test.each([
  ['a bare chart', component('chart', titled), 'bare', { show: false }],
  [
    'a chart with its frame',
    component('chart', { ...titled, displayMode: 'card' }),
    'card',
    { show: true, text: '金额' },
  ],
  ['a value', component('value', { props: { label: ' 总额 ' } }), undefined, { show: true, text: '总额' }],
  ['a value with an empty title', component('value', { props: { title: ' ', label: '总额' } }), undefined, undefined],
  [
    'one that sets the title of its frame',
    component('value', { props: { title: '金额', container: { title: { text: 'A' } } } }),
    undefined,
    { text: 'A' },
  ],
])('the title of %s', (_, given, displayMode, title) => {
  // Values have no display mode here, so an empty object is matched and only the chart rows check
  // the mode.
  expect(compileHtmlBiComponent('c1', given)).toMatchObject({ ...(displayMode && { displayMode }) });
  // A title of blanks still counts as given: it leads to no title at all and not to the label 总额.
  expect(compileHtmlBiComponent('c1', given).container.title).toEqual(title);
});

test('a widget has whole fields, and its source has them as they were written', () => {
  const compiled = compileHtmlBiComponent('c1', component('value', { type: 'card', props: { _own: 1 } }));
  expect(compiled).toMatchObject({
    ...{ id: 'c1', version: 2, type: 'IndicatorCard', _variant: 'card', _own: 1 },
    dimensions: [{ field: '大区', name: '大区', uuid: '大区', usage: 'bindAxis' }],
    measures: [{ field: '金额', name: '总额', aggregate: 'sum' }],
    option: { dataConfig: { indexs: ['大区'], columns: [{ field: '金额', name: '总额' }], row: 1000, source: '101' } },
  });
  // `toMatchObject` above lets additional keys pass. This asks for exactly field and name, so the
  // uuid, usage and aggregate of the normalized measure must stay out of the columns.
  expect(compiled.option.dataConfig.columns).toEqual([{ field: '金额', name: '总额' }]);
  const byMonth = component('chart', {}, { dimensions: [{ field: '日期', format: { dateFormat: 'yyyy年MM月' } }] });
  expect(compileHtmlBiComponent('c1', byMonth).dimensions).toMatchObject([{ type: 1 }]); // or months would be texts
});

test.each([
  ['a bare chart', component('chart', titled)],
  ['a chart with its frame', component('chart', { ...titled, displayMode: 'card' }, { limit: 20 })],
  ['one with settings', component('chart', { props: { container: { style: {} }, chart_options: { a: 1 }, b: 2 } })],
  ['a flip number', component('value', { type: 'flip', renderer: 'lmchart', props: { label: '总额' } })],
  ['a figure', component('value', { type: 'text', renderer: 'text', props: { format: { unit: '万' } } })],
  [
    'a field of the page',
    component('filter', { type: 'Select', renderer: 'native' }, { filter_binding: { kind: 'field', name: '大区' } }),
  ],
])('%s comes back from its designer as it went there', (_, given) => {
  // Each round starts from the result of the one before, which is also its base, so a small change
  // that adds up with every pass would show as well.
  let current = given;
  for (let round = 0; round < 3; round++) {
    current = decompileHtmlBiComponent(compileHtmlBiComponent('c1', current), current);
  }
  expect(current).toEqual(given);
});

test('what was changed in the designer comes back, and its name with it', () => {
  const given = component('chart', { renderer: 'echarts', option: { series: [] }, displayMode: 'card', ...titled });
  const record = compileHtmlBiComponent('c1', given);
  // The record is changed in place, as a designer would leave it, before it is turned back.
  record.container.title = { show: true, text: '新名' };
  record.option.chartConfig = { legend: {} };
  const changed = decompileHtmlBiComponent(record, given);
  // An exact comparison: the renderer has become `lmchart`, the former `option` is gone, and the
  // new name stands both in `props.title` and in the title of the container.
  expect(changed.view).toEqual({
    ...{ renderer: 'lmchart', type: 'Bar', appearance: {}, displayMode: 'card' },
    props: {
      title: '新名',
      container: { title: { show: true, text: '新名' } },
      chart_options: { chartConfig: { legend: {} } },
    },
  });
  expect(changed.query.runtime_filter_fields).toEqual(['大区']);
});

test.each([
  [undefined, { source: [['a'], [1]] }],
  [{ dimensions: ['a'] }, { dimensions: ['a'], source: [['a'], [1]] }],
  [[], [{ source: [['a'], [1]] }]],
  [
    [{ id: 'x' }, { id: 'y' }],
    [{ id: 'x', source: [['a'], [1]] }, { id: 'y' }],
  ],
])('the rows go into the dataset %j', (dataset, filled) => {
  const given = component('chart', { option: { dataset } });
  expect(compileChartLibOption(given, { columns: ['a'], data: [[1]] }).dataset).toEqual(filled);
  // Filling must leave the component's own option as it was, so the rows may not be written into
  // it.
  expect(given.view.option).toEqual({ dataset });
  // Without columns there is no header row: the data [[1]] is the whole source.
  expect(compileChartLibOption(component('chart'), { columns: [], data: [[1]] }).dataset).toEqual({ source: [[1]] });
});

test.each([
  ['/static/map/全国.json', true],
  ['/assets/frame-1a2b3c4d.js', true],
  ['/static/../api/yqt/user/', false],
  ['/static/..%2fapi/yqt/user/', false],
  ['/static/%2e%2E%5Capi', false],
  ['/static/..%252fapi/yqt/user/', false],
  ['/server/1/static/', false],
])('a page in its frame gets %s: %s', (path, isGiven) => {
  // `URL` resolves plain dot segments first, so `/static/../api/yqt/user/` arrives as
  // `/api/yqt/user/`. It leaves `%2f` and `%5C` encoded, so those paths still begin with
  // `/static/` and `isLent` itself has to turn them down.
  expect(isLent(new URL(path, 'http://app.localhost').pathname)).toBe(isGiven);
});
