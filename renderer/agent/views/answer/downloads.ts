/*
 * Saves blobs as files, sending HTML through the chart library's inlining first and passing other
 * content on unchanged.
 */
import { downloadBlob } from '../../../platform/download';
import { inlineChartLibForHtmlDownload } from './chartLibrary';

const HTML_TYPE = 'text/html;charset=utf-8';

/** Saves a page that draws its charts offline. */
export async function downloadHtmlFile(html: string, filename = ''): Promise<void> {
  // A failed library load must not lose the download, so the original page is saved instead.
  const page = await inlineChartLibForHtmlDownload(html).catch((error: unknown) => {
    console.error('[Download] the page is saved without its chart library:', error);
    return html;
  });
  downloadBlob(new Blob([page], { type: HTML_TYPE }), filename || 'export.html');
}

export function isHtmlDownload(filename: string | undefined, type: string | null | undefined): boolean {
  // Either sign is enough: "report.HTM" without a type counts, as does "text/html; charset=utf-8"
  // without a name.
  return /\.html?$/i.test(filename ?? '') || /^(text\/html|application\/xhtml\+xml)\b/i.test(type ?? '');
}

export async function downloadBlobMaybeOfflineHtml(
  blob: Blob,
  filename: string,
  type: string | null | undefined,
): Promise<void> {
  if (isHtmlDownload(filename, type)) await downloadHtmlFile(await blob.text(), filename);
  else downloadBlob(blob, filename);
}
