import { utils } from '@formulajs/formulajs';
import type { CellValue } from '../../contracts/sheet';
import { askedAmount, isLongWhole, plainText, tidy } from '../../kernel/numbers';
import { dateText, serialOf } from './serials';

/** What formulas compute with. A date is a text, "2024-03-01" or "2024-03-01 13:45:10"; a list holds values or rows. */
export type Value = CellValue | Error | readonly Value[];

/** "#VALUE!" and the others. Functions of the library know them by identity. */
export const errors: Readonly<Record<keyof typeof utils.errors, Error>> = utils.errors;
const errorsByText = new Map(Object.values(errors).map((error) => [error.message, error]));

/** The error that shows this code. */
export function errorOf(code: string): Error {
  const known = errorsByText.get(code) ?? new Error(code);
  errorsByText.set(code, known);
  return known;
}

/** Whether this is the value of a failed formula, and no failure of a program. */
export const isErrorValue = (value: unknown): value is Error =>
  value instanceof Error && errorsByText.get(value.message) === value;

export const isList = (value: Value): value is readonly Value[] => Array.isArray(value);
export const isEmpty = (value: Value): value is null | undefined | '' =>
  value === null || value === undefined || value === '';

/** The number that a text without blanks around it stands for beside others: "007" is 7, "1,250" is 1250, an id is none. */
export const readNumber = (text: string): number | undefined =>
  isLongWhole(text) || text !== text.trim() ? undefined : askedAmount(text);

/** The number of a value: texts may spell one, too. */
export const numberIn = (value: Value): number | undefined =>
  typeof value === 'number' ? value : typeof value === 'string' ? readNumber(value.trim()) : undefined;

/** By which criteria compare a value with numbers and dates: a date counts as its day. It has the digits of a written number. */
export function countIn(value: Value): number | undefined {
  const count = numberIn(value) ?? (typeof value === 'string' ? serialOf(value.trim()) : undefined);
  return count === undefined ? undefined : tidy(count);
}

/** Without zeros in front: "007" is a code. */
const PLAIN = /^\s*-?(?:0|[1-9]\d*)(?:\.\d+)?(?:e[+-]?\d+)?\s*$/i;
const NEGATIVE = /^-\d+(?:\.\d+)?$/;

/** The number of a text that has its digits and nothing else: it reads the same when it is shown or joined. */
export const plainNumber = (text: string): number | undefined =>
  (PLAIN.test(text) || NEGATIVE.test(text)) && !isLongWhole(text.trim()) ? Number(text) : undefined;

/** What formulas take of the text in a cell. Codes such as "007" stay texts, and so do amounts as people write them. */
export function readCellText(text: unknown): Value {
  if (typeof text !== 'string') return text as Value;
  if (text === '') return null;
  const first = text.charCodeAt(0);
  // Nearly all texts begin with a letter or a Chinese character.
  if (first > 122) return text;
  const number = plainNumber(text);
  if (number !== undefined) return number;
  if (text === 'null') return null;
  const flag = text.length < 6 && text.toLowerCase();
  if (flag === 'true' || flag === 'false') return flag === 'true';
  return first === 91 ? readList(text) : text;
}

function readList(text: string): Value {
  try {
    return JSON.parse(text) as Value;
  } catch {
    return text;
  }
}

/** The one value of a list that has no other, as a reference to a single cell may give it. */
export function single(value: Value): Value {
  let inner = value;
  while (isList(inner)) {
    if (inner.length > 1) return errors.value;
    inner = inner[0];
  }
  return inner;
}

/** A value where a number is due: what is empty is 0, a date its day. */
export function toNumber(value: Value): number | Error {
  if (typeof value === 'number') return value;
  if (value === null || value === undefined) return 0;
  if (typeof value === 'boolean') return Number(value);
  if (value instanceof Error) return value;
  if (typeof value !== 'string') return toNumber(single(value));
  if (value.trim() === '') return 0;
  return askedAmount(value) ?? serialOf(value) ?? errors.value;
}

/** As a formula joins it to a text. */
export function toText(value: Value): string | Error {
  if (typeof value === 'string') return value;
  if (value === null || value === undefined) return '';
  if (typeof value === 'number') return plainText(tidy(value));
  if (typeof value === 'boolean') return value ? 'TRUE' : 'FALSE';
  return value instanceof Error ? value : toText(single(value));
}

export function toFlag(value: Value): boolean | Error {
  if (typeof value === 'boolean') return value;
  const flag = typeof value === 'string' ? value.trim().toLowerCase() : undefined;
  if (flag === 'true' || flag === 'false') return flag === 'true';
  const number = toNumber(value);
  return number instanceof Error ? number : number !== 0;
}

/** For functions: an error ends them and becomes their result. */
function orThrow<Type>(value: Type | Error): Type {
  if (value instanceof Error) throw value;
  return value;
}
export const number = (value: Value): number => orThrow(toNumber(value));
export const text = (value: Value): string => orThrow(toText(value));
export const flag = (value: Value): boolean => orThrow(toFlag(value));
/** A whole number, cut and not rounded. */
export const whole = (value: Value): number => Math.trunc(tidy(number(value)));
/** The day of a date, as spreadsheets count days: 1 is the first of 1900. */
export function day(value: Value): number {
  const found = number(typeof value === 'string' ? (serialOf(value) ?? value) : value);
  if (!(found >= 0 && found <= LAST_DAY)) throw errors.num;
  return found;
}
/** 31 December 9999 */
const LAST_DAY = 2_958_465.99999;

export function date(serial: number): string {
  if (!(serial >= 0 && serial < LAST_DAY + 1)) throw errors.num;
  return dateText(serial);
}
