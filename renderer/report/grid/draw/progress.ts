import type { SheetCell } from '../../../contracts/sheet';
import { askedAmount } from '../../../kernel/numbers';

interface ProgressBar {
  start: number;
  length: number;
}

/** Room that a bar leaves on both sides together; a negative one beside positive ones leaves more. */
const MARGIN = 6;
const NEGATIVE_MARGIN = 20;

/** Where the progress bar of a cell stands, and the line between negative and positive ones; both from the left edge. */
export function progressOf(
  { isSplit, mix, splitMix }: NonNullable<SheetCell['processBarWarn']>,
  value: unknown,
  width: number,
): { bar?: ProgressBar; zero?: number } {
  const number = askedAmount(value);
  if (number === undefined || !Number.isFinite(number)) return {};
  const room = width - MARGIN;
  if (number === 0) return isSplit ? { zero: 3 + room * (1 - (splitMix ?? 0)) } : {};
  const positive = splitMix || 1;
  const zero = 3 + room * (1 - positive);
  if (number > 0) {
    return isSplit
      ? { bar: { start: zero, length: room * positive * mix }, zero }
      : { bar: { start: 3, length: room * mix } };
  }
  if (!isSplit) return { bar: { start: 3 + (1 - mix) * room, length: room * mix } };
  const negativeRoom = (width - NEGATIVE_MARGIN) * (1 - positive);
  return { bar: { start: 3 + negativeRoom * (1 - mix), length: negativeRoom * mix }, zero };
}
