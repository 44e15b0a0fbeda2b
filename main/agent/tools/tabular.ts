/*
 * Finds the table in the output of a script and sizes it for storage and for the model. The output
 * goes through `extractTabularPayload`, which reads candidate lines as JSON and lets `isTabular`
 * decide which of them hold a table. The functions after it take the parsed payload: they cut it
 * to the row limit, count its rows or write it as text. None of them changes the payload it is
 * given.
 */
import { MAX_TABULAR_ARTIFACT_ROWS, PREVIEW_ROW_LIMIT } from '../../limits';
import { isRecord } from '../contracts';
import { formatJson, parseJson, replaceValues } from './exactJson';

/** Lines of a script that announce its tabular output. */
const MARKERS = ['__TABULAR_DATA__', '__RESULT_JSON__'];

const isRecordList = (value: unknown): value is Record<string, unknown>[] =>
  Array.isArray(value) && value.every(isRecord);

/** A list of records, an object with such a list as `values`, or an object of columns. */
export function isTabular(value: unknown): boolean {
  if (Array.isArray(value)) return value.length > 0 && isRecordList(value);
  if (!isRecord(value)) return false;
  // An empty `values` list still counts as a table, while an empty bare list doesn't.
  if (isRecordList(value.values)) return true;
  const members = Object.values(value);
  return members.length > 0 && members.every(Array.isArray);
}

/** The last table that a script printed, and the line that holds it. */
export function extractTabularPayload(output: string): { data: unknown; rawString: string } | undefined {
  const text = output.trim();
  if (!text) return undefined;
  // The order of the markers decides, not their place in the output, and only the last occurrence
  // of a marker is looked at. If no marker leads to a table, the last line in brackets or braces
  // is tried.
  for (const marker of MARKERS) {
    const at = text.lastIndexOf(marker);
    const line = at < 0 ? '' : firstLine(text.slice(at + marker.length).trim());
    const data = line && readJson(line);
    if (data && isTabular(data)) return { data, rawString: line };
  }
  const last = text
    .split(/\r?\n/)
    .map((line) => line.trim())
    .findLast((line) => /^\[.*\]$|^\{.*\}$/.test(line));
  const data = last && readJson(last);
  return last && isTabular(data) ? { data, rawString: last } : undefined;
}

const firstLine = (text: string) => (text.split(/\r?\n/, 1)[0] ?? '').trim();

/** Reads what scripts write as JSON, also the numbers that JSON lacks. */
function readJson(text: string): unknown {
  try {
    // `[{"n": NaN}]`, which Python's json writes, is read as `[{"n": null}]`.
    return parseJson(replaceValues(text, /NaN|-?Infinity/g, () => 'null'));
  } catch {
    return undefined;
  }
}

export function trimTabular(payload: unknown): unknown {
  if (Array.isArray(payload)) return payload.slice(0, MAX_TABULAR_ARTIFACT_ROWS);
  if (isRecord(payload) && Array.isArray(payload.values)) {
    return { ...payload, values: payload.values.slice(0, MAX_TABULAR_ARTIFACT_ROWS) };
  }
  return payload;
}

export function tabularRecordCount(payload: unknown): number {
  if (Array.isArray(payload)) return payload.length;
  if (!isRecord(payload)) return 0;
  if (Array.isArray(payload.values)) return payload.values.length;
  // Columns may differ in length, so the longest one counts: `{"a":[1,2],"b":[3]}` has 2 rows.
  return Math.max(0, ...Object.values(payload).map((member) => (Array.isArray(member) ? member.length : 0)));
}

export function tabularJsonForModel(payload: unknown): string {
  if (!Array.isArray(payload) || payload.length <= PREVIEW_ROW_LIMIT) return formatJson(payload);
  const shown = formatJson(payload.slice(0, PREVIEW_ROW_LIMIT));
  return `${shown}\n[仅展示前 ${PREVIEW_ROW_LIMIT} 行，完整数据已登记为 tabular_data 产物]`;
}
