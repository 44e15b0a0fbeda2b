import { STREAM_SILENCE_LIMIT_MS } from '../limits';
import { startStopwatch } from './clock';

/** Tells a dead stream from a busy reader: silence counts only while a read waits for bytes. */
export class ReadWatch {
  private waited: (() => number) | undefined;
  private wasSilent = false;

  begin(): void {
    this.waited = startStopwatch();
    this.wasSilent = false;
  }

  end(): void {
    this.waited = undefined;
  }

  /** Two looks in a row have to find it silent: after a sleep, what has come meanwhile is read only after the first. */
  isStale(): boolean {
    const isSilent = this.waited !== undefined && this.waited() > STREAM_SILENCE_LIMIT_MS;
    const isStale = isSilent && this.wasSilent;
    this.wasSilent = isSilent;
    return isStale;
  }
}

const SEPARATOR = /\r?\n\r?\n/;
const LONGEST_SEPARATOR = 4;

/**
 * The frames of a stream of server-sent events, each as its text without the blank line after it. The next frame is read
 * only when the last one has been handled; leaving the loop closes the stream.
 */
export async function* readFrames(body: ReadableStream<Uint8Array>, watch: ReadWatch): AsyncGenerator<string> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let begun = '';
  let text = '';
  try {
    for (;;) {
      watch.begin();
      const { done, value } = await reader.read();
      watch.end();
      if (done) return;
      const frames = (text + decoder.decode(value, { stream: true })).split(SEPARATOR);
      const rest = frames.pop() ?? '';
      if (frames.length) {
        frames[0] = begun + frames[0];
        begun = '';
      }
      yield* frames;
      // Searched again is only where a separator may have begun: a large frame comes in thousands of pieces.
      begun += rest.slice(0, 1 - LONGEST_SEPARATOR);
      text = rest.slice(1 - LONGEST_SEPARATOR);
    }
  } finally {
    watch.end();
    reader.cancel().catch(() => {});
  }
}
