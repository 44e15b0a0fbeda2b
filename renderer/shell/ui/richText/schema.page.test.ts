/*
 * Compares strings to hold two promises: markup that is read into a document and written again
 * comes back letter for letter, and the cleaner leaves only what the editor knows. The first tests
 * go through readMarkup and writeMarkup, the next ones through cleanRichText alone. The last one
 * covers what is changed for showing: picture addresses and the rel of links.
 */
import { expect, test } from 'vitest';
import { cleanRichText, normalizeLocalMediaUrl, sanitizeRichTextHtml } from './richTextCleaner';
import { readMarkup, writeMarkup } from './schema';

test.each([
  ['<p>一 <strong>二</strong> <b>三</b><br></p><div style="text-align: center;">四</div>'],
  ['纯文本 <i>x</i>'],
  ['<h2 style="color: red;">题</h2><ul><li>a<ol start="3"><li>b</li></ol></li><li><p>c</p><p>d</p></li></ul>'],
  [
    '<p><span style="color: red;"><span style="font-size: 20px;">大</span></span><a href="/x" target="_blank">y</a></p>',
  ],
  [
    '<table border="1" style="width: 100%;"><colgroup><col style="width: 30px;"><col></colgroup><thead><tr><th>名</th><th>值</th></tr></thead><tbody><tr style="height: 9px;"><td colspan="2" style="color: red;">a</td></tr></tbody></table>',
  ],
  [
    '<div style="color: red;"><p>a</p><blockquote>b</blockquote><hr><pre>c\n d</pre></div><p><img src="/media/a.png" width="9"></p>',
  ],
])('%s is written as it was read', (markup) => {
  expect(writeMarkup(readMarkup(markup))).toBe(markup);
});

test('an empty document has no markup', () => {
  // Blank text gets no paragraph from wrapBareText. The parser then fills the document with an
  // empty one, which is written as nothing.
  expect(['', '<p></p>', ' '].map((markup) => writeMarkup(readMarkup(markup)))).toEqual(['', '', '']);
});

test.each([
  ['<p onclick="x()">a<script>x()</script><iframe src="https://x"></iframe></p>', '<p>a</p>'],
  ['<p style="color: red; position: fixed; background-image: url(x)">a</p>', '<p style="color: red">a</p>'],
  ['<a href="javascript:x()">a</a><form><input></form>', '<a>a</a>'],
  ['<font color="red">a</font>', '<span style="color: red">a</span>'],
  ['<svg><a href="x"><circle></circle></a></svg><style>p{}</style><p>a</p>', '<p>a</p>'],
])('pasted %s comes out clean', (markup, clean) => {
  expect(cleanRichText(markup)).toBe(clean);
});

test('a text of elements that nobody ends is cut, and a long one stays whole', () => {
  for (const part of ['<b>', '<b/>', '<b></p>', '<b></i>', '<p-x><b></b>']) {
    // Splitting gives one piece more than there are b elements, hence the minus 1. Of 200,000 at
    // most 5,000 may be left.
    expect(cleanRichText(part.repeat(200_000)).split('<b>').length - 1, part).toBeLessThanOrEqual(5000);
  }
  // These 9,000 b elements are each ended, so a number above 5,000 alone must not lead to a cut.
  const long = '<p><b>a</b><br></p>'.repeat(9000);
  expect(cleanRichText(long)).toBe(long);
});

test('shown pictures load from the server, and links open beside the page without a way back', () => {
  expect(
    sanitizeRichTextHtml('<a href="/x" target="_blank">x</a><img src="http://localhost:8000/media/a.png?b">'),
  ).toBe(
    '<a href="/x" target="_blank" rel="noopener noreferrer">x</a><img src="/media/a.png?b" loading="lazy" decoding="async" alt="">',
  );
  // Each of these two misses one condition: the first the local host, the second the path below
  // /media/.
  expect(normalizeLocalMediaUrl('http://example.org/media/a.png')).toBe('http://example.org/media/a.png');
  expect(normalizeLocalMediaUrl('http://localhost/other/a.png')).toBe('http://localhost/other/a.png');
});
