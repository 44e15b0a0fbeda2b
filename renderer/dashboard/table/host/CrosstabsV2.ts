/*
 * Sets up the crosstab kind of the shared table host: its definition asks for two axes of
 * dimensions, and its model comes from the crosstabs builder, while the base class draws, sorts,
 * filters and exports.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { tableSchema } from '../config/schema';
import type { TableModel } from '../model/contracts';
import { buildCrosstabsModel } from '../model/cross';
import type { ModelRequest } from '../model/detail';
import { TableV2Host } from './TableV2Host';

/** Some dimensions down the side, others across the top, and the measures where they meet. */
export class CrosstabsV2 extends TableV2Host {
  definition(): void {
    // Merged into the definitions already there, so keys that are not named here keep their
    // values.
    Object.assign(this.definitions, {
      type: 'Crosstabs',
      indexCount: [1, -1],
      columnCount: [1, -1],
      multiIndex: [
        { name: chartshow.t('hangweidu'), axis: 1, indexCount: [1, -1] },
        { name: chartshow.t('lieweidu'), axis: 2, indexCount: [1, -1] },
      ],
      version: '2.0',
      jsonConfig: tableSchema('Crosstabs'),
      dataType: 1,
      supportWarn: true,
      synchronization: true,
    });
  }

  protected createModel(request: ModelRequest): TableModel {
    return buildCrosstabsModel(request);
  }
}
