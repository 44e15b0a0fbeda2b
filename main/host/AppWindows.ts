import { setTimeout as wait } from 'node:timers/promises';
import type { Bounds, LoginPayload } from '../../bridge/records';
import {
  DEFAULT_WINDOW_SIZE,
  LOGIN_RETRY_MS,
  LOGIN_WINDOW_SIZE,
  MAIN_WINDOW_MINIMUM,
  SPLASH_MINIMUM_MS,
  SPLASH_SIZE,
  WINDOW_STATE_DELAY_MS,
} from '../limits';
import type { KeyValueStore } from '../platform/keyValueStore';
import type { ClientWindow, Platform } from '../platform/types';
import { connectPageWindow, loadAppRoute } from './pageWindow';

const LIGHT_BACKGROUND = '#f5f5f5';
const DARK_BACKGROUND = '#1f1f1f';

export function windowBackground(dark: boolean): string {
  return dark ? DARK_BACKGROUND : LIGHT_BACKGROUND;
}

interface WindowState {
  x?: number;
  y?: number;
  width: number;
  height: number;
  isMaximized: boolean;
}

export interface AppWindowsOptions {
  platform: Pick<Platform, 'createWindow' | 'getDisplays'>;
  store: Pick<KeyValueStore, 'get' | 'set'>;
  version: string;
  isDark(): boolean;
  isLoggedIn(): boolean;
  /** A page of the main window has loaded; again after each reload. */
  onMainLoaded(window: ClientWindow): void;
  /** The user has closed a window, which only hides it. */
  onHidden(): void;
}

/** The splash, the login window and the main window, and the way from one to the other. */
export class AppWindows {
  private splashWindow: ClientWindow | undefined;
  /** Settles when the splash is seen, or can't be. The first window loads meanwhile, and shows after it. */
  private splashReady: Promise<void> = Promise.resolve();
  private splashCreatedAt = Number.NEGATIVE_INFINITY;
  private mainWindow: ClientWindow | undefined;
  /** Gives false when the window was closed before its page had loaded. */
  private mainReady: Promise<boolean> | undefined;
  private loginWindow: ClientWindow | undefined;
  private loginWindowLoadPromise: Promise<void> | undefined;
  private closeMainAfterLoginLoad = false;
  private restoreMainWindowMaximized = false;
  private saveTimer: NodeJS.Timeout | undefined;

  constructor(private readonly options: AppWindowsOptions) {}

  createSplashWindow(): void {
    const splash = this.options.platform.createWindow({
      ...SPLASH_SIZE,
      frame: false,
      show: false,
      resizable: false,
      alwaysOnTop: true,
      backgroundColor: windowBackground(this.options.isDark()),
      argument: '--yqt-window=login',
      onCloseRequest: () => 'hide',
    });
    this.splashWindow = splash;
    splash.on('closed', () => {
      this.splashWindow = undefined;
    });
    this.splashReady = this.showSplash(splash);
  }

  private async showSplash(splash: ClientWindow): Promise<void> {
    try {
      await splash.load('/splash.html');
      await splash.run(`
        document.documentElement.classList.toggle('dark', ${this.options.isDark()});
        document.getElementById('version-text').textContent = ${JSON.stringify(`v${this.options.version}`)};
      `);
      await splash.show();
      this.splashCreatedAt = performance.now();
    } catch (error) {
      console.error('[Main] Splash not shown:', error);
    }
  }

  /** Whether the user works in the main window, be it hidden, and not in the login window. */
  isMainOpen(): boolean {
    return this.mainWindow !== undefined && this.loginWindow === undefined;
  }

  /** Brings the window forward in which the user works: the main window after a login, else the login window. */
  async showCurrent(): Promise<void> {
    if (this.options.isLoggedIn()) {
      if (!this.mainWindow) return this.openMainWindow();
      await this.mainReady;
      await this.showMainWindow(this.splashWindow);
    } else if (this.loginWindow && !this.loginWindowLoadPromise) {
      await this.loginWindow.show(); // what the user has typed is still there
    } else {
      await this.loadLoginWindow();
    }
  }

