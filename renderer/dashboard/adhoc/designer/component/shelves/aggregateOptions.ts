import { getAggLabel } from '../../../../../charts/core/base/texts';
import type { FieldType } from '../../../../../contracts/widget';
import {
  type Aggregation,
  getDefaultAggregate,
  isRawValueChartType,
  readAggregation,
} from '../../../query/aggregations';
import { type AnyField, typeOf } from '../../../query/fields';

interface AggregateOption {
  value: Aggregation;
  /** The kinds of fields for which it means something. */
  types: readonly FieldType[];
  /** For calculated columns alone. */
  formulaOnly?: boolean;
}

const [DATE, NUMBER, TEXT] = [1, 2, 3] as const;
const AGGREGATE_OPTIONS: readonly AggregateOption[] = [
  { value: 'sum', types: [NUMBER] },
  { value: 'mean', types: [NUMBER] },
  { value: 'weightMean', types: [NUMBER], formulaOnly: true },
  { value: 'count', types: [DATE, NUMBER, TEXT] },
  { value: 'dcount', types: [DATE, NUMBER, TEXT] },
  { value: 'max', types: [DATE, NUMBER] },
  { value: 'min', types: [DATE, NUMBER] },
  { value: 'head', types: [NUMBER, TEXT] },
  { value: 'tail', types: [NUMBER, TEXT] },
  { value: 'none', types: [NUMBER] },
];

/** Texts that the chart engine lacks come from the page. */
export type Translate = (key: 'rawValue' | 'earliest' | 'latest') => string;

const DATE_NAMES: Partial<Record<Aggregation, 'earliest' | 'latest'>> = { min: 'earliest', max: 'latest' };

function labelOf(aggregation: Aggregation, field: AnyField, t: Translate): string {
  if (aggregation === 'none') return t('rawValue');
  const ofDates = typeOf(field) === DATE ? DATE_NAMES[aggregation] : undefined;
  return ofDates ? t(ofDates) : getAggLabel(aggregation);
}

export function getAggregateOptions(field: AnyField, shelf: string, chartType: string, t: Translate) {
  if (shelf === 'filters') return [];
  const isDetail = isRawValueChartType(chartType);
  return AGGREGATE_OPTIONS.filter(
    ({ value, types, formulaOnly }) =>
      (types.includes(typeOf(field)) || (isDetail && value === 'none')) && (!formulaOnly || Boolean(field.formula)),
  ).map(({ value }) => ({ value, label: labelOf(value, field, t) }));
}

export function getAggregateLabel(field: AnyField, shelf: string, chartType: string, t: Translate): string {
  const isRaw = shelf === 'measures' && isRawValueChartType(chartType) && !field.aggregateConfigured;
  if (isRaw) return t('rawValue');
  return labelOf(readAggregation(field.aggregate) ?? getDefaultAggregate(field, shelf, chartType), field, t);
}
