import { Bar } from '../bar/Bar';
import { yBarOption } from './option';
import { yBarSchema } from './schema';

/** One measure as level bars, the first category on top. */
export class YBar extends Bar {
  override definition(): void {
    super.definition();
    Object.assign(this.definitions, {
      type: 'YBar',
      leavesOutMeasures: true,
      labelPlace: 'first',
      categoryAxis: 'yAxis',
      defaultOption: yBarOption(),
      jsonConfig: yBarSchema,
    });
  }
}
