/*
 * Shows what surrounds or decorates a chart, nearly always on the same bar chart of revenue and
 * cost by region. The local bar helper lays a sample's differences over the shared bound record
 * and passes the result to chart. Samples with a theme of their own bring a factory made by
 * themed. The mode is read once, when the section is created, and decides the preset and the
 * fallback colours.
 */
import type { WidgetRecord } from '../../../renderer/charts/contracts';
import type { LMChart } from '../../../renderer/charts/core/LMChart';
import { DashboardThemeRuntime } from '../../../renderer/charts/core/theme/DashboardThemeRuntime';
import { ChartFactory } from '../../../renderer/charts/types/ChartFactory';
import { bound, chart, cost, followGallery, inTenThousands, region, revenue } from '../sampleCharts';
import type { SectionFactory } from '../section';

/** The place of a field in a text. */
const slot = (name: string) => `\${${name}}`;

/**
 * What is passed in wins over these defaults: the average line brings its own colour, while the
 * target line keeps this one.
 */
const line = (over: object) => ({
  Axis: 'yAxis',
  color: '#f0716e',
  lineStyle: 'dashed',
  linewidth: 1,
  contentShow: '全显示',
  ...over,
});

/**
 * Wraps one limit as a list with a single condition, its value as text: 25_000_000 becomes
 * '25000000'. The warnings sample uses the limit of 40,000,000 twice, once to colour and once to
 * label, because a warning there has one effect.
 */
const above = (value: number) => [
  { logic: 1, params: [{ column: '', type: 3, value: String(value), data_type: 2 as const, logic: 1 }] },
];

/**
 * Describes a field for a visual channel, summed and formatted as revenue and cost are, so that
 * the numbers read alike.
 */
const measure = (name: string) => ({ name, encodingRole: 'measure', aggregate: 'sum', format: inTenThousands });

