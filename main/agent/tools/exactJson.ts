/**
 * JSON that keeps every digit of a long whole number. Order numbers and ids often have 18, more than a number can hold:
 * between reading and writing, such a one is a bigint.
 */
const LONG_NUMBER = /(?<![\d.eE+-])-?\d{16,}(?![\d.eE])/g;
/** No text of a JSON file begins so by chance. */
const MARK = '\u0001long ';
const WRITTEN_MARK = JSON.stringify(MARK).slice(1, -1);
const MARKED_NUMBER = /"\\u0001long (-?\d+)"/g;

export function parseJson(text: string): unknown {
  const marked = replaceValues(text, LONG_NUMBER, (digits) => `"${WRITTEN_MARK}${digits}"`);
  if (marked === text) return JSON.parse(text);
  return JSON.parse(marked, (_key, value) =>
    typeof value === 'string' && value.startsWith(MARK) ? BigInt(value.slice(MARK.length)) : value,
  );
}

/** For readers that know no bigint: a whole number that is too long for a number comes as a text of its digits. */
export function parseJsonWithLongTexts(text: string): unknown {
  const keepDigits = (digits: string) => (Number.isSafeInteger(Number(digits)) ? digits : `"${digits}"`);
  return JSON.parse(replaceValues(text, LONG_NUMBER, keepDigits));
}

export function formatJson(value: unknown, indent?: number): string {
  const mark = (_key: string, member: unknown) => (typeof member === 'bigint' ? `${MARK}${member}` : member);
  return JSON.stringify(value, mark, indent).replace(MARKED_NUMBER, '$1');
}

/** Replaces what matches a global expression without groups in a JSON text, but nothing inside its strings. */
export function replaceValues(json: string, values: RegExp, replace: (value: string) => string): string {
  let inString = false;
  let quote = json.indexOf('"');
  return json.replace(values, (found, at: number) => {
    for (; quote >= 0 && quote < at; quote = json.indexOf('"', quote + 1)) {
      if (!isEscaped(json, quote)) inString = !inString;
    }
    return inString ? found : replace(found);
  });
}

function isEscaped(json: string, at: number): boolean {
  let first = at;
  while (json[first - 1] === '\\') first -= 1;
  return (at - first) % 2 === 1;
}
