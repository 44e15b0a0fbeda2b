import { askedAmount } from './numbers';

/** Numbers within texts count as numbers: "10月" comes after "9月". */
const collator = new Intl.Collator('zh-CN', { numeric: true });
/** One unbroken range of characters, so that Chinese texts keep together among all others. */
const CHINESE = /^\d*[\u4e00-\u9fff]/;

/**
 * The order in which people expect values: empty ones first, then numbers by size, then texts, the Chinese ones after
 * the others and by their own collation. A text that reads as a number is compared with numbers as one.
 */
export function compareValues(left: unknown, right: unknown): number {
  if (left === right) return 0;
  if (typeof left === 'number' && typeof right === 'number' && !Number.isNaN(left - right)) return left - right;
  if (typeof left === 'string' && typeof right === 'string') {
    if (CHINESE.test(left) && CHINESE.test(right)) return collator.compare(left, right);
    return left < right ? -1 : 1;
  }
  const rank = rankOf(left) - rankOf(right);
  return rank || numberIn(left) - numberIn(right) || 0;
}

const numberIn = (value: unknown): number =>
  typeof value === 'string' ? (askedAmount(value) ?? Number.NaN) : Number(value);

function rankOf(value: unknown): number {
  if (value === null || value === undefined || value === '') return 0;
  return Number.isNaN(numberIn(value)) ? 2 : 1;
}

/** Texts in the order of `compareValues`, also when there are very many. */
export function sortTexts(texts: readonly string[]): string[] {
  const chinese = texts.filter((text) => CHINESE.test(text)).sort(collator.compare);
  // The page's own order is that of the characters, and takes no comparison of ours.
  const others = chinese.length > 0 ? texts.filter((text) => !CHINESE.test(text)) : [...texts];
  return [...others.sort(), ...chinese];
}

const memberValue = (member: unknown) => (member as { value: unknown }).value;

/** A comparison of what `read` gives for two members. */
function orderBy<Member>(ascending: boolean, read: (member: Member) => unknown) {
  const sign = ascending ? 1 : -1;
  return (left: Member, right: Member) => sign * compareValues(read(left), read(right));
}

/** Sorts lists in place. With `byValue` the values are records and sorted by their `value`. */
export const strUtils = {
  sortZHCN: (texts: string[], ascending: boolean) =>
    texts.sort((left, right) => (ascending ? 1 : -1) * collator.compare(left, right)),

  sort: (values: unknown[], ascending: boolean, byValue = false) =>
    values.sort(orderBy(ascending, byValue ? memberValue : (value) => value)),

  /** Sorts positions by the values that stand there. */
  sortIndex: (positions: number[], values: readonly unknown[], ascending: boolean, byValue = false) =>
    positions.sort(orderBy(ascending, (position) => (byValue ? memberValue(values[position]) : values[position]))),

  /** Sorts rows by their first cell, ascending for order 1. */
  sortArrIndex: (rows: unknown[][], order: number) => rows.sort(orderBy(order === 1, (row) => row[0])),
};
