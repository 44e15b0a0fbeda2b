import type { EncodedField } from '../../../../contracts/widget';
import { precision } from '../../../../kernel/numbers';
import { isMissing, isRecord } from '../../../../kernel/records';
import { aggregationOf, identifiersOf, isMeasure, measureKey, type Row, valueIn } from './fields';
import { CHANNELS, type ReadEncodings } from './settings';

/** The rows of a reply, or of a list of records, by the names of their fields. */
export function toRows(data: unknown): Row[] {
  if (Array.isArray(data)) return data.filter(isRecord).map((row) => ({ ...row }));
  if (!isRecord(data)) return [];
  const columns = Array.isArray(data.columns) ? data.columns : [];
  const keys = columns.map((column) => (isRecord(column) ? (identifiersOf(column)[0] ?? '') : String(column)));
  const values = data.data ?? data.rows;
  if (!Array.isArray(values)) return [];
  return values.map((value) =>
    Array.isArray(value) ? Object.fromEntries(keys.map((key, position) => [key, value[position]])) : { ...value },
  );
}

/** One value of a field for several rows, or for several groups of rows. */
export function aggregate(rows: readonly Row[], field: EncodedField, ofGroups = false): unknown {
  if (ofGroups && rows.length === 1) return valueIn(rows[0]!, field);
  const values = rows.map((row) => valueIn(row, field)).filter((value) => !isMissing(value));
  const own = aggregationOf(field);
  const method = ofGroups && own === 'count' ? 'sum' : own;
  if (method === 'count') return values.length;
  if (method === 'dcount') return new Set(values.map(String)).size;
  if (method === 'head' || method === 'none') return values[0];
  if (method === 'tail') return values.at(-1);
  const numbers = values.map(Number).filter(Number.isFinite);
  if (numbers.length === 0) return undefined;
  if (method === 'min') return numbers.reduce((least, value) => Math.min(least, value));
  if (method === 'max') return numbers.reduce((most, value) => Math.max(most, value));
  const sum = numbers.reduce((total, value) => total + value, 0);
  return precision(method === 'mean' || method === 'meanEmpty' ? sum / numbers.length : sum);
}

export interface RowGroup {
  key: string;
  values: unknown[];
  rows: Row[];
}

/** The rows by the values of some fields, in the order in which these first come. */
export function groupRows(rows: readonly Row[], fields: readonly EncodedField[]): RowGroup[] {
  const groups = new Map<string, RowGroup>();
  for (const row of rows) {
    const values = fields.map((field) => valueIn(row, field) ?? null);
    const key = JSON.stringify(values);
    const group = groups.get(key);
    if (group) group.rows.push(row);
    else groups.set(key, { key, values, rows: [row] });
  }
  return [...groups.values()];
}

/** What a field that is finer than the marks has in the rows of one of them. */
export class SeveralValues {
  readonly #texts = new Map<EncodedField, string[]>();

  constructor(readonly values: readonly unknown[]) {}

  /** The different ones as the field shows them: of days, a format may leave one month. They are asked for at every hover. */
  textsFor(field: EncodedField, show: (value: unknown) => string): readonly string[] {
    const known = this.#texts.get(field);
    const texts = known ?? [...new Set(this.values.map(show))].filter((text) => text !== '');
    this.#texts.set(field, texts);
    return texts;
  }
}

function valueOfAll(rows: readonly Row[], field: EncodedField): unknown {
  const values = new Map(rows.map((row) => valueIn(row, field)).map((value) => [String(value ?? ''), value]));
  return values.size > 1 ? new SeveralValues([...values.values()]) : values.values().next().value;
}

/** One row in place of many: the measures of all channels taken together, and all values that other fields have. */
export function summarizeRows(rows: readonly Row[], encodings: ReadEncodings): Row {
  const summary: Row = { ...rows[0] };
  const fields = CHANNELS.flatMap((channel) => encodings[channel].fields);
  for (const field of fields) {
    if (!isMeasure(field)) continue;
    const value = aggregate(rows, field, encodings.ofGroups);
    for (const name of [measureKey(field), ...identifiersOf(field)]) summary[name] = value;
  }
  // The same field may be counted as well.
  for (const field of fields) {
    if (isMeasure(field)) continue;
    const value = valueOfAll(rows, field);
    for (const name of identifiersOf(field)) summary[name] = value;
  }
  return summary;
}
