/*
 * Checks where `frameDocument` puts its own head: after leading comments and the opening tags of
 * `html` and `head`, but before the rest of the author's page.
 */
import { expect, test } from 'vitest';
import { frameDocument } from './frameDocument';

const MANY = '<!-- a -- b -->\n'.repeat(20_000);

// In the last row `indexOf` gives -1, so `end` is 2, less than 3: the open comment isn't skipped,
// and the head goes before it.
test.each([
  ['<p>A</p>', '', '<p>A</p>'],
  [
    '<!-- a --><html lang="zh"><head id="h"><title>T</title>',
    '<!-- a --><html lang="zh"><head id="h">',
    '<title>T</title>',
  ],
  [`${MANY}<HTML>\n<body>`, `${MANY}<HTML>\n`, '<body>'],
  [`${MANY}<script>x</script>`, MANY, '<script>x</script>'],
  ['<!-- without an end <html>', '', '<!-- without an end <html>'],
])('our own script stands before all that runs in a page', (html, before, after) => {
  const page = frameDocument({ html, style: '', key: 'k' });
  const start = `<!doctype html>${before}<meta charset="utf-8">`;
  expect(page.startsWith(start)).toBe(true);
  expect(page.slice(start.length)).toMatch(/^<meta [^>]*><style><\/style><script>'use strict';/);
  expect(page.endsWith(`</script>${after}`)).toBe(true);
});
