import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { projectFolder } from './console.mjs';
import { filesIn } from './sources.mjs';

const IMPORT = /^(?!import type|export type)[^\n]*(?:from|import) ?\(?'([^'.][^']*)'/gm;

/**
 * All packages that pages and their tests import, down to the file. The page server prepares them at its start: one that
 * it meets later makes it reload every page, in the middle of a test.
 */
export function pagePackages() {
  const files = ['renderer', 'e2e/gallery'].flatMap((folder) => filesIn(folder, /(?<!\.d)\.tsx?$/));
  const names = files.flatMap((file) =>
    [...readFileSync(join(projectFolder, file), 'utf8').matchAll(IMPORT)].map(([, name]) => String(name)),
  );
  const served = names.filter((name) => !/^(node:|vite|@vitest|playwright)|^[^@a-z]|\.css$|\?/.test(name));
  return [...new Set(served)].sort();
}
