/*
 * Draws map widgets from records and rows, presses their regions and marks, and checks path,
 * values and picture. The helpers mostly read `chartOptions`, which is what a widget hands to the
 * drawing library; zoom and written texts are read from the drawing itself. A press calls
 * `onPointClick` directly and changes the path at once, but the regions follow only when their
 * outline has loaded, so tests wait with `arrived` after a step to a new region. The list of
 * messages is shared and emptied before each test, and the language goes back to Chinese after
 * each.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { staticPath } from '../../../../e2e/kit/staticFiles';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { WidgetRecord } from '../../contracts';
import { chartshow } from '../../core/base/chartshow';
import type { LinkedData } from '../../core/draw/highlight';
import type { ChinaAreaMap } from '../areaMap/ChinaAreaMap';
import { widgetsOfSize } from '../testWidgets';
import type { MapChart } from './MapChart';

const make = widgetsOfSize(500, 400);
const messages: string[] = [];
/**
 * `prepareFailed` prefers the callback of a parent to a message on the page, so what it reports
 * can be counted here.
 */
const parent = { chartCallBack: ({ message }: { message: string }) => messages.push(message) };
/**
 * The record is spread last, so a test can bring a parent of its own.
 */
const draw = <Widget extends MapChart>(type: string, record: object, data: unknown) =>
  make<Widget>(type, { staticPath, parent, ...record } as WidgetRecord, data);

const silenced = vi.spyOn(console, 'warn');
beforeEach(() => {
  messages.length = 0;
  silenced.mockImplementation(() => {});
});
afterEach(() => {
  chartshow.setLang('zh');
});

const seriesOf = ({ chartOptions }: MapChart, place = 0) => (chartOptions.series as SeriesOption[])[place]!;
const marks = (map: MapChart, place = 0) => (seriesOf(map, place).data ?? []).filter(isRecord);
/**
 * A region without a row has the value 0 too, and only its null `sourceIndex` tells it from one
 * whose row says 0. Such regions are left out here.
 */
const valued = (map: MapChart) =>
  Object.fromEntries(
    marks(map)
      .filter(({ sourceIndex }) => sourceIndex !== null)
      .map(({ name, value }) => [name, value]),
  );
const where = (map: MapChart) => map.mapLevel.map(({ region }) => region).join('/');
/**
 * Wait for a region that only the new outline has. One that the old picture also shows would be
 * found before the step is done.
 */
const arrived = (map: MapChart, region: string) =>
  expect.poll(() => marks(map).map(({ name }) => name)).toContain(region);
/**
 * The mark is looked up in the first series. For a mark of another series, `more` has to replace
 * the index, the data and the series.
 */
const press = (map: MapChart, name: string, more: Partial<PointEvent> = {}) => {
  const dataIndex = marks(map).findIndex((mark) => mark.name === name);
  const data = marks(map)[dataIndex];
  map.onPointClick({ name, dataIndex, data, seriesIndex: 0, seriesType: 'map', ...more } as PointEvent);
};
/**
 * `dataIndex` is 0 for every mark, so a formatter gets the right row only by way of the mark
 * itself.
 */
const tooltip = (map: MapChart, place: number, mark: PlainRecord) => {
  const { formatter } = seriesOf(map, place).tooltip as { formatter(point: PointEvent): string };
  return formatter({ name: String(mark.name), seriesIndex: place, dataIndex: 0, data: mark });
};

const above = (value: number) => [{ params: [{ type: 3, value, data_type: 2 }] }];
/** As dialogs store a colour, and as older records have it. */
const warn = (value: number, color: string) => ({ conditions: above(value), styleEffect: { type: 2, color } });
const olderWarn = (value: number, color: string) => ({
  conditions: above(value),
  styleEffect: { color, tableWarn: { color: { isOpen: true } } },
});
const sales = (more: object = {}) => ({ name: 'sales', type: 2, aggregate: 'sum', ...more });
/**
 * The two rows of 北京 add up to 12. 朝阳区 stands under 北京 and under 吉林, so a match by district alone
 * would give it 105 and not 5.
 */
const rows = {
  columns: ['p', 'c', 'd', 'sales'],
  data: [
    ['北京', '北京市', '朝阳区', 5],
    ['北京', '北京市', '东城区', 7],
    ['吉林', '长春市', '朝阳区', 100],
    ['四川', '成都市', '锦江区', 20],
  ],
};
const levels = { dimensions: ['p', 'c', 'd'], measures: [sales()] };

/**
 * One dimension that holds all three levels, in place of three dimensions side by side.
 */
