/*
 * Checks how fields are dropped, moved, changed, switched and removed in a chart record, and how
 * stored records are read. Helpers build small columns, chart types and records, and each change
 * returns the record that the next step works on. Fields are addressed by uuid, taken from the
 * current record, because one name can occur several times. Results are mostly compared as lists
 * of names, in which a drill path is a single entry.
 */
import { expect, test } from 'vitest';
import { getColumnName } from '../../../charts/core/base/texts';
import { ChartDefinition } from '../../../charts/core/definition/ChartDefinition';
import { measureOfLine } from '../../../charts/core/options/markLines';
import type { DatasheetColumn } from '../../../contracts/data';
import type { BoundField, ChartOptionV2, FieldType } from '../../../contracts/widget';
import {
  changeField,
  type DropPlace,
  dropFields,
  fieldsIn,
  levelsOf,
  moveField,
  switchField,
  withFields,
  type Zone,
} from './fields';

/**
 * In these tests data_type 1 is a date, 2 a number and 3, the default, a text.
 */
const column = (name: string, data_type: FieldType = 3): DatasheetColumn => ({
  o_name: name,
  name,
  data_type,
  valid: true,
});
const [region, city, product, day] = [column('大区'), column('城市'), column('产品'), column('日期', 1)];
const amount = column('金额', 2);

/**
 * Starts from a real ChartDefinition, so whatever is not given keeps its default. The second
 * number of a count is the most that a zone takes, as the case with [1, 2] shows; with -1 three
 * fields go in without being refused.
 */
const typeOf = (given: Partial<ChartDefinition> = {}): ChartDefinition =>
  Object.assign(new ChartDefinition(), {
    type: 'Bar',
    dataType: 1,
    indexCount: [1, -1],
    columnCount: [1, -1],
    ...given,
  });
const bar = typeOf();

/**
 * Each call makes new lists and objects, so no test sees the changes of another.
 */
const record = (given: Partial<ChartOptionV2> = {}): ChartOptionV2 => ({
  version: 2,
  id: 'chart',
  type: 'Bar',
  dimensions: [],
  measures: [],
  chartConfig: {},
  container: {},
  interactions: {},
  extensions: {},
  ...given,
});
/**
 * The levels of one field are joined, so "大区>城市" is one field with two levels and not two fields.
 */
const namesIn = (chart: ChartOptionV2, zone: Zone) =>
  fieldsIn(chart, zone).map((field) =>
    levelsOf(field)
      .map(({ name }) => name)
      .join('>'),
  );
const idOf = (chart: ChartOptionV2, zone: Zone, at = 0) => fieldsIn(chart, zone)[at]!.uuid;
/**
 * Passes on only the chart; a test that cares about refused fields calls dropFields itself.
 */
const drop = (chart: ChartOptionV2, fields: DatasheetColumn[], place: DropPlace, type = bar) =>
  dropFields(chart, fields, place, type).chart;

// Each expectation follows the order of the drop: number, text, date. The same zone differs by
// chart, as columns with dataType 2 get "none" but those of a Radio "head", while tooltips sum up
// even where columns do not.
test.each<[Zone, Partial<ChartDefinition>, string[]]>([
  ['columns', {}, ['sum', 'count', 'count']],
  ['columns', { dataType: 2 }, ['none', 'none', 'none']],
  ['columns', { dataType: 3 }, ['none', 'none', 'none']],
  ['columns', { type: 'Radio', dataType: 2 }, ['head', 'head', 'head']],
  ['filters', {}, ['sum', 'head', 'head']],
  ['tooltips', { dataType: 2 }, ['sum', 'count', 'count']],
])('new %s of %o sum up numbers, texts and dates as %o', (zone, given, expected) => {
  const chart = drop(record(), [amount, product, day], { zone }, typeOf(given));
  expect(fieldsIn(chart, zone).map(({ aggregate }) => aggregate)).toEqual(expected);
});

// All cases start with 大区 as dimension and 产品 as selector. With room for two, 城市 takes the last
// place and the other two are each refused as "full". In the selector case 产品 does arrive among
// the dimensions although "isDimension" is reported, so refused is no plain list of what was left
// out. Filters take the same field twice.
test.each<[string, Partial<ChartDefinition>, DropPlace, DatasheetColumn[], string[], string[]]>([
  ['a full zone', { indexCount: [1, 2] }, { zone: 'indexs' }, [city, product, day], ['大区', '城市'], ['full', 'full']],
  ['a selector', {}, { zone: 'indexs' }, [product], ['大区', '产品'], ['isDimension']],
  ['a dimension', {}, { zone: 'selectors' }, [region, city], ['产品', '城市'], ['isDimension']],
  ['a second selector', {}, { zone: 'selectors' }, [product], ['产品'], ['twice']],
  ['a second filter', {}, { zone: 'filters' }, [amount, amount], ['金额', '金额'], []],
])('%s', (_name, given, place, fields, names, refused) => {
  const start = drop(drop(record(), [region], { zone: 'indexs' }), [product], { zone: 'selectors' });
  const result = dropFields(start, fields, place, typeOf(given));
  expect(namesIn(result.chart, place.zone)).toEqual(names);
  expect(result.refused).toEqual(refused);
});