  /** Hides that window when it is seen, else brings it forward. */
  async toggleCurrent(): Promise<void> {
    const current = this.options.isLoggedIn() ? this.mainWindow : this.loginWindow;
    if (current?.isVisible() && !current.isMinimized()) await this.hide(current);
    else await this.showCurrent();
  }

  async hide(window: ClientWindow): Promise<void> {
    if (window === this.mainWindow) this.keepWindowState();
    await window.hide();
    this.options.onHidden();
  }

  /** Opens the main window, after the splash has had its time; the login window when the user has logged out meanwhile. */
  async openMainWindow(): Promise<void> {
    if (!(await this.createWindow())) return;
    if (!this.options.isLoggedIn()) return this.loadLoginWindow();
    await this.splashReady;
    await wait(SPLASH_MINIMUM_MS - (performance.now() - this.splashCreatedAt));
    if (this.options.isLoggedIn()) await this.showMainWindow(this.splashWindow);
  }

  /** Shows the login window with a fresh login page. Calls during a load share it. */
  loadLoginWindow(closeMain = false): Promise<void> {
    this.closeMainAfterLoginLoad ||= closeMain;
    if (this.loginWindowLoadPromise) return this.loginWindowLoadPromise;
    const load = this.showLoginPage().finally(() => {
      if (this.loginWindowLoadPromise === load) this.endLoginWindowLoad();
    });
    this.loginWindowLoadPromise = load;
    return load;
  }

  /** Moves the user from the login window to the main window. */
  async completeLogin(loginWindow: ClientWindow, payload: LoginPayload | undefined): Promise<void> {
    await (this.mainWindow ? this.mainReady : this.createWindow());
    // A page that finds the login refused has asked for a new login page meanwhile.
    if (!this.options.isLoggedIn()) return;
    if (payload) this.mainWindow?.send('auth:login-completed', payload);
    await this.showMainWindow(loginWindow);
    // A login that has ended meanwhile shows its page in that window again; one that ends from here on opens another.
    if (loginWindow === this.mainWindow || !this.options.isLoggedIn()) return;
    if (this.loginWindow === loginWindow) this.loginWindow = undefined;
    await loginWindow.destroy();
  }

  /** Saves a change of the main window that is still waiting for that. */
  close(): void {
    if (this.saveTimer) this.saveWindowState();
  }

  /** Creates the main window, hidden, and settles when its page has loaded or has failed to. */
  private createWindow(): Promise<boolean> {
    const state = this.loadWindowState();
    this.restoreMainWindowMaximized = state.isMaximized;
    const main = this.options.platform.createWindow({
      width: state.width,
      height: state.height,
      minWidth: MAIN_WINDOW_MINIMUM.width,
      minHeight: MAIN_WINDOW_MINIMUM.height,
      frame: false,
      show: false,
      backgroundColor: windowBackground(this.options.isDark()),
      onCloseRequest: () => {
        this.keepWindowState();
        setImmediate(this.options.onHidden);
        return 'hide';
      },
    });
    this.mainWindow = main;
    main.on('closed', () => {
      if (this.mainWindow === main) this.mainWindow = undefined; // a newer one may stand there already
    });
    main.on('loaded', () => this.options.onMainLoaded(main));
    connectPageWindow(main, '[Main] Page load failed');
    const load = async () => {
      const loaded = loadAppRoute(main).catch(() => {}); // logged, and shown all the same
      await Promise.all([loaded, this.trackWindowState(main, state)]);
      return !main.isDestroyed();
    };
    this.mainReady = load();
    return this.mainReady;
  }

  private async showMainWindow(windowToHide: ClientWindow | undefined): Promise<void> {
    const main = this.mainWindow;
    if (!main) return;
    await Promise.all([windowToHide?.hide(), this.splashWindow?.destroy()]);
    await main.show();
    if (this.restoreMainWindowMaximized) await main.maximize();
    this.restoreMainWindowMaximized = false;
  }

