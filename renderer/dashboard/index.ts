/*
 * What pages need of dashboards. Like the chart engine it is large: they load it with the first dashboard, by
 * `loadDashboardEngine` of `renderer/shell/ui`.
 */
export { createOnPhone } from './phone/createOnPhone';
export { readSetting } from './records/read';
export { upgradeDashboard } from './records/upgradeDashboard';
export { upgrade } from './records/upgradeWidget';
export { LMDashboard } from './runtime/LMDashboard';
export { exportDashboard } from './runtime/toolbar/exports';
