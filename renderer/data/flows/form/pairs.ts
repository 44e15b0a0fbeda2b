import { isRecord } from '../../../kernel/records';

export interface Pair {
  key: string;
  value: string;
}

const textOf = (value: unknown): string =>
  typeof value === 'string' ? value : value === undefined ? '' : JSON.stringify(value);

/**
 * The rows of a dictionary. While someone edits it, its value is a list of them: two rows may have the same key for a
 * while, and a new one has none.
 */
export function readPairs(value: unknown): Pair[] {
  if (Array.isArray(value)) {
    return value.filter(isRecord).map((pair) => ({ key: textOf(pair.key ?? ''), value: textOf(pair.value ?? '') }));
  }
  return isRecord(value) ? Object.entries(value).map(([key, entry]) => ({ key, value: textOf(entry) })) : [];
}

/** What is saved. Rows without a key are those that nobody has filled in. */
export const pairsToRecord = (value: unknown): Record<string, string> =>
  Object.fromEntries(
    readPairs(value)
      .filter(({ key }) => key !== '')
      .map(({ key, value: text }) => [key, text]),
  );
