/*
 * Checks that files are remembered as processed under the id they were handed over for, also by an
 * instance opened later on the same folder.
 */
import { rmSync } from 'node:fs';
import { expect, test } from 'vitest';
import { makeTestFolder, storesIn } from '../testHost';
import { ProcessedFiles } from './ProcessedFiles';

// The ids "12" and "7" each know only their own file. A size of 11 instead of 10, or a time of
// 1001 instead of 1000.5, makes the report new again; without a time, path and size suffice.
test('a file counts as new until it was handed over, and again after each change', () => {
  const folder = makeTestFolder('processed');
  const open = () => new ProcessedFiles(storesIn(folder)('processed-files'));
  const report = { path: '/data/report.csv', size: 10, mtime: 1000.5 };
  const other = { path: '/data/other.csv', size: 10, mtime: 1000.5 };

  open().markProcessed('12', [report], 'run-1');
  open().markProcessed('7', [other], 'run-2');
  const files = open();
  expect(files.withoutProcessed('12', [report, other])).toEqual([other]);
  expect(files.withoutProcessed('7', [report, other])).toEqual([report]);
  expect(files.isFileProcessed('12', report.path, 11, report.mtime)).toBe(false);
  expect(files.isFileProcessed('12', report.path, 10, 1001)).toBe(false);
  expect(files.isFileProcessed('12', report.path, 10)).toBe(true);
  rmSync(folder, { recursive: true });
});
