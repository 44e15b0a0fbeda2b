/*
 * Runs the stream manager against a sample server over HTTP, through whole, lost, cancelled and
 * resumed runs. Each test gets a new server with an empty store and a new manager, so conversation
 * and run ids start again at c-1 and r-1 and can be named ahead. `send` appends the user's message
 * and then connects, and its promise ends with the stream. `agentChat.pace` slows a run down so
 * that a test can act in its midst, `server.control` holds, drops or fails single requests, and
 * the outcome is read from the manager's snapshot.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { administrator } from '../../../sample-server/data/company';
import { tables } from '../../../sample-server/data/tables';
import type { SampleDevice, SampleInvocation } from '../../../sample-server/routes/localTools';
import { createSampleServer, type SampleServer } from '../../../sample-server/server';
import { ChatStreamManager } from './ChatStreamManager';
import { isFinishedTool } from './toolRecords';
import type { ApprovalItem, ChatConfig, InteractionItem, Message } from './types';

let server: SampleServer;
let config: ChatConfig;
let manager: ChatStreamManager;
beforeEach(async () => {
  server = createSampleServer({ seed: 'empty' });
  // Runs go through without delay unless a test sets a higher pace to step in.
  server.areas.agentChat.pace = 0;
  const base = `${await server.listen()}/api/agents`;
  const headers = { Authorization: `token ${server.loginByName('demo')}` };
  config = {
    sseUrl: `${base}/chat/stream/`,
    subscribeUrl: `${base}/chat/subscribe/`,
    cancelUrl: `${base}/chat/cancel/`,
    sseHeaders: headers,
  };
  manager = new ChatStreamManager();
  manager.configure(config);
});
afterEach(async () => {
  vi.restoreAllMocks();
  // Disposed first, so that its streams are closed before the server goes.
  manager.dispose();
  await server.close();
});

/**
 * Not reset between tests, so no two messages get the same temporary id.
 */
let sent = 0;
function send(message: string, to = manager): Promise<void> {
  sent += 1;
  to.appendMessage({ id: `temp-${sent}`, role: 'user', content: message });
  // Null for the first message, which makes the server begin a conversation; later ones go on in
  // the open one.
  return to.connect({ message, conversationId: to.getSnapshot().conversationId }, config);
}

const contents = () => manager.getSnapshot().messages.map((message) => message.content);
const allText = () => contents().join('|');
const stored = async (id: string): Promise<Message[]> => {
  // Cutting '/chat/stream/' off the stream address leaves the base that the conversation routes
  // hang from.
  const response = await fetch(`${config.sseUrl?.replace('/chat/stream/', '')}/conversations/${id}/`, {
    headers: config.sseHeaders,
  });
  return (await response.json()).messages;
};

/** A device that answers each tool call at once. */
function connectDevice(): void {
  const { localTools } = server.areas;
  localTools.devices.set('d', { accountId: administrator.id, stream: {} } as SampleDevice);
  // The first test finds this file again among the answer's links, marked as stored on the local
  // device.
  const artifact = { artifact_id: 'file-1', name: '汇总.csv', size: 24 };
  const finished = Promise.resolve({ action: 'completed', payload: { result: '已写入', artifact } });
  // `finished` is already resolved, so the tool call has its result without a real device behind
  // it.
  localTools.call = (call) => ({ ...call, id: 'i-1', finished }) as unknown as SampleInvocation;
}

