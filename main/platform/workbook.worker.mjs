import { readFile } from 'node:fs/promises';
import { unzipSync } from 'fflate';

/**
 * @typedef {import('./workbook').CellValue} CellValue
 * @typedef {{ name: string, rows: () => Iterable<CellValue[]> }} SheetRows
 * @typedef {{ t?: string, v?: any, w?: string, z?: any }} OldCell
 */

const ZIP_MARK = 'PK';
/** A few kilobytes may unpack to more than any machine holds. */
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

/** @param {{ file: string, sheet?: string, rowLimit: number }} job */
async function previewWorkbook({ file, sheet, rowLimit }) {
  const bytes = await readFile(file);
  const isZip = Buffer.from(bytes.subarray(0, 2)).toString() === ZIP_MARK;
  const sheets = isZip ? await readNewForm(bytes) : await readOldForm(bytes);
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
async function readNewForm(bytes) {
  let unpacked = 0;
  unzipSync(bytes, {
    filter({ originalSize }) {
      unpacked += originalSize;
      return false; // unpacks nothing
    },
  });
  if (unpacked > UNPACKED_LIMIT) throw new Error('The workbook is too large');
  const { Workbook } = await import('@cj-tech-master/excelts');
  const workbook = new Workbook();
  await workbook.xlsx.load(bytes);
  return workbook.worksheets.map((worksheet) => ({
    name: worksheet.name,
    *rows() {
      for (let number = 1; number <= worksheet.rowCount; number += 1) {
        const values = worksheet.findRow(number)?.values;
        if (values) yield Array.from({ length: Math.max(values.length - 1, 0) }, (_, at) => plainValue(values[at + 1]));
      }
    },
  }));
}

/** @param {Uint8Array} bytes @returns {Promise<SheetRows[]>} */
async function readOldForm(bytes) {
  const { read, utils, SSF } = (await import('xlsx')).default;
  const isBinary = bytes[0] === 0xd0 || bytes[0] === 0x09;
  const workbook = isBinary
    ? read(bytes, { type: 'array', dense: true, cellNF: true })
    : read(decodeText(bytes), { type: 'string', dense: true, raw: true });
  /** @param {OldCell | undefined} cell @returns {CellValue} */
  const readCell = (cell) => {
    if (!cell || cell.v === undefined || cell.v === null) return '';
    if (cell.t === 'e') return cell.w ?? '';
    if (cell.t !== 'n' || !cell.z || !SSF.is_date(cell.z)) return isBinary ? cell.v : numberIfExact(cell.v);
    const { y, m, d, H, M, S } = SSF.parse_date_code(cell.v);
    return dateText(new Date(Date.UTC(y, m - 1, d, H, M, S)));
  };
  return workbook.SheetNames.map((name) => ({
    name,
    *rows() {
      const worksheet = workbook.Sheets[name];
      if (!worksheet?.['!ref']) return;
      const { s, e } = utils.decode_range(worksheet['!ref']);
      for (let row = s.r; row <= e.r; row += 1) {
        /** @type {OldCell[]} */
        const cells = /** @type {any} */ (worksheet)[row] ?? [];
        yield Array.from({ length: e.c - s.c + 1 }, (_, at) => readCell(cells[s.c + at]));
      }
    },
  }));
}

/** @param {Uint8Array} bytes */
function decodeText(bytes) {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('gb18030').decode(bytes);
  }
}

/**
 * Text files carry no types: "12.5" is a number, "00123" is a code that keeps its zeros.
 * @param {CellValue} value
 */
function numberIfExact(value) {
  return typeof value === 'string' && value !== '' && String(Number(value)) === value ? Number(value) : value;
}

/** @param {any} value @returns {CellValue} */
function plainValue(value) {
  if (value === null || value === undefined) return '';
  if (value instanceof Date) return dateText(value);
  if (typeof value !== 'object') return value;
  if ('result' in value || 'formula' in value || 'sharedFormula' in value) return plainValue(value.result);
  if (Array.isArray(value.richText))
    return value.richText.map((/** @type {{ text: string }} */ part) => part.text).join('');
  if ('error' in value) return String(value.error);
  if ('text' in value) return plainValue(value.text);
  return JSON.stringify(value);
}

/** @param {Date} date */
function dateText(date) {
  if (Number.isNaN(date.getTime())) return '';
  const text = date.toISOString();
  return text.endsWith('T00:00:00.000Z') ? text.slice(0, 10) : text.slice(0, 19).replace('T', ' ');
}
