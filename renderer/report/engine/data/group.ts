import { Column } from '../../../kernel/frame/Column';
import { groupRows, type RowGroups } from '../../../kernel/frame/Groupby';
import type { FieldRef } from '../records';
import { aggregateGroups } from './aggregate';
import { SOURCE_OF } from './join';
import { ReadonlyDataFrame } from './store';

/** A field of a source, as cells are bound to it. */
export type BoundTo = Pick<FieldRef, 'field'> & Partial<Pick<FieldRef, 'source'>>;

/** Settings name a field without its source, or with the source before it. */
export const columnOf = (frame: ReadonlyDataFrame, { field, source }: BoundTo): Column | undefined =>
  source === undefined ? frame.find(field) : frame.column(field, source);

/**
 * Puts rows whose values agree in all fields into one group. Groups are numbered in the order of their first rows;
 * values with one text are one, and so are all that are empty. Without fields there is one group, also without rows.
 */
export function groupBy(frame: ReadonlyDataFrame, fields: readonly BoundTo[]): RowGroups {
  if (fields.length === 0) return { count: 1, of: new Int32Array(frame.rowCount), firstRows: Int32Array.of(0) };
  const columns = fields.flatMap((field) => columnOf(frame, field) ?? []);
  return groupRows(
    columns.map((column) => column.codes),
    frame.rowCount,
  );
}

/** The column of a measure: one field may be summed in one cell and counted in the next. */
const measureColumn = ({ field, source, aggregate }: Measure): string =>
  `${field}\0${source}\0${(aggregate || 'sum').toLowerCase()}`;

/** Whether a column of a frame is such a total. */
export const isMeasureColumn = (field: string): boolean => field.includes('\0');

type Measure = BoundTo & Pick<FieldRef, 'aggregate'>;

/** What a cell shows of a frame's rows: the total of its own measure, where the frame has totals. */
export const valuesOf = (frame: ReadonlyDataFrame, bound: Measure): Column | undefined =>
  frame.column(measureColumn(bound)) ?? columnOf(frame, bound);

/** The frame as rules sort it: a measure's field means what its first cell shows. */
export const asSorted = (frame: ReadonlyDataFrame, keys: readonly BoundTo[], measures: readonly Measure[]) =>
  frame.with(
    new Map(
      measures
        .filter(({ field }) => !keys.some((key) => key.field === field))
        .flatMap((measure): [string, Column][] => {
          const column = valuesOf(frame, measure);
          return column ? [[measure.field, column]] : [];
        })
        .reverse(),
    ),
  );

/** A measure adds up the rows of its own source alone, also where others have a field of that name. */
function totalsOfSource(frame: ReadonlyDataFrame, groups: RowGroups, measure: Measure) {
  const column = columnOf(frame, measure);
  const owners = measure.source === undefined ? undefined : frame.column(SOURCE_OF);
  if (!column || !owners) return aggregateGroups(column, groups, measure.aggregate);
  const own = Int32Array.from(groups.of.keys()).filter((row) => owners.at(row) === measure.source);
  const of = own.map((row) => groups.of[row]!);
  return aggregateGroups(column.take(own), { ...groups, of }, measure.aggregate);
}

/**
 * One row for each group: its first row, with the totals of the measures in place of single values. They are added up
 * when somebody reads them.
 */
export function totalsOf(
  frame: ReadonlyDataFrame,
  groups: RowGroups,
  keys: readonly BoundTo[],
  measures: readonly Measure[],
): ReadonlyDataFrame {
  const columns = new Map<string, Column>();
  for (const measure of measures) {
    const name = measureColumn(measure);
    if (columns.has(name)) continue;
    const total = new Column(() => totalsOfSource(frame, groups, measure));
    columns.set(name, total);
    // A link that takes the field along wants a value of it, not how many there are.
    const namesField = !keys.some(({ field }) => field === measure.field) && !/count/i.test(measure.aggregate ?? '');
    if (namesField && !columns.has(measure.field)) columns.set(measure.field, total);
  }
  const firstRows =
    frame.rowCount > 0
      ? frame.take(groups.firstRows)
      : new ReadonlyDataFrame(
          groups.count,
          frame.fields,
          (field, source) => frame.column(field, source) && Column.of(groups.count, () => undefined),
        );
  return firstRows.with(columns);
}
