/** Nobody nests what he means more deeply, and whoever shows or copies such a value may fail at it. */
const MOST_LEVELS = 100;

export function isTooDeep(value: unknown, levels = MOST_LEVELS): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return levels === 0 || Object.values(value).some((entry) => isTooDeep(entry, levels - 1));
}

/** What lies below so many levels becomes "…": nobody reads on there, and writing it down may fail. */
export function withoutDepths(value: unknown, levels = MOST_LEVELS): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (levels === 0) return '…';
  if (Array.isArray(value)) return value.map((entry) => withoutDepths(entry, levels - 1));
  return Object.fromEntries(Object.entries(value).map(([key, entry]) => [key, withoutDepths(entry, levels - 1)]));
}
