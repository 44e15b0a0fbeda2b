/*
 * Drives the whole agent page in a browser and checks both what the user sees and which requests
 * went out. The tests hand the faked service only the answers that matter to them, and keep the
 * recorded calls where the requests are the point. Where the order of events matters, an answer
 * waits on a promise that the test resolves itself, so a race always runs the same way. Flags such
 * as `isRefused` are read at each request, so one fake can fail first and answer later. The last
 * test works on the page's store alone, without any view.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { OWN_LOCAL_SPACE } from '../../../bridge/records';
import { untilIdle, untilSteady } from '../../../e2e/kit/quiet';
import { fakeHost, show, showRoutes } from '../../shell/ui/testUi';
import { fakeAgentService, refusal, streamOf } from '../chat/testAgent';
import type { ChatStreamManager } from '../core/ChatStreamManager';
import AgentPage from '.';
import { loadConversations, loadRemainingConversations, refreshConversations } from './state/conversations';
import { createAgentPage } from './state/pageStore';

/**
 * Exact, because a name matches as a substring otherwise: '会话 1' would also find '会话 10'. The
 * navigation as scope keeps out buttons elsewhere on the page. A locator is looked up anew at each
 * use, so one that is kept survives a new rendering.
 */
const row = (name: string) => page.getByRole('navigation', { name: '会话' }).getByRole('button', { name, exact: true });

// The first change is sent with version 1 and refused with 409, whose body brings the stored
// state, version 7. The page has to take that version over, as a second change with version 1
// would build on an outdated state.
test('another window’s choice of rights shows, and the next change builds on it', async () => {
  fakeHost({ 'settings:getLocalSpaces': () => [] });
  let isRefused = true;
  const calls = fakeAgentService({
    'PUT /conversations/c-1/authorization/': ({ body }) => {
      if (!isRefused) return { mode: body.mode, version: 8 };
      return refusal(409, { error: '会话权限已在其他窗口更改', current: { mode: 'full', version: 7 } });
    },
  });
  show(<AgentPage />);
  await row('回款情况').click();
  await expect.element(page.getByText('完成 90%。')).toBeVisible();
  await page.getByRole('button', { name: '本机权限' }).click();
  await page.getByRole('radio', { name: '完全访问' }).click();
  await expect.element(page.getByText('会话权限已在其他窗口更改')).toBeVisible();
  // The user's own click would also leave this radio checked. Only the version 7 in the second
  // request below proves that the page took over the state from the refusal.
  await expect.element(page.getByRole('radio', { name: '完全访问' })).toBeChecked();
  isRefused = false;
  await page.getByRole('radio', { name: '敏感操作先询问' }).click();
  await expect.element(page.getByRole('radio', { name: '敏感操作先询问' })).toBeChecked();
  // Reading the rights goes to the same service, so only the PUTs count as changes.
  const changes = calls.filter(({ method }) => method === 'PUT').map(({ body }) => body);
  expect(changes).toEqual([
    { mode: 'full', version: 1 },
    { mode: 'default', version: 7 },
  ]);
});

// Leaving the route unmounts the page, so the open conversation and the unsent text must be kept
// outside its components.
test('who comes back to the page finds the conversation and the begun message, and never a new conversation', async () => {
  fakeAgentService();
  const router = showRoutes([
    { path: '/', element: <AgentPage /> },
    { path: '/other', element: <p>另一页</p> },
  ]);
  await row('回款情况').click();
  await expect.element(page.getByText('完成 90%。')).toBeVisible();
  // Nothing clicks into the message field: opening a conversation has to put the focus there, or
  // these keys go nowhere.
  await userEvent.keyboard('还没写完');
  await router.navigate('/other');
  // The page must be gone before the observer starts, or its last texts would be counted as part
  // of the return.
  await expect.element(page.getByText('另一页')).toBeVisible();

  const seen = new Set<string>();
  // Records each state on the way back, since a check of the final one would miss an empty
  // conversation that shows for a moment. A missing message list is recorded as an empty text,
  // which lacks '完成 90%。' and so fails the test as well.
  const watch = new MutationObserver(() => seen.add(document.querySelector('.chat-sdk-messages')?.textContent ?? ''));
  watch.observe(document.body, { childList: true, subtree: true, characterData: true });
  await router.navigate('/');
  await expect.element(page.getByRole('textbox', { name: '消息' })).toHaveTextContent('还没写完');
  await expect.element(row('回款情况')).toBeVisible();
  watch.disconnect();
  expect([...seen].filter((text) => !text.includes('完成 90%。'))).toEqual([]);
});

