import { type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import type { BoundField, Extensions } from '../../contracts';
import { reNameAggColumns } from '../data/columns';
import { _normalizeSeriesColorItems } from './seriesColours';

/** The lists in which settings name a series each. */
const LISTS = ['colums_label', 'colums_line'];

/**
 * Lets the settings of single series follow their measures: of a field that is bound a second time, the series has
 * another name from then on.
 */
export function followMeasures(extensions: Extensions, measures: readonly BoundField[]): void {
  const isOfMeasure = ({ uuid }: PlainRecord) => uuid !== undefined;
  const entries = Object.values(extensions).flatMap((section) =>
    LISTS.flatMap((list) => recordsIn(recordOf(section)[list])).filter(isOfMeasure),
  );
  const colours = recordsIn(_normalizeSeriesColorItems(extensions.seriesColors)).filter(isOfMeasure);
  if (entries.length + colours.length === 0) return;
  const names = new Map(reNameAggColumns(measures).map(({ uuid, newName }) => [uuid, newName]));
  for (const entry of entries) entry.name = names.get(String(entry.uuid)) ?? entry.name;
  for (const entry of colours) entry.seriesName = names.get(String(entry.uuid)) ?? entry.seriesName;
}
