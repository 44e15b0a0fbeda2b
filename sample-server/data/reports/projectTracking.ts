/*
 * Defines one dashboard that combines filter controls, nested containers, a project plan and a
 * query panel. The lists of ids at the top tie it together: they are the targets of the filters
 * and generate the layout of the cards and charts, so each id must also belong to a widget. The
 * panel holds a row for the cards and a grid for the charts, and children are placed from their
 * container's own corner. The canvas is 1280 by 2160, and the plan, the lowest widget, ends at
 * 2136. Orders feed the cards and charts, tasks the plan, and departments the tree filter.
 */
import type { PenetrationConfig } from '../../../renderer/contracts/dashboard';
import type { ChartOptionV2 } from '../../../renderer/contracts/widget';
import {
  boundTo,
  control,
  departments,
  dimension,
  emptyDashboard,
  measure,
  orders,
  place,
  type SampleReport,
  tasks,
  titled,
  widget,
  windowCanvas,
  withAxis,
} from './records';

/**
 * The position in the list gives the place in the row: x is 0, 402 and 804, and a width of 390
 * leaves gaps of 12. The third card ends at 1194, within the row's 1208, so a fourth would need
 * narrower cards.
 */
const cards = ['revenue', 'quantity', 'count'];
/**
 * Laid out in two columns, filled row by row: regions at 0, 0, cities at 604, 0, categories at 0,
 * 352 and products at 604, 352. With a height of 336 the second row ends at 688, inside the grid's
 * 720; a fifth chart would start at 704 and run out of it.
 */
const charts = ['regions', 'cities', 'categories', 'products'];
/**
 * The targets of the place, date and quantity controls. The plan is not among them because it is
 * bound to tasks, whereas these widgets are bound to orders, whose columns the controls filter;
 * the department control targets the plan instead.
 */
const ofOrders = [...cards, ...charts];

/** Opens the sales overview with the clicked region. */
const toOverview: PenetrationConfig = {
  linkType: 1,
  reportId: 9001,
  reportType: 3,
  reportName: '销售总览',
  version: 2,
  openType: 1,
  params: [{ key: '大区', type: 1, value: '大区' }],
};
/**
 * Used as it stands by the region chart, which passes on the clicked region. The navigation widget
 * spreads it into a copy with an empty parameter list, so it opens the same report without a
 * region and leaves this object unchanged.
 */
const navigate = { type: 'navigate', url: '', target: '_blank', position: 1, content: toOverview };

/**
 * The name is the column to aggregate, not the card's title. The number of orders is therefore a
 * count over the amount column.
 */
const card = (id: string, title: string, name: string, aggregate: string) =>
  widget(id, 'IndicatorCard', titled(title), boundTo(orders), { measures: [measure(name, aggregate)] });
/**
 * Sums the amount by the named column, which also goes into the title: 大区 gives 各大区销售额. Only the
 * type Bar gets the value axis settings; the pie and YBar get none. For ids other than regions the
 * condition is false, and spreading false adds nothing, so just that chart reacts to a click by
 * navigating.
 */
const chart = (id: string, type: string, name: string) =>
  widget(id, type, titled(`各${name}销售额`), boundTo(orders), type === 'Bar' ? withAxis : {}, {
    dimensions: [dimension(name)],
    measures: [measure('金额')],
    ...(id === 'regions' && { interactions: { click: { dataPoint: navigate } } }),
  });

/** A container that only arranges what it holds. */
const frameless: Partial<ChartOptionV2> = {
  appearance: {
    component: { background: { type: 'color', color: '#00000000' }, border: { width: 0 }, padding: '0px' },
  },
};

