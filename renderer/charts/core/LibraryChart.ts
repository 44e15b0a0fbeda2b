import type { Drawing } from '../../platform/drawing';
import { lunboChart } from './draw/carousel';
import { LMChart } from './LMChart';

/** A widget that the drawing library draws. */
export abstract class LibraryChart extends LMChart {
  get drawing(): Drawing | null {
    return this.chart as Drawing | null;
  }

  override runtimeInit(): void {
    this.chart ??= this._initChartWithTheme(this.controlEl.el);
    this.renderOnce();
  }

  render(): void {
    const { drawing, chartOptions } = this;
    if (!drawing) return;
    if (this.reportType !== 10) drawing.clear();
    drawing.setOption(chartOptions, true);
    lunboChart(drawing, null, chartOptions, this);
    this.closeLoading();
  }

  override resize(): void {
    const { duration, easing } = this.autoRefresh?.animation ?? {};
    this.drawing?.resize(duration ? { animation: { duration, easing: easing as 'linear' } } : undefined);
    this.clearClickCard();
  }
}
