/*
 * Checks the access decision for local tools and the rewriting of texts about a run. Both work on
 * plain values and never ask the disk, so the Windows and Unix folders below need not exist.
 * Folders of both kinds count as absolute under Windows rules and are kept as given on either
 * system.
 */
import { expect, test } from 'vitest';
import type { LocalExecutionContext } from '../contracts';
import { decideLocalToolAccess, needsUserConsent } from './access';
import { sanitizeLocalToolText } from './redaction';

// Any mode but "full" counts as "default" here, also "ask", which only automations know. An
// unknown tool is refused without a question in "default", but "full" answers before the lists are
// looked at and lets it run.
test.each([
  ['Read', 'default', true, false],
  ['Bash', 'default', false, true],
  ['Bash', 'full', true, false],
  ['Bash', 'ask', false, true],
  ['Bash', undefined, false, true],
  ['unknown_tool', '', false, false],
  ['unknown_tool', 'full', true, false],
])('%s in mode %s: allowed %s, asks %s', (tool, mode, allowed, asks) => {
  expect(decideLocalToolAccess(tool, { mode }).allowed).toBe(allowed);
  expect(needsUserConsent(tool, { mode })).toBe(asks);
});

const context: LocalExecutionContext = {
  read_roots: ['C:\\work'],
  write_root: 'C:\\work\\run1',
  cwd: 'C:\\work',
  conversation_id: 'c',
  mode: 'conversation',
};
const unix: LocalExecutionContext = {
  ...context,
  read_roots: ['/home/u/w'],
  write_root: '/home/u/w',
  cwd: '/home/u/w',
};

// The row of a million marks ends in x, so nothing is cut off. Tried from each mark anew, the
// search would take about 500 billion steps; it starts only at the first.
test('a text that was made to be slow is not', () => {
  // What is slow here outlasts the patience of any test.
  expect(sanitizeLocalToolText(`/home/${')'.repeat(1_000_000)}x`)).toMatch(/^\[local-path:\)+x\]$/);
});

// With C:\work replaced before C:\work\run1, the first row would give .\run1\out.csv. A found path
// runs up to a space or quote, so it takes ")." or a comma along, and these vanish with it. C:\
// has no last name and becomes "redacted". /users/a stays because the Unix folder names are
// matched by case.
test.each([
  ['saved C:\\work\\run1\\out.csv', 'saved .\\out.csv', context],
  ['saved c:/WORK/run1/out.csv and C:\\work\\in.csv', 'saved ./out.csv and .\\in.csv', context],
  ['see D:\\data\\report.csv).', 'see [local-path:report.csv]', context],
  ['share \\\\server\\files\\a.txt, C:\\', 'share [local-path:a.txt] [local-path:redacted]', undefined],
  ["ENOENT: no such file, open '/home/u/w/a b.txt'", "ENOENT: no such file, open './a b.txt'", unix],
  ['/home/u/report.pdf', '[local-path:report.pdf]', undefined],
  ['/var/folders/x/y.png; /users/a', '[local-path:y.png] /users/a', undefined],
  ['https://example.com/home/u/a', 'https://example.com/home/u/a', undefined],
  ['Authorization: token abc', 'Authorization: [redacted]', undefined],
  ['authorization=Bearer abc, next', 'authorization=[redacted], next', undefined],
  ['Authorization: Basic dTpw', 'Authorization: [redacted]', undefined],
  ['{"Authorization":"token abc","password":"a b"}', '{"Authorization":[redacted],"password":[redacted]}', undefined],
  [
    'API-KEY=xyz, next; access_token: t; client_secret=s',
    'API-KEY=[redacted], next; access_token: [redacted]; client_secret=[redacted]',
    undefined,
  ],
  [undefined, '', undefined],
])('%s is reported as %s', (text, expected, run) => {
  expect(sanitizeLocalToolText(text, run)).toBe(expected);
});
