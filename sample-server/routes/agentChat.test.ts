/*
 * Puts questions to the agents of a sample server over HTTP and looks for the expected pieces in
 * the event streams that come back. One server serves all tests here, from beforeAll to afterAll,
 * so tests create the conversations, agents and knowledge bases they depend on, and the one that
 * adds a device clears it again. Most go through ask, which waits for the end of an answer; the
 * test about another machine breaks off its stream instead.
 */
import { request } from 'node:http';
import { afterAll, beforeAll, expect, onTestFinished, test } from 'vitest';
import { pdfOf } from '../pdf';
import { createSampleServer } from '../server';

const server = createSampleServer();
/**
 * Known only once the server listens, so it can be used inside tests but not while they are being
 * declared.
 */
let agents: string;
beforeAll(async () => {
  server.areas.agentChat.pace = 0;
  agents = `${await server.listen()}/api/agents`;
});
afterAll(() => server.close());

/** All that an answer says: its events, then its words in one piece. */
async function ask(
  body: object,
  path = 'chat',
  authorization = `token ${server.loginByName('demo')}`,
): Promise<string> {
  const headers = { authorization, 'content-type': 'application/json' };
  const answer = await fetch(`${agents}/${path}/stream/`, { method: 'POST', headers, body: JSON.stringify(body) });
  // Resolves when the stream closes, so an answer that never ends shows as a test that times out.
  const text = await answer.text();
  // An answer's words arrive in pieces: "销售" and "额" in two events would not be found as "销售额" in
  // the raw text. Joining them at the end lets a test look for whole sentences as well as for
  // events.
  const words = [...text.matchAll(/^data: (.*"type":"agent_chunk".*)$/gm)].map(
    ([, data = '']) => JSON.parse(data).content,
  );
  return text + words.join('');
}

/**
 * Spread into the rows below that ask about two tables at once.
 */
const composite = { scope: 'composite_editor', resources: [101, 108].map((id) => ({ type: 'datasheet', id })) };

// Each row is a request and a piece of its answer. Where quotes are escaped in the expected text,
// the arguments of a tool are JSON inside a JSON string.
test.each([
  [{ message: '专家' }, '"to_agent":"财务专家"'],
  [{ message: '专家退回' }, '知识库连接超时'],
  [{ message: '出错整体' }, '模型服务暂时不可用'],
  [{ message: '开始', scope: 'skill_generation' }, 'monthly'],
  [{ message: '按月统计', scope: 'sql_editor' }, '"target":"sql"'],
  [{ message: '各大区毛利率', scope: 'sql_editor' }, '(total(`销售额`) - total(`成本`)) / total(`销售额`) as `毛利率`'],
  [{ message: '讲个笑话', scope: 'sql_editor' }, '没有更新编辑器'],
  [{ message: '按客户关联两张表', ...composite }, "on='客户'"],
  [{ message: '把第二张表追加在下面', ...composite }, 'pd.concat('],
  [{ message: '讲个笑话', ...composite }, '我会按相同的文本字段关联两张表'],
  [{ message: 'sales until May' }, 'I did not understand “until”'],
  [{ message: '未付款订单' }, '我没有理解“未付款”'],
  [{ message: '上海的大客户' }, '我没有理解“大”'],
  [{ message: 'how much may I spend on a hotel' }, 'Large cities'],
  [{ message: '各大区卖得怎么样' }, '| 华东 | 1,580,711 |'],
  [{ message: '上个月各大区的销售额是多少？把结果存到 各区.csv 文件里' }, '"path\\":\\"各区.csv\\"'],
  [{ message: 'Write a file with last month’s sales by region' }, '"tool_name":"Write"'],
])('%j is answered to its end', async (body, text) => {
  const answer = await ask(body);
  expect(answer).toContain(text);
  // Also holds for the rows that expect an error: a failed answer has to close its stream in the
  // same way.
  expect(answer).toContain('event: done');
});

test('an embedded chat answers its own token, and shows its history', async () => {
  expect(await ask({ message: '你好' }, 'embed/chat', 'Bearer wrong')).toContain('访问凭证无效');
  expect(await ask({ message: '发票丢失怎么办' }, 'embed/chat', 'Bearer embed-demo')).toContain('event: done');
  // Read after the question above, which has to be in the history of the same token.
  const history = await fetch(`${agents}/embed/history/`, { headers: { authorization: 'Bearer embed-demo' } });
  const { messages } = (await history.json()) as { messages: { content: string }[] };
  expect(messages.map(({ content }) => content)).toContain('发票丢失怎么办');
});

