import { createHash } from 'node:crypto';
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { projectFolder, runStep } from './console.mjs';
import { ownFolder } from './ownFolder.mjs';

export const distFolder = join(ownFolder, 'dist');

const sampleServer = ['sample-server', 'bridge', 'renderer/contracts', 'renderer/kernel'];

/** The parts of dist/, each with the files and folders that it is made from. */
const parts = {
  main: ['main', 'bridge'],
  'sample-server': sampleServer,
  'sample-server-en': [...sampleServer, 'scripts/lib/english.mjs'],
  pages: ['renderer', 'bridge'],
};

/** @typedef {keyof typeof parts} Part */

/** The sample server in English is built for those alone who ask for it. */
const usual = /** @type {Part[]} */ (Object.keys(parts).filter((part) => part !== 'sample-server-en'));

/** Builds what has changed since the last time, in a process of its own, so that the client doesn't carry the bundler. */
export async function buildWhatChanged(only = usual) {
  const changed = changedParts(only);
  if (changed.length === 0) return;
  const build = join(projectFolder, 'scripts', 'build.mjs');
  await runStep(`Building ${changed.join(', ')}`, { file: process.execPath, arguments: [build, ...changed] });
}

/** @returns {Part[]} */
export function changedParts(only = usual) {
  return only.filter((part) => {
    const file = inputsFile(join(distFolder, part));
    return !existsSync(file) || readFileSync(file, 'utf8') !== hashOfInputs(part);
  });
}

/**
 * Each built part remembers what it was made from.
 * @param {string} folder
 */
export const inputsFile = (folder) => join(folder, '.inputs');

/** @param {Part} part */
export function hashOfInputs(part) {
  const hash = createHash('sha1');
  for (const file of ['package-lock.json', 'scripts/build.mjs', ...parts[part].flatMap(filesIn)]) {
    hash
      .update(`${file}\0`)
      .update(readFileSync(join(projectFolder, file)))
      .update('\0');
  }
  return hash.digest('hex');
}

/**
 * @param {string} folder
 * @returns {string[]}
 */
function filesIn(folder) {
  if (!existsSync(join(projectFolder, folder))) return [];
  if (statSync(join(projectFolder, folder)).isFile()) return [folder];
  return readdirSync(join(projectFolder, folder), { withFileTypes: true })
    .sort((a, b) => (a.name < b.name ? -1 : 1))
    .flatMap((entry) => {
      const path = `${folder}/${entry.name}`;
      if (entry.isDirectory()) return filesIn(path);
      return /\.(test|bench)\.tsx?$/.test(entry.name) ? [] : [path];
    });
}
