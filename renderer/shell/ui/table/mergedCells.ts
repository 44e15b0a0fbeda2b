/** Merged cells of a list of which only a part is drawn. */
import { type GridColumn, spanOf } from './gridColumns';

/** A cell that begins above the drawn rows, or ends below them. */
export interface CutCell<Row extends object> {
  /** The row and place whose content it shows. */
  row: Row;
  index: number;
  rowSpan: number;
}

/**
 * The cells of one drawn row that its neighbours out of view would change; undefined when there are none. So a merged cell
 * of 500 rows keeps none of them in the page. `end` is the first row that is not drawn.
 */
export function cutCells<Row extends object>(
  leaves: readonly GridColumn<Row>[],
  rows: readonly Row[],
  index: number,
  isFirst: boolean,
  end: number,
): (CutCell<Row> | undefined)[] | undefined {
  let isCut = false;
  const cells = leaves.map((column) => {
    if (!column.onCell) return undefined;
    const span = (place: number) => spanOf(column, rows[place] as Row, place).rowSpan;
    let owner = index;
    while (isFirst && owner > 0 && span(owner) === 0) owner -= 1;
    const rest = span(owner) - (index - owner);
    if (owner === index && index + rest <= end) return undefined;
    isCut = true;
    return { row: rows[owner] as Row, index: owner, rowSpan: Math.max(0, Math.min(rest, end - index)) };
  });
  return isCut ? cells : undefined;
}

/**
 * The nearest place, going by `step`, where rows can begin or end without cutting a merged cell; `index` itself when there is
 * none within `most` rows. Cut cells are drawn anew while the list scrolls, whole ones stay.
 */
export function uncutPlace<Row extends object>(
  leaves: readonly GridColumn<Row>[],
  rows: readonly Row[],
  index: number,
  step: 1 | -1,
  most: number,
): number {
  const isInside = (place: number) =>
    leaves.some((column) => column.onCell && spanOf(column, rows[place] as Row, place).rowSpan === 0);
  for (let place = index; Math.abs(place - index) <= most; place += step) {
    if (place <= 0 || place >= rows.length || !isInside(place)) return place;
  }
  return index;
}
