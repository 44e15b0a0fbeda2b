import { Zip, ZipDeflate } from 'fflate';
import { csvLiteral } from '../../kernel/csvLiteral';
import { textOfMarkup } from '../../kernel/html/markup';
import { plainText } from '../../kernel/numbers';
import { sheetName } from '../../kernel/workbookLimits';
import { downloadBlob, sanitizeFileName } from '../../platform/download';
import { getCellFieldType, shownText } from '../grid/cells/cellText';
import type { TemplateValues } from '../grid/cells/templates';
import { writeTable } from '../grid/clipboardText';
import { isHtml } from '../grid/draw/html';
import type { DataProxy } from '../grid/model/DataProxy';
import { keepSheets, shownSheets } from './keepSheets';

/** "txt" has tabs between the fields and everything as it shows; "csv" is for programs that go on with the values. */
export type TextKind = 'txt' | 'csv';

/** Page numbers and parameters of a sheet. */
type Templates = (data: DataProxy) => TemplateValues;

const WRITERS = {
  txt: { type: 'text/plain', separator: '\t', field: (shown: string) => shown },
  csv: { type: 'text/csv', separator: ',', field: csvField },
} as const;
/** Tells spreadsheet programs that the text is UTF-8. */
const MARK = '\ufeff';
/** After so long the page answers its user before the next rows. */
const SLICE_MS = 30;

/** Saves the sheets as text: one file, or a zip with one for each sheet. */
export const saveAsText = (
  sheets: readonly DataProxy[],
  kind: TextKind,
  fileName: string,
  templates: Templates,
): Promise<void> => keepSheets(sheets, () => writeTexts(sheets, kind, fileName, templates));

async function writeTexts(
  sheets: readonly DataProxy[],
  kind: TextKind,
  fileName: string,
  templates: Templates,
): Promise<void> {
  const filled = shownSheets(sheets).filter((data) => data.contentRange().eri > 0);
  const name = sanitizeFileName(fileName || sheets[0]?.name);
  if (filled.length > 1) {
    downloadBlob(await zipTexts(filled, kind, templates), `${name}.zip`);
    return;
  }
  const parts = [MARK];
  for (const data of filled) for await (const part of textOf(data, kind, templates)) parts.push(part);
  downloadBlob(new Blob(parts, { type: `${WRITERS[kind].type};charset=utf-8` }), `${name}.${kind}`);
}

async function zipTexts(sheets: readonly DataProxy[], kind: TextKind, templates: Templates): Promise<Blob> {
  const parts: BlobPart[] = [];
  const encoder = new TextEncoder();
  const zip = new Zip((error, part) => {
    if (error) throw error;
    parts.push(part as BlobPart);
  });
  const names: string[] = [];
  for (const data of sheets) {
    names.push(sheetName(sanitizeFileName(data.name), names));
    const file = new ZipDeflate(`${names.at(-1)}.${kind}`);
    zip.add(file);
    file.push(encoder.encode(MARK));
    for await (const part of textOf(data, kind, templates)) file.push(encoder.encode(part));
    file.push(new Uint8Array(), true);
  }
  zip.end();
  return new Blob(parts, { type: 'application/zip' });
}

/** The rows in the order of the view. Those that a filter leaves out are missing, and hidden columns; folded rows are there. */
async function* textOf(data: DataProxy, kind: TextKind, templates: Templates): AsyncGenerator<string> {
  const { eri, eci } = data.contentRange();
  const columns = Array.from({ length: eci }, (_, ci) => ci).filter((ci) => !data.cols.isHide(ci));
  const { separator } = WRITERS[kind];
  let begun = performance.now();
  let rows: string[][] = [];
  for (let row = 0; row < eri; row++) {
    if (data.exceptRowSet.has(row)) continue;
    const ri = data.sortedRowMap.get(row) ?? row;
    rows.push(columns.map((ci) => fieldOf(data, ri, ci, kind, templates)));
    if (performance.now() - begun < SLICE_MS) continue;
    yield writeTable(rows, separator);
    rows = [];
    await new Promise((resolve) => setTimeout(resolve));
    begun = performance.now();
  }
  yield writeTable(rows, separator);
}

function fieldOf(data: DataProxy, ri: number, ci: number, kind: TextKind, templates: Templates): string {
  const cell = data.getCell(ri, ci);
  if (!cell) return '';
  const format = data.getCellStyle(ri, ci)?.format;
  const { text, value } = shownText(data, cell, ri, ci, format, () => templates(data));
  const shown = isHtml(text) ? textOfHtml(text) : text;
  const isDate = getCellFieldType(cell) === 'date' || (typeof format === 'object' && Boolean(format.date));
  return WRITERS[kind].field(shown, isDate ? shown : value);
}

function textOfHtml(html: string): string {
  const lines = html.replace(/<br\b[^>]*>|<\/(?:p|div|li|tr|h\d)>/gi, '$&\n');
  return textOfMarkup(lines).trim();
}

const NUMBER = /^-?(?:0|[1-9]\d{0,14})(?:\.\d+)?$/;
/** A formula, or what becomes another number or a date: 007, the 18 digits of a card, 12E3, 3-4. */
const MISREAD = /^(?:[=+\-@].|0\d+$|\d{16,}$|\d+e\d+$|\d{1,2}[-/]\d{1,2}$)/is;

/** Numbers without their look, texts so that spreadsheet programs leave them as they are. */
function csvField(shown: string, value: unknown): string {
  if (typeof value === 'number') return plainText(value);
  if (typeof value === 'string' && NUMBER.test(value)) return value;
  return MISREAD.test(shown) ? csvLiteral(shown) : shown;
}
