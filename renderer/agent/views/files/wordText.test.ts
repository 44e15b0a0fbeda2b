/*
 * Checks cutWordText on documents built as strings: cuts leave whole documents, a table is opened
 * again with its columns, and an overlong text is shortened. The first two tests pass in small
 * sizes, so that a few characters are enough to force a cut; the last one relies on the defaults.
 */
import { expect, test } from 'vitest';
import { cutWordText } from './wordText';

const around = (body: string) => `<w:document xmlns:w="urn:w"><w:body>${body}</w:body></w:document>`;
const paragraph = (text: string) => `<w:p><w:t>${text}</w:t></w:p>`;

test('a long text comes in whole pieces, and says how much is left out', () => {
  const text = `<?xml version="1.0"?><!DOCTYPE x>${around('甲乙丙丁'.split('').map(paragraph).join(''))}`;
  expect(cutWordText(text, 2)).toEqual({
    pieces: [
      around(paragraph('甲')),
      around(paragraph('乙')),
      around(paragraph('丙')),
      around(paragraph('丁')),
      around(''),
    ],
    hiddenParagraphs: 0,
  });
  expect(cutWordText(text, 2, 1)).toEqual({ pieces: [around(paragraph('甲'))], hiddenParagraphs: 3 });
});

test('a long table goes on with its columns, and no row is cut', () => {
  const head = '<w:tbl><w:tblPr a=">"/><w:tblGrid/>';
  const row = (text: string) => `<w:tr><w:tc>${paragraph(text)}${paragraph(text)}</w:tc></w:tr>`;
  // The sixth opening tag is the first row's own, yet the cut waits until that row is closed.
  const { pieces } = cutWordText(around(`${head}${row('甲')}${row('乙')}</w:tbl>`), 6);
  expect(pieces.slice(0, 2)).toEqual([around(`${head}${row('甲')}</w:tbl>`), around(`${head}${row('乙')}</w:tbl>`)]);
});

test('a word without end is cut', () => {
  const { pieces } = cutWordText(around(paragraph('字'.repeat(1_000_000))));
  expect(pieces.join('').length).toBeLessThan(30_000);
});
