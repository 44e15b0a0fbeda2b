import type { SeriesOption } from '../../../platform/drawing';
import type { Limit } from '../../core/CartesianChart';
import { Line } from '../line/Line';

/** Lines with the areas below them. */
export class Area extends Line {
  /** Where areas lie over each other, the lines behind them have to be seen. */
  protected get opacity(): number {
    return 0.2;
  }

  protected override buildSeries(limit: Limit): SeriesOption[] {
    return super.buildSeries(limit).map((series) => ({ areaStyle: { opacity: this.opacity }, ...series }));
  }
}
