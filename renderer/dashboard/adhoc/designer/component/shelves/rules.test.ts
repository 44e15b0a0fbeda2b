/*
 * Checks the rules by which shelves, drill levels and channels change when fields are dropped,
 * moved, sorted or given a role. Each test builds a config from names of fields, applies one or
 * more rules and compares the names or objects that result. Where toBe compares with the config
 * that went in, the rule must hand back that very object when there is nothing to change.
 */
import { expect, test, vi } from 'vitest';
import type { ComponentPageConfig } from '../../../../../contracts/workspace';
import { createVisualEncodings, setVisualEncodingFields } from '../../../encodings/capabilities';
import { orderField, queryOf } from '../../../testQuery';
import {
  dropDrillLevels,
  dropFields,
  dropOnChannel,
  moveChip,
  removeShelfField,
  reorderShelfItems,
  setMeasureRole,
  sortShelfField,
  updateDrillLevel,
  viewOf,
} from './rules';

// The catalogue of charts belongs to a page.
vi.hoisted(() => vi.stubGlobal('location', { origin: '' }));

/**
 * The cast lets a config do with the parts that these tests need. Bar is the type unless a test is
 * about tables.
 */
const configOf = (shelves: Parameters<typeof queryOf>[0], chartType = 'Bar') =>
  ({ chartType, chartProperties: {}, componentStyle: {}, view: {}, query: queryOf(shelves) }) as ComponentPageConfig;
const names = (fields: readonly { name: string }[]) => fields.map(({ name }) => name).join();
const fieldsOf = (...own: string[]) => own.map((name) => orderField(name));

test.each([
  [0, 2, 'before', 'bac'],
  [0, 2, 'after', 'bca'],
  [2, 0, 'before', 'cab'],
  [1, 3, 'before', 'acb'],
  [1, 1, 'before', 'abc'],
  [1, 1, 'after', 'abc'],
  [0, 1, 'before', 'abc'],
  [1.5, 0, 'before', 'abc'],
  [0, 9, 'before', 'abc'],
] as const)('the item at %d goes to %d, %s: %s', (source, target, placement, expected) => {
  // Target counts in the list as it was. Moving item 0 before item 2 takes out a and sets it in
  // front of c, which gives bac; after it gives bca. A fraction or an index beyond the end changes
  // nothing.
  const items = ['a', 'b', 'c'];
  const ordered = reorderShelfItems(items, source, target, placement);
  expect(ordered.join('')).toBe(expected);
  // An order that stays the same must come back as the same array, not as an equal copy.
  expect(ordered === items).toBe(expected === 'abc');
});

test('fields land where they are dropped, and one that is there already moves', () => {
  const config = configOf({ rows: ['大区', '城市', '产品'] });
  // 产品 leaves index 2 for index 1, and 客户, though given twice, lands once behind it; 城市 moves to
  // the end.
  const dropped = dropFields(config, { queryKey: 'rows', index: 1 }, fieldsOf('产品', '客户', '客户'));
  expect(names(dropped.query.rows)).toBe('大区,产品,客户,城市');
  // A record without a name is no field, so nothing is dropped.
  expect(dropFields(config, { queryKey: 'rows', index: 0 }, [{}])).toBe(config);
});

test('a chip that moves to another shelf becomes what that shelf holds, once', () => {
  const config = configOf({ rows: ['大区', '城市'], measures: ['金额', '大区'] });
  // 大区 is already among the measures. The moved one lands behind 金额 and the old one goes, so it
  // isn't there twice. As a measure it is counted, hence dcount.
  const moved = moveChip(config, { queryKey: 'rows', index: 0 }, { queryKey: 'measures', index: 0 }, 'after');
  expect([names(moved.query.rows), names(moved.query.measures)]).toEqual(['城市', '金额,大区']);
  expect(moved.query.measures[1]).toMatchObject({ aggregate: 'dcount', role: 'value' });
  expect(moveChip(config, { queryKey: 'rows', index: 0 }, { queryKey: 'filters', index: 0 }, 'before')).toBe(config);
});

test('a date that comes to divide the values begins by day and in order; one that is there stays as it is', () => {
  // What a date gets when it arrives on a shelf that divides the values: ascending order and a
  // format by day.
  const [day, byDay] = [orderField('下单日期'), { sort: 'asc', format: { date: 'yyyy-MM-dd' } }];
  const stored = configOf({ rows: ['下单日期'], measures: ['金额'] });
  const [rows, measures] = (['rows', 'measures'] as const).map((queryKey) => ({ queryKey, index: 0 }));
  expect(dropFields(configOf({}), rows!, [day]).query.rows).toMatchObject([byDay]);
  expect(dropFields(configOf({}), measures!, [day]).query.measures[0]).not.toHaveProperty('format');
  // 大区 takes index 0 and pushes the stored date to index 1, where it must be the same object,
  // without a sort or format added.
  expect(dropFields(stored, rows!, fieldsOf('大区')).query.rows[1]).toBe(stored.query.rows[0]);
  expect(moveChip(stored, rows!, { queryKey: 'columns', index: 0 }, 'before').query.columns[0]).not.toHaveProperty(
    'sort',
  );
  // The way there and back: among the measures the date loses its order, and on its return to the
  // rows it gets order and format again.
  const counted = moveChip(dropFields(configOf({}), rows!, [day]), rows!, measures!, 'before');
  expect(counted.query.measures[0]).not.toHaveProperty('sort');
  expect(moveChip(counted, measures!, rows!, 'before').query.rows).toMatchObject([byDay]);
  expect(setMeasureRole(configOf({ measures: ['下单日期'] }), 0, 'partition').query.measures).toMatchObject([byDay]);
  // A date that brings its own format and order keeps them; the defaults only fill gaps.
  const asked = dropFields(configOf({}), rows!, [orderField('下单日期', { format: { date: 'yyyy' }, sort: 'desc' })]);
  expect(asked.query.rows).toMatchObject([{ sort: 'desc', format: { date: 'yyyy' } }]);
});

