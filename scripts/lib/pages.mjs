import { join } from 'node:path';
import react from '@vitejs/plugin-react';
import { projectFolder } from './console.mjs';
import { frameFiles } from './frameFiles.mjs';
import { pagePackages } from './pagePackages.mjs';

/**
 * What the built pages and the development server have in common.
 * @type {import('vite').InlineConfig}
 */
export const pageConfig = {
  configFile: false,
  root: join(projectFolder, 'renderer'),
  publicDir: false,
  logLevel: 'warn',
  plugins: [react(), frameFiles()],
  optimizeDeps: { include: pagePackages() },
  worker: { format: 'es' },
};