const drilled = [{ name: 'p', drill: ['p', 'c', 'd'].map((name) => ({ name })) }];
test.each([
  ['each level', levels],
  ['each level to which its dimension is drilled', { ...levels, dimensions: drilled }],
])('%s has the numbers of its own regions, and a refresh stays there', async (_, record) => {
  const map = await draw<ChinaAreaMap>('ChinaAreaMap', record, rows);
  expect(valued(map)).toEqual({ 北京: 12, 吉林: 100, 四川: 20 });
  press(map, '北京');
  await arrived(map, '东城区');
  // There is a 朝阳区 in another city too.
  expect([where(map), valued(map)]).toEqual(['全国/北京', { 朝阳区: 5, 东城区: 7 }]);
  const drawing = map.drawing!;
  // Zooming by hand changes the state of the drawing and not `chartOptions`, so it is read from
  // the drawing.
  const zoomOf = () => (drawing.getOption().series as SeriesOption[])[0]!.zoom;
  drawing.dispatchAction({
    type: 'geoRoam',
    componentType: 'series',
    seriesIndex: 0,
    zoom: 2,
    originX: 99,
    originY: 99,
  });
  await map.update(null, { ...rows, data: [['北京', '北京市', '朝阳区', 6]] });
  // The outline is the same as in the last drawing, so `render` carries the view over.
  expect(zoomOf()).toBeCloseTo(2);
  expect([where(map), valued(map)]).toEqual(['全国/北京', { 朝阳区: 6 }]);
  expect(map.getOption()).toMatchObject({ mapLevel: [{ region: '全国' }, { region: '北京', level: 'province' }] });
  map.goUp();
  // Nothing is awaited here: the outline of the country was read before and is kept, so the step
  // draws at once. As the outline differs from the last one drawn, the zoom starts at 1 again.
  expect([where(map), valued(map), zoomOf()]).toEqual(['全国', { 北京: 6 }, 1]);
});

test('regions have their rows with or without what kind of region they are', async () => {
  const written = {
    columns: ['p', 'c', 'sales'],
    data: [
      ['上海市', '上海', 1],
      ['广西壮族自治区', '桂林', 2],
      ['江苏省', '苏州', 3],
      ['江苏省', '无锡市', 4],
      ['吉林市', '', 5],
    ],
  };
  const interactions = { click: { dataPoint: 'crossFilter' } };
  const map = await draw<ChinaAreaMap>('ChinaAreaMap', { ...levels, dimensions: ['p', 'c'], interactions }, written);
  // 江苏 gets 3 + 4 = 7. The row of 吉林市 names a city, so the province 吉林 must not receive its 5.
  expect(valued(map)).toEqual({ 上海: 1, 广西: 2, 江苏: 7 });
  const chosen: unknown[] = [];
  map.on('selectData', ({ indexs }: LinkedData) => chosen.push(indexs[0]!.value));
  // Linking and drilling are both possible, so each press offers two buttons. The first round
  // takes the link, the second the drill.
  for (const button of [0, 1]) {
    press(map, '江苏');
    map.controlEl.el.querySelectorAll<HTMLElement>('.lmdashboard_chartbtn')[button]!.click();
  }
  await arrived(map, '苏州市');
  expect(valued(map)).toEqual({ 苏州市: 3, 无锡市: 4 });
  // Linked widgets have the same rows.
  expect(chosen).toEqual(['江苏省']);
});

test('of quick presses the last one counts, and a missing outline leaves path and picture as they were', async () => {
  // The message below names the region in English, which shows that it passes through `nameOf`.
  chartshow.setLang('en');
  const map = await draw<ChinaAreaMap>('ChinaAreaMap', levels, rows);
  // Each step starts from the picture on the screen, not from the step before it. Otherwise the
  // path would become 全国/广东/湖南/贵州.
  for (const name of ['广东', '湖南', '贵州']) press(map, name);
  await arrived(map, '贵阳市');
  expect(where(map)).toBe('全国/贵州');
  // Cities have no outlines here, so nothing happens at all.
  press(map, '贵阳市');
  expect([where(map), messages]).toEqual(['全国/贵州', []]);
  // No press leads to this region, so the path is set by hand to make the next drawing ask for an
  // outline that isn't there.
  map.mapLevel = [...map.mapLevel, { region: '贵阳市', level: 'city' }];
  await map.update(null, rows);
  // The failed address is noted as missing, and the path is cut by its last entry until one
  // remains that may have an outline.
  await expect.poll(() => where(map)).toBe('全国/贵州');
  expect(messages).toEqual(['There is no map of Guiyang, or it could not be opened']);
  expect(marks(map).some(({ name }) => name === '贵阳市')).toBe(true);
  // A start that its author has fixed, and that isn't there: the region around it is.
  const region = [{ label: '贵州' }, { label: '贵阳市' }];
  // What is missing is remembered by each widget for itself, so this one asks again and reports
  // once more.
  const started = await draw<ChinaAreaMap>(
    'ChinaAreaMap',
    { ...levels, chartConfig: { chartBasic: { region } } },
    rows,
  );
  await arrived(started, '贵阳市');
  await started.update(null, { ...rows, data: [] });
  // A filter that leaves nothing leaves the map, and the way up.
  expect(getComputedStyle(started.drawing!.getDom()).visibility).toBe('visible');
  // One message came from each widget, and the refresh without rows has added none.
  expect([where(started), messages.length]).toEqual(['全国/贵州', 2]);
});

