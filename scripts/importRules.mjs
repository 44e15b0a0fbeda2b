/*
 * Who may import whom; docs/architecture.md tells the reasons. Each row is a folder, or a file without its ending, and
 * names the folders it may import beside itself. The most specific row holds. A new area gets its row with its
 * first file.
 */

/** The parts of the chart engine: what charts are made of knows no widget, only what it needs of one. */
const chartParts = [
  'renderer/charts/contracts',
  'renderer/charts/core',
  'renderer/charts/core/LMChart',
  'renderer/charts/core/LibraryChart',
  'renderer/charts/core/CartesianChart',
];

/** The pages' shared folders from the top down: each may import those above it. */
const pageFolders = [
  'renderer/contracts',
  'renderer/kernel',
  'renderer/platform',
  'renderer/widgets',
  'renderer/query',
  ...chartParts,
  'renderer/charts',
  'renderer/dashboard',
  'renderer/report',
  'renderer/shell/core',
  'renderer/services',
  'renderer/shell/ui',
];
const engines = [
  ...['kernel', 'platform', 'widgets', 'query', 'charts', 'dashboard', 'report'].map((name) => `renderer/${name}`),
  ...chartParts,
];

/** One folder per area of the client. They may use each other's index.ts, never their inside, and never in a circle. */
export const features = ['agent', 'forms', 'data', 'documents', 'agent-admin', 'admin', 'portal'].map(
  (name) => `renderer/${name}`,
);

const upToFeatures = ['bridge', ...pageFolders, ...features];

/** The pages in which dashboards, charts and reports are designed. Each may import those above it. */
const designers = [
  'renderer/dashboard/designer-panels',
  'renderer/dashboard/chart-designer',
  'renderer/dashboard/designer',
  'renderer/documents/analysis/designer',
  'renderer/dashboard/adhoc/designer',
  'renderer/report/designer',
  'renderer/documents/html-bi/designer',
];

/** @type {Record<string, string[]>} */
export const folders = {
  bridge: [],

  'main/limits': [],
  'main/platform': ['bridge', 'main/limits'],
  'main/host': ['bridge', 'main/limits', 'main/platform', 'main/agent'],
  'main/agent': ['bridge', 'main/limits', 'main/platform', 'main/host'],
  'main/channels': ['bridge', 'main/limits', 'main/platform', 'main/host', 'main/agent'],
  'main/start': ['bridge', 'main'],
  'main/index': ['bridge', 'main', 'package.json'],

  ...Object.fromEntries(pageFolders.map((folder, place) => [folder, ['bridge', ...pageFolders.slice(0, place)]])),
  ...Object.fromEntries(features.map((folder) => [folder, upToFeatures])),
  'renderer/shell/frame': [...upToFeatures, ...designers],
  // Designer pages stand beside their engine and may use everything; the engine doesn't know them.
  ...Object.fromEntries(designers.map((folder, place) => [folder, [...upToFeatures, ...designers.slice(0, place)]])),
  'renderer/locales': [],
  'renderer/globals': ['bridge', 'renderer'],
  'renderer/index': ['bridge', 'renderer'],

  'sample-server': ['bridge', 'renderer/contracts', 'renderer/kernel'],
  e2e: ['bridge', 'main', 'renderer', 'sample-server', 'scripts'],
  scripts: ['main/platform/languages'],
  'scripts/compare': ['bridge', 'renderer', 'sample-server', 'e2e', 'scripts'],
};

/** What every page folder may import too. */
export const pageData = ['renderer/static', 'renderer/locales', 'renderer/index.css'];

/** What tests and measurements may import beside what their folder may. */
export const testHelpers = ['e2e', 'sample-server', 'scripts'];

const rows = Object.keys(folders);

/**
 * Packages that some rows may not import; tests may.
 * @type {{ packages: RegExp, notIn: string[], instead: string }[]}
 */
export const packageRules = [
  {
    packages: /^(echarts|@cj-tech-master\/excelts|jspdf|docx$|@bwip-js\/|@zumer\/snapdom|x11|@homebridge\/|@napi-rs\/)/,
    notIn: rows.filter((row) => !row.endsWith('/platform')),
    instead: 'Use the thin layer over it in the platform folder of your side, or add there what it lacks.',
  },
  {
    packages: /^pdfjs-dist/,
    notIn: rows.filter((row) => !row.endsWith('/platform') && row !== 'sample-server'),
    instead: 'Use the thin layer over it in the platform folder of your side, or add there what it lacks.',
  },
  {
    packages: /^(react|antd|@ant-design\/|@dnd-kit\/|@xyflow\/|slate-react)/,
    notIn: ['bridge', 'renderer/contracts', ...engines],
    instead: 'Engines build on the widget kit, and pages put them on the screen.',
  },
  {
    packages: /^sql\.js/,
    notIn: rows.filter((row) => row !== 'sample-server'),
    instead: 'The client holds no database: ask the server.',
  },
  {
    packages: /^node:/,
    notIn: ['bridge', ...rows.filter((row) => row.startsWith('renderer/'))],
    instead: 'Pages run in a browser: ask the host through the bridge.',
  },
];

/** Folders that may turn texts into elements of a page. All others hand them clean markup. */
export const markupWriters = ['renderer/kernel/html/', 'renderer/widgets/base/', 'renderer/widgets/frame/'];

/** Files whose markup nobody has to clean: every text in it is escaped where it is put in. */
export const markupMakers = ['renderer/agent/views/answer/highlight.ts', 'renderer/agent/views/files/sheetHtml.ts'];

/**
 * The cure for a forbidden import, by the row of the importing file.
 * @param {string} row
 */
export function adviceFor(row) {
  if (row === 'bridge') return 'The bridge is what host and pages agree on, so it knows neither.';
  if (engines.includes(row)) {
    return 'An engine gets what it needs from above as an option or through a registry that the upper folder fills.';
  }
  if (row.startsWith('renderer/')) {
    return 'Move a shared type up to contracts, a pure helper to kernel, a server call to services; for the rest the upper folder fills a hook or a registry of the lower one.';
  }
  return 'Hand it in through the constructor, from main/index.ts.';
}
