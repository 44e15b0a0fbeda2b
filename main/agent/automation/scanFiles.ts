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
const ASKED_AT_ONCE = 100;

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
    const entries = await readdir(folder, { withFileTypes: true }).catch((): Dirent[] => []);
    // What a run has made must not start the next one.
    const shown = entries.filter(({ name }) => !name.startsWith('.') && name !== RUNS_FOLDER);
    const files = shown.filter((entry) => entry.isFile() && wanted.some((pattern) => pattern.test(entry.name)));
    for (let at = 0; at < files.length; at += ASKED_AT_ONCE) {
      const asked = files.slice(at, at + ASKED_AT_ONCE).map(({ name }) => describeFile(folder, name));
      for (const file of await Promise.all(asked)) if (file) found.push(file);
    }
    if (depth === DEEPEST_FOLDER) return;
    for (const entry of shown) if (entry.isDirectory()) await visit(path.join(folder, entry.name), depth + 1);
  };
  await visit(root, 0);
  return found;
}

async function describeFile(folder: string, name: string): Promise<FileCandidate | undefined> {
  const full = path.join(folder, name);
  const details = await stat(full).catch(() => undefined);
  return details && { path: full, name, size: details.size, mtime: details.mtimeMs };
}
