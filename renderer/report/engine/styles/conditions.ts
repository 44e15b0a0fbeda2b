import type { CellValue } from '../../../contracts/sheet';
import { textOf } from '../../../kernel/frame/Column';
import { isEmpty } from '../data/aggregate';

/** The number that a text begins with: "12 kg" is 12. */
const leadingNumber = (value: CellValue): number =>
  typeof value === 'number' ? value : Number.parseFloat(String(value ?? ''));

/** A bound counts only as a whole number. */
const bound = (value: CellValue): number => (value === undefined ? Number.NaN : Number(value));

type Condition = (value: CellValue, first: CellValue, second: CellValue) => boolean;

const CONDITIONS: Readonly<Record<string, Condition>> = {
  lessThan: (value, limit) => leadingNumber(value) < bound(limit),
  lessOrEqual: (value, limit) => leadingNumber(value) <= bound(limit),
  greaterThan: (value, limit) => leadingNumber(value) > bound(limit),
  greaterOrEqual: (value, limit) => leadingNumber(value) >= bound(limit),
  equal: (value, other) => value === other,
  notEqual: (value, other) => value !== other,
  between: (value, least, most) => leadingNumber(value) >= bound(least) && leadingNumber(value) <= bound(most),
  notBetween: (value, least, most) => leadingNumber(value) < bound(least) || leadingNumber(value) > bound(most),
  contains: (value, part) => textOf(value).includes(textOf(part)),
  notContains: (value, part) => !textOf(value).includes(textOf(part)),
  beginsWith: (value, part) => textOf(value).startsWith(textOf(part)),
  endsWith: (value, part) => textOf(value).endsWith(textOf(part)),
  isBlank: isEmpty,
  isNotBlank: (value) => !isEmpty(value),
};

const NEEDS_NO_BOUND = new Set(['isBlank', 'isNotBlank']);

/** Whether a value meets a condition. One that nobody knows, or that lacks its bounds, never holds. */
export function matchCondition(value: CellValue, name: string, values: readonly CellValue[] | undefined): boolean {
  if (!Object.hasOwn(CONDITIONS, name) || (!values && !NEEDS_NO_BOUND.has(name))) return false;
  return CONDITIONS[name]!(value, values?.[0], values?.[1]);
}
