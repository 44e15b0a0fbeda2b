import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import pkg from './package.json' with { type: 'json' };

// A page package met for the first time makes the test server reload and fail that run: name them all.
const hostOnly = /^(chokidar|croner|x11|@homebridge|@napi-rs|@fontsource|@fortawesome|@tiptap\/pm$|@noble)/;
const pagePackages = Object.keys(pkg.dependencies).filter((name) => !hostOnly.test(name));

const outside = ['**/node_modules/**', 'dist/**', 'e2e/**'];
const browserArgs = [
  '--disable-quic',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--no-first-run',
];

export default defineConfig({
  plugins: [react()],
  // Several test runs at the same time need a cache folder each.
  cacheDir: process.env.VITE_CACHE_DIR ?? 'node_modules/.vite',
  optimizeDeps: { include: [...pagePackages, '@noble/hashes/sha2.js', '@noble/ciphers/aes.js'] },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'node',
          environment: 'node',
          include: ['**/*.test.ts'],
          exclude: ['**/*.page.test.*', ...outside],
        },
      },
      {
        extends: true,
        test: {
          name: 'page',
          include: ['**/*.page.test.{ts,tsx}'],
          exclude: outside,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: { executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium', args: browserArgs },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
    ],
  },
});