test('fields go where they are dropped, and move there', () => {
  let chart = drop(record(), [region, product], { zone: 'indexs' });
  // The place counts from 0 and the field is put before what stands there: 城市 at 1 pushes 产品 to 2.
  chart = drop(chart, [city], { zone: 'indexs', at: 1 });
  expect(namesIn(chart, 'indexs')).toEqual(['大区', '城市', '产品']);
  chart = moveField(chart, idOf(chart, 'indexs', 2), 0);
  expect(namesIn(chart, 'indexs')).toEqual(['产品', '大区', '城市']);
});

test('each set of dimensions has its own places, and those that split the chart come first', () => {
  let chart = drop(record(), [region], { zone: 'indexs', axis: 2 });
  chart = drop(chart, [city, product], { zone: 'indexs', axis: 1 });
  // Place 0 is meant within the field's own axis: 产品 passes 城市, and 大区 on axis 2 is not touched.
  chart = moveField(chart, fieldsIn(chart, 'indexs').find(({ name }) => name === '产品')!.uuid, 0);
  const ofAxis = (axis: number) =>
    fieldsIn(chart, 'indexs').flatMap((field) => (field.axis === axis ? field.name : []));
  expect([ofAxis(1), ofAxis(2)]).toEqual([['产品', '城市'], ['大区']]);
  // 城市 is dropped later and without a place, yet stands first because of its role.
  const split = drop(drop(record(), [region], { zone: 'indexs' }), [city], { zone: 'indexs', role: 'partition' });
  expect(fieldsIn(split, 'indexs').map(({ name, role }) => [name, role])).toEqual([
    ['城市', 'partition'],
    ['大区', undefined],
  ]);
});

test('one field dropped on a control that offers choices gives these their names and their values', () => {
  const choice = typeOf({ type: 'TextDropDown', indexCount: 1, columnCount: 1 });
  const lists = (chart: ChartOptionV2) => [namesIn(chart, 'indexs'), namesIn(chart, 'columns')];
  // A drop on either zone has to fill both. As each holds just one field, the second drop must
  // leave the lists as they are.
  for (const zone of ['indexs', 'columns'] as const) {
    const { chart } = dropFields(record(), [region!], { zone }, choice);
    expect(lists(chart)).toEqual([['大区'], ['大区']]);
    expect(fieldsIn(chart, 'columns')[0]!.aggregate).toBe('head');
    expect(lists(dropFields(chart, [city!], { zone }, choice).chart)).toEqual(lists(chart));
  }
});

test('a drill path grows, changes and ends as a plain dimension', () => {
  let chart = drop(record(), [region], { zone: 'indexs' });
  // 大区 already heads the path, so dropping it again adds no fourth level.
  chart = drop(chart, [city, product, region], { zone: 'indexs', into: idOf(chart, 'indexs') });
  expect(namesIn(chart, 'indexs')).toEqual(['大区>城市>产品']);
  const [, second] = levelsOf(fieldsIn(chart, 'indexs')[0]!);
  // The uuid of a level deeper in the path works like that of the field itself, and its neighbours
  // keep their sort.
  chart = changeField(chart, second!.uuid, { sort: 'desc' });
  expect(levelsOf(fieldsIn(chart, 'indexs')[0]!).map(({ sort }) => sort)).toEqual([undefined, 'desc', undefined]);
  // Without its first level the path is headed by the next one, which keeps its own sort and takes
  // over the usage of a bound field.
  chart = changeField(chart, idOf(chart, 'indexs'), { drill: levelsOf(fieldsIn(chart, 'indexs')[0]!).slice(1) });
  expect(fieldsIn(chart, 'indexs')[0]).toMatchObject({ name: '城市', sort: 'desc', usage: 'bindAxis' });
  // Of 城市 and 产品 only 城市 remains, and a path of one level is no path, so drill goes too.
  chart = changeField(chart, levelsOf(fieldsIn(chart, 'indexs')[0]!)[1]!.uuid, null);
  expect(fieldsIn(chart, 'indexs')[0]!.drill).toBeUndefined();
  // Reading a copy afresh shows that the record holds nothing from which the removed levels would
  // return.
  expect(namesIn(withFields(structuredClone(chart)), 'indexs')).toEqual(['城市']);
});

test('of two filters on one field, the one that is meant goes', () => {
  let chart = drop(record(), [amount, amount], { zone: 'filters' });
  // Both filters have the same name, so "max" marks the second one; it must survive when the first
  // is removed by its uuid.
  chart = changeField(chart, idOf(chart, 'filters', 1), { aggregate: 'max' });
  chart = changeField(chart, idOf(chart, 'filters'), null);
  expect(fieldsIn(chart, 'filters').map(({ aggregate }) => aggregate)).toEqual(['max']);
});

