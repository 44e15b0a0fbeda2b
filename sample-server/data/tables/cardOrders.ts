/*
 * Generates 20,000 orders from formulas of i alone, except for the days, which depend on now.
 */
import { type Cell, date, number, type SampleTable, text } from '../../store/tables';
import { ORDER_DAYS, orderDays } from './orderDays';

export const ORDER_REGIONS = ['华东', '华南', '华北', '西南', '华中'];

/** Orders with what formulas stumble over: card numbers of 18 digits, quantities of 0 and none at all, cents. */
function* orders(now: Date): Generator<Cell[]> {
  const days = orderDays(now);
  for (let i = 0; i < 20_000; i++) {
    // The test for 11 comes first: orders 0 and 143 have no quantity, 13 has 0, and the rest get 1
    // to 7. For the amount a missing quantity counts as 1, while 0 gives 0.
    const quantity = i % 11 === 0 ? null : i % 13 === 0 ? 0 : 1 + (i % 7);
    const price = 20 + ((29 * i) % 400) / 10;
    yield [
      days[(7 * i) % ORDER_DAYS]!,
      ORDER_REGIONS[(i + Math.floor(i / 9)) % 5]!,
      `客户${(i % 300) + 1}`,
      `6222021${String(10_000_000_000 + i * 7).padStart(11, '0')}`,
      quantity,
      Math.round((quantity ?? 1) * price * 100) / 100,
    ];
  }
}

export const cardOrders: SampleTable = {
  id: 108,
  name: '订单',
  folder: '练习',
  columns: [date('日期'), text('地区'), text('客户'), text('卡号'), number('数量'), number('金额')],
  rows: orders,
};
