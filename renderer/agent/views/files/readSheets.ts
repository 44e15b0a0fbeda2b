export interface SheetTable {
  name: string;
  /** A table; all that comes from the file is escaped in it. */
  html: string;
  /** Rows at the end that are left out. */
  hiddenRows: number;
}

const LIMIT_MS = 60_000;

/** The sheets of a spreadsheet file. Ends with `signal`, or when the file takes too long. */
export async function readSheets(file: Blob, signal: AbortSignal): Promise<SheetTable[]> {
  const bytes = await file.arrayBuffer();
  const worker = new Worker(new URL('./sheets.worker.ts', import.meta.url), { type: 'module' });
  const ended = AbortSignal.any([signal, AbortSignal.timeout(LIMIT_MS)]);
  try {
    return await new Promise<SheetTable[]>((resolve, reject) => {
      worker.onmessage = ({ data }: MessageEvent<{ sheets: SheetTable[] } | { error: string }>) =>
        'error' in data ? reject(new Error(data.error)) : resolve(data.sheets);
      worker.onerror = ({ message }) => reject(new Error(message));
      ended.addEventListener('abort', () => reject(ended.reason));
      worker.postMessage(bytes, [bytes]);
    });
  } finally {
    worker.terminate();
  }
}
