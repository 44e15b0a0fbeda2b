/*
 * Runs the message list in a browser page and checks what a reader can see, press and reach with
 * the keyboard. `question` and `answer` are the shared conversation, which most tests spread and
 * change in a few fields, while `node` and `tool` fill in the fields that a record needs. Stored
 * conversations go straight to `showChat`; a live answer is fed through the function that
 * `startAnswer` returns, and its chunks must be sent in reading order. Drawing follows later than
 * the events, so the tests wait for an element or poll before they compare positions.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { untilIdle } from '../../../e2e/kit/quiet';
import { prepareStoredMessages } from '../chat/storedTools';
import { EMPTY_METADATA } from '../core/toolActivities';
import type { Message, TimelineNode, ToolRecord } from '../core/types';
import { MessageList } from './MessageList';
import { showChat, startAnswer } from './testChat';

/**
 * The kind is `tool` unless it is overridden, so entries for text and reasoning must name theirs.
 */
const node = (more: Partial<TimelineNode>): TimelineNode => ({
  id: '',
  kind: 'tool',
  is_streaming: false,
  order: 0,
  ...more,
});
/**
 * The activity id follows from the call id, `t1` giving `at1`, so that tools with different call
 * ids differ in both.
 */
const tool = (call_id: string, more: Partial<ToolRecord> = {}): ToolRecord => ({
  name: 'fetch_data',
  status: 'done',
  call_id,
  activity_id: `a${call_id}`,
  ...more,
});

/**
 * The second attachment has no id on purpose: the first test expects that it gets no button.
 */
const question: Partial<Message> = {
  id: 'q',
  role: 'user',
  content: '分析销售',
  metadata: { attachments: [{ name: '目标.xlsx', id: 'f 1' }, { name: '无标识' }] },
};
/**
 * `content` holds the words before the tools as well as the answer, `answer_content` the answer
 * alone, and the phases in `timeline` tell the two apart. The tools `t3` and `t4` belong to the
 * sub-agent `t2` and have no timeline entries of their own. Only the first citation has a
 * document.
 */
const answer: Partial<Message> = {
  id: 'a',
  role: 'assistant',
  agent_name: 'Lumo',
  content: '先读取。销售额 120 万[1][2]。',
  answer_content: '销售额 120 万[1][2]。',
  citations: [
    { index: 1, source_name: '制度.pdf', page_number: 3, document_id: 'd' },
    { index: 2, source_name: '官网', document_id: null },
  ],
  token_usage: { total_tokens: 5200, prompt_tokens: 4800, completion_tokens: 400 },
  timeline: [
    node({ id: '1', kind: 'reasoning', phase: 'process', content: '想一想', started_at: 0, ended_at: 2400 }),
    node({ id: '2', kind: 'text', phase: 'process', content: '先读取。' }),
    node({ id: '3', phase: 'process', tool_call_id: 't1' }),
    node({ id: '4', phase: 'process', tool_call_id: 't2' }),
    node({ id: '5', kind: 'text', phase: 'answer', content: '销售额 120 万[1][2]。' }),
  ],
  tools: [
    tool('t1', { purpose: '{"table":"x"}', duration: 0.8 }),
    tool('t2', {
      name: 'x',
      display_name: '数据分析师',
      is_sub_agent: true,
      sub_tools: [tool('t3'), tool('t4', { activity_id: '' })],
    }),
  ],
};

