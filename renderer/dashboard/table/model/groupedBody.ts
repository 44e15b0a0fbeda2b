import { isCalculated } from '../../../charts/core/data/advanced';
import type { PlainRecord } from '../../../kernel/records';
import { fieldOf } from './columns';
import type {
  CellStyle,
  HeaderCell,
  TableColumn,
  TableField,
  TableModel,
  TableSource,
  TotalSetting,
} from './contracts';
import { createTableModel } from './createTableModel';
import type { Group, Grouping, IsFolded } from './Grouping';
import { ItemSet } from './ItemSet';
import { CellMaker, ModelRow, type RowDetails } from './rows';
import { groupAt } from './segments';
import {
  aggregateValues,
  chosenAggregation,
  getTotalCellStyle,
  isOfWholeGroup,
  scopesOf,
  totalName,
  totalsRows,
} from './totals';

/** A row of a grouped or cross table: a combination of dimension values, a folded group of them, or a total. */
interface BodyRow extends Group {
  total?: { setting: TotalSetting; place: number };
}

/** The value of a measure for the items of a row. */
type Figure = (group: Group, column: TableColumn) => unknown;

interface BodyRequest {
  type: TableModel['type'];
  columns: readonly TableColumn[];
  headerRows: HeaderCell[][];
  frozenColumnCount: number;
  chartConfig: PlainRecord;
  clickStyle?(column: TableColumn): CellStyle | undefined;
  /** Of all texts that have none of their own. */
  textColour?: string;
  /** The combinations of the dimensions down the side, and the fields of these. */
  grouping: Grouping;
  dimensions: readonly TableField[];
  isFolded: IsFolded | undefined;
  totals: readonly TotalSetting[];
  figure: Figure;
  /** The same as if the dataset had these items alone. */
  figureAmong(items: ItemSet): Figure;
  write(column: TableColumn, value: unknown): string;
  meta?: TableModel['meta'];
}

/** The part of a table that grouped and cross tables have in common: groups that fold, and totals between them. */
export function createGroupedTable(request: BodyRequest): TableModel {
  const { type, columns, chartConfig, clickStyle, textColour, grouping, dimensions, isFolded, write, meta } = request;
  const levels = columns.map(({ field }) => (field ? dimensions.indexOf(field) : -1));
  const dimensionColumns = dimensions.map((_, level) => levels.indexOf(level));
  const shown = grouping.visible(isFolded);
  const rows = withTotals(shown, request, dimensionColumns);
  let count = 0;
  const numbers = rows.map(({ total }) => (total ? null : ++count));

  /** The level whose column has the name of a total: the first one that shows below what it sums up. */
  const labelLevel = ({ level }: Group) => dimensionColumns.findIndex((column, own) => own > level && column >= 0);

  /** The button that folds the group of a dimension cell. */
  const branchOf = (own: Group, index: number) => {
    const level = levels[index]!;
    if (level < 0 || level > own.level) return undefined;
    const group = grouping.groupOf(own.start, level);
    if (!grouping.isBranch(group)) return undefined;
    const branchKey = grouping.keyOf(group);
    return { branchKey, branchAxis: grouping.axis, isExpanded: !isFolded?.(branchKey) };
  };
  const columnStyles = columns.map(({ totalEvent }) => totalEvent && { style: getTotalCellStyle(totalEvent) });
  const detailsOf = (own: BodyRow): RowDetails => {
    const { start, end, level, total } = own;
    if (!total) {
      const dimensionTuple = dimensions.map((_, at) => (at <= level ? grouping.value(start, at) : null));
      const isGroup = level < grouping.depth - 1;
      return {
        sourceIndex: start,
        dimensionTuple,
        special: (index) => columnStyles[index] ?? branchOf(own, index),
        ...(isGroup && { groupKey: grouping.keyOf(own), level }),
      };
    }
    const style = getTotalCellStyle(total.setting);
    const styles = columnStyles.map((own) => ({ style: { ...own?.style, ...style } }));
    return {
      type: 'total',
      key: `total:${total.place}:${JSON.stringify(grouping.prefix(own))}`,
      sourceIndex: end - 1,
      dimensionTuple: grouping.prefix(own),
      totalScopeLevel: level,
      isGrandTotal: level < 0,
      label: labelOf(dimensionColumns, labelLevel(own)),
      special: (index) => styles[index],
    };
  };
  const details = rows.map(detailsOf);

  // Totals of a cross table add up the rows that their reader sees, others all that is below them.
  const parts = type === 'Crosstabs' || !isFolded ? shown : grouping.visible(undefined);
  const starts = Int32Array.from([...parts.map(({ start }) => start), grouping.count]);

  const rowOf = new Int32Array(grouping.count);
  for (const [row, { start, end, total }] of rows.entries()) if (!total) rowOf.fill(row, start, end);
  /** What the row of an item says, and what it doesn't as its group is folded. */
  const valuesOfItems = ({ value, text, columns: keys }: TableSource): TableSource => {
    const isHidden = (item: number, column: number) => levels[column]! > rows[rowOf[item]!]!.level;
    const hidden = (item: number, column: number) => grouping.value(item, levels[column]!);
    return {
      rowCount: grouping.count,
      columns: keys,
      value: (item, column) => (isHidden(item, column) ? hidden(item, column) : value(rowOf[item]!, column)),
      text: (item, column) =>
        isHidden(item, column) ? write(columns[column]!, hidden(item, column)) : text(rowOf[item]!, column),
    };
  };

  /** The table as if the dataset had these items alone. */
  const tableOf = (items: ItemSet, figure: Figure): TableModel => {
    const totalValues = new Map<string, unknown>();
    const totalValue = (row: number, column: TableColumn): unknown => {
      const own = rows[row]!;
      const measure = fieldOf(column)!;
      const key = `${row}:${column.index}`;
      if (!totalValues.has(key)) {
        const chosen = chosenAggregation(measure, chartConfig);
        // Means, distinct counts, ranks and shares are no amounts to add up: that of the whole group takes their place.
        const value =
          !chosen && (isOfWholeGroup(measure) || totalsRows(chartConfig))
            ? figure(own, column)
            : aggregateValues(
                partsIn(own, parts, starts).flatMap((part) => (items.hasPartOf(part) ? [figure(part, column)] : [])),
                chosen ?? 'sum',
              );
        totalValues.set(key, value);
      }
      return totalValues.get(key);
    };
    const value = (row: number, index: number): unknown => {
      const own = rows[row]!;
      const column = columns[index]!;
      const level = levels[index]!;
      if (column.isNumber) return numbers[row];
      if (level >= 0 && own.total && level === labelLevel(own)) return totalName(own.total.setting);
      if (level >= 0) return level <= own.level ? grouping.value(own.start, level) : null;
      return own.total ? totalValue(row, column) : figure(own, column);
    };
    const source: TableSource = {
      rowCount: rows.length,
      columns: columns.map(({ key }) => key),
      value,
      text: (row, index) => {
        const own = value(row, index);
        const isName = rows[row]!.total && levels[index] === labelLevel(rows[row]!);
        return own === null || columns[index]!.isNumber || isName ? String(own ?? '') : write(columns[index]!, own);
      },
    };
    const isData = (row: number) => !rows[row]!.total;
    const maker = new CellMaker({ source, columns, chartConfig, clickStyle, textColour, isData });
    const model = createTableModel({
      type,
      columns,
      rows: rows.flatMap((own, position) =>
        items.hasPartOf(own) ? [new ModelRow(maker, position, details[position])] : [],
      ),
      source,
      headerRows: request.headerRows,
      frozenColumnCount: request.frozenColumnCount,
      meta: { ...meta, dimensionColumnIndexes: dimensionColumns },
      only(passes, isFixed, values) {
        const own = valuesOfItems(values);
        const left = items.filter((item) => passes(own, item));
        if (left.size === items.size) return model;
        let among: Figure | undefined;
        return tableOf(left, (group, column) => {
          const measure = fieldOf(column)!;
          const isSame = left.sizeOf(group) === items.sizeOf(group) || !left.hasPartOf(group);
          if (isSame && (isFixed(measure) || !isCalculated(measure))) return figure(group, column);
          if (isFixed(measure)) return null;
          among ??= request.figureAmong(left);
          return among(group, column);
        });
      },
    });
    return model;
  };
  return tableOf(ItemSet.all(grouping.count), request.figure);
}

