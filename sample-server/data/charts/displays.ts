/*
 * Lists the samples that show text, single figures, codes, pages, timelines, hierarchies and
 * flows. Some read the shared tables, the others small blocks of rows written out here.
 * charts/index.ts treats the two differently: a table becomes a data source under its own name, a
 * block one under the title of its chart. Titles of samples with a block therefore have to differ,
 * or one source would replace the other. A press on the RectTree sample filters the five other
 * samples over the sales orders.
 */
import type { DataBlock } from '../../../renderer/contracts/widget';
import { dimension, measure } from '../reports/records';
import { dailyOrders } from '../tables/dailyOrders';
import { monthlyTargets } from '../tables/monthlyTargets';
import { salesOrders } from '../tables/orders';
import { productMargins } from '../tables/productMargins';
import { staff } from '../tables/staff';
import { teamSkills } from '../tables/teamSkills';
import { transfers } from '../tables/transfers';
import { type ChartSample, chartSample } from './sample';

/**
 * Turns 1,186,400 into 118.6. The indicator card shows this year with two decimals instead,
 * 134.28.
 */
const inTenThousands = { scale: 'tenThousand', decimal: 1 };
/**
 * Shared by the samples over the sales orders that show a total; the flip board sums the same
 * field without a scale, since it displays all the digits.
 */
const amount = measure('金额', 'sum', { format: inTenThousands });
/** As it stands in the rows. */
const plain = (field: string) => measure(field, 'none');

/**
 * For widgets that take their content from chartConfig alone. With no rows their data source holds
 * an empty list.
 */
const nothing: DataBlock = { columns: [], data: [] };
/**
 * Cells belong to columns by position, and measures find them by column name, so a renamed column
 * has to be renamed in the measures too. The one row becomes { 今年: 1342800, 去年: 1186400 } in the
 * data source.
 */
const years: DataBlock = { columns: ['今年', '去年'], data: [[1_342_800, 1_186_400]] };
/**
 * The rows stand in date order. Dates and names are text, which cannot be added up, so the
 * timelines read them through plain rather than as sums.
 */
const milestones: DataBlock = {
  columns: ['里程碑', '日期', '负责人'],
  data: [
    ['立项', '2026-03-02', '林清'],
    ['方案评审', '2026-04-16', '周航'],
    ['系统联调', '2026-06-30', '陈思远'],
    ['试运行', '2026-09-01', '赵敏'],
    ['正式上线', '2026-11-11', '林清'],
  ],
};
/**
 * A single row shared by the QR code, the barcode and the image value. The QR code takes both
 * fields, the barcode only 编号.
 */
const asset: DataBlock = { columns: ['编号', '名称'], data: [['MV-2026-0042', '会议室投影仪']] };

/**
 * The backslash keeps \${今年} as literal text for the widget to fill in; without it the template
 * string would look for a variable of that name here. The script works out the growth itself:
 * 1342800 / 1186400 - 1 is 0.1318, shown as 13.2%. Its two numbers repeat those in years, so both
 * places have to change together. Until the script has run, the span shows an ellipsis.
 */
const CARD = `<style>.card { padding: 12px; font-size: 16px; line-height: 1.8 } .card b { color: #3b7ded }</style>
<div class="card">今年销售额 <b>\${今年}</b><br>比去年多 <span id="growth">…</span></div>
function(){
  const [now, before] = [1342800, 1186400];
  document.getElementById('growth').textContent = ((now / before - 1) * 100).toFixed(1) + '%';
};`;

