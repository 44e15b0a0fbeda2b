/** The sample server of a state, on a thread of its own: always with the same data. */
import { parentPort } from 'node:worker_threads';
import { createSampleServer } from '../../sample-server/server';

performance.now = () => 0; // its clock stands still
const server = createSampleServer({ now: new Date('2026-06-15T08:00:00+08:00') });
const url = await server.listen();
parentPort!.postMessage({ url, token: server.loginByName('demo') });
