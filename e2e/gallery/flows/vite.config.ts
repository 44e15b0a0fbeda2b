import { fileURLToPath } from 'node:url';
import { defineConfig, runnerImport } from 'vite';

// npx vite e2e/gallery/flows: the forms talk to a sample server of their own.
const file = fileURLToPath(new URL('../../../sample-server/server.ts', import.meta.url));
const { createSampleServer } = (await runnerImport<typeof import('../../../sample-server/server')>(file)).module;
const server = createSampleServer();
const target = await server.listen();
process.env.VITE_SAMPLE_TOKEN = server.loginByName('demo');

export default defineConfig({
  cacheDir: '../../../.cache/gallery-flows',
  server: { fs: { allow: ['../../..'] }, proxy: { '/api': target, '/media': target } },
});
