import type { DataBlock } from '../../../contracts/widget';
import type { AdHocChartBinding } from '../../../contracts/workspace';
import { columnIdOf, nameOf } from './fields';
import { getAnalysisBindingFields, resultColumns } from './request';

export interface Merge {
  column: number;
  /** Both included, counted without the header. */
  startRow: number;
  endRow: number;
}

export interface ExportTableModel {
  columns: string[];
  rows: unknown[][];
  /** How many of the first columns are dimensions. */
  dimensionCount: number;
  merges: Merge[];
}

/** Whether a row goes on with the group of another one at a dimension, and so at all before it. */
const isSameGroup = (one: readonly unknown[], other: readonly unknown[], column: number): boolean =>
  one.slice(0, column + 1).every((value, place) => Object.is(value, other[place]));

/** Runs of equal values, column by column. */
export function buildHierarchicalMerges(rows: readonly (readonly unknown[])[], dimensionCount: number): Merge[] {
  return Array.from({ length: dimensionCount }, (_, column) => {
    const merges: Merge[] = [];
    let startRow = 0;
    for (let row = 1; row <= rows.length; row++) {
      if (row < rows.length && isSameGroup(rows[startRow]!, rows[row]!, column)) continue;
      if (row - startRow > 1) merges.push({ column, startRow, endRow: row - 1 });
      startRow = row;
    }
    return merges;
  }).flat();
}

/** The rows of an answer as a table: the bound columns first, under the names that their author gave them. */
export function buildAdHocExcelExportModel({ columns, data }: DataBlock, binding: AdHocChartBinding): ExportTableModel {
  const { dimensions, measures } = getAnalysisBindingFields(binding);
  const { columnOf } = resultColumns(binding);
  const taken = new Set<number>();
  const placed = [...dimensions, ...measures].flatMap((field, position) => {
    const place = columns.indexOf(columnOf(field));
    if (place < 0 || taken.has(place)) return [];
    taken.add(place);
    return [{ place, header: nameOf(field) || columnIdOf(field), isDimension: position < dimensions.length }];
  });
  const others = columns.flatMap((header, place) => (taken.has(place) ? [] : [{ place, header, isDimension: false }]));
  const all = [...placed, ...others];
  const rows = data.map((row) => all.map(({ place }) => row[place]));
  const dimensionCount = placed.filter(({ isDimension }) => isDimension).length;
  return {
    columns: all.map(({ header }) => header),
    rows,
    dimensionCount,
    merges: buildHierarchicalMerges(rows, dimensionCount),
  };
}
