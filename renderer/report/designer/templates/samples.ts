import { isRecord } from '../../../kernel/records';

/** As many rows of each dataset travel with a template. */
export const SAMPLE_ROWS = 50;

/** The first rows of an answer in any of the forms in which servers and reports have them. */
export function sampleRows(answer: unknown, limit = SAMPLE_ROWS): unknown[] {
  if (Array.isArray(answer)) return answer.slice(0, limit).map((row) => (isRecord(row) ? { ...row } : row));
  if (!isRecord(answer)) return [];
  const { response_data, rows, columns, data } = answer;
  if (response_data !== undefined) return sampleRows(response_data, limit);
  if (rows !== undefined) return sampleRows(rows, limit);
  if (!Array.isArray(columns) || !Array.isArray(data)) return sampleRows(data, limit);
  const names = columns.map((column) => String(isRecord(column) ? column.name : column));
  return data.slice(0, limit).map((row) => {
    if (isRecord(row)) return { ...row };
    return Array.isArray(row) ? Object.fromEntries(names.map((name, place) => [name, row[place]])) : row;
  });
}
