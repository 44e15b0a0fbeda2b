/*
 * Assembles the sample analyses as plain settings objects, in several stored shapes: a workspace
 * with pages, a single query without pages, and one with neither. `field` and `measure` turn
 * column names into shelf entries, `component` wraps these into pages, and the two workspaces
 * share one list of such pages. Dashboards refer to the pages by id alone, so ids here and in the
 * dashboards have to change together. It is all built once, when the module loads.
 */
import type { AdHocPage, ShelfField } from '../../../renderer/contracts/workspace';
import { salesOrders } from '../tables/orders';
import { olderBoard, salesBoard } from './analysisDashboards';
import { monthlyAnalysis } from './monthlyAnalysis';
import type { SampleReport } from './records';

/** Charts and tables from dragged fields, all on the orders. */

const ORDERS = { id: salesOrders.id, name: salesOrders.name, type: 5, source: 'datasheet', fields: [], params: [] };

/** A field as it stands on a shelf. */
const field = (name: string, more: Partial<ShelfField> = {}): ShelfField => {
  // The name must be a column of the orders. For an unknown one `find` gives undefined, and taking
  // it apart throws while the module loads, so a misspelt name shows up at once.
  const { data_type, axis_type } = salesOrders.columns.find((column) => column.name === name)!;
  return {
    field: name,
    name,
    o_name: name,
    data_type,
    axis_type,
    dataSetId: String(ORDERS.id),
    usage: 'bindAxis',
    ...more,
  };
};
/**
 * `format` is merged apart from the rest and comes last, because spreading `more` alone would drop
 * the default. With `{ format: { newName: '订单数' } }` the result is `{ quantile: 1, newName: '订单数'
 * }`.
 */
const measure = (name: string, aggregate = 'sum', more: Partial<ShelfField> = {}) =>
  field(name, { aggregate, role: 'value', ...more, format: { quantile: 1, ...more.format } });

/**
 * A shelf left out stays as the empty one from `emptyQuery`.
 */
interface Shelves {
  rows?: ShelfField[];
  columns?: ShelfField[];
  measures?: ShelfField[];
  /**
   * Keyed by the field where drilling starts. Its list begins with that same field, followed by
   * the deeper levels in order.
   */
  drilldown?: Record<string, ShelfField[]>;
}

/**
 * Spread shallowly into each query, so queries share these very arrays wherever a shelf isn't
 * given. Replace a shelf, don't push to it.
 */
const emptyQuery = {
  ...{ rows: [], columns: [], measures: [], filters: [], drilldown: {}, sorts: [] },
  encodings: { version: 1 },
};

/**
 * `more` is spread last into `config` and replaces whole keys: the notes page passes its own
 * `chartProperties` in place of the empty object.
 */
const component = (id: string, name: string, chartType: string, shelves: Shelves = {}, more: object = {}) => ({
  ...{ id, name, pageKind: 'component', hidden: false },
  config: {
    ...{ chartType, chartProperties: {}, componentStyle: {}, view: { mode: 'pivot_table' } },
    query: { ...emptyQuery, ...shelves },
    ...more,
  },
});

const region = field('大区');
const TEXT =
  '<h2>怎么看这份分析</h2><p>点击柱子可以从大区钻到城市，再到产品。金额都是含税价，今天的订单每小时更新一次。</p>';

/**
 * `cities` and `kinds` are hidden as pages but still feed widgets of the sales board, so they
 * can't be removed as unused. The cast goes through `unknown`, so the compiler doesn't check these
 * pages against `AdHocPage`.
 */
const components = [
  component('regions', '大区金额', 'Bar', {
    rows: [region],
    measures: [measure('金额')],
    drilldown: { 大区: [region, field('城市'), field('产品')] },
  }),
  component('customers', '订单和客户', 'Bar', {
    rows: [region],
    measures: [
      measure('客户', 'count', { format: { newName: '订单数' } }),
      measure('客户', 'dcount', { format: { newName: '客户数' } }),
    ],
  }),
  component('months', '每月金额', 'Line', {
    rows: [field('下单日期', { format: { date: 'yyyy-MM' }, sort: 'asc' })],
    measures: [measure('金额')],
  }),
  component('orders', '订单明细', 'BaseTable', {
    measures: ['下单日期', '大区', '城市', '产品', '客户', '数量', '金额'].map((name) => measure(name, 'none')),
  }),
  component('categories', '大区和产品类别', 'Crosstabs', {
    rows: [field('大区', { axis: 1 })],
    columns: [field('产品类别', { axis: 2 })],
    measures: [measure('金额')],
  }),
  component('notes', '说明', 'Richtext', {}, { chartProperties: { Richtext: { txt: TEXT } } }),
  { ...component('cities', '城市数量', 'Pie', { rows: [field('城市')], measures: [measure('数量')] }), hidden: true },
  {
    ...component('kinds', '产品类别金额', 'Bar', { rows: [field('产品类别')], measures: [measure('金额')] }),
    hidden: true,
  },
] as unknown as AdHocPage[];

/**
 * The id is fixed, so a workspace has room for one such page. The older board's analysis opens on
 * it through `activePageId: 'board'`.
 */
const dashboard = (config: object) => ({ id: 'board', name: '销售看板', pageKind: 'dashboard', hidden: false, config });

/**
 * Pages and `activePageId` have to agree: the id named there must be among the pages of the same
 * workspace.
 */
export const analyses: readonly SampleReport[] = [
  {
    id: 9031,
    name: '客户临时分析',
    type: 3,
    folder: '销售',
    // Lists don't say that it is one: only its setting does.
    setting: {
      analysis_mode: 'ad_hoc',
      version: 2,
      workspace: {
        activePageId: 'regions',
        pages: [
          ...components,
          dashboard({ version: 2, defaultLinkageEnabled: true, deviceMode: 'pc', deviceConfigs: { pc: salesBoard } }),
          {
            ...{ id: 'monthly', name: '月度经营分析', pageKind: 'analysis_document', hidden: false },
            config: { blocks: [], documentHtml: monthlyAnalysis },
          },
        ],
      },
      data: { dataConfig: [ORDERS] },
    },
  },
  {
    id: 9033,
    name: '旧版看板分析',
    type: 3,
    folder: '销售',
    setting: {
      analysis_mode: 'ad_hoc',
      version: 2,
      workspace: { activePageId: 'board', pages: [dashboard(olderBoard), ...components] },
      data: { dataConfig: [ORDERS] },
    },
  },
  {
    id: 9032,
    name: '旧版临时分析',
    type: 3,
    folder: '销售',
    // Made before analyses had pages.
    setting: {
      analysis_mode: 'ad_hoc',
      query: { ...emptyQuery, rows: [region], measures: [measure('金额')] },
      view: { mode: 'pivot_table' },
      data: { dataConfig: [ORDERS] },
    },
  },
  {
    id: 9034,
    name: '空白分析',
    type: 3,
    folder: '销售',
    setting: { analysis_mode: 'ad_hoc', data: { dataConfig: [ORDERS] } },
  },
];
