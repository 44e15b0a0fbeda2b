/*
 * Shows word-processor files in the preview panel in a real browser and compares what a reader
 * would see. Most tests build their file in memory: small helpers write the XML, wordFile packs it
 * with fixed styles, numbering and notes, and the panel loads it from an object URL. Drawing goes
 * on after showView returns, so the checks poll or wait for an element before they read the page
 * directly. The last test needs no page and calls formatListNumber alone.
 */
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { showView } from '../testChat';
import { FilePreviewPanel } from './FilePreviewPanel';
import { formatListNumber } from './wordNumbering';

/**
 * An XML parser refuses prefixes that aren't declared, so each part carries these; the names they
 * are bound to are made up.
 */
const W = 'xmlns:w="urn:w" xmlns:r="urn:r" xmlns:a="urn:a"';
const relations = (...entries: [id: string, type: string, target: string, mode?: string][]) => {
  const parts = entries.map(
    ([id, type, target, mode = 'Internal']) =>
      `<Relationship Id="${id}" Type="http://x/${type}" Target="${target}" TargetMode="${mode}"/>`,
  );
  return `<Relationships>${parts.join('')}</Relationships>`;
};
const text = (words: string, properties = '') => `<w:r><w:rPr>${properties}</w:rPr><w:t>${words}</w:t></w:r>`;
const paragraph = (content: string, properties = '') => `<w:p><w:pPr>${properties}</w:pPr>${content}</w:p>`;
/**
 * The words of a cell stand in a paragraph of their own, which is why cells turn up among the
 * lines of the first test.
 */
const cell = (words: string, properties = '') => `<w:tc><w:tcPr>${properties}</w:tcPr>${paragraph(text(words))}</w:tc>`;
const NOTE = '<w:r><w:footnoteReference w:id="2"/></w:r>';
/**
 * A field is a run of steps: "begin", the instruction, "separate", the words to show, "end". Words
 * after "end" no longer belong to it.
 */
const field = (step: string) => `<w:r><w:fldChar w:fldCharType="${step}"/></w:r>`;

/**
 * The body varies, the rest is fixed. The targets are written both relative to the folder of the
 * document ("styles.xml") and from the root of the archive ("/word/numbering.xml"), so both forms
 * have to be resolved. Style "a3" has nothing of its own and takes boldness and numbering from
 * "1". The footnote holds a reference to itself, as a note's own mark would be.
 */
function wordFile(body: string): string {
  const files = {
    '_rels/.rels': relations(['r1', 'officeDocument', 'word/document.xml']),
    'word/_rels/document.xml.rels': relations(
      ['r1', 'styles', 'styles.xml'],
      ['r2', 'numbering', '/word/numbering.xml'],
      ['r3', 'footnotes', 'footnotes.xml'],
      ['r4', 'hyperlink', 'javascript:alert(1)', 'External'],
    ),
    'word/document.xml': `<w:document ${W}><w:body>${body}</w:body></w:document>`,
    'word/styles.xml': `<w:styles ${W}>
      <w:style w:type="paragraph" w:styleId="1"><w:name w:val="heading 1"/>
        <w:pPr><w:numPr><w:numId w:val="7"/></w:numPr></w:pPr><w:rPr><w:b/></w:rPr></w:style>
      <w:style w:type="paragraph" w:styleId="a3"><w:basedOn w:val="1"/></w:style></w:styles>`,
    'word/numbering.xml': `<w:numbering ${W}>
      <w:abstractNum w:abstractNumId="0"><w:lvl><w:numFmt w:val="chineseCounting"/><w:lvlText w:val="第%1章"/></w:lvl>
        <w:lvl><w:numFmt w:val="decimal"/><w:lvlText w:val="%2)"/></w:lvl>
        <w:lvl><w:numFmt w:val="decimal"/><w:isLgl/><w:lvlText w:val="%1.%2.%3"/></w:lvl></w:abstractNum>
      <w:num w:numId="7"><w:abstractNumId w:val="0"/></w:num></w:numbering>`,
    'word/footnotes.xml': `<w:footnotes ${W}><w:footnote w:id="2">${paragraph(text('按到账日期') + NOTE)}</w:footnote></w:footnotes>`,
  };
  const packed = zipSync(Object.fromEntries(Object.entries(files).map(([name, xml]) => [name, strToU8(xml)])));
  return URL.createObjectURL(new Blob([packed]));
}

