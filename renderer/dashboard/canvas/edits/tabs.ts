/*
 * Keeps the page size within the settings of old tabs in step with the widget. `fitTabs` compares
 * the boxes of two states of the page and picks the old tabs whose size differs; `withPages` then
 * takes the tab bar off the new box and stores the rest. Without such a widget the given config is
 * returned as it is.
 */
import type { DashboardConfig } from '../../../contracts/dashboard';
import type { ChartOptionV2 } from '../../../contracts/widget';
import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { OLD_TABS } from '../../runtime/layout/rules';
import { boxOf } from './place';

/** How high tabs across a container are, and how wide those beside it, in pixels. */
const TAB_HEIGHT = 23;
const TAB_WIDTH = 70;

/** Older tabs keep the size of their pages in their own settings: it follows that of the widget. */
export function fitTabs(config: DashboardConfig, before: DashboardConfig): DashboardConfig {
  const sizeOf = ({ layout }: DashboardConfig, id: string) => {
    const { width, height } = boxOf(layout.items[id]);
    // As one string, two sizes can be compared by value. Defaults are filled in first, so a
    // missing size equals a stored 960 by 540.
    return `${width} ${height}`;
  };
  const isMeant = ({ id, type }: ChartOptionV2) => type === OLD_TABS && sizeOf(config, id) !== sizeOf(before, id);
  if (!config.charts.some(isMeant)) return config;
  const fit = (chart: ChartOptionV2): ChartOptionV2 => {
    const { width, height } = boxOf(config.layout.items[chart.id]);
    // Settings on the chart itself come before those within `option`; a chart with neither stays
    // as it is.
    if (isRecord(chart.chartConfig)) return { ...chart, chartConfig: withPages(chart.chartConfig, width, height) };
    const inner = chart.option?.chartConfig;
    if (!isRecord(inner)) return chart;
    return { ...chart, option: { ...chart.option, chartConfig: withPages(inner, width, height) } };
  };
  return { ...config, charts: config.charts.map((chart) => (isMeant(chart) ? fit(chart) : chart)) };
}

function withPages(settings: PlainRecord, width: number, height: number): PlainRecord {
  const tabStyle: PlainRecord = isRecord(settings.tabStyle) ? settings.tabStyle : { style: 1 };
  const style = Number(tabStyle.style);
  const isAcross = style === 1 || style === 2;
  if (!isAcross && style !== 3 && style !== 4) return settings;
  const [side, usual] = isAcross ? (['height', TAB_HEIGHT] as const) : (['width', TAB_WIDTH] as const);
  // '30px' is read as 30, while 0 or an unreadable value gives way to the usual size. With style
  // 1, a box of 400 by 300 and no stored height, 23 is taken and the page becomes 400 by 277.
  const taken = Number.parseFloat(String(tabStyle[side])) || usual;
  const page = isAcross ? { width, height: height - taken } : { width: width - taken, height };
  const containerStyle = { ...recordOf(settings.containerStyle), ...page };
  return { ...settings, tabStyle: { ...tabStyle, [side]: taken }, containerStyle };
}
