import { statSync } from 'node:fs';
import { extname, join } from 'node:path';
import { SKIPPED_FOLDERS, walkFiles } from './walkFiles';

/** Folders whose files are means and no results. */
const HARVEST_SKIP_LIST = new Set([...SKIPPED_FOLDERS, '__pycache__', '.venv', 'venv', '.ipynb_checkpoints']);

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

/** The files below the root that were made or changed since a time in milliseconds; links don't count. */
export function listOutputFiles(root: string, since: number): Promise<string[]> {
  const isNew = (path: string) => (statSync(join(root, path), { throwIfNoEntry: false })?.mtimeMs ?? 0) >= since;
  return walkFiles(root, undefined, isNew, HARVEST_SKIP_LIST);
}
