import { isMissing } from './records';
/** The steps by which a value becomes what shows of it. A value that a step has nothing to do with stays as it is. */

/** Applies a step to one value, or to each value of a list. */
export const each =
  <Setting>(step: (value: unknown, setting: Setting) => unknown) =>
  (value: unknown, setting: Setting): unknown =>
    Array.isArray(value) ? value.map((member) => step(member, setting)) : step(value, setting);

/** A text stays whole where nothing would be left of it. */
export const removePrefix = each((value, text: string) =>
  text && typeof value === 'string' && value.startsWith(text) ? value.slice(text.length) || value : value,
);

export const removeSuffix = each((value, text: string) =>
  text && typeof value === 'string' && value.endsWith(text) ? value.slice(0, -text.length) || value : value,
);

export const addPrefix = each((value, text: string) => (isMissing(value) ? value : `${text}${value}`));

export const addSuffix = each((value, text: string) => (isMissing(value) ? value : `${value}${text}`));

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
