/*
 * Lays the dimensions out on two sides by their `axis` and puts a column for each pair of block
 * and measure behind the lead columns. Each side has its own `Grouping`, whose items are the
 * combinations of its dimensions, and a `Cube` over both gives the value where a row and a block
 * meet. `createGroupedTable` then adds row totals, folding and cells. The order of the value
 * columns is binding, because `figureIn` works out the block of a column from its index.
 */
import { recordOf } from '../../../kernel/records';
import { type Axis, Cube, itemsOf } from './Cube';
import { arrangeColumns, createColumn, createNumberColumn } from './columns';
import type { TableColumn, TableField, TableModel } from './contracts';
import { type Block, createCrossHeader, withTotalBlocks } from './crossHeader';
import type { ModelRequest } from './detail';
import { type Group, Grouping } from './Grouping';
import { createGroupedTable } from './groupedBody';
import type { FrameSource } from './source';
import { aggregateValues, chosenAggregation, totalName, totalsOf } from './totals';

/**
 * The `axis` of a dimension across the top, as a number or a text; with any other value, or none,
 * it goes down the side.
 */
const ACROSS = 2;

const keysOf = (grouping: Grouping) => grouping.branches().map((group) => grouping.keyOf(group));

/** A side of the table, from a source with one row for each combination of its dimensions. */
function createAxis(name: 'row' | 'column', source: FrameSource, fields: readonly TableField[]): Axis {
  // Level 0 is the first field, so the order of `fields` decides which groups enclose which,
  // wherever the source has their columns.
  const columns = fields.map(({ uuid }) => source.columns.indexOf(uuid));
  const read = (row: number, level: number) => source.value(row, columns[level]!);
  return { fields, grouping: new Grouping(name, source.rowCount, fields.length, read) };
}

/** A table with some dimensions down the side, others across the top, and the measures where they meet. */
export function buildCrosstabsModel(request: ModelRequest): TableModel {
  const { data, dimensions, chartConfig, clickStyle, textColour, foldedOf } = request;
  // Hidden measures drop out before the columns are made, as `figureIn` divides by the count of
  // those that have columns.
  const measures = request.measures.filter(({ show }) => show !== false);
  const basic = recordOf(chartConfig.basic);
  const isAcross = ({ axis }: TableField) => Number(axis) === ACROSS;
  const [down, across] = [dimensions.filter((field) => !isAcross(field)), dimensions.filter(isAcross)];
  const rowAxis = createAxis('row', data.distinct(down), down);
  // These have an order of their own, whichever of them the first rows have.
  const columnAxis = createAxis('column', data.groupBy(across), across);
  const { grouping } = columnAxis;
  const [foldedRows, foldedColumns] = [foldedOf?.('row'), foldedOf?.('column')];
  const blocks = withTotalBlocks(
    grouping.visible(foldedColumns),
    grouping,
    across,
    totalsOf(chartConfig, 'totalEventCol'),
  );

  const placeOf = ({ uuid }: TableField) => data.columns.indexOf(uuid);
  const write = (field: TableField, value: unknown) => data.write(placeOf(field), value);
  // The label names the whole path, such as "2024 / East / Sales", or "2024 / Total / Sales" for a
  // total within 2024.
  const valueColumn = (block: Block, measure: TableField, measureIndex: number): TableColumn => {
    const { total } = block;
    const prefix = grouping.prefix(block).map((value, level) => write(across[level]!, value));
    const names = [...prefix, ...(total ? [totalName(total.setting)] : []), data.labelOf(measure)];
    // The place of its setting keeps apart two totals of the same group.
    const group = total ? `column-total:${total.place}:${JSON.stringify(prefix)}` : grouping.keyOf(block);
    // `createColumn` takes the uuid of the measure as key, which would be the same in each block,
    // and sets `field`, by which the body looks for dimensions. The entries after the spread must
    // replace both.
    return {
      ...createColumn({ field: measure, kind: 'pivot-value', label: names.join(' / '), sourceIndex: placeOf(measure) }),
      key: `${group}:${measure.uuid}`,
      field: undefined,
      measure,
      measureIndex,
      across: { start: block.start, end: block.end },
      ...(total && { kind: 'pivot-total', totalEvent: total.setting }),
    };
  };
  const lead = [
    ...(basic.showNumberColumns ? [createNumberColumn(basic)] : []),
    ...down.map((field) =>
      createColumn({ field, kind: 'row-dimension', label: data.labelOf(field), sourceIndex: placeOf(field) }),
    ),
  ];
  const values = blocks.flatMap((block) => measures.map((measure, index) => valueColumn(block, measure, index)));
  const columns = arrangeColumns([...lead, ...values], lead.length);

  const figureIn =
    (cube: Cube) =>
    (row: Group, { index, measure, sourceIndex }: TableColumn): unknown => {
      // With 3 lead columns and 2 measures, index 8 gives (8 - 3) / 2 = 2.5, rounded down to 2:
      // the third block.
      const block = blocks[Math.floor((index - lead.length) / measures.length)]!;
      const aggregation = block.total && chosenAggregation(measure!, chartConfig);
      if (!aggregation) return cube.value(row, block, sourceIndex);
      // A chosen aggregation works on the blocks as shown, a folded group being one value. Other
      // totals stay out, or their parts would count twice.
      const inside = blocks.filter(({ total, start, end }) => !total && start >= block.start && end <= block.end);
      return aggregateValues(
        inside.map((one) => cube.value(row, one, sourceIndex)),
        aggregation,
      );
    };
  const branches = { row: () => keysOf(rowAxis.grouping), column: () => keysOf(grouping) };
  return createGroupedTable({
    type: 'Crosstabs',
    columns,
    headerRows: createCrossHeader({
      columns,
      lead: lead.length,
      blocks,
      grouping,
      names: across.map((field) => data.labelOf(field)),
      write: (group) => write(across[group.level]!, grouping.value(group.start, group.level)),
      nameOf: ({ measure, label }) => (measure ? data.labelOf(measure) : label),
      foldedRows,
      foldedColumns,
      rowBranches: branches.row(),
      columnBranches: branches.column(),
    }),
    frozenColumnCount: lead.length,
    chartConfig,
    clickStyle,
    textColour,
    grouping: rowAxis.grouping,
    dimensions: down,
    isFolded: foldedRows,
    totals: totalsOf(chartConfig, 'totalEventRow'),
    figure: figureIn(new Cube(data, rowAxis, columnAxis)),
    // The axes remain those of the full table, so `start` and `end` of rows and blocks still fit;
    // only the records behind them become fewer.
    figureAmong: (items) => {
      const itemOf = itemsOf(data, rowAxis);
      const records = Array.from({ length: data.rowCount }, (_, record) => record).filter((record) =>
        items.has(itemOf(record)),
      );
      return figureIn(new Cube(data.only(records).groupBy(dimensions), rowAxis, columnAxis));
    },
    write: ({ sourceIndex }, value) => data.write(sourceIndex, value),
    meta: {
      expandableKeys: {
        get row() {
          return branches.row();
        },
        get column() {
          return branches.column();
        },
      },
    },
  });
}
