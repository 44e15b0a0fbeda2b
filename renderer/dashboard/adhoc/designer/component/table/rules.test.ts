/*
 * Checks that what marks the cells of a table survives a round trip: settings are put on a small
 * table, opened as an editor model, saved and opened again, with the stored measures compared in
 * between. Colours, bars and signs have a group each, after a first check of how the two flags of
 * a bar settle each other. The groups share one fixture, and fields are looked up in it by name
 * because the rules refer to them by key.
 */
import { describe, expect, test, vi } from 'vitest';
import type { WarningRule } from '../../../../../contracts/widget';
import type { ComponentPageConfig } from '../../../../../contracts/workspace';
import { keyOf } from '../../../query/fields';
import { orderField, queryOf } from '../../../testQuery';
import {
  applyTableProgressConfig,
  changeRule,
  createRule,
  dropOnAttribute,
  getTableAttributeField,
  normalizeTableProgress,
  normalizeTableShapeRule,
  openColour,
  openProgress,
  openShapes,
  persistTableShapeRules,
  saveColour,
  saveProgress,
  setTableProgressOpen,
  switchProgress,
  tableFields,
  tableMeasures,
  updateTableAttribute,
} from './rules';

// The catalogue of charts belongs to a page.
vi.hoisted(() => vi.stubGlobal('location', { origin: '' }));

/**
 * Builds a new literal on each call, since some tests write to the measures before they use them.
 * 金额 is at place 0 and 数量 at place 1, which is what the numeric scopes below mean. The entry for
 * Bar belongs to another chart type and must survive every edit.
 */
const table = (): ComponentPageConfig =>
  ({
    ...{ chartType: 'GroupTable', chartProperties: { Bar: { a: 1 } }, componentStyle: {}, view: {} },
    query: queryOf({ rows: ['大区'], measures: ['金额', '数量'] }),
  }) as unknown as ComponentPageConfig;
const field = (config: ComponentPageConfig, name: string) => tableFields(config).find((own) => own.name === name)!;
/**
 * The key is taken from a table of its own, so the tests rely on equal fields having equal keys
 * across separately built tables.
 */
const key = (name: string) => keyOf(field(table(), name));

// Only a missing showValue is derived from onlyBar; one that is given stands, so the last row
// keeps both flags true.
test.each([
  [{}, true, false],
  [{ onlyBar: true }, false, true],
  [{ showValue: false }, false, true],
  [{ showValue: true, onlyBar: true }, true, true],
])('of a bar with %o the value shows: %s, the bar stands alone: %s', (stored, showValue, onlyBar) => {
  expect(normalizeTableProgress(stored)).toMatchObject({ showValue, onlyBar });
});

describe('colours', () => {
  // Carries no tableColor mark, so it counts as a warning of the dialog and must outlive each
  // change to the table's own colours.
  const dialogs = { id: 'own', name: '预警', conditions: [] } as unknown as WarningRule;
  const coloured = () => {
    const config = table();
    config.query.measures[0]!.warn = [dialogs];
    const tested = updateTableAttribute(config, 'all', 'colorField', key('数量'));
    const editor = openColour(tested, 'all')!;
    const rule = (value: unknown, logic: number) => createRule(editor.field, { type: 3, value, logic });
    // The middle rule has no value for a comparison that needs one, so saving must drop it without
    // disturbing how the others join.
    return { tested, editor, rules: [rule(5, 1), rule('', 1), rule(9, 2)] };
  };

  test('a measure without any begins with one empty rule', () => {
    const editor = openColour(table(), 1);
    expect(editor).toMatchObject({ places: [1], backgroundColor: null, fontColor: '#f5222d', rules: [{ value: '' }] });
    expect(editor!.field.name).toBe('数量');
  });

  test('what was saved for all measures opens again, and goes with its field; other warnings stay', () => {
    const { tested, editor, rules } = coloured();
    const saved = saveColour(tested, { ...editor, rules, backgroundColor: '#ffeeee', fontColor: '#112233' });
    const [first, second] = tableMeasures(saved);
    // The first measure holds the dialog's warning and the table's, the second only the table's.
    expect([first!.warn!.length, second!.warn!.length]).toEqual([2, 1]);
    // Value 5 comes first and gets 1; the empty rule is gone, and value 9 keeps the 2 it was
    // created with.
    expect((first!.warn![1]!.conditions as { logic: number }[]).map(({ logic }) => logic)).toEqual([1, 2]);
    expect(openColour(saved, 'all')).toMatchObject({
      field: { name: '数量' },
      ...{ backgroundColor: '#ffeeee', fontColor: '#112233' },
      rules: [
        { type: 3, value: 5, logic: 1 },
        { value: 9, logic: 2 },
      ],
    });
    const cleared = updateTableAttribute(saved, 'all', 'colorField', null);
    // The second measure ends without a warn entry at all, not with an empty list.
    expect(tableMeasures(cleared).map(({ warn }) => warn)).toEqual([[dialogs], undefined]);
    // The one rule left is incomplete, so saving it takes the colours away just as clearing the
    // field does.
    expect(tableMeasures(saveColour(saved, { ...editor, rules: [rules[1]!] }))[0]!.warn).toEqual([dialogs]);
  });

  test('one measure can do without the field that all others have', () => {
    const all = updateTableAttribute(table(), 'all', 'colorField', key('大区'));
    // Writes an explicit null for the first measure, which hides the shared choice; the second
    // measure has no entry of its own and still gets 大区.
    const config = updateTableAttribute(all, 0, 'colorField', null);
    expect([0, 1].map((scope) => getTableAttributeField(config, scope, 'colorField')?.name)).toEqual([
      undefined,
      '大区',
    ]);
    expect(config.chartProperties.Bar).toEqual({ a: 1 });
  });

  test('only fields of the table can be dropped', () => {
    // 客户 is not on this table, so the drop gives undefined rather than an unchanged config. With
    // 大区 behind it, the first field is passed over and the second decides.
    expect(dropOnAttribute(table(), 0, 'colorField', [orderField('客户')])).toBeUndefined();
    const config = dropOnAttribute(table(), 0, 'colorField', [orderField('客户'), orderField('大区')])!;
    expect(getTableAttributeField(config, 0, 'colorField')?.name).toBe('大区');
  });
});

