import { once } from 'node:events';
import { mkdir } from 'node:fs/promises';
import { createServer } from 'node:net';
import { PAGE_ORIGIN } from '../../bridge/addresses';
import type { OpenDialogOptions, SaveDialogOptions } from '../../bridge/records';
import { Browser } from './browser';
import type { Session } from './cdp';
import { Dialogs } from './dialogs';
import { Encryption } from './Encryption';
import { openHiddenPage, removeLeftProfiles } from './hiddenPage';
import { Listeners } from './Listeners';
import { LoopbackServer } from './loopbackServer';
import { openOutside, showInFolder } from './openOutside';
import type { PageWindow } from './PageWindow';
import { profileFolder } from './profileFolder';
import { claimFolder, type Instance } from './singleInstance';
import { trustSystemCertificates } from './systemCertificates';
import { createTray } from './tray';
import { drawTrayIcon } from './trayIcon';
import type {
  ClientWindow,
  Display,
  HiddenPage,
  Notice,
  Platform,
  PlatformEvents,
  PlatformHandlers,
  PlatformOptions,
  StartPlatform,
  TrayOptions,
  WindowOptions,
} from './types';
import { Windows } from './Windows';
import type { X11Desktop } from './x11';

export { SilentClient } from './singleInstance';
export type * from './types';

const PERMISSIONS = ['notifications', 'microphone', 'clipboard-read', 'clipboard-write'];
const CRASHES_LIMIT = 3;
const CRASHES_TIME_MS = 60_000;

export const startPlatform: StartPlatform = async (options) => {
  const events = new Listeners<PlatformEvents>();
  const instance = await claimFolder(options.userDataDir, () => events.emit('activate'));
  if (!instance) return undefined;
  trustSystemCertificates();
  const platform = new BrowserPlatform(options, events, instance);
  try {
    await platform.start();
    return platform;
  } catch (error) {
    await platform.stop();
    throw error;
  }
};

/** The browser would start without the port, and say nothing. */
async function requireFree(port: number): Promise<void> {
  const server = createServer().listen(port, '127.0.0.1');
  await once(server, 'listening').catch((error: Error) => {
    throw new Error(`The port of --remote-debugging-port can't be had: ${error.message}`);
  });
  server.close();
  await once(server, 'close');
}

class BrowserPlatform implements Platform {
  readonly userDataDir: string;
  private readonly headless: boolean;
  private readonly server: LoopbackServer;
  private readonly dialogs: Dialogs;
  private handlers: PlatformHandlers | undefined;
  private encryption: Encryption | undefined;
  private desktop: Promise<X11Desktop | undefined> | undefined;
  private browser: Browser | undefined;
  private windows: Windows | undefined;
  private pagesPort = 0;
  private crashes: number[] = [];
  private readonly hiddenPages = new Set<HiddenPage>();
  /** Without windows on the screen nobody misses a way back to them. */
  private tray: Promise<boolean> = Promise.resolve(true);
  private stopping = false;

  constructor(
    private readonly options: PlatformOptions,
    private readonly events: Listeners<PlatformEvents>,
    private readonly instance: Instance,
  ) {
    const { userDataDir, headless = false, pages, icon } = options;
    this.userDataDir = userDataDir;
    this.headless = headless;
    this.dialogs = new Dialogs({ userDataDir, headless });
    this.server = new LoopbackServer({
      pages,
      icon,
      getServerAddress: (id) => this.handlers?.getServerAddress(id),
      onUpload: (progress) => events.emit('upload', progress),
    });
  }

  async start(): Promise<void> {
    const { userDataDir, headless, options } = this;
    const { DISPLAY, WAYLAND_DISPLAY } = process.env;
    const needsDisplay = process.platform === 'linux' && !headless;
    if (needsDisplay && !DISPLAY && !WAYLAND_DISPLAY) {
      throw new Error('No display found. Start it in a desktop session, or use --headless for tests.');
    }
    if (options.remoteDebuggingPort) await requireFree(options.remoteDebuggingPort);
    removeLeftProfiles(options.browserPath).catch(() => {}); // they only take room
    this.pagesPort = await this.server.listen();
    if (needsDisplay && DISPLAY) this.desktop = this.connectDesktop();
    [this.encryption] = await Promise.all([
      Encryption.open({ userDataDir, headless, log: options.log }),
      this.startBrowser(),
    ]);
  }

  setHandlers(handlers: PlatformHandlers): void {
    this.handlers = handlers;
  }

  on<Name extends keyof PlatformEvents>(name: Name, listener: (...values: PlatformEvents[Name]) => void): () => void {
    return this.events.on(name, listener);
  }

  async restartBrowser(): Promise<void> {
    this.crashes = this.crashes.filter((time) => time > Date.now() - CRASHES_TIME_MS);
    if (this.crashes.length >= CRASHES_LIMIT) throw new Error('The browser ends again and again');
    await this.startBrowser();
  }

  leave(): void {
    this.instance.leave();
  }

  async stop(): Promise<void> {
    this.stopping = true;
    await Promise.all([this.browser, ...this.hiddenPages].map((one) => one?.close()));
    (await this.desktop)?.close();
    this.server.close();
    this.instance.release();
  }

