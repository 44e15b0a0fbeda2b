/*
 * Flattens grouped rows back to record rows, then tests each field's cell in them, with the counts
 * keyed by field path.
 */
import { cellValue, type DisplayRow, type RecordRow } from './displayRows';
import type { RecordField } from './fields';

export interface FillCount {
  filled: number;
  unfilled: number;
}

const isFilled = (value: unknown): boolean => {
  if (value === undefined || value === null) return false;
  if (typeof value === 'string') return value.trim() !== '';
  // Zero, false and an empty object count as filled.
  return !Array.isArray(value) || value.length > 0;
};

const recordRows = (rows: readonly DisplayRow[]): RecordRow[] =>
  rows.flatMap((row) => (row.group ? recordRows(row.children) : [row]));

/** How many values the page has in each field: of sub-tables one for each row, else one for each record. */
export function fillCounts(rows: readonly DisplayRow[], fields: readonly RecordField[]): Map<string, FillCount> {
  const all = recordRows(rows);
  // Later rows of a record have span 0 and would count its own fields again.
  const records = all.filter(({ span }) => span > 0);
  return new Map(
    fields.map((field) => {
      // A row counts here even where this sub-table is shorter than another.
      const counted = field.subTable === undefined ? records : all;
      const filled = counted.filter((row) => isFilled(cellValue(row, field))).length;
      return [field.path, { filled, unfilled: counted.length - filled }];
    }),
  );
}
