import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import type { Limit } from '../../core/CartesianChart';
import { compilePercentSeries } from '../../core/options/encodings/compilers/percentSeries';
import { setShareAxis, setShareTooltip, shareText, shownMeasure } from '../shared/shares';
import { StackArea } from '../stackArea/StackArea';
import { toPercentages } from './option';

/** Areas that fill the plot: each measure as its share of the total. */
export class PercentStackArea extends StackArea {
  override definition(): void {
    super.definition();
    Object.assign(this.definitions, {
      encoding: { compile: compilePercentSeries },
      // Shares end at 100%, so that a right axis has ticks of its own, without lines.
      drawn: () => ({ extensions: { rightYAxis: { splitLine: { show: false } } } }),
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    setShareAxis(this.chartOptions.yAxis);
  }

  protected override buildSeries(limit: Limit): SeriesOption[] {
    return toPercentages(super.buildSeries(limit));
  }

  override _transData(): void {
    super._transData();
    setShareTooltip(this);
  }

  override pointText(point: PointEvent): string {
    return `${shownMeasure(point, this) ?? ''}${shareText(point.value)}`;
  }
}
