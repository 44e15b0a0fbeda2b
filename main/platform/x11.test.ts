/*
 * Runs the platform's windows against a real X server and checks them from outside, over a second
 * X connection that the tests open for themselves. One platform and one temporary folder with a
 * single page serve both tests, so each test makes its own window. The helpers ask the server
 * whether a window is mapped and send it the same message a window manager would. Since X requests
 * take effect later, changes on the screen are polled for.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import x11, { type X11Client } from 'x11';
import { findBrowser } from '../../scripts/lib/browser.mjs';
import { type ClientWindow, type Platform, startPlatform } from '.';

/**
 * The map state of a window that is mapped and whose ancestors are mapped too; a window mapped
 * inside an unmapped parent would not count as on screen.
 */
const VIEWABLE = 2;

// To run them without a screen: xvfb-run npx vitest run main/platform/x11.test.ts
describe.skipIf(!process.env.DISPLAY)('windows on an X11 display (skipped where DISPLAY is not set)', () => {
  let folder: string;
  let platform: Platform;
  let x: X11Client;

  beforeAll(async () => {
    folder = mkdtempSync(join(tmpdir(), 'platform-x11-'));
    mkdirSync(join(folder, 'pages'));
    writeFileSync(join(folder, 'pages', 'index.html'), '<title>client</title><input>');
    const pages = { directory: join(folder, 'pages') };
    const options = { userDataDir: join(folder, 'data'), browserPath: findBrowser() ?? '', pages, log: () => {} };
    platform = (await startPlatform(options))!;
    const ignored = { onRequest: () => {}, onPopup: () => {}, getServerAddress: () => undefined };
    platform.setHandlers({ ...ignored, onOpen: () => 'deny' });
    x = await new Promise((resolve) => x11.createClient((_error, display) => resolve(display.client)));
  });

  afterAll(async () => {
    // The optional calls let the cleanup get as far as the folder when the setup failed halfway.
    x?.terminate();
    await platform?.stop();
    rmSync(folder, { recursive: true, force: true, maxRetries: 10 });
  });

  // The X id is not part of the ClientWindow type, hence the cast.
  const systemWindow = (window: ClientWindow) => (window as ClientWindow & { systemWindow: number }).systemWindow;
  const isOnScreen = (window: ClientWindow) =>
    new Promise<boolean>((resolve) => {
      x.GetWindowAttributes(systemWindow(window), (_error, attributes) => resolve(attributes.mapState === VIEWABLE));
    });
  const atom = (name: string) =>
    new Promise<number>((resolve) => x.InternAtom(false, name, (_error, found) => resolve(found)));

  /** What the window manager does when the user clicks the close button. */
  async function clickClose(window: ClientWindow): Promise<void> {
    const event = Buffer.alloc(32);
    event[0] = 33; // ClientMessage
    event[1] = 32;
    for (const [index, value] of [
      systemWindow(window),
      await atom('WM_PROTOCOLS'),
      await atom('WM_DELETE_WINDOW'),
    ].entries()) {
      // The fields follow the 4-byte header: the window at byte 4, the message type at 8, the
      // first data word at 12.
      event.writeUInt32LE(value, 4 + index * 4);
    }
    // With an empty event mask the server hands the event to the client that created the window.
    x.SendEvent(systemWindow(window), 0, 0, event);
  }

  test('a window is hidden until it is shown, and closing hides it with its page as it was', async () => {
    const onCloseRequest = vi.fn(() => 'hide' as const);
    const window = platform.createWindow({
      width: 700,
      height: 500,
      x: 50,
      y: 40,
      show: false,
      frame: false,
      onCloseRequest,
    });
    await window.load('/index.html');
    expect(await isOnScreen(window)).toBe(false);
    await window.show();
    await vi.waitFor(async () => expect(await isOnScreen(window)).toBe(true));
    expect(window.getBounds()).toEqual({ x: 50, y: 40, width: 700, height: 500 });
    // A value set by script is not in the HTML, so a reload on hiding or showing would lose it.
    await window.run(`document.querySelector('input').value = 'typed'`);
    await clickClose(window);
    await vi.waitFor(async () => expect(await isOnScreen(window)).toBe(false));
    expect(onCloseRequest).toHaveBeenCalledOnce();
    expect([window.isVisible(), window.isDestroyed()]).toEqual([false, false]);
    await window.show();
    expect(await window.run(`document.querySelector('input').value`)).toBe('typed');
  });

  test('a window that nobody wants to keep closes for good', async () => {
    const window = platform.createWindow({ width: 700, height: 500 });
    await window.load('/index.html');
    // Listen before the click, or the event could pass unnoticed and the test would hang.
    const closed = new Promise<void>((resolve) => window.on('closed', resolve));
    await clickClose(window);
    await closed;
    expect(window.isDestroyed()).toBe(true);
  });
});
