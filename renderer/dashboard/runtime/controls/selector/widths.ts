/*
 * Turns the width settings of a row of drop-downs into one CSS width per group.
 */
import type { Json } from '../../../../contracts/widget';

const PROPORTIONAL = 2;
const FIXED = 3;

const numbersIn = (text: unknown): number[] =>
  String(text ?? '')
    .split(',')
    .filter((part) => part.trim())
    .map(Number);

/** The widths of the groups: equal, by the author's proportions, or in pixels. */
export function groupWidths(count: number, { methodControl, proportion, absolute }: Json): string[] {
  const places = Array.from({ length: count }, (_, place) => place);
  if (Number(methodControl) === FIXED) {
    const widths = numbersIn(absolute);
    // "120,80" for three groups gives 120px, 80px and 100px, the last for want of a number.
    return places.map((place) => `${widths[place] || 100}px`);
  }
  const shares = Number(methodControl) === PROPORTIONAL ? numbersIn(proportion).slice(0, count) : [];
  const total = shares.reduce((sum, share) => sum + share, 0);
  // "1,2,1" gives 25.00%, 50.00% and 25.00%; too few shares, a zero sum or an unreadable part
  // (NaN) make all equal.
  const isComplete = shares.length === count && total > 0;
  return places.map((place) => `${(isComplete ? (shares[place]! / total) * 100 : 100 / count).toFixed(2)}%`);
}
