import type { ConditionTree } from '../../../kernel/conditions';
import type { DataFrame } from '../../../kernel/frame/DataFrame';
import type { BoundField, FilterCondition, FilterParameter, SelectorValue } from '../../contracts';
import { type ColumnLookup, filter_results, resolve_conditions } from './conditions';

/** What caused a data request. */
export type TriggerMode = 'init' | 'filter' | 'linkage' | 'reset' | 'search' | 'searchPanel' | 'refresh';

/** The mode that the two flags of a request stand for. A flag that was not given is absent; null counts as given. */
export function resolveTriggerMode(is_filter?: unknown, is_serach?: unknown): TriggerMode {
  if (is_filter === undefined && is_serach === undefined) return 'init';
  if (is_filter === true) return 'filter';
  if (is_serach === 'reset') return 'reset';
  if (is_serach === 'search' || is_serach === true) return 'search';
  if (is_filter === 'searchPanel' && is_serach === 'searchPanel') return 'searchPanel';
  if (is_filter === 'refresh' && is_serach === 'refresh') return 'refresh';
  if (is_filter === false && is_serach === undefined) return 'refresh';
  return 'init';
}

/** Several values of one parameter are alternatives. */
export function transformFilterParams(
  params: readonly FilterParameter[] | null | undefined,
): ConditionTree<FilterCondition> | null {
  if (!params?.length) return null;
  const condition = (parameter: FilterParameter, value: unknown): FilterCondition => {
    const { name, data_type, search_type, ignoreCase } = parameter;
    return { column: name, value, data_type, type: search_type || 1, ...(ignoreCase && { ignoreCase }) };
  };
  return {
    logic: 1,
    params: params.map((parameter) =>
      Array.isArray(parameter.value)
        ? { logic: 2, params: parameter.value.map((value) => condition(parameter, value)) }
        : condition(parameter, parameter.value),
    ),
  };
}

/** By the rows of a reply: what is left of it under the last few settings of the controls. */
const answers = new WeakMap<unknown[][], Map<string, DataFrame>>();
const KEPT_ANSWERS = 4;

/** The rows that the dashboard's controls leave. Widgets on one reply mostly share its controls too, and then its rows. */
function controlledRows(df: DataFrame, params: readonly FilterParameter[] | null): DataFrame {
  const condition = transformFilterParams(params);
  if (!condition) return df;
  const known = answers.get(df.$data) ?? new Map<string, DataFrame>();
  answers.set(df.$data, known);
  const key = JSON.stringify([df.$columns, condition]);
  let answer = known.get(key);
  if (!answer) {
    answer = df.query(resolve_conditions({ df }, condition));
    if (known.size >= KEPT_ANSWERS) known.clear();
    known.set(key, answer);
  }
  return answer;
}

/** What one widget is filtered by, besides its drill path. It outlives the single runs of the pipeline. */
export class FilterContext {
  /** From the dashboard's filter controls. */
  filterParams: readonly FilterParameter[] | null = null;
  /** The values in force in the widget's own selector bar. */
  selectorConditions: readonly SelectorValue[] = [];

  constructor(private readonly dataHandler: ColumnLookup) {}

  /** A reset forgets all choices, a query panel only what the controls sent. Every other cause keeps them. */
  setTriggerMode(mode: TriggerMode): void {
    if (mode === 'reset' || mode === 'searchPanel') this.filterParams = null;
    if (mode === 'reset') this.selectorConditions = [];
  }

  /** The rows of the dataset that count at all. */
  resolvePreAgg(df: DataFrame, filters: readonly BoundField[], params = this.filterParams): DataFrame {
    const { dataHandler } = this;
    const controlled = controlledRows(df, params);
    return filter_results({ df: controlled, filters, type: 0, uuidColumnTypes: ['filters'], dataHandler });
  }

  /** The groups that pass the conditions on aggregated values. */
  resolvePostAgg(df: DataFrame, filters: readonly BoundField[]): DataFrame {
    const { dataHandler } = this;
    return filter_results({ df, filters, type: 1, uuidColumnTypes: ['filters'], dataHandler });
  }
}
