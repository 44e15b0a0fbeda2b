/*
 * Checks the Word export from markup to the finished file. write opens the markup in a
 * DocumentSurface, waits for it, converts its blocks, writes the file and unzips it, so that tests
 * can search the XML by the text of a paragraph. Other tests build a component or a table by hand
 * and call the converters directly. Many expectations rest on computed styles and positions, so
 * the tests need a page with real layout.
 */
import { strFromU8, unzipSync } from 'fflate';
import { afterEach, expect, test } from 'vitest';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import { tableTypes } from '../../../dashboard/table';
import type { TableV2Host } from '../../../dashboard/table/host/TableV2Host';
import { writeWordFile } from '../../../platform/wordFile';
import { setConfig } from '../../../widgets/base/config';
import { h } from '../../../widgets/base/h';
import { setEmbeddedComponentStatus } from '../components/status';
import { DocumentSurface } from '../DocumentSurface';
import { FieldValues } from '../fields/FieldValues';
import { blocksOf, type Reading } from './blocks';
import { pageOf, untilReady } from './exportDocument';
import { toPaperColour } from './looks';
import { tableBlocks } from './tables';

// Fixes the language of texts that the export adds itself, which the expectations quote word for
// word.
setConfig({ language: 'zh' });
const FACTS = { title: '月报', creator: '林清' };
const stage = document.createElement('div');
stage.className = 'yqt-document-stage';
let surface: DocumentSurface | undefined;
afterEach(() => {
  surface?.destroy();
  stage.remove();
});

/** Opens a document, and gives the parts of the file that is made of it. */
async function write(markup: string) {
  document.body.append(stage);
  // No value can be fetched, so a field in the markup ends with a status and is written in
  // brackets.
  const ask = async () => {
    throw new Error('offline');
  };
  const fields = [{ o_name: 'amount', name: '金额' }];
  const dataSets = [{ id: 1, name: 'x', params: [], fields }] as never;
  surface = new DocumentSurface(stage, {
    markup,
    values: new FieldValues(ask, () => dataSets),
    widgetData: () => undefined,
    workspace: () => ({ pages: [], dataSets }),
  });
  const { dom } = surface.view;
  // Fields and components load on their own time; reading before they settle would catch them
  // halfway.
  await untilReady(dom);
  // Pictures of components are never delivered here, so a component counts as missing unless its
  // status is empty.
  const reading: Reading = { missing: 0, capture: async () => undefined };
  const blocks = [];
  for (const child of dom.children) blocks.push(...(await blocksOf(child, reading)));
  const files = unzipSync(new Uint8Array(await (await writeWordFile(blocks, pageOf(dom), FACTS)).arrayBuffer()));
  const xml = strFromU8(files['word/document.xml']!);
  // Takes in paragraphs inside table cells as well, in the order of the file.
  const paragraphs = [...new DOMParser().parseFromString(xml, 'text/xml').getElementsByTagName('w:p')].map(
    (paragraph) => ({
      text: paragraph.textContent,
      xml: paragraph.innerHTML,
    }),
  );
  // Gives the first paragraph that contains the text, so a test needs a text that occurs nowhere
  // earlier. Without a match the empty string makes the expectation fail.
  const about = (text: string) => paragraphs.find((paragraph) => paragraph.text?.includes(text))?.xml ?? '';
  return { files, xml, reading, about, texts: paragraphs.map(({ text }) => text) };
}

/**
 * Encoded, because the quotes of the drawing would otherwise end the src attribute it is put into.
 */
const SVG = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="40" height="20"><rect width="40" height="20"/></svg>')}`;

