import { existsSync, watch } from 'node:fs';
import { lstat, readdir } from 'node:fs/promises';
import { dirname, join, sep } from 'node:path';
import { parentPort, workerData } from 'node:worker_threads';

/**
 * Watches whole folders and tells which folder in them has changed, once it has been quiet for a moment. It takes the
 * list of roots as a message, again whenever that changes.
 */

/** @type {{ debounce: number, retry: number, ignored: RegExp }} */
const { debounce, retry, ignored } = workerData;

/** @type {Map<string, { close(): void }>} */
const watched = new Map();

/**
 * The roots that can't be watched now. A stick or a network drive may come back.
 * @type {Map<string, NodeJS.Timeout>}
 */
const absent = new Map();

/** @type {Map<string, NodeJS.Timeout>} */
const pending = new Map();

parentPort?.on('message', (/** @type {string[]} */ roots) => {
  for (const [root, tree] of watched) {
    if (roots.includes(root)) continue;
    watched.delete(root);
    tree.close();
  }
  for (const timer of absent.values()) clearTimeout(timer);
  absent.clear();
  for (const root of roots) {
    if (!watched.has(root)) watchRoot(root);
  }
});

/** @param {string} root */
function watchRoot(root) {
  /** @param {string} folder */
  const onChange = (folder) => watched.get(root) === tree && scheduleTreeChanged(root, folder);
  const onGone = () => {
    if (watched.get(root) !== tree) return;
    watched.delete(root);
    tree.close();
    parentPort?.postMessage({ spacePath: root, directoryPath: root });
    awaitReturn(root);
  };
  const tree =
    process.platform === 'linux' ? watchByFolder(root, onChange, onGone) : watchWhole(root, onChange, onGone);
  watched.set(root, tree);
}

/** @param {string} root */
function awaitReturn(root) {
  const look = () => {
    if (!existsSync(root)) return awaitReturn(root);
    absent.delete(root);
    watchRoot(root);
    scheduleTreeChanged(root, root);
  };
  absent.set(root, setTimeout(look, retry));
}

/**
 * @param {string} root
 * @param {string} folder
 */
function scheduleTreeChanged(root, folder) {
  const key = `${root}\0${folder}`;
  clearTimeout(pending.get(key));
  const send = () => {
    pending.delete(key);
    if (watched.has(root)) parentPort?.postMessage({ spacePath: root, directoryPath: folder });
  };
  pending.set(key, setTimeout(send, debounce));
}

/**
 * The system watches the whole tree.
 * @param {string} root
 * @param {(folder: string) => void} onChange
 * @param {() => void} onGone
 */
function watchWhole(root, onChange, onGone) {
  try {
    const watcher = watch(root, { recursive: true }, (_event, name) => {
      onChange(name ? dirname(join(root, name)) : root);
    });
    watcher.on('error', onGone);
    return watcher;
  } catch {
    queueMicrotask(onGone);
    return { close() {} };
  }
}

/**
 * Linux watches single folders only: one watcher for each, and new folders are taken in as they appear.
 * @param {string} root
 * @param {(folder: string) => void} onChange
 * @param {() => void} onGone
 */
function watchByFolder(root, onChange, onGone) {
  /** @type {Map<string, import('node:fs').FSWatcher>} */
  const folders = new Map();
  let closed = false;

  /** @param {string} folder */
  async function add(folder) {
    if (closed || folders.has(folder)) return;
    try {
      const watcher = watch(folder, (event, name) => {
        onChange(folder);
        if (event === 'rename' && name && !ignored.test(name)) void renew(join(folder, name));
      });
      watcher.on('error', () => remove(folder));
      folders.set(folder, watcher);
      // One after the other: thousands of folders at once would only wait for the same disk.
      for (const entry of await readdir(folder, { withFileTypes: true })) {
        if (entry.isDirectory() && !ignored.test(entry.name)) await add(join(folder, entry.name));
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
  async function renew(path) {
    remove(path);
    if (await isFolder(path)) {
      await add(path);
      onChange(path); // for what was put in before the watcher stood
    } else if (dirname(path) === root && !existsSync(root)) {
      remove(root);
    }
  }

  /** @param {string} folder */
  function remove(folder) {
    if (folder === root) queueMicrotask(onGone); // also when the first watcher fails, before the caller has this tree
    if (!folders.has(folder)) return;
    for (const [path, watcher] of folders) {
      if (path !== folder && !path.startsWith(folder + sep)) continue;
      watcher.close();
      folders.delete(path);
    }
  }

  void add(root);
  return {
    close() {
      closed = true;
      for (const watcher of folders.values()) watcher.close();
      folders.clear();
    },
  };
}

/** @param {string} path */
function isFolder(path) {
  return lstat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
}
