import { randomUUID } from 'node:crypto';
import { closeSync, type Dirent, openSync, readdirSync, readlinkSync } from 'node:fs';
import {
  access,
  chmod,
  constants,
  type FileHandle,
  mkdir,
  open,
  readdir,
  readlink,
  realpath,
  rename,
  rm,
  stat,
  writeFile,
} from 'node:fs/promises';
import { dirname, join, relative } from 'node:path';
import type { LocalExecutionContext } from '../contracts';
import { resolveWritePath, verifyWrittenPath } from '../policy/paths';

/** The path itself when a file stands there. A pipe or a device might never end, nor let itself be cancelled. */
export async function requireFile(path: string): Promise<string> {
  if (!(await stat(path)).isFile()) throw new Error(`Not a regular file: ${path}`);
  return path;
}

/**
 * Opens a file for reading whose real path was checked. What is open then must be what stands there: somebody may have put
 * a link into the place of a folder since.
 */
export async function openFile(path: string): Promise<FileHandle> {
  const file = await open(await requireFile(path));
  try {
    if (!(await standsAt(file, path))) throw new Error(`It has moved: ${path}`);
    return file;
  } catch (error) {
    await file.close();
    throw error;
  }
}

async function standsAt(file: FileHandle, path: string): Promise<boolean> {
  if (process.platform === 'linux') return (await readlink(`/proc/self/fd/${file.fd}`)) === path;
  const [opened, there, real] = await Promise.all([file.stat(), stat(path), realpath(path)]);
  return real === path && opened.ino === there.ino; // Windows may give an open file another number for its drive
}

/** What lies in a folder whose real path was checked, and which still stands there. */
export async function readFolder(path: string): Promise<Dirent[]> {
  if (process.platform === 'linux') return readOpenFolder(path);
  const entries = await readdir(path, { withFileTypes: true });
  if (relative(await realpath(path), path)) throw new Error(`It has moved: ${path}`);
  return entries;
}

/**
 * Reads the very folder that was opened, whatever takes its place and leaves it again meanwhile. At a stretch: a search enters
 * all folders together, a process may open only so many, and this one waits for nothing else.
 */
function readOpenFolder(path: string): Dirent[] {
  const folder = openSync(path, constants.O_RDONLY | constants.O_DIRECTORY);
  try {
    const opened = `/proc/self/fd/${folder}`;
    if (relative(readlinkSync(opened), path)) throw new Error(`It has moved: ${path}`);
    return readdirSync(opened, { withFileTypes: true });
  } finally {
    closeSync(folder);
  }
}

/** The content of such a file. */
export async function readWhole(path: string): Promise<Buffer> {
  const file = await openFile(path);
  return file.readFile().finally(() => file.close());
}

/**
 * Lets `write` make a new file, which then takes the place of the old one as a whole: a full disk or the end of the client
 * leaves no half file.
 */
export async function replaceFile(path: string, write: (newFile: string) => Promise<void>): Promise<void> {
  const existing = await stat(path).catch(() => undefined);
  // A new file may take the place of one that is write-protected, which is not what its owner wants.
  if (existing) await access(await requireFile(path), constants.W_OK);
  const beside = join(dirname(path), `.${randomUUID()}.new`);
  try {
    await write(beside);
    if (existing) await chmod(beside, existing.mode);
    await rename(beside, path);
  } catch (error) {
    await rm(beside, { force: true });
    throw error;
  }
}

/** Writes a file inside the write root, with its missing folders, and answers its real path. */
export async function writeInside(
  context: LocalExecutionContext,
  target: string,
  content: string | Uint8Array,
): Promise<string> {
  const path = await resolveWritePath(context, target);
  await mkdir(dirname(path), { recursive: true });
  const write = () =>
    replaceFile(path, async (newFile) => {
      await writeFile(newFile, content, { flag: 'wx' });
      await verifyWrittenPath(newFile, context.write_root); // the folder may have become a link since it was checked
    });
  await (context.versions?.replace(path, write) ?? write());
  return verifyWrittenPath(path, context.write_root);
}

/** Text that is written back must be read without loss: a file in another encoding would be destroyed. */
export function decodeStrictly(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(bytes);
  } catch {
    throw new Error('The file is not valid UTF-8 text and was left unchanged');
  }
}
