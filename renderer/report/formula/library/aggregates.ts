/*
 * Computes sums, counts, extremes, ranks and products over lists and single values. One group of
 * functions reads Totals, gathered in one pass with numbers and dates apart; the other, such as
 * MEDIAN and RANK, needs the values themselves and takes them from numbersIn, mostly sorted. Work
 * on a list goes through perList, and its result is only read or merged into a fresh object.
 * Errors are thrown here, and the guard of ofLists turns them into results.
 */
import { sortedIndex, sortedLastIndex } from 'lodash';
import { amountOf, tidy } from '../../../kernel/numbers';
import { flat, perList } from '../lists';
import { serialOf } from '../serials';
import { date, errors, isEmpty, isList, number, type Value, whole } from '../values';
import { type LibraryFunction, ofLists } from './adapter';

/** What one pass over values finds. */
class Tally {
  count = 0;
  sum = 0;
  /** The sum of all sizes: beside it a rest of binary arithmetic is nothing. */
  size = 0;
  /**
   * Starting at the infinities lets the first value replace both. With a count of 0 they mean
   * nothing, so MIN and MAX answer 0 then.
   */
  least = Number.POSITIVE_INFINITY;
  most = Number.NEGATIVE_INFINITY;

  add(value: number): void {
    this.count++;
    this.sum += value;
    this.size += Math.abs(value);
    if (value < this.least) this.least = value;
    if (value > this.most) this.most = value;
  }

  merge({ count, sum, size, least, most }: Tally): void {
    this.count += count;
    this.sum += sum;
    this.size += size;
    this.least = Math.min(this.least, least);
    this.most = Math.max(this.most, most);
  }

  /**
   * In binary 0.1 + 0.2 - 0.3 leaves about 5.6e-17. The size is 0.6, so anything below 6e-16
   * counts as 0.
   */
  get total(): number {
    return Math.abs(this.sum) < this.size * 1e-15 ? 0 : this.sum;
  }
}

class Totals {
  numbers = new Tally();
  dates = new Tally();
  /**
   * Whatever isn't empty, including errors and words; length counts the empty ones as well, and
   * COUNTBLANK is the difference.
   */
  filled = 0;
  length = 0;
  /**
   * The first error met; later ones don't replace it.
   */
  error: Error | undefined;

  /** Flags count where they are written as an argument, not in a range. */
  add(value: Value, isArgument: boolean): void {
    this.length++;
    if (typeof value === 'number') {
      this.filled++;
      this.numbers.add(value);
      return;
    }
    if (isEmpty(value)) return;
    this.filled++;
    if (typeof value === 'string') this.addText(value);
    else if (value instanceof Error) this.error ??= value;
    else if (isArgument) this.numbers.add(Number(value));
  }

  /**
   * Numbers go before dates, and words add to neither. Code 57 is the digit 9, so a text that
   * starts with a character beyond it isn't tried as a date.
   */
  private addText(value: string): void {
    const spelt = amountOf(value);
    if (spelt !== undefined) {
      this.numbers.add(spelt);
      return;
    }
    // Words are no dates.
    const day = value.charCodeAt(0) > 57 ? undefined : serialOf(value);
    if (day !== undefined) this.dates.add(day);
  }

  merge(other: Totals): void {
    this.numbers.merge(other.numbers);
    this.dates.merge(other.dates);
    this.filled += other.filled;
    this.length += other.length;
    this.error ??= other.error;
  }
}

/**
 * Goes down into nested lists, and passes false so that flags in them count as filled but not as
 * numbers.
 */
const totalsOfList = perList((list) => {
  const totals = new Totals();
  const add = (values: readonly Value[]) => {
    for (const value of values) {
      if (isList(value)) add(value);
      else totals.add(value, false);
    }
  };
  add(list);
  return totals;
});

function totalsOf(args: readonly Value[]): Totals {
  const [first] = args;
  if (args.length === 1 && isList(first)) return totalsOfList(first);
  // Lists are merged into this new object in the order of the arguments, which keeps the first
  // error first.
  const totals = new Totals();
  for (const argument of args) {
    if (isList(argument)) totals.merge(totalsOfList(argument));
    else totals.add(argument, true);
  }
  return totals;
}

/** Totals of numbers; where there are only dates, they are dates, too. */
const ofTotals =
  (read: (tally: Tally) => number): LibraryFunction =>
  (...args) => {
    const { numbers, dates, error } = totalsOf(args);
    if (error) throw error;
    // Dates matter only without any number: beside a single number they are left out of the
    // result.
    return numbers.count === 0 && dates.count > 0 ? date(read(dates)) : read(numbers);
  };

const average = ofTotals(({ count, total }) => (count ? total / count : 0));

