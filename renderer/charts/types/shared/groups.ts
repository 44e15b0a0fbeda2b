/** Rows sorted by two dimensions. A value is known by its text, and the first row decides the order. */
export interface Groups {
  /** The values of the first dimension. */
  categories: unknown[];
  /** The values of the second one. */
  members: unknown[];
  /** The rows of each category. */
  rowsOf: number[][];
  /** The place of each row's member among the members. */
  memberOf: number[];
}

export const NO_GROUPS: Groups = { categories: [], members: [], rowsOf: [], memberOf: [] };

/** The place of each value among the different ones, and these. */
export function distinctPlaces(values: readonly unknown[]): { distinct: unknown[]; placeOf: number[] } {
  const places = new Map<string, number>();
  const distinct: unknown[] = [];
  const placeOf = values.map((value) => {
    const text = String(value);
    let place = places.get(text);
    if (place === undefined) {
      place = distinct.push(value) - 1;
      places.set(text, place);
    }
    return place;
  });
  return { distinct, placeOf };
}

export function groupRows(outer: readonly unknown[], inner: readonly unknown[]): Groups {
  const { distinct: categories, placeOf: categoryOf } = distinctPlaces(outer);
  const { distinct: members, placeOf: memberOf } = distinctPlaces(inner);
  const rowsOf: number[][] = categories.map(() => []);
  for (const [row, category] of categoryOf.entries()) rowsOf[category]!.push(row);
  return { categories, members, rowsOf, memberOf };
}

/** The row of each member at each category; of several the last one. Nothing where a member has none. */
export function rowsOfMembers({ categories, members, rowsOf, memberOf }: Groups): (number | undefined)[][] {
  const rows = members.map(() => new Array<number | undefined>(categories.length).fill(undefined));
  rowsOf.forEach((own, category) => {
    for (const row of own) rows[memberOf[row]!]![category] = row;
  });
  return rows;
}