test('the last of several rules colours a region, until none holds', async () => {
  const measures = [sales({ warn: [warn(1, '#111111'), olderWarn(15, '#333333'), warn(50, '#222222')] })];
  const map = await draw<ChinaAreaMap>('ChinaAreaMap', { ...levels, measures }, rows);
  const colours = () =>
    ['北京', '四川', '吉林'].map(
      (name) => (marks(map).find((mark) => mark.name === name)!.itemStyle as PlainRecord)?.areaColor,
    );
  // 北京 has 12 and passes only the limit of 1. 四川 has 20 and passes 1 and 15, 吉林 has 100 and passes
  // all three; the last rule that holds gives the colour.
  expect(colours()).toEqual(['#111111', '#333333', '#222222']);
  // With 0 no limit is passed, and the colours of the drawing before must not linger.
  await map.update(null, { ...rows, data: rows.data.map((row) => [...row.slice(0, 3), 0]) });
  expect(colours()).toEqual([undefined, undefined, undefined]);
});

test('a scale stands beside its map and says what its colours mean', async () => {
  const scaleOf = async (newColor?: object) => {
    const settings = { chartConfig: { visualMap: { show: true } }, extensions: { seriesColors: { newColor } } };
    const map = await draw<ChinaAreaMap>('ChinaAreaMap', { ...levels, ...settings }, rows);
    expect(seriesOf(map).left).toBeGreaterThan(30);
    return map.chartOptions.visualMap as PlainRecord & { formatter(from: number, to: number): string };
  };
  // The ends are the largest and smallest values of regions with rows. If the others counted with
  // their 0, the lower end would read 0 and not 12.
  expect(await scaleOf()).toMatchObject({ show: true, text: ['100', '12'] });
  const list = [0, 50].map((value) => ({ value, color: '#111111' }));
  const { formatter } = await scaleOf({ type: '定量', rationColor: { list } });
  // An infinite bound leaves one side open and is written with a sign; two finite bounds are
  // written as a range.
  expect([formatter(-Infinity, 50), formatter(50, Infinity), formatter(5, 6)]).toEqual(['< 50', '≥ 50', '5 - 6']);
});

test('what an analysis binds to labels and tooltips is told of regions with data, and others keep their names', async () => {
  const fields = [sales({ encodingRole: 'measure' })];
  const visualEncodings = { version: 1, label: { fields }, tooltip: { fields } };
  const map = await draw<ChinaAreaMap>('ChinaAreaMap', { ...levels, dimensions: ['p'], visualEncodings }, rows);
  const label = seriesOf(map).label!.formatter as (point: PlainRecord) => string;
  const told = ['四川', '广东'].map((name) => {
    const data = marks(map).find((mark) => mark.name === name)!;
    return [label({ name, data }), tooltip(map, 0, data)];
  });
  // 四川 has a row and shows the bound fields. 广东 has none, so its label and tooltip fall back to
  // the name.
  expect(told).toEqual([
    ['sales: 20', 'p: 四川<br/>sales: 20'],
    ['广东', '广东'],
  ]);
});

test('an English page names regions in English, and finds their rows by their own names', async () => {
  chartshow.setLang('en');
  const map = await draw<ChinaAreaMap>('ChinaAreaMap', levels, rows);
  // Values are still found under the Chinese names, since only what is shown gets translated.
  expect(valued(map)).toEqual({ 北京: 12, 吉林: 100, 四川: 20 });
  expect(written(map)).toEqual(expect.arrayContaining(['Sichuan', 'Inner Mongolia']));
  expect(tooltip(map, 0, marks(map).find(({ name }) => name === '四川')!)).toBe('Sichuan<br/>sales:20<br/>');
  press(map, '四川');
  await arrived(map, '成都市');
  expect(written(map)).toContain('Chengdu');
  // These dimensions say nothing of what they stand for, so their order has to tell: latitude,
  // longitude, name.
  const places = await draw<MapChart>('ChinaMapGIS', { dimensions: kinds(), measures: [sales()] }, shops);
  places.goUp();
  await arrived(places, '加拿大');
  expect(written(places)).toContain('Canada');
});

