/*
 * Checks who may see and change what agents work with, by sending requests to a running sample
 * server as different users. The two tests that go over HTTP start and close servers of their own,
 * so nothing they delete or switch off reaches another test. The last two call the code directly:
 * one for the ids of conversations after a deletion, one for the files of a stored answer.
 */
import { expect, test } from 'vitest';
import { storedMessages } from '../agent/storedMessages';
import { createSampleServer } from '../server';

// One story on one server, in which later steps use ids from earlier ones. Most refusals are
// paired with a look by the owner, since an empty answer alone could also mean that nothing was
// stored.
test('what somebody keeps for himself, and how he has set his agents, is nobody else’s', async () => {
  const server = createSampleServer();
  await server.listen();
  // Returns the text whatever the status, so a refusal counts as an answer that lacks the private
  // words.
  const ask = async (username: string, method: string, path: string, body?: object) => {
    const isForm = body instanceof FormData;
    // For a form the content type is left to fetch, which has to add the boundary between the
    // parts.
    const headers = {
      authorization: `token ${server.loginByName(username)}`,
      ...(!isForm && { 'content-type': 'application/json' }),
    };
    const url = `${server.url}/api/agents/${path}`;
    // Without a body JSON.stringify gives undefined, so a GET goes out without one; fetch would
    // reject it otherwise.
    const answer = await fetch(url, { method, headers, body: isForm ? body : JSON.stringify(body) });
    return answer.text();
  };
  const formOf = (fields: Record<string, string>, [name, file]: [string, string]) => {
    const form = new FormData();
    for (const [key, value] of Object.entries(fields)) form.append(key, value);
    form.append(name, new Blob([file]), `${name}.txt`);
    return form;
  };

  await ask('demo', 'POST', 'memories/', { content: '工资单发给我' });
  expect(await ask('wangfang', 'GET', 'memories/')).toBe('[]');
  // Clearing one user's memories must leave those of the other, which the next line looks up.
  await ask('wangfang', 'POST', 'memories/clear/');
  expect(await ask('demo', 'GET', 'memories/')).toContain('工资单发给我');

  const skill = formOf({ name: 'my-skill', source_ns: 'user' }, ['skill_md', '# 工资']);
  const { id } = JSON.parse(await ask('demo', 'POST', 'skill-configs/create-with-files/', skill));
  expect(await ask('wangfang', 'GET', 'skill-configs/workspace/')).not.toContain('my-skill');
  expect(await ask('wangfang', 'GET', `skill-configs/${id}/files/?path=SKILL.md`)).not.toContain('工资');
  const asset = formOf({ target_dir: '.' }, ['file', '别人的内容']);
  expect(await ask('wangfang', 'POST', `skill-configs/${id}/upload-asset/`, asset)).not.toContain('path');
  // Names no scope: the template has to become private because its skill is.
  const prompt = { skill_id: id, title: '工资', content: '核对工资' };
  await ask('demo', 'POST', 'prompt-templates/', prompt);
  expect(await ask('wangfang', 'GET', 'prompt-templates/')).not.toContain('核对工资');
  expect(await ask('demo', 'GET', 'prompt-templates/')).toContain('核对工资');
  await ask('wangfang', 'POST', 'skill-configs/skill-1/toggle/', { is_active: false });
  // The closing quote keeps an id such as skill-10 from counting as skill-1.
  expect(await ask('wangfang', 'GET', 'skill-configs/available/')).not.toContain('skill-1"');
  expect(await ask('demo', 'GET', 'skill-configs/available/')).toContain('skill-1"');

  await ask('wangfang', 'PATCH', 'connectors/connector-1/user-setting/', { auto_approve: true });
  expect(await ask('wangfang', 'GET', 'connectors/mine/')).toContain('"auto_approve":true');
  expect(await ask('demo', 'GET', 'connectors/mine/')).not.toContain('"auto_approve":true');

  const base = JSON.parse(
    await ask('demo', 'POST', 'knowledge-bases/', { name: '笔记', scope: 'user', enabled: true }),
  );
  const file = formOf({ knowledge_base: base.id }, ['file', '张三的工资是 25000']);
  const document = JSON.parse(await ask('demo', 'POST', 'documents/upload/', file));
  const search = `knowledge-bases/${base.id}/search/`;
  // The owner finds the figure, so the visitor's empty list below comes from his rights and not
  // from a search that fails.
  expect(await ask('demo', 'POST', search, { query: '张三的工资' })).toContain('25000');
  expect(await ask('visitor', 'POST', search, { query: '张三的工资' })).toBe('[]');
  expect(await ask('demo', 'GET', `documents/${document.id}/content/`)).toContain('25000');
  expect(await ask('visitor', 'GET', `documents/${document.id}/content/`)).not.toContain('25000');
  expect(await ask('visitor', 'GET', `documents/?knowledge_base=${base.id}`)).toBe('[]');

  const employee = { name: '小助手', knowledge_bases: [base.id] };
  // Somebody else's private knowledge base is answered as if it did not exist.
  expect(await ask('administrator', 'POST', 'digital-employees/', employee)).toContain('知识库不存在');
  const { id: mine } = JSON.parse(await ask('demo', 'POST', 'digital-employees/', employee));
  // Sends the same knowledge base that was refused above. As the employee already has it, the
  // change of name must still go through.
  const renamed = await ask('administrator', 'PATCH', `digital-employees/${mine}/`, { ...employee, name: '大助手' });
  expect(renamed).toContain('大助手');
  await server.close();
});

