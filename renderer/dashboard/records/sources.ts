import type { DataSource } from '../../contracts/dashboard';
import type { Json } from '../../contracts/widget';
import { isRecord, recordsIn } from '../../kernel/records';

/** What hosts hand over as the data of a dashboard: its datasets, and perhaps the first rows of single widgets. */
export interface ReportData {
  sources: DataSource[];
  /** By the id of the widget. */
  rows: Json;
}

export function readReportData(reportData: unknown): ReportData {
  if (Array.isArray(reportData)) return { sources: reportData, rows: {} };
  if (!isRecord(reportData)) return { sources: [], rows: {} };
  const { dataConfig, ...rows } = reportData;
  return { sources: recordsIn(dataConfig) as unknown as DataSource[], rows };
}

/** Rows that were upgraded with an older dashboard serve the datasets that it lacks otherwise. */
export function withStoredSources(sources: readonly DataSource[], dataSources: unknown): DataSource[] {
  if (!isRecord(dataSources)) return [...sources];
  const stored = Object.entries(dataSources).flatMap(([name, value]): DataSource[] => {
    const { columns, rows } = isRecord(value) ? value : {};
    if (!Array.isArray(columns) || !Array.isArray(rows) || sources.some((source) => source.name === name)) return [];
    const recordOf = (row: unknown): Json =>
      Array.isArray(row)
        ? Object.fromEntries(columns.map((column, place) => [String(column), row[place]]))
        : (row as Json);
    return [{ name, type: 1, response_data: rows.map(recordOf) }];
  });
  return [...sources, ...stored];
}

/** The rows that were saved with a single widget, in the form of a reply. */
export function savedRowsOf(data: unknown): unknown {
  if (!isRecord(data) || !Array.isArray(data.rows)) return data;
  return Array.isArray(data.columns) ? { columns: data.columns, data: data.rows } : data.rows;
}
