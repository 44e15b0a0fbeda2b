const LIMIT_MS = 60_000;

/**
 * Lets a worker read a file, and ends it with `signal`, or when the file takes too long. What the page could only take in at
 * one go with a halt comes in parts before the result.
 */
export async function runFileWorker<Result>(
  worker: Worker,
  file: Blob,
  signal: AbortSignal,
  limitMs = LIMIT_MS,
  onPart?: (part: unknown) => void,
): Promise<Result> {
  const ended = AbortSignal.any([signal, AbortSignal.timeout(limitMs)]);
  try {
    const bytes = await file.arrayBuffer();
    ended.throwIfAborted();
    return await new Promise<Result>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<{ result: Result } | { error: string } | { part: unknown }>) => {
        if ('part' in data) {
          onPart?.(data.part);
          worker.postMessage('next');
        } else if ('error' in data) reject(new Error(data.error));
        else resolve(data.result);
      };
      worker.onerror = ({ message }) => reject(new Error(message));
      ended.addEventListener('abort', () => reject(ended.reason));
      worker.postMessage(bytes, [bytes]);
    });
  } finally {
    worker.terminate();
  }
}

const nextMessage = <Data>() =>
  new Promise<Data>((resolve) => {
    self.addEventListener('message', ({ data }: MessageEvent<Data>) => resolve(data), { once: true });
  });

/** The worker's side of it. A part waits until the page has taken in the one before: in a row they would halt it too. */
export async function answerWith<Result>(
  read: (bytes: Uint8Array<ArrayBuffer>, tell: (part: unknown) => Promise<unknown>) => Result | Promise<Result>,
): Promise<void> {
  const bytes = new Uint8Array(await nextMessage<ArrayBuffer>());
  const tell = (part: unknown) => {
    self.postMessage({ part });
    return nextMessage();
  };
  try {
    self.postMessage({ result: await read(bytes, tell) });
  } catch (error) {
    self.postMessage({ error: error instanceof Error ? error.message : String(error) });
  }
}
