import type { EncodedField } from '../../../../contracts/widget';
import { cellAggType } from '../../../../kernel/aggregation';
import type { SeriesOption } from '../../../../platform/drawing';
import { getAggLabel } from '../../base/texts';

/** One record of the data, by the names of its fields. */
export type Row = Record<string, unknown>;

/** The names under which a row may hold the field, in the order in which they count. */
export const identifiersOf = ({ field, o_name, name, id }: EncodedField): string[] =>
  [field, o_name, name, id].filter((own) => own !== undefined && own !== null && own !== '').map(String);

export const displayNameOf = (field: EncodedField): string =>
  field.format?.newName || field.name || identifiersOf(field)[0] || '';

/** Where several rows taken together keep a measure: one field may be there as a sum and as a mean. */
export const measureKey = (field: EncodedField): string => `${identifiersOf(field)[0]}::${aggregationOf(field)}`;

export function valueIn(row: Row, field: EncodedField): unknown {
  const names = [...(isMeasure(field) ? [measureKey(field)] : []), ...identifiersOf(field)];
  const key = names.find((name) => Object.hasOwn(row, name));
  return key === undefined ? undefined : row[key];
}

/** The name of the aggregation of a measure. */
export const aggregationOf = ({ aggregate }: EncodedField): string =>
  cellAggType.resolveAggName(aggregate) ?? String(aggregate || 'sum');

export const isMeasure = ({ encodingRole, aggregate }: EncodedField): boolean =>
  encodingRole ? encodingRole === 'measure' : Boolean(aggregate);

/** Whether two bindings mean one column. */
export function fieldsMatch(one: EncodedField, other: EncodedField): boolean {
  const names = identifiersOf(other);
  return identifiersOf(one).some((name) => names.includes(name)) && aggregationOf(one) === aggregationOf(other);
}

export const distinctFields = (fields: readonly EncodedField[]): EncodedField[] =>
  fields.filter((field, position) => fields.findIndex((other) => fieldsMatch(other, field)) === position);

/** The position of the measure that a series shows; -1 when that can't be said. */
export function getSeriesMeasureIndex(
  series: SeriesOption,
  index: number,
  targets: readonly SeriesOption[],
  measures: readonly EncodedField[],
): number {
  for (const marked of [series.__visualEncodingMeasureIndex, series.partitionMeasureIndex]) {
    if (Number.isInteger(marked)) return marked as number;
  }
  if (targets.length === measures.length) return index;
  const { name = '' } = series;
  const find = (isMeant: (own: string, measure: EncodedField) => boolean) =>
    measures.findIndex((measure) =>
      [...identifiersOf(measure), displayNameOf(measure)].some((own) => isMeant(own, measure)),
    );
  const exact = find((own, { aggregate }) => name === own || name === `${own}(${getAggLabel(aggregate)})`);
  return exact >= 0 ? exact : find((own) => name.startsWith(`${own} / `) || name.startsWith(`${own}(`));
}
