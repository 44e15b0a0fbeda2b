/*
 * Checks the plain functions behind a settings form, without drawing anything: when a field shows,
 * which fields that depends on, and how a flat list is cut into cards. The condition and the
 * groups declared first are shared by the tests below.
 */
import { expect, test } from 'vitest';
import { collectDependencyFields, type Dependency, evaluateDependency } from './dependencies';
import { buildGroupedSections } from './sections';

/**
 * Has no operator, so it is compared by strict equality.
 */
const a1 = { field: 'a', value: 1 };
/**
 * Mixes both shapes of a group: a list whose conditions must all hold, and a single condition
 * standing for itself.
 */
const either: Dependency = {
  logicType: 'or',
  conditionGroups: [[a1, { field: 'b', operator: 'truthy' }], { field: 'c', operator: 'equals', value: 'x' }],
};

test.each<[string, Dependency | undefined, Record<string, unknown>, boolean]>([
  ['no dependency', undefined, {}, true],
  ['a record without conditions', {}, {}, true],
  ['the same value', { condition: a1 }, { a: 1 }, true],
  ['a number is no text', { condition: a1 }, { a: '1' }, false],
  ['not in a list', { condition: { field: 'a', operator: 'not_in', value: [2] } }, { a: 1 }, true],
  ['not in something else than a list', { condition: { field: 'a', operator: 'not_in', value: 2 } }, { a: 1 }, false],
  ['in something else than a list', { condition: { field: 'a', operator: 'in', value: 'abc' } }, { a: 'a' }, false],
  ['an unknown operator', { condition: { field: 'a', operator: 'later' } }, {}, true],
  ['several beat the single one', { conditions: [a1], condition: { field: 'a', value: 2 } }, { a: 1 }, true],
  ['one whole group', either, { a: 1, b: 'yes' }, true],
  ['the other group', either, { c: 'x' }, true],
  ['half a group', either, { a: 1, b: 0 }, false],
])('a field shows: %s', (_name, dependency, values, shows) => {
  expect(evaluateDependency(dependency, values)).toBe(shows);
});

// `a` is read by both `x` and `y` but comes once, at the place where it was first met.
test('the fields that others depend on, each once', () => {
  expect(collectDependencyFields({ x: either, y: { condition: a1 }, z: { conditions: [{ field: 'd' }] } })).toEqual([
    'a',
    'b',
    'c',
    'd',
  ]);
});

// The field without a group ends the first run. The later "A" takes its behaviour from its own
// first field, which has no flag, so it can't be collapsed although the first card can.
test('a group that comes back is a card of its own', () => {
  const fields = [{ group: 'A', _groupCollapsible: true }, { group: 'A' }, {}, { group: 'A' }];
  expect(buildGroupedSections(fields)).toEqual([
    { type: 'group', title: 'A', collapsible: true, defaultCollapsed: false, fields: fields.slice(0, 2) },
    { type: 'flat', fields: [{}] },
    { type: 'group', title: 'A', collapsible: false, defaultCollapsed: false, fields: [{ group: 'A' }] },
  ]);
});
