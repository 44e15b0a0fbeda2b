/*
 * Describes the columns of a bare result by guessing each type from its first 100 rows, and passes
 * the data through unchanged.
 */
import type { DatasheetColumn } from '../../renderer/contracts/data';
import { FieldType } from '../../renderer/contracts/widget';
import { amountOf } from '../../renderer/kernel/numbers';
import type { QueryResult } from '../store';

/** The columns of a result that nobody has described yet, with the types that their values suggest. */
export function withColumns({ columns, data, isDate }: QueryResult & { isDate?: boolean[] }) {
  const typeOf = (place: number): FieldType => {
    if (isDate?.[place]) return FieldType.date;
    // Nulls vanish in flatMap, so gaps don't spoil a guess; a column without values ends as text.
    const values = data.slice(0, 100).flatMap((row) => row[place] ?? []);
    // Among numbers "1,800" is one, too.
    const isAmong = values.some((value) => typeof value === 'number');
    // One real number is required: 5 and "1,800" make a number column, "1,800" alone a text
    // column.
    if (isAmong && values.every((value) => amountOf(value) !== undefined)) return FieldType.number;
    return values.length && values.every((value) => /^\d{4}-\d\d-\d\d/.test(String(value)))
      ? FieldType.date
      : FieldType.text;
  };
  return {
    columns: columns.map((name, place): DatasheetColumn => {
      const data_type = typeOf(place);
      return {
        o_name: name,
        name,
        data_type,
        axis_type: data_type === FieldType.number ? 2 : 1,
        produce_type: 1,
        valid: true,
      };
    }),
    data,
  };
}
