import { chartshow } from '../../../charts/core/base/chartshow';
import { aggregationOfLabel } from '../../../charts/core/base/texts';
import { isCalculated } from '../../../charts/core/data/advanced';
import { levelsOf } from '../../../charts/core/data/columns';
import type { BoundField } from '../../../contracts/widget';
import { type AggregationPolicy, aggregateAll, type ColumnAggregation, cellAggType } from '../../../kernel/aggregation';
import { amountOf } from '../../../kernel/numbers';
import { isGiven, isMissing, isRecord, type PlainRecord, recordOf, recordsIn } from '../../../kernel/records';
import { normalizeStyle } from '../rules/warnings';
import type { CellStyle, TableField, TotalSetting } from './contracts';

const OTHER_NAMES: Readonly<Record<string, ColumnAggregation>> = {
  first: 'head',
  last: 'tail',
  distinctcount: 'dcount',
};

/** An aggregation by its code or any of its names; whatever is unknown sums up. */
export function resolveAggregationName(aggregation: unknown): ColumnAggregation {
  const { resolveAggName } = cellAggType;
  const name = String(aggregation);
  const known = resolveAggName(name) ?? resolveAggName(name.toLowerCase()) ?? OTHER_NAMES[name.toLowerCase()];
  // The columns of the formula of a weighted mean aren't among the values.
  return known === undefined || known === 'weightMean' ? 'sum' : known;
}

const tablePolicy: AggregationPolicy = {
  isEmpty: isMissing,
  comparable: amountOf,
  amount: amountOf,
  // The number 1 and the text "1" are two values.
  identity: (value) => JSON.stringify(value),
  ofNothing: null,
};

/** One value for many. What is no number takes no part in sums and means; null where there is nothing to aggregate. */
export function aggregateValues(values: readonly unknown[], aggregation: unknown): unknown {
  const present = values.filter((value) => !isMissing(value));
  const areNumbers = present.every((value) => amountOf(value) !== undefined);
  const policy = areNumbers ? tablePolicy : { ...tablePolicy, comparable: String };
  return aggregateAll(resolveAggregationName(aggregation), present, policy) ?? null;
}

/** Whether the total of a measure is that of all rows behind it, where its author has chosen no other: a sum of means is none. */
export const isOfWholeGroup = (measure: TableField): boolean =>
  isCalculated(measure) || !['sum', 'sumEmpty', undefined].includes(cellAggType.resolveAggName(measure.aggregate));

/** Of a field that is bound twice, designers name each measure with its aggregation, "金额(求和)", in their language. */
function isNamedWithAggregation(text: unknown, { name, aggregate }: TableField): boolean {
  const [, bare, label = ''] = /^(.+)\((.+)\)$/.exec(String(text)) ?? [];
  const { resolveAggName } = cellAggType;
  return bare === name && resolveAggName(aggregationOfLabel(label)) === resolveAggName(aggregate ?? 'sum');
}

/**
 * Totals of analyses are aggregated from the rows behind them: the mean of all, not a sum of means. Those rows may be groups,
 * whose counts are added.
 */
export const totalsRows = ({ extensions }: PlainRecord): boolean => isRecord(recordOf(extensions).adHocRuntime);

/** How the author wants a measure to be summed up in totals, if he says so. */
export function chosenAggregation(measure: TableField, chartConfig: PlainRecord): ColumnAggregation | undefined {
  const { total } = chartConfig;
  const list = recordsIn(recordOf(total).aggregate);
  const own = [measure.uuid, measure.field, measure.name].map(String);
  const entry =
    list.find(({ uuid, name }) => uuid === measure.uuid || isNamedWithAggregation(name, measure)) ??
    list.find(({ id, uuid, field, name, title }) =>
      [id, uuid, field, name, title].some((key) => !isMissing(key) && own.includes(String(key))),
    );
  const chosen = entry && isGiven(entry.aggregate) ? resolveAggregationName(entry.aggregate) : undefined;
  const isOwn = totalsRows(chartConfig) && chosen === resolveAggregationName(measure.aggregate);
  return isOwn ? undefined : chosen;
}

export const getTotalCellStyle = ({ backgroundColor, textAlign, textStyle }: TotalSetting): CellStyle =>
  normalizeStyle({ backgroundColor, textAlign, textStyle });

export const totalName = ({ TotalName }: TotalSetting): string => TotalName || chartshow.t('hejimoren');

const GRAND_TOTAL = '总合计';

/**
 * For each total the level of the dimension whose groups it sums up, also when that was drilled into; -1 for all rows. One whose
 * dimension is gone sums up all rows, too, but is none where another does so already.
 */
export function scopesOf(totals: readonly TotalSetting[], dimensions: readonly TableField[]): (number | undefined)[] {
  const levels = totals.map(({ TotalSelection }) => {
    const named = String(TotalSelection ?? '');
    if (named === '' || named.startsWith(GRAND_TOTAL)) return -1;
    const isNamed = ({ name, field, uuid }: BoundField) => [name, field, uuid].includes(named);
    const level = dimensions.findIndex((dimension) => isNamed(dimension) || levelsOf(dimension).some(isNamed));
    return level < 0 ? undefined : level;
  });
  if (!levels.includes(-1) && levels.includes(undefined)) levels[levels.indexOf(undefined)] = -1;
  return levels;
}

/** The totals that the author wants, by the key of their list. */
export function totalsOf({ total }: PlainRecord, key: 'totalEvent' | 'totalEventRow' | 'totalEventCol') {
  const list = isRecord(total) ? total[key] : undefined;
  return recordsIn(list) as TotalSetting[];
}
