/** Nobody nests what he means more deeply, and whoever shows or copies such a value may fail at it. */
const MOST_LEVELS = 100;

export function isTooDeep(value: unknown, levels = MOST_LEVELS): boolean {
  if (typeof value !== 'object' || value === null) return false;
  return levels === 0 || Object.values(value).some((entry) => isTooDeep(entry, levels - 1));
}
