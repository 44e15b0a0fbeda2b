import type { DataBlock } from '../contracts/widget';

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

/**
 * An answer with the columns that were asked for, under the names that its reader has for them. They come in the order of the
 * request; by their names they are only told apart where some stand in another order.
 */
export function withNames(answer: DataBlock, names: readonly string[]): DataBlock {
  const known = answer.columns.map(String);
  const given = analysisColumns(known);
  const isInOrder =
    given.length === names.length && given.every((name, place) => name === names[place] || !names.includes(name));
  if (isInOrder && known.every((name, place) => name === names[place])) return answer;
  const places = isInOrder ? [...names.keys()] : names.map((name) => given.indexOf(name));
  const shown = names.filter((_, place) => places[place]! >= 0);
  const held = places.filter((place) => place >= 0);
  const { masked_columns: masked = {} } = answer;
  const masks = shown.flatMap((name, place) => {
    const mask = masked[given[held[place]!]!] ?? masked[known[held[place]!]!];
    return mask ? [[name, mask]] : [];
  });
  return {
    columns: shown,
    data: isInOrder ? answer.data : answer.data.map((row) => held.map((place) => row[place])),
    masked_columns: Object.fromEntries(masks),
  };
}
