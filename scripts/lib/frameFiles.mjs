import { createHash } from 'node:crypto';
import { dirname } from 'node:path';

/** What `import files from './frame?frame'` begins and ends with. */
const QUERY = '?frame';
/** Under which the development server has them. */
const SERVED = '/@frame/';

const TYPES = { js: 'text/javascript', css: 'text/css' };

/**
 * Pages of authors run in frames without an origin, which can load no modules. So what runs there with them is a plain
 * script with its style sheet, built apart from the pages: `import files from './frame/index.ts?frame'` gives the
 * addresses of both.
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
      const built = await buildFrame(id.slice(0, -QUERY.length));
      const addresses = built.map(({ ending, content }) => {
        const name = `frame-${createHash('sha256').update(content).digest('hex').slice(0, 8)}.${ending}`;
        if (isBuild) this.emitFile({ type: 'asset', fileName: `assets/${name}`, source: content });
        else served.set(SERVED + name, { type: TYPES[ending], content });
        return isBuild ? `/assets/${name}` : SERVED + name;
      });
      return `export default ${JSON.stringify(addresses)};`;
    },
  };
}

/**
 * Frames write no workbooks, and the writer of PDF files has these for pages, which nobody hands it. Each frame reads its
 * whole script anew.
 */
const UNUSED = ['@cj-tech-master/excelts', 'html2canvas', 'canvg', 'dompurify'];

/** @type {import('vite').Plugin} */
const withoutUnused = {
  name: 'without-unused',
  enforce: 'pre',
  resolveId: (id) => (UNUSED.includes(id) ? `\0${id}` : undefined),
  load: (id) => (UNUSED.includes(id.slice(1)) ? 'export default {};' : undefined),
};

/**
 * @param {string} entry
 * @returns {Promise<{ ending: 'js' | 'css', content: string }[]>}
 */
async function buildFrame(entry) {
  const { build } = await import('vite');
  const result = await build({
    configFile: false,
    root: dirname(entry),
    publicDir: false,
    logLevel: 'error',
    plugins: [withoutUnused],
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
        output: { format: 'iife', codeSplitting: false },
        // Workers of the engine are for files, which no frame writes.
        onLog: (level, log, handle) => log.code !== 'EMPTY_IMPORT_META' && handle(level, log),
      },
    },
  });
  const files = [result].flat().flatMap((part) => ('output' in part ? part.output : []));
  const script = files.find((file) => file.type === 'chunk');
  const style = files.find((file) => file.type === 'asset' && file.fileName.endsWith('.css'));
  return [
    ...(style?.type === 'asset' ? [{ ending: /** @type {const} */ ('css'), content: String(style.source) }] : []),
    { ending: /** @type {const} */ ('js'), content: script?.type === 'chunk' ? script.code : '' },
  ];
}
