import { listOf } from '../../../kernel/records';
import type { SeriesOption } from '../../../platform/drawing';
import { Pie } from './Pie';

/** Slices that reach as far as their values are large. */
export class RosePie extends Pie {
  override _applyPostDataChartConfig(): void {
    super._applyPostDataChartConfig();
    // Last, so that no saved series makes it an ordinary pie.
    for (const series of listOf<SeriesOption>(this.chartOptions.series)) {
      if (series.type === 'pie') series.roseType = 'radius';
    }
  }
}
