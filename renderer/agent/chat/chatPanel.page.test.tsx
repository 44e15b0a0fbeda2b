/*
 * Runs the chat panel in a real browser page against a fake agent service, whose handlers are
 * keyed by HTTP method and path. A test sets up its handlers, shows a panel, works it with clicks
 * and keys, and then checks both what the page shows and which request bodies went out. Handlers
 * read variables of their test, such as `isDown` or `messages`, when they are called, so an
 * assignment between two steps changes what the server does next. Steps wait for visible text
 * before they go on, because sending, uploading and reading are asynchronous. Keys go to whatever
 * has the focus, so a missing click before them is often part of the check.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeHost, show } from '../../shell/ui/testUi';
import type { ChatStreamEvent } from '../core/types';
import policy from '../views/files/samples/policy.pdf?url';
import { ChatPanel, type ChatPanelProps } from './ChatPanel';
import { fakeAgentService, refusal, streamOf } from './testAgent';

/**
 * Has no closing event: a test adds `done` or an error itself, or leaves the run without an end.
 * The ids matter later, since `r-1` is the run that a stop must name and `c-9` the conversation
 * that the panel then belongs to.
 */
const answer = (text: string): ChatStreamEvent[] => [
  { type: 'session', conversation_id: 'c-9', run_id: 'r-1' },
  { type: 'agent_start', step_id: 's-1', agent_name: 'Lumo' },
  { type: 'agent_chunk', step_id: 's-1', kind: 'text', content: text },
];
const done: ChatStreamEvent = { type: 'done' };

const message = page.getByRole('textbox', { name: '消息' });
/**
 * Drafts are kept by scope key, so each panel gets a key of its own (`panel-1`, `panel-2`); with a
 * shared one, text or files left unsent by one test could turn up in the next.
 */
let scopes = 0;
function showPanel(props: ChatPanelProps = {}) {
  scopes += 1;
  show(<ChatPanel chatConfig={{ scopeKey: `panel-${scopes}` }} {...props} />);
}
/**
 * The list of calls fills up while the panel works, so this has to be called after the step in
 * question. It goes by path alone and keeps the order of the requests.
 */
const bodiesOf = (calls: ReturnType<typeof fakeAgentService>, path: string) =>
  calls.filter((call) => call.path === path).map(({ body }) => body);
const file = (name: string) => new File(['x'], name);
const filePicker = () => document.querySelector<HTMLInputElement>('input[type=file]')!;

// The fake server puts both files into `c-7`, while the answer's session event names `c-9`. That
// makes it visible which of the two ids a request took.
test('files begin the conversation that they and the message belong to', async () => {
  let uploads = 0;
  const host = fakeHost({ 'agent:getDeviceName': () => '前台' });
  const calls = fakeAgentService({
    'POST /upload/': ({ body }) => {
      uploads += 1;
      return { id: uploads, name: (body.file as File).name, conversation_id: 'c-7' };
    },
    'POST /chat/stream/': () => streamOf([...answer('好'), done]),
  });
  showPanel({ workspacePath: '/data' });
  await message.click();
  await userEvent.upload(filePicker(), [file('一.csv'), file('二.csv')]);
  await expect.element(page.getByText('二.csv')).toBeVisible();
  await userEvent.keyboard('汇总一下{Enter}');
  await expect.element(page.getByText('好', { exact: true })).toBeVisible();

  const sent = bodiesOf(calls, '/upload/');
  // The first upload has no conversation yet, and its reply brings `c-7`, which the second one
  // must carry. This holds only if the uploads go one after the other; sent side by side, both
  // would have `undefined` here.
  expect(sent.map(({ conversation_id, client_name }) => [conversation_id, client_name])).toEqual([
    [undefined, '前台'],
    ['c-7', '前台'],
  ]);
  expect(bodiesOf(calls, '/chat/stream/')).toMatchObject([
    { message: '汇总一下', conversation_id: 'c-7', file_ids: [1, 2] },
  ]);
  // The comparison is with the whole list, so binding the workspace a second time would fail as
  // well.
  const bound = host.requests.filter(([channel]) => channel === 'agent:bindConversationWorkspace');
  expect(bound).toEqual([['agent:bindConversationWorkspace', 'c-7', '/data', '']]);
});

