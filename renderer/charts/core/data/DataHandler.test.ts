/*
 * Runs `DataHandler` from saved fields and raw rows to the grouped frame `df` and its shown form
 * `formatDf`, and checks what filters, selectors, drilling, calculations and masks do on the way.
 * `load` builds a handler and runs it once; a test then changes a filter, a choice or a level, and
 * may update again with null in place of the fields to keep those already bound. Results for the
 * large set of orders are worked out a second time by `totals`, those for small tables are written
 * by hand. The orders are shared by the tests, so no test may change them.
 */
import { expect, test, vi } from 'vitest';
import type { BoundField, SavedField } from '../../contracts';
import { chartshow } from '../base/chartshow';
import { DataHandler, type DataOwner } from './DataHandler';
import { SELECTALLVALUE } from './selectors';
import { type FormulaColumns, getFormulaColumns } from './weightedMean';

// Expected column names such as sales(求和) are Chinese texts.
chartshow.setLang('zh');

interface Order {
  region: string;
  city: string;
  month: string;
  product: string;
  sales: number | null;
  cost: number;
}

/**
 * No city stands in two regions, so a filter on the city settles the region too, and expected rows
 * can be picked by city alone. There are seven pairs of region and city.
 */
const regions = { 华北: ['北京', '天津'], 华东: ['上海', '杭州', '南京'], 华南: ['广州', '深圳'] };
/**
 * One name holds a comma and begins with another name, so keys joined with commas or a match by
 * prefix would mix up their groups.
 */
const products = ['笔, 红', '笔', '本子', '尺子'];

/**
 * Each throw moves the seed on, so one more throw, or another order of throws, gives other data
 * from there on.
 */
let seed = 1;
/** Looks random, and is the same in every run. */
function dice(sides: number): number {
  // The product stays below 2^53 and is therefore exact. The first throw turns 1 into 48271, and
  // 48271 % 3 is 1, so the first order belongs to the second region, 华东.
  seed = (seed * 48271) % 2147483647;
  return seed % sides;
}
const oneOf = <Value>(values: readonly Value[]): Value => values[dice(values.length)]!;

/**
 * About one order in 17 has no sales. The others have at least 0.1, never 0, so a plain truth
 * check on `sales` tells the two kinds apart.
 */
const orders = Array.from({ length: 5000 }, (): Order => {
  const region = oneOf(Object.keys(regions) as (keyof typeof regions)[]);
  return {
    region,
    city: oneOf(regions[region]),
    month: `2024-${String(dice(12) + 1).padStart(2, '0')}-01`,
    product: oneOf(products),
    sales: dice(17) === 0 ? null : dice(1000) + 0.1,
    cost: dice(700),
  };
});

const names = ['region', 'city', 'month', 'product', 'sales', 'cost'] as const;
/**
 * Values follow the order of `names`, as a reply names its columns once and sends rows without
 * keys.
 */
const reply = { columns: [...names], data: orders.map((order) => names.map((name) => order[name])) };

function load(
  fields: { dimensions?: SavedField[]; measures?: SavedField[] },
  owner: Partial<DataOwner['definitions']> & { formulas?: FormulaColumns } = {},
  data: unknown = reply,
) {
  // The formulas belong to the owner of the handler and the rest to its definitions, so they are
  // parted here.
  const { formulas, ...definitions } = owner;
  const handler = new DataHandler({ definitions: { type: 'Bar', ...definitions }, $formulaColumns: formulas });
  // The fields are copied, so nothing the handler writes into them can reach the objects of a
  // test. The rows are handed over as they are, and `reply` is the same object in many tests.
  handler.updateData(structuredClone(fields), data);
  return handler;
}

/** Groups and adds up in the plainest way. */
function totals(rows: Order[], keys: (keyof Order)[], measure: 'sales' | 'cost' = 'sales') {
  // A map keeps the order in which keys were first set, so groups come out in the order of their
  // first rows.
  const groups = new Map<string, unknown[]>();
  for (const order of rows) {
    const key = keys.map((name) => order[name]);
    // A group starts at 0 and a missing value adds 0, so a group without a single value still gets
    // a sum.
    const group = groups.get(JSON.stringify(key)) ?? [...key, 0];
    group[keys.length] = (group[keys.length] as number) + (order[measure] ?? 0);
    groups.set(JSON.stringify(key), group);
  }
  // Adding numbers that end in .1 gathers errors, as 0.1 + 0.2 gives 0.30000000000000004. Rounding
  // to six decimals takes them off, and the tests can compare exactly.
  return [...groups.values()].map((group) => [...group.slice(0, -1), Math.round((group.at(-1) as number) * 1e6) / 1e6]);
}

test('a field that was dragged has its type as a text', () => {
  const day = { name: 'at', usage: 'filter', type: '1' } as unknown as SavedField;
  const data = {
    columns: ['at', 'sales'],
    data: ['01 08:00', '01 09:00', '02 08:00'].map((at) => [`2026-04-${at}`, 1]),
  };
  // The field becomes a selector that starts at its first day, 1 April, which holds two of the
  // three rows. Compared as plain texts, the first moment would match a single row.
  expect(load({ dimensions: [day], measures: ['sales'] }, {}, data).df?.$data).toEqual([[2]]);
});

test('a dimension leads down the levels that its designer gave it', () => {
  const [region, city] = [{ name: 'region' }, { name: 'city' }];
  // The first entry lists just itself as a level, which is no way down, so it ends without
  // `drill`. The second has no name of its own and takes that of its first level.
  const saved: object[] = [
    { name: 'product', fieldRole: 'dimension', drills: [{ name: 'product', sort: 1 }] },
    { fieldRole: 'drill', drills: [region, city] },
  ];
  const { bindDimensions, renderIndexs } = load({ dimensions: saved as SavedField[], measures: ['sales'] });
  expect(bindDimensions).toMatchObject([{ name: 'product' }, { name: 'region', drill: [region, city] }]);
  expect(renderIndexs).toMatchObject([{ name: 'product' }, region]);
  expect(bindDimensions[0]!.drill).toBeUndefined();
});