test('the sample conversation runs through, and reads the same when it is opened again', async () => {
  connectDevice();
  for (const table of tables) server.store.addNew(table); // its charts read them
  // Ends at the question the agent asks: the stream is over although the run still waits for an
  // answer.
  await send('演示');
  const asked = manager.getSnapshot();
  expect(asked).toMatchObject({ conversationId: 'c-1', isStreaming: false });
  expect(asked.messages[1]).toMatchObject({
    tools: [
      { name: 'Write', status: 'done', output: '已写入' },
      { is_sub_agent: true, status: 'done', sub_tools: [{ name: 'fetch_table_data', duration: 0.8 }] },
    ],
    file_links: [{ filename: '汇总.csv', storage: 'local_device', artifact_id: 'file-1' }],
  });
  // Waited for on its own, as the question may reach the snapshot later than the end of the
  // stream.
  await vi.waitFor(() => expect(manager.getSnapshot().pendingInteractions).toHaveLength(1));
  const result = await manager.respondInteraction('q-1', {
    action: 'submitted',
    answers: { range: { values: ['east'], text: '' } },
  });
  expect(result).toEqual({ status: 'submitted' });
  const { messages, pendingInteractions } = manager.getSnapshot();
  expect(pendingInteractions).toEqual([]);
  expect(messages.at(-1)?.content).toContain('rows[1]');
  expect(messages.at(-1)?.metadata?.token_usage?.total_tokens).toBe(5200);
  expect(messages.flatMap((message) => message.tools ?? []).every((tool) => !tool.awaiting_result)).toBe(true);

  // The separator makes a different split into messages show up as well, not just different words.
  const live = allText();
  manager.loadConversation('c-1', await stored('c-1'));
  expect(allText()).toBe(live);
});

test('a conversation left while it streams goes on by itself, also when it had no name yet', async () => {
  server.areas.agentChat.pace = 4;
  // Not awaited, so the next line leaves the conversation before the server has given it an id.
  const running = send('长跑');
  manager.loadConversation('other', [{ id: 'm', role: 'user', content: '另一个会话' }]);
  // The frames grow on the server while the view shows nothing but the other conversation.
  await vi.waitFor(() => expect(server.areas.agentChat.runs.get('r-1')?.frames.length).toBeGreaterThan(20));
  expect(contents()).toEqual(['另一个会话']);

  expect(manager.restoreStreamState('c-1')).toBe(true);
  expect(manager.getSnapshot().isStreaming).toBe(true);
  // Puts the running conversation away again and leaves an empty view, while its stream goes on
  // being read.
  manager.detach();
  expect(manager.getSnapshot()).toMatchObject({ messages: [], isStreaming: false });
  await running;
  expect(manager.restoreStreamState('c-1')).toBe(true);
  expect(manager.getSnapshot()).toMatchObject({ isStreaming: false, activeRunId: null });
  expect(contents().at(-1)).toBe(
    Array.from({ length: 300 }, (_, index) => `第 ${index + 1} 批订单已核对。\n`).join(''),
  );
  // The finished conversation was taken out of the stash by the restore above, so there is nothing
  // left to bring back.
  expect(manager.restoreStreamState('c-1')).toBe(false);
});

test('a lost stream ends with a notice; received again the answer is whole and nothing doubled', async () => {
  await send('断线');
  expect(contents().at(-1)).toContain('网络连接已中断');
  expect(manager.lastEvent).toEqual({ runId: 'r-1', eventId: 6 });
  // From 0 the server sends the whole run again, not just what follows event 6. The repeated part
  // must replace what is shown instead of being added to it.
  await manager.reconnect({ runId: 'r-1', lastEventId: 0 }, config);
  const answer = '华东仓库存 3,480 件，比上月少 6%，低于安全库存的有 2 个型号。';
  expect(contents()).toEqual(['断线', answer]);
  // When the first thought began. It has to survive loading the stored messages, which the later
  // comparison checks.
  const thoughtFrom = () => manager.getSnapshot().messages.at(-1)?.timeline?.[0]?.started_at;
  const known = thoughtFrom();

  // In another window only what the server had stored is there.
  manager.loadConversation('c-1', await stored('c-1'));
  expect(thoughtFrom()).toBe(known);
  await manager.reconnect({ runId: 'r-1', lastEventId: 0 }, config);
  expect(contents()).toEqual(['断线', answer]);
  expect(server.control.calls('/api/agents/chat/subscribe/').map(({ query }) => query.last_event_id)).toEqual([
    '0',
    '0',
  ]);

  // A run the server doesn't know ends in a notice in the conversation, not in a rejected promise.
  await manager.reconnect({ runId: 'gone' }, config);
  expect(contents().at(-1)).toBe('对话已结束或已在其他窗口打开');
});

