import type { ChartConfig } from '../../contracts';
import { scatterOption } from './option';
import { Points } from './Points';
import { scatterSchema } from './schema';
import { applyScatterStyle } from './style';

/** Points of one size. */
export class ScatterPoint extends Points {
  override definition(): void {
    super.definition();
    Object.assign(this.definitions, { defaultOption: scatterOption(), jsonConfig: scatterSchema });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    applyScatterStyle(this.chartOptions, chartConfig);
  }
}
