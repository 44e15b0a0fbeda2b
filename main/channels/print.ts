import { exportPdf } from '../host/exportPdf';
import type { Handle } from './RequestTable';

export function registerPrintIpc(handle: Handle, host: Parameters<typeof exportPdf>[0]): void {
  handle('print:exportPdf', (sender, html, title) => exportPdf(host, sender, html, title));
}
