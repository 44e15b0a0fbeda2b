/** By what differences are told apart: where in an output, and what becomes what, but not the values. */

const isRecord = (/** @type {unknown} */ value) => typeof value === 'object' && value !== null;

/** @param {unknown} value */
function wordFor(value) {
  if (value === undefined || value === null || value === '' || value === '(undefined)') return 'nothing';
  if (value === 0 || value === '0') return '0';
  if (typeof value !== 'string')
    return isRecord(value) ? 'a record' : typeof value === 'number' ? 'a number' : `${value}`;
  if (value.startsWith('failed: ')) return 'a failure';
  if (/^#[A-Z/0!?]+$/.test(value)) return 'an error value';
  if (/^(\d{4}[-/年]\d|(19|20)\d\d年?$)/.test(value)) return 'a date';
  if (/^\D?[-\d.,]+$/.test(value)) return 'a written number';
  return /^\D?[-\d.,]+\D{1,3}$/.test(value) ? 'a number with a unit' : 'a text';
}

/** Without the zeros that only say how large a number is. @param {unknown} value */
const digitsIn = (value) =>
  String(value)
    .replace(/\D/g, '')
    .replace(/^0+|0+$/g, '').length;

/** Of two numbers it counts whether one says much less. @param {unknown} before @param {unknown} after */
function changeOf(before, after) {
  const [one, other] = [wordFor(before), wordFor(after)];
  if (one !== other) return `${one} becomes ${other}`;
  const more = digitsIn(after) - digitsIn(before);
  return Math.abs(more) > 1 && /number/.test(one)
    ? `${one} ${more < 0 ? 'loses' : 'gets'} digits`
    : `${one} becomes another`;
}

/**
 * The first difference stands for those that follow from it. `before` and `after` are the lists or values that have it.
 * @param {unknown} before
 * @param {unknown} after
 * @returns {{ kind: string, before: unknown, after: unknown } | undefined}
 */
export function differenceOf(before, after, place = '') {
  const [one, other] = [JSON.stringify(before), JSON.stringify(after)];
  if (one === other) return undefined;
  const at = place && ` in ${place}`;
  if (Array.isArray(before) && Array.isArray(after)) {
    const sorted = [before, after].map((list) => JSON.stringify(list.map((entry) => JSON.stringify(entry)).sort()));
    if (sorted[0] === sorted[1]) return { kind: `another order${at}`, before, after };
    const index = before.findIndex(
      (own, index) => index >= after.length || JSON.stringify(own) !== JSON.stringify(after[index]),
    );
    if (before.length !== after.length)
      return { kind: `${before.length > after.length ? 'fewer' : 'more'} entries${at}`, before, after };
    const found = differenceOf(before[index], after[index], place);
    return found && { ...found, ...(!isRecord(before[index]) && { before, after }) };
  }
  if (isRecord(before) && isRecord(after)) {
    const [own, theirs] = /** @type {Record<string, unknown>[]} */ ([before, after]);
    for (const key of new Set([...Object.keys(own ?? {}), ...Object.keys(theirs ?? {})])) {
      const found = differenceOf(own?.[key], theirs?.[key], [place, key].filter(Boolean).join('.'));
      if (found) return found;
    }
  }
  return { kind: `${changeOf(before, after)}${at}`, before, after };
}

/**
 * All that can be left out of an input, one thing at a time, the largest first: members of lists and of settings. A value in
 * a row leaves its place empty, and what an input itself is made of stays.
 * @param {unknown} input
 * @returns {unknown[]}
 */
export function smallerThan(input, depth = 0) {
  if (!isRecord(input)) return [];
  if (Array.isArray(input)) {
    const half = input.length >> 1;
    const isRow = depth > 1;
    return [
      ...(input.length > 3 && !isRow ? [input.slice(0, half), input.slice(half)] : []),
      ...input.flatMap((own, place) =>
        !isRow ? [input.toSpliced(place, 1)] : own === null ? [] : [input.with(place, null)],
      ),
      ...input.flatMap((own, place) => smallerThan(own, depth + 1).map((smaller) => input.with(place, smaller))),
    ];
  }
  const entries = Object.entries(/** @type {object} */ (input));
  return [
    ...entries.flatMap(([key, own]) =>
      depth > 0 || isRecord(own) ? [Object.fromEntries(entries.filter(([other]) => other !== key))] : [],
    ),
    ...entries.flatMap(([key, own]) => smallerThan(own, depth + 1).map((smaller) => ({ ...input, [key]: smaller }))),
  ];
}

const LONGEST = 200;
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

/** Two outputs from just before the place where they begin to differ. @param {unknown} before @param {unknown} after */
export function showBoth(before, after) {
  const [one, other] = [JSON.stringify(before), JSON.stringify(after)];
  let place = 0;
  while (one[place] === other[place]) place++;
  const start = place > 80 ? place - 40 : 0;
  return `${cut(one, start)}  →  ${cut(other, start)}`;
}
