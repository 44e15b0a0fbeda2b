import { Column } from '../../../kernel/frame/Column';
import type { FieldRef, RegionPlan } from '../records';
import { groupBy } from './group';
import { recordField } from './periods';
import { sortedOrder, sortFieldNames } from './sort';
import type { ReadonlyDataFrame } from './store';

/** Counts the records of each row, from 0. */
const PLACE = '__place';

const runsAcross = ({ expansion }: FieldRef) => expansion === 'right';
const runsDown = ({ expansion }: FieldRef) => expansion === 'down' || expansion === 'both';

/**
 * A region that lists fields to the right has a column for each record of a row: the first, the second, and so on. So it
 * is a cross table whose columns are these places. Any other region comes back as it is. `rows`: those that it shows.
 */
export function placeSideBySide(
  plan: RegionPlan,
  frame: ReadonlyDataFrame,
  rows?: () => readonly number[],
): { plan: RegionPlan; frame: ReadonlyDataFrame } {
  const { layout, dimensions, details, children, sort = [] } = plan;
  const listed = details.find(runsAcross);
  const isOther = layout !== 'expand' || children?.length || dimensions.some(runsAcross) || details.some(runsDown);
  if (!listed || isOther) return { plan, frame };
  const { of, count } = groupBy(frame, dimensions);
  const places = new Int32Array(frame.rowCount);
  const next = new Int32Array(count);
  const shown = rows && new Set(rows());
  for (const row of sortedOrder(frame, [], sort) ?? places.keys()) {
    if (!shown || shown.has(row)) places[row] = next[of[row]!]!++;
  }
  const { source, row, col, expansion } = listed;
  return {
    plan: {
      ...plan,
      dimensions: [...dimensions, { source, field: PLACE, row, col, expansion }],
      // The others have put the records of a row in order.
      sort: sort.filter(({ field }) =>
        dimensions.some((own) => sortFieldNames(field).includes(recordField(own.field))),
      ),
    },
    frame: frame.with(new Map([[PLACE, Column.of(frame.rowCount, (record) => places[record])]])),
  };
}
