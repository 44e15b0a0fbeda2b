/*
 * Turns a binding into the request for its rows and keeps the names of the columns that come back.
 * The bound fields are gathered without repetition, made into entries and planned once for each
 * binding. The request sends the plan's entries, and readers of the answer ask the same plan for
 * names through `resultColumns`. So the order of the entries and that of the names must stay the
 * same.
 */
import { parseColumnFormula } from '../../../charts/core/data/weightedMean';
import type { WidgetFilter } from '../../../contracts/dashboard';
import type {
  AdHocAnalysisRequest,
  AdHocChartBinding,
  AdHocDataSet,
  AnalysisFieldEntry,
  ShelfField,
} from '../../../contracts/workspace';
import { cellAggType } from '../../../kernel/aggregation';
import { analysisColumns } from '../../../kernel/analysisColumns';
import { VISUAL_ENCODING_CHANNELS } from '../encodings/capabilities';
import { buildComplexFilter, buildRuntimeFieldFilters, buildRuntimeParams, filterEntry } from './conditions';
import { columnIdOf, dataSetOf, GROUPS, isAggregated } from './fields';

/** As many rows as a chart gets. An answer of that length may lack some. */
export const DEFAULT_CHART_DATA_ROWS = 100_000;

/** What the server is asked of a field: grouped by it, or one value for each group. */
export function toAnalysisField(field: ShelfField, isMeasure: boolean): AnalysisFieldEntry {
  const name = isMeasure ? cellAggType.resolveAggName(field.aggregate) : undefined;
  return { column_id: columnIdOf(field), aggregate: name ? cellAggType.NameToNum[name] : null };
}

/**
 * Two entries are the same when these texts are. A missing part counts as null, so an entry
 * without `filters` equals one with `filters: null`.
 */
const textOf = ({ column_id, aggregate, filters, logic, complex_filters }: AnalysisFieldEntry) =>
  JSON.stringify([column_id, aggregate ?? null, filters ?? null, logic ?? null, complex_filters ?? null]);

export function dedupeAnalysisFields(entries: readonly AnalysisFieldEntry[]): AnalysisFieldEntry[] {
  // Of equal entries the first object stays, but at the place of the last: A, B, A becomes B, A.
  // Names must therefore be made after this step, not before.
  return [...new Map(entries.toReversed().map((entry) => [textOf(entry), entry])).values()].toReversed();
}

/** All fields that are asked for, each once. One column may be there with several aggregations. */
export function getAnalysisBindingFields(binding: AdHocChartBinding) {
  const { dimensions, partitionDimensions, measures, drilldown, encodings } = binding;
  const encoded = VISUAL_ENCODING_CHANNELS.flatMap((channel) => encodings[channel].fields);
  const isMeasure = ({ encodingRole }: ShelfField) => encodingRole === 'measure';
  // The first of equal fields wins. Shelves stand before channels in both lists, so a shelf field
  // keeps its own name when a channel repeats it.
  const distinct = (fields: readonly ShelfField[], asMeasure: boolean) => {
    const keys = fields.map((field) => textOf(toAnalysisField(field, asMeasure)));
    return fields.filter((_, place) => keys.indexOf(keys[place]!) === place);
  };
  const groups = measures.filter(({ usage }) => usage === GROUPS);
  // All levels are asked for at once, which lets a chart drill without another request.
  const levels = Object.values(drilldown).flat();
  const others = encoded.filter((field) => !isMeasure(field));
  return {
    dimensions: distinct([...dimensions, ...partitionDimensions, ...levels, ...groups, ...others], false),
    measures: distinct([...measures.filter(({ usage }) => usage !== GROUPS), ...encoded.filter(isMeasure)], true),
  };
}

/** The entries of a request, and from a field to the name of its column in the answer. */
interface Plan {
  d_fields: AnalysisFieldEntry[];
  m_fields: AnalysisFieldEntry[];
  names: string[];
  columnOf(field: ShelfField): string;
}

