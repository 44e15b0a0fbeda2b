import { defineConfig } from 'vite';

/** `SERVER=http://127.0.0.1:… npx vite e2e/gallery` puts a sample server behind the forms, see `forms/main.tsx`. */
const target = process.env.SERVER;

// The widgets lie outside this folder.
export default defineConfig({
  cacheDir: '../../.cache/gallery',
  server: {
    fs: { allow: ['../..'] },
    proxy: target ? { '/api': { target }, '/media': { target } } : undefined,
  },
});
