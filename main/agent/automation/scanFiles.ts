import type { Dirent } from 'node:fs';
import { readdir, realpath, stat } from 'node:fs/promises';
import path from 'node:path';
import { globToRegExp } from '../tools/globToRegExp';
import { RUNS_FOLDER } from '../workspace/folderNames';

export interface FileCandidate {
  path: string;
  name: string;
  size: number;
  /** Modification time in milliseconds. */
  mtime: number;
}

const DEFAULT_PATTERNS = ['*.xlsx', '*.csv'];
const DEEPEST_FOLDER = 3;

/** The file patterns of a task that starts when files arrive; empty for every other task. */
export function filePatterns(options: Record<string, unknown> | undefined): string[] {
  const patterns = options?.file_patterns;
  return Array.isArray(patterns) ? patterns.map(String) : [];
}

/** Files whose names match, in the root and three folders down. Names are compared without case, as users type them. */
export async function scanFiles(root: string, patterns: string[]): Promise<FileCandidate[]> {
  const wanted = (patterns.length ? patterns : DEFAULT_PATTERNS).map((pattern) => globToRegExp(pattern.trim(), 'i'));
  const found: FileCandidate[] = [];
  const seen = new Set<string>();
  const visit = async (folder: string, depth: number): Promise<void> => {
    const real = await realpath(folder).catch(() => folder);
    if (seen.has(real)) return;
    seen.add(real);
    for (const entry of await readdir(folder, { withFileTypes: true }).catch((): Dirent[] => [])) {
      // What a run has made must not start the next one.
      if (entry.name.startsWith('.') || entry.name === RUNS_FOLDER) continue;
      const full = path.join(folder, entry.name);
      if (entry.isDirectory()) {
        if (depth < DEEPEST_FOLDER) await visit(full, depth + 1);
      } else if (entry.isFile() && wanted.some((pattern) => pattern.test(entry.name))) {
        const details = await stat(full).catch(() => undefined);
        if (details) found.push({ path: full, name: entry.name, size: details.size, mtime: details.mtimeMs });
      }
    }
  };
  await visit(root, 0);
  return found;
}
