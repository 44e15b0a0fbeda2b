/*
 * Turns each record of the dataset into one row, and defines the request that the grouped and
 * cross tables are built from too. Columns are chosen, grouped under headings and then arranged;
 * from there on a column number means the place in the table, and `sourceIndex` leads back to the
 * place in the data. Rows hold no values but ask the shared `CellMaker`, which reads through
 * `source`.
 */
import { type PlainRecord, recordOf } from '../../../kernel/records';
import { arrangeColumns, createColumn, createNumberColumn, frozenCount } from './columns';
import type { BranchAxis, CellStyle, TableColumn, TableField, TableModel, TableSource } from './contracts';
import { createTableModel } from './createTableModel';
import type { IsFolded } from './Grouping';
import { groupColumns } from './header';
import { CellMaker, ModelRow } from './rows';
import type { FrameSource } from './source';

/** What the models of all kinds are made from. */
export interface ModelRequest {
  data: FrameSource;
  dimensions: readonly TableField[];
  measures: readonly TableField[];
  chartConfig: PlainRecord;
  clickStyle?(column: TableColumn): CellStyle | undefined;
  /** Of all texts that have none of their own. */
  textColour?: string;
  /** Which branches of an axis the reader has folded; nothing while all are open. */
  foldedOf?(axis: BranchAxis): IsFolded | undefined;
}

/**
 * A field without `show` is shown; only an exact `false` hides it.
 */
const isShown = ({ show, noSuchField }: TableField) => show !== false && !noSuchField;

/** A table with a row for each one of the dataset. */
export function buildDetailModel({
  data,
  dimensions,
  measures,
  chartConfig,
  clickStyle,
  textColour,
}: ModelRequest): TableModel {
  const basic = recordOf(chartConfig.basic);
  const columnsOf = (fields: readonly TableField[], kind: 'dimension' | 'measure') =>
    fields
      .filter(isShown)
      .map((field) =>
        createColumn({ field, kind, label: data.labelOf(field), sourceIndex: data.columns.indexOf(field.uuid) }),
      );
  const bound = [...columnsOf(dimensions, 'dimension'), ...columnsOf(measures, 'measure')];
  const all = basic.showNumberColumns ? [createNumberColumn(basic), ...bound] : bound;
  const { columns: grouped, headerRows } = groupColumns(all, chartConfig);
  // Row numbers count as a column here. A `freezeCols` of 5 with 3 columns gives 3, and one that
  // is no number gives 0.
  const frozenColumnCount = frozenCount(basic, grouped.length);
  const columns = arrangeColumns(grouped, frozenColumnCount);
  // Row numbers have the `sourceIndex` -1, where the data has no column, so they come from the
  // position: row 0 reads 1.
  const readers = columns.map(({ isNumber, sourceIndex }) =>
    isNumber ? (row: number) => row + 1 : data.reader(sourceIndex),
  );
  const source: TableSource = {
    rowCount: data.rowCount,
    columns: columns.map(({ key }) => key),
    value: (row, column) => readers[column]!(row),
    text: (row, column) => {
      const { isNumber, sourceIndex } = columns[column]!;
      return isNumber ? String(row + 1) : data.text(row, sourceIndex);
    },
  };
  const maker = new CellMaker({ source, columns, chartConfig, clickStyle, textColour });
  const rows = Array.from({ length: data.rowCount }, (_, position) => new ModelRow(maker, position));
  const meta = { sourceRowCount: data.rowCount };
  // Where `headerRows` is empty, `createTableModel` puts a plain header in its place.
  return createTableModel({ type: 'BaseTable', columns, rows, source, headerRows, frozenColumnCount, meta });
}
