import { createHash } from 'node:crypto';
import { readFileSync, realpathSync, statSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { basename, join } from 'node:path';

/** Scripts that start a snap are short, programs are not. */
const SCRIPT_SIZE = 10_000;

/** Ubuntu's Chromium comes as a snap, also under the names of ordinary programs. */
function isFromSnap(browserPath: string): boolean {
  try {
    const file = realpathSync(browserPath);
    if (file.startsWith('/snap/') || basename(file) === 'snap') return true;
    return statSync(file).size < SCRIPT_SIZE && readFileSync(file, 'utf8').includes('/snap/bin/');
  } catch {
    return false; // the start of the browser says what is wrong
  }
}

/** A snap can write to no hidden folder and has a folder for temporary files of its own, which nobody else can clear. */
const inSnap = (home = homedir()) => join(home, 'snap', 'chromium', 'common', 'movara');

/**
 * Where the browser keeps its profile. A snap would take the profile with which the user reads the web: it gets a place among
 * its own files, one for each client.
 */
export function profileFolder(browserPath: string, userDataDir: string, home = homedir()): string {
  if (!isFromSnap(browserPath)) return join(userDataDir, 'browser');
  const mark = createHash('sha256').update(userDataDir).digest('hex').slice(0, 8);
  return join(inSnap(home), `${basename(userDataDir)}-${mark}`);
}

/** The folder for profiles that are soon gone again. */
export const temporaryProfiles = (browserPath: string, home = homedir()): string =>
  isFromSnap(browserPath) ? inSnap(home) : tmpdir();
