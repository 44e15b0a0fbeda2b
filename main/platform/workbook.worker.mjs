import { isUtf8 } from 'node:buffer';
import { open } from 'node:fs/promises';
import { dayText, readableText, refuseGiant, withDayNumbers } from '../../bridge/workbooks.mjs';

/**
 * @typedef {import('./workbook').CellValue} CellValue
 * @typedef {{ name: string, rows: () => Iterable<CellValue[]> }} SheetRows
 * @typedef {import('xlsx').CellObject & { v?: any }} Cell
 */

/** How old workbooks begin. All else that is no archive is text, in which one of these bytes may well come first. */
const BINARY_MARKS = ['\xd0\xcf\x11\xe0', '\x09\x00', '\x09\x02', '\x09\x04', '\x09\x08'];
const UNPACKED_LIMIT = 1024 ** 3;

process.once('message', async (/** @type {any} */ job) => {
  const work = job.write ? writeWorkbook(job.write) : previewWorkbook(job.preview);
  const answer = await work.then(
    (value) => ({ value }),
    (error) => ({ error: String(error?.message ?? error) }),
  );
  process.send?.(answer, () => process.exit());
});
process.once('disconnect', () => process.exit()); // the host has ended

/** @param {import('./workbook').SheetToWrite[]} sheets */
async function writeWorkbook(sheets) {
  const { Workbook } = await import('@cj-tech-master/excelts');
  const workbook = new Workbook();
  for (const { name, rows } of sheets) workbook.addWorksheet(name).addRows(rows);
  return new Uint8Array(await workbook.xlsx.writeBuffer());
}

/**
 * Fails when another file has taken the place of the one that was checked.
 * @param {import('./workbook').CheckedFile} file
 */
async function readChecked({ path, dev, ino }) {
  const file = await open(path);
  try {
    const found = await file.stat();
    if (found.dev !== dev || found.ino !== ino) throw new Error(`It has moved: ${path}`);
    return await file.readFile();
  } finally {
    await file.close();
  }
}

/** @param {{ file: import('./workbook').CheckedFile, sheet?: string, rowLimit: number }} job */
async function previewWorkbook({ file, sheet, rowLimit }) {
  const sheets = await readSheets(await readChecked(file));
  const names = sheets.map(({ name }) => name);
  const kept = sheet ? sheets.filter(({ name }) => name === sheet) : sheets;
  return { names, sheets: kept.map((entry) => describe(entry, rowLimit)) };
}

/**
 * The first row with any content is the header; rows without any are left out everywhere.
 * @param {SheetRows} sheet
 * @param {number} rowLimit
 */
function describe({ name, rows }, rowLimit) {
  /** @type {string[] | undefined} */
  let header;
  let total = 0;
  /** @type {CellValue[][]} */
  const preview = [];
  for (const row of rows()) {
    if (row.every((value) => value === '')) continue;
    if (!header) {
      header = row.map((value) => (value ? String(value) : ''));
      continue;
    }
    total += 1;
    if (preview.length < rowLimit) preview.push(header.map((_text, index) => row[index] ?? ''));
  }
  return { name, header: header ?? [], preview, total };
}

/** @param {Uint8Array} bytes @returns {Promise<SheetRows[]>} */
async function readSheets(bytes) {
  const isZip = beginsWith(bytes, 'PK\x03\x04');
  const isText = !isZip && !BINARY_MARKS.some((mark) => beginsWith(bytes, mark));
  refuseGiant(bytes, UNPACKED_LIMIT);
  const { read, utils } = (await import('xlsx')).default;
  const options = { dense: true, cellNF: true, sheetStubs: true, cellHTML: false };
  const workbook = isText
    ? read(readableText(new TextDecoder(encodingOf(bytes)).decode(bytes)), { ...options, type: 'string', raw: true })
    : read(withDayNumbers(bytes), { ...options, type: 'array' });
  const from1904 = workbook.Workbook?.WBProps?.date1904;
  /** @param {Cell | undefined} cell @returns {CellValue} */
  const readCell = (cell) => {
    // What scripts write has no results before a spreadsheet program has opened it.
    if (cell?.t === 'z' && cell.f) return `=${cell.f}`;
    if (!cell || cell.v === undefined || cell.v === null) return '';
    if (cell.t === 'e') return cell.w ?? '';
    if (isText && cell.t === 's') return numberIfExact(cell.v);
    return dayText(cell, from1904) ?? cell.v;
  };
  return workbook.SheetNames.map((name) => {
    const worksheet = /** @type {any} */ (workbook.Sheets[name]);
    /** @type {Cell[][]} A sheet of charts is no list. */
    const filled = Array.isArray(worksheet) ? worksheet.filter(Boolean) : [];
    // The range that a sheet names for itself may reach to its last possible column.
    const first = filled.length ? utils.decode_range(worksheet['!ref']).s.c : 0;
    const end = filled.reduce((most, cells) => Math.max(most, cells.length), first);
    return {
      name,
      *rows() {
        for (const cells of filled) yield Array.from({ length: end - first }, (_, at) => readCell(cells[first + at]));
      },
    };
  });
}

/** @param {Uint8Array} bytes @param {string} mark */
function beginsWith(bytes, mark) {
  return Buffer.from(bytes.subarray(0, mark.length)).toString('latin1') === mark;
}

/** @param {Uint8Array} bytes */
function encodingOf(bytes) {
  if (beginsWith(bytes, '\xff\xfe')) return 'utf-16le';
  if (beginsWith(bytes, '\xfe\xff')) return 'utf-16be';
  // The file may end in the middle of a character, which has up to four bytes.
  const isUnicode = [0, 1, 2, 3].some((cut) => isUtf8(bytes.subarray(0, Math.max(0, bytes.length - cut))));
  return isUnicode ? 'utf-8' : 'gb18030';
}

/**
 * Text files carry no types: "12.5" is a number, "00123" is a code that keeps its zeros.
 * @param {string} text
 */
function numberIfExact(text) {
  const number = Number(text);
  return Number.isFinite(number) && String(number) === text ? number : text;
}
