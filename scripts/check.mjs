/*
 * Runs the project's own checks of its sources and texts, and prints the problems they return.
 * Arguments pick checks by their key in `checks`, and the picked ones run in the order of that
 * table, not of the arguments. Checks of code share one parse through `sourcesIn`, while texts and
 * samples are read as they stand. One problem is enough for exit code 1.
 */
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { checkDisplayTexts } from './lib/checkDisplayTexts.mjs';
import { checkEvents } from './lib/checkEvents.mjs';
import { checkFieldTypes } from './lib/checkFieldTypes.mjs';
import { checkImports } from './lib/checkImports.mjs';
import { checkMarkup } from './lib/checkMarkup.mjs';
import { checkTranslations } from './lib/checkTranslations.mjs';
import { projectFolder } from './lib/console.mjs';
import { checkEnglish, readEnglish } from './lib/english.mjs';
import { filesIn, readSources } from './lib/sources.mjs';

// node scripts/check.mjs [imports] [events] [fields] [markup] [texts] [samples]: the checks of our own, all when none is named.
const folders = ['main', 'bridge', 'renderer', 'sample-server', 'e2e', 'scripts'];
const checks = {
  imports: () => checkImports(sourcesIn(folders)),
  events: () => checkEvents(sourcesIn(['main', 'bridge', 'renderer'])),
  fields: () => checkFieldTypes(sourcesIn(['renderer', 'sample-server'])),
  markup: () => checkMarkup(sourcesIn(['renderer'])),
  texts: () => {
    const sources = sourcesIn(['renderer']);
    return [...checkTranslations(sources, readTexts()), ...checkDisplayTexts(sources)];
  },
  samples: () => checkEnglish(readSamples(), readEnglish()),
};

/** @type {import('./lib/sources.mjs').Source[] | undefined} */
let all;

/**
 * Each file is parsed once for all checks.
 * @param {string[]} wanted
 */
function sourcesIn(wanted) {
  all ??= readSources(folders);
  // The slash ends the folder's name: "main" takes "main/start.ts" but not "mainland/a.ts".
  return all.filter(({ path }) => wanted.some((folder) => path.startsWith(`${folder}/`)));
}

function readSamples() {
  const paths = filesIn('sample-server', /\.ts$/).filter((path) => !path.endsWith('.test.ts'));
  return Object.fromEntries(paths.map((path) => [path, readFileSync(join(projectFolder, path), 'utf8')]));
}

function readTexts() {
  const folder = 'renderer/locales';
  const files = filesIn(folder, /\.json$/);
  return Object.fromEntries(
    files.map((file) => {
      // "renderer/locales/en/pages/login.json" becomes "en/pages/login": the language, then the
      // namespace.
      const name = file.slice(folder.length + 1, -'.json'.length);
      return [name, JSON.parse(readFileSync(join(projectFolder, file), 'utf8'))];
    }),
  );
}

const asked = process.argv.slice(2);
const problems = Object.entries(checks)
  .filter(([name]) => asked.length === 0 || asked.includes(name))
  .flatMap(([, check]) => check());
for (const problem of problems) console.error(problem);
// Setting the code instead of calling `process.exit` lets Node finish writing the problems first.
process.exitCode = problems.length > 0 ? 1 : 0;
