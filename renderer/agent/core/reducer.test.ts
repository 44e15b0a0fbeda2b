import { expect, test } from 'vitest';
import { formatInteractionAnswers, mergePendingInteraction } from './interactions';
import { EMPTY_CHAT_STATE, finalizeTransientRunState, sseEventReducer } from './reducer';
import { mergeTimelines } from './timeline';
import { getMessageAnswerText } from './timelineDisplay';
import type { ChatState, ChatStreamEvent, InteractionItem, Message, TimelineNode, WaitingItem } from './types';

const user: Message = { id: 'u', role: 'user', content: '你好' };
const asked: ChatState = { ...EMPTY_CHAT_STATE, messages: [user], isStreaming: true };
const fold = (events: ChatStreamEvent[], state = asked, options = {}) =>
  events.reduce((folded, event) => sseEventReducer(folded, event, options), state);
const text = (content: string, step_id = 's-1'): ChatStreamEvent => ({
  type: 'agent_chunk',
  kind: 'text',
  content,
  step_id,
});
const thought = (content: string): ChatStreamEvent => ({
  type: 'agent_chunk',
  kind: 'reasoning',
  content,
  step_id: 's-1',
});
const start = (call_id: string, more = {}): ChatStreamEvent => ({
  type: 'tool_start',
  step_id: 's-1',
  call_id,
  tool_name: 'Read',
  ...more,
});
const result = (call_id: string, more = {}): ChatStreamEvent => ({
  type: 'tool_result',
  step_id: 's-1',
  call_id,
  status: 'success',
  ...more,
});
const last = (state: ChatState) => state.messages.at(-1)!;

test('pieces of one kind grow one node, and another kind begins the next', () => {
  const message = last(fold([text('先'), text('查'), thought('想'), text('答')]));
  expect(message.timeline?.map(({ kind, content, is_streaming }) => [kind, content, is_streaming])).toEqual([
    ['text', '先查', false],
    ['reasoning', '想', false],
    ['text', '答', true],
  ]);
  expect(message.content).toBe('先查答');
});

test('a result changes only the members it has, and a missing duration is forgotten', () => {
  const called = fold([start('t', { tool_input: 'in' }), result('t', { tool_output: 'out', duration: 2 })]);
  const kept = last(fold([start('t'), result('t', { status: 'needs_capability' })], called)).tools?.[0];
  expect(kept).toMatchObject({ input: 'in', output: 'out', status: 'error', duration: undefined });
  expect(last(fold([result('t', { tool_output: '' })], called)).tools?.[0]?.output).toBe('');
  expect(last(fold([start('t')], called)).timeline).toHaveLength(1);
});

test('a call without any id keeps its own node and record together', () => {
  const message = last(fold([{ type: 'tool_start', step_id: 's-1', tool_name: 'Ls' }]));
  const node = message.timeline?.[0];
  expect(node?.id).toBe(`tool-${node?.tool_call_id}`);
  expect(message.tools?.[0]?.call_id).toBe(node?.tool_call_id);
});

test('a sub-agent shows as a tool with its own calls, and as a step', () => {
  const state = fold([
    start('agent', { is_sub_agent: true, sub_step_id: 's-2' }),
    { type: 'agent_start', step_id: 's-2', parent_step_id: 's-1' },
    start('inner', { step_id: 's-2' }),
    result('inner', { step_id: 's-2', duration: 0.8 }),
    { type: 'sub_agent_done', step_id: 's-2', content: '120 万' },
    result('agent', { duration: 2.1 }),
  ]);
  expect(state.messages[1]?.tools?.[0]).toMatchObject({ status: 'done', sub_status: 'done', sub_duration: 2.1 });
  expect(state.messages[1]?.tools?.[0]?.sub_tools).toMatchObject([{ call_id: 'inner', status: 'done', duration: 0.8 }]);
  expect(last(state)).toMatchObject({ content: '120 万', parent_step_id: 's-1', is_streaming: false });
});

