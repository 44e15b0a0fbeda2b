import { expect, test, vi } from 'vitest';
import { STREAM_SILENCE_LIMIT_MS } from '../limits';
import { ReadWatch, readFrames } from './eventFrames';

async function framesOf(bytes: Uint8Array, size: number): Promise<string[]> {
  let at = 0;
  const body = new ReadableStream<Uint8Array>({
    pull(controller) {
      if (at < bytes.length) controller.enqueue(bytes.slice(at, at + size));
      else controller.close();
      at += size;
    },
  });
  const frames: string[] = [];
  for await (const frame of readFrames(body, new ReadWatch())) frames.push(frame);
  return frames;
}

test('frames are whole, wherever the network cuts the bytes', async () => {
  const bytes = new TextEncoder().encode(
    'data: 一个\n\n: comment\r\n\r\nevent: x\r\ndata: 完😀\r\n\r\ndata: unfinished',
  );
  for (const size of [1, 2, 3, 7, bytes.length]) {
    expect(await framesOf(bytes, size)).toEqual(['data: 一个', ': comment', 'event: x\r\ndata: 完😀']);
  }
});

test('a frame in thousands of pieces takes no longer than its length', async () => {
  const long = 'x'.repeat(20_000_000);
  // Searching the whole frame again for each of its pieces outlasts the patience of any test.
  const [first, second] = await framesOf(Buffer.from(`${long}\n\nnext\n\n`), 500);
  expect([first === long, second]).toEqual([true, 'next']);
});

test('a silent stream is given up, one that spoke while the machine slept is not', () => {
  vi.useFakeTimers();
  const watch = new ReadWatch();
  watch.begin();
  vi.advanceTimersByTime(STREAM_SILENCE_LIMIT_MS + 1);
  expect(watch.isStale()).toBe(false);
  watch.begin();
  expect(watch.isStale()).toBe(false);
  vi.advanceTimersByTime(STREAM_SILENCE_LIMIT_MS + 1);
  expect([watch.isStale(), watch.isStale()]).toEqual([false, true]);
  vi.useRealTimers();
});
