/*
 * Makes the rounding functions of formulas in two ways: `cut` works on the size of a number and
 * puts the sign back afterwards, while `multiple` counts steps, so that signs decide the
 * direction. Quotients and products pass through `tidy` before they are cut, since 2.3 * 100 gives
 * 229.99999999999997 and would otherwise lose a whole unit. `byStep` prepares a pair of opposite
 * directions for the functions with a mode.
 */
import { add, roundTo, tidy } from '../../../kernel/numbers';
import { errors, number, type Value, whole } from '../values';
import { ofValues, optional } from './adapter';

/** Cuts a number behind some places; the last digits of binary arithmetic don't count. */
function cut(value: Value, places: Value, cutSize: (size: number) => number): number {
  const [given, digits] = [number(value), optional(places, whole, 0)];
  // The factor stays a whole power of ten, as 0.01 has no exact binary form. With -2 places 1234
  // becomes 12.34, which ROUNDUP lifts to 13 and so to 1300.
  const factor = 10 ** Math.abs(digits);
  const scaled = digits < 0 ? Math.abs(given) / factor : Math.abs(given) * factor;
  const size = cutSize(tidy(scaled));
  return tidy(Math.sign(given) * (digits < 0 ? size * factor : size / factor));
}

/** The multiple of a step next to a number. */
function multiple(value: number, step: number, choose: (count: number) => number): number {
  if (step === 0) return 0;
  // Two negatives give a positive count, so CEILING of -7 by -2 goes from 3.5 to 4 and ends at -8,
  // away from zero.
  if (value > 0 && step < 0) throw errors.num;
  return tidy(choose(tidy(value / step)) * step);
}

/** The same for steps without a sign; a mode other than 0 turns the direction round for negative numbers. */
const byStep =
  (choose: (count: number) => number, opposite: (count: number) => number) =>
  (value: Value, step: Value, mode: Value): number => {
    const given = number(value);
    // By 2, -7 goes up to -6 without a mode and to -8 with one.
    const isTurned = given < 0 && number(mode) !== 0;
    return multiple(given, Math.abs(optional(step, number, 1)), isTurned ? opposite : choose);
  };

const upwards = byStep(Math.ceil, Math.floor);
const downwards = byStep(Math.floor, Math.ceil);
const ceiling = (value: Value, step: Value) => upwards(value, step, 0);

export const rounding = ofValues({
  ROUND: (value, places) => roundTo(tidy(number(value)), optional(places, whole, 0)),
  ROUNDUP: (value, places) => cut(value, places, Math.ceil),
  ROUNDDOWN: (value, places) => cut(value, places, Math.floor),
  TRUNC: (value, places) => cut(value, places, Math.floor),
  INT: (value) => Math.floor(tidy(number(value))),
  CEILING: (value, step) => multiple(number(value), optional(step, number, 1), Math.ceil),
  FLOOR: (value, step) => multiple(number(value), optional(step, number, 1), Math.floor),
  'CEILING.MATH': upwards,
  'FLOOR.MATH': downwards,
  'CEILING.PRECISE': ceiling,
  'ISO.CEILING': ceiling,
  'FLOOR.PRECISE': (value, step) => downwards(value, step, 0),
  MROUND: (value, step) => {
    const [given, size] = [number(value), number(step)];
    if (given * size < 0) throw errors.num;
    return multiple(given, size, (count) => roundTo(count, 0));
  },
  MOD: (value, divisor) => {
    const [given, size] = [number(value), number(divisor)];
    if (size === 0) throw errors.div0;
    // Rounding the quotient down gives the result the sign of the divisor: -7 by 3 is -7 + 9 = 2,
    // and 7 by -3 is 7 - 9 = -2.
    return add(given, -size * Math.floor(tidy(given / size)));
  },
});