test('a file that cannot be sent is named, and the others go along', async () => {
  let uploads = 0;
  const calls = fakeAgentService({
    'POST /upload/': () => {
      // The refused upload counts too: the three files get 1, a refusal and 3, which is why the
      // message goes out with `[1, 3]`.
      uploads += 1;
      return uploads === 2 ? refusal(400, { error: '太大' }) : { id: uploads, name: '一.csv', conversation_id: 'c-7' };
    },
    'POST /chat/stream/': () => streamOf(answer('好')),
  });
  showPanel();
  await message.click();
  await userEvent.upload(filePicker(), [file('一.csv'), file('二.csv'), file('三.csv')]);
  // The refusal holds just the reason, so the file's name in this text must come from the panel's
  // own knowledge of what it was uploading.
  await expect.element(page.getByText('“二.csv”上传失败：太大')).toBeVisible();
  await userEvent.keyboard('汇总{Enter}');
  await expect.element(page.getByText('好', { exact: true })).toBeVisible();
  expect(bodiesOf(calls, '/chat/stream/')).toMatchObject([{ file_ids: [1, 3] }]);
});

/**
 * Names step `s-1`, the one that `answer` starts, so it is a failure inside a run that the server
 * had taken. A refusal comes before any step. The next test needs both: after the refusal the text
 * returns to the composer, after this error it must not.
 */
const failure: ChatStreamEvent = { type: 'error', step_id: 's-1', message: '模型忙' };

test('what the server never took is in the composer again, with its files', async () => {
  let isDown = true;
  const calls = fakeAgentService({
    'POST /upload/': () => ({ id: 1, name: '一.csv', conversation_id: 'c-7' }),
    'POST /chat/stream/': () => (isDown ? refusal(503, { error: '服务维护中' }) : streamOf([...answer('好'), failure])),
  });
  showPanel();
  await message.click();
  await userEvent.upload(filePicker(), [file('一.csv')]);
  await expect.element(page.getByText('一.csv')).toBeVisible();
  await userEvent.keyboard('第一行{Shift>}{Enter}{/Shift}第二行{Enter}');
  await expect.element(page.getByText('服务维护中')).toBeVisible();
  // The matcher folds white space, so the line break between the two lines reads as a space here;
  // the request further down shows that it is still `\n`.
  await expect.element(message).toHaveTextContent('第一行 第二行');
  isDown = false;
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('好', { exact: true })).toBeVisible();
  // The error comes after the visible text. Waiting for the send button gives it time to arrive,
  // as the check for an empty composer could otherwise pass too early.
  await expect.element(page.getByRole('button', { name: '发送' })).toBeVisible();
  await expect.element(message).not.toHaveTextContent('第一行');
  const [first, second] = bodiesOf(calls, '/chat/stream/');
  // Compares the whole bodies: the second try must repeat the first with its words, line break and
  // file ids.
  expect(second).toEqual(first);
  expect(second).toMatchObject({ message: '第一行\n第二行', file_ids: [1] });
});

test.each([
  ['a new conversation', undefined, []],
  [
    'the same words as before',
    'c-3',
    [
      { id: 'u-1', role: 'user', content: '汇总' },
      { id: 'm-1', content: '旧' },
    ],
  ],
])(
  'a question that the server had taken when the connection ended is not asked again: %s',
  async (_what, id, first) => {
    // `findAsked` passes over conversations begun more than five minutes before the question, so
    // the time has to be a current one for the new conversation to be looked at.
    const create_time = new Date().toISOString();
    // A copy, because the handler below adds to it and the table's row should stay as it is.
    // Reading the conversation gives the messages as they stand at that moment.
    const messages: object[] = [...first];
    const conversation = { id: id ?? 'c-3', title: '汇总', create_time };
    fakeAgentService({
      'POST /chat/stream/': () => {
        // The question and its answer are stored before the connection breaks. In the second row
        // the words then stand there twice instead of once, and that higher count tells the new
        // question from the old one; a plain search for the words would take the old one for it.
        messages.push({ id: 'u-2', role: 'user', content: '汇总' }, { id: 'm-2', role: 'assistant', content: '已答' });
        throw new TypeError('Failed to fetch');
      },
      'GET /conversations/': () => ({ results: [conversation] }),
      'GET /conversations/c-3/': () => ({ ...conversation, messages }),
    });
    showPanel({ externalConversationId: id });
    // The earlier copy of the words has to be on show before the question is asked, as the row is
    // about telling the two apart.
    if (id) await expect.element(page.getByText('旧')).toBeVisible();
    await message.click();
    await userEvent.keyboard('汇总{Enter}');
    // Sending always throws in this test, so this text can only have come from reading the
    // conversation.
    await expect.element(page.getByText('已答')).toBeVisible();
    await expect.element(message).not.toHaveTextContent('汇总');
  },
);

