/*
 * Checks the guide from the reader's side: generated code is executed, generated files are
 * searched as text. A hostile employee name goes through the snippet and both file formats and
 * must come out as the same name or as harmless text. The refresh snippet runs with a fake timer
 * to read its delay, and a table of blocks pins the exact Markdown and HTML of each kind.
 */
import { expect, test } from 'vitest';
import type { GuideBlock } from './document';
import { buildEmbedGuideHtml, buildEmbedGuideMarkdown, renderHtmlBlock, renderMarkdownBlock } from './files';
import { buildEmbedAutoRefreshSnippet, buildEmbedSnippet, buildServerExchangeExample } from './snippets';

/**
 * Tries to close the script element, to start one of its own, to end a quoted string with "'" and
 * a table cell with "|", and closes with a backslash that could swallow the character after it.
 */
const name = "</script><script>alert('1')</script>|\\";
const employee = { id: 3, name, description: 'a\nb' };
/**
 * Returns the key itself, so the tests need no translations.
 */
const t = (key: string) => key;

/** Runs what stands in a page's script elements as a browser would find them. */
function runScripts(markup: string): { mounted: Record<string, unknown>[]; scripts: number } {
  const mounted: Record<string, unknown>[] = [];
  // The pattern is not greedy: a body ends at the first closing tag, as in a browser. A name that
  // got through unescaped would thus cut the script short and add another.
  const bodies = [...markup.matchAll(/<script[^>]*>([\s\S]*?)<\/script>/g)].map(([, body]) => body ?? '');
  const widget = { mount: (options: Record<string, unknown>) => mounted.push(options) };
  // The widget comes in as a parameter under its global name, so the snippet runs unchanged
  // without the real script.
  for (const body of bodies) new Function('TavixDigitalEmployee', body)(widget);
  return { mounted, scripts: bodies.length };
}

test('whatever an employee is called, the markup mounts that one and runs nothing else', () => {
  const { mounted, scripts } = runScripts(
    buildEmbedSnippet({ baseUrl: "https://a.example/'/", accessToken: "t'\\<", employee }),
  );
  // One element loads the widget and has an empty body, the other mounts it.
  expect(scripts).toBe(2);
  expect(mounted).toEqual([
    {
      container: '#tavix-digital-employee',
      baseUrl: "https://a.example/'",
      accessToken: "t'\\<",
      employee: {
        id: 3,
        name,
        avatar: '',
        position: '',
        description: 'a\nb',
        welcome_text: '',
        suggested_questions: [],
        output_mode: 'full',
      },
    },
  ]);
});

test('the files hold the name as text', () => {
  const options = { baseUrl: 'https://a.example/', employee, t };
  const page = buildEmbedGuideHtml(options);
  expect(page).not.toContain('<script');
  // The employee has no nickname, so the definition's value starts with the name.
  expect(page).toContain('<dd>&lt;/script&gt;');
  const markdown = buildEmbedGuideMarkdown(options);
  const row = markdown.split('\n').find((line) => line.includes('alert') && line.startsWith('| ')) ?? '';
  expect(row).not.toContain('<');
  // Three pipes without a backslash before them are the borders of a row with two cells; the pipe
  // in the name has to be escaped and is not counted.
  expect(row.match(/(?<!\\)\|/g)).toHaveLength(3);
  expect(buildServerExchangeExample('https://a.example/')).toContain("TAVIX_BASE_URL = 'https://a.example';");
  expect(buildServerExchangeExample()).toContain("TAVIX_BASE_URL = '';");
});

// Renewal comes 60 seconds before the end, but not sooner than one second: 300 gives (300 - 60) *
// 1000 = 240000, 61 gives 1000, and 30 would give -30000 and is raised to 1000.
test.each([
  [300, 240_000],
  [61, 1000],
  [30, 1000],
])('a token of %d seconds is renewed after %d ms', (expires_in, delay) => {
  const delays: unknown[] = [];
  const code = buildEmbedAutoRefreshSnippet({ baseUrl: 'https://a.example' });
  // The fake setTimeout notes the delay and does not run the callback, so nothing is fetched and
  // no second renewal is planned.
  new Function('TavixDigitalEmployee', 'setTimeout', 'tokenResult', code)(
    { mount: () => 1 },
    (_run: unknown, ms: unknown) => delays.push(ms),
    { expires_in },
  );
  expect(delays).toEqual([delay]);
});

// Each row holds a block, its Markdown and its HTML. The code row contains a fence of three
// backticks and so expects four around it; the last row has an unknown type and expects two empty
// strings.
test.each<[GuideBlock, string, string]>([
  [{ type: 'orderedList', items: ['a', 'b'] }, '1. a\n1. b', '<ol><li>a</li><li>b</li></ol>'],
  [{ type: 'checklist', items: ['a'] }, '- [ ] a', '<ul class="checklist"><li>a</li></ul>'],
  [
    { type: 'definitions', items: [{ label: 'k', value: 'v' }] },
    '| | |\n| --- | --- |\n| k | v |',
    '<dl><div><dt>k</dt><dd>v</dd></div></dl>',
  ],
  [
    { type: 'callout', title: 'T', body: 'a\r\nb' },
    '> **T**\n>\n> a\n> b',
    '<aside class="callout"><strong>T</strong><p>a\r\nb</p></aside>',
  ],
  [{ type: 'note', body: '<a' }, '> <a', '<p class="note">&lt;a</p>'],
  [
    { type: 'code', label: 'L', code: '```\nx\n```', language: 'md' },
    '### L\n\n````md\n```\nx\n```\n````',
    '<div class="code"><h3>L</h3><pre><code>```\nx\n```</code></pre></div>',
  ],
  [{ type: 'other' } as never, '', ''],
])('%j', (block, markdown, html) => {
  expect(renderMarkdownBlock(block)).toBe(markdown);
  expect(renderHtmlBlock(block)).toBe(html);
});
