import { formatDate, readDate } from '../../../../kernel/dates';
import { type NumberStyle, PERCENT, writeNumber } from '../../../../kernel/numberFormat';
import { chartshow } from '../../base/chartshow';

/** The steps by which a value becomes what a widget shows. A value that a step has nothing to do with stays as it is. */

/** Applies a step to one value, or to each value of a list. */
const each =
  <Setting>(step: (value: unknown, setting: Setting) => unknown) =>
  (value: unknown, setting: Setting): unknown =>
    Array.isArray(value) ? value.map((member) => step(member, setting)) : step(value, setting);

const SCALE_NAMES: Readonly<Record<string, number>> = {
  thousand: 1,
  tenThousand: 2,
  million: 3,
  hundredMillion: 4,
  percent: PERCENT,
};

/** The code of a unit given by code or name. */
export const scaleCode = (scale: unknown): number =>
  typeof scale === 'string' && Object.hasOwn(SCALE_NAMES, scale) ? SCALE_NAMES[scale]! : Number(scale);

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

/** A text stays whole where nothing would be left of it. */
export const myFormatRemovePreText = each((value, text: string) =>
  text && typeof value === 'string' && value.startsWith(text) ? value.slice(text.length) || value : value,
);

export const myFormatRemoveNextText = each((value, text: string) =>
  text && typeof value === 'string' && value.endsWith(text) ? value.slice(0, -text.length) || value : value,
);

export const addPrefix = each((value, text: string) => (isAbsent(value) ? value : `${text}${value}`));

export const addSuffix = each((value, text: string) => (isAbsent(value) ? value : `${value}${text}`));

const isAbsent = (value: unknown) => value === null || value === undefined || value === '';

/** Writes a date by a pattern. A missing date is the empty text, and a text that is no date stays. */
export const dateDeal = each((value, pattern: string) => {
  if (isAbsent(value)) return '';
  const read = readDate(value);
  return read ? formatDate(read.date, pattern || 'yyyy-MM-dd') : value;
});

/** Replaces what counts as empty, zero included. */
export function NullText(value: unknown, isShow: unknown, replaceText: unknown): unknown {
  if (Array.isArray(value)) return value.map((member) => NullText(member, isShow, replaceText));
  return isShow && isEmptyOrZero(value) ? replaceText : value;
}

function isEmptyOrZero(value: unknown): boolean {
  if (value === undefined || Number.isNaN(value)) return true;
  // An empty or blank text, null and false read as 0.
  const number = Number(value);
  return number === 0 || Math.abs(number) === Number.POSITIVE_INFINITY;
}
