export const hasPattern = (text: string): boolean => /[*?]/.test(text);

/** Texts with a character of any kind between each two. */
type Part = readonly string[];

/** A pair that writes one rare character, such as those of many names, counts as one. */
const afterSign = (text: string, place: number): number => place + (text.codePointAt(place)! > 0xffff ? 2 : 1);

/** Where a part that begins at a place ends; -1 where it doesn't. */
function endOf(part: Part, text: string, start: number): number {
  let place = start;
  for (const [index, literal] of part.entries()) {
    if (index > 0) {
      if (place >= text.length) return -1;
      place = afterSign(text, place);
    }
    if (!text.startsWith(literal, place)) return -1;
    place += literal.length;
  }
  return place;
}

interface Found {
  start: number;
  end: number;
}

/** The first place of a part from a place on; with `isLast` the text must end with it. */
function findPart(part: Part, text: string, from: number, isLast = false): Found | undefined {
  const longest = part.reduce((length, literal) => length + literal.length + 2, -2);
  const first = isLast ? Math.max(from, text.length - longest) : from;
  for (let start = first; start <= text.length; start++) {
    start = text.indexOf(part[0]!, start);
    if (start < 0) return undefined;
    const end = endOf(part, text, start);
    if (end >= 0 && (!isLast || end === text.length)) return { start, end };
  }
  return undefined;
}

/**
 * A text with "*" for any characters and "?" for one; behind "~" they stand for themselves. Capital and small letters are
 * alike. What stands between the "*" is looked for from left to right, so that no text takes long.
 */
export class Pattern {
  readonly #parts: Part[];

  constructor(text: string) {
    const parts = [['']];
    for (const [token, literal = token] of text.toLowerCase().matchAll(/~([*?~])|[*?]|~|[^*?~]+/g)) {
      const part = parts.at(-1)!;
      if (token === '*') parts.push(['']);
      else if (token === '?') part.push('');
      else part[part.length - 1] += literal;
    }
    this.#parts = parts;
  }

  /** Whether the whole text fits. */
  test(value: string): boolean {
    const text = value.toLowerCase();
    const [first, ...others] = this.#parts;
    let end = endOf(first!, text, 0);
    if (others.length === 0) return end === text.length;
    const last = others.pop()!;
    for (const part of others) {
      if (end < 0) return false;
      end = findPart(part, text, end)?.end ?? -1;
    }
    return end >= 0 && findPart(last, text, end, true) !== undefined;
  }

  /** Where the first text that fits begins; -1 when there is none. */
  indexIn(value: string): number {
    const text = value.toLowerCase();
    const [first, ...others] = this.#parts;
    const found = findPart(first!, text, 0);
    let end = found?.end;
    for (const part of others) end = end === undefined ? undefined : findPart(part, text, end)?.end;
    return end === undefined ? -1 : found!.start;
  }
}
