import { once } from 'node:events';
import { createServer as createHttpServer } from 'node:http';
import { buildWhatChanged } from './lib/build.mjs';
import { requireDisplay, startClient, startSampleServer, temporaryUserData } from './lib/client.mjs';
import { setUp } from './lib/setup.mjs';

// npm run dev: the demo with pages that follow each saved change. It takes the flags of npm start.
requireDisplay();
await setUp();
await buildWhatChanged(['main', 'sample-server']);
// The host loads its pages from there instead of dist/.
process.env.MOVARA_PAGES = await servePages();
await startClient(['--server', await startSampleServer(), '--user-data-dir', temporaryUserData()]);

/** As a guest of our own server the build tool leaves signals and the end of the process to the host. */
async function servePages() {
  const { createServer } = await import('vite');
  const { pageConfig } = await import('./lib/pages.mjs');
  const server = createHttpServer();
  const pages = await createServer({ ...pageConfig, server: { middlewareMode: true, hmr: { server } } });
  server.on('request', pages.middlewares).listen(0, '127.0.0.1');
  await once(server, 'listening');
  const { port } = /** @type {import('node:net').AddressInfo} */ (server.address());
  return `http://127.0.0.1:${port}`;
}
