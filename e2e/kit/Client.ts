import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Locator, type Page } from 'playwright-core';
import type { WindowKind } from '../../bridge/records';
import { comeToRest } from './comeToRest';

const START_FILE = fileURLToPath(new URL('./start.mjs', import.meta.url));
const LONGEST_WAIT_MS = 120_000;

/** The real client, headless, with a user-data folder of its own that lives as long as this object. */
export class Client {
  readonly userDataDir = mkdtempSync(join(tmpdir(), 'movara-walk-'));
  /** The browser writes its debugging port into it. */
  private readonly portFile = join(this.userDataDir, 'browser', 'DevToolsActivePort');
  /** Settings for its next start. */
  readonly env: NodeJS.ProcessEnv = {};
  /** All that the client has printed, over all its starts. */
  log = '';
  private process: ChildProcess | undefined;
  private browser: Browser | undefined;
  private flags: string[] = [];

  /** `start('--server', server.url)` starts with a server in the list. */
  async start(...flags: string[]): Promise<void> {
    this.flags = flags;
    const own = ['--headless', '--user-data-dir', this.userDataDir, '--remote-debugging-port', '0'];
    // The walks read Chinese pages, whatever this machine speaks.
    const env = { ...process.env, LANGUAGE: 'zh_CN:zh', ...this.env };
    const child = spawn(process.execPath, [START_FILE, ...own, ...flags], { env, stdio: ['ignore', 'pipe', 'pipe'] });
    for (const output of [child.stdout, child.stderr]) output.on('data', (text) => (this.log += text));
    this.process = child;
    rmSync(this.portFile, { force: true });
    await this.port();
  }

  /** The process of the host. */
  get pid(): number {
    if (!this.process?.pid) throw new Error('The client has not been started');
    return this.process.pid;
  }

  get isRunning(): boolean {
    return this.process !== undefined && this.process.exitCode === null && this.process.signalCode === null;
  }

  /** Starts with a server, logs in by password and gives the main window. */
  async logIn(server: { url: string }, username = 'demo', { remember = true } = {}): Promise<Page> {
    await this.start('--server', server.url);
    const login = await this.window('login', '/login');
    await login.getByPlaceholder('用户名').fill(username);
    await login.getByPlaceholder('密码').fill('movara2026');
    if (remember) await login.getByRole('checkbox', { name: '保持登录' }).check();
    await button(login, '登录').click();
    const main = await this.window('main');
    // Until then the login window is there, too, and a walk that waits for the next login would take it for that.
    await this.until('the main window alone', async () => (await this.windows()).length === 1);
    return main;
  }

  /** Waits until a window of this kind has opened, at this route when one is given ("/login"). */
  async window(kind: WindowKind, route?: string): Promise<Page> {
    return this.until(`a ${kind} window${route ? ` at ${route}` : ''}`, async () => {
      for (const page of await this.windows()) {
        const found = await page.evaluate(() => ({
          kind: window.DesktopBridge?.window.kind,
          route: location.hash.slice(1),
          // Not the splash, and not the empty page with which a window begins.
          ready:
            location.pathname !== '/splash.html' && !location.pathname.startsWith('/window/') && document.body !== null,
        }));
        if (!found.ready || found.kind !== kind || (route && found.route.split('?')[0] !== route)) continue;
        if (await answersLocators(page)) return page;
        await this.connect();
      }
      return undefined;
    });
  }

  /** All open windows. */
  async windows(): Promise<Page[]> {
    if (!this.browser?.isConnected()) await this.connect();
    const pages = this.browser?.contexts().flatMap((context) => context.pages()) ?? [];
    pages.forEach(makePatient); // while one window follows another there may have been none to connect to
    return pages;
  }

  /** What each window shows, as text, to see why a walk has failed. */
  async describe(): Promise<string> {
    const pages = await this.windows().catch(() => []);
    const texts = pages.map(async (page) => {
      const body = await page.locator('body').ariaSnapshot({ timeout: 5000 }).catch(String);
      // It shows editors for messages, texts and code as if they were empty.
      const written = await page
        .locator('[contenteditable=true]')
        .allInnerTexts()
        .catch(() => []);
      return [page.url(), body, ...written.map((text) => `written: ${text}`)].join('\n');
    });
    return (await Promise.all(texts)).join('\n\n');
  }

