import { randomUUID } from 'node:crypto';
import { setTimeout as sleep } from 'node:timers/promises';
import type { Protocol } from 'devtools-protocol';
import { PAGE_ORIGIN } from '../../bridge/addresses';
import type { Bounds, WindowKind } from '../../bridge/records';
import type { Session } from './cdp';
import { readConsoleCall, readException } from './consoleMessage';
import { readDisplays } from './displays';
import { Listeners } from './Listeners';
import { type LoopbackServer, STRANGE_PAGE } from './loopbackServer';
import { PageConnection } from './PageConnection';
import { PageLoads } from './PageLoads';
import { type HostMessage, type PageMessage, pageScript, TO_HOST } from './pageScript';
import { runScript } from './runScript';
import type { ClientWindow, Display, Notice, PlatformHandlers, WindowEvents, WindowOptions } from './types';
import { WindowPlacement } from './WindowPlacement';
import type { WindowControl } from './windowControl';

/** What a window needs of the platform around it. */
export interface WindowSurroundings {
  /** The browser itself, beyond single pages. */
  browser: Session;
  server: LoopbackServer;
  headless: boolean;
  /** Whether windows can do without the system's title bar. */
  frameless: boolean;
  /** Settles when the browser has the keys to the client's pages. It opens its first windows meanwhile. */
  admitted: Promise<unknown>;
  onRequest: PlatformHandlers['onRequest'];
  log(line: string): void;
}

const CRASH_PAUSE_MS = 10_000;
/** The first page comes from this machine, within a second. */
const FIRST_LOAD_LIMIT_MS = 15_000;
const STACK_SIZE = 200;
const CLOSED = 'The window is closed';

/** One window of the client: a page of the browser and the system's window around it. */
export class PageWindow implements ClientWindow {
  readonly id = randomUUID();
  /** The X11 window, where there is one. */
  systemWindow: number | undefined;
  private readonly events = new Listeners<WindowEvents>();
  private readonly notices = new Map<string, Notice>();

  private page!: Session;
  private connection!: PageConnection;
  private loads!: PageLoads;
  private control!: WindowControl;
  private placement!: WindowPlacement;
  private targetId = '';
  /** A "blob:" page that is served under a name of its own while this window lives. */
  private servedDocument: string | undefined;

  private begin: () => void = () => {};
  /** The page can be loaded and asked, while its window still takes its place. */
  private readonly running = new Promise<void>((resolve) => {
    this.begin = resolve;
  });
  private open: () => void = () => {};
  private readonly opened = new Promise<void>((resolve) => {
    this.open = resolve;
  });
  /** What is asked of the window happens in order. */
  private work: Promise<unknown> = this.opened;

  /** Other sites that the page has opened, such as a login. They know this window and can send it elsewhere. */
  private readonly popups = new Set<PageWindow>();
  /** Where the host has sent the window, and the last page of the client there. */
  private sentTo = '';
  private ownAddress = '';
  private waitingLoads = 0;
  private destroyed = false;
  private visible: boolean;
  /** Where the page is about to go. Without it the browser's question before that is about closing the window. */
  private goingTo: string | undefined;
  private pageObjects = false;
  private crashedAt = 0;

  constructor(
    private readonly surroundings: WindowSurroundings,
    private readonly options: WindowOptions,
  ) {
    this.visible = options.show !== false;
  }

