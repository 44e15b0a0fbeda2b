/*
 * Measures the search, the file reader and the shell tool on loads large enough to show their
 * cost. Loading the module builds a tree of 100,000 empty files in a folder named after the
 * process, and the three measurements then work in that folder. `growth` supplies the two memory
 * figures.
 */
import { execFileSync } from 'node:child_process';
import { closeSync, ftruncateSync, mkdirSync, openSync, writeFileSync, writeSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { bench, figure } from '../../../e2e/kit/bench';
import type { LocalExecutionContext } from '../contracts';
import { createBashTool } from './bash';
import { createGlobTool } from './glob';
import { createReadTool } from './read';

const root = join(tmpdir(), `movara-bench-${process.pid}`);
// An exit handler can't wait for asynchronous work, so the folder is removed by a synchronous
// command.
process.on('exit', () => execFileSync('rm', ['-rf', root]));
const context: LocalExecutionContext = {
  read_roots: [root],
  write_root: root,
  cwd: root,
  conversation_id: 'bench',
  mode: 'conversation',
};

for (let folder = 0; folder < 1000; folder += 1) {
  const path = join(root, 'tree', `d${folder % 10}`, `e${folder}`);
  mkdirSync(path, { recursive: true });
  // Files 0 and 50 of each folder are workbooks, so the search has 2,000 matches among 100,000
  // files.
  for (let file = 0; file < 100; file += 1) writeFileSync(join(path, `f${file}.${file % 50 ? 'txt' : 'xlsx'}`), '');
}

bench<unknown>('Glob **/*.xlsx over 100,000 files, beside find', {
  run: () => createGlobTool(context).execute('', { pattern: '**/*.xlsx', path: 'tree' }),
  baseline: () => execFileSync('find', [join(root, 'tree'), '-type', 'f', '-name', '*.xlsx']),
  goal: 'at most 1.5 times as long',
});

/** How much more memory the host holds at most while a job runs. */
async function growth(job: () => Promise<unknown>): Promise<string> {
  const before = process.memoryUsage().rss;
  let most = before;
  // Memory is sampled every 5 ms, so a shorter peak can be missed.
  const timer = setInterval(() => {
    most = Math.max(most, process.memoryUsage().rss);
  }, 5);
  await job();
  clearInterval(timer);
  return `${Math.round((most - before) / 1024 / 1024)} MB`;
}

figure('memory while Read takes 20 lines of a 500 MB file', {
  measure: async () => {
    const file = openSync(join(root, 'large.txt'), 'w');
    const block = Buffer.from(`${'x'.repeat(99)}\n`.repeat(10_000));
    for (let written = 0; written < 500; written += 1) writeSync(file, block);
    ftruncateSync(file, 500_000_000);
    closeSync(file);
    const used = await growth(() =>
      createReadTool(context).execute('', { path: 'large.txt', offset: 2_000_000, limit: 20 }),
    );
    await rm(join(root, 'large.txt'));
    return used;
  },
  goal: 'less than 50 MB',
});

figure('memory while a command prints 1 GB', {
  measure: () => growth(() => createBashTool(context).execute('', { command: 'head -c 1000000000 /dev/zero' })),
  goal: 'what is kept of the output (16 MiB, also as text)',
});
