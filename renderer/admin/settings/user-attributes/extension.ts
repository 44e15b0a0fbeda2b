/** The two spellings in which servers send the extension attributes of users, read as one. */
import { isRecord, type PlainRecord } from '../../../kernel/records';

export interface ExtensionConfig {
  enabled: boolean;
  sheet_id?: string;
  /** The field of the sheet that holds the users' names. */
  username_field_id?: string;
}

export interface ExtensionPreview {
  columns: { key: string; title: string; data_type: unknown }[];
  rows: PlainRecord[];
  total: number;
  page: number;
  pageSize: number;
}

/**
 * Takes the inner record if data is one, otherwise the answer itself. Anything that is no record
 * becomes an empty one, so the readers below find missing fields and don't throw.
 */
function recordOf(answer: unknown): PlainRecord {
  if (!isRecord(answer)) return {};
  return isRecord(answer.data) ? answer.data : answer;
}

const idOf = (reference: unknown) => (isRecord(reference) ? reference.id : undefined);
/**
 * An id of 0 is kept as '0'; only undefined, null and an empty text count as missing.
 */
const textOf = (id: unknown) => (id === undefined || id === null || id === '' ? undefined : String(id));

export function normalizeExtensionConfig(answer: unknown): ExtensionConfig {
  const record = recordOf(answer);
  // The flat names go first and the nested record last, and ?? moves on only from null or
  // undefined. So { data_sheet: { id: 7 } } gives '7'.
  return {
    enabled: Boolean(record.enabled),
    sheet_id: textOf(record.sheet_id ?? record.data_sheet_id ?? idOf(record.data_sheet)),
    username_field_id: textOf(record.username_field_id ?? record.username_id ?? idOf(record.username_field)),
  };
}

const listOf = (value: unknown): PlainRecord[] => (Array.isArray(value) ? value : []);
/**
 * Number makes 0 of null and of an empty text, so both are ruled out first. '12' gives 12, 'x'
 * gives the usual value.
 */
const numberOr = (value: unknown, usual: number) =>
  value !== null && value !== '' && Number.isFinite(Number(value)) ? Number(value) : usual;

export function normalizeExtensionPreview(answer: unknown): ExtensionPreview {
  const record = recordOf(answer);
  const rows = listOf(record.results);
  // Columns without a key are numbered from 0, those without a title from 1.
  return {
    columns: listOf(record.extension_columns).map(({ key, title, data_type }, place) => ({
      key: textOf(key) ?? String(place),
      title: textOf(title) ?? String(place + 1),
      data_type,
    })),
    rows,
    total: numberOr(record.count, rows.length),
    page: numberOr(record.page, 1),
    pageSize: numberOr(record.page_size, 20),
  };
}
