/** A value means the same in the open form, in rules, filters, imports and exports, for every kind of field. */
import { expect, test } from 'vitest';
import { everyWidgetForm } from '../../sample-server/data/forms/everyWidget';
import type { FormField, FormSchema } from '../contracts/form';
import type { Json } from '../contracts/widget';
import { fieldsOf } from './data/model/fields';
import { fitCondition, getFilterOperators, updateFilterCondition } from './data/model/filters';
import { itemMatches } from './data/model/itemFilter';
import { exportedValue } from './data/table/exportRecords';
import { validateFormDataWithRegularRules } from './data/validation/regular';
import { fieldErrors } from './designer/check';
import { collectFieldOptions } from './designer/rules/fields';
import { buildLinkageReaction, type LinkageOperator, operatorsFor } from './designer/rules/linkage';
import { evaluateTemplate } from './render/reactions/templates';
import { widgetDefinitions } from './render/registry';
import './render/widgets';
import { fillDefaults } from './render/values/defaults';
import { toStoredValue } from './render/values/storedValue';
import { collectValidationFields } from './settings/records';
import { checkValidationSettings, operatorsOf } from './settings/rules';

/**
 * The names behind the ids that people and department fields hold. Department 14 has the sign 、 in
 * its name, which also parts the entries of a list, as in 红、黄.
 */
const names = { userMap: { 101: '赵敏' }, deptNameMap: { 13: '财务部', 14: '采购、仓储部' } };
const own = everyWidgetForm.schema.properties.free!.properties!;
const [record] = everyWidgetForm.records(new Date());
/**
 * The record uses the same keys as the fields in `own`, so `own[key]` and `stored[key]` belong
 * together.
 */
const stored = record!.free as Json;
/**
 * Whatever the widget, the field is called `f`, so rules, filters and linkages can all name it the
 * same way.
 */
const formOf = (f: FormField): FormSchema => ({ type: 'object', properties: { f } });

/** A rule as its panel saves it. */
function passes(field: FormField, operator: string, value: unknown, held: unknown): boolean {
  const schema = formOf(field);
  const fields = collectValidationFields(schema);
  const rules = [{ id: '1', field: 'f', operator, value }];
  // A string is the refusal of the settings check. It is thrown, because a rule that cannot be
  // saved would otherwise look like a rule that was merely not met.
  const validation = checkValidationSettings({ regularEnabled: true, regularRules: rules }, fields);
  if (typeof validation === 'string') throw new Error(validation);
  const checked = { ...schema, 'x-form-extensions': { validation } };
  return validateFormDataWithRegularRules(checked, { f: held }, (key) => key, names).length === 0;
}

/** A linkage as its dialog writes it. */
function isShown(field: FormField, operator: LinkageOperator, operand: string, held: unknown): boolean {
  const rule = { conditions: [{ source: 'f', operator, operand }], conditionLogic: 'and', effect: 'show' } as const;
  const reaction = buildLinkageReaction([{ ...rule, conditions: [...rule.conditions] }], {
    fields: collectFieldOptions(formOf(field)),
  });
  // The reaction keeps visibility as a template, which is worked out here with the held value as
  // `$deps.f`. Comparing with `true` makes a missing reaction count as hidden.
  return evaluateTemplate(reaction?.fulfill?.state?.visible, {}, [], { $deps: { f: held } }) === true;
}

test('every widget has a field here, in the demo and in the gallery', () => {
  const sample = JSON.stringify(everyWidgetForm.schema);
  // Searching the schema as text finds a widget at any depth, without a walk through groups and
  // list items.
  const without = widgetDefinitions().filter(({ widget }) => !sample.includes(`"widget":"${widget}"`));
  // It stands in for widgets that nobody knows.
  expect(without.map(({ widget }) => widget)).toEqual(['unmatched']);
});

/**
 * `typeof null` is 'object', so null has to be let in by name.
 */
const isPlain = (value: unknown) => typeof value !== 'object' || value === null;
const isWritten = (key: string) => !['html', 'richText'].includes(key); // markup is read in a page
/**
 * Wrapping and flattening once treats a single value and a list alike: 5 and [5, 6] are plain,
 * while a list of objects or a list of lists is left out.
 */
const plainKeys = Object.keys(own).filter((key) => [stored[key]].flat().every(isPlain) && isWritten(key));