test('older records are read whole, and a last field that was taken out stays out', () => {
  // Here the fields stand in dataConfig while dimensions is empty, and the path is a list of
  // drills.
  const older = record({
    option: {
      dataConfig: {
        data_name: '销售订单',
        indexs: [
          { name: '大区', fieldRole: 'drill', drills: [{ name: '大区' }, { name: '城市' }] },
        ] as unknown as BoundField[],
        selectors: [{ name: '产品' }] as BoundField[],
      },
    },
  });
  let chart = withFields(structuredClone(older));
  expect([namesIn(chart, 'indexs'), namesIn(chart, 'selectors')]).toEqual([['大区>城市'], ['产品']]);
  chart = changeField(chart, idOf(chart, 'indexs'), null);
  chart = changeField(chart, idOf(chart, 'selectors'), null);
  // Empty dimensions must not make the reader go back to the old lists in dataConfig, or the
  // fields just removed would reappear.
  expect(withFields(structuredClone(chart)).dimensions).toEqual([]);
  // Here a dimension is a bare name, and its path is found under that name in drilldown. Removing
  // the middle level closes the gap.
  const newer = record({ dimensions: ['大区'], drilldown: { 大区: ['大区', '城市', '产品'] } });
  chart = withFields(newer);
  expect(namesIn(chart, 'indexs')).toEqual(['大区>城市>产品']);
  chart = changeField(chart, levelsOf(fieldsIn(chart, 'indexs')[0]!)[1]!.uuid, null);
  expect(namesIn(chart, 'indexs')).toEqual(['大区>产品']);
});

test('a switched field brings its own name, also in the header and the subtotals of a table, and days as days', () => {
  const bound = drop(record({ type: 'BaseTable' }), [amount, city!], { zone: 'indexs' });
  const uuid = idOf(bound, 'indexs');
  // The two settings part ways in the switch: newName belongs to the old field and goes, while the
  // suffix stays.
  const named = changeField(bound, uuid, { format: { newName: '件数', addSuffix: '!' } });
  const mergeHead = [
    { id: uuid, name: '件数', type: 2 },
    { id: 'other', name: '城市', type: 2 },
  ];
  // Only the selection that names the old field may change; 总合计行 is no field and has to stay.
  const total = { open: true, totalEvent: [{ TotalSelection: '金额' }, { TotalSelection: '总合计行' }] };
  const headed = { ...named, chartConfig: { head: { show: true, mergeHead }, total } };
  const switched = switchField(headed, uuid, column('下单日期', 1), 'indexs', bar);
  expect(fieldsIn(switched, 'indexs')[0]).toMatchObject({
    name: '下单日期',
    format: { date: 'yyyy-MM-dd', addSuffix: '!' },
  });
  expect(getColumnName(fieldsIn(switched, 'indexs')[0]!)).toBe('下单日期');
  // The header cell is matched by the uuid of the field, which outlives the switch; the cell with
  // another id is left alone.
  const [header, other] = mergeHead;
  expect(switched.chartConfig).toEqual({
    head: { show: true, mergeHead: [{ ...header, name: '下单日期', fieldName: '下单日期' }, other] },
    total: { open: true, totalEvent: [{ TotalSelection: '下单日期' }, { TotalSelection: '总合计行' }] },
  });
});

test('a total of all stays one, also where the field has but one name', () => {
  // An entry without TotalSelection must not gain one through the switch, which the comparison of
  // the whole chartConfig would show.
  const total = { totalEvent: [{ TotalName: '合计' }] };
  const dimensions = [{ name: '大区', uuid: 'region' }];
  const chart = record({ type: 'GroupTable', dimensions, chartConfig: { total } });
  expect(switchField(chart, 'region', city, 'indexs', bar).chartConfig).toEqual({ total });
});

// Shares of single rows do not add up. With sales 100 and 300 and costs 50 and 60 they are 0.5 and
// 0.8, which sum to 1.3, while the formula over the sums gives 290 / 400 = 0.725.
test('a calculated share begins with its formula over sums; what adds up is summed up', () => {
  const begins = (formula: string) => {
    const chart = drop(record(), [{ ...amount, formula }], { zone: 'columns' });
    return fieldsIn(chart, 'columns')[0]!.aggregate;
  };
  expect(begins('(`销售额` - `成本`) / `销售额`')).toBe('weightMean');
  // Who sums up ones counts rows.
  const others = ['销售额 - 成本', '单价 * 数量', '1', 'IF(a, 1, 2)'];
  expect(others.map(begins)).toEqual(others.map(() => 'sum'));
});

test('a calculated line follows its measure to another field', () => {
  // The line refers to its measure by name, so a switch that changed only the field would leave it
  // pointing at 金额.
  const markLine = [{ valueType: '计算值', calculation: 'average', columns: '金额' }];
  const lined = record({ extensions: { referenceLines: { markLine } } });
  const chart = drop(lined, [amount], { zone: 'columns' });
  const uuid = idOf(chart, 'columns');
  const switched = switchField(chart, uuid, column('成本', 2), 'columns', bar);
  const [line] = switched.extensions!.referenceLines!.markLine!;
  // The line is resolved against the fields after the switch and must lead to the new name under
  // the same uuid.
  expect(measureOfLine(fieldsIn(switched, 'columns'), line!)).toMatchObject({ name: '成本', uuid });
});
