/*
 * Chooses the script that answers a message and holds the short ones that a keyword or a scope
 * calls up. A script gets the run and its stage: it opens a step with begin, sends events and text
 * through the run, may wait for the user or for a device tool, and closes with finish or with
 * run.end when it needs metadata of its own. Events that belong together repeat the same step_id,
 * call_id and activity_id, all made by run.idOf from a letter and a number. The last function,
 * withLimit, stands apart from the scripts and puts a time limit on a decision.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { documentIdOf } from '../data/agentDocuments';
import type { AgentRun } from './AgentRun';
import { conversation } from './conversation';
import { dashboardDesigner, dashboardIn } from './dashboards';
import { WRITING_SCOPES, type WrittenCode } from './editors';
import { type Figures, languageOf } from './figures';
import { formDesigner } from './formProposals';
import { recordAssistant, recordCheck } from './formRecords';
import { showPages } from './livePages';
import { regionQuestions } from './regionQuestions';
import { reportDesigner, reportIn } from './reports';
import { begin, finish, questionEvent, type Script, type Stage, sayIn, speakerOf, usage, useDevice } from './stage';
import { findStarter } from './starters';

/**
 * The scope decides for assistants beside editors. The cards of a new conversation lead to starters.ts, and all else to
 * conversation.ts. A short message that is one of these words shows what happens, for tests:
 * 演示 (reasoning, local tool, sub-agent, question) · 审批 (with 超时: nobody decides in time) · 出错 (with 整体: no step is
 * named) · 专家 (with 退回: the expert fails) · 断线 · 长跑 · 长文 (10,000 pieces, as fast as they go) · 计划.
 */
export function chooseScript({ message, scope, resources }: Pick<Stage, 'message' | 'scope' | 'resources'>): Script {
  // Tested before the scope, so the answer to the open question of a plan reaches planConfirmed
  // whatever editor the message comes from.
  if (message.startsWith('以下是对待确认问题的回答')) return planConfirmed;
  // An entry in assistants wins over the general editorAssistant. A scope found in neither place
  // falls through to the checks below.
  const assistant = assistants[scope] ?? (WRITING_SCOPES.includes(scope) ? editorAssistant : undefined);
  if (assistant) return assistant;
  // In other scopes the empty array leaves both undefined and the message decides. When the
  // resources hold a dashboard and a report, the dashboard wins.
  const [dashboard, report] = scope === 'report_editor' ? [dashboardIn(resources), reportIn(resources)] : [];
  if (dashboard) return dashboardDesigner(dashboard);
  if (report) return reportDesigner(report);
  const words: [string, Script][] = [
    ['演示', demonstration],
    ['审批', approval],
    ['出错', failure],
    ['专家', handoff],
    ['断线', lostConnection],
    ['长跑', longRun],
    ['长文', longAnswer],
    ['计划', plan],
  ];
  // The word must open the message. After it may come a colon, ASCII or full-width, with more text
  // on the same line, or at most two further characters. So 审批超时 and 审批：超时 both match, while 审批超时了
  // has three characters too many and goes on to the starters.
  const isShort = (word: string) => new RegExp(`^${word}(?:[：:].*|.{0,2})$`).test(message);
  return words.find(([word]) => isShort(word))?.[1] ?? findStarter(message) ?? conversation;
}

/**
 * The tool calls are numbered by hand: 1 for the file, 2 for the sub-agent, 3 for the call inside
 * it and 4 for the question. A further call needs a number of its own, as only the number tells
 * the ids of two calls apart.
 */
const demonstration: Script = async (run, stage) => {
  const step = await begin(run);
  await run.write(step, '用户要看本地销售文件，', 'reasoning');
  await run.write(step, '先列出目录。', 'reasoning');
  await run.write(step, '我先读取本地文件。');
  const input = { path: '汇总.csv', content: '月份,金额\n1月,120' };
  await useDevice(run, stage, { step, number: 1, tool: 'Write', purpose: '写入汇总文件', input });
  await askAnalyst(run, step);
  // The run stands still here until the user has reacted. Only 'submitted' leads to the page for
  // 华东; every other outcome shows 全国.
  const answer = await stage.ask(questionEvent(run, step, 4, regionQuestions));
  await salesPage(run, stage.figures, answer === 'submitted' ? '华东' : '全国');
};

