import type { SampleTable } from '../../store/tables';
import { cardOrders } from './cardOrders';
import { conversions } from './conversions';
import { customerList } from './customers';
import { dailyOrders } from './dailyOrders';
import { departmentTable } from './departments';
import { instrumentSales } from './instrumentSales';
import { lineReadings } from './lineReadings';
import { monthlyTargets } from './monthlyTargets';
import { salesOrders } from './orders';
import { productMargins } from './productMargins';
import { projectTasks } from './projectTasks';
import { regionOrderTable } from './regionOrders';
import { shopReport } from './shops';
import { staff } from './staff';
import { staffAttributes } from './staffAttributes';
import { stockSnapshot } from './stock';
import { teamSkills } from './teamSkills';
import { transfers } from './transfers';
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
  transfers,
  dailyOrders,
  teamSkills,
  staff,
  staffAttributes,
];