test('a word-processor file shows with its chapters, lists, tables and notes', async () => {
  // Second level of the same list the headings count in, so that a new chapter makes these items
  // begin anew.
  const item = '<w:numPr><w:ilvl w:val="1"/><w:numId w:val="7"/></w:numPr>';
  const body = [
    paragraph(text('总则'), '<w:pStyle w:val="1"/>'),
    paragraph(text('甲'), item),
    paragraph(text('乙') + text('暗语', '<w:vanish/>'), item),
    paragraph(`${text('职责')}<w:del>${text('删去')}</w:del>`, '<w:pStyle w:val="a3"/>'),
    paragraph(text('丙'), item),
    paragraph(text('丁'), item.replace('"1"', '"2"')),
    paragraph(`${NOTE}<w:hyperlink r:id="r4"><w:r><w:t>链接</w:t></w:r></w:hyperlink>`),
    paragraph(
      `${field('begin')}<w:r><w:instrText>HYPERLINK "https://a.example/"</w:instrText></w:r>${field('separate')}${text('网站')}${field('end')}${text('外')}`,
    ),
    paragraph('<w:r><w:sym w:font="Wingdings 2" w:char="0052"/><w:drawing><a:blip r:embed="r4"/></w:drawing></w:r>'),
    `<w:tbl><w:tr>${cell('华东', '<w:vMerge w:val="restart"/>')}${cell('7 月')}</w:tr>
      <w:tr>${cell('', '<w:vMerge/>')}${cell('8 月')}</w:tr><w:tr>${cell('合计', '<w:gridSpan w:val="2"/>')}</w:tr></w:tbl>`,
  ].join('');
  showView(<FilePreviewPanel file={{ filename: '制度.docx', download_url: wordFile(body) }} onClose={() => {}} />);

  // The style gives the list but no level, so the first one counts: "第%1章" with 1 becomes "第一章".
  await expect.element(page.getByRole('heading', { name: '第一章 总则' })).toBeVisible();
  // Both the number and the weight reach this heading only through the style it is based on.
  await expect.element(page.getByRole('heading', { name: '第二章 职责' })).toHaveStyle({ fontWeight: '700' });
  // biome-ignore lint/performance/useDomNodeTextContent: hidden words don't count
  const lines = () => Array.from(document.querySelectorAll('article p'), (line) => (line as HTMLElement).innerText);
  // The marks must be real text, since innerText leaves out what a style sheet generates. "丙" is
  // 1) again because the second chapter came before it, and "丁" is 2.1.1 with the chapter in
  // digits although its own level writes 二. Struck "删去" and hidden "暗语" are missing, the drawing
  // without a picture leaves a notice, and the note at the end has no mark within its text.
  await expect
    .poll(lines)
    .toEqual([
      '1)甲',
      '2)乙',
      '1)丙',
      '2.1.1丁',
      '1链接',
      '网站外',
      '☑此图形无法显示',
      '华东',
      '7 月',
      '8 月',
      '合计',
      '按到账日期',
    ]);
  // The continued cell of the vertical merge isn't drawn: the first one spans two rows, which
  // leaves four cells for three table rows.
  const cells = Array.from(document.querySelectorAll('td'), ({ rowSpan, colSpan }) => [rowSpan, colSpan]);
  expect(cells).toEqual([
    [2, 1],
    [1, 1],
    [1, 1],
    [1, 2],
  ]);
  // The link with a script as its target keeps its words but gets no address.
  expect(Array.from(document.querySelectorAll('article [href]'), (link) => link.textContent)).toEqual(['网站']);
});

test('a huge table shows piece by piece, and holds up nobody', async () => {
  const rows = Array.from({ length: 20_000 }, (_, row) => `<w:tr>${cell(`${row}`)}${cell('销售')}</w:tr>`);
  const file = { filename: '明细.docx', download_url: wordFile(`<w:tbl>${rows.join('')}</w:tbl>`) };
  // How many rows the page had at each batch of changes; the first count above zero tells how
  // large the first piece was.
  const drawn: number[] = [];
  const watch = new MutationObserver(() => drawn.push(document.querySelectorAll('article tr').length));
  watch.observe(document.body, { childList: true, subtree: true });
  showView(<FilePreviewPanel file={file} onClose={() => {}} />);
  // A row from further down shows that drawing went on after the first piece.
  await expect.element(page.getByText('300', { exact: true })).toBeInTheDocument();
  watch.disconnect();
  // Drawn in one go, the first count would be all 20,000. If no row was ever seen, the value is
  // undefined and the check fails too.
  expect(drawn.find((count) => count > 0)).toBeLessThan(rows.length / 2);
});

test('an entry of the contents leads to its chapter, with what follows it', async () => {
  // Paragraphs before the chapter put it far below the window, and as many after it leave room to
  // scroll it up to the top.
  const rest = Array.from({ length: 3000 }, () => paragraph(text('正文'))).join('');
  const chapter = paragraph(`<w:bookmarkStart w:name="_Toc1"/>${text('附则')}`, '<w:pStyle w:val="1"/>');
  const entry = paragraph('<w:hyperlink w:anchor="_Toc1"><w:r><w:t>见附则</w:t></w:r></w:hyperlink>');
  const file = { filename: '制度.docx', download_url: wordFile(entry + rest + chapter + rest) };
  showView(<FilePreviewPanel file={file} onClose={() => {}} />);
  await expect.poll(() => document.querySelector('article h1')).toBeTruthy();
  await page.getByRole('link', { name: '见附则' }).click();
  // Polled, because scrolling and the drawing of further pieces may still move the heading.
  await expect.poll(() => document.querySelector('article h1')!.getBoundingClientRect().top).toBeLessThan(400);
  expect(document.querySelector('article h1')!.getBoundingClientRect().top).toBeGreaterThan(0);
});

test('a file that is none says so', async () => {
  // The file is the single letter "x", which can't be unpacked.
  const file = { filename: '制度.docx', download_url: 'data:,x' };
  showView(<FilePreviewPanel file={file} onClose={() => {}} />);
  await expect.element(page.getByText('文件无法读取')).toBeVisible();
});

// The numbers lie where the rules change: 10 and 20 have no ones, 27 doubles the letter, and 21
// has no circled sign here and stays in digits.
test.each([
  ['chineseCountingThousand', [1, 10, 12, 20, 35], '一 十 十二 二十 三十五'],
  ['upperRoman', [4, 9, 14], 'IV IX XIV'],
  ['lowerLetter', [1, 26, 27, 28], 'a z aa bb'],
  ['decimalEnclosedCircle', [1, 20, 21], '① ⑳ 21'],
])('%s counts %j as %s', (format, numbers, marks) => {
  expect(numbers.map((number) => formatListNumber(format, number)).join(' ')).toBe(marks);
});
