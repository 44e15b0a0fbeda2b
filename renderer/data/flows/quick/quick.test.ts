/*
 * Checks the pure helpers behind the page without rendering anything: how field names carry their
 * step's id, how an entry is laid over a step's field, and when a group lets the user move on.
 */
import { expect, test } from 'vitest';
import type { FieldSchema } from '../../../contracts/flow';
import { mergeField, quickValues, valuesOfStep } from './fields';
import { mayMoveOn } from './mayMoveOn';

test('the values of step 5 never include those of step 15', () => {
  // `15__a` ends in `5__a`, so only a match at the start keeps the steps apart. `b__c` contains
  // the separator itself and must come back whole from `15__b__c`.
  const steps = { 5: { id: 5, params: { a: 1 } }, 15: { id: 15, params: { a: 2, b__c: 3 } } } as never;
  const values = quickValues(steps, ({ params }) => params);
  expect([valuesOfStep(values, 5), valuesOfStep(values, 15)]).toEqual([{ a: 1 }, { a: 2, b__c: 3 }]);
});

test('an entry lies over the field of its step; its widget "input" forbids references and keeps the control', () => {
  const own: FieldSchema = {
    key: 'a',
    type: 'json',
    label: 'Own',
    required: true,
    widget: { type: 'json', props: { rows: 3 } },
  };
  const entry: FieldSchema = { key: 'a', type: 'json', label: 'Entry', widget: { type: 'input', props: null } };
  expect(mergeField(entry, own)).toMatchObject({
    label: 'Entry',
    required: true,
    widget: { type: 'json', props: { rows: 3, allow_reference: false } },
  });
  // With no field of the step to take a control from, the widget stays without a type: "input" is
  // not carried over.
  expect(mergeField(entry, undefined).widget).toEqual({ props: { allow_reference: false } });
});

const tested = { state: 1, selected_id: 'a', recordIdList: ['a'] };
// Each row lies over the defaults in the call below: steps 1 and 2, both set up, in a page with
// groups. In the row without records step 2 has no result at all, and the set-up alone decides.
test.each([
  ['no steps', { nodeIds: [], datas: {} }, true],
  ['all tested and set up', { datas: { 1: tested, 2: tested } }, true],
  ['tested, one not set up', { datas: { 1: tested, 2: tested }, statusObj: { 1: true } }, false],
  ['accounts need no test result', { datas: { 1: tested, 2: tested }, statusObj: {}, groupType: 'auth' }, true],
  ['without records what is set up counts', { datas: { 1: { state: 1 } } }, true],
  ['records, and neither state nor choice', { datas: { 1: { recordIdList: ['a'] }, 2: tested } }, false],
])('moving on with %s: %#', (_name, progress, expected) =>
  expect(mayMoveOn({ nodeIds: [1, 2], statusObj: { 1: true, 2: true }, hasGroups: true, ...progress })).toBe(expected),
);
