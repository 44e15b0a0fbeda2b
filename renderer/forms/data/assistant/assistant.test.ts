/*
 * Checks the two pure halves of the assistant: how a form and its rows are cut down to a context,
 * and how a tool's record is read as a confirmed write or not.
 */
import { expect, test } from 'vitest';
import type { FormSchema } from '../../../contracts/form';
import { buildFormDataAiContext, compactRows, compactValue, extractFieldSummaries } from './context';
import { isWriteActionSuccess } from './results';

const text = (title: string) => ({ type: 'string' as const, title });

test('a form of 400 fields and long records still make a context that can be sent', () => {
  const properties = Object.fromEntries(
    Array.from({ length: 400 }, (_, place) => [`field${place}`, text('标题'.repeat(40))]),
  );
  // Each value has 500 characters and is cut to 300 and an ellipsis. Twenty rows with 28 such
  // fields still hold 168,560 characters, so the full context can't fit and a shorter one must be
  // taken.
  const row = Object.fromEntries(Object.keys(properties).map((key) => [key, '很长的内容'.repeat(100)]));
  const aiContext = { schema: { type: 'object' as const, properties }, currentPageData: Array(20).fill(row) };
  const sent = buildFormDataAiContext({ formId: 7, label: '填报', aiContext });
  expect(sent.length).toBeLessThanOrEqual(60_000);
  // The count is of the fields described, which end at 300, not of the 400 in the schema.
  expect(JSON.parse(sent)).toMatchObject({ form_id: 7, field_count: 300 });
});

test('fields, rows and values are told as far as a model needs them', () => {
  const schema: FormSchema = {
    type: 'object',
    properties: {
      secret: { ...text('内部'), hasReturnParams: false },
      items: {
        type: 'array',
        items: { type: 'object', required: ['amount'], properties: { amount: { type: 'number' }, kind: text('类') } },
      },
    },
  };
  const summaries = extractFieldSummaries(schema);
  expect(summaries.map(({ path, required }) => [path, required])).toEqual([
    ['items', false],
    ['items[].amount', true],
    ['items[].kind', false],
  ]);
  // The first row has known keys, so `note` is dropped. The second has none, so its own keys are
  // shown, without the internal one.
  expect(
    compactRows(
      [
        { id: 1, items: [], note: 'x' },
        { note: 'y', __key: 1 },
      ],
      summaries,
    ),
  ).toEqual([{ id: 1, items: [] }, { note: 'y' }]);
  // `b` and `d` lie at depth 2, where an object is told by its keys and a list by its length.
  expect(compactValue({ a: { b: { c: 1 }, d: [1] } })).toEqual({
    a: { b: { type: 'object', keys: ['c'] }, d: { type: 'array', length: 1 } },
  });
});

const submit = (result: object, more = {}) => ({
  name: 'submit_form_data',
  output: JSON.stringify({ result }),
  ...more,
});

// In the fifth case the submission counts although it says nothing of success, and the confirmed
// approval beside it is not consulted.
test.each([
  [{ name: 'agent', sub_tools: [submit({ success: true, verified: true })] }, true],
  [submit({ success: true, verified: false }), false],
  [submit({ success: true, verified: true }, { status: 'error' }), false],
  [{ name: 'x', direct_tool_name: 'approve_form_data', output: { success: true, verified: true } }, true],
  [
    {
      name: 'agent',
      sub_tools: [submit({}), { name: 'approve_form_data', output: { success: true, verified: true } }],
    },
    false,
  ],
  [{ name: 'search', output: 'no json' }, false],
])('%o has written: %s', (tool, expected) => {
  expect(isWriteActionSuccess(tool as never)).toBe(expected);
});
