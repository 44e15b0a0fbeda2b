import type { CalculationCode } from '../../../../contracts/widget';
import { cellAggType, joinedBy } from '../../../../kernel/aggregation';
import type { DataFrame } from '../../../../kernel/frame/DataFrame';
import type { BoundField, CalculationDetails } from '../../../contracts';
import {
  type Calculation,
  calculateAccumulation,
  calculatePercentage,
  calculateRank,
  getAllValues,
} from './calculations';
import { compare, MONTH } from './periods';

const PERIOD_COMPARISON = 2;
const RANK = 3;
const ACCUMULATION = 5;

/** By `calculateType`. */
const calculations: Readonly<Record<Exclude<CalculationCode, typeof PERIOD_COMPARISON>, Calculation>> = {
  [RANK]: calculateRank,
  4: calculatePercentage,
  [ACCUMULATION]: calculateAccumulation,
  6: getAllValues,
};

export const isCalculated = ({ advancedCalculation }: BoundField): boolean =>
  Boolean(advancedCalculation && advancedCalculation.calculateType !== 0);

/** Whether a measure tells its growth on earlier periods. */
export const comparesPeriods = ({ advancedCalculation }: BoundField): boolean =>
  advancedCalculation?.calculateType === PERIOD_COMPARISON;

/** Whether each value of a measure counts those before it. */
export const runsOn = ({ advancedCalculation }: BoundField): boolean =>
  advancedCalculation?.calculateType === ACCUMULATION;

/**
 * The dimensions that split a calculation into parts of their own. It runs down the columns of a table, along its rows,
 * or along one dimension; a chart has no columns to split by.
 */
function partingDimensions(dimensions: readonly BoundField[], along: BoundField | undefined, sortType: unknown) {
  if (along) return dimensions.filter((dimension) => dimension !== along);
  return dimensions.filter(({ axis }) => axis === (sortType === 2 ? 1 : 2));
}

/**
 * The groups of all times by these dimensions, where some of them are filtered away by the date; nothing elsewhere. With a
 * `cycle` there is one for each of its periods, and `isShown` keeps to those that are shown.
 */
export type AllTimes = (
  date: BoundField,
  dimensions: readonly string[],
  periods?: { cycle: number; isShown: boolean },
) => DataFrame | undefined;

const SHARE = /^(-?[\d.]+)%$/;

/**
 * Replaces the values of every measure that carries a calculation. Shares and rates become numbers, so that they can be
 * drawn and sorted. Like ranks they are no amounts any more, and the format of their measure doesn't suit them: `units`
 * has the text that belongs behind them, by the id of the measure. The frame of subtotals lacks some of the dimensions.
 */
export function applyCalculations(
  frame: DataFrame,
  dimensions: readonly BoundField[],
  measures: readonly BoundField[],
  allTimes?: AllTimes,
  isMeant: (measure: BoundField) => boolean = () => true,
) {
  const units = new Map<string, string>();
  let df = frame;
  for (const measure of measures) {
    if (!isCalculated(measure) || !isMeant(measure) || !df.$columns.includes(measure.uuid)) continue;
    const { calculateType = 0, detailConfig = {} } = measure.advancedCalculation!;
    if (detailConfig.showAllData === 2)
      df = df.iloc({ rows: [...Array(df.size).keys()].slice(0, detailConfig.quantity) });
    if (calculateType === RANK) units.set(measure.uuid, '');
    const values = calculate(df, { dimensions, measures, allTimes }, measure, calculateType, detailConfig);
    const drawn = values.map((value) => {
      const share = typeof value === 'string' && SHARE.exec(value);
      if (!share) return value;
      units.set(measure.uuid, '%');
      return Number(share[1]);
    });
    df = df.addColumn(measure.uuid, drawn, { override: true });
  }
  return { df, units };
}

interface Fields {
  dimensions: readonly BoundField[];
  measures: readonly BoundField[];
  allTimes?: AllTimes;
}

/** The rows of each part of a frame, by the values that the parting dimensions have there. */
function partsOf(df: DataFrame, parting: readonly BoundField[]): Map<string, number[]> {
  const { rowGroups, keyColumns } = df.groupby(parting.map(({ uuid }) => uuid));
  const parts = Array.from({ length: rowGroups.count }, () => [] as number[]);
  rowGroups.of.forEach((part, row) => {
    parts[part]!.push(row);
  });
  return new Map(parts.map((rows, part) => [JSON.stringify(keyColumns.map((values) => values[part])), rows]));
}

function calculate(
  df: DataFrame,
  { dimensions, measures, allTimes }: Fields,
  { uuid, aggregate }: BoundField,
  type: number,
  details: CalculationDetails,
): unknown[] {
  const values = df.getColumnData(uuid);
  const wanted = type === PERIOD_COMPARISON ? details.field || details.dimension : details.sortType;
  const isWanted = ({ name, field }: BoundField) => typeof wanted === 'string' && (name === wanted || field === wanted);
  const present = dimensions.filter((dimension) => df.$columns.includes(dimension.uuid));
  // Along a dimension, all its members together have the whole share. They have no rank there, and no date.
  const along = (type === RANK || type === PERIOD_COMPARISON ? present : dimensions).find(isWanted);
  // The days of a comparison may also be those of a measure, such as the last order of each customer.
  const dayField = type === PERIOD_COMPARISON ? (along ?? measures.find(isWanted)) : undefined;
  const isDated = dayField !== undefined && df.$columns.includes(dayField.uuid);
  if (type === PERIOD_COMPARISON && !isDated) return new Array(values.length).fill('');
  const datesIn = (frame: DataFrame) => {
    const [days, counts] = [frame.getColumnData(dayField!.uuid), frame.getColumnData(uuid)];
    return (rows: readonly number[]) => ({
      days: rows.map((row) => days[row]),
      values: rows.map((row) => counts[row]),
    });
  };

  const parting = partingDimensions(present, along, details.sortType);
  const ids = present.map((dimension) => dimension.uuid);
  const shown = isDated ? datesIn(df) : undefined;
  // The mean of a month is none of the means of its days.
  const addsUp = joinedBy(cellAggType.resolveAggName(aggregate) ?? 'sum')?.startsWith('sum');
  const cycle = details.statisticalCycle ?? MONTH;
  const groupsOf = (isShown: boolean) => {
    // Days of a measure have no others: these are amounts of the rows that are shown.
    if (!along || !isDated || (isShown && addsUp)) return undefined;
    const groups = allTimes?.(along, ids, addsUp ? undefined : { cycle, isShown });
    if (!groups) return undefined;
    const [dates, parts] = [datesIn(groups), partsOf(groups, parting)];
    return (part: string) => dates(parts.get(part) ?? []);
  };
  const [own, all] = [groupsOf(true), groupsOf(false)];
  const result = new Array<unknown>(values.length).fill(null);
  for (const [part, rows] of partsOf(df, parting)) {
    const drawn = rows.map((row) => values[row]);
    const found = shown
      ? compare(shown(rows), details, { own: own?.(part), all: all?.(part) })
      : (calculations[type as keyof typeof calculations]?.(drawn, details) ?? drawn);
    rows.forEach((row, position) => {
      result[row] = found[position];
    });
  }
  return result;
}
