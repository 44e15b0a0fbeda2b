/*
 * Runs the service calls against a sample server that loses, empties or refuses chosen answers,
 * and checks that nothing is made or started twice unless the user wants it. A fake dialog counts
 * the questions in `asked`, answers them at once with the button named in `answer`, and collects
 * warnings in `told`. The tables feed calls of many services through the same few tests, which
 * compare those counters with the POSTs that the server logged. One server serves the whole file,
 * while the counters and the log start afresh before each test.
 */
import { strToU8, zipSync } from 'fflate';
import isEqual from 'lodash/isEqual';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { createSampleServer } from '../../sample-server/server';
import type { PipelineRecord } from '../contracts/pipelines';
import { failureText } from '../shell/core/failures';
import { connectFeedback, type Feedback } from '../shell/core/feedback';
import { type RequestFailure, updateAdminBaseUrl, updateServiceBaseUrl } from '../shell/core/service';
import { storage } from '../shell/core/storage';
import { fakeHost } from '../shell/core/testPage';
import { addOrgList } from './admin_orgList';
import { addAccount } from './admin_userManage';
import { agentApi } from './agent';
import { quietAgentApi } from './agent/quietApi';
import { createAuth } from './authorisation';
import { createCaliberFolder, createCaliberItem, getCaliberFolders, importCalibers } from './caliber';
import { addDataAssetFolderNode, getDataAssetMyTree } from './dataAsset';
import { createVisualDataAssetTable } from './dataProcessing';
import { addDataAssetTable, importSheetFiles, importSheetTemplates } from './datasheet';
import { createConnection } from './datasource';
import { addEtlTask, getEtlTask, importTask, batchRun as startImports } from './etlTask';
import { createExternalConnection } from './externalConnection';
import { flowManualRunAPI, getFlowById, updateFlowById } from './flow';
import { updateNode } from './flowNode';
import { getDagrunsAPI, getSummaryRuns, retryFlowRunAPI, retrySummaryRuns } from './flowRun';
import { createImplementAPI } from './flowScene';
import { addTreeNode, copyForm, setForm } from './form';
import { createThirdApp } from './masking_rule';
import { publishNotice } from './notice';
import { createDepartment, createRole, createUser } from './organisation';
import { createPipeline, listDeployments, listRuns, retryPipelineRun, runPipeline } from './pipeline';
import { createFolder, createPortal } from './portal';
import { createPushTask, getPushTaskList, batchRun as startMessages } from './pushTask';
import { set_query_plan } from './queryPlans';
import { reportTreeCalls } from './reportTree';
import { createAgentConfig } from './serverConsole';
import { createShare } from './share';
import { setSheet } from './sheet';
import { saveSpreadsheetTemplate } from './spreadsheetTemplates';
import { setWatermark } from './watermarks';

const server = createSampleServer();
let asked: number;
let told: string[];
/**
 * The button that the fake dialog presses. With 'onOk' the call is sent again; with 'onCancel' it
 * is not, and the caller gets either what the first attempt made or a failure with the code
 * ERR_CANCELED.
 */
let answer: 'onOk' | 'onCancel';

// The addresses and the token have to be in place before the first test, since the services send
// their calls to this server as the user "demo". Errors on the console are muted because these
// tests provoke failures on purpose.
beforeAll(async () => {
  fakeHost();
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const url = await server.listen();
  updateServiceBaseUrl(url);
  updateAdminBaseUrl(url);
  storage.set('token', server.loginByName('demo'));
  connectFeedback({
    message: { error: () => {} },
    modal: {
      // Presses the button before confirm() returns, so no test has to wait for a dialog. The
      // question is counted first, and `asked` therefore includes those that were cancelled.
      confirm(question: Record<typeof answer, () => void>) {
        asked++;
        question[answer]();
      },
      warning: ({ content }: { content: string }) => void told.push(content),
    },
  } as unknown as Feedback);
});
afterAll(() => server.close());
// A test may leave `answer` at 'onOk', which would let the next one send twice unnoticed.
// Forgetting the calls lets posts() count from zero in each test.
beforeEach(() => {
  asked = 0;
  told = [];
  answer = 'onCancel';
  server.control.forgetCalls();
});

