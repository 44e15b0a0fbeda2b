import { spawnSync } from 'node:child_process';
import {
  accessSync,
  constants,
  existsSync,
  mkdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { findBrowser } from './browser.mjs';
import { freeBytes, projectFolder, runStep, stop } from './console.mjs';
import { linkSources, ownFolder } from './ownFolder.mjs';

/**
 * Makes a fresh clone ready to run, and costs a few milliseconds where it is. Everything here works without packages.
 * Afterwards CHROMIUM names the browser, for the client and the tests alike.
 */
export async function setUp() {
  requireNode();
  process.env.CHROMIUM = findBrowser() ?? (await installBrowser());
  await installPackages();
  try {
    linkSources();
  } catch (error) {
    stop(`Nothing can be written to ${ownFolder}: ${/** @type {Error} */ (error).message}`);
  }
  try {
    linkPython();
  } catch (error) {
    console.log(`Agents can run no Python scripts here: ${/** @type {Error} */ (error).message}`);
  }
}

function requireNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)) return;
  stop(`This needs Node 20.19, or 22.12 and later; here runs ${process.version}. Get one from https://nodejs.org`);
}

export async function installPackages() {
  if (packagesMatchLock()) return;
  requireRoom();
  const npm = process.env.npm_execpath;
  // Without a network npm would wait a minute for its next try.
  const retries = ['--fetch-retry-mintimeout=1000', '--fetch-retry-maxtimeout=10000'];
  const arguments_ = ['ci', '--no-audit', '--no-fund', ...retries];
  const command = npm
    ? { file: process.execPath, arguments: [npm, ...arguments_] }
    : { file: 'npm', arguments: arguments_ };
  await runStep('Installing packages (half a minute the first time)', command, 'the network is slow or missing');
}

/** With what npm keeps of its downloads. */
const ROOM_GB = 1.5;

/** npm would try for minutes, and then show a stack trace. */
function requireRoom() {
  try {
    accessSync(projectFolder, constants.W_OK);
  } catch {
    stop(`Packages can't be installed: this folder is read-only for you. ${projectFolder}`);
  }
  const free = freeBytes(projectFolder) / 1e9;
  if (free < ROOM_GB) stop(`The packages need ${ROOM_GB} GB of disk space; ${free.toFixed(1)} GB are free.`);
}

/** Whether every package of the lock is installed in its version; what the lock doesn't name does no harm. */
function packagesMatchLock() {
  const installedFile = join(projectFolder, 'node_modules', '.package-lock.json');
  if (!existsSync(installedFile)) return false;
  const wanted = packagesOf(join(projectFolder, 'package-lock.json'));
  const installed = packagesOf(installedFile);
  return Object.entries(wanted).every(([path, entry]) => {
    if (path === '' || !isNeeded(entry)) return true;
    // An installation that was broken off may have left a complete list beside missing folders.
    return installed[path]?.version === entry.version && existsSync(join(projectFolder, path, 'package.json'));
  });
}

/**
 * Only optional packages of other systems may be missing, and what these need.
 * @param {LockEntry} entry
 */
function isNeeded({ optional, os, cpu, libc }) {
  if (!optional) return true;
  /** @param {string[] | undefined} names @param {string} own */
  const fits = (names, own) => names === undefined || names.includes(own);
  const isMusl = existsSync('/etc/alpine-release');
  return (
    Boolean(os && cpu) && fits(os, process.platform) && fits(cpu, process.arch) && fits(libc, isMusl ? 'musl' : 'glibc')
  );
}

/** @typedef {{ version?: string, optional?: boolean, os?: string[], cpu?: string[], libc?: string[] }} LockEntry */

/**
 * @param {string} lockFile
 * @returns {Record<string, LockEntry>}
 */
function packagesOf(lockFile) {
  return JSON.parse(readFileSync(lockFile, 'utf8')).packages;
}

async function installBrowser() {
  if (isDebian() && process.getuid?.() === 0) {
    const environment = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
    await runStep('Looking up Debian packages', { file: 'apt-get', arguments: ['update'], environment });
    // The font lets a bare system show Chinese texts.
    const packages = ['chromium', 'fonts-wqy-microhei'];
    await runStep('Installing Chromium (a minute or two)', {
      file: 'apt-get',
      arguments: ['install', '--yes', '--no-install-recommends', ...packages],
      environment,
    });
    const browser = findBrowser();
    if (browser) return browser;
  }
  return stop(`No Chromium, Chrome or Edge found. ${howToInstall()}
If there is one in a place of its own, name its program file: CHROMIUM=/path/to/chromium npm start`);
}

function howToInstall() {
  if (process.platform === 'darwin') return 'Type: brew install --cask google-chrome';
  if (process.platform === 'win32') return 'Type: winget install Google.Chrome';
  if (isDebian()) return 'Type: sudo apt-get install chromium';
  if (existsSync('/usr/bin/snap')) return 'Get the .deb package of Chrome: https://www.google.com/chrome';
  if (existsSync('/usr/bin/dnf')) return 'Type: sudo dnf install chromium';
  if (existsSync('/usr/bin/pacman')) return 'Type: sudo pacman -S chromium';
  return 'Install one with the package manager of your system.';
}

/** Ubuntu's package of that name only points to its other package manager. */
function isDebian() {
  const release = existsSync('/etc/os-release') ? readFileSync('/etc/os-release', 'utf8') : '';
  return existsSync('/usr/bin/apt-get') && /^ID=("?)debian\1$/m.test(release);
}

/** The system's interpreter takes the place of the one that an installed client has beside it, in `python/`. */
function linkPython() {
  const windows = process.platform === 'win32';
  const link = join(ownFolder, 'python', ...(windows ? ['python.exe'] : ['bin', 'python3']));
  if (existsSync(link)) return;
  const question = ['-c', 'import sys; print(sys.executable)'];
  const answer = spawnSync(windows ? 'python' : 'python3', question, { encoding: 'utf8' });
  const interpreter = answer.status === 0 ? answer.stdout.trim() : '';
  if (!interpreter) {
    console.log('No Python found: agents can run no Python scripts here until there is one on PATH.');
    return;
  }
  if (windows) {
    // The program needs the libraries beside it, and a junction to a folder needs no special right.
    rmSync(join(ownFolder, 'python'), { recursive: true, force: true });
    symlinkSync(dirname(interpreter), join(ownFolder, 'python'), 'junction');
  } else {
    mkdirSync(dirname(link), { recursive: true });
    rmSync(link, { force: true });
    // A link to the program would not see the packages of a virtual environment.
    writeFileSync(link, '#!/bin/sh\nexec python3 "$@"\n', { mode: 0o755 });
  }
}
