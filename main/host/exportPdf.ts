import { setTimeout as wait } from 'node:timers/promises';
import type { SaveResult } from '../../bridge/records';
import type { ClientWindow, HiddenPage, Platform } from '../platform/types';
import type { FileAccess } from './FileAccess';
import type { HostText } from './texts';

const RENDER_SIZE = { width: 1440, height: 900 };
const MARGIN_INCHES = 0.4;
const A4_INCHES = { width: 8.27, height: 11.69 };
const CSS_PIXELS_PER_INCH = 96;
const CONTENT_WIDTH = Math.round((A4_INCHES.height - 2 * MARGIN_INCHES) * CSS_PIXELS_PER_INCH);

const OVERALL_WAIT_MS = 30_000;
const SETTLE_MS = 300;

interface PdfExportOptions {
  platform: Pick<Platform, 'openHiddenPage'>;
  files: Pick<FileAccess, 'showSaveDialog' | 'replace'>;
  say: (text: HostText) => string;
}

/** Renders an HTML document, prints it to A4 landscape pages and writes these where the user says. Never fails. */
export async function exportPdf(
  { platform, files, say }: PdfExportOptions,
  parent: ClientWindow,
  html: string,
  title: string,
): Promise<SaveResult> {
  let page: HiddenPage | undefined;
  try {
    page = await platform.openHiddenPage(html, RENDER_SIZE);
    await waitForPageReady(page);
    const pdf = await page.printToPdf({
      paperWidth: A4_INCHES.width,
      paperHeight: A4_INCHES.height,
      landscape: true,
      margin: MARGIN_INCHES,
      scale: CONTENT_WIDTH / RENDER_SIZE.width,
    });
    const filePath = await files.showSaveDialog(parent, {
      defaultPath: `${(title || 'export').replace(/[<>:"/\\|?*]/g, '_')}.pdf`,
      filters: [{ name: say('PDF 文件'), extensions: ['pdf'] }],
    });
    if (!filePath) return { success: false, canceled: true };
    await files.replace(filePath, pdf);
    return { success: true, filePath };
  } catch (error) {
    console.error('[Print] PDF export failed:', error);
    return { success: false, error: error instanceof Error ? error.message : String(error) };
  } finally {
    await page?.close().catch(() => {});
  }
}

/** Settles when charts and pictures are drawn, or when it has waited long enough. Never fails. */
async function waitForPageReady(page: HiddenPage, overallWait = OVERALL_WAIT_MS): Promise<void> {
  const timeout = new AbortController();
  const ready = async () => {
    try {
      await page.loaded;
      await page.run(`(${waitUntilDrawn})()`);
      await wait(SETTLE_MS);
    } catch {
      // A page whose own scripts stand in the way is printed as it is.
    }
  };
  await Promise.race([ready(), wait(overallWait, undefined, { signal: timeout.signal }).catch(() => {})]);
  timeout.abort();
}

interface ChartLibrary {
  getInstanceByDom(element: Element): { getZr(): { animation: { isFinished(): boolean } } } | undefined;
}

/** Runs inside the page as text, so it must stand alone. */
function waitUntilDrawn(): Promise<void> {
  const firstCheck = 500;
  const checkAgain = 100;
  // A chart may wait for its data, and some never stop moving: neither may hold up the others for long.
  const patience = 5000;
  const start = performance.now();
  const chartsDrawn = () => {
    const library = (window as { echarts?: ChartLibrary }).echarts;
    const charts = [...document.querySelectorAll('[_echarts_instance_]')];
    const drawn = charts.every((chart) => chart.querySelector('canvas, svg'));
    if (!library || performance.now() - start > patience) return drawn;
    const still = charts.every((chart) => library.getInstanceByDom(chart)?.getZr().animation.isFinished() ?? true);
    return charts.length > 0 && drawn && still;
  };
  const picturesLoaded = () => {
    // Those further down would wait for somebody to scroll there.
    for (const picture of document.images) picture.loading = 'eager';
    return [...document.images].every((picture) => picture.complete);
  };
  return new Promise((resolve) => {
    const check = () => {
      if (chartsDrawn() && picturesLoaded()) resolve();
      else setTimeout(check, checkAgain);
    };
    setTimeout(check, firstCheck);
  });
}
