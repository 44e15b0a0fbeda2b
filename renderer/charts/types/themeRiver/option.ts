/*
 * Gives the starting option of the theme river, with axis lines, ticks and label size taken from
 * the theme. The data is empty here, and the widget fills it and adds the axis margins once it
 * knows its rows and height.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

/** In digits, which are read in every language. */
const DATES = { year: '{yyyy}', month: '{yyyy}-{MM}', day: '{MM}-{dd}', hour: '{HH}:{mm}', minute: '{HH}:{mm}' };

/**
 * The axis trigger makes a tooltip cover all streams of a moment, which is why describe expects a
 * list.
 */
export const themeRiverOption = ({ axisLineShow, axisTickShow, fontSizeBase }: ThemeTokens): ChartOption => ({
  tooltip: {
    trigger: 'axis',
    axisPointer: { type: 'line', lineStyle: { color: 'rgba(0,0,0,0.2)', width: 1, type: 'solid' } },
  },
  legend: { show: true },
  singleAxis: {
    type: 'time',
    axisLine: { show: axisLineShow },
    axisTick: { show: axisTickShow },
    axisLabel: { show: true, fontSize: fontSizeBase, hideOverlap: true, formatter: DATES },
  },
  series: [
    {
      type: 'themeRiver',
      data: [],
      label: { show: false },
      emphasis: { label: { show: false }, itemStyle: { shadowBlur: 20, shadowColor: 'rgba(0, 0, 0, 0.1)' } },
    },
  ],
});