test('a dimension that shows months has one group for each, and leads down to its days', () => {
  const shown = (dateFormat: string) => ({ field: 'at', name: 'at', type: 1 as const, format: { dateFormat } });
  // Three values fall in April 2026: the day written with an offset, the plain day and the
  // timestamp, as `Date.UTC` counts months from 0. In UTC the one with +14:00 would still be 31
  // March, so the date counts as it is written.
  const dates = ['2026-03-01 09:00:00', '2026-04-01T05:00:00+14:00', '2026-04-01', '2025-03-07'];
  const data = { columns: ['at', 'sales'], data: [...dates, Date.UTC(2026, 3, 1, 8)].map((at) => [at, 1]) };
  const months = load({ dimensions: [{ ...shown('yyyy年M月'), sort: 'asc' }], measures: ['sales'] }, {}, data);
  expect(months.df?.$data).toEqual([
    ['2025-03', 1],
    ['2026-03', 1],
    ['2026-04', 3],
  ]);
  expect(months.getFormatDataByColumn('at')).toEqual(['2025年3月', '2026年3月', '2026年4月']);
  // March 2025 and March 2026 both read 3月 but remain two groups, because the year stays in the
  // key behind the shown text.
  expect(load({ dimensions: [shown('M月')], measures: ['sales'] }, {}, data).df?.size).toBe(3);
  expect(load({ dimensions: [shown('yyyy-MM-dd HH:mm')], measures: ['sales'] }, {}, data).df?.size).toBe(5);

  // Both levels stand on the same field and differ in their format, so a level can't be told by
  // its field name; they carry a `uuid` each.
  const drill = [
    { ...shown('yyyy'), uuid: 'year' },
    { ...shown('yyyy-MM'), uuid: 'month' },
  ] as BoundField[];
  // The value 2026 stands for the whole year here. It keeps four of the five rows, and the one
  // from March 2025 drops out.
  const years = load({ dimensions: [{ ...drill[0]!, drill }], measures: ['sales'] }, {}, data);
  years.drillDown({ name: 'at', value: '2026' });
  expect(years.df?.$data).toEqual([
    ['2026-03', 1],
    ['2026-04', 3],
  ]);
});

test.each([
  ['yyyy-q', ['2026-1'], ['2026-01,2026-02,2026-03', 7]],
  ['yyyy-MM-dd HH', ['2026-01-05 08', '2026-02-07 08'], ['2026-01-05 08:00,2026-01-05 08:59', 3]],
  ['yyyy-MM-dd HH:mm', ['2026-01-05 08:10', '2026-01-05 08:40', '2026-02-07 08:00'], ['2026-01-05 08:10', 1]],
])('moments stand together in the period that %s writes', (date, shown, first) => {
  // The orders that `load` brings have no column `at`. The update that follows delivers the
  // moments and keeps the binding.
  const handler = load({ dimensions: [{ field: 'at', type: 1, format: { date } }], measures: ['v'] });
  const moments = ['2026-01-05 08:10:20', '2026-01-05 08:40:00', '2026-02-07 08:00:00'];
  // The values 1, 2 and 4 make a sum tell which rows it holds: 7 is all three in the first
  // quarter, 3 the two within eight o'clock, 1 the first alone. The key names what the period
  // spans: the months of a quarter, the first and last minute of an hour.
  handler.updateData(null, { columns: ['at', 'v'], data: moments.map((at, place) => [at, 2 ** place]) });
  expect([handler.getFormatDataByColumn('at'), handler.df!.$data[0]]).toEqual([shown, first]);
});

test.each([
  ['yyyy', [2025, 2026], 2026, '2026'],
  ['yyyy-MM', [202512, 202603], '2026-03', '2026-03'],
  ['yyyy/MM/dd', [20251231, 20260315], '2026-03', '2026/03/15'],
])('dates stored as numbers show as %s, and are found by the controls of a dashboard', (date, days, value, shown) => {
  const handler = load({ dimensions: [{ field: 'day', type: 1, format: { date } }], measures: ['v'] });
  // The control may give a number or a text, and a wider period than the column stores: 2026-03
  // finds the day 20260315. The format of the field then decides how the remaining row is shown.
  handler.setFilterParams([{ name: 'day', value, data_type: 1, search_type: 1 }]);
  handler.updateData(null, { columns: ['day', 'v'], data: days.map((day) => [day, 1]) });
  expect(handler.formatDf!.$data).toEqual([[shown, 1]]);
});

test('rows are grouped and summed in the order in which groups come', () => {
  const handler = load({ dimensions: ['region', 'product'], measures: ['sales'] });
  expect(handler.df?.$columns).toEqual(['region', 'product', 'sales']);
  expect(handler.df?.$data).toEqual(totals(orders, ['region', 'product']));
  expect(handler.error).toBeNull();
});

test('one field bound as a sum and as a count has two columns', () => {
  const handler = load({ dimensions: ['region'], measures: [{ field: 'sales' }, { field: 'sales', aggregate: 2 }] });
  // Both columns come from the same field name, so they are asked for by `uuid`.
  const [sum, count] = handler.bindMeasures.map(({ uuid }) => handler.getDataByColumn(uuid));
  const counts = totals(orders, ['region']).map(
    ([region]) => orders.filter((order) => order.region === region && order.sales).length,
  );
  expect(sum).toEqual(totals(orders, ['region']).map(([, total]) => total));
  expect(count).toEqual(counts);
  // A name and a code of aggregation together also point to one column; code 2 is the count.
  expect(handler.depthGetDataByColumn('sales', 2)).toEqual(counts);
  expect(handler.bindMeasures.map(({ uuid }) => handler.renames[uuid])).toEqual(['sales(求和)', 'sales(计数)']);

  // A share is still a sum underneath, but its name says the calculation instead of the
  // aggregation.
  const share = { field: 'sales', advancedCalculation: { calculateType: 4 } };
  const beside = load({ dimensions: ['region'], measures: [{ field: 'sales' }, share] });
  expect(beside.bindMeasures.map(({ uuid }) => beside.renames[uuid])).toEqual(['sales(求和)', 'sales(占比)']);
});