test('a first message names its assistant and model, though their lists had failed', async () => {
  let isLost = true;
  // Returns a handler that looks at `isLost` when it is called, not when the fake is set up. The
  // same two routes therefore fail at first and answer once the flag is cleared.
  const unless = (answer: unknown) => () => (isLost ? refusal(500, {}) : answer);
  const calls = fakeAgentService({
    'GET /agent-configs/selectable/': unless([{ id: 'agent-1', name: 'Lumo', agent_mode: 'agentic', is_system: true }]),
    'GET /llm-models/tree/': unless([{ title: 'A', children: [{ title: 'M', value: 'm-1', selectable: true }] }]),
    'POST /chat/stream/': () => streamOf([{ type: 'done' }]),
  });
  show(<AgentPage />);
  // Waits until the first reading has visibly failed. Clearing the flag earlier could let that
  // reading succeed, and the test would prove nothing.
  await expect.element(page.getByRole('button', { name: '模型未读取，点击重试' })).toBeVisible();
  isLost = false;
  await page.getByRole('textbox', { name: '消息' }).click();
  // The retry button is never clicked: sending must itself get the lists before the request goes
  // out, or `agent_id` and `llm_model_id` would be missing from it.
  await userEvent.keyboard('你好{Enter}');
  const sent = () => calls.find(({ path }) => path === '/chat/stream/')?.body;
  await expect.poll(sent).toMatchObject({ message: '你好', agent_id: 'agent-1', llm_model_id: 'm-1' });
});

// The file is chosen in a new conversation, its upload ends while c-1 is on show, and it must go
// neither with the message to c-1 nor with a later new conversation.
test('files stay with the message that they were chosen for, wherever the user goes meanwhile', async () => {
  let finishUpload = () => {};
  // The executor runs at once, so `finishUpload` is the real resolver before anything can call it.
  // The empty function above only gives the variable its type and a first value.
  const upload = new Promise<void>((resolve) => {
    finishUpload = resolve;
  });
  const calls = fakeAgentService({
    'POST /upload/': async () => {
      await upload;
      // The upload's answer names a conversation. The message that goes with the file must be sent
      // to that one, which is why c-7 is expected below.
      return { id: 'f-1', name: '台账.csv', conversation_id: 'c-7' };
    },
    'POST /chat/stream/': () => streamOf([{ type: 'done' }]),
  });
  show(<AgentPage />);
  const message = page.getByRole('textbox', { name: '消息' });
  const sent = () => calls.filter(({ path }) => path === '/chat/stream/').map(({ body }) => body);
  await message.click();
  await userEvent.upload(document.querySelector('input[type=file]')!, new File(['x'], '台账.csv'));
  await userEvent.keyboard('看看台账');
  await row('回款情况').click();
  await expect.element(page.getByText('完成 90%。')).toBeVisible();
  // Lets the upload end while another conversation is open, the moment at which the file could
  // land in the wrong place.
  finishUpload();
  await message.click();
  await userEvent.keyboard('西南呢{Enter}');
  await expect.poll(sent).toEqual([expect.objectContaining({ message: '西南呢', conversation_id: 'c-1' })]);
  // `objectContaining` lets further keys pass, so the absence of files needs a check of its own.
  expect(sent()[0]).not.toHaveProperty('file_ids');

  const begin = page.getByRole('navigation', { name: '会话' }).getByRole('button', { name: '新对话' });
  await begin.click();
  await expect.element(page.getByText('台账.csv')).toBeVisible();
  await message.click();
  // Enter alone is enough, because the text typed before the user left must still be in the field.
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => sent()[1]).toMatchObject({ message: '看看台账', conversation_id: 'c-7', file_ids: ['f-1'] });
  // The next new conversation has nothing to do with them.
  await begin.click();
  await message.click();
  await userEvent.keyboard('另一个话题{Enter}');
  await expect.poll(() => sent()[2]).toMatchObject({ message: '另一个话题' });
  // A `conversation_id` here could only be left over from an earlier conversation, and the message
  // would be added to that one.
  expect(sent()[2]).not.toHaveProperty('conversation_id');
});

