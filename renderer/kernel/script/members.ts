/** What scripts of authors may read, call and change of the values that they get. */
import { isRecord } from '../records';
import { checkLength, checkList, checkRead, checkSearch, checkText, LONGEST_LIST, ScriptError, step } from './limits';
import { isAmount, toNumber } from './order';

export type Callable = (...values: unknown[]) => unknown;

/** An object of the page that a script may use: it says itself what each member does. */
export abstract class ScriptHandle {
  /**
   * readMember hands over a key that toKey has already converted and checked, and gives the answer
   * on unchanged, so a handle must return only what a script may hold.
   */
  abstract read(key: string): unknown;
  /**
   * Called without asking for the mark of make: the handle alone decides which keys a script can
   * change.
   */
  abstract write(key: string, value: unknown): void;
}

/**
 * Names that lead from an object to its prototype or constructor. toKey throws for them, copyData
 * leaves them out.
 */
const REFUSED = new Set(['__proto__', 'constructor', 'prototype']);

/** Lists and records that a script has made: it may change these, and nothing that belongs to the page. */
const made = new WeakSet<object>();

/**
 * Marks this one object and not what lies in it: a list of the page's records may get new entries,
 * while the records themselves stay closed.
 */
export function make<Made extends object>(value: Made): Made {
  made.add(value);
  return value;
}

/** A key as text, converted once: what is checked is what is used. */
export function toKey(key: unknown): string {
  // The list ["__proto__"] is the text "__proto__" from here on, so it meets the check below and
  // can't turn into another key at the lookup.
  const text = toText(key);
  checkRead(text);
  if (REFUSED.has(text)) throw new ScriptError(`"${text}" can't be used`);
  return text;
}

/**
 * Missing values, functions and handles give an empty text, so that no "null" or source code lands
 * in what people read. A list goes through joinTexts, which comes back here for its entries.
 */
export function toText(value: unknown): string {
  if (typeof value === 'string') return value;
  if (Array.isArray(value)) return joinTexts(value, ',');
  if (isRecord(value)) return '[object Object]';
  if (value === null || value === undefined || typeof value === 'function' || value instanceof ScriptHandle) return '';
  return String(value);
}

/**
 * Nested lists come back here through toText, and each level pays at least one step in checkList.
 * A list that holds the same list twice, sixty levels deep, therefore runs out of steps instead of
 * being written out.
 */
export function joinTexts(list: readonly unknown[], separator: string): string {
  checkList(list.length);
  let length = 0;
  const texts = list.map((entry) => {
    const text = toText(entry);
    length += text.length + separator.length;
    // Stops at the entry that passes the limit, before the rest is converted. The separator counts
    // after the last entry too: "a" and "b" with ", " count as 6 characters, though the result has
    // 4.
    checkLength(length);
    return text;
  });
  checkText(length);
  return texts.join(separator);
}

/** As operators see it: lists count as their text. */
export function toPrimitive(value: unknown): unknown {
  // Only texts pay here, as lists pay in joinTexts.
  if (typeof value === 'string') checkRead(value);
  return Array.isArray(value) || isRecord(value) || typeof value === 'function' || value instanceof ScriptHandle
    ? toText(value)
    : value;
}

const asFunction = (value: unknown): Callable => {
  if (typeof value !== 'function') throw new ScriptError('A function is missing here');
  return value as Callable;
};

/** Calls back for one entry after the other; each call counts. */
const each = (work: unknown): Callable => {
  // Checked before the first entry, so a missing function is reported for an empty list as well.
  const callback = asFunction(work);
  return (...values) => {
    // The loop over the entries is the platform's own, so its turns have to be counted here.
    step();
    return callback(...values);
  };
};

type Method<Value> = (value: Value, ...given: unknown[]) => unknown;

/**
 * A list counts as its text: [5] becomes "5" and then 5. Undefined becomes NaN.
 */
const number = (value: unknown): number => Number(toPrimitive(value));
/**
 * Keeps undefined, so that the built-in default applies. With NaN as its end, slice(1) would give
 * an empty text instead of the rest.
 */
