import type { PlainRecord } from '../../../kernel/records';
import type { TableModel } from '../model/contracts';
import { buildDetailModel } from '../model/detail';
import { FrameSource } from '../model/source';
import { TableV2Host } from './TableV2Host';

export class BaseTableV2 extends TableV2Host {
  definition(): void {
    Object.assign(this.definitions, {
      type: 'BaseTable',
      indexCount: 0,
      columnCount: [1, -1],
      version: '2.0',
      dataType: 2,
      supportWarn: true,
      synchronization: true,
      noDefaultAgg: true,
    });
  }

  /** Older records have dimensions too: they are columns like all others. */
  protected override get hasWrongFieldCount(): boolean {
    return false;
  }

  protected buildModel(chartConfig: PlainRecord): TableModel {
    const { renderIndexs, bindMeasures } = this.dataHandler;
    const data = new FrameSource(this.dataHandler, [...renderIndexs, ...bindMeasures]);
    return buildDetailModel({ data, dimensions: renderIndexs, measures: bindMeasures, chartConfig });
  }
}
