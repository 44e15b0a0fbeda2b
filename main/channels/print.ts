import { exportPdf } from '../host/exportPdf';
import type { Platform } from '../platform/types';
import type { Handle } from './RequestTable';

export function registerPrintIpc(handle: Handle, platform: Platform): void {
  handle('print:exportPdf', (sender, html, title) => exportPdf(platform, sender, html, title));
}
