import type { ChartOption } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import type { ThemeTokens } from '../../core/theme/tokens';

export function calendarOption(tokens: ThemeTokens): ChartOption {
  const { calendarHeatmapMinColor, calendarHeatmapMaxColor, splitLineColor, surfaceBg } = tokens;
  const fontSize = tokens.chartTextSize || tokens.fontSizeBase;
  const text = { color: tokens.chartTextColor || tokens.textColorSecondary, fontSize };
  const nameMap = chartshow.getLang() === 'zh' ? 'ZH' : 'EN';
  return {
    tooltip: {
      position: 'top',
      backgroundColor: tokens.tooltipBgColor,
      borderColor: tokens.tooltipBorderColor,
      textStyle: { color: tokens.tooltipTextColor, fontSize },
    },
    visualMap: {
      min: 0,
      max: 100,
      calculable: true,
      orient: 'horizontal',
      left: 'center',
      bottom: '2%',
      textStyle: text,
      inRange: { color: [calendarHeatmapMinColor, calendarHeatmapMaxColor] },
    },
    calendar: {
      top: '15%',
      left: '10%',
      right: '5%',
      cellSize: ['auto', 20],
      orient: 'horizontal',
      itemStyle: { borderWidth: 0.5, borderColor: splitLineColor, color: surfaceBg },
      splitLine: { lineStyle: { color: tokens.axisLineColor } },
      yearLabel: { show: true, ...text },
      dayLabel: { show: true, nameMap, firstDay: 1, ...text },
      monthLabel: { show: true, nameMap, ...text },
    },
    series: [{ type: 'heatmap', coordinateSystem: 'calendar', data: [] }],
  };
}
