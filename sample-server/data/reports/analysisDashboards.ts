/*
 * Describes two dashboards whose chart widgets hold no query of their own but point at analysis
 * pages by id. `placed` makes such a widget, and `filter` makes a control that lists the widgets
 * it acts on. Everything is tied together by widget id: filter targets, title pieces, click
 * parameters, container parents and the keys of `layout.items`. Renaming a widget means following
 * its id through all of these. The older board writes its filter out by hand, with version 1 of
 * the filter data and a canvas of fixed size, and so doesn't go through `filter`.
 */
import type { DashboardConfig, FilterScopeEntry } from '../../../renderer/contracts/dashboard';
import type { ChartOptionV2, FieldType } from '../../../renderer/contracts/widget';
import { salesOrders } from '../tables/orders';
import { control, emptyDashboard, orders, place, titled, widget, windowCanvas } from './records';

/** Dashboards of analyses: their widgets show components, and follow these. */

/** A component of the analysis on the page. What it shows comes from its own page. */
const placed = (id: string, pageId: string, pageName: string, type: string, more: Partial<ChartOptionV2> = {}) =>
  widget(
    id,
    type,
    {
      container: { title: { show: true, text: pageName, autoSyncSourceName: true } },
      extensions: { adHocSource: { pageId, pageName } },
    },
    more,
  );

/**
 * The name must be a column of the orders: the lookup is asserted to succeed, and an unknown name
 * throws while the module loads.
 */
const sourceField = (name: string) => ({
  field: name,
  name,
  dataSetId: String(salesOrders.id),
  data_type: salesOrders.columns.find((column) => column.name === name)!.data_type as FieldType,
});

/** A control that filters these widgets by one field of the orders. */
function filter(
  id: string,
  type: string,
  name: string,
  binding: Partial<ChartOptionV2>,
  targets: readonly string[],
  filterEffect: Record<string, unknown> = {},
): ChartOptionV2 {
  // The same description of the field goes into the control and into `dashboardFilter`, and its
  // data type into each scope entry, so the three can't drift apart.
  const field = sourceField(name);
  // Called just for the `filterEffect` it works out. Its targets stay empty because the scope is
  // built below, from widget ids.
  const { chartConfig } = control(id, type, { title: name, field: name, targets: [] }, filterEffect);
  // One entry for each target, all on the same field: a filter over `charts` gets six. An empty
  // list of targets gives an empty scope.
  const filterScope = targets.map(
    (target): FilterScopeEntry => ({ id: target, filed: name, type: 1, isuse: true, data_type: field.data_type }),
  );
  // The parts run from general to particular: the title, then what every filter here has, then the
  // `binding` of this one. The days filter passes an empty binding, while region and quantity
  // bring dimensions.
  return widget(
    id,
    type,
    titled(name),
    {
      chartConfig: { filterEffect: chartConfig.filterEffect },
      interactions: { filterControl: { filterScope } },
      extensions: { dashboardFilter: { version: 2, sourceField: field } },
      option: { dataConfig: { data_id: orders.id, data_name: orders.name, preview_row: 0 } },
    },
    binding,
  );
}

/**
 * `uuid` is the plain field name here. The region filter uses the field twice, as dimension and as
 * measure, and gives the measure the uuid `大区::value` to tell the two apart.
 */
const regionField = { ...sourceField('大区'), uuid: '大区', type: 3 as const };
const quantityField = { ...sourceField('数量'), uuid: '数量', type: 2 as const };

/** A piece of a title that names what was chosen. */
const chosen = (name: string, source: string) =>
  `<span data-component-title-field="${name}" data-component-title-source="${source}" contenteditable="false">${name}</span>`;

/**
 * The caller decides where the region comes from. The bar chart passes type 1 with the field name
 * `大区`; the picture, which has no data of its own, passes type 3 with `region`, the id of the
 * filter widget.
 */
const toOverview = (params: object[]) => ({
  type: 'navigate',
  position: 1,
  content: { linkType: 1, reportId: 9001, reportType: 3, reportName: '销售总览', version: 1, openType: 1, params },
});

/**
 * Widget ids, not page ids: `by-region` shows the page `regions`. Widgets inside the panel and the
 * tabs are listed as well, since being in a container doesn't put them under a filter. A new chart
 * follows the three filters once its id is added here.
 */
const charts = ['by-region', 'by-kind', 'by-month', 'by-customer', 'order-list', 'by-city'];

/**
 * Each widget has an entry of the same id in `layout.items`. Those with a `parentId` are placed
 * from the corner of their container, and for tabs `slotId` repeats the id of a tab, `list` or
 * `cities`. The others stand in two columns: 32 + 592 + 32 = 656 is where the right one starts.
 * Rows are 48 apart, and the height follows from the last: 1596 + 270 + 48 = 1914. It comes after
 * the spread of `windowCanvas(1)` to replace any height from there; adding a row means raising it.
 */
