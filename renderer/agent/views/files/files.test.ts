/*
 * Checks the helpers behind file previews and downloads: the address and headers of a request, the
 * view chosen from a name and MIME type, the merging of file links, the HTML made from pages and
 * spreadsheets, and the decoding of text. The tests call these functions directly and compare what
 * they return. Shared state is limited to the page server and the stored token, which the first
 * table sets and the hook clears. Sheets come from a sample workbook, a generated one, or a
 * hand-made object where only the cell values matter.
 */
import { readFileSync } from 'node:fs';
import { afterEach, expect, test } from 'vitest';
import { datedWorkbook } from '../../../../e2e/kit/datedWorkbook';
import { trimWorkbook } from '../../../platform/trimWorkbook';
import { _loadStyledWorkbookReader, loadPlainWorkbookReader } from '../../../platform/workbookReader';
import '../../../shell/core/testPage';
import { decodeText } from '../../../kernel/decodeText';
import { setPageServer } from '../../../shell/core/serverAddress';
import { storage } from '../../../shell/core/storage';
import { formatFileSize } from '../../../shell/ui/files/fileEntries';
import { deduplicateFileLinks } from '../../core/fileLinks';
import type { ChatConfig } from '../../core/types';
import { getLanguage, isTextPreviewable, viewOf } from './fileKinds';
import { prepareHtmlPreview } from './htmlPreview';
import { getServerResourceRequest } from './serverResource';
import { _worksheetToHtml, cssBorder, cssColour, plainWorksheetToHtml, type StyledSheet } from './sheetHtml';

// Both outlive a single test, so without this a later one would still see server s1 and the token.
afterEach(() => {
  setPageServer(undefined);
  storage.remove('token');
});

const BASE = 'http://app.localhost/server/s1/api/agents';
const TOKEN = { Authorization: 'token abc' };

// Columns are the path, the config laid over the base, and the expected address and headers. Empty
// sseHeaders fall back to the stored token, but empty serverAuthHeaders count as given and send
// nothing. The path with ../ begins with the base as text, yet resolves to /server/other-server/x,
// so it gets no token.
test.each<[string, ChatConfig, string, Record<string, string>]>([
  ['/uploaded-files/preview/?id=1', {}, `${BASE}/uploaded-files/preview/?id=1`, TOKEN],
  ['/api/agents/x', { sseHeaders: {} }, `${BASE}/x`, TOKEN],
  ['/x', { sseHeaders: { Authorization: 'Bearer e' } }, `${BASE}/x`, { Authorization: 'Bearer e' }],
  ['/x', { serverAuthHeaders: {} }, `${BASE}/x`, {}],
  ['https://foreign.example/x', {}, 'https://foreign.example/x', {}],
  ['//foreign.example/x', {}, '//foreign.example/x', {}],
  ['https://platform.example:no/x', {}, 'https://platform.example:no/x', {}],
  ['https://platform.example/media/x', {}, 'http://app.localhost/server/s1/media/x', TOKEN],
  ['/../../../other-server/x', {}, `${BASE}/../../../other-server/x`, {}],
  ['/x', { resolveServerResourceUrl: () => 'https://files.example/x' }, 'https://files.example/x', TOKEN],
  ['/x', { resolveServerResourceUrl: () => '' }, `${BASE}/x`, TOKEN],
])('the user’s token goes to the server only: %s %o', (path, config, url, headers) => {
  globalThis.location ??= { href: 'http://app.localhost/', origin: 'http://app.localhost' } as Location;
  // Because of this an address at platform.example comes back under /server/s1, as the media row
  // expects.
  setPageServer({ id: 's1', url: 'https://platform.example' });
  storage.set('token', 'abc');
  expect(getServerResourceRequest({ serverAgentsBase: BASE, ...config }, path)).toEqual({ url, headers });
});