test('the column of a file says what it counts or computes, unless its author has named it', () => {
  const labels = [
    { field: 'sales' },
    { field: 'sales', aggregate: 'count' },
    { field: 'sales', advancedCalculation: { calculateType: 4 } },
    { field: 'sales', aggregate: 'count', format: { newName: 'Orders' } },
  ].map((measure) => {
    const handler = load({ dimensions: ['region'], measures: [measure] });
    return handler.fileLabel(handler.bindMeasures[0]!.uuid);
  });
  // A plain sum bears the bare name of its field, a count or a share adds itself in brackets, and
  // a name given by the author replaces both parts.
  expect(labels).toEqual(['sales', 'sales(计数)', 'sales(占比)', 'Orders']);
});

test('filters look at single rows or at sums, by their aggregation, and are not drawn', () => {
  // Some conditions leave it to their field how values are read.
  const atLeast = (value: number) => [{ logic: 1, params: [{ type: 4, value }] }];
  const handler = load({
    dimensions: ['region', 'city'],
    measures: [
      'sales',
      { name: 'cost', type: 2, usage: 'filter', conditions: atLeast(350) },
      { name: 'sales', usage: 'filter', aggregate: 'sum', conditions: atLeast(180_000) },
      { name: 'cost', usage: 'tooltip', aggregate: 'max' },
    ],
  });
  const expensive = orders.filter(({ cost }) => cost >= 350);
  const expected = totals(expensive, ['region', 'city']).filter(([, , total]) => (total as number) >= 180_000);
  // The limit must drop some of the seven cities and keep others, otherwise the comparison below
  // would prove nothing about the filter on sums.
  expect(expected.length).toBeGreaterThan(0);
  expect(expected.length).toBeLessThan(7);
  expect(handler.df?.$data).toEqual(expected);
  const highest = expected.map(([, city]) =>
    Math.max(...expensive.filter((order) => order.city === city).map(({ cost }) => cost)),
  );
  expect(handler.depthGetDataByColumn('cost', 4)).toEqual(highest);
  // Region, city and sales remain. The tooltip has a column in the frame, as read above, but
  // neither it nor the filters get into the table.
  expect(handler.getTableData().columns).toHaveLength(3);
});

test('values of the dashboard filters are alternatives, and each widget on a reply has its own', () => {
  // Both handlers work on the same `reply` object. The first one narrows it to 广州, and the second
  // must still find the rows of 北京 and 上海 in it.
  const other = new DataHandler({ definitions: { type: 'Bar' } });
  other.setFilterParams([{ name: 'city', value: ['广州'], data_type: 3 }]);
  other.updateData({ dimensions: ['city'], measures: ['sales'] }, reply);
  expect(other.df?.$data.map(([city]) => city)).toEqual(['广州']);
  const handler = new DataHandler({ definitions: { type: 'Bar' } });
  // Values within one filter are alternatives, while the two filters must both hold. A month such
  // as 2024-02 also finds the day 2024-02-01.
  handler.setFilterParams([
    { name: 'city', value: ['北京', '上海'], data_type: 3 },
    { name: 'month', value: '2024-02', data_type: 1 },
  ]);
  handler.updateData({ dimensions: ['city'], measures: ['sales'] }, reply);
  expect(handler.df?.$data).toEqual(
    totals(
      orders.filter(({ city, month }) => ['北京', '上海'].includes(city) && month === '2024-02-01'),
      ['city'],
    ),
  );
});

test('sorting by an inner dimension and by a measure gives different orders', () => {
  // As the expectations below show, 0 leaves a field unsorted, 1 sorts it upwards and 2 downwards.
  const sorted = (region: number, product: number, sales: number) =>
    load({
      dimensions: [
        { name: 'region', sort: region },
        { name: 'product', sort: product },
      ],
      measures: [{ name: 'sales', sort: sales }],
    }).df!.$data.map(([first, second]) => `${first} ${second}`);
  const groups = totals(orders, ['region', 'product']) as [string, string, number][];
  // Regions in the order of their first rows, which is how they stand while nothing sorts them.
  const order = [...new Set(groups.map(([region]) => region))];

  // Products go by their pronunciation within a region. The sort of the measure has no say here,
  // because a sorted dimension goes before it.
  expect(sorted(0, 1, 2)).toEqual(
    order.flatMap((region) => ['本子', '笔', '笔, 红', '尺子'].map((product) => `${region} ${product}`)),
  );
  const bySales = (region: string) =>
    groups.filter((group) => group[0] === region).sort((left, right) => right[2] - left[2]);
  // With the inner dimension unsorted, the measure orders the rows inside a region, and the
  // regions keep their own order.
  expect(sorted(2, 0, 2)).toEqual(
    ['华南', '华东', '华北'].flatMap((region) => bySales(region).map((group) => `${group[0]} ${group[1]}`)),
  );
  const total = (region: string) =>
    groups.filter((group) => group[0] === region).reduce((sum, group) => sum + group[2], 0);
  // When just the measure is sorted, regions follow their totals and not their single best row.
  // This sorts `order` itself, so it has to be the last use of it.
  expect([...new Set(sorted(0, 0, 1).map((row) => row.split(' ')[0]))]).toEqual(
    order.sort((left, right) => total(left) - total(right)),
  );
});

/**
 * Region and city have the usage of a filter and act as selectors; the month is the one dimension
 * that is drawn.
 */
