import type { RawData, ReportV2Config } from '../../contracts/reportTemplate';
import type { SpreadData } from '../../contracts/sheet';
import { type Progress, processReportToSpreadData } from '../engine/index';
import { EXPAND, type WorkerReply, type WorkerRequest } from './protocol';
import { unpackSheets } from './unpack';

let worker: Worker | undefined;
let isWorkerSupported = typeof Worker !== 'undefined';
let jobs = 0;

/** The page's one report worker; nothing where there are none, and after it has failed once. */
export function getWorker(): Worker | undefined {
  if (!isWorkerSupported || worker) return worker;
  try {
    const created = new Worker(new URL('./reportWorker.ts', import.meta.url), { type: 'module' });
    created.addEventListener('error', () => {
      isWorkerSupported = false;
      worker = undefined;
      created.terminate();
    });
    worker = created;
  } catch {
    isWorkerSupported = false;
  }
  return worker;
}

type Reply = Extract<WorkerReply, { type: 'result' }>['payload'];

/** Runs one job in the worker. Jobs wait for one another there, and each hears only of itself. */
export function runInWorker(payload: WorkerRequest['payload'], onProgress?: Progress): Promise<Reply> {
  const runner = getWorker();
  if (!runner) return Promise.reject(new Error('Worker not available'));
  const id = `job_${++jobs}`;
  const ended = new AbortController();
  const { signal } = ended;
  return new Promise<Reply>((resolve, reject) => {
    const hear = ({ data }: MessageEvent<WorkerReply | undefined>) => {
      if (data?.id !== id) return;
      if (data.type === 'progress') onProgress?.(data.payload.phase, data.payload.total, data.payload.message);
      else if (data.type === 'result') resolve(data.payload);
      else reject(new Error(data.payload.message));
    };
    runner.addEventListener('message', hear, { signal });
    // Neither a broken worker nor an answer that can't be read would ever be followed by another one.
    for (const fault of ['error', 'messageerror']) {
      runner.addEventListener(fault, () => reject(new Error('The report worker failed')), { signal });
    }
    runner.postMessage({ type: 'start', id, payload } satisfies WorkerRequest);
  }).finally(() => ended.abort());
}

/**
 * The same as `processReportToSpreadData`, beside the page. Whatever goes wrong there, the page does the work itself: it
 * then tells the caller of faults that are the report's own.
 */
export async function processReportToSpreadDataAsync(
  config: ReportV2Config,
  rawData: RawData,
  params: Record<string, unknown>,
  metadata: Record<string, unknown> = {},
  onProgress?: Progress,
): Promise<SpreadData> {
  if (isWorkerSupported) {
    try {
      const sheets = await runInWorker({ action: EXPAND, config, rawData, params, metadata }, onProgress);
      return unpackSheets(sheets, rawData, metadata);
    } catch {
      // The run below gives the sheets, or says what is wrong.
    }
  }
  return processReportToSpreadData(config, rawData, params, metadata);
}
