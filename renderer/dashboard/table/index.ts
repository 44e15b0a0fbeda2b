import type { CustomModule } from '../../charts/types/ChartFactory';
import { BaseTableV2 } from './host/BaseTableV2';

export const tableTypes: readonly CustomModule[] = [{ type: 'BaseTable', module: BaseTableV2 }];