// The name in the second column serves for both cases, because `row` finds the button for a new
// conversation in the same navigation as the stored ones.
test.each([
  ['a stored conversation', '回款情况'],
  ['a new conversation', '新对话'],
])('a message that failed while the user was elsewhere is written in %s again, with its files', async (_case, name) => {
  let fail = () => {};
  const failed = new Promise<void>((resolve) => {
    fail = resolve;
  });
  fakeAgentService({
    'GET /conversations/': () => ({
      results: ['c-1', 'c-2'].map((id) => ({ id, title: id === 'c-1' ? '回款情况' : id })),
    }),
    'GET /conversations/c-2/': () => ({
      id: 'c-2',
      messages: [{ id: 'm-2', role: 'assistant', content: '停机 7 次。' }],
    }),
    'POST /upload/': () => ({ id: 'f-1', name: '台账.csv' }),
    'POST /chat/stream/': async () => {
      // Holds the refusal back until the test has moved on to c-2; without the wait the message
      // would fail while its own conversation is still on show.
      await failed;
      return refusal(503, { error: '服务维护中' });
    },
  });
  show(<AgentPage />);
  const message = page.getByRole('textbox', { name: '消息' });
  await row(name).click();
  await message.click();
  await userEvent.upload(document.querySelector('input[type=file]')!, new File(['x'], '台账.csv'));
  // The message must not be sent before its file is there, since the file is expected back
  // together with the text.
  await expect.element(page.getByText('台账.csv')).toBeVisible();
  await userEvent.keyboard('写了很久{Enter}');
  await row('c-2').click();
  // Seeing c-2's own message proves that the switch is complete before the failure is let loose.
  await expect.element(page.getByText('停机 7 次。')).toBeVisible();
  fail();
  await row(name).click();
  // The failed text has to be in the field again, not just somewhere in the conversation, so that
  // the user can send it once more.
  await expect.element(message).toHaveTextContent('写了很久');
  await expect.element(page.getByText('台账.csv')).toBeVisible();
});

test('who writes at once writes into the conversation that was clicked, though it is still being read', async () => {
  const messages = [{ id: 'm-1', role: 'assistant', content: '完成 90%。' }];
  let answer = () => {};
  // Keeps c-1 unread until `answer` is called, so that the first half of the text is typed before
  // the messages are there.
  const late = new Promise<void>((resolve) => (answer = resolve));
  fakeAgentService({
    'GET /conversations/c-1/': async () => {
      await late;
      return { id: 'c-1', title: '回款情况', messages };
    },
  });
  show(<AgentPage />);
  const message = page.getByRole('textbox', { name: '消息' });
  await row('回款情况').click();
  await userEvent.keyboard('西南');
  answer();
  await expect.element(page.getByText('完成 90%。')).toBeVisible();
  // Typed without another click: when the messages arrive, the field must keep its text, its focus
  // and its caret. '西南' and '呢' then make up '西南呢'; a field that was built anew would lose one or
  // the other.
  await userEvent.keyboard('呢');
  await expect.element(message).toHaveTextContent('西南呢');
  await page.getByRole('navigation', { name: '会话' }).getByRole('button', { name: '新对话' }).click();
  // The draft belongs to c-1, so a new conversation must not show it.
  await expect.element(message).not.toHaveTextContent('西南呢');
});