test('the file says what is on the screen, with the looks that it has there', async () => {
  const { about, files, xml, reading, texts } = await write(
    [
      '<h2 style="text-align: center;">标题</h2>',
      '<p style="text-indent: -32px; line-height: 20px;">缩进<strong>粗<u>线</u></strong><span style="color: rgba(255, 0, 0, 0.5); font-size: 4px;">淡</span></p>',
      `<p>图<img src="${SVG}" alt="方块"></p>`,
      '<p>共 <span data-doc-field="amount" data-doc-field-name="金额" data-doc-field-type="2">金额</span></p>',
      '<section data-doc-component="1"><header><span data-component-title="">销售</span></header></section>',
      '<ol start="3"><li>三</li><li>四</li></ol><ul class="document-check-list"><li data-checked="true">做完</li><li>待办</li></ul>',
      '<blockquote><p>引用</p></blockquote><hr><p><a href="https://a.example/">网站</a></p>',
    ].join(''),
  );
  expect(about('标题')).toMatch(/Heading2.*<w:jc w:val="center"/);
  // A pixel is 15 twips: lines of 20 pixels give 300, and an indent of -32 pixels gives a hanging
  // one of 480.
  expect(about('缩进')).toMatch(/w:line="300" w:lineRule="exact".*w:hanging="480"/);
  // Half-transparent red is mixed with white paper: red stays 255, while green and blue rise to
  // 128, hence FF8080.
  expect(about('缩进')).toMatch(/<w:b\/>.*<w:u w:val="single".*<w:color w:val="FF8080"\/><w:sz w:val="8"/);
  // A line as high as one of text would cut the picture off.
  expect(about('图')).toMatch(/w:lineRule="atLeast".*<w:drawing>/);
  // The drawing goes in as SVG and is stored as a PNG.
  expect(Object.keys(files).filter((name) => name.startsWith('word/media/'))).toEqual([
    expect.stringMatching(/\.png$/),
  ]);
  expect(texts).toContain('共 [金额]');
  // A component that is gone.
  expect(texts).toContain('[销售]');
  // The field and the component are the two; the inline picture was read and doesn't count.
  expect(reading.missing).toBe(2);
  expect(about('三')).toMatch(/<w:numPr>/);
  expect(strFromU8(files['word/numbering.xml']!)).toContain('<w:start w:val="3"/>');
  expect(texts).toEqual(expect.arrayContaining(['☑ 做完', '☐ 待办']));
  // Splitting at the box parts its run from the text: no strike before it, and a strike on the
  // finished item after it.
  expect(
    about('☑')
      .split('☑')
      .map((part) => part.includes('<w:strike/>')),
  ).toEqual([false, true]);
  // As on the screen, a list stands apart from what follows.
  expect(about('待办')).toMatch(/<w:spacing w:after="180"/);
  // The quoted paragraph gets the least indent of a quote, 360 twips, within the range that the
  // pattern allows.
  expect(about('引用')).toMatch(/IntenseQuote.*w:left="3\d\d"/);
  expect(xml).toMatch(/<w:pgSz w:w="\d+" w:h="16838"/);
  expect(strFromU8(files['word/_rels/document.xml.rels']!)).toContain('https://a.example/');
});

test('a component without rows says so, and nothing is missing', async () => {
  const preview = h('div').attr('data-component-preview', '');
  // The status on the preview is what makes the difference: capture gives nothing here either, yet
  // the count below stays at zero.
  setEmbeddedComponentStatus(preview.el, 'empty', '暂无数据');
  const title = h('header').child(h('span').attr('data-component-title', '').innerText('销售'));
  const component = h('section').attr('data-doc-component', '1').children(title, preview).el;
  const reading: Reading = { missing: 0, capture: async () => undefined };
  const texts = (await blocksOf(component, reading)).map((block) => block.type === 'paragraph' && block.pieces);
  expect(texts).toMatchObject([[{ text: '销售' }], [{ text: '[图表暂无可用数据]' }]]);
  expect(reading.missing).toBe(0);
});

test('raised figures stay raised, and what stands on a colour keeps it', async () => {
  const { about, xml } = await write(
    '<p>10<sup>2</sup> H<sub>2</sub>O <span style="background-color: rgb(255, 255, 0);">重<b>点</b></span></p>' +
      '<p style="background-color: rgb(0, 255, 0);">段</p><table><tr><td style="background-color: rgb(0, 0, 255);">格</td></tr></table>',
  );
  // Each part holds one run: first the plain 10, then the raised 2.
  const [ten, two] = about('10').split('</w:r>');
  expect([ten, two]).toEqual([
    expect.not.stringContaining('vertAlign'),
    expect.stringContaining('w:val="superscript"'),
  ]);
  expect(about('10')).toContain('w:val="subscript"');
  // Two runs carry the fill: the plain letter, and the bold one that takes the colour from the
  // span around it.
  expect(about('10').match(/w:fill="FFFF00"/g)).toHaveLength(2);
  // Anchored to the paragraph's properties, so the colour fills the whole paragraph and not just
  // its letters.
  expect(about('段')).toMatch(/^<w:pPr.*w:fill="00FF00".*<\/w:pPr>/);
  expect(xml).toMatch(/<w:tcPr>.*w:fill="0000FF"/);
});