  createWindow(options: WindowOptions): ClientWindow {
    return this.windows!.create(options);
  }

  getWindows(): PageWindow[] {
    return this.windows?.getAll() ?? [];
  }

  async getDisplays(): Promise<Display[]> {
    const [window] = this.getWindows();
    return window ? window.getDisplays() : [];
  }

  openExternal(address: string): Promise<void> {
    return this.openOutside(address);
  }

  openPath(path: string): Promise<void> {
    return this.openOutside(path);
  }

  showInFolder(path: string): Promise<void> {
    return this.headless ? this.openOutside(path) : showInFolder(path);
  }

  showSaveDialog(parent: ClientWindow | undefined, options: SaveDialogOptions): Promise<string | undefined> {
    return this.dialogs.save(options, this.systemWindow(parent));
  }

  showOpenDialog(parent: ClientWindow | undefined, options: OpenDialogOptions): Promise<string[] | undefined> {
    return this.dialogs.open(options, this.systemWindow(parent));
  }

  notify(notice: Notice): void {
    const shown = this.getWindows().some((window) => window.notify(notice));
    if (!shown) this.options.log(`[Platform] No window to show the notification from: ${notice.title}`);
  }

  createTray(options: TrayOptions): void {
    if (this.headless) return;
    const drawIcon = () => drawTrayIcon(options.icons, () => this.getWindows());
    this.tray = new Promise((resolve) => {
      const tell = (isShown: boolean) => {
        resolve(isShown);
        this.tray = Promise.resolve(isShown);
        if (!isShown)
          this.options.log('[Platform] This desktop shows no tray icon: the client ends with its last window');
      };
      createTray(options, drawIcon, tell).catch(() => tell(false));
    });
  }

  hasTray(): Promise<boolean> {
    return this.tray;
  }

  async openHiddenPage(html: string, size: { width: number; height: number }): Promise<HiddenPage> {
    const { server, pagesPort, hiddenPages } = this;
    const page = await openHiddenPage(html, size, { browserPath: this.options.browserPath, server, pagesPort });
    const close = () => page.close().finally(() => hiddenPages.delete(own));
    const own = { ...page, close };
    hiddenPages.add(own);
    return own;
  }

  encrypt(text: string): string {
    return this.encryption!.encrypt(text);
  }

  decrypt(text: string): string {
    return this.encryption!.decrypt(text);
  }

  private async openOutside(target: string): Promise<void> {
    if (this.headless) this.options.log(`[Platform] Would be opened outside: ${target}`);
    else await openOutside(target);
  }

  private systemWindow(window: ClientWindow | undefined): number | undefined {
    return this.getWindows().find((own) => own === window)?.systemWindow;
  }

  private async connectDesktop(): Promise<X11Desktop | undefined> {
    try {
      return await (await import('./x11')).X11Desktop.connect();
    } catch (error) {
      this.options.log(`[Platform] Windows are minimised in place of hidden: ${error}`);
      return undefined;
    }
  }

  /** Gives the browser our keys, and takes what somebody else has left for our host: too much of it locks the client out. */
  private async admit(session: Session): Promise<void> {
    const keys = this.server.getCookies();
    // The keys go ahead: the first windows ask for their pages meanwhile.
    const given = session.send('Storage.setCookies', { cookies: keys });
    const [{ cookies }] = await Promise.all([session.send('Storage.getCookies'), given]);
    const strange = cookies.filter(
      ({ domain, value }) => /^\.(app\.)?localhost$/.test(domain) && !keys.some((key) => key.value === value),
    );
    const past = strange.map(({ name, domain, path }) => ({ name, value: '', domain, path, expires: 1 }));
    if (past.length > 0) await session.send('Storage.setCookies', { cookies: past });
  }

  private async startBrowser(): Promise<void> {
    const { server, headless, pagesPort, options } = this;
    const profileDir = profileFolder(options.browserPath, this.userDataDir);
    await mkdir(profileDir, { recursive: true });
    const browser = await Browser.start({
      browserPath: options.browserPath,
      profileDir,
      headless,
      pagesPort,
      remoteDebuggingPort: options.remoteDebuggingPort,
    });
    const admitted = this.admit(browser.session);
    admitted.catch(() => {}); // without a window nobody waits for it
    const desktop = await this.desktop;
    const windows = new Windows(browser, {
      server,
      headless,
      desktop,
      frameless: headless || desktop !== undefined,
      admitted,
      log: options.log,
      onRequest: (sender, channel, args) => this.handlers?.onRequest(sender, channel, args),
      onOpen: (request) => this.handlers?.onOpen(request) ?? 'deny',
      onPopup: (popup) => this.handlers?.onPopup(popup),
    });
    this.browser = browser;
    this.windows = windows;
    void browser.ended.then(() => {
      for (const window of windows.getAll()) window.end();
      if (this.stopping) return;
      this.crashes.push(Date.now());
      this.events.emit('browserGone');
    });
    const permit = (name: string) =>
      browser.session.send('Browser.setPermission', { permission: { name }, setting: 'granted', origin: PAGE_ORIGIN });
    await Promise.all([...PERMISSIONS.map(permit), windows.watch()]);
  }
}
