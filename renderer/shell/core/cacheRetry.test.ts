/*
 * Runs the retry loop on fake timers, so that waits of many seconds pass at once. A fake server
 * gives its listed answers one by one and notes the time of each request, and the tests compare
 * those times with the expected waits.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { requestWithCacheRetry, withStableCacheRid } from './cacheRetry';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const filling = (headers = {}) => ({ response: { status: 560, data: undefined, headers } });
const pending = (data = {}) => ({ response: { status: 202, data: { status: 'pending', ...data }, headers: {} } });
const refused = { response: { status: 500, data: {}, headers: {} } };

/** Answers in turn, and notes when it was asked. */
function server(...answers: unknown[]) {
  const start = Date.now();
  const asked: number[] = [];
  const request = async () => {
    asked.push(Date.now() - start);
    const answer = answers[asked.length - 1];
    if (answer === 'data') return answer;
    throw answer;
  };
  return { asked, request };
}

// Each wait is the longer of the server's wish and the step of 1, 2, 3, then 5 s. A header of 2 s
// beats only the first step: waits of 2, 2, 3 and 5 s give 0, 2000, 4000, 7000, 12000. The body's
// 8 s beats both steps it meets.
test.each([
  ['grows to 5 s', [...Array(5).fill(pending()), 'data'], [0, 1000, 3000, 6000, 11000, 16000]],
  ['follows the header', [...Array(4).fill(filling({ 'retry-after': '2' })), 'data'], [0, 2000, 4000, 7000, 12000]],
  ['follows the body', [...Array(2).fill(pending({ retry_after_ms: 8000 })), 'data'], [0, 8000, 16000]],
])('waiting for the cache %s', async (_name, answers, times) => {
  const { asked, request } = server(...answers);
  const result = requestWithCacheRetry(request);
  await vi.runAllTimersAsync();
  expect(await result).toBe('data');
  expect(asked).toEqual(times);
});

test('another failure ends the waiting at once, and the time limit with the next answer', async () => {
  const failing = server(pending(), refused);
  const outcome = requestWithCacheRetry(failing.request).catch((failure) => failure);
  await vi.runAllTimersAsync();
  expect(await outcome).toBe(refused);
  const slow = server(...Array(9).fill(filling()));
  // The limit is checked only after a failed answer: at 3000 ms the loop still waits 3 s more, and
  // the failure at 6000 is thrown.
  const late = requestWithCacheRetry(slow.request, { timeoutMs: 4000 }).catch((failure) => failure);
  await vi.runAllTimersAsync();
  expect(await late).toEqual(filling());
  expect(slow.asked).toEqual([0, 1000, 3000, 6000]);
});

test('a data request keeps its id through the repetitions', () => {
  const body = withStableCacheRid({ params: [{ name: 'year' }] });
  expect(body.rid).toMatch(/^[0-9a-f]{32}$/);
  expect(withStableCacheRid(body)).toEqual(body);
  expect(withStableCacheRid({ params: [] })).toEqual({ params: [] });
  expect(withStableCacheRid()).toEqual({});
});