  /** Takes the page over before its first script runs. Settles when the page runs. */
  async attach(page: Session, targetId: string, withBridge: boolean): Promise<void> {
    const { server, frameless } = this.surroundings;
    const { argument, frame, backgroundColor } = this.options;
    this.page = page;
    this.targetId = targetId;
    this.connection = new PageConnection(page, targetId, server, (message, reply) => this.receive(message, reply));
    // Before `loads` hears of it, and forgets the page that has gone.
    if (withBridge) page.on('Page.frameNavigated', ({ frame }) => this.comeBack(frame));
    this.loads = new PageLoads(page, targetId, (name, ...values) => this.events.emit(name, ...values));
    page.on('Page.frameRequestedNavigation', ({ frameId, disposition, url }) => {
      if (frameId === targetId && disposition === 'currentTab') this.goingTo = url;
    });
    page.on('Page.frameStartedNavigating', ({ frameId, navigationType, url }) => {
      if (frameId === targetId && !navigationType.endsWith('ameDocument')) this.goingTo = url;
    });
    page.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId === targetId) this.goingTo = undefined;
    });
    page.on('Page.loadEventFired', () => void this.nameSources(true));
    page.on('Inspector.targetCrashed', () => this.recover());
    page.on('Page.javascriptDialogOpening', (dialog) => void this.answerDialog(dialog));
    page.on('Runtime.consoleAPICalled', (call) => this.events.emit('console', readConsoleCall(call)));
    page.on('Runtime.exceptionThrown', (thrown) => this.events.emit('console', readException(thrown)));

    // In one go: a page that waits for an answer in between may wait for ever.
    const calls: Promise<unknown>[] = [
      page.send('Page.enable'),
      page.send('Runtime.enable'),
      page.send('Inspector.enable'),
      this.nameSources(false),
    ];
    if (withBridge) {
      const kind = (argument?.split('=')[1] ?? 'main') as WindowKind;
      const source = pageScript({ kind, frameless: frameless && frame === false });
      calls.push(page.send('Runtime.addBinding', { name: TO_HOST }));
      calls.push(page.send('Page.addScriptToEvaluateOnNewDocument', { source }));
    }
    if (backgroundColor) calls.push(this.sendBackground(backgroundColor));
    calls.push(page.send('Runtime.runIfWaitingForDebugger'));
    await Promise.all(calls);
    this.begin();
  }

  /** Lets the waiting calls happen, now that the system's window is there. One that we opened is put in its place first. */
  async settle(windowId: number, control: WindowControl, ours: boolean): Promise<void> {
    this.control = control;
    this.placement = new WindowPlacement(this.page, windowId, control, this.options, (name, ...values) =>
      this.events.emit(name, ...values),
    );
    if (ours) {
      const { x, y } = this.options;
      if (x === undefined || y === undefined) await this.placement.center();
      else await this.placement.set({});
      if (this.visible) await control.show();
      else await control.hide();
    } else {
      await this.placement.refresh();
    }
    this.on('closed', this.placement.watch());
    this.open();
  }

  /** The window is gone, whoever closed it. */
  end(): void {
    if (this.destroyed) return;
    this.destroyed = true;
    this.visible = false;
    this.begin(); // what still waits sees that it came too late
    this.open();
    this.loads?.giveUp(CLOSED);
    if (this.servedDocument) this.surroundings.server.removeDocument(this.servedDocument);
    this.events.emit('closed');
  }

  on<Name extends keyof WindowEvents>(name: Name, listener: (...values: WindowEvents[Name]) => void): () => void {
    return this.events.on(name, listener);
  }

  async load(address: string): Promise<void> {
    const { server, admitted } = this.surroundings;
    this.waitingLoads += 1;
    if (address.startsWith('/')) server.setFirstPage(this.id, this.resolve(address));
    try {
      const page = await this.getPage();
      await admitted;
      const first = this.loads.isEmpty();
      this.sentTo = this.resolve(address);
      const loaded = this.loads.load(this.sentTo);
      if (!first) return await loaded;
      await this.makeWhole(loaded);
      // The empty page that the window began with is no place to go back to.
      await page.send('Page.resetNavigationHistory');
    } finally {
      this.waitingLoads -= 1;
      server.setFirstPage(this.id, undefined);
    }
  }

  /**
   * A tool that watches the browser, too, may let the first page run too early: it lacks the bridge then, and nobody is told
   * that it has loaded.
   */
  private async makeWhole(loaded: Promise<void>): Promise<void> {
    await Promise.race([loaded, sleep(FIRST_LOAD_LIMIT_MS, undefined, { ref: false })]);
    const bridge = this.connection.isOwnPage() && runScript(this.page, 'typeof DesktopBridge').catch(() => {}); // it has left
    if ((await bridge) === 'undefined') await this.loads.reload();
    else await loaded;
  }

  getAddress(): string {
    return this.loads?.getAddress() ?? '';
  }

  goBack(): Promise<void> {
    return this.do(() => runScript(this.page, 'history.back()'));
  }

  goForward(): Promise<void> {
    return this.do(() => runScript(this.page, 'history.forward()'));
  }

  reload({ ignoreCache = false } = {}): Promise<void> {
    return this.do(() => this.page.send('Page.reload', { ignoreCache }));
  }

  clearCache(): Promise<void> {
    return this.do(() => this.page.send('Network.clearBrowserCache'));
  }

  openDevTools(): Promise<void> {
    return this.do(() => this.surroundings.browser.send('Target.openDevTools', { targetId: this.targetId }));
  }

  show(): Promise<void> {
    this.visible = true;
    return this.do(async () => {
      await this.control.show();
      await this.page.send('Page.bringToFront');
      await this.control.activate();
    });
  }

  hide(): Promise<void> {
    this.visible = false;
    return this.do(() => this.control.hide());
  }

  minimize(): Promise<void> {
    return this.do(() => this.placement.setState('minimized'));
  }

  maximize(): Promise<void> {
    return this.do(() => this.placement.setState('maximized'));
  }

  restore(): Promise<void> {
    return this.do(() => this.placement.setState('normal'));
  }

  setBounds(bounds: Partial<Bounds>): Promise<void> {
    return this.do(() => this.placement.set(bounds));
  }

  setBackgroundColor(color: string): Promise<void> {
    return this.do(() => this.sendBackground(color));
  }

  async destroy(): Promise<void> {
    if (this.destroyed) return;
    this.visible = false;
    await this.opened;
    await this.page?.send('Target.closeTarget', { targetId: this.targetId }).catch(() => {}); // closed meanwhile
    this.end();
  }

  isDestroyed(): boolean {
    return this.destroyed;
  }

  isVisible(): boolean {
    return this.visible;
  }

  isMinimized(): boolean {
    return this.visible && this.placement?.state === 'minimized';
  }

  isMaximized(): boolean {
    return this.placement?.state === 'maximized';
  }

  getBounds(): Bounds {
    const { x = 0, y = 0, width, height } = this.options;
    return this.placement?.bounds ?? { x, y, width, height };
  }

  async isFocused(): Promise<boolean> {
    return this.visible && !this.destroyed && (await this.run('document.hasFocus()').catch(() => false)) === true;
  }

  async run(script: string): Promise<unknown> {
    return runScript(await this.getPage(), script);
  }

  send(channel: string, payload?: unknown): void {
    this.connection?.post({ channel, payload });
  }

  /** Shows a desktop notification in the name of this window's page. False when it shows no page of the client. */
  notify(notice: Notice): boolean {
    const id = randomUUID();
    const shown = Boolean(this.connection?.post({ notice: id, title: notice.title, body: notice.body }));
    if (shown) this.notices.set(id, notice);
    return shown;
  }

  async getDisplays(): Promise<Display[]> {
    return readDisplays(await this.getPage());
  }

  private async getPage(): Promise<Session> {
    await this.running;
    if (this.destroyed) throw new Error(CLOSED);
    return this.page;
  }

  /** Does one thing after the other. A window that has gone has nothing left to do, and that is no failure. */
  private do(action: () => Promise<unknown>): Promise<void> {
    const done = this.work.then(async () => {
      if (this.destroyed) return;
      try {
        await action();
      } catch (error) {
        if (!this.destroyed) this.surroundings.log(`[Platform] A window did not obey: ${error}`);
      }
    });
    this.work = done;
    return done;
  }

  private resolve(address: string): string {
    if (!address.startsWith('blob:')) return new URL(address, PAGE_ORIGIN).href;
    const { server } = this.surroundings;
    const document = server.takeBody(address.slice(address.lastIndexOf('/') + 1));
    this.servedDocument = server.addDocument({ ...document, policy: STRANGE_PAGE });
    return this.servedDocument;
  }

  private async receive(message: PageMessage, reply: (answer: HostMessage) => void): Promise<void> {
    if ('clickedNotice' in message) {
      this.notices.get(message.clickedNotice)?.onClick?.();
    } else if ('pageObjects' in message) {
      this.pageObjects = true;
    } else {
      const { id, channel, args } = message;
      try {
        reply({ id, result: await this.surroundings.onRequest(this, channel, Array.from(args)) });
      } catch (error) {
        reply({ id, error: error instanceof Error ? error.message : String(error) });
      }
    }
  }

  /** The browser asks before it closes the window or leaves the page, because the page objects. */
  private async answerDialog({ type }: Protocol.Page.JavascriptDialogOpeningEvent): Promise<void> {
    if (type !== 'beforeunload') return;
    const { goingTo, pageObjects } = this;
    const isOwnPage = this.connection.isOwnPage();
    this.goingTo = undefined;
    this.pageObjects = false;
    const hides = goingTo === undefined && this.options.onCloseRequest?.() === 'hide';
    // A page of the client keeps its window, as there would be no way back without a title bar. It opens others beside it.
    const opens = isOwnPage && this.waitingLoads === 0 && goingTo !== undefined && isForeign(goingTo);
    if (hides) await this.hide();
    else if (!opens && !this.surroundings.headless && (pageObjects || !isOwnPage)) return; // the user decides
    await this.page.send('Page.handleJavaScriptDialog', { accept: !hides && !opens }).catch(() => {}); // it was answered
    if (opens) await this.run(`window.open(${JSON.stringify(goingTo)}); 0`).catch(() => {}); // the page has gone
  }

  /** One that this window's page has opened. */
  addPopup(popup: PageWindow): void {
    this.popups.add(popup);
    popup.on('closed', () => this.popups.delete(popup));
  }

  /**
   * The browser asks before a page of the client is left, but not while it is loaded anew: a site that tries all the time
   * gets through then, and what it shows there would look like the client.
   */
  private comeBack({ parentId, url, unreachableUrl }: Protocol.Page.Frame): void {
    if (parentId || unreachableUrl || !isForeign(url) || isForeign(this.sentTo)) return;
    const left = this.loads.getAddress();
    if (!isForeign(left)) this.ownAddress = left;
    this.surroundings.log('[Platform] Another site has taken the place of a page: it is closed, and the page is back');
    for (const popup of this.popups) void popup.destroy();
    this.load(this.ownAddress)
      .then(() => this.page.send('Page.resetNavigationHistory'))
      .catch(() => {}); // closed meanwhile, or it was led away once more
  }

  /** The page's own process has ended, for example for want of memory. */
  private recover(): void {
    const again = Date.now() - this.crashedAt < CRASH_PAUSE_MS;
    this.crashedAt = Date.now();
    this.surroundings.log(`[Platform] A page has crashed${again ? ' again' : ' and is loaded anew'}`);
    if (!again) void this.reload();
  }

  /**
   * Whether console messages tell where they come from. For that the browser reads a script again at each error that is
   * made, and some packages make theirs while the page starts.
   */
  private async nameSources(isOn: boolean): Promise<void> {
    await this.page.send('Runtime.setMaxCallStackSizeToCapture', { size: isOn ? STACK_SIZE : 0 }).catch(() => {}); // closed
  }

  private sendBackground(color: string): Promise<unknown> {
    const [r = 0, g = 0, b = 0] = (color.match(/[0-9a-f]{2}/gi) ?? []).map((part) => Number.parseInt(part, 16));
    return this.page.send('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b } });
  }
}

/**
 * Whatever is no page of the client: another site, a "blob:" page, which would run as one of the client's, or an empty one,
 * into which the site that has opened it can write. Mail programs and phones take their addresses without a page.
 */
function isForeign(address: string): boolean {
  return !address.startsWith(`${PAGE_ORIGIN}/`) && !/^(mailto|tel):/i.test(address);
}
