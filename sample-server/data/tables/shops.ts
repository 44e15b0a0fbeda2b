import { repeatable } from '../../random';
import { type Cell, date, number, type SampleTable, text } from '../../store/tables';
import { monthsBefore } from './instruments';

function shops(now: Date): Cell[][] {
  const random = repeatable(41);
  return ['南屏街店', '顺城店', '同德店', '万达店'].flatMap((shop, place) =>
    monthsBefore(now, 12).map((month) => [
      month,
      shop,
      900 - place * 130 + Math.round(random() * 240),
      Math.round((32 - place * 4) * (0.8 + random() * 0.4) * 1e4),
    ]),
  );
}

export const shopReport: SampleTable = {
  id: 503,
  name: '门店月报',
  organisation: 2,
  folder: '销售',
  columns: [date('月份'), text('门店'), number('客流'), number('销售额')],
  rows: shops,
};
