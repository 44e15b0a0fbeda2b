import { repeatable } from '../../random';
import { type Cell, date, dayText, number, type SampleTable } from '../../store/tables';

const DAYS = 250;

/** The last trading days, without weekends: each begins near the price at which the one before it closed. */
function tradingDays(now: Date): Cell[][] {
  const random = repeatable(111);
  const days: string[] = [];
  for (let offset = 0; days.length < DAYS; offset--) {
    const day = new Date(now.getFullYear(), now.getMonth(), now.getDate() + offset);
    if (day.getDay() % 6 !== 0) days.unshift(dayText(day));
  }
  const price = (value: number) => Math.round(value * 100) / 100;
  let last = 42;
  return days.map((day, place) => {
    const open = last * (0.995 + random() * 0.01);
    const close = open * (0.975 + random() * 0.05 + Math.sin(place / 22) * 0.004);
    const low = Math.min(open, close) * (1 - random() * 0.012);
    const high = Math.max(open, close) * (1 + random() * 0.012);
    last = close;
    return [day, price(open), price(close), price(low), price(high)];
  });
}

export const tradingDayTable: SampleTable = {
  id: 111,
  name: '每日股价',
  folder: '销售',
  columns: [date('日期'), number('开盘价'), number('收盘价'), number('最低价'), number('最高价')],
  rows: tradingDays,
};
