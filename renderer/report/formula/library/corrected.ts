/*
 * Mends and completes the function library, mostly by sending a call on to another function under
 * a different name, with arguments added or reordered. `as` looks its target up in `packaged` only
 * when the call comes, whereas the entries of `aggregates` and `statistics` are read while this
 * module loads, so those two must be ready first. XNPV and XIRR are computed here: both turn
 * amounts and dates into payments, and XIRR searches for the rate at which `presentValue` becomes
 * zero.
 */
import { flat } from '../lists';
import { day, errors, isErrorValue, number, text, type Value, whole } from '../values';
import { type LibraryFunction, ofLists, ofValues } from './adapter';
import { aggregates } from './aggregates';
import { packaged } from './packaged';
import { statistics } from './statistics';

/** Functions that the package lacks or computes wrongly, made of those that are right. */

/** A call of another function, with some of its arguments given. */
const as =
  (name: string, ...last: Value[]): LibraryFunction =>
  (...args) =>
    packaged[name]!(...args, ...last);

const numbersOf = (list: Value) => flat(list).map(number);

interface Payment {
  amount: number;
  years: number;
}

function paymentsOf(amounts: Value, dates: Value): Payment[] {
  const days = flat(dates).map(day);
  // Years count from the first date given, which need not be the earliest; a payment 365 days
  // after it stands at 1, one before it is negative.
  const payments = numbersOf(amounts).map((amount, place) => ({ amount, years: (days[place]! - days[0]!) / 365 }));
  // Lists of unequal length would leave payments without a date, so they fail, as do empty ones.
  if (payments.length !== days.length || payments.length === 0) throw errors.num;
  return payments;
}

const presentValue = (rate: number, payments: readonly Payment[]) =>
  payments.reduce((sum, { amount, years }) => sum + amount / (1 + rate) ** years, 0);

/**
 * Near a rate of 1,000,000 neighbouring doubles lie further apart than 1e-12, so the width test
 * alone might never end the search.
 */
const MAX_STEPS = 200;

/** The rate at which payments come to nothing. It lies between one that is too low and one that is too high. */
function internalRate(payments: readonly Payment[]): number {
  // At -1 itself `presentValue` would divide by zero.
  let low = -0.999_999;
  let high = 1;
  // A positive product means that both ends have the same sign and no root is enclosed yet. The
  // upper end doubles from 1 to at most 1,048,576.
  while (high < 1e6 && presentValue(low, payments) * presentValue(high, payments) > 0) high *= 2;
  // Payments that are all positive, for example, never change sign and have no rate.
  if (presentValue(low, payments) * presentValue(high, payments) > 0) throw errors.num;
  for (let step = 0; step < MAX_STEPS && high - low > 1e-12; step++) {
    const middle = (low + high) / 2;
    // The sign changes in the lower half, or the middle is itself a root; either way the root
    // stays between the two ends.
    if (presentValue(low, payments) * presentValue(middle, payments) <= 0) high = middle;
    else low = middle;
  }
  return (low + high) / 2;
}

/** By the numbers of SUBTOTAL and AGGREGATE. */
const reducers: readonly LibraryFunction[] = [
  aggregates.AVERAGE,
  aggregates.COUNT,
  aggregates.COUNTA,
  aggregates.MAX,
  aggregates.MIN,
  aggregates.PRODUCT,
  statistics['STDEV.S'],
  statistics['STDEV.P'],
  aggregates.SUM,
  statistics['VAR.S'],
  statistics['VAR.P'],
  aggregates.MEDIAN,
  as('MODE.SNGL'),
  aggregates.LARGE,
  aggregates.SMALL,
  as('PERCENTILE.INC'),
  as('QUARTILE.INC'),
  as('PERCENTILE.EXC'),
  as('QUARTILE.EXC'),
];

/** Options of AGGREGATE that pass over errors. */
const WITHOUT_ERRORS = [2, 3, 6, 7];

/**
 * Checked before a table is built, as its size comes straight from the formula.
 */
const MOST_CELLS = 1_000_000;

