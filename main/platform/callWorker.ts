import { Worker } from 'node:worker_threads';

export interface WorkerLimits {
  timeoutMs: number;
  /** Above this heap size the worker ends and the call fails. */
  memoryMb: number;
}

/**
 * Runs one job in a thread of its own, so that heavy or hostile input neither blocks nor ends the host. The file is a
 * "*.worker.mjs" beside its caller: plain JavaScript, since it runs as it stands in tests and in the built client.
 */
export function callWorker<Answer>(file: URL, job: unknown, limits: WorkerLimits): Promise<Answer> {
  return new Promise((resolve, reject) => {
    const worker = new Worker(file, { workerData: job, resourceLimits: { maxOldGenerationSizeMb: limits.memoryMb } });
    const end = (settle: () => void) => {
      clearTimeout(timer);
      void worker.terminate();
      settle();
    };
    const timer = setTimeout(
      () => end(() => reject(new Error('The file takes too long to process'))),
      limits.timeoutMs,
    );
    worker.once('message', (answer: Answer) => end(() => resolve(answer)));
    worker.once('error', (error) => end(() => reject(error)));
    worker.once('exit', () => end(() => reject(new Error('The file could not be processed'))));
  });
}
