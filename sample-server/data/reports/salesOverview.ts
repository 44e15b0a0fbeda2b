/*
 * Sets up one dashboard in which controls filter cards, charts and a table that all read the
 * orders dataset. Widgets are declared in a flat list and tied together by their ids: the controls
 * name their targets, the layout places each id, and the relation lets a click in regions filter
 * the three widgets inside the tabs. Those three sit in the container through parentId and slotId,
 * and the slot ids are the ids of the tab items. Renaming a widget therefore means changing the id
 * lists, the layout and the relation together.
 */
import { BI_TAB_CONTAINER_TYPE } from '../../../renderer/contracts/dashboard';
import type { ChartOptionV2, ReferenceLine } from '../../../renderer/contracts/widget';
import {
  boundTo,
  control,
  dimension,
  emptyDashboard,
  measure,
  orders,
  place,
  type SampleReport,
  titled,
  widget,
  windowCanvas,
  withAxis,
} from './records';

/**
 * The order here is also the order on the screen, as the layout computes each card's left edge
 * from its position: 24 + 2 * 312 = 648 for the third. A card is 296 wide, which leaves a gap of
 * 16, and the fourth ends at 960 + 296 = 1256, level with the right edge of the tabs. A fifth card
 * would run past that edge.
 */
const cards = ['revenue', 'count', 'quantity', 'customers'];
/**
 * The ids of the widgets below the cards that show data. The tab container is left out, since it
 * has no fields of its own to filter, while the three widgets inside it are named one by one.
 */
const charts = ['trend', 'regions', 'orders', 'products', 'categories'];
/**
 * All six controls take this list as their targets. A new data widget that is missing here would
 * keep its figures when a reader changes a control.
 */
const data = [...cards, ...charts];

/**
 * One definition serves the revenue card, the trend, the regions and the pie, so a change here
 * reaches all four. It reads 金额, whereas the control with the id amount ranges over 数量.
 */
const amount = measure('金额');
/**
 * Gives a measure but no dimension, so the card has one figure and no breakdown. The field carries
 * the aggregate: orders are counted with 'count' on 金额, customers with 'dcount' on 客户.
 */
const card = (id: string, title: string, field: ReturnType<typeof measure>) =>
  widget(id, 'IndicatorCard', titled(title), boundTo(orders), { measures: [field] });

/**
 * Drawn in the regions chart alone, across its value axis at 1,200,000, so the number has to be in
 * the unit of the summed 金额. The Chinese words in valueType and contentShow are settings, not
 * labels: the first goes with fixedValue and the second picks the title 目标 as the text on the
 * line.
 */
const goal: ReferenceLine = {
  title: '目标',
  color: '#E4572E',
  lineStyle: 'dashed',
  linewidth: 1,
  Axis: 'yAxis',
  valueType: '固定值',
  fixedValue: 1_200_000,
  contentShow: '标题',
};

/** A control that offers the values of a field. */
const optionsOf = (field: string): Partial<ChartOptionV2> => ({
  ...boundTo(orders),
  dimensions: [dimension(field)],
  measures: [measure(field, 'head', { type: 3 })],
});

