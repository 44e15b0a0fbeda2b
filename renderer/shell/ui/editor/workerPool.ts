/** Background workers that format JSON. Those that are done wait for the next task, two at most. */

/** A longer JSON text is formatted beside the page. */
export const LARGE_TEXT = 50_000;

const MAX_WORKERS = 2;
const workerQueue: Worker[] = [];
const workerTaskMap = new WeakMap<Worker, string>();

export function getWorker(taskId: string): Worker {
  const worker =
    workerQueue.shift() ?? new Worker(new URL('./formatJson.worker.ts', import.meta.url), { type: 'module' });
  workerTaskMap.set(worker, taskId);
  return worker;
}

export function releaseWorker(worker: Worker): void {
  if (!workerTaskMap.delete(worker)) return;
  if (workerQueue.length < MAX_WORKERS) workerQueue.push(worker);
  else worker.terminate();
}

type FormatReply = { fullValue: string; error?: undefined } | { error: string };

let lastTask = 0;

/** Formats a large text without holding up the page; fails for a text that isn't JSON. */
export function formatInWorker(data: string, signal?: AbortSignal): Promise<string> {
  lastTask += 1;
  const worker = getWorker(`format-${lastTask}`);
  return new Promise((resolve, reject) => {
    const abort = () => {
      worker.terminate(); // it would go on with a text that nobody waits for
      reject(signal?.reason);
    };
    signal?.addEventListener('abort', abort);
    const finish = () => {
      signal?.removeEventListener('abort', abort);
      worker.onmessage = null;
      worker.onerror = null;
    };
    worker.onmessage = ({ data: reply }: MessageEvent<FormatReply>) => {
      finish();
      releaseWorker(worker);
      if (reply.error === undefined) resolve(reply.fullValue);
      else reject(new Error(reply.error));
    };
    worker.onerror = ({ message }) => {
      finish();
      worker.terminate();
      reject(new Error(message));
    };
    worker.postMessage({ data });
  });
}
