/*
 * Filters a dataset given as row records or as a table. The input becomes a `DataFrame`, the
 * parameters become one condition whose result selects rows, and the remaining rows go out in the
 * form that `kind` asks for.
 */
import { DataFrame } from '../../../kernel/frame/DataFrame';
import type { DataBlock, FilterParameter } from '../../contracts';
import { _transformData } from './columns';
import { resolve_conditions } from './conditions';
import { transformFilterParams } from './FilterContext';

type RowRecord = Record<string, unknown>;
type Table = Pick<DataBlock, 'columns' | 'data'>;

const RECORDS = 1;

/**
 * Filters a dataset by the parameters that name one of its columns. Gives a table, or row records for kind 1; what is
 * no dataset comes back as it is.
 */
export function filter(data: unknown, params: readonly FilterParameter[] | null, kind: 1): RowRecord[];
export function filter(data: unknown, params?: readonly FilterParameter[] | null, kind?: number): Table;
export function filter(data: unknown, params?: readonly FilterParameter[] | null, kind?: number): unknown {
  const source = readSource(data);
  if (!source) return data;
  // Parameters that name no column are dropped first, so they do not restrict the rows.
  const condition = transformFilterParams(params?.filter(({ name }) => source.$columns.includes(name)));
  const df = condition ? source.query(resolve_conditions({ df: source }, condition)) : source;
  const columns = df.$columns.map(String);
  if (kind !== RECORDS) return { columns, data: df.$data };
  return df.$data.map((row) => Object.fromEntries(columns.map((name, position) => [name, row[position]])));
}

/**
 * An array is read as rows, and `columns` decides between the two table forms. Null or input with
 * neither key gives nothing, which makes `filter` return it unchanged.
 */
function readSource(data: unknown): DataFrame | undefined {
  if (Array.isArray(data)) return new DataFrame(data);
  const { columns, data: rows } = (data ?? {}) as Partial<DataBlock>;
  if (columns) return DataFrame.ofReply(_transformData(data));
  return rows && new DataFrame(rows);
}
