import { isRecord, type PlainRecord } from './records';

const TOKEN = /"(?:[^"\\]|\\.)*"|-?\d+(?:\.\d+)?(?:e[+-]?\d+)?/gi;
/** No page can tell such numbers from their neighbours: order numbers and the like stay texts. */
const isLong = (token: string) => /^-?\d{16,}$/.test(token);

/** The records in a text; nothing where it isn't a list of them. */
export function readRecords(text: string): PlainRecord[] | undefined {
  try {
    const rows: unknown = JSON.parse(text.replace(TOKEN, (token) => (isLong(token) ? `"${token}"` : token)));
    return Array.isArray(rows) && rows.length > 0 && rows.every(isRecord) ? rows : undefined;
  } catch {
    return undefined;
  }
}
