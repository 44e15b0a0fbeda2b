import type { ChartOption, SeriesOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

const track = ({ progressTrackColor }: ThemeTokens, width: number) => ({
  roundCap: true,
  lineStyle: { width, color: [[1, progressTrackColor]] },
});

/** With `showAbove` of the hand, an arc of a small dial would cover digits of the value. */
const common: SeriesOption = { type: 'gauge', min: 0, max: 100, data: [] };

/** A dial with a hand. Its colours come from the theme, and its letters fit its size. */
export const gaugeOption = (tokens: ThemeTokens): ChartOption => ({
  series: [
    {
      ...common,
      center: ['50%', '54%'],
      radius: '88%',
      startAngle: 210,
      endAngle: -30,
      splitNumber: 5,
      axisLine: track(tokens, 10),
      progress: { show: true, width: 10, roundCap: true },
      axisTick: { show: false },
      splitLine: { show: true, distance: 6, length: 6, lineStyle: { width: 1 } },
      axisLabel: { show: true, distance: 16 },
      pointer: { show: true, showAbove: false, length: '58%', width: 5 },
      anchor: { show: true, showAbove: true, size: 12 },
      title: { show: true, offsetCenter: [0, '86%'] },
      detail: { show: true, offsetCenter: [0, '58%'], fontWeight: 600 },
    },
  ],
});

/** An arc that fills, with its value in the middle. */
export const progressGaugeOption = (tokens: ThemeTokens): ChartOption => ({
  series: [
    {
      ...common,
      center: ['50%', '54%'],
      radius: '90%',
      startAngle: 225,
      endAngle: -45,
      axisLine: track(tokens, 16),
      progress: { show: true, width: 16, roundCap: true },
      axisTick: { show: false },
      splitLine: { show: false },
      axisLabel: { show: false },
      pointer: { show: false, showAbove: false },
      anchor: { show: false },
      title: { show: true, offsetCenter: [0, '28%'] },
      detail: { show: true, offsetCenter: [0, '-6%'], fontWeight: 600 },
    },
  ],
});