test('whoever sends a question again that the server has taken gets its answer, and pays once', async () => {
  const conversation = { id: 'c-3', title: '汇总', create_time: new Date().toISOString() };
  const messages: object[] = [];
  let isDown = true;
  // Wraps a reply so that it fails like a broken connection while `isDown` is true. The reply is
  // built once but holds the `messages` array itself, so what is pushed later is in it.
  const read = (answer: object) => () => {
    if (isDown) throw new TypeError('Failed to fetch');
    return answer;
  };
  const calls = fakeAgentService({
    'POST /chat/stream/': () => {
      messages.push({ id: 'u-2', role: 'user', content: '汇总' }, { id: 'm-2', role: 'assistant', content: '已答' });
      throw new TypeError('Failed to fetch');
    },
    'GET /conversations/': read({ results: [conversation] }),
    'GET /conversations/c-3/': read({ ...conversation, messages }),
  });
  showPanel();
  await message.click();
  await userEvent.keyboard('汇总{Enter}');
  await expect.element(message).toHaveTextContent('汇总');
  // Reading fails without a status, so `isTaken` can't tell whether the server has the question
  // and throws. Nothing may go out, and the words stay for another try.
  await userEvent.keyboard('{Enter}');
  await expect.element(message).toHaveTextContent('汇总');
  isDown = false;
  // Now the list can be read: `c-3` is new and has the words once, where none were known before,
  // so its answer is shown instead of sending again.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('已答')).toBeVisible();
  await expect.element(message).not.toHaveTextContent('汇总');
  expect(bodiesOf(calls, '/chat/stream/')).toHaveLength(1);
});

test('the keys write, send and stop', async () => {
  const calls = fakeAgentService({ 'POST /chat/stream/': () => streamOf(answer('正在数'), true) });
  showPanel();
  await message.click();
  await userEvent.keyboard('第一行{Shift>}{Enter}{/Shift}第二行');
  // Enter that chooses a Chinese word sends nothing.
  const editor = message.element();
  // Made by hand because `userEvent` types outside a composition. It must bubble, since React
  // listens at the root and not at the editor.
  editor.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, isComposing: true }));
  expect(bodiesOf(calls, '/chat/stream/')).toEqual([]);
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('正在数')).toBeVisible();
  expect(bodiesOf(calls, '/chat/stream/')).toMatchObject([{ message: '第一行\n第二行' }]);

  // Enter during a run sends nothing, so these words must still be in the composer after Escape
  // has stopped the run.
  await userEvent.keyboard('等等{Enter}{Escape}');
  await expect.element(page.getByText('已停止生成')).toBeVisible();
  // The run's id reached the panel with the session event; without it there would be nothing to
  // name here.
  expect(bodiesOf(calls, '/chat/cancel/')).toEqual([{ run_id: 'r-1' }]);
  expect(document.activeElement).toBe(editor);
  await expect.element(message).toHaveTextContent('等等');
});

async function press(name: string, way: string) {
  const button = page.getByRole('button', { name });
  if (way === 'mouse') return button.click();
  // Goes on until the button has the focus, so a button that Tab can't reach makes the test time
  // out.
  while (document.activeElement !== button.element()) await userEvent.keyboard('{Tab}');
  await userEvent.keyboard('{Enter}');
}

test.each(['mouse', 'keyboard'])('Enter sends also after a file and a panel, opened by %s', async (way) => {
  const calls = fakeAgentService({
    'POST /upload/': () => ({ id: 1, name: '一.csv', conversation_id: 'c-7' }),
    'POST /chat/stream/': () => streamOf([...answer('好'), done]),
  });
  showPanel();
  await message.click();
  await userEvent.keyboard('汇总');
  // Keeps the browser's own file dialog shut, which the test could not close. The files are handed
  // to the input directly, and the spy shows at the end that the button asked for the dialog
  // exactly once.
  const picker = vi.spyOn(filePicker(), 'click').mockImplementation(() => {});
  await press('添加文件', way);
  await userEvent.upload(filePicker(), [file('一.csv')]);
  await expect.element(page.getByText('一.csv')).toBeVisible();
  await page.getByRole('button', { name: '深度思考' }).click();
  await press('选择知识库', way);
  const isInPanel = () => document.activeElement?.closest('[role=tooltip]') != null;
  await expect.poll(isInPanel).toBe(true);
  // Two ways out of the panel: Escape after the mouse, Tab past the last field after the keyboard.
  // Both must lead the focus back.
  if (way === 'mouse') await userEvent.keyboard('{Escape}');
  while (isInPanel()) await userEvent.keyboard('{Tab}'); // behind its last field the panel closes too
  // Nothing has clicked into the composer since the panel opened, so this Enter sends only if the
  // focus returned by itself.
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('好', { exact: true })).toBeVisible();
  expect(bodiesOf(calls, '/chat/stream/')).toMatchObject([{ message: '汇总', file_ids: [1] }]);
  expect(picker).toHaveBeenCalledOnce();
});

