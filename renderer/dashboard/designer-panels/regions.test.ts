/*
 * Checks the region choices against the real list of regions: codes are unique within a list, the
 * "all" entries are added once only, and a saved choice leads back to its path.
 */
import { expect, test } from 'vitest';
import regions from '../../static/jsonData/amapGaoDe.json';
import { setConfig } from '../../widgets/base/config';
import { addAllOption, buildRegionData, pathTo, type Region, type RegionOption } from './regions';

test('no two regions of one list have the same code, by which a saved choice finds them again', () => {
  // Returns the codes that occur again in one list and then those of the lists below; the same
  // code in two different lists is no offence.
  const twice = (list: readonly Region[]): string[] => {
    const codes = list.map(({ adcode, name }) => adcode || name);
    const again = codes.filter((code, index) => codes.indexOf(code) !== index);
    return [...again, ...list.flatMap(({ districts = [] }) => twice(districts))];
  };
  expect(twice(regions)).toEqual([]);
});

setConfig({ language: 'zh' });

test('each level has one entry that stands for all its regions, however often it is asked for', () => {
  const labels = (options: readonly RegionOption[]): unknown[] =>
    options.map(({ label, children }) => (children ? [label, labels(children)] : label));
  const options = [{ value: '51', label: '四川', children: [{ value: '5101', label: '成都', children: [] }] }];
  // The options are changed in place, so the second call below meets the entries that this one
  // added. Even the empty list of 成都 gets one.
  const once = labels(addAllOption(options));
  expect(once).toEqual(['全部省', ['四川', ['全部市', ['成都', ['全部区']]]]]);
  expect(labels(addAllOption(options))).toEqual(once);
});

// A saved province goes on to the "all" entry below it, an old record may hold the name, and
// custom2, which occurs under many cities, is settled by the codes saved with it.
test.each([
  [['510000'], ['510000', 'custom1']],
  [['四川'], ['510000', 'custom1']],
  [
    ['310000', '310100', 'custom2'],
    ['310000', '310100', 'custom2'],
  ],
  [['nowhere'], []],
])('%j is found among the choices', (saved, path) => {
  expect(pathTo(buildRegionData(regions, 'province'), saved)).toEqual(path);
});
