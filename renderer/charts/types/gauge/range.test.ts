/*
 * Checks how the ends of a dial follow from settings and values, with `rangeDataOf` feeding
 * `rangeOf`.
 */
import { expect, test } from 'vitest';
import { rangeDataOf, rangeOf } from './range';

const auto = { isAutoMin: 'auto', isAutoMax: 'auto' };
const fixed = { isAutoMin: 'fixed', isAutoMax: 'fixed' };

// Equal ends are spread by 1, so a single 0 gives 0 to 1. A lone -5 gives 0 and -5, which change
// places.
test.each<[string, unknown[], unknown, object]>([
  ['a single value', [42], auto, { min: 0, max: 42 }],
  ['several values', [10, 30, 20], auto, { min: 10, max: 30 }],
  ['a single 0', [0], auto, { min: 0, max: 1 }],
  ['a single value below zero', [-5], auto, { min: -5, max: 0 }],
  ['values that are all the same', [7, 7], auto, { min: 7, max: 8 }],
  ['no value', [null], auto, { min: 0, max: 100 }],
  ['fixed ends that say nothing', [42], { ...fixed, min: '', max: 'many' }, { min: 0, max: 100 }],
  ['an end of its own', [42], { ...auto, isAutoMax: 'fixed', max: '200' }, { min: 0, max: 200 }],
  ['an end that nobody set', [42], { isAutoMax: 'auto' }, { max: 42 }],
  ['no setting', [42], undefined, {}],
])('the range of %s', (_, values, settings, range) => {
  expect(rangeOf(settings, rangeDataOf(values))).toEqual(range);
});

// Passing so many values as separate arguments to `Math.max` can overflow the stack.
test('a long column has a range too', () => {
  expect(rangeDataOf(Array.from({ length: 200_000 }, (_, value) => value))).toEqual({ min: 0, max: 199_999 });
});
