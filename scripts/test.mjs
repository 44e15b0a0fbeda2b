/*
 * Sets up the project, runs the static checks and the build side by side as Node processes, then
 * runs Vitest inside this process. Checks and single tests go into the same two counts, which
 * decide the last line and the exit code. Vitest starts only after every check has ended, so the
 * build is complete by then.
 */
import { join } from 'node:path';
import { projectFolder, run } from './lib/console.mjs';
import { setUp } from './lib/setup.mjs';

// npm test: every check there is. The last line tells how many passed and failed.
await setUp();

const node = process.execPath;
const tool = (/** @type {string} */ path) => join(projectFolder, 'node_modules', ...path.split('/'));
const checks = {
  types: [tool('typescript/bin/tsc'), '--noEmit'],
  lint: [tool('@biomejs/biome/bin/biome'), 'check', '--error-on-warnings', '.'],
  'unused code': [tool('knip/bin/knip.js')],
  'import rules, texts and other rules of ours': ['scripts/check.mjs'],
  build: ['scripts/build.mjs'],
};

console.log(`Checking ${Object.keys(checks).join(', ')} …`);
/**
 * Lines appear in the order in which checks end; output is held back until then, so that two
 * failures do not mix.
 */
const results = await Promise.all(
  Object.entries(checks).map(async ([name, command]) => {
    const start = Date.now();
    const { code, output } = await run({ file: node, arguments: command });
    console.log(`${code === 0 ? '✓' : '✗'} ${name} (${((Date.now() - start) / 1000).toFixed(1)} s)`);
    if (code !== 0) console.log(`${output}\n`);
    return code === 0;
  }),
);
let passed = results.filter(Boolean).length;
let failed = results.length - passed;

// Unit tests and page tests, then the walks through what was built.
try {
  // Imported inside the try, so that a failure to load counts as one failed and the totals still
  // appear.
  const { startVitest } = await import('vitest/node');
  const vitest = await startVitest('test', [], { watch: false });
  for (const file of vitest.state.getTestModules()) {
    const tests = [...file.children.allTests()];
    for (const test of tests.filter((test) => test.diagnostic()?.flaky)) {
      console.log(`Passed only when it was tried again: ${file.relativeModuleId} > ${test.fullName}`);
    }
    passed += tests.filter((test) => test.result().state === 'passed').length;
    const failedTests = tests.filter((test) => test.result().state === 'failed').length;
    // A file with three failed tests adds 3; one that fails without any, as when its import
    // throws, adds 1.
    failed += failedTests || (file.ok() ? 0 : 1);
  }
  failed += vitest.state.getUnhandledErrors().length;
  await vitest.close();
} catch (error) {
  console.error('The tests could not run:', error);
  failed += 1;
}

console.log(`\n${passed} passed, ${failed} failed`);
process.exit(failed === 0 ? 0 : 1);