/** The frame of charts and what all of them can have: titles, toolbars, selectors, lines, labels and sliders. */
export const chartParts: SectionFactory = (say) => {
  followGallery(say);
  const dark = document.documentElement.dataset.theme === 'dark';
  const presetId = dark ? 'classic-dark' : 'classic-light';
  // Makes a new factory and theme runtime per call, so that one sample's overrides do not reach
  // another's chart.
  const themed = (overrides: object) =>
    new ChartFactory([], new DashboardThemeRuntime({ version: 1, presetId, overrides }));
  // Only chartConfig is merged, and only one level deep: a tooltip is added beside the shared
  // yAxis, but a yAxis of one's own would replace the shared one whole. Other keys replace theirs
  // entirely, so measures: [revenue] drops the cost. Leaving out the factory passes undefined, for
  // which chart makes a default one.
  const bar = ({ chartConfig, ...record }: WidgetRecord, factory?: ChartFactory) =>
    chart('Bar', { ...bound, ...record, chartConfig: { ...bound.chartConfig, ...chartConfig } }, { factory });

  const title = { show: true, text: say('各大区销售额与成本', 'Revenue and cost by region') };
  // Markup in place of plain text. The sample spreads title first, so both the text and this are
  // in the record.
  const richText = say(
    '各大区 <span style="color: #f0716e; font-size: 18px">销售额</span> <i>（2026）</i>',
    'Revenue <span style="color: #f0716e; font-size: 18px">by region</span> <i>(2026)</i>',
  );
  const toolbar = [{ type: 1 }, { type: 2 }, { type: 3 }, { type: 4, CTL: { initNum: 3 } }, { type: 5 }];
  // Spread into the fields 产品线 and 月份 but not into 产品, so that selectors with and without this
  // setting stand side by side.
  const allShow = { format: { selectorFormat: { allShow: 1 } } };
  // The two samples with visual channels come from an object whose keys are their labels. The
  // labels must differ in either language, or the later entry would replace the earlier one.
  return {
    id: 'chart-parts',
    title: say('图表的组成', 'Parts of charts'),
    samples: [
      {
        label: say('标题与工具栏', 'Title and toolbar'),
        build: bar({ container: { title }, interactions: { toolbar } }),
      },
      {
        label: say('主题中的标题样式', 'Decorated title in a theme'),
        build: bar(
          { container: { title: { ...title, richText } }, interactions: { toolbar } },
          themed({
            component: { titleBackground: { type: 'style', styleId: 'bar' }, hoverShadow: true, shadow: null },
          }),
        ),
      },
      {
        label: say('标题在左', 'Title on the left'),
        build: bar({ container: { title: { ...title, labelPosition: 'left', titleWidth: 96 } } }, themed({})),
      },
      {
        label: say('科技边框', 'Technology frame'),
        build: bar(
          { container: { title } },
          themed({
            component: {
              background: {
                type: 'style',
                styleId: 'component-technology-frame',
                fallbackColor: dark ? '#10182a' : '#f4f8ff',
              },
              titleBackground: { type: 'style', styleId: 'technology' },
              radius: 0,
            },
          }),
        ),
      },
      {
        label: say('筛选器', 'Selectors'),
        build: bar({
          dimensions: [
            region,
            { name: '产品线', type: 3, usage: 'filter', ...allShow },
            { name: '产品', type: 3, usage: 'filter' },
            { name: '月份', type: 1, usage: 'filter', ...allShow },
          ],
          container: { title },
        }),
      },
      {
        label: say('辅助线', 'Reference lines'),
        build: bar({
          extensions: {
            referenceLines: {
              markLine: [
                line({ title: say('目标', 'Target'), valueType: '固定值', fixedValue: 40_000_000 }),
                line({
                  title: say('平均', 'Average'),
                  valueType: '计算值',
                  calculation: 'average',
                  columns: '销售额',
                  color: '#8b70e8',
                  yPosition: 'middle',
                }),
              ],
            } as never,
          },
        }),
      },
      {
        label: say('自定义标签与提示', 'Own labels and tooltip'),
        build: bar({
          measures: [revenue],
          extensions: {
            seriesLabels: {
              colums_label: [
                {
                  name: '销售额',
                  show: true,
                  position: 'top',
                  labelFormatter: `自定义**/*<p>${slot('销售额(求和)')}</p>`,
                },
              ],
            },
          },
          chartConfig: {
            tooltip: {
              formatterContent: `自定义**/*<p>销售 <b>${slot('销售额(求和)')}</b></p><p style="color: #2fbf9f">OK</p>`,
            },
          },
        }),
      },
      {
        label: say('预警', 'Warnings'),
        build: bar({
          measures: [
            {
              ...revenue,
              warn: [
                { name: '1', conditions: above(25_000_000), styleEffect: { type: 2, color: '#f6b23c' } },
                { name: '2', conditions: above(40_000_000), styleEffect: { type: 2, color: '#f0716e' } },
                {
                  name: '3',
                  conditions: above(40_000_000),
                  styleEffect: { type: 1, label: `<p>${slot('销售额(求和)')} !</p>` },
                },
              ],
            },
            cost,
          ],
        }),
      },
      ...Object.entries({
        [say('按利润着色', 'Coloured by cost')]: {
          color: { fields: [measure('成本')] },
          label: { fields: [measure('成本')] },
        },
        [say('按类别着色，宽度为数量', 'Coloured by region, as wide as the quantity')]: {
          color: { fields: [{ name: '大区', encodingRole: 'dimension' }] },
          size: { fields: [measure('数量')] },
          detail: { fields: [{ name: '大区', encodingRole: 'dimension' }] },
        },
      }).map(([label, channels]) => ({
        label,
        build: bar({
          measures: [revenue],
          extensions: { adHocRuntime: {} },
          visualEncodings: { version: 1, ...channels },
        }),
      })),
      {
        label: say('缩放滑块', 'Zoom sliders'),
        build: (holder) => {
          // The cast drops the case of an unknown type, for which chart returns a mere object with
          // destroy; it holds as long as the factory knows 'Bar'.
          const widget = bar({ dimensions: [{ name: '产品' }] })(holder) as LMChart;
          // Used by the horizontal slider alone, which covers the first half; the vertical one
          // spans the whole range from 0 to 100.
          const window = { start: 0, end: 50 };
          const orient = {
            horizontal: { width: 90, height: 10, ...window },
            vertical: { width: 5, height: 70, start: 0, end: 100 },
          };
          // The chart has begun its update before this listener is added, so the sample counts on
          // firstDataRender coming after the build function has gone on. The sliders are placed
          // then because they need a drawn chart.
          widget.on('firstDataRender', () => widget.OUT_EXCE_DATA_ZOOM?.({ orient }));
          return widget;
        },
      },
    ],
  };
};
