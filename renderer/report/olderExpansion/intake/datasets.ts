import type { ReportDataset } from '../../../contracts/sheet';
import type { Column } from '../../../kernel/frame/Column';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import { resolveSortField } from '../../engine/data/sort';
import { DataStore, ReadonlyDataFrame } from '../../engine/data/store';
import { normalizeRawRows, normalizeRawRowsToObjects } from '../../template/rawRows';

/** A dataset that comes from any address of the web. Others have their rows with them. */
export interface WebDataset extends ReportDataset {
  type?: number;
  url?: string;
  method?: string;
  headers?: Readonly<Record<string, string>>;
  params?: unknown;
  body?: unknown;
  /** Where in the answer the rows are: a JSONPath over its status, headers and data. */
  xpath?: string;
}

export const isOnWeb = ({ type, url }: WebDataset): boolean => Number(type) === 2 && Boolean(url);

const isDataset = (entry: unknown): entry is WebDataset =>
  isRecord(entry) && ('response_data' in entry || 'url' in entry || (Boolean(entry.name) && Array.isArray(entry.data)));

export const isDatasetList = (data: unknown): data is readonly WebDataset[] =>
  Array.isArray(data) && data.length > 0 && data.every(isDataset);

/** Callers hand over datasets, tables by their ids, or the rows of a single table without a name. */
function tablesIn(data: unknown): [name: string, payload: unknown][] | undefined {
  if (isDatasetList(data)) {
    return data.map((dataset) => [dataset.name || dataset.oname || '', dataset.response_data ?? dataset.data]);
  }
  const isByTable = isRecord(data) && Object.values(data).length > 0 && Object.values(data).every(isTable);
  return isByTable ? Object.entries(data) : undefined;
}

const isTable = (value: unknown): value is PlainRecord => isRecord(value) && Array.isArray(value.columns);

/** The rows of a frame, or of any record of columns and data, as records. */
export function transformData(frame: unknown): unknown {
  const { $columns, $data, columns = $columns, data = $data } = frame as PlainRecord;
  return Array.isArray(columns) ? normalizeRawRowsToObjects({ columns, data }) : (data ?? frame);
}

/** Lists beside the names of their columns are read where they stand. */
const frameOf = (payload: unknown, name?: string): ReadonlyDataFrame =>
  ReadonlyDataFrame.of(normalizeRawRows(isTable(payload) ? { ...payload, columnar: true } : payload), name);

/** The rows of a sheet's sources by name. Of two datasets with one name the first counts. */
export function readDatasets(data: unknown, sources: readonly string[]): DataStore {
  const tables = tablesIn(data);
  if (!tables) {
    const rows = frameOf(data);
    return new DataStore(sources.map((name) => [name, rows]));
  }
  const frames = new Map<string, ReadonlyDataFrame>();
  for (const [name, payload] of tables) {
    if (!frames.has(name)) frames.set(name, frameOf(payload, name));
  }
  return new DataStore(frames);
}

/** The dataset of cells that name only a field. */
export const firstDataset = (data: unknown): string => tablesIn(data)?.[0]?.[0] ?? '';

/**
 * A column by any of the names that settings have for it: its own, with its dataset before it, and with its cell behind
 * it, as in "orders.amount_B3".
 */
export const findColumn = (frame: ReadonlyDataFrame, name: string): Column | undefined =>
  frame.find(name) ?? frame.column(resolveSortField(name, new Set(frame.fields)) ?? name);