  private async showLoginPage(): Promise<void> {
    const previousMain = this.mainWindow;
    const hidden = Promise.all([previousMain?.hide(), this.loginWindow?.hide()]);
    const login = this.getLoginWindow();
    await hidden;
    const loaded = await this.loadLoginPage(login);
    if (loaded) {
      await this.splashReady;
      await this.splashWindow?.destroy();
      await login.show();
    }
    if (this.closeMainAfterLoginLoad) await previousMain?.destroy();
    if (!loaded) await login.destroy(); // the next try begins with a new one
  }

  private endLoginWindowLoad(): void {
    this.loginWindowLoadPromise = undefined;
    this.closeMainAfterLoginLoad = false;
  }

  private getLoginWindow(): ClientWindow {
    if (this.loginWindow) return this.loginWindow;
    const login = this.options.platform.createWindow({
      ...LOGIN_WINDOW_SIZE,
      frame: false,
      show: false,
      resizable: false,
      backgroundColor: LIGHT_BACKGROUND,
      argument: '--yqt-window=login',
      onCloseRequest: () => {
        setImmediate(this.options.onHidden);
        return 'hide';
      },
    });
    this.loginWindow = login;
    login.on('closed', () => {
      if (this.loginWindow !== login) return;
      this.loginWindow = undefined;
      this.endLoginWindowLoad();
    });
    connectPageWindow(login, '[Main] Login page load failed');
    return login;
  }

  /** Tries twice: when it gives up, no window is left but the tray icon, whose click tries again. */
  private async loadLoginPage(login: ClientWindow): Promise<boolean> {
    for (let attempt = 1; attempt <= 2 && !login.isDestroyed(); attempt++) {
      try {
        await loadAppRoute(login, '/login');
        return !login.isDestroyed();
      } catch {
        if (attempt === 1) await wait(LOGIN_RETRY_MS);
      }
    }
    return false;
  }

  private loadWindowState(): WindowState {
    return (this.options.store.get('windowState') as WindowState) ?? { ...DEFAULT_WINDOW_SIZE, isMaximized: false };
  }

  /** Puts the window where it was, unless that display is gone, and follows it from there. */
  private async trackWindowState(main: ClientWindow, { x, y }: WindowState): Promise<void> {
    if (x !== undefined && y !== undefined) {
      const displays = await this.options.platform.getDisplays();
      if (displays.some(({ bounds }) => contains(bounds, x, y))) await main.setBounds({ x, y });
    }
    const saveLater = () => {
      if (!main.isVisible()) return;
      clearTimeout(this.saveTimer);
      this.saveTimer = setTimeout(() => this.saveWindowState(), WINDOW_STATE_DELAY_MS);
    };
    main.on('boundsChanged', saveLater);
    main.on('maximizedChanged', saveLater);
  }

  /** A hidden window forgets that it was maximised. */
  private keepWindowState(): void {
    this.saveWindowState();
    this.restoreMainWindowMaximized = this.mainWindow?.isMaximized() ?? false;
  }

  private saveWindowState(): void {
    clearTimeout(this.saveTimer);
    this.saveTimer = undefined;
    const main = this.mainWindow;
    if (!main || main.isDestroyed() || main.isMinimized()) return;
    // The last normal bounds outlast the maximised state.
    const state = main.isMaximized() ? this.loadWindowState() : main.getBounds();
    try {
      this.options.store.set('windowState', { ...state, isMaximized: main.isMaximized() });
    } catch (error) {
      console.error(`[Main] Window state not saved: ${error}`); // a full disk must not keep a window from closing
    }
  }
}

function contains(bounds: Bounds, x: number, y: number): boolean {
  return x >= bounds.x && x < bounds.x + bounds.width && y >= bounds.y && y < bounds.y + bounds.height;
}
