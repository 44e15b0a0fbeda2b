/*
 * Checks how the mirror of waiting tool calls merges the loaded list with the host's changes, and
 * how it reports decisions. `start` builds a state on a fake agent whose lists resolve only when a
 * test calls `answer`, so a change can be slipped in while a load is open. `tell` plays the host's
 * message, and `ids` shortens the snapshot to "id:status" for comparison.
 */
import { expect, test, vi } from 'vitest';
import type { LocalToolConfirmation, LocalToolConfirmationChange } from '../../../../bridge/records';
import { LocalToolConfirmationState } from './LocalToolConfirmationState';

const item = (invocation_id: string, status: LocalToolConfirmation['status'] = 'pending') =>
  ({ invocation_id, status }) as LocalToolConfirmation;

function start(lists: (LocalToolConfirmation[] | Error)[]) {
  let tell: (change: LocalToolConfirmationChange) => void = () => {};
  const answers: ((list: LocalToolConfirmation[]) => void)[] = [];
  const agent = {
    getPendingLocalToolConfirmations: () =>
      new Promise<LocalToolConfirmation[]>((resolve, reject) => {
        // The list is taken when the read begins, not when it is answered, so the order of `lists`
        // is the order of the reads.
        const list = lists.shift();
        answers.push(() => (list instanceof Error ? reject(list) : resolve(list ?? [])));
      }),
    onLocalToolConfirmationChanged: (callback: typeof tell) => {
      tell = callback;
      return () => {};
    },
    // Only the id "a" is accepted; any other is refused with the id itself as the reason.
    decideLocalToolConfirmation: async (id: string) =>
      id === 'a' ? { ok: true as const } : { ok: false as const, error: id },
  };
  const state = new LocalToolConfirmationState(() => agent);
  const ids = () => state.getSnapshot().items.map((entry) => `${entry.invocation_id}:${entry.status}`);
  const answer = async () => {
    answers.shift()?.([]);
    // A timer turn lets the pending promise steps of the load finish before the test looks.
    await new Promise((resolve) => setTimeout(resolve));
  };
  return { state, ids, answer, tell: (change: LocalToolConfirmationChange) => tell(change) };
}

test('a change that arrives while the list loads is not undone by the older list', async () => {
  const { state, ids, answer, tell } = start([[item('old')], [item('new')]]);
  state.subscribe(() => {});
  tell({ type: 'upsert', item: item('new') });
  // This answers with the old list. A change came meanwhile, so it is dropped and a second read
  // begins.
  await answer();
  expect(ids()).toEqual(['new:pending']);
  await answer();
  expect(ids()).toEqual(['new:pending']);
});

test('the host’s changes show at once, the newest last', async () => {
  const { state, ids, answer, tell } = start([[item('a'), item('b')]]);
  const heard = vi.fn();
  const stop = state.subscribe(heard);
  await answer();
  tell({ type: 'upsert', item: item('a', 'submitting') });
  expect(ids()).toEqual(['b:pending', 'a:submitting']);
  const before = state.getSnapshot();
  tell({ type: 'remove', invocation_id: 'unknown' });
  expect(state.getSnapshot()).not.toBe(before);
  tell({ type: 'remove', invocation_id: 'b' });
  tell({ type: 'remove' } as never);
  expect(ids()).toEqual(['a:submitting']);
  // Four calls: the load, the upsert, and the removals of "unknown" and "b". The removal without
  // an id publishes nothing.
  expect(heard).toHaveBeenCalledTimes(4);
  stop();
  tell({ type: 'remove', invocation_id: 'a' });
  expect(heard).toHaveBeenCalledTimes(4);
});

test('a failed load leaves an empty list, and a refused decision says why', async () => {
  const { state, ids, answer } = start([new Error('no')]);
  state.subscribe(() => {});
  await answer();
  expect(ids()).toEqual([]);
  await expect(state.decide('a', 'confirmed')).resolves.toEqual({ ok: true });
  await expect(state.decide('已处理', 'confirmed', true)).rejects.toThrow('已处理');
  // Without an agent there is no answer at all, so the general text is thrown in place of a
  // reason.
  await expect(new LocalToolConfirmationState(() => undefined).decide('a', 'x')).rejects.toThrow('本地工具确认已失效');
});