test('a second run with the same step ids writes into messages of its own', () => {
  const first = finalizeTransientRunState(fold([text('一')]));
  const second = fold([text('二')], { ...first, messages: [...first.messages, { ...user, id: 'u2' }] });
  expect(second.messages.map((message) => message.content)).toEqual(['你好', '一', '你好', '二']);
  expect(new Set(second.messages.map((message) => message.id)).size).toBe(4);
});

test('a hand-off marks the manager’s tool; an expert’s error is told but not folded', () => {
  const handoff = { manager_step_id: 's-1', handoff_id: 'h', to_agent: '财务专家' };
  const moved = fold([start('t', { tool_name: 'handoff_to_expert' }), { type: 'handoff', ...handoff }]);
  expect(last(moved)).toMatchObject({ status_text: '已接管：财务专家', is_streaming: false });
  expect(last(moved).tools?.[0]).toMatchObject({
    display_name: '转交给 财务专家',
    status: 'done',
    purpose: 'AI 助手 已转交给 财务专家',
  });

  const failed = fold(
    [
      { type: 'agent_start', step_id: 's-2' },
      { type: 'error', step_id: 's-2', message: 'x', ...handoff },
    ],
    moved,
  );
  expect(last(failed)).toMatchObject({ content: '专家执行遇到问题，正在退回 AI 助手继续处理。', content_type: 'text' });
  expect(failed.messages[1]?.tools?.[0]?.status).toBe('error');
  expect(failed.collapsedIds.size).toBe(0);
});

test('an error folds its step and keeps what was written; without a step it is a notice of its own', () => {
  const error = { type: 'error', message: '429 too many requests', error_code: 'RATE' };
  const failed = fold([text('一半'), start('t'), { ...error, step_id: 's-1' }]);
  expect(last(failed)).toMatchObject({ content: '一半', content_type: 'error', is_streaming: false });
  expect(last(failed).metadata).toMatchObject({ error_message: '429 too many requests', error_code: 'RATE' });
  expect(last(failed).tools?.[0]).toMatchObject({ status: 'done', result_missing: true });
  expect([...failed.collapsedIds]).toEqual([last(failed).id]);
  expect(fold([text('一半'), { ...error, step_id: 's-1' }], asked, { autoCollapse: false }).collapsedIds.size).toBe(0);

  const general = fold([text('一半'), { type: 'error', message: '{"detail":"Token has expired"}' }]);
  expect(last(general)).toMatchObject({ content: 'Token has expired', content_type: 'error' });
  expect(general.messages[1]).toMatchObject({ content: '一半', content_type: 'text' });
});

test('the server’s final timeline takes the place of the live one, node by node', () => {
  const live = last(fold([text('草稿'), start('t')])).timeline!;
  const timeline = [{ id: 'x', kind: 'text', content: '定稿', phase: 'answer' }] as Message['timeline'];
  const ended = last(fold([text('草稿'), { type: 'agent_end', step_id: 's-1', content: '定稿', timeline }]));
  expect(ended.timeline).toMatchObject([{ kind: 'text', content: '定稿', phase: 'answer', is_streaming: false }]);
  expect(ended.timeline?.[0]?.id).not.toBe('x');
  expect(live).toHaveLength(2);
});

test('the answer is what follows the last tool, also when the final text begins with the whole process', () => {
  const events = [text('先查。'), start('t'), result('t'), text('共 3 件。')];
  expect(getMessageAnswerText(last(fold(events)))).toBe('共 3 件。');
  const end = { type: 'agent_end', step_id: 's-1', content: '先查。共 3 件。' };
  expect(getMessageAnswerText(last(fold([...events, end])))).toBe('共 3 件。');
  expect(getMessageAnswerText(last(fold([...events, { ...end, content: '共 4 件。' }])))).toBe('共 4 件。');
});