const optional = (value: unknown): number | undefined => (value === undefined ? undefined : number(value));

/** What is looked for in a text. */
function partOf(text: string, given: unknown): string {
  const part = toText(given);
  // Paid before the search starts, since nothing can stop it midway. 900,000 characters times
  // 400,010 come to almost 88 million steps, far more than a run has.
  checkSearch(text, part);
  return part;
}

/**
 * The methods that a script can reach on a text. Arguments arrive unconverted, so each entry turns
 * them into text or number itself; results that can grow are measured first.
 */
const textMethods: Readonly<Record<string, Method<string>>> = {
  at: (text, place) => text.at(number(place)),
  charAt: (text, place) => text.charAt(number(place)),
  concat: (text, ...others) => joinTexts([text, ...others], ''),
  endsWith: (text, part) => text.endsWith(toText(part)),
  includes: (text, part) => text.includes(partOf(text, part)),
  indexOf: (text, part, from) => text.indexOf(partOf(text, part), optional(from)),
  lastIndexOf: (text, part) => text.lastIndexOf(partOf(text, part)),
  localeCompare: (text, other) => text.localeCompare(toText(other)),
  padEnd: (text, length, filler) => pad(text, length, filler, 'padEnd'),
  padStart: (text, length, filler) => pad(text, length, filler, 'padStart'),
  repeat(text, count) {
    // Measured before the text exists. A count that is no number gives NaN, which passes the
    // length check and costs one step; repeat then returns an empty text.
    checkText(text.length * number(count));
    return text.repeat(number(count));
  },
  // Given as a function, the replacement is taken literally; as a plain text, "$&" in it would
  // insert the part that was found.
  replace: (text, part, other) => text.replace(partOf(text, part), () => toText(other)),
  replaceAll: (text, part, other) => joinTexts(splitText(text, partOf(text, part)), toText(other)),
  slice: (text, from, to) => text.slice(optional(from), optional(to)),
  split: (text, separator) => (separator === undefined ? make([text]) : splitText(text, partOf(text, separator))),
  startsWith: (text, part) => text.startsWith(toText(part)),
  substring: (text, from, to) => text.substring(number(from), optional(to)),
  toLowerCase: (text) => text.toLowerCase(),
  toString: (text: string) => text,
  toUpperCase: (text) => text.toUpperCase(),
  trim: (text) => text.trim(),
  trimEnd: (text) => text.trimEnd(),
  trimStart: (text) => text.trimStart(),
};

function pad(text: string, length: unknown, filler: unknown, side: 'padStart' | 'padEnd'): string {
  // The wanted length bounds the result, whatever the filler is. NaN counts as 0, and a negative
  // length still costs a step.
  checkText(number(length) || 0);
  // The space is named here because toText would turn a missing filler into an empty text, which
  // pads nothing.
  return text[side](number(length), filler === undefined ? ' ' : toText(filler));
}

function splitText(text: string, separator: string): string[] {
  // One piece more than allowed is enough to tell: 100,000 pieces pass, while 100,001 make
  // checkList throw, however many would have followed.
  const pieces = text.split(separator, LONGEST_LIST + 1);
  checkList(pieces.length);
  return make(pieces);
}

/**
 * Opens nested lists down to the given depth: [1, [2, [3]]] with depth 1 gives [1, 2, [3]]. concat
 * uses this by wrapping its list and arguments in one more list.
 */
function flatten(list: readonly unknown[], depth: number): unknown[] {
  const flat: unknown[] = [];
  const add = (entries: readonly unknown[], level: number) => {
    for (const entry of entries) {
      // Paid per entry visited, as lists within lists can be far larger than the length of the
      // outer one shows.
      step();
      if (Array.isArray(entry) && level > 0) add(entry, level - 1);
      else flat.push(entry);
    }
  };
  add(list, depth);
  checkList(flat.length);
  return make(flat);
}

