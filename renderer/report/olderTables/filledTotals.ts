import { isCalculated } from '../../charts/core/data/advanced';
import { fieldOf } from '../../dashboard/table/model/columns';
import type { TableColumn, TableRow, TableSource } from '../../dashboard/table/model/contracts';
import { aggregateValues, chosenAggregation, resolveAggregationName } from '../../dashboard/table/model/totals';
import { textOf } from '../../kernel/frame/Column';
import type { BuiltModel } from './model';

/** Whether a cell adds up others: in the row of a total, or in its column. */
export const isTotal = ({ type }: TableRow, { kind }: TableColumn): boolean =>
  type === 'total' || kind === 'pivot-total';

/** How a total comes from the values that it stands beside. Nothing where it can't: they hide what they count. */
function aggregationOf(column: TableColumn, { chartConfig }: BuiltModel) {
  const measure = fieldOf(column)!;
  const chosen = chosenAggregation(measure, chartConfig);
  if (chosen) return chosen;
  const own = resolveAggregationName(measure.aggregate ?? 'sum');
  return own === 'dcount' || isCalculated(measure) ? undefined : own === 'count' ? 'sum' : own;
}

/**
 * The values of a table with others in some places, by column and row. Totals come from the values that they stand beside
 * where one of these is another; all else stays as the table has it.
 */
export function totalsOver(built: BuiltModel, places: ReadonlyMap<number, ReadonlyMap<number, unknown>>): TableSource {
  const { model, write } = built;
  const { source, columns } = model;
  // What the reader has filtered away leaves a gap, and is no part of any total.
  const rows: (TableRow | undefined)[] = [];
  for (const row of model.rows) rows[row.position] = row;
  const parts = columns.map((total) =>
    total.kind === 'pivot-total'
      ? columns.filter(
          ({ kind, across, measureIndex }) =>
            kind === 'pivot-value' &&
            measureIndex === total.measureIndex &&
            across!.start >= total.across!.start &&
            across!.end <= total.across!.end,
        )
      : [total],
  );
  const isChanged = (row: number, column: number) => parts[column]!.some(({ index }) => places.get(index)?.has(row));
  const isChangedBetween = (first: number, last: number, column: number) =>
    parts[column]!.some(({ index }) =>
      [...(places.get(index)?.keys() ?? [])].some((row) => row >= first && row <= last),
    );

  /** The rows that a total sums up stand together, on one side of it. */
  const groupOf = (total: TableRow): [first: number, last: number] => {
    const group = total.dimensionTuple ?? [];
    const isInside = (row: number) =>
      !rows[row] || group.every((value, level) => textOf(rows[row]!.dimensionTuple?.[level]) === textOf(value));
    let [first, last] = [total.position, total.position];
    while (first > 0 && isInside(first - 1)) first--;
    while (last < rows.length - 1 && isInside(last + 1)) last++;
    return [first, last];
  };

  const known = new Map<string, unknown>();
  const totalDown = (row: number, column: number): unknown => {
    const aggregation = fieldOf(columns[column]!) && aggregationOf(columns[column]!, built);
    if (!aggregation) return source.value(row, column);
    const [first, last] = groupOf(rows[row]!);
    if (!isChangedBetween(first, last, column)) return source.value(row, column);
    const values: unknown[] = [];
    for (let place = first; place <= last; place++) if (rows[place]?.type === 'data') values.push(value(place, column));
    return aggregateValues(values, aggregation);
  };
  const totalAcross = (row: number, column: number): unknown => {
    const aggregation = aggregationOf(columns[column]!, built);
    if (!aggregation || !isChanged(row, column)) return source.value(row, column);
    const values = parts[column]!.map(({ index }) => value(row, index));
    return aggregateValues(values, aggregation);
  };
  const value = (row: number, column: number): unknown => {
    const own = places.get(column);
    if (own?.has(row)) return own.get(row);
    const { kind } = columns[column]!;
    const isSummed = kind === 'measure' || kind === 'pivot-value' || kind === 'pivot-total';
    const shown = rows[row];
    if (!shown || !isSummed || !isTotal(shown, columns[column]!)) return source.value(row, column);
    const key = `${row}:${column}`;
    if (!known.has(key)) known.set(key, shown.type === 'total' ? totalDown(row, column) : totalAcross(row, column));
    return known.get(key);
  };
  return {
    rowCount: source.rowCount,
    columns: source.columns,
    value,
    text: (row, column) => {
      const now = value(row, column);
      return Object.is(now, source.value(row, column)) ? source.text(row, column) : write(columns[column]!, now);
    },
  };
}
