import { Worker } from 'node:worker_threads';
import { PASSING_NAMES } from '../../host/LocalSpaces';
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

/**
 * Files whose names match, in the root and three folders down. Names are compared without case, as users type them. A
 * thread of its own looks for them: the folder may hold any number of files.
 */
export function scanFiles(root: string, patterns: string[]): Promise<FileCandidate[]> {
  const workerData = {
    root,
    wanted: (patterns.length ? patterns : DEFAULT_PATTERNS).map((pattern) => globToRegExp(pattern.trim(), 'i')),
    ignored: PASSING_NAMES,
    runsFolder: RUNS_FOLDER,
    deepest: DEEPEST_FOLDER,
  };
  return new Promise((resolve, reject) => {
    const scan = new Worker(new URL('./scanFiles.worker.mjs', import.meta.url), { workerData });
    scan.once('message', resolve);
    scan.once('error', reject);
    scan.once('exit', () => reject(new Error('The search for files has ended early')));
  });
}
