import { createHash } from 'node:crypto';
import { dirname } from 'node:path';

/** What `import files from './frame?frame'` begins and ends with. */
const QUERY = '?frame';
/** Under which the development server has them. */
const SERVED = '/@frame/';

const TYPES = { js: 'text/javascript', css: 'text/css' };

/**
 * @typedef {keyof typeof TYPES} Ending
 * @typedef {(ending: Ending, content: string) => string} Publish gives a file its address
 * @typedef {{ file: string, needs: string[] }} Part
 * @typedef {import('vite').Rolldown.OutputChunk} Chunk
 */

/**
 * Pages of authors run in frames without an origin, which can load no modules. So what runs there with them is a plain
 * script with its style sheet, built apart from the pages: `import files from './frame/index.ts?frame'` gives the
 * addresses of both. What the script imports later is a file of its own, as in pages. The script fetches its text, which
 * the client has to hand in where a frame may fetch nothing.
 * @returns {import('vite').Plugin}
 */
export function frameFiles() {
  /** @type {Map<string, { type: string, content: string }>} */
  const served = new Map();
  let isBuild = false;
  return {
    name: 'frame-files',
    configResolved({ command }) {
      isBuild = command === 'build';
    },
    configureServer({ middlewares }) {
      middlewares.use((request, response, next) => {
        const file = served.get(request.url ?? '');
        if (file) response.setHeader('content-type', file.type).end(file.content);
        else next();
      });
    },
    async load(id) {
      if (!id.endsWith(QUERY)) return undefined;
      const addresses = await buildFrame(id.slice(0, -QUERY.length), (ending, content) => {
        const name = `frame-${createHash('sha256').update(content).digest('hex').slice(0, 8)}.${ending}`;
        if (isBuild) this.emitFile({ type: 'asset', fileName: `assets/${name}`, source: content });
        else served.set(SERVED + name, { type: TYPES[ending], content });
        return isBuild ? `/assets/${name}` : SERVED + name;
      });
      return `export default ${JSON.stringify(addresses)};`;
    },
  };
}

/** Frames write no workbooks, and the writer of PDF files has these for pages, which nobody hands it. */
const UNUSED = ['@cj-tech-master/excelts', 'html2canvas', 'canvg'];

/** @type {import('vite').Plugin} */
const withoutUnused = {
  name: 'without-unused',
  enforce: 'pre',
  resolveId: (id) => (UNUSED.includes(id) ? `\0${id}` : undefined),
  load: (id) => (UNUSED.includes(id.slice(1)) ? 'export default {};' : undefined),
};

/** What the name of a style sheet gets when it becomes a script. */
const ADDS = '.adds.js';

/**
 * A style sheet that is imported later comes as a script that adds it: the frame could load no other.
 * @type {import('vite').Plugin}
 */
const lateStyles = {
  name: 'late-styles',
  enforce: 'pre',
  async resolveDynamicImport(id, importer) {
    if (typeof id !== 'string' || !id.endsWith('.css')) return undefined;
    const found = await this.resolve(id, importer);
    return found && found.id + ADDS;
  },
  load: (id) =>
    id.endsWith(ADDS)
      ? `import style from ${JSON.stringify(`${id.slice(0, -ADDS.length)}?inline`)};
         document.head.append(Object.assign(document.createElement('style'), { textContent: style }));`
      : undefined,
};

/**
 * @param {string} entry
 * @param {Publish} publish
 * @returns {Promise<string[]>}
 */
async function buildFrame(entry, publish) {
  const { build } = await import('vite');
  const result = await build({
    configFile: false,
    root: dirname(entry),
    publicDir: false,
    logLevel: 'error',
    plugins: [withoutUnused, lateStyles],
    build: {
      write: false,
      target: 'es2022',
      // The frame may load nothing else.
      assetsInlineLimit: Number.POSITIVE_INFINITY,
      cssCodeSplit: false,
      reportCompressedSize: false,
      chunkSizeWarningLimit: Number.POSITIVE_INFINITY,
      rolldownOptions: {
        input: entry,
        output: { format: 'cjs', exports: 'named' },
        // Workers of the engine are for files, which no frame writes.
        onLog: (level, log, handle) => log.code !== 'EMPTY_IMPORT_META' && handle(level, log),
      },
    },
  });
  const files = [result].flat().flatMap((part) => ('output' in part ? part.output : []));
  const style = files.find((file) => file.type === 'asset' && file.fileName.endsWith('.css'));
  return [
    ...(style?.type === 'asset' ? [publish('css', String(style.source))] : []),
    publish(
      'js',
      scriptOf(
        files.filter((file) => file.type === 'chunk'),
        publish,
      ),
    ),
  ];
}

/**
 * The script with all that it needs to begin, and the addresses of what it may import later.
 * @param {Chunk[]} chunks
 * @param {Publish} publish
 */
function scriptOf(chunks, publish) {
  /** @type {Set<Chunk>} */
  const first = new Set(chunks.filter(({ isEntry }) => isEntry));
  for (const { imports } of first) for (const chunk of chunks) if (imports.includes(chunk.fileName)) first.add(chunk);
  /** @type {Record<string, Part>} */
  const parts = {};
  for (const chunk of chunks.filter((one) => !first.has(one)))
    parts[nameOf(chunk.fileName)] = { file: publish('js', chunk.code), needs: chunk.imports.map(nameOf) };
  // In brackets they are read once: the browser takes others for functions that may never run.
  const own = Array.from(first, ({ fileName, code }) => `"${nameOf(fileName)}":(function(exports,require){${code}\n})`);
  return `(${runParts})({${own}},${JSON.stringify(parts)});`;
}

/**
 * How the parts call each other.
 * @param {string} file
 */
const nameOf = (file) => `./${file.split('/').at(-1)}`;

/** @typedef {(exports: object, require: (name: string) => unknown) => void} Script */

/**
 * Runs in the frame, as text, so it must stand alone: runs the first of the scripts that are there, and hands each script
 * what it asks for, or the promise of what is still to come.
 * @param {Record<string, Script>} scripts
 * @param {Record<string, Part>} parts
 */
function runParts(scripts, parts) {
  /** @type {Record<string, unknown>} */
  const known = {};
  /** @type {(name: string, script?: Script) => unknown} */
  const run = (name, script) => {
    const exports = {};
    known[name] = exports;
    script?.(exports, require);
    return exports;
  };
  /** @type {(name: string) => Promise<unknown>} */
  const load = async (name) => {
    const { file = '', needs = [] } = parts[name] ?? {};
    try {
      const answer = await fetch(file);
      if (!answer.ok) throw new Error(`${file} did not come`);
      const [code] = await Promise.all([answer.text(), ...needs.map(require)]);
      return run(name, /** @type {Script} */ (new Function('exports', 'require', code)));
    } catch (error) {
      delete known[name]; // whoever asks again tries again
      throw error;
    }
  };
  /** @type {(name: string) => unknown} */
  const require = (name) => {
    known[name] ??= name in scripts ? run(name, scripts[name]) : load(name);
    return known[name];
  };
  require(Object.keys(scripts)[0] ?? '');
}
