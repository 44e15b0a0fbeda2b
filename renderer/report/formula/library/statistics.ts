/*
 * Computes spread, extremes and ranks over the values of all arguments. A `Read` decides what
 * counts as a value, so that one calculation serves both the plain functions and those ending in
 * A. Without values `mean` throws, and the functions built on it rely on that; only the extremes
 * and SUMSQ give 0 then.
 */
import { add, amountOf, tidy } from '../../../kernel/numbers';
import { flat } from '../lists';
import { errors, isEmpty, number, type Value, whole } from '../values';
import { type LibraryFunction, ofLists, optional } from './adapter';
import { numbersIn } from './aggregates';

type Read = (args: readonly Value[]) => readonly number[];

const onlyNumbers: Read = (args) => numbersIn(args).values;

/** Flags count as 1 and 0, and texts as 0. */
const allValues: Read = (args) =>
  args.flatMap((argument) =>
    flat(argument).flatMap((value) => {
      // Errors end the whole calculation, and empty values are left out instead of counting as 0,
      // which would pull a mean down.
      if (value instanceof Error) throw value;
      if (isEmpty(value)) return [];
      return typeof value === 'string' ? (amountOf(value) ?? 0) : Number(value);
    }),
  );

function mean(values: readonly number[]): number {
  if (values.length === 0) throw errors.div0;
  let sum = 0;
  for (const value of values) sum += value;
  return sum / values.length;
}

/** Of all there is, or of a sample: then one less is divided by. */
const variance =
  (read: Read, less: 0 | 1): LibraryFunction =>
  (...args) => {
    const values = read(args);
    const middle = mean(values);
    // A sample of one value would divide by zero. For 2, 4, 4, 4, 5, 5, 7, 9 the squares add up to
    // 32, which gives 32 / 8 = 4, or 32 / 7 for a sample.
    if (values.length <= less) throw errors.div0;
    let sum = 0;
    for (const value of values) sum += (value - middle) ** 2;
    return sum / (values.length - less);
  };

const deviation =
  (read: Read, less: 0 | 1): LibraryFunction =>
  (...args) =>
    Math.sqrt(number(variance(read, less)(...args)));

const extreme =
  (isBefore: (one: number, other: number) => boolean): LibraryFunction =>
  (...args) => {
    let found: number | undefined;
    for (const value of allValues(args)) if (found === undefined || isBefore(value, found)) found = value;
    return found ?? 0;
  };

/** The share of the values below one, which may lie between two of them. `ends` counts what lies outside the list. */
const percentRank =
  (ends: 0 | 1): LibraryFunction =>
  (list, wanted, digits) => {
    const sorted = [...onlyNumbers([list])].sort((one, other) => one - other);
    const value = number(wanted);
    // The number of values below the wanted one, which is also the index of the first that isn't
    // below it.
    const place = sorted.findLastIndex((known) => known < value) + 1;
    const next = sorted[place];
    // Beyond the largest value there is no next one, and below the smallest there is nothing to
    // measure from.
    if (next === undefined || (next !== value && place === 0)) throw errors.na;
    const before = sorted[place - 1] ?? next;
    // In 1, 2, 3, 4 the value 2.5 has place 2 and lies at 1 + 0.5 = 1.5, which gives 1.5 / 3
    // without the ends and 2.5 / 5 with them.
    const between = next === value ? place : place - 1 + (value - before) / (next - before);
    const factor = 10 ** optional(digits, whole, 3);
    // Further digits are cut, not rounded: 2 / 3 becomes 0.666.
    return Math.floor(tidy(((between + ends) / (sorted.length - 1 + 2 * ends)) * factor)) / factor;
  };

export const statistics = ofLists({
  'VAR.S': variance(onlyNumbers, 1),
  'VAR.P': variance(onlyNumbers, 0),
  VARA: variance(allValues, 1),
  VARPA: variance(allValues, 0),
  'STDEV.S': deviation(onlyNumbers, 1),
  'STDEV.P': deviation(onlyNumbers, 0),
  STDEVA: deviation(allValues, 1),
  STDEVPA: deviation(allValues, 0),
  AVERAGEA: (...args) => mean(allValues(args)),
  MAXA: extreme((one, other) => one > other),
  MINA: extreme((one, other) => one < other),
  'PERCENTRANK.INC': percentRank(0),
  'PERCENTRANK.EXC': percentRank(1),
  AVEDEV: (...args) => {
    const values = onlyNumbers(args);
    const middle = mean(values);
    return mean(values.map((value) => Math.abs(value - middle)));
  },
  DEVSQ: (...args) => {
    const values = onlyNumbers(args);
    // The variance times the count gives back the sum of squares. Without values the answer is
    // another error than the one `mean` throws.
    return values.length ? number(variance(onlyNumbers, 0)(...args)) * values.length : errors.num;
  },
  SUMSQ: (...args) => onlyNumbers(args).reduce((sum, value) => add(sum, value ** 2), 0),
});
