import { STREAM_SILENCE_LIMIT_MS } from '../limits';

/** Tells a dead stream from a busy reader: silence counts only while a read waits for bytes. */
export class ReadWatch {
  private waitingSince: number | undefined;

  begin(): void {
    this.waitingSince = Date.now();
  }

  end(): void {
    this.waitingSince = undefined;
  }

  isStale(): boolean {
    return this.waitingSince !== undefined && Date.now() - this.waitingSince > STREAM_SILENCE_LIMIT_MS;
  }
}

const SEPARATOR = /\r?\n\r?\n/;

/**
 * The frames of a stream of server-sent events, each as its text without the blank line after it. The next frame is read
 * only when the last one has been handled; leaving the loop closes the stream.
 */
export async function* readFrames(body: ReadableStream<Uint8Array>, watch: ReadWatch): AsyncGenerator<string> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let text = '';
  try {
    for (;;) {
      watch.begin();
      const { done, value } = await reader.read();
      watch.end();
      if (done) return;
      const frames = (text + decoder.decode(value, { stream: true })).split(SEPARATOR);
      text = frames.pop() ?? '';
      yield* frames;
    }
  } finally {
    watch.end();
    reader.cancel().catch(() => {});
  }
}
