/*
 * Adapts the options of the plain line chart: `boundaryGap` sets points in the middle of their
 * category's band.
 */
import type { ChartOption } from '../../../platform/drawing';
import { lineOption } from '../line/option';

/** The marks of the lines, in turn. */
export const SYMBOLS: readonly string[] = ['circle', 'rect', 'triangle', 'diamond', 'roundRect', 'pin', 'arrow'];

export function groupLineOption(): ChartOption {
  const { xAxis, ...option } = lineOption();
  return { ...option, xAxis: { ...xAxis, boundaryGap: true } };
}
