/*
 * Groups the records by their dimensions and leaves rows, folding and totals to
 * `createGroupedTable`. That asks `figure` for measures: a single record is read from the data
 * directly, while a larger group is read from the data grouped anew at its level. `Grouping` has
 * its own order of items, so record numbers and item numbers must not be mixed; `grouping.order`
 * leads from an item to its record.
 */
import { recordOf } from '../../../kernel/records';
import { arrangeColumns, createColumn, createNumberColumn, frozenCount } from './columns';
import type { HeaderCell, TableColumn, TableField, TableModel } from './contracts';
import type { ModelRequest } from './detail';
import { type Group, Grouping, type IsFolded } from './Grouping';
import { createGroupedTable } from './groupedBody';
import { groupColumns, plainHeader } from './header';
import type { FrameSource } from './source';
import { totalsOf } from './totals';

/** A table whose rows stand in groups that can be folded, with totals. */
export function buildGroupModel(request: ModelRequest): TableModel {
  const { data, dimensions, measures, chartConfig, clickStyle, textColour } = request;
  const basic = recordOf(chartConfig.basic);
  const columnsOf = (fields: readonly TableField[], kind: 'dimension' | 'measure') =>
    fields
      .filter(({ show }) => show !== false)
      .map((field) =>
        createColumn({ field, kind, label: data.labelOf(field), sourceIndex: data.columns.indexOf(field.uuid) }),
      );
  const bound = [...columnsOf(dimensions, 'dimension'), ...columnsOf(measures, 'measure')];
  const all = basic.showNumberColumns ? [createNumberColumn(basic), ...bound] : bound;
  const { columns: grouped, headerRows } = groupColumns(all, chartConfig);
  const frozenColumnCount = frozenCount(basic, grouped.length);
  const columns = arrangeColumns(grouped, frozenColumnCount);

  // Level and column number are the same here, so the data must have the dimensions as its first
  // columns, in this order. Hidden dimensions have no column in the table but still form groups.
  const grouping = new Grouping('group', data.rowCount, dimensions.length, (record, level) =>
    data.value(record, level),
  );
  const isFolded = request.foldedOf?.('group');
  const groupValue = groupValues(data, dimensions, grouping);
  return createGroupedTable({
    type: 'GroupTable',
    columns,
    headerRows: withToggle(headerRows.length > 0 ? headerRows : plainHeader(columns), columns, grouping, isFolded),
    frozenColumnCount,
    chartConfig,
    clickStyle,
    textColour,
    grouping,
    dimensions,
    isFolded,
    totals: totalsOf(chartConfig, 'totalEvent'),
    // With 3 dimensions, levels 0 and 1 are groups and level 2 is a record. A grand total has
    // level -1 and so counts as a group.
    figure: (group, column) =>
      group.level < grouping.depth - 1
        ? groupValue(group, column)
        : data.value(grouping.order[group.start]!, column.sourceIndex),
    figureAmong: ({ has }) => {
      // The place in `order` is the item number that `has` expects; what remains are record
      // numbers, as `only` needs them.
      const records = grouping.order.filter((_, item) => has(item));
      return groupValues(data.only(records), dimensions, grouping);
    },
    write: ({ sourceIndex }, value) => data.write(sourceIndex, value),
    meta: {
      expandableKeys: {
        get group() {
          return grouping.branches().map((group) => grouping.keyOf(group));
        },
      },
    },
  });
}

/** The measures of whole groups, from the rows before they were grouped. */
function groupValues(data: FrameSource, dimensions: readonly TableField[], grouping: Grouping) {
  // Each level is grouped when a value of it is first asked for, and kept for all later cells.
  const levels = new Map<number, (start: number, column: number) => unknown>();
  return ({ start, level }: Group, { sourceIndex }: TableColumn): unknown => {
    let read = levels.get(level);
    if (!read) {
      // Level 1 groups by the first two dimensions, level -1 by none, which puts all rows
      // together.
      const groups = data.groupBy(dimensions.slice(0, level + 1));
      const places = new Map<number, number>();
      for (let row = 0; row < groups.rowCount; row++) {
        const prefix = Array.from({ length: level + 1 }, (_, above) => groups.value(row, above));
        // Rows of the grouped data may come in another order than the groups of the table, so each
        // is found by its values and noted under the item where its group starts.
        places.set(grouping.find(prefix), row);
      }
      // A group without any row left has null. `column` is a place in `data`, so the grouped
      // source must have its columns in the same places.
      read = (item, column) => (places.has(item) ? groups.value(places.get(item)!, column) : null);
      levels.set(level, read);
    }
    return read(start, sourceIndex);
  };
}

/** The header of the first dimension folds all groups. */
function withToggle(
  headerRows: HeaderCell[][],
  columns: readonly TableColumn[],
  grouping: Grouping,
  isFolded: IsFolded | undefined,
): HeaderCell[][] {
  const first = columns.find(({ kind }) => kind === 'dimension');
  const branches = grouping.branches();
  if (!first || branches.length === 0) return headerRows;
  // One open branch is enough to count as expanded; only when all are folded does the button show
  // the opposite.
  const isExpanded = !isFolded || branches.some((group) => !isFolded(grouping.keyOf(group)));
  // The branch has no key, which makes it stand for the whole axis. Headings over several columns
  // have no `columnKey` and stay as they are.
  return headerRows.map((cells) =>
    cells.map((cell) => (cell.columnKey === first.key ? { ...cell, branches: [{ axis: 'group', isExpanded }] } : cell)),
  );
}
