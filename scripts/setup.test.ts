/*
 * Runs setUp in a child Node process inside a temporary project that holds a copy of scripts/lib,
 * a lock file with one package and a small npm script. What happens in the child reaches the tests
 * through its exit code, its output and files in that folder: "calls" grows by one letter per
 * installation, and "helper" holds a process id. Environment variables choose the case, so each
 * test just starts the project with other variables and looks at what is left.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { cpSync, existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';

/** A fresh clone in a folder with a blank and Chinese letters, whose one package an own `npm` installs. */
let folder: string;
const lock = JSON.stringify({ packages: { '': {}, 'node_modules/one': { version: '1.0.0' } } });

/**
 * The version is replaced before the dynamic import, so that code run while setup.mjs loads sees
 * it too. "ready" appears only if setUp returns.
 */
const START = `
  const { VERSION } = process.env;
  if (VERSION) Object.defineProperty(process, 'versions', { value: { ...process.versions, node: VERSION } });
  const { setUp } = await import('./scripts/lib/setup.mjs');
  await setUp();
  console.log('ready');`;
/**
 * FAILURE ends it before the installed lock is written. SLOW leaves that lock without the
 * package's folder, and the running helper keeps this process from ending, like an installation
 * stopped halfway.
 */
const NPM = `
  import { appendFileSync, mkdirSync, writeFileSync } from 'node:fs';
  import { spawn } from 'node:child_process';
  appendFileSync('calls', 'x');
  if (process.env.FAILURE) {
    console.error(process.env.FAILURE);
    process.exit(1);
  }
  writeFileSync('node_modules/.package-lock.json', ${JSON.stringify(lock)});
  if (process.env.SLOW) {
    const helper = spawn(process.execPath, ['-e', 'setInterval(() => {}, 1000)']);
    writeFileSync('helper', String(helper.pid));
  } else {
    mkdirSync('node_modules/one', { recursive: true });
    writeFileSync('node_modules/one/package.json', '{}');
  }`;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), '新 项目-'));
  // The source path is relative, so the tests must run from the project's folder.
  cpSync('scripts/lib', join(folder, 'scripts/lib'), { recursive: true });
  mkdirSync(join(folder, 'node_modules'));
  for (const [name, text] of Object.entries({ 'package-lock.json': lock, 'start.mjs': START, 'npm.mjs': NPM })) {
    writeFileSync(join(folder, name), text);
  }
  return () => rmSync(folder, { recursive: true, force: true });
});

function begin(env: NodeJS.ProcessEnv = {}): ChildProcess {
  // CHROMIUM names the running Node, a file that exists, so no browser is needed. A test's own
  // variables are spread last and win over these.
  const own = { CHROMIUM: process.execPath, npm_execpath: join(folder, 'npm.mjs') };
  return spawn(process.execPath, ['start.mjs'], { cwd: folder, env: { ...process.env, ...own, ...env } });
}

async function start(env?: NodeJS.ProcessEnv): Promise<{ code: number; output: string }> {
  const child = begin(env);
  let output = '';
  for (const stream of [child.stdout!, child.stderr!]) stream.on('data', (part) => (output += part));
  // "close" comes after both streams have ended, while "exit" could come before the last output.
  const [code] = await once(child, 'close');
  return { code, output };
}

const calls = () => (existsSync(join(folder, 'calls')) ? readFileSync(join(folder, 'calls'), 'utf8').length : 0);
const isRunning = (pid: number) => {
  try {
    // Signal 0 sends nothing and throws if there is no such process.
    return process.kill(pid, 0);
  } catch {
    return false;
  }
};

test('packages are installed once, and again when the folder of one is missing', async () => {
  expect((await start()).output).toContain('ready');
  await start();
  expect(calls()).toBe(1);
  // The installed lock stays and still matches, so only the missing folder can tell that an
  // installation is due.
  rmSync(join(folder, 'node_modules/one'), { recursive: true });
  expect((await start()).code).toBe(0);
  expect(calls()).toBe(2);
});

test('whoever breaks the installation off ends all of it, and the next start completes it', async () => {
  const child = begin({ SLOW: '1' });
  // Reading throws until the file exists, and it may be empty for a moment, hence the wait for a
  // digit.
  await vi.waitFor(() => expect(readFileSync(join(folder, 'helper'), 'utf8')).toMatch(/\d/));
  const helper = Number(readFileSync(join(folder, 'helper'), 'utf8'));
  // The signal goes to the start process alone, not to a group as from a terminal, so the helper,
  // two processes below, ends only if setUp sees to it.
  child.kill('SIGINT');
  await once(child, 'close');
  await vi.waitFor(() => expect(isRunning(helper)).toBe(false));
  expect((await start()).output).toContain('ready');
});

// 21.7.3 is refused although it is above 20.19.0, so one lower limit would not do. A refusal
// leaves exit code 1 and no call of npm.
test.each([
  ['20.18.3', false],
  ['20.19.0', true],
  ['21.7.3', false],
  ['22.11.0', false],
  ['22.12.0', true],
  ['24.1.0', true],
])('Node %s starts: %s', async (VERSION, starts) => {
  const { code, output } = await start({ VERSION });
  expect([code, calls()]).toEqual(starts ? [0, 1] : [1, 0]);
  expect(output).toMatch(starts ? /ready/ : /^This needs Node 20\.19, or 22\.12 and later[^\n]*\n$/);
});

test('a browser that is not there is told in one sentence, before anything is installed', async () => {
  const { code, output } = await start({ CHROMIUM: '/none/chromium' });
  expect([code, calls(), output.trim().split('\n')]).toEqual([1, 0, [expect.stringContaining('/none/chromium')]]);
});

test.each([
  ['npm warn tar TAR_ENTRY_ERROR ENOSPC: no space left on device, write', /^There is no disk space left in \S.+$/],
  [
    'request to https://a.b/c failed, reason: getaddrinfo EAI_AGAIN a.b',
    /^The network .+ \(getaddrinfo EAI_AGAIN a\.b\)/,
  ],
  ['npm error code E403', /^npm error code E403$/],
])('an installation that ends with "%s" says why, and the next one completes it', async (FAILURE, reason) => {
  const { code, output } = await start({ FAILURE, HOME: '/none' });
  // The first line besides the progress has to be the reason; one that is not recognised, as E403,
  // is passed on unchanged.
  const said = output.split('\n').filter((line) => !line.startsWith('Installing'));
  expect([code, said[0]]).toEqual([1, expect.stringMatching(reason)]);
  expect((await start()).output).toContain('ready');
});

test('who may not write to the project has what is built among his own files', async () => {
  writeFileSync(join(folder, 'dist'), ''); // root may write everywhere, but not there
  mkdirSync(join(folder, 'main'));
  const XDG_CACHE_HOME = join(folder, 'caches');
  // The second start has to cope with the folder that the first one made.
  for (const _ of ['first', 'second']) expect((await start({ XDG_CACHE_HOME })).output).toContain('ready');
  const [own = ''] = readdirSync(join(XDG_CACHE_HOME, 'movara'));
  expect(readdirSync(join(XDG_CACHE_HOME, 'movara', own)).sort()).toEqual(['main', 'node_modules', 'python']);
  expect(existsSync(join(folder, 'python'))).toBe(false);
});
