/** What the assistant of the dashboard designer does with the dashboard that it is shown. */
import type { DashboardConfig } from '../../renderer/contracts/dashboard';
import type { ChartOptionV2, Id } from '../../renderer/contracts/widget';
import { boundTo, dimension, emptyDashboard, measure, orders, titled, widget, withAxis } from '../data/reports/records';
import { languageOf } from './figures';
import { begin, finish, type Script, sayIn } from './stage';

export interface Resource {
  type: string;
  id?: Id;
  meta?: { current_setting?: unknown };
}

/** The dashboard among the resources of a question. */
export function dashboardIn(resources: readonly Resource[] = []): DashboardConfig | undefined {
  const setting = resources.find(({ type }) => type === 'report')?.meta?.current_setting as DashboardConfig | undefined;
  return Array.isArray(setting?.charts) && setting.canvas ? setting : undefined;
}

const bySum = (field: string) => ({ dimensions: [dimension(field)], measures: [measure('金额')] });
const { version, canvas, relations } = emptyDashboard;
const proposal: Partial<DashboardConfig> = {
  ...{ version, canvas, relations },
  charts: [
    widget('revenue', 'IndicatorCard', titled('销售额'), boundTo(orders), { measures: [measure('金额')] }),
    widget('regions', 'Bar', titled('各大区销售额'), boundTo(orders), withAxis, bySum('大区')),
    widget('products', 'Pie', titled('产品类别占比'), boundTo(orders), bySum('产品类别')),
  ],
  layout: { mode: 'free', items: {} },
  data: { dataConfig: [orders] },
};

const titleOf = ({ container, type }: ChartOptionV2) => container?.title?.text || type;

/**
 * A word of the question decides: 颜色 paints the first chart red, 移动 moves it, 不存在 speaks of a widget that there is none
 * of; everything else makes a whole dashboard.
 */
export const dashboardDesigner =
  (present: DashboardConfig): Script =>
  async (run, { message }) => {
    const step = await begin(run);
    const call = { step_id: step, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
    const use = async (tool_name: string, purpose: string, tool_input: object, result: object) => {
      await run.emit({ type: 'tool_start', ...call, tool_name, purpose, tool_input });
      await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 0.6, ...result });
    };
    const isChart = ({ dimensions, interactions }: ChartOptionV2) =>
      dimensions?.length > 0 && !interactions?.filterControl;
    const chart = present.charts.find(isChart) ?? present.charts[0];
    const chart_id = message.includes('不存在') ? 'no-such-widget' : chart?.id;
    if (chart && message.includes('移动')) {
      const { x = 0, y = 0 } = present.layout.items[chart.id] ?? {};
      const changes = { x: x + 40, y: y + 40 };
      await use('update_chart_layout', '移动图表', { chart_id }, { tool_output: { success: true, chart_id, changes } });
      await run.type(step, `“${titleOf(chart)}”向右下移动了 40 像素。`);
    } else if (chart && /颜色|不存在/.test(message)) {
      const input = { chart_id, property_path: 'appearance.chart.palette', value: ['#d4380d'] };
      await use('update_chart_property', '修改颜色', input, { tool_output: { success: true } });
      await run.type(step, `“${titleOf(chart)}”改成了红色。`);
    } else {
      const artifacts = [{ type: 'report_config_preview', designer_config: proposal }];
      await use('generate_dashboard_pro', '生成看板', {}, { artifacts });
      await run.type(step, '看板已生成：销售额、各大区销售额和产品类别占比。');
    }
    await finish(run, step);
  };

export const reportAssistant = (resources: readonly Resource[] = []): Script => {
  const dashboard = dashboardIn(resources);
  if (dashboard) return dashboardDesigner(dashboard);
  return async (run, { message }) => {
    const step = await begin(run);
    const say = sayIn(languageOf(message));
    await run.type(step, say('演示中的助手只修改看板。', "The demo's assistant changes dashboards only."));
    return finish(run, step);
  };
};
