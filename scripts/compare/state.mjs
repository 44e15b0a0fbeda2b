import { execSync } from 'node:child_process';
import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join, relative, resolve } from 'node:path';
import { Worker } from 'node:worker_threads';
import { build } from 'vite';
import { projectFolder } from '../lib/console.mjs';
import { POLICY_FILE, pagePolicy } from '../lib/pagePolicy.mjs';
import { pageConfig } from '../lib/pages.mjs';

const kit = join(projectFolder, 'scripts', 'compare');
/** What drives both states, and so comes from the present files. */
const SHARED = /^(scripts|e2e)\b/;

/**
 * The client and the sample server of a commit, or of the present files, with the scripts that drive them. Packages are
 * those that are installed.
 * @param {string | undefined} commit
 * @param {string} folder a new one, for all that this needs
 */
export async function openState(commit, folder) {
  const source = commit ? join(folder, 'source') : projectFolder;
  mkdirSync(join(folder, 'source'), { recursive: true });
  const parts = 'renderer bridge sample-server package.json';
  if (commit) execSync(`git archive ${commit} ${parts} | tar -x -C "${source}"`, { cwd: projectFolder });
  symlinkSync(join(projectFolder, 'node_modules'), join(folder, 'node_modules'), 'junction');

  /** @type {Set<string>} */
  const missing = new Set();
  const renderer = join(source, 'renderer');
  const workers = readdirSync(join(source, 'sample-server'), { recursive: true, encoding: 'utf8' })
    .filter((name) => name.endsWith('.worker.mjs'))
    .map((name) => join(source, 'sample-server', name));
  const html = readdirSync(renderer).filter((name) => name.endsWith('.html'));
  const options = { target: 'es2022', reportCompressedSize: false, minify: false };
  const shared = { shimMissingExports: true, onLog: () => {} };
  const pages = join(folder, 'pages');
  await Promise.all([
    build({
      ...pageConfig,
      logLevel: 'error',
      root: renderer,
      plugins: [codeOf(source, missing), pageConfig.plugins],
      build: {
        ...options,
        outDir: pages,
        rolldownOptions: {
          ...shared,
          input: {
            ...Object.fromEntries(html.map((name) => [name, join(renderer, name)])),
            compare: join(kit, 'page.ts'),
          },
          output: { entryFileNames: '[name].js' },
        },
      },
    }),
    build({
      configFile: false,
      root: source,
      publicDir: false,
      logLevel: 'error',
      plugins: [codeOf(source, missing)],
      build: {
        ...options,
        outDir: join(folder, 'server'),
        ssr: true,
        rolldownOptions: {
          ...shared,
          input: [join(kit, 'server.ts'), ...workers],
          output: {
            entryFileNames: ({ facadeModuleId }) => (facadeModuleId?.endsWith('.mjs') ? '[name].mjs' : '[name].js'),
          },
        },
      },
    }),
  ]);
  writeFileSync(join(pages, 'compare.html'), '<!doctype html><body><script type="module" src="/compare.js"></script>');
  writeFileSync(join(pages, POLICY_FILE), pagePolicy(html.map((name) => readFileSync(join(pages, name), 'utf8'))));

  const server = new Worker(join(folder, 'server', 'server.js'), { stderr: true }); // it tells of each request that fails
  /** @type {{ url: string, token: string }} */
  const { url, token } = await new Promise((done, failed) => server.once('message', done).once('error', failed));
  return { url, token, missing: [...missing], name: commit ?? 'present files' };
}

/** @typedef {Awaited<ReturnType<typeof openState>>} State */

/**
 * What the scripts import of the client comes from the state that they drive. A file that it lacks is an empty one there.
 * @param {string} source
 * @param {Set<string>} missing
 * @returns {import('vite').Plugin}
 */
const codeOf = (source, missing) => ({
  name: 'code-of-a-state',
  enforce: 'pre',
  async resolveId(id, importer) {
    if (!importer || !id.startsWith('.')) return undefined;
    const from = relative(projectFolder, dirname(importer));
    const path = relative(projectFolder, resolve(dirname(importer), id));
    if (!SHARED.test(from) || SHARED.test(path)) return undefined;
    const found = await this.resolve(join(source, path));
    if (!found) missing.add(path);
    return found ?? `\0missing:${path}`;
  },
  load: (id) => (id.startsWith('\0missing:') ? 'export {};' : undefined),
});
