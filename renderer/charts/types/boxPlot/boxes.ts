import { numberOf } from '../shared/numberOf';
import { quantile, tidy } from '../shared/statistics';

export interface BoxPlotData {
  /** Of each group: the lower whisker, the quartiles, and the upper whisker. */
  boxData: number[][];
  /** The values beyond the whiskers, each with the position of its group. */
  outliers: [group: number, value: number][];
}

const WHISKER = 1.5;

/** Sums up groups of numbers. Whiskers are as long as so many boxes at most, and go to the ends with "none". */
export function prepareBoxplotData(
  groups: readonly (readonly number[])[],
  { boundIQR }: { boundIQR?: unknown } = {},
): BoxPlotData {
  const boxData: number[][] = [];
  const outliers: BoxPlotData['outliers'] = [];
  const reach = boundIQR === 'none' ? 0 : (numberOf(boundIQR) ?? WHISKER);
  groups.forEach((group, position) => {
    const sorted = Float64Array.from(group).sort();
    const [low, middle, high] = [0.25, 0.5, 0.75].map((share) => quantile(sorted, share)) as [number, number, number];
    const [min = Number.NaN, max = Number.NaN] = [sorted[0], sorted.at(-1)];
    const length = reach > 0 ? reach * (high - low) : Number.POSITIVE_INFINITY;
    const [from, to] = [Math.max(min, tidy(low - length)), Math.min(max, tidy(high + length))];
    boxData.push([from, low, middle, high, to]);
    for (const value of sorted) if (value < from || value > to) outliers.push([position, value]);
  });
  return { boxData, outliers };
}
