import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { DEFAULT_WINDOW_SIZE, LOGIN_RETRY_MS, SPLASH_MINIMUM_MS, WINDOW_STATE_DELAY_MS } from '../limits';
import type { ClientWindow, WindowEvents, WindowOptions } from '../platform/types';
import { AppWindows } from './AppWindows';

// A clock of the test's own drives the global timers only.
vi.mock('node:timers/promises', () => ({
  setTimeout: (milliseconds: number) => new Promise((resolve) => setTimeout(resolve, milliseconds)),
}));

/** A window whose pages load when the test says so. */
class FakeWindow {
  readonly did: string[] = [];
  readonly sent: string[] = [];
  visible = false;
  maximized = false;
  destroyed = false;
  bounds: { x: number; y: number; width: number; height: number };
  private readonly listeners: [string, (...values: never[]) => void][] = [];
  private endLoad: ((error?: Error) => void) | undefined;

  constructor(readonly options: WindowOptions) {
    this.bounds = { x: 10, y: 20, width: options.width, height: options.height };
  }

  on<Name extends keyof WindowEvents>(name: Name, listener: (...values: WindowEvents[Name]) => void): () => void {
    this.listeners.push([name, listener as (...values: never[]) => void]);
    return () => {};
  }
  emit<Name extends keyof WindowEvents>(name: Name, ...values: WindowEvents[Name]): void {
    for (const [event, listener] of this.listeners) if (event === name) listener(...(values as never[]));
  }
  load(address: string): Promise<void> {
    this.did.push(`load ${address}`);
    return new Promise((resolve, reject) => {
      this.endLoad = (error) => (error ? reject(error) : resolve());
    });
  }
  async finishLoad(error?: Error): Promise<void> {
    await settle();
    this.endLoad?.(error);
    if (!error) this.emit('loaded', '');
    await settle();
  }
  async run(): Promise<void> {}
  async show(): Promise<void> {
    this.visible = true;
  }
  async hide(): Promise<void> {
    this.visible = false;
  }
  async maximize(): Promise<void> {
    this.maximized = true;
  }
  async setBounds(bounds: object): Promise<void> {
    Object.assign(this.bounds, bounds);
  }
  async destroy(): Promise<void> {
    if (this.destroyed) return;
    this.destroyed = true;
    this.visible = false;
    this.endLoad?.(new Error('closed'));
    this.emit('closed');
  }
  send(channel: string): void {
    this.sent.push(channel);
  }
  isDestroyed = () => this.destroyed;
  isVisible = () => this.visible;
  isMinimized = () => false;
  isMaximized = () => this.maximized;
  getBounds = () => this.bounds;
}

const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds);
const settle = () => pass(5);

let opened: FakeWindow[];
let state: unknown;
let diskIsFull: boolean;
let loggedIn: boolean;
let windows: AppWindows;

beforeEach(() => {
  vi.useFakeTimers();
  opened = [];
  state = undefined;
  diskIsFull = false;
  loggedIn = true;
  const bounds = { x: 0, y: 0, width: 1920, height: 1080 };
  windows = new AppWindows({
    platform: {
      createWindow(options) {
        const window = new FakeWindow(options);
        opened.push(window);
        return window as unknown as ClientWindow;
      },
      getDisplays: async () => [{ bounds, workArea: bounds }],
    },
    store: {
      get: () => state,
      set: (_key, value) => {
        if (diskIsFull) throw new Error('ENOSPC');
        state = value;
      },
    },
    version: '1.0.0',
    isDark: () => false,
    isLoggedIn: () => loggedIn,
    onMainLoaded: () => {},
    onHidden: () => {},
  });
});

afterEach(() => vi.useRealTimers());

const visible = () => opened.filter((window) => window.visible);

/** The window that was opened in this place of the order. */
function nth(place: number): FakeWindow {
  const window = opened[place];
  if (!window) throw new Error(`Only ${opened.length} windows were opened`);
  return window;
}

async function startLoggedIn(): Promise<FakeWindow> {
  void windows.showCurrent();
  await nth(0).finishLoad();
  return nth(0);
}

test('the main window takes the place of the splash after its minimum time, as it was left', async () => {
  state = { x: 100, y: 50, width: 1100, height: 800, isMaximized: true };
  windows.createSplashWindow();
  await nth(0).finishLoad();
  void windows.showCurrent();
  await nth(1).finishLoad();
  expect(visible()).toEqual([nth(0)]);
  await pass(SPLASH_MINIMUM_MS);
  expect(visible()).toEqual([nth(1)]);
  expect(nth(0).destroyed).toBe(true);
  expect(nth(1)).toMatchObject({ maximized: true, bounds: { x: 100, y: 50, width: 1100, height: 800 } });

  // While it is maximised, its normal bounds are kept.
  nth(1).emit('boundsChanged', { x: 0, y: 0, width: 1920, height: 1080 });
  nth(1).options.onCloseRequest?.();
  nth(1).visible = false;
  nth(1).maximized = false; // as the system has it with hidden windows
  nth(1).emit('maximizedChanged', false);
  await pass(WINDOW_STATE_DELAY_MS);
  expect(state).toEqual({ x: 100, y: 50, width: 1100, height: 800, isMaximized: true });
  await windows.showCurrent();
  expect(nth(1)).toMatchObject({ visible: true, maximized: true });
});

