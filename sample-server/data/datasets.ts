/*
 * Generates three data sheets relative to a given moment: sales by month, city and product, a
 * stock snapshot, and monthly figures of shops. createDatasets pairs each list of columns with the
 * function that makes its rows, so the order of the cells must follow the order of the columns.
 * Each function starts a generator of its own, which keeps a change in one sheet from shifting the
 * numbers of another.
 */
import { repeatable } from '../random';

/** The data sheets that the company's charts draw. */

export interface DatasetColumn {
  name: string;
  /** 1 date, 2 number, 3 text. */
  data_type: 1 | 2 | 3;
  valid: boolean;
  /** Of a calculated column. */
  formula?: string;
}

export interface Dataset {
  id: number;
  organisation: number;
  name: string;
  columns: DatasetColumn[];
  rows: unknown[][];
  /** Columns whose values only some may see. */
  confidential: string[];
}

/**
 * These three helpers mark a column as valid; a calculated one spreads the result and adds its
 * formula. 毛利率 is such a column, so a sales row has eight cells for nine columns.
 */
const text = (name: string): DatasetColumn => ({ name, data_type: 3, valid: true });
const number = (name: string): DatasetColumn => ({ name, data_type: 2, valid: true });
const date = (name: string): DatasetColumn => ({ name, data_type: 1, valid: true });

/**
 * The order matters: sales lowers the base quantity by 8 for each place further down.
 */
const REGIONS: Record<string, string[]> = {
  华东大区: ['上海', '杭州', '南京', '苏州'],
  华南大区: ['广州', '深圳', '厦门'],
  西南大区: ['成都', '重庆', '昆明'],
  华北大区: ['北京', '天津', '济南'],
  华中大区: ['武汉', '长沙'],
};
const PRODUCTS: Record<string, [name: string, price: number][]> = {
  智能仪表: [
    ['流量计', 1280],
    ['压力表', 460],
  ],
  工业网关: [
    ['边缘网关', 3600],
    ['协议转换器', 980],
  ],
  传感器: [
    ['温度传感器', 210],
    ['振动传感器', 690],
  ],
};

/**
 * Reads the date in UTC, which is why monthsBefore builds its dates with Date.UTC. Local midnight
 * east of Greenwich would come out as the day before.
 */
const day = (value: Date) => value.toISOString().slice(0, 10);

/** The first days of the last `count` months, oldest first. */
const monthsBefore = (now: Date, count: number) =>
  Array.from({ length: count }, (_, month) =>
    day(new Date(Date.UTC(now.getFullYear(), now.getMonth() - count + month + 1, 1))),
  );

/**
 * Yields 15 cities × 6 products × 24 months = 2160 rows.
 */
function sales(now: Date): unknown[][] {
  // Each row draws twice, first for the quantity and then for the cost. A further call would shift
  // the values of all later rows.
  const random = repeatable(13);
  const months = monthsBefore(now, 24);
  return Object.entries(REGIONS).flatMap(([region, cities], regionPlace) =>
    cities.flatMap((city) =>
      Object.entries(PRODUCTS).flatMap(([line, products]) =>
        products.flatMap(([product, price]) =>
          months.map((month, position) => {
            // A wave of twelve months: 1.25 at position 3, 0.75 at position 9. It follows the
            // place in the window, not the calendar month.
            const season = 1 + 0.25 * Math.sin((position / 12) * 2 * Math.PI);
            // The base falls from 60 in the first region to 28 in the fifth, and a ninth region
            // would make it negative. Growth adds a sixtieth per month, and the draw varies the
            // result by up to 30 percent either way.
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

function stock(now: Date): unknown[][] {
  const random = repeatable(29);
  const today = day(now);
  return ['昆明中心仓', '上海前置仓', '广州前置仓'].flatMap((warehouse) =>
    Object.entries(PRODUCTS).flatMap(([line, products]) =>
      products.map(([product]) => {
        // The safety level lies between 200 and 500. It is drawn first because the stock is a
        // share of it, from half to double, so some products fall below their level.
        const safe = 200 + Math.round(random() * 300);
        return [today, warehouse, line, product, Math.round(safe * (0.5 + random() * 1.5)), safe];
      }),
    ),
  );
}

/**
 * Later shops are smaller: the base of visitors falls by 130 a shop, from 900 to 510, and that of
 * revenue from 320,000 to 200,000.
 */
function shops(now: Date): unknown[][] {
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

export const createDatasets = (now: Date): Dataset[] => [
  {
    id: 501,
    organisation: 1,
    name: '销售明细',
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
    rows: sales(now),
    confidential: ['成本'],
  },
  {
    id: 502,
    organisation: 1,
    name: '库存快照',
    columns: [date('日期'), text('仓库'), text('产品线'), text('产品'), number('库存'), number('安全库存')],
    rows: stock(now),
    confidential: [],
  },
  {
    id: 503,
    organisation: 2,
    name: '门店月报',
    columns: [date('月份'), text('门店'), number('客流'), number('销售额')],
    rows: shops(now),
    confidential: [],
  },
];
