import { formatDate, readShownDate } from '../../../../kernel/dates';
import { type NumberStyle, PERCENT, writeNumber } from '../../../../kernel/numberFormat';
import { isMissing } from '../../../../kernel/records';
import { each } from '../../../../kernel/valueSteps';
import { chartshow } from '../../base/chartshow';

/** The steps of numbers and dates; those of all values stand in the kernel. */

const SCALE_NAMES: Readonly<Record<string, number>> = {
  thousand: 1,
  tenThousand: 2,
  million: 3,
  hundredMillion: 4,
  percent: PERCENT,
};

/** English has no letters for ten thousand and a hundred million. A larger unit would round small numbers away. */
const ENGLISH_UNITS: Readonly<Record<number, number>> = { 2: 1, 4: 3 };

/** The code of the unit in which numbers show, for one given by code or name. */
export function scaleCode(scale: unknown): number {
  const code = typeof scale === 'string' && Object.hasOwn(SCALE_NAMES, scale) ? SCALE_NAMES[scale]! : Number(scale);
  return chartshow.getLang() === 'en' ? (ENGLISH_UNITS[code] ?? code) : code;
}

/** Digits in a group: 1 or true stands for three, 2 for four, 0 for a number that is left as it is. */
export function groupSize(score: unknown): NumberStyle['group'] {
  if (!score) return undefined;
  return score === 1 || score === true ? 3 : score === 2 ? 4 : 0;
}

export const unitTexts = (): string[] => ['qian', 'wan', 'baiwan', 'yi2'].map((key) => chartshow.t(key));

export const styleNumber = each(writeNumber);

export const myFormatQuantile = (value: unknown, score: unknown) => styleNumber(value, { group: groupSize(score) });

export const myFormatMultiplying = (value: unknown, score: unknown) =>
  styleNumber(value, { scale: scaleCode(score), units: unitTexts() });

export const myFormatDecimal = (value: unknown, score: unknown) => styleNumber(value, { decimal: Number(score) });

/** Writes a date by a pattern. A missing date is the empty text, and a text that is no date stays. */
export const dateDeal = each((value, pattern: string) => {
  if (isMissing(value)) return '';
  const read = readShownDate(value);
  return read ? formatDate(read.date, pattern || 'yyyy-MM-dd') : value;
});