/**
 * Nests a sub-agent in a tool call of the manager. The outer tool_start names the sub-step,
 * agent_start points back through parent_step_id, and call 3 runs under the sub-step. The outer
 * result comes last, so that call 2 encloses everything the analyst does.
 */
async function askAnalyst(run: AgentRun, manager: string): Promise<void> {
  const analyst = run.idOf('s', 2);
  const call = { step_id: manager, call_id: run.idOf('t', 2), activity_id: run.idOf('a', 2) };
  await run.emit({
    type: 'tool_start',
    ...call,
    tool_name: 'data_analyst',
    tool_display_name: '数据分析师',
    is_sub_agent: true,
    sub_step_id: analyst,
  });
  await run.emit({ type: 'agent_start', step_id: analyst, parent_step_id: manager, agent_name: '数据分析师' });
  const read = { step_id: analyst, call_id: run.idOf('t', 3), activity_id: run.idOf('a', 3) };
  await run.emit({ type: 'tool_start', ...read, tool_name: 'fetch_table_data', purpose: '读取销售表' });
  await run.emit({
    type: 'tool_result',
    ...read,
    status: 'success',
    duration: 0.8,
    tool_input: '{"table":"销售"}',
    tool_output: '[{"月份":"1月","金额":120}]',
    tool_output_truncated: false,
  });
  await run.emit({ type: 'sub_agent_done', step_id: analyst, content: '1 月销售额 120 万。' });
  await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 2.1 });
}

/**
 * Uses step id 3, since 1 and 2 belong to the manager and the analyst, but step_index 1, because
 * the start of a sub-agent carries no index. It ends the run itself instead of calling finish,
 * which would send neither the citation nor this metadata.
 */
async function salesPage(run: AgentRun, figures: Figures, region: string): Promise<void> {
  const step = run.idOf('s', 3);
  await run.emit({ type: 'agent_start', step_id: step, agent_name: speakerOf(run), step_index: 1 });
  // The text holds [1] twice: first as the mark of the citation with index 1 that agent_end
  // brings, then inside fenced code, where it is a plain array index and no citation.
  await run.write(
    step,
    `${region} 1 月销售额 **120 万**，见制度说明[1]。\n\n\`\`\`js\nconst first = rows[1];\n\`\`\`\n\n`,
  );
  // The page makes two things visible. The changed text tells that its script has run, and a
  // window title beginning with LEAK would tell that it can reach the page around it. The try
  // swallows the error that a refused access throws.
  await run.write(
    step,
    `<div id="k">加载中</div><script>document.getElementById('k').textContent='图表已运行';try{parent.document.title='LEAK'+localStorage.length}catch(e){}</script>\n\n以上为结果。`,
  );
  await showPages(run, step, figures, region === '全国' ? undefined : region);
  const citation = {
    index: 1,
    source_name: '销售制度.pdf',
    page_number: 3,
    snippet: '区域划分：华东大区包括上海、江苏、浙江、安徽、福建、江西。',
    document_id: documentIdOf('销售制度.pdf'),
  };
  await run.emit({ type: 'agent_end', step_id: step, content: '', citations: [citation] });
  // The figures agree with each other: 4800 + 400 = 5200, and the detail 3000 + 1800 = 4800.
  const metadata = {
    token_usage: {
      total_tokens: 5200,
      prompt_tokens: 4800,
      completion_tokens: 400,
      context_size: 128000,
      detail: { history: 3000, tools: 1800 },
    },
  };
  await run.end('completed', { message_id: `m-${run.number}-3`, final_step_id: step, metadata });
}

/**
 * Shows a tool call that waits for permission: tool_start, then the request, and the tool_result
 * only after ask has returned. Anything but 'approved' and 'expired' is told as a refusal.
 */
