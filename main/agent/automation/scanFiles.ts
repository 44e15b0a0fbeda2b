import { PASSING_NAMES } from '../../host/LocalSpaces';
import type { FoundFile, UserFiles } from '../../platform/UserFiles';
import { globToRegExp } from '../tools/globToRegExp';
import { RUNS_FOLDER } from '../workspace/folderNames';

const DEFAULT_PATTERNS = ['*.xlsx', '*.csv'];
const DEEPEST_FOLDER = 3;
/** What a run has made must not start the next one. */
const IGNORED = [PASSING_NAMES, new RegExp(`^${RUNS_FOLDER}$`)];

/** The file patterns of a task that starts when files arrive; empty for every other task. */
export function filePatterns(options: Record<string, unknown> | undefined): string[] {
  const patterns = options?.file_patterns;
  return Array.isArray(patterns) ? patterns.map(String) : [];
}

/** Files whose names match, in the root and three folders down. Names are compared without case, as users type them. */
export function scanFiles(files: UserFiles, root: string, patterns: string[]): Promise<FoundFile[]> {
  const wanted = (patterns.length ? patterns : DEFAULT_PATTERNS).map((pattern) => globToRegExp(pattern.trim(), 'i'));
  return files.find(root, { wanted, ignored: IGNORED, deepest: DEEPEST_FOLDER });
}