/**
 * Arms the server for one POST: it does the work, but the caller never hears of it. `drop: true`
 * differs in that the request itself doesn't arrive. Reads that a row makes beforehand, such as
 * getDataAssetMyTree, don't use this up, because they are no POSTs.
 */
const loseNextAnswer = () => server.control.next(/./, { method: 'POST', drop: 'answer' });
const posts = () => server.control.calls(/./, 'POST').length;

const source_config = { type: 'db', data_source: 1, sql: 'select 1 as 数量' };
const employee = { name: '排班助手', position: '排班', role: '排班' };

/** Its answer has no id, but what the template holds. */
async function keepTemplate(name: string) {
  // The config holds the name, so it differs from one test to the next and shows whether the right
  // template came back. The comparison stands in the place of an id: for '一次' the config must
  // equal { sheets: ['一次'] }, otherwise `id` is false and hasId fails.
  const template = { name, thumbnail: '', config: { sheets: [name] }, data: [] };
  const { config } = await saveSpreadsheetTemplate(template, new File(['x'], 'a.png'), '销售');
  return { id: isEqual(config, template.config) };
}

/**
 * Each row makes one record under the name it is given. A row must send exactly one POST, as both
 * tests below count them, and must resolve to something in which hasId finds an id. To cover
 * another kind of record, add a row here.
 */
const KINDS: [kind: string, make: (name: string) => Promise<unknown>][] = [
  ['analysis', (name) => setSheet({ name, type: 20, setting: {}, folder: 'all' })],
  ['copy of an analysis', (name) => reportTreeCalls('bi').copyReport({ id: 9001, params: { name, folder: 'all' } })],
  ['template of a report', keepTemplate],
  ['folder of analyses', (name) => reportTreeCalls('bi').createNode({ name, parent: 'all' })],
  ['form', (name) => setForm({ name, folder: 'all' })],
  ['copy of a form', (name) => copyForm(701, { name, folder: 'all' })],
  ['folder of forms', (name) => addTreeNode({ name, parent: 'all' })],
  ['folder of data', async (name) => addDataAssetFolderNode({ name, parent: (await getDataAssetMyTree()).id })],
  ['data sheet', async (name) => addDataAssetTable({ name, source_config, folder: (await getDataAssetMyTree()).id })],
  ['table built step by step', (name) => createVisualDataAssetTable({ name, processing_source: 117 } as never)],
  ['import', (name) => addEtlTask({ name, mode: 0, type: 0 } as never)],
  ['schedule', (name) => addEtlTask({ name, mode: 10, type: 0 } as never)],
  ['message', (name) => createPushTask({ name, type: 1 })],
  ['pipeline', (name) => createPipeline({ name } as PipelineRecord)],
  ['scene', (label) => createImplementAPI({ label, interface: 2, appid: null })],
  ['account of an application', (label) => createAuth({ label, api: 'mail@1.0', params: {} })],
  ['indicator', (indicator_name) => createCaliberItem({ indicator_name, definition: '合计' })],
  ['folder of indicators', (name) => createCaliberFolder({ name, parent: 'all' })],
  ['database', (name) => createConnection({ name, ds_type: 1, host: 'db' })],
  ['application', (name) => createExternalConnection({ name, connection_type: 'http_api', scope: 'org', config: {} })],
  ['masking rule', (name) => createThirdApp({ name, algorithm: 0 } as never)],
  ['watermark', (name) => setWatermark({ name, content: name } as never)],
  ['announcement', (title) => publishNotice({ title, content: title, departments: [], users: [] })],
  ['folder of the portal', (name) => createFolder({ name })],
  ['entry of the portal', (name) => createPortal({ name, type: 4, pc_src: 'https://a.cn' })],
  ['public link', () => createShare({ id: 9001, req: { protected: true, password: 'a1' } })],
  ['query', (plan_name) => set_query_plan({ plan_name, plan: '{}', report: 9001 })],
  ['user', (username) => createUser({ username, name: username, password: 'Movara-2026' })],
  ['role', createRole],
  ['department', (name) => createDepartment({ name, parent: null })],
  ['organisation', (name) => addOrgList({ name, code: name, admins: [101], bi_user_limit: 5 })],
  ['account', (name) => addAccount({ username: `${name}的账号`, realname: name, password: 'Movara-2026' })],
  ['agent', (name) => createAgentConfig({ name, role: '助手', goal: '回答' })],
  ['employee', (name) => agentApi.createDigitalEmployee({ ...employee, name } as never)],
  ['chat of an employee', (name) => agentApi.createDigitalEmployeeEmbedApp('de-1', { name } as never)],
  ['link of an employee', (name) => agentApi.createDigitalEmployeePublicLink('de-1', { name } as never)],
  ['memory', (content) => agentApi.createMemory({ content } as never)],
  ['bot', (name) => agentApi.createChannelConfig({ name } as never)],
  ['skill', (name) => agentApi.createSkillWithFiles({ name, skill_md: new File(['# a'], 'SKILL.md') } as never)],
  ['saved prompt', (title) => agentApi.createSkillPromptTemplate({ title, content: '写一份周报' })],
  ['automation task', (name) => agentApi.createAutomationTask({ name, prompt: '检查' } as never)],
  ['group of conversations', (name) => agentApi.createConversationGroup({ name })],
  ['provider of models', (name) => agentApi.createLLMProvider({ name } as never)],
  ['knowledge base', (name) => agentApi.createKnowledgeBase({ name, scope: 'org' } as never)],
  ['folder of knowledge', (name) => agentApi.createKnowledgeBaseFolder({ name, parent: null, scope: 'org' })],
];

