/*
 * Decides which aggregations a field is offered on a shelf and what the chosen one is called. Both
 * answers depend on the kind of the field, the shelf and whether the chart shows raw values. Names
 * come from the chart engine, except for raw values and the ends of a range of dates, which the
 * page translates.
 */
import { getAggLabel } from '../../../../../charts/core/base/texts';
import { FieldType } from '../../../../../contracts/widget';
import {
  type Aggregation,
  getDefaultAggregate,
  isRawValueChartType,
  readAggregation,
} from '../../../query/aggregations';
import { type AnyField, typeOf } from '../../../query/fields';

interface AggregateOption {
  /** The kinds of fields for which it means something. */
  types: readonly FieldType[];
  /** For calculated columns alone. */
  formulaOnly?: boolean;
}

const { date, number, text } = FieldType;

/** In the order in which authors look for them. */
const AGGREGATE_OPTIONS: Readonly<Record<Aggregation, AggregateOption>> = {
  sum: { types: [number] },
  mean: { types: [number] },
  weightMean: { types: [number], formulaOnly: true },
  count: { types: [date, number, text] },
  dcount: { types: [date, number, text] },
  max: { types: [date, number] },
  min: { types: [date, number] },
  head: { types: [number, text] },
  tail: { types: [number, text] },
  none: { types: [number] },
  // Only older records have these.
  sumEmpty: { types: [] },
  meanEmpty: { types: [] },
};
/**
 * Object.keys keeps the order of the table above, so moving an entry there moves it in the menu.
 */
const names = Object.keys(AGGREGATE_OPTIONS) as Aggregation[];

/** Texts that the chart engine lacks come from the page. */
export type Translate = (key: 'rawValue' | 'earliest' | 'latest') => string;

const DATE_NAMES: Partial<Record<Aggregation, 'earliest' | 'latest'>> = { min: 'earliest', max: 'latest' };

function labelOf(aggregation: Aggregation, field: AnyField, t: Translate): string {
  if (aggregation === 'none') return t('rawValue');
  const ofDates = typeOf(field) === FieldType.date ? DATE_NAMES[aggregation] : undefined;
  return ofDates ? t(ofDates) : getAggLabel(aggregation);
}

export function getAggregateOptions(field: AnyField, shelf: string, chartType: string, t: Translate) {
  if (shelf === 'filters') return [];
  const isDetail = isRawValueChartType(chartType);
  // In a chart of raw values a text field gets count, dcount, head, tail and none; elsewhere none
  // is missing, as it is meant for numbers. A number gets weightMean only if it has a formula.
  // Entries without types are not offered, though a stored one still gets a label.
  const isOffered = (name: Aggregation) => {
    const { types, formulaOnly } = AGGREGATE_OPTIONS[name];
    return (types.includes(typeOf(field)) || (isDetail && name === 'none')) && (!formulaOnly || Boolean(field.formula));
  };
  return names.filter(isOffered).map((value) => ({ value, label: labelOf(value, field, t) }));
}

export function getAggregateLabel(field: AnyField, shelf: string, chartType: string, t: Translate): string {
  // A measure in a chart of raw values is called raw even if it carries an aggregate, until
  // aggregateConfigured is set.
  const isRaw = shelf === 'measures' && isRawValueChartType(chartType) && !field.aggregateConfigured;
  if (isRaw) return t('rawValue');
  return labelOf(readAggregation(field.aggregate) ?? getDefaultAggregate(field, shelf, chartType), field, t);
}
