/*
 * Checks how stored messages are brought into the shape of live ones, and how a timeline is split
 * for display. Most cases feed older forms: stop notices written into the text, numeric call ids,
 * questions kept as a JSON block, answers without a timeline. Some call a single step directly,
 * others go through `normalizeLoadedMessages` to show that the step takes effect there.
 */
import { expect, test } from 'vitest';
import {
  buildLegacyAnswerSegments,
  normalizeCancelNoticeContent,
  normalizeLoadedMessages,
  stripLegacyProcessTexts,
  synthesizeFallbackTimeline,
} from './storedMessages';
import { splitTimelineForDisplay } from './timelineDisplay';
import type { Message, TimelineNode, ToolRecord } from './types';

const node = (kind: TimelineNode['kind'], content = '', phase?: TimelineNode['phase']) =>
  ({ id: `${kind}-${content}`, kind, content, phase, order: 0, is_streaming: false }) as TimelineNode;
/**
 * Flattens both parts to text such as 'text1 tool', so a row can show kind, content and order at
 * once.
 */
const split = (timeline: TimelineNode[], answer?: string) => {
  const { processNodes, answerNodes } = splitTimelineForDisplay(timeline, answer);
  return [processNodes, answerNodes].map((nodes) => nodes.map(({ kind, content }) => kind + content).join(' '));
};

// Without phases, the text after the last tool is the answer, and text without tools is all
// answer. With phases, the process text 'late', which follows the answer, shows in neither part.
// In the last row the answer is passed in separately, and the process keeps one copy of it despite
// the different spacing.
test.each([
  [[node('text', '1'), node('tool'), node('text', '2')], '', ['text1 tool', 'text2']],
  [[node('text', '1'), node('text', '2')], '', ['', 'text1 text2']],
  [[node('reasoning', 'r')], '', ['reasoningr', '']],
  [
    [
      node('text', 'a', 'process'),
      node('tool', '', 'process'),
      node('text', 'b', 'answer'),
      node('text', 'late', 'process'),
    ],
    '',
    ['texta tool', 'textb'],
  ],
  [[node('text', ' a  b ', 'process'), node('text', 'a b')], 'a b', ['texta b', '']],
])('timeline %# splits into process and answer', (timeline, answer, parts) => {
  expect(split(timeline, answer)).toEqual(parts);
});

// The warning sign or a rule alone does not make a notice: the last two rows keep their content
// and yield no reason.
test.each([
  ['⚠️用户取消了本次对话', '', '用户取消了本次对话'],
  ['⚠️ 超时\n---\n*⚠️ 超时*', '', '超时'],
  ['部分答案\n\n---\n*⚠️ 用户停止 *', '部分答案', '用户停止'],
  ['⚠️注意安全', '⚠️注意安全', undefined],
  ['a\n---\nb', 'a\n---\nb', undefined],
])('cancel notice in %j', (stored, content, reason) => {
  expect(normalizeCancelNoticeContent(stored)).toEqual(reason ? { content, reason } : { content });
});

test('the calls of a stored answer have the ids of live ones', () => {
  // Stored ids can be numbers. Call and timeline node must both end up with '5' as text, or
  // comparing them strictly would fail.
  const ids = { call_id: 5, activity_id: 6 } as unknown as Partial<ToolRecord>;
  const tools = [{ name: 'Read', status: 'success', ...ids }] as ToolRecord[];
  const timeline = [{ kind: 'tool', tool_call_id: 5 }] as unknown as TimelineNode[];
  const [message] = normalizeLoadedMessages([
    { id: 'm', role: 'assistant', content: '', tools, metadata: { timeline } },
  ]);
  expect([message?.tools, message?.timeline]).toMatchObject([
    [{ call_id: '5', activity_id: '6' }],
    [{ tool_call_id: '5' }],
  ]);
});

test('an old stop notice opens as an empty stopped answer', () => {
  const [message] = normalizeLoadedMessages([{ id: 'm', role: 'assistant', content: '⚠️用户取消了本次对话' }]);
  expect(message).toMatchObject({ content: '', metadata: { interrupted: true, cancel_reason: '用户取消了本次对话' } });
});

// The broken block has unescaped quotes, a raw line break and an end cut off inside "tru". Its
// text and questions are still recovered, but the unfinished flag reads as false.
test.each([
  ['valid', '{"assistant_message":"请补充","open_questions":["时间？"],"ready_to_publish":true}', true],
  [
    'broken',
    '{"assistant_message":"用“每天”还是"每周"？\n请选择","skill_md":"# a "b"","open_questions":["时间？"],"ready_to_publish":tru',
    false,
  ],
])('questions stored as a %s JSON block become text and questions', (_kind, json, ready) => {
  const content = `\`\`\`JSON\n${json}\n\`\`\``;
  const [message] = normalizeLoadedMessages([{ id: 'm', role: 'assistant', content }]);
  expect(message?.content).toMatch(/^(请补充|用“每天”还是"每周"？\n请选择)$/);
  expect(message?.metadata?.task_skill_confirmation).toEqual({
    skill_updated: false,
    open_questions: ['时间？'],
    ready_to_publish: ready,
  });
});

test('a message without a timeline gets one of its reasoning, tools and answer', () => {
  const message: Message = {
    id: 'm',
    role: 'assistant',
    content: '答',
    reasoning: '想',
    tools: [{ name: 'Read', thinking: '先读', status: 'done' } as ToolRecord],
  };
  // The tool's `thinking` becomes a process text just before its call. Without tools no timeline
  // is made, even though reasoning is there.
  const ids = synthesizeFallbackTimeline(message)?.map(({ id }) => id);
  expect(ids).toEqual(['synth-reasoning-m', 'synth-process-1', 'synth-tool-2', 'synth-text-m']);
  expect(synthesizeFallbackTimeline({ ...message, tools: [] })).toBeUndefined();
  expect(synthesizeFallbackTimeline({ ...message, role: 'user' })).toBeUndefined();
});

test('old answers lose the process texts that they repeat, once each', () => {
  // The text is listed twice, but after the first removal the answer no longer starts with it, so
  // the later mention stays.
  expect(stripLegacyProcessTexts('先查。共 3 件，先查。', ['先查。', '先查。'])).toBe('共 3 件，先查。');
  // '甲' is taken from the first segment only, the second keeps its own, and the third is used up
  // by '图' and disappears.
  const segments = ['甲 乙', ' 甲', '图'].map((content) => ({ type: 'text' as const, content }));
  expect(buildLegacyAnswerSegments(segments, ['甲', '图'])?.map(({ content }) => content)).toEqual(['乙', '甲']);

  // Only the first message opens with the tool's `thinking`; the second ends with it and so gets
  // no separate `answer_content`.
  const tools = [{ name: 'Read', thinking: '好的', status: 'success' }] as ToolRecord[];
  const [repeats, answers] = normalizeLoadedMessages([
    { id: 'a', role: 'assistant', content: '好的共 3 件', tools },
    { id: 'b', role: 'assistant', content: '共 3 件，好的', tools },
  ]);
  expect(repeats?.answer_content).toBe('共 3 件');
  expect(answers?.answer_content).toBeUndefined();
});