  /** Asks the client to end, as the system does at a shutdown, and waits until it has. */
  async stop(): Promise<void> {
    await this.end('SIGTERM');
  }

  /** Ends the client without letting it do anything more. */
  async kill(): Promise<void> {
    await this.end('SIGKILL');
  }

  async restart(): Promise<void> {
    await this.stop();
    await this.start(...this.flags);
  }

  /** Settles when the client has ended by itself. */
  async ended(): Promise<void> {
    await this.until('the end of the client', async () => !this.isRunning);
  }

  /**
   * The client's browser processes by their id, the one that started the others first; they name the user-data folder on
   * their command line. Known on Linux only.
   */
  browserProcesses(): number[] {
    if (process.platform !== 'linux') return [];
    const pids = readdirSync('/proc').map(Number).filter(Boolean);
    const isHelper = (pid: number) => Number(commandLine(pid).includes('--type='));
    return pids
      .filter((pid) => pid !== this.process?.pid && commandLine(pid).includes(this.userDataDir))
      .sort((a, b) => isHelper(a) - isHelper(b));
  }

  /** Leaves nothing behind, and fails when the client would have. */
  async close(): Promise<void> {
    try {
      await this.stop();
      await this.browser?.close();
      await this.until('the end of the browser', async () => this.browserProcesses().length === 0);
    } finally {
      for (const pid of this.browserProcesses()) process.kill(pid, 'SIGKILL');
      rmSync(this.userDataDir, { recursive: true, force: true, maxRetries: 20, retryDelay: 100 });
    }
  }

  private async end(signal: 'SIGTERM' | 'SIGKILL'): Promise<void> {
    const child = this.process;
    if (!child || !this.isRunning) return;
    const exit = once(child, 'exit');
    child.kill(signal);
    const ended = await Promise.race([exit, wait(LONGEST_WAIT_MS, undefined, { ref: false })]);
    if (ended) return;
    child.kill('SIGKILL');
    throw new Error(`The client did not end on ${signal}.\n${this.log}`);
  }

  private port(): Promise<string> {
    return this.until('the browser', async () => {
      return existsSync(this.portFile) && readFileSync(this.portFile, 'utf8').split('\n')[0];
    });
  }

  private async connect(): Promise<void> {
    const address = `http://127.0.0.1:${await this.port()}`;
    this.browser = await chromium.connectOverCDP(address, { timeout: LONGEST_WAIT_MS });
  }

  private async until<Result>(what: string, look: () => Promise<Result | undefined | '' | false>): Promise<Result> {
    const end = Date.now() + LONGEST_WAIT_MS;
    let failure: unknown;
    while (Date.now() < end) {
      try {
        const result = await look();
        if (result) return result;
      } catch (error) {
        failure = error; // a window that closes or loads while we look
      }
      if (!this.isRunning && !what.startsWith('the end of')) break;
      await wait(20);
    }
    const state = this.isRunning ? 'did not come' : 'did not come: the client has ended';
    throw new Error(`${what} ${state}.\n${this.log}`, { cause: failure });
  }
}

let clicksWait = false;

/** Lets a page of any browser take its time, as a busy machine needs it. */
export function makePatient(page: Page): void {
  page.context().setDefaultTimeout(LONGEST_WAIT_MS);
  if (clicksWait) return;
  clicksWait = true;
  const locator = Object.getPrototypeOf(page.locator('body')) as Locator;
  for (const name of ['click', 'dblclick', 'check', 'uncheck'] as const) {
    const act = locator[name];
    locator[name] = async function (this: Locator, options) {
      await this.evaluate(comeToRest, undefined, { timeout: options?.timeout });
      return act.call(this, options);
    };
  }
}

/** On a busy machine a page that was met while it loaded may answer scripts only, for ever. A new connection helps. */
function answersLocators(page: Page): Promise<boolean> {
  return page
    .locator('body')
    .waitFor({ state: 'attached', timeout: 5000 })
    .then(
      () => true,
      () => false,
    );
}

function commandLine(pid: number): string {
  try {
    return readFileSync(`/proc/${pid}/cmdline`, 'utf8');
  } catch {
    return ''; // it has ended meanwhile
  }
}

/** A button by its text. Those with two Chinese characters and no icon are drawn with a space between them. */
export function button(area: Page | Locator, text: string): Locator {
  return area.getByRole('button', { name: text.length === 2 ? new RegExp([...text].join('\\s?')) : text });
}
