/*
 * Sets up the grouped kind of the shared table host, whose model the base class builds anew after
 * each fold.
 */
import { tableSchema } from '../config/schema';
import type { TableModel } from '../model/contracts';
import type { ModelRequest } from '../model/detail';
import { buildGroupModel } from '../model/group';
import { TableV2Host } from './TableV2Host';

/** Rows in groups that readers can fold, with totals. */
export class GroupTableV2 extends TableV2Host {
  definition(): void {
    Object.assign(this.definitions, {
      type: 'GroupTable',
      indexCount: [1, -1],
      columnCount: [1, -1],
      version: '2.0',
      jsonConfig: tableSchema('GroupTable'),
      dataType: 1,
      supportWarn: true,
      synchronization: true,
      aggregateMockData: true,
    });
  }

  protected createModel(request: ModelRequest): TableModel {
    // The request carries `foldedOf`, through which the base class says which branches are closed;
    // nothing about folding is kept here.
    return buildGroupModel(request);
  }
}
