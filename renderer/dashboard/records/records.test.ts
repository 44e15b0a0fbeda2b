/*
 * Checks how dashboards of the older form become those of today, and how today's are written back
 * for readers of the older one. Tables try the translation of single fields, settings and widgets
 * first; later tests send whole dashboards through `readSetting`, `readInput` and
 * `buildReportConfig`, partly there and back. The sample reports 9001, of today, and 9002, of old,
 * are shared data, so a test that changes something works on a copy or a new object. Many
 * expectations name just the keys that matter and let others pass.
 */
import { expect, test } from 'vitest';
import { reports } from '../../../sample-server/data/reports';
import type { CanvasRecord } from '../../contracts/dashboard';
import { pageOf } from './page';
import { readInput, readSetting } from './read';
import { buildReportConfig } from './reportConfig';
import { upgradeCanvas, upgradeDashboard, upgradeLayout, upgradeRelations, upgradeToolbar } from './upgradeDashboard';
import { upgradeDimensions, upgradeDrilldown, upgradeFieldFormat, upgradeMeasures } from './upgradeFields';
import { otherInteractions, parseInterval, upgradeAutoRefresh, upgradeInteractions } from './upgradeInteractions';
import { upgrade } from './upgradeWidget';
import { sourceOf } from './widget';

type Old = Record<string, unknown>;
/**
 * The older form keeps its dimensions in the list `indexs`; one field goes in and its translation
 * comes out. `never` lets a test give just the keys it is about.
 */
const dimension = (field: Old) => upgradeDimensions({ indexs: [field] as never })[0];
/**
 * The type of the widget matters: without an aggregate a "BaseTable" shows details and gets
 * "none", while a "Bar" gets no aggregate written.
 */
const measure = (field: Old, type = 'Bar') => upgradeMeasures({ columns: [field] as never }, type)[0];

