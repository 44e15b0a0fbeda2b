import { type Cell, date, dayText, number, type SampleTable, text } from '../../store/tables';
import { cardOrders, ORDER_REGIONS } from './cardOrders';

const MONTHS = 12;

/** The first day of each of the last months, oldest first. */
const months = (now: Date) =>
  Array.from({ length: MONTHS }, (_, age) =>
    dayText(new Date(now.getFullYear(), now.getMonth() - MONTHS + 1 + age, 1)),
  );

/** What a user has planned for each month and region, in a sheet of his own that is called like the company's. */
export const orderTargets: SampleTable = {
  id: 118,
  name: cardOrders.name,
  folder: '',
  mine: true,
  columns: [date('月份'), text('地区'), number('目标')],
  rows: (now): Cell[][] =>
    months(now).flatMap((month, place) =>
      ORDER_REGIONS.map((region, rank) => [month, region, 40_000 + place * 500 + ((rank * 7 + place * 3) % 5) * 2000]),
    ),
};

/** What came in for each month and region, as the sales service tells it. */
export function monthlySales(now: Date): Record<string, Cell>[] {
  const sums = new Map<string, number>();
  for (const [day, region, , , , amount] of cardOrders.rows(now)) {
    const key = `${String(day).slice(0, 7)}-01 ${region}`;
    sums.set(key, (sums.get(key) ?? 0) + Number(amount));
  }
  return months(now).flatMap((month) =>
    ORDER_REGIONS.map((region) => ({
      月份: month,
      地区: region,
      金额: Math.round((sums.get(`${month} ${region}`) ?? 0) * 100) / 100,
    })),
  );
}
