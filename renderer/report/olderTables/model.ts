import { DataHandler } from '../../charts/core/data/DataHandler';
import type { Extensions } from '../../contracts/widget';
import { adaptCurrentTableConfig } from '../../dashboard/table/config/adapt';
import { tableSchema } from '../../dashboard/table/config/schema';
import type { TableModel, TableType } from '../../dashboard/table/model/contracts';
import { buildCrosstabsModel } from '../../dashboard/table/model/cross';
import { buildDetailModel } from '../../dashboard/table/model/detail';
import { buildGroupModel } from '../../dashboard/table/model/group';
import { drawnDimensions, FrameSource } from '../../dashboard/table/model/source';
import type { PlainRecord } from '../../kernel/records';
import type { TableBinding, TableKind, TableRows } from './contracts';

const TYPES: Readonly<Record<TableKind, TableType>> = { 1: 'BaseTable', 2: 'GroupTable', 3: 'Crosstabs' };
const BUILDERS = { BaseTable: buildDetailModel, GroupTable: buildGroupModel, Crosstabs: buildCrosstabsModel };

/** The settings with all that the definition leaves out, and the table that they make of the rows. */
export function buildModel(
  kind: TableKind,
  settings: PlainRecord,
  rows: TableRows,
  binding: TableBinding,
): { model: TableModel; chartConfig: PlainRecord; type: TableType } {
  const type = TYPES[kind];
  const option = { chartConfig: settings, dimensions: binding.indexs, measures: binding.columns };
  const { chartConfig, dimensions, measures } = adaptCurrentTableConfig({
    option,
    schema: tableSchema(type)().chartConfig ?? [],
    type,
  });
  const extensions = chartConfig.extensions as Extensions | undefined;
  const handler = new DataHandler({ definitions: { type, noDefaultAgg: type === 'BaseTable' }, extensions });
  handler.updateData({ dimensions, measures } as never, rows);
  const drawn = drawnDimensions(handler);
  const bound = handler.bindMeasures.map((measure) => handler.shownField(measure));
  const model = BUILDERS[type]({
    data: new FrameSource(handler, [...drawn, ...bound]),
    dimensions: drawn,
    measures: bound,
    chartConfig,
  });
  return { model, chartConfig, type };
}
