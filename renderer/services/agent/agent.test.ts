/*
 * Runs the agent client against a sample server that listens for real requests, and checks both
 * what the client returns and what the server received. The setup points the shared service at
 * that server and stores a token, and every later call relies on both. One server serves all
 * tests, and the list of its calls is emptied before each, so call counts belong to a single test.
 * Some tests put records straight into the server or line up its next replies. The last test calls
 * plain converters and needs no server.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { createSampleServer } from '../../../sample-server/server';
import { service, updateServiceBaseUrl } from '../../shell/core/service';
import { storage } from '../../shell/core/storage';
import { fakeHost } from '../../shell/core/testPage';
import { agentApi, createAgentApi } from '.';
import { getChannelDeleteConfirmation } from './channels';
import { flattenConnectorGroups } from './connectors';
import { knowledgeTreeToTransferNodes } from './knowledge';
import { denormalizeRequirements } from './skills';

const server = createSampleServer();
beforeAll(async () => {
  fakeHost();
  // The address is known only once the server listens, so this has to be awaited before any test
  // sends a request.
  updateServiceBaseUrl(await server.listen());
  storage.set('token', server.loginByName('demo'));
});
afterAll(() => server.close());
beforeEach(() => server.control.forgetCalls());

const AGENTS = '/api/agents';
const lastCall = () => server.control.calls().at(-1);
const file = (name: string) => new File(['内容'], name);

test('lists come page by page, and empty questions are left out', async () => {
  const page = await agentApi.getConversations({ group: 'none', count: 20, page: 1 });
  expect(page).toMatchObject({ next_page: 2 });
  expect('results' in page && page.results).toHaveLength(20);
  // Zeros for count and page are dropped, but the empty `group` still goes out.
  await agentApi.getConversations({ group: '', count: 0, page: 0 });
  expect(lastCall()?.query).toEqual({ group: '' });
});

test('equal sidebar questions share one request, until it has its answer', async () => {
  // The second call spells out a default, so both come to the same key, `50|5|0`, and the server
  // sees one request.
  await Promise.all([agentApi.getAutomationSidebar(), agentApi.getAutomationSidebar({ limit: 50 })]);
  expect(server.control.calls().map(({ query }) => query)).toEqual([{ limit: '50', recent: '5' }]);
  await agentApi.getAutomationSidebar({ enabledOnly: true });
  expect(lastCall()?.query).toEqual({ limit: '50', recent: '5', enabled_only: '1' });
});

test('an upload names its parts in order and joins the conversation that it began', async () => {
  const order: string[] = [];
  // Stands in for the client and notes only the names of the form's parts, in the order in which
  // they were appended. What it resolves with is a mere count, which nobody reads here.
  const http = { ...service, post: (_url: string, form: FormData) => Promise.resolve(order.push(...form.keys())) };
  const options = { clientName: '电脑', scope: 's', llmModelId: 1, clientSource: 'client', digitalEmployeeId: 2 };
  await createAgentApi(http as unknown as typeof service).uploadFile(file('a.txt'), 'c-1', options);
  expect(order.join()).toBe('file,conversation_id,llm_model_id,digital_employee_id,scope,client_source,client_name');

  const first = await agentApi.uploadFile(file('报表.csv'));
  expect(first).toMatchObject({ original_name: '报表.csv' });
  // The first upload named no conversation, so the server began one; its id makes the second file
  // join it.
  const second = await agentApi.uploadFile(file('b.csv'), first.conversation_id);
  expect(second.conversation_id).toBe(first.conversation_id);
});

test('artifacts are read in full, but not those thrown away', async () => {
  const conversation = server.areas.agentService.conversations.get('c-1000');
  const artifact = (id: string, status: string) => ({
    type: 'html_bi_artifact',
    artifact_id: id,
    status,
    html_template: '<p>',
  });
  conversation?.artifacts.push(artifact('a', 'discarded'), artifact('b', 'draft'));
  const artifacts = await agentApi.getConversationHtmlBiArtifacts('c-1000');
  // The list itself brings no `html_template`, so `b` takes a second request. `a` is discarded: it
  // stays in the result, but without its template and without a request.
  expect(artifacts.map((entry) => entry.html_template)).toEqual([undefined, '<p>']);
  expect(server.control.calls(/artifacts/).map(({ path }) => path)).toEqual([
    `${AGENTS}/conversations/c-1000/artifacts/`,
    `${AGENTS}/artifacts/b/`,
  ]);
});

test('providers are filtered, ordered and paged on the full list', async () => {
  const providers = server.areas.agentCatalog.collections.get('llm-providers');
  for (let index = 1; index <= 43; index += 1) providers?.set(`${index}`, { id: `${index}`, name: `Model ${index}` });
  // The name matches whatever its case. Sorted downwards as text, the 43 names run from `Model 9`
  // to `Model 1`, with `Model 10` just before the end. Two pages of 20 come first, so page 3 holds
  // the last three, while `count` still tells the full 43.
  const { results, count } = await agentApi.getLLMProviderList({ name: 'mODEL', ordering: '-name', p: 3 });
  expect([results.map(({ name }) => name), count]).toEqual([
    ['Model 12', 'Model 11', 'Model 10', 'Model 1'].slice(-3),
    43,
  ]);
});

test('a key that a server still sends reaches no page', async () => {
  const provider = { id: 1, name: 'p' };
  const body = [{ ...provider, api_key: 'sk-1' }];
  // Two replies are lined up, one for each reader below; the pattern fits the address with and
  // without `effective/`.
  server.control.next(/llm-providers\/(effective\/)?$/, { status: 200, body, times: 2 });
  // The readers are called apart from `agentApi`, so they must not depend on `this`.
  for (const read of [agentApi.getLLMProviders, agentApi.getEffectiveLLMProviders]) {
    expect(await read()).toEqual([{ ...provider, has_api_key: true }]);
  }
});

test('a new skill goes out with its texts, files and defaults', async () => {
  const skill_md = new File(['# 周报'], 'SKILL.md', { type: 'text/markdown' });
  const skill = await agentApi.createSkillWithFiles({
    name: 'w',
    display_name: '',
    metadata: { category: 'x' },
    skill_md,
  });
  // An empty `display_name` stays empty and isn't filled with the name.
  expect(skill).toMatchObject({ name: 'w', display_name: '', metadata: { category: 'x' }, skill_md: '# 周报' });
  expect(lastCall()?.files.map(({ field }) => field)).toEqual(['skill_md']);
  // An archive holds all that the skill is.
  const { id } = skill;
  // The archive has to be fetched before the skill is deleted, as it is all that is left to
  // install from.
  const zip = new File([await agentApi.downloadSkillZip(id)], 'w.zip');
  await agentApi.deleteSkillConfig(id);
  const again = await agentApi.installSkillFromZip(zip);
  expect(lastCall()).toMatchObject({ body: { source_ns: 'user' }, files: [{ field: 'zip' }] });
  expect(again).toMatchObject({ name: 'w', metadata: { category: 'x' } });
  expect(await agentApi.readSkillFile(again.id, 'SKILL.md')).toBe('# 周报');
});

test('speech comes back as text; a refusal says why, or at least its status', async () => {
  expect(await agentApi.transcribeAudio(new Blob(['x']))).toBe('本月华东大区的销售额是多少？');
  expect(lastCall()?.files[0]?.name).toMatch(/^voice_\d+\.webm$/);
  await expect(agentApi.transcribeAudio(new Blob([]))).rejects.toThrow('没有收到录音');
  // This reply gives no reason that could be shown, so the message falls back to the status.
  server.control.next(`${AGENTS}/audio/transcribe/`, { status: 500, body: 'oops' });
  await expect(agentApi.transcribeAudio(new Blob(['x']))).rejects.toThrow('语音识别失败（500）');
  server.control.next(`${AGENTS}/automation/online-devices/`, { status: 500 });
  // Unlike the calls above, a failure here gives an empty list instead of an error.
  expect(await agentApi.getOnlineDevices()).toEqual([]);
});

test('an id can’t lead to another address', async () => {
  // The async wrapper turns an error thrown at once into a rejection, so the test holds either
  // way. Encoding leaves `..` as it is, which is why it has to be refused, while the slashes in
  // the next id become `%2F` and keep it one part of the path.
  await expect(async () => agentApi.deleteConversation('..')).rejects.toThrow();
  await agentApi.getAgentByScope('a/../b');
  expect(lastCall()?.path).toBe(`${AGENTS}/agent-configs/by-scope/a%2F..%2Fb/`);
});

test('server records in the form that pages take', () => {
  const groups = [{ name: '消息', icon: 'i', connectors: [{ id: 1, icon: 'own' }] }, { name: '空' }];
  // The group's icon wins over the connector's own, and a group without connectors adds nothing.
  expect(flattenConnectorGroups({ results: groups })).toMatchObject([{ id: 1, type_name: '消息', icon: 'i' }]);
  const requirements = [
    { connector_type: 'wecom', instance_ref: 'x' },
    { connector_type: ['', 'mcp_server'], instance_ref: 'y' },
    {},
  ];
  // A single type becomes a list, blank types fall out, and an entry without a type disappears.
  // `instance_ref` is kept for `mcp_server` but dropped for the first entry.
  expect(denormalizeRequirements(requirements)).toEqual([
    { connector_type: ['wecom'] },
    { connector_type: ['mcp_server'], instance_ref: 'y' },
  ]);
  const tree = [
    { type: 'all', children: [{ type: 'folder', id: 1, name: '制度', children: [{ id: 1, name: '财务' }] }] },
  ];
  // The `all` node goes and its children move up. Folder 1 and knowledge base 1 share a number, so
  // the prefix `folder:` keeps their keys apart.
  expect(knowledgeTreeToTransferNodes(tree)).toEqual([
    {
      id: 'folder:1',
      key: 'folder:1',
      title: '制度',
      type: 'folder',
      children: [{ id: '1', key: '1', title: '财务', type: 'knowledge_base' }],
    },
  ]);
  expect(getChannelDeleteConfirmation({ code: 'CONFIRMATION_REQUIRED', message: '正在使用' })?.message).toBe(
    '正在使用',
  );
  expect(getChannelDeleteConfirmation(new Error('x'))).toBeUndefined();
});
