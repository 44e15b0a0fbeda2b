import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig, type TestProjectInlineConfiguration } from 'vitest/config';
import { findBrowser } from './scripts/lib/browser.mjs';
import { frameFiles } from './scripts/lib/frameFiles.mjs';
import { pagePackages } from './scripts/lib/pagePackages.mjs';

const outside = ['**/node_modules/**', 'dist/**', '.cache/**'];
const browserArgs = [
  '--disable-quic',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--no-first-run',
];

/** A slow machine gets its time; a good test never waits that long. */
const PATIENCE_MS = 300_000;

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
  plugins: [react(), frameFiles()],
  // Several test runs at the same time need a cache folder each.
  cacheDir: process.env.VITE_CACHE_DIR ?? 'node_modules/.vite',
  optimizeDeps: { include: pagePackages() },
  test: {
    setupFiles: './e2e/kit/setup.ts',
    testTimeout: PATIENCE_MS,
    hookTimeout: 120_000,
    // Counts only here, and not in the project of the pages.
    browser: { connectTimeout: PATIENCE_MS },
    expect: { poll: { timeout: 120_000 } },
    projects:
      mode === 'bench'
        ? [
            inNode({ name: 'node', include: ['**/*.bench.ts'], exclude: ['**/*.page.bench.ts', ...outside] }),
            // Nor one kind beside the other: what runs beside a measurement changes it.
            inPage({ name: 'page', include: ['**/*.page.bench.ts'], sequence: { groupOrder: 1 } }),
          ]
        : [
            // One kind after the other: a browser beside busy workers answers late.
            inNode({ name: 'node', include: ['**/*.test.ts'], exclude: ['**/*.page.test.*', ...outside] }),
            inPage({ name: 'page', include: ['**/*.page.test.{ts,tsx}'], retry: 1, sequence: { groupOrder: 1 } }),
            inNode({
              name: 'walk',
              include: ['e2e/**/*.walk.ts'],
              retry: 1,
              globalSetup: './e2e/kit/prepare.ts',
              // Each walk runs a whole client.
              maxWorkers: '50%',
              sequence: { groupOrder: 2 },
            }),
          ],
  },
}));
