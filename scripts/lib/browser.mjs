import { existsSync, readFileSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { delimiter, join } from 'node:path';
import { stop } from './console.mjs';

/** Chromium comes last: Ubuntu has it as a snap, which reaches few folders. */
const NAMES = [
  'google-chrome-stable',
  'google-chrome',
  'chrome',
  'microsoft-edge-stable',
  'microsoft-edge',
  'msedge',
  'chromium',
  'chromium-browser',
];

/**
 * The program file of an installed Chromium, Chrome or Edge: the one that the setting CHROMIUM names, else the first
 * on PATH, else one in the usual places.
 * @returns {string | undefined}
 */
export function findBrowser() {
  const chosen = process.env.CHROMIUM;
  if (chosen) {
    if (existsSync(chosen)) return chosen;
    stop(`The setting CHROMIUM names a browser that is not there: ${chosen}`);
  }
  return [...onPath(), ...usualPlaces()].find((file) => existsSync(file) && !isStub(file));
}

/**
 * Ubuntu has a script in the place of Chromium that only asks for the snap, as long as that is missing.
 * @param {string} file
 */
function isStub(file) {
  if (existsSync('/snap/bin/chromium') || !file.includes('chromium') || statSync(file).size > 10_000) return false;
  return /snap install|\/snap\/bin/.test(readFileSync(file, 'utf8'));
}

function onPath() {
  const ending = process.platform === 'win32' ? '.exe' : '';
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean);
  return NAMES.flatMap((name) => folders.map((folder) => join(folder, name + ending)));
}

function usualPlaces() {
  if (process.platform === 'darwin') {
    const programs = ['Chromium', 'Google Chrome', 'Microsoft Edge'];
    return programs.flatMap((name) =>
      ['/Applications', join(homedir(), 'Applications')].map((folder) =>
        join(folder, `${name}.app`, 'Contents', 'MacOS', name),
      ),
    );
  }
  if (process.platform === 'win32') {
    const { LOCALAPPDATA, ProgramFiles, 'ProgramFiles(x86)': ProgramFiles86 } = process.env;
    const folders = [ProgramFiles, ProgramFiles86, LOCALAPPDATA].filter((folder) => folder !== undefined);
    return [
      ['Chromium', 'Application', 'chrome.exe'],
      ['Google', 'Chrome', 'Application', 'chrome.exe'],
      ['Microsoft', 'Edge', 'Application', 'msedge.exe'],
    ].flatMap((place) => folders.map((folder) => join(folder, ...place)));
  }
  return [
    '/opt/google/chrome/chrome',
    '/opt/microsoft/msedge/msedge',
    '/usr/bin/chromium',
    '/usr/lib/chromium/chromium',
    '/snap/bin/chromium',
  ];
}
