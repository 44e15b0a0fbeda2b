/*
 * Checks which values count as a proposed form and where in a tool's record a form is looked for.
 * One small schema is passed through the accepted wrappings and compared with the result.
 */
import { expect, test } from 'vitest';
import { extractFormPreview, unwrapFormSchema } from './proposals';

const schema = { type: 'object', properties: { name: { type: 'string' } } };

test.each<[string, unknown, boolean]>([
  ['itself', schema, true],
  ['its text', JSON.stringify(schema), true],
  ['wrapped', { form_config: schema }, true],
  ['wrapped in a text', JSON.stringify({ config: schema }), true],
  ['a list', [schema], false],
  ['no fields', { type: 'object' }, false],
  ['a broken text', '{"type":', false],
  ['nothing', '', false],
  ['a number', '42', false],
])('a form as %s', (_name, value, isForm) => {
  expect(unwrapFormSchema(value)).toEqual(isForm ? schema : undefined);
});

test('the first preview decides, and only the tool for it proposes by its output', () => {
  const preview = (form_config: unknown) => ({ type: 'form_config_preview', form_config });
  expect(
    extractFormPreview({ artifacts: [{ type: 'other' }, preview(JSON.stringify({ form_config: schema }))] }),
  ).toEqual(schema);
  // The first preview holds an empty list, which is no form. The result is undefined although a
  // valid preview follows, because the search stops at the first artifact of the right type, not
  // the first usable one.
  expect(extractFormPreview({ artifacts: [preview([]), preview(schema)] })).toBeUndefined();
  const output = JSON.stringify({ schema });
  expect(extractFormPreview({ name: 'preview_form_config', output })).toEqual(schema);
  expect(extractFormPreview({ name: 'read_file', output })).toBeUndefined();
  expect(extractFormPreview(undefined)).toBeUndefined();
});
