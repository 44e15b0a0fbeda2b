import { access, readlink, realpath } from 'node:fs/promises';
import path from 'node:path';
import type { LocalSpace } from '../../../bridge/records';
import type { LocalExecutionContext } from '../contracts';

const MAX_LINKS = 40;

/** How the disk is asked: by Node's own calls where one folder can only hold up itself, in the host by `UserFiles`. */
export interface PathCalls {
  realpath(path: string): Promise<string>;
  readlink(path: string): Promise<string>;
}

const ownCalls: PathCalls = { realpath, readlink };

/** Whether the target is the root itself or lies below it. Both are taken as they stand: resolve links first. */
export function isInside(root: string, target: string): boolean {
  const relative = path.relative(root, target);
  return relative !== '..' && !relative.startsWith(`..${path.sep}`) && !path.isAbsolute(relative);
}

/**
 * The path with its links resolved, also when it does not exist yet: then the real path of its nearest existing parent
 * and the rest. A link that leads to nothing counts as the place where a write through it would land.
 */
export async function realPathOf(target: string, calls = ownCalls, followed = 0): Promise<string> {
  const absolute = path.resolve(target);
  try {
    return await calls.realpath(absolute);
  } catch (error) {
    if (!isMissing(error)) throw error;
  }
  const parent = path.dirname(absolute);
  if (parent === absolute) return absolute;
  const realParent = await realPathOf(parent, calls, followed);
  const link = await calls.readlink(absolute).catch(() => undefined);
  if (link === undefined) return path.join(realParent, path.basename(absolute));
  if (followed >= MAX_LINKS) throw new Error(`Too many links: ${target}`);
  return realPathOf(path.resolve(realParent, link), calls, followed + 1);
}

/** The real path of a file that a tool may read, given relative to the workspace or absolute. */
export async function resolveReadPath(context: LocalExecutionContext, target: string): Promise<string> {
  const inWorkspace = path.resolve(context.cwd, target);
  const written = path.resolve(context.write_root, target);
  // What a run has written under a relative name is found again under that name.
  const found = await realPathOf(!(await exists(inWorkspace)) && (await exists(written)) ? written : inWorkspace);
  for (const root of context.read_roots) if (isInside(await realPathOf(root), found)) return found;
  throw new Error(`Path is outside the workspace: ${target}`);
}

/**
 * The real path at which a tool may write, checked before any folder is made or any byte written. Writing to the answer
 * follows no link.
 */
export async function resolveWritePath(
  context: LocalExecutionContext,
  target: string,
  calls = ownCalls,
): Promise<string> {
  const root = await realPathOf(context.write_root, calls);
  const inWorkspace = await realPathOf(path.resolve(context.cwd, target), calls);
  if (isInside(root, inWorkspace)) return inWorkspace;
  const inWriteRoot = await realPathOf(path.resolve(root, target), calls);
  if (isInside(root, inWriteRoot)) return inWriteRoot;
  throw new Error(`Path is outside the writable folder: ${target}`);
}

/** The real path of a file that was written or is reported as written; fails when it lies outside the write root. */
export async function verifyWrittenPath(targetPath: string, writeRoot: string): Promise<string> {
  if (!(await exists(targetPath))) throw new Error(`写入目标不存在: ${targetPath}`);
  const found = await realPathOf(targetPath);
  if (isInside(await realPathOf(writeRoot), found)) return found;
  throw new Error(`写入后的目标路径超出允许目录: ${targetPath}`);
}

/**
 * The registered space that holds a path, links resolved, and the real path. Spaces that hold it by name are looked at
 * first: the drive of another may not answer.
 */
export async function findSpaceOf(
  spaces: readonly LocalSpace[],
  target: string,
  calls: PathCalls,
): Promise<{ space: LocalSpace; real: string } | undefined> {
  const absolute = path.resolve(target);
  const real = await realPathOf(absolute, calls);
  const holdsByName = (space: LocalSpace) => isInside(path.resolve(space.path), absolute);
  for (const space of [...spaces.filter(holdsByName), ...spaces.filter((space) => !holdsByName(space))]) {
    const root = await calls.realpath(space.path).catch(() => undefined);
    if (root !== undefined && isInside(root, real)) return { space, real };
  }
  return undefined;
}

export function exists(target: string): Promise<boolean> {
  return access(target).then(
    () => true,
    () => false,
  );
}

function isMissing(error: unknown): boolean {
  const code = (error as NodeJS.ErrnoException).code;
  return code === 'ENOENT' || code === 'ENOTDIR';
}
