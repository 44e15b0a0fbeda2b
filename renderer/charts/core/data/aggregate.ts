import {
  type AggregationName,
  aggregateGroups,
  cellAggType,
  chartPolicy,
  joinGroups,
  weightedMeans,
} from '../../../kernel/aggregation';
import type { Expression } from '../../../kernel/expression';
import { DataFrame } from '../../../kernel/frame/DataFrame';
import type { BoundField, FieldLists } from '../../contracts';
import { sourceColumn } from './columns';
import { filtersValues } from './conditions';
import { type FormulaColumns, parseColumnFormula } from './weightedMean';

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
  [0, '0', 'none'].includes(aggregate as string) || cellAggType.resolveAggName(aggregate) !== undefined;

/** A newer client may know an aggregation that this one lacks. Any other in its place would look like the right number. */
function checkKnown({ aggregate, name }: BoundField): void {
  if (cellAggType.isUnknown(aggregate)) throw new Error(`Nobody here knows the aggregation "${aggregate}" of ${name}`);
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
    if (ofGroups) return joinGroups(name, column, rowGroups, chartPolicy);
    // The one row of a card shows as it is; only how many there are has to be found out.
    if (keys.length === 0 && frame.size === 1 && name !== 'count' && name !== 'dcount') return column;
    if (name !== 'weightMean') return aggregateGroups(name, column, rowGroups, chartPolicy);
    const expression = fv.get(id);
    if (!expression) return new Array(rowGroups.count).fill(null);
    return weightedMeans(expression, (name) => frame.getColumnData(nameDict.get(name)!), rowGroups, chartPolicy);
  };
  return DataFrame.ofColumns([
    ...keys.map((key, position) => [key, keyColumns[position]!] as const),
    ...Array.from(values, ([id, name]) => [id, aggregated(id, name)] as const),
  ]);
}