/** Display widgets, hierarchies and flows. */
export const displays: readonly ChartSample[] = [
  chartSample('文本', 'Label', nothing, {
    chartConfig: { content: { text: '华东大区经营简报' }, textStyle: { fontSize: '26px', fontWeight: 'bold' } },
  }),
  chartSample('今年与去年', 'IndicatorCard', years, {
    measures: [
      measure('今年', 'sum', { format: { scale: 'tenThousand', decimal: 2 } }),
      measure('去年', 'sum', { format: inTenThousands }),
    ],
    chartConfig: { mainIcon: { use: true } },
  }),
  chartSample('文本值', 'textValData', salesOrders, {
    measures: [amount],
    chartConfig: { textStyle: { titleTextStyle: { fontSize: '20px' }, valueTextStyle: { fontWeight: 'bold' } } },
  }),
  chartSample('翻牌器', 'FlipNumber', salesOrders, {
    measures: [measure('金额')],
    chartConfig: {
      number: { integerDigits: 8, padding: '6px', marginLeft: '2px', marginRight: '2px', backgroundColor: '#3b7ded1a' },
      separator: { thousandSeparator: true },
      suffix: { text: ' 元', textStyle: { fontSize: '16px' } },
    },
  }),
  chartSample('资产二维码', 'QRCode', asset, {
    measures: [plain('编号'), plain('名称')],
    chartConfig: { imageText: { textIsShow: true, textPosition: false } },
  }),
  chartSample('资产条形码', 'BarCode', asset, {
    measures: [plain('编号')],
    chartConfig: { imageText: { textIsShow: true, textPosition: false } },
  }),
  chartSample('图片', 'ImageData', nothing, { chartConfig: { image: { imgStyle: { backgroundStyle: 3 } } } }),
  chartSample('图片值', 'ImageValData', asset, { measures: [plain('名称')] }),
  chartSample('带脚本的卡片', 'Richtext', years, {
    measures: [measure('今年', 'sum', { format: inTenThousands })],
    chartConfig: { chartBasic: { txt: CARD } },
  }),
  chartSample('网页', 'WebPage', nothing, {
    chartConfig: { web: { url: 'https://movara.example/', openMode: 'window' } },
  }),
  chartSample('项目里程碑', 'HorizontalEvent', milestones, {
    dimensions: [dimension('里程碑')],
    measures: [plain('日期'), plain('负责人')],
  }),
  chartSample('项目进程', 'VerticalEvent', milestones, {
    dimensions: [dimension('里程碑')],
    measures: [plain('日期')],
  }),
  chartSample('产品热词', 'Wordcloud', salesOrders, { dimensions: [dimension('产品')], measures: [amount] }),
  chartSample('各地销售额', 'RectTree', salesOrders, {
    dimensions: [dimension('大区'), dimension('城市'), dimension('产品类别')],
    measures: [amount],
    interactions: { click: { dataPoint: 'crossFilter' } },
  }),
  chartSample('各地销售额的构成', 'Flora', salesOrders, {
    dimensions: [dimension('大区'), dimension('城市')],
    measures: [amount],
  }),
  chartSample('大区与城市', 'Tree', salesOrders, {
    dimensions: [dimension('大区'), dimension('城市')],
    measures: [amount],
  }),
  chartSample('仓库之间的调拨', 'Sankey', transfers, {
    dimensions: [dimension('调入仓库'), dimension('调出仓库')],
    measures: [measure('箱数')],
  }),
  chartSample('组织与人员', 'Relation', staff, {
    dimensions: [dimension('名称'), dimension('编号', 2), dimension('上级编号', 2)],
    measures: [measure('项目数')],
  }),
  chartSample('团队能力', 'Radar', teamSkills, {
    dimensions: [dimension('能力')],
    measures: [measure('华东队'), measure('华南队'), measure('西南队')],
  }),
  chartSample('产品的单价、毛利率与销量', 'Parallel', productMargins, {
    dimensions: [dimension('产品')],
    measures: [
      measure('单价'),
      measure('毛利率', 'sum', { format: { scale: 'percent', decimal: 1 } }),
      measure('销量'),
    ],
  }),
  chartSample('每日订单数', 'CalendarHeatmap', dailyOrders, {
    dimensions: [dimension('日期', 1)],
    measures: [measure('订单数')],
  }),
  chartSample('各大区的目标与成本', 'ClusteredYBar', monthlyTargets, {
    dimensions: [dimension('大区')],
    measures: [measure('目标', 'sum', { format: inTenThousands }), measure('成本', 'sum', { format: inTenThousands })],
    interactions: { click: { dataPoint: 'crossFilter' } },
  }),
];
