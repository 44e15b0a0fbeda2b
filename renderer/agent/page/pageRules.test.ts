/*
 * Checks the rules behind the page that need no browser: the order of groups, how a skill draft is
 * read out of a model's answer, and which files may go with it. The functions are called directly
 * with small inputs.
 */
import { expect, test } from 'vitest';
import type { Message } from '../core/types';
import { extractGeneratedDraft, getMessageFiles } from './skill/skillDraft';
import { moveGroup, togglePinned } from './state/groups';

/**
 * Groups 1 to 3 are pinned, 4 is not, and `sort_order` runs from 0 to 3.
 */
const groups = [1, 2, 3, 4].map((id) => ({ id, name: `组${id}`, is_pinned: id < 4, sort_order: id - 1 }));
const orderOf = (list: typeof groups) => list.map(({ id, is_pinned }) => (is_pinned ? `${id}*` : id)).join(' ');

test('pinned groups stand first, wherever a group is pinned, unpinned or dragged to', () => {
  // Group 1 lands right behind the pinned ones, before 4, and the order is numbered anew without
  // gaps.
  const unpinned = togglePinned(groups, 1);
  expect(orderOf(unpinned as typeof groups)).toBe('2* 3* 1 4');
  expect(unpinned.map(({ sort_order }) => sort_order)).toEqual([0, 1, 2, 3]);
  expect(orderOf(togglePinned(groups, 4) as typeof groups)).toBe('4* 1* 2* 3*');
  // Dragged to the top, the unpinned 4 still stays behind all pinned groups.
  expect(orderOf(moveGroup(groups, 4, 1) as typeof groups)).toBe('1* 2* 3* 4');
  expect(orderOf(moveGroup(groups, 1, 3) as typeof groups)).toBe('2* 3* 1* 4');
});

/**
 * The name is a parameter because a draft may stand in a block with another label.
 */
const fence = (text: string, name = 'json') => `\`\`\`${name}\n${text}\n\`\`\``;

test.each([
  ['the valid one of two blocks', `${fence('{"name":"a"}')} ${fence('{"name":')}`, 'a'],
  ['the last of two valid blocks', `${fence('{"name":"a"}')} ${fence('{"name":"b"}', 'skill-draft-json')}`, 'b'],
  ['an object in the text', '草稿如下：{"name":" c "}，请确认', 'c'],
])('a skill is read from %s', (_case, answer, name) => {
  expect(extractGeneratedDraft(answer, undefined).draft.name).toBe(name);
});

test('a draft brings its tools, and the requirements come from the conversation', () => {
  // Lines are joined, and tools trimmed, freed of duplicates and of empty entries.
  const answer = fence('{"body":["一","二"],"allowed_tools":[" x ","x",""],"warnings":["注意",""]}');
  const { draft, warnings } = extractGeneratedDraft(answer, {
    tool_candidates: [{ name: 'y' }, {}],
    connector_requirements: [{ connector_type: ['wecom', 'mail'] }, { instance_ref: 'i' }],
  });
  expect(draft).toMatchObject({
    body: '一\n二',
    allowed_tools: ['x'],
    _candidate_tools: ['y', 'x'],
    connector_requirements: [{ connector_type: 'wecom' }],
  });
  expect(warnings).toEqual(['注意']);
  expect(() => extractGeneratedDraft(fence('[1]'), undefined)).toThrow('模型未返回有效的技能草稿 JSON，请重新沉淀');
});

test('files up to the chosen message can go with a skill', () => {
  const file = (relative_path: string) => ({ relative_path });
  const messages: Message[] = [
    { id: '1', role: 'assistant', content: '', metadata: { file_links: [file('out/表.xlsx')] } },
    { id: '2', role: 'assistant', content: '', file_links: [file('b.csv'), { artifact_id: 'l-1' }] },
    { id: '3', role: 'assistant', content: '', file_links: [file('c.csv')] },
  ];
  // The links of message 3 are left out, as is the one without a path.
  expect(getMessageFiles(messages, 2).map(({ key, filename }) => [key, filename])).toEqual([
    ['1:out/表.xlsx', '表.xlsx'],
    ['2:b.csv', 'b.csv'],
  ]);
});
