/** Expands reports beside the page. It keeps nothing between jobs. */
import { processReportToSpreadData } from '../engine/index';
import { SheetPacker } from './pack';
import { EXPAND, type WorkerReply, type WorkerRequest } from './protocol';

const answer = (reply: WorkerReply, transfer: ArrayBuffer[] = []) => self.postMessage(reply, { transfer });

self.addEventListener('message', ({ data }: MessageEvent<Partial<WorkerRequest> | undefined>) => {
  const { type, id, payload } = data ?? {};
  // Without an id no reply could find its job, so such a message gets none.
  if (type !== 'start' || !id) return;
  try {
    // Thrown inside the `try`, so that the caller hears an error reply instead of waiting on.
    if (payload?.action !== EXPAND) throw new Error(`Unsupported worker action: ${payload?.action ?? ''}`);
    const { config, rawData, params, metadata } = payload;
    const sheets = processReportToSpreadData(config, rawData, params, metadata, (phase, total, message) => {
      answer({ type: 'progress', id, payload: { phase, total, message } });
    });
    // One packer for all sheets of the job, so that frames and columns common to several sheets
    // are sent once.
    const packer = new SheetPacker();
    const packed = sheets.map((sheet) => packer.pack(sheet));
    // A result that can't be cloned makes this post throw, and the error reply goes out instead.
    answer({ type: 'result', id, payload: packed }, packer.transfer);
  } catch (error) {
    answer({ type: 'error', id, payload: { message: error instanceof Error ? error.message : String(error) } });
  }
});
