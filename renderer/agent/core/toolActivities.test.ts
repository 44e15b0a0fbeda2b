/*
 * Checks how raw records of tool calls become the tools of a message. Records of one call are
 * merged, a record is turned into a tool with a name and a purpose for display, tools are attached
 * to their messages, and the lists of process and answer are joined without repeats. The tests
 * feed hand-written records to these steps one by one and share nothing but the small catalogue of
 * names in `metadata`. Where they use `toMatchObject`, fields that a case does not list stay
 * unchecked.
 */
import { expect, test } from 'vitest';
import {
  attachToolsFromActivities,
  buildToolFromActivity,
  dedupeToolActivities,
  mergeProcessTools,
  type ToolActivity,
} from './toolActivities';
import type { Message, ToolRecord } from './types';

test('the records of one call become one, with the newest of each part', () => {
  // The last record does not simply win: its empty output leaves 'text' in place, and the status
  // stays 'late' although 'older' follows. `null` is dropped.
  const merged = dedupeToolActivities([
    { call_id: '1', tool_name: 'Read', tool_input: '{"path":"a"}', status: 'running' },
    { tool_name: 'nameless' },
    { call_id: '1', output: 'text', status: 'success' },
    null,
    { call_id: '1', status: 'late', purpose: '读取文件' },
    { call_id: '1', status: 'older', output: '' },
  ]);
  expect(merged).toHaveLength(2);
  expect(merged[0]).toMatchObject({
    tool_name: 'Read',
    status: 'late',
    purpose: '读取文件',
    input: '{"path":"a"}',
    tool_output: 'text',
    input_available: true,
    output_available: true,
  });
});

const metadata = { toolDisplayNames: { run: '运行' }, namespaceDisplayNames: { data: '数据' }, loaded: true };

// The first case breaks off inside the JSON, yet its namespace, task and inner tool must be found.
// It is named after the inner tool, the second after the namespace, because no tool is given
// there.
test.each<[string, ToolActivity, Partial<ToolRecord>]>([
  [
    'cut-off input',
    { tool_input: '{"namespace":"data","task":"汇总销售","tool_name":"fetch_data","tool_input":{"ta' },
    { display_name: '数据获取', purpose: '汇总销售', namespace: 'data', direct_tool_name: 'fetch_data' },
  ],
  [
    'input in the purpose',
    { purpose: ' {"namespace":"data","task":"汇总"}' },
    { display_name: '数据', purpose: '汇总', is_namespace_wrapper: true },
  ],
  [
    'a search',
    { tool_input: { tool_name: 'web_search', task: '查价格', tool_input: '{"query":"钢材"}' }, purpose: '' },
    { display_name: 'web_search', purpose: '搜索: 钢材' },
  ],
  ['a search for nothing', { tool_input: { tool_name: 'web_search', task: '查价格' } }, { purpose: '查价格' }],
  ['no input', { tool_display_name: '工具域' }, { display_name: '工具域', purpose: '' }],
])('a call through a group of tools tells of the tool inside: %s', (_case, activity, record) => {
  expect(buildToolFromActivity({ tool_name: 'use_tool_namespace', ...activity }, metadata)).toMatchObject(record);
});

test('names come from the record, the catalogue, the built-in table, the tool itself', () => {
  const nameOf = (activity: ToolActivity) => buildToolFromActivity(activity, metadata)?.display_name;
  expect(nameOf({ tool_name: 'run', displayName: '跑' })).toBe('跑');
  expect(nameOf({ tool_name: 'run' })).toBe('运行');
  expect(nameOf({ tool_name: 'Glob' })).toBe('搜索文件');
  // A name that plain objects inherit: a careless lookup in a table would find a function here and
  // not a missing entry.
  expect(nameOf({ tool_name: 'toString' })).toBe('toString');
  expect(buildToolFromActivity({ call_id: '1' })).toBeUndefined();
});

test('stored messages get the tools of live ones, a sub-agent with its own calls', () => {
  const messages: Partial<Message>[] = [
    { id: 'q', role: 'user' },
    {
      id: 'a',
      tools: [],
      tool_activities: [
        { call_id: '1', tool_name: 'analyst', is_sub_agent: true, sub_step_id: 's2', status: 'success', duration: 2.1 },
        { call_id: '2', tool_name: 'Bash', status: 'needs_capability', error_message: 'no' },
      ],
    },
    { id: 'b', step_id: 's2', tool_activities: [{ call_id: '3', tool_name: 'fetch_data', status: 'success' }] },
  ];
  const [question, answer] = attachToolsFromActivities(messages);
  expect(question).toBe(messages[0]);
  expect(answer?.tools).toMatchObject([
    { status: 'done', sub_duration: 2.1, sub_tools: [{ name: 'fetch_data', status: 'done' }] },
    { status: 'error', error_message: 'no' },
  ]);
  // The next run may number its steps alike.
  const next = messages.map((message) => ({ ...message, tool_activities: message.tool_activities?.slice(0, 1) }));
  // The second run reuses step 's2' with another call. Its answer, at index 3 + 1 = 4, must get
  // 'Glob' and not the 'fetch_data' of the first run.
  next[2] = { ...next[2], tool_activities: [{ call_id: '4', tool_name: 'Glob' }] };
  const later = attachToolsFromActivities([...messages, ...next])[4];
  expect(later?.tools).toMatchObject([{ sub_tools: [{ name: 'Glob' }] }]);
  expect(attachToolsFromActivities(null)).toEqual([]);
});

test('a repeated action is dropped or merged, in its first place', () => {
  const tool = (call_id: string, more: Partial<ToolRecord> = {}): ToolRecord => ({
    name: 't',
    status: 'done',
    call_id,
    ...more,
  });
  const process = [tool('1', { input: 'in', duration: 2 }), tool('2')];
  // Repeats '1' from the process, holds one tool with an empty id, which has to stay, and has '3'
  // twice.
  const answer = [tool('1', { input: '', output: 'out', status: 'error' }), tool(''), tool('3'), tool('3')];
  const ids = (tools: ToolRecord[]) => tools.map((entry) => entry.call_id).join();
  expect(mergeProcessTools(process, answer)[0]).toBe(process[0]);
  expect(ids(mergeProcessTools(process, answer))).toBe('1,2,,3');
  const merged = mergeProcessTools(process, answer, 'merge');
  // The empty input does not replace 'in', while the status of the later record does replace
  // 'done'.
  expect(merged[0]).toMatchObject({ input: 'in', output: 'out', duration: 2, status: 'error', input_available: true });
  expect(ids(merged)).toBe('1,2,,3');
  // With no process before it the answer comes back whole, both entries of '3' included.
  expect(mergeProcessTools([], answer)).toEqual(answer);
});
