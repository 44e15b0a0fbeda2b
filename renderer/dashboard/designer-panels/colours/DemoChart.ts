import { themeManager } from '../../../charts/core/theme/ThemeManager';
import type { ChartOption, SeriesOption } from '../../../contracts/chartOption';
import { createDrawing, type Drawing, drawOption } from '../../../platform/drawing';
import { t } from '../toolkit';

const demo = (bars: unknown[], itemStyle: SeriesOption['itemStyle']): ChartOption => ({
  grid: { left: 8, right: 8, top: 12, bottom: 24 },
  xAxis: { type: 'category', data: [t('mendian01'), t('mendian02'), t('mendian03')] },
  yAxis: { type: 'value', show: false },
  series: [{ type: 'bar', data: bars, itemStyle }],
});

/** Three bars, the second one in a colour that marks it. */
export const getColorOption = (color: string): ChartOption =>
  demo([800, { value: 600, itemStyle: { color } }, 400], { color: '#25b0f3' });

/** Three bars in the light of a warning. */
export const getBreathOption = (): ChartOption =>
  demo([800, 600, 400], {
    shadowColor: '#8ba19a',
    shadowBlur: 5,
    borderColor: 'rgba(255, 255, 0,0.9)',
    borderWidth: 1,
    borderCap: 'square',
  });

/** A small chart that shows what a setting does. Its place has to be in the page. */
export class DemoChart {
  private readonly drawing: Drawing;

  constructor(container: HTMLElement) {
    this.drawing = createDrawing(container, themeManager.getChartTheme());
  }

  setOption(option: ChartOption): void {
    drawOption(this.drawing, option);
    this.drawing.resize();
  }

  destroy(): void {
    this.drawing.dispose();
  }
}
