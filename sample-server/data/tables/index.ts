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
import { orderTargets } from './orderTargets';
import { productMargins } from './productMargins';
import { projectTasks } from './projectTasks';
import { regionOrderTable } from './regionOrders';
import { shopReport } from './shops';
import { singleOrders } from './singleOrders';
import { staff } from './staff';
import { staffAttributes } from './staffAttributes';
import { stockSnapshot } from './stock';
import { storePlaces } from './stores';
import { teamSkills } from './teamSkills';
import { tradingDayTable } from './tradingDays';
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
  orderTargets,
  monthlyTargets,
  productMargins,
  conversions,
  storePlaces,
  transfers,
  tradingDayTable,
  singleOrders,
  dailyOrders,
  teamSkills,
  staff,
  staffAttributes,
];
