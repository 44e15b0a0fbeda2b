import { buildPartitionHierarchyData, type HierarchyData, nestRows } from './hierarchy';
import type { Panel } from './panels';

/** What the rows of a chart in panels stand for. */
export interface PartitionData extends HierarchyData {
  panels: Panel[];
  /** The row of each category, by panel. */
  rowsOf: (number | undefined)[][];
}

interface Columns {
  /** Of the fields that split the chart. */
  partitions: readonly (readonly unknown[])[];
  /** Of the fields along the category axis, the outermost first. */
  dimensions: readonly (readonly unknown[])[];
  /** How many measures there are: without fields that split the chart, each has a panel. */
  measureCount: number;
  limit(values: readonly unknown[]): unknown[];
}

const keyOf = (columns: Columns['dimensions'], row: number) =>
  JSON.stringify(columns.map((values) => String(values[row])));

/** The different combinations of the dimensions, with those of one outer value beside each other. */
function categoriesOf(dimensions: Columns['dimensions'], rowCount: number) {
  const keys = Array.from({ length: rowCount }, (_, row) => keyOf(dimensions, row));
  const firstRowOf = new Map<string, number>();
  for (const [row, key] of keys.entries()) if (!firstRowOf.has(key)) firstRowOf.set(key, row);
  return { keys, firstRows: nestRows(dimensions, [...firstRowOf.values()]) };
}

/** Sorts the rows into panels that share their categories. */
export function partitionRows({ partitions, dimensions, measureCount, limit }: Columns): PartitionData {
  const rowCount = dimensions[0]?.length ?? 0;
  const hierarchyOf = (rows: readonly number[]) =>
    buildPartitionHierarchyData({ dimensionValues: dimensions.map((values) => rows.map((row) => values[row])) });
  if (partitions.length === 0) {
    const rows = limit(nestRows(dimensions, [...Array(rowCount).keys()])) as number[];
    const panels = Array.from({ length: measureCount }, (_, measureIndex) => ({
      key: `measure-${measureIndex}`,
      partitionKey: '[]',
      partitionValues: [],
      partitionLabel: '',
      partitionIndex: 0,
      measureIndex,
    }));
    return { ...hierarchyOf(rows), panels, rowsOf: panels.map(() => rows) };
  }
  const { keys, firstRows } = categoriesOf(dimensions, rowCount);
  const shown = limit(firstRows) as number[];
  const placeOf = new Map(shown.map((row, place) => [keys[row], place]));
  const panels = new Map<string, Panel>();
  const rowsOf: (number | undefined)[][] = [];
  for (const [row, key] of keys.entries()) {
    const partitionKey = keyOf(partitions, row);
    if (!panels.has(partitionKey)) {
      const partitionValues = partitions.map((values) => values[row]);
      const partitionLabel = partitionValues.map((value) => String(value ?? '')).join(' / ');
      const partitionIndex = panels.size;
      panels.set(partitionKey, { key: partitionKey, partitionKey, partitionValues, partitionLabel, partitionIndex });
      rowsOf.push(new Array<number | undefined>(shown.length).fill(undefined));
    }
    const place = placeOf.get(key);
    if (place !== undefined) rowsOf[panels.get(partitionKey)!.partitionIndex]![place] = row;
  }
  return { ...hierarchyOf(shown), panels: [...panels.values()], rowsOf };
}
