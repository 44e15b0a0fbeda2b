import { type EncodedField, FieldType } from '../../../../contracts/widget';
import {
  aggregateAll,
  cellAggType,
  chartPolicy,
  inOneGroup,
  joinGroups,
  weightedMeans,
} from '../../../../kernel/aggregation';
import { isGiven, isRecord, ownValue } from '../../../../kernel/records';
import type { BoundField } from '../../../contracts';
import { isUnanswered, readNumber } from '../../data/columns';
import { fieldType } from '../../data/format/format';
import { parseColumnFormula } from '../../data/weightedMean';
import { aggregationOf, identifiersOf, isMeasure, measureKey, type Row, valueIn } from './fields';
import { CHANNELS, type ReadEncodings, type RowsBehind } from './settings';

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

/** One value of a measure for several rows, as the mark that they make has it; nothing where nobody can say. */
export function aggregate(rows: readonly Row[], field: EncodedField, behind: RowsBehind = {}): unknown {
  const { grouped, formulas = {}, masked = {} } = behind;
  const own = aggregationOf(field);
  const name = own === 'none' ? 'head' : cellAggType.resolveAggName(own);
  const names = identifiersOf(field);
  if (!name || names.some((column) => isUnanswered(ownValue(masked, column), name))) return undefined;
  const values = rows.map((row) => valueIn(row, field));
  const rowGroups = inOneGroup(rows.length);
  if (name === 'weightMean' && !grouped) {
    const formula = names.map((column) => ownValue(formulas, column)).find(isGiven);
    const expression = formula && parseColumnFormula(formula);
    const read = (column: string) => rows.map((row) => row[column]);
    return expression ? weightedMeans(expression, read, rowGroups, chartPolicy)[0] : undefined;
  }
  if (values.every((value) => value === undefined)) return undefined;
  const read = fieldType(field as BoundField) === FieldType.number ? values.map(readNumber) : values;
  return grouped || name === 'weightMean'
    ? joinGroups(name, read, rowGroups, chartPolicy)[0]
    : aggregateAll(name, read, chartPolicy);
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

/**
 * What a field that is finer than the marks has in the rows of one of them: the different texts, as the field shows its values.
 * Of days, a format may leave one month. It is a function since the library copies whatever else it is given.
 */
export type SeveralValues = (field: EncodedField, show: (value: unknown) => string) => readonly string[];

function severalValues(values: readonly unknown[]): SeveralValues {
  const known = new Map<EncodedField, string[]>();
  return (field, show) => {
    // They are asked for at every hover.
    const texts = known.get(field) ?? [...new Set(values.map(show))].filter((text) => text !== '');
    known.set(field, texts);
    return texts;
  };
}

function valueOfAll(rows: readonly Row[], field: EncodedField): unknown {
  const values = new Map(rows.map((row) => valueIn(row, field)).map((value) => [String(value ?? ''), value]));
  return values.size > 1 ? severalValues([...values.values()]) : values.values().next().value;
}

/** One row in place of many: the measures of all channels taken together, and all values that other fields have. */
export function summarizeRows(rows: readonly Row[], encodings: ReadEncodings): Row {
  const summary: Row = { ...rows[0] };
  const fields = CHANNELS.flatMap((channel) => encodings[channel].fields);
  for (const field of fields) {
    if (!isMeasure(field)) continue;
    const value = aggregate(rows, field, encodings.behind);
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
