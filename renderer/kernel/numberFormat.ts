import { decimalsOf, isLongWhole, plainText, roundTo, tidy } from './numbers';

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

export interface UnitStyle {
  /** Unit code: 0 none, 1 thousand, 2 ten thousand, 3 million, 4 hundred million, 5 percent. */
  scale?: number;
  /** The texts of the units from 1 on. */
  units?: readonly string[];
  /** Of the numbers on an axis, which have one unit, the largest. */
  largest?: number;
  /** What its author takes off behind the number. */
  removed?: unknown;
}

export interface NumberStyle extends UnitStyle {
  /** A code, not a count: 0 keeps the decimals, 5 means none, codes over 10 their last digit. */
  decimal?: number;
  /** How many digits stand between two commas; 0 sets none. */
  group?: 0 | 3 | 4;
}

export const PERCENT = 5;
/** By the code of a unit. */
const DIVISORS = [1, 1e3, 1e4, 1e6, 1e8, 0.01];
/** What English has for large numbers. */
export const LETTERS = [
  { text: '', size: 1 },
  { text: 'K', size: 1e3 },
  { text: 'M', size: 1e6 },
  { text: 'B', size: 1e9 },
];

/** What authors call a unit, by its code. */
const NAMES = [[], ['千', 'K'], ['万'], ['百万', 'M'], ['亿']];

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
function sizeOf(unit: string, units: readonly string[]): number {
  const name = unit.trim();
  const place = units.indexOf(name);
  return place >= 0 ? DIVISORS[place + 1]! : Object.hasOwn(SIZES, name) ? SIZES[name]! : 1;
}

/**
 * The unit in which a number is written, and its decimals there, of which its author wants so many; nothing for all that it
 * has. No number can have "10K" behind it: in English it has the letter that fits, and three digits at least, as the decimals
 * were meant for another unit. Whoever takes the unit off says it elsewhere, as in "金额（万元）": then no other one fits.
 */
export function unitFor(
  number: number,
  { scale = 0, units = [], largest, removed }: UnitStyle,
  wanted: number | undefined,
) {
  if (NAMES[scale]?.includes(String(removed))) return { text: '', size: DIVISORS[scale]!, places: wanted };
  const text = scale === PERCENT ? '%' : (units[scale - 1] ?? '');
  if (!/^\d/.test(text)) return { text, size: text ? DIVISORS[scale]! : 1, places: wanted };
  const exact = Math.abs(number && (largest ?? number));
  // 999,999 is 1.00M.
  const reach = wanted === undefined ? exact : Number(exact.toPrecision(3));
  const unit = LETTERS.findLast(({ size }) => reach >= size) ?? LETTERS[0]!;
  if (wanted === undefined) return { ...unit, places: wanted };
  const places = Math.max(0, wanted, 2 - Math.floor(Math.log10(reach / unit.size)));
  if (unit.text && largest === undefined) return { ...unit, places };
  // The numbers of an axis may differ in the last digit that their author wants: 150.2万 is 1.502M.
  const fine = wanted + Math.round(Math.log10(unit.size / DIVISORS[scale]!));
  // 850 needs no zeros behind the point, and neither do round numbers on an axis.
  return { ...unit, places: Math.min(Math.max(places, fine), decimalsOf(roundTo(number / unit.size, 6))) };
}

/** The decimals that a code stands for; nothing where a number keeps its own. */
export const placesOf = (code = 0): number | undefined =>
  code ? (code === 5 ? 0 : code > 10 ? code % 10 : Math.max(code, 0)) : undefined;

/** Writes the number of a value in a style and keeps its unit. A value without a number stays as it is. */
export function writeNumber(value: unknown, style: NumberStyle): unknown {
  const quantity = readQuantity(value);
  if (!quantity) return value;
  let { number, unit, digits } = quantity;
  const { scale, units = [], decimal, group } = style;
  const own = scale ? sizeOf(unit, units) : 1;
  const amount = scale ? tidy(number * own) : number;
  const { text, size, places } = unitFor(amount, style, placesOf(decimal));
  // "0.05万" has no unit in English.
  const isScaled = size !== 1 || own !== 1;
  if (isScaled) {
    number = scale === PERCENT ? Math.round(amount * 1e6) / 1e4 : roundTo(amount / size, 6);
    unit = text;
  }
  if (places !== undefined) {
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
