import type { SheetParam } from '../contracts/data';

/** A "${大区,华东}" in a SQL text: a name, and what holds where nobody gives a value. */
export interface SqlPlaceholder {
  start: number;
  end: number;
  name: string;
  default: string;
}

/** Left to right; one without a name is none. */
export function sqlPlaceholders(sql: string): SqlPlaceholder[] {
  return [...sql.matchAll(/\$\{((?:(?!\$\{)[^}])+)\}/g)].flatMap(({ 0: text, 1: inside = '', index }) => {
    const comma = inside.indexOf(',');
    const name = (comma < 0 ? inside : inside.slice(0, comma)).trim();
    const usual = comma < 0 ? '' : inside.slice(comma + 1).trim();
    return name ? [{ start: index, end: index + text.length, name, default: usual }] : [];
  });
}

/** The parameters of a SQL text. Where a name comes again, its first place decides; a default with commas makes a list. */
export function extractAndFormatParams(sql: string): SheetParam[] {
  const found = new Map<string, SqlPlaceholder>();
  for (const placeholder of sqlPlaceholders(sql)) {
    if (!found.has(placeholder.name)) found.set(placeholder.name, placeholder);
  }
  return [...found.values()].map(({ name, default: usual }, place) => ({
    key: String(place),
    name,
    value_type: usual.includes(',') ? 2 : 1,
    default: usual,
    note: '',
  }));
}

/** The parameters of a changed text: known ones keep what the user set for them, new ones get a key that nobody has. */
export function mergeSqlParams(sql: string, known: readonly SheetParam[]): SheetParam[] {
  const found = extractAndFormatParams(sql);
  const before = found.map((param) => known.find(({ name }) => name === param.name));
  const taken = new Set(before.flatMap((param) => param?.key ?? []));
  return found.map((param, place) => {
    const kept = before[place];
    if (kept) return { ...kept, default: kept.default || param.default };
    let key = place;
    while (taken.has(String(key))) key += 1;
    taken.add(String(key));
    return { ...param, key: String(key) };
  });
}