// Columns are name, MIME type, language and view. The ending "constructor" is also a member that
// plain objects inherit, so it must not count as a known kind.
test.each([
  ['notes.MD', null, 'markdown', 'markdown'],
  ['x', 'application/json', 'json', 'text'],
  ['data.bin', 'application/octet-stream', 'text', 'none'],
  ['a.docx', 'application/vnd.openxmlformats-officedocument.wordprocessingml.document', 'xml', 'word'],
  ['a', 'application/x-yaml; charset=utf-8', 'yaml', 'text'],
  ['a.constructor', null, 'text', 'none'],
  ['a.csv', 'text/csv', 'csv', 'sheet'],
])('%s of type %s', (name, type, language, view) => {
  expect(getLanguage(type, name)).toBe(language);
  expect(viewOf(name, type)).toBe(view);
  // This function sees the MIME type alone, so notes.MD, which has none, isn't previewable here
  // although its language is markdown.
  expect(isTextPreviewable(type)).toBe(['json', 'yaml', 'csv'].includes(language));
});

// 1023 is the last size below the first step; 1536 / 1024 gives 1.5.
test.each([
  [0, ''],
  [1023, '1023 B'],
  [1536, '1.5 KB'],
  [5 * 1024 ** 2, '5.0 MB'],
])('%d bytes', (bytes, text) => {
  expect(formatFileSize(bytes)).toBe(text);
});

test('an answer shows each file once, without the agent’s scripts', () => {
  const links = [
    { filename: 'Report.PDF', relative_path: 'a' },
    null,
    { filename: 'model.pkl' },
    { download_url: '/x/run.py?v=1' },
    { size: 1 },
    { filename: ' report.pdf ', relative_path: 'b' },
    { artifact_id: 'l', storage: 'local_device' },
  ];
  // The two reports are equal but for case and outer spaces: the later link wins and takes the
  // earlier one's place. The script known only by its download_url is dropped, while a link
  // without any name stays.
  expect(deduplicateFileLinks(links)).toEqual([links[5], links[4], links[6]]);
  expect(deduplicateFileLinks('x')).toEqual([]);
});

test('script files of a page run in order, before the code that uses them', () => {
  const page =
    '<script src="a.js"></script><script>use("</SCRIPT")</script><script type="application/json">{}</script>';
  const prepared = prepareHtmlPreview(page);
  expect(prepared).toContain('<script src="a.js" defer></script>');
  expect(prepared).toContain('addEventListener("DOMContentLoaded"');
  // The code now sits in a string literal, so its quotes and the slash of the closing tag carry
  // backslashes, which the literal reads as the plain characters.
  expect(prepared).toContain('use(\\"<\\/script\\")');
  expect(prepared).toContain('<script type="application/json">{}</script>');
  // No tag here gains defer: async and module scripts don't hold up the page anyway. Inline code
  // then needs no waiting, and the page comes back unchanged.
  for (const same of [
    '<script async src="a.js"></script><script>b</script>',
    '<script type="module" src="a"></script>',
    '',
  ]) {
    expect(prepareHtmlPreview(same)).toBe(same);
  }
});

test('a sheet keeps its merges, colours, formats and hidden columns', async () => {
  const { Workbook } = await _loadStyledWorkbookReader();
  const workbook = new Workbook();
  await workbook.xlsx.load(readFileSync(new URL('./samples/report.xlsx', import.meta.url)));
  const html = _worksheetToHtml(workbook.worksheets[0]!, (format, value) =>
    format === '0.0%' ? `${value * 100}%` : '',
  );
  // The piece before the first row is cut off, so rows[0] is the sheet's first row.
  const rows = html.split('<tr').slice(1);
  expect(html).toContain('<col style="display:none">');
  expect(rows[0]).toMatch(/^ style="height:36px"><td colspan="4" style="[^"]*font-weight:700;text-align:center/);
  // A hidden column outside the merge would add a cell of its own, so the single cell shows that
  // the merge covers it, while colspan 4 counts shown columns.
  expect(rows[0]?.match(/<td/g)).toHaveLength(1);
  expect(rows[1]).toContain('background-color:#1F4E79');
  expect(rows[2]).toMatch(/1124<\/td>.*<td style="display:none">X1<\/td>.*%<\/td>/);
});

