import { isEqual } from 'lodash';
import type { DataAssetTable, PickedData } from '../../../contracts/data';
import type { ReportV2Config } from '../../../contracts/reportTemplate';
import type { ReportDatasetEntry, TypeName } from '../../../contracts/sheet';
import type { Id } from '../../../contracts/widget';
import { isSameName } from '../../../kernel/cells/references';
import { isRecord, recordsIn } from '../../../kernel/records';
import { firstValues } from '../../../kernel/sheetFields';
import { normalizeSource } from '../../../shell/ui/data/picked';
import { typeOfColumn } from './bindings';

/** The datasets of a report: where they come from, what they are called, and what fields they have. */

export const Kind = { Json: 1, Rows: 2, Api: 3, Sheet: 4, Form: 5 } as const;

export interface Field {
  name: string;
  /** In its source, where it differs: cells that were made before the field got its name know it by this one. */
  o_name?: string;
  data_type: Id;
  axis_type?: Id;
}

/** Fields of rows that the report has itself, as their first values tell them. */
export const createColumns = (rows: unknown): Field[] =>
  Array.from(firstValues(rows), ([name, value]) => ({
    name,
    data_type: typeof value === 'number' || typeof value === 'boolean' ? 2 : 3,
    axis_type: 1,
  }));

const hasOwnRows = ({ type, id, path }: ReportDatasetEntry) =>
  Number(type) === Kind.Json || (Number(type) === Kind.Rows && !(id || path));

export function fieldsOf(entry: ReportDatasetEntry | undefined): Field[] {
  if (!entry) return [];
  if (hasOwnRows(entry)) return createColumns(entry.response_data);
  return recordsIn(entry.columns).flatMap(({ name, o_name, data_type, axis_type, valid }) =>
    name && valid !== false
      ? {
          name: String(name),
          ...(o_name !== undefined && { o_name: String(o_name) }),
          data_type: (data_type ?? 3) as Id,
          axis_type: axis_type as Id,
        }
      : [],
  );
}

export const findDataset = (datasets: readonly ReportDatasetEntry[], name: string | undefined) =>
  datasets.find((entry) => entry.name === name);

export function fieldTypeIn(
  datasets: readonly ReportDatasetEntry[],
  source: string | undefined,
  field: string | undefined,
): TypeName | undefined {
  const fields = fieldsOf(findDataset(datasets, source));
  const known = fields.find(({ name }) => name === field) ?? fields.find(({ o_name }) => field && o_name === field);
  return known && typeOfColumn(known);
}

/** Whether the server knows its fields. */
export const isRemote = (entry: ReportDatasetEntry): boolean => !hasOwnRows(entry) && Number(entry.type) !== Kind.Api;

/** The number or key by which a dataset is asked for. */
export const idOf = ({ id, path }: Pick<ReportDatasetEntry, 'id' | 'path'>): Id | undefined => id ?? path ?? undefined;

/** A dataset with the fields and parameters that its sheet has today. */
export function withSheet(entry: ReportDatasetEntry, sheet: DataAssetTable): ReportDatasetEntry {
  const { processing_columns, columns, params = [] } = sheet;
  const source = normalizeSource(entry) || normalizeSource({ public: sheet.public });
  const next = {
    ...entry,
    ...(source && { source }),
    columns: (processing_columns?.length ? processing_columns : columns)
      .filter(({ valid }) => valid !== false)
      .map(({ name, o_name, data_type, axis_type }) => ({
        name,
        ...(o_name && o_name !== name && { o_name }),
        data_type,
        ...(axis_type !== undefined && { axis_type }),
      })),
    params,
  };
  return isEqual(next, entry) ? entry : next;
}

/** What the dialog for data sheets gives, as a report keeps it. Those that it had before stay as they are. */
export function fromPicked(
  picked: readonly (PickedData | ReportDatasetEntry)[],
  known: readonly ReportDatasetEntry[],
): ReportDatasetEntry[] {
  return picked.map((entry) => {
    const { id, name, oname, source } = entry;
    const before = known.find((other) => other.name === name);
    if (before) return before;
    const type = source === 'form' ? Kind.Form : Kind.Sheet;
    const record = { name, ...(oname && { oname }), id, path: String(id), type, datasheetType: 2, source };
    return { ...record, response_data: [], columns: [], params: [] };
  });
}

export const isTaken = (name: string, datasets: readonly ReportDatasetEntry[]): boolean =>
  datasets.some((entry) => isSameName(entry.name, name) || (entry.oname && isSameName(entry.oname, name)));

/** A name that formulas tell from all others. */
export function freeName(name: string, datasets: readonly ReportDatasetEntry[]): string {
  if (!isTaken(name, datasets)) return name;
  let number = 2;
  while (isTaken(`${name}${number}`, datasets)) number++;
  return `${name}${number}`;
}

// ---- other names for datasets

const SOURCE_KEYS = new Set(['source', 'mainSource', 'targetSource', 'linkSheet', 'sheetname']);
/** They name a field together with its dataset: "orders.amount". */
const PREFIX_KEYS = new Set(['value', 'column', 'field', 'fromField', 'repeatKey', 'groupBy']);
const GETFIELD = /(\bGETFIELD\s*\(\s*)(["'])((?:(?!\2).|\2\2)*)\2/gi;

/** The template with other names for its datasets. Each reference changes once, and in formulas only those of GETFIELD. */
export function renameSources<Value>(value: Value, names: ReadonlyMap<string, string>, key = ''): Value {
  const ordered = [...names].sort(([one], [other]) => other.length - one.length);
  const rename = (text: string, under: string): string => {
    if (SOURCE_KEYS.has(under)) return names.get(text) ?? text;
    if (text.startsWith('=')) {
      return text.replace(GETFIELD, (call, before: string, quote: string, name: string) => {
        const next = names.get(name.replaceAll(quote + quote, quote));
        return next === undefined ? call : `${before}${quote}${next.replaceAll(quote, quote + quote)}${quote}`;
      });
    }
    const [old, next] = (PREFIX_KEYS.has(under) && ordered.find(([name]) => text.startsWith(`${name}.`))) || [];
    return old === undefined ? text : `${next}${text.slice(old.length)}`;
  };
  const walk = (part: unknown, under: string): unknown => {
    if (typeof part === 'string') return rename(part, under);
    if (Array.isArray(part)) return part.map((entry) => walk(entry, under));
    if (!isRecord(part)) return part;
    return Object.fromEntries(Object.entries(part).map(([name, entry]) => [name, walk(entry, name)]));
  };
  return walk(value, key) as Value;
}

/** The same for a whole template, whose sheets also list their datasets. */
export function renameDatasets(template: ReportV2Config, names: ReadonlyMap<string, string>): ReportV2Config {
  const renamed = renameSources(template, names);
  const rename = (source: { name?: string }) => {
    const name = names.get(source.name ?? '');
    return name === undefined ? source : { ...source, name, id: name, sourceRef: name };
  };
  const sheets = renamed.sheets.map(({ dataSources, ...sheet }) => ({
    ...sheet,
    ...(dataSources && { dataSources: dataSources.map(rename) }),
  }));
  return { ...renamed, sheets } as ReportV2Config;
}
