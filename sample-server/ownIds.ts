interface Entry {
  id: number;
  name: string;
}

/** Whoever copies a sample may keep its id, and one of the two would be missing without a word. */
export function checkOwnIds(kind: string, entries: readonly Entry[]): void {
  const names = new Map<number, string>();
  for (const { id, name } of entries) {
    const other = names.get(id);
    if (other !== undefined) {
      const ids = new Set(entries.map((entry) => entry.id));
      let free = id;
      while (ids.has(free)) free++;
      throw new Error(`Two sample ${kind} have the id ${id}: "${other}" and "${name}". Take ${free} for one of them.`);
    }
    names.set(id, name);
  }
}
