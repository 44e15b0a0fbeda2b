import type { ControlLayerNode } from '../../../renderer/contracts/dashboard';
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
  withAxis,
} from './records';

const layer = (id: string, type: string, name: string, more: Partial<ControlLayerNode> = {}): ControlLayerNode => ({
  id,
  type,
  name,
  c_type: 1,
  cType: '',
  chartShow: true,
  chartLock: false,
  ...more,
});
const group = (id: string, name: string, children: ControlLayerNode[]): ControlLayerNode => ({
  id,
  name,
  c_type: 2,
  chartShow: true,
  chartLock: false,
  chartOpen: true,
  children,
});

const byRegion = { dimensions: [dimension('大区')], measures: [measure('金额')] };

/** Dashboards to try the designer on: an empty one, one for phones, and one with all that can be odd. */
export const designPractice: readonly SampleReport[] = [
  { id: 9004, name: '空白看板', type: 3, folder: '设计', setting: {} },
  {
    id: 9005,
    name: '手机看板',
    type: 2,
    folder: '设计',
    setting: {
      ...emptyDashboard,
      canvas: { width: 430, height: 932, singleHeight: 932, scaling: 'adaptScreen' },
      charts: [
        control(
          'phone-region',
          'TextDropDown',
          { title: '大区', field: '大区', targets: ['phone-sales'] },
          {},
          {
            ...boundTo(orders),
            dimensions: [dimension('大区')],
            measures: [measure('大区', 'head', { type: 3 })],
          },
        ),
        widget('phone-sales', 'Bar', titled('各大区销售额'), boundTo(orders), withAxis, byRegion),
      ],
      layout: {
        mode: 'free',
        items: { 'phone-region': place(12, 12, 200, 56), 'phone-sales': place(0, 84, 430, 280) },
      },
      data: { dataConfig: [orders] },
    },
  },
  {
    id: 9006,
    name: '设计练习',
    type: 3,
    folder: '设计',
    setting: {
      ...emptyDashboard,
      charts: [
        widget('chart1', 'Bar', titled('各大区销售额'), boundTo(orders), withAxis, byRegion),
        widget('lost', 'Line', titled('利润（字段已删除）'), boundTo(orders), {
          dimensions: [dimension('大区')],
          measures: [measure('利润')],
        }),
        widget('turned', 'Pie', titled('产品类别'), boundTo(orders), {
          dimensions: [dimension('产品类别')],
          measures: [measure('金额')],
        }),
        widget('hidden', 'IndicatorCard', titled('隐藏的卡片'), boundTo(orders), { measures: [measure('数量')] }),
        widget('locked', 'IndicatorCard', titled('锁定的卡片'), boundTo(orders), { measures: [measure('金额')] }),
        widget('clock', 'DataTime'),
        widget('time', 'Clock'),
      ],
      layout: {
        mode: 'free',
        items: {
          chart1: place(40, 40, 700, 400, { zIndex: 998 }),
          lost: place(780, 40, 700, 400, { zIndex: 997 }),
          turned: place(1100, 560, 420, 360, { zIndex: 996, rotate: 15 }),
          hidden: place(1540, 40, 340, 120, { zIndex: 995 }),
          locked: place(1540, 200, 340, 120, { zIndex: 994 }),
          clock: place(40, 520, 360, 80, { zIndex: 991 }),
          time: place(440, 500, 200, 200, { zIndex: 990 }),
        },
      },
      controlLayer: [
        layer('chart1', 'Bar', '各大区销售额'),
        layer('lost', 'Line', '利润（字段已删除）'),
        layer('turned', 'Pie', '产品类别'),
        layer('hidden', 'IndicatorCard', '隐藏的卡片', { chartShow: false }),
        layer('locked', 'IndicatorCard', '锁定的卡片', { chartLock: true }),
        group('grp001', '外层组合', [
          group('grp002', '时间', [layer('clock', 'DataTime', ''), layer('time', 'Clock', '')]),
        ]),
      ],
      data: { dataConfig: [orders] },
    },
  },
];