/**
 * Looks for the id in the three places where the services put it. `??` passes over null and
 * undefined alone, so the `false` of keepTemplate is not skipped and counts as no id, as would 0
 * or an empty string. An answer of null throws here, which fails the test as well.
 */
const hasId = (made: unknown): boolean => {
  const { id, sid, data } = made as { id?: unknown; sid?: unknown; data?: { id?: unknown } };
  return Boolean(id ?? sid ?? data?.id);
};

// The first attempt is made on the server but rejects. The second, with the same name, asks once,
// is cancelled, and yields the record that exists already. The single POST is the first one, whose
// answer was lost.
test.each(KINDS)('a lost answer makes no second %s', async (_kind, make) => {
  loseNextAnswer();
  await expect(make('一次')).rejects.toMatchObject({ message: expect.any(String) });
  expect([hasId(await make('一次')), asked, posts()]).toEqual([true, 1, 1]);
});

// The record is made, but the body of the answer is replaced by null, so the id has to be found in
// another way. Nothing is in doubt here, hence no question. The name differs from that of the test
// above, whose records are on the same server.
test.each(KINDS)('a server that only says that all went well has made one %s', async (_kind, make) => {
  server.control.next(/./, { method: 'POST', edit: () => null });
  expect([hasId(await make('无内容')), asked, posts()]).toEqual([true, 0, 1]);
});

/**
 * Picks the last run on the first page of flow 7101. It is read anew on each call, and the test
 * below needs the same run each time, since a question comes up only for what was started before.
 */
async function retryRun() {
  const { dag_runs } = await getDagrunsAPI({ data: { flow_ids: [7101], p: 1, count: 20 }, params: { appid: null } });
  const { dag_id, dag_run_id } = dag_runs.at(-1)!;
  return retryFlowRunAPI({ id: dag_id, data: { dag_id, dag_run_ids: [dag_run_id] } });
}

