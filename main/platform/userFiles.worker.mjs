import {
  closeSync,
  fstatSync,
  mkdirSync,
  openSync,
  readdirSync,
  readlinkSync,
  readSync,
  realpathSync,
  statSync,
} from 'node:fs';
import { join } from 'node:path';
import { parentPort } from 'node:worker_threads';

/**
 * Answers what UserFiles asks about one folder of the user, one question after the other. It never uses promises for that:
 * those of all threads share a few helpers, and a drive that no longer answers would hold them for the whole client.
 */

const PIECE_BYTES = 4 * 2 ** 20;
const SIGN_OF_LIFE_MS = 500;
const byName = new Intl.Collator().compare;

/** @typedef {import('./UserFiles').FileDetails} FileDetails */
/** @typedef {import('../../bridge/records').LocalSpaceTreeNode} LocalSpaceTreeNode */
/** @typedef {import('./UserFiles').FoundFile} FoundFile */

let lastSign = 0;

/** Long work tells now and then that it goes on. */
function goesOn() {
  if (Date.now() - lastSign < SIGN_OF_LIFE_MS) return;
  lastSign = Date.now();
  parentPort?.postMessage({});
}

const calls = {
  realpath: (/** @type {string} */ path) => realpathSync.native(path),
  readlink: (/** @type {string} */ path) => readlinkSync(path),
  stat: (/** @type {string} */ path) => detailsOf(statSync(path)),
  makeFolder: (/** @type {string} */ path) => void mkdirSync(path, { recursive: true }),
  tree,
  find,
  read,
};

/**
 * @param {import('node:fs').Stats} found
 * @returns {FileDetails}
 */
function detailsOf(found) {
  const kind = found.isDirectory() ? 'directory' : found.isFile() ? 'file' : 'other';
  return { kind, size: found.size, mtime: found.mtimeMs };
}

/**
 * The files and folders of a folder by name, and those below down to a depth.
 * @param {string} folder
 * @param {number} depth
 * @param {RegExp} ignored
 * @returns {LocalSpaceTreeNode[]}
 */
function tree(folder, depth, ignored) {
  const shown = readdirSync(folder, { withFileTypes: true }).filter(
    (entry) => !ignored.test(entry.name) && (entry.isDirectory() || entry.isFile()),
  );
  goesOn();
  shown.sort((one, other) => byName(one.name, other.name));
  return shown.map((entry) => {
    const node = { name: entry.name, path: join(folder, entry.name) };
    if (entry.isFile()) return { ...node, kind: 'file' };
    // One that may not be read, or is gone by now, spoils nothing for the others.
    const children = depth > 0 ? { children: unlessGone(() => tree(node.path, depth - 1, ignored)) ?? [] } : {};
    return { ...node, kind: 'directory', ...children };
  });
}

/**
 * All files below a folder whose names match, in the same order each time.
 * @param {string} folder
 * @param {{ wanted: RegExp[], ignored: RegExp[], deepest: number }} search
 * @returns {FoundFile[]}
 */
function find(folder, { wanted, ignored, deepest }) {
  /** @type {FoundFile[]} */
  const found = [];
  for (const entry of unlessGone(() => readdirSync(folder, { withFileTypes: true })) ?? []) {
    goesOn(); // also where nothing matches
    const { name } = entry;
    const path = join(folder, name);
    if (ignored.some((pattern) => pattern.test(name))) continue;
    if (entry.isDirectory() && deepest > 0) found.push(...find(path, { wanted, ignored, deepest: deepest - 1 }));
    if (!entry.isFile() || !wanted.some((pattern) => pattern.test(name))) continue;
    const details = unlessGone(() => statSync(path));
    if (details) found.push({ path, name, size: details.size, mtime: details.mtimeMs });
  }
  return found;
}

/**
 * The beginning of a file, at most so many bytes, with its size. The path has no links: what was opened must be what stands
 * there, or somebody has put a link in its place meanwhile.
 * @param {string} path
 * @param {number} most
 */
function read(path, most) {
  if (!statSync(path).isFile()) return undefined; // to open a pipe may take for ever
  const file = openSync(path, 'r');
  try {
    const opened = fstatSync(file);
    if (!standsAt(file, path)) throw new Error(`The file has moved: ${path}`);
    const bytes = Buffer.alloc(Math.min(opened.size, most));
    let length = 0;
    for (;;) {
      const got = readSync(file, bytes, length, Math.min(PIECE_BYTES, bytes.length - length), null);
      if (got === 0) break;
      length += got;
      goesOn();
    }
    return { size: opened.size, bytes: bytes.subarray(0, length) };
  } finally {
    closeSync(file);
  }
}

/**
 * @param {number} file
 * @param {string} path
 */
function standsAt(file, path) {
  if (process.platform === 'linux') return readlinkSync(`/proc/self/fd/${file}`) === path;
  const [opened, there] = [fstatSync(file), statSync(path)];
  // Windows may give an open file another number for its drive.
  return realpathSync.native(path) === path && opened.ino === there.ino;
}

/**
 * @template Value
 * @param {() => Value} look
 */
function unlessGone(look) {
  try {
    return look();
  } catch {
    return undefined; // or out of reach
  }
}

parentPort?.on('message', (/** @type {{ call: keyof typeof calls, args: never[] }} */ { call, args }) => {
  try {
    const answer = /** @type {(...args: never[]) => unknown} */ (calls[call]);
    parentPort?.postMessage({ value: answer(...args) });
  } catch (error) {
    const { message, code } = /** @type {NodeJS.ErrnoException} */ (error);
    parentPort?.postMessage({ error: { message, code } });
  }
});
goesOn();
