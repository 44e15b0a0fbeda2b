/** One row of a hierarchy. */
export interface Person {
  /** Unlike names, no two have the same. */
  id: string;
  name: string;
  value: unknown;
  sourceIndex: number;
}

export interface Bond {
  source: string;
  target: string;
  value: unknown;
  /** The row of the lower one. */
  sourceIndex: number;
}

/** The number 1 and the text "1" are two ids. */
const keyOf = (id: unknown) => JSON.stringify(id ?? '');

const TOP = keyOf('');

/**
 * All that hangs below the top, parents before their children, and what binds them. Rows are [name, id, parent id, value].
 * Whoever comes again below himself is cut there.
 */
export function hierarchyOf(rows: readonly (readonly unknown[])[]): { people: Person[]; bonds: Bond[] } {
  const below = new Map<string, Person[]>();
  rows.forEach(([name, id, parent, value], sourceIndex) => {
    const person = { id: keyOf(id), name: String(name ?? ''), value, sourceIndex };
    const siblings = below.get(keyOf(parent));
    if (siblings) siblings.push(person);
    else below.set(keyOf(parent), [person]);
  });
  const people = new Map<string, Person>();
  const bonds: Bond[] = [];
  const open = (below.get(TOP) ?? []).map((person) => ({ person, parent: TOP })).reverse();
  for (let next = open.pop(); next; next = open.pop()) {
    const { person, parent } = next;
    if (people.has(person.id) || person.id === TOP) continue;
    people.set(person.id, person);
    const { id, value, sourceIndex } = person;
    if (parent !== TOP) bonds.push({ source: parent, target: id, value, sourceIndex });
    for (const child of (below.get(person.id) ?? []).toReversed()) open.push({ person: child, parent: person.id });
  }
  return { people: [...people.values()], bonds };
}
