/*
 * Runs tables of sample messages and texts through the pure functions that the message views rely
 * on, without drawing anything. Expected texts come from the real locale files, so a changed
 * wording there fails here as well. The Chinese texts serve nearly everywhere; only the last table
 * uses the English ones, because it checks texts that the conversation stored in Chinese.
 */
import { expect, test } from 'vitest';
import english from '../../../locales/en/components/agentChat.json';
import texts from '../../../locales/zh/components/agentChat.json';
import type { Message } from '../../core/types';
import { answerOf } from './answerOf';
import {
  citationLocation,
  extractReportTitle,
  formatTokensK,
  getAgentOwnershipBadge,
  getErrorSummary,
  getInputDetailItems,
  hasAnswerContent,
  type Translate,
} from './messageInfo';
import { ownText } from './ownText';
import { parseAttachments, parseDatasheetIds } from './userText';

/**
 * Stands in for the translation hook: it walks the nested texts along the dotted key and then
 * fills in the placeholders. A missing key does not throw but gives the text "undefined", which
 * then fails the comparison.
 */
const translateWith =
  (language: object): Translate =>
  (key, values = {}) => {
    const text = key.split('.').reduce<unknown>((part, name) => (part as Record<string, unknown>)?.[name], language);
    return String(text).replace(/{{(\w+)}}/g, (_match, name: string) => String(values[name]));
  };
const t = translateWith(texts);
const message = (more: Partial<Message>): Message => ({ id: 'm', role: 'assistant', content: '', ...more });

// The entries in the metadata win over the names in the last line, but one without a name does not
// count, so the third case falls back to the line. Where taking out the line or the tag would
// leave nothing, the text stays as it was.
test.each([
  ['看看\n📎 附件: a.xlsx, b.md', undefined, '看看', ['a.xlsx', 'b.md']],
  ['看看\n📎 附件: a.xlsx', [{ name: 'a.xlsx', id: 1, extra: true }], '看看', ['a.xlsx']],
  ['看看\n📎 附件: a.xlsx', [{ id: 1 }], '看看', ['a.xlsx']],
  ['📎 附件: a.xlsx', [{ name: 'a.xlsx' }], '📎 附件: a.xlsx', ['a.xlsx']],
  ['<datasheet id="7"/>看看', undefined, '看看', []],
  ['<datasheet id="7"/>', undefined, '<datasheet id="7"/>', []],
])('attachments of %j with %j', (content, attachments, text, names) => {
  const parsed = parseAttachments(content, { attachments } as Message['metadata']);
  expect([parsed.text, parsed.attachments.map(({ name }) => name)]).toEqual([text, names]);
});

test.each([
  ['<datasheet id="7"/>和<datasheet id="8">销售</datasheet>', ['7', '8']],
  ['<datasheets>[{"数据表id":3},{"id":"4"},{}]</datasheets>', ['3', '4']],
  ['<datasheets>broken</datasheets>', []],
  ['', []],
])('data sheets named in %j', (content, ids) => {
  expect(parseDatasheetIds(content)).toEqual(ids);
});

// The first failure contains words of two groups, "401" and "timeout"; authentication is looked up
// first and wins.
test.each([
  ['401 after a timeout', '模型认证失败，请检查模型配置'],
  ['429 Too Many Requests', '请求过于频繁，请稍后重试'],
  ['请求超时', '模型请求超时，请稍后重试'],
  ['Connection reset', '模型服务连接失败'],
  ['boom', '系统处理异常'],
])('the failure "%s" reads "%s"', (content, summary) => {
  expect(getErrorSummary(content, t)).toBe(summary);
});

const text = (content: string) => ({ id: 't', kind: 'text' as const, content, is_streaming: false, order: 0 });

test('what was written before a failure stays the answer', () => {
  const failed = message({ content_type: 'error', metadata: { error_message: 'reset' } });
  expect(answerOf({ ...failed, content: '一半', timeline: [text('一半')] })).toEqual({
    answer: '一半',
    error: 'reset',
  });
  // The second notice does not contain the raw error "reset", so only its beginning marks it as a
  // notice. Without that check it would be shown as the answer.
  for (const notice of ['处理异常: reset', '处理异常: 连接中断']) {
    const stored = { ...failed, content: notice, timeline: [text(notice)] };
    expect(answerOf(stored)).toEqual({ answer: '', error: notice });
  }
  expect(answerOf(message({ content: '好', content_type: 'text' }))).toEqual({ answer: '好', error: '' });
});

test.each<[Partial<Message>, string]>([
  [{ output_policy: 'handoff', parent_step_id: 's' }, '接管'],
  [{ output_policy: 'handoff', metadata: { final_output_policy: 'direct' } }, ''],
  [{ parent_step_id: 's' }, '协助'],
  [{}, ''],
])('%o has the badge "%s"', (more, badge) => {
  expect(getAgentOwnershipBadge(message(more), t)).toBe(badge);
});

// An empty list of files and an empty text node count as nothing, while an error counts even
// without content.
test.each<[Partial<Message>, boolean]>([
  [{ role: 'user' }, true],
  [{}, false],
  [{ content_type: 'mixed', file_links: [] }, false],
  [{ content_type: 'error' }, true],
  [{ metadata: { awaiting_confirmation: true } }, true],
  [{ timeline: [text('')] }, false],
  [{ timeline: [text('a')] }, true],
])('%o has something to show: %s', (more, isThere) => {
  expect(hasAnswerContent(message(more))).toBe(isThere);
});

test('places, titles and tokens', () => {
  expect(citationLocation({ index: 1, page_number: 3, slide_number: 4 }, t)).toBe('第 3 页');
  expect(citationLocation({ index: 1, heading_path: ['九月', '待办'] }, t)).toBe('九月 / 待办');
  expect(citationLocation({ index: 1 }, t)).toBe('');
  // The blank title is passed over, and the h1 wins although the h2 stands before it.
  expect(extractReportTitle('<TITLE> </TITLE><h2>b</h2><H1 class="x"><b>销售</b> &amp; 利润</H1>')).toBe('销售 & 利润');
  expect(['', 999, 4800, 128_000].map((count) => formatTokensK(Number(count)))).toEqual(['0', '999', '4.8K', '128K']);
  // 3000 of 6000 is 50 percent and 60 is 1; the tools with 0 are left out, and "other" has no
  // translation and keeps its name.
  const details = getInputDetailItems({ context_size: 6000, detail: { history: 3000, tools: 0, other: 60 } }, t);
  expect(details.map(({ label, percent }) => [label, percent])).toEqual([
    ['历史对话', 50],
    ['other', 1],
  ]);
});

// The last text ends in a number in brackets like the first, but is none of the conversation's
// own, so it stays untranslated.
test.each([
  ['答案提交失败（500）', 'Your answer could not be sent (500)'],
  ['处理异常: 网络连接失败，请检查网络', 'No connection. Please check your network'],
  ['余额不足（3）', '余额不足（3）'],
])('who reads no Chinese is told "%s" as "%s"', (own, told) => {
  expect(ownText(own, translateWith(english))).toContain(told);
});
