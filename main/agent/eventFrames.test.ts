import { expect, test } from 'vitest';
import { ReadWatch, readFrames } from './eventFrames';

test('frames are whole, wherever the network cuts the bytes', async () => {
  const bytes = new TextEncoder().encode(
    'data: 一个\n\n: comment\r\n\r\nevent: x\r\ndata: 完😀\r\n\r\ndata: unfinished',
  );
  for (const size of [1, 2, 3, 7, bytes.length]) {
    const body = new ReadableStream<Uint8Array>({
      start(controller) {
        for (let at = 0; at < bytes.length; at += size) controller.enqueue(bytes.slice(at, at + size));
        controller.close();
      },
    });
    const frames: string[] = [];
    for await (const frame of readFrames(body, new ReadWatch())) frames.push(frame);
    expect(frames).toEqual(['data: 一个', ': comment', 'event: x\r\ndata: 完😀']);
  }
});