test('whoever asks from another machine gets nothing done on this one before its user agrees', async () => {
  const { devices, invocations } = server.areas.localTools;
  // The server is shared, and a device left behind would be there for the later tests.
  onTestFinished(() => devices.clear());
  // Has to be the person who logs in as demo, as the device and the conversation are his and the
  // question comes with demo's token.
  const [owner] = server.areas.accounts.peopleOf(1);
  // The stream swallows what is sent, so no device ever answers and the call stays there to be
  // looked at.
  devices.set('pc', { id: 'pc', accountId: owner!.id, stream: { send: () => {} } } as never);
  const { agentService } = server.areas;
  const calls = async (localAddress: string) => {
    const conversation = agentService.create(owner!.id, '', {});
    // Everything is allowed beforehand, by the mode and by the grant for Write, so a confirmation
    // that is still required can only come from the address.
    conversation.authorization.mode = 'full';
    agentService.grant(conversation.id, 'Write');
    agentService.conversations.set(conversation.id, conversation);
    const headers = { authorization: `token ${server.loginByName('demo')}`, 'content-type': 'application/json' };
    // Uses node's own request because fetch has no option for the local address.
    const asked = request(`${agents}/chat/stream/`, { method: 'POST', headers, localAddress });
    // Breaking off the request below raises an error event, which would end the process if nothing
    // listened for it.
    asked.on('error', () => {}).end(JSON.stringify({ message: '演示', conversation_id: conversation.id }));
    // Each call has a new conversation, so its id picks out the right invocation.
    const found = () => [...invocations.values()].find(({ conversation_id }) => conversation_id === conversation.id);
    await expect.poll(found).toBeDefined();
    asked.destroy();
    return found()?.requires_confirmation;
  };
  // The calls run one after the other. Both addresses are loopback ones; the second plays the
  // other machine.
  expect([await calls('127.0.0.1'), await calls('127.0.0.2')]).toEqual([false, true]);
});

test('a new agent answers in its own name, from the documents that it was given', async () => {
  const authorization = `token ${server.loginByName('demo')}`;
  const send = async (path: string, body: FormData | object) => {
    const isForm = body instanceof FormData;
    const headers = { authorization, ...(!isForm && { 'content-type': 'application/json' }) };
    const answer = await fetch(`${agents}/${path}`, {
      method: 'POST',
      headers,
      body: isForm ? body : JSON.stringify(body),
    });
    // The type covers both kinds of answer: a record with an id when something is created, a list
    // of hits from a search.
    return (await answer.json()) as { id: string; content: string }[] & { id: string };
  };
  // Both pages below are shorter than 60 characters, so a hit can be a whole page.
  const base = await send('knowledge-bases/', { name: '食堂', chunk_size: 60 });
  const form = new FormData();
  const pages = ['食堂十一点半开门，周五有素菜。', '访客用餐需要提前一天登记，每人二十元。'];
  form.append('knowledge_base', base.id);
  form.append('file', new Blob([new Uint8Array(pdfOf(pages))]), '食堂.pdf');
  await send('documents/upload/', form);
  const agent = await send('digital-employees/', { name: '食堂管家', knowledge_bases: [base.id] });

  const answer = await ask({ message: '访客吃饭要登记吗？', agent_id: agent.id });
  const [best] = await send(`knowledge-bases/${base.id}/search/`, { query: '访客吃饭要登记吗？' });
  expect(best?.content).toBe(pages[1]);
  expect(answer).toContain('"agent_name":"食堂管家"');
  // The answer has to quote the page as it stands, followed by the number of its source.
  expect(answer).toContain(`> ${pages[1]}[1]`);

  const known = server.areas.agentCatalog.collections.get('knowledge-bases')!.get(base.id)!;
  // Changed on the record itself, which does not cut the stored text anew; the rebuild does. With
  // pieces of at most 5 characters, the best hit is shorter than 6.
  known.chunk_size = 5;
  await send(`knowledge-bases/${base.id}/rebuild/`, {});
  const [smaller] = await send(`knowledge-bases/${base.id}/search/`, { query: '访客吃饭要登记吗？' });
  expect(smaller?.content.length).toBeLessThan(6);

  // The agent still names this knowledge base, but must no longer quote from it.
  known.enabled = false;
  expect(await ask({ message: '访客吃饭要登记吗？', agent_id: agent.id })).not.toContain(pages[1]);
});

test('every card of a new conversation has its answer, in both languages', async () => {
  const authorization = `token ${server.loginByName('demo')}`;
  for (const [language, question, word] of [
    ['zh-CN', '分析哪个大区？', '计划如下'],
    ['en-GB', 'Which region?', 'This is the plan'],
  ]) {
    const headers = { authorization, 'accept-language': language! };
    const read = async (path: string) => (await fetch(`${agents}/${path}/`, { headers })).json();
    const templates = (await read('prompt-templates/chat')) as { content: string }[];
    const employees = (await read('digital-employees/workbench')) as { suggested_questions: string[] }[];
    const questions = employees.flatMap(({ suggested_questions }) => suggested_questions);
    // All that a new conversation offers to click: the contents of the templates and the questions
    // that the employees suggest.
    const cards = [...templates.map(({ content }) => content), ...questions];
    // ask does not pass the language on, so the answer has to take it from the words of the card.
    const answers = await Promise.all(cards.map((message) => ask({ message })));
    // One answer among all has to hold each of the two texts, while every answer has to reach its
    // end.
    expect(answers.join()).toContain(question);
    expect(answers.join()).toContain(word);
    for (const answer of answers) expect(answer).toContain('event: done');
    const isChinese = /\p{Script=Han}/u;
    // Works in both directions: each Chinese card has a Chinese character, and no English card has
    // one left over.
    for (const card of cards) expect(isChinese.test(card)).toBe(language === 'zh-CN');
  }
});
