/*
 * Generates 12,000 orders from formulas of i. Only the days depend on now, so sums over the whole
 * sheet stay the same whenever they are taken.
 */
import { type Cell, code, date, number, type SampleTable, text } from '../../store/tables';
import { ORDER_DAYS, orderDays } from './orderDays';

/**
 * Cities are picked modulo 3 and products modulo 4, so each region needs three cities and each
 * category four products.
 */
const REGIONS: [name: string, weight: number, cities: string[]][] = [
  ['华东', 1.6, ['上海', '杭州', '南京']],
  ['华南', 1.3, ['广州', '深圳', '厦门']],
  ['华北', 1.1, ['北京', '天津', '济南']],
  ['西南', 0.7, ['成都', '重庆', '昆明']],
  ['华中', 0.9, ['武汉', '长沙', '郑州']],
];
const CATEGORIES: [name: string, products: string[]][] = [
  ['办公用品', ['纸张', '签字笔', '文件夹', '订书机']],
  ['办公家具', ['办公椅', '书桌', '书柜', '沙发']],
  ['电子设备', ['显示器', '键盘', '投影仪', '打印机']],
];

const two = (value: number) => String(value).padStart(2, '0');

/** A formula for every value, so that checks elsewhere can name the totals: 5 527 454 in all, 华东 1 580 711. */
function* orders(now: Date): Generator<Cell[]> {
  const days = orderDays(now);
  for (let i = 0; i < 12_000; i++) {
    const age = i % ORDER_DAYS;
    // 365 is a multiple of 5, so 3 * i alone would give an age the same region on every pass; the
    // added pass number shifts it. Order 0 falls to 华东, and order 365, of the same age, to 华南.
    const [region, weight, cities] = REGIONS[(3 * i + Math.floor(i / ORDER_DAYS)) % 5]!;
    const [category, products] = CATEGORIES[Math.floor(i / 4) % 3]!;
    yield [
      `${days[age]} ${two((7 * i) % 24)}:${two((13 * i) % 60)}:00`,
      region,
      cities[Math.floor(i / 5) % 3]!,
      category,
      products[Math.floor(i / 12) % 4]!,
      `客户${(i % 240) + 1}`,
      1 + (i % 9),
      Math.round((100 + ((37 * i) % 900)) * weight * (1 - age / 730)),
      i % 7 === 0 ? 0 : 1,
    ];
  }
}

export const salesOrders: SampleTable = {
  id: 101,
  name: '销售订单',
  folder: '销售',
  columns: [
    date('下单日期'),
    text('大区'),
    text('城市'),
    text('产品类别'),
    text('产品'),
    text('客户'),
    number('数量'),
    number('金额'),
    code('状态'),
  ],
  rows: orders,
  params: [{ name: '大区', column: '大区' }],
};
