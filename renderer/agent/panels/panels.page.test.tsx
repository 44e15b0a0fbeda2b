/*
 * Renders the panels in a real browser against a faked agent service, and checks what the user
 * sees, what goes out as requests and what the host page is told. A test first names the routes
 * that the service answers, then shows a component, and then types, clicks or drags. Requests,
 * streams and effects finish later than the action that starts them, so the tests wait for a
 * visible or recorded sign before they assert that something is absent or happened once.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeHost, show } from '../../shell/ui/testUi';
import { fakeAgentService, refusal, streamOf } from '../chat/testAgent';
import { KnowledgeBaseTransfer } from '../composer/KnowledgeBaseTransfer';
import { BaseAiPanel } from './BaseAiPanel';
import { EmbedChat } from './EmbedChat';
import { ReportAiPanel } from './ReportAiPanel';
import { RightContent } from './RightContent';

test('an embedded chat shows the answers that its token allows', async () => {
  // The fake hands back the list of requests it receives, which the end of this test compares in
  // order.
  const calls = fakeAgentService({
    'GET /embed/history/': () => ({
      conversation_id: 'c-1',
      output_mode: 'answer_only',
      messages: [
        {
          id: 'm-1',
          role: 'assistant',
          content: '每晚 500 元',
          tool_activities: [{ call_id: 't-1', tool_name: 'Read', purpose: '读取制度' }],
        },
      ],
    }),
    'POST /embed/chat/stream/': () => streamOf([{ type: 'done' }]),
  });
  show(<EmbedChat accessToken="secret" origin="https://shop.example" employee={{ id: 1, name: '财务顾问' }} />);
  await expect.element(page.getByText('每晚 500 元')).toBeVisible();
  // The history does contain this tool step, but its output mode is answer_only. The query doesn't
  // wait, so it proves something only because the answer of the same message was awaited just
  // before.
  expect(page.getByText('读取制度').query()).toBeNull();
  await page.getByRole('textbox', { name: '消息' }).click();
  await userEvent.keyboard('北京呢{Enter}');
  // Compares the whole list, so a repeated or additional request fails here as well as a missing
  // one.
  await expect.poll(() => calls.map(({ path }) => path)).toEqual(['/embed/history/', '/embed/chat/stream/']);
  expect(calls.map(({ headers }) => headers.get('authorization'))).toEqual(['Bearer secret', 'Bearer secret']);
  // The origin travels in the query when the history is read, and in the body when a message is
  // sent.
  expect(calls[0]?.query).toEqual({ origin: 'https://shop.example' });
  expect(calls[1]?.body).toMatchObject({ message: '北京呢', agent_name: '财务顾问', origin: 'https://shop.example' });
});

test('an embedded chat shows how answers came about, but not what they cost; what it sent in vain is in the composer again', async () => {
  // This history names no output mode, and its tool step is expected on the page, unlike in the
  // test above.
  const answer = {
    id: 'm-1',
    role: 'assistant',
    content: '好',
    tool_activities: [{ tool_name: 'Read', purpose: '查' }],
    token_usage: { total_tokens: 5200, prompt_tokens: 4800, completion_tokens: 400 },
  };
  fakeAgentService({
    'GET /embed/history/': () => ({ messages: [answer] }),
    'POST /embed/chat/stream/': () => refusal(503, { error: '服务维护中' }),
  });
  show(<EmbedChat accessToken="in-vain" />);
  await expect.element(page.getByText('查', { exact: true })).toBeVisible();
  await expect.element(page.getByRole('button', { name: '复制' })).toBeVisible(); // the line that has it elsewhere
  // 4800 prompt tokens would read as 4.8K. The copy button was awaited first, so the line in which
  // the figure could stand has already been drawn.
  expect(page.getByText('4.8K').query()).toBeNull();
  const message = page.getByRole('textbox', { name: '消息' });
  await message.click();
  await userEvent.keyboard('北京呢{Enter}');
  await expect.element(page.getByText('服务维护中')).toBeVisible();
  // The refused message must not be lost: its text returns to the composer along with the notice
  // of the error.
  await expect.element(message).toHaveTextContent('北京呢');
});

test('the page that an embedded chat has built opens by its card, and closes by it', async () => {
  // The same page is listed with its message and with the conversation as a whole, yet the card
  // below is looked up as a single button.
  const built = { type: 'html_bi_artifact', artifact_id: 'p', name: '看板', html_template: '<h1>本月销售</h1>' };
  fakeAgentService({
    'GET /embed/history/': () => ({
      messages: [{ id: 'm-1', role: 'assistant', content: '好', html_bi_artifacts: [built] }],
      html_bi_artifacts: [built],
    }),
  });
  show(<EmbedChat accessToken="built" />);
  const card = page.getByRole('button', { name: '打开会话产物：看板' });
  const side = page.getByRole('complementary');
  await card.click();
  await expect.element(side).toBeVisible();
  // The second click goes to the same card, which therefore has to keep its accessible name while
  // the page is open.
  await card.click();
  await expect.element(side).not.toBeInTheDocument();
});

test('whoever opens an embedded chat is welcomed, and begins with a question that is proposed', async () => {
  fakeAgentService({ 'GET /embed/history/': () => ({ messages: [] }) });
  const employee = { id: 1, name: '小岭', welcome_text: '想看哪个大区？', suggested_questions: ['本月销售额排名'] };
  show(<EmbedChat accessToken="first" employee={employee} />);
  await expect.element(page.getByText('想看哪个大区？')).toBeVisible();
  await page.getByRole('button', { name: '本月销售额排名' }).click();
  // The proposal is put into the composer as text, where the user can still change it before
  // sending.
  await expect.element(page.getByRole('textbox', { name: '消息' })).toHaveTextContent('本月销售额排名');
});

test('the assistant knows the editor, and the editor gets its results', async () => {
  // Meets each condition of normalizeEditorUpdateArtifact for the target sql: a numeric version, a
  // successful validation, code that isn't blank, and a preview with two arrays, which may be
  // empty.
  const update = {
    type: 'editor_update',
    schema_version: 1,
    target: 'sql',
    code: 'select 1',
    validation: { status: 'success' },
    preview: { columns: [], data: [] },
  };
  // Start and result carry the same step and call, by which they become one tool record with one
  // result.
  const call = { step_id: 's-1', call_id: 't-1' };
  const calls = fakeAgentService({
    'POST /chat/stream/': () =>
      streamOf([
        { type: 'session', conversation_id: 'c-5' },
        { type: 'agent_start', step_id: 's-1' },
        { type: 'tool_start', ...call, tool_name: 'update_editor' },
        { type: 'tool_result', ...call, status: 'success', artifacts: [update] },
        { type: 'done' },
      ]),
  });
  const host = {
    onEditorUpdate: vi.fn(),
    onToolResult: vi.fn(),
    onStreamingChange: vi.fn(),
    onConversationIdChange: vi.fn(),
  };
  show(
    <BaseAiPanel
      visible
      scope="sql_editor"
      chatScopeKey="sql-1"
      getCurrentCode={() => 'select 0'}
      getResources={() => [{ type: 'datasource', id: 3 }]}
      {...host}
    />,
  );
  await page.getByRole('textbox', { name: '消息' }).click();
  await userEvent.keyboard('改一下{Enter}');
  // Waiting for the closing false is enough for the lines below: useRunResults reports the end and
  // delivers the results in the same effect, one right after the other.
  await vi.waitFor(() => expect(host.onStreamingChange.mock.calls).toEqual([[true], [false]]));
  expect(host.onEditorUpdate).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ code: 'select 1' }));
  expect(host.onToolResult).toHaveBeenCalledOnce();
  expect(host.onConversationIdChange).toHaveBeenCalledExactlyOnceWith('c-5');
  // The request is looked up by its path, so the test doesn't depend on what else the panel asks
  // of the service.
  expect(calls.find(({ path }) => path === '/chat/stream/')?.body).toMatchObject({
    scope: 'sql_editor',
    context_code: 'select 0',
    resources: [{ type: 'datasource', id: 3 }],
  });
});

test('another record has nothing to do with the run and the files of the last one', async () => {
  // The faked run sends no done event, so it is still going on when the record changes. The upload
  // answers with c-7, a conversation other than the one of the second record.
  const calls = fakeAgentService({
    'GET /conversations/c-2/': () => ({
      id: 'c-2',
      messages: [{ id: 'm-2', role: 'assistant', content: '旧的回答', tools: [{ name: 'Read', status: 'done' }] }],
    }),
    'POST /upload/': () => ({ id: 'f-1', name: '字典.csv', conversation_id: 'c-7' }),
    'POST /chat/stream/': () => streamOf([{ type: 'agent_start', step_id: 's-1' }], true),
  });
  const host = { onStreamingChange: vi.fn(), onToolResult: vi.fn(), onCodeGenerated: vi.fn() };
  // Plays the host page: one click changes the scope key and the record together, while the panel
  // keeps its place in the tree.
  function Editor() {
    const [record, setRecord] = useState<{ id: number; ai_conversation_id?: string }>({ id: 1 });
    return (
      <>
        <button type="button" onClick={() => setRecord({ id: 2, ai_conversation_id: 'c-2' })}>
          下一张表
        </button>
        <BaseAiPanel visible scope="sql_editor" chatScopeKey={`sql-${record.id}`} editData={record} {...host} />
      </>
    );
  }
  show(<Editor />);
  const message = page.getByRole('textbox', { name: '消息' });
  await message.click();
  await userEvent.keyboard('改一下{Enter}');
  await vi.waitFor(() => expect(host.onStreamingChange).toHaveBeenCalledWith(true));
  await page.getByRole('button', { name: '下一张表' }).click();
  await expect.element(page.getByText('旧的回答')).toBeVisible();
  // The host hears of an end although the run itself has sent none; otherwise the editor of the
  // second record would still count as busy.
  expect(host.onStreamingChange.mock.calls).toEqual([[true], [false]]);
  // The history of c-2 contains a tool that is done. It was loaded and not brought by a run, so it
  // is no result for the host.
  expect(host.onToolResult).not.toHaveBeenCalled();

  await userEvent.upload(document.querySelector('input[type=file]')!, new File(['x'], '字典.csv'));
  await message.click();
  await userEvent.keyboard('再看看{Enter}');
  await vi.waitFor(() => expect(calls.filter(({ path }) => path === '/chat/stream/')).toHaveLength(2));
  // The message goes to the record's own conversation c-2, not to the c-7 that the upload named,
  // and takes along just the file added after the change.
  expect(calls.at(-1)?.body).toMatchObject({ conversation_id: 'c-2', file_ids: ['f-1'] });
});

test('the report designer shows the work of its assistant while that goes on', async () => {
  // Builds the two events of one successful call. The extra members go into the result, as
  // artifacts or as the tool's output.
  const finished = (id: string, tool: string, more: object) => [
    { type: 'tool_start', step_id: 's-1', call_id: id, tool_name: tool },
    { type: 'tool_result', step_id: 's-1', call_id: id, status: 'success', ...more },
  ];
  const preview = { type: 'report_config_preview', config: { charts: [] } };
  fakeAgentService({
    'POST /chat/stream/': () =>
      streamOf(
        [
          { type: 'session', conversation_id: 'c-6' },
          { type: 'agent_start', step_id: 's-1' },
          ...finished('t-1', 'generate_dashboard_pro', { artifacts: [preview] }),
          ...finished('t-2', 'update_chart_layout', { tool_output: { chart_id: 'c1', changes: { x: 120 } } }),
        ],
        true,
      ),
  });
  const designer = { onPreview: vi.fn(), onLayoutPatch: vi.fn(), onStreamingChange: vi.fn() };
  show(<ReportAiPanel visible {...designer} />);
  await page.getByRole('textbox', { name: '消息' }).click();
  await userEvent.keyboard('画一个看板{Enter}');
  // The layout change belongs to the second call, so once it has arrived the preview of the first
  // call has had its turn too.
  await vi.waitFor(() => expect(designer.onLayoutPatch).toHaveBeenCalled());
  // Still no false at this point: the results reached the designer during the run and not at its
  // end.
  expect(designer.onStreamingChange.mock.calls).toEqual([[true]]);
  // The stream stays without a done event, so the run is ended by hand. Focus is still in the
  // composer.
  await userEvent.keyboard('{Escape}');
  await vi.waitFor(() => expect(designer.onStreamingChange).toHaveBeenLastCalledWith(false));
  // Checked after the end of the run, because the results are gone through once more then. A
  // result handed over live must not come a second time.
  expect(designer.onPreview).toHaveBeenCalledExactlyOnceWith({ config: { charts: [] }, meta: preview });
  expect(designer.onLayoutPatch).toHaveBeenCalledExactlyOnceWith({ chartId: 'c1', changes: { x: 120 } });
});

test('the panel at the right is never narrower than 600 px', async () => {
  fakeHost({ 'settings:getLocalSpaces': () => [] });
  fakeAgentService();
  show(
    <div style={{ display: 'flex' }}>
      <RightContent visible />
    </div>,
  );
  const handle = page.getByRole('separator').first();
  await expect.element(page.getByRole('textbox', { name: '消息' })).toBeVisible();
  const panel = handle.element().parentElement!;
  // Drags the handle from one x to another; only the difference between the two counts.
  const drag = (from: number, to: number) => {
    handle.element().dispatchEvent(new PointerEvent('pointerdown', { clientX: from, bubbles: true, cancelable: true }));
    // The cursor shows that the press has taken effect. Until then the expectation throws and the
    // callback is tried again, so move and release are sent once, and not before the panel listens
    // for them.
    return vi.waitFor(() => {
      expect(document.body.style.cursor).toBe('col-resize');
      document.dispatchEvent(new PointerEvent('pointermove', { clientX: to }));
      document.dispatchEvent(new PointerEvent('pointerup'));
    });
  };
  expect(getComputedStyle(panel).minWidth).toBe('min(800px, 100%)');
  // The handle is at the left edge of the panel, so moving it 300 px to the right asks for 800 -
  // 300 = 500, which is held at 600.
  await drag(400, 700);
  await expect.poll(() => getComputedStyle(panel).minWidth).toBe('min(600px, 100%)');
  // Moving 50 px to the left gives 600 + 50 = 650. The drag starts from the width that was held,
  // not from the 500 that was asked for.
  await drag(400, 350);
  await expect.poll(() => getComputedStyle(panel).minWidth).toBe('min(650px, 100%)');
  expect(document.body.style.cursor).toBe('default');
});

test('a ticked folder stands for its knowledge bases', async () => {
  // The ids are numbers here, while the component reports them as strings.
  const base = (id: number) => ({ id, name: `制度${id}`, type: 'knowledge_base' });
  fakeAgentService({
    'GET /knowledge-bases/tree/': ({ query }) =>
      query.scope === 'org' ? [{ id: 1, name: '公司制度', type: 'folder', children: [base(1), base(2)] }] : [],
  });
  const onChange = vi.fn();
  show(<KnowledgeBaseTransfer onChange={onChange} />);
  await page.getByRole('treeitem', { name: '公司制度' }).getByRole('checkbox').click();
  // The folder has the id 1, as its first knowledge base does. The titles in the second argument
  // prove that '1' means the base and that the folder itself isn't reported.
  expect(onChange).toHaveBeenCalledExactlyOnceWith(
    ['1', '2'],
    [expect.objectContaining({ title: '制度1' }), expect.objectContaining({ title: '制度2' })],
  );
});
