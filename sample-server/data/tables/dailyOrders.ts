import { type Cell, date, dayText, number, type SampleTable } from '../../store/tables';

const YEARS = 3;

/** Every day of this year so far and of the two before it. Weekends are quiet, and few order in February. */
function* days(now: Date): Generator<Cell[]> {
  const day = new Date(now.getFullYear() - YEARS + 1, 0, 1);
  for (let place = 0; day <= now; place++) {
    const isWeekend = day.getDay() % 6 === 0;
    const season = day.getMonth() === 1 ? 0.4 : 1 + day.getMonth() / 24;
    yield [dayText(day), Math.round((isWeekend ? 18 : 62) * season + ((place * 29) % 23))];
    day.setDate(day.getDate() + 1);
  }
}

export const dailyOrders: SampleTable = {
  id: 115,
  name: '每日订单数',
  folder: '销售',
  columns: [date('日期'), number('订单数')],
  rows: days,
};
