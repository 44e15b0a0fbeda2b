/*
 * Checks reading, merging and collecting on plain schema objects. Reading must give complete
 * records for damaged input, merging must keep what it isn't asked to change, and collecting must
 * give flat paths for nested fields.
 */
import { expect, test } from 'vitest';
import {
  collectValidationFields,
  getAiSettings,
  getApprovalSettings,
  getValidationSettings,
  mergeAiSettingsToSchema,
  mergeFormExtensionsFallbackToSchema,
  mergeFormExtensionsToSchema,
} from './records';

const form = (extensions: unknown) => ({ type: 'object', properties: {}, 'x-form-extensions': extensions });

test('settings of any shape read as complete records', () => {
  const nothing = [undefined, 'text', form(null), form([]), form({ ai: 3, approval: [], validation: 'x' })];
  for (const schema of nothing) {
    expect(getAiSettings(schema)).toEqual({
      fill: { desktopEnabled: true, mobileEnabled: true },
      approvalPrompt: { enabled: false, prompt: '', thinkingEnabled: true },
    });
    expect(getApprovalSettings(schema)).toMatchObject({ mode: 'none', approvers: [], approvePolicy: 'any' });
    expect(getValidationSettings(schema)).toMatchObject({ regularEnabled: false, enabled: false, regularRules: [] });
  }
  // The null entry gets its id from its place, "like" falls back to "eq", and the value 0 survives
  // because only null and undefined become empty. No switch is stored and the content is blank, so
  // it is the model id 7, read as "7", that turns the AI on.
  const rules = [null, { id: 'a', operator: 'like', fieldType: 'datetime', value: 0 }, { operator: 'gt', field: 3 }];
  expect(getValidationSettings(form({ validation: { regularRules: rules, content: ' ', modelId: 7 } }))).toMatchObject({
    enabled: true,
    modelId: '7',
    regularRules: [
      { id: 'rule-0', field: '', operator: 'eq', value: '' },
      { id: 'a', field: '', operator: 'eq', value: 0 },
      { id: 'rule-2', field: '', operator: 'gt', value: '' },
    ],
  });
});

test('writing one record leaves the others and unknown keys as they were', () => {
  const stored = { ai: { fill: { desktopEnabled: false }, own: 1 }, approval: { mode: 'simple' }, other: 2 };
  // Only mobileEnabled is given, so the stored desktopEnabled stays false. The prompt record
  // appears as an empty object because the merge writes both parts each time.
  const saved = mergeAiSettingsToSchema(form(stored), { fill: { mobileEnabled: true } });
  expect(saved['x-form-extensions']).toEqual({
    ...stored,
    ai: { own: 1, fill: { desktopEnabled: false, mobileEnabled: true }, approvalPrompt: {} },
  });
  // Both forms have a validation record: the source wins in the first merge, the form's own in the
  // second. The approval is taken over by both.
  const [own, given] = [form({ validation: 1 }), form({ validation: 2, approval: 2 })];
  expect(mergeFormExtensionsToSchema(own, given)['x-form-extensions']).toEqual({ validation: 2, approval: 2 });
  expect(mergeFormExtensionsFallbackToSchema(own, given)['x-form-extensions']).toEqual({ validation: 1, approval: 2 });
  const plain = { type: 'object', properties: {} };
  // Without extensions on either side the same object comes back, with no empty record added.
  expect(mergeFormExtensionsFallbackToSchema(plain, plain)).toBe(plain);
});

test('rules can test fields in groups and lists, but not these themselves', () => {
  const fields = collectValidationFields({
    properties: {
      line: { type: 'void' },
      trip: { type: 'object', title: '行程', properties: { start: { type: 'string', widget: 'date' } } },
      items: { type: 'array', title: '明细', items: { properties: { amount: { type: 'number', title: '金额' } } } },
      kinds: { type: 'array', widget: 'checkboxes', label: '类别' },
    },
  });
  // A list adds no index to the path, and a missing title falls back to the key, as for "start".
  // The checkboxes are an array without inner fields, so they count as a field themselves.
  expect(fields.map(({ path, title, fieldType, parentTitle }) => [path, title, fieldType, parentTitle])).toEqual([
    ['trip.start', 'start', 'date', '行程'],
    ['items.amount', '金额', 'number', '明细'],
    ['kinds', '类别', 'text', undefined],
  ]);
});
