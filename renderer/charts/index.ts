/*
 * What pages need of the chart engine. It is large: they load it as a whole, with the first chart, by `loadChartEngine`
 * of `renderer/shell/ui`.
 */
export { chartshow } from './core/base/chartshow';
export { setters } from './core/server/registry';
export { DashboardThemeRuntime } from './core/theme/DashboardThemeRuntime';
export { themeManager } from './core/theme/ThemeManager';
export { ChartFactory } from './types/ChartFactory';
export { LMChartFactory } from './types/LMChartFactory';
