import { existsSync, lstatSync, readdirSync, watch } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';

/**
 * Watches a whole folder and tells which folder in it has changed, once that has been quiet for a moment. It looks without
 * promises: those of all threads share a few helpers, and a drive that no longer answers would hold them for the client.
 */

/** @type {{ root: string, debounce: number, retry: number, ignored: RegExp }} */
const { root, debounce, retry, ignored } = workerData;

/** @type {Map<string, NodeJS.Timeout>} */
const pending = new Map();

/**
 * What watches now; nothing while the folder is gone.
 * @type {{ close(): void } | undefined}
 */
let tree = watchTree();

function watchTree() {
  return process.platform === 'linux' ? watchByFolder() : watchWhole();
}

/** @param {{ close(): void }} lost */
function onGone(lost) {
  if (tree !== lost) return;
  tree.close();
  tree = undefined;
  parentPort?.postMessage({ spacePath: root, directoryPath: root });
  setTimeout(awaitReturn, retry);
}

/** A stick or a network drive may come back. */
function awaitReturn() {
  if (!existsSync(root)) return setTimeout(awaitReturn, retry);
  tree = watchTree();
  return scheduleTreeChanged(root);
}

/** @param {string} folder */
function scheduleTreeChanged(folder) {
  clearTimeout(pending.get(folder));
  const send = () => {
    pending.delete(folder);
    if (tree) parentPort?.postMessage({ spacePath: root, directoryPath: folder });
  };
  pending.set(folder, setTimeout(send, debounce));
}

/** The system watches the whole tree. */
function watchWhole() {
  /** @type {{ close(): void }} */
  let whole = { close() {} };
  try {
    const watcher = watch(root, { recursive: true }, (_event, name) => {
      scheduleTreeChanged(name ? dirname(join(root, name)) : root);
    });
    watcher.on('error', () => onGone(whole));
    whole = watcher;
  } catch {
    queueMicrotask(() => onGone(whole));
  }
  return whole;
}

/** Linux watches single folders only: one watcher for each, and new folders are taken in as they appear. */
function watchByFolder() {
  /** @type {Map<string, import('node:fs').FSWatcher>} */
  const folders = new Map();
  const whole = {
    close() {
      for (const watcher of folders.values()) watcher.close();
      folders.clear();
    },
  };

  /** @param {string} folder */
  function add(folder) {
    if (folders.has(folder)) return;
    try {
      const watcher = watch(folder, (event, name) => {
        scheduleTreeChanged(folder);
        if (event === 'rename' && name && !ignored.test(name)) renew(join(folder, name));
      });
      watcher.on('error', () => remove(folder));
      folders.set(folder, watcher);
      for (const entry of readdirSync(folder, { withFileTypes: true })) {
        if (entry.isDirectory() && !ignored.test(entry.name)) add(join(folder, entry.name));
      }
    } catch {
      // Gone again, not readable, or the system watches no more folders.
      remove(folder);
    }
  }

  /**
   * An entry has appeared, or is gone or moved away: a watcher would follow it to its new place.
   * @param {string} path
   */
  function renew(path) {
    remove(path);
    if (isFolder(path)) {
      add(path);
      scheduleTreeChanged(path); // for what was put in before the watcher stood
    } else if (dirname(path) === root && !existsSync(root)) {
      remove(root);
    }
  }

  /** @param {string} folder */
  function remove(folder) {
    if (folder === root) queueMicrotask(() => onGone(whole)); // the first watcher may fail before this tree is the current one
    for (const [path, watcher] of folders) {
      if (path !== folder && !path.startsWith(folder + sep)) continue;
      watcher.close();
      folders.delete(path);
    }
  }

  add(root);
  return whole;
}

/** @param {string} path */
function isFolder(path) {
  try {
    return lstatSync(path).isDirectory();
  } catch {
    return false;
  }
}
