import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

/** The symbols of the dots by their codes. */
export const SYMBOL_MAP: Readonly<Record<string, string>> = {
  1: 'emptyCircle',
  2: 'rect',
  3: 'roundRect',
  4: 'diamond',
  5: 'pin',
  6: 'arrow',
};

const series = ({ splitLineColor, axisLineColor, surfaceBg, primaryColor }: ThemeTokens) => ({
  type: 'line',
  symbol: 'circle',
  showSymbol: true,
  // No event may be missing.
  showAllSymbol: true,
  symbolSize: 15,
  symbolRotate: 0,
  clip: false,
  // All texts are those of single points, which would cover each other.
  labelLayout: () => ({ hideOverlap: true }),
  lineStyle: { color: axisLineColor || splitLineColor, type: 'solid', width: 2 },
  itemStyle: { color: primaryColor, borderColor: surfaceBg, borderWidth: 2 },
  data: [],
});

const places = { type: 'category', silent: false, triggerEvent: true, boundaryGap: true, data: [] };
const hidden = {
  axisLine: { show: false },
  axisTick: { show: false },
  axisLabel: { show: false },
  splitLine: { show: false },
};
/** All events have the value 0, which lies on the edge of the plot. */
const values = { type: 'value', show: false, min: 0, max: 0, ...hidden };

export const horizontalOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'item' },
  // The lower edge is the middle of the widget.
  grid: { top: '5%', left: '5%', right: '5%', bottom: '50%', containLabel: false },
  xAxis: { ...places, ...hidden, arrange: '1' },
  yAxis: values,
  series: series(tokens),
});

export const verticalOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'item' },
  grid: { top: '5%', left: '50%', right: '5%', bottom: '5%', containLabel: false },
  xAxis: values,
  yAxis: { ...places, ...hidden, inverse: true },
  series: series(tokens),
});
