import { numberOf } from '../shared/numberOf';

export interface BinSettings {
  binMethod?: 'sturges' | 'scott' | 'custom';
  /** How many there are with "custom". */
  binCount?: unknown;
}

/** More bars than pixels show nothing. */
const MOST_BINS = 1000;
const MOST_DECIMALS = 15;

const sturgesBinCount = (size: number): number => Math.ceil(Math.log2(size) + 1);

/** The width that fits values spread like a bell. */
function scottBinWidth(values: ArrayLike<number>): number {
  const { length } = values;
  let mean = 0;
  for (let at = 0; at < length; at++) mean += values[at]! / length;
  let squares = 0;
  for (let at = 0; at < length; at++) squares += (values[at]! - mean) ** 2;
  return 3.49 * Math.sqrt(squares / (length - 1)) * length ** (-1 / 3);
}

function countOf(values: ArrayLike<number>, range: number, { binMethod, binCount }: BinSettings): number {
  const own = Math.round(Number(binCount));
  if (binMethod === 'custom' && own) return own;
  const width = binMethod === 'scott' ? scottBinWidth(values) : 0;
  return width > 0 ? Math.ceil(range / width) : sturgesBinCount(values.length);
}

/** The bounds with one decimal, and with as many more as neighbours need to differ. */
function writeBounds(bounds: readonly number[]): string[] {
  for (let decimals = 1; ; decimals++) {
    const texts = bounds.map((bound) => bound.toFixed(decimals).replace(/^-(?=[0.]+$)/, ''));
    if (decimals === MOST_DECIMALS || texts.every((text, at) => text !== texts[at - 1])) return texts;
  }
}

/** Sorts values into bins of one width. Each but the last ends before its upper bound. */
export function binData(raw: unknown, settings: BinSettings = {}): { labels: string[]; counts: number[] } {
  const numbers = Array.isArray(raw) ? raw.map(numberOf).filter((value) => value !== undefined) : [];
  if (numbers.length === 0) return { labels: [], counts: [] };
  const values = Float64Array.from(numbers).sort();
  const min = values[0]!;
  const range = values.at(-1)! - min;
  const count = Math.min(MOST_BINS, Math.max(1, countOf(values, range, settings)));
  const width = range / count || 1;
  const bounds = writeBounds(Array.from({ length: count + 1 }, (_, at) => min + at * width));
  const counts = new Array<number>(count).fill(0);
  for (const value of values) counts[Math.min(count - 1, Math.floor((value - min) / width))]!++;
  return { labels: counts.map((_, at) => `${bounds[at]}-${bounds[at + 1]}`), counts };
}
