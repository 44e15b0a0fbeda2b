import { cellAggType } from '../../kernel/aggregation';
import { parseRange } from '../../kernel/cells/addresses';
import { isGiven, isMissing, isRecord, type PlainRecord, recordsIn } from '../../kernel/records';
import { normalizeGroupPaging } from '../engine/read/paging';
import { rangeToA1Text } from '../engine/read/validate';

/** As in workbooks. Whoever asks for more would wait for ever. */
export const MOST_ROWS = 1_048_576;
const MOST_COLUMNS = 16_384;

/** Hears of each part of a template that can't be read, and so can't be shown. */
export type Loss = (part: string) => void;

/** A whole number; some programs write them as texts. */
const wholeNumber = (value: unknown): number =>
  typeof value === 'number' || (typeof value === 'string' && value.trim() !== '') ? Number(value) : Number.NaN;

const isBelow = (most: number, value: number) => Number.isInteger(value) && value >= 0 && value < most;

/** Parts that are nothing without being a record. */
const RECORDS = ['paging', 'columnsReport', 'treeReport', 'print', 'pageLayoutContext'];

/**
 * Brings a sheet of a template into the one shape that all code behind this line knows. What can't be read goes, and the
 * rest shows.
 */
export function readSheet(sheet: PlainRecord, place: number, lose: Loss): void {
  sheet.name = isMissing(sheet.name) ? `Sheet${place + 1}` : String(sheet.name);
  for (const key of RECORDS) if (key in sheet && !isRecord(sheet[key])) delete sheet[key];
  const readList = (key: string, read: (entry: PlainRecord) => boolean) => {
    if (key in sheet) sheet[key] = kept(sheet[key], read, () => lose(`${sheet.name}.${key}`));
  };
  readList('rows', (row) => {
    row.cells = kept(row.cells, readCell, () => lose(`${sheet.name}.cells`));
    useNumbers(row, ['height']);
    return readIndex(row, 'index', MOST_ROWS);
  });
  readList('columns', (column) => {
    useNumbers(column, ['width']);
    return readIndex(column, 'index', MOST_COLUMNS);
  });
  readList('groups', readGroup);
  readList('dataSources', () => true);
  if ('merges' in sheet) {
    const merges = (Array.isArray(sheet.merges) ? sheet.merges : []).filter(isGiven);
    sheet.merges = merges.filter(isReadableRange);
    for (let gone = merges.length - (sheet.merges as unknown[]).length; gone > 0; gone--) lose(`${sheet.name}.merges`);
  }
  // Cells name them by their place.
  if (Array.isArray(sheet.styles)) sheet.styles = sheet.styles.map(readStyle);
  else delete sheet.styles;
  for (const key of ['count', 'itemGapCols', 'itemGapRows']) {
    if (!isRecord(sheet.columnsReport) || !(Number(sheet.columnsReport[key]) > MOST_COLUMNS)) continue;
    delete sheet.columnsReport[key];
    lose(`${sheet.name}.columnsReport`);
  }
  if (isRecord(sheet.paging)) sheet.paging = normalizeGroupPaging(sheet.paging);
}

/** The entries that can be read. Gaps in a list say nothing, and nobody misses them. */
function kept(list: unknown, read: (entry: PlainRecord) => boolean, lose: () => void): PlainRecord[] {
  const entries = (Array.isArray(list) ? list : []).filter(isGiven);
  const readable = recordsIn(entries).filter(read);
  for (let gone = entries.length - readable.length; gone > 0; gone--) lose();
  return readable;
}

function readIndex(record: PlainRecord, key: string, most: number): boolean {
  record[key] = wholeNumber(record[key]);
  return isBelow(most, record[key] as number);
}

/** Numbers that came as texts; what is none goes. */
function useNumbers(record: PlainRecord, keys: readonly string[]): void {
  for (const key of keys) {
    if (!(key in record) || typeof record[key] === 'number') continue;
    const number = wholeNumber(record[key]);
    if (Number.isNaN(number)) delete record[key];
    else record[key] = number;
  }
}

function readCell(cell: PlainRecord): boolean {
  useNumbers(cell, ['rowSpan', 'colSpan', 'styleRef']);
  if (Number(cell.rowSpan) > MOST_ROWS) delete cell.rowSpan;
  if (Number(cell.colSpan) > MOST_COLUMNS) delete cell.colSpan;
  if ('binding' in cell && !(isRecord(cell.binding) && readBinding(cell.binding))) delete cell.binding;
  if ('placeholder' in cell) cell.placeholder = isMissing(cell.placeholder) ? undefined : String(cell.placeholder);
  for (const key of ['links', 'warn']) if (key in cell) cell[key] = recordsIn(cell[key]);
  return readIndex(cell, 'col', MOST_COLUMNS);
}

function readStyle(style: unknown): PlainRecord {
  if (!isRecord(style)) return {};
  const broken = ['font', 'fill', 'alignment', 'border'].filter((group) => group in style && !isRecord(style[group]));
  for (const group of broken) delete style[group];
  return style;
}

function readBinding(binding: PlainRecord): boolean {
  const { aggregate } = binding;
  if (typeof aggregate === 'number') binding.aggregate = cellAggType.AggDict[aggregate] ?? String(aggregate);
  else if (typeof aggregate !== 'string') delete binding.aggregate;
  return readNames(binding, ['source', 'field']);
}

/** Some datasets and fields are called by a number. */
function readNames(record: PlainRecord, keys: readonly string[]): boolean {
  for (const key of keys) if (typeof record[key] === 'number') record[key] = String(record[key]);
  return keys.every((key) => isMissing(record[key]) || typeof record[key] === 'string');
}

const isReadableRange = (text: unknown): boolean => {
  const range = typeof text === 'string' ? parseRange(text) : undefined;
  return range !== undefined && isBelow(MOST_ROWS, range.er) && isBelow(MOST_COLUMNS, range.ec);
};

function readGroup(group: PlainRecord): boolean {
  group.range = rangeToA1Text(group.range);
  if ('children' in group) group.children = recordsIn(group.children).filter(readGroup);
  if (isRecord(group.join) && readNames(group.join, ['mainSource'])) {
    group.join.relations = recordsIn(group.join.relations).filter((one) => readNames(one, ['source', 'targetSource']));
  } else delete group.join;
  if (isRecord(group.header)) {
    group.header.columns = recordsIn(group.header.columns).filter(({ type }) => Array.isArray(type));
  } else delete group.header;
  return isReadableRange(group.range);
}