// Two drafts are open at once, one of them in a conversation whose messages have not come yet.
// Drafts must be filed under the conversation that was clicked, not under the one that was loaded
// last.
test('each conversation keeps its own begun message, though the user comes back before the other one is there', async () => {
  let answer = () => {};
  const late = new Promise<void>((resolve) => (answer = resolve));
  fakeAgentService({
    'GET /conversations/': () => ({ results: ['c-1', 'c-2'].map((id) => ({ id, title: `会话 ${id}` })) }),
    'GET /conversations/c-2/': async () => {
      await late;
      return { id: 'c-2', messages: [{ id: 'm-2', role: 'assistant', content: '停机 7 次。' }] };
    },
  });
  show(<AgentPage />);
  const message = page.getByRole('textbox', { name: '消息' });
  await row('会话 c-1').click();
  await expect.element(page.getByText('完成 90%。')).toBeVisible();
  await userEvent.keyboard('西南呢');
  await row('会话 c-2').click();
  await userEvent.keyboard('上周呢');
  // Goes back while c-2 is still being read, so c-2 has a draft but no messages at this moment.
  await row('会话 c-1').click();
  await expect.element(message).toHaveTextContent('西南呢');
  // The late answer must not disturb the draft of c-1 or replace the one that was begun in c-2.
  answer();
  await row('会话 c-2').click();
  await expect.element(page.getByText('停机 7 次。')).toBeVisible();
  await expect.element(message).toHaveTextContent('上周呢');
});

// A click moves the focus to the button. When the conversation is open already, nothing is loaded
// that could bring the focus back, so the click itself must do it.
test('who asks for what is on show already can write at once', async () => {
  fakeAgentService();
  show(<AgentPage />);
  const message = page.getByRole('textbox', { name: '消息' });
  const begin = page.getByRole('navigation', { name: '会话' }).getByRole('button', { name: '新对话' });
  for (const [button, text] of [
    [begin, '新的'],
    [row('回款情况'), '西南呢'],
  ] as const) {
    await button.click();
    // Waits for the first click to take full effect; otherwise its late focus could hide that the
    // second click gives none.
    await expect.element(message).toHaveFocus();
    await button.click();
    await userEvent.keyboard(text);
    await expect.element(message).toHaveTextContent(text);
  }
});

// The first click of the double click opens the conversation and the second begins the renaming,
// so two things compete for the focus.
test('a new name is written into the list, not to the agent', async () => {
  const calls = fakeAgentService({ 'PATCH /conversations/c-1/': ({ body }) => body });
  show(<AgentPage />);
  await row('回款情况').dblClick();
  // Opening a conversation puts the focus into the message field. Once the messages have come, the
  // name must still hold the focus, or the keys below would be sent to the agent.
  await expect.element(page.getByText('完成 90%。')).toBeVisible();
  await userEvent.keyboard('三季度回款{Enter}');
  await expect.element(row('三季度回款')).toHaveFocus();
  // Everything that is not a GET is listed, so a message sent by mistake would show up beside the
  // PATCH.
  expect(calls.filter(({ method }) => method !== 'GET').map(({ path, body }) => [path, body])).toEqual([
    ['/conversations/c-1/', { title: '三季度回款' }],
  ]);
});

test('a menu that the keyboard opened begins at its first entry, and Escape gives the focus back', async () => {
  fakeAgentService();
  show(<AgentPage />);
  await expect.element(row('回款情况')).toBeVisible();
  const more = page.getByRole('listitem').filter({ hasText: '回款情况' }).getByRole('button', { name: '更多' });
  // The second round shows that closing left the menu ready to be opened again, with the first
  // entry in focus.
  for (const _time of [1, 2]) {
    // Focuses without a click, which would open the conversation. One Tab then leads from the row
    // to its button '更多'.
    (row('回款情况').element() as HTMLElement).focus();
    await userEvent.keyboard('{Tab}{Enter}');
    await expect.element(page.getByRole('menuitem', { name: '重命名' })).toHaveFocus();
    // Moves off the first entry before closing, so the next round would notice a menu that
    // remembers its last place.
    await userEvent.keyboard('{ArrowDown}{Escape}');
    await expect.element(more).toHaveFocus();
    await expect.element(page.getByRole('menuitem', { name: '重命名' })).not.toBeInTheDocument();
  }
});

