import type { Dirent } from 'node:fs';
import { sep } from 'node:path';
import { readFolder } from './files';

export const SKIPPED_FOLDERS: ReadonlySet<string> = new Set(['node_modules', '.git', '.svn']);

/** Orders names as people expect them; the platform's own comparison of two texts is many times slower. */
export const byName = new Intl.Collator().compare;

/**
 * Every regular file below a folder, depth first and by name; links are not followed. `keep` sees the path below the
 * root with "/" separators and leaves files out before they are sorted.
 */
export async function walkFiles(
  root: string,
  signal?: AbortSignal,
  keep: (relativePath: string) => boolean = () => true,
  skipped = SKIPPED_FOLDERS,
): Promise<string[]> {
  const prefix = root.endsWith(sep) ? root : root + sep;
  const visit = async (below: string): Promise<string[]> => {
    signal?.throwIfAborted();
    const entries = await readFolder(prefix + below).catch((): Dirent[] => []);
    signal?.throwIfAborted();
    const kept = entries.filter((entry) =>
      entry.isDirectory() ? !skipped.has(entry.name) : entry.isFile() && keep(below + entry.name),
    );
    kept.sort((one, other) => byName(one.name, other.name));
    const parts = await Promise.all(
      kept.map((entry) => (entry.isDirectory() ? visit(`${below}${entry.name}/`) : prefix + below + entry.name)),
    );
    return parts.flat();
  };
  const files = await visit('');
  return sep === '/' ? files : files.map((file) => file.replaceAll('/', sep));
}
