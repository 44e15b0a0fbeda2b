import { spawn } from 'node:child_process';
import { dirname } from 'node:path';
import { fileURLToPath } from 'node:url';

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
 */
export async function runStep(label, command) {
  const finish = showProgress(label);
  const { code, output } = await run(command);
  finish(code === 0);
  if (code !== 0) stop(`${output}\nThis failed: ${command.file} ${command.arguments.join(' ')}`);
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
      shell: process.platform === 'win32' && !command.file.endsWith('.exe'),
    });
    child.stdout.on('data', (part) => parts.push(part));
    child.stderr.on('data', (part) => parts.push(part));
    child.on('error', (error) => resolve({ code: 1, output: error.message }));
    child.on('close', (code) => resolve({ code: code ?? 1, output: Buffer.concat(parts).toString().trim() }));
  });
}

/**
 * A line that counts the seconds; where lines can't be rewritten, a new one now and then.
 * @param {string} label
 * @returns {(worked: boolean) => void}
 */
function showProgress(label) {
  const start = Date.now();
  const seconds = () => `${Math.round((Date.now() - start) / 1000)} s`;
  const { isTTY } = process.stdout;
  /** @param {string} end */
  const show = (end) => (isTTY ? process.stdout.write(`\r\x1b[K${label} … ${end}`) : console.log(`${label} … ${end}`));
  show('');
  const timer = setInterval(() => show(seconds()), isTTY ? 1000 : 15_000);
  return (worked) => {
    clearInterval(timer);
    show(`${worked ? 'done' : 'failed'} after ${seconds()}`);
    if (isTTY) process.stdout.write('\n');
  };
}
