import { StackLineBar } from '../stackLineBar/StackLineBar';
import { mixedSchema } from '../stackLineBar/schema';
import { yStackLineBarOption } from './option';

/** The same with level bars: the categories from top to bottom. */
export class YStackLineBar extends StackLineBar {
  override definition(): void {
    super.definition();
    Object.assign(this.definitions, {
      categoryAxis: 'yAxis',
      defaultOption: yStackLineBarOption(),
      jsonConfig: () => mixedSchema(true),
    });
  }
}
