/*
 * Turns stacked bars into shares of their total. The inherited steps run first, and the share axis
 * and the share tooltip are set on their result.
 */
import type { PointEvent, SeriesOption } from '../../../platform/drawing';
import type { ChartConfig } from '../../contracts';
import { compilePercentSeries } from '../../core/options/encodings/compilers/percentSeries';
import { setShareAxis, setShareTooltip, sharesOf, shareText, shownMeasure } from '../shared/shares';
import { StackLineBar } from '../stackLineBar/StackLineBar';
import { percentStackBarSchema } from './schema';

/** Several measures over a dimension, each as its share of their total. */
export class PercentStackBar extends StackLineBar {
  override definition(): void {
    super.definition();
    Object.assign(this.definitions, {
      jsonConfig: percentStackBarSchema,
      encoding: { compile: compilePercentSeries },
    });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    setShareAxis(this.chartOptions.yAxis);
  }

  /**
   * The common stack name puts the bars of a category on one pile, and the fixed type makes each
   * series a bar. The shares are taken last, over the whole set, since each one depends on the
   * others.
   */
  protected override buildSeries(): SeriesOption[] {
    return sharesOf(this.createBars().map((series) => ({ ...series, type: 'bar', stack: 'total' })));
  }

  override _transData(): void {
    super._transData();
    setShareTooltip(this);
  }

  /**
   * Without a text for the measure the label stays empty, share included; otherwise the share
   * stands on a second line.
   */
  override pointText(point: PointEvent): string {
    const text = shownMeasure(point, this);
    return text === undefined ? '' : `${text}\n${shareText(point.value)}`;
  }
}
