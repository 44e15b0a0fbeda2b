import { chartReports } from '../charts';
import { addressLabels } from './addressLabels';
import { analyses } from './analyses';
import { customerBill } from './customerBill';
import { deliveryNote } from './deliveryNote';
import { designPractice } from './designPractice';
import { briefing, hostilePage, salesScreen } from './livePages';
import { monthlySales } from './monthlySales';
import { olderReports } from './olderReports';
import { orderForm } from './orderForm';
import { orderLedger } from './orderLedger';
import { orderSummary } from './orderSummary';
import { parameterQueries } from './parameterQuery';
import { projectTracking } from './projectTracking';
import type { SampleReport } from './records';
import { referenceCheck } from './referenceCheck';
import { salesByRegion } from './salesByRegion';
import { salesOverview } from './salesOverview';
import { salesTables } from './salesTables';
import { webServices } from './webServices';
import { workshopScreen } from './workshopScreen';

export type { SampleReport } from './records';

/** The reports of the demo, each in a file of its own. */
export const reports: readonly SampleReport[] = [
  salesOverview,
  workshopScreen,
  projectTracking,
  ...designPractice,
  ...parameterQueries,
  salesTables,
  orderForm,
  addressLabels,
  orderLedger,
  monthlySales,
  customerBill,
  deliveryNote,
  webServices,
  ...salesByRegion,
  orderSummary,
  referenceCheck,
  ...olderReports,
  ...analyses,
  briefing,
  hostilePage,
  salesScreen,
  ...chartReports,
];

const DASHBOARDS = [1, 3];

/** Those that the dashboard engine runs. */
export const dashboards = reports.filter((report) => DASHBOARDS.includes(report.type) && !analyses.includes(report));
