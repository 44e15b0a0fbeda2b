import { tableSchema } from '../config/schema';
import type { TableModel } from '../model/contracts';
import { buildDetailModel, type ModelRequest } from '../model/detail';
import { TableV2Host } from './TableV2Host';

/** A row for each one of the dataset. */
export class BaseTableV2 extends TableV2Host {
  definition(): void {
    Object.assign(this.definitions, {
      type: 'BaseTable',
      indexCount: 0,
      columnCount: [1, -1],
      version: '2.0',
      jsonConfig: tableSchema('BaseTable'),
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

  protected createModel(request: ModelRequest): TableModel {
    return buildDetailModel(request);
  }
}
