import { readdirSync, statSync } from 'node:fs';
import path from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';

/**
 * Looks through a folder for files and ends with the list of them, in the same order each time. Reads without promises:
 * those of all threads share a few helpers, and a lost network drive would hold them for the whole client.
 */

/** @type {{ root: string, wanted: RegExp[], ignored: RegExp, runsFolder: string, deepest: number }} */
const { root, wanted, ignored, runsFolder, deepest } = workerData;

/** @type {import('./scanFiles').FileCandidate[]} */
const found = [];

/**
 * @param {string} folder
 * @param {number} depth
 */
function visit(folder, depth) {
  for (const entry of unlessGone(() => readdirSync(folder, { withFileTypes: true })) ?? []) {
    const { name } = entry;
    const full = path.join(folder, name);
    if (ignored.test(name) || name === runsFolder) continue; // what a run has made must not start the next one
    if (entry.isDirectory() && depth < deepest) visit(full, depth + 1);
    if (!entry.isFile() || !wanted.some((pattern) => pattern.test(name))) continue;
    const details = unlessGone(() => statSync(full));
    if (details) found.push({ path: full, name, size: details.size, mtime: details.mtimeMs });
  }
}

/**
 * @template Value
 * @param {() => Value} read
 */
function unlessGone(read) {
  try {
    return read();
  } catch {
    return undefined; // or out of reach
  }
}

visit(root, 0);
parentPort?.postMessage(found);
