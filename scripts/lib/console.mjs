import { spawn } from 'node:child_process';
import { existsSync, statfsSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';

const isWindows = process.platform === 'win32';
export const projectFolder = dirname(dirname(dirname(fileURLToPath(import.meta.url))));

/**
 * Ends the command with a sentence for its user.
 * @param {string} message
 * @returns {never}
 */
export function stop(message) {
  console.error(message);
  process.exit(1);
}

/**
 * Runs a long command, shows how long it is taking, and keeps its output to itself unless it fails.
 * @param {string} label
 * @param {{ file: string, arguments: string[], environment?: NodeJS.ProcessEnv }} command
 * @param {string} [hint] what may be the reason when it takes long
 */
export async function runStep(label, command, hint) {
  const finish = showProgress(label, hint);
  const { code, output } = await run(command);
  finish(code === 0);
  if (code === 0) return;
  const places = [projectFolder, homedir(), tmpdir()].filter(existsSync); // users of services have no home
  const [fullest = projectFolder] = places.sort((a, b) => freeBytes(a) - freeBytes(b));
  // On a full disk npm and its like show hundreds of lines, or none, as they can't write their own log.
  if (/ENOSPC|no space left/i.test(output) || freeBytes(fullest) < NEARLY_NOTHING) {
    stop(`There is no disk space left in ${fullest}. Free some, and start again.`);
  }
  const [lost] = NO_NETWORK.exec(output) ?? [];
  if (lost) stop(`The network is missing, or lets nothing through (${lost}). Start again when it is back.`);
  stop(`${output}\nThis failed: ${command.file} ${command.arguments.join(' ')}`);
}

const NEARLY_NOTHING = 5e6;
const NO_NETWORK =
  /(getaddrinfo|connect) E[A-Z_]+ [\w.:-]+|\b(ECONNRESET|ENETUNREACH|ETIMEDOUT|ERR_SOCKET_TIMEOUT)\b|Temporary failure resolving [^\n]+/;

/** @param {string} folder */
export function freeBytes(folder) {
  const { bavail, bsize } = statfsSync(folder);
  return bavail * bsize;
}

/**
 * @param {{ file: string, arguments: string[], environment?: NodeJS.ProcessEnv }} command
 * @returns {Promise<{ code: number, output: string }>}
 */
export function run(command) {
  return new Promise((resolve) => {
    /** @type {Buffer[]} */
    const parts = [];
    const child = spawn(command.file, command.arguments, {
      cwd: projectFolder,
      env: command.environment ?? process.env,
      stdio: ['ignore', 'pipe', 'pipe'],
      // On Windows npm and its like are scripts, which only a shell starts.
      shell: isWindows && !command.file.endsWith('.exe'),
      detached: !isWindows, // with a group of its own, which ends as a whole
    });
    const release = endBefore(child);
    child.stdout.on('data', (part) => parts.push(part));
    child.stderr.on('data', (part) => parts.push(part));
    child.on('error', (error) => resolve({ code: 1, output: error.message }));
    child.on('close', (code) => {
      release();
      resolve({ code: code ?? 1, output: Buffer.concat(parts).toString().trim() });
    });
  });
}

/** Then a step takes longer than its label says. */
const LONG_MS = 60_000;
const SIGNALS = /** @type {const} */ (['SIGINT', 'SIGTERM', 'SIGHUP']);
/** npm would go on for half a minute, and the next start mends what it leaves. */
const PATIENCE_MS = 1000;
let isStopping = false;

/**
 * Whoever presses Ctrl+C gets the prompt back once the command has ended: left alone, an installation would go on behind the
 * next one.
 * @param {import('node:child_process').ChildProcess} child
 */
function endBefore(child) {
  const starter = process.ppid;
  /** @param {NodeJS.Signals} signal */
  const end = (signal) => {
    if (child.pid === undefined) return;
    try {
      if (isWindows) child.kill(signal);
      else process.kill(-child.pid, signal);
    } catch {
      // it has just ended
    }
  };
  const stopBoth = () => {
    if (isStopping) return;
    isStopping = true;
    process.stdout.write(' stopping …');
    end('SIGTERM');
    setTimeout(end, PATIENCE_MS, 'SIGKILL').unref();
    child.once('close', () => {
      console.log('');
      process.exit(130);
    });
  };
  for (const signal of SIGNALS) process.on(signal, stopBoth);
  // npm passes a signal on to its shell, which ends without telling this process.
  const watch = setInterval(() => process.ppid !== starter && stopBoth(), 500);
  return () => {
    clearInterval(watch);
    for (const signal of SIGNALS) process.off(signal, stopBoth);
  };
}

/**
 * A line that counts the seconds; where lines can't be rewritten, a new one now and then.
 * @param {string} label
 * @param {string} hint
 * @returns {(worked: boolean) => void}
 */
function showProgress(label, hint = '') {
  const start = Date.now();
  const seconds = () => `${Math.round((Date.now() - start) / 1000)} s`;
  const reason = () => (hint && Date.now() - start > LONG_MS ? ` (${hint})` : '');
  const { isTTY } = process.stdout;
  /** @param {string} end */
  const show = (end) => (isTTY ? process.stdout.write(`\r\x1b[K${label} … ${end}`) : console.log(`${label} … ${end}`));
  show('');
  const timer = setInterval(() => isStopping || show(seconds() + reason()), isTTY ? 1000 : 15_000);
  return (worked) => {
    clearInterval(timer);
    show(`${worked ? 'done' : 'failed'} after ${seconds()}`);
    if (isTTY) process.stdout.write('\n');
  };
}
