/*
 * Puts a plain table, a grouped table and a cross table on one dashboard, next to a bar chart of
 * sales by region. Small builders produce the nested settings for columns, warnings, totals and
 * merged headings, and the widget list puts them together. A click in a table filters the chart
 * through two parts that need each other: the interaction in link and the matching entry under
 * relations. The chart has neither, so filtering runs in one direction only. Fields are addressed
 * by their Chinese names throughout, and these have to agree with the columns of the orders
 * dataset.
 */
import type { ConditionGroup } from '../../../renderer/contracts/condition';
import type { SavedField, WarningRule } from '../../../renderer/contracts/widget';
import {
  boundTo,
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
 * A function, unlike quantity, so that each widget gets an object of its own and may add settings
 * to the sum.
 */
const amount = (more = {}) => measure('金额', 'sum', more);
const quantity = measure('数量');

/** A column that shows the rows as they are. */
const column = (field: string, type: 1 | 2 | 3 = 3, more: object = {}): SavedField => ({
  field,
  name: field,
  type,
  ...more,
});

/**
 * Despite its name this tests nothing: it wraps a style in the switched-on form that the warning
 * effects use, so isOpen('#FFF1E6') gives { isOpen: true, value: '#FFF1E6' }.
 */
const isOpen = (value: unknown) => ({ isOpen: true, value });
/**
 * Builds one group with one condition, and data_type is fixed at 2, so it suits number columns
 * only. when('数量', 4, 9) compares 数量 with 9 by the operator stored as 4. The rule for small orders
 * writes its conditions out, because it joins two of them and one is on the text column 大区.
 */
const when = (name: string, type: number, value: unknown): ConditionGroup[] => [
  { logic: 1, params: [{ column: name, data_type: 2, type, value, logic: 1 }] },
];

/** Small orders of one region, as the dialog for warnings stores it. */
const small = {
  name: '条件1',
  scope: 'cell',
  conditions: [
    {
      logic: 1,
      params: [
        { column: '大区', showName: '大区', data_type: 3, type: 1, value: '华东', logic: 1 },
        { column: '金额', showName: '金额', data_type: 2, type: 5, value: 500, logic: 1 },
      ],
    },
  ],
  styleEffect: { type: 2, tableWarn: { textStyle: isOpen({ color: '#D4380D', fontWeight: 'bold' }) } },
} satisfies WarningRule;

/** The largest ones, in the whole row. */
const large = {
  name: '条件1',
  scope: 'row',
  conditions: when('数量', 4, 9),
  styleEffect: { type: 2, tableWarn: { backgroundColor: isOpen('rgba(250, 173, 20, 0.18)') } },
} satisfies WarningRule;

/** Open orders stand out, and carry a flag. */
const state = column('状态', 2, {
  format: {},
  warn: [
    {
      conditions: when('状态', 1, 0),
      scope: 'cell',
      styleEffect: { tableWarn: { backgroundColor: isOpen('#FFF1E6'), textStyle: isOpen({ color: '#B4591B' }) } },
    },
  ],
  shapeRules: [
    { fieldKey: '状态', type: 1, value: 0, shape: 'flag', color: '#D9722E' },
    { fieldKey: '状态', type: 1, value: 1, shape: 'check', color: '#2BA37C' },
  ],
});

/**
 * Goes with the 金额 column of the details table, which carries a warning rule besides.
 */
const bar = { open: true, positiveValue: { color: '#6FA8FF' }, opacity: 0.45, height: 16 };

/**
 * The first argument says where the total belongs: a dimension such as 大区 gives a subtotal for
 * each of its values, while 总合计行 and 总合计列 stand for the grand total over rows or columns. The
 * second is only the label. Later settings are spread last and may replace the position or the
 * bold text.
 */
const total = (TotalSelection: string, TotalName: string, more: object = {}) => ({
  TotalSelection,
  TotalName,
  TotalPosition: 'bottom',
  textStyle: { fontWeight: 'bold' },
  ...more,
});

/**
 * Shared by the three tables. It says only that a click filters; which widget is filtered stands
 * under relations.
 */
const link = { interactions: { click: { dataPoint: ['crossFilter'] }, toolbar: [{ type: 1 }, { type: 3 }] } };

/** Widths in pixels, as a table keeps them that somebody has dragged. */
const dragged = (widths: Record<string, number>) =>
  Object.entries(widths).map(([columns, width], place) => ({ name: `列宽${place + 1}`, value: 1, width, columns }));

/**
 * A heading above several columns. Its id is what the members below it give as pid.
 */
const group = (id: string, name: string) => ({ id, name, type: 1, show: true });
/**
 * The heading tree is stored as a flat list. member('大区', 'place') hangs the column below the
 * group 地区, while member('客户') gets no pid key at all and stays at the top level. The id has to be
 * the field name of a column in the same table.
 */
const member = (field: string, pid?: string) => ({ id: field, name: field, type: 2, show: true, ...(pid && { pid }) });

/** The three kinds of tables, which filter a chart beside them. */
export const salesTables: SampleReport = {
  id: 9021,
  name: '销售表格',
  type: 3,
  folder: '销售',
  setting: {
    ...emptyDashboard,
    canvas: windowCanvas(2),
    charts: [
      widget('details', 'BaseTable', titled('订单明细'), boundTo(orders), link, {
        measures: [
          column('下单日期', 1, { format: { dateFormat: 'yyyy-MM-dd' } }),
          ...['大区', '城市', '产品类别', '产品', '客户'].map((name) => column(name)),
          column('数量', 2, { warn: [large] }),
          column('金额', 2, { format: { quantile: 1 }, processbar: bar, warn: [small] }),
          state,
        ],
        chartConfig: {
          basic: { showNumberColumns: true, freezeCols: 2, pagination: { show: true, pagination: { size: 100 } } },
          head: {
            mergeHead: [
              member('下单日期'),
              group('place', '地区'),
              member('大区', 'place'),
              member('城市', 'place'),
              group('goods', '商品'),
              member('产品类别', 'goods'),
              member('产品', 'goods'),
              member('客户'),
              member('数量'),
              member('金额'),
              member('状态'),
            ],
          },
        },
      }),
      widget('groups', 'GroupTable', titled('各地区产品'), boundTo(orders), link, {
        dimensions: ['大区', '城市', '产品'].map((name) => dimension(name)),
        measures: [quantity, amount()],
        chartConfig: {
          total: { totalEvent: [total('大区', '小计'), total('总合计行', '总计')] },
          basic: { widthType: 3, customWidth: dragged({ 大区: 110, 城市: 130, 产品: 220, 数量: 170, 金额: 240 }) },
        },
      }),
      widget('cross', 'Crosstabs', titled('各地区产品类别'), boundTo(orders), link, {
        dimensions: [
          dimension('大区', 3, { axis: 1 }),
          dimension('城市', 3, { axis: 1 }),
          dimension('产品类别', 3, { axis: 2 }),
        ],
        measures: [amount()],
        chartConfig: {
          total: {
            totalEventRow: [total('大区', '小计'), total('总合计行', '总计')],
            totalEventCol: [total('总合计列', '总计')],
          },
        },
      }),
      widget('regions', 'Bar', titled('各大区销售额'), boundTo(orders), withAxis, {
        dimensions: [dimension('大区')],
        measures: [amount()],
      }),
    ],
    layout: {
      mode: 'free',
      items: {
        details: place(24, 20, 760, 680),
        regions: place(800, 20, 456, 680),
        groups: place(24, 720, 608, 700),
        cross: place(648, 720, 608, 700),
      },
    },
    relations: ['details', 'groups', 'cross'].map((source) => ({
      type: 'crossFilter' as const,
      source,
      targets: ['regions'],
    })),
    data: { dataConfig: [orders] },
  },
};