const selectable = (extra: Partial<BoundField> = {}) => ({
  dimensions: [
    'month',
    { name: 'region', usage: 'filter' as const, ...extra },
    { name: 'city', usage: 'filter' as const },
  ],
  measures: ['sales'],
});
const inForce = (handler: DataHandler) => handler.filterContext.selectorConditions.map(({ value }) => value);

test('selectors start at their first values, and a choice is kept over a refresh until a reset', () => {
  const handler = load(selectable());
  const { region, city } = orders[0]!;
  const shown = (chosen: unknown[]) =>
    totals(
      orders.filter((order) => chosen.includes(order.city)),
      ['month'],
    );
  // The first order gives both values: its region is the first on offer, and its city is the first
  // within that region.
  expect(inForce(handler)).toEqual([region, city]);
  expect(handler.df?.$data).toEqual(shown([city]));
  // One row for each pair of region and city: the choice in force does not narrow what the
  // selectors can offer.
  expect(handler.selectDf?.size).toBe(7);

  handler.updateBySelector([
    { name: 'region', type: 3, value: '华南' },
    { name: 'city', type: 3, value: '深圳' },
  ]);
  expect(handler.df?.$data).toEqual(shown(['深圳']));
  // These are the raw rows behind the drawing, with their full set of columns and not grouped.
  expect(handler.drawnRows).toEqual({ ...reply, data: reply.data.filter(([, city]) => city === '深圳') });
  // The mode is set before the update that it is meant for. A refresh keeps the choice of the
  // user, a reset goes back to the first values.
  handler.setTriggerMode('refresh');
  handler.updateData(null, reply);
  expect([inForce(handler), handler.df?.$data]).toEqual([['华南', '深圳'], shown(['深圳'])]);
  handler.setTriggerMode('reset');
  handler.updateData(null, reply);
  expect(inForce(handler)).toEqual([region, city]);
});

test('a selector takes its default, then all values, and later ones only what is left', () => {
  const allShow = { format: { selectorFormat: { allShow: 1 } } };
  expect(inForce(load(selectable({ ...allShow, default: '华东' })))[0]).toBe('华东');
  // A default that the data no longer has counts as none, and `allShow` then puts the value for
  // everything in force. Without it the selector would take its first value.
  expect(inForce(load(selectable({ ...allShow, default: 'gone' })))[0]).toBe(SELECTALLVALUE);
  const handler = load(selectable());
  // 广州 is no city of 华东, so the second selector drops it for one that the first still offers.
  // Twelve months remain, which shows that the chart did not end up empty.
  handler.updateBySelector([
    { name: 'region', value: '华东' },
    { name: 'city', value: '广州' },
  ]);
  expect(regions.华东).toContain(inForce(handler)[1]);
  expect(handler.df?.size).toBe(12);
});

test('drilling goes from a shown value to the level below, within the same filters, and back', () => {
  const levels = [
    { name: 'region', format: { addSuffix: '区' } },
    { name: 'city' },
    { name: 'product' },
  ] as BoundField[];
  const handler = load({
    dimensions: [{ name: 'region', drill: levels }],
    measures: [
      'sales',
      { name: 'cost', usage: 'filter', conditions: [{ params: [{ type: 5, value: 100, data_type: 2 }] }] },
    ],
  });
  const cheap = orders.filter(({ cost }) => cost < 100);
  expect(handler.df?.$data).toEqual(totals(cheap, ['region']));
  // The click brings the text on the screen, 华东区, and the suffix has to be led back to the stored
  // 华东. There is another level below the cities, so nothing is returned.
  expect(handler.drillDown({ name: 'region', value: '华东区' })).toBeUndefined();
  expect(handler.df?.$data).toEqual(
    totals(
      cheap.filter(({ region }) => region === '华东'),
      ['city'],
    ),
  );
  expect(handler.renderIndexs.map(({ name }) => name)).toEqual(['city']);
  // The products are the last level, which the answer tells. The filter on the cost goes on
  // working at every level.
  expect(handler.drillDown({ name: 'city', value: '杭州' })).toBe('bottom');
  expect(handler.df?.$data).toEqual(
    totals(
      cheap.filter(({ city }) => city === '杭州'),
      ['product'],
    ),
  );
  // A click on the last level answers the same and adds no step, so two steps up are enough to
  // reach the regions.
  expect(handler.drillDown({ name: 'product', value: '笔' })).toBe('bottom');
  expect(handler.drillUp()).toBeUndefined();
  handler.drillUp();
  expect(handler.df?.$data).toEqual(totals(cheap, ['region']));
  expect(handler.isEqual('region', '华北', true)).toBe(true);
});

test('the earliest date is none that was left empty', () => {
  // An empty text sorts before any date, so a plain minimum would return it for 甲. For 乙, which
  // has nothing else, the answer is null and not the empty text.
  const rows = [
    ['甲', '2025-03-01'],
    ['甲', ''],
    ['甲', '2025-01-05'],
    ['乙', ''],
  ];
  const first = { name: '日期', type: 1, aggregate: 'min' } as const;
  const handler = load({ dimensions: ['客户'], measures: [first] }, {}, { columns: ['客户', '日期'], data: rows });
  expect(handler.df?.$data).toEqual([
    ['甲', '2025-01-05'],
    ['乙', null],
  ]);
});

test('shares within each column of a table stay such on the level below', () => {
  // Within January the first day has 10 and 30, which makes 25 and 75 percent, and the second has
  // 20 and 20. Measured against the whole month, the first 10 would be 12.5 percent.
  const rows = [
    ['北', '一月', '1日', 10],
    ['南', '一月', '1日', 30],
    ['北', '一月', '2日', 20],
    ['南', '一月', '2日', 20],
    ['北', '二月', '3日', 5],
  ];
  const month = { name: '月份', uuid: '月份', axis: 2 } as BoundField;
  const share = { calculateType: 4 as const, detailConfig: { sortType: 1 } };
  const handler = load(
    {
      dimensions: [
        { name: '大区', axis: 1 },
        { ...month, drill: [month, { name: '日期', uuid: '日期' }] },
      ],
      measures: [{ name: '金额', type: 2, advancedCalculation: share }],
    },
    {},
    { columns: ['大区', '月份', '日期', '金额'], data: rows },
  );
  handler.drillDown({ name: '月份', value: '一月' });
  expect(handler.df?.column('金额')?.$data).toEqual([25, 75, 50, 50]);
});

