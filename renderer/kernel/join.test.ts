/*
 * Each case gives a join one beginning and two changed copies, and expects the merged value
 * together with the clashes, so an edit that loses silently fails too. The table covers keyed
 * steps in a meaningful order; the tests after it cover rows without keys and records with nested
 * members.
 */
import { expect, test } from 'vitest';
import { joinLists, joinRecords, joinValues } from './join';

interface Step {
  id: string;
  text: string;
}
/**
 * The first letter is the id, the whole word the content: "a1" is step "a" after a change.
 */
const steps = (texts: string): Step[] => texts.split(' ').map((text) => ({ id: text[0]!, text }));
const joinSteps = joinLists<Step>({ keyOf: ({ id }) => id, nameOf: ({ text }) => text, isOrdered: true });

test.each([
  ['both add an entry', 'a b', 'a b x', 'a b y', 'a b y x', []],
  ['both take one out', 'a b c', 'b c', 'a b', 'b', []],
  ['each changes another one', 'a b', 'a1 b', 'a b1', 'a1 b1', []],
  ['one changes the order and one adds', 'a b c', 'c a b', 'a b x c', 'c a b x', []],
  ['both change the same', 'a b', 'a1 b', 'a2 b y', 'a1 b y', ['a1']],
  ['one changes what the other one has taken out', 'a b', 'a1 b', 'b', 'a1 b', ['a']],
  ['one takes out what the other one has changed', 'a b', 'b', 'a1 b', 'b', ['a']],
  ['two different orders', 'a b c', 'c a b', 'b a c', 'c a b', ['']],
  ['both do the same', 'a b', 'a1 x', 'a1 x', 'a1 x', []],
])('%s', (_case, before, own, theirs, joined, clashes) => {
  expect(joinSteps(steps(before), steps(own), steps(theirs))).toEqual({ value: steps(joined), clashes });
});

test('rows without a key are followed by their content and their place', () => {
  const joinRows = joinLists<{ a: number; b?: number }>({ join: joinRecords() });
  const before = [{ a: 1, b: 1 }, { a: 2 }, { a: 3 }];
  const own = [{ a: 1, b: 2 }, { a: 3 }, { a: 4 }, { a: 4 }]; // one cell, without the second row, two alike added
  const theirs = [{ a: 9, b: 1 }, { a: 2 }, { a: 3 }, { a: 5 }];
  // The first row takes `a` from theirs and `b` from own. {a: 5} comes before both {a: 4}, since
  // in theirs it directly follows {a: 3}.
  const joined = [{ a: 9, b: 2 }, { a: 3 }, { a: 5 }, { a: 4 }, { a: 4 }];
  expect(joinRows(before, own, theirs)).toEqual({ value: joined, clashes: [] });
  // Here `a` became 7 and 9, and without `nameOf` the clash is just "".
  expect(joinRows(before, [{ a: 7, b: 1 }, ...before.slice(1)], theirs).clashes).toEqual(['']);
});

test('members of a record are joined one by one, and lists that were never there', () => {
  const join = joinRecords<{ name: string; to?: number[]; plan: object }>({
    members: { to: joinValues },
    nameOf: (name) => name,
  });
  const before = { name: 'a', plan: { at: 8 } };
  const own = { name: 'b', to: [1], plan: { at: 9 } };
  const theirs = { name: 'a', to: [2], plan: { every: 5 } };
  // A missing `to` counts as an empty list, so 2 and 1 both stay; `plan` is decided whole, so own
  // wins and its name is reported.
  expect(join(before, own, theirs)).toEqual({ value: { name: 'b', to: [2, 1], plan: { at: 9 } }, clashes: ['plan'] });
});