export const corrected: Record<string, LibraryFunction> = {
  ...ofLists({
    // Codes from 101 on choose the same reducers: 109 % 100 - 1 is 8, the place of SUM. The slice
    // keeps out MEDIAN and what follows, which only AGGREGATE may choose.
    SUBTOTAL: (code, ...lists) => (reducers.slice(0, 11)[(whole(code) % 100) - 1] ?? (() => errors.value))(...lists),
    AGGREGATE: (code, option, list, ...others) => {
      const passesErrors = WITHOUT_ERRORS.includes(whole(option));
      // Errors must go before the reducer sees the list; with other options the list is handed
      // over as it is.
      const values = passesErrors ? flat(list).filter((value) => !isErrorValue(value)) : list;
      return (reducers[whole(code) - 1] ?? (() => errors.value))(values, ...others);
    },
    // The package takes them the other way round.
    ATAN2: (x, y) => {
      // Math.atan2(0, 0) would give 0 instead of an error.
      if (number(x) === 0 && number(y) === 0) throw errors.div0;
      return Math.atan2(number(y), number(x));
    },
    MUNIT: (size) => {
      const count = whole(size);
      if (count < 1 || count > 1000) throw errors.num;
      const lines = Array.from({ length: count }, (_, place) => place);
      return lines.map((row) => lines.map((column) => Number(row === column)));
    },
    EXPAND: (table, rows, columns, ...pad) => {
      // A size left out counts as 1 here.
      if (Number(rows ?? 1) * Number(columns ?? 1) > MOST_CELLS) throw errors.num;
      return as('EXPAND')(table, rows, columns, ...pad);
    },
    XNPV: (rate, amounts, dates) => presentValue(number(rate), paymentsOf(amounts, dates)),
    XIRR: (amounts, dates) => internalRate(paymentsOf(amounts, dates)),
  }),
  ...ofValues({
    DEC2HEX: (...args) => upperCase(as('DEC2HEX')(...args)),
    BIN2HEX: (...args) => upperCase(as('BIN2HEX')(...args)),
    OCT2HEX: (...args) => upperCase(as('OCT2HEX')(...args)),
    BASE: (...args) => upperCase(as('BASE')(...args)),
    // 3999 is the largest number that is passed on.
    ROMAN: (value, ...form) => (whole(value) > 3999 ? errors.value : as('ROMAN')(value, ...form)),
    // The older names of distributions count from the other side, or always add up.
    CHIDIST: as('CHISQ.DIST.RT'),
    CHIINV: as('CHISQ.INV.RT'),
    FDIST: as('F.DIST.RT'),
    FINV: as('F.INV.RT'),
    NORMSDIST: as('NORM.S.DIST', true),
    LOGNORMDIST: as('LOGNORM.DIST', true),
    NEGBINOMDIST: as('NEGBINOM.DIST', false),
    HYPGEOMDIST: as('HYPGEOM.DIST', false),
    // The flag belongs before the bounds, and `as` could only add it after them.
    BETADIST: (x, alpha, beta, ...bounds) => as('BETA.DIST')(x, alpha, beta, true, ...bounds),
    // Any number of tails but 2 gives the right tail alone.
    TDIST: (x, freedom, tails) => as(number(tails) === 2 ? 'T.DIST.2T' : 'T.DIST.RT')(x, freedom),
    TINV: as('T.INV.2T'),
    BETAINV: as('BETA.INV'),
    BINOMDIST: as('BINOM.DIST'),
    CONFIDENCE: as('CONFIDENCE.NORM'),
    CRITBINOM: as('BINOM.INV'),
    EXPONDIST: as('EXPON.DIST'),
    GAMMADIST: as('GAMMA.DIST'),
    GAMMAINV: as('GAMMA.INV'),
    LOGINV: as('LOGNORM.INV'),
    NORMDIST: as('NORM.DIST'),
    NORMINV: as('NORM.INV'),
    NORMSINV: as('NORM.S.INV'),
    POISSON: as('POISSON.DIST'),
    WEIBULL: as('WEIBULL.DIST'),
  }),
  CHITEST: as('CHISQ.TEST'),
  COVAR: as('COVARIANCE.P'),
  FTEST: as('F.TEST'),
  MODE: as('MODE.SNGL'),
  PERCENTILE: as('PERCENTILE.INC'),
  PERCENTRANK: statistics['PERCENTRANK.INC'],
  QUARTILE: as('QUARTILE.INC'),
  STDEV: statistics['STDEV.S'],
  STDEVP: statistics['STDEV.P'],
  TTEST: as('T.TEST'),
  VAR: statistics['VAR.S'],
  VARP: statistics['VAR.P'],
  ZTEST: as('Z.TEST'),
};

/**
 * Errors pass through unchanged instead of becoming text.
 */
const upperCase = (value: Value) => (value instanceof Error ? value : text(value).toUpperCase());
