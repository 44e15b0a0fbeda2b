import type { WidgetRecord } from '../../../renderer/charts/contracts';
import { chartshow } from '../../../renderer/charts/core/base/chartshow';
import { DashboardThemeRuntime } from '../../../renderer/charts/core/theme/DashboardThemeRuntime';
import { createDefaultVisualTheme } from '../../../renderer/charts/core/theme/dashboardPresets';
import { themeManager } from '../../../renderer/charts/core/theme/ThemeManager';
import { ChartFactory } from '../../../renderer/charts/types/ChartFactory';
import { createDatasets } from '../../../sample-server/data/datasets';
import type { SectionFactory } from '../section';

const SIZE = { width: '520px', height: '300px' };

const [dataset] = createDatasets(new Date(2026, 5, 15));
const reply = {
  columns: dataset!.columns.filter(({ formula }) => !formula).map(({ name }) => name),
  data: dataset!.rows,
};

const inTenThousands = { scale: 'tenThousand', decimal: 1, thousandSeparator: true };
const region = { name: '大区', type: 3 } as const;
const revenue = { name: '销售额', type: 2, format: inTenThousands } as const;
const cost = { name: '成本', type: 2, format: inTenThousands } as const;

const binding = (record: WidgetRecord): WidgetRecord => ({
  dimensions: [region],
  measures: [revenue, cost],
  chartConfig: { yAxis: { axisLabel: { show: true, formatter: { Magnification: 2 } } } },
  option: { dataConfig: { data_id: dataset!.id, data_name: dataset!.name } },
  ...record,
});

export const charts: SectionFactory = (say) => {
  chartshow.setLang(say('zh', 'en'));
  themeManager.setMode(document.documentElement.dataset.theme === 'dark' ? 'dark' : 'light');
  const factory = new ChartFactory();
  const chart =
    (type: string, record: WidgetRecord, maker = factory) =>
    (holder: HTMLElement) => {
      const box = document.createElement('div');
      holder.append(box);
      Object.assign(box.style, SIZE);
      const widget = maker.createChart(type, box, record);
      if (!widget) return { destroy: () => box.remove() };
      widget.ensureRuntimeInit();
      void widget.update(null, reply);
      return widget;
    };
  const title = { show: true, text: say('各大区销售额与成本（万元）', 'Revenue and cost by region (10,000 CNY)') };
  const levels = [region, { name: '城市', type: 3 }, { name: '产品线', type: 3 }];
  const dashboard = new DashboardThemeRuntime({ ...createDefaultVisualTheme(), presetId: 'classic-dark' });
  const themed = { container: { title: { show: true, text: say('驾驶舱', 'Cockpit') } } };
  const fewMeasures = { measures: [revenue], chartConfig: {} };
  return {
    id: 'chart',
    title: say('图表', 'Charts'),
    samples: [
      { label: say('柱状图', 'Bars'), build: chart('Bar', binding({ container: { title } })) },
      { label: say('按值着色', 'By value'), build: chart('standardBar', binding(fewMeasures)) },
      { label: say('阶梯', 'Steps'), build: chart('stepBar', binding({ dimensions: [{ name: '产品' }] })) },
      {
        label: say('钻取', 'Drilling'),
        build: chart('Bar', binding({ dimensions: [{ ...region, drill: levels as never }] })),
      },
      {
        label: say('大屏主题', 'Dashboard theme'),
        build: chart('Bar', binding(themed), new ChartFactory([], dashboard)),
      },
      { label: say('示例数据', 'Sample data'), build: chart('Bar', {}) },
      { label: say('未绑定字段', 'No fields'), build: chart('Bar', { showRealData: true }) },
      { label: say('未知类型', 'Unknown type'), build: chart('NoSuchType', binding({})) },
    ],
  };
};