// c-1 has full access and is deleted while it is open. The conversation begun afterwards becomes
// c-9 and must keep the default rights that the service reports for it.
test('full access ends with the conversation that it was given to', async () => {
  fakeHost({ 'settings:getLocalSpaces': () => [] });
  const calls = fakeAgentService({
    'GET /conversations/c-1/authorization/': () => ({ mode: 'full', version: 2 }),
    'GET /conversations/c-9/authorization/': () => ({ mode: 'default', version: 1 }),
    'POST /chat/stream/': () => streamOf([{ type: 'session', conversation_id: 'c-9' }, { type: 'done' }]),
  });
  show(<AgentPage />);
  await row('回款情况').click();
  await expect.element(page.getByRole('button', { name: '本机权限' })).toHaveTextContent('完全访问');
  await row('回款情况').click({ button: 'right' });
  await page.getByRole('menuitem', { name: '删除会话' }).click();
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await page.getByRole('textbox', { name: '消息' }).click();
  await userEvent.keyboard('开始{Enter}');
  // The absence of a PUT means something only after the page has dealt with c-9. Checked earlier,
  // the list would be empty in any case.
  await expect.poll(() => calls.some(({ path }) => path === '/conversations/c-9/authorization/')).toBe(true);
  expect(calls.filter(({ method }) => method === 'PUT')).toEqual([]);
});

// Group, folder and rights are chosen while the conversation has no id. They must wait until the
// `session` event names it c-9 and then be applied to c-9, even if another conversation is open by
// then.
test.each([
  ['also when the user leaves it before the server has named it', true],
  ['while it is on show', false],
])('a new conversation takes what was chosen for it, %s', async (_case, leaves) => {
  const host = fakeHost({
    'settings:getLocalSpaces': () => [{ id: 's', name: '报表', path: '/data/reports' }],
  });
  let name = () => {};
  const named = new Promise<void>((resolve) => {
    name = resolve;
  });
  const calls = fakeAgentService({
    'GET /conversation-groups/': () => [{ id: 'g-1', name: '经营分析', is_pinned: false, sort_order: 0 }],
    'GET /conversations/c-9/authorization/': () => ({ mode: 'default', version: 3 }),
    'PUT /conversations/c-9/authorization/': ({ body }) => body,
    'POST /chat/stream/': async () => {
      // In the first case the stream does not begin until the test calls `name`; in the second it
      // answers at once.
      if (leaves) await named;
      return streamOf([{ type: 'session', conversation_id: 'c-9' }, { type: 'done' }]);
    },
  });
  show(<AgentPage />);
  await row('经营分析').click();
  // Beginning inside the group's region is what chooses the group, hence the move to g-1 below.
  await page.getByRole('region', { name: '经营分析' }).getByRole('button', { name: '新对话' }).click();
  await page.getByRole('button', { name: '本机工作目录' }).click();
  await page.getByRole('menuitem', { name: '报表' }).click();
  await page.getByRole('button', { name: '本机权限' }).click();
  await page.getByRole('radio', { name: '完全访问' }).click();
  // Closes the list of rights, so that it does not lie over the message field.
  await userEvent.keyboard('{Escape}');
  await page.getByRole('textbox', { name: '消息' }).click();
  await userEvent.keyboard('开始吧{Enter}');
  if (leaves) {
    await row('回款情况').click();
    await expect.element(page.getByText('完成 90%。')).toBeVisible();
    // The id arrives while '回款情况' is on show. Choices that were applied to the open conversation
    // would now hit the wrong one.
    name();
  }
  // The rights are read and written under the same path, so the GETs are left out to find the body
  // of the change.
  const bodyOf = (path: string) => calls.find((call) => call.path === path && call.method !== 'GET')?.body;
  // Version 3 comes from c-9's own answer, so its rights must be read before the choice can be
  // written.
  await expect.poll(() => bodyOf('/conversations/c-9/authorization/')).toEqual({ mode: 'full', version: 3 });
  await expect.poll(() => bodyOf('/conversations/bulk-move/')).toEqual({ ids: ['c-9'], group: 'g-1' });
  expect(host.requests).toContainEqual(['agent:bindConversationWorkspace', 'c-9', '/data/reports', '']);
});

