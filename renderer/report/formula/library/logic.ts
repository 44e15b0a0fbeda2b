/*
 * Answers the functions that turn values into flags, choose between values by them, or tell what
 * kind of value they have. Those given to `ofLists` deal with lists themselves, while those given
 * to `ofValues` are written for one value at a time. Errors travel as values that can be returned,
 * tested or replaced, but helpers may also throw them. No state is kept between calls.
 */
import { compare } from '../evaluate/operators';
import { flat, overLists } from '../lists';
import { serialOf } from '../serials';
import { errors, flag, isEmpty, isList, number, readNumber, single, type Value } from '../values';
import { type LibraryFunction, ofLists, ofValues } from './adapter';

/** The flags among values. Texts of a range are none. */
function flagsIn(args: readonly Value[]): boolean[] {
  // All flags are gathered before AND, OR or XOR looks at them, so an error anywhere wins even if
  // an earlier flag would settle the answer.
  const flags = args.flatMap((argument) => {
    const isRange = isList(argument);
    return flat(argument).flatMap((value) => {
      if (value instanceof Error) throw value;
      return isEmpty(value) || (isRange && typeof value === 'string') ? [] : [flag(value)];
    });
  });
  // Without this, AND would be true for nothing but empty cells, as `every` holds for an empty
  // list.
  if (flags.length === 0) throw errors.value;
  return flags;
}

/** Chooses between values: with a list of conditions one by one, otherwise the whole value. */
const choosing =
  (choose: LibraryFunction): LibraryFunction =>
  (condition, ...others) =>
    isList(condition) ? overLists(choose, [condition, ...others]) : choose(condition, ...others);

/**
 * A text that reads as a date counts as a number in TYPE, ISNUMBER, ISTEXT, ISNONTEXT and N alike.
 */
const isDate = (value: Value) => typeof value === 'string' && serialOf(value) !== undefined;
const isNumber = (value: Value) => typeof value === 'number' || isDate(value);

export const logic = {
  ...ofLists({
    AND: (...args) => flagsIn(args).every(Boolean),
    OR: (...args) => flagsIn(args).some(Boolean),
    // True for an odd count of true flags: three give true, two give false.
    XOR: (...args) => flagsIn(args).filter(Boolean).length % 2 === 1,
    TRUE: () => true,
    FALSE: () => false,
    NA: () => errors.na,
    IF: choosing((condition, yes, no = false) => (flag(condition) ? yes : no)),
    IFS: (...args) => {
      for (let place = 0; place < args.length; place += 2) if (flag(args[place])) return args[place + 1];
      return errors.na;
    },
    SWITCH: choosing((value, ...cases) => {
      if (value instanceof Error) return value;
      // Stops before a last case without a partner. With five cases the pairs begin at 0 and 2,
      // and the one at 4 is the default.
      for (let place = 0; place + 1 < cases.length; place += 2) {
        if (compare(value, single(cases[place])) === 0) return cases[place + 1];
      }
      return cases.length % 2 ? cases.at(-1) : errors.na;
    }),
    IFERROR: choosing((value, otherwise) => (value instanceof Error ? otherwise : value)),
    IFNA: choosing((value, otherwise) => (value === errors.na ? otherwise : value)),
    TYPE: (value) => {
      if (isList(value)) return 64;
      if (value instanceof Error) return 16;
      return typeof value === 'boolean' ? 4 : isEmpty(value) || isNumber(value) ? 1 : 2;
    },
  }),
  ...ofValues({
    NOT: (value) => !flag(value),
    ISBLANK: (value) => value === null || value === undefined,
    ISERROR: (value) => value instanceof Error,
    ISERR: (value) => value instanceof Error && value !== errors.na,
    ISNA: (value) => value === errors.na,
    ISLOGICAL: (value) => typeof value === 'boolean',
    ISNUMBER: isNumber,
    ISTEXT: (value) => typeof value === 'string' && !isDate(value),
    ISNONTEXT: (value) => typeof value !== 'string' || isDate(value),
    ISEVEN: (value) => Math.trunc(number(value)) % 2 === 0,
    // Compared with 0 and not with 1, because the remainder keeps the sign: -3.7 is cut to -3, and
    // -3 % 2 is -1.
    ISODD: (value) => Math.trunc(number(value)) % 2 !== 0,
    N: (value) => (value instanceof Error ? value : isNumber(value) || typeof value === 'boolean' ? number(value) : 0),
    T: (value) =>
      value instanceof Error || (typeof value === 'string' && readNumber(value) === undefined) ? value : '',
    'ERROR.TYPE': (value) => {
      // The order is the answer: an error's place plus one is its number, so `div0` gives 2.
      // Errors are found by identity.
      const codes = [errors.nil, errors.div0, errors.value, errors.ref, errors.name, errors.num, errors.na];
      const place = codes.indexOf(value as Error);
      return place < 0 ? errors.na : place + 1;
    },
  }),
};