// The middle column is computed while the table is built, so an error thrown there stops the whole
// file and not one case. A field with nothing more to say shrinks to its name: sort 0 disappears,
// 1 becomes "asc" and 2 "desc"; aggregate 1 is the sum that a bar takes for granted, 2 is written
// as "count". `drillIndex` 1 picks the second level, "b". Intervals come out in seconds: "5m" is
// 300 and "2H" 7200, while "1.5M" and an empty text give 60. Clicks of an unknown kind, such as 9,
// are dropped.
test.each<[string, unknown, unknown]>([
  ['a plain dimension', dimension({ name: 'city', sort: 0 }), 'city'],
  ['a sorted one', dimension({ name: 'city', sort: 1 }), { field: 'city', sort: 'asc' }],
  ['one on the second axis', dimension({ name: 'city', axis: 2 }), { field: 'city', axis: 2 }],
  ['one saved at a lower level', dimension({ name: 'a', drill: [{ name: 'a' }, { name: 'b' }], drillIndex: 1 }), 'b'],
  [
    'a selector without a default',
    upgradeDimensions({ selectors: [{ name: 'city', default: null }] as never })[0],
    { field: 'city', usage: 'filter', default: null },
  ],
  ['a sum', measure({ name: 'amount', aggregate: 1 }), 'amount'],
  ['a count', measure({ name: 'amount', aggregate: 2 }), { field: 'amount', aggregate: 'count' }],
  ['a measure with conditions', measure({ name: 'amount', conditions: [{}] }), { field: 'amount', conditions: [{}] }],
  [
    'a measure with a calculation and warnings',
    measure({ name: 'amount', aggregate: 1, advancedCalculation: { calculateType: 4 }, warn: [{}], processbar: null }),
    { field: 'amount', advancedCalculation: { calculateType: 4 }, warn: [{}] },
  ],
  [
    'a detail that the author has summed up',
    measure({ name: 'amount', aggregate: 1, aggregateConfigured: true }, 'BaseTable'),
    { field: 'amount', aggregate: 'sum', aggregateConfigured: true },
  ],
  [
    'a filter on sums',
    upgradeMeasures({ filters: [{ name: 'amount', aggregate: 1, conditions: [{}] }] as never }, 'Bar')[0],
    { field: 'amount', usage: 'filter', aggregate: 'sum', conditions: [{}] },
  ],
  ['a detail', measure({ name: 'amount' }, 'BaseTable'), { field: 'amount', aggregate: 'none' }],
  [
    'a tooltip',
    upgradeMeasures({ tooltips: [{ name: 'amount' }] as never }, 'Bar')[0],
    { field: 'amount', usage: 'tooltip' },
  ],
  [
    'levels',
    upgradeDrilldown([{ name: 'a', drill: [{ name: 'a' }, { name: 'b', sort: 2 }] }]),
    { a: ['a', { field: 'b', sort: 'desc' }] },
  ],
  ['a unit by code', upgradeFieldFormat({ multiplying: 2 }), { multiplying: 2, scale: 'tenThousand', rateValue: 2 }],
  ['a unit by name', upgradeFieldFormat({ scale: 'percent' }), { scale: 'percent', multiplying: 5 }],
  ['groups of four digits', upgradeFieldFormat({ quantile: 2 }), { quantile: 2 }],
  ['a date', upgradeFieldFormat({ date: 'YYYY-MM' }), { date: 'YYYY-MM', dateFormat: 'YYYY-MM' }],
  ['no format', upgradeFieldFormat({}), undefined],
  [
    'clicks',
    upgradeInteractions({
      clickEvent: [{ eventType: 1 }, { eventType: 3, url: '/a' }, { eventType: 2, position: 2 }, { eventType: 9 }],
    }),
    {
      click: {
        dataPoint: ['crossFilter', { type: 'navigate', url: '/a', target: '_blank', position: 1, content: null }],
        axisLabel: 'drill',
      },
    },
  ],
  [
    'a click on one column of a table',
    upgradeInteractions({ clickEvent: [{ eventType: 1, position: 'sales' }] }),
    { click: { dataPoint: { type: 'crossFilter', position: 'sales' } } },
  ],
  [
    'a carousel',
    otherInteractions({}, { marquee: { open: true, interval: 3000 } }),
    { tooltipCarousel: { open: true, interval: 3000 } },
  ],
  ['seconds', ['30', '5m', '2H', '1.5M', 45, ''].map(parseInterval), [30, 300, 7200, 60, 45, 60]],
  ['an interval', upgradeAutoRefresh({ refresh: { open: true, type: 2, interval: '5S' } }), { interval: 5 }],
  ['hours', upgradeAutoRefresh({ refresh: { open: true, type: 1, time: [0] } }), { schedule: [0] }],
  ['no refresh', upgradeAutoRefresh({ refresh: { open: false, type: 2, interval: 5 } }), undefined],
  ['an empty page', upgradeCanvas(undefined), { width: 1920, height: 1080, scaling: 'adaptScreen' }],
  [
    'a page',
    upgradeCanvas({ width: '1366px', height: '768px', type: '2', padding: '0' }),
    { width: 1366, height: 768, scaling: 'keepRatio' },
  ],
  [
    'a place',
    upgradeLayout({
      a: {
        transform: 'translate(-10px, 20.5px) rotate(30deg)',
        width: '300px',
        zIndex: '3',
        parentId: 'p',
        slotId: 'content',
      },
      b: 'broken',
    }).items,
    { a: { x: -10, y: 20.5, rotate: 30, width: 300, zIndex: '3', parentId: 'p', slotId: 'content' } },
  ],
  [
    'relations',
    upgradeRelations([
      {
        id: 'a',
        type: 'Bar',
        option: {
          eventConfig: {
            clickEvent: [{ eventType: 1, linkChart: 'b' }, { eventType: 3, url: '/c' }, { eventType: 3 }],
            filterControl: { show: true, filterScope: [{ id: 'd' }] },
          },
        },
      },
    ]),
    [
      { type: 'crossFilter', source: 'a', targets: ['b'] },
      { type: 'drillthrough', source: 'a', target: { url: '/c', target: '_blank' } },
      { type: 'filter', source: 'a', targets: [{ chart: 'd', field: '' }] },
    ],
  ],
  ['buttons', upgradeToolbar({ toolbar: { downloadPdf__open: true } }), { show: true, items: ['export'] }],
  ['no buttons', upgradeToolbar({ toolbar: {} }), undefined],
  ['no record', upgradeDashboard('text'), 'text'],
  [
    'nothing',
    upgradeDashboard({}),
    { canvas: upgradeCanvas(undefined), layout: { mode: 'free', items: {} }, charts: [] },
  ],
])('%s of old', (_name, actual, expected) => expect(actual).toEqual(expected));

