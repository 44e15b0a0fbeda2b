const MOST = 3;

/** How many letters must be put in, taken out or changed to make one word of another. */
function distanceOf(one: string, other: string): number {
  const [from, to] = [[...one], [...other]];
  let row = Array.from({ length: to.length + 1 }, (_, place) => place);
  for (const [line, letter] of from.entries()) {
    const next = [line + 1];
    for (const [place, wanted] of to.entries()) {
      next.push(Math.min(next[place]! + 1, row[place + 1]! + 1, row[place]! + (letter === wanted ? 0 : 1)));
    }
    row = next;
  }
  return row.at(-1)!;
}

/** The names that come close enough to a missing one to be meant, the closest first. */
export function nearest(
  missing: string,
  names: readonly string[],
  limit = Math.max(2, Math.ceil(0.35 * [...missing].length)),
): string[] {
  return names
    .map((name) => ({ name, distance: distanceOf(missing, name) }))
    .filter(({ distance }) => distance <= limit)
    .sort((one, other) => one.distance - other.distance || one.name.localeCompare(other.name))
    .slice(0, MOST)
    .map(({ name }) => name);
}
