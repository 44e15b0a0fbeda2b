/*
 * Supplies the options that the point charts start from, before data and an author's settings are
 * laid over them. `Points` takes the first series as its template and fills in axis types and
 * names, and style.ts then changes that series. Both builders are functions, so each call makes
 * new series and axes that a widget may change in place.
 */
import type { AxisOption, ChartOption } from '../../../platform/drawing';
import { chartshow } from '../../core/base/chartshow';
import type { ThemeTokens } from '../../core/theme/tokens';

const NO_SHADOW = { shadowBlur: 0, shadowColor: 'rgba(0, 0, 0, 0)', shadowOffsetX: 0, shadowOffsetY: 0 };
/** Below the middle of the labels, and above the first one. */
const acrossName = { nameLocation: 'middle', nameGap: 24 };
const upName = { nameTextStyle: { align: 'left' }, nameGap: 12 };
const title = (text: string) => ({ show: false, text, left: '5%', top: '3%' });

/**
 * `scale` lets the upright axis start away from zero. The top of 10% gives way to a fixed room in
 * `ScatterPoint` when the widget is low.
 */
export const scatterOption = (): ChartOption => ({
  tooltip: { show: true },
  title: title(chartshow.t('sandiantu')),
  grid: { left: '10%', top: '10%', bottom: '15%', right: '10%' },
  xAxis: { ...acrossName, splitLine: { lineStyle: { type: 'dashed' } } },
  yAxis: { ...upName, splitLine: { lineStyle: { type: 'dashed' } }, scale: true },
  series: [
    {
      name: chartshow.t('jichusandiantu'),
      type: 'scatter',
      data: [],
      symbolSize: 15,
      label: { position: 'top' },
      emphasis: { focus: 'series', label: { show: true, position: 'top' } },
      itemStyle: { ...NO_SHADOW },
    },
  ],
});

/**
 * The series has no `symbolSize`, since `Bubble` gives each point its own. The largest diameter of
 * 80 is a bound: in a room of 400 by 300, `Bubble` lowers it to 60 unless the author chose one.
 */
export function bubbleOption(tokens: ThemeTokens): ChartOption {
  const { fontSizeBase, gridLeft, gridTop, gridRight, nodeBaseColor, surfaceBg, textColorSecondary } = tokens;
  // Called once for each axis, so that the two share no nested record.
  const axis = (): AxisOption => ({
    splitLine: { show: true, lineStyle: { type: 'solid', width: 1 } },
    axisLine: { show: false, lineStyle: { width: 2 } },
    axisTick: { show: false, length: 5, lineStyle: { width: 2 } },
    axisLabel: { show: true, rotate: 0, fontSize: fontSizeBase },
  });
  return {
    tooltip: {
      showContent: true,
      textStyle: { fontSize: fontSizeBase },
      axisPointer: { type: 'line', lineStyle: {} },
    },
    title: title(chartshow.t('qipaotu')),
    grid: { left: gridLeft, top: gridTop, right: gridRight, bottom: '15%' },
    xAxis: { ...axis(), ...acrossName, splitNumber: 5, position: 'bottom' },
    yAxis: { ...axis(), ...upName },
    // The diameters of the smallest and the largest bubble.
    customBubble: { MinsymbolSize: 10, MaxsymbolSize: 80 },
    series: [
      {
        name: chartshow.t('jichuqipaotu'),
        type: 'scatter',
        data: [],
        label: { position: 'top' },
        emphasis: { focus: 'series', label: { show: true, position: 'top', fontSize: 18, color: textColorSecondary } },
        itemStyle: { ...NO_SHADOW, color: nodeBaseColor, borderColor: surfaceBg, borderWidth: 1 },
      },
    ],
  };
}
