/*
 * Holds the text functions of formulas: those in `ofLists` flatten lists themselves, those in
 * `ofValues` compute with single values. Places count from 1 in formulas and from 0 in the code,
 * so the functions shift them on the way in and out. Bad arguments end in `errors.value`, which
 * some helpers throw and others return as the result.
 */
import { separateGroups, writeDecimals } from '../../../kernel/numberFormat';
import { askedAmount } from '../../../kernel/numbers';
import { flat } from '../lists';
import { serialOf } from '../serials';
import { errors, flag, isEmpty, number, text, type Value, whole } from '../values';
import { ofLists, ofValues, optional } from './adapter';
import { hasPattern, Pattern } from './patterns';
import { formatText } from './textFormat';

/** Of texts that grow. */
const MAX_LENGTH = 32_767;

/** How many characters a function shall take. */
function length(value: Value, otherwise = 1): number {
  const count = optional(value, whole, otherwise);
  if (count < 0) throw errors.value;
  return count;
}

/** The place of a text in another one from a place on, both counted from 1. */
function find(within: string, from: Value, placeIn: (rest: string) => number): Value {
  const start = optional(from, whole, 1);
  // A start just behind the last character is still allowed, where only an empty rest is searched.
  // For "b" in "abcb" from 3 the rest is "cb", and 1 + 3 gives place 4.
  const place = start < 1 || start > within.length + 1 ? -1 : placeIn(within.slice(start - 1));
  return place < 0 ? errors.value : place + start;
}

function substitute(whole: string, old: string, replacement: string, occurrence: number | undefined): string {
  // Splitting at an empty text would cut between all characters.
  if (old === '') return whole;
  if (occurrence === undefined) {
    const parts = whole.split(old);
    // The size is worked out before anything is joined: "aaa" with "bb" for "a" has 4 parts and 3
    // + 3 * 1 = 6 characters. A text already above the limit may still be replaced in as long as
    // it doesn't grow.
    const size = whole.length + (parts.length - 1) * (replacement.length - old.length);
    if (size > Math.max(MAX_LENGTH, whole.length)) throw errors.value;
    return parts.join(replacement);
  }
  // Makes the first search begin at 0. Each later one begins behind the last find, so finds never
  // overlap, and too few of them leave the text as it was.
  let place = -old.length;
  for (let count = 0; count < occurrence; count++) {
    place = whole.indexOf(old, place + old.length);
    if (place < 0) return whole;
  }
  return whole.slice(0, place) + replacement + whole.slice(place + old.length);
}

function character(value: Value): string {
  const code = whole(value);
  // Written as a negation so that NaN is refused too; `fromCodePoint` would throw its own error
  // above the upper limit.
  if (!(code >= 1 && code <= 0x10ffff)) throw errors.value;
  return String.fromCodePoint(code);
}
const codeOf = (value: Value) => text(value).codePointAt(0) ?? errors.value;

const join = (...args: Value[]) => args.flatMap((argument) => flat(argument).map(text)).join('');

function fixed(value: Value, places: Value): string {
  const [given, digits] = [number(value), optional(places, whole, 2)];
  if (digits >= 0) return writeDecimals(given, Math.min(digits, 100));
  // Negative places round in front of the point: 1234 with -2 becomes 12.34, then 12 and "1200".
  const size = 10 ** -digits;
  return String(Math.round(given / size) * size);
}

