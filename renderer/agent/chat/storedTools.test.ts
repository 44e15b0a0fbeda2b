/*
 * Checks that stored messages come out with tools in the live form: hand-overs completed from the
 * metadata, names taken from the catalogue, malformed entries dropped. These cases run through
 * prepareStoredMessages, while the hand-over without a record is tried on mergeHandoffTools
 * directly.
 */
import { expect, test } from 'vitest';
import { EMPTY_METADATA } from '../core/toolActivities';
import type { Message } from '../core/types';
import { buildToolMetadata, mergeHandoffTools, prepareStoredMessages } from './storedTools';

test('a stored hand-over reads like a live one', () => {
  const [message] = prepareStoredMessages(
    [
      {
        id: 'm-1',
        role: 'assistant',
        tool_activities: [{ call_id: 't-1', tool_name: 'handoff_to_expert', purpose: '转交', status: 'success' }],
        metadata: { handoffs: [{ handoff_id: 'ho-1', from_agent: 'Lumo', to_agent: '财务专家' }] },
      },
    ],
    EMPTY_METADATA,
  );
  // Both agents come from the metadata, yet call_id stays 't-1'. The tool has also taken over
  // 'ho-1', so the same record adds no second entry.
  expect(message?.tools).toEqual([
    expect.objectContaining({ call_id: 't-1', display_name: '转交给 财务专家', purpose: 'Lumo 已转交给 财务专家' }),
  ]);
});

test('an answer that an expert took over without a record says so', () => {
  const known = { name: 'handoff_to_expert', status: 'done' as const, handoff_id: 'ho-1' };
  // The policy alone gives a hand-over with neither id nor recipient. It matches nothing known, so
  // it is added in front with the general wording.
  const tools = mergeHandoffTools([known], { metadata: { output_policy: 'handoff' } });
  expect(tools.map(({ display_name }) => display_name)).toEqual(['专家接管', undefined]);
  expect(mergeHandoffTools([known], { metadata: { handoffs: [{ handoff_id: 'ho-1' }] } })).toEqual([known]);
});

test('the catalogue names the tools of stored answers', () => {
  const metadata = buildToolMetadata([{ name: 'query_logistics', display_name: '查询物流', namespace: 'mcp' }]);
  const stored = { role: 'assistant' as const, tool_activities: [{ tool_name: 'query_logistics' }] };
  expect(prepareStoredMessages([stored], metadata)[0]?.tools?.[0]?.display_name).toBe('查询物流');
  // A namespace without a display name stands for itself.
  expect(metadata.namespaceDisplayNames).toEqual({ mcp: 'mcp' });
});

test('records of another form than expected keep no conversation closed', () => {
  const tools = [null, { name: 'Task', sub_tools: [null, { name: 'Read' }] }];
  // A string in place of the list counts as no hand-overs, and 'success' must come out as 'done'.
  const metadata = { handoffs: 'none', process_tools: [null, { name: 'Bash', status: 'success' }] };
  const stored = { role: 'assistant', content: '好的', tools, metadata } as unknown as Message;
  const [message] = prepareStoredMessages([stored], buildToolMetadata([]));
  expect(message?.tools).toEqual([
    expect.objectContaining({ name: 'Bash', status: 'done' }),
    { name: 'Task', sub_tools: [{ name: 'Read' }] },
  ]);
  const plain = { role: 'assistant', content: '好的', tools: null, metadata: null } as unknown as Message;
  expect(prepareStoredMessages([plain], EMPTY_METADATA)).toEqual([{ role: 'assistant', content: '好的' }]);
});
