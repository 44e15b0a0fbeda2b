import { fileURLToPath } from 'node:url';
import { defineConfig, type Plugin } from 'vite';
import { dashboardTemplates, pictureOf } from '../../sample-server/data/dashboardTemplates';
import { frameFiles } from '../../scripts/lib/frameFiles.mjs';

/** `SERVER=http://127.0.0.1:… npx vite e2e/gallery` puts a sample server behind the forms, see `forms/main.tsx`. */
const target = process.env.SERVER;

const pictures = fileURLToPath(new URL('../../renderer/static', import.meta.url));

/** The files of ready-made dashboards, as a server has them. */
const templates: Plugin = {
  name: 'dashboard-templates',
  configureServer({ middlewares }) {
    middlewares.use('/media/customTemplates', ({ url = '' }, answer, next) => {
      const [, folder, file] = url.split('/');
      const template = dashboardTemplates.find((one) => one.folder === folder);
      if (!template?.dashboard && file === 'index.json') {
        answer.statusCode = 404;
        answer.end();
      } else if (template && file === 'index.json') answer.end(JSON.stringify(template.dashboard));
      else if (template) answer.setHeader('content-type', 'image/svg+xml').end(pictureOf(template));
      else next();
    });
  },
};

// The widgets lie outside this folder.
export default defineConfig({
  plugins: [templates, frameFiles()],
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
