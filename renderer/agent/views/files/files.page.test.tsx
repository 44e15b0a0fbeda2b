/*
 * Opens files in the real preview panel in a browser and checks what the user would see, from
 * loading to the finished view. Files come as data: addresses, as object URLs or from samples, and
 * some workbooks are built here to have the traits of other programs or great length. Further
 * tests cover saving, files kept on the device, and the arithmetic of PDF scales. Since reading
 * and drawing are asynchronous, most checks poll until the result appears.
 */
import { strToU8, unzipSync, zipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { utils, write } from 'xlsx';
import type { FileLink } from '../../core/types';
import { showView } from '../testChat';
import { FilePreviewPanel } from './FilePreviewPanel';
import { calcFitScale, FIT_PAGE, FIT_WIDTH } from './PdfView';
import pdf from './samples/policy.pdf?url';
import sheet from './samples/report.xlsx?url';

const show = (file: FileLink) => showView(<FilePreviewPanel file={file} onClose={() => {}} />);
/**
 * Encoding is needed because a "#" in the content, as in a Markdown heading, would otherwise begin
 * the fragment of the address.
 */
const data = (content: string, type = 'text/plain') => `data:${type};charset=utf-8,${encodeURIComponent(content)}`;

test('PDF pages are drawn, and zoomed', async () => {
  show({ filename: '制度.pdf', download_url: location.origin + pdf });
  await expect.element(page.getByText('共 3 页')).toBeVisible();
  const canvas = () => document.querySelector<HTMLCanvasElement>('canvas[data-page="1"]')!;
  // An untouched canvas holds only zeros, and white paper only 255, so a value in between means
  // that something dark was drawn.
  const isDrawn = () =>
    canvas()
      ?.getContext('2d')
      ?.getImageData(0, 0, canvas().width, canvas().height)
      .data.some((value) => value > 0 && value < 128);
  await expect.poll(isDrawn).toBe(true);
  // Taken before the click, because the larger canvas appears only after the page is drawn again.
  const { clientWidth } = canvas();
  await page.getByRole('button', { name: '放大' }).click();
  await expect.poll(() => canvas().clientWidth).toBeGreaterThan(clientWidth);
});

test('a workbook shows its sheets', async () => {
  show({ filename: '汇总.xlsx', download_url: location.origin + sheet });
  await expect.element(page.getByRole('cell', { name: '三季度回款汇总' })).toBeVisible();
  await expect.element(page.getByText('93.7%')).toBeVisible();
  await expect.element(page.getByText('X1')).not.toBeVisible();
  await page.getByRole('tab', { name: '说明' }).click();
  await expect.element(page.getByText('口径：按到账日期统计')).toBeVisible();
});

/** As other programs write it: with comments in a folder of their own, and no results of formulas. */
function foreignWorkbook(): Blob {
  const main = 'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"';
  const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
  const links = (...parts: [type: string, target: string][]) =>
    `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${parts
      .map(([type, target]) => `<Relationship Id="${type}" Type="${office}/${type}" Target="${target}"/>`)
      .join('')}</Relationships>`;
  // The formats get the ids 164, 165 and 166; lower ones are kept for the formats built into
  // spreadsheets. A cell's `s` is the position in cellXfs, which leads to the format of the same
  // position.
  const formats = ['yyyy\\-mm\\-dd\\ hh:mm', '[$¥-804]#,##0.00;[RED]\\-[$¥-804]#,##0.00', '[hh]:mm'];
  // Days, with the time as a fraction: 0.7708333333 * 24 is 18.5 hours, so 18:30. The last is
  // 1.25347222222222 * 24, or 30 hours and 5 minutes, which [hh] shows without starting again at
  // 24.
  const cells = [46113.7708333333, 1234.5, 1.25347222222222];
  const parts = {
    '_rels/.rels': links(['officeDocument', 'xl/workbook.xml']),
    'xl/workbook.xml': `<workbook ${main} xmlns:r="${office}"><sheets><sheet name="a" sheetId="1" r:id="worksheet"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': links(['worksheet', 'worksheets/sheet1.xml'], ['styles', 'styles.xml']),
    'xl/styles.xml': `<styleSheet ${main}><numFmts>${formats.map((code, id) => `<numFmt numFmtId="${id + 164}" formatCode="${code}"/>`).join('')}</numFmts><fonts><font/></fonts><fills><fill/></fills><borders><border/></borders><cellXfs>${formats.map((_code, id) => `<xf numFmtId="${id + 164}" fontId="0" fillId="0" borderId="0"/>`).join('')}</cellXfs></styleSheet>`,
    'xl/worksheets/sheet1.xml': `<worksheet ${main} xmlns:r="${office}"><sheetData><row r="1">${cells.map((value, place) => `<c r="${'ABC'[place]}1" s="${place}"><v>${value}</v></c>`).join('')}<c r="D1"><f>B1*2</f><v></v></c></row></sheetData><legacyDrawing r:id="vmlDrawing"/></worksheet>`,
    'xl/worksheets/_rels/sheet1.xml.rels': links(
      ['comments', '/xl/comments/comment1.xml'],
      ['vmlDrawing', '/xl/drawings/commentsDrawing1.vml'],
    ),
    'xl/comments/comment1.xml': `<comments ${main}><authors/><commentList/></comments>`,
    'xl/drawings/commentsDrawing1.vml': '<xml/>',
  };
  const files = Object.entries(parts).map(([name, text]) => [name, strToU8(text)]);
  return new Blob([zipSync(Object.fromEntries(files)) as Uint8Array<ArrayBuffer>]);
}

test('a workbook of another program shows times, currencies and hours as that one does', async () => {
  show({ filename: '工时.xlsx', download_url: URL.createObjectURL(foreignWorkbook()) });
  // D1 has a formula but an empty result, so the formula itself is expected in its cell.
  for (const text of ['2026-04-01 18:30', '¥1,234.50', '30:05', '=B1*2']) {
    await expect.element(page.getByRole('cell', { name: text, exact: true })).toBeVisible();
  }
});

test('an older workbook shows its days, whatever the country of its reader', async () => {
  // This format is the short date that spreadsheet programs adapt to the reader's region. Day
  // 46096 is 15 March 2026, and is expected with the year first.
  const sheet = utils.aoa_to_sheet([[{ t: 'n', v: 46096, z: 'm/d/yy' }]]);
  const content = write({ SheetNames: ['a'], Sheets: { a: sheet } }, { type: 'array', bookType: 'biff8' });
  show({ filename: '交期.xls', download_url: URL.createObjectURL(new Blob([content])) });
  await expect.element(page.getByRole('cell', { name: '2026-03-15' })).toBeVisible();
});

test('a workbook of any length shows its beginning', async () => {
  // A real workbook is taken apart and only its first sheet replaced, so that all the other parts
  // stay valid.
  const files = unzipSync(new Uint8Array(await (await fetch(sheet)).arrayBuffer()));
  const row = (_: unknown, index: number) =>
    `<row r="${index + 1}">${[...'ABCDEFGH'].map((column) => `<c r="${column}${index + 1}"><v>${index}</v></c>`).join('')}</row>`;
  const rows = Array.from({ length: 10_000 }, row).join('');
  files['xl/worksheets/sheet1.xml'] = strToU8(
    `<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData>${rows}</sheetData></worksheet>`,
  );
  // The lightest compression keeps the packing of 80,000 cells quick.
  show({ filename: '明细.xlsx', download_url: URL.createObjectURL(new Blob([zipSync(files, { level: 1 })])) });
  const note = () => document.querySelector('.chat-sdk-sheet p')?.textContent; // a search through all cells takes long
  // Of 10,000 rows 7,500 are shown, which at 8 columns makes 60,000 cells.
  await expect.poll(note).toContain('其余 2500 行未显示');
});

test.each<[string, string, string]>([
  ['a.csv', '地区,金额\n华东,"1,124"', 'cell'],
  ['纪要.md', '# 华东', 'heading'],
  ['a.py', '# 华东', 'code'],
  ['a.html', '<b>华东</b>', 'iframe'],
  ['Dockerfile', '# 华东', 'code'],
])('%s has a view of its own', async (filename, content, kind) => {
  // The media type says nothing about the kind, so the name has to decide, and for "Dockerfile"
  // even that has no extension.
  show({ filename, download_url: data(content, 'application/octet-stream') });
  // A page query doesn't look inside the frame, so its title, which is the file's name, is checked
  // instead.
  if (kind === 'iframe') await expect.poll(() => document.querySelector('iframe')?.title).toBe('a.html');
  else if (kind === 'code') await expect.element(page.getByText('# 华东')).toBeVisible();
  else await expect.element(page.getByRole(kind as 'cell', { name: '华东' })).toBeVisible();
});

test('a picture is drawn also when the server tells no type, and a broken one says so', async () => {
  const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"/>';
  // The blob has no type, and a browser draws an SVG in an img only when told that it is one. A
  // natural width of 40 shows that it was really decoded.
  show({ filename: 'a.svg', download_url: URL.createObjectURL(new Blob([svg])) });
  await expect.poll(() => document.querySelector('img')?.naturalWidth).toBe(40);
  show({ filename: 'a.png', download_url: URL.createObjectURL(new Blob(['no picture'])) });
  await expect.element(page.getByText('文件无法读取')).toBeVisible();
});

test('of a long table in a text file the first lines are read, and the others counted', async () => {
  // The quoted cell holds a line break, so a record takes two lines but counts as one row. The
  // lone quote after the 3 has to be taken as it is. With 10 columns, 6,000 of the 10,000 rows are
  // shown, again 60,000 cells.
  const lines = '华东,"第一行\n第二行",3",4,5,6,7,8,9,10\n'.repeat(10_000);
  show({ filename: '明细.csv', download_url: URL.createObjectURL(new Blob([lines])) });
  const note = () => document.querySelector('.chat-sdk-sheet p')?.textContent;
  await expect.poll(note).toContain('其余 4000 行未显示');
});

test('text that is beyond any parser shows as it is written', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // Thousands of nested quotes come after the heading. The heading must still be drawn as one, and
  // the deep text must not be lost.
  show({ filename: 'a.md', download_url: data(`# 华东\n\n${'>'.repeat(9000)} 深处`) });
  await expect.element(page.getByRole('heading', { name: '华东' })).toBeVisible();
  await expect.element(page.getByText('深处')).toBeVisible();
});

test('of a long log the beginning shows, and how much more there is', async () => {
  // About 589,000 characters, more than the 500,000 that are shown of a text.
  const log = Array.from({ length: 60_000 }, (_, line) => `第 ${line} 行`).join('\n');
  show({ filename: 'app.log', download_url: URL.createObjectURL(new Blob([log])) });
  await expect.element(page.getByText(/^其余 \d+ 行未显示/)).toBeVisible();
  // The lines shown and the lines counted must add up to 60,000, so none is lost or counted twice
  // at the cut.
  const lines = document.querySelector('pre')!.textContent.split('\n').length;
  await expect.element(page.getByText(`其余 ${60_000 - lines} 行未显示`)).toBeVisible();
});

test('JSON that a program wrote in one line shows a record in each, and changes in nothing else', async () => {
  // The long number would be rounded if the text were parsed and written again, and the "},"
  // inside the string must not be taken for the end of a record.
  show({ filename: '订单.json', download_url: data('[{"id":12345678901234567890,"note":"a},\\"b"},{"id":2}]') });
  const lines = () => document.querySelector('pre')?.textContent;
  await expect.poll(lines).toBe('[{"id":12345678901234567890,"note":"a},\\"b"},\n{"id":2}]');
});

test('a file is saved as it is, not as its preview shows it', async () => {
  // These bytes are not valid UTF-8, so the preview falls back to the other decoder. Saving the
  // decoded text would give different bytes.
  const original = new Uint8Array([0xbb, 0xaa, 0xb6, 0xab]); // "华东" in the older Chinese encoding
  const download_url = URL.createObjectURL(new Blob([original]));
  const save = async (file: FileLink) => {
    show(file);
    await expect.element(page.getByText('华东')).toBeVisible();
    // Watched only after the preview shows, so that the one call counted is the one made for
    // saving.
    const saved = vi.spyOn(URL, 'createObjectURL');
    await page.getByRole('button', { name: '保存文件' }).click();
    await vi.waitFor(() => expect(saved).toHaveBeenCalledOnce());
    return new Uint8Array(await (saved.mock.lastCall![0] as Blob).arrayBuffer());
  };
  expect(await save({ filename: 'a.txt', download_url })).toEqual(original);
  vi.restoreAllMocks();
  // The preview now has a text of its own, and the saved bytes must still be those of the
  // download.
  expect(await save({ filename: 'a.txt', download_url, preview_url: data('华东（预览）') })).toEqual(original);
});

test('a file on this device is saved by the host, without a request', async () => {
  const request = vi.spyOn(globalThis, 'fetch');
  const agent = {
    // The host's refusal is shown in its own words, as the panel does for files on the device.
    readLocalArtifact: async () => ({ ok: false, error: '文件过大，无法直接预览，请保存到本地后查看' }),
    saveLocalArtifact: vi.fn(async () => ({ ok: false, error: '本地文件已不存在' })),
  };
  vi.stubGlobal('DesktopBridge', { agent });
  show({ filename: '汇总.csv', storage: 'local_device', artifact_id: 'l-1' });
  await expect.element(page.getByText('文件过大')).toBeVisible();
  await page.getByRole('button', { name: '保存文件' }).click();
  expect(agent.saveLocalArtifact.mock.calls).toEqual([['l-1', '汇总.csv']]);
  await expect.element(page.getByText('本地文件已不存在')).toBeVisible();
  // The panel stays open while the bridge goes away, so the next click has to find out anew that
  // there is no host.
  vi.unstubAllGlobals();
  await page.getByRole('button', { name: '保存文件' }).click();
  await expect.element(page.getByText('本地文件仅可在生成它的客户端设备上保存')).toBeVisible();
  expect(request).not.toHaveBeenCalled();
});

// All cases use a page of 400 by 400. A width of 40 leaves 8 / 400 = 0.02, which is raised to the
// least scale of 0.25, and an unknown mode gives the actual size.
test.each([
  [FIT_WIDTH, 232, 0.5],
  [FIT_WIDTH, 40, 0.25],
  [FIT_PAGE, 432, 0.75],
  ['other', 232, 1],
])('fit %s in %d px', (mode, clientWidth, scale) => {
  expect(calcFitScale(mode, { clientWidth, clientHeight: 316 }, 400, 400)).toBe(scale);
});
