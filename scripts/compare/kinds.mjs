/** What differs between two outputs, in words that leave the values out: by these, differences are told apart. */

const isRecord = (/** @type {unknown} */ value) => typeof value === 'object' && value !== null;

/** @param {unknown} value */
function wordFor(value) {
  if (value === null || value === '' || value === '(undefined)') return 'nothing';
  if (value === 0 || value === '0') return '0';
  if (typeof value !== 'string')
    return isRecord(value) ? 'a record' : typeof value === 'number' ? 'a number' : String(value);
  if (value.startsWith('failed: ')) return 'a failure';
  if (/^#[A-Z/0!?]+$/.test(value)) return 'an error value';
  if (/^(\d{4}[-/年]\d|(19|20)\d\d年?$)/.test(value)) return 'a date';
  if (/^\D?[-\d.,]+$/.test(value)) return 'a written number';
  return /^\D?[-\d.,]+\D{1,3}$/.test(value) ? 'a number with a unit' : 'a text';
}

/**
 * @param {unknown} before
 * @param {unknown} after
 * @returns {string[]}
 */
export function kindsOf(before, after, place = '') {
  if (JSON.stringify(before) === JSON.stringify(after)) return [];
  const at = place && ` in ${place}`;
  if (Array.isArray(before) && Array.isArray(after)) {
    if (before.length !== after.length) return [`${after.length > before.length ? 'more' : 'fewer'} entries${at}`];
    return [...new Set(before.flatMap((own, index) => kindsOf(own, after[index], place)))];
  }
  if (isRecord(before) && isRecord(after) && !Array.isArray(before) && !Array.isArray(after)) {
    const [own, other] = /** @type {Record<string, unknown>[]} */ ([before, after]);
    const keys = new Set([...Object.keys(own ?? {}), ...Object.keys(other ?? {})]);
    return [...new Set([...keys].flatMap((key) => kindsOf(own?.[key], other?.[key], place ? `${place}.${key}` : key)))];
  }
  const [one, other] = [wordFor(before), wordFor(after)];
  return [one === other ? `${one} becomes another${at}` : `${one} becomes ${other}${at}`];
}

/**
 * All that can be left out of an input, one thing at a time, the largest first. A value in a row leaves its place empty.
 * @param {unknown} input
 * @returns {unknown[]}
 */
export function smallerThan(input) {
  if (Array.isArray(input)) {
    const without = input.flatMap((own, place) =>
      isRecord(own) ? [input.toSpliced(place, 1)] : own === null ? [] : [input.with(place, null)],
    );
    return [
      ...without,
      ...input.flatMap((own, place) => smallerThan(own).map((smaller) => input.with(place, smaller))),
    ];
  }
  if (!isRecord(input)) return [];
  const entries = Object.entries(/** @type {object} */ (input));
  return [
    ...entries.map(([key]) => Object.fromEntries(entries.filter(([other]) => other !== key))),
    ...entries.flatMap(([key, own]) => smallerThan(own).map((smaller) => ({ ...input, [key]: smaller }))),
  ];
}

const LONGEST = 240;
const cut = (/** @type {string} */ text, start = 0) =>
  `${start > 0 ? '…' : ''}${text.slice(start, start + LONGEST)}${text.length > start + LONGEST ? '…' : ''}`;

/** An input for people to read. @param {unknown} input */
export const show = (input) =>
  cut(
    typeof input === 'string'
      ? input
      : JSON.stringify(input)
          .slice(1, -1)
          .replace(/"(\w+)":/g, ' $1: ')
          .trim(),
  );

/** Two outputs from just before the place where they begin to differ. @param {string} before @param {string} after */
export function whereTheyDiffer(before, after) {
  let place = 0;
  while (before[place] === after[place]) place++;
  const start = place > 40 ? Math.max(0, before.lastIndexOf('[', place - 1)) : 0;
  return [cut(before, start), cut(after, start)];
}