test('pages that agents built stand with their answers as they are now, also those that no message has', async () => {
  const built = (id: string, more = {}) => ({ type: 'html_bi_artifact', artifact_id: id, name: `${id} 页`, ...more });
  // The stored message knows just the `old` page, and without a status. The list of artifacts says
  // that `old` is discarded and adds `new`, which is tied to this message by the
  // `creation_message_id` of its own record.
  const answer = { id: 'm-1', role: 'assistant', content: '好', metadata: { html_bi_artifacts: [built('old')] } };
  fakeAgentService({
    'GET /conversations/c-1/': () => ({ id: 'c-1', messages: [answer] }),
    'GET /conversations/c-1/artifacts/': () => [built('old', { status: 'discarded' }), built('new')],
    'GET /artifacts/new/': () => built('new', { creation_message_id: 'm-1', html_template: '<h1>销售</h1>' }),
  });
  showPanel({ externalConversationId: 'c-1' });
  await page.getByRole('button', { name: 'new 页' }).click();
  await expect.element(page.getByRole('heading', { name: 'new 页' })).toBeVisible();
  await expect.element(page.getByRole('button', { name: 'old 页' })).toBeDisabled();
});

test('a template brings its slots, its skill and its data', async () => {
  const calls = fakeAgentService({
    'GET /api/yqt/data_asset/my_tree/': () => ({ id: 1, name: '', datasheets: [{ id: 501, name: '销售明细' }] }),
    'POST /chat/stream/': () => streamOf([...answer('好'), done]),
  });
  const onWorkModeChange = vi.fn();
  const template = {
    id: 1,
    title: '周报',
    content: '写{{部门}}的{{内容}}',
    skill_id: 12,
    related_datasheets: [501, 9],
  };
  // The template's `skill_id` of 12 has to be matched to the option `a:12`.
  const modes = { label: '技能', options: [{ value: 'a:12', label: '周报生成' }] };
  showPanel({ templates: [template], workModeOptions: [modes], workModeValue: 'c:1', onWorkModeChange });
  await page.getByRole('button', { name: '周报' }).click();
  // The skill is added to the mode chosen before and doesn't replace it.
  expect(onWorkModeChange).toHaveBeenCalledWith(['c:1', 'a:12']);
  await expect.element(page.getByText('销售明细')).toBeVisible();
  // The first slot is chosen, Tab or a click goes to the next one.
  await userEvent.keyboard('财务部');
  await page.getByText('内容', { exact: true }).click();
  await userEvent.keyboard('周报{Enter}');
  await expect.element(page.getByText('写财务部的周报')).toBeVisible();
  // The template names datasheets 501 and 9, but the tree has only 501. Arrays are compared with
  // their length, so 9 must be left out.
  expect(bodiesOf(calls, '/chat/stream/')).toMatchObject([
    { message: '写财务部的周报', resources: [{ type: 'datasheet', id: 501, name: '销售明细' }] },
  ]);
});

test('a shortened history is read again, and what stood beside it closes', async () => {
  // Rules both handlers: while true, the edit is refused and the history whole; afterwards the
  // edit succeeds and only the first two messages are left.
  let isRefused = true;
  const tool = {
    call_id: 't-1',
    activity_id: 'a-1',
    tool_name: 'Read',
    purpose: '读取台账',
    tool_input: '{"path":"a"}',
  };
  const question = { id: 'u-1', role: 'user', content: '回款怎么样？', turn_id: 1 };
  const stored = [
    question,
    { id: 'm-1', role: 'assistant', content: '完成 90%。', turn_id: 1, tool_activities: [tool] },
    { ...question, id: 'u-2', content: '西南呢？', turn_id: 2 },
  ];
  const calls = fakeAgentService({
    'GET /conversations/c-1/': () => ({ id: 'c-1', messages: isRefused ? stored : stored.slice(0, 2) }),
    'POST /conversations/c-1/history/edit/': () => (isRefused ? refusal(400, { detail: '会话已归档' }) : {}),
  });
  showPanel({ externalConversationId: 'c-1' });
  await page.getByText('读取台账').click();
  await expect.element(page.getByRole('region', { name: '读取文件' })).toBeVisible();
  await page.getByRole('button', { name: '删除这一轮及之后的对话' }).last().click();
  const confirm = page.getByRole('dialog').getByRole('button', { name: '删除' });
  await confirm.click();
  await expect.element(page.getByText('会话已归档')).toBeVisible();
  isRefused = false;
  // The same button can be pressed again because `editHistory` throws the refusal on, which keeps
  // the dialog open.
  await confirm.click();
  await expect.element(page.getByText('西南呢？')).not.toBeInTheDocument();
  // The tool's message is still in the shortened history, yet its region must close too.
  expect(page.getByRole('region', { name: '读取文件' }).query()).toBeNull();
  expect(bodiesOf(calls, '/conversations/c-1/history/edit/').at(-1)).toEqual({ turn_id: 2, mode: 'truncate' });
});

