import { defineConfig } from 'vite';

// npx vite e2e/gallery/pages: pages made of the shared pieces, with their data in memory.
export default defineConfig({
  cacheDir: '../../../.cache/gallery-pages',
  server: { fs: { allow: ['../../..'] } },
});
