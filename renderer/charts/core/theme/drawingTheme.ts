import { isBright, LmColor } from '../../../kernel/colour/LmColor';
import { labelBounds } from '../options/containLabels';
import type { ThemeTokens } from './tokens';

/** The theme of the drawing library for a set of tokens: what a chart looks like where its own settings say nothing. */
export function drawingTheme(tokens: ThemeTokens): Record<string, unknown> {
  const textStyle = {
    color: tokens.chartTextColor,
    fontFamily: tokens.chartTextFamily,
    fontSize: tokens.chartTextSize,
    fontWeight: tokens.chartTextWeight,
    fontStyle: tokens.chartTextStyle,
  };
  const axis = (lineShown: boolean) => ({
    axisLine: { show: lineShown, lineStyle: { color: tokens.axisLineColor } },
    axisTick: { show: tokens.axisTickShow, lineStyle: { color: tokens.axisLineColor } },
    axisLabel: { ...textStyle, hideOverlap: true },
    nameTextStyle: { ...textStyle },
    splitLine: {
      show: !lineShown && tokens.splitLineShow,
      lineStyle: { color: [tokens.splitLineColor], type: tokens.splitLineType },
    },
    splitArea: { show: false },
  });
  return {
    color: tokens.colorPalette,
    backgroundColor: 'transparent',
    // Labels over the ground get a colour and a rim that suit it.
    darkMode: isBright(new LmColor(tokens.textColorPrimary)),
    animationDuration: 500,
    animationDurationUpdate: 300,
    // Hundreds of moving marks show nothing and hold up the page.
    animationThreshold: 300,
    textStyle,
    title: { textStyle: { ...textStyle, color: tokens.textColorPrimary } },
    legend: {
      textStyle: { ...textStyle },
      pageTextStyle: { ...textStyle },
      pageIconColor: tokens.textColorSecondary,
      pageIconInactiveColor: tokens.borderColorBase,
      inactiveColor: tokens.borderColorBase,
      icon: 'roundRect',
      itemWidth: 10,
      itemHeight: 10,
      itemGap: 16,
    },
    grid: {
      top: tokens.gridTop,
      right: tokens.gridRight,
      bottom: tokens.gridBottom,
      left: tokens.gridLeft,
      ...labelBounds(tokens.gridContainLabel),
    },
    tooltip: {
      // The frame of the widget would cut it off.
      confine: true,
      backgroundColor: tokens.tooltipBgColor,
      borderColor: tokens.tooltipBorderColor,
      borderWidth: 1,
      padding: [8, 12],
      textStyle: { ...textStyle, color: tokens.tooltipTextColor },
      // Long names and many series stay inside the widget.
      extraCssText: `border-radius: 6px; box-shadow: 0 4px 16px var(--lm-surface-shadow-color); box-sizing: border-box;
        max-width: 100%; max-height: 100%; overflow: hidden auto; white-space: normal; overflow-wrap: anywhere;`,
      axisPointer: {
        lineStyle: { color: tokens.axisLineColor },
        crossStyle: { color: tokens.axisLineColor },
        shadowStyle: { color: tokens.splitLineColor, opacity: 0.5 },
      },
    },
    categoryAxis: axis(tokens.axisLineShow),
    valueAxis: axis(false),
    logAxis: axis(false),
    timeAxis: axis(tokens.axisLineShow),
    dataZoom: {
      borderColor: tokens.surfaceBorderColor,
      textStyle: { ...textStyle },
      fillerColor: tokens.hoverBgColor,
      handleStyle: { color: tokens.surfaceBg, borderColor: tokens.primaryColor },
    },
    visualMap: { textStyle: { ...textStyle } },
    bar: { barMaxWidth: 40, itemStyle: { borderRadius: tokens.barBorderRadius } },
    line: { symbol: 'circle', symbolSize: 6, lineStyle: { width: 2 } },
    pie: { itemStyle: { borderColor: tokens.surfaceBg, borderWidth: 1 }, label: { color: tokens.chartTextColor } },
  };
}
