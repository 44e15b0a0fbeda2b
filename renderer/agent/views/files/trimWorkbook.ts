/** Leaves out of a workbook what its preview wouldn't show: reading all rows of a large one takes minutes. */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';

const SHEET = /^xl\/worksheets\/[^/]+\.xml$/;
const STRINGS = 'xl/sharedStrings.xml';
const MOST_BYTES = 500 * 1024 * 1024;

export function trimWorkbook(bytes: Uint8Array, mostCells: number, leastRows: number): Uint8Array<ArrayBuffer> {
  let unpacked = 0;
  const files = unzipSync(bytes, {
    filter({ name, originalSize }) {
      if (name.startsWith('xl/media/')) return false; // the tables show no pictures
      unpacked += originalSize;
      if (unpacked > MOST_BYTES) throw new Error('The workbook is too large');
      return true;
    },
  });
  let lastString = -1;
  for (const name of Object.keys(files).filter((path) => SHEET.test(path))) {
    const sheet = trimSheet(strFromU8(files[name]!), mostCells, leastRows);
    files[name] = strToU8(sheet);
    for (const [, text] of sheet.matchAll(/<c\b[^>]*\bt="s"[^>]*>\s*<v>(\d+)/g))
      lastString = Math.max(lastString, Number(text));
  }
  const strings = files[STRINGS];
  if (strings) files[STRINGS] = strToU8(trimStrings(strFromU8(strings), lastString + 1));
  return zipSync(files, { level: 0 }) as Uint8Array<ArrayBuffer>;
}

/** The last row stays, empty, so that the sheet is still known to be as long as it is. */
export function trimSheet(xml: string, mostCells: number, leastRows: number): string {
  let rows = 0;
  let cells = 0;
  for (const { 0: tag, index } of xml.matchAll(/<c\b|<row\b/g)) {
    if (tag === '<c') cells += 1;
    else if (rows < leastRows || (rows < mostCells && cells < mostCells)) rows += 1;
    else {
      const last = /\br="\d+"/.exec(xml.slice(xml.lastIndexOf('<row')))?.[0] ?? '';
      return `${xml.slice(0, index)}<row ${last}/>${xml.slice(xml.lastIndexOf('</sheetData>'))}`;
    }
  }
  return xml;
}

function trimStrings(xml: string, count: number): string {
  let left = count;
  for (const { index } of xml.matchAll(/<si\b/g)) {
    if (left === 0) return `${xml.slice(0, index)}</sst>`;
    left -= 1;
  }
  return xml;
}