/** A page of two screens, with containers in a container, a project plan and a query panel. */
export const projectTracking: SampleReport = {
  id: 9003,
  name: '项目跟踪',
  type: 3,
  folder: '项目',
  watermark: 1,
  setting: {
    ...emptyDashboard,
    canvas: { ...windowCanvas(3), scaling: 'keepRatio' },
    charts: [
      control(
        'department',
        'TreeFilter',
        { title: '部门', field: '负责部门', targets: ['plan'] },
        {
          selectMode: 'multiple',
        },
        {
          ...boundTo(departments),
          dimensions: [dimension('部门'), dimension('上级')],
        },
      ),
      control(
        'place',
        'CascaderFilter',
        { title: '大区和城市', field: '城市', targets: ofOrders },
        { changeOnSelect: true },
        {
          ...boundTo(orders),
          dimensions: [dimension('大区'), dimension('城市')],
        },
      ),
      control(
        'dates',
        'QuickDate',
        { title: '下单日期', field: '下单日期', data_type: 1, targets: ofOrders },
        {
          presets: [23, 17, 7, 8, 14],
        },
      ),
      control(
        'amount',
        'numberSilder',
        { title: '数量', field: '数量', data_type: 2, targets: ofOrders },
        {},
        {
          ...boundTo(orders),
          measures: [measure('数量', 'none')],
        },
      ),
      widget('overview', 'Navigation', {
        chartConfig: { imageStyle: { imageType: 2, imageIcon: 'fa-line-chart', imageIconSize: 28 } },
        interactions: { click: { dataPoint: { ...navigate, content: { ...toOverview, params: [] } } } },
      }),

      widget('panel', 'PanelContainer', titled('销售')),
      widget('row', 'FlexContainer', frameless),
      card('revenue', '销售额', '金额', 'sum'),
      card('quantity', '销售数量', '数量', 'sum'),
      card('count', '订单数', '金额', 'count'),
      widget('grid', 'LayoutGrid', frameless),
      chart('regions', 'Bar', '大区'),
      chart('cities', 'Bar', '城市'),
      chart('categories', 'Pie', '产品类别'),
      chart('products', 'YBar', '产品'),

      widget('plan', 'GanttTable', titled('项目计划'), boundTo(tasks), {
        dimensions: [dimension('项目'), dimension('任务'), dimension('开始', 1), dimension('结束', 1)],
        measures: [measure('进度', 'sum', { format: { addSuffix: '%' } })],
        chartConfig: { table: { width: 460 } },
      }),
    ],
    layout: {
      mode: 'free',
      items: {
        department: place(24, 20, 220, 56),
        place: place(260, 20, 220, 56),
        dates: place(496, 20, 400, 56),
        amount: place(912, 20, 260, 56),
        overview: place(1186, 13, 70, 70),
        panel: place(24, 100, 1232, 956),
        row: place(0, 0, 1208, 160, { parentId: 'panel', slotId: 'content' }),
        ...Object.fromEntries(
          cards.map((id, order) => [
            id,
            place(order * 402, 0, 390, 130, { parentId: 'row', slotId: 'content', order, flex: 1 }),
          ]),
        ),
        grid: place(0, 172, 1208, 720, { parentId: 'panel', slotId: 'content' }),
        ...Object.fromEntries(
          charts.map((id, order) => [
            id,
            place((order % 2) * 604, Math.floor(order / 2) * 352, 590, 336, {
              parentId: 'grid',
              slotId: 'content',
              order,
            }),
          ]),
        ),
        plan: place(24, 1080, 1232, 1056),
      },
    },
    paramsConfig: {
      panelStyles: {
        isOpen: true,
        initLoad: true,
        queryStyle: '1',
        position: '1',
        defaultUnfold: true,
        buttonName: '查询',
      },
      paramsManagement: {
        paramsConfig: [
          {
            id: 1767225600001,
            name: '项目',
            type: 1,
            linkColumn: '项目',
            valueType: 3,
            styleType: '2',
            optionsType: 2,
            linkSheet: tasks.name,
            sheetOptions: { actual: '项目', show: '项目' },
          },
          {
            id: 1767225600002,
            name: '大区',
            type: 2,
            linkColumn: '大区',
            styleType: '1',
            optionsType: 2,
            linkSheet: orders.name,
            sheetOptions: { actual: '大区', show: '大区' },
          },
        ],
      },
    },
    data: { dataConfig: [orders, tasks, departments] },
  },
};
