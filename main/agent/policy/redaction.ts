import path from 'node:path';
import type { LocalExecutionContext } from '../contracts';

// A letter before the drive letter makes it the end of a word, as in "https://".
const WINDOWS_PATH = /(?<![A-Za-z0-9_])(?:[A-Za-z]:[\\/]|\\\\)[^\s"'<>|]*/g;
const OTHER_PATH = /(?<![:A-Za-z0-9_])\/(?:Users|home|tmp|Volumes|mnt|var\/folders)\/[^\s"'<>|]*/g;
// Tried only where such marks begin: a long row of them before another character would take for ever otherwise.
const TRAILING_MARKS = /(?<![),.;\]}])[),.;\]}]+$/;

// Quotes around name and value are those of JSON, in which many errors are reported.
const VALUE = `("[^"]*"|'[^']*'|[^\\s,;]+)`;
const AUTHORIZATION = new RegExp(`(authorization["']?\\s*[:=]\\s*)(?:(?:token|bearer|basic)\\s+)?${VALUE}`, 'gi');
const SECRET = new RegExp(`((?:api[_-]?key|access[_-]?token|password|secret)["']?\\s*[:=]\\s*)${VALUE}`, 'gi');

/** Rewrites a text about a local run so that it names no local folder and shows no credential. */
export function sanitizeLocalToolText(value: unknown, context?: LocalExecutionContext): string {
  let text = value instanceof Error ? value.message : String(value ?? '');
  for (const folder of foldersOf(context)) {
    text = replaceAll(replaceAll(text, folder), folder.replaceAll('\\', '/'));
  }
  return text
    .replace(WINDOWS_PATH, (found) => placeholder(found, path.win32))
    .replace(OTHER_PATH, (found) => placeholder(found, path.posix))
    .replace(AUTHORIZATION, '$1[redacted]')
    .replace(SECRET, '$1[redacted]');
}

/** The run's folders, the longest first, so that an inner folder is not cut in two. */
function foldersOf(context?: LocalExecutionContext): string[] {
  if (!context) return [];
  const folders = [context.cwd, context.write_root, ...context.read_roots];
  const absolute = folders.map((folder) => (path.win32.isAbsolute(folder) ? folder : path.resolve(folder)));
  return [...new Set(absolute)].sort((one, other) => other.length - one.length);
}

function replaceAll(text: string, folder: string): string {
  return text.replace(new RegExp(folder.replace(/[.*+?^${}()|[\]\\]/g, '\\$&'), 'gi'), '.');
}

function placeholder(found: string, rules: path.PlatformPath): string {
  return `[local-path:${rules.basename(found.replace(TRAILING_MARKS, '')) || 'redacted'}]`;
}