test('who removes a message that failed keeps its second try with the answer', async () => {
  const stored = [
    { id: 'u-1', role: 'user', content: '继续', turn_id: 1 },
    { id: 'm-1', role: 'assistant', content: '好', turn_id: 1 },
  ];
  let isDown = true;
  const calls = fakeAgentService({
    'GET /conversations/c-9/': () => ({ id: 'c-9', messages: stored }),
    'POST /chat/stream/': () => (isDown ? refusal(503, { error: '服务维护中' }) : streamOf([...answer('好'), done])),
  });
  showPanel();
  await message.click();
  await userEvent.keyboard('继续{Enter}');
  await expect.element(page.getByText('服务维护中')).toBeVisible();
  isDown = false;
  // The words come back only after the refusal has been handled; Enter before that would find an
  // empty composer.
  await expect.element(message).toHaveTextContent('继续');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByText('好', { exact: true })).toBeVisible();
  const remove = page.getByRole('button', { name: '删除这一轮对话' });
  // The first of the two turns is the failed one. Both say the same, but the server has the words
  // once, so `findStored` counts the unanswered copy as lost and gives it no stored turn.
  await remove.first().click();
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click();
  await expect.element(page.getByText('服务维护中')).not.toBeInTheDocument();
  // Taking the stored turn of the same words instead would have deleted the second try and its
  // answer on the server.
  expect(bodiesOf(calls, '/conversations/c-9/history/edit/')).toEqual([]);
  await expect.element(page.getByText('好', { exact: true })).toBeVisible();
});

test('the document behind a source opens at the cited page, and Escape leads back to the source', async () => {
  const citations = [{ index: 1, source_name: '制度.pdf', page_number: 3, document_id: 'd-1' }];
  fakeAgentService({
    'GET /conversations/c-1/': () => ({
      id: 'c-1',
      messages: [{ id: 'm-1', role: 'assistant', content: '见制度[1]。', citations }],
    }),
    'GET /documents/d-1/content/': () => fetch(policy),
  });
  showPanel({ externalConversationId: 'c-1' });
  const source = page.getByRole('button', { name: '[1]' });
  await source.click();
  await page.getByRole('button', { name: '查看原文档' }).click();
  // Measured anew at each poll. Until the canvas is there the result is `undefined`, which fails
  // the comparison and keeps the poll waiting.
  const cited = () => document.querySelector('canvas[data-page="3"]')?.getBoundingClientRect();
  await expect.poll(() => cited()?.top).toBeLessThan(300);
  expect(page.getByText('第 3 页').query()).toBeNull();
  await userEvent.keyboard('{Escape}');
  // The focus goes back to the citation, not to the button in between that opened the document.
  await expect.element(source).toHaveFocus();
});

test('what was said lands in the message, and the microphone is free again', async () => {
  const sound = new AudioContext();
  const tone = sound.createOscillator();
  const microphone = sound.createMediaStreamDestination();
  tone.connect(microphone);
  tone.start();
  // After half a second of tone the stream is silent. No second click follows, so the recording
  // has to end without one.
  tone.stop(sound.currentTime + 0.5);
  // Hands the panel the generated sound, so neither a device nor a permission is needed.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(microphone.stream);
  const calls = fakeAgentService({ 'POST /audio/transcribe/': () => ({ text: '本月销售额' }) });
  showPanel();
  await page.getByRole('button', { name: '语音输入' }).click();
  await vi.waitFor(() => expect(message.element().textContent).toContain('本月销售额'));
  // A stopped track reads `ended`; while it is `live`, the page still holds the microphone.
  expect(microphone.stream.getTracks().map(({ readyState }) => readyState)).toEqual(['ended']);
  const [recording] = bodiesOf(calls, '/audio/transcribe/').map(({ audio }) => audio as File);
  expect(recording?.size).toBeGreaterThan(0);
});
