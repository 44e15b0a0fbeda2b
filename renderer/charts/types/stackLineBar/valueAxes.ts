import type { AxisOption, SeriesOption } from '../../../platform/drawing';
import { rangeOf } from '../../core/options/ticks';
import type { Extent } from '../../core/options/valueColours';

const scaleOf = ({ min, max }: Extent) => Math.max(Math.abs(min), Math.abs(max));

/** The ranges of two value axes, widened so that their zeros lie at the same height. An axis from 0 to 0 stays. */
export function calcLineBarYaxisMinMax(y1: Extent, y2: Extent): { y1: Extent; y2: Extent } {
  const used = [y1, y2].filter((extent) => scaleOf(extent) > 0);
  const top = Math.max(...used.map((extent) => extent.max / scaleOf(extent)));
  const bottom = Math.min(...used.map((extent) => extent.min / scaleOf(extent)));
  const widen = (extent: Extent): Extent =>
    used.includes(extent) ? { min: bottom * scaleOf(extent), max: top * scaleOf(extent) } : extent;
  return { y1: widen(y1), y2: widen(y2) };
}

/** Of an axis, from its zero to the end farther away. */
const STEPS = 5;

/** The next number that people count in. */
function roundStep(step: number): number {
  const power = 10 ** Math.floor(Math.log10(step));
  return [1, 2, 2.5, 5, 10].find((factor) => factor * power >= step * (1 - 1e-9))! * power;
}

const isFree = ({ min, max }: AxisOption) => min === undefined && max === undefined;

/**
 * Zero at one height on both value axes, and the lines of their grids on each other. Without values below zero the
 * drawing library sees to that itself.
 */
export function alignZeros(
  axes: readonly AxisOption[],
  series: readonly SeriesOption[],
  axisKey: 'xAxisIndex' | 'yAxisIndex',
): void {
  const [first, second] = axes;
  if (!first || !second || first.show === false || second.show === false || !isFree(first) || !isFree(second)) return;
  const ranges = [0, 1].map((axis) => rangeOf(series.filter((one) => Number(one[axisKey] ?? 0) === axis)));
  if (ranges.every(({ min }) => min === 0) || ranges.some((range) => scaleOf(range) === 0)) return;
  const { y1, y2 } = calcLineBarYaxisMinMax(ranges[0]!, ranges[1]!);
  const steps = [y1, y2].map((extent) => roundStep(scaleOf(extent) / STEPS));
  const count = (key: keyof Extent) =>
    Math.max(...[y1, y2].map((extent, axis) => Math.ceil(Math.abs(extent[key]) / steps[axis]! - 1e-9)));
  const [above, below] = [count('max'), count('min')];
  [first, second].forEach((axis, place) => {
    const interval = steps[place]!;
    Object.assign(axis, { min: -below * interval, max: above * interval, interval, alignTicks: false });
  });
}
