/*
 * Translates the fields of a binding into what a widget reads: axis fields, encodings, and notes
 * on the rows of the answer. The link between them is `columnOf` from `resultColumns`: whatever
 * refers to a field, including rules and conditions saved under other names, is rewritten to the
 * column that the answer has for it. The functions keep no state between calls; within `fieldsOf`
 * the set of used ids makes the order of its steps matter.
 */
import type { BoundField, ChartOptionV2, Extensions } from '../../../contracts/widget';
import type { AdHocChartBinding, ShelfField } from '../../../contracts/workspace';
import { ownValue, type PlainRecord, recordsIn } from '../../../kernel/records';
import { VISUAL_ENCODING_CHANNELS } from '../encodings/capabilities';
import { DETAIL_TABLE } from '../query/aggregations';
import { findRuleField, isAggregated, keyOf, nameOf, typeOf } from '../query/fields';
import { getAnalysisBindingFields, resultColumns } from '../query/request';

/** How a widget reads the fields of a binding: under the names that their columns have in the answer. */

/** Names a tested column as the answer does, by whatever name a condition has for its field. */
type Rename = (condition: PlainRecord) => PlainRecord;

/** What tables test in a row, under the name that its column has now. */
function rulesByColumn(rules: readonly PlainRecord[], rename: Rename): PlainRecord[] {
  // `params` is set even for a group that had none, so readers can go through the groups without a
  // check.
  const each = (groups: unknown) =>
    recordsIn(groups).map((group) => ({ ...group, params: recordsIn(group.params).map(rename) }));
  // A rule without a list of conditions is passed on untouched.
  return rules.map((rule) => (Array.isArray(rule.conditions) ? { ...rule, conditions: each(rule.conditions) } : rule));
}

export function fieldsOf(
  binding: AdHocChartBinding,
  chartType: string,
): Pick<ChartOptionV2, 'dimensions' | 'measures'> {
  const { columnOf } = resultColumns(binding);
  const { dimensions, partitionDimensions, measures, drilldown } = binding;
  const drawn = [...dimensions, ...measures];
  // Shape rules store the key of a field, not its column; this map leads from one to the other. A
  // key it lacks stays as it was.
  const columns = new Map(drawn.map((field) => [keyOf(field), columnOf(field)]));
  // Both `field` and `column` are overwritten, so an outdated name in either cannot survive. A
  // condition whose field is not among the drawn ones is returned unchanged; partition fields are
  // not searched.
  const rename: Rename = (condition) => {
    const tested = findRuleField(condition, drawn);
    return tested ? { ...condition, field: columnOf(tested), column: columnOf(tested) } : condition;
  };
  // Shared by dimensions, drill levels and measures of one call: the field that is recorded first
  // gets the plain column as its id.
  const taken = new Set<string>();
  const record = (field: ShelfField): BoundField => {
    const column = columnOf(field);
    const type = typeOf(field);
    // If the column 金额 comes twice and the second field has the aggregate `sum`, the ids are 金额
    // and 金额::sum. Without an aggregate the number of ids taken so far is the suffix.
    const uuid = taken.has(column) ? `${column}::${field.aggregate ?? taken.size}` : column;
    taken.add(uuid);
    const { warn, processbar, shape, shapeRules, format, sort } = field;
    const tables = {
      ...(warn && { warn: rulesByColumn(warn as PlainRecord[], rename) }),
      ...(processbar && { processbar: progressByColumn(processbar, rename) }),
      ...(shape && { shape }),
      ...(shapeRules && {
        shapeRules: shapeRules.map((rule) => ({
          ...rule,
          fieldKey: columns.get(String(rule.fieldKey)) ?? rule.fieldKey,
        })),
      }),
    };
    return {
      ...{ field: column, name: nameOf(field), uuid, type, data_type: type, usage: 'bindAxis' },
      ...(format && { format }),
      ...(sort && { sort }),
      ...(field.axis && { axis: field.axis }),
      ...tables,
    } as BoundField;
  };
  const measure = (field: ShelfField): BoundField => {
    // The rows of a detail table are shown as they came.
    const aggregate = chartType === DETAIL_TABLE ? 'none' : field.aggregate;
    // The aggregate is written after the record, and for a detail table it is 'none' whatever the
    // field says.
    return { ...record(field), aggregate, ...(chartType === DETAIL_TABLE && { aggregateConfigured: false }) };
  };
  const dimension = (field: ShelfField): BoundField => {
    // The first field of a drill path is left out because `own` takes its place: a path of a, b, c
    // gives `drill` with the record of this dimension, then b and c.
    const below = (ownValue(drilldown, keyOf(field)) ?? []).slice(1);
    // Recorded once and used twice. A second call of `record` would find the id taken and give the
    // first drill level another one.
    const own = record(field);
    return below.length > 0 ? { ...own, drill: [own, ...below.map(record)] } : own;
  };
  // Properties are evaluated in this order, so dimensions claim their ids before measures do.
  return {
    dimensions: [
      ...partitionDimensions.map((field) => ({ ...record(field), role: 'partition' })),
      ...dimensions.map(dimension),
    ],
    measures: measures.map(measure),
  };
}

const progressByColumn = (bar: PlainRecord, rename: Rename): PlainRecord =>
  Array.isArray(bar.warnings) ? { ...bar, warnings: rulesByColumn(recordsIn(bar.warnings), rename) } : bar;

export function encodingsOf(binding: AdHocChartBinding): ChartOptionV2['visualEncodings'] {
  const { columnOf } = resultColumns(binding);
  const bound = (field: ShelfField) => ({
    field: columnOf(field),
    name: nameOf(field),
    encodingRole: isAggregated(field) ? 'measure' : 'dimension',
    data_type: typeOf(field),
    ...(isAggregated(field) && { aggregate: field.aggregate }),
    ...(field.format && { format: field.format }),
  });
  // The settings of a channel are kept and just its fields are replaced, so that they name columns
  // of the answer.
  const channels = VISUAL_ENCODING_CHANNELS.map((channel) => {
    const settings = binding.encodings[channel];
    return [channel, { ...settings, fields: settings.fields.map(bound) }];
  });
  return { version: 1, ...Object.fromEntries(channels) };
}

/** Weighted means of single rows are computed by the widget. */
function formulasOf(binding: AdHocChartBinding): Record<string, string> {
  const { columnOf } = resultColumns(binding);
  const weighed = getAnalysisBindingFields(binding).measures.filter(({ aggregate }) => aggregate === 'weightMean');
  // A weighted mean without a formula gets no entry.
  return Object.fromEntries(weighed.flatMap((field) => (field.formula ? [[columnOf(field), field.formula]] : [])));
}

/** What the rows of the answer are, for whoever groups them. */
export function runtimeOf(binding: AdHocChartBinding): NonNullable<Extensions['adHocRuntime']> {
  const { measures } = getAnalysisBindingFields(binding);
  // One measure with an aggregate other than 'none' is enough; raw rows never count as grouped,
  // whatever their measures say.
  const grouped = !binding.rawRows && measures.some(({ aggregate }) => aggregate && aggregate !== 'none');
  return binding.rawRows ? { grouped, formulas: formulasOf(binding) } : { grouped };
}
