import {
  type AggregationName,
  aggregateGroups,
  cellAggType,
  chartPolicy,
  createCalcMethods,
} from '../../../kernel/aggregation';
import type { Expression } from '../../../kernel/expression';
import { DataFrame } from '../../../kernel/frame/DataFrame';
import type { RowGroups } from '../../../kernel/frame/Groupby';
import type { BoundField, FieldLists } from '../../contracts';
import { sourceColumn } from './columns';
import { filtersValues } from './conditions';
import { type FormulaColumns, parseColumnFormula, weightedMeans } from './weightedMean';

const methods = createCalcMethods(chartPolicy);

type Method = (typeof methods)[AggregationName];

/** Gives no result at all when the first list is empty. */
const ofFilled =
  (method: Method): Method =>
  (lists) =>
    lists[0]?.length ? method(lists) : [];

export const CalcMethods = {
  ...methods,
  min: ofFilled(methods.min),
  max: ofFilled(methods.max),
  head: ofFilled(methods.head),
  tail: ofFilled(methods.tail),
};

/** What happens to the measures of a widget when its rows are grouped. */
export interface AggregationMap {
  /** From the id of a field to its aggregation, in the order of the fields. */
  values: ReadonlyMap<string, AggregationName>;
  /** From the id of a weighted mean to its formula. */
  fv: ReadonlyMap<string, Expression>;
  /** From the name of a dataset column that a formula needs to the id under which it joins the working table. */
  nameDict: ReadonlyMap<string, string>;
  /** Fields of which the reader gets no values: a sum of none would be 0, and look like an answer. */
  unknown: ReadonlySet<string>;
  /** The rows are groups that somebody has made by the same aggregations. */
  ofGroups: boolean;
}

/** A field without any setting leaves rows as they are; one that is bound raw shows the first value of each group. */
const groupsRows = ({ aggregate }: BoundField) =>
  aggregate === 0 || aggregate === 'none' || cellAggType.resolveAggName(aggregate) !== undefined;

/** A newer client may know an aggregation that this one lacks. Any other in its place would look like the right number. */
function checkKnown({ aggregate, name }: BoundField): void {
  const isCode = aggregate === 'none' || !Number.isNaN(Number(aggregate ?? 0));
  if (isCode || cellAggType.resolveAggName(aggregate) !== undefined) return;
  throw new Error(`Nobody here knows the aggregation "${aggregate}" of ${name}`);
}

export function createAggMap(
  { columns, filters, tooltips }: FieldLists,
  formulas: FormulaColumns = {},
  /** Whether the reader gets no values of a field, or of a column by its name. */
  lacks: (field: BoundField | string) => boolean = () => false,
  ofGroups = false,
): AggregationMap {
  const values = new Map<string, AggregationName>();
  const fv = new Map<string, Expression>();
  const unknown = new Set<string>();
  // A table of details stays one, also when a filter or a tooltip on it would aggregate.
  [...columns, ...filters, ...tooltips].forEach(checkKnown);
  const areDetails = columns.length > 0 && !columns.some(groupsRows);
  const groupFilters = filters.filter((field) => !filtersValues(field));
  for (const field of areDetails ? [] : [...columns, ...groupFilters, ...tooltips]) {
    const aggregation = cellAggType.resolveAggName(field.aggregate) ?? 'head';
    values.set(field.uuid, aggregation);
    const calculated =
      aggregation === 'weightMean' && !ofGroups ? sourceColumn(field, Object.keys(formulas)) : undefined;
    const expression = calculated !== undefined && parseColumnFormula(formulas[calculated]!);
    if (expression) fv.set(field.uuid, expression);
    if (expression ? expression.names.some(lacks) : lacks(field)) unknown.add(field.uuid);
  }
  const names = new Set([...fv.values()].flatMap((expression) => expression.names));
  return { values, fv, unknown, ofGroups, nameDict: new Map(Array.from(names, (name) => [name, crypto.randomUUID()])) };
}

/** What is drawn for several groups together. All others can't be joined: a mean of means is none. */
const JOINED: Partial<Record<AggregationName, 'sum' | 'sumEmpty' | 'min' | 'max'>> = {
  sum: 'sum',
  count: 'sum',
  sumEmpty: 'sumEmpty',
  min: 'min',
  max: 'max',
};

/** A group that stands alone is taken as it is. */
function joinGroups(name: AggregationName, column: readonly unknown[], groups: RowGroups): unknown[] {
  const sizes = new Uint32Array(groups.count);
  for (const group of groups.of) sizes[group]!++;
  return aggregateGroups(JOINED[name] ?? 'head', column, groups, chartPolicy).map((joined, group) =>
    sizes[group] === 1 ? column[groups.firstRows[group]!] : joined,
  );
}

/**
 * One row per combination of the key columns, with the keys first and then each aggregated field. A frame in which
 * nothing is aggregated keeps its rows.
 */
export function aggregateFrame(frame: DataFrame, keys: readonly string[], aggMap: AggregationMap): DataFrame {
  const { values, fv, nameDict, unknown, ofGroups } = aggMap;
  if (values.size === 0) return frame;
  const { rowGroups, keyColumns } = frame.groupby([...keys]);
  const aggregated = (id: string, name: AggregationName): readonly unknown[] => {
    if (unknown.has(id)) return new Array(rowGroups.count).fill(null);
    const column = frame.getColumnData(id);
    if (ofGroups) return joinGroups(name, column, rowGroups);
    // The one row of a card shows as it is; only how many there are has to be found out.
    if (keys.length === 0 && frame.size === 1 && name !== 'count' && name !== 'dcount') return column;
    if (name !== 'weightMean') return aggregateGroups(name, column, rowGroups, chartPolicy);
    const expression = fv.get(id);
    if (!expression) return new Array(rowGroups.count).fill(null);
    const sums = new Map(
      expression.names.map((name) => [
        name,
        aggregateGroups('sum', frame.getColumnData(nameDict.get(name)!), rowGroups, chartPolicy),
      ]),
    );
    return weightedMeans(expression, sums, rowGroups.count);
  };
  return DataFrame.ofColumns([
    ...keys.map((key, position) => [key, keyColumns[position]!] as const),
    ...Array.from(values, ([id, name]) => [id, aggregated(id, name)] as const),
  ]);
}