// The client's own space stands second in the list on purpose: it has to be found by its id, not
// by its place.
test('agents work in the client’s own space until the user chooses otherwise, also for none', async () => {
  fakeHost({
    'settings:getLocalSpaces': () => [
      { id: 's', name: '报表', path: '/data/reports' },
      { id: OWN_LOCAL_SPACE, name: '本地空间', path: '/client/local-space' },
    ],
  });
  fakeAgentService();
  const router = showRoutes([
    { path: '/', element: <AgentPage /> },
    { path: '/other', element: <p>另一页</p> },
  ]);
  const folder = page.getByRole('button', { name: '本机工作目录' });
  await expect.element(folder).toHaveTextContent('本地空间');
  await folder.click();
  // Choosing no folder is a choice too. It must be stored differently from 'nothing chosen yet',
  // or the own space would come back on the next visit.
  await page.getByRole('menuitem', { name: '默认工作目录' }).click();
  await expect.element(folder).toHaveTextContent('默认工作目录');
  await router.navigate('/other');
  await router.navigate('/');
  await expect.element(folder).toBeVisible();
  // The preset could be applied late, after the spaces have been read again. The check counts only
  // when the page has come to rest.
  await untilIdle();
  await expect.element(folder).toHaveTextContent('默认工作目录');
});

// The skill is known only from `skill_ids` in the message's metadata: 12 is looked up among the
// available skills and shown as '周报生成'.
test('a conversation has the skills of its last message, and a new one has none', async () => {
  const messages = [{ id: 'u-1', role: 'user', content: '写周报', metadata: { skill_ids: [12] } }];
  fakeAgentService({
    'GET /skill-configs/available/': () => [{ id: 12, name: 'weekly', display_name: '周报生成' }],
    'GET /conversations/c-1/': () => ({ id: 'c-1', messages }),
  });
  show(<AgentPage />);
  const skill = page.getByRole('button', { name: '移除“周报生成”' });
  await row('回款情况').click();
  await expect.element(skill).toBeVisible();
  await page.getByRole('navigation', { name: '会话' }).getByRole('button', { name: '新对话' }).click();
  // Waits until the old conversation is gone, so that the next line judges the new one.
  await expect.element(page.getByText('写周报')).not.toBeInTheDocument();
  await expect.element(skill).not.toBeInTheDocument();
});

test('an employee’s question is proposed, never put in place of the user’s own, and goes with the employee', async () => {
  const employee = { id: 'e-1', name: '财务顾问', suggested_questions: ['发票丢失怎么办？'] };
  fakeAgentService({ 'GET /digital-employees/workbench/': () => [employee] });
  show(<AgentPage />);
  const message = page.getByRole('textbox', { name: '消息' });
  // Opens the choice with the button that names the current partner and picks the next one there.
  // A name can stand on several buttons, so the first is taken to open and the last to choose.
  const talkTo = async (from: string, to: string) => {
    await page.getByRole('button', { name: from }).first().click();
    await page.getByRole('button', { name: to }).last().click();
  };
  await talkTo('Lumo', '财务顾问');
  await expect.element(message).toHaveTextContent('发票丢失怎么办？');
  await talkTo('财务顾问', 'Lumo');
  // The question was never edited, so it leaves with the employee who brought it.
  await expect.element(message).not.toHaveTextContent('发票丢失怎么办？');
  await message.click();
  await userEvent.keyboard('预算还剩多少');
  await talkTo('Lumo', '财务顾问');
  // The text below is the same before and after the switch. Without this wait the check could pass
  // before the employee has arrived.
  await expect.element(page.getByRole('heading', { name: '财务顾问' })).toBeVisible();
  await expect.element(message).toHaveTextContent('预算还剩多少');
});