test('a lost answer to an earlier question leaves what the user asked since, and comes again in its place', async () => {
  await send('演示');
  await vi.waitFor(() => expect(manager.getSnapshot().pendingInteractions).toHaveLength(1));
  // Asked while the first question is still open, so it becomes run r-2 and its messages stand
  // after those of r-1.
  await send('断线');
  await manager.reconnect({ runId: 'r-2', lastEventId: 0 }, config);
  // The later question and its answer. They must stay last whatever happens to the earlier run.
  const later = contents().slice(-2);
  const { agentChat } = server.areas;
  agentChat.pace = 20;
  const answered = manager.respondInteraction('q-1', { action: 'submitted', answers: {} });
  await vi.waitFor(() => expect(manager.getSnapshot().isStreaming).toBe(true));
  const before = agentChat.runs.get('r-1')!.frames.length;
  // Lets a few frames of the resumed answer pass, so that the cut falls in its midst. Polling
  // every millisecond instead of Vitest's usual 50 keeps the run from getting far ahead.
  await vi.waitFor(() => expect(agentChat.runs.get('r-1')!.frames.length).toBeGreaterThan(before + 2), { interval: 1 });
  agentChat.runs.get('r-1')!.cutStreams();
  await answered;
  // The notice belongs to the earlier run and stands before the later pair, not at the end of the
  // conversation.
  expect(contents().slice(-3)).toEqual([expect.stringContaining('网络连接已中断'), ...later]);
  await manager.reconnect({ runId: 'r-1', lastEventId: 0 }, config);
  expect(allText()).not.toContain('网络连接已中断');
  expect(contents().slice(-2)).toEqual(later);
});

test('stop shows at once, while the request to cancel still hangs', async () => {
  server.areas.agentChat.pace = 20;
  let answerCancel = () => {};
  // Holds back the reply to the cancel request until `answerCancel` is called.
  server.control.next('/api/agents/chat/cancel/', { until: new Promise<void>((resolve) => (answerCancel = resolve)) });
  const onStreamEnd = vi.fn();
  const running = send('长跑');
  // Added after the run began, so the config that the run was started with doesn't have this
  // callback.
  config = { ...config, onStreamEnd };
  manager.configure(config);
  await vi.waitFor(() => expect(allText()).toContain('第 1 批'));
  const cancelled = manager.cancelRun(config);
  // Read without awaiting anything after `cancelRun`, so the interruption must be in the snapshot
  // by then.
  const answer = manager.getSnapshot().messages.at(-1);
  expect(answer).toMatchObject({
    role: 'assistant',
    metadata: { interrupted: true, cancel_reason: '用户取消了本次对话' },
  });
  expect(onStreamEnd).toHaveBeenCalledTimes(1);
  answerCancel();
  await Promise.all([cancelled, running]);
  expect(server.control.calls('/api/agents/chat/cancel/')[0]?.body).toEqual({ run_id: 'r-1' });
  // The very same object: neither the reply to the cancel request nor late frames have touched the
  // message.
  expect(manager.getSnapshot().messages.at(-1)).toBe(answer);
});

test('a run that is stopped before its first sign ends on the server too, however often the way there fails', async () => {
  const { agentChat } = server.areas;
  agentChat.pace = 20;
  let answer = () => {};
  // The reply to the stream request is held, so the manager has no run id to cancel yet. The first
  // cancel request is dropped too, which forces another attempt.
  server.control.next('/api/agents/chat/stream/', { until: new Promise<void>((resolve) => (answer = resolve)) });
  server.control.next('/api/agents/chat/cancel/', { drop: true });
  const running = send('长跑');
  await vi.waitFor(() => expect(server.control.calls('/api/agents/chat/stream/')).toHaveLength(1));
  const cancelled = manager.cancelRun(config);
  expect(manager.getSnapshot()).toMatchObject({ isStreaming: false, conversationId: null });
  answer();
  const notice = () => manager.getSnapshot().messages.at(-1)?.metadata?.cancel_reason;
  // While the cancel hasn't got through, the notice warns that the agent may still be running.
  // Once it has, the plain text takes its place.
  await vi.waitFor(() => expect(notice()).toContain('智能体可能仍在运行'));
  await Promise.all([running, cancelled]);
  expect(notice()).toBe('用户取消了本次对话');
  expect([...agentChat.runs.values()].map(({ status }) => status)).toEqual(['cancelled']);
  expect(contents()).toEqual(['长跑', '']);
  // The view had no conversation id when it was stopped; it gets the one of the cancelled run
  // afterwards.
  expect(manager.getSnapshot().conversationId).toBe([...agentChat.runs.values()][0]?.conversation.id);
});

