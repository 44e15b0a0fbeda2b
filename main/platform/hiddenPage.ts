import { mkdtemp, readdir, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { Browser } from './browser';
import type { Session } from './cdp';
import type { LoopbackServer } from './loopbackServer';
import { temporaryProfiles } from './profileFolder';
import { runScript } from './runScript';
import type { HiddenPage, PdfOptions } from './types';
import { within } from './within';

const ANSWER_LIMIT_MS = 15_000;

export interface HiddenPageOptions {
  browserPath: string;
  pagesPort: number;
  server: LoopbackServer;
}

/** The number of the client's process follows. */
const PROFILE = 'yqt_pdf_export_';

/** Removes the profiles of clients that were killed while they had one. */
export async function removeLeftProfiles(browserPath: string): Promise<void> {
  const folder = temporaryProfiles(browserPath);
  for (const name of await readdir(folder)) {
    const owner = name.startsWith(PROFILE) ? Number.parseInt(name.slice(PROFILE.length), 10) : Number.NaN;
    if (!(owner > 0) || isRunning(owner)) continue;
    await rm(join(folder, name), { recursive: true, force: true }).catch(() => {}); // another user's
  }
}

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM';
  }
}

interface Size {
  width: number;
  height: number;
}

/**
 * Opens a document in a short-lived browser without windows. It has a profile of its own, and the document a host name of its
 * own: it can load pictures and scripts, but reaches no storage, no bridge and no file.
 */
export async function openHiddenPage(
  html: string,
  size: Size,
  { browserPath, pagesPort, server }: HiddenPageOptions,
): Promise<HiddenPage> {
  const profileDir = await mkdtemp(join(temporaryProfiles(browserPath), `${PROFILE}${process.pid}_`));
  const address = server.addDocument({ type: 'text/html; charset=utf-8', content: html });
  let browser: Browser | undefined;
  const close = async () => {
    await browser?.close();
    server.removeDocument(address);
    await rm(profileDir, { recursive: true, force: true, maxRetries: 10 });
  };
  try {
    browser = await Browser.start({ browserPath, profileDir, headless: true, pagesPort });
    const page = await openPage(browser, server, size);
    const loaded = new Promise<void>((resolve) => page.on('Page.loadEventFired', () => resolve()));
    const { errorText } = await page.send('Page.navigate', { url: address });
    if (errorText) throw new Error(`The document can't be shown: ${errorText}`);
    return {
      loaded,
      run: (script) => runScript(page, script),
      printToPdf: (options) => printToPdf(page, options),
      close,
    };
  } catch (error) {
    await close();
    throw error;
  }
}

async function openPage(browser: Browser, server: LoopbackServer, size: Size): Promise<Session> {
  await browser.session.send('Storage.setCookies', { cookies: server.getCookies() });
  const { targetId } = await browser.session.send('Target.createTarget', { url: 'about:blank' });
  const { sessionId } = await browser.session.send('Target.attachToTarget', { targetId, flatten: true });
  const page = browser.cdp.session(sessionId);
  // An alert would hold the page up for ever.
  page.on('Page.javascriptDialogOpening', () => void page.send('Page.handleJavaScriptDialog', { accept: true }));
  await page.send('Page.enable');
  // A document that prints itself would be in the way of our own printing.
  await page.send('Page.addScriptToEvaluateOnNewDocument', { source: 'window.print = () => {}' });
  await page.send('Emulation.setDeviceMetricsOverride', { ...size, deviceScaleFactor: 1, mobile: false });
  return page;
}

async function printToPdf(page: Session, { margin, ...paper }: PdfOptions): Promise<Buffer> {
  // One whose scripts never rest, or whose process has ended, would never be printed.
  await within(ANSWER_LIMIT_MS, runScript(page, '0'), 'The document does not respond');
  const margins = { marginTop: margin, marginRight: margin, marginBottom: margin, marginLeft: margin };
  const options = { ...paper, ...margins, printBackground: true, preferCSSPageSize: true };
  const { data } = await page.send('Page.printToPDF', options);
  return Buffer.from(data, 'base64');
}
