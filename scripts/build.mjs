import { cpSync, existsSync, readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { extname, join } from 'node:path';
import { changedParts, distFolder, hashOfInputs, inputsFile } from './lib/build.mjs';
import { projectFolder } from './lib/console.mjs';
import { POLICY_FILE, pagePolicy } from './lib/pagePolicy.mjs';
import { installPackages } from './lib/setup.mjs';

// npm run build: bundles the host, the sample server and the pages into dist/, each only when its sources have changed.
await installPackages();
// A test run may have asked for this build, and its setting would bundle the slow form of the screen framework.
process.env.NODE_ENV = 'production';
const { build } = await import('vite');
const { inEnglish } = await import('./lib/english.mjs');
const { pageConfig } = await import('./lib/pages.mjs');
const { filesIn } = await import('./lib/sources.mjs');

/** @typedef {import('./lib/build.mjs').Part} Part */
/** @typedef {import('vite').InlineConfig} Config */

const renderer = join(projectFolder, 'renderer');
const startModule = /renderer\/index\.tsx$/;

/** @type {Record<Part, (outDir: string) => Config>} */
const configs = {
  main: (outDir) => nodeConfig(['main/start.ts', 'main/agent/worker/toolProcess.ts', ...workersIn('main')], outDir),
  'sample-server': (outDir) => nodeConfig(['sample-server/index.ts', ...workersIn('sample-server')], outDir),
  'sample-server-en': (outDir) => ({ ...configs['sample-server'](outDir), plugins: [inEnglish()] }),
  pages: (outDir) => ({
    ...pageConfig,
    build: {
      outDir,
      emptyOutDir: true,
      target: 'es2022',
      sourcemap: true,
      reportCompressedSize: false,
      chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
      rolldownOptions: {
        input: readdirSync(renderer)
          .filter((name) => name.endsWith('.html'))
          .map((name) => join(renderer, name)),
        // All that the login window shows is one file: it opens first, and would wait for forty small ones.
        output: { codeSplitting: { groups: [{ name: 'start', test: startModule }] } },
      },
    },
  }),
};

/** What the host and the sample server start beside themselves. @param {string} folder */
const workersIn = (folder) => filesIn(folder, /\.worker\.mjs$/);

/**
 * Packages stay outside the bundle: some load parts of themselves by name, some are native.
 * @param {string[]} entries
 * @param {string} outDir
 * @returns {Config}
 */
function nodeConfig(entries, outDir) {
  return {
    configFile: false,
    root: projectFolder,
    publicDir: false,
    logLevel: 'warn',
    build: {
      outDir,
      emptyOutDir: true,
      ssr: true,
      target: 'node20',
      sourcemap: true,
      rolldownOptions: {
        input: entries.map((entry) => join(projectFolder, entry)),
        // All in one folder, so that "beside this file" means the same place for each of them.
        output: {
          entryFileNames: ({ facadeModuleId }) => `[name]${extname(facadeModuleId ?? '').replace('.ts', '.js')}`,
          chunkFileNames: '[name]-[hash].js',
          sourcemapExcludeSources: true, // Node reads the maps at each start, and the sources are here anyway
        },
      },
    },
  };
}

/**
 * The new part takes the old one's place at the end, whole.
 * @param {Part} part
 */
async function buildPart(part) {
  const inputs = hashOfInputs(part);
  const fresh = join(distFolder, `.${part}-${process.pid}`);
  const place = join(distFolder, part);
  const start = Date.now();
  try {
    await build(configs[part](fresh));
    if (part === 'pages') addStatics(fresh);
    writeFileSync(inputsFile(fresh), inputs);
    rmSync(place, { recursive: true, force: true });
    renameSync(fresh, place);
  } finally {
    rmSync(fresh, { recursive: true, force: true });
  }
  console.log(`dist/${part} built in ${((Date.now() - start) / 1000).toFixed(1)} s`);
}

/** The pages' static files are served as they stand. @param {string} folder */
function addStatics(folder) {
  const statics = join(renderer, 'static');
  if (existsSync(statics)) cpSync(statics, join(folder, 'static'), { recursive: true });
  const pages = readdirSync(folder).filter((name) => name.endsWith('.html'));
  writeFileSync(join(folder, POLICY_FILE), pagePolicy(pages.map((name) => readFileSync(join(folder, name), 'utf8'))));
}

const asked = /** @type {Part[]} */ (process.argv.slice(2));
const changed = changedParts(asked.length > 0 ? asked : undefined);
if (changed.length === 0) console.log('dist/ is up to date');
for (const result of await Promise.allSettled(changed.map(buildPart))) {
  if (result.status === 'fulfilled') continue;
  console.error(result.reason.message);
  process.exitCode = 1;
}
