import type { ChartDefinition, JsonConfig } from '../../charts/core/definition/ChartDefinition';
import { LMChart } from '../../charts/core/LMChart';
import type { ChartConfig } from '../../contracts/widget';

/** What a type says of itself; its schema is made when an author asks for it. */
export type Description = Partial<Omit<ChartDefinition, 'jsonConfig'>> & { jsonConfig: () => JsonConfig };

/** A widget without rows, made of elements: it draws at once and waits for no library. */
export abstract class PlainWidget extends LMChart {
  /** Completes a definition with what all of them have in common. */
  protected describe(definition: Description): void {
    Object.assign(this.definitions, {
      designerScale: 2,
      showDataSheet: false,
      showDataConfig: false,
      noDataRender: true,
      useXSelector: false,
      useDynamicTag: false,
      useEventTag: false,
      ...definition,
    });
  }

  override init(): void {
    this.runtimeInit();
  }

  _transOption(_chartConfig: ChartConfig): void {}

  _transData(): void {}
}