test('a press that may mean several things asks', async () => {
  const interactions = { click: { dataPoint: 'crossFilter' } };
  const map = await draw<ChinaAreaMap>('ChinaAreaMap', { ...levels, interactions }, rows);
  const chosen: LinkedData[] = [];
  map.on('selectData', (data: LinkedData) => chosen.push(data));
  // No row names 广东, yet it can be linked and entered like a region with data.
  press(map, '广东');
  const buttons = [...map.controlEl.el.querySelectorAll<HTMLElement>('.lmdashboard_chartbtn')];
  expect(buttons.map(({ textContent }) => textContent)).toEqual(['联动', '钻取']);
  buttons[0]!.click();
  // Without a row to take the spelling from, the name of the region itself is passed on.
  expect(chosen[0]!.indexs.map(({ name, value }) => [name, value])).toEqual([['p', '广东']]);
  press(map, '广东');
  map.controlEl.el.querySelectorAll<HTMLElement>('.lmdashboard_chartbtn')[1]!.click();
  await arrived(map, '广州市');
});

/**
 * Coordinates come as numbers, as text and as null. Two shops share a name, so a name can't
 * identify a row.
 */
const shops = {
  columns: ['lat', 'lon', 'shop', 'sales'],
  data: [
    [25.9, 128.7, 'At sea', 1],
    [null, null, 'Nowhere', 2],
    ['30.66', '104.08', 'Corner', 30],
    [39.91, 116.41, 'Corner', 40],
  ],
};
const kinds = (...indexsTypes: string[]) =>
  ['lat', 'lon', 'shop'].map((name, place) => ({ name, type: 3, indexsType: indexsTypes[place] }));

test('only places in the shown regions are drawn, each with its own row', async () => {
  chartshow.setLang('en');
  const penetrate = vi.fn<(data: LinkedData) => void>();
  const record = {
    dimensions: kinds('纬度', '经度', '地点名称'),
    measures: [sales({ warn: [warn(25, '#111111'), warn(35, '#222222')] })],
    interactions: { click: { dataPoint: { type: 'navigate', url: '/a' } } },
    parent: { ...parent, penetrateManager: { penetrate } },
  };
  const map = await draw<MapChart>('ChinaMapGIS', record, shops);
  const points = () => marks(map, 1).map(({ value, itemStyle }) => [value, (itemStyle as PlainRecord).color]);
  // Longitude comes first in a mark, though the rows have latitude first, and text has become
  // numbers. 30 passes only the limit of 25, while 40 passes 35 as well.
  expect(points()).toEqual([
    [[104.08, 30.66, 30], '#111111'],
    [[116.41, 39.91, 40], '#222222'],
  ]);
  expect(marks(map, 1).map((mark) => tooltip(map, 1, mark))).toEqual([
    'Corner<br/>sales:30<br/>',
    'Corner<br/>sales:40<br/>',
  ]);
  // This is the second mark but the fourth row, since two rows weren't drawn. Taking the index of
  // the mark for that of the row would give the shop called Nowhere.
  press(map, 'Corner', { seriesType: 'scatter', seriesIndex: 1, dataIndex: 1, data: marks(map, 1)[1] });
  const values = Object.fromEntries(penetrate.mock.calls[0]![0].indexs.map(({ name, value }) => [name, value]));
  expect(values).toMatchObject({ shop: 'Corner', sales: 40, sales_sum: 40 });
  press(map, '四川', { componentType: 'geo' });
  await arrived(map, '成都市');
  // Of the two shops only the one at 104.08, 30.66 lies in 四川.
  expect(points()).toHaveLength(1);
  map.setStyle({ width: '420px' });
  // A change of size draws again without starting over, so the reader stays in the region.
  expect([where(map), points().length]).toEqual(['全国/四川', 1]);
  await map.update(null, shops);
  // An update does start over on this map, as `keepsPlace` is false for maps with marks.
  expect([where(map), points().length]).toEqual(['全国', 2]);
  map.goUp();
  await arrived(map, '中国');
  expect([where(map), points().length]).toEqual(['world', 2]);
  press(map, '中国', { componentType: 'geo' });
  // China on the map of the world leads to the start of the national path and isn't appended to
  // the world, so `goUp` works from there as usual.
  expect(where(map)).toBe('全国');
});