test('a question or approval settled elsewhere disappears without an error', async () => {
  await send('演示');
  await vi.waitFor(() => expect(manager.getSnapshot().pendingInteractions).toHaveLength(1));
  const [question] = manager.getSnapshot().pendingInteractions as InteractionItem[];
  const url = config.sseUrl?.replace('/chat/stream/', '/interactions/q-1/respond/') ?? '';
  const headers = { ...config.sseHeaders, 'Content-Type': 'application/json' };
  const body = JSON.stringify({ action: 'submitted', answers: {}, version: 1 });
  // Answers the question past the manager, as another window would.
  expect((await fetch(url, { method: 'POST', headers, body })).status).toBe(200);
  // This answer differs from the one already given and comes too late, yet it counts as submitted
  // and the question goes away.
  const result = await manager.respondInteraction(question!, { action: 'declined', answers: {} });
  expect(result).toEqual({ status: 'submitted' });
  expect(manager.getSnapshot().pendingInteractions).toEqual([]);
});

test('windows tell whether all of a run came to them, and ask an answered question only once', async () => {
  // Stands for a second window: a manager of its own that knows the stored messages and nothing of
  // the live stream.
  const open = async () => {
    const other = new ChatStreamManager();
    other.configure(config);
    other.loadConversation('c-1', await stored('c-1'));
    return other;
  };
  await send('演示');
  expect(manager.lastEvent).toBeUndefined(); // somebody else may answer
  const other = await open();
  await vi.waitFor(() => expect(other.getSnapshot().pendingInteractions).toHaveLength(1));
  server.areas.agentChat.pace = 20;
  const answered = other.respondInteraction('q-1', { action: 'submitted', answers: {} });
  await vi.waitFor(() => expect(other.getSnapshot().isStreaming).toBe(true));
  // Opened while the answer is streaming, so it has to fetch the run from its start. The question
  // comes along in those events but is already answered and must not be asked again.
  const late = await open();
  await late.reconnect({ runId: 'r-1', lastEventId: 0 }, config);
  await answered;
  const texts = [other, late].map((window) => window.getSnapshot().messages.map(({ content }) => content));
  expect(texts[1]).toEqual(texts[0]);
  expect(late.getSnapshot().pendingInteractions).toEqual([]);
  // This window had the stored beginning and received the rest, so it can name the last event of
  // the run.
  expect(other.lastEvent?.runId).toBe('r-1');

  // Sent from the first window, so `other` learns of the approval by asking for the waiting items.
  await send('审批');
  await other.loadPendingConfirmations('c-1');
  const [approval] = other.getSnapshot().pendingInteractions;
  await other.respondConfirmation(approval as ApprovalItem, { decision: 'approved' });
  expect(other.lastEvent).toBeUndefined(); // the question and the first words are missing there
});

// The last value tells whether the tool counts as finished: a rejected one never ran, so it
// doesn't.
test.each([
  ['approved', '通知已发送给 2 位同事。', true],
  ['rejected', '好的，通知没有发送。', false],
] as const)('an approval that is %s lets the run go on', async (decision, answer, isDone) => {
  await send('审批');
  await vi.waitFor(() => expect(manager.getSnapshot().pendingInteractions).toHaveLength(1));
  await manager.respondConfirmation('p-1', { decision });
  expect(contents().at(-1)).toContain(answer);
  const tools = manager.getSnapshot().messages.at(-1)?.tools ?? [];
  expect(tools.map(isFinishedTool)).toEqual([isDone]);
});

