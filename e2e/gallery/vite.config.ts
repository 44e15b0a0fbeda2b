import { defineConfig } from 'vite';

// The widgets lie outside this folder.
export default defineConfig({
  cacheDir: '../../.cache/gallery',
  server: { fs: { allow: ['../..'] } },
});