test.each(plainKeys)('%s: its value goes out and comes back, and filters and rules find it', (key) => {
  const field = own[key]!;
  const held = stored[key];
  const [kind] = fieldsOf(formOf(field));
  // Out through the export and back through the import. An error or any other defined property
  // beside `value` would fail the comparison too.
  expect(toStoredValue(kind!, exportedValue(kind!, held, names), names)).toEqual({ value: held });
  // A list is looked up by its first entry.
  const one = Array.isArray(held) ? held[0] : held;
  expect(itemMatches(held, fitCondition({ field: 'f', operator: 'eq', value: one }, [kind!]))).toBe(true);
  const offered = operatorsOf(collectValidationFields(formOf(field))[0]!);
  // Takes the first of the three operators that the field's rules offer. Each of them should hold
  // for a value compared with itself. `eq` is passed over for lists, because only one entry is
  // asked for and not the whole list.
  const operator = (['eq', 'contains', 'gte'] as const).find(
    (one) => offered.includes(one) && !(one === 'eq' && Array.isArray(held)),
  );
  expect(passes(field, operator!, one, held)).toBe(true);
});

test('names with the signs that part others come back from a workbook, and so do two of one name', () => {
  // The values are the places 0 to 3, so a label that is read wrongly gives another number. 北京 is
  // an option of its own and also the beginning of 北京、上海: cutting at 、 would bring 0 back as 3.
  const signs = {
    props: { options: ['北京、上海', 'A/B', 'x, y', '北京'].map((value, place) => ({ value: place, label: value })) },
  };
  // Both branches have a child called 其他, with the values `A/B-` and `华南-`. The child's label
  // alone cannot tell them apart, so what is exported has to carry the branch as well.
  const other = (above: string) => ({ label: above, value: above, children: [{ label: '其他', value: `${above}-` }] });
  const tree = { props: { options: [other('A/B'), other('华南')] } };
  const cases: [FormField, unknown][] = [
    [{ type: 'array', widget: 'checkboxes', ...signs }, [0, 1, 2]],
    [{ type: 'array', widget: 'transfer', ...signs }, [3, 0]],
    [{ type: 'string', widget: 'treeSelect', ...tree }, '华南-'],
    [{ type: 'array', widget: 'cascader', ...tree }, ['A/B', 'A/B-']],
  ];
  for (const [field, value] of cases) {
    const [kind] = fieldsOf(formOf(field));
    expect(toStoredValue(kind!, exportedValue(kind!, value, names), names)).toEqual({ value });
  }
});

// As an author types it, and as his form keeps it.
test.each([
  ['inputNumber', '1,250', 1250],
  ['percentSlider', '35', '35%'],
  ['time', '8:30', '08:30:00'],
  ['date', '2026/5/6', '2026-05-06'],
  ['date', '$nothing', undefined],
  ['week', '2026年第19周', '2026-19'],
  ['dateRange', '2026-5-6 ~ 2026-5-9', ['2026-05-06', '2026-05-09']],
  ['switch', '是', true],
  ['multiSelect', '红、黄', ['红', '黄']],
  ['cascader', 'east,shanghai', ['east', 'shanghai']],
  ['employee', '101', '101'],
  ['select', '紫', '紫'], // it may be an option later
  ['input', ' 007 ', ' 007 '],
  ['richText', '<b>a</b>', '<b>a</b>'],
  ['inputNumber', '{{ 2 + 3 }}', 5],
  ['inputNumber', '约 5', undefined],
])('%s begins with "%s" as %o', (key, text, value) => {
  const field = { ...own[key]!, 'x-meta-build': { defaultValueBuild: { mode: 'custom', text } } };
  expect(fillDefaults({}, formOf(field), [], { globalProps: {}, globalConfig: {} }).f).toEqual(value);
  // Text that cannot be read, such as '约 5' for a number, must leave the field without a default
  // and give the author exactly one error. Text that can be read gives none.
  expect(fieldErrors(field, key).map(({ key: error }) => error)).toEqual(
    value === undefined ? ['default_unreadable'] : [],
  );
});

test('several people that an author has typed by their ids are several', () => {
  // The type is 'string', so it is `multiple` that turns '101、102' into a list. The `employee`
  // case above keeps '101' as a single text.
  const several: FormField = { type: 'string', widget: 'employeePicker', props: { multiple: true } };
  const field = { ...several, 'x-meta-build': { defaultValueBuild: { mode: 'custom', text: '101、102' } } };
  expect(fillDefaults({}, formOf(field), [], { globalProps: {}, globalConfig: {} }).f).toEqual(['101', '102']);
});

/**
 * Which of three held values, by place, each operator should find when it is compared with the
 * middle one: `gte` finds the middle and the last, so [1, 2].
 */
const MEANT = { eq: [1], gt: [2], gte: [1, 2], lt: [0], lte: [0, 1] } as const;
/**
 * Each range begins and ends at the same point, so the order does not depend on which end is
 * compared.
 */
