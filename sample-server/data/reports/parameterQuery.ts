/*
 * Builds two dashboards that differ in id, name and the style of their query panel, and the saved
 * plans that go with them. Each parameter is written with only what sets it apart; the map at the
 * end of the list adds an id by position, and type, linked column and value type unless the entry
 * has its own. Both dashboards use the same parameter list and the same widgets, all bound to the
 * orders dataset. The saved plans refer to those parameters by name, so names have to change in
 * both places.
 */
import type { QueryParam } from '../../../renderer/contracts/query';
import type { ChartOptionV2 } from '../../../renderer/contracts/widget';
import { formatDate } from '../../../renderer/kernel/dates';
import { dateUtils } from '../../../renderer/kernel/relativeDates';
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

/** Ids are the times at which their author made them. */
const FIRST_ID = 1_767_229_200_000;

/**
 * Takes the choices from a column of the orders dataset, with the same column for the value that
 * is used and the text that is shown.
 */
const choices = (column: string) => ({
  optionsType: 2,
  linkSheet: orders.name,
  sheetOptions: { actual: column, show: column },
});
/**
 * Gives a parameter its level in the cascade: the region is on 1 and the city on 2, so the region
 * comes before its cities.
 */
const onLayer = (NumberLayers: number) => ({ cascadeOption: { open: true, NumberLayers } });

/** Every kind of control. */
const params: QueryParam[] = (
  [
    { name: '大区', styleType: '1', ...choices('大区'), ...onLayer(1) },
    { name: '城市', styleType: '1', ...choices('城市'), ...onLayer(2) },
    {
      name: '客户',
      styleType: '2',
      ...choices('客户'),
      associationParamsOption: { open: true, assParams: [{ sheetParamsValue: '大区', paramsValue: '大区' }] },
    },
    { name: '产品类别', styleType: '3', ...choices('产品类别') },
    {
      name: '状态',
      styleType: '4',
      valueType: 2,
      optionsType: 1,
      options: [
        { name: '已完成', value: 1 },
        { name: '未完成', value: 0 },
      ],
    },
    { name: '金额', styleType: '7', valueType: 2, rangeType: 1 },
    {
      name: '下单日期',
      styleType: '9',
      valueType: 1,
      rangeType: 1,
      dateFormat: 'yyyy-MM-dd',
      dateDefaultValueType: 2,
      dateStartDefaultValue: '2',
      dateEndDefaultValue: '1',
    },
    { name: '产品', styleType: '10', conditionType: 2, ignoreCase: 1 },
    { name: '数据集大区', type: 2, linkColumn: '大区', styleType: '1', ...choices('大区') },
  ] satisfies Partial<QueryParam>[]
).map((param, place) => ({ id: FIRST_ID + place, type: 1, linkColumn: param.name, valueType: 3, ...param }));

/**
 * One field object for both the revenue card and the bar chart, so the two show the same sum.
 */
const amount = measure('金额');
const card = (id: string, title: string, field: ReturnType<typeof measure>): ChartOptionV2 =>
  widget(id, 'IndicatorCard', titled(title), boundTo(orders), { measures: [field] });

/** What its readers ask for, above the page or in a dialog. */
const parameterQuery = (id: number, name: string, panelStyles: object): SampleReport => ({
  id,
  name,
  type: 3,
  folder: '销售',
  setting: {
    ...emptyDashboard,
    canvas: windowCanvas(1),
    charts: [
      card('revenue', '销售额', amount),
      card('count', '订单数', measure('金额', 'count')),
      widget('regions', 'Bar', titled('各大区销售额'), boundTo(orders), withAxis, {
        dimensions: [dimension('大区')],
        measures: [amount],
      }),
      widget('orders', 'BaseTable', boundTo(orders), {
        dimensions: ['下单日期', '大区', '城市', '产品类别', '产品', '客户'].map((field) =>
          field === '下单日期' ? dimension(field, 1, { format: { dateFormat: 'yyyy-MM-dd' } }) : dimension(field),
        ),
        measures: [measure('状态', 'none'), measure('金额', 'none')],
      }),
    ],
    layout: {
      mode: 'free',
      items: {
        revenue: place(24, 24, 226, 120),
        count: place(266, 24, 226, 120),
        regions: place(24, 160, 468, 536),
        orders: place(508, 24, 748, 672),
      },
    },
    paramsConfig: {
      panelStyles: { isOpen: true, initLoad: true, defaultUnfold: true, buttonName: '查询', ...panelStyles },
      paramsManagement: { paramsConfig: params },
    },
    data: { dataConfig: [orders] },
  },
});

/**
 * The panel styles given here are spread after the common ones, so they would also replace a
 * default of the same name.
 */
export const parameterQueries: SampleReport[] = [
  parameterQuery(9022, '参数查询', { queryStyle: '1', position: '1' }),
  parameterQuery(9023, '参数查询（弹框）', { queryStyle: '2', position: '1' }),
];

/** What the reader has saved of both. */
export function samplePlans(now: Date): { plan_name: string; plan: string }[] {
  // Both dates are reckoned from the caller's now rather than from the clock, and written in the
  // same format as the date parameter. The order of the codes is the order of the pair in the
  // plan, start before end. The assertion relies on dateUtils returning a date for both codes.
  const months = [21, 6].map((code) => formatDate(dateUtils(code, now)!, 'yyyy-MM-dd'));
  const saved = {
    三位重点客户: [
      { name: '客户', value: ['客户1', '客户2', '客户16'], styleType: '2' },
      { name: '下单日期', value: months, styleType: '9' },
    ],
    深圳: [
      { name: '大区', value: '华南', styleType: '1' },
      { name: '城市', value: '深圳', styleType: '1' },
    ],
  };
  // The key becomes the plan's name and the list of values its JSON text. Each value repeats the
  // styleType of the parameter it names, such as 2 for the customer and 9 for the date, and has to
  // be kept in step with it.
  return Object.entries(saved).map(([plan_name, values]) => ({ plan_name, plan: JSON.stringify(values) }));
}
