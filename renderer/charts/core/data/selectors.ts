import { FieldType } from '../../../contracts/widget';
import { CompareType, StrFilterType } from '../../../kernel/conditions';
import type { DataFrame } from '../../../kernel/frame/DataFrame';
import { Series } from '../../../kernel/frame/Series';
import type { BoundField, SelectorValue } from '../../contracts';
import { type ColumnLookup, conditionTest } from './conditions';
import { periodOf } from './periods';

/** Stands for all values of a selector field; no dataset holds it. @public */
export const SELECTALLVALUE = '$$selectAll$$';

/** Whether a value of the field is the chosen one. The very value always is: an empty one equals nothing as a condition. */
function isChosen({ value, type }: SelectorValue): (cell: unknown) => boolean {
  if (value === SELECTALLVALUE) return () => true;
  const isOrdered = type === FieldType.date || type === FieldType.number;
  const code = isOrdered ? CompareType.Equal : StrFilterType.Match;
  const test = conditionTest({ type: code, value, data_type: isOrdered ? type : FieldType.text });
  return (cell) => cell === value || test(cell);
}

interface SelectorFilter {
  df: DataFrame;
  selector: readonly SelectorValue[];
  /** The same rows as they are shown. */
  formatDf?: DataFrame | null;
  dataHandler?: ColumnLookup;
}

/**
 * The rows that hold every chosen value: of the shown frame when one is given, else of the frame itself without the
 * selector columns. A chosen value whose column is missing leaves no row.
 */
export function filter_by_selector({ df, selector, formatDf, dataHandler }: SelectorFilter): DataFrame {
  const ids = selector.map(({ uuid, name }) => uuid ?? dataHandler?.getUuidByName(name, ['selectors', 'indexs']) ?? '');
  const mask = new Array<boolean>(df.size).fill(true);
  selector.forEach((chosen, position) => {
    const cells = df.column(ids[position]!)?.$data;
    const test = isChosen(chosen);
    for (let row = 0; row < mask.length; row++) mask[row] &&= cells !== undefined && test(cells[row]);
  });
  if (formatDf) return formatDf.query(new Series(mask));
  return df.query(new Series(mask)).drop({ columns: ids.filter((id) => df.$columns.includes(id)) });
}

/** The value of a selector for a cell. Of a moment that is offered as a day it is the day, which means all of it. */
export const offeredValue = (field: BoundField, cell: unknown): unknown => periodOf(field)?.(cell) ?? cell;

/**
 * The value of each selector field: the one in force, else the field's default, else all values where the field offers
 * them, else the first. As in the selector bar, a field only has the values that the choices before it leave.
 */
export function createSelector(
  selectDf: DataFrame,
  selectors: readonly BoundField[],
  inForce: readonly SelectorValue[] = [],
): SelectorValue[] {
  if (selectDf.size === 0) return [...inForce];
  let remaining = selectDf;
  return selectors.map((field) => {
    const { name, type, uuid } = field;
    const cells = remaining.column(uuid)!.$data;
    const offersAll = Boolean(field.format?.selectorFormat?.allShow);
    const current = inForce.find((value) => value.uuid === uuid)?.value;
    const isOffered = (value: unknown) =>
      value === SELECTALLVALUE ? offersAll : value !== undefined && cells.some(isChosen({ name, type, value }));
    const [value = offersAll ? SELECTALLVALUE : offeredValue(field, cells[0])] = [
      current,
      field.default || undefined,
    ].filter(isOffered);
    remaining = remaining.query(new Series(cells.map(isChosen({ name, type, value }))));
    return { name, value, type, uuid };
  });
}
