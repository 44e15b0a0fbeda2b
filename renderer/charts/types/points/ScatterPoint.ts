import { listOf, type PlainRecord } from '../../../kernel/records';
import type { ChartConfig } from '../../contracts';
import { scatterOption } from './option';
import { Points } from './Points';
import { scatterSchema } from './schema';
import { applyScatterStyle } from './style';

/** For the name of the upright axis, above the grid: a tenth of a low widget is less. */
const ROOM_ABOVE = 28;

/** Points of one size. */
export class ScatterPoint extends Points {
  override definition(): void {
    super.definition();
    Object.assign(this.definitions, { defaultOption: scatterOption(), jsonConfig: scatterSchema });
  }

  override _transOption(chartConfig: ChartConfig): void {
    super._transOption(chartConfig);
    applyScatterStyle(this.chartOptions, chartConfig);
    const { height } = this.room;
    for (const grid of listOf<PlainRecord>(this.chartOptions.grid)) {
      const { top } = grid;
      const isLow = typeof top === 'string' && (Number.parseFloat(top) * height) / 100 < ROOM_ABOVE;
      if (isLow && top.endsWith('%')) grid.top = ROOM_ABOVE;
    }
  }
}
