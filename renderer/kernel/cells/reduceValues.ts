import { amountOf } from '../numbers';

/** One total over values that come one by one, by the name of a spreadsheet function; "SUM" for any other name. */
export function reduceValues(values: Iterable<unknown>, reducer?: string): number {
  let filled = 0;
  let count = 0;
  let sum = 0;
  let least = Number.POSITIVE_INFINITY;
  let most = Number.NEGATIVE_INFINITY;
  for (const value of values) {
    if (value !== undefined && value !== null && value !== '') filled++;
    const number = amountOf(value);
    if (number === undefined || !Number.isFinite(number)) continue;
    count++;
    sum += number;
    if (number < least) least = number;
    if (number > most) most = number;
  }
  switch (reducer?.toUpperCase()) {
    case 'COUNT':
      return count;
    case 'COUNTA':
      return filled;
    case 'AVG':
    case 'AVERAGE':
      return count && sum / count;
    case 'MIN':
      return count && least;
    case 'MAX':
      return count && most;
    default:
      return sum;
  }
}