test('a bar without a name leads to its own rows', () => {
  const levels = [{ name: 'region' }, { name: 'city' }] as BoundField[];
  const data = {
    columns: ['region', 'city', 'sales'],
    data: [
      ['华东', '杭州', 1],
      [null, '海外', 2],
      ['', '网上', 4],
    ],
  };
  const handler = load({ dimensions: [{ name: 'region', drill: levels }], measures: ['sales'] }, {}, data);
  // Null and the empty text look the same on an axis, so the nameless bar holds both rows, and
  // both must be found below it.
  handler.drillDown({ name: 'region', value: '' });
  expect(handler.df?.$data).toEqual([
    ['海外', 2],
    ['网上', 4],
  ]);
});

test('a refresh leaves users at the level that they have drilled to, as long as it has rows', () => {
  const levels = ['region', 'city', 'product'].map((name) => ({ name })) as BoundField[];
  const handler = load({ dimensions: [{ name: 'region', drill: levels }], measures: ['sales'] });
  // Two steps lead from the regions through 华东 and 杭州 to the products.
  const drill = () => {
    handler.drillDown({ name: 'region', value: '华东' });
    // As a table names it: by its header, with the field beside.
    handler.drillDown({ name: '城市', realname: 'city', value: '杭州' });
    return handler.renderIndexs[0]!.name;
  };
  const refresh = (rows: Order[]) => {
    handler.updateData(null, { columns: [...names], data: rows.map((order) => names.map((name) => order[name])) });
    return handler.df?.$data;
  };
  expect(drill()).toBe('product');
  // The later half of the orders still has rows for 杭州, so both steps stay in force.
  const later = orders.slice(2500);
  expect(refresh(later)).toEqual(
    totals(
      later.filter(({ city }) => city === '杭州'),
      ['product'],
    ),
  );
  // Without 杭州 the last step would leave an empty chart. It is taken back alone, and the cities of
  // 华东 show instead of the top level.
  const elsewhere = orders.filter(({ city }) => city !== '杭州');
  expect(refresh(elsewhere)).toEqual(
    totals(
      elsewhere.filter(({ region }) => region === '华东'),
      ['city'],
    ),
  );
  // A reset forgets the steps even though the rows would allow them.
  handler.setTriggerMode('reset');
  expect([refresh(orders), handler.drillDepths]).toEqual([totals(orders, ['region']), []]);
});

test('a field is found by the column that it stands for, whatever its author calls it', () => {
  const data = {
    columns: ['city', 'city_2', 'sales'],
    data: [
      ['a', 3, 10],
      ['a', 4, 20],
      ['b', 5, 30],
    ],
  };
  const cheap = [{ params: [{ type: 5, value: 5, data_type: 2 as const }] }];
  // Names and columns cross on purpose: the measure called city reads `city_2`, and the filter
  // called sales does too. The filter keeps 3 and 4, hence the sums 7 and 30; read by its name, it
  // would compare 10, 20 and 30 with 5 and drop all the rows.
  const measures: SavedField[] = [
    { name: 'city', field: 'city_2' },
    { name: 'Turnover', field: 'sales', format: { newName: 'Revenue' } },
    { name: 'sales', field: 'city_2', usage: 'filter' as const, conditions: cheap },
  ];
  const handler = load({ dimensions: [{ name: 'Town', field: 'city' }], measures }, {}, data);
  expect(handler.df?.$data).toEqual([['a', 7, 30]]);
  // The new name from the format goes before the name of the field.
  expect(Object.values(handler.renames)).toEqual(expect.arrayContaining(['Town', 'city', 'Revenue']));
});

test('two dimensions are drilled each on its own', () => {
  const drill = (...names: string[]) => ({ name: names[0], drill: names.map((name) => ({ name })) as BoundField[] });
  const handler = load({ dimensions: [drill('region', 'city'), drill('product', 'month')], measures: ['sales'] });
  // The name of the clicked field decides which of the two dimensions goes down, so they can be
  // taken in either order.
  handler.drillDown({ name: 'product', value: '笔, 红' });
  handler.drillDown({ name: 'region', value: '华南' });
  const rows = orders.filter(({ region, product }) => region === '华南' && product === '笔, 红');
  expect(handler.df?.$data).toEqual(totals(rows, ['city', 'month']));
  // A step up undoes the latest step, here the one on the region. The product stays chosen and its
  // dimension stays at the months.
  handler.drillUp();
  expect(handler.df?.$data).toEqual(
    totals(
      orders.filter(({ product }) => product === '笔, 红'),
      ['region', 'month'],
    ),
  );
  // A name that is not bound leads nowhere and raises no error.
  expect(handler.drillDown({ name: 'unknown', value: 1 })).toBeUndefined();
});

test('a card counts the one order it shows, and leaves its amount as it is', () => {
  const one = { columns: ['sales'], data: [[12.5]] };
  const card = load({ measures: [{ name: 'sales', aggregate: 'count' }, 'sales'] }, {}, one);
  // The count of a single row is 1, not the 12.5 that stands in it, and the amount beside it is
  // unchanged.
  expect(card.df?.$data).toEqual([[1, 12.5]]);
  // Without a dimension the rows form one group, so the frame has a single row.
  const all = load({
    measures: [
      { name: 'sales', aggregate: 'max' },
      { name: 'product', aggregate: 'dcount' },
    ],
  });
  expect(all.df?.$data).toEqual([[Math.max(...orders.map(({ sales }) => sales ?? 0)), 4]]);
});

