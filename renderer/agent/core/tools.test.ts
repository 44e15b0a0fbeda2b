/*
 * Checks how tool calls are named, which of them are shown, which record a timeline node stands
 * for, and how durations and statuses read. The cases call the functions directly on records built
 * in place, so they share no changing state and can run in any order. A small helper supplies a
 * finished call, and each case overrides only the members that matter to it.
 */
import { expect, test } from 'vitest';
import { toolNames } from '../../locales/zh/components/agentChat.json';
import {
  formatDuration,
  getToolDisplayName,
  getToolDisplayStatus,
  getToolDurationValue,
  getVisibleProcessTools,
  MCP_TOOL_DISPLAY_NAMES,
  resolveToolFromTimelineNode,
} from './tools';
import type { Message, TimelineNode, ToolRecord } from './types';

const tool = (name: string, more: Partial<ToolRecord> = {}): ToolRecord => ({ name, status: 'done', ...more });

// A display name equal to the tool's own name counts as none, so Bash gets its built-in text,
// while a different one is kept. The "constructor" row fails if the lookup ever reaches members
// that the table inherits.
test.each<[Partial<ToolRecord>, string]>([
  [{ name: 'handoff_to_expert', is_handoff: true, to_agent: '财务专家', display_name: '转交' }, '转交给 财务专家'],
  [{ name: 'use_tool_namespace', display_name: '工具域' }, '任务处理'],
  [{ name: 'use_tool_namespace', display_name: '检索' }, '检索'],
  [{ name: 'Bash', display_name: 'Bash' }, '执行命令'],
  [{ name: 'Bash', display_name: '运行脚本' }, '运行脚本'],
  [{ name: 'constructor' }, 'constructor'],
  [{}, ''],
])('%o is shown as "%s"', (record, name) => {
  expect(getToolDisplayName(record)).toBe(name);
});

test('every tool with a name of ours has it among the page texts', () => {
  // The comparison works both ways: a name added to or changed in just one of the two tables fails
  // here.
  expect(toolNames).toEqual(MCP_TOOL_DISPLAY_NAMES);
});

test('a call that opened a group of tools goes when a sub-agent shows the work in detail', () => {
  const wrapper = (namespace?: string) => tool('use_tool_namespace', { is_namespace_wrapper: true, namespace });
  const step = tool('analyst', { is_sub_agent: true, namespace: 'x' });
  const other = wrapper('y');
  // The wrapper for x goes because the step covers x, and the one without a namespace goes as
  // well. The wrapper for y stays, as no sub-agent shows that group.
  expect(getVisibleProcessTools([wrapper('x'), null, wrapper(), step, other])).toEqual([step, other]);
  // With no sub-agent in the list nothing is hidden; only the undefined entry is dropped.
  expect(getVisibleProcessTools([wrapper('x'), undefined])).toHaveLength(1);
});

test('each of several running calls has its own row', () => {
  const tools = [tool('a', { call_id: '1', status: 'running' }), tool('b', { activity_id: '2', status: 'running' })];
  const message = { id: 'm', role: 'agent', content: '', tools } as Message;
  const node = (ids: Partial<TimelineNode>): TimelineNode => ({
    id: 'n',
    kind: 'tool',
    is_streaming: true,
    order: 0,
    ...ids,
  });
  // The id "2" is found as an activity id. An unknown id on a streaming node falls back to the
  // first running call, which is a.
  expect(resolveToolFromTimelineNode(message, node({ tool_call_id: '2' }))?.name).toBe('b');
  expect(resolveToolFromTimelineNode(message, node({ tool_call_id: 'unknown' }))?.name).toBe('a');
  expect(resolveToolFromTimelineNode(message, { ...node({ tool_call_id: '1' }), kind: 'text' })).toBeUndefined();
});

// The longest nested call counts, not the sum, and sub_duration comes before it. If no nested call
// has a duration, the outer 9 is not used instead.
test.each<[Partial<ToolRecord>, number | undefined]>([
  [{ duration: 0.8 }, 0.8],
  [{ duration: 9, sub_tools: [tool('a', { duration: 2 }), tool('b', { duration: 3 })] }, 3],
  [{ sub_duration: 1, sub_tools: [tool('a', { duration: 2 })] }, 1],
  [{ duration: 9, sub_tools: [tool('a')] }, undefined],
])('duration of %o', (record, seconds) => {
  expect(getToolDurationValue(tool('t', record))).toBe(seconds);
});

// 0.04 rounds to 0 and is raised to 0.1, so that a short call does not read as none. 59.7 is
// rounded to 60 before the split into minutes, which avoids "60s".
test.each([
  [0.04, '0.1s'],
  [0.84, '0.8s'],
  [12.4, '12s'],
  [59.7, '1m'],
  [125, '2m 5s'],
  [undefined, ''],
])('%s seconds read "%s"', (seconds, text) => {
  expect(formatDuration(seconds)).toBe(text);
});

// Stopping the run changes only calls that are still open, and awaiting_result keeps a call open
// even if its status is "done".
test.each<[Partial<ToolRecord>, boolean, string]>([
  [{ status: 'running' }, false, 'running'],
  [{ status: 'running' }, true, 'cancelled'],
  [{ status: 'done', awaiting_result: true }, true, 'cancelled'],
  [{ status: 'failure' }, true, 'error'],
  [{ status: 'error', error_message: '用户拒绝了该操作' }, false, 'refused'],
  [{ status: 'done', result_missing: true }, false, 'unfinished'],
  [{ status: 'success' }, true, 'done'],
  [{ status: 'done', is_sub_agent: true, sub_status: 'error' }, false, 'error'],
])('%o with a stopped run %s is %s', (record, isStopped, status) => {
  expect(getToolDisplayStatus(tool('t', record), isStopped)).toBe(status);
});
