import { isLongWhole, plainText, roundTo, tidy } from './numbers';

/** What shows of a value is its leading number, followed by its unit: "12.5万" is 12.5 and "万". */
export interface Quantity {
  number: number;
  unit: string;
  /** The number as it was written. */
  digits: string;
}

/** More digits right behind the number make it something else: "1,234", "2024-03-05", "10.0.0.1". */
const LEADING_NUMBER = /^\s*([+-]?(?:\d+(?:\.\d*)?|\.\d+)(?:e[+-]?\d+)?)(?![-/:,.\s]*\d)(.*)$/is;

export function readQuantity(value: unknown): Quantity | undefined {
  if (typeof value === 'number') {
    return Number.isFinite(value) ? { number: value, unit: '', digits: plainText(value) } : undefined;
  }
  const match = LEADING_NUMBER.exec(String(value));
  return match ? { number: Number(match[1]), unit: match[2]!, digits: match[1]! } : undefined;
}

export interface NumberStyle {
  /** Unit code: 0 none, 1 thousand, 2 ten thousand, 3 million, 4 hundred million, 5 percent; or the one that fits the number. */
  scale?: number | 'fit';
  /** The texts of the units from 1 on, and from 0 on how many ones each is, where these are others than 1 to 4. */
  units?: readonly string[];
  sizes?: readonly number[];
  /** Of numbers that stand together and have one unit, the largest. */
  largest?: number;
  /** A code, not a count: 0 keeps the decimals, 5 means none, codes over 10 their last digit. */
  decimal?: number;
  /** How many digits stand between two commas; 0 sets none. */
  group?: 0 | 3 | 4;
}

export const PERCENT = 5;
/** By the code of a unit. */
export const DIVISORS = [1, 1e3, 1e4, 1e6, 1e8];

const SIZES: Readonly<Record<string, number>> = {
  千: 1e3,
  万: 1e4,
  百万: 1e6,
  千万: 1e7,
  亿: 1e8,
  '%': 0.01,
  '％': 0.01,
};

/** What the unit behind a number makes of it: in "12.5万" each one is 10,000. */
function sizeOf(unit: string, units: readonly string[], sizes: readonly number[]): number {
  const name = unit.trim();
  const place = units.indexOf(name);
  return place >= 0 ? sizes[place + 1]! : Object.hasOwn(SIZES, name) ? SIZES[name]! : 1;
}

/** The code of the unit in which this number is written. */
export function scaleFor(number: number, { scale = 0, sizes = DIVISORS, largest = number }: NumberStyle): number {
  if (scale !== 'fit') return scale;
  if (number === 0) return 0;
  return Math.max(
    0,
    sizes.findLastIndex((size) => Math.abs(largest) >= size),
  );
}

/** Writes the number of a value in a style and keeps its unit. A value without a number stays as it is. */
export function writeNumber(value: unknown, style: NumberStyle): unknown {
  const { units = [], sizes = DIVISORS, decimal = 0, group } = style;
  const quantity = readQuantity(value);
  if (!quantity) return value;
  let { number, unit, digits } = quantity;
  const amount = style.scale ? tidy(number * sizeOf(unit, units, sizes)) : number;
  const scale = scaleFor(amount, style);
  const isScaled = scale >= 1 && scale <= PERCENT;
  if (isScaled) {
    number = scale === PERCENT ? Math.round(amount * 1e6) / 1e4 : roundTo(amount / sizes[scale]!, 6);
    unit = scale === PERCENT ? '%' : units[scale - 1]!;
  }
  if (decimal) {
    const places = decimal === 5 ? 0 : decimal > 10 ? decimal % 10 : Math.max(decimal, 0);
    digits =
      isLongWhole(digits) && typeof value === 'string' && !isScaled
        ? digits + (places ? `.${'0'.repeat(places)}` : '')
        : writeDecimals(number, places);
  } else if (isScaled) {
    digits = plainText(number);
  } else if (group === undefined || number === 0) {
    return value;
  } else if (/^-?\d+$/.test(digits)) {
    // "0012" is 12. A text may have more digits than a number can hold.
    digits = digits.replace(/^(-?)0+/, '$1');
  } else if (!digits.includes('.')) {
    digits = plainText(number);
  }
  return (group ? separateGroups(digits, group) : digits) + unit;
}

/** No number has more of them than this, whatever a stored format says. */
const MOST_DECIMALS = 20;

export function writeDecimals(value: number, wanted: number): string {
  const places = Math.min(Math.max(wanted || 0, 0), MOST_DECIMALS);
  const rounded = roundTo(value, places);
  return Math.abs(rounded) < 1e21 ? rounded.toFixed(places) : plainText(rounded);
}

/** Puts commas between the groups of digits before the point. */
export function separateGroups(digits: string, size: 3 | 4): string {
  const point = digits.indexOf('.');
  const start = digits.startsWith('-') || digits.startsWith('+') ? 1 : 0;
  let end = point < 0 ? digits.length : point;
  let separated = digits.slice(end);
  while (end - start > size) {
    separated = `,${digits.slice(end - size, end)}${separated}`;
    end -= size;
  }
  return digits.slice(0, end) + separated;
}
