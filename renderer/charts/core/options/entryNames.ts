import { recordOf, recordsIn } from '../../../kernel/records';
import type { BoundField, Extensions } from '../../contracts';
import { reNameAggColumns } from '../data/columns';

/** The lists in which settings name a series each. */
const LISTS = ['colums_label', 'colums_line'];

/**
 * Lets the settings of single series follow their measures: of a field that is bound a second time, the series has
 * another name from then on.
 */
export function followMeasures(extensions: Extensions, measures: readonly BoundField[]): void {
  const entries = Object.values(extensions).flatMap((section) =>
    LISTS.flatMap((list) => recordsIn(recordOf(section)[list])).filter(({ uuid }) => uuid !== undefined),
  );
  if (entries.length === 0) return;
  const names = new Map(reNameAggColumns(measures).map(({ uuid, newName }) => [uuid, newName]));
  for (const entry of entries) entry.name = names.get(String(entry.uuid)) ?? entry.name;
}