test.each([false, true])('days show by their format, also in a sheet that counts from 1904: %s', async (date1904) => {
  const [{ Workbook }, { SSF }] = await Promise.all([_loadStyledWorkbookReader(), loadPlainWorkbookReader()]);
  // Each entry is the value, its format and the text expected. 1.25 days are 30 hours, and m/d/yy
  // depends on the reader's country, so the date appears in a fixed form instead.
  const cells = [
    ['2026-03-15T08:30:00', 'yyyy"年"m"月"d"日"', '2026年3月15日'],
    ['1900-01-01', 'm/d/yy', '1900-01-01'],
    ['08:30:00', 'h:mm', '8:30'],
    [1.25, '[h]:mm', '30:00'],
  ] as const;
  const workbook = new Workbook();
  await workbook.xlsx.load(trimWorkbook(datedWorkbook(cells, date1904)).buffer);
  // The day numbers count from the workbook's own first day, so SSF must be told which one that
  // is.
  const html = _worksheetToHtml(workbook.worksheets[0]!, (code, value) => SSF.format(code, value, { date1904 }));
  expect(html.match(/(?<=>)[^<>]+(?=<\/td>)/g)).toEqual(['日期', ...cells.map(([, , shown]) => shown)]);
});

const sheetOf = (cells: unknown[]): StyledSheet => ({
  rowCount: cells.length ? 1 : 0,
  columnCount: cells.length,
  // 2 times 6 is 12 pixels, which the minimum raises to the 20 expected below.
  getColumn: () => ({ width: 2 }),
  // Columns count from 1, the array from 0. Every cell has a format, so numbers do reach the
  // formatter.
  getRow: () => ({ getCell: (column) => ({ value: cells[column - 1], numFmt: 'broken' }) }),
});

test('every kind of cell has its text, and none is markup', () => {
  const cells = [
    { richText: [{ text: '<b>' }, { text: '&' }] },
    { formula: 'A1' },
    { formula: 'A1', result: 0.5 },
    { shareType: 'shared', result: 2 },
    { hyperlink: 'https://a.example', text: '' },
    { error: '#N/A' },
    true,
    null,
  ];
  // A formatter that throws must not lose the cell: 0.5 and 2 appear as plain numbers.
  const html = _worksheetToHtml(sheetOf(cells), () => {
    throw new Error('no such format');
  });
  expect(html.match(/<td>.*?<\/td>/g)).toEqual(
    ['&lt;b&gt;&amp;', '=A1', '0.5', '2', 'https://a.example', '#N/A', 'true', ''].map((text) => `<td>${text}</td>`),
  );
  expect(html).toContain('<col style="width:20px">');
  expect(_worksheetToHtml(sheetOf([]))).toBe('<table id="excel-table"><tr><td></td></tr></table>');
  expect(plainWorksheetToHtml({ rows: [], merges: [] })).toBe('<table id="excel-table"></table>');
  const merges = [{ s: { r: 0, c: 0 }, e: { r: 1, c: 1 } }];
  // The merge covers the whole second row, which is still written because the rowspan reaches into
  // it. The last row is filled up to the longest row's two cells.
  expect(plainWorksheetToHtml({ rows: [['<a>', ''], [], ['c']], merges })).toBe(
    '<table id="excel-table"><tr><td rowspan="2" colspan="2">&lt;a&gt;</td></tr><tr></tr><tr><td>c</td><td></td></tr></table>',
  );
});

// Eight digits begin with the opacity: hex 80 is 128, and 128 / 255 rounds to 0.50.
test.each([
  ['FF00FF00', '#00FF00'],
  ['8000FF00', 'rgba(0,255,0,0.50)'],
  ['00FF00', '#00FF00'],
  ['00', ''],
  [3, ''],
])('colour %s', (argb, css) => {
  expect(cssColour({ argb })).toBe(css);
});

test('borders', () => {
  expect(cssBorder({ style: 'mediumDashed', color: { argb: 'FFFF0000' } })).toBe('1px dashed #FF0000');
  expect(cssBorder({ style: 'medium' })).toBe('2px solid #b0b0b0');
  expect(cssBorder({})).toBe('');
});

test('text files in the older Chinese encoding are read too', () => {
  expect(decodeText(new Uint8Array([0xd4, 0xc2, 0xb7, 0xdd]))).toBe('月份');
  expect(decodeText(new TextEncoder().encode('月份'))).toBe('月份');
  // ff fe marks UTF-16 with the low byte first, so 08 67 stands for U+6708.
  expect(decodeText(new Uint8Array([0xff, 0xfe, 0x08, 0x67, 0xfd, 0x4e]))).toBe('月份');
});