test.each<[kind: string, start: () => Promise<unknown>]>([
  ['message', async () => startMessages({ ids: [(await getPushTaskList({})).results[0]!.id] })],
  ['import', async () => startImports([(await getEtlTask({})).results![0]!.id])],
  ['schedule', async () => startImports([(await getEtlTask({ mode: 10 })).results![0]!.id])],
  ['flow', () => flowManualRunAPI({ flowId: 7101, data: {} })],
  [
    'pipeline',
    async () => {
      const { pipeline_definition, environment } = (await listDeployments())[0]!;
      return runPipeline(pipeline_definition, { environment });
    },
  ],
  ['run of a flow that is retried', retryRun],
  [
    'runs in the summary that are retried',
    async () => retrySummaryRuns([(await getSummaryRuns({ p: 1, count: 20 })).results.at(-1)!.id]),
  ],
  ['run of a pipeline that is retried', async () => retryPipelineRun((await listRuns()).at(-1)!.id)],
  ['task of an agent', async () => agentApi.runAutomationTask((await agentApi.getAutomationTasks())[0]!.id)],
])('a lost answer starts no second run of the %s', async (_kind, start) => {
  // Counts just the POSTs whose path ends in "run/" or "retry/", so that other calls a row makes
  // to find its target don't disturb the result.
  const starts = () => server.control.calls(/(run|retry)\/$/, 'POST').length;
  server.control.next(/(run|retry)\/$/, { method: 'POST', drop: 'answer' });
  await expect(start()).rejects.toThrow();
  // Asks, is cancelled and still resolves, because the run that was asked for has started already.
  // The number of starts stays at 1.
  await start();
  expect([asked, starts()]).toEqual([1, 1]);
  answer = 'onOk';
  // The question was settled by the call before, so this one is a fresh start: it is sent without
  // asking, and `asked` stays at 1 while the starts go to 2. A refusal by the server doesn't
  // matter, as the request has been counted by then.
  await start().catch(() => {}); // the server may refuse it
  expect([asked, starts()]).toEqual([1, 2]);
});

test('what was started without an answer is known in another selection, too', async () => {
  const [first, second, third] = (await getPushTaskList({})).results.map(({ id }) => id);
  const starts = () => server.control.calls(/run\/$/, 'POST').length;
  server.control.next(/run\/$/, { method: 'POST', drop: 'answer' });
  await expect(startMessages({ ids: [first!, second!] })).rejects.toThrow();
  // Only the second message is in doubt, yet the selection as a whole is cancelled. It rejects
  // instead of resolving because the third has not been started, and a success would claim that it
  // had.
  await expect(startMessages({ ids: [second!, third!] })).rejects.toMatchObject({ code: 'ERR_CANCELED' });
  expect([asked, starts()]).toEqual([1, 1]);
  // The third message was in the cancelled selection but was never sent, so it starts without a
  // question: one question in total, two starts.
  await startMessages({ ids: [third!] });
  expect([asked, starts()]).toEqual([1, 2]);
});

test('of several answers that were lost, the earliest is looked for', async () => {
  // Replaces the clock but leaves the timers real, since the requests to the server still have to
  // run their course.
  vi.useFakeTimers({ toFake: ['Date'] });
  const [first, second] = (await getPushTaskList({})).results.map(({ id }) => id).reverse();
  server.control.next(/run\/$/, { method: 'POST', drop: 'answer' });
  await expect(startMessages({ ids: [first!] })).rejects.toThrow();
  // The first message did start, and its answer was lost. Five minutes later the second is sent
  // but never arrives. A search that began at the later time would miss the run of the first.
  vi.setSystemTime(Date.now() + 5 * 60_000);
  server.control.next(/run\/$/, { method: 'POST', drop: true });
  await expect(startMessages({ ids: [second!] })).rejects.toThrow();
  // The message that was lost later stands first in the selection, so taking the time of the first
  // entry would not do. The one question shows that the earlier run was found.
  await startMessages({ ids: [second!, first!] }).catch(() => {});
  expect(asked).toBe(1);
  vi.useRealTimers();
});

const fileWith = (content: unknown) => new File([JSON.stringify(content)], 'a.data');
const sheet = { type: 1, columns: [], rows: [] };
const folder = async () => (await getDataAssetMyTree()).id;

