import { buildWhatChanged } from './lib/build.mjs';
import { setUp } from './lib/setup.mjs';

// npm run bench [part of a file name …]: prints measurements, judges nothing.
await setUp();
await buildWhatChanged();
// The pages' screen framework has a slow form for developers, which takes four times as long as what users get.
process.env.NODE_ENV = 'production';
const { startVitest } = await import('vitest/node');

/** @type {import('vitest/node').Reporter} */
const printMeasurements = {
  onTestModuleStart: (file) => console.log(`\n${file.relativeModuleId}`),
  onTestModuleEnd(file) {
    for (const error of file.errors()) console.log(`  failed: ${error.stack ?? error.message}`);
  },
  onTestCaseResult(test) {
    const { measurement } = test.meta();
    if (measurement) {
      const { figure, beside, goal } = measurement;
      console.log(`  ${[`${test.name}: ${figure}`, beside, goal && `goal: ${goal}`].filter(Boolean).join(' | ')}`);
    }
    for (const error of test.result().errors ?? [])
      console.log(`  ${test.name} failed: ${error.stack ?? error.message}`);
  },
};

// One file at a time: what runs beside a measurement changes it.
await startVitest('test', process.argv.slice(2), {
  mode: 'bench',
  watch: false,
  fileParallelism: false,
  reporters: [printMeasurements],
});