const compareTexts = (one: unknown, other: unknown): number => {
  const [left, right] = [toText(one), toText(other)];
  // A comparison goes no further than the shorter text, so the length of one side covers it.
  checkRead(left);
  return left === right ? 0 : left < right ? -1 : 1;
};

const listMethods: Readonly<Record<string, Method<unknown[]>>> = {
  at: (list, place) => list.at(number(place)),
  concat: (list, ...others) => flatten([list, ...others], 1),
  every: (list, test) => list.every(each(test)),
  filter: (list, test) => make(list.filter(each(test))),
  find: (list, test) => list.find(each(test)),
  findIndex: (list, test) => list.findIndex(each(test)),
  flat: (list, depth) => flatten(list, optional(depth) ?? 1),
  flatMap: (list, work) => flatten(list.map(each(work)), 1),
  forEach: (list, work) => list.forEach(each(work)),
  includes: (list, entry) => list.includes(entry),
  indexOf: (list, entry) => list.indexOf(entry),
  join: (list, separator) => joinTexts(list, separator === undefined ? ',' : toText(separator)),
  lastIndexOf: (list, entry) => list.lastIndexOf(entry),
  map: (list, work) => make(list.map(each(work))),
  push(list, ...entries) {
    checkWritable(list);
    // Checked before the change, so a list that would become too long stays as it was.
    checkList(list.length + entries.length);
    return list.push(...entries);
  },
  // Collected as a rest parameter to tell reduce(work, undefined), which starts with undefined,
  // from reduce(work), which starts with the first entry.
  reduce: (list, work, ...start) =>
    start.length > 0 ? list.reduce(each(work), start[0]) : list.reduce(each(work) as (sum: unknown) => unknown),
  // These two never change the list itself, which may be the form's own.
  reverse: (list) => make(list.toReversed()),
  slice: (list, from, to) => make(list.slice(optional(from), optional(to))),
  some: (list, test) => list.some(each(test)),
  sort: (list, compare) =>
    make(list.toSorted(compare === undefined ? compareTexts : (one, other) => number(each(compare)(one, other)))),
  toString: (list: unknown[]) => toText(list),
};

const numberMethods: Readonly<Record<string, Method<number>>> = {
  toFixed: (value, digits) => value.toFixed(optional(digits)),
  // Without a language, "en" is used, so the result doesn't depend on how the device is set.
  toLocaleString: (value: number, language?: unknown, settings?: unknown) =>
    value.toLocaleString(toText(language) || 'en', isRecord(settings) ? settings : undefined),
  toString: (value: number) => String(value),
};

const promiseMethods: Readonly<Record<string, Method<Promise<unknown>>>> = Object.fromEntries([
  [
    'then',
    (promise: Promise<unknown>, done: unknown, failed: unknown) =>
      promise.then(
        done === undefined ? undefined : asFunction(done),
        failed === undefined ? undefined : asFunction(failed),
      ),
  ],
  ['catch', (promise: Promise<unknown>, failed: unknown) => promise.catch(asFunction(failed))],
  ['finally', (promise: Promise<unknown>, done: unknown) => promise.finally(asFunction(done) as () => void)],
]);

const bound = <Value>(
  methods: Readonly<Record<string, Method<Value>>>,
  value: Value,
  key: string,
): Callable | undefined => {
  // Only names in the table itself count; those that every object inherits, such as valueOf, are
  // not found.
  if (!Object.hasOwn(methods, key)) return undefined;
  // The value stays tied to the function, so a script can store a method and call it later.
  return (...given) => {
    // Paid at each call and not when the method is read, as the list may have grown since. With
    // 90,000 entries a call costs 1 + 1406 steps, so no more than 71 calls fit into 100,000.
    if (Array.isArray(value)) checkList(value.length);
    else if (typeof value === 'string') checkText(value.length);
    return methods[key]!(value, ...given);
  };
};

