/** What spreadsheet programs take in a file: of all else they call it damaged. */

const LONGEST_NAME = 31;
const LONGEST_TEXT = 32_767;
/** They keep this name for themselves. */
const RESERVED_NAME = 'history';

/** A text that is not too long for a cell, without the two characters that none may have. */
export function fitText<Value>(value: Value): Value | string {
  if (typeof value !== 'string') return value;
  const text = value.replace(/[\uFFFE\uFFFF]/g, '');
  return text.length > LONGEST_TEXT ? `${text.slice(0, LONGEST_TEXT - 1)}…` : text;
}

/** A name that a worksheet may have and no other one of the workbook has yet. `endingOf` tells those of one name apart. */
export function sheetName(
  name: string,
  taken: readonly string[] = [],
  endingOf = (number: number) => `(${number})`,
): string {
  const known = new Set([RESERVED_NAME, ...taken.map((other) => other.toLowerCase())]);
  const plain = name.replace(/[:\\/?*[\]]/g, '').replace(/^[\s']+|[\s']+$/g, '') || 'Sheet';
  for (let number = 1; ; number++) {
    const end = number === 1 ? '' : endingOf(number);
    // The cut may leave an apostrophe at the end, or half a sign.
    const free = plain.slice(0, LONGEST_NAME - end.length).replace(/['\uD800-\uDBFF]+$/, '') + end;
    if (!known.has(free.toLowerCase())) return free;
  }
}
