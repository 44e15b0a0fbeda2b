import { DataHandler } from '../../../charts/core/data/DataHandler';
import { fieldType } from '../../../charts/core/data/format/format';
import type { LMChart } from '../../../charts/core/LMChart';
import { type BoundField, type DataBlock, FieldType } from '../../../contracts/widget';
import type { AdHocChartBinding, ShelfField } from '../../../contracts/workspace';
import { deepCopy } from '../../../kernel/records';
import { VISUAL_ENCODING_CHANNELS } from '../encodings/capabilities';
import { SINGLE_VALUES } from './aggregations';
import { columnIdOf, isAggregated, nameOf, typeOf } from './fields';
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

/** What a widget shows as a table: after all filters, and at the level to which somebody has drilled. */
export function shownTable(dataHandler: DataHandler): ExportTableModel | undefined {
  const { df, formatDf, renderIndexs, bindMeasures } = dataHandler;
  const ids = [...renderIndexs, ...bindMeasures].map(({ uuid }) => uuid).filter((id) => df?.$columns.includes(id));
  if (!df || !formatDf || ids.length === 0) return undefined;
  // Numbers stay numbers; a month or a year is no day.
  const dates = renderIndexs.filter((field) => fieldType(field) === FieldType.date).map(({ uuid }) => uuid);
  const columns = ids.map((id) => (dates.includes(id) ? formatDf : df).column(id)!.$data);
  const rows = Array.from({ length: df.size }, (_, row) => columns.map((values) => values[row]));
  const dimensionCount = renderIndexs.filter(({ uuid }) => ids.includes(uuid)).length;
  const merges = buildHierarchicalMerges(rows, dimensionCount);
  return { columns: ids.map((id) => dataHandler.fileLabel(id)), rows, dimensionCount, merges };
}

/** The measures that mark or explain what the shelves show, as further columns. */
function encodedMeasures(binding: AdHocChartBinding): BoundField[] {
  const { columnOf } = resultColumns(binding);
  const keyOf = (field: ShelfField) => `${columnOf(field)} ${field.aggregate}`;
  const taken = new Set(binding.measures.map(keyOf));
  return VISUAL_ENCODING_CHANNELS.flatMap((channel) => binding.encodings[channel].fields).flatMap((field) => {
    const uuid = keyOf(field);
    if (!isAggregated(field) || taken.has(uuid)) return [];
    taken.add(uuid);
    const { aggregate, format } = field;
    return { field: columnOf(field), name: nameOf(field), uuid, type: typeOf(field), aggregate, format };
  });
}

/** A drawn component as a table, made of the rows behind it. Of single values that are spread it has each. */
export function componentTable(
  { dataHandler, definitions, extensions }: Pick<LMChart, 'dataHandler' | 'definitions' | 'extensions'>,
  binding: AdHocChartBinding,
  rows: DataBlock = dataHandler.drawnRows,
): ExportTableModel | undefined {
  if (SINGLE_VALUES.includes(definitions.type)) return buildAdHocExcelExportModel(rows, binding);
  const own = new DataHandler({ definitions, extensions });
  const dimensions = dataHandler.renderIndexs.map(({ drill: _, ...field }) => field);
  own.updateData(deepCopy({ dimensions, measures: [...dataHandler.bindMeasures, ...encodedMeasures(binding)] }), rows);
  return shownTable(own);
}