// Walks from a sent message through the generated draft to the published form. The draft comes
// over the same chat stream as ordinary answers, told apart by `scope`, and must leave no trace in
// the conversation.
test('a skill is published with its text and the chosen files, and its conversation stays as it was', async () => {
  const draft = {
    name: 'monthly',
    display_name: '月报',
    description: '按月汇总',
    body: ['# 月报'],
    allowed_tools: ['x'],
  };
  // The fake changes this list: an ordinary answer is added as m-2, so reading the conversation
  // again gives it the id that the skill is made from.
  const stored = [
    { id: 'u-1', role: 'user', content: '汇总' },
    {
      id: 'm-1',
      role: 'assistant',
      content: '好了',
      file_links: [{ relative_path: 'a.csv' }, { relative_path: 'b.csv' }],
    },
  ];
  const calls = fakeAgentService({
    'GET /conversations/c-1/': () => ({ id: 'c-1', messages: stored }),
    'POST /skill-configs/generation-context/': () => ({
      connector_requirements: [{ connector_type: ['mcp_server'], instance_ref: 'w-1' }, { connector_type: 'erp' }],
    }),
    'POST /skill-configs/create-with-files/': () => ({ id: 's-1', display_name: '月报' }),
    'POST /chat/stream/': ({ body }) => {
      // A request with a `scope` gets the draft as a fenced JSON block, any other a plain answer.
      // Only the plain one is stored, as the draft is no part of the conversation.
      const text = body.scope ? `\`\`\`json\n${JSON.stringify(draft)}\n\`\`\`` : '补上了';
      if (!body.scope) stored.push({ id: 'm-2', role: 'assistant', content: text });
      return streamOf([{ type: 'agent_chunk', step_id: 's-1', content: text }, { type: 'done' }]);
    },
  });
  show(<AgentPage />);
  await row('回款情况').click();
  await page.getByRole('textbox', { name: '消息' }).click();
  await userEvent.keyboard('补上华东{Enter}');
  await expect.element(page.getByText('补上了')).toBeVisible();
  await page.getByRole('button', { name: '沉淀为技能' }).click();
  await expect.element(page.getByLabelText('显示名称')).toHaveValue('月报');
  // Connectors start ticked and files unticked. This click therefore takes erp out, and the next
  // one puts b.csv in, as the two lists checked below show.
  await page.getByRole('checkbox', { name: 'erp' }).click();
  await page.getByRole('checkbox', { name: 'b.csv' }).click();
  await page.getByLabelText('显示名称').fill('月度总结');
  await page.getByRole('button', { name: '重新沉淀' }).click();
  // Generating anew would overwrite the changed name, so the page asks first; going on with
  // editing must keep '月度总结'.
  await page.getByRole('button', { name: '继续编辑' }).click();
  await expect.element(page.getByLabelText('显示名称')).toHaveValue('月度总结');
  await page.getByRole('button', { name: '发布技能' }).click();
  // The name in this notice is the one that the service returned, not the one that was typed.
  await expect.element(page.getByText('技能“月报”已保存到我的技能')).toBeVisible();

  // The text of the skill travels as a file and has to be read asynchronously; the lists beside it
  // are JSON strings in the form.
  const { skill_md, ...sent } = calls.find(({ path }) => path.endsWith('/create-with-files/'))?.body ?? {};
  expect(await (skill_md as File).text()).toBe('# 月报');
  // b.csv keeps the id of the message that it hangs on, m-1, although the skill itself is made
  // from m-2.
  expect(JSON.parse(String(sent.artifact_refs))).toEqual([
    { message_id: 'm-1', relative_path: 'b.csv', filename: 'b.csv' },
  ]);
  expect(JSON.parse(String(sent.connector_requirements))).toEqual([
    { connector_type: ['mcp_server'], instance_ref: 'w-1' },
  ]);
  expect(sent).toMatchObject({ name: 'monthly', allowed_tools: 'x', source_ns: 'user', is_active: 'true' });
  expect(calls.findLast(({ path }) => path === '/chat/stream/')?.body).toMatchObject({ scope: 'skill_generation' });
  expect(calls.find(({ path }) => path.endsWith('/generation-context/'))?.body.message_id).toBe('m-2');
  await expect.element(page.getByText('好了')).toBeVisible();
});

