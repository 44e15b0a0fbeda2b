import { spawn } from 'node:child_process';
import { fileURLToPath } from 'node:url';

export interface WorkerLimits {
  timeoutMs: number;
  /** Above this heap size the worker ends and the call fails. */
  memoryMb: number;
  /** Ends the worker. */
  signal?: AbortSignal;
}

/** What the worker says once; it ends by itself afterwards. */
type WorkerAnswer<Value> = { value: Value } | { error: string };

/**
 * Runs one job in a process of its own: heavy input doesn't block the host, and hostile input, which can end a whole
 * process, doesn't end the host's. The file is a "*.worker.mjs" beside its caller: plain JavaScript, since tests run it as
 * it stands.
 */
export function callWorker<Value>(
  file: URL,
  job: unknown,
  { timeoutMs, memoryMb, signal }: WorkerLimits,
): Promise<Value> {
  return new Promise((resolve, reject) => {
    signal?.throwIfAborted();
    const worker = spawn(process.execPath, [`--max-old-space-size=${memoryMb}`, fileURLToPath(file)], {
      stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
      serialization: 'advanced',
      windowsHide: true,
      signal,
      killSignal: 'SIGKILL',
    });
    const timer = setTimeout(() => {
      reject(new Error('The file takes too long to process'));
      worker.kill('SIGKILL');
    }, timeoutMs);
    worker.once('message', (answer: WorkerAnswer<Value>) => {
      if ('error' in answer) reject(new Error(answer.error));
      else resolve(answer.value);
    });
    worker.once('error', reject);
    // Its exit may be known before its last message.
    worker.once('disconnect', () => {
      clearTimeout(timer);
      reject(new Error('The file could not be processed'));
    });
    worker.send(job as object, () => {}); // a worker that has ended already is told by the end of the connection
  });
}