test('details stay rows until somebody chooses an aggregation, whatever filters them', () => {
  // These conditions carry aggregations, yet nobody chose them for the table. They work on single
  // rows, and the details are not grouped because of them.
  const conditions = [{ params: [{ type: 3, value: 690, data_type: 2 as const }] }];
  const filters = [
    {
      name: 'city',
      aggregate: 'head',
      usage: 'filter' as const,
      conditions: [{ params: [{ type: 1, value: '北京', data_type: 3 as const }] }],
    },
    { name: 'cost', aggregate: 'sum', usage: 'filter' as const, conditions },
  ];
  const handler = load({ measures: ['city', 'sales', ...filters] }, { type: 'BaseTable', noDefaultAgg: true });
  expect(handler.getTableData().data).toEqual(
    orders.filter(({ city, cost }) => city === '北京' && cost > 690).map(({ city, sales }) => [city, sales]),
  );
  // `aggregateConfigured` marks an aggregation that somebody picked, which turns the table into
  // one of groups. The city beside it has none and shows the first value of its group.
  const chosen = { name: 'cost', aggregate: 'max', aggregateConfigured: true };
  const summary = load(
    { dimensions: ['region'], measures: ['city', chosen] },
    { type: 'BaseTable', noDefaultAgg: true },
  );
  expect(summary.getTableData().data[0]).toEqual([
    orders[0]!.region,
    orders[0]!.city,
    Math.max(...orders.filter(({ region }) => region === orders[0]!.region).map(({ cost }) => cost)),
  ]);
});

test('a weighted mean weighs the columns of its formula', () => {
  const data = {
    columns: ['team', 'margin', 'profit', 'net sales'],
    data: [
      ['a', 0.5, 5, 10],
      ['a', 0.1, '9.00', '90.00'],
      ['b', 0, 0, 0],
    ],
  };
  // The column name with a space stands in backquotes within the formula.
  const formulas = getFormulaColumns([{ name: 'margin', formula: 'profit / `net sales`' }, { name: 'profit' }]);
  const measures = [{ name: 'margin', aggregate: 'weightMean' }];
  // Team a gets (5 + 9) / (10 + 90) = 0.14, while the plain mean of its margins would be 0.3. The
  // amounts delivered as texts count as numbers. Team b would divide by 0 and has no value.
  expect(load({ dimensions: ['team'], measures }, { formulas }, data).df?.$data).toEqual([
    ['a', 0.14],
    ['b', null],
  ]);
  expect(load({ measures }, { formulas }, data).df?.$data).toEqual([[0.14]]);
});

test('a count is a number, whatever is counted', () => {
  const counted = (field: string, type: 1 | 3) => ({ field, name: field, type, aggregate: 'count' });
  // The date format fits the field but not the count of it. Applied to 5000, it would write a day;
  // the unit and the decimals make it 5.0千.
  const format = { date: 'yyyy-MM-dd', multiplying: 1, decimal: 1 };
  const measures = [counted('month', 1), counted('city', 3)].map((measure) => ({ ...measure, format }));
  expect(load({ measures }).formatDf?.$data).toEqual([['5.0千', '5.0千']]);
});

test('shares are drawn as numbers and shown with their unit, running totals in the order of the rows', () => {
  const measure = (calculateType: number, detailConfig = {}) => ({
    name: 'sales',
    type: 2 as const,
    format: { multiplying: 2, decimal: 1 },
    advancedCalculation: { calculateType, detailConfig },
  });
  const handler = load({ dimensions: [{ name: 'month', sort: 2 }], measures: [measure(4), measure(5)] });
  // Months are unique after grouping, so the comparison needs no case for equal ones. They go
  // downwards, as the dimension is sorted.
  const months = totals(orders, ['month']).sort((left, right) => (left[0]! < right[0]! ? 1 : -1)) as [string, number][];
  const whole = months.reduce((sum, [, sales]) => sum + sales, 0);
  const [share, running] = handler.bindMeasures as [BoundField, BoundField];
  const shares = months.map(([, sales]) => Math.round((sales / whole) * 100));
  expect(handler.getDataByColumn(share.uuid)).toEqual(shares);
  expect(handler.getFormatDataByColumn(share.uuid)).toEqual(shares.map((value) => `${value}%`));
  // The unit of ten thousand is used for the running total, 25,000 becoming 2.5万, but not for a
  // share, which has its percent sign instead.
  expect([handler.formatValue(share, 8), handler.formatValue(running, 25_000)]).toEqual(['8%', '2.5万']);
  const sums = handler.getDataByColumn(running.uuid) as number[];
  // The total starts at the first row shown, the latest month. The last one must equal the whole,
  // apart from rounding.
  expect(sums[0]).toBe(months[0]![1]);
  expect(sums.at(-1)).toBeCloseTo(whole);
});

test('a running total counts those above it, whichever way it is sorted', () => {
  const cities = {
    columns: ['city', 'sales'],
    data: [
      ['a', 20],
      ['b', 50],
      ['c', 30],
    ],
  };
  const sorted = (sort: string) => {
    const running = { name: 'sales', type: 2 as const, sort, advancedCalculation: { calculateType: 5 as const } };
    return load({ dimensions: [{ name: 'city' }], measures: [running] }, {}, cities).df?.$data;
  };
  // Sorting goes by the values themselves, 20, 50 and 30, and adding comes after it. Downwards
  // that gives 50, then 50 + 30 = 80, then 100. Sorted after adding, the totals would no longer
  // grow from row to row.
  expect([sorted('desc'), sorted('asc')]).toEqual([
    [
      ['b', 50],
      ['c', 80],
      ['a', 100],
    ],
    [
      ['a', 20],
      ['c', 50],
      ['b', 100],
    ],
  ]);
});

