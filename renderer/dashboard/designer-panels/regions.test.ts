import { expect, test } from 'vitest';
import regions from '../../static/jsonData/amapGaoDe.json';
import type { Region } from './regions';

test('no two regions of one list have the same code, by which a saved choice finds them again', () => {
  const twice = (list: readonly Region[]): string[] => {
    const codes = list.map(({ adcode, name }) => adcode || name);
    const again = codes.filter((code, index) => codes.indexOf(code) !== index);
    return [...again, ...list.flatMap(({ districts = [] }) => twice(districts))];
  };
  expect(twice(regions)).toEqual([]);
});
