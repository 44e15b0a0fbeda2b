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
      right: '5%',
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

/** A day is 20 pixels high, and less where a week and the scale below it would not fit. */
export const cellHeight = (height: number): number => Math.min(20, Math.max(4, (height * 0.85 - 60) / 7));

/** What the name of a month takes, in pixels. */
const NAME = 28;

/** Of many years in a narrow widget only some months are named, and January by its year. */
export function nameMonths(years: number, width: number) {
  const room = (width * 0.85) / (years * 12);
  const step = [1, 2, 3, 6, 12].find((months) => months * room >= NAME) ?? 12;
  return ({ M, yyyy, nameMap }: { M: number; yyyy: string; nameMap: string }): string => {
    if (years > 1 && M === 1) return yyyy;
    return (M - 1) % step === 0 ? nameMap : '';
  };
}
