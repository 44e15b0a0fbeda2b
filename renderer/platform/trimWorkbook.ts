/** Leaves out of a workbook what nobody wants of it here: reading all of a large one takes minutes, and some never end. */
import { strFromU8, strToU8, unzipSync, zipSync } from 'fflate';
import { dayNumbers, refuseGiant } from '../../bridge/workbooks.mjs';
import { parseCell } from '../kernel/cells/addresses';

const SHEET = /^xl\/worksheets\/[^/]+\.xml$/;
const SHEET_LINKS = /^xl\/worksheets\/_rels\//;
/** Comments, drawings and names of tables, which don't show: the reader fails on those that some programs write. */
const UNSEEN =
  /<(?:legacyDrawing|legacyDrawingHF|drawing)\b[^>]*?(?:\/>|>[^<]*<\/\w+>)|<tableParts\b[^>]*(?:\/>|>[\s\S]*?<\/tableParts>)/g;
const UNSEEN_LINK =
  /<Relationship\b[^>]*\/(?:comments|threadedComment|vmlDrawing|drawing|table)"[^>]*?\/?>(?:<\/Relationship>)?/g;
/**
 * Formats that a Chinese program names by their numbers alone: without these codes the reader takes days for numbers. Amounts
 * get no sign: scripts name those of dollars so, too.
 */
const KNOWN_FORMATS: Readonly<Record<string, readonly number[]>> = {
  'yyyy"年"m"月"': [27, 36, 50, 52, 57],
  'm"月"d"日"': [28, 29, 51, 53, 54, 58],
  'm-d-yy': [30],
  'yyyy"年"m"月"d"日"': [31],
  'h"时"mm"分"': [32, 34, 55],
  'h"时"mm"分"ss"秒"': [33, 35, 56],
  '#,##0': [5, 6, 41, 42],
  '#,##0.00': [7, 8, 43, 44],
};
const MERGED_RANGE = /<mergeCell\b[^>]*\bref="([^"]*)"[^>]*?(?:\/>|><\/mergeCell>)/g;
const STRINGS = 'xl/sharedStrings.xml';
const WORKBOOK = 'xl/workbook.xml';
const STYLES = 'xl/styles.xml';
const MOST_BYTES = 500 * 1024 * 1024;
/** Of a workbook that is read whole: the page stands still for half a minute, and takes half the memory that it may have. */
const MOST_WHOLE_BYTES = 100 * 1024 * 1024;
const MOST_MERGED_CELLS = 200_000;
const MOST_COLUMNS = 16_384;

/** The texts of those parts of a workbook whose path fits. */
export function workbookParts(bytes: Uint8Array, isWanted: (path: string) => boolean): Map<string, string> {
  const files = unzipSync(bytes, {
    filter: ({ name, originalSize }) => isWanted(name) && originalSize <= MOST_BYTES,
  });
  return new Map(Object.entries(files).map(([path, content]) => [path, strFromU8(content)]));
}

/** The tables show no pictures. */
const isShown = (path: string) => !path.startsWith('xl/media/');

/** Without pictures and comments. Without limits all rows stay. */
export function trimWorkbook(
  bytes: Uint8Array,
  mostCells = Number.POSITIVE_INFINITY,
  leastRows = Number.POSITIVE_INFINITY,
): Uint8Array<ArrayBuffer> {
  refuseGiant(bytes, Number.isFinite(mostCells) ? MOST_BYTES : MOST_WHOLE_BYTES, isShown);
  const files = unzipSync(bytes, { filter: ({ name }) => isShown(name) });
  const toNumbers = dayNumbers(files);
  let lastString = -1;
  for (const name of Object.keys(files).filter((path) => SHEET.test(path))) {
    const trimmed = trimColumns(trimMerges(trimSheet(strFromU8(files[name]!), mostCells, leastRows)));
    const sheet = toNumbers(trimmed).replace(UNSEEN, '');
    files[name] = strToU8(sheet);
    for (const [, text] of sheet.matchAll(/<c\b[^>]*\bt="s"[^>]*>\s*<v>(\d+)/g))
      lastString = Math.max(lastString, Number(text));
  }
  for (const name of Object.keys(files).filter((path) => SHEET_LINKS.test(path)))
    files[name] = strToU8(strFromU8(files[name]!).replace(UNSEEN_LINK, ''));
  // The reader knows this setting in one spelling.
  const book = files[WORKBOOK];
  if (book) files[WORKBOOK] = strToU8(strFromU8(book).replace(/\bdate1904="true"/, 'date1904="1"'));
  if (files[STYLES]) files[STYLES] = strToU8(nameFormats(strFromU8(files[STYLES])));
  const strings = files[STRINGS];
  if (strings && Number.isFinite(mostCells)) files[STRINGS] = strToU8(trimStrings(strFromU8(strings), lastString + 1));
  return zipSync(files, { level: 0 }) as Uint8Array<ArrayBuffer>;
}

/** Gives formats that are only numbered their codes. */
export function nameFormats(xml: string): string {
  const formats = Object.entries(KNOWN_FORMATS).flatMap(([code, numbers]) =>
    numbers
      .filter((number) => !xml.includes(`<numFmt numFmtId="${number}"`))
      .map((number) => `<numFmt numFmtId="${number}" formatCode="${code.replaceAll('"', '&quot;')}"/>`),
  );
  const list = /<numFmts\b[^>]*[^/]>/;
  return list.test(xml)
    ? xml.replace(list, (start) => start + formats.join(''))
    : xml.replace(/<styleSheet\b[^>]*>/, (start) => `${start}<numFmts>${formats.join('')}</numFmts>`);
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
