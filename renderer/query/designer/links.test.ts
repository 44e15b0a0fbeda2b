/*
 * Checks how a list of parameters reacts when one of them is saved, removed or moved. Small lists
 * are built by a helper and the results are reduced to layers, names or ids, so that each
 * expectation shows the whole list at once.
 */
import { expect, test } from 'vitest';
import type { QueryParam } from '../../contracts/query';
import { layersFor, moved, withoutParams, withParam } from './links';

/**
 * A layer of 0 gives a closed cascade, whose NumberLayers is the empty text seen in the expected
 * lists.
 */
const param = (id: number, linkSheet = 'A', layer = 0, more: Partial<QueryParam> = {}): QueryParam => ({
  id,
  name: `n${id}`,
  type: 1,
  linkColumn: '',
  styleType: '1',
  optionsType: 2,
  linkSheet,
  cascadeOption: { open: layer > 0, NumberLayers: layer || '' },
  ...more,
});
const readWith = (name: string) => ({
  associationParamsOption: { open: true, assParams: [{ sheetParamsValue: 'p', paramsValue: name }] },
});
const layers = (list: QueryParam[]) => list.map(({ cascadeOption }) => cascadeOption?.NumberLayers);
const pairs = (list: QueryParam[]) =>
  list.flatMap(
    ({ associationParamsOption }) => associationParamsOption?.assParams.map((pair) => pair.paramsValue) ?? [],
  );

test('a parameter stands below those before it that have its dataset', () => {
  const three = [param(1), param(2), param(3)];
  expect(layersFor(param(9), three)).toEqual([2, 3, 4]);
  expect(layersFor(param(9, 'B'), three)).toEqual([]);
  expect(layersFor(three[1]!, three)).toEqual([2]);
  expect(layersFor(param(1, 'A', 1), three)).toEqual([1]);
  expect(layersFor(param(9, ''), [param(1, '')])).toEqual([]);
});

// In the first case 9 is new and joins A at layer 2. Parameter 3 is nearer but has dataset B, so 2
// becomes the root.
test('a new cascade gets its root, one that has a root leaves the others alone', () => {
  expect(layers(withParam(param(9, 'A', 2), [param(1), param(2), param(3, 'B')]))).toEqual(['', 1, '', 2]);
  const list = [param(1), param(2), param(3)];
  expect(layers(withParam(param(2, 'A', 2), list))).toEqual([1, 2, '']);
  expect(layers(withParam(param(9, 'A', 2), [param(1, 'A', 1), param(2)]))).toEqual([1, '', 2]);
});

test('moving a parameter to another dataset closes the cascades behind it', () => {
  const list = [param(1, 'A', 1), param(2, 'A', 2), param(3, 'A', 3), param(4, 'B', 2)];
  expect(layers(withParam(param(2, 'B'), list))).toEqual([1, '', '', 2]);
});

// In the last case a fourth parameter also bears the name n1, so the pair still has something to
// refer to and stays.
test('those that are read with a parameter follow its name, and forget it when it goes', () => {
  const list = [param(1), param(2, 'A', 0, readWith('n1')), param(3, 'A', 0, readWith('n2'))];
  expect(pairs(withParam({ ...list[0]!, name: 'new' }, list))).toEqual(['new', 'n2']);
  expect(pairs(withoutParams([list[0]!], list))).toEqual(['n2']);
  const twins = [...list, param(4, 'A', 0, { name: 'n1' })];
  expect(pairs(withoutParams([list[0]!], twins))).toEqual(['n1', 'n2']);
});

test.each([
  [[2, 3], -1, [2, 3, 1, 4]],
  [[1, 3], -1, [1, 3, 2, 4]],
  [[1, 2], -1, [1, 2, 3, 4]],
  [[2, 4], 1, [1, 3, 2, 4]],
  [[1, 2], 1, [3, 1, 2, 4]],
] as const)('%j move by %i', (ids, step, expected) => {
  const list = [1, 2, 3, 4].map((id) => param(id));
  // The set holds the very objects of the list, because membership is tested by identity.
  const chosen = new Set(list.filter(({ id }) => (ids as readonly unknown[]).includes(id)));
  expect(moved(list, chosen, step).map(({ id }) => id)).toEqual(expected);
});
