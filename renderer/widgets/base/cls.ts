export type ClassValue = string | number | boolean | null | undefined | ClassValue[] | { [name: string]: unknown };

/** Joins class names: texts, lists of them, and records whose true entries count. */
export function cls(...values: ClassValue[]): string {
  const names: string[] = [];
  for (const value of values) {
    if (!value) continue;
    if (typeof value === 'string') names.push(value);
    else if (Array.isArray(value)) names.push(cls(...value));
    else if (typeof value === 'object') names.push(...Object.keys(value).filter((name) => value[name]));
  }
  return names.filter((name) => name !== '').join(' ');
}

/** The single names of a class text, for `classList`. */
export const classNamesOf = (...values: ClassValue[]): string[] =>
  cls(...values)
    .split(/\s+/)
    .filter(Boolean);
