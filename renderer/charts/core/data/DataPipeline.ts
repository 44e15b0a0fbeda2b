import { FieldType } from '../../../contracts/widget';
import { textOf } from '../../../kernel/frame/Column';
import { DataFrame } from '../../../kernel/frame/DataFrame';
import { Series } from '../../../kernel/frame/Series';
import { mixesDays, plainDay } from '../../../kernel/periods';
import type { BoundField, FieldLists } from '../../contracts';
import { type AllTimes, applyCalculations, isCalculated, runsOn } from './advanced';
import { type AggregationMap, aggregateFrame } from './aggregate';
import { type ColumnLists, getAsec, readNumber, type SortSettings, sourceColumn } from './columns';
import type { FilterContext } from './FilterContext';
import { fieldType } from './format/format';
import { periodOf } from './periods';
import { createSelector, filter_by_selector } from './selectors';
import { gatherBy, sortBy } from './treeSort';

/**
 * How the rows of a dataset become what a widget draws. In this order:
 *
 *   filter the rows          `FilterContext.resolvePreAgg`, and `filter_by_drill` below a drilled value
 *   take the bound columns   `selectRows`
 *   choose, group, sum up    `aggregateRows`
 *   filter, calculate, sort  `arrangeGroups`
 */
export interface Binding {
  option: FieldLists;
  columns: ColumnLists;
  aggMap: AggregationMap;
  filterContext: FilterContext;
  allTimes?: AllTimes;
}

/** One column for each bound field, under the field's id; empty where the dataset has none. */
export function selectRows(source: DataFrame, { option, columns, aggMap }: Binding): DataFrame {
  const { selectors, columns: measures, tooltips, filters } = option;
  // The drawn measures come right behind the dimensions; what only filters or explains them comes last.
  const fields = [...selectors, ...columns.renderIndexs, ...measures, ...tooltips, ...filters];
  const selected = source.pick([
    ...fields.map((field) => ({ from: sourceColumn(field, source.$columns) ?? field.uuid, to: field.uuid })),
    ...Array.from(aggMap.nameDict, ([name, id]) => ({ from: name, to: id })),
  ]);
  const numbers = [...measures, ...tooltips, ...filters].filter((field) => fieldType(field) === FieldType.number);
  const ids = new Set([...numbers.map(({ uuid }) => uuid), ...aggMap.nameDict.values()]);
  return selected.mapColumns((name) => (ids.has(String(name)) ? readNumber : undefined));
}

/**
 * Puts the periods that dimensions show in place of their dates, where rows are grouped at all. A day is one day, in however
 * many ways a column writes it.
 */
export function withPeriods(selected: DataFrame, { option, columns: { renderIndexs }, aggMap }: Binding): DataFrame {
  if (aggMap.values.size === 0) return selected;
  const isDrawn = new Set(renderIndexs);
  const changes = [...option.selectors, ...renderIndexs].map((field) => {
    const period = isDrawn.has(field) ? periodOf(field) : undefined;
    const isMixed = fieldType(field) === FieldType.date && mixesDays(selected.textsIn(field.uuid));
    const change = isMixed && period ? (value: unknown) => period(plainDay(value)) : isMixed ? plainDay : period;
    return [field.uuid, change] as const;
  });
  const byId = new Map(changes);
  return changes.some(([, change]) => change) ? selected.mapColumns((name) => byId.get(String(name))) : selected;
}

/**
 * Groups the rows that the selector bar leaves, which are the `chosen` ones. `selectDf` has the combinations of values that
 * the bar can offer.
 */
export function aggregateRows(rows: DataFrame, binding: Binding) {
  const { option, columns, aggMap, filterContext } = binding;
  const selected = withPeriods(rows, binding);
  const ids = columns.selectColumns;
  const groupsOf = (chosen: DataFrame) => aggregateFrame(chosen, columns.indexs, aggMap);
  if (ids.length === 0) return { selectDf: null, chosen: selected, groups: groupsOf(selected) };
  const selectDf = sortBy(distinctRows(selected, ids), getAsec(option.selectors), ids);
  // A timed refresh keeps what the user chose, as long as the data still have it.
  const selector = createSelector(selectDf, option.selectors, filterContext.selectorConditions);
  filterContext.selectorConditions = selector;
  const chosen = filter_by_selector({ df: selected, selector });
  return { selectDf, chosen, groups: groupsOf(chosen) };
}

/**
 * The measures for some of the dimensions alone, in the order of these. They are aggregated anew from the rows behind the
 * drawn groups, or behind those that count, since a mean of means would be wrong, and so are their shares and ranks.
 */