/** The name of a total covers the dimensions behind its own, as far as their columns stand side by side. */
function labelOf(columns: readonly number[], level: number) {
  const deeper = columns.slice(level).filter((column) => column >= 0);
  const column = deeper[0]!;
  const isTogether = deeper.every((own, place) => own === column + place);
  return isTogether && deeper.length > 1 ? { column, colSpan: deeper.length } : undefined;
}

/** Those of the parts that a group has; their `starts` end with the count of all items. */
function partsIn({ start, end }: Group, parts: readonly Group[], starts: Int32Array): Group[] {
  const inside: Group[] = [];
  for (let place = groupAt(starts, start); place < parts.length && parts[place]!.start < end; place++) {
    inside.push(parts[place]!);
  }
  return inside;
}

/**
 * The rows with their totals: outer ones come first before a group and last behind it, and grand totals at the very end. A
 * folded group is its own total.
 */
function withTotals(shown: readonly Group[], request: BodyRequest, columns: readonly number[]): BodyRow[] {
  const { grouping, dimensions, totals } = request;
  const before = new Map<number, BodyRow[]>();
  const behind = new Map<number, BodyRow[]>();
  const grand: BodyRow[] = [];
  const scopes = scopesOf(totals, dimensions);
  for (const [place, setting] of totals.entries()) {
    const scope = scopes[place];
    // The name needs a column of its own.
    if (scope === undefined || !columns.some((column, level) => level > scope && column >= 0)) continue;
    const isTop = setting.TotalPosition === 'top';
    let last = -1;
    for (const { start, level } of shown) {
      const group = grouping.groupOf(start, scope);
      if (level <= scope || group.start === last) continue;
      last = group.start;
      const row = { ...group, total: { setting, place } };
      const [places, item] = isTop ? [before, group.start] : [behind, group.end];
      if (scope < 0) grand.push(row);
      else places.set(item, [...(places.get(item) ?? []), row]);
    }
  }
  const inOrder = (rows: BodyRow[] = [], sign: number) =>
    rows.toSorted((one, other) => sign * (one.level - other.level));
  const rows = shown.flatMap((group) => [
    ...inOrder(before.get(group.start), 1),
    group,
    ...inOrder(behind.get(group.end), -1),
  ]);
  return [...rows, ...grand];
}