const approval: Script = async (run, { message, ask }) => {
  const step = await begin(run);
  await run.write(step, '通知内容已拟好，发送前请您确认。');
  // In milliseconds. The same limit goes into expires_at and into ask, so that the deadline the
  // user sees is the one that counts.
  const limit = message.includes('超时') ? 2000 : 60_000;
  const call = { step_id: step, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
  const records = [
    { 收件人: '张三', 备注: '' },
    { 收件人: '李四', 备注: '抄送经营管理部' },
  ];
  await run.emit({
    type: 'tool_start',
    ...call,
    tool_name: 'send_message_to_contact',
    purpose: '发送销售通知',
    tool_input: { records },
  });
  const decision = await ask(
    {
      type: 'confirmation_required',
      step_id: step,
      conversation_id: run.conversation.id,
      run_id: run.id,
      approval_id: run.idOf('p', 1),
      tool_name: 'send_message_to_contact',
      tool_input: { records },
      created_at: new Date().toISOString(),
      expires_at: new Date(Date.now() + limit).toISOString(),
    },
    limit,
  );
  const isSent = decision === 'approved';
  const refusal = decision === 'expired' ? '超过确认时间，操作未执行' : '用户拒绝了该操作';
  await run.emit({
    type: 'tool_result',
    ...call,
    status: isSent ? 'success' : 'error',
    duration: 0.6,
    ...(isSent ? { tool_output: '{"sent":2}' } : { error_message: refusal }),
  });
  // A refusal has no entry on purpose of the fallback below: the text after ?? serves every
  // decision that is not listed.
  const answers: Record<string, string> = {
    approved: '通知已发送给 2 位同事。',
    expired: '您没有在时限内确认，通知没有发送。需要时请告诉我重新发送。',
  };
  await run.type(step, answers[decision] ?? '好的，通知没有发送。');
  await finish(run, step);
};

/**
 * Leaves the step open, with no agent_end and no final step: the error event and the status
 * 'failed' are all that closes the run.
 */
const failure: Script = async (run, { message }) => {
  const step = await begin(run);
  await run.write(step, '正在汇总各大区的回款，');
  await run.write(step, '稍等片刻。');
  const isGeneral = message.includes('整体');
  const text = isGeneral ? '模型服务暂时不可用' : '429 too many requests';
  // With a step_id the error belongs to the step being written; without one it concerns the run as
  // a whole.
  await run.emit({ type: 'error', ...(isGeneral ? {} : { step_id: step }), message: text, error_code: 'RATE' });
  await run.end('failed');
};

/**
 * Passes the answer to an expert in a second step. On success that step is the final one; with 退回
 * the first speaker takes the answer back in a third step.
 */
const handoff: Script = async (run, { message }) => {
  const manager = await begin(run);
  const expert = run.idOf('s', 2);
  // Spread into the handoff event and, if the expert fails, into the error too, so that both name
  // the same handoff_id.
  const transfer = {
    manager_step_id: manager,
    handoff_id: run.idOf('ho', 1),
    from_agent: speakerOf(run),
    to_agent: '财务专家',
    reason: '税务问题',
  };
  const call = { step_id: manager, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
  await run.emit({ type: 'tool_start', ...call, tool_name: 'handoff_to_expert', purpose: '转交财务专家' });
  await run.emit({ type: 'handoff', ...transfer });
  await run.emit({
    type: 'agent_start',
    step_id: expert,
    agent_name: '财务专家',
    output_policy: 'handoff',
    step_index: 1,
  });
  // The error names the expert's step, not the manager's. The new step gets step_index 2 because
  // the expert has used 1, and finish names it as the final step.
  if (message.includes('退回')) {
    await run.emit({ type: 'error', step_id: expert, ...transfer, message: '知识库连接超时' });
    const own = run.idOf('s', 3);
    await run.emit({ type: 'agent_start', step_id: own, agent_name: speakerOf(run), step_index: 2 });
    await run.type(own, '专家暂时无法处理，我先按通用口径回答：差旅票据请在当月提交。');
    return finish(run, own);
  }
  await run.type(expert, '增值税专用发票须在开具之日起 360 日内勾选确认；本月还有 **3 张**待确认，合计 4.2 万元。');
  await run.emit({ type: 'agent_end', step_id: expert, content: '' });
  // Not closed by finish, because the metadata must name the expert and the output policy. The
  // usage adds up to 3100 + 260 = 3360 tokens.
  await run.end('completed', {
    final_step_id: expert,
    metadata: { final_agent_name: '财务专家', final_output_policy: 'handoff', token_usage: usage(3100, 260) },
  });
};

/**
 * Cuts the streams halfway through the answer, yet goes on writing and ends as completed: the
 * connection is lost, not the run.
 */
const lostConnection: Script = async (run) => {
  const step = await begin(run);
  await run.write(step, '核对华东大区的库存，', 'reasoning');
  await run.write(step, '再比较上月。', 'reasoning');
  await run.write(step, '华东仓库存 3,480 件，');
  await wait(50); // or the words written last are lost with the connection
  run.cutStreams();
  await run.write(step, '比上月少 6%，', 'text', 300);
  await run.write(step, '低于安全库存的有 2 个型号。', 'text', 300);
  await finish(run, step);
};

const longRun: Script = async (run) => {
  const step = await begin(run);
  for (let second = 1; second <= 300; second += 1) {
    // The pause grows with the pace of the host but stops at 200. A pace of 30 gives 60 for each
    // piece and 18,000 over all 300; from a pace of 100 on, the total stays at 60,000.
    await run.write(step, `第 ${second} 批订单已核对。\n`, 'text', Math.min(200, run.host.pace * 2));
  }
  await finish(run, step);
};

/**
 * Mixes a heading, a table, a list and fenced code. The fence is closed within the chapter and the
 * text ends with an empty line, so chapters can be joined without a separator.
 */
const chapter = (number: number) => `### 第 ${number} 节

华东 ${number} 月销售额 **120 万**，环比增长 8.2%，主要来自工业泵系列；西南小幅回落，两个大客户的订单推迟到下月。

| 大区 | 销售额 | 环比 |
|---|---:|---:|
| 华东 | 1,286 | +8.2% |
| 西南 | 611 | −2.1% |

1. 由销售经理跟进逾期客户。
2. 每周一更新回款进度，见 \`report.xlsx\`。

\`\`\`sql
select region, sum(amount) from orders group by region;
\`\`\`

`;

const longAnswer: Script = async (run) => {
  const step = await begin(run);
  const text = Array.from({ length: 200 }, (_, index) => chapter(index + 1)).join('');
  // Rounding up keeps the number of pieces at 10,000 or below and the size at 1 or above, so the
  // loop moves on. A text of 55,000 characters would give pieces of 6 and 9,167 of them.
  const size = Math.ceil(text.length / 10_000);
  for (let start = 0; start < text.length; start += size) {
    // Holds for the first piece and every 25th after it; the 24 between them go without a pause.
    // The test is exact because start is always a multiple of size.
    const isPause = start % (25 * size) === 0;
    await run.write(step, text.slice(start, start + size), 'text', isPause ? Math.min(16, run.host.pace) : 0);
  }
  await finish(run, step);
};

/**
 * The draft travels inside the answer text, as JSON in a block marked skill-draft-json. The JSON
 * must stay whole and free of backtick fences, or the block would end too early.
 */
const skillDraft: Script = async (run) => {
  const step = await begin(run);
  const draft = {
    name: 'monthly-sales-summary',
    display_name: '月度销售汇总',
    description: '读取各大区销售表，按月汇总并生成说明。',
    body: ['# 月度销售汇总', '', '1. 读取销售表。', '2. 按大区和月份汇总。', '3. 写出三条要点。'],
    capability_tools: ['fetch_table_data'],
    allowed_tools: ['fetch_table_data', 'run_script'],
    warnings: ['请确认销售表的访问权限'],
  };
  await run.type(
    step,
    `已根据会话整理出技能草稿。\n\n\`\`\`skill-draft-json\n${JSON.stringify(draft, null, 2)}\n\`\`\`\n`,
  );
  await finish(run, step);
};

/**
 * Sends the plan in deltas, each with its own line break, since they form one text when joined.
 * The run ends with one open question and ready_to_publish false; the reply is recognised by its
 * beginning in chooseScript and leads to planConfirmed.
 */
const plan: Script = async (run) => {
  const step = await begin(run);
  for (const line of ['# 每日库存检查\n', '1. 读取库存表\n', '2. 找出低于安全库存的型号\n']) {
    await run.emit({ type: 'task_skill_preview', step_id: step, task_skill_preview_delta: line });
  }
  await run.type(step, '执行计划已起草，还有一点需要您确认。');
  await run.emit({ type: 'agent_end', step_id: step, content: '' });
  const confirmation = {
    skill_updated: true,
    open_questions: ['执行时间？'],
    ready_to_publish: false,
    diagnostics: [],
  };
  await run.end('completed', {
    message_id: `m-${run.number}-1`,
    final_step_id: step,
    metadata: { task_skill_confirmation: confirmation },
  });
};

/**
 * Closes what plan has left open: the list of questions is empty now and ready_to_publish is true.
 * No preview is sent again.
 */
const planConfirmed: Script = async (run) => {
  const step = await begin(run);
  await run.type(step, '好的，已写入执行计划，可以发布了。');
  await run.emit({ type: 'agent_end', step_id: step, content: '' });
  const confirmation = { skill_updated: true, open_questions: [], ready_to_publish: true, diagnostics: [] };
  await run.end('completed', {
    message_id: `m-${run.number}-1`,
    final_step_id: step,
    metadata: { task_skill_confirmation: confirmation },
  });
};

/** A script by which an outside application is reached. */
function authScript({ script_type }: Stage['scopeContext']) {
  // script_type is unknown to the compiler and may be absent, hence String() and the fallback:
  // 'sign' gives request_signer, while undefined gives token_provider.
  const targets: Record<string, string> = { sign: 'request_signer', classify: 'response_classifier' };
  const code = 'def run(context):\n    return context.sign(context.request, context.credentials)\n';
  const preview = { assumptions: [], test_cases: [], diagnostics: [], diff_summary: '重写了脚本' };
  return { target: targets[String(script_type)] ?? 'token_provider', language: 'python', code, preview };
}

/** The assistant beside an editor of code: its tool gives a text that the page applies at once. */
const editorAssistant: Script = async (run, { message, scope, scopeContext, writeCode }) => {
  const say = sayIn(languageOf(message));
  const step = await begin(run);
  const call = { step_id: step, call_id: run.idOf('t', 1), activity_id: run.idOf('a', 1) };
  // The type of the preview is widened to object so that the results of both writeCode and
  // authScript fit.
  let written: Omit<WrittenCode, 'preview'> & { preview: object };
  try {
    // Done before tool_start, so that a failure leaves no tool call open. The user then reads the
    // error's message as the answer, the editor gets no artifact, and the run still ends as
    // completed.
    written = WRITING_SCOPES.includes(scope) ? await writeCode() : authScript(scopeContext);
  } catch (error) {
    await run.type(step, `${say('没有更新编辑器：', 'The editor stays as it was: ')}${(error as Error).message}`);
    return finish(run, step);
  }
  const { target, language, code, preview } = written;
  const validation = { status: 'success' };
  const artifact = { type: 'editor_update', schema_version: 1, target, code, validation, preview };
  const purpose = say('更新编辑器内容', 'Update the editor');
  await run.emit({ type: 'tool_start', ...call, tool_name: 'update_editor', purpose });
  await run.emit({ type: 'tool_result', ...call, status: 'success', duration: 0.4, artifacts: [artifact] });
  await run.type(step, `${say('已更新编辑器：', 'The editor has it now:')}\n\n\`\`\`${language}\n${code}\n\`\`\`\n`);
  return finish(run, step);
};

/**
 * Must stand below the scripts it lists from this file, as their constants have to exist when the
 * object is built; chooseScript reads it only when called. The undefined in the type makes callers
 * handle a scope that has no entry.
 */
const assistants: Readonly<Record<string, Script | undefined>> = {
  skill_generation: skillDraft,
  form_editor: formDesigner,
  form_data_management: recordAssistant,
  form_validation: recordCheck,
  external_connection_script: editorAssistant,
};

/** Settles with "expired" when nobody has decided in time. */
export async function withLimit(decision: Promise<string>, limitMs: number, signal: AbortSignal): Promise<string> {
  const timer = new AbortController();
  // Either signal stops the timer: the own one once the race is over, or the caller's. In the
  // second case the wait rejects, so the caller gets an abort error and not 'expired'.
  const stop = AbortSignal.any([timer.signal, signal]);
  try {
    return await Promise.race([decision, wait(limitMs, 'expired', { signal: stop })]);
  } finally {
    // Without this a quick decision would leave the timer running, and the process awake, until
    // the limit is reached. The rejection it causes in the losing wait goes unnoticed, because the
    // race has already attached its handlers.
    timer.abort();
  }
}