test('what is compared with the month before and with last year finds all of them, whatever narrows the dates', () => {
  const days = ['2024-03-02', '2025-02-10', '2025-02-20', '2025-03-02', '2025-03-20', '2025-04-05'];
  // Powers of ten let a sum tell its days: 110 is the two of February 2025, 11,000 the two of
  // March. The column `date` repeats the day, so that a filter can stand on another field than the
  // comparison.
  const sold = { columns: ['day', 'sales', 'date'], data: days.map((day, place) => [day, 10 ** place, day]) };
  const day = { name: 'day', type: 1 } as const;
  const month = { ...day, uuid: 'month', format: { date: 'yyyy-MM' } };
  const compared = [3, 5].map((loopCycle) => ({
    ...{ name: 'sales', uuid: `before${loopCycle}`, type: 2 as const },
    advancedCalculation: { calculateType: 2, detailConfig: { field: 'day', loopCycle } },
  }));
  const conditions = [{ params: [{ type: 4, value: '2025-03-15', data_type: 1 as const }] }];
  // March finds 110 in the month before and 1 in the year before. April finds the whole of March,
  // including the 2nd, which the filters hide, and nothing a year earlier, which shows as an empty
  // text.
  const spring = [
    ['2025-03', 110, 1],
    ['2025-04', 11_000, ''],
  ];

  const handler = load({ dimensions: [month], measures: compared }, {}, sold);
  // A filter of the dashboard on the other date column must not cut the earlier periods either.
  handler.setFilterParams([{ name: 'date', value: '2025-03-15', search_type: 4, data_type: 1 }]);
  handler.updateData(null, sold);
  expect(handler.df?.$data).toEqual(spring);
  const filter = { ...day, uuid: 'own', usage: 'filter' as const, conditions };
  expect(load({ dimensions: [month], measures: [...compared, filter] }, {}, sold).df?.$data).toEqual(spring);
  // A selector set to 5 April leaves April as the one month drawn, still compared with the full
  // March.
  const chosen = { ...day, uuid: 'chosen', usage: 'filter' as const, default: '2025-04-05' };
  expect(load({ dimensions: [month, chosen], measures: compared }, {}, sold).df?.$data).toEqual(spring.slice(1));
  const drill = [{ ...day, uuid: 'year', format: { date: 'yyyy' } }, month] as BoundField[];
  const drilled = load({ dimensions: [{ ...day, drill }], measures: compared }, {}, sold);
  drilled.drillDown({ name: 'day', value: '2025' });
  // Drilling into 2025 hides 2024, yet March still finds its value from the year before. February
  // has neither a month nor a year before it in the data.
  expect(drilled.df?.$data).toEqual([['2025-02', '', ''], ...spring]);
});

test.each([
  ['mean', [4, 4, 11]],
  ['max', [9, 9, 20]],
  ['dcount', [3, 3, 2]],
])(
  'days compare the %s of a whole month with that of the month before, not with all of its days together',
  (aggregate, months) => {
    const rows = [
      ['2025-01-03', 1],
      ['2025-01-03', 2],
      ['2025-01-09', 9],
      ['2025-02-01', 20],
      ['2025-02-08', 2],
    ];
    const detailConfig = {
      field: 'day',
      statisticalCycle: 3,
      loopCycle: 3,
      calcOrder: 4,
      customFormula: '同期 + 本期 * 100',
    };
    const advancedCalculation = { calculateType: 2, detailConfig };
    const measures = [{ name: 'sales', type: 2 as const, aggregate, advancedCalculation }];
    const sold = { columns: ['day', 'sales'], data: rows };
    const found = load({ dimensions: [{ name: 'day', type: 1 }], measures }, {}, sold).df!;
    // January has the values 1, 2 and 9, February 20 and 2. The two days of January have the same
    // month's figure, so one of them is passed over.
    const [january, , february] = months as [number, number, number];
    const both = january + february * 100;
    // Four days remain after grouping. Those of January have no month before them and stay empty;
    // those of February share one result, as it belongs to their months.
    expect(found.$data.map(([, value]) => value)).toEqual(['', '', both, both]);
  },
);

test('a failed run shows no numbers at all, and the next one recovers', () => {
  // The failure below is logged on purpose. The mock keeps it out of the output and records it for
  // the check.
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const handler = load({ dimensions: ['region'], measures: ['sales'] });
  // The second row lacks its value, which breaks the run. The figures of the first run must go as
  // well, or old numbers would stand under new data.
  handler.updateData(null, { columns: ['region', 'sales'], data: [['a', 1], ['b']] });
  expect([handler.df, handler.formatDf, handler.getData()]).toEqual([null, null, { data: [], columns: [] }]);
  expect(handler.error).toBeInstanceOf(Error);
  expect(log).toHaveBeenCalledWith('[DataPipeline] pipeline error:', handler.error);
  handler.updateData(null, reply);
  expect([handler.error, handler.df?.size]).toEqual([null, 3]);
});

test('figures filtered by a column that the reader may not see are no figures', () => {
  const handler = new DataHandler({
    definitions: { type: 'Card' },
    maskedColumns: { customer: { mask_type: 'col_permission' } },
  });
  const others = { data_type: 3, type: 6, value: '内部' } as const; // all but one's own: the hidden ones seem to be others
  const filter = { name: 'customer', usage: 'filter', type: 3, aggregate: 0, conditions: [{ params: [others] }] };
  const data = { columns: ['customer', 'sales'], data: [5, 7].map((sales) => [null, sales]) };
  handler.updateData({ measures: [{ name: 'sales', type: 2, aggregate: 1 }, filter] as SavedField[] }, data);
  // The masked customers arrive as null, so both rows pass a condition of being unlike 内部. A total
  // of 12 would look like an answer to a question that the data can't decide.
  expect(handler.valuesAre).toBe('hidden');
  handler.updateData({ measures: [{ name: 'sales', type: 2, aggregate: 1 }] as SavedField[] }, data);
  // Masking alone takes nothing away: once no condition looks at the column, the total is shown.
  expect([handler.valuesAre, handler.df?.$data]).toEqual([undefined, [[12]]]);
  // A filter from the dashboard has the same effect as one of the widget's own.
  handler.setFilterParams([{ name: 'customer', data_type: 3, search_type: 1, value: '客户1' }]);
  handler.updateData({ measures: [{ name: 'sales', type: 2, aggregate: 1 }] as SavedField[] }, data);
  expect(handler.valuesAre).toBe('hidden');
});

