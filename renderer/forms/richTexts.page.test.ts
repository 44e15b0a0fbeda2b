/*
 * Checks that a rich text is judged by what its reader sees and not by its markup, in filters,
 * validation rules and linkages alike. Each of the three helpers builds a small form around the
 * same `note` field, puts the held value through one of these features and answers whether the
 * condition was met. The tests ask all three the same question and expect one shared answer.
 */
import { expect, test } from 'vitest';
import type { FormField, FormSchema } from '../contracts/form';
import { fieldsOf } from './data/model/fields';
import { fitCondition } from './data/model/filters';
import { itemsToShow } from './data/model/itemFilter';
import { validateFormDataWithRegularRules } from './data/validation/regular';
import { collectFieldOptions } from './designer/rules/fields';
import { buildLinkageReaction } from './designer/rules/linkage';
import { recordChecker } from './render/field/checkRecord';
import './render/widgets';

const note: FormField = { type: 'string', widget: 'richText' };

function meetsFilter(operator: string, value: string, held: string): boolean {
  const fields = fieldsOf({ type: 'object', properties: { rows: { type: 'array', items: { properties: { note } } } } });
  const conditions = [fitCondition({ field: 'rows.note', operator, value }, fields)];
  // The filter works on the rows of one record, so a row that is left means that its text met the
  // condition.
  return itemsToShow({ rows: [{ note: held }] }, fields, { logic: 'and', conditions })!.size > 0;
}

function meetsRule(operator: string, value: string, held: string): boolean {
  const validation = { regularEnabled: true, regularRules: [{ id: '1', field: 'note', operator, value }] };
  const schema: FormSchema = { type: 'object', properties: { note }, 'x-form-extensions': { validation } };
  // A rule says what must hold, so a record without errors has met it.
  return validateFormDataWithRegularRules(schema, { note: held }, (key) => key).length === 0;
}

/** Whether it makes another field required. */
async function meetsLinkage(operator: 'contains' | 'notEmpty', operand: string, held: string): Promise<boolean> {
  const fields = collectFieldOptions({ type: 'object', properties: { note } });
  const rule = {
    conditions: [{ source: 'note', operator, operand }],
    conditionLogic: 'and',
    effect: 'required',
  } as const;
  // `as const` makes the conditions a readonly tuple, and spreading them gives an ordinary array.
  const reactions = buildLinkageReaction([{ ...rule, conditions: [...rule.conditions] }], { fields });
  const schema: FormSchema = { type: 'object', properties: { note, reason: { type: 'string', reactions } } };
  // `reason` is missing from the checked record, so an error shows that the linkage has made it
  // required.
  return (await recordChecker(schema, (key) => key)({ note: held })).length > 0;
}

test.each([
  ['<p>华<b>东</b>大区</p>', '华东', true],
  ['<p>华<b>东</b>大区</p>', 'b', false],
  ['<p>R&amp;D</p>', 'R&D', true],
  ['<p><img src="east.png"></p>', 'east', false],
])('%s contains "%s": %s, for filters, rules and linkages', async (held, text, expected) => {
  expect([
    meetsFilter('contains', text, held),
    meetsRule('contains', text, held),
    await meetsLinkage('contains', text, held),
  ]).toEqual([expected, expected, expected]);
});

test('a rich text with a picture alone is not empty', async () => {
  const picture = '<p><img src="east.png"></p>';
  // Filters spell this operator `not_empty`, rules and linkages `notEmpty`.
  expect([
    meetsFilter('not_empty', '', picture),
    meetsRule('notEmpty', '', picture),
    await meetsLinkage('notEmpty', '', picture),
  ]).toEqual([true, true, true]);
});
