/*
 * Checks how an answer is cut into text, pages and parameter notes, and where references to
 * sources become markers. The splitters return an empty list when there is nothing to separate, so
 * the rows with [] mean that the text stays whole.
 */
import { expect, test } from 'vitest';
import {
  parseParamNotesBlock,
  replaceCitationMarkers,
  splitMarkdownWithParamNotes,
  splitMarkdownWithScripts,
} from './segments';

/**
 * Index 2 is left out and one name holds quotes, for the lookup by index and the escaping in the
 * title.
 */
const sources = [
  { index: 1, source_name: '制度"A".pdf' },
  { index: 3, source_name: 'B' },
];
const marker = (number: number, name = '制度&#34;A&#34;.pdf') =>
  `<sup class="chat-sdk-citation-marker" data-citation-index="${number}" title="来源: ${name}">[${number}]</sup>`;

// "[01]" is compared as a number and so finds source 1, while "[9]" has no source and stays as
// written. In the last row the page between the two outer markers is left untouched.
test.each([
  ['见[1]和[2](/x)、![3](y)、![3]，[01]，[9]', `见${marker(1)}和[2](/x)、![3](y)、![3]，${marker(1)}，[9]`],
  ['[1]\n\n```js\na[1]\n```\n[3]', `${marker(1)}\n\n\`\`\`js\na[1]\n\`\`\`\n${marker(3, 'B')}`],
  ['`a[1]` [1] ``b[1]``', `\`a[1]\` ${marker(1)} \`\`b[1]\`\``],
  ['```\nstill open [1]', '```\nstill open [1]'],
  ['<a title="[1]">[1]</a>', `<a title="[1]">${marker(1)}</a>`],
  [
    '[1]\n\n<div>[1]</div><script>a[1]</script>\n\n[1]',
    `${marker(1)}\n\n<div>[1]</div><script>a[1]</script>\n\n${marker(1)}`,
  ],
])('markers stand in text, never in code or pages: %j', (text, marked) => {
  expect(replaceCitationMarkers(text, sources)).toBe(marked);
});

test('a text without sources stays the same', () => {
  expect(replaceCitationMarkers('[1]', [])).toBe('[1]');
  expect(replaceCitationMarkers('[1]', undefined)).toBe('[1]');
});

const kinds = (text: string) => splitMarkdownWithScripts(text).map(({ type, content }) => [type, content]);

// The paragraph before the div holds "<b>", so the page is widened back to the blank line. A
// heading inside a page becomes an h2 element, as that piece is passed on as html.
test.each<[string, string, [string, string][]]>([
  ['only in a fence', '```html\n<script>a</script>\n```', []],
  ['nothing else', '<div>a</div><script>a</script>', []],
  [
    'the sentence in which the page begins belongs to it',
    '开头。\n\n这是<b>图</b>：\n<div id="a"></div>\n<script>a()</script>\n结束。',
    [
      ['markdown', '开头。'],
      ['html', '这是<b>图</b>：\n<div id="a"></div>\n<script>a()</script>'],
      ['markdown', '结束。'],
    ],
  ],
  [
    'headings inside',
    '前\n\n<style>a{}</style>\n## 标题\n<script>a()</script>',
    [
      ['markdown', '前'],
      ['html', '<style>a{}</style>\n<h2>标题</h2>\n<script>a()</script>'],
    ],
  ],
  ['named in the text', '用 `<script>` 和 `</script>` 包住代码。\n\n完。', []],
])('pages with scripts are cut out: %s', (_case, text, segments) => {
  expect(kinds(text)).toEqual(segments);
});

// The text up to the last "]" is no JSON, so the next one back is tried. Names such as 地区 miss the
// pattern for several notes on a line and are split at the first bar.
test.each([
  ['[{"name":"a","desc":" x "},{"note":"nameless"}] 说明 ]', [{ name: 'a', note: 'x' }]],
  [
    '- start_date | 开始 日期 end_date | 结束\n\n地区 | 大区\n没有',
    [
      { name: 'start_date', note: '开始 日期' },
      { name: 'end_date', note: '结束' },
      { name: '地区', note: '大区' },
    ],
  ],
  ['', []],
])('notes on parameters: %j', (body, notes) => {
  expect(parseParamNotesBlock(body)).toEqual(notes);
});

test('notes stand between the texts around them', () => {
  const block = '<PARAM_NOTES>a | b</PARAM_NOTES>';
  // The single space between the two blocks is a markdown segment too.
  expect(splitMarkdownWithParamNotes(`前${block} ${block}`).map(({ type }) => type)).toEqual([
    'markdown',
    'param_notes',
    'markdown',
    'param_notes',
  ]);
  expect(splitMarkdownWithParamNotes('<param_notes>a | b</param_notes>')).toEqual([]);
});
