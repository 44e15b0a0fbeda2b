/*
 * Checks in a real browser that `sendFollowed` reports progress, answers like `fetch` and can be
 * aborted.
 */
import { expect, test } from 'vitest';
import { sendFollowed } from './sendFollowed';

/**
 * Builds a new request each time, because a body can be sent only once.
 */
const upload = (signal?: AbortSignal) => {
  const body = new FormData();
  body.append('file', new Blob([new Uint8Array(3_000_000)]), 'a.bin');
  return new Request('/nobody-takes-this', { method: 'POST', body, signal });
};

test('a browser tells how much has gone, and gives the answer as it came', async () => {
  const told: number[] = [];
  const answer = await sendFollowed(upload(), (percent) => told.push(percent));
  // The yardstick is whatever the server answers to the same upload, even a refusal.
  const usual = await fetch(upload());
  expect(told.at(-1)).toBe(100);
  expect([answer.status, answer.headers.get('content-type'), await answer.text()]).toEqual([
    usual.status,
    usual.headers.get('content-type'),
    await usual.text(),
  ]);
});

test('an upload that is called off ends as any request does', async () => {
  const own = new AbortController();
  // Aborts from the first progress report, when sending has already begun.
  const answer = sendFollowed(upload(own.signal), () => own.abort());
  await expect(answer).rejects.toMatchObject({ name: 'AbortError' });
});