test('a full disk keeps no window from closing', async () => {
  const main = await startLoggedIn();
  await settle();
  diskIsFull = true;
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await windows.hide(main as unknown as ClientWindow);
  expect(main.visible).toBe(false);
});

test('a position on no display is forgotten, the size is not; moves are saved once', async () => {
  state = { x: 5000, y: 50, width: 1100, height: 800, isMaximized: false };
  const main = await startLoggedIn();
  expect(main.bounds).toEqual({ x: 10, y: 20, width: 1100, height: 800 });
  for (const x of [30, 40]) {
    Object.assign(main.bounds, { x });
    main.emit('boundsChanged', main.bounds);
  }
  expect(state).toMatchObject({ x: 5000 });
  await pass(WINDOW_STATE_DELAY_MS);
  expect(state).toEqual({ x: 40, y: 20, width: 1100, height: 800, isMaximized: false });
});

test('a logout during a load of the login page shares that load and ends the main window', async () => {
  const main = await startLoggedIn();
  expect(main.options).toMatchObject(DEFAULT_WINDOW_SIZE);
  loggedIn = false;
  const first = windows.loadLoginWindow();
  const second = windows.loadLoginWindow(true);
  await settle();
  expect(visible()).toEqual([]);
  await nth(1).finishLoad();
  await Promise.all([first, second]);
  expect(opened).toHaveLength(2);
  expect(visible()).toEqual([nth(1)]);
  expect(main.destroyed).toBe(true);
});

test('a login that completes while the main page loads is handed over once, after the load', async () => {
  void windows.showCurrent();
  const login = new FakeWindow({ width: 1, height: 1 });
  const handOver = windows.completeLogin(login as unknown as ClientWindow, { token: 't' });
  await settle();
  expect(nth(0).sent).toEqual([]);
  await nth(0).finishLoad();
  await handOver;
  expect(opened).toHaveLength(1);
  expect(nth(0)).toMatchObject({ sent: ['auth:login-completed'], visible: true });
  expect(login.destroyed).toBe(true);
});

test('a login that the server refuses at once ends with the login window', async () => {
  loggedIn = false;
  void windows.showCurrent();
  await nth(0).finishLoad();
  loggedIn = true;
  void windows.completeLogin(nth(0) as unknown as ClientWindow, { token: 't' });
  await settle();
  loggedIn = false;
  void windows.loadLoginWindow(true); // asked for by the main page, before it has finished
  await nth(1).finishLoad();
  await nth(0).finishLoad();
  expect(visible()).toEqual([nth(0)]);
  expect(nth(1).destroyed).toBe(true);
});

test.each(['show', 'destroy'] as const)(
  'a login that ends while the main window takes over leads back to the login (%s)',
  async (step) => {
    loggedIn = false;
    void windows.showCurrent();
    await nth(0).finishLoad();
    loggedIn = true;
    void windows.completeLogin(nth(0) as unknown as ClientWindow, { token: 't' });
    const busy = step === 'show' ? nth(1) : nth(0);
    const act = busy[step].bind(busy);
    busy[step] = async () => {
      loggedIn = false;
      void windows.loadLoginWindow(true);
      await new Promise((resolve) => setTimeout(resolve, 1));
      await act();
    };
    await nth(1).finishLoad();
    const login = opened.at(step === 'show' ? 0 : -1)!;
    await login.finishLoad();
    expect(visible()).toEqual([login]);
    expect(nth(1).destroyed).toBe(true);
  },
);

test('a user who has logged out meanwhile gets the login window', async () => {
  void windows.showCurrent();
  loggedIn = false;
  await nth(0).finishLoad();
  await nth(1).finishLoad();
  expect(visible()).toEqual([nth(1)]);
  expect(nth(1).did).toEqual(['load /index.html#/login']);
});

test('a browser that ends while the login page loads leaves room for a new window', async () => {
  loggedIn = false;
  void windows.showCurrent();
  await settle();
  await nth(0).destroy();
  void windows.showCurrent();
  await nth(1).finishLoad();
  expect(visible()).toEqual([nth(1)]);
});

test('a login page that fails is tried again, once by itself and then at each call for a window', async () => {
  loggedIn = false;
  const load = windows.showCurrent();
  await nth(0).finishLoad(new Error('refused'));
  await pass(LOGIN_RETRY_MS);
  await nth(0).finishLoad(new Error('refused'));
  await load;
  expect(visible()).toEqual([]);
  void windows.toggleCurrent();
  await nth(1).finishLoad();
  expect(visible()).toEqual([nth(1)]);
  await windows.toggleCurrent();
  expect(visible()).toEqual([]);
  await windows.toggleCurrent();
  expect(nth(1)).toMatchObject({ visible: true, did: ['load /index.html#/login'] });
});