test('an answer shows how it came about, its sources and what it cost', async () => {
  const onExpandTool = vi.fn();
  const onPreviewFile = vi.fn();
  const onPreviewDocument = vi.fn();
  showChat(<MessageList {...{ onExpandTool, onPreviewFile, onPreviewDocument }} />, [question, answer]);
  await expect.element(page.getByText('输入 4.8K · 输出 400')).toBeVisible();
  // These words are both in `content` and in the timeline, and must not show twice.
  expect(page.getByText('先读取。').elements()).toHaveLength(1);

  await page.getByRole('button', { name: '已深度思考 · 2.4s' }).click();
  await expect.element(page.getByText('想一想')).toBeVisible();
  await page.getByRole('button', { name: '数据获取 0.8s' }).click();
  // The exact name passes over `t1`, whose button also carries its duration, and so finds the
  // tools of the sub-agent, `t3` first.
  await page.getByRole('button', { name: '数据获取', exact: true }).first().click();
  expect(onExpandTool.mock.calls.map(([opened]) => opened.call_id)).toEqual(['t1', 't3']);
  // The last one is `t4`, whose activity id the fixture overrides; it cannot be opened.
  await expect.element(page.getByRole('button', { name: '数据获取', exact: true }).last()).toBeDisabled();

  await page.getByRole('button', { name: '目标.xlsx' }).click();
  // The id is encoded as in a form, so the space in `f 1` becomes a plus sign.
  expect(onPreviewFile.mock.calls[0]?.[0].preview_url).toBe('/uploaded-files/preview/?id=f+1');
  expect(page.getByRole('button', { name: '无标识' }).elements()).toHaveLength(0);

  // Opened with the keyboard, so that the marker has the focus beforehand and can be checked to
  // get it back after Escape.
  page.getByRole('button', { name: '[1]' }).element().focus();
  await userEvent.keyboard('{Enter}');
  const source = page.getByRole('dialog', { name: '制度.pdf' });
  await expect.element(source.getByText('第 3 页')).toBeVisible();
  await source.getByRole('button').click();
  expect(onPreviewDocument.mock.calls[0]?.[0].document_id).toBe('d');
  await userEvent.keyboard('{Escape}');
  await expect.element(source).not.toBeInTheDocument();
  await expect.element(page.getByRole('button', { name: '[1]' })).toHaveFocus();

  await page.getByRole('button', { name: '[2]' }).click();
  const website = page.getByRole('dialog', { name: '官网' });
  await expect.element(website).toBeVisible();
  expect(website.getByRole('button').query()).toBeNull(); // it has no document here
});

test('a conversation shows whole, wherever its server keeps the parts', async () => {
  // The empty `file_links` and `citations` on the message must not hide the filled ones in its
  // `metadata`. The null among the references has to be passed over without harm to the table
  // after it.
  const stored = [
    {
      id: 1,
      role: 'user',
      content: '分析',
      metadata: { resource_refs: [null, { type: 'table', key: 9, title: '销售' }] },
    },
    {
      id: 2,
      role: 'assistant',
      agent_name: 'Lumo',
      content: '先读表。见制度[1]。',
      tool_activities: [{ tool_name: 'Read', purpose: '读表' }, { tool_name: 'Bash' }],
      file_links: [],
      citations: [],
      metadata: {
        answer_segments: [{ type: 'text', content: '见制度[1]。' }],
        file_links: [{ filename: '汇总.csv', relative_path: '汇总.csv' }],
        citations: [{ index: 1, source_name: '制度.pdf' }],
      },
    },
  ] as unknown as Message[];
  showChat(<MessageList />, prepareStoredMessages(stored, EMPTY_METADATA));
  // The tool `Bash` has no purpose, so it is expected under a general name, 执行命令, while the other
  // shows its purpose.
  for (const text of ['销售', '读表', '执行命令', '汇总.csv']) await expect.element(page.getByText(text)).toBeVisible();
  await expect.element(page.getByRole('button', { name: '[1]' })).toBeVisible();
  // These words are in `content` but not in the answer segments, and the segments decide what
  // shows.
  expect(page.getByText('先读表').elements()).toHaveLength(0);
});

