import { type Cell, date, dayText, number, type SampleTable, text } from '../../store/tables';

const MONTHS = 24;
const REGIONS: [name: string, weight: number][] = [
  ['华东', 1.6],
  ['华南', 1.3],
  ['华北', 1.1],
  ['西南', 0.7],
  ['华中', 0.9],
];
const DEPARTMENTS = ['零售部', '企业客户部'];

/** This year and the last one, oldest first. */
function* months(now: Date): Generator<Cell[]> {
  for (let age = MONTHS - 1; age >= 0; age--) {
    const month = dayText(new Date(now.getFullYear(), now.getMonth() - age, 1));
    const season = 1 + 0.25 * Math.sin((age * Math.PI) / 6);
    for (const [place, [region, weight]] of REGIONS.entries()) {
      for (const [half, department] of DEPARTMENTS.entries()) {
        const target = Math.round((620 * weight * season * (1 - age / 60)) / (1 + half)) * 100;
        // The books of one month are lost, and in one nothing came back.
        const cost = age === 9 ? null : Math.round(target * (0.58 + ((age + place) % 5) / 40));
        const returns = age === 4 ? 0 : -Math.round(target * 0.01 * ((age + place + half) % 7));
        // More goes out in the first half of each year than comes in, and the other way round in the second.
        const cash = Math.round(target * 0.4 * Math.cos(((age + place) * Math.PI) / 6));
        yield [month, region, department, target, cost, returns, cash];
      }
    }
  }
}

/** Figures by month, with gaps, zeros and values below zero. */
export const monthlyTargets: SampleTable = {
  id: 105,
  name: '月度指标',
  folder: '销售',
  columns: [
    date('月份'),
    text('大区'),
    text('部门'),
    number('目标'),
    number('成本'),
    number('退货'),
    number('现金变动'),
  ],
  rows: months,
};