export function regroup(
  chosen: DataFrame,
  drawn: DataFrame,
  ids: readonly string[],
  binding: Binding,
  counted = drawn,
): DataFrame {
  const { columns, aggMap } = binding;
  const measures = binding.option.columns;
  const { of, count } = chosen.groupby(columns.indexs).rowGroups;
  const rowsBehind = ({ size, $index }: DataFrame) => {
    // Conditions on aggregated values may have left out some groups. Rows keep the numbers of theirs.
    const left = new Set(size < count ? $index : []);
    return size < count ? chosen.query(new Series(Array.from(of, (group) => left.has(group)))) : chosen;
  };
  const dimensions = columns.renderIndexs.filter(({ uuid }) => ids.includes(uuid));
  const groups = aggregateFrame(rowsBehind(counted), ids, aggMap);
  // Of equal ones, too, the first one shown has the first rank.
  const ordered =
    measures.some(runsOn) || counted !== drawn
      ? asShown(groups, drawn, rowsBehind(drawn), columns)
      : sortBy(groups, getAsec(dimensions), ids);
  return applyCalculations(ordered, columns.renderIndexs, measures, binding.allTimes).df;
}

/**
 * Groups as tables show them, since running totals go from row to row and from column to column: rows as they are drawn, those
 * of one outer value together. Columns have the order in which `all` rows bring them, and not that of the first row.
 */
function asShown(groups: DataFrame, drawn: DataFrame, all: DataFrame, { renderIndexs }: ColumnLists): DataFrame {
  const across = renderIndexs.filter(({ axis }) => Number(axis) === 2);
  const present = (fields: readonly BoundField[]) =>
    fields.map(({ uuid }) => uuid).filter((id) => groups.$columns.includes(id));
  const [rows, columns] = [present(renderIndexs.filter((field) => !across.includes(field))), present(across)];
  const gathered = gatherBy(drawn, rows);
  if (columns.length === 0) return groups === drawn ? gathered : inOrderOf(gathered, groups, rows);
  const ids = across.map(({ uuid }) => uuid);
  const header = gatherBy(sortBy(distinctRows(all, ids), getAsec(across), ids), ids);
  return inOrderOf(gathered, inOrderOf(header, groups, columns), rows);
}

/** Groups in the order in which these columns of another frame have their values. */
function inOrderOf(drawn: DataFrame, groups: DataFrame, ids: readonly string[]): DataFrame {
  const keysIn = (df: DataFrame) => {
    const columns = ids.map((id) => df.getColumnData(id));
    return Array.from({ length: df.size }, (_, row) => JSON.stringify(columns.map((values) => textOf(values[row]))));
  };
  const places = new Map([...new Set(keysIn(drawn))].map((key, place) => [key, place]));
  const placeOf = keysIn(groups).map((key) => places.get(key) ?? places.size);
  return groups.iloc({ rows: [...placeOf.keys()].sort((one, other) => placeOf[one]! - placeOf[other]!) });
}

function distinctRows(df: DataFrame, ids: string[]): DataFrame {
  const { keyColumns } = df.groupby(ids);
  return DataFrame.ofColumns(ids.map((id, position) => [id, keyColumns[position]!]));
}

/** The groups as they are shown, still with the columns that only filter them or explain them in a tooltip. */
export function arrangeGroups(groups: DataFrame, { option, columns, aggMap, filterContext, allTimes }: Binding) {
  const { renderIndexs, indexs } = columns;
  const settings = getAsec([...renderIndexs, ...option.columns]);
  const filtered = filterContext.resolvePostAgg(groups, option.filters);
  // Where nothing is grouped, a table lists the rows as they come.
  const areRunning = aggMap.values.size > 0 && option.columns.some(runsOn);
  const sort = (df: DataFrame) => {
    const sorted = sortBy(df, settings, indexs);
    return areRunning ? asShown(sorted, sorted, filtered, columns) : sorted;
  };
  const sorted = sort(filtered);
  const calculate = (df: DataFrame, isMeant?: (measure: BoundField) => boolean) =>
    applyCalculations(df, renderIndexs, option.columns, allTimes, isMeant);
  if (!sortsCalculated(option.columns, settings)) {
    const { df: allDf, units } = calculate(sorted);
    return { allDf, units };
  }
  // A sort by a rank or a share needs its results, and running totals follow the order in which rows are shown.
  const { df, units } = calculate(sorted, (measure) => !runsOn(measure));
  return { allDf: calculate(sort(df), runsOn).df, units };
}

const sortsCalculated = (measures: readonly BoundField[], settings: SortSettings) =>
  measures.some((measure) => settings.has(measure.uuid) && isCalculated(measure) && !runsOn(measure));