test('"done" ends all that ran, and leaves usage and open questions on the answer', () => {
  const confirmation = {
    open_questions: ['执行时间？', { question: '给谁？', options: ['张三'], required: false }, {}],
  };
  const token_usage = { total_tokens: 9 };
  const state = fold([
    { type: 'session', conversation_id: 'c-1', run_id: 'r-1' },
    { type: 'agent_pending', agent_display_name: '甲' },
    text('好'),
    { type: 'agent_pending', agent_display_name: '乙' },
    { type: 'done', message_id: 'm-2', metadata: { task_skill_confirmation: confirmation, token_usage } },
  ]);
  expect(state).toMatchObject({ conversationId: 'c-1', isStreaming: false, activeRunId: null });
  expect(state.messages).toHaveLength(2);
  expect(last(state).metadata?.token_usage).toEqual(token_usage);
  const [question] = state.pendingInteractions as InteractionItem[];
  expect(question).toMatchObject({ interaction_id: 'task-skill-confirmation-m-2', response_mode: 'chat_message' });
  expect(question?.payload?.questions).toMatchObject([
    { id: 'question-1', header: '问题 1', question: '执行时间？', required: true },
    { id: 'question-2', options: [{ label: '张三', value: '张三' }], required: false },
  ]);
});

test('waiting items are one each, oldest first, and leave when they are settled', () => {
  const approval = (approval_id: string, created_at?: string) =>
    ({ kind: 'approval', approval_id, created_at }) as WaitingItem;
  const list = [approval('a', '2026-01-02'), approval('b', '2026-01-01'), approval('c', 'soon')].reduce(
    mergePendingInteraction,
    [] as readonly WaitingItem[],
  );
  expect(list.map((item) => item.kind === 'approval' && item.approval_id)).toEqual(['c', 'b', 'a']);

  const event = { type: 'confirmation_required', approval_id: 'p-1', tool_input: { to: '张三' } };
  const { tool_input, ...loaded } = event;
  const twice = fold([event, { ...loaded, arguments_preview: tool_input }, loaded]);
  expect(twice.pendingInteractions).toHaveLength(1);
  const question = { type: 'user_interaction_required', interaction_id: 'p-1', kind: 'question' };
  const both = fold([question], twice);
  const left = fold([{ type: 'user_interaction_resolved', interaction_id: 'p-1', kind: 'question' }], both);
  expect(left.pendingInteractions).toMatchObject([{ kind: 'approval', tool_input }]);
});

test('what names no step belongs to the agent that answers, not to its helper', () => {
  const helper = { type: 'agent_start', step_id: 's-2', parent_step_id: 's-1' };
  const files = { type: 'message_files', file_links: [{ filename: '汇总.csv' }] };
  const { messages } = fold([text('好'), helper, files]);
  expect(messages.map(({ file_links }) => file_links?.length)).toEqual([undefined, 1, undefined]);
});

test('the expert’s work follows the manager’s, each call once', () => {
  const node = (id: string, tool_call_id?: string) => ({ id, kind: tool_call_id ? 'tool' : 'text', tool_call_id });
  const manager = [node('1'), node('2', 'a'), node('3', 'b'), node('4', 'b')] as TimelineNode[];
  const expert = [node('5', 'a'), node('6')] as TimelineNode[];
  expect(
    mergeTimelines(manager, expert)
      .map(({ id }) => id)
      .join(''),
  ).toBe('1356');
  expect(mergeTimelines([], expert)).toBe(expert);
});

test('answers go into a chat message by their labels', () => {
  const interaction = {
    payload: {
      questions: [
        {
          id: 'a',
          header: '范围',
          options: [{ label: '华东', value: 'east' }, { label: '华南', value: 2 }, { label: '全国' }, '海外'],
        },
        { id: 'b', question: '还有吗？' },
      ],
    },
  } as unknown as InteractionItem;
  const answers = { a: { values: ['east', '2', '全国', '海外', 'gone'], text: '含上海' }, b: { values: [], text: '' } };
  expect(formatInteractionAnswers(interaction, { action: 'submitted', answers })).toBe(
    '以下是对待确认问题的回答：\n范围：华东；华南；全国；海外；gone；含上海\n还有吗？：',
  );
});

test('messages that an event doesn’t touch stay the same objects', () => {
  const earlier = Array.from({ length: 50 }, (_, index): Message => ({ ...user, id: `m-${index}` }));
  const state = fold(
    Array.from({ length: 1000 }, () => text('字')),
    { ...asked, messages: earlier },
  );
  expect(state.messages.slice(0, 50).every((message, index) => message === earlier[index])).toBe(true);
  expect(last(state).content).toHaveLength(1000);
});
