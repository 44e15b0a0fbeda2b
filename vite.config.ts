import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig, type TestProjectInlineConfiguration } from 'vitest/config';
import pkg from './package.json' with { type: 'json' };
import { findBrowser } from './scripts/lib/browser.mjs';

// A page package met for the first time makes the test server reload and fail that run: name them all.
const hostOnly = /^(chokidar|croner|x11|@homebridge|@napi-rs|@fontsource|@fortawesome|@tiptap\/pm$|@noble)/;
const pagePackages = Object.keys(pkg.dependencies).filter((name) => !hostOnly.test(name));

const outside = ['**/node_modules/**', 'dist/**', '.cache/**'];
const browserArgs = [
  '--disable-quic',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--no-first-run',
];

type ProjectTest = NonNullable<TestProjectInlineConfiguration['test']>;
const inNode = (test: ProjectTest): TestProjectInlineConfiguration => ({
  extends: true,
  test: { environment: 'node', exclude: outside, ...test },
});
const inPage = (test: ProjectTest): TestProjectInlineConfiguration => ({
  extends: true,
  test: {
    exclude: outside,
    ...test,
    browser: {
      enabled: true,
      headless: true,
      screenshotFailures: false,
      provider: playwright({ launchOptions: { executablePath: findBrowser(), args: browserArgs } }),
      instances: [{ browser: 'chromium' }],
    },
  },
});

export default defineConfig(({ mode }) => ({
  plugins: [react()],
  // Several test runs at the same time need a cache folder each.
  cacheDir: process.env.VITE_CACHE_DIR ?? 'node_modules/.vite',
  optimizeDeps: { include: [...pagePackages, '@noble/hashes/sha2.js', '@noble/ciphers/aes.js'] },
  test: {
    projects:
      mode === 'bench'
        ? [
            inNode({ name: 'node', include: ['**/*.bench.ts'], exclude: ['**/*.page.bench.ts', ...outside] }),
            inPage({ name: 'page', include: ['**/*.page.bench.ts'] }),
          ]
        : [
            inNode({ name: 'node', include: ['**/*.test.ts'], exclude: ['**/*.page.test.*', ...outside] }),
            inPage({ name: 'page', include: ['**/*.page.test.{ts,tsx}'] }),
            inNode({
              name: 'walk',
              include: ['e2e/**/*.walk.ts'],
              globalSetup: './e2e/kit/prepare.ts',
              testTimeout: 60_000,
              hookTimeout: 60_000,
              // Each walk runs a whole client: half as many at a time as there are cores, and not beside the other tests.
              maxWorkers: '50%',
              sequence: { groupOrder: 1 },
            }),
          ],
  },
}));