test('bars that are sorted by a measure lose the order of their names, and outer groups keep theirs', () => {
  const config = dropFields(
    configOf({ measures: ['金额'] }),
    { queryKey: 'rows', index: 0 },
    fieldsOf('大区', '下单日期'),
  );
  // The dropped date begins ascending and 大区 is set to descending. Sorting by the measure then
  // clears only the last row field, the one that names the bars, so desc and undefined remain.
  // Taking a measure's sort away, as in the last line, clears no row.
  const ordered = sortShelfField(config, { queryKey: 'rows', index: 0 }, 'desc');
  const sorted = sortShelfField(ordered, { queryKey: 'measures', index: 0 }, 'desc');
  expect(sorted.query.rows.map(({ sort }) => sort)).toEqual(['desc', undefined]);
  expect(sorted.query.measures[0]!.sort).toBe('desc');
  expect(sortShelfField(ordered, { queryKey: 'measures', index: 0 }, undefined).query.rows[1]!.sort).toBe('asc');
});

test('levels hang under a field of the rows and go with it; its first level is the field itself', () => {
  const config = configOf({ rows: ['大区'] });
  const root = config.query.rows[0]!;
  // A field of another data set can't become a level. It is left out and reported through
  // hasStrangers, while the other levels are still added.
  const stranger = orderField('门店', { dataSetId: '7' });
  const { config: drilled, hasStrangers } = dropDrillLevels(config, root, [...fieldsOf('大区', '城市'), stranger]);
  expect([names(drilled.query.drilldown.大区!), hasStrangers]).toEqual(['大区,城市', true]);
  expect(dropDrillLevels(drilled, root, fieldsOf('城市')).config).toBe(drilled);
  // Level 0 and the field on the shelf must stay one object, so a new name given to the level
  // shows on the shelf too.
  const named = updateDrillLevel(drilled, '大区', 0, (field) => ({ ...field, format: { newName: '区域' } }));
  expect(named.query.rows[0]).toBe(named.query.drilldown.大区![0]);
  expect(removeShelfField(named, { queryKey: 'rows', index: 0 }).query.drilldown).toEqual({});
});

test('a channel of one field takes the new one, another one keeps what it has', () => {
  const bound = (config: ComponentPageConfig, channel: 'size' | 'label') =>
    names(config.query.encodings[channel].fields);
  // Of three fields the size channel takes one: 大区 is passed over and 金额 comes before 数量. The next
  // drop replaces it, whereas the label channel collects its fields.
  const sized = dropOnChannel(configOf({}), 'size', fieldsOf('大区', '金额', '数量'));
  expect(bound(sized, 'size')).toBe('金额');
  expect(bound(dropOnChannel(sized, 'size', fieldsOf('数量')), 'size')).toBe('数量');
  const labelled = dropOnChannel(sized, 'label', fieldsOf('大区', '金额'));
  expect(bound(labelled, 'label')).toBe('大区,金额');
  expect(dropOnChannel(labelled, 'label', fieldsOf('金额'))).toBe(labelled);
  const table = { ...sized, chartType: 'BaseTable' };
  expect(dropOnChannel(table, 'label', fieldsOf('大区'))).toBe(table);
});

test('one field divides the chart: it stands first, and no longer among the details', () => {
  const encodings = setVisualEncodingFields(createVisualEncodings(), 'detail', fieldsOf('城市', '产品'));
  const config = configOf({ measures: ['金额', '大区', '城市'], encodings });
  // The first call puts 大区 in front, so the order is 大区, 金额, 城市 and index 2 is 城市. The second puts
  // 城市 in front and 大区 drops out, as only one field may divide. 城市 also leaves the details, where
  // 产品 remains.
  const split = setMeasureRole(setMeasureRole(config, 1, 'partition'), 2, 'partition');
  expect(split.query.measures).toMatchObject([{ name: '城市', role: 'partition' }, { name: '金额' }]);
  expect(names(split.query.encodings.detail.fields)).toBe('产品');
  expect(setMeasureRole(split, 0, 'value').query.measures[0]).toMatchObject({ role: 'value', aggregate: 'dcount' });
});

test('tables see the shelves in their own way, and the first edit keeps it so', () => {
  const detail = configOf(
    { rows: ['大区'], measures: ['金额:sum', '大区'], drilldown: { 大区: fieldsOf('大区', '城市') } },
    'BaseTable',
  );
  // A detail table shows its rows as measures in front of the others. 大区, which is in both,
  // appears once, the stored sum reads as none, and drill levels don't count.
  expect(viewOf(detail)).toMatchObject({
    rows: [],
    drilldown: {},
    measures: [
      { name: '大区', aggregate: 'none' },
      { name: '金额', aggregate: 'none' },
    ],
  });
  const cross = configOf({ columns: ['大区', '城市'] }, 'Crosstabs');
  cross.query.rows = [orderField('大区'), orderField('产品', { axis: 2 })];
  // 产品 has axis 2 and so belongs to the columns, in front of 城市; 大区 is on both shelves and stays
  // in the rows. Dropping a measure touches neither shelf, yet the config that comes back holds
  // them in this form.
  const edited = dropFields(cross, { queryKey: 'measures', index: 0 }, fieldsOf('金额'));
  expect([names(edited.query.rows), names(edited.query.columns)]).toEqual(['大区', '产品,城市']);
});
