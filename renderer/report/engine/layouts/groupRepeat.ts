/*
 * Splits a region's source records by the values of a key and lays the region out anew for each
 * value, one part below the other. Each part goes back through the general choice of layouts with
 * a plan that no longer repeats, and starts where the part before it ended. The coordinates,
 * merges and groups of the parts are then joined into one expansion.
 */
import { groupBy } from '../data/group';
import { aggregateRegion } from '../data/regionRows';
import type { ReadonlyDataFrame } from '../data/store';
import { CoordinateMap } from '../merges/CoordinateMap';
import { mergesOfRegion } from '../merges/index';
import { type Layout, type LayoutContext, type RegionExpansion, repeats, rowsInRange } from './layout';

/** The whole region stands once for each value of its key, over that value's records. */
export const expandGroupRepeat =
  (layOut: (context: LayoutContext) => RegionExpansion): Layout =>
  (context) => {
    const { model, rows, range, startRow, shift, cells } = context;
    const { repeatKey, repeatValue, ...plan } = rows.plan;
    if (plan.layout !== 'groupRepeat' || !repeatKey) return undefined;
    // `plan` is a copy without the repeat settings, so the region's own plan stays as it was and
    // layOut doesn't come back here endlessly.
    plan.layout = rowsInRange(model, range).filter(repeats).length > 1 ? 'blockRepeat' : 'expand';

    const coordinates = new CoordinateMap();
    const parts: RegionExpansion[] = [];
    const starts: number[] = [];
    let nextRow = startRow;
    for (const records of recordsByValue(rows.sourceRows, repeatKey, repeatValue)) {
      starts.push(nextRow);
      // Aggregation starts again from the source records of one value, so the totals of a part
      // cover that value alone.
      const part = layOut({ ...context, rows: aggregateRegion(plan, records), startRow: nextRow });
      coordinates.addAll(part.coordinates);
      parts.push(part);
      nextRow = part.nextRow;
    }
    cells.repeated.push({ range, starts });
    const place = { modelMerges: model.merges, range, shift };
    return {
      nextRow,
      coordinates,
      // Each value may have brought column keys of its own.
      columns: parts.reduce<number[] | undefined>(
        (longest, { columns }) => ((columns?.length ?? 0) > (longest?.length ?? 0) ? columns : longest),
        undefined,
      ),
      merges: parts.flatMap((part) => mergesOfRegion(part, place)),
      consumedMerges: new Set(model.merges),
      groups: parts.map((part, place) => [starts[place]!, part.nextRow - 1]),
    };
  };

/** The records of each value: of those that the setting lists, in its order, else of all as they appear. */
function recordsByValue(frame: ReadonlyDataFrame, key: string, listed = ''): ReadonlyDataFrame[] {
  const { of, count, firstRows } = groupBy(frame, [{ field: key }]);
  const rows = Array.from({ length: count }, (): number[] => []);
  of.forEach((group, row) => {
    rows[group]!.push(row);
  });
  const frames = rows.map((group) => frame.take(Int32Array.from(group)));
  const values = listed
    .split(',')
    .map((value) => value.trim())
    .filter(Boolean);
  if (values.length === 0) return frames;
  const texts = Array.from(firstRows, (row) => String(frame.find(key)?.at(row) ?? ''));
  // A listed value without records has index -1 and drops out; one that is listed twice gives its
  // records twice.
  return values.flatMap((value) => frames[texts.indexOf(value)] ?? []);
}
