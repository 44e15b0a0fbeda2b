import type { FilterCondition } from '../../../charts/contracts';
import { transformFilterParams } from '../../../charts/core/data/FilterContext';
import type { Condition, ConditionGroup } from '../../../contracts/condition';
import type { WidgetFilter } from '../../../contracts/dashboard';
import type { ParamValues } from '../../../contracts/data';
import { FieldType } from '../../../contracts/widget';
import type { AdHocDataSet, AnalysisFieldEntry } from '../../../contracts/workspace';
import { CompareType, type ConditionTree, LogicType, valueKind } from '../../../kernel/conditions';
import { formatDate, longPeriodBounds } from '../../../kernel/dates';
import { isGiven } from '../../../kernel/records';
import { dateUtils } from '../../../kernel/relativeDates';
import { fieldParametersOf, parametersOf } from '../../runtime/routing/filters';
import { type AnyField, columnIdOf, findColumn, typeOf } from './fields';

/** A condition as the server reads it. */
interface SentCondition {
  column: string;
  data_type: number;
  type: number;
  value: unknown;
}
export type SentTree = ConditionTree<SentCondition>;

/** Today is that of the reader, as on dashboards: the clock of the server may show another day. */
function dayOf(code: unknown): unknown {
  const day = dateUtils(code);
  return day ? formatDate(day, 'yyyy-MM-dd') : code;
}

function sentCondition(field: AnyField, condition: Condition): SentCondition {
  const { data_type, type, value, date_value, date_dynamic_value, date_type, date_value_type } = condition;
  const isRelative = (date_value_type || date_type) === 2;
  const order = isRelative ? [date_dynamic_value, value] : [value, date_value, date_dynamic_value];
  const operand = order.find(isGiven) ?? '';
  return {
    column: columnIdOf(field),
    data_type: valueKind(data_type) ?? typeOf(field),
    type: Number(type) || 1,
    value: isRelative ? dayOf(operand) : operand,
  };
}

const join = (left: SentTree | SentCondition, logic: number, right: SentTree | SentCondition): SentTree => ({
  logic,
  params: [left, right],
});

/** How a condition of a group is joined with the next one: where it doesn't say so, by the logic of the group. */
export const logicAfter = ({ logic, params }: ConditionGroup, place: number): number =>
  Number(params[place]?.logic) || Number(logic) || LogicType.And;

/** The conditions of a group, each joined by the logic of the one before it. */
function groupTree(field: AnyField, group: ConditionGroup): SentTree | undefined {
  const { logic, params } = group;
  const conditions = params.map((condition) => sentCondition(field, condition));
  const [first, ...rest] = conditions;
  if (!first) return undefined;
  if (rest.length === 0) return { logic: Number(logic) || LogicType.And, params: [first] };
  return rest.reduce<SentTree | SentCondition>(
    (tree, condition, place) => join(tree, logicAfter(group, place), condition),
    first,
  ) as SentTree;
}

/** The conditions of a filter as one tree; nothing for a field without any. Each group is joined to all those before it. */
export function buildComplexFilter(field: AnyField): SentTree | undefined {
  const groups = (field.conditions ?? []).filter(({ params }) => params?.length > 0);
  const [first, ...rest] = groups.map((group) => groupTree(field, group)!);
  if (!first) return undefined;
  return rest.reduce(
    (tree, group, place) => join(tree, Number(groups[place + 1]!.logic) || LogicType.And, group),
    first,
  );
}

export const filterEntry = (tree: object): AnalysisFieldEntry => ({
  column_id: 'complex_filters',
  aggregate: null,
  filters: null,
  logic: null,
  complex_filters: JSON.stringify(tree),
});

/** One value says a year, a month, a day or a minute to a server. Quarters and hours are ranges there. */
function withRanges({ params, ...tree }: ConditionTree<FilterCondition>): ConditionTree<FilterCondition> {
  const range = (condition: FilterCondition) => {
    const isEqual = condition.data_type === FieldType.date && condition.type === CompareType.Equal;
    const bounds = isEqual ? longPeriodBounds(condition.value) : undefined;
    if (!bounds) return condition;
    const [first, next] = bounds;
    const ends = [
      { ...condition, type: CompareType.GreaterEqual, value: first },
      { ...condition, type: CompareType.LessThan, value: next },
    ];
    return { logic: LogicType.And, params: ends };
  };
  return { ...tree, params: params.map((member) => ('params' in member ? withRanges(member) : range(member))) };
}

/** What a dashboard's controls and clicks leave of the rows. A data set without the field stays as it is. */
export const buildRuntimeFieldFilters = (
  filters: readonly WidgetFilter[],
  dataSet: AdHocDataSet | undefined,
): AnalysisFieldEntry[] =>
  filters.flatMap((filter) => {
    const column = filter.type === 1 && findColumn({ field: filter.filed }, dataSet?.fields ?? []);
    if (!column) return [];
    const tree = transformFilterParams(fieldParametersOf([{ ...filter, filed: column.o_name }]));
    return tree ? [filterEntry(withRanges(tree))] : [];
  });

/** The parameters of the data set that controls feed. Of several controls the last one counts. */
export function buildRuntimeParams(filters: readonly WidgetFilter[]): ParamValues {
  const values = new Map<string, unknown>();
  for (const { name, value } of parametersOf(filters)) {
    if (name) values.set(name, Array.isArray(value) ? value.join() : String(value ?? ''));
  }
  return Array.from(values, ([name, value]) => ({ name, value }));
}