describe('bars', () => {
  test('switching one off and on again keeps all that was set', () => {
    const editor = openProgress(table(), 1)!;
    // The first rule has an empty colour and must get the default one. The second tests a field
    // that is no measure of the table, so it is not saved.
    const rules = [
      { ...createRule(field(table(), '金额'), { type: 3, value: 100 }), color: '' },
      createRule(orderField('客户'), { type: 1, value: 'x' }),
    ];
    // The editor says the bar is closed, yet saving opens it; a hidden value also makes the bar
    // stand alone.
    const saved = saveProgress(table(), {
      ...editor,
      config: { ...editor.config, min: { type: 2, value: 7 }, showValue: false, open: false },
      rules,
    });
    const bar = tableMeasures(saved)[1]!.processbar!;
    expect(bar).toMatchObject({ open: true, onlyBar: true, warnings: [{ color: '#b39d62' }] });
    expect(tableMeasures(saved)[0]!.processbar).toBeUndefined();
    const off = switchProgress(saved, 1, false);
    // Full equality apart from open shows that normalizing a bar that is already normalized
    // changes nothing else.
    expect(tableMeasures(off)[1]!.processbar).toEqual({ ...bar, open: false });
    expect(tableMeasures(switchProgress(off, 1, true))[1]!.processbar).toEqual(bar);
  });

  test('new ones begin at zero, and those that say nothing of it at the smallest value', () => {
    const [bar] = tableMeasures(switchProgress(table(), 0, true));
    // A measure without a bar takes the full defaults, while an empty record counts as a bar that
    // exists and gets the other baseline.
    expect([bar!.processbar!.baseline, normalizeTableProgress({}).baseline]).toMatchObject([
      { type: 'zero' },
      { type: 'auto' },
    ]);
  });

  test('a rule that was kept without a name and a colour gets both', () => {
    const config = table();
    const condition = { field: key('金额'), type: 3, value: 5 };
    // Neither id nor colour is stored, so the id is built from the field's key and the rule's
    // place, here 0.
    config.query.measures[0]!.processbar = { warnings: [{ conditions: [{ logic: 1, params: [condition] }] }] };
    expect(openProgress(config, 0)!.rules).toMatchObject([
      { id: `progress-rule-${key('金额')}-0`, color: '#b39d62', value: 5 },
    ]);
  });

  test('only numbers have them, and counts', () => {
    const config = table();
    config.query = queryOf({ rows: ['大区'], measures: ['客户'] });
    // The largest 客户 is still no number, so no place is left and no editor opens; a distinct count
    // of the same field is one.
    config.query.measures[0]!.aggregate = 'max';
    expect(openProgress(config, 'all')).toBeUndefined();
    config.query.measures[0]!.aggregate = 'dcount';
    expect(openProgress(config, 'all')?.places).toEqual([0]);
  });

  test('without places nothing changes', () => {
    const { measures } = table().query;
    // Compares by identity: the very same list comes back, not an equal copy.
    expect(applyTableProgressConfig(measures, [], {})).toBe(measures);
    expect(setTableProgressOpen(measures, [], true)).toBe(measures);
  });
});

describe('signs', () => {
  test('older ways to say "any value" open as an empty one, and an unknown comparison as the first', () => {
    const region = field(table(), '大区');
    // Takes the expected comparison from a new rule, so the test does not depend on which code the
    // list of operators begins with.
    const [first] = [createRule(region).type];
    for (const value of ['all', 'not-empty', undefined])
      expect(normalizeTableShapeRule(region, { value, type: 77, extra: 1 }, 'star')).toMatchObject({
        ...{ value: '', type: first, shape: 'star', color: '#faad14', extra: 1 },
      });
  });

  test('another sign brings its colour, another field begins anew, and one measure loses its signs alone', () => {
    const config = table();
    const [rule] = openShapes(config, 'all');
    expect(rule!.fieldKey).toBe(key('大区'));
    // The list of fields can be empty here, as it is read only when the field of a rule changes.
    const starred = changeRule({ ...rule!, value: 'x', color: '#000000' }, { shape: 'star' }, []);
    expect(starred).toMatchObject({ shape: 'star', color: '#faad14', value: 'x' });
    const moved = changeRule(starred, { fieldKey: key('数量') }, tableFields(config));
    expect(moved).toMatchObject({ shape: 'star', value: '', dateMode: 1 });
    const saved = persistTableShapeRules(config, 'all', [moved], moved.fieldKey);
    expect(tableMeasures(saved).map(({ shape }) => shape)).toEqual(['star', 'star']);
    expect(getTableAttributeField(saved, 1, 'shapeField')?.name).toBe('数量');
    // Opening normalizes the stored rule again and must leave it as it was, its id included.
    expect(openShapes(saved, 1)).toEqual([moved]);
    const cleared = updateTableAttribute(saved, 1, 'shapeField', null);
    // Looks for the property itself, since clearing removes it instead of setting it to undefined.
    expect(tableMeasures(cleared).map((own) => 'shapeRules' in own)).toEqual([true, false]);
  });
});