// Settings that the older form spreads over several keys are joined: the two font styles make one
// `textDecoration`, and `deg` becomes the direction of the gradient. The two colours, the size of
// 20px and the top of the legend aren't given, so they are defaults. `leftDistance` counts from
// the side that `OffsetStartX` names: with "right", 20 becomes `right: 20`.
test.each<[string, Old, Old]>([
  [
    'Label',
    {
      chartConfig: {
        textStyle: { txt: 'Hi', fontStyle: ['underline', 'line-through'], bgGradient: true, deg: 'right' },
      },
    },
    {
      content: { text: 'Hi' },
      textStyle: { textDecoration: 'underline line-through', fontSize: '20px' },
      background: { background: 'linear-gradient(to right, #009dff, #0befef)' },
    },
  ],
  [
    'Bar',
    { chartConfig: { legend: { OffsetStartX: 'right', leftDistance: 20 } } },
    { legend: { right: 20, top: 'top' } },
  ],
  [
    'Line',
    { chartConfig: { legend: { OffsetStartX: 'center', leftDistance: 0 } } },
    { legend: { left: 'center', top: 'top' } },
  ],
])('the settings of a %s', (type, option, expected) => {
  // The number 1 must come out as the text "1", since layouts and relations name widgets by text.
  expect(upgrade({ id: 1, type, option })).toMatchObject({ id: '1', version: 2, chartConfig: expected });
});

test('the extensions of bars', () => {
  // One `customStyle` is split between the bar and its label. A radius names single corners; those
  // left out are 0px, in the order of CSS from the top left.
  const bar = upgrade({
    id: 'a',
    type: 'ProgressBar',
    option: {
      extensions: {
        customStyle: { barWidth: 12, showLabel: true },
        chartStyle: { customRadius: { useVal: true, enable: { topLeft: 4 } } },
      },
    },
  });
  expect(bar.extensions).toEqual({
    progressStyle: { barWidth: 12, borderRadius: '4px 0px 0px 0px' },
    labelStyle: { show: true },
  });
  // The label settings sit in the second y axis, behind an empty first one, so a translation that
  // reads just the first would lose them.
  const option = {
    chartConfig: { chartBasic: { grid: { top: 9 } }, yAxis: [{}, { labelLength: 5, axisLabel: { rotate: 30 } }] },
  };
  expect(upgrade({ id: 'b', type: 'Bidirectional', option }).extensions).toEqual({
    chartStyle: { topMargin: 9 },
    yAxisLabel: { labelLength: 5, rotate: 30 },
  });
});

/**
 * An older setting with its widgets under `child`, used by the next two tests.
 */
const old = reports.find(({ id }) => id === 9002)!;

test('an old dashboard becomes one of today, once, and stays as it was saved itself', () => {
  const saved = structuredClone(old.setting);
  // A setting may arrive as text, so this one goes in as JSON.
  const config = readSetting(JSON.stringify(saved));
  expect(saved).toEqual(old.setting);
  // Reading the result again must change nothing. Version 2 keeps it from being upgraded twice,
  // and ids that are already text aren't replaced by random ones.
  expect(readSetting(config)).toEqual(config);
  expect(config).toMatchObject({ version: 2, canvas: { scaling: 'keepRatio', style: { backgroundSize: 3 } } });
  const tabs = config.charts.find(({ type }) => type === 'Tabs')!;
  expect(tabs.interactions.tooltipCarousel).toMatchObject({ interval: 3000 });
  // Widgets inside tabs are upgraded along with the outer ones. The empty objects ask for nothing
  // but that there are three children.
  expect(tabs.option!.config).toMatchObject({ childs: [{ version: 2, dimensions: [{ field: '产线' }] }, {}, {}] });
  expect(config.charts.map((chart) => chart.option?.dataConfig?.data_id).filter(Boolean)).toHaveLength(4);
});

test('an old dashboard keeps the theme that it was given later', () => {
  const visualTheme = { version: 1, presetId: 'deep-sea', overrides: {} };
  // The theme lies beside `config` and not in it, so it has to survive the upgrade. The width of
  // 1280 shows that the page itself was read, as the default would be 1920.
  const saved = { version: 1, appearanceVersion: 2, visualTheme, ...(old.setting as object) };
  expect(readSetting(saved)).toMatchObject({ version: 2, appearanceVersion: 2, visualTheme, canvas: { width: 1280 } });
});

test('the older record of a page says what its parts say', () => {
  // A `zIndex` of 0 is a value and must stay "0"; `b` has none and gets "1". Missing sizes and
  // positions are filled in as well, because the older form writes each place out as CSS.
  const state = {
    canvas: {},
    charts: [],
    layout: { mode: 'free' as const, items: { a: { x: 10, zIndex: 0 }, b: { rotate: 5 } } },
  };
  expect(buildReportConfig(state, {}).layout).toMatchObject({
    report: { width: '1920px', height: '1080px', type: '1', single_height: '1080px', previewWidth: '375px' },
    a: { width: '960px', height: '540px', zIndex: '0', transform: 'translate(10px, 0px)' },
    b: { zIndex: '1', transform: 'translate(0px, 0px) rotate(5deg)' },
  });
  // Without a `singleHeight` the height of the page stands for it, so both become 900px.
  const tall = buildReportConfig({ ...state, canvas: { scaling: 'keepRatio', height: 900 } }, {});
  expect(tall.layout.report).toMatchObject({ type: '2', height: '900px', single_height: '900px' });
});

