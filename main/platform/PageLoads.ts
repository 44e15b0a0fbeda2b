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

const FIRST_PAGE_CHECK_MS = 10;
const LOOKS_FOR_REPORT = 10;
const REPLACED = 'Another page was loaded instead';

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
  private isBeginning = false;
  private isUnreachable = false;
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
      this.isUnreachable = frame.unreachableUrl !== undefined;
      // A first page is asked for again, and the browser then tells what is wrong with it.
      if (!frame.unreachableUrl || this.isBeginning || frame.loaderId === this.failedDocument) return;
      this.fail('ERR_FAILED', frame.unreachableUrl);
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
    if (this.isEmpty()) {
      const loaded = this.expect();
      await this.begin();
      if (this.address === url && !this.isUnreachable) return loaded; // its empty page has sent it on there
    }
    this.giveUp(REPLACED);
    const onlyFragment = new Promise<void>((resolve) => {
      this.onFragment = resolve;
    });
    const { errorText, loaderId } = await this.page.send('Page.navigate', { url });
    const loaded = this.expect(loaderId);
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

  /** Settles when the page is there anew. */
  async reload(): Promise<void> {
    const loaded = this.expect();
    await this.page.send('Page.reload');
    return loaded;
  }

  /** Ends a load that will come to nothing. */
  giveUp(reason: string): void {
    this.wanted?.reject(new Error(reason));
    this.wanted = undefined;
  }

  private expect(document?: string): Promise<void> {
    this.giveUp(REPLACED);
    const loaded = new Promise<void>((resolve, reject) => {
      this.wanted = { document, resolve, reject };
    });
    loaded.catch(() => {}); // whoever waits for it learns of it all the same
    return loaded;
  }

  /**
   * Waits for the page that the window begins with: the browser reports nothing of one that it is sent to before. Its report
   * of that page comes with it, or never.
   */
  private async begin(): Promise<void> {
    this.isBeginning = true;
    for (let looks = 0; this.wanted && looks < LOOKS_FOR_REPORT && !this.address; await sleep(FIRST_PAGE_CHECK_MS)) {
      const history = await this.page.send('Page.getNavigationHistory').catch(() => undefined); // between two pages
      if (history?.entries.some(({ url }) => url.startsWith(PAGE_ORIGIN))) looks += 1;
    }
    this.isBeginning = false;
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
