/** How the answer of an analysis names its columns, which its server and its readers agree on. */

/** Behind the name of a column that the answer has already, as when a dimension is also counted. */
const ADHOC_MEASURE_ALIAS_SUFFIX = '__measure';

/** The name of each column by the ids that were asked for, in their order. */
export function analysisColumns(ids: readonly string[]): string[] {
  const taken = new Set<string>();
  return ids.map((id) => {
    let name = id;
    for (let copy = 1; taken.has(name); copy++) name = `${id}${ADHOC_MEASURE_ALIAS_SUFFIX}${copy === 1 ? '' : copy}`;
    taken.add(name);
    return name;
  });
}