export const salesBoard: DashboardConfig = {
  ...emptyDashboard,
  canvas: { ...windowCanvas(1), height: 1914 },
  charts: [
    widget('heading', 'Label', {
      chartConfig: {
        content: { text: '销售看板', link: '' },
        textStyle: { fontSize: '28px', fontWeight: 'bold' },
        layout: { justifyContent: 'flex-start' },
      },
      appearance: { component: { background: { type: 'color', color: '#00000000' }, border: { width: 0 } } },
    }),
    filter(
      'region',
      'TextDropDown',
      '大区',
      { dimensions: [regionField], measures: [{ ...regionField, uuid: '大区::value', aggregate: 'head' }] },
      charts,
      { setDefault: true, dynamicDefault: true },
    ),
    filter('days', 'YearMonthDayRange', '下单日期', {}, charts),
    filter('quantity', 'NumberRange', '数量', { dimensions: [quantityField] }, charts),
    placed('by-region', 'regions', '大区金额', 'Bar', {
      interactions: { click: { dataPoint: [toOverview([{ key: '大区', type: 1, value: '大区' }])] } },
    }),
    placed('by-kind', 'kinds', '产品类别金额', 'Bar'),
    placed('by-month', 'months', '每月金额', 'Line', {
      container: {
        title: {
          show: true,
          text: '每月金额：大区，城市',
          richText: `每月金额：<b>${chosen('大区', 'region')}</b>，${chosen('城市', 'by-city')}`,
          autoSyncSourceName: false,
        },
      },
    }),
    widget('details', 'PanelContainer', {
      chartConfig: { layout: { padding: 0 } },
      appearance: { component: { padding: '0px', border: { width: 0 } } },
    }),
    placed('by-customer', 'customers', '订单和客户', 'Bar'),
    widget('tables', 'BiTabContainer', {
      chartConfig: {
        biTabConfig: {
          defaultActiveId: 'list',
          items: [
            { id: 'list', title: '订单', order: 0 },
            { id: 'cities', title: '城市', order: 1 },
          ],
        },
      },
    }),
    placed('order-list', 'orders', '订单明细', 'BaseTable'),
    placed('by-city', 'cities', '城市数量', 'Pie'),
    widget('picture', 'ImageData', {
      chartConfig: { image: { src: '/static/dashboard/card-waves.svg', imgStyle: { backgroundStyle: 3 } } },
      interactions: { click: { dataPoint: [toOverview([{ key: '大区', type: 3, value: 'region' }])] } },
    }),
    widget('website', 'WebPage', {
      chartConfig: { web: { url: 'https://movara.example/', openMode: 'window' } },
    }),
  ],
  layout: {
    mode: 'free',
    items: {
      heading: place(32, 36, 267, 64),
      region: place(373, 44, 213, 48),
      days: place(608, 44, 320, 48),
      quantity: place(949, 44, 299, 48),
      'by-region': place(32, 132, 592, 420),
      'by-kind': place(656, 132, 592, 420),
      'by-month': place(32, 600, 592, 420),
      details: place(656, 600, 592, 420),
      'by-customer': place(0, 0, 592, 420, { parentId: 'details', slotId: 'content' }),
      tables: place(32, 1068, 1216, 480),
      'order-list': place(0, 8, 1199, 400, { parentId: 'tables', slotId: 'list' }),
      'by-city': place(0, 8, 1199, 400, { parentId: 'tables', slotId: 'cities' }),
      picture: place(32, 1596, 592, 270),
      website: place(656, 1596, 592, 270),
    },
  },
};

/** As a dashboard looked before there were layouts for phones. */
export const olderBoard: DashboardConfig = {
  ...emptyDashboard,
  canvas: { width: 1280, height: 1500, singleHeight: 1500, scaling: 'adaptScreen' },
  charts: [
    widget('region', 'TextDropDown', titled('大区'), {
      dimensions: [{ name: '大区', field: '大区', uuid: '大区', type: 3 }],
      chartConfig: { filterEffect: { filterEmpty: 'stop' } },
      interactions: {
        filterControl: {
          filterScope: ['by-region', 'by-month'].map((id) => ({
            id,
            filed: '大区',
            type: 1,
            isuse: true,
            data_type: 3,
          })),
        },
      },
      extensions: { dashboardFilter: { version: 1 } },
      option: { dataConfig: { data_id: orders.id, data_name: orders.name } },
    }),
    placed('by-region', 'regions', '大区金额', 'Bar'),
    placed('by-month', 'months', '每月金额', 'Line'),
    widget('note', 'Label', { chartConfig: { content: { text: '点击柱子，打开移动端说明', link: '' } } }),
  ],
  relations: [
    {
      type: 'drillthrough',
      source: 'by-region',
      target: { url: 'https://movara.example/', target: '_self' },
      generatedBy: 'dashboard-toolbar',
    },
  ],
  layout: {
    mode: 'free',
    items: {
      region: place(32, 48, 213, 48),
      'by-region': place(32, 144, 592, 420),
      'by-month': place(656, 144, 592, 420),
      note: place(32, 1380, 320, 64),
    },
  },
};
