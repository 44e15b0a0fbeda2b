import type { DataFrame } from '../../../../kernel/frame/DataFrame';
import type { BoundField, CalculationDetails } from '../../../contracts';
import {
  type Calculation,
  calculateAccumulation,
  calculatePercentage,
  calculateRank,
  getAllValues,
} from './calculations';
import { compare } from './periods';

const PERIOD_COMPARISON = 2;
const RANK = 3;

/** By `calculateType`. */
const calculations: Readonly<Record<number, Calculation>> = {
  [RANK]: calculateRank,
  4: calculatePercentage,
  5: calculateAccumulation,
  6: getAllValues,
};

export const isCalculated = ({ advancedCalculation }: BoundField): boolean =>
  Boolean(advancedCalculation && advancedCalculation.calculateType !== 0);

/**
 * The dimensions that split a calculation into parts of their own. It runs down the columns of a table, along its rows,
 * or along one dimension; a chart has no columns to split by.
 */
function partingDimensions(dimensions: readonly BoundField[], along: BoundField | undefined, sortType: unknown) {
  if (along) return dimensions.filter((dimension) => dimension !== along);
  return dimensions.filter(({ axis }) => axis === (sortType === 2 ? 1 : 2));
}

const SHARE = /^(-?[\d.]+)%$/;

/**
 * Replaces the values of every measure that carries a calculation. Shares and rates become numbers, so that they can be
 * drawn and sorted. Like ranks they are no amounts any more, and the format of their measure doesn't suit them: `units`
 * has the text that belongs behind them, by the id of the measure.
 */
export function applyCalculations(
  frame: DataFrame,
  dimensions: readonly BoundField[],
  measures: readonly BoundField[],
) {
  const units = new Map<string, string>();
  let df = frame;
  for (const measure of measures) {
    if (!isCalculated(measure) || !df.$columns.includes(measure.uuid)) continue;
    const { calculateType = 0, detailConfig = {} } = measure.advancedCalculation!;
    if (detailConfig.showAllData === 2)
      df = df.iloc({ rows: [...Array(df.size).keys()].slice(0, detailConfig.quantity) });
    if (calculateType === RANK) units.set(measure.uuid, '');
    const values = calculate(df, { dimensions, measures }, measure, calculateType, detailConfig);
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

function calculate(
  df: DataFrame,
  { dimensions, measures }: { dimensions: readonly BoundField[]; measures: readonly BoundField[] },
  { uuid }: BoundField,
  type: number,
  details: CalculationDetails,
): unknown[] {
  const values = df.getColumnData(uuid);
  const wanted = type === PERIOD_COMPARISON ? details.field || details.dimension : details.sortType;
  const isWanted = ({ name, field }: BoundField) => typeof wanted === 'string' && (name === wanted || field === wanted);
  const along = dimensions.find(isWanted);
  // The days of a comparison may also be those of a measure, such as the last order of each customer.
  const dayField = type === PERIOD_COMPARISON ? (along ?? measures.find(isWanted)) : undefined;
  const days = dayField && df.column(dayField.uuid)?.$data;
  if (type === PERIOD_COMPARISON && !days) return new Array(values.length).fill('');

  const parting = partingDimensions(dimensions, along, details.sortType);
  const { rowGroups } = df.groupby(parting.map(({ uuid }) => uuid));
  const parts = Array.from({ length: rowGroups.count }, () => [] as number[]);
  rowGroups.of.forEach((part, row) => {
    parts[part]!.push(row);
  });
  const result = new Array<unknown>(values.length).fill(null);
  for (const rows of parts) {
    const own = rows.map((row) => values[row]);
    const found = days
      ? compare(
          rows.map((row) => days[row]),
          own,
          details,
        )
      : (calculations[type]?.(own, details) ?? own);
    rows.forEach((row, position) => {
      result[row] = found[position];
    });
  }
  return result;
}
