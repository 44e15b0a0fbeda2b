/*
 * Builds the closing row of a table, whose cells are worked out when they are asked for. totalRow
 * supplies the function for one cell, and plainRow wraps it as a row of the table. Finished cells
 * are kept until `now` returns another source.
 */
import { FieldType } from '../../contracts/widget';
import { fieldOf, typeOf } from '../../dashboard/table/model/columns';
import type { TableCell, TableColumn, TableModel, TableRow, TableSource } from '../../dashboard/table/model/contracts';
import { aggregateValues } from '../../dashboard/table/model/totals';
import { ALIGNED, columnAlignment, valueAlignment } from '../../dashboard/table/rules/alignment';
import { recordOf } from '../../kernel/records';
import type { BuiltModel } from './model';

/** The key of the row. */
export const TOTAL = 'total';

/**
 * The last row of a detail table: the sums of its numbers, and elsewhere how many rows there are. `now` gives the values as
 * readers have changed them.
 */
export function totalRow(
  { model, chartConfig, write }: BuiltModel,
  rows: readonly TableRow[],
  name: string,
  now: () => TableSource,
): TableRow {
  let source = now();
  let cells = new Map<number, TableCell>();
  const total = (column: TableColumn): unknown => {
    if (column.index === 0) return name;
    // Two rows with 5 and 7 give 12 in a number column, but 2 in a text column.
    if (column.isNumber || typeOf(column) !== FieldType.number) return rows.length;
    return aggregateValues(
      rows.map(({ position }) => source.value(position, column.index)),
      'sum',
    );
  };
  const cell = (place: number): TableCell => {
    // Sources are compared by identity, so a change must arrive as a new object; one altered in
    // place would leave old sums standing.
    if (source !== now()) {
      source = now();
      cells = new Map();
    }
    let known = cells.get(place);
    if (!known) {
      const column = model.columns[place]!;
      const value = total(column);
      // Only a number column with a field is written in its own format; a name or the count in a
      // text column stays plain text.
      const isSum = column.index > 0 && fieldOf(column) !== undefined && typeOf(column) === FieldType.number;
      const alignment = columnAlignment(column, recordOf(chartConfig.body)) ?? valueAlignment(value);
      known = { value, text: isSum ? write(column, value) : String(value), style: ALIGNED[alignment] };
      cells.set(place, known);
    }
    return known;
  };
  return plainRow(model, TOTAL, cell);
}

/** A row beside those of the dataset. */
export function plainRow(model: TableModel, key: string, cell: TableRow['cell']): TableRow {
  return {
    position: model.rows.length,
    key,
    type: 'total',
    source: null,
    cell,
    get cells() {
      return model.columns.map(({ index }) => cell(index));
    },
  };
}
