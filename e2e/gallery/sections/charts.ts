/*
 * Lists every chart type of the sample server with rows that suit it, then bar charts in harder
 * situations: long or similar names, negative values, crowded labels, many measures, no rows, no
 * fields and an unknown type. The small data sets here replace the shared sales through the reply
 * option. Their column names must match the fields in the record, which is why shopFields goes
 * with them.
 */
import { DashboardThemeRuntime } from '../../../renderer/charts/core/theme/DashboardThemeRuntime';
import { createDefaultVisualTheme } from '../../../renderer/charts/core/theme/dashboardPresets';
import { ChartFactory } from '../../../renderer/charts/types/ChartFactory';
import { chartFamilies } from '../../../sample-server/data/charts';
import { replyOf } from '../../../sample-server/data/charts/sample';
import { bound, chart, followGallery, region, revenue } from '../sampleCharts';
import type { SectionFactory } from '../section';

/** The samples' rows end with today. */
const TODAY = new Date(2026, 5, 15);

/**
 * Short and long names in two scripts, so that the axis has labels of very different widths.
 */
const shops = [
  '望京街道体验中心',
  'Lujiazui flagship store',
  '天河城',
  '南山区粤海街道',
  '西湖',
  '高新技术开发区',
  '钟楼',
];
/**
 * The cosine takes the place in radians and gives both signs: 900, 486, -375, -891 and so on, with
 * three of the seven below zero.
 */
const results = {
  columns: ['shop', 'profit'],
  data: shops.map((shop, place) => [shop, Math.round(900 * Math.cos(place))]),
};

/**
 * The names differ only after the same 25 characters, so labels cut short before that would look
 * the same.
 */
const alike = {
  columns: ['shop', 'profit'],
  data: ['North', 'South', 'East', 'West', 'Centre', 'Harbour', 'Airport'].map((town, place) => [
    `A rather long shop name, ${town}`,
    100 + place * 10,
  ]),
};
/**
 * Seven-digit values that lie close together and repeat every three months: 1,234,567, then
 * 1,288,888, then 1,343,209.
 */
const months = {
  columns: ['shop', 'profit'],
  data: Array.from({ length: 12 }, (_, month) => [`2026-${month + 1}`, 1_234_567 + 54_321 * (month % 3)]),
};

export const charts: SectionFactory = (say) => {
  // Must come before any chart is built, since it sets the language and mode they share.
  followGallery(say);
  const title = { show: true, text: say('各大区销售额与成本', 'Revenue and cost by region') };
  const levels = [region, { name: '城市', type: 3 }, { name: '产品线', type: 3 }];
  // The preset stands after the spread so that it replaces the default one. This theme stays dark
  // even in a light gallery.
  const dashboard = new DashboardThemeRuntime({ ...createDefaultVisualTheme(), presetId: 'classic-dark' });
  // Replaces the chartConfig of bound as a whole, so the axis formatter meant for the large sales
  // figures does not apply to these profits.
  const shopFields = {
    ...bound,
    dimensions: ['shop'],
    measures: [{ name: 'profit', type: 2, format: { newName: say('利润', 'Profit') } }] as const,
    chartConfig: { yAxis: { axisLabel: { show: true } } },
  };
  // Used as the newName of twelve copies of the revenue measure, which differ in nothing else; the
  // sample is about room for names, not about values.
  const names = Array.from({ length: 12 }, (_, place) =>
    say(`第 ${place + 1} 季度销售额`, `Revenue of quarter ${place + 1}`),
  );
  return {
    id: 'chart',
    title: say('图表', 'Charts'),
    samples: [
      // Every type with data that suit it.
      ...chartFamilies.flatMap(({ samples }) =>
        samples.map(({ record, rows }) => {
          // Each sample type must be known to the factory. A missing entry would throw here and
          // take the whole section with it, not just one chart.
          const { displayName, displayNameEn } = ChartFactory.getMetaByType(record.type)!;
          return {
            label: say(displayName, displayNameEn),
            // The rows are worked out inside the build, so a sample costs nothing until it is
            // shown.
            build: (holder: HTMLElement) => chart(record.type, { ...record }, { reply: replyOf(rows, TODAY) })(holder),
          };
        }),
      ),
      { label: say('柱状图', 'Bars'), build: chart('Bar', { ...bound, container: { title } }) },
      {
        label: say('按值着色', 'By value'),
        build: chart('standardBar', { ...bound, measures: [revenue], chartConfig: {} }),
      },
      { label: say('阶梯', 'Steps'), build: chart('stepBar', { ...bound, dimensions: [{ name: '产品' }] }) },
      {
        label: say('钻取', 'Drilling'),
        build: chart('Bar', { ...bound, dimensions: [{ ...region, drill: levels as never }] }),
      },
      {
        label: say('大屏主题', 'Dashboard theme'),
        build: chart(
          'Bar',
          { ...bound, container: { title: { show: true, text: say('驾驶舱', 'Cockpit') } } },
          { factory: new ChartFactory([], dashboard) },
        ),
      },
      { label: say('示例数据', 'Sample data'), build: chart('Bar', {}) },
      {
        label: say('长名称与负值', 'Long names, values below zero'),
        build: chart('Bar', shopFields as never, { reply: results }),
      },
      {
        label: say('开头相同的名称', 'Names that begin alike'),
        build: chart('Bar', shopFields as never, { reply: alike }),
      },
      {
        label: say('密集的数值标签', 'Crowded labels'),
        build: chart('Bar', { ...shopFields, extensions: { labelStyle: { show: true, position: 'top' } } } as never, {
          reply: months,
        }),
      },
      {
        label: say('许多度量', 'Many measures'),
        build: chart('Bar', {
          ...bound,
          measures: names.map((newName) => ({ ...revenue, format: { ...revenue.format, newName } })),
        }),
      },
      { label: say('没有数据', 'No rows'), build: chart('Bar', bound, { reply: { ...results, data: [] } }) },
      { label: say('未绑定字段', 'No fields'), build: chart('Bar', { showRealData: true }) },
      { label: say('未知类型', 'Unknown type'), build: chart('NoSuchType', bound) },
    ],
  };
};
