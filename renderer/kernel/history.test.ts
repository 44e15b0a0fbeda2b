/*
 * Walks History through short sequences of pushes and steps, comparing the states that undo and
 * redo return.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { History } from './history';

afterEach(() => void vi.useRealTimers());

test('steps go back and forth, and a new one ends the way forth', () => {
  const history = new History('a', 2);
  for (const state of ['b', 'c', 'c', 'd']) history.push(state);
  // The second 'c' adds no step, and 'd' pushes 'a' out of the past; the third undo finds nothing
  // and returns the current state.
  expect([history.undo(), history.undo(), history.undo()]).toEqual(['c', 'b', 'b']); // it keeps two
  expect(history.redo()).toBe('c');
  history.push('e');
  expect([history.canRedo, history.redo(), history.undo()]).toEqual([false, 'e', 'c']);
});

test('quick changes of one field are one step; a pause, another field or a step back ends it', () => {
  vi.useFakeTimers();
  const history = new History(0);
  history.push(1, 'width');
  history.push(2, 'width');
  history.push(3, 'height');
  // Longer than the 500 ms for joining, so 4 becomes a step of its own despite the same key.
  vi.advanceTimersByTime(600);
  history.push(4, 'height');
  expect([history.undo(), history.undo(), history.undo()]).toEqual([3, 2, 0]);
  history.push(5, 'height');
  history.replace(6);
  // The replaced 6 takes the place of 5 without a step between them.
  expect([history.undo(), history.redo()]).toEqual([0, 6]);
});

test('what somebody else has done stands in all steps', () => {
  const history = new History('a');
  for (const state of ['b', 'c']) history.push(state);
  history.undo();
  history.amend((state) => `${state}!`);
  expect([history.state, history.redo(), history.undo(), history.undo()]).toEqual(['b!', 'c!', 'b!', 'a!']);
});
