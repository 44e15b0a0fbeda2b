/** The cells of a field, row by row: as they are, and as they are shown. */
export interface Column {
  raw: readonly unknown[];
  shown: readonly unknown[];
}

/** A text that a field offers, with all values that are shown so. */
export interface Offer {
  label: string;
  values: readonly unknown[];
}

/** Stands for all values of a field. */
export const ALL = Symbol('all');

/** What is chosen of a field: the text of an offer, all of them, or nothing yet. */
export type Chosen = string | typeof ALL | undefined;

interface Link {
  offers: Offer[];
  chosen: Chosen;
}

/**
 * The fields of a selector as a chain: each offers what the choices before it leave. A choice that is no longer offered
 * gives way to all values where the field offers that, else to the first one.
 */
export function linkFields(
  columns: readonly Column[],
  wanted: readonly Chosen[],
  offersAll: readonly boolean[],
): Link[] {
  let rows = Array.from(columns[0]?.raw.keys() ?? []);
  return columns.map(({ raw, shown }, place) => {
    const byLabel = new Map<string, Set<unknown>>();
    for (const row of rows) {
      const label = String(shown[row] ?? '');
      const values = byLabel.get(label) ?? new Set();
      byLabel.set(label, values.add(raw[row]));
    }
    const offers = Array.from(byLabel, ([label, values]) => ({ label, values: [...values] }));
    const own = wanted[place];
    const isOffered = own === ALL ? offersAll[place] : own !== undefined && byLabel.has(own);
    const chosen = isOffered ? own : offersAll[place] ? ALL : offers[0]?.label;
    if (typeof chosen === 'string') rows = rows.filter((row) => String(shown[row] ?? '') === chosen);
    return { offers, chosen };
  });
}
