import type { Json } from '../../../../contracts/widget';
import { deepCopy, isRecord } from '../../../../kernel/records';

/** One row of a value table: for these values of the input columns this is the result. */
export interface MappingRow {
  input: Json;
  output: unknown;
  /** The kind of the result; older rows have none. */
  kind?: string;
  /** As it was read. It goes back like that unless someone changes the row. */
  stored?: Json;
}

/** A value, or a table that finds it by the columns of the input. */
export interface MappingValue {
  value: string;
  m_value: string[];
  rows: MappingRow[];
  value_map_default: unknown;
  value_map_default_type: string;
  value_map_enable: boolean;
  /** What the table editor of other pages keeps here. */
  rest: Json;
}

function readRow(stored: Json): MappingRow {
  const { INPUT, OUTPUT, OUTPUT_TYPE, id, ...flat } = stored;
  if (isRecord(INPUT)) return { input: INPUT, output: OUTPUT, kind: String(OUTPUT_TYPE ?? 'value'), stored };
  return { input: flat, output: id, stored };
}

export const newRow = (columns: readonly string[]): MappingRow => ({
  input: Object.fromEntries(columns.map((name) => [name, null])),
  output: null,
  kind: 'value',
});

export function readMapping(value: unknown): MappingValue {
  const saved: Json = isRecord(value) ? value : { value: value ?? '' };
  const {
    value: text,
    m_value,
    value_map,
    value_map_default,
    value_map_default_type,
    value_map_enable,
    ...rest
  } = saved;
  const columns = Array.isArray(m_value) ? m_value.map(String) : [];
  const rows = Array.isArray(value_map) ? value_map.filter(isRecord).map(readRow) : [];
  return {
    value: typeof text === 'string' ? text : JSON.stringify(text ?? ''),
    m_value: columns,
    rows: rows.length ? rows : [newRow(columns)],
    value_map_default: value_map_default ?? '',
    value_map_default_type: String(value_map_default_type ?? 'value'),
    value_map_enable: typeof value_map_enable === 'boolean' ? value_map_enable : rows.length > 0,
    rest: { map_valid: false, map_type: 'cus_table', table_map: {}, ...rest },
  };
}

const isBlank = ({ input, output }: MappingRow) =>
  (output === null || output === '') && Object.values(input).every((entry) => entry === null || entry === '');

const writeRow = ({ input, output, kind, stored }: MappingRow): Json =>
  stored ?? { INPUT: input, OUTPUT: output, ...(kind && { OUTPUT_TYPE: kind }) };

export function writeMapping({ rows, rest, ...mapping }: MappingValue): Json {
  return deepCopy({ ...rest, ...mapping, value_map: rows.filter((row) => row.stored || !isBlank(row)).map(writeRow) });
}

/** A changed row takes the newer form. */
export const changeRow = (row: MappingRow, next: Partial<MappingRow>): MappingRow => ({
  kind: 'value',
  ...row,
  ...next,
  stored: undefined,
});
