import { buildWhatChanged } from './lib/build.mjs';
import { requireDisplay, startClient, startSampleServer, temporaryUserData } from './lib/client.mjs';
import { setUp } from './lib/setup.mjs';

// npm run dev: the demo with pages that follow each saved change. It takes the flags of npm start.
requireDisplay();
await setUp();
await buildWhatChanged(['main', 'sample-server']);
const { createServer } = await import('vite');
const { pageConfig } = await import('./lib/pages.mjs');
const pages = await createServer({ ...pageConfig, server: { host: '127.0.0.1' } });
await pages.listen();
// The host loads its pages from there instead of dist/.
process.env.MOVARA_PAGES = pages.resolvedUrls?.local[0];
await startClient(['--server', await startSampleServer(), '--user-data-dir', temporaryUserData()]);
