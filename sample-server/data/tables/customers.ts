/*
 * Builds a user's own list of 48 customers, with values worked out from the row's place.
 */
import { date, number, type SampleTable, text } from '../../store/tables';

const CITIES = ['上海', '杭州', '南京', '苏州', '宁波'];
const GRADES = ['A', 'B', 'C'];

/** Kept by its user in a workbook: days are milliseconds there. */
export const customerList: SampleTable = {
  id: 601,
  name: '华东客户清单',
  folder: '',
  mine: true,
  type: 2,
  columns: [text('客户'), text('城市'), text('等级'), date('签约日期'), number('年采购额')],
  // Up to 29 months are taken off, and Date.UTC carries negative ones into earlier years; days
  // stay within 1 to 28, which every month has.
  rows: (now) =>
    Array.from({ length: 48 }, (_, place) => [
      `客户${place * 5 + 1}`,
      CITIES[place % 5]!,
      GRADES[(place * 7) % 3]!,
      Date.UTC(now.getFullYear(), now.getMonth() - (place % 30), 1 + ((place * 11) % 28)),
      20_000 + ((place * 7919) % 90) * 1000,
    ]),
};