// Each row brings in one thing under the given name, by way of a file or a choice of templates.
// The name has to be the one that the server will list, because the message to the user must
// repeat it.
test.each<[kind: string, name: string, bring: (name: string) => Promise<unknown>]>([
  [
    'data sheets',
    '月报',
    async (name) =>
      importSheetFiles({ files: [fileWith({ sheets: [{ ...sheet, name }] })], datasource: 1, folder: await folder() }),
  ],
  [
    'data sheets of a template',
    '应收账款',
    async (name) =>
      importSheetTemplates({ info: [{ datasource: 1, soft: '用友U8', templates: [name] }], folder: await folder() }),
  ],
  [
    'indicators',
    '退货率',
    async (indicator_name) => {
      // The parts are those that importCalibers expects, without a conflict strategy. A form holds
      // text or files, so the id of the root folder is turned into a string.
      const form = new FormData();
      form.set('files', fileWith({ items: [{ indicator_name }] }));
      form.set('folder', String((await getCaliberFolders()).id));
      return importCalibers(form);
    },
  ],
  ['imports', '每日库存', (name) => importTask(fileWith({ tasks: [{ name }] }))],
  [
    'a skill',
    'packing',
    (name) => {
      // An archive with nothing but a SKILL.md, whose front matter carries the name that the
      // message must show.
      const text = strToU8(`---\nname: ${name}\n---\n# a`);
      return quietAgentApi.installSkillFromZip(new File([zipSync({ 'SKILL.md': text }) as BlobPart], `${name}.zip`));
    },
  ],
])('a lost answer to a file with %s has not failed: the user hears what has come', async (_kind, name, bring) => {
  // The order matters. First the request never arrives, so nothing is added and the message says
  // that the outcome is uncertain. Then it arrives and the answer is lost, and the message says
  // that one thing was added and names it. The other way round, the thing would be there before
  // the uncertain attempt.
  for (const drop of [true, 'answer'] as const) {
    server.control.next(/./, { method: 'POST', drop });
    await expect(bring(name)).rejects.toMatchObject({ code: 'ERR_CANCELED' });
  }
  expect(told).toEqual([expect.stringContaining('不确定'), expect.stringContaining(`已新增 1 项：${name}。`)]);
  // A status of 500 is an answer, so the import has plainly failed: the error reaches the caller
  // with another code, and no third message is shown.
  server.control.next(/./, { method: 'POST', status: 500 });
  await expect(bring(name)).rejects.not.toMatchObject({ code: 'ERR_CANCELED' });
  expect(told).toHaveLength(2);
});

test.each<[kind: string, change: () => Promise<{ id?: unknown }>]>([
  ['flow', () => updateFlowById(7101, { label: '入库' })],
  ['step', async () => updateNode({ id: (await getFlowById(7101)).nodes[0]!.id, data: { label: '入库' } })],
  ['employee', () => agentApi.updateDigitalEmployee('de-1', employee as never)],
  ['skill', async () => agentApi.updateSkillConfig((await agentApi.getSkillConfigs())[0]!.id, {})],
  ['task', async () => agentApi.updateAutomationTask((await agentApi.getAutomationTasks())[0]!.id, {} as never)],
])('a server that only says that all went well has changed the %s', async (_kind, change) => {
  // Changes go out by PATCH or by PUT, depending on the service, so both are armed to answer with
  // null. hasId would throw on that null, so the service has to hand back a record with its id all
  // the same.
  for (const method of ['PATCH', 'PUT']) server.control.next(/./, { method, edit: () => null });
  expect(hasId(await change())).toBe(true);
});

test('a second record is made for whoever wants it, corrections wait, and refusals are answers', async () => {
  const form = { name: '日报', folder: 'all' };
  const older = await setForm(form);
  loseNextAnswer();
  await expect(setForm({ ...form, name: '周报' })).rejects.toThrow();
  // The lost attempt did save '周报', but this form now says '周报表'. Handing back the saved record
  // would drop the correction silently, so the cancelled call rejects and its text tells the user
  // that the earlier content was saved.
  const corrected = await setForm({ ...form, name: '周报表' }).catch(async (failure: RequestFailure) => [
    failure.code,
    await failureText(failure),
  ]);
  // Now the user insists, and '周报' is made a second time. The tally is two questions, one for the
  // correction and one here, and three POSTs: '日报', the lost '周报' and this one. The correction was
  // never sent.
  answer = 'onOk';
  const second = await setForm({ ...form, name: '周报' });
  expect([corrected, asked, posts()]).toEqual([['ERR_CANCELED', '上次的内容已经保存'], 2, 3]);
  expect(second.id).not.toBe(older.id);

  // A refusal with status 400 leaves no doubt that nothing was made, so the same name may be sent
  // again without a question. The role whose request never arrived is sent again without one too,
  // and `asked` remains at 2.
  server.control.next(/./, { method: 'POST', status: 400, body: { detail: '重名' } });
  await expect(createRole('客服')).rejects.toBeDefined();
  await createRole('客服');
  server.control.next(/./, { method: 'POST', drop: true }); // it never arrived
  await expect(createRole('仓管')).rejects.toThrow();
  await createRole('仓管');
  expect(asked).toBe(2);
});