test('a server may number its runs, steps and calls', async () => {
  // Numbers where the sample server uses strings. Ids have to match all the same, also the 9 of
  // the approval with the '9' given below.
  const ids = { conversation_id: 7, run_id: 3, step_id: 1 };
  const streamOf = (isOpen: boolean, ...events: object[]) => {
    const text = events.map((event) => `data: ${JSON.stringify({ ...ids, ...event })}\n\n`).join('');
    const start = (stream: ReadableStreamDefaultController) => {
      stream.enqueue(new TextEncoder().encode(text));
      // A stream left open keeps its run going after the last event; one that is closed ends it.
      if (!isOpen) stream.close();
    };
    return new Response(new ReadableStream({ start }));
  };
  const call = { type: 'tool_start', call_id: 5, tool_name: 'Write' };
  const answers: Record<string, () => Response> = {
    stream: () => streamOf(true, { type: 'session' }, call, { type: 'confirmation_required', approval_id: 9 }),
    decision: () => Response.json({ status: 'approved' }),
    resume: () => streamOf(false, { type: 'tool_result', call_id: 5, status: 'success' }, { type: 'done' }),
  };
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address) => {
    // The path ends in a slash, so the name is the second part from the end:
    // '/api/agents/chat/stream/' gives 'stream'. Other addresses get an empty list.
    const name = new URL(String(address)).pathname.split('/').at(-2) ?? '';
    return answers[name]?.() ?? Response.json([]);
  });
  // Can't be awaited here, because the first stream is never closed by its server side.
  void send('写入');
  await vi.waitFor(() => expect(manager.getSnapshot().pendingInteractions).toHaveLength(1));
  await manager.respondConfirmation('9', { decision: 'approved' });
  expect(manager.getSnapshot().messages.at(-1)?.tools?.map(isFinishedTool)).toEqual([true]);
});

test('an answer that the server refuses stays, with the reason, and can be given again', async () => {
  await send('演示');
  await vi.waitFor(() => expect(manager.getSnapshot().pendingInteractions).toHaveLength(1));
  // Fails the next request to this address, and no later one.
  server.control.next('/api/agents/interactions/q-1/respond/', { status: 500 });
  await expect(manager.respondInteraction('q-1', { action: 'submitted', answers: {} })).rejects.toThrow(
    '答案提交失败（500）',
  );
  // The question stays open and is no longer marked as submitting, so the user can try again.
  expect(manager.getSnapshot().pendingInteractions[0]).toMatchObject({
    submitting: false,
    submitError: '答案提交失败（500）',
  });
  // Rejects one call of fetch; the attempt after it reaches the real server again.
  vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await expect(manager.respondInteraction('q-1', { action: 'submitted', answers: {} })).rejects.toThrow(
    '网络连接失败，请检查网络',
  );
  await manager.respondInteraction('q-1', { action: 'submitted', answers: {} });
  expect(allText()).toContain('120 万');
});

test('the open questions of a plan are answered by the next chat message', async () => {
  await send('计划');
  const [question] = manager.getSnapshot().pendingInteractions as InteractionItem[];
  const answer = { action: 'submitted' as const, answers: { 'question-1': { values: [], text: '每天 8 点' } } };
  // These questions are answered by a chat message, so without a sender there is no way to deliver
  // the answer.
  await expect(manager.respondInteraction(question!, answer)).rejects.toThrow('当前聊天面板无法继续发送答案');
  // A sender that returns false is busy and hasn't taken the message. `release` takes it out
  // before the next one is set.
  const release = manager.setInteractionMessageSender(() => false);
  await expect(manager.respondInteraction(question!, answer)).rejects.toThrow('当前会话正在处理其他消息');
  release();
  manager.setInteractionMessageSender((text) => {
    void send(text);
    return true;
  });
  expect(await manager.respondInteraction(question!, answer)).toEqual({ status: 'submitted' });
  await vi.waitFor(() => expect(allText()).toContain('可以发布了'));
  expect(allText()).toContain('以下是对待确认问题的回答：\n问题 1：每天 8 点');

  // A message from a step within the run. Standing last, it must not pass for a reply that settles
  // the plan's question.
  const helper: Message = { id: 'h', role: 'assistant', content: '查过了', parent_step_id: 's-1' };
  manager.loadConversation('c-1', [...(await stored('c-1')).slice(0, 2), helper]);
  expect(manager.getSnapshot().pendingInteractions).toMatchObject([
    { interaction_id: 'task-skill-confirmation-m-1-1' },
  ]);
});

