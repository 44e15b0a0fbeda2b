/*
 * Makes up the rows of a practice workbook and hands them to writeWorkbook, with shopSales also
 * usable by itself.
 */
import { repeatable } from '../random';
import { dayText } from '../store/tables';
import { writeWorkbook } from '../workbooks';

type Rows = (string | number)[][];

const SHOPS = ['人民广场店', '陆家嘴店', '天河店', '春熙路店'];
const COSTS = ['房租', '人工', '水电', '营销'];

export const shopSales = (now: Date): Rows => {
  const next = repeatable(122);
  // Four rows share a day, one for each shop, so 120 rows reach back 30 days. Place 5 is yesterday
  // in the second shop.
  return Array.from({ length: 120 }, (_, place) => [
    dayText(now, -Math.floor(place / SHOPS.length)),
    SHOPS[place % SHOPS.length]!,
    20 + Math.floor(next() * 80),
    Math.round(next() * 90_000) / 10,
  ]);
};

export const SHOP_COLUMNS = ['日期', '门店', '客流', '销售额'];

/** A workbook to upload: three tables, the second under two lines of titles, and an empty page. */
export function sampleWorkbook(now: Date): Buffer {
  const next = repeatable(7);
  // The order of the keys is the order of the pages in the workbook.
  const sheets: Record<string, Rows> = {
    门店销售: [SHOP_COLUMNS, ...shopSales(now)],
    费用预算: [
      ['', '上半年', '上半年', '下半年', '下半年'],
      ['项目', '预算', '实际', '预算', '实际'],
      ...COSTS.map((name) => [name, ...Array.from({ length: 4 }, () => 1000 + Math.floor(next() * 9000))]),
    ],
    供应商: [
      ['编号', '名称', '等级'],
      ...['华新纸业', '东方包装', '科达电子'].map((name, place) => [`S${101 + place}`, name, 'ABC'[place]!]),
    ],
    备用页: [],
  };
  return writeWorkbook(Object.entries(sheets));
}
