/** The entry of a thread that runs one tool and ends with it. */
import { parentPort, workerData } from 'node:worker_threads';
import { trustSystemCertificates } from '../../platform/systemCertificates';
import { runTool, type ToolAnswer } from './runTool';

trustSystemCertificates();
const stopping = new AbortController();
parentPort?.once('message', () => stopping.abort());
const answer = await runTool(workerData, stopping.signal).then(
  (result): ToolAnswer => ({ result }),
  (error): ToolAnswer => ({ error: error instanceof Error ? error.message : String(error) }),
);
parentPort?.postMessage(answer);
process.exit(); // a connection that is kept open would keep the thread
