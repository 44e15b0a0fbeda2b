/*
 * Checks in tables what happens to a markdown text before it is parsed: marks still open at its
 * growing end are closed or dropped, front matter is split off, and text too dense for the parser
 * is refused.
 */
import { expect, test } from 'vitest';
import { completeGrowing, isTooDense, splitFrontMatter } from './markdownText';

// "共 **12 万*" has half of its closing mark: the lone star is cut off, then a whole "**" is added.
test.each([
  ['共 **12', '共 **12**'],
  ['共 **12 万*', '共 **12 万**'],
  ['共 **12 万**，', '共 **12 万**，'],
  ['共 **', '共'],
  ['见 [台账](https://a.exa', '见 台账'],
  ['见制度[1', '见制度'],
  ['图 ![说明](data:image/png;base64,AA', '图 '],
  ['一行\n`rows[0', '一行\n`rows[0`'],
  ['甲<su', '甲'],
  ['a < b', 'a < b'],
  ['| 大区 | 销', '| 大区 | 销|\n|---|---|'],
  ['表：\n| 大区 | 销售 |\n|:--', '表：\n| 大区 | 销售 |\n|---|---|'],
  ['| a | b |\n|---|---|\n| 1 | **2', '| a | b |\n|---|---|\n| 1 | **2**'],
  ['1. 一\n   ```js\n   a[', '1. 一\n   ```js\n   a['],
])('%j shows as %j while more of it arrives', (text, shown) => {
  expect(completeGrowing(text)).toBe(shown);
});

test.each([
  ['---\na: x---\nb: 1\n---  \n正文', 'a: x---\nb: 1', '正文'],
  ['---\r\na: 1\r\n---\r\n正文', 'a: 1', '正文'],
  ['---\na\n----\n正文', '', '---\na\n----\n正文'],
])('front matter ends with a line of its own: %j', (text, frontMatter, body) => {
  expect(splitFrontMatter(text)).toEqual({ frontMatter, body });
});

// The unclosed comments count twice, as "<!--" and as "<!": 8000 openings times 28000 characters
// is far above the limit of 10 million.
test.each([
  ['quotations', '> '.repeat(4000), true],
  ['lists', `前\n${'1. '.repeat(4000)}x`, true],
  ['a few of them', '> - 1. > 深', false],
  ['a rule', '- '.repeat(60), false],
  ['comments without an end', 'x <!-- '.repeat(4000), true],
  ['instructions without an end', 'x <?'.repeat(4000), true],
  ['comments', 'x <!-- a --> '.repeat(4000), false],
])('what begins thousands of times before it ends is not parsed: %s', (_what, text, isRefused) => {
  expect(isTooDense(text)).toBe(isRefused);
});
