import type { Protocol } from 'devtools-protocol';
import { PAGE_ORIGIN } from '../../bridge/addresses';
import type { Browser } from './browser';
import type { Session } from './cdp';
import { EMPTY_PAGE } from './loopbackServer';
import { PageWindow, type WindowSurroundings } from './PageWindow';
import type { OpenRequest, PlatformHandlers, WindowOptions } from './types';
import { plainControl, x11Control } from './windowControl';
import { within } from './within';
import type { X11Desktop } from './x11';

export interface WindowsOptions extends Omit<WindowSurroundings, 'browser'> {
  desktop?: X11Desktop;
  onOpen: PlatformHandlers['onOpen'];
  onPopup: PlatformHandlers['onPopup'];
}

const OPENING_LIMIT_MS = 15_000;
const CATCHING_LIMIT_MS = 10_000;

/** All windows of one browser: opens the client's own, and lets others in or turns them away. */
export class Windows {
  private readonly all = new Set<PageWindow>();
  private readonly bySession = new Map<string, PageWindow>();
  private readonly byTarget = new Map<string, PageWindow>();
  /** Windows that the browser was told to open, by id, until their page appears. */
  private readonly expected = new Map<string, (page: Session, targetId: string) => void>();
  /** What the page of a target has just asked `window.open` for. */
  private readonly asked = new Map<string, { address: string; features: string }>();

  private readonly surroundings: WindowSurroundings;

  constructor(
    private readonly browser: Browser,
    private readonly options: WindowsOptions,
  ) {
    this.surroundings = { ...options, browser: browser.session };
  }

  /** From here on no page runs before it was looked at. */
  async watch(): Promise<void> {
    const { session, cdp } = this.browser;
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      this.receive(cdp.session(sessionId), targetInfo);
    });
    session.on('Target.detachedFromTarget', ({ sessionId }) => {
      cdp.session(sessionId).close();
      this.bySession.get(sessionId)?.end();
    });
    await session.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: [{ type: 'page' }, { exclude: true }],
    });
  }

  create(options: WindowOptions): PageWindow {
    const window = new PageWindow(this.surroundings, options);
    this.keep(window);
    this.open(window, options).catch((error) => {
      this.options.log(`[Platform] A window could not be opened: ${error}`);
      window.end();
    });
    return window;
  }

  getAll(): PageWindow[] {
    return [...this.all];
  }

  private async open(window: PageWindow, options: WindowOptions): Promise<void> {
    const { headless, desktop, log } = this.options;
    const address = PAGE_ORIGIN + EMPTY_PAGE + window.id;
    const appeared = new Promise<Session>((resolve, reject) => {
      this.expected.set(window.id, (page, targetId) => {
        // Sent somewhere else before it runs, the page would stay where it is.
        this.attach(window, page, targetId, true).then(() => resolve(page), reject);
      });
    });
    const caught =
      desktop && within(CATCHING_LIMIT_MS, desktop.catchWindow(window.id), 'It is not found on the screen');
    caught?.catch((error) => {
      log(`[Platform] A window is minimised in place of hidden: ${error}`);
      desktop?.giveUp(window.id);
    });
    if (headless) await this.browser.session.send('Target.createTarget', { url: address, newWindow: true });
    else await this.browser.openAppWindow(address);

    const page = await within(OPENING_LIMIT_MS, appeared, 'The browser did not open it');
    const { windowId } = await page.send('Browser.getWindowForTarget');
    const systemWindow = await caught?.catch(() => undefined);
    window.systemWindow = systemWindow;
    if (!desktop || !systemWindow) return window.settle(windowId, plainControl(page, windowId, headless), true);
    const { screenInfos } = await page.send('Emulation.getScreenInfos');
    const scale = screenInfos[0]?.devicePixelRatio ?? 1;
    await window.settle(windowId, x11Control(desktop, systemWindow, scale, options), true);
  }

  private receive(page: Session, { targetId, url, openerId }: Protocol.Target.TargetInfo): void {
    const id = url.startsWith(PAGE_ORIGIN + EMPTY_PAGE) ? url.slice((PAGE_ORIGIN + EMPTY_PAGE).length) : '';
    const arrived = this.expected.get(id);
    const request = openerId ? this.asked.get(openerId) : undefined;
    if (arrived) {
      this.expected.delete(id);
      arrived(page, targetId);
    } else if (openerId && request) {
      this.asked.delete(openerId);
      this.judge(page, targetId, request, this.byTarget.get(openerId));
    } else {
      this.judgeLater(page, targetId);
    }
  }

  private judge(page: Session, targetId: string, request: OpenRequest, opener?: PageWindow): void {
    if (this.options.onOpen({ ...request, opener }) === 'deny') {
      // Its opener hangs until the page has been let go.
      page.send('Runtime.runIfWaitingForDebugger').catch(() => {});
      this.browser.session.send('Target.closeTarget', { targetId }).catch(() => {}); // closed by itself
      return;
    }
    const popup = new PageWindow(this.surroundings, { width: 0, height: 0 });
    this.keep(popup);
    opener?.addPopup(popup);
    const running = this.attach(popup, page, targetId, false);
    this.options.onPopup(popup);
    running
      .then(() => page.send('Browser.getWindowForTarget'))
      .then(({ windowId }) => popup.settle(windowId, plainControl(page, windowId, this.options.headless), false))
      .catch(() => popup.end()); // closed at once
  }

  /** The browser opened this page for the user: a new tab, or a link of its context menu. Its address comes with its load. */
  private judgeLater(page: Session, targetId: string): void {
    // Without a display there is no such user, but a test tool that opens pages of its own.
    let judged = this.options.headless;
    const look = ({ parentId, url }: Protocol.Page.Frame) => {
      if (judged || parentId || url === '' || url === 'about:blank' || url.startsWith('devtools:')) return;
      judged = true;
      this.judge(page, targetId, { address: url, features: '' });
    };
    page.on('Page.frameNavigated', ({ frame }) => look(frame));
    const calls = [
      page.send('Page.enable'),
      page.send('Runtime.runIfWaitingForDebugger'),
      page.send('Page.getFrameTree').then(({ frameTree }) => look(frameTree.frame)), // it may have loaded already
    ];
    for (const call of calls) call.catch(() => {}); // closed at once
  }

  private attach(window: PageWindow, page: Session, targetId: string, withBridge: boolean): Promise<void> {
    this.bySession.set(page.id, window);
    this.byTarget.set(targetId, window);
    window.on('closed', () => {
      this.bySession.delete(page.id);
      this.byTarget.delete(targetId);
    });
    page.on('Page.windowOpen', ({ url, windowFeatures }) => {
      // The browser lists the parts of a full window when none were asked for, and leaves out the word "popup".
      const popup = windowFeatures.includes('toolbar') ? [] : ['popup'];
      this.asked.set(targetId, { address: url, features: [...popup, ...windowFeatures].join(',') });
    });
    return window.attach(page, targetId, withBridge);
  }

  private keep(window: PageWindow): void {
    this.all.add(window);
    window.on('closed', () => this.all.delete(window));
  }
}
