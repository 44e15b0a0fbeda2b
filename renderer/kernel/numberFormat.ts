import { plainText, roundTo } from './numbers';

/** What shows of a value is its leading number, followed by its unit: "12.5万" is 12.5 and "万". */
interface Quantity {
  number: number;
  unit: string;
}

export function readQuantity(value: unknown): Quantity | undefined {
  if (typeof value === 'number') return Number.isNaN(value) ? undefined : { number: value, unit: '' };
  const match = /^\s*([+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?)(.*)$/is.exec(String(value));
  return match ? { number: Number(match[1]), unit: match[2]! } : undefined;
}

/** Puts a comma between groups of digits; 0 groups nothing. Values without a number, and zero, stay as they are. */
export function groupDigits(value: unknown, size: 0 | 3 | 4): unknown {
  const quantity = readQuantity(value);
  if (!quantity || quantity.number === 0) return value;
  const separate = (digits: string) =>
    size === 0 ? digits : digits.replace(new RegExp(`\\d(?=(?:\\d{${size}})+$)`, 'g'), '$&,');
  const text = typeof value === 'number' ? plainText(value) : String(value);
  const point = text.indexOf('.');
  // A text with a point is kept as written: its decimals may end in zeros.
  if (point >= 0) return separate(text.slice(0, point)) + text.slice(point);
  return separate(plainText(quantity.number)) + quantity.unit;
}

const DIVISORS = [1e3, 1e4, 1e6, 1e8];
export const PERCENT = 5;

/**
 * Scales by unit code: 1 thousand, 2 ten thousand, 3 million, 4 hundred million, 5 percent. The first four take their
 * text from `units`. Gives nothing for another code and for a value without a number.
 */
export function scaleNumber(
  value: unknown,
  code: number,
  units: readonly string[],
): { num: number; unit: string } | undefined {
  const quantity = readQuantity(value);
  if (!quantity) return undefined;
  if (code === PERCENT) return { num: Math.round(quantity.number * 1e6) / 1e4, unit: '%' };
  const divisor = DIVISORS[code - 1];
  return divisor === undefined ? undefined : { num: roundTo(quantity.number / divisor, 6), unit: units[code - 1]! };
}

/**
 * Writes a value with the decimals of a code, its unit kept. Code 5 means none and codes over 10 their last digit,
 * since 0 stands for "as it comes".
 */
export function fixDecimals(value: unknown, code: number): unknown {
  const quantity = readQuantity(value);
  if (!quantity || !code) return value;
  const places = code === 5 ? 0 : code > 10 ? code % 10 : code;
  return writeDecimals(quantity.number, places) + quantity.unit;
}

export function writeDecimals(value: number, places: number): string {
  const rounded = roundTo(value, places);
  return Math.abs(rounded) < 1e21 ? rounded.toFixed(places) : plainText(rounded);
}
