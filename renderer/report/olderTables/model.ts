import { DataHandler } from '../../charts/core/data/DataHandler';
import type { Extensions } from '../../contracts/widget';
import { normalizeShow } from '../../dashboard/records/headerTree';
import { adaptCurrentTableConfig } from '../../dashboard/table/config/adapt';
import { tableSchema } from '../../dashboard/table/config/schema';
import type { TableColumn, TableModel, TableType } from '../../dashboard/table/model/contracts';
import { buildCrosstabsModel } from '../../dashboard/table/model/cross';
import { buildDetailModel } from '../../dashboard/table/model/detail';
import { buildGroupModel } from '../../dashboard/table/model/group';
import { drawnDimensions, FrameSource } from '../../dashboard/table/model/source';
import { type PlainRecord, recordOf } from '../../kernel/records';
import type { TableBinding, TableKind, TableRows } from './contracts';
import { passingRows } from './filters';

const TYPES: Readonly<Record<TableKind, TableType>> = { 1: 'BaseTable', 2: 'GroupTable', 3: 'Crosstabs' };
const BUILDERS = { BaseTable: buildDetailModel, GroupTable: buildGroupModel, Crosstabs: buildCrosstabsModel };

export interface BuiltModel {
  model: TableModel;
  /** The settings, with all that the definition leaves out. */
  chartConfig: PlainRecord;
  type: TableType;
  /** Any value as a column shows its own. */
  write(column: TableColumn, value: unknown): string;
  /** Where its rows stand among those that the script gave; nothing where it has all of them. */
  places?: readonly number[];
}

/**
 * Scripts hand in rows that end early or go on behind the columns: one of them is no reason to show none. They also change
 * their own list and hand it in again, while what was read of a list is kept for it: so each table has another one.
 */
function evenRows(rows: TableRows): TableRows {
  const { columns, data } = rows;
  if (!Array.isArray(columns) || !Array.isArray(data)) return rows;
  const isEven = (cells: unknown) => Array.isArray(cells) && cells.length === columns.length;
  if (data.every(isEven)) return { columns, data: [...data] };
  const cellsOf = (cells: unknown): unknown[] => (Array.isArray(cells) ? cells : []);
  return {
    columns,
    data: data.map((cells) => (isEven(cells) ? cells : columns.map((_, place) => cellsOf(cells)[place] ?? null))),
  };
}

/** The table that settings make of the rows which pass all filters. */
export function buildModel(
  kind: TableKind,
  settings: PlainRecord,
  given: TableRows,
  binding: TableBinding,
  filters?: unknown,
): BuiltModel {
  const rows = evenRows(given);
  const type = TYPES[kind];
  const option = { chartConfig: settings, dimensions: binding.indexs, measures: binding.columns };
  const { chartConfig, dimensions, measures } = adaptCurrentTableConfig({
    option,
    schema: tableSchema(type)().chartConfig ?? [],
    type,
  });
  const extensions = chartConfig.extensions as Extensions | undefined;
  const handler = new DataHandler({ definitions: { type, noDefaultAgg: type === 'BaseTable' }, extensions });
  const places = passingRows(rows, filters, binding);
  const passing = places ? { ...rows, data: places.map((place) => rows.data[place]!) } : rows;
  handler.updateData({ dimensions, measures } as never, passing);
  const drawn = drawnDimensions(handler);
  const bound = handler.bindMeasures.map((measure) => handler.shownField(measure));
  const data = new FrameSource(handler, [...drawn, ...bound]);
  const model = BUILDERS[type]({ data, dimensions: drawn, measures: bound, chartConfig });
  return {
    model: normalizeShow(recordOf(chartConfig.head).show) ? model : { ...model, headerRows: [] },
    chartConfig,
    type,
    places,
    write: ({ sourceIndex }, value) => data.write(sourceIndex, value),
  };
}
