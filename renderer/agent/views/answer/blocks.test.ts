/*
 * Checks that markdown cut into blocks renders like the uncut text. The sample texts feed two
 * table-driven tests: one joins the rendered blocks and compares them with the whole, the other
 * holds the parser-free readers against react-markdown. The remaining tests cover growing text,
 * unclosed tags, definitions carried into blocks and the cutting of long lists.
 */
import { createElement } from 'react';
import { renderToStaticMarkup } from 'react-dom/server';
import Markdown from 'react-markdown';
import rehypeRaw from 'rehype-raw';
import remarkGfm from 'remark-gfm';
import { expect, test } from 'vitest';
import { readFence, readPlainLines, splitLines, splitMarkdownBlocks } from './blocks';

const draw = (text: string, rehypePlugins = [rehypeRaw]) =>
  renderToStaticMarkup(createElement(Markdown, { remarkPlugins: [remarkGfm], rehypePlugins }, text));
/**
 * Blocks drawn apart are joined by one newline, so runs of newlines are collapsed on both sides
 * before comparing, those inside code included.
 */
const plain = (html: string) => html.replace(/\n+/g, '\n').trim();

const texts = {
  'paragraphs, headings, rules': '# a\ntext\nmore\n\n## b\n\n---\n\n> quote\nlazy\n\n> two\n\nend',
  'loose lists with paragraphs and code':
    '1. a\n\n   more\n\n   ```js\n   x\n\n   y\n   ```\n\n2. b\n   - c\n\n   - d\n\nend',
  'a list right below a line of text': 'steps:\n1. a\n\n   more\n\n   ```js\n   x\n   ```\n2. b\n\nend',
  'comments with blank lines': 'a\n\n<!-- b\n\nc -->\n\nend',
  'fences with blank lines and shorter fences inside': '````md\n```js\n\na\n```\n\n````\n\n~~~\n\n```\n~~~\n\ntext',
  'an open fence': 'text\n\n```sql\nselect 1\n\nfrom x',
  tables: 'a\n\n| a | b |\n|---|--:|\n| 1 | 2 |\n\n| c |\n|---|\n| 3 |',
  'elements over several blocks':
    '<details><summary>s</summary>\n\n**b**\n\n- c\n\n</details>\n\nafter `<div>` and a < b\n\nend',
  'targets defined elsewhere': 'see [a] and [b][1]\n\n[a]: https://a.example\n\ntext [a]\n\n[1]: https://b.example "t"',
  'code by indentation': 'a\n\n    b\n\n    c\n\n- d\n\nend',
};

test.each(Object.entries(texts))('blocks read apart like the whole text: %s', (_case, text) => {
  const blocks = splitMarkdownBlocks(text);
  expect(plain(blocks.map(({ source }) => draw(source)).join('\n'))).toBe(plain(draw(text)));
});

// Blocks that neither reader accepts are dropped, so a new sample adds cases here only where a
// fence or plain lines result.
test.each(
  Object.values(texts)
    .flatMap(splitMarkdownBlocks)
    .map(({ source }) => source)
    .filter((source) => readFence(source) ?? readPlainLines(source)),
)('code and plain lines are read without the parser, to the same end: %j', (source) => {
  const fence = readFence(source);
  // An empty language gives an empty string here, hence a code element without a class.
  const name = fence?.language && ` class="language-${fence.language}"`;
  const html = fence
    ? `<pre><code${name}>${fence.code}\n</code></pre>`
    : `<p>${readPlainLines(source)?.join('<br/>\n')}</p>`;
  expect(draw(source, []).trim()).toBe(html);
});

test('an answer that grows changes only its last block', () => {
  // This sample defines no link targets: a definition arriving later would be appended to earlier
  // blocks that name it.
  const text = texts['paragraphs, headings, rules'];
  for (let length = 1; length < text.length; length += 1) {
    const before = splitMarkdownBlocks(text.slice(0, length));
    const after = splitMarkdownBlocks(text.slice(0, length + 1));
    expect(after.slice(0, before.length - 1)).toEqual(before.slice(0, -1));
  }
});

test('a million letters of tags without an end hold up nothing', () => {
  // The tag pattern can't run past the next "<", so each failed match stays short.
  expect(splitMarkdownBlocks('<a'.repeat(500_000))).toHaveLength(1);
});

test('each part knows the targets and notes that it names, and no others', () => {
  const text = '[a] and b[^1]\n\nc[^2]\n\n[a]: https://a.example\n\n[^1]: one\n\n    more\n[^2]: two';
  // Splitting at blank lines sets the appended definitions apart. A link target is repeated whole,
  // a note only as its bare label, and a defining block names itself too.
  expect(splitMarkdownBlocks(text).map(({ source }) => source.split(/\n{2,}/))).toEqual([
    ['[a] and b[^1]', '[a]: https://a.example\n[^1]:'],
    ['c[^2]', '[^2]:'],
    ['[a]: https://a.example', '[a]: https://a.example'],
    ['[^1]: one', '    more', '[^1]:'],
    ['[^2]: two', '[^2]:'],
  ]);
});

test('long lists and long plain texts are cut too', () => {
  const lines = Array.from({ length: 100 }, (_, index) => `${index + 1}. line`);
  const blocks = splitMarkdownBlocks(lines.join('\n'));
  // 100 items at 40 a block make 40, 40 and 20, so the second block starts at 41.
  expect(blocks.map(({ isContinued }) => isContinued)).toEqual([false, true, true]);
  expect(draw(blocks[1]!.source)).toContain('<ol start="41">');
  expect(splitLines(lines.join('\n'))).toHaveLength(3);

  // Not where the parts would be numbered or nested in another way.
  expect(splitMarkdownBlocks('1. line\n'.repeat(100))).toHaveLength(1);
  // Only the 50 outer items count towards the limit, so the cut falls before the 41st "- a".
  const nested = splitMarkdownBlocks('- a\n  - b\n  - c\n'.repeat(50));
  expect(nested.map(({ source }) => source.startsWith('- a'))).toEqual([true, true]);
});
