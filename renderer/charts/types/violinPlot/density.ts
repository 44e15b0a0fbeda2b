import { quantile } from '../shared/statistics';

export interface Density {
  /** From the smallest value to the largest. */
  x: number[];
  density: number[];
}

const PEAK = 1 / Math.sqrt(2 * Math.PI);

/** How densely values lie at so many places: each counts for its surroundings, as far as the bandwidth. */
export function kernelDensityEstimation(values: ArrayLike<number>, bandwidth: number, points: number): Density {
  const { length } = values;
  let [min, max] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY];
  for (let at = 0; at < length; at++) {
    min = Math.min(min, values[at]!);
    max = Math.max(max, values[at]!);
  }
  const step = (max - min || 1) / (points - 1);
  const x = Array.from({ length: points }, (_, at) => min + at * step);
  const density = x.map((place) => {
    let sum = 0;
    for (let at = 0; at < length; at++) sum += Math.exp(-0.5 * ((place - values[at]!) / bandwidth) ** 2);
    return (PEAK * sum) / (length * bandwidth);
  });
  return { x, density };
}

/** The outline of a violin: up its right side, and down the left one. */
export function buildViolinShape(
  category: number,
  x: readonly number[],
  density: readonly number[],
  widest: number,
): [place: number, value: number][] {
  const most = Math.max(...density);
  const widths = density.map((own) => (most > 0 ? (own / most) * widest : 0));
  const side = (direction: 1 | -1) =>
    x.map((value, at): [number, number] => [category + direction * widths[at]!, value]);
  return [...side(1), ...side(-1).reverse()];
}

/** Where all values are equal, they stay close together. */
const NARROWEST = 0.1;

/** Silverman's rule, for values in order. */
export function bandwidthOf(sorted: ArrayLike<number>): number {
  const { length } = sorted;
  let mean = 0;
  for (let at = 0; at < length; at++) mean += sorted[at]! / length;
  let squares = 0;
  for (let at = 0; at < length; at++) squares += (sorted[at]! - mean) ** 2;
  const deviation = Math.sqrt(squares / Math.max(1, length - 1));
  const middleHalf = (quantile(sorted, 0.75) - quantile(sorted, 0.25)) / 1.34;
  return 0.9 * Math.min(deviation, middleHalf || deviation) * length ** -0.2 || NARROWEST;
}

/** So many values of a sorted list, the first and the last among them. */
export function pickEvenly(sorted: Float64Array, most: number): Float64Array {
  if (sorted.length <= most) return sorted;
  return Float64Array.from({ length: most }, (_, at) => sorted[Math.round((at * (sorted.length - 1)) / (most - 1))]!);
}
