import type { ReportV2Config, TemplateGroup } from '../../../contracts/reportTemplate';
import type { Rect } from '../../../contracts/sheet';
import { parseRange, rangeName } from '../../../kernel/cells/addresses';
import { isRecord, type PlainRecord, recordsIn } from '../../../kernel/records';

const VALID_EXPANSIONS = new Set<unknown>(['none', 'down', 'right', 'both']);
const VALID_ROLES = new Set<unknown>(['dimension', 'measure', 'detail']);
/** "string" and "text" mean the same. */
export const VALID_DATA_TYPES = new Set<unknown>(['text', 'string', 'number', 'date']);

/** The name by which cells bind a data source. */
export const sourceName = (source: { name?: unknown; id?: unknown; sourceRef?: unknown }): string =>
  String(source.name || source.id || source.sourceRef || '');

/** A range that a template names; one that cannot be read is a fault of the template. */
export function rangeToRect(text: string): Rect {
  const range = parseRange(text);
  if (!range) throw new Error(`Invalid range: ${text}`);
  return range;
}

/**
 * Checks a template in place. A binding that leads nowhere is taken off its cell, which then stands as it is; what else
 * is wrong ends the run.
 */
export function validateConfig(config: unknown): asserts config is ReportV2Config {
  if (typeof config !== 'object' || config === null) throw new Error('Config must be a non-null object');
  const { version, sheets } = config as PlainRecord;
  if (!version) throw new Error('Missing required field: version');
  if (version !== '2.0') throw new Error(`Unsupported version: ${version}, expected "2.0"`);
  if (!Array.isArray(sheets) || sheets.length === 0) throw new Error('sheets must be a non-empty array');
  for (const sheet of sheets) validateSheet(sheet);
}

function validateSheet(sheet: PlainRecord): void {
  if (!sheet?.name) throw new Error('Each sheet must have a name');
  const sources = new Set<string>();
  for (const source of recordsIn(sheet.dataSources)) {
    const name = sourceName(source);
    if (!name) throw new Error('Each dataSource must have a name');
    if (sources.has(name)) throw new Error(`Duplicate dataSource name: ${name}`);
    sources.add(name);
  }
  for (const row of recordsIn(sheet.rows)) {
    for (const cell of recordsIn(row.cells)) validateCell(cell, sources);
  }
  for (const group of recordsIn(sheet.groups)) validateGroup(group);
}

function validateCell(cell: PlainRecord, sources: ReadonlySet<string>): void {
  if (cell.expansion && !VALID_EXPANSIONS.has(cell.expansion)) {
    throw new Error(`Invalid expansion value: ${cell.expansion}`);
  }
  if (cell.dataType && !VALID_DATA_TYPES.has(cell.dataType)) {
    throw new Error(`Invalid dataType value: ${cell.dataType}`);
  }
  if (!cell.binding) return;
  const binding = cell.binding as PlainRecord;
  const isKnown = Boolean(binding.source) && (sources.size === 0 || sources.has(String(binding.source)));
  if (!isKnown || !VALID_ROLES.has(binding.role)) delete cell.binding;
  else if (binding.fieldType && !VALID_DATA_TYPES.has(binding.fieldType)) delete binding.fieldType;
}

function validateGroup(group: TemplateGroup): void {
  const range = rangeToA1Text(group.range);
  if (range) rangeToRect(range);
  for (const child of recordsIn(group.children)) validateGroup(child);
}

/** Ranges were also stored by their two cells, or by the numbers of their edges. */
export function rangeToA1Text(range: unknown): string | undefined {
  if (typeof range === 'string') return range;
  if (!isRecord(range)) return undefined;
  const { start, end, sri, sci, eri, eci } = range;
  if (typeof start === 'string' && typeof end === 'string') return `${start}:${end}`;
  if (![sri, sci, eri, eci].every(Number.isInteger)) return undefined;
  return rangeName({ sr: sri as number, sc: sci as number, er: eri as number, ec: eci as number });
}
