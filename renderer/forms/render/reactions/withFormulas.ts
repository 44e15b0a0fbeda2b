/*
 * Applies the value rules round after round, each writing into the values that the next one reads,
 * until a round changes nothing or the limit is reached.
 */
import isEqual from 'lodash/isEqual';
import type { Json } from '../../../contracts/widget';
import { isMissing } from '../../../kernel/records';
import type { FlatSchema } from '../schema/flat';
import { readPath, writePath } from '../schema/paths';
import { mostRounds } from './cascade';
import { placesOf } from './changes';
import { computeValue } from './evaluate';
import { toFieldKeys } from './results';
import { buildReactionIndex, sourcesOf } from './ruleIndex';

/** A record that nobody types into the form, with what its formulas compute. What it holds already stays; scripts rest. */
export function withFormulas(record: Json, flat: FlatSchema): Json {
  const formulas = buildReactionIndex(flat).all.filter(
    ({ rule }) => rule.fulfill?.state?.value !== undefined && sourcesOf(rule).length > 0,
  );
  let values = record;
  // If c reads b, b reads a, and c comes first, round one computes c without b; round two corrects
  // it.
  for (let round = 0; round < mostRounds(formulas); round++) {
    const before = values;
    for (const owned of formulas) {
      for (const path of placesOf(owned.owner, values)) {
        // Asks the given record, not `values`, so a result from an earlier round can still be
        // replaced.
        if (!isMissing(readPath(record, path))) continue;
        const value = toFieldKeys('value', computeValue(owned, path, values))?.value;
        // Compared by content: an equal but new list would otherwise count as a change in every
        // round.
        if (value !== undefined && !isEqual(value, readPath(values, path))) values = writePath(values, path, value);
      }
    }
    if (values === before) break;
  }
  return values;
}
