/*
 * Checks the logic behind the panels without rendering: which artifacts an editor accepts, what
 * RunResults hands to a host, where a panel begins and which resources it names. Small factories
 * build tool records and messages, and a test adds only the members it is about. RunResults is
 * used as in a real run, with begin before deliver.
 */
import { expect, test, vi } from 'vitest';
import type { Message, ToolRecord } from '../core/types';
import { resolveInitialConversationId } from './ConversationSync';
import { normalizeEditorUpdateArtifact } from './editorUpdates';
import { RunResults } from './RunResults';
import { resolveActiveResources } from './resources';

/**
 * The valid case. A row of the table below replaces whole members of it, one at a time.
 */
const update = {
  type: 'editor_update',
  schema_version: 1,
  target: 'sql',
  code: 'select 1',
  validation: { status: 'success' },
  preview: { columns: [], data: [] },
};

// The version is compared strictly, so '1' fails. The target request_signer is known, but it needs
// lists of assumptions, test cases and diagnostics instead of columns and data.
test.each([
  ['as it is', {}, true],
  ['with its version as a text', { schema_version: '1' }, false],
  ['for an unknown editor', { target: 'poem' }, false],
  ['that failed its check', { validation: { status: 'error' } }, false],
  ['without code', { code: ' ' }, false],
  ['with the preview of another editor', { target: 'request_signer' }, false],
])('an editor update %s', (_case, change, isValid) => {
  expect(normalizeEditorUpdateArtifact({ ...update, ...change }) !== null).toBe(isValid);
});

const tool = (call_id: string, more: Partial<ToolRecord> = {}): ToolRecord => ({
  name: 'tool',
  call_id,
  status: 'done',
  ...more,
});
const answer = (tools: ToolRecord[], content = ''): Message => ({ id: 's-1', role: 'agent', content, tools });
const preview = { artifacts: [{ type: 'report_config_preview' }] };

test('each result of a run is handed over once, and of two previews the last', () => {
  const results = new RunResults();
  const old = answer([tool('t-0', preview)]);
  const finished = { ...answer([tool('t-1', preview), tool('t-2'), tool('t-3', preview)]), id: 's-2' };
  const onToolResult = vi.fn();
  results.begin([old]);
  results.deliver([old, finished], 'sql', { onToolResult });
  results.deliver([old, finished], 'sql', { onToolResult });
  // t-0 was finished before the run began, and t-1 gives way to the later preview t-3. The second
  // delivery adds nothing, since the keys of t-2 and t-3 are remembered.
  expect(onToolResult.mock.calls.map(([{ call_id }]) => call_id)).toEqual(['t-2', 't-3']);
  // The panel is opened again on the same conversation, and the next run brings nothing.
  const later = new RunResults();
  // A new instance remembers nothing, so begin has to take in what is already finished, including
  // t-1, which was never handed over.
  later.begin([old, finished]);
  later.deliver([old, finished], 'sql', { onToolResult });
  expect(onToolResult).toHaveBeenCalledTimes(2);
});

test('generated code goes to hosts that take no editor updates, unless a preview shows the result', () => {
  // Two blocks match sql because case is ignored. The later one wins, and the js block after it
  // doesn't count.
  const text = '```sql\nselect 1\n```\n再试\n```SQL\nselect 2\n```\n```js\n3\n```';
  // Begins with an empty conversation, so whatever the messages contain is new. Helper messages
  // come after the answer, as they do in a run.
  const deliver = (tools: ToolRecord[], receiver: object, helpers: Message[] = []) => {
    const onCodeGenerated = vi.fn();
    const results = new RunResults();
    results.begin([]);
    results.deliver([answer(tools, text), ...helpers], 'sql', { onCodeGenerated, ...receiver });
    return onCodeGenerated.mock.calls.flat();
  };
  expect(deliver([], {})).toEqual(['select 2']);
  // The helper speaks last but has no code block. The code is still found, so the answer it was
  // asked from is the one that is searched.
  expect(deliver([], {}, [{ ...answer([], '查过了'), id: 's-2', parent_step_id: 's-1' }])).toEqual(['select 2']);
  expect(deliver([tool('t-1', preview)], {})).toEqual([]);
  const onEditorUpdate = vi.fn();
  const part = tool('t-2', { artifacts: [update] });
  // The update sits one level down, in a part of the call. The copy that is still running has the
  // same artifact and must not add a second update.
  expect(deliver([tool('t-1', { sub_tools: [part, { ...part, status: 'running' }] })], { onEditorUpdate })).toEqual([]);
  expect(onEditorUpdate).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ code: 'select 1' }));
  // The same part, as a running conversation has it: with its helper's step, too.
  onEditorUpdate.mockClear();
  // The messages are gone through from the end: step s-2 is met first, so t-1, which points to it,
  // loses its parts. The update then comes from the helper's own message alone.
  const asked = tool('t-1', { sub_step_id: 's-2', sub_tools: [part] });
  deliver([asked], { onEditorUpdate }, [{ ...answer([part]), id: 's-2', step_id: 's-2', parent_step_id: 's-1' }]);
  expect(onEditorUpdate).toHaveBeenCalledOnce();
});

// An undefined name leaves the choice to the record, whose id may be nested and becomes a string.
// An empty name is a choice too: it gives null and the record is ignored.
test.each([
  [undefined, { ai_conversation_id: { id: 7 } }, '7'],
  [undefined, { ai_conversation_id: 'c-1' }, 'c-1'],
  [undefined, undefined, null],
  ['', { ai_conversation_id: 'c-1' }, null],
  ['c-2', { ai_conversation_id: 'c-1' }, 'c-2'],
])('the host names %j, its record %j: the panel begins with %j', (host, record, start) => {
  expect(resolveInitialConversationId(host, record)).toBe(start);
});

test('a host that fails to name its resources gets the fallback', () => {
  const fallback = [{ type: 'form', id: 1 }];
  const failing = () => {
    throw new Error('not ready');
  };
  // Compares by identity: the fallback comes back as the same array, not as a copy.
  expect(resolveActiveResources(failing, [], fallback)).toBe(fallback);
  expect(resolveActiveResources(undefined, [{ type: 'form', id: 2 }], fallback)).toEqual([{ type: 'form', id: 2 }]);
});