/** Everything that a dashboard of today can have on one screen. */
export const salesOverview: SampleReport = {
  id: 9001,
  name: '销售总览',
  type: 3,
  folder: '销售',
  setting: {
    ...emptyDashboard,
    canvas: windowCanvas(2),
    charts: [
      control(
        'dates',
        'YearMonthDayRange',
        { title: '下单日期', field: '下单日期', data_type: 1, targets: data },
        {
          quickOptions: true,
          presetValue: [23, 17, 7, 8, 14],
          dateFormat: 'YYYY-MM-DD',
        },
      ),
      control('region', 'textMultiple', { title: '大区', field: '大区', targets: data }, {}, optionsOf('大区')),
      control('category', 'Radio', { title: '产品类别', field: '产品类别', targets: data }, {}, optionsOf('产品类别')),
      control(
        'customer',
        'InputFilter',
        { title: '客户', field: '客户', targets: data },
        {
          filterType: 'obscure',
          textTips: '客户名称',
        },
      ),
      control(
        'state',
        'TextDropDown',
        { title: '状态', field: '状态', data_type: 2, targets: data },
        {
          setOption: true,
          customOption: [
            { name: '未完成', value: 0 },
            { name: '已完成', value: 1 },
          ],
        },
      ),
      control('amount', 'NumberRange', { title: '数量', field: '数量', data_type: 2, targets: data }),
      widget('search', 'SearchButton', { chartConfig: { fliterStyle: { buttonText: '查询' } } }),
      widget('reset', 'ResetButton', { chartConfig: { fliterStyle: { buttonText: '重置' } } }),

      card('revenue', '销售额', amount),
      card('count', '订单数', measure('金额', 'count')),
      card('quantity', '销售数量', measure('数量')),
      card('customers', '客户数', measure('客户', 'dcount')),

      widget('trend', 'Line', titled('每月销售额'), boundTo(orders), withAxis, {
        dimensions: [dimension('下单日期', 1, { sort: 'asc', format: { dateFormat: 'yyyy-MM' } })],
        measures: [amount],
      }),
      widget('regions', 'Bar', titled('各大区销售额'), boundTo(orders), withAxis, {
        dimensions: [dimension('大区')],
        measures: [amount],
        drilldown: { 大区: ['大区', '城市'] },
        interactions: { click: { dataPoint: ['crossFilter', 'drill'] } },
        extensions: { referenceLines: { markLine: [goal] } },
      }),

      widget('tabs', BI_TAB_CONTAINER_TYPE, {
        chartConfig: {
          biTabConfig: {
            items: [
              { id: 'detail', title: '明细', order: 0 },
              { id: 'ranking', title: '排名', order: 1 },
            ],
            defaultActiveId: 'detail',
          },
        },
      }),
      widget('orders', 'BaseTable', boundTo(orders), {
        dimensions: ['下单日期', '大区', '城市', '产品类别', '产品', '客户'].map((name) =>
          dimension(name, name === '下单日期' ? 1 : 3),
        ),
        measures: [measure('数量', 'none'), measure('金额', 'none')],
      }),
      widget('products', 'YBar', titled('产品'), boundTo(orders), {
        dimensions: [dimension('产品')],
        measures: [measure('金额', 'sum', { sort: 'desc' })],
      }),
      widget('categories', 'Pie', titled('产品类别'), boundTo(orders), {
        dimensions: [dimension('产品类别')],
        measures: [amount],
      }),
    ],
    layout: {
      mode: 'free',
      items: {
        dates: place(24, 20, 300, 56),
        region: place(340, 20, 200, 56),
        category: place(556, 20, 330, 56),
        customer: place(902, 20, 170, 56),
        state: place(1088, 20, 168, 56),
        amount: place(24, 92, 300, 56),
        search: place(340, 116, 96, 32),
        reset: place(452, 116, 96, 32),
        ...Object.fromEntries(cards.map((id, position) => [id, place(24 + position * 312, 164, 296, 104)])),
        trend: place(24, 284, 720, 416),
        regions: place(760, 284, 496, 416),
        tabs: place(24, 720, 1232, 700),
        orders: place(0, 0, 1208, 644, { parentId: 'tabs', slotId: 'detail' }),
        products: place(0, 0, 720, 644, { parentId: 'tabs', slotId: 'ranking' }),
        categories: place(732, 0, 476, 644, { parentId: 'tabs', slotId: 'ranking' }),
      },
    },
    relations: [{ type: 'crossFilter', source: 'regions', targets: ['orders', 'products', 'categories'] }],
    toolbar: {
      toolbar: {
        full__open: true,
        refresh__open: true,
        print__open: true,
        download__open: true,
        downloadPdf__open: true,
        downloadExcel__open: true,
        color: { mode: 'auto' },
      },
    },
    watermark: {
      watermark__open: true,
      watermark__type: 1,
      // biome-ignore lint/suspicious/noTemplateCurlyInString: the place for the name of the reader
      watermark__content: '${realName}',
      watermark__transparency: 88,
    },
    data: { dataConfig: [orders] },
  },
};