test('the source of a marker goes when the page scrolls', async () => {
  // A hundred paragraphs between the two markers make the list scroll, so the jump to the top
  // below really moves the last marker away.
  const long = { ...answer, answer_content: `[1]${'\n\n行'.repeat(100)}\n\n[1]` };
  showChat(<MessageList />, [question, long]);
  await page.getByRole('button', { name: '[1]' }).last().click();
  await expect.element(page.getByRole('dialog')).toBeVisible();
  page.getByRole('log').element().scrollTop = 0;
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('an answer alone says nothing of its making', async () => {
  // Both have a parent step. What sets `expert` apart from `helper` is the `handoff` policy, and
  // with it the answer must show even in this mode.
  const helper = { ...answer, id: 'b', parent_step_id: 's' };
  const expert = { ...helper, id: 'c', output_policy: 'handoff', answer_content: '专家的回答' };
  showChat(<MessageList outputMode="answer_only" />, [question, answer, helper, expert]);
  await expect.element(page.getByText('销售额 120 万')).toBeVisible();
  await expect.element(page.getByText('专家的回答')).toBeVisible(); // who took over speaks for himself
  expect(page.getByText('已深度思考').elements()).toHaveLength(0);
  expect(page.getByText('先读取。').elements()).toHaveLength(0);
});

test('a failure is folded to what it means, and opens to what was said', async () => {
  const failed = {
    id: 'e',
    role: 'assistant' as const,
    content_type: 'error',
    content: '处理异常: 429 too many requests',
  };
  showChat(<MessageList />, [question, failed]);
  const notice = page.getByRole('button', { name: '请求过于频繁，请稍后重试' });
  await expect.element(notice).toHaveAttribute('aria-expanded', 'false');
  // After the click the button goes by the raw text instead of its meaning, so it is looked up
  // anew by the other name.
  await notice.click();
  await expect
    .element(page.getByRole('button', { name: '429 too many requests' }))
    .toHaveAttribute('aria-expanded', 'true');
});

/**
 * The pixels that are still below the visible part: a height of 3000, a view of 600 and a
 * `scrollTop` of 2400 give 0. Callers accept anything below 2, since `scrollTop` can be a fraction
 * while the two heights are rounded.
 */
const distanceToEnd = () => {
  const list = page.getByRole('log').element();
  return list.scrollHeight - list.clientHeight - list.scrollTop;
};

test('the newest words stay in view until the user scrolls away', async () => {
  // Eighty paragraphs, so that the list is higher than its view before the live answer starts.
  const manager = showChat(<MessageList />, [question, { ...answer, answer_content: '行\n\n'.repeat(80) }]);
  await expect.poll(distanceToEnd).toBeLessThan(2);
  const arrive = startAnswer(manager);
  arrive({ type: 'agent_start', step_id: 's', agent_name: 'Lumo' });
  for (let index = 0; index < 40; index += 1)
    arrive({ type: 'agent_chunk', step_id: 's', content: `第 ${index} 段\n\n` });
  await expect.element(page.getByText('第 39 段')).toBeInViewport();

  const list = page.getByRole('log').element();
  list.scrollTop -= 500;
  await expect.element(page.getByRole('button', { name: '回到最新消息' })).toBeVisible();
  // Taken once the button is there, when the list has noticed that the user left the end. What
  // arrives below must not change it.
  const { scrollTop } = list;
  arrive({ type: 'agent_chunk', step_id: 's', content: '继续\n\n'.repeat(20) });
  // Without this wait the comparison could pass before the new words are drawn.
  await expect.element(page.getByText('继续').last()).toBeInTheDocument();
  expect(list.scrollTop).toBe(scrollTop);
  await page.getByRole('button', { name: '回到最新消息' }).click();
  await expect.poll(distanceToEnd).toBeLessThan(2);
});

test('the wheel leaves the end of an answer that grows fast', async () => {
  const manager = showChat(<MessageList />, [question, { ...answer, answer_content: '行\n\n'.repeat(80) }]);
  await expect.element(page.getByRole('log')).toBeVisible();
  const arrive = startAnswer(manager);
  // The answer keeps growing while the wheel turns, so following the end competes with the user,
  // who has to win.
  const timer = setInterval(() => arrive({ type: 'agent_chunk', step_id: 's', content: '继续\n\n继续\n\n' }), 50);
  // Each chunk brings two such paragraphs, so the fifth is there from the third chunk on and the
  // growth is under way.
  await expect.element(page.getByText('继续').nth(4)).toBeInTheDocument();
  // A move of only 30 pixels has to be enough to leave the end.
  await userEvent.wheel(page.getByRole('log'), { delta: { y: -30 } });
  await expect.element(page.getByRole('button', { name: '回到最新消息' })).toBeVisible();
  clearInterval(timer);
});

test('what the user unfolds stays under the pointer; a long text that they pasted is folded', async () => {
  const calls = Array.from({ length: 60 }, (_, index) => tool(`t${index}`));
  // One entry for each of the 60 calls, which the button that folds them counts as 60 steps.
  const timeline = calls.map(({ call_id }) => node({ id: `n${call_id}`, tool_call_id: call_id, phase: 'process' }));
  const pasted = {
    ...question,
    id: 'p',
    content: Array.from({ length: 5000 }, (_, line) => `第 ${line} 行`).join('\n'),
  };
  showChat(<MessageList />, [pasted, question, { ...answer, tools: calls, timeline }]);
  const steps = page.getByRole('button', { name: /^已完成 60 步/ });
  await expect.element(steps).toBeInViewport();
  await steps.click();
  await expect.element(page.getByText('数据获取').last()).toBeInTheDocument();
  // The second look at the button counts only after the unfolded steps have settled, as a late
  // layout could still push it out of view.
  await untilIdle();
  await expect.element(steps).toBeInViewport();

  const list = page.getByRole('log').element();
  // At about 24 pixels a line, 5000 lines would take some 120,000. Staying below 5000 pixels shows
  // that the text is folded, and passing 50,000 after the click that it is open.
  expect(list.scrollHeight).toBeLessThan(5000);
  await page.getByRole('button', { name: '展开' }).click();
  await expect.poll(() => list.scrollHeight).toBeGreaterThan(50_000);
});

test('a page in an answer waits for the end of the answer', async () => {
  const manager = showChat(<MessageList />);
  const arrive = startAnswer(manager);
  // The script is left open here; its closing tag comes with the next chunk.
  arrive({ type: 'agent_chunk', step_id: 's', content: '图表：\n\n<div id="k">空</div><script>k.textContent="好"' });
  await expect.element(page.getByText('页面生成中…')).toBeVisible();
  arrive({ type: 'agent_chunk', step_id: 's', content: '</script>\n\n完。' });
  await expect.element(page.getByText('完。')).toBeVisible();
  // The markup is complete by now, but no frame may appear before the answer is done.
  expect(document.querySelector('iframe')).toBeNull();
  arrive({ type: 'done' });
  await expect.poll(() => document.querySelector('iframe')).toBeTruthy();
});

test('a long conversation draws what is near, and has the text of all', async () => {
  const messages = Array.from({ length: 200 }, (_, index) => [
    { ...question, id: `q${index}` },
    { ...answer, id: `a${index}`, answer_content: `回答 **${index}**` },
  ]).flat();
  showChat(<MessageList />, messages);
  await expect.element(page.getByText('199', { exact: true })).toBeInViewport();
  // There are 400 messages, so at least 301 of them must still be mere placeholders.
  expect(document.querySelectorAll('.distant').length).toBeGreaterThan(300);
  // The asterisks show that this is plain text that has not been drawn. Once the message is drawn,
  // the number stands in an element of its own, which the exact match below finds.
  expect(page.getByRole('log').element().textContent).toContain('回答 **3**');
  page.getByRole('log').element().scrollTop = 0;
  await expect.element(page.getByText('3', { exact: true })).toBeInTheDocument();
});

test('a message of another form than expected leaves its text, and all others', async () => {
  // React reports errors that a boundary catches to the console, and here they are expected.
  vi.spyOn(console, 'error').mockImplementation(() => {});
  // One odd form for each message: a name that is an object, an answer and a timeline that are
  // objects, and a null among the tools. The ordinary message added at the end shows that its
  // neighbours do not suffer.
  const odd = [{ agent_name: { zh: '甲' } }, { answer_content: {}, metadata: { timeline: {} } }, { tools: [null] }];
  const messages = odd.map((more, index) => ({ id: `${index}`, content: `正文${index}`, ...more }));
  showChat(<MessageList />, [...messages, { id: 'last', content: '最后' }] as Partial<Message>[]);
  for (const text of ['正文0', '正文1', '正文2', '最后']) await expect.element(page.getByText(text)).toBeVisible();
});

test('what was written before a tool that still waits shows once, live and stored', async () => {
  // The entries have no phase, as in a live answer; the second message below gets the phase
  // `process` for the same entries, as in a stored one.
  const timeline = [node({ id: '1', kind: 'text', content: '发送前请确认。' }), node({ id: '2', tool_call_id: 't1' })];
  const waiting = {
    id: 'w',
    role: 'assistant' as const,
    content: '发送前请确认。',
    tools: [tool('t1', { status: 'running' })],
  };
  showChat(<MessageList />, [
    question,
    { ...waiting, timeline },
    { ...waiting, id: 's', timeline: timeline.map((entry) => ({ ...entry, phase: 'process' as const })) },
  ]);
  // Two messages with the same words, so two matches mean once in each.
  await expect.poll(() => page.getByText('发送前请确认。').elements().length).toBe(2);
  expect(page.getByRole('img', { name: '未返回结果' }).elements()).toHaveLength(2);
});
