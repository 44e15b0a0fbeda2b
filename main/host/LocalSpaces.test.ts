/*
 * Covers the registered local folders from settings to watcher, on a real disk. The first part
 * checks how the settings store cleans the list of spaces and handles its keys. The second
 * registers one folder and checks what can be listed and read in it, and what is refused. The last
 * tests follow changes: they first wait until a folder is really being watched, then change files
 * and look at the collected notices.
 */
import { execFileSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, realpathSync, rmSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { rename } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { LocalSpaceTreeChange } from '../../bridge/records';
import { testFiles } from '../agent/testHost';
import { MAX_PREVIEW_BYTES, TREE_CHANGE_DEBOUNCE_MS } from '../limits';
import { KeyValueStore } from '../platform/keyValueStore';
import { LocalSpaces } from './LocalSpaces';
import { SettingsStore } from './SettingsStore';

/**
 * The temporary folder may lie behind a link, as on macOS, and the tests compare full paths.
 */
const base = realpathSync(mkdtempSync(join(tmpdir(), 'movara-spaces-')));
afterAll(() => rmSync(base, { recursive: true }));

let folder: string;
let settings: SettingsStore;

beforeEach(() => {
  folder = mkdtempSync(join(base, 'run-'));
  // A plain file where the first candidate needs a folder, so that one can't be made and the
  // second has to serve.
  writeFileSync(join(folder, 'file'), '');
  settings = new SettingsStore(new KeyValueStore(join(folder, 'settings.json')), [
    join(folder, 'file', 'no-folder'),
    join(folder, 'second'),
  ]);
});

describe('the registered spaces', () => {
  test('a fresh client has one in the first folder that can be made', () => {
    const [space] = settings.ensureLocalSpaces();
    expect(space).toEqual({ id: 'default-local-space', name: '本地空间', path: join(folder, 'second') });
  });

  test('an older working folder becomes the first space', () => {
    // This setting wins over the candidate folders, and the last part of its path becomes the
    // name.
    settings.set('workspace_dir', join(folder, 'work'));
    expect(settings.ensureLocalSpaces()).toEqual([
      { id: 'migrated-workspace-space', name: 'work', path: join(folder, 'work') },
    ]);
  });

  test('each folder is kept once, with a name and an absolute path', () => {
    // The blank name is replaced by that of the folder. The second path resolves to the same
    // folder as the first and is dropped, as is the blank one. The last entry gets an id and a
    // path below the working directory.
    const stored = settings.setLocalSpaces([
      { id: '1', name: ' ', path: join(folder, 'a') },
      { id: '2', name: 'again', path: join(folder, 'b', '..', 'a') },
      { id: '3', name: 'blank', path: '  ' },
      { name: 'relative', path: 'somewhere' },
    ]);
    expect(stored).toEqual([
      { id: '1', name: 'a', path: join(folder, 'a') },
      { id: expect.stringMatching(/./), name: 'relative', path: join(process.cwd(), 'somewhere') },
    ]);
    // The id made for the last entry was stored too: a new one at each reading would differ here.
    expect(settings.getLocalSpaces()).toEqual(stored);
  });
});

test('settings keep their defaults, inner paths and strange keys apart', () => {
  // A dot leads into an object, so this sets "font" inside "editor".
  settings.set('editor.font', 'mono');
  settings.set('__proto__.polluted', true);
  expect(settings.get('editor')).toEqual({ font: 'mono' });
  // In order: a default, a name that plain objects inherit and that must not pass for a setting,
  // and an inner key that was not set.
  expect([settings.get('theme_dark'), settings.get('constructor'), settings.get('editor.size')]).toEqual([
    false,
    undefined,
    undefined,
  ]);
  // A fresh object would show the value if the key above had reached the prototype that objects
  // share.
  expect(({} as { polluted?: boolean }).polluted).toBeUndefined();
  const name = settings.getClientDeviceName();
  expect(settings.get('client_device_name')).toBe(name);
  expect(() => settings.setClientDeviceName(' ')).toThrow('客户端设备名不能为空');
});

describe('a registered folder', () => {
  let root: string;
  let changes: LocalSpaceTreeChange[];
  let spaces: LocalSpaces;

  beforeEach(() => {
    root = join(folder, 'space');
    mkdirSync(join(root, 'b', 'inner'), { recursive: true });
    mkdirSync(join(root, '.git'));
    // The names starting with "." or "~$" must not be listed; office programs put the latter
    // beside a document that is open.
    for (const name of ['c.txt', 'a.txt', '.hidden', '~$a.docx', 'b/inner/deep.txt'])
      writeFileSync(join(root, name), '');
    // A way out of the space, which must be neither listed nor followed.
    symlinkSync('/', join(root, 'disk'));
    settings.setLocalSpaces([{ id: 's', name: 'Space', path: root }]);
    changes = [];
    // The notices land in the list that this setup has just replaced, so a test does not see those
    // of the one before.
    spaces = new LocalSpaces(settings, testFiles(), (change) => changes.push(change));
  });
  // Watchers left running would go on after the test and during the removal of the folders.
  afterEach(() => spaces.stop());

  test('is listed in order, without hidden entries and links', async () => {
    // Sorted by name with files and folders mixed. Without a depth "b" comes without children, and
    // a depth of 1 adds one level.
    expect(await spaces.listTree(root)).toEqual({
      name: 'space',
      path: root,
      kind: 'directory',
      children: [
        { name: 'a.txt', path: join(root, 'a.txt'), kind: 'file' },
        { name: 'b', path: join(root, 'b'), kind: 'directory' },
        { name: 'c.txt', path: join(root, 'c.txt'), kind: 'file' },
      ],
    });
    const [b] = (await spaces.listTree(root, 1)).children?.slice(1) ?? [];
    expect(b?.children).toEqual([{ name: 'inner', path: join(root, 'b', 'inner'), kind: 'directory' }]);
  });

  // "../space-other" begins with the same letters as the space without lying in it, so comparing
  // the start of the text is not enough. "disk" and "disk/etc" look as if they lay inside but lead
  // out through the link.
  test.each(['..', '../space-other', 'disk', 'disk/etc', '/etc', ''])('does not open the path "%s"', async (path) => {
    const target = path.startsWith('/') || !path ? path : join(root, path);
    await expect(spaces.listTree(target)).rejects.toThrow('路径不属于已登记的本地空间');
  });

  test('says so when the folder itself is gone', async () => {
    rmSync(root, { recursive: true });
    // The error of the file system comes through, so a missing folder can be told from one that
    // was not registered.
    await expect(spaces.listTree(root)).rejects.toThrow('ENOENT');
  });

  test.each([
    ['an empty one', Buffer.alloc(0), { text: '', isWhole: true }],
    ['one in the older Chinese encoding', Buffer.from([0xd4, 0xc2, 0xb7, 0xdd]), { text: '月份', isWhole: true }],
    ['a long one', Buffer.from(`a${'月'.repeat(2 ** 20)}`), { text: `a${'月'.repeat(21_845)}`, isWhole: false }],
    ['one that is no text', Buffer.from([137, 80, 78, 71, 0, 1]), undefined],
  ])('shows the beginning of a file: %s', async (_name, content, shown) => {
    // The text shown of the long file takes 1 + 21,845 × 3 = 65,536 bytes. It ends with a whole
    // character, and isWhole tells that more follows.
    writeFileSync(join(root, 'file'), content);
    expect(await spaces.readBeginning(join(root, 'file'))).toEqual(shown);
  });

  test('gives a whole file, unless it is larger than a page can show', async () => {
    expect(await spaces.readFile(join(root, 'b', 'inner', 'deep.txt'))).toBe('');
    // Lengthens the empty file without writing its content. One byte above the limit gives
    // undefined, while a path outside the space is an error.
    truncateSync(join(root, 'a.txt'), MAX_PREVIEW_BYTES + 1);
    expect(await spaces.readFile(join(root, 'a.txt'))).toBeUndefined();
    await expect(spaces.readFile('/etc/passwd')).rejects.toThrow('路径不属于已登记的本地空间');
  });

  test('lists a folder of thousands by name', async () => {
    // 7 and 2005 share no divisor, so each number from 0 to 2004 comes up once, but out of order:
    // 0, 7, 14 and so on.
    const names = Array.from({ length: 2005 }, (_, index) => `月报 ${(index * 7) % 2005}`);
    mkdirSync(join(root, 'many'));
    for (const name of names) writeFileSync(join(root, 'many', name), '');
    const { children } = await spaces.listTree(join(root, 'many'));
    // The collator compares digits as text, so "月报 10" comes before "月报 2".
    expect(children?.map(({ name }) => name)).toEqual(names.sort(new Intl.Collator().compare));
  });

  test('lists the others beside a folder that can not be read', async () => {
    // The byte 0xff is not valid UTF-8. Read as text, the name gets a replacement character and no
    // longer leads to the folder, so listing its content fails. The path is put together from
    // buffers because a string can't hold that byte.
    mkdirSync(Buffer.concat([Buffer.from(join(root, 'b', 'x')), Buffer.from([0xff])])); // a name in another encoding
    const { children } = await spaces.listTree(join(root, 'b'), 1);
    expect(children?.map(({ name }) => name)).toEqual(['inner', 'x\uFFFD']);
  });

  test('opens no pipe, whose other end may never come', async () => {
    // Opening it for reading would wait for a writer, and there is none.
    execFileSync('mkfifo', [join(root, 'pipe')]);
    expect(await spaces.readBeginning(join(root, 'pipe'))).toBeUndefined();
  });

  // Paths relative to the space, with "" for its own folder. Notices of other spaces are left out.
  const changedFolders = (space = root) =>
    changes.filter(({ spacePath }) => spacePath === space).map((change) => relative(space, change.directoryPath));
  /** Writes into a folder until its watcher tells: that starts in a thread of its own. It may tell once more later. */
  const untilWatched = async (watched: string, space = root) => {
    await vi.waitUntil(async () => {
      // Written again at each try, because a change made before the watcher runs is not reported.
      writeFileSync(join(watched, 'probe'), String(Math.random()));
      // Longer than the delay in which changes are gathered, so the notice can arrive within the
      // same try.
      await wait(TREE_CHANGE_DEBOUNCE_MS + 100);
      return changedFolders(space).includes(relative(space, watched));
    });
    // Drops the notices of the probe files, so the test goes on with an empty list.
    changes.length = 0;
  };
  const untilTold = (changed: string) => vi.waitUntil(() => changedFolders().includes(changed));

  test('tells once for each folder in which files were written', async () => {
    mkdirSync(join(root, 'last'));
    spaces.syncLocalSpaceWatchers();
    await untilWatched(join(root, 'b', 'inner'));
    // 100 files in two folders: a notice for each would far exceed the limit of 15 below.
    for (let count = 0; count < 50; count++) {
      writeFileSync(join(root, `new-${count}`), '');
      writeFileSync(join(root, 'b', `new-${count}`), '');
      await spaces.listTree(join(root, 'last')); // the watcher hears of these files before the next ones come
    }
    // Written last, in a folder of its own, to mark the end: once it is told, the notices for the
    // files before it are expected to be there.
    writeFileSync(join(root, 'last', 'file'), '');
    await untilTold('last');
    const told = changedFolders().filter((name) => name === '' || name === 'b');
    expect(new Set(told)).toEqual(new Set(['', 'b']));
    expect(told.length).toBeLessThan(15); // a busy machine may take a breath between the files
  });

  test('is followed when folders come, move and go, until it is removed', async () => {
    spaces.syncLocalSpaceWatchers();
    await untilWatched(root);
    // Two levels at once: the inner folder may exist before the outer one is watched, and must be
    // found nonetheless.
    mkdirSync(join(root, 'new', 'deep'), { recursive: true });
    await untilWatched(join(root, 'new', 'deep'));
    await rename(join(root, 'new'), join(root, 'moved'));
    await untilWatched(join(root, 'moved', 'deep'));
    writeFileSync(join(root, 'moved', 'deep', 'file'), '');
    await untilTold(join('moved', 'deep'));
    // After the move, changes are told under the new path and no longer under the old one.
    expect(changedFolders()).not.toContain(join('new', 'deep'));

    // The new space is a folder that lay inside the old one. Its notices carry its own path, so
    // the helper below needs it as the second argument.
    settings.setLocalSpaces([{ id: 't', name: 'Other', path: join(root, 'b') }]);
    spaces.syncLocalSpaceWatchers();
    changes.length = 0;
    writeFileSync(join(root, 'a.txt'), 'changed');
    await untilWatched(join(root, 'b'), join(root, 'b'));
    expect(changedFolders()).toEqual([]);
  });

  test('is followed again when it comes back', async () => {
    spaces.syncLocalSpaceWatchers();
    await untilWatched(join(root, 'b'));
    await rename(root, `${root}-away`);
    await untilTold('');
    // Without this the notice of the departure would already satisfy the wait for the return.
    changes.length = 0;
    await rename(`${root}-away`, root);
    await untilTold('');
    // The inner folders are followed again too, without another call of syncLocalSpaceWatchers.
    await untilWatched(join(root, 'b'));
  });
});
