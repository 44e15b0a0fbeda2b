import { setTimeout as sleep } from 'node:timers/promises';
import { PAGE_ORIGIN } from '../../bridge/addresses';
import type { Session } from './cdp';
import { loadFailure } from './loadFailure';
import { EMPTY_PAGE } from './loopbackServer';
import { runScript } from './runScript';
import type { WindowEvents } from './types';

interface Load {
  /** The browser's id of the document, as soon as it is known. */
  document?: string;
  resolve(): void;
  reject(error: Error): void;
}

const EMPTY_PAGE_CHECK_MS = 10;

/** Two frames: what the page has drawn by then can be seen. A hidden page may draw none. */
const DRAWN = `new Promise((done) => {
  requestAnimationFrame(() => requestAnimationFrame(done));
  setTimeout(done, 200);
})`;

/** Loads pages into a window, and follows what the page loads by itself. */
export class PageLoads {
  private address = '';
  private document = '';
  private unfinished = false;
  private failedDocument: string | undefined;
  private wanted: Load | undefined;
  private onFragment = () => {};

  constructor(
    private readonly page: Session,
    mainFrameId: string,
    private readonly tell: <Name extends 'loaded' | 'loadFailed'>(name: Name, ...values: WindowEvents[Name]) => void,
  ) {
    page.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId) return;
      this.document = frame.loaderId;
      this.address = frame.unreachableUrl ?? frame.url + (frame.urlFragment ?? '');
      this.unfinished = !frame.unreachableUrl;
      if (this.wanted) this.wanted.document ??= frame.loaderId;
      if (frame.unreachableUrl && frame.loaderId !== this.failedDocument) this.fail('ERR_FAILED', frame.unreachableUrl);
    });
    page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== mainFrameId) return;
      this.address = url;
      this.onFragment();
    });
    page.on('Page.loadEventFired', () => void this.finish());
  }

  getAddress(): string {
    return this.address;
  }

  /** Whether the window still shows the page that it began with. */
  isEmpty(): boolean {
    return this.address === '' || this.address.startsWith(PAGE_ORIGIN + EMPTY_PAGE);
  }

  async load(url: string): Promise<void> {
    if (this.isEmpty()) await this.emptyPageCame();
    this.giveUp('Another page was loaded instead');
    const onlyFragment = new Promise<void>((resolve) => {
      this.onFragment = resolve;
    });
    const { errorText, loaderId } = await this.page.send('Page.navigate', { url });
    const loaded = new Promise<void>((resolve, reject) => {
      this.wanted = { document: loaderId, resolve, reject };
    });
    if (errorText) {
      this.failedDocument = loaderId;
      this.fail(errorText, url);
    } else if (!loaderId) {
      // The address differs in its fragment at most, and the browser keeps the page as it is.
      await onlyFragment;
      await this.page.send('Page.reload');
    }
    return loaded;
  }

  /** Ends a load that will come to nothing. */
  giveUp(reason: string): void {
    this.wanted?.reject(new Error(reason));
    this.wanted = undefined;
  }

  /** The browser reports nothing of a page that a window is sent to before the one that it began with has come. */
  private async emptyPageCame(): Promise<void> {
    const came = async () => {
      const { entries } = await this.page.send('Page.getNavigationHistory');
      return entries.some(({ url }) => url.startsWith(PAGE_ORIGIN + EMPTY_PAGE));
    };
    while (!(await came())) await sleep(EMPTY_PAGE_CHECK_MS);
  }

  private async finish(): Promise<void> {
    const { document } = this;
    if (!this.unfinished || this.isEmpty()) return;
    await runScript(this.page, DRAWN).catch(() => {}); // the page has left already
    if (document !== this.document) return;
    this.unfinished = false;
    if (this.wanted?.document === document) {
      this.wanted.resolve();
      this.wanted = undefined;
    }
    this.tell('loaded', this.address);
  }

  private fail(errorText: string, address: string): void {
    const failure = loadFailure(errorText, address);
    this.giveUp(`The page can't be loaded: ${failure.description}`);
    this.tell('loadFailed', failure);
  }
}
