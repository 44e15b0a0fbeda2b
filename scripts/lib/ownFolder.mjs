import { createHash } from 'node:crypto';
import { accessSync, constants, existsSync, mkdirSync, symlinkSync } from 'node:fs';
import { homedir } from 'node:os';
import { basename, join } from 'node:path';
import { projectFolder } from './console.mjs';

const mark = createHash('sha256').update(projectFolder).digest('hex').slice(0, 8);

/**
 * Where the parts of the client are built. The project may belong to an administrator, who has installed the packages: then
 * each user has what is built among his own files.
 */
export const ownFolder = canBuildIn(projectFolder)
  ? projectFolder
  : join(process.env.XDG_CACHE_HOME || join(homedir(), '.cache'), 'movara', `${basename(projectFolder)}-${mark}`);

/** @param {string} folder */
function canBuildIn(folder) {
  try {
    mkdirSync(join(folder, 'dist'), { recursive: true });
    for (const place of [folder, join(folder, 'dist')]) accessSync(place, constants.W_OK);
    return true;
  } catch {
    return false;
  }
}

/** What is built looks for its packages beside itself, and tells by the sources that it was not installed. */
export function linkSources() {
  if (ownFolder === projectFolder) return;
  mkdirSync(ownFolder, { recursive: true });
  for (const name of ['node_modules', 'main']) {
    const link = join(ownFolder, name);
    if (!existsSync(link)) symlinkSync(join(projectFolder, name), link, 'junction');
  }
}