export function readMember(value: unknown, name: unknown): unknown {
  if (value === null || value === undefined)
    throw new ScriptError(`There is nothing that "${toText(name)}" could be read of`);
  if (Array.isArray(value)) {
    // Indexes skip the conversion to text. Places that don't exist, such as -1 or 1.5, give
    // undefined.
    if (typeof name === 'number') return Object.hasOwn(value, name) ? value[name] : undefined;
    const key = toKey(name);
    // The list's own entries and length come first, then the table above. The methods that the
    // platform gives to lists are never handed out themselves.
    if (key === 'length' || Object.hasOwn(value, key)) return value[key as never];
    return bound(listMethods, value, key);
  }
  const key = toKey(name);
  // Own entries only, so a record has no inherited members for a script to find.
  if (isRecord(value)) return Object.hasOwn(value, key) ? value[key] : undefined;
  if (value instanceof ScriptHandle) return value.read(key);
  if (typeof value === 'string') {
    if (key === 'length' || /^\d+$/.test(key)) return value[key as never];
    // A written amount is a number, too: "1,250" may be shown with two decimals.
    return bound(textMethods, value, key) ?? (isAmount(value) ? bound(numberMethods, toNumber(value), key) : undefined);
  }
  if (typeof value === 'number') return bound(numberMethods, value, key);
  if (value instanceof Promise) return bound(promiseMethods, value, key);
  return undefined;
}

function checkWritable(value: object): void {
  if (!made.has(value)) throw new ScriptError("A script can't change the values of the form this way");
}

/**
 * The key is checked before the kind of value is looked at, so refused names throw for handles,
 * lists and records alike.
 */
export function writeMember(value: unknown, name: unknown, entry: unknown): void {
  const key = toKey(name);
  if (value instanceof ScriptHandle) {
    value.write(key, entry);
  } else if (Array.isArray(value)) {
    checkWritable(value);
    // Digits only, which also keeps a script from setting length.
    if (!/^\d+$/.test(key)) throw new ScriptError(`"${key}" of a list can't be changed`);
    // Writing to place 5 of an empty list makes its length 6. Checked first, so a huge index can't
    // stretch the list.
    checkList(Number(key) + 1);
    value[Number(key)] = entry;
  } else if (isRecord(value)) {
    checkWritable(value);
    value[key] = entry;
  } else {
    throw new ScriptError(`"${key}" can't be changed here`);
  }
}

/** For functions of the page, which run outside the steps of the script: all that they are given counts, at any depth. */
export function checkGiven(values: readonly unknown[]): void {
  for (const value of values) {
    step();
    if (typeof value === 'string') checkRead(value);
    else if (Array.isArray(value)) checkGiven(value);
  }
}

const isData = (value: unknown): boolean =>
  typeof value !== 'function' && typeof value !== 'symbol' && !(value instanceof ScriptHandle);

/**
 * What an expression gives to the page: data alone. The page would call a function of the script with parts of its own,
 * out of which the script could make others. What the script has only passed on is the page's already.
 */
export function toResult(value: unknown): unknown {
  if (!isData(value)) return undefined;
  // What the script didn't make goes back as the very same object, uncopied.
  if (typeof value !== 'object' || value === null || !made.has(value)) return value;
  step();
  // A function in a list becomes undefined and the other entries keep their places; copyData drops
  // it, and later entries move up.
  if (Array.isArray(value)) return value.map(toResult);
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, toResult(entry)]));
}

/** Copies what a script hands to the page: plain data, no functions. With `isMade` the script may change the copy. */
export function copyData(value: unknown, isMade = false): unknown {
  step();
  const copy = Array.isArray(value)
    ? value.filter(isData).map((entry) => copyData(entry, isMade))
    : isRecord(value)
      ? Object.fromEntries(
          Object.entries(value)
            .filter(([key, entry]) => isData(entry) && !REFUSED.has(key))
            .map(([key, entry]) => [key, copyData(entry, isMade)]),
        )
      : undefined;
  if (copy === undefined) return isData(value) ? value : undefined;
  // Each level passes here on its own, so with isMade the nested lists and records are marked too.
  return isMade ? make(copy) : copy;
}
