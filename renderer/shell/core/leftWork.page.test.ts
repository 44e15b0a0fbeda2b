/*
 * Checks how unsaved work is stored, found again and dropped, with entries of this window and of a
 * pretended second one, and that oversized work is left alone for a while.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { dropLeftWork, findOpenWindows, leaveOnExpiry, readLeftWork } from './leftWork';
import { storage } from './storage';
import { holdShare } from './windowLocks';

afterEach(() => vi.restoreAllMocks());

/** As each minute. */
function keep(): void {
  // Hiding the page stores the work at once, without waiting for the timer.
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
}

test('what a window was killed with is there again, and nobody takes up what another one still works on', async () => {
  storage.setJSON('user', { id: 7 });
  let text: string | undefined = 'a';
  const read = vi.fn((_isEnd: boolean) => text);
  const end = leaveOnExpiry('letter', read);
  keep();
  // The entry exists, but this window still works on it, so it isn't offered.
  expect([read.mock.lastCall, readLeftWork('letter')]).toEqual([[false], undefined]);

  const [key = ''] = storage.keysFrom('leftWork letter');
  // A key ends with the eight characters of its window; exchanging them makes the copy another
  // window's entry.
  const other = key.replace(/\w+$/, 'zzzzzzzz');
  storage.set(other, storage.get(key)!);
  // While this share is held, the other window counts as open.
  const close = holdShare(`leftWork #${other.slice(-8)}`);
  await expect.poll(() => findOpenWindows().then(() => readLeftWork('letter'))).toBeUndefined();
  close(); // or the browser has ended it
  await expect.poll(() => findOpenWindows().then(() => readLeftWork('letter'))).toBe('a');
  dropLeftWork('letter');

  text = undefined; // it is saved
  keep();
  expect(storage.keysFrom('leftWork letter')).toEqual([]);
  text = 'b';
  keep();
  end(); // given up
  expect(storage.keysFrom('leftWork letter')).toEqual([]);
});

test('work for which the browser has no room is not read again each minute', () => {
  storage.setJSON('user', { id: 7 });
  // 6,000,000 letters exceed the limit of 5,242,880, so the second round skips the reader and the
  // count stays at 1.
  const read = vi.fn(() => 'a'.repeat(6_000_000));
  const end = leaveOnExpiry('ledger', read);
  keep();
  keep();
  end();
  expect([read.mock.calls.length, storage.keysFrom('leftWork ledger')]).toEqual([1, []]);
});