test('a table of an analysis comes with all its rows, not only those for which the page has room', async () => {
  // The first 30 rows share one region and the last 15 another, far more than a place 150 pixels
  // high can show.
  const rows = Array.from({ length: 45 }, (_, row) => [row < 30 ? '华东' : '华南', `城市${row}`, row]);
  const definition = { dimensions: ['大区', '城市'], measures: [{ name: '金额', type: 2 }] };
  const place = h('div').css({ width: '300px', height: '150px' }).el;
  document.body.append(place);
  const table = new ChartFactory(tableTypes).createChart('GroupTable', place, { id: 'a', ...definition } as never)!;
  await table.update(null, { columns: ['大区', '城市', '金额'], data: rows });
  table.ensureRuntimeInit();
  const snapshot = (table as TableV2Host).getTableExportOptions();
  const [written] = tableBlocks(snapshot, 9000);
  table.destroy();
  place.remove();
  if (written?.type !== 'table') throw new Error('No table');
  const texts = written.rows.map((cells) =>
    cells.map(({ blocks: [text] }) => text?.type === 'paragraph' && text.pieces),
  );
  // 45 rows of data and at least one row of heads.
  expect(written.rows.length).toBeGreaterThanOrEqual(46);
  expect(JSON.stringify(texts)).toContain('城市44');
  // Row 0 is the head, so this is the first region's cell, merged over its 30 rows.
  expect(written.rows[1]![0]!.rows).toBe(30);
  // A precision of -1 accepts a difference below 5, which leaves room for rounded column widths.
  expect(written.columns.reduce((sum, width) => sum + width)).toBeCloseTo(9000, -1);
});

test('what XML or a link can’t hold makes no file unreadable', async () => {
  // XML allows neither the control character nor half of a surrogate pair. Both are gone from the
  // expected text, and the link without a host leaves its words.
  const { xml, files, texts } = await write(
    '<p>a\u0001b\ud800 &amp; <a href="https://a.example/季度 1?x=<y>&amp;z">链接</a><a href="https://">无处</a></p>',
  );
  expect(texts).toContain('ab & 链接无处');
  // DOMParser doesn't throw on broken XML but returns a document with a parsererror element, so
  // that is what to look for.
  for (const part of [xml, strFromU8(files['word/_rels/document.xml.rels']!)]) {
    expect(new DOMParser().parseFromString(part, 'text/xml').querySelector('parsererror')).toBeNull();
  }
  // The address is percent-encoded, with no bare space or quote before the attribute ends.
  expect(strFromU8(files['word/_rels/document.xml.rels']!)).toMatch(/"https:\/\/a\.example\/%E5[^" ]*"/);
});

test('merged cells stay merged, and each cell ends with a paragraph', async () => {
  // Two tables in a row, and a third as the sole content of a cell, are the places where a
  // paragraph has to be added.
  const { xml } = await write(
    '<table><tr><td>前一张表</td></tr></table><table><tr><th colspan="2">头</th></tr><tr><td rowspan="2">左</td><td>一</td></tr><tr><td><table><tr><td>内</td></tr></table></td></tr></table>',
  );
  expect(xml.match(/<w:gridSpan w:val="2"\/>/g)).toHaveLength(1);
  // HTML has no cell in the second row of the span, but Word needs one there that continues the
  // merge.
  expect(xml.match(/<w:vMerge[^>]*>/g)).toEqual(['<w:vMerge w:val="restart"/>', '<w:vMerge w:val="continue"/>']);
  expect(xml.match(/EAF2F8/g)).toHaveLength(1);
  expect(xml).toMatch(/<\/w:tbl><w:p>/);
  // The head covers both columns, so their shared border is known from the rows below it.
  expect(xml).toMatch(/<w:tblGrid>(<w:gridCol [^>]*>){2}<\/w:tblGrid>/);
  // Without a line between them, two tables are one.
  expect(xml).not.toMatch(/<\/w:tbl>(<w:tbl>|<w:sectPr|<\/w:tc>)/);
});

// Half-transparent black on white is 255 × 0.5 = 127.5, rounded to 128, which is 80 in hex. A
// fully transparent colour gives undefined and so no fill at all.
test.each([
  ['rgb(31, 36, 48)', '1F2430'],
  ['rgba(0, 0, 0, 0.5)', '808080'],
  ['rgba(0, 0, 0, 0)', undefined],
])('%s is %s on paper', (colour, digits) => {
  expect(toPaperColour(colour)).toBe(digits);
});
