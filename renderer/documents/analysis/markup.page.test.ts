/*
 * Checks that document markup survives being read into the editor's model and written back. Most
 * cases go through `again`, which joins `readDocument` and `writeDocument`, and compare the
 * resulting markup. Markup already in the stored form must come out identical, older markup must
 * settle into that form, and traces of editing must be gone. The last cases cover table ids and
 * what counts as an empty document.
 */
import { expect, test } from 'vitest';
import { monthlyAnalysis } from '../../../sample-server/data/reports/monthlyAnalysis';
import { readMarkup } from '../../kernel/html/markup';
import { isDocumentEmpty, readDocument, writeDocument } from './markup';

const again = (markup: string) => writeDocument(readDocument(markup));

const table = (id: string) => `<table data-doc-table="${id}"><tbody><tr><td>x</td></tr></tbody></table>`;

// The comparison is by exact text, so the order of attributes and the spacing inside styles matter
// too. The title `&lt;b&gt;` shows that escaped text stays text and does not turn into an element.
test.each([
  ['with all that there is', monthlyAnalysis],
  [
    'with an empty line and texts without paragraphs',
    '<p>一</p><p><br></p><div><br></div><ul><li>a</li><li>b</li></ul>',
  ],
  ['with links to places', '<p><a href="#place">下</a></p><h2 id="place">标题</h2>'],
  [
    'with a wrapped table',
    '<div data-doc-table-block=""><table data-doc-table="t"><tbody><tr><th data-doc-row="0" data-doc-column="0">x</th></tr></tbody></table></div>',
  ],
  [
    'with a file',
    '<div contenteditable="false" data-doc-attachment=""><a href="/media/a.pdf" download="a.pdf">a.pdf</a></div>',
  ],
  [
    'with a component of its own height',
    '<section contenteditable="false" data-doc-component="1" data-component-size="custom" data-title-hidden="true" style="height: 300px; min-height: 300px;"><header draggable="true"><span data-component-title="" style="font-weight: 700;">&lt;b&gt;</span></header><div data-component-preview=""><div data-component-chart-mount=""></div></div></section>',
  ],
])('a document %s comes out as it went in', (_, markup) => {
  expect(again(markup)).toBe(markup);
});

// The alignment of the row moves to its cell, whereas the background stays on the row; font size 5
// becomes 24px.
test('what older markup says of its look stays, as styles', () => {
  const written = again(
    '<div align="center"><font color="ff0000" size="5" face="SimSun">红</font><mark>亮</mark><ins>新</ins><small>小</small></div>' +
      '<table data-doc-table="t"><tbody><tr valign="top" bgcolor="#eeeeee"><td align="right">1</td></tr></tbody></table>',
  );
  expect(written).toBe(
    '<div style="text-align: center;"><span style="color: rgb(255, 0, 0); font-family: SimSun; font-size: 24px;">红</span>' +
      '<span style="color: black; background-color: yellow;">亮</span><u>新</u><span style="font-size: smaller;">小</span></div>' +
      '<table data-doc-table="t"><tbody><tr style="background-color: rgb(238, 238, 238);">' +
      '<td data-doc-row="0" data-doc-column="0" style="text-align: right; vertical-align: top;">1</td></tr></tbody></table>',
  );
  // A second pass changes nothing, so a document converted once stays stable however often it is
  // saved.
  expect(again(written)).toBe(written);
});

// Refused links lose the link but keep their text, hence 'bc'. The field's shown value 123 gives
// way to its name, and as its type is 2 and no aggregate is given, it is stored with 'sum'.
test('marks of editing, and what could run, stay behind', () => {
  const written = again(
    '<p onclick="x()">a<img src="x" onerror="y()"><a href="javascript:x()">b</a><a href="ftp://x/y">c</a><script>z()</script></p>' +
      '<section data-doc-component="1" data-doc-dragging="true" data-doc-component-selected="true"><header><span data-component-title>图</span><button data-doc-component-menu>x</button></header></section>' +
      '<p><span data-doc-field="金额" data-doc-field-type="2" data-doc-field-status="loading">123</span></p>' +
      '<div class="ant-modal" style="position: fixed; inset: 0">d</div>',
  );
  expect(written).toMatch(/^<p>a<img src="x">bc<\/p><section/);
  expect(written).toMatch(/aggregate="sum" title="金额（求和）">金额<\/span><\/p><div>d<\/div>$/);
  expect(written).not.toMatch(/dragging|selected|menu|status|123/);
});

// The first 'a' keeps its id; the repeated one and the empty one get new ids. These end in the
// table's position, 1 and 2, so that they differ even when made in the same millisecond.
test('each table has an id of its own, and each cell its place', () => {
  const places = readMarkup(again(table('a') + table('a') + table('')), (content) =>
    [...content.querySelectorAll('table')].map(({ dataset, rows }) => [
      dataset.docTable,
      rows[0]!.cells[0]!.dataset.docRow,
    ]),
  );
  expect(new Set(places.map(([id]) => id)).size).toBe(3);
  expect(places).toEqual([
    ['a', '0'],
    [expect.stringMatching(/^table-\d+-1$/), '0'],
    [expect.stringMatching(/-2$/), '0'],
  ]);
});

// Zero-width spaces, blanks and line breaks say nothing to a reader. A rule, a field or a picture
// does, and so does a list or a table even when no text is in it.
test.each([
  ['', true],
  ['<p>\u200b</p><p> <br></p>', true],
  ['<hr>', false],
  ['<p><span data-doc-field="a">a</span></p>', false],
  ['<ul><li></li></ul>', false],
  [table('a'), false],
  ['<p><img src="/a.png"></p>', false],
])('%s is empty: %s', (markup, isEmpty) => {
  expect(isDocumentEmpty(readDocument(markup))).toBe(isEmpty);
});
