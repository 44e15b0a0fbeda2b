/** By what differences are told apart: where in an output, and what becomes what, but not the values. */

/** @param {unknown} value @returns {value is Record<string, unknown>} */
const isRecord = (value) => typeof value === 'object' && value !== null;

/** @param {unknown} value */
function wordFor(value) {
  if (value === undefined || value === null || value === '' || value === '(undefined)') return 'nothing';
  if (value === 0 || value === '0') return '0';
  if (typeof value === 'number') return 'a number';
  if (typeof value !== 'string') return isRecord(value) ? 'a record' : `${value}`;
  if (value.startsWith('failed: ')) return 'a failure';
  if (/^#[A-Z/0!?]+$/.test(value)) return 'an error value';
  if (/^(\d{4}[-/年]\d|(19|20)\d\d年?$)/.test(value)) return 'a date';
  if (/^\D?[-\d.,]+$/.test(value)) return 'a number';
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
  if (one !== other)
    return other === 'a failure' ? 'fails now' : one === 'a failure' ? 'no longer fails' : `${one} becomes ${other}`;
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
  if (JSON.stringify(before) === JSON.stringify(after)) return undefined;
  const at = place && ` in ${place}`;
  const areLists = Array.isArray(before) && Array.isArray(after);
  if (areLists) {
    const [one, other] = [before, after].map((list) => JSON.stringify(list.map((own) => JSON.stringify(own)).sort()));
    if (one === other) return { kind: `another order${at}`, before, after };
    const more = after.length - before.length;
    if (more !== 0) return { kind: `${more < 0 ? 'fewer' : 'more'} entries${at}`, before, after };
  }
  if (isRecord(before) && isRecord(after))
    for (const key of Object.keys({ ...before, ...after })) {
      const found = differenceOf(before[key], after[key], areLists ? place : [place, key].filter(Boolean).join('.'));
      if (found) return areLists && !isRecord(before[key]) ? { ...found, before, after } : found;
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
  const entries = Object.entries(input);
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
