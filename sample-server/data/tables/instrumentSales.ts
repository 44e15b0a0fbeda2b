/*
 * Makes a row of sales for each city, product and month over 24 months: 15 cities with 6 products
 * give 2160 rows. The base quantity falls from region to region and grows over time, and revenue
 * and cost follow from it.
 */
import { repeatable } from '../../random';
import { type Cell, date, number, type SampleTable, text } from '../../store/tables';
import { monthsBefore, PRODUCTS } from './instruments';

const REGIONS: Record<string, string[]> = {
  华东大区: ['上海', '杭州', '南京', '苏州'],
  华南大区: ['广州', '深圳', '厦门'],
  西南大区: ['成都', '重庆', '昆明'],
  华北大区: ['北京', '天津', '济南'],
  华中大区: ['武汉', '长沙'],
};

function sales(now: Date): Cell[][] {
  // Drawn twice per row in the order of the loops, so a new city or product shifts the draws of
  // the rows after it.
  const random = repeatable(13);
  const months = monthsBefore(now, 24);
  return Object.entries(REGIONS).flatMap(([region, cities], regionPlace) =>
    cities.flatMap((city) =>
      Object.entries(PRODUCTS).flatMap(([line, products]) =>
        products.flatMap(([product, price]) =>
          months.map((month, position) => {
            // One wave a year: 1.25 at position 3, 0.75 at position 9.
            const season = 1 + 0.25 * Math.sin((position / 12) * 2 * Math.PI);
            const quantity = Math.round((60 - regionPlace * 8) * season * (1 + position / 60) * (0.7 + random() * 0.6));
            const revenue = quantity * price;
            return [
              month,
              region,
              city,
              line,
              product,
              quantity,
              revenue,
              Math.round(revenue * (0.58 + random() * 0.14)),
            ];
          }),
        ),
      ),
    ),
  );
}

/**
 * The rows end before 毛利率, which has a formula in place of a cell; stored columns have to stay
 * ahead of it.
 */
export const instrumentSales: SampleTable = {
  id: 501,
  name: '销售明细',
  folder: '销售',
  columns: [
    date('月份'),
    text('大区'),
    text('城市'),
    text('产品线'),
    text('产品'),
    number('数量'),
    number('销售额'),
    number('成本'),
    { ...number('毛利率'), formula: '(`销售额` - `成本`) / `销售额`' },
  ],
  rows: sales,
};
