/*
 * Pins down how paths of regions are built from picked labels, turned into addresses, and walked
 * down and up, with tables of expected results. The paths below are shared by the tests, while
 * `place` wraps one in the limits an author may set. One test reads the outline files from disk
 * instead, so it depends on their folder.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { Outline } from './outlines';
import {
  buildRegionUrl,
  generateRegionArray,
  is_drillDown,
  type MapPlace,
  NATION,
  type PathEntry,
  pathAbove,
  placesOfKinds,
  provincePath,
  type RegionLevel,
  showsWayUp,
  WORLD,
} from './regions';

const entry = (region: string, level: RegionLevel): PathEntry => ({ region, level });
const province = entry('四川', 'province');
const city = entry('成都市', 'city');
const district = entry('锦江区', 'district');
const paths = { china: [NATION], province: [NATION, province], city: [NATION, province, city] };
/**
 * The order of the keys counts: `Object.values` makes them the columns of the way-up table, with
 * paths of one to four steps.
 */
const all = { ...paths, district: [NATION, province, city, district] };

/**
 * Both limits are open at 3 unless a test narrows them.
 */
const place = (mapLevel: readonly PathEntry[], limits: Partial<MapPlace> = {}, world = false): MapPlace => ({
  traits: { world, keepsPlace: !world },
  levelBottom: 3,
  levelTop: 3,
  ...limits,
  mapLevel,
});

test('every region of an outline has an English name', () => {
  const folder = new URL('../../../static/map/', import.meta.url);
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter((path) => path.endsWith('.json'));
  const regions = files.flatMap((path): Outline['features'] => {
    return JSON.parse(readFileSync(new URL(path, folder), 'utf8')).features;
  });
  // A missing name becomes empty and fails, as does a single letter.
  const isEnglish = (name = '') => /^\p{Script=Latin}[\p{Script=Latin}'. -]+$/u.test(name);
  // Without this, a folder with no outlines would pass the next check.
  expect(regions.length).toBeGreaterThan(700);
  expect(regions.filter(({ properties }) => !isEnglish(properties.name_en))).toEqual([]);
});

test.each<[PathEntry[], string]>([
  [all.china, '/全国.json'],
  [[WORLD], '/world.json'],
  [all.province, '/四川/四川.json'],
  [all.city, '/四川/成都市/成都市.json'],
  [all.district, '/四川/成都市/district/锦江区.json'],
  [[NATION, entry('北京', 'province'), entry('东城区', 'district')], '/北京/district/东城区.json'],
  [[...all.district, entry('某村', 'village')], '/四川/成都市/district/锦江区/village/某村.json'],
])('the outline of %j', (path, address) => {
  expect(buildRegionUrl(path, { mapBaseUrl: 'map', traits: { world: true } })).toBe(`map${address}`);
});

// A level comes from the place among the labels, not in the path: 市辖区 is dropped, yet 东城区 at place
// 3 stays a district.
test.each<[string[], string]>([
  [[], '全国'],
  [['全部国家'], 'world'],
  [['All countries'], 'world'],
  [['China', '四川', 'All cities'], '全国/四川'],
  [['中国', '四川', '成都市', '全部区'], '全国/四川/成都市'],
  [['中国', '北京', '市辖区', '东城区'], '全国/北京/东城区:district'],
])('picked from the countries down: %j', (labels, path) => {
  const found = generateRegionArray(labels).map(({ region, level }) =>
    level === 'district' ? `${region}:${level}` : region,
  );
  expect(found.join('/')).toBe(path);
});

test.each<[string[], PathEntry[]]>([
  [['全部省'], [NATION]],
  [['四川', '全部市'], all.province],
  [
    ['北京', 'Municipal districts', '东城区'],
    [NATION, entry('北京', 'province'), entry('东城区', 'district')],
  ],
  [
    ['北京', '', '东城区'],
    [NATION, entry('北京', 'province'), entry('东城区', 'district')],
  ],
])('picked from the provinces down: %j', (labels, path) => {
  expect(provincePath(labels)).toEqual(path);
});

// Rows are `levelBottom` 0 to 3, columns the map's level, each with a region one level below. At
// 2, the nation refuses a province, but a province lets its city open.
test('how far a press leads, by the level of the map and that of the region', () => {
  const leads = (levelBottom: number) =>
    (['china', 'province', 'city'] as const).map((level, depth) => {
      const region = { name: '甲', level: (['province', 'city', 'district'] as const)[depth]! };
      return is_drillDown(place(all[level], { levelBottom }), region);
    });
  expect([0, 1, 2, 3].map(leads)).toEqual([
    [true, true, true],
    [true, false, false],
    [false, true, false],
    [true, true, true],
  ]);
  // A region that the path already ends with leads nowhere, even without limits.
  expect(is_drillDown(place(all.province), { name: '四川', level: 'city' })).toBe(false);
});

// Rows are `levelTop` 0 to 3. The path and the button are decided apart: at 1, a city still has 四川
// above it but shows no button.
test('how far the way up leads, and where its button shows', () => {
  const depths = Object.values(all);
  const table = (world: boolean) =>
    [0, 1, 2, 3].map((levelTop) =>
      depths.map((path) => {
        const from = place(path, { levelTop }, world);
        return `${showsWayUp(from) ? 'button ' : ''}${pathAbove(from)?.at(-1)?.region ?? '-'}`;
      }),
    );
  expect(table(false)).toEqual([
    ['-', '-', '-', '-'],
    ['-', '-', '四川', 'button 成都市'],
    ['-', 'button 全国', 'button 四川', 'button 成都市'],
    ['全国', 'button 全国', 'button 四川', 'button 成都市'],
  ]);
  expect(table(true).map(([china]) => china)).toEqual(['world', 'world', 'world', 'button world']);
});

// In the third case 纬度 claims place 0, so the first kind takes 1 and the last one 2.
test('kinds count in both languages, and dimensions without one take the places that are left', () => {
  const places = (...indexsTypes: (string | undefined)[]) =>
    placesOfKinds(
      indexsTypes.map((indexsType) => ({ indexsType })),
      ['jingdu', 'weidu2', 'jingweiduming'],
    );
  expect(places(undefined, undefined, undefined)).toEqual([0, 1, 2]);
  expect(places('Latitude', 'Longitude', '地点名称')).toEqual([1, 0, 2]);
  expect(places('纬度', undefined, undefined)).toEqual([1, 0, 2]);
  expect(places('weidu2', 'jingdu', undefined)).toEqual([1, 0, 2]);
});