test.each([
  ['DELETE', 'prompt-templates/pt-folder/'],
  ['POST', 'prompt-templates/pt-folder/toggle-pin/'],
  ['POST', 'knowledge-bases/move/', { ids: ['kb-1'], folder: 'kf-2' }],
  ['DELETE', 'documents/doc-1/'],
  ['POST', 'document-chunks/', { document: 'doc-2', content: '' }],
])('who may only read changes nothing of everybody’s: %s %s', async (method, path, body: object = {}) => {
  const server = createSampleServer();
  await server.listen();
  // Logs in and sends the one request of this row, so that only the user differs between the two
  // calls.
  const statusFor = async (username: string) => {
    const headers = {
      authorization: `token ${server.loginByName(username)}`,
      'content-type': 'application/json',
    };
    const url = `${server.url}/api/agents/${path}`;
    return (await fetch(url, { method, headers, body: JSON.stringify(body) })).status;
  };
  // The visitor has to go first: after demo's call the record may be gone. Demo's success then
  // shows that the 403 was about rights and not about a wrong path.
  expect(await statusFor('visitor')).toBe(403);
  expect(await statusFor('demo')).toBeLessThan(300);
  await server.close();
});

test('a new conversation takes no other’s place once one was deleted', () => {
  const { create, conversations } = createSampleServer().areas.agentService;
  const [first] = ['一', '二'].map((title) => create(101, title, {}));
  // Deleting the first of two leaves one, so an id made from the number of conversations could
  // fall on the second, which is still there.
  conversations.delete(first!.id);
  const last = create(101, '三', {});
  expect([...conversations.values()].filter(({ title }) => title === '二')).toHaveLength(1);
  expect(last.id).not.toBe(first!.id);
});

test('an answer that is opened again has all its files', () => {
  // Each file comes in a frame of its own, so the stored message has to gather both in order
  // rather than keep the last.
  const links = ['a.csv', 'b.csv'].map((filename) => ({ filename }));
  const frames = [
    { type: 'agent_chunk', content: '好' },
    ...links.map((link) => ({ type: 'message_files', file_links: [link] })),
  ].map((frame, place) => ({ ...frame, step_id: 's', event_id: place + 1 }));
  expect(storedMessages(frames, 'm', 1, new Map())[0]?.metadata?.file_links).toEqual(links);
});
