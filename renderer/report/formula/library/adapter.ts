import { flat, overLists, rowsOf } from '../lists';
import { dateText, serialOf, serialOfDay, utcDate } from '../serials';
import { errors, isErrorValue, isList, numberIn, single, type Value } from '../values';

export type LibraryFunction = (...args: Value[]) => Value;
type Functions<Name extends string> = Record<Name, LibraryFunction>;

const finite = (result: Value): Value => (typeof result === 'number' && !Number.isFinite(result) ? errors.num : result);

/** An error that ends a function on its way is its result. */
const guarded =
  (compute: LibraryFunction): LibraryFunction =>
  (...args) => {
    try {
      return finite(compute(...args));
    } catch (failure) {
      if (isErrorValue(failure)) return failure;
      throw failure;
    }
  };

const each = <Name extends string>(functions: Functions<Name>, wrap: (compute: LibraryFunction) => LibraryFunction) =>
  Object.fromEntries(
    Object.entries<LibraryFunction>(functions).map(([name, compute]) => [name, wrap(compute)]),
  ) as Functions<Name>;

/** Functions that take lists as they are. */
export const ofLists = <Name extends string>(functions: Functions<Name>) => each(functions, guarded);

/** Functions of single values; with lists they compute one by one. */
export const ofValues = <Name extends string>(functions: Functions<Name>) =>
  each(functions, (compute) => {
    const guard = guarded(compute);
    return (...args) => overLists(guard, args);
  });

/** Functions whose first argument is a single value, and that look for it in the others. */
export const ofFirstValue = <Name extends string>(functions: Functions<Name>) =>
  each(functions, (compute) => {
    const guard = guarded(compute);
    return (first, ...others) =>
      isList(first) ? overLists((value) => guard(value, ...others), [first]) : guard(first, ...others);
  });

/** The package's functions change the lists that they get, fail on odd values, and speak of dates in their own way. */
type PackageFunction = (...args: never[]) => unknown;

const adapted =
  (compute: PackageFunction, prepare: (args: readonly Value[]) => readonly unknown[]): LibraryFunction =>
  (...args) => {
    try {
      const failed = args.find((argument) => argument instanceof Error);
      return failed ?? readResult(compute(...(prepare(args) as never[])));
    } catch (failure) {
      return isErrorValue(failure) ? failure : errors.value;
    }
  };

function readResult(result: unknown): Value {
  if (Array.isArray(result)) return result.map(readResult);
  if (!(result instanceof Date)) return finite(result as Value);
  return dateText(serialOfDay(result.getFullYear(), result.getMonth() + 1, result.getDate()));
}

/** Some of the package's functions count up to a number, and would never reach one beyond all numbers. */
function finiteIn<Read extends Value>(value: Read): Read {
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && /\d/.test(value));
  if (isNumeric && Math.abs(Number(value)) === Number.POSITIVE_INFINITY) throw errors.num;
  return value;
}

/** A date as its day: the package reads these in every time zone alike. */
const plain = (value: Value) => (typeof value === 'string' ? (serialOf(value) ?? finiteIn(value)) : finiteIn(value));

const MOST_REPEATS = 100_000;
const MOST_DIGITS = 255;

/** Beyond that the page would stand still. The package also counts up to a number that is a text. */
function countable(value: Value, most = MOST_REPEATS): Value {
  if ((typeof value === 'number' || typeof value === 'string') && Math.abs(Number(value)) > most) throw errors.num;
  return value;
}

function localDate(value: Value): unknown {
  const serial = typeof value === 'string' ? serialOf(value) : undefined;
  if (serial === undefined) return value;
  const read = utcDate(serial);
  return new Date(read.getUTCFullYear(), read.getUTCMonth(), read.getUTCDate());
}

const numberOrDay = (value: Value) =>
  finiteIn(numberIn(value) ?? (typeof value === 'string' ? serialOf(value) : undefined));

function rejectErrors(values: readonly Value[]): readonly Value[] {
  const failed = values.find((value) => value instanceof Error);
  if (failed) throw failed;
  return values;
}

/** How the package's functions get their arguments. */
export const adapters = {
  /** Single values, and lists one by one. */
  values: (compute: PackageFunction): LibraryFunction => {
    const one = adapted(compute, (args) => args.map(plain));
    return (...args) => overLists(one, args);
  },
  /** Single values that say how often something is repeated. */
  counts: (compute: PackageFunction): LibraryFunction => {
    const one = adapted(compute, (args) => args.map((argument) => countable(plain(argument))));
    return (...args) => overLists(one, args);
  },
  /** A number, and behind it how its digits are written. */
  digits: (compute: PackageFunction): LibraryFunction => {
    const one = adapted(compute, (args) =>
      args.map((argument, place) => (place < 1 ? plain(argument) : countable(plain(argument), MOST_DIGITS))),
    );
    return (...args) => overLists(one, args);
  },
  /** Amounts, and behind the third argument how often something is repeated. */
  periods: (compute: PackageFunction): LibraryFunction => {
    const one = adapted(compute, (args) =>
      args.map((argument, place) => (place < 3 ? plain(argument) : countable(plain(argument)))),
    );
    return (...args) => overLists(one, args);
  },
  /** Single values, of which texts may be dates. */
  days: (compute: PackageFunction): LibraryFunction => {
    const one = adapted(compute, (args) => args.map(localDate));
    return (...args) => overLists(one, args);
  },
  /** Of lists only the numbers. */
  numbers: (compute: PackageFunction) =>
    adapted(compute, (args) =>
      args.map((argument) =>
        isList(argument)
          ? rejectErrors(flat(argument))
              .map(numberOrDay)
              .filter((value) => value !== undefined)
          : plain(argument),
      ),
    ),
  /** Lists of equal length, of which only the places count where all have a number. */
  pairs: (compute: PackageFunction) =>
    adapted(compute, (args) => {
      const columns = args.map((argument) =>
        isList(argument) ? rejectErrors(flat(argument)).map(numberOrDay) : undefined,
      );
      const lengths = new Set(columns.flatMap((column) => column?.length ?? []));
      if (lengths.size > 1) throw errors.na;
      const isWhole = (_: unknown, place: number) => columns.every((column) => !column || column[place] !== undefined);
      return args.map((argument, place) => columns[place]?.filter(isWhole) ?? plain(argument));
    }),
  /** Lists as rows. */
  tables: (compute: PackageFunction) =>
    adapted(compute, (args) =>
      args.map((argument, place) =>
        isList(argument) || place === 0 ? rowsOf(argument).map((row) => [...row]) : countable(argument),
      ),
    ),
  /** All values of lists, as they are. */
  lists: (compute: PackageFunction) =>
    adapted(compute, (args) => args.map((argument) => (isList(argument) ? [...flat(argument)] : argument))),
} satisfies Record<string, (compute: PackageFunction) => LibraryFunction>;

/** What an argument that may be left out gives. */
export const optional = <Read>(value: Value, read: (value: Value) => Read, otherwise: Read): Read =>
  value === undefined ? otherwise : read(single(value));
