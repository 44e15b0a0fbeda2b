import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vite';

/** `SERVER=http://127.0.0.1:… npx vite e2e/gallery` puts a sample server behind the forms, see `forms/main.tsx`. */
const target = process.env.SERVER;

const pictures = fileURLToPath(new URL('../../renderer/static', import.meta.url));

// The widgets lie outside this folder.
export default defineConfig({
  cacheDir: '../../.cache/gallery',
  server: {
    fs: { allow: ['../..'] },
    proxy: {
      // Saved records name the client's own pictures by the address that they have in the client.
      '/static': { bypass: ({ url = '' }) => url.replace('/static', `/@fs${pictures}`) },
      ...(target && { '/api': { target }, '/media': { target } }),
    },
  },
});