test('a refresh leaves readers the part of the map into which they have zoomed', async () => {
  const map = await draw<MapChart>('ChinaMapGIS', { dimensions: kinds(), measures: [sales()] }, shops);
  const zoomOf = () => (map.drawing!.getOption().geo as PlainRecord[])[0]!.zoom;
  map.drawing!.dispatchAction({
    type: 'geoRoam',
    componentType: 'geo',
    geoIndex: 0,
    zoom: 2,
    originX: 99,
    originY: 99,
  });
  await map.update(null, shops);
  // The path starts over with a refresh, but it ends at the same outline, and that alone decides
  // whether the view is kept.
  expect(zoomOf()).toBeCloseTo(2);
  press(map, '四川', { componentType: 'geo' });
  await arrived(map, '成都市');
  expect(zoomOf()).toBe(1);
});

/** All texts in the picture. */
const written = (map: MapChart) => {
  // With `true` the list is brought up to date before it is read. Shapes without a text give
  // undefined.
  const { storage } = map.drawing!.getZr();
  return storage.getDisplayList(true).map(({ style }) => (style as PlainRecord).text);
};

test('widgets of one id, as copies of a dashboard have them, show each its own region', async () => {
  const [one, other] = [
    await draw<MapChart>('ChinaAreaMap', { id: 'same', ...levels }, rows),
    await draw<MapChart>('ChinaAreaMap', { id: 'same', ...levels }, rows),
  ] as const;
  press(one, '四川');
  await arrived(one, '成都市');
  // The library finds outlines by name. Under a shared name this drawing would now get the cities
  // of 四川.
  other.redraw();
  expect(written(other)).toContain('新疆');
  one.destroy();
  other.redraw();
  // Destroying a widget empties the outline under its name, which must not reach the one that is
  // still shown.
  expect(written(other)).toContain('新疆');
});

test('names of regions make room for those of places', async () => {
  const map = await draw<MapChart>(
    'ChinaMapGIS',
    { dimensions: kinds('纬度', '经度', '地点名称'), measures: [sales()] },
    { ...shops, data: [[30.98, 111.5, 'Corner', 1]] },
  );
  expect(written(map)).toEqual(expect.arrayContaining(['Corner', '新疆', '湖南']));
  // The shop lies in 湖北, where its label takes the room, so the name of the province gives way.
  // Names farther off stay.
  expect(written(map)).not.toContain('湖北');
});

test('routes run between their places, in the style of their author', async () => {
  const data = [
    ['A', 'B', '121.47, 31.23', '104.07,30.66', 5],
    ['B', 'A', '104.07,30.66', '121.47,31.23', 6],
    ['A', 'C', '121.47,31.23', null, 7],
  ];
  const record = {
    dimensions: ['from', 'to', 'start', 'end'],
    measures: [sales({ format: { addSuffix: '箱' } })],
    chartConfig: { routeStyle: { flowEnd: { long: '30%' }, lines: { size: '20%', width: 3 }, flow: { times: 4 } } },
  };
  const map = await draw<MapChart>('RouteMap', record, { columns: [...record.dimensions, 'sales'], data });
  // The route to C has no end and is left out, which leaves two routes in the first two of these
  // series.
  expect([1, 2, 3].map((place) => marks(map, place).length)).toEqual([2, 2, 2]);
  expect(tooltip(map, 2, marks(map, 2)[0]!)).toBe('A>>>B<br/>sales:5箱<br/>');
  await map.update({ chartConfig: { tooltip: { formatterContent: `自定义**/*<b>\${sales}</b>` } } });
  // The author's text replaces only the lines of the measures: the heading with both places stays,
  // and the value keeps its suffix.
  expect(tooltip(map, 2, marks(map, 2)[0]!)).toBe('A>>>B<br/><b>5箱</b>');
  // '30%' becomes a trail of 0.3. This series has a line width of 0, so only the moving trail is
  // seen, while the next one draws the line itself. Both need the same curve to lie on each other.
  expect(seriesOf(map, 1)).toMatchObject({
    effect: { trailLength: 0.3, period: 4 },
    lineStyle: { width: 0, curveness: 0.2 },
  });
  expect(seriesOf(map, 2)).toMatchObject({
    effect: { trailLength: 0, period: 4 },
    lineStyle: { width: 3, curveness: 0.2 },
  });
});
