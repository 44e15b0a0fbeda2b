import type { CustomModule } from '../../charts/types/ChartFactory';
import { BaseTableV2 } from './host/BaseTableV2';
import { CrosstabsV2 } from './host/CrosstabsV2';
import { GroupTableV2 } from './host/GroupTableV2';

export { TABLE_SHAPE_OPTIONS } from './rules/shapes';

/** The tables of dashboards, by the keys under which they are saved. */
export const tableTypes: readonly CustomModule[] = [
  { type: 'BaseTable', module: BaseTableV2 },
  { type: 'GroupTable', module: GroupTableV2 },
  { type: 'Crosstabs', module: CrosstabsV2 },
];