export const texts = {
  ...ofLists({
    CONCAT: join,
    CONCATENATE: join,
    TEXTJOIN: (delimiter, skipsEmpty, ...args) => {
      const values = args.flatMap((argument) => [...flat(argument)]);
      const kept = flag(skipsEmpty) ? values.filter((value) => !isEmpty(value)) : values;
      const delimiters = flat(delimiter).map(text);
      // Several delimiters take turns between the values that were kept: "-" and "/" make a-b/c-d.
      return kept
        .map((value, place) => (place ? delimiters[(place - 1) % delimiters.length] : '') + text(value))
        .join('');
    },
  }),
  ...ofValues({
    LEN: (value) => text(value).length,
    LEFT: (value, count) => text(value).slice(0, length(count)),
    RIGHT: (value, count) => {
      const given = text(value);
      // Without the lower bound a count above the length would give a negative start, which
      // `slice` counts from the end: 5 of "abc" would give "bc".
      return given.slice(Math.max(0, given.length - length(count)));
    },
    MID: (value, start, count) => {
      const first = whole(start);
      return first < 1 ? errors.value : text(value).slice(first - 1, first - 1 + length(count));
    },
    LOWER: (value) => text(value).toLowerCase(),
    UPPER: (value) => text(value).toUpperCase(),
    PROPER: (value) =>
      text(value)
        .toLowerCase()
        .replace(/(?<!\p{L})\p{L}/gu, (letter) => letter.toUpperCase()),
    // Within the text only runs of spaces shrink; tabs and line breaks there stay.
    TRIM: (value) => text(value).trim().replace(/ +/g, ' '),
    CLEAN: (value) => [...text(value)].filter((sign) => sign >= ' ').join(''),
    CHAR: character,
    UNICHAR: character,
    CODE: codeOf,
    UNICODE: codeOf,
    EXACT: (one, other) => text(one) === text(other),
    FIND: (wanted, within, from) => find(text(within), from, (rest) => rest.indexOf(text(wanted))),
    SEARCH: (wanted, within, from) =>
      find(text(within), from, (rest) => {
        // Both ways ignore case, unlike FIND. "b?d" in "abcd" is found at index 1 and so at place
        // 2.
        const given = text(wanted);
        return hasPattern(given) ? new Pattern(given).indexIn(rest) : rest.toLowerCase().indexOf(given.toLowerCase());
      }),
    SUBSTITUTE: (value, old, replacement, occurrence) => {
      const place = optional(occurrence, whole, undefined as number | undefined);
      return place !== undefined && place < 1
        ? errors.value
        : substitute(text(value), text(old), text(replacement), place);
    },
    REPLACE: (value, start, count, replacement) => {
      const given = text(value);
      const first = whole(start) - 1;
      // "abcdef" from 2 for 3 with "X" keeps "a" and "ef" and becomes "aXef". A start behind the
      // end appends.
      return first < 0 ? errors.value : given.slice(0, first) + text(replacement) + given.slice(first + length(count));
    },
    REPT: (value, count) => {
      const given = text(value);
      // Checked before repeating, so that no huge text is built first.
      return given.length * length(count) > MAX_LENGTH ? errors.value : given.repeat(length(count));
    },
    TEXT: (value, pattern) => (value instanceof Error ? value : formatText(value, text(pattern))),
    VALUE: (value) => {
      if (typeof value !== 'string') return number(value);
      // Amounts go first, then dates: "2024-03-01" gives 45352. Spaces are trimmed because
      // `serialOf` expects the year at the very start.
      return askedAmount(value) ?? serialOf(value.trim()) ?? errors.value;
    },
    NUMBERVALUE: (value, point, separator) => {
      const decimal = optional(point, text, '.')[0] ?? '.';
      const group = optional(separator, text, ',')[0] ?? ',';
      // The group sign has to go before the decimal sign becomes ".": with "," and "." swapped,
      // "1.234,5" turns into "1234,5" and then "1234.5". The other way round the new point would
      // be removed as well.
      const given = text(value).replaceAll(/\s/g, '').replaceAll(group, '').replace(decimal, '.');
      return given === '' ? 0 : (askedAmount(given) ?? errors.value);
    },
    FIXED: (value, places, isPlain) =>
      optional(isPlain, flag, false) ? fixed(value, places) : separateGroups(fixed(value, places), 3),
    DOLLAR: (value, places) => {
      // A negative amount loses its minus and gets brackets: -1234.5 becomes ($1,234.50).
      const written = separateGroups(fixed(value, places), 3);
      return written.startsWith('-') ? `($${written.slice(1)})` : `$${written}`;
    },
  }),
};
