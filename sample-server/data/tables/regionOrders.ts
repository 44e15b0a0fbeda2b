import { repeatable } from '../../random';
import { type Cell, code, date, dayText, number, type SampleTable, text } from '../../store/tables';

const REGIONS = [
  'Ashland',
  'Brookmere',
  'Calder',
  'Dunmore',
  'Eastvale',
  'Fenwick',
  'Glenloch',
  'Harrow',
  'Inverdale',
  'Juniper',
  'Kestrel',
  'Lowmoor',
  'Marlow',
  'Northam',
  'Oakhurst',
  'Pembury',
  'Quarry',
  'Ravenhill',
  'Stonebridge',
  'Thornley',
];
/** Every region has fifty cities: one of its two beginnings with one of these. */
const CITY_ENDS = 'borne bury by cliff combe dale den field ford gate ham hurst ley mouth ness port stead ton wick wold'
  .split(' ')
  .concat('bridge', 'cross', 'haven', 'minster', 'well');
const PRODUCTS = [
  'Paper',
  'Pens',
  'Folders',
  'Chairs',
  'Desks',
  'Shelves',
  'Screens',
  'Keyboards',
  'Printers',
  'Lamps',
];
const CHANNELS = ['Shop', 'Web', 'Phone', 'Partner'];
const CARRIERS = ['Road', 'Rail', 'Air'];
const SELLERS = ['A. Moss', 'B. Vale', 'C. Reed', 'D. Hart', 'E. Lane', 'F. Wood', 'G. Stone'];

const cityOf = (region: string, place: number) =>
  region.slice(0, 3 + Math.floor(place / CITY_ENDS.length)) + CITY_ENDS[place % CITY_ENDS.length]!;

function* regionOrders(now: Date): Generator<Cell[]> {
  const next = repeatable(107);
  const below = (count: number) => Math.floor(next() * count);
  const days = Array.from({ length: 731 }, (_, age) => dayText(now, -age));
  for (let order = 1; order <= 100_000; order++) {
    const region = REGIONS[below(REGIONS.length)]!;
    const product = below(PRODUCTS.length);
    const quantity = 1 + below(20);
    const price = 5 + product * 12 + below(10);
    const discount = below(4) * 5;
    const amount = Math.round(quantity * price * (100 - discount)) / 100;
    const age = below(725) + 6;
    const shipping = 4 + below(12);
    yield [
      region,
      cityOf(region, below(50)),
      PRODUCTS[product]!,
      quantity,
      amount,
      order,
      days[age]!,
      days[age - 1 - below(5)]!,
      `Customer ${1 + below(4000)}`,
      CHANNELS[below(CHANNELS.length)]!,
      SELLERS[below(SELLERS.length)]!,
      CARRIERS[below(CARRIERS.length)]!,
      price,
      discount,
      Math.round(amount * 62) / 100,
      Math.round(amount * 20) / 100,
      shipping,
      Math.round(quantity * (product + 1) * 30) / 100,
      1 + below(5),
      below(25) === 0 ? 1 : 0,
    ];
  }
}

/** Large enough that a report over it must not build every row. */
export const regionOrderTable: SampleTable = {
  id: 107,
  name: 'orders',
  folder: '练习',
  columns: [
    text('region'),
    text('city'),
    text('product'),
    number('quantity'),
    number('amount'),
    code('order'),
    date('ordered'),
    date('delivered'),
    text('customer'),
    text('channel'),
    text('seller'),
    text('carrier'),
    number('price'),
    number('discount'),
    number('cost'),
    number('tax'),
    number('shipping'),
    number('weight'),
    code('rating'),
    code('returned'),
  ],
  rows: regionOrders,
};
