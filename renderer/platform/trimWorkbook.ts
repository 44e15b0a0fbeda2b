/** Leaves out of a workbook what nobody wants of it here: reading all of a large one takes minutes, and some never end. */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { parseCell } from '../kernel/cells/addresses';

const SHEET = /^xl\/worksheets\/[^/]+\.xml$/;
const SHEET_LINKS = /^xl\/worksheets\/_rels\//;
/** Comments and drawings, which the tables don't show: the reader fails on those that some programs write. */
const DRAWN = /<(?:legacyDrawing|legacyDrawingHF|drawing)\b[^>]*?(?:\/>|>[^<]*<\/\w+>)/g;
const DRAWN_LINK =
  /<Relationship\b[^>]*\/(?:comments|threadedComment|vmlDrawing|drawing)"[^>]*?\/?>(?:<\/Relationship>)?/g;
const MERGED_RANGE = /<mergeCell\b[^>]*\bref="([^"]*)"[^>]*?(?:\/>|><\/mergeCell>)/g;
const STRINGS = 'xl/sharedStrings.xml';
const WORKBOOK = 'xl/workbook.xml';
const MOST_BYTES = 500 * 1024 * 1024;
const MOST_MERGED_CELLS = 200_000;
const MOST_COLUMNS = 16_384;

/** Without pictures and comments. Without limits all rows stay. */
export function trimWorkbook(
  bytes: Uint8Array,
  mostCells = Number.POSITIVE_INFINITY,
  leastRows = Number.POSITIVE_INFINITY,
): Uint8Array<ArrayBuffer> {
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
    const sheet = trimColumns(trimMerges(trimSheet(strFromU8(files[name]!), mostCells, leastRows))).replace(DRAWN, '');
    files[name] = strToU8(sheet);
    for (const [, text] of sheet.matchAll(/<c\b[^>]*\bt="s"[^>]*>\s*<v>(\d+)/g))
      lastString = Math.max(lastString, Number(text));
  }
  for (const name of Object.keys(files).filter((path) => SHEET_LINKS.test(path)))
    files[name] = strToU8(strFromU8(files[name]!).replace(DRAWN_LINK, ''));
  // The reader knows this setting in one spelling.
  const book = files[WORKBOOK];
  if (book) files[WORKBOOK] = strToU8(strFromU8(book).replace(/\bdate1904="true"/, 'date1904="1"'));
  const strings = files[STRINGS];
  if (strings && Number.isFinite(mostCells)) files[STRINGS] = strToU8(trimStrings(strFromU8(strings), lastString + 1));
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

/** The reader fails on merged ranges that overlap, and never comes to the end of one that is a whole column or sheet. */
export function trimMerges(xml: string): string {
  const merged = new Set<string>();
  return xml.replace(MERGED_RANGE, (element, range: string) => {
    const cells = cellsOf(range, MOST_MERGED_CELLS - merged.size);
    if (!cells.length || cells.some((cell) => merged.has(cell))) return '';
    for (const cell of cells) merged.add(cell);
    return element;
  });
}

/** The reader makes each column of a range that a sheet names. */
export const trimColumns = (xml: string): string =>
  xml.replace(
    /(<col\b[^>]*\bmax=")(\d+)"/g,
    (_, start: string, last: string) => `${start}${Math.min(Number(last), MOST_COLUMNS)}"`,
  );

/** None of a range that has more than `most`. */
function cellsOf(range: string, most: number): string[] {
  const [first, last] = range.split(':').map(parseCell);
  if (!first || !last || (last.row - first.row + 1) * (last.col - first.col + 1) > most) return [];
  const cells: string[] = [];
  for (let { row } = first; row <= last.row; row += 1) {
    for (let { col } = first; col <= last.col; col += 1) cells.push(`${row}:${col}`);
  }
  return cells;
}

function trimStrings(xml: string, count: number): string {
  let left = count;
  for (const { index } of xml.matchAll(/<si\b/g)) {
    if (left === 0) return `${xml.slice(0, index)}</sst>`;
    left -= 1;
  }
  return xml;
}
