/**
 * JSON that keeps every digit of a long whole number. Order numbers and ids often have 18, more than a number can hold:
 * between reading and writing, such a one is a bigint.
 */
const TEXT_OR_NUMBER = /"[^"\\]*(?:\\.[^"\\]*)*"|-?\d[\d.eE+-]*/g;
const LONG_NUMBER = /^-?\d{16,}$/;
/** No text of a JSON file begins so by chance. */
const MARK = '\u0001long ';
const WRITTEN_MARK = JSON.stringify(MARK).slice(1, -1);
const MARKED_NUMBER = /"\\u0001long (-?\d+)"/g;

export function parseJson(text: string): unknown {
  if (!/\d{16}/.test(text)) return JSON.parse(text);
  const mark = (token: string) => (LONG_NUMBER.test(token) ? `"${WRITTEN_MARK}${token}"` : token);
  return JSON.parse(text.replace(TEXT_OR_NUMBER, mark), (_key, value) =>
    typeof value === 'string' && value.startsWith(MARK) ? BigInt(value.slice(MARK.length)) : value,
  );
}

export function formatJson(value: unknown, indent?: number): string {
  const mark = (_key: string, member: unknown) => (typeof member === 'bigint' ? `${MARK}${member}` : member);
  return JSON.stringify(value, mark, indent).replace(MARKED_NUMBER, '$1');
}