// A background that is empty or switched off gives way to the plain colour, and one that is shown
// goes before it. One without `show` counts as it is. With neither, the variable of the theme is
// written, with white behind it.
test.each<[CanvasRecord['style'], unknown]>([
  [{ background: '', backgroundColor: '#101820' }, '#101820'],
  [{ background: { show: false, value: 'linear-gradient(red, blue)' }, backgroundColor: '#101820' }, '#101820'],
  [{ background: { show: true, value: 'linear-gradient(red, blue)' }, backgroundColor: '#101820' }, { show: true }],
  [{ background: { mode: 'auto' } }, { mode: 'auto' }],
  [{}, 'var(--lm-surface-bg, #fff)'],
])('a page with %j has its ground', (style, backgroundColor) => {
  const page = buildReportConfig({ canvas: { style }, charts: [], layout: { mode: 'free', items: {} } }, {});
  expect(page.layout.report).toMatchObject({ backgroundColor });
});

test('a toolbar counts under either name, and an empty one under neither', () => {
  // Two different toolbars, so that the result tells which of the names it was read from.
  const [own, older] = [{ toolbar: { full__open: true } }, { toolbar: { print__open: true } }];
  const shown = (input: Old) => pageOf(input).toolbar;
  expect(shown({ toolbar: own, toolbarConfig: {} })).toEqual(own);
  expect(shown({ toolbar: {}, toolbarConfig: older })).toEqual(older);
  expect(shown({ toolbar: {} })).toBeUndefined();
});

test('a dashboard of today that a designer hands over in the older form loses nothing', () => {
  const { charts, canvas, relations, layout, paramsConfig } = readSetting(
    reports.find(({ id }) => id === 9001)!.setting,
  );
  // The older form packs position and rotation into one `transform` text. A turned widget with an
  // origin of its own shows that they can be taken apart again.
  const items = { ...layout.items, trend: { ...layout.items.trend, transformOrigin: '0 0', rotate: 5 } };
  const older = buildReportConfig({ charts, canvas, layout: { mode: 'free', items } }, { paramsConfig });
  // `buildReportConfig` writes no relations, so they are added here, as a designer does. The outer
  // `paramsConfig` is a list and no record, so it must not displace the one inside.
  const given = { reportConfig: { ...older, relations }, reportData: [], paramsConfig: [] };
  // `given` is read once more below, so the first reading gets a copy.
  const state = readInput(structuredClone(given));
  expect(state).toMatchObject({ charts, canvas, relations, layout: { items }, page: { paramsConfig } });
  // The same dashboard, now in today's form under `reportConfig`: `canvas` and `charts` mark it as
  // such, and it is read without an upgrade.
  const parts = { charts, canvas, relations, layout, paramsConfig };
  expect(readInput({ ...given, reportConfig: parts })).toMatchObject({
    charts,
    canvas,
    relations,
    layout,
    page: { paramsConfig },
  });
});

test('a renamed dataset keeps its widgets, and of two with one name the later counts', () => {
  const [a, b, c] = [
    { id: 1, name: 'new', type: 2 },
    { id: 2, name: 'same', type: 2 },
    { id: 3, name: 'same', type: 2 },
  ];
  // The id goes before the name: 1 finds `a` under its former name, and 2 finds `b` although `c`
  // is called the same. By name alone the later one, `c`, is found; an unknown id with an unknown
  // name finds nothing.
  const find = (data_id?: number, data_name?: string) => sourceOf({ data_id, data_name }, [a, b, c]);
  expect([find(1, 'old'), find(2, 'same'), find(undefined, 'same'), find(9, 'gone')]).toEqual([a, b, c, undefined]);
});

test('an older dashboard keeps what today’s form has no place for', () => {
  // Unknown keys in three places: in the option of a widget, in `config` and beside it. The first
  // ends up on the widget itself, the other two at the top of the dashboard.
  const child = [{ id: 1, type: 'Bar', option: { dataConfig: {}, future: 1 } }];
  const config = { child, layout: { report: { width: '800px' } }, future: 2 };
  expect(readSetting({ config, future3: 3 })).toMatchObject({
    charts: [{ id: '1', future: 1 }],
    future: 2,
    future3: 3,
  });
});
