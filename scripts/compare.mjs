/*
 * Prepares a comparison of two states of the code and hands it to `compare`. Group names and
 * commits are checked first, so a typing error ends the run before the slow setup.
 */
import { spawnSync } from 'node:child_process';
import { mkdtempSync, readdirSync, rmSync } from 'node:fs';
import { availableParallelism, tmpdir } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { projectFolder, stop } from './lib/console.mjs';
import { setUp } from './lib/setup.mjs';

// npm run compare [-- <before> [<after>]] [--only group,group]: what the same inputs come to in two states of the code.
const { values, positionals } = parseArgs({ allowPositionals: true, options: { only: { type: 'string' } } });
const groups = readdirSync(join(projectFolder, 'scripts/compare/groups')).map((name) => name.replace('.ts', ''));
const wanted = values.only?.split(',') ?? groups;
for (const name of wanted) if (!groups.includes(name)) stop(`There is no group "${name}", but ${groups.join(', ')}`);

/** @param {string[]} given */
function git(...given) {
  const { status, stdout } = spawnSync('git', given, { cwd: projectFolder, encoding: 'utf8' });
  // Undefined lets callers fall back with `??` where git fails.
  return status === 0 ? stdout.trim() : undefined;
}
/** @param {string} name */
const commitOf = (name) =>
  git('rev-parse', '--short', '--verify', '--quiet', `${name}^{commit}`) ?? stop(`There is no commit "${name}"`);

const [before, after] = positionals;
/**
 * Where this branch left main, so later work on main doesn't show up as a difference.
 */
const published = git('merge-base', 'HEAD', 'origin/main');
if (!before && !published) console.log('There is no remote main, so the last commit takes its place.');
const commits = [commitOf(before ?? published ?? 'HEAD'), after && commitOf(after)];
console.log(`Before: ${commits[0]}. After: ${commits[1] ?? 'the present files'}.`);

await setUp();
// Set before the import, as modules may read it while they load.
process.env.NODE_ENV = 'production';
const { compare } = await import('./compare/run.mjs');
const folder = mkdtempSync(join(tmpdir(), 'movara-compare-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));
// A signal's default end would skip the 'exit' handler and leave the folder behind.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, () => process.exit(130));
// Eight cores give six workers, one core still gives two.
await compare({ commits, groups: wanted, folder, workers: Math.max(2, Math.round(availableParallelism() * 0.75)) });
process.exit();
