import type { SampleTable } from '../../store/tables';
import { cardOrders } from './cardOrders';
import { conversions } from './conversions';
import { customerList } from './customers';
import { departmentTable } from './departments';
import { instrumentSales } from './instrumentSales';
import { lineReadings } from './lineReadings';
import { monthlyTargets } from './monthlyTargets';
import { salesOrders } from './orders';
import { productMargins } from './productMargins';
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
  cardOrders,
  monthlyTargets,
  productMargins,
  conversions,
];
