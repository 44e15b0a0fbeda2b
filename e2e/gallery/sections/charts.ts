import type { WidgetRecord } from '../../../renderer/charts/contracts';
import { chartshow } from '../../../renderer/charts/core/base/chartshow';
import { themeManager } from '../../../renderer/charts/core/theme/ThemeManager';
import { ChartFactory } from '../../../renderer/charts/types/ChartFactory';
import type { SectionFactory } from '../section';

const SIZE = { width: '520px', height: '300px' };

const columns = ['地区', '季度', '销售额', '成本'];
const regions = ['华东大区', '华南大区', '西南大区', '华北大区', '东北大区'];
const rows = regions.flatMap((region, place) =>
  [1, 2, 3, 4].map((quarter) => [
    region,
    `Q${quarter}`,
    420 - place * 61 + quarter * 23,
    260 - place * 37 + quarter * 11,
  ]),
);

const bound: WidgetRecord = {
  dimensions: [{ name: '地区' }],
  measures: [
    { name: '销售额', type: 2, format: { quantile: 1 } },
    { name: '成本', type: 2, format: { quantile: 1 } },
  ],
  chartConfig: { yAxis: { axisLabel: { show: true } } },
  option: { dataConfig: { data_id: 1, data_name: '销售' } },
};

export const charts: SectionFactory = (say) => {
  chartshow.setLang(say('zh', 'en'));
  themeManager.setMode(document.documentElement.dataset.theme === 'dark' ? 'dark' : 'light');
  const factory = new ChartFactory();
  const chart = (type: string, record: WidgetRecord, data?: unknown) => (holder: HTMLElement) => {
    const box = document.createElement('div');
    holder.append(box);
    const widget = factory.createChart(type, box, record)!;
    widget.setStyle(SIZE);
    widget.ensureRuntimeInit();
    void widget.update(null, data);
    return widget;
  };
  const data = { columns, data: rows };
  const standard: WidgetRecord = { ...bound, measures: [{ name: '销售额', type: 2 }], chartConfig: {} };
  const drillable: WidgetRecord = {
    ...bound,
    dimensions: [
      {
        name: '地区',
        drill: [
          { name: '地区', uuid: 'region' },
          { name: '季度', uuid: 'quarter' },
        ],
      },
    ],
  };
  return {
    id: 'chart',
    title: say('图表', 'Charts'),
    samples: [
      { label: say('柱状图', 'Bars'), build: chart('Bar', bound, data) },
      { label: say('按值着色', 'By value'), build: chart('standardBar', standard, data) },
      { label: say('阶梯', 'Steps'), build: chart('stepBar', bound, data) },
      { label: say('钻取', 'Drill'), build: chart('Bar', drillable, data) },
      { label: say('示例数据', 'Sample'), build: chart('Bar', {}) },
      { label: say('未绑定', 'Unbound'), build: chart('Bar', { showRealData: true }) },
    ],
  };
};
