import { formatDate, readShownDate } from '../../../../kernel/dates';
import { type NumberStyle, PERCENT, type UnitStyle, writeNumber } from '../../../../kernel/numberFormat';
import { isMissing } from '../../../../kernel/records';
import { each } from '../../../../kernel/valueSteps';
import { chartshow } from '../../base/chartshow';
import type { TextKey } from '../../definition/Block';

/** The steps of numbers and dates; those of all values stand in the kernel. */

const SCALE_NAMES: Readonly<Record<string, number>> = {
  thousand: 1,
  tenThousand: 2,
  million: 3,
  hundredMillion: 4,
  percent: PERCENT,
};

/** The code of a unit that is given by code or name. */
export const scaleCode = (scale: unknown): number =>
  typeof scale === 'string' && Object.hasOwn(SCALE_NAMES, scale) ? SCALE_NAMES[scale]! : Number(scale);

const textsOf = (...keys: TextKey[]) => keys.map((key) => chartshow.t(key));

/** The unit in which numbers show, for one given by code or name. On an axis, the largest number says which. */
export function unitStyle(scale: unknown, largest?: number): UnitStyle {
  const code = scaleCode(scale);
  return code ? { scale: code, units: textsOf('qian', 'wan', 'baiwan', 'yi2'), largest } : { scale: 0 };
}

/** Digits in a group: 1 or true stands for three, 2 for four, 0 for a number that is left as it is. */
export function groupSize(score: unknown): NumberStyle['group'] {
  if (!score) return undefined;
  return score === 1 || score === true ? 3 : score === 2 ? 4 : 0;
}

export const styleNumber = each(writeNumber);

export const myFormatQuantile = (value: unknown, score: unknown) => styleNumber(value, { group: groupSize(score) });

export const myFormatMultiplying = (value: unknown, score: unknown) => styleNumber(value, unitStyle(score));

export const myFormatDecimal = (value: unknown, score: unknown) => styleNumber(value, { decimal: Number(score) });

/** Writes a date by a pattern. A missing date is the empty text, and a text that is no date stays. */
export const dateDeal = each((value, pattern: string) => {
  if (isMissing(value)) return '';
  const read = readShownDate(value);
  return read ? formatDate(read.date, pattern || 'yyyy-MM-dd') : value;
});