test('a late list of waiting items can’t bring a settled one back', async () => {
  await send('审批');
  await vi.waitFor(() => expect(manager.getSnapshot().pendingInteractions).toHaveLength(1));
  let answer = () => {};
  server.control.next(/tool-approvals/, { until: new Promise<void>((resolve) => (answer = resolve)) });
  // The request is under way with its reply held back, so clearing the items happens between
  // question and answer.
  const late = manager.loadPendingConfirmations('c-1');
  manager.clearPendingConfirmation();
  answer();
  expect(await late).toEqual([]);
  expect(manager.getSnapshot().pendingInteractions).toEqual([]);
  // The approval was cleared in this view and not decided on the server, so a new request finds it
  // again.
  expect(await manager.loadPendingConfirmations('c-1')).toHaveLength(1);
});

test('a full stash gives up its oldest conversation, and logout closes every stream', async () => {
  server.areas.agentChat.pace = 5;
  // One conversation more than the stash holds, which pushes out c-1. Waiting for the id before
  // `detach` makes sure that each is put away under its name.
  for (let index = 0; index <= ChatStreamManager.MAX_STASHED; index += 1) {
    void send('长跑');
    await vi.waitFor(() => expect(manager.getSnapshot().conversationId).toBe(`c-${index + 1}`));
    manager.detach();
  }
  const open = () => server.control.streams('/api/agents/chat/stream/').length;
  await vi.waitFor(() => expect(open()).toBe(ChatStreamManager.MAX_STASHED));
  expect(manager.restoreStreamState('c-1')).toBe(false);
  // Taken into view, c-2 still has its stream open. That is why aborting c-3 leaves one less than
  // the maximum.
  expect(manager.restoreStreamState('c-2')).toBe(true);
  manager.abortConversation('c-3');
  await vi.waitFor(() => expect(open()).toBe(ChatStreamManager.MAX_STASHED - 1));
  // Closes the stream in view as well as those in the stash.
  manager.dispose();
  await vi.waitFor(() => expect(open()).toBe(0));
  expect(manager.getSnapshot().messages).toEqual([]);
});

test('hooks see the raw events and decide what reaches the conversation', async () => {
  const seen: string[] = [];
  // Connects without `send`, so no user message is added and the hooks come from this one call's
  // config.
  await manager.connect(
    { message: '出错' },
    {
      ...config,
      prepareRequestBody: async (body) => ({ ...body, scope_context: { a: 1 } }),
      sseBodyTransform: (body) => ({ ...body, client_name: 'test' }),
      // What isn't dispatched doesn't reach the conversation: the error is held back here, while
      // `onMessage` still sees it.
      onEvent: (event, dispatch) => void (event.type !== 'error' && dispatch(event)),
      onMessage: ({ type }) => void seen.push(type),
    },
  );
  // Both hooks leave their mark on the body, and nothing else is sent with the message.
  expect(server.control.calls('/api/agents/chat/stream/')[0]?.body).toEqual({
    message: '出错',
    scope_context: { a: 1 },
    client_name: 'test',
  });
  expect(seen).toContain('error');
  // The text received before the error stays an ordinary answer.
  expect(manager.getSnapshot().messages.at(-1)).toMatchObject({
    content: '正在汇总各大区的回款，稍等片刻。',
    content_type: 'text',
  });
});
