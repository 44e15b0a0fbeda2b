/** The functions that formulas call as `$fn.SUM(…)`; the formula editor of the designer lists them. */
import { formatDate, readDate } from '../../../kernel/dates';
import { amountOf, askedAmount, remainder, roundTo, sumOf, tidy } from '../../../kernel/numbers';
import { type Callable, checkGiven, joinTexts, toText } from '../../../kernel/script/members';

export interface FormulaFunction {
  name: string;
  group: 'number' | 'logic' | 'text' | 'date';
  /** As it is written in a formula. */
  example: string;
  run: Callable;
}

/**
 * Lists count by their entries, and a written amount as its number; what is no number is left out. Of a single value a number
 * is asked for, so that the "08" of "08:30" is 8; in a list it is a code.
 */
const numbersOf = (values: readonly unknown[]): number[] =>
  values
    .flatMap((value) =>
      Array.isArray(value) ? value.flat(Number.POSITIVE_INFINITY).map(amountOf) : askedAmount(value),
    )
    .filter((number) => number !== undefined && Number.isFinite(number)) as number[];

const numberOf = (value: unknown): number => numbersOf([value])[0] ?? 0;
const sum = (values: readonly unknown[]): number => sumOf(numbersOf(values));
/** As in a spreadsheet, 0 where there is no number. */
function extreme(values: readonly unknown[], choose: (one: number, other: number) => number): number {
  const [first = 0, ...others] = numbersOf(values);
  return others.reduce((chosen, value) => choose(chosen, value), first);
}

/** Its characters as people see them: an emoji is one. */
const charactersOf = (value: unknown): string[] =>
  Array.from(new Intl.Segmenter().segment(toText(value)), ({ segment }) => segment);
const lastOf = (characters: string[], count: number) => characters.slice(Math.max(characters.length - count, 0));
const isBlank = (value: unknown): boolean =>
  Array.isArray(value) ? value.every(isBlank) : toText(value).trim() === '';

const DAY = 'yyyy-MM-dd';
const MOMENT = 'yyyy-MM-dd HH:mm:ss';
const dateOf = (value: unknown): Date | undefined => readDate(value)?.date;

/** Whole days from one date to another, whatever the clocks did meanwhile. */
function daysBetween(from: Date, to: Date): number {
  const day = (date: Date) => Date.UTC(date.getFullYear(), date.getMonth(), date.getDate());
  return Math.round((day(to) - day(from)) / 86_400_000);
}

function addDays(value: unknown, count: unknown): string | undefined {
  const written = readDate(value);
  if (!written) return undefined;
  const date = new Date(written.date);
  date.setDate(date.getDate() + numberOf(count));
  return formatDate(date, written.precision === 'time' ? MOMENT : DAY);
}

const table: readonly [FormulaFunction['group'], string, Callable][] = [
  ['number', 'SUM(a, b)', (...values) => sum(values)],
  ['number', 'AVERAGE(a, b)', (...values) => sum(values) / (numbersOf(values).length || 1)],
  ['number', 'MIN(a, b)', (...values) => extreme(values, Math.min)],
  ['number', 'MAX(a, b)', (...values) => extreme(values, Math.max)],
  ['number', 'COUNT(a, b)', (...values) => numbersOf(values).length],
  ['number', 'ROUND(a, 2)', (value, places = 0) => roundTo(tidy(numberOf(value)), numberOf(places))],
  ['number', 'INT(a)', (value) => Math.floor(numberOf(value))],
  ['number', 'ABS(a)', (value) => Math.abs(numberOf(value))],
  // As in a spreadsheet: the sign is that of the divisor.
  ['number', 'MOD(a, b)', (value, by) => remainder(numberOf(value), numberOf(by), Math.floor)],
  ['logic', 'IF(a > 0, b, c)', (test, then, otherwise) => (test ? then : otherwise)],
  ['logic', 'AND(a, b)', (...values) => values.flat().every(Boolean)],
  ['logic', 'OR(a, b)', (...values) => values.flat().some(Boolean)],
  ['logic', 'NOT(a)', (value) => !value],
  ['logic', 'ISBLANK(a)', (value) => isBlank(value)],
  ['text', 'CONCAT(a, b)', (...values) => joinTexts(values.flat(), '')],
  [
    'text',
    'LEFT(a, 2)',
    (text, count = 1) =>
      charactersOf(text)
        .slice(0, Math.max(numberOf(count), 0))
        .join(''),
  ],
  ['text', 'RIGHT(a, 2)', (text, count = 1) => lastOf(charactersOf(text), numberOf(count)).join('')],
  [
    'text',
    'MID(a, 1, 2)',
    (text, from, count) => {
      const start = Math.max(numberOf(from) - 1, 0);
      return charactersOf(text)
        .slice(start, start + Math.max(numberOf(count), 0))
        .join('');
    },
  ],
  ['text', 'LEN(a)', (text) => charactersOf(text).length],
  ['text', 'TRIM(a)', (text) => toText(text).trim()],
  ['text', 'UPPER(a)', (text) => toText(text).toUpperCase()],
  ['text', 'LOWER(a)', (text) => toText(text).toLowerCase()],
  ['date', 'TODAY()', () => formatDate(new Date(), DAY)],
  ['date', 'NOW()', () => formatDate(new Date(), MOMENT)],
  ['date', 'YEAR(a)', (date) => dateOf(date)?.getFullYear()],
  ['date', 'MONTH(a)', (date) => dateOf(date) && dateOf(date)!.getMonth() + 1],
  ['date', 'DAY(a)', (date) => dateOf(date)?.getDate()],
  [
    'date',
    'DAYS(b, a)',
    (end, start) => {
      const [from, to] = [dateOf(start), dateOf(end)];
      return from && to && daysBetween(from, to);
    },
  ],
  ['date', 'ADDDAYS(a, 7)', addDays],
];

/** Their descriptions are the texts `fn.SUM` and so on of the renderer. */
export const formulaFunctions: readonly FormulaFunction[] = table.map(([group, example, run]) => ({
  name: example.slice(0, example.indexOf('(')),
  group,
  example,
  run,
}));

export const functionLibrary: Readonly<Record<string, Callable>> = Object.fromEntries(
  formulaFunctions.map(({ name, run }) => [
    name,
    (...values: unknown[]) => {
      checkGiven(values);
      return run(...values);
    },
  ]),
);
