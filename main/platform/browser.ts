import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { Cdp, type Session } from './cdp';
import { userLanguages } from './languages.mjs';
import { keepPreferences } from './preferences';

export interface BrowserOptions {
  browserPath: string;
  profileDir: string;
  headless: boolean;
  /** The loopback port behind `PAGE_ORIGIN` and its sister names. */
  pagesPort: number;
  remoteDebuggingPort?: number;
}

const UNUSED_FEATURES = [
  'Translate',
  'MediaRouter',
  'OptimizationHints',
  // Suggestions of the address bar: pages of their own that load beside each window's, though ours have no such bar.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
];

const LOCK_WAIT_MS = 10_000;
const LOCK_RETRY_MS = 100;
const CLOSE_WAIT_MS = 5000;
const MESSAGE_LENGTH = 2000;

/** One browser process of our own, driven over a pipe. It ends by itself when this process does, however that ends. */
export class Browser {
  readonly cdp: Cdp;
  readonly session: Session;
  readonly ended: Promise<unknown>;

  private constructor(
    private readonly options: BrowserOptions,
    private readonly process: ChildProcess,
  ) {
    this.cdp = new Cdp(process.stdio[3] as Writable, process.stdio[4] as Readable);
    this.session = this.cdp.session();
    this.ended = new Promise((resolve) => {
      process.once('exit', resolve);
      process.once('error', resolve); // it never started
    });
  }

  static async start(options: BrowserOptions): Promise<Browser> {
    await keepPreferences(options.profileDir);
    const deadline = Date.now() + LOCK_WAIT_MS;
    for (;;) {
      const child = spawn(options.browserPath, switches(options), {
        stdio: ['ignore', 'pipe', 'pipe', 'pipe', 'pipe'],
        // Ctrl+C in a terminal reaches its whole group: the pages would be gone before they have left their work.
        detached: process.platform !== 'win32',
      });
      const output = collectOutput(child);
      const browser = new Browser(options, child);
      const answers = browser.session.send('Browser.getVersion').then(
        () => true,
        () => false,
      );
      if (await Promise.race([answers, browser.ended.then(() => false)])) return browser;
      if (child.pid === undefined) throw new Error(`The browser can't be started: ${options.browserPath}`);
      await browser.ended;
      // With code 0 it handed itself over to the browser of a client that was just killed and is still closing.
      if (child.exitCode !== 0 || Date.now() > deadline) {
        throw new Error(`The browser ended at its start: ${options.browserPath} ${output()}`.trim());
      }
      await sleep(LOCK_RETRY_MS);
    }
  }

  isRunning(): boolean {
    return this.process.exitCode === null && this.process.signalCode === null;
  }

  /** Opens a window without tabs and address bar. The call is passed on to the running browser and ends at once. */
  async openAppWindow(address: string): Promise<void> {
    // Without the running browser the call would start another one that nobody drives.
    if (!this.isRunning()) throw new Error('The browser has ended');
    const { browserPath, profileDir } = this.options;
    const call = [`--user-data-dir=${profileDir}`, `--app=${address}`, '--test-type', ...systemSwitches()];
    const child = spawn(browserPath, call, { stdio: 'ignore' });
    await once(child, 'exit');
  }

  /** Lets the browser write what its pages have stored, and ends it. */
  async close(): Promise<void> {
    this.session.send('Browser.close').catch(() => {}); // it may be gone before it answers
    const timer = setTimeout(() => this.process.kill('SIGKILL'), CLOSE_WAIT_MS);
    if (this.isRunning()) await this.ended;
    clearTimeout(timer);
  }
}

function switches({ profileDir, headless, pagesPort, remoteDebuggingPort }: BrowserOptions): string[] {
  // No --window-size or --window-position here: they would overrule the bounds of every window.
  return [
    '--remote-debugging-pipe',
    '--no-startup-window',
    `--user-data-dir=${profileDir}`,
    `--host-resolver-rules=MAP app.localhost:80 127.0.0.1:${pagesPort},MAP *.app.localhost:80 127.0.0.1:${pagesPort}`,
    '--no-first-run',
    '--no-default-browser-check',
    '--hide-crash-restore-bubble',
    '--disable-background-networking',
    '--disable-component-update',
    '--disable-sync',
    '--password-store=basic',
    `--disable-features=${UNUSED_FEATURES}`,
    // A window that was never shown counts as covered, and its page would not be drawn.
    '--disable-backgrounding-occluded-windows',
    ...(process.platform === 'linux' ? [`--accept-lang=${userLanguages(process.env)}`] : []),
    ...(headless ? ['--headless=new'] : []),
    ...(remoteDebuggingPort === undefined ? [] : [`--remote-debugging-port=${remoteDebuggingPort}`]),
    ...systemSwitches(),
  ];
}

function systemSwitches(): string[] {
  return [
    // Under Wayland too, as only X11 lets windows be hidden and placed.
    ...(process.platform === 'linux' && process.env.DISPLAY ? ['--ozone-platform=x11'] : []),
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ];
}

/** Keeps the pipes empty, or the browser would come to a halt, and the start of the text for an error message. */
function collectOutput(child: ChildProcess): () => string {
  let text = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream?.on('data', (bytes: Buffer) => {
      if (text.length < MESSAGE_LENGTH) text += bytes.toString();
    });
  }
  return () => text.slice(0, MESSAGE_LENGTH);
}