/** The numbers of lists and single values; where there are only dates, their days. */
export function numbersIn(args: readonly Value[]): { values: number[]; isDate: boolean } {
  // Flags and empty values are skipped, also as written arguments, where Totals would count a flag
  // as 1 or 0.
  const numbers: number[] = [];
  const days: number[] = [];
  for (const value of args.flatMap(flat)) {
    if (value instanceof Error) throw value;
    const found = typeof value === 'string' ? amountOf(value) : value;
    const day = found === undefined && typeof value === 'string' ? serialOf(value) : undefined;
    if (typeof found === 'number') numbers.push(found);
    else if (day !== undefined) days.push(day);
  }
  return numbers.length > 0 ? { values: numbers, isDate: false } : { values: days, isDate: days.length > 0 };
}

function sorted(args: readonly Value[]) {
  const { values, isDate } = numbersIn(args);
  // Without a comparison, sort would order by text and put 10 before 9. Sorting in place is fine,
  // as numbersIn makes a new array each time.
  return { values: values.sort((one, other) => one - other), isDate };
}

/** The ranks of a long list ask for the same numbers in each row. */
const sortedList = perList((list) => sorted([list]));
const sortedIn = (value: Value) => (isList(value) ? sortedList(value) : sorted([value]));

/** A function of the sorted numbers, or dates. */
const ofSorted =
  (choose: (numbers: readonly number[], k: number) => number | undefined, hasPlace = true): LibraryFunction =>
  (...args) => {
    // With a place, the first argument holds the values and the second is k; without one, all
    // arguments are values.
    const { values, isDate } = args.length === 1 || hasPlace ? sortedIn(args[0]) : sorted(args);
    const found = choose(values, hasPlace ? whole(args[1]) : 0);
    // A k outside the list finds nothing: of three numbers, LARGE with 0 reads index 3 and with 4
    // reads index -1.
    if (found === undefined) throw errors.num;
    return isDate ? date(found) : found;
  };

function median(numbers: readonly number[]): number | undefined {
  // Of four numbers the middle is 2, so those at 1 and 2 are averaged; of three it is 1.5, rounded
  // down to 1. No numbers give undefined, which becomes an error.
  const middle = numbers.length / 2;
  return numbers.length % 2
    ? numbers[Math.floor(middle)]
    : numbers.length
      ? (numbers[middle - 1]! + numbers[middle]!) / 2
      : undefined;
}

/** The place of a value among others, the largest first; in ascending order for any order but 0. */
function rank([value, list, order]: readonly Value[], ofEqual: (first: number, count: number) => number): number {
  const { values } = sortedIn(list);
  const own = number(value);
  // In 10, 20, 20, 30 the value 20 has first 1 and end 3. Descending it ranks 4 - 3 + 1 = 2, and
  // RANK.AVG makes 2.5 of it. Equal bounds mean that the value isn't in the list.
  const first = sortedIndex(values, own);
  const end = sortedLastIndex(values, own);
  if (first === end) throw errors.na;
  return ofEqual((number(order) ? first : values.length - end) + 1, end - first);
}

const firstOfEqual = (first: number) => first;

export const aggregates = ofLists({
  // Unlike the functions of ofTotals it gives no date: dates alone add up to 0.
  SUM: (...args) => {
    const { numbers, error } = totalsOf(args);
    if (error) throw error;
    return numbers.total;
  },
  AVERAGE: average,
  AVG: average,
  MIN: ofTotals(({ count, least }) => (count ? least : 0)),
  MAX: ofTotals(({ count, most }) => (count ? most : 0)),
  // Errors in the values don't end the count; they just aren't counted.
  COUNT: (...args) => {
    const { numbers, dates } = totalsOf(args);
    return numbers.count + dates.count;
  },
  COUNTA: (...args) => totalsOf(args).filled,
  COUNTBLANK: (...args) => {
    const { length, filled } = totalsOf(args);
    return length - filled;
  },
  PRODUCT: (...args) => {
    const { values } = numbersIn(args);
    // Reduce has no start value here and would throw on an empty array.
    return values.length ? tidy(values.reduce((product, value) => product * value)) : 0;
  },
  MEDIAN: ofSorted(median, false),
  LARGE: ofSorted((numbers, k) => numbers[numbers.length - k]),
  SMALL: ofSorted((numbers, k) => numbers[k - 1]),
  RANK: (...args) => rank(args, firstOfEqual),
  'RANK.EQ': (...args) => rank(args, firstOfEqual),
  'RANK.AVG': (...args) => rank(args, (first, count) => first + (count - 1) / 2),
  SUMPRODUCT: (...args) => {
    const lists = args.map(flat);
    const [first] = lists;
    // Places are multiplied across the lists, so all must be equally long.
    if (!first || lists.some((list) => list.length !== first.length)) throw errors.value;
    // What is no number counts as 0 and cancels its place: 2, 3 times 4, "x" is 8 + 0.
    const factor = (value: Value): number => {
      if (typeof value === 'number') return value;
      if (value instanceof Error) throw value;
      return typeof value === 'string' ? (amountOf(value) ?? 0) : 0;
    };
    let sum = 0;
    for (let place = 0; place < first.length; place++) {
      let product = 1;
      for (const list of lists) product *= factor(list[place]);
      sum += product;
    }
    return sum;
  },
});
