import type { SampleTable } from '../../store/tables';
import { customerList } from './customers';
import { departmentTable } from './departments';
import { instrumentSales } from './instrumentSales';
import { lineReadings } from './lineReadings';
import { salesOrders } from './orders';
import { projectTasks } from './projectTasks';
import { regionOrderTable } from './regionOrders';
import { shopReport } from './shops';
import { stockSnapshot } from './stock';
import { wideTable } from './wide';

/** The sample company's data sheets, a file each. Whoever adds one adds its line here. */
export const tables: SampleTable[] = [
  salesOrders,
  projectTasks,
  departmentTable,
  lineReadings,
  wideTable,
  instrumentSales,
  stockSnapshot,
  shopReport,
  customerList,
  regionOrderTable,
];
