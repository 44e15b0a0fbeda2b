/** A number as digits with a sign and a point, never with an exponent. */
export function plainText(value: number): string {
  const text = String(value);
  if (!text.includes('e')) return text;
  const match = /^(-?)(\d)(?:\.(\d+))?e([+-]\d+)$/.exec(text);
  if (!match) return text;
  const [, sign, first, rest = '', exponent] = match;
  const point = 1 + Number(exponent);
  const digits = `${first}${rest}`;
  if (point <= 0) return `${sign}0.${'0'.repeat(-point)}${digits}`;
  return `${sign}${digits.padEnd(point, '0')}`;
}

const LONG_WHOLE = /^[+-]?\d{16,}$/;

/** Whether a text has more digits than a number holds, as ids and card numbers do: it stays the text that it is. */
export const isLongWhole = (text: string): boolean => LONG_WHOLE.test(text);

/** Thousands, all parted by the same sign. */
const GROUPED = /^-?\d{1,3}([, ])\d{3}(?:\1\d{3})*(?:\.\d*)?$/;
const PLAIN = /^-?(?:\d+(?:\.\d*)?|\.\d+)(?:e[-+]?\d+)?$/i;

/**
 * What people type or paste for a number, in the digits of a program: "１２。５" is 12.5, "¥1,234" is 1234. Nothing for
 * "12,5", which may be 12.5 or the beginning of 12,500, and for whatever else is no number.
 */
export function typedNumber(text: string): string | undefined {
  const plain = text
    .normalize('NFKC')
    .replace(/。/g, '.')
    .replace(/−/g, '-')
    .trim()
    .replace(/^\+/, '')
    .replace(/^(-?)\s*[¥$€£]\s*/, '$1');
  const digits = GROUPED.test(plain) ? plain.replace(/[, ]/g, '') : plain;
  return PLAIN.test(digits) ? digits : undefined;
}

/** How databases and programs write numbers: most texts need no closer look. */
const WRITTEN = /^-?(?:0|[1-9]\d{0,14})(?:\.\d+)?$/;

/**
 * The number that a value stands for wherever somebody computes or compares: 12.5, "1,399.48", "￥1001" or "12%", which is
 * 0.12. Nothing for texts, dates and what is empty, and for codes, which begin with zeros or have more digits than a
 * number holds.
 */
export function amountOf(value: unknown): number | undefined {
  if (typeof value === 'number') return Number.isNaN(value) ? undefined : value;
  return typeof value === 'string' ? readAmount(value, false) : undefined;
}

/** The same where somebody has asked for a number, as a condition or "+" does: codes are read too, "007" is 7. */
export function askedAmount(value: unknown): number | undefined {
  return typeof value === 'string' ? readAmount(value, true) : amountOf(value);
}

function readAmount(text: string, takesCodes: boolean): number | undefined {
  if (WRITTEN.test(text)) return Number(text);
  const trimmed = text.trimEnd();
  const last = trimmed.at(-1);
  // Nearly all other texts end with a letter or a Chinese character.
  if (last === undefined || (last > '9' && last < '％')) return undefined;
  const isShare = last === '%' || last === '％';
  const digits = typedNumber(isShare ? trimmed.slice(0, -1) : trimmed);
  if (digits === undefined || (!takesCodes && (isLongWhole(digits) || /^0\d/.test(digits)))) return undefined;
  const number = Number(digits);
  if (!Number.isFinite(number)) return undefined;
  return isShare ? tidy(number / 100) : number;
}

/** Numbers have 15 digits that count: 1.1 * 3 is 3.3. */
export const tidy = (number: number): number => (Number.isInteger(number) ? number : Number(number.toPrecision(15)));

/** What is shown of a value that has no format: 0.1 + 0.2 reads "0.3". */
export const tidyText = (value: unknown): string => String(typeof value === 'number' ? tidy(value) : value);

/** What two numbers leave over where they should cancel out is nothing. */
export function add(left: number, right: number): number {
  const total = left + right;
  return Math.abs(total) < Math.abs(left) * 1e-15 ? 0 : total;
}

/** What is left over when a number is divided: 0.3 by 0.1 leaves nothing. `whole` cuts, or rounds down. */
export const remainder = (value: number, by: number, whole: (times: number) => number): number =>
  tidy(add(value, -tidy(by * whole(tidy(value / by)))));

/** A total that keeps what each step would round away: a hundred times 0.10 is 10, and entries that cancel out are 0. */
export function sumOf(numbers: Iterable<number>): number {
  let total = 0;
  let lost = 0;
  let size = 0;
  for (const number of numbers) {
    const next = total + number;
    lost += Math.abs(total) >= Math.abs(number) ? total - next + number : number - next + total;
    total = next;
    size += Math.abs(number);
  }
  if (!Number.isFinite(total)) return total;
  const exact = total + lost;
  return Math.abs(exact) < size * Number.EPSILON ? 0 : tidy(exact);
}

/** How many places a number has behind its point. */
export function decimalsOf(value: number): number {
  const [digits = '', exponent = '0'] = String(value).split('e');
  return Math.max(0, (digits.split('.')[1]?.length ?? 0) - Number(exponent));
}

/** Rounds as people do on paper: 1.005 to two places is 1.01, and halves go away from zero. */
export function roundTo(value: number, places: number): number {
  const size = Math.abs(value);
  const shifted = size * 10 ** places;
  // Only close to a half does it matter that 1.005 is a little less in binary.
  const isClear = shifted < 1e15 && Math.abs((shifted % 1) - 0.5) > 1e-6;
  const rounded = isClear ? Math.round(shifted) / 10 ** places : roundWritten(size, places);
  return value < 0 && rounded > 0 ? -rounded : rounded;
}

function roundWritten(size: number, places: number): number {
  const [mantissa, exponent = '0'] = String(size).split('e');
  const whole = Math.round(Number(`${mantissa}e${Number(exponent) + places}`));
  const rounded = Number(`${whole}e${-places}`);
  // Numbers without such places, infinite ones included.
  return Number.isNaN(rounded) ? size : rounded;
}

/** Takes the traces of binary arithmetic off a sum, of which nothing else may be left: 0.1 + 0.2 - 0.3 is 0. */
export function tidySum(value: number): number {
  const decimals = String(value).split('.')[1] ?? '';
  return decimals.length > 6 ? roundTo(value, 6) : value;
}

/** The same for any value. One so small or large that it is written with an exponent stays as it is. */
export function precision<Value>(value: Value): Value | number {
  return typeof value === 'number' && !String(value).includes('e') ? tidySum(value) : value;
}