/** 250 conversations; the last page can't be read while `isBroken`. */
function fakeManyConversations() {
  const all = Array.from({ length: 250 }, (_, place) => ({ id: `n-${place}`, title: `会话 ${place}` }));
  const state = { isBroken: false };
  const calls = fakeAgentService({
    'GET /conversations/': ({ query }) => {
      // The query is turned into numbers before the arithmetic. With a count of 100, page 3 is the
      // slice from 200 to 300, which holds the last 50 conversations; as 300 is not below 250,
      // `next_page` is null.
      const [size, number] = [Number(query.count), Number(query.p)];
      if (state.isBroken && number === 3) return refusal(500);
      const results = all.slice(size * (number - 1), size * number);
      return { count: all.length, results, next_page: size * number < all.length ? number + 1 : null };
    },
    'POST /conversations/bulk-delete/': () => ({}),
  });
  return { state, calls };
}

// The match is the very last conversation, so the search must read on page by page. When page 3
// fails, it must stop and offer the button instead of asking again by itself.
test('a search comes to the last conversation, and leaves a server in peace that fails', async () => {
  const { state, calls } = fakeManyConversations();
  state.isBroken = true;
  show(<AgentPage />);
  await page.getByRole('button', { name: '搜索会话' }).click();
  await userEvent.keyboard('会话 249');
  const more = page.getByRole('button', { name: '加载更多' });
  await expect.element(more).toBeVisible();
  // Calls that keep coming would mean endless retries, and the count would never settle.
  await untilSteady(() => calls.length);
  state.isBroken = false;
  await more.click();
  await expect.element(row('会话 249')).toBeVisible();
});

test('“select all” takes all conversations, also those that nobody has scrolled to', async () => {
  const { calls } = fakeManyConversations();
  show(<AgentPage />);
  await expect.element(row('会话 0')).toBeVisible();
  (row('会话 0').element() as HTMLElement).focus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: '重命名' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(page.getByRole('menuitem', { name: '批量管理' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The 250 comes from the service's `count`, so it is right before all pages have been read.
  await page.getByRole('checkbox', { name: '全选（共 250 个）' }).click();
  await expect.element(page.getByText('已选择 250 条')).toBeVisible();
  await page.getByRole('button', { name: '删除' }).click();
  // The bulk management can itself be a dialog, so the question is looked for in the last one.
  await page.getByRole('dialog').last().getByRole('button', { name: '删除' }).click();
  // The request needs the ids themselves, not just the number, so the remaining pages must have
  // been read by now.
  await expect.poll(() => calls.findLast(({ method }) => method === 'POST')?.body.ids).toHaveLength(250);
});

test('all conversations come also when their list is read anew meanwhile, as after a lost connection', async () => {
  fakeManyConversations();
  // The store needs little of the stream manager here, so an empty snapshot stands in for it.
  const agentPage = createAgentPage('test', { getSnapshot: () => ({}) } as ChatStreamManager);
  await loadConversations(agentPage, 'all');
  // Deliberately not awaited: the list is refreshed while the remaining pages are still on their
  // way.
  const all = loadRemainingConversations(agentPage, 'all');
  await refreshConversations(agentPage, 'all');
  await all;
  // Fewer than 250 would mean that the refresh cut the reading short, more that pages were added
  // twice.
  expect(agentPage.store.getState().lists.all?.items).toHaveLength(250);
});
