import { readdir, realpath, stat } from 'node:fs/promises';
import path from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';

/** Looks through a folder for files and ends with the list of them. */

/** @type {{ root: string, wanted: RegExp[], ignored: RegExp, runsFolder: string, deepest: number }} */
const { root, wanted, ignored, runsFolder, deepest } = workerData;

const ASKED_AT_ONCE = 100;

/** @type {import('./scanFiles').FileCandidate[]} */
const found = [];
/** @type {Set<string>} */
const seen = new Set();

/**
 * @param {string} folder
 * @param {number} depth
 * @returns {Promise<void>}
 */
async function visit(folder, depth) {
  const real = await realpath(folder).catch(() => folder);
  if (seen.has(real)) return;
  seen.add(real);
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  // What a run has made must not start the next one.
  const shown = entries.filter(({ name }) => !ignored.test(name) && name !== runsFolder);
  const files = shown.filter((entry) => entry.isFile() && wanted.some((pattern) => pattern.test(entry.name)));
  for (let at = 0; at < files.length; at += ASKED_AT_ONCE) {
    await Promise.all(files.slice(at, at + ASKED_AT_ONCE).map(({ name }) => describe(folder, name)));
  }
  if (depth === deepest) return;
  for (const entry of shown) if (entry.isDirectory()) await visit(path.join(folder, entry.name), depth + 1);
}

/**
 * @param {string} folder
 * @param {string} name
 */
async function describe(folder, name) {
  const full = path.join(folder, name);
  const details = await stat(full).catch(() => undefined);
  if (details) found.push({ path: full, name, size: details.size, mtime: details.mtimeMs });
}

await visit(root, 0);
parentPort?.postMessage(found);
