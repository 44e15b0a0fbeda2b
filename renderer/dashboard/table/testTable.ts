/*
 * Turns a small literal sample into the model of a real table and prints that model as short
 * strings for assertions. `field` and `sumOf` describe columns, `tableOf` sends them with the rows
 * through a `DataHandler` and a `FrameSource` to the builder of the table type, and `textsOf`
 * reads back the cells.
 */
import { DataHandler } from '../../charts/core/data/DataHandler';
import { type Extensions, FieldType } from '../../contracts/widget';
import type { PlainRecord } from '../../kernel/records';
import type { TableField, TableModel, TableType } from './model/contracts';
import { buildCrosstabsModel } from './model/cross';
import { buildDetailModel } from './model/detail';
import { buildGroupModel } from './model/group';
import { drawnDimensions, FrameSource } from './model/source';

const BUILDERS = { BaseTable: buildDetailModel, GroupTable: buildGroupModel, Crosstabs: buildCrosstabsModel };

interface Sample {
  rows: unknown[][];
  dimensions?: TableField[];
  measures?: TableField[];
  chartConfig?: PlainRecord;
  /** Keys of branches. */
  folded?: readonly string[];
}

/** A field bound under its own name. */
export const field = (name: string, more: Partial<TableField> = {}): TableField =>
  ({ field: name, name, uuid: name, type: 3, ...more }) as TableField;

/**
 * `more` is spread last, so a caller can replace the type or the aggregate.
 */
export const sumOf = (name: string, more: Partial<TableField> = {}): TableField =>
  field(name, { type: FieldType.number, aggregate: 1, ...more });

/** A table as its widget makes it, for tests that need no page. Its fields name the columns of the rows. */
export function tableOf(type: TableType, { rows, chartConfig = {}, folded = [], ...fields }: Sample): TableModel {
  const { dimensions = [], measures = [] } = fields;
  const { extensions } = chartConfig as { extensions?: Extensions };
  const handler = new DataHandler({ definitions: { type, noDefaultAgg: type === 'BaseTable' }, extensions });
  // Rows are read by position: dimensions first, then measures. With `field('city')` and
  // `sumOf('sales')` a row is `['Rome', 5]`.
  const columns = [...dimensions, ...measures].map(({ field: name }) => name);
  // Must run before the next two lines, which read the fields back from the handler.
  handler.updateData({ dimensions, measures }, { columns, data: rows });
  const drawn = drawnDimensions(handler);
  const bindMeasures = handler.bindMeasures.map((measure) => handler.shownField(measure));
  return BUILDERS[type]({
    data: new FrameSource(handler, [...drawn, ...bindMeasures]),
    dimensions: drawn,
    measures: bindMeasures,
    chartConfig,
    // With no folded keys the builder gets `undefined`, not a test that fails for every key.
    foldedOf: () => (folded.length > 0 ? (key) => folded.includes(key) : undefined),
  });
}

/** What a table says, row by row. */
export const textsOf = ({ rows }: Pick<TableModel, 'rows'>): string[] =>
  rows.map(({ cells }) => cells.map(({ text }) => text || '·').join(' '));