const range = (...days: string[]) => days.map((day) => [day, day]);

/** Three values in their order, and how people write the second one. */
test.each<[key: string, held: unknown[], written: (string | number)[]]>([
  ['inputNumber', [999, 1000, 2000], [1000, '1,000', '1000.0']],
  ['rate', [2, 3, 4], [3]],
  ['percentSlider', ['9%', '35%', '100%'], ['35%', '35']],
  ['date', ['2026-02-03', '2026-05-06', '2026-10-01'], ['2026-05-06', '2026/5/6', '2026年5月6日']],
  ['dateTime', ['2026-05-05 10:00:00', '2026-05-06 10:00:00', '2026-10-01 10:00:00'], ['2026-05-06']],
  ['week', ['2026-2', '2026-9', '2026-10'], ['2026-9']],
  ['month', ['2026-02', '2026-09', '2026-10'], ['2026-09']],
  ['quarter', ['2025-4', '2026-2', '2026-3'], ['2026-2', 'Q2 2026']],
  ['year', ['2025', '2026', '2027'], ['2026']],
  ['time', ['08:00:00', '08:30:00', '10:00:00'], ['08:30:00', '8:30']],
  ['dateRange', range('2026-02-03', '2026-05-06', '2026-10-01'), ['2026-05-06']],
  ['timeRange', range('08:00:00', '08:30:00', '10:00:00'), ['08:30']],
])('%s: rules, linkages and filters agree on what comes before %o', (key, held, written) => {
  // The held values are in their real order, which is not always the order of their text: '2026-9'
  // comes before '2026-10' and '9%' before '35%', though comparing strings would turn both round.
  const field = own[key]!;
  const [kind] = fieldsOf(formOf(field));
  for (const value of written) {
    for (const [operator, meant] of Object.entries(MEANT) as [keyof typeof MEANT, readonly number[]][]) {
      // Collects places and not values, so that one table of expected results serves every kind of
      // field.
      const found = (test: (one: unknown) => boolean) => held.flatMap((one, place) => (test(one) ? [place] : []));
      const [rule] = collectValidationFields(formOf(field));
      // An operator that the field does not offer is skipped and does not count as a failure.
      if (operatorsOf(rule!).includes(operator)) {
        expect(
          found((one) => passes(field, operator, value, one)),
          `rule ${operator} ${value}`,
        ).toEqual(meant);
      }
      if (operatorsFor(field).includes(operator)) {
        // A linkage keeps its operand as text, so the number 1000 is handed over as '1000'.
        expect(
          found((one) => isShown(field, operator, String(value), one)),
          `linkage ${operator}`,
        ).toEqual(meant);
      }
      // Filters are given the first spelling only, whichever one the loop has reached. An update
      // that changes nothing is then applied, and the condition must still find the same places.
      const [first] = written;
      // This leaves the round for the current operator, so a check added below the filter would be
      // skipped along with it.
      if (!getFilterOperators(kind!.dataType, 'value').includes(operator)) continue;
      const condition = updateFilterCondition(fitCondition({ field: 'f', operator, value: first }, [kind!]), {}, [
        kind!,
      ]);
      expect(
        found((one) => itemMatches(one, condition)),
        `filter ${operator}`,
      ).toEqual(meant);
    }
  }
});

test('names that were typed into a rule count, and a rule that nobody could meet refuses nobody', () => {
  // The typed name has to be turned into the id 101 by way of `names` before it is compared.
  expect(passes(own.employee!, 'eq', '赵敏', '101')).toBe(true);
  expect(passes(own.employee!, 'eq', '101', '102')).toBe(false);
  expect(passes(own.department!, 'contains', '财务部', ['13', '14'])).toBe(true);
  // As text '10' contains '1', the value behind 甲, but these are two options and must not be mixed
  // up.
  expect(passes({ ...own.select!, enum: ['1', '10'], enumNames: ['甲', '乙'] }, 'contains', '甲', '10')).toBe(false);
  expect(passes(own.select!, 'contains', '橙', '橙')).toBe(true);
  // A path is equal to its last step. The next line shows that it does not count as different from
  // a step above it either.
  expect(passes(own.cascader!, 'eq', 'shanghai', ['east', 'shanghai'])).toBe(true);
  expect(passes(own.cascader!, 'neq', 'east', ['east', 'shanghai'])).toBe(false);
  // A date says nothing about a time of day, so the rule lets the value pass.
  expect(passes(own.time!, 'gt', '2026-05-06', '08:30:00')).toBe(true);
  // A switch that nobody has touched holds undefined and counts as off.
  expect(passes(own.switch!, 'eq', 'false', undefined)).toBe(true);
});
