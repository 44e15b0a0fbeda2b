import { existsSync, readlinkSync, realpathSync } from 'node:fs';
import path from 'node:path';
import type { LocalExecutionContext } from '../contracts';

const MAX_LINKS = 40;

/** Whether the target is the root itself or lies below it. Both are taken as they stand: resolve links first. */
export function isInside(root: string, target: string): boolean {
  const relative = path.relative(root, target);
  return relative !== '..' && !relative.startsWith(`..${path.sep}`) && !path.isAbsolute(relative);
}

/**
 * The path with its links resolved, also when it does not exist yet: then the real path of its nearest existing parent
 * and the rest. A link that leads to nothing counts as the place where a write through it would land.
 */
export function realPathOf(target: string, followed = 0): string {
  const absolute = path.resolve(target);
  try {
    return realpathSync.native(absolute);
  } catch (error) {
    if (!isMissing(error)) throw error;
  }
  const parent = path.dirname(absolute);
  if (parent === absolute) return absolute;
  const realParent = realPathOf(parent, followed);
  const link = linkTarget(absolute);
  if (link === undefined) return path.join(realParent, path.basename(absolute));
  if (followed >= MAX_LINKS) throw new Error(`Too many links: ${target}`);
  return realPathOf(path.resolve(realParent, link), followed + 1);
}

/** The real path of a file that a tool may read, given relative to the workspace or absolute. */
export function resolveReadPath(context: LocalExecutionContext, target: string): string {
  const inWorkspace = path.resolve(context.cwd, target);
  const written = path.resolve(context.write_root, target);
  // What a run has written under a relative name is found again under that name.
  const found = realPathOf(!existsSync(inWorkspace) && existsSync(written) ? written : inWorkspace);
  if (context.read_roots.some((root) => isInside(realPathOf(root), found))) return found;
  throw new Error(`Path is outside the workspace: ${target}`);
}

/**
 * The real path at which a tool may write, checked before any folder is made or any byte written. Writing to the answer
 * follows no link.
 */
export function resolveWritePath(context: LocalExecutionContext, target: string): string {
  const root = realPathOf(context.write_root);
  const inWorkspace = realPathOf(path.resolve(context.cwd, target));
  if (isInside(root, inWorkspace)) return inWorkspace;
  const inWriteRoot = realPathOf(path.resolve(root, target));
  if (isInside(root, inWriteRoot)) return inWriteRoot;
  throw new Error(`Path is outside the writable folder: ${target}`);
}

/** The real path of a file that was written or is reported as written; fails when it lies outside the write root. */
export function verifyWrittenPath(targetPath: string, writeRoot: string): string {
  if (!existsSync(targetPath)) throw new Error(`写入目标不存在: ${targetPath}`);
  const found = realPathOf(targetPath);
  if (isInside(realPathOf(writeRoot), found)) return found;
  throw new Error(`写入后的目标路径超出允许目录: ${targetPath}`);
}

function linkTarget(target: string): string | undefined {
  try {
    return readlinkSync(target);
  } catch {
    return undefined;
  }
}

function isMissing(error: unknown): boolean {
  const code = (error as NodeJS.ErrnoException).code;
  return code === 'ENOENT' || code === 'ENOTDIR';
}
