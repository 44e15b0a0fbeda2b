import { type Dirent, readdirSync } from 'node:fs';
import { extname, join, relative } from 'node:path';

const SKIPPED_FOLDERS = new Set(['node_modules', '.git', '.svn', '__pycache__', '.venv', 'venv', '.ipynb_checkpoints']);

const MEDIA_TYPES: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.gif': 'image/gif',
  '.svg': 'image/svg+xml',
  '.webp': 'image/webp',
  '.html': 'text/html',
  '.json': 'application/json',
  '.csv': 'text/csv',
};

export function guessMime(fileName: string): string {
  return MEDIA_TYPES[extname(fileName).toLowerCase()] ?? 'application/octet-stream';
}

export interface OutputFile {
  fullPath: string;
  relativePath: string;
}

/** Every regular file below the root, in the file system's order; links are neither followed nor listed. */
export function listOutputFiles(root: string, folder = root): OutputFile[] {
  let entries: Dirent[];
  try {
    entries = readdirSync(folder, { withFileTypes: true });
  } catch {
    return [];
  }
  return entries.flatMap((entry) => {
    const fullPath = join(folder, entry.name);
    if (entry.isDirectory()) return SKIPPED_FOLDERS.has(entry.name) ? [] : listOutputFiles(root, fullPath);
    return entry.isFile() ? [{ fullPath, relativePath: relative(root, fullPath) }] : [];
  });
}
