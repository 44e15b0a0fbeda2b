import { existsSync, mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { Worker } from 'node:worker_threads';
import { distFolder } from './build.mjs';
import { stop } from './console.mjs';

/** Whether windows can be shown, or nobody wants to see them. */
export function hasDisplay() {
  const { DISPLAY, WAYLAND_DISPLAY } = process.env;
  return process.platform !== 'linux' || Boolean(DISPLAY || WAYLAND_DISPLAY) || process.argv.includes('--headless');
}

/** Asked before any set-up: nobody should wait for an installation to learn this. */
export function requireDisplay() {
  if (hasDisplay()) return;
  const command = process.env.npm_lifecycle_event ?? 'start';
  stop(`No display found. Start it in a desktop session, or without windows: npm run ${command} -- --headless`);
}

/**
 * Runs the built client in this process, which ends when the client ends. It reads the flags of the command line.
 * @param {string[]} [flags] put before those that the user gave, which so win
 */
export async function startClient(flags = []) {
  process.setSourceMapsEnabled(true);
  endWithStarter();
  process.argv.splice(2, 0, ...flags);
  await import(pathToFileURL(join(distFolder, 'main', 'start.js')).href);
}

/** npm passes a signal on to its shell, which ends without telling this process. */
function endWithStarter() {
  const starter = process.ppid;
  setInterval(() => {
    if (process.ppid !== starter) process.kill(process.pid, 'SIGTERM');
  }, 500).unref();
}

/**
 * Starts the sample server with its company's data on a thread of its own, which ends with this process.
 * @param {object} [options]
 * @param {string} [options.people] how many work in the larger organisation, in place of 3000
 * @param {string} [options.host] the address of this machine at which it answers others, too
 * @param {'sample-server' | 'sample-server-en'} [options.part] whose data are in Chinese or in English
 * @returns {Promise<string>} its address
 */
export function startSampleServer({ people, host, part = 'sample-server' } = {}) {
  const server = new Worker(join(distFolder, part, 'index.js'), {
    argv: ['--seed', 'demo', ...(people ? ['--people', people] : []), ...(host ? ['--host', host] : [])],
    stdout: true,
  });
  return new Promise((resolve, reject) => {
    server.on('error', reject);
    server.stdout.on('data', (text) => {
      const address = /http:\S+/.exec(text)?.[0];
      if (address) resolve(address);
    });
  });
}

/** The sample server forgets everything when it ends, so the client's folder lasts no longer. */
export function temporaryUserData() {
  const folder = mkdtempSync(join(tmpdir(), 'movara-demo-'));
  process.on('exit', () => {
    const options = { recursive: true, force: true, maxRetries: 10, retryDelay: 100 };
    // A browser from a snap has its profile among its own files.
    const profiles = join(homedir(), 'snap', 'chromium', 'common', 'movara');
    const names = existsSync(profiles) ? readdirSync(profiles) : [];
    const own = names.filter((name) => name.startsWith(`${basename(folder)}-`)).map((name) => join(profiles, name));
    for (const place of [folder, ...own]) {
      try {
        rmSync(place, options);
      } catch (error) {
        console.error(String(error)); // thrown here, it would keep the process from ending
      }
    }
  });
  return folder;
}
