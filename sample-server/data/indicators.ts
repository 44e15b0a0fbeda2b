/** What the company's figures mean. A definition names others as "{{ref:id|name}}". */
export interface SampleIndicator {
  indicator_name: string;
  /**
   * May mix plain words with references made by ref(), which hold both the id and the name of the
   * other indicator.
   */
  definition: string;
  description: string;
  folder: number;
  /**
   * The tables from which the figure is taken, as pairs of id and name. Left out where a
   * definition rests on other indicators or on plain words alone.
   */
  tables?: [id: number, name: string][];
  aliases?: string[];
}

/**
 * A folder without a third number is a root, and each parent stands before its children: 905 lies
 * in 902, which lies in 901. The folder of an indicator has to be one of these ids.
 */
export const INDICATOR_FOLDERS: [id: number, name: string, parent?: number][] = [
  [901, '全部指标'],
  [902, '销售', 901],
  [903, '财务', 901],
  [904, '供应链', 901],
  [905, '回款', 902],
];

const orders: [number, string] = [101, '销售订单'];
const targets: [number, string] = [105, '月度指标'];
/**
 * ref(1001, '销售额') gives "{{ref:1001|销售额}}". Nothing compares the id with the name, and ids follow
 * from the position in the list below: 回款额 is tenth and therefore 1010. Putting a new indicator
 * anywhere but at the end shifts the later ids and makes references to them, and the id in FAILED,
 * point elsewhere.
 */
const ref = (id: number, name: string) => `{{ref:${id}|${name}}}`;

/**
 * Fills in an empty description; "more" comes last and can replace it. Tables and aliases stay
 * absent unless given.
 */
const indicator = (
  folder: number,
  indicator_name: string,
  definition: string,
  more: Partial<SampleIndicator> = {},
): SampleIndicator => ({ folder, indicator_name, definition, description: '', ...more });

/** Their ids begin with 1001, in this order. */
export const indicators: SampleIndicator[] = [
  indicator(902, '销售额', '销售订单的金额合计。', {
    tables: [orders],
    aliases: ['营业额', 'GMV'],
    description: '按下单日期统计',
  }),
  indicator(902, '订单数', '销售订单的条数。', { tables: [orders] }),
  indicator(902, '客单价', `${ref(1001, '销售额')} ÷ ${ref(1002, '订单数')}`, { tables: [orders] }),
  indicator(902, '销售目标', '当月各大区的目标合计。', { tables: [targets] }),
  indicator(902, '目标达成率', `${ref(1001, '销售额')}${ref(1004, '销售目标')} 两者之比，按月统计。`, {
    tables: [orders, targets],
  }),
  indicator(902, '同比增长率', `本期${ref(1001, '销售额')}与去年同期之差，除以去年同期。`),
  indicator(902, '环比增长率', `本期${ref(1001, '销售额')}与上期之差，除以上期。`),
  indicator(902, '新客数', '首次下单日期在统计期内的客户数。', { tables: [orders] }),
  indicator(902, '复购率', '统计期内下单两次以上的客户数占下单客户数的比例。', { tables: [orders] }),
  indicator(905, '回款额', '统计期内到账的金额合计。'),
  indicator(905, '回款率', `${ref(1010, '回款额')} ÷ ${ref(1001, '销售额')}`),
  indicator(905, '逾期金额', '超过账期仍未到账的金额合计。'),
  indicator(903, '成本', '当月各部门的成本合计。', { tables: [targets] }),
  indicator(903, '毛利', `${ref(1001, '销售额')} − ${ref(1013, '成本')}`),
  indicator(903, '毛利率', `${ref(1014, '毛利')} ÷ ${ref(1001, '销售额')}`),
  indicator(903, '费用率', `期间费用 ÷ ${ref(1001, '销售额')}`),
  indicator(903, '现金流', '当月现金变动合计。', { tables: [targets] }),
  indicator(904, '库存周转天数', `平均库存 ÷ ${ref(1013, '成本')} × 30`),
  indicator(904, '缺货率', '低于安全库存的型号数占全部型号数的比例。'),
  indicator(904, '准时交付率', '按承诺日期交付的订单数占全部订单数的比例。'),
];

/** One could not be turned into a vector. */
export const FAILED = { id: 1016, reason: '向量服务返回 413：定义过长' };

/**
 * These have text ids of their own, which run on across the categories, and definitions in plain
 * words without references, so they don't depend on the ids of the indicators above.
 */
export const indicatorTemplates = [
  {
    category: '零售',
    items: [
      { id: 't1', indicator_name: '坪效', description: '每平方米营业面积的销售额', definition: '销售额 ÷ 营业面积' },
      { id: 't2', indicator_name: '连带率', description: '每笔订单的商品件数', definition: '销售件数 ÷ 订单数' },
      { id: 't3', indicator_name: '会员占比', description: '', definition: '会员销售额 ÷ 销售额' },
    ],
  },
  {
    category: '人力',
    items: [
      { id: 't4', indicator_name: '人均产出', description: '按在职人数计算', definition: '销售额 ÷ 平均在职人数' },
      { id: 't5', indicator_name: '离职率', description: '按月统计', definition: '离职人数 ÷ 月初人数' },
    ],
  },
];