test('fields that the reader may not see, or that the dataset has lost, have no value instead of 0', () => {
  const maskedColumns = { sales: { mask_type: 'col_permission' }, city: { mask_type: 'phone' } };
  const handler = new DataHandler({ definitions: { type: 'Bar' }, maskedColumns });
  const measures = ['sales', 'cost', 'profit'].map((name) => ({ uuid: name, name, aggregate: 'count' }));
  handler.updateData({ dimensions: [], measures }, reply);
  // A count over nothing would say 0, which reads like a fact. The hidden and the lost field give
  // null, and the cost between them is counted as usual.
  expect(handler.df?.$data).toEqual([[null, expect.any(Number), null]]);
  expect(measures.map(({ uuid }) => handler.fileLabel(uuid))).toEqual([
    'sales(计数) (无权限)',
    'cost(计数)',
    'profit(计数)',
  ]);
  // With one measure at a time the widget has nothing else to show, so the reason is given for the
  // whole of it. The city is masked too, but in a way that still lets charts be drawn by it.
  const reasons = measures.map((measure) => {
    handler.updateData({ dimensions: ['city'], measures: [measure] }, reply);
    return handler.valuesAre;
  });
  expect(reasons).toEqual(['hidden', undefined, 'gone']);
  // One nameless bar with the total of all would look like an answer.
  handler.updateData({ dimensions: ['shop'], measures: [measures[1]!] }, reply);
  expect(handler.valuesAre).toBe('gone');
  // One dimension that exists is enough to tell the bars apart, so the lost one beside it no
  // longer takes the values away.
  handler.updateData({ dimensions: ['shop', 'city'], measures: [measures[1]!] }, reply);
  expect(handler.valuesAre).toBeUndefined();
});

test('one masked name may be that of several: charts by it say so, and nobody counts how many there are', () => {
  const maskedColumns = { name: { mask_type: 'masking_rule' } };
  const handler = new DataHandler({ definitions: { type: 'Bar' }, maskedColumns });
  const rows = {
    columns: ['name', 'sales'],
    data: [
      ['王*', 1],
      ['王*', 2],
      ['李*', 4],
    ],
  };
  const sales = { name: 'sales', type: 2, aggregate: 1 } as SavedField;
  const shared = (data: unknown[][]) => {
    handler.updateData({ dimensions: ['name'], measures: [sales] }, { ...rows, data });
    return handler.sharedNames.map(({ name }) => name);
  };
  // Two rows say 王*, so their bar may add up two people, and both the list and the label in a file
  // tell so. Without the first row the masked names are unique and the remark goes.
  expect([shared(rows.data), handler.fileLabel('name')]).toEqual([['name'], 'name (同名合并)']);
  expect([shared(rows.data.slice(1)), handler.fileLabel('name')]).toEqual([[], 'name']);
  const counted = ['count', 'dcount'].map((aggregate) => {
    handler.updateData({ dimensions: [], measures: [{ name: 'name', type: 3, aggregate }] }, rows);
    return [handler.valuesAre, handler.df?.$data[0]?.[0]];
  });
  // Counting rows needs no names and gives 3. Counting different ones would give 2, although the
  // rows called 王* may be two people, so that figure is withheld.
  expect(counted).toEqual([
    [undefined, 3],
    ['hidden', null],
  ]);
});

test('sample rows are drawn one by one, and grouped for tables of groups', () => {
  const rows = [
    { city: 'a', sales: 1 },
    { city: 'a', sales: 2 },
  ];
  const sample = (aggregateMockData: boolean) => {
    const handler = new DataHandler({ definitions: { type: 'GroupTable', aggregateMockData } });
    // The last argument marks the rows as samples. They come as records with named values, not as
    // columns and rows.
    handler.updateData({ dimensions: ['city'], measures: ['sales'] }, rows, true);
    return handler;
  };
  expect(sample(false).df?.$data).toEqual([
    ['a', 1],
    ['a', 2],
  ]);
  expect(sample(true).df?.$data).toEqual([['a', 3]]);
  const { df, formatDf } = sample(true);
  // Samples are not formatted: both names lead to the same frame.
  expect(formatDf).toBe(df);
});

test('decimals that a database delivers as texts add up', () => {
  const data = {
    columns: ['region', 'price', 'order', 'code'],
    data: [
      ['华北', null, '12345678901234567890', '007'],
      ['华北', '12.50', '2', '8'],
      ['华北', '-2.25', null, null],
      ['华东', 'unknown', null, null],
    ],
  };
  // The type of a field decides how its texts are read. Prices are added as 12.5 - 2.25, though
  // the first value is null and can't show what the column holds. The long order number stays a
  // text, since a number would lose its last digits, and the code keeps its zeros.
  const measures: SavedField[] = [
    { field: 'price', type: 2 },
    { field: 'order', type: 2, aggregate: 'head' },
    { field: 'code', type: 3, aggregate: 'head' },
  ];
  const handler = load({ dimensions: ['region'], measures }, {}, data);
  // A price that is no number adds nothing, so 华东 has the sum 0, while the first value of an empty
  // column stays null.
  expect(handler.df!.$data).toEqual([
    ['华北', 10.25, '12345678901234567890', '007'],
    ['华东', 0, null, null],
  ]);
  // Columns without rows are a valid reply and give an empty frame, not the null of a failed run.
  handler.updateData(null, { ...data, data: [] });
  expect(handler.df!.$data).toEqual([]);
});