/**
 * Keyed by the object, so a binding that is changed in place keeps its old plan; a change needs a
 * new binding.
 */
const plans = new WeakMap<AdHocChartBinding, Plan>();

function planOf(binding: AdHocChartBinding): Plan {
  const known = plans.get(binding);
  if (known) return known;
  const { dimensions, measures } = getAnalysisBindingFields(binding);
  const plain = (fields: readonly ShelfField[]) => fields.map((field) => toAnalysisField(field, false));
  const weighed = measures.filter(({ aggregate }) => aggregate === 'weightMean');
  // For raw rows the server computes no weighted mean, so the columns that its formula names are
  // asked for as well.
  const behind = weighed.flatMap((field) => parseColumnFormula(field.formula ?? '')?.names ?? []);
  const d_fields = binding.rawRows ? [] : dedupeAnalysisFields(plain(dimensions));
  // Raw rows have no groups: everything goes here without an aggregation, dimensions first.
  const m_fields = dedupeAnalysisFields(
    binding.rawRows
      ? [...plain([...dimensions, ...measures]), ...behind.map((column_id) => ({ column_id, aggregate: null }))]
      : measures.map((field) => toAnalysisField(field, true)),
  );
  // Made of both lists together, because the answer has the groups first and then the measures. A
  // column that comes twice gets two names, such as 金额 and 金额__measure.
  const names = analysisColumns([...d_fields, ...m_fields].map(({ column_id }) => column_id));
  const plan: Plan = {
    d_fields,
    m_fields,
    names,
    columnOf(field) {
      const isMeasure = isAggregated(field);
      // Has to build the same entry as the plan did, so for raw rows the aggregation is dropped
      // here too.
      const text = textOf(toAnalysisField(field, isMeasure && !binding.rawRows));
      const own = isMeasure || binding.rawRows ? m_fields : d_fields;
      const place = own.findIndex((entry) => textOf(entry) === text);
      // Measures stand behind the groups: with two groups, the second measure is names[2 + 1].
      return names[own === m_fields ? d_fields.length + place : place] ?? columnIdOf(field);
    },
  };
  plans.set(binding, plan);
  return plan;
}

/** The columns of the answer to a binding: all names in order, and that of each bound field. Record, answer and workbook agree by it. */
export const resultColumns = (binding: AdHocChartBinding): Pick<Plan, 'names' | 'columnOf'> => planOf(binding);

interface RequestOptions {
  /** 0 asks for all. */
  row?: number;
  runtimeFilters?: readonly WidgetFilter[];
  dataSets?: readonly AdHocDataSet[];
}

export function buildAdHocAnalysisRequest(
  binding: AdHocChartBinding,
  { row = DEFAULT_CHART_DATA_ROWS, runtimeFilters = [], dataSets = [] }: RequestOptions = {},
): AdHocAnalysisRequest {
  const { d_fields, m_fields } = planOf(binding);
  // Conditions make a tree. A field without any passes on the filter parts that it already
  // carries, or null for each.
  const own = binding.filters.map((field): AnalysisFieldEntry => {
    const tree = buildComplexFilter(field);
    if (tree) return filterEntry(tree);
    const { filters = null, logic = null, complex_filters = null } = field as Partial<AnalysisFieldEntry>;
    return { column_id: columnIdOf(field), aggregate: null, filters, logic, complex_filters };
  });
  // Raw rows are asked for in full, whatever `row` says.
  const limit = binding.rawRows ? 0 : row;
  const params = buildRuntimeParams(runtimeFilters);
  return {
    row: limit,
    start: 0,
    preview_row: limit,
    d_fields,
    m_fields,
    f_fields: dedupeAnalysisFields([
      ...own,
      ...buildRuntimeFieldFilters(runtimeFilters, dataSetOf(binding.dataSetId, dataSets)),
    ]),
    ...(params.length > 0 && { params }),
  };
}
