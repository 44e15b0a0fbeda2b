/*
 * Answers the console of those who run the server. Each route is registered through guarded, which
 * admits only the usernames in operators, and lookups throw when they find nothing, so handlers
 * can go on with the result. People and organisations belong to server.areas and are changed
 * there, while agents, generated logs and the state of a restore live in this closure. A restore
 * that is going to succeed also closes the other paths of the server while it runs. The returned
 * control shares the agents and the restore time with the caller.
 */
import type { AgentConfig } from '../agent/records';
import { agents, knowledgeBases } from '../data/agentCatalog';
import { type Account, type Organisation, operators } from '../data/company';
import { notFound, RefusedRequest, reply, type SampleRequest } from '../http';
import { page } from '../paging';
import { repeatable } from '../random';
import type { SampleServer } from '../server';

/**
 * What the caller shares with the routes. The restore time is read when a restore starts, so a new
 * value holds from the next one on.
 */
export interface ServerConsoleControl {
  /** How long a restore takes, in ms. */
  restoreTime: number;
  /**
   * The routes change this very array. Assigning another one here would leave them with the old.
   */
  agents: AgentConfig[];
}

/**
 * Lines in the log of job 1, where other jobs have 400. At 80 ms a line it spans 8,000 seconds.
 */
const LONG_LOG = 100_000;
/** What becomes of the restore of each backup. */
const OUTCOMES: Record<string, 'success' | 'failed' | 'lost'> = {
  'movara-2026-weekly': 'success',
  'movara-2026-monthly': 'failed',
  'movara-2025-archive': 'lost',
};

/** The console of whoever runs the server: its organisations, accounts, agents, logs and backups. */
export function serverConsoleRoutes(server: SampleServer): ServerConsoleControl {
  const control: ServerConsoleControl = { restoreTime: 20_000, agents: [] };
  const { accounts, organisation } = server.areas;
  const isDemo = server.seed === 'demo';
  const hoursAgo = (hours: number) => new Date(server.now.getTime() - hours * 3_600_000).toISOString();

  // Looks at the username on each request, before the handler runs. A refusal is returned as a 403
  // and not thrown.
  function guarded(method: string, path: string, answer: (request: SampleRequest) => unknown): void {
    server.route(method, path, (request) => {
      if (!operators.includes(request.account.username)) return reply(403, { detail: '只有服务器管理员可以访问' });
      return answer(request);
    });
  }
  // The return type never lets a call stand behind ??, and the expression keeps the type of what
  // was looked up.
  const refuse = (detail: string, status = 400): never => {
    throw new RefusedRequest(status, detail);
  };

  // Organisations
  const adminsOf = ({ id }: Organisation) =>
    accounts
      .peopleOf(id)
      .filter(({ administers }) => administers.includes(id))
      .map(({ id, username, name }) => ({ id, username, name }));
  const told = (one: Organisation) => ({ ...one, admins: adminsOf(one) });
  const organisationOf = ({ params }: SampleRequest): Organisation =>
    accounts.organisations.find(({ id }) => String(id) === params.id) ?? refuse('组织不存在', 404);
  const setAdmins = ({ id }: Organisation, admins: unknown) => {
    // Without an array nobody's role changes. An empty array, by contrast, takes the role from
    // everybody in the organisation.
    if (!Array.isArray(admins)) return;
    const wanted = new Set(admins.map(Number));
    // Entering comes first, because the second loop goes through members only and would miss
    // somebody who isn't one yet. With 5 and 6 as members and 5 and 7 wanted, 7 enters, then 5 and
    // 7 get the role and 6 loses it.
    for (const account of accounts.everybody.filter((one) => wanted.has(one.id))) accounts.enter(account, id);
    for (const account of accounts.peopleOf(id)) accounts.setAdministrator(account, id, wanted.has(account.id));
  };
  const org = '/api/admin/org/';
  guarded('GET', org, ({ query }) =>
    accounts.organisations.filter(({ name }) => name.includes(query.name ?? '')).map(told),
  );
  guarded('POST', org, ({ body }) => {
    const { code, name, admins, bi_user_limit } = body as unknown as Organisation & { admins: number[] };
    if (accounts.organisations.some((one) => one.code === code)) refuse('该组织编码已存在');
    // The code was checked above, so an organisation not created here has some other clash, which
    // the message leaves open.
    const created = accounts.addOrganisation({ code, name, bi_user_limit }) ?? refuse('该组织已存在');
    setAdmins(created, admins);
    return told(created);
  });
  guarded('PATCH', `${org}:id/`, (request) => {
    const found = organisationOf(request);
    const { code, name, bi_user_limit, admins } = request.body as unknown as Organisation & { admins?: number[] };
    Object.assign(found, { code, name, bi_user_limit });
    setAdmins(found, admins);
    return told(found);
  });
  guarded('GET', `${org}:id/users/`, (request) => {
    const { search = '' } = request.query;
    const { id } = organisationOf(request);
    return accounts
      .peopleOf(id)
      .filter(({ username, name }) => `${username} ${name}`.includes(search))
      .map((account) => ({ ...organisation.userRow(account, id), is_admin: account.administers.includes(id) }));
  });
  // Chooses among the people of the organisation in the address; ids of others are passed over
  // without an error.
  const chosen = (request: SampleRequest): Account[] => {
    const ids = new Set(((request.body.ids as unknown[] | undefined) ?? []).map(String));
    return accounts.peopleOf(organisationOf(request).id).filter(({ id }) => ids.has(String(id)));
  };
  guarded('POST', `${org}:id/set_admin/`, (request) => {
    const { id } = organisationOf(request);
    for (const account of chosen(request)) accounts.setAdministrator(account, id, Boolean(request.body.is_admin));
    return { status: 'ok' };
  });
  guarded('POST', `${org}:id/remove_users/`, (request) => {
    // The selection is an array of its own, so taking people out of the organisation during the
    // loop skips nobody.
    for (const account of chosen(request)) accounts.leave(account, organisationOf(request).id);
    return { status: 'ok' };
  });

  // Accounts
  const account = '/api/admin/account/';
  const accountOf = ({ params }: SampleRequest): Account =>
    accounts.everybody.find(({ id }) => String(id) === params.id) ?? refuse('账号不存在', 404);
  const accountRow = (one: Account) => ({
    ...{ id: one.id, username: one.username, realname: one.name, email: one.email, mobile: one.phone },
    orgs: accounts.organisationsOf(one).map(({ id, name }) => ({ id, name })),
    is_active: organisation.memberOf(one).is_active,
  });
  // A refusal comes back as text, which becomes the detail of the 400; anything falsy means the
  // password is accepted.
  const checkPassword = (password: unknown) => {
    const refusal = accounts.passwordRefusal(password);
    if (refusal) refuse(refusal);
  };
  const modify = (one: Account, { username, realname, mobile, email }: SampleRequest['body']) => {
    // Both checks stand before the first assignment, so a refused change leaves the account as it
    // was. The account itself is left out of the comparison, or sending the unchanged username
    // would count as a clash.
    if (accounts.everybody.some((other) => other !== one && other.username === username)) refuse('该用户名已存在');
    accounts.checkPhone(mobile, one);
    if (username) one.username = String(username);
    if (realname) one.name = String(realname);
    // Tested for undefined, unlike the others: an empty number that passes the check clears the
    // old one, while an empty username, name or email changes nothing.
    if (mobile !== undefined) one.phone = String(mobile);
    if (email) one.email = String(email);
    return accountRow(one);
  };
  guarded('GET', account, ({ query }) => {
    const { search = '', is_active } = query;
    // The state is compared as text, 'true' or 'false', and counts only if the query has it.
    const found = accounts.everybody.filter(
      (one) =>
        `${one.username} ${one.name} ${one.phone}`.includes(search) &&
        (!is_active || String(organisation.memberOf(one).is_active) === is_active),
    );
    const { results, count } = page(found, query);
    return { results: results.map(accountRow), count };
  });
  guarded('POST', `${account}add/`, ({ body }) => {
    checkPassword(body.password);
    accounts.checkPhone(body.mobile);
    const created = accounts.addPerson(body, 0) ?? refuse('该用户名已存在');
    // The new account was made under organisation 0 and leaves it at once; it joins others through
    // the routes for organisations.
    accounts.leave(created, 0);
    // Writes the fields under the names the console uses, such as realname, and builds the row for
    // the answer. The new account doesn't clash with its own username.
    return modify(created, body);
  });
  guarded('POST', `${account}change_password/`, ({ account: own, body }) => {
    if (own.password !== body.o_password) refuse('当前密码不正确');
    checkPassword(body.n_password);
    own.password = String(body.n_password);
    return { status: 'ok' };
  });
  guarded('POST', `${account}:id/modify/`, (request) => modify(accountOf(request), request.body));
  guarded('POST', `${account}:id/reset_password/`, (request) => {
    checkPassword(request.body.password);
    const found = accountOf(request);
    found.password = String(request.body.password);
    // A new password ends the sessions of that account. Operators who reset their own are spared,
    // since the session that is asking would end too.
    if (found !== request.account) server.signOut(({ account }) => account === found);
    return { status: 'ok' };
  });
  guarded('PATCH', `${account}:id/`, (request) => {
    const found = accountOf(request);
    // Stands before the change, as blocking signs the account out and would end the session that
    // is asking.
    if (found.id === request.account.id) refuse('不能停用自己');
    organisation.memberOf(found).is_active = Boolean(request.body.is_active);
    // Only blocking ends sessions; unblocking has none to end.
    if (!request.body.is_active) server.signOut(({ account }) => account === found);
    return accountRow(found);
  });
  guarded('DELETE', `${account}:id/`, (request) => {
    const found = accountOf(request);
    if (found.id === request.account.id) refuse('不能删除自己');
    accounts.remove(found);
    return reply(204);
  });

  // Agents
  const configs = control.agents;
  // The demo starts with every agent of the catalogue, other seeds with the system ones only. Each
  // becomes a new object, so a field assigned in the console doesn't reach the catalogue. Agentic
  // agents start without tools and knowledge bases, the others with one tool and at most one
  // knowledge base.
  const first = agents
    .filter(({ is_system }) => isDemo || is_system)
    .map((agent) => ({
      ...agent,
      role: agent.description,
      goal: '准确、简洁地回答同事的问题',
      persona: '',
      instructions: '只使用有权限查看的数据；不确定时说明原因。',
      tools: agent.agent_mode === 'agentic' ? [] : ['read_document'],
      knowledge_bases:
        agent.agent_mode === 'agentic' ? [] : knowledgeBases.slice(0, 1).map(({ id, name }) => ({ id, name })),
      response_format: null,
      actions: [],
      is_active: true,
    }));
  configs.push(...first);
  const config = '/api/agents/agent-configs/';
  const configOf = ({ params }: SampleRequest): AgentConfig =>
    configs.find(({ id }) => id === params.id) ?? refuse('智能体不存在', 404);
  // Serves PUT and PATCH alike: fields in the body replace those of the agent and missing ones
  // stay. The id comes last, so the body can't change it.
  const change = (request: SampleRequest) => {
    const found = configOf(request);
    return Object.assign(found, request.body, { id: found.id });
  };
  let made = 0; // the id of a deleted agent is not given again
  guarded('GET', config, () => configs);
  guarded('POST', config, ({ body }) => {
    // The defaults stand before the body, which may replace them, and the id after it, which it
    // may not. The first agent made is agent-new-1.
    const created = {
      agent_mode: 'rag',
      is_active: true,
      ...body,
      id: `agent-new-${++made}`,
    } as unknown as AgentConfig;
    configs.push(created);
    return created;
  });
  guarded('PUT', `${config}:id/`, change);
  guarded('PATCH', `${config}:id/`, change);
  guarded('DELETE', `${config}:id/`, (request) => {
    const found = configOf(request);
    if (found.is_system) refuse('系统智能体不能删除');
    // Taken out in place, because control.agents is the same array.
    configs.splice(configs.indexOf(found), 1);
    return reply(204);
  });

  // Logs
  const next = repeatable(17);
  const people = accounts.peopleOf(1);
  // Fields are filled in the order written and draw on one sequence, so swapping them gives other
  // data. Actions run from 1 to 4 and types from 1 to 7. Higher ids are older: id 1 lies 1 hour
  // back, id 2 lies 6. With nobody in organisation 1 the username is empty.
  const operations = Array.from({ length: isDemo ? 180 : 0 }, (_, place) => ({
    id: place + 1,
    action: 1 + Math.floor(next() * 4),
    type: 1 + Math.floor(next() * 7),
    username: people[Math.floor(next() * people.length)]?.username ?? '',
    note: ['销售日报推送', '库存同步', '客户主数据映射'][place % 3],
    create_time: hoursAgo(place * 5 + 1),
  }));
  // A filter that isn't given lets everything pass: action=2 without a type keeps the entries with
  // action 2 of every type.
  guarded('GET', '/api/admin/op_log/', ({ query }) =>
    page(
      operations.filter(({ action, type }) =>
        [
          [query.action, action],
          [query.type, type],
        ].every(([wanted, value]) => !wanted || wanted === String(value)),
      ),
      query,
    ),
  );
  // Names and durations belong together by position, so a job added to one list needs its place in
  // the other.
  const jobs = (isDemo ? ['数据表定时更新', '推送任务', '知识库重建', '会话清理', '备份'] : []).map((name, place) => ({
    id: place + 1,
    name,
    start_time: hoursAgo(place * 3 + 1),
    duration: [8_040, 307, 42, 0.4, 3_600][place],
  }));
  guarded('GET', '/api/admin/job/', () => jobs);
  guarded('GET', '/api/admin/job/:id/log/', ({ params }) => {
    const job = jobs.find(({ id }) => String(id) === params.id);
    if (!job) return notFound('任务不存在');
    // No log is stored; the text is built anew for each request from the start of the job and the
    // number of lines.
    return reply(200, logOf(Date.parse(job.start_time), job.id === 1 ? LONG_LOG : 400), {
      'content-type': 'text/plain; charset=utf-8',
    });
  });

  // Backups
  const backups = (isDemo ? Object.keys(OUTCOMES) : []).map((backup_name, place) => ({
    backup_name,
    size: [4_812_000_000, 4_530_000_000, 2_100_000_000][place],
    create_time: hoursAgo([30, 400, 5_000][place] ?? 0),
  }));
  const status = '/api/admin/backup/restore/status/';
  // The restore started last. It is kept after its end so that the status can still tell how it
  // went.
  let restore: { outcome: 'success' | 'failed' | 'lost'; end: number } | undefined;
  // No timer is involved: a restore runs until the clock reaches its end, with the default 20,000
  // ms after the start.
  const isRunning = () => restore !== undefined && Date.now() < restore.end;
  // A restore that will fail or get lost leaves the server open. The status path stays open in any
  // case, or the console couldn't follow the progress.
  server.isClosed = (path) => isRunning() && restore?.outcome === 'success' && path !== status;
  guarded('GET', '/api/admin/backup/', () => backups);
  guarded('POST', '/api/admin/backup/restore/', ({ body }) => {
    const outcome = OUTCOMES[String(body.backup_name)] ?? refuse('备份不存在', 404);
    // One restore at a time: a second would overwrite the outcome and the end of the first.
    if (isRunning()) refuse('正在还原另一个备份', 409);
    restore = { outcome, end: Date.now() + control.restoreTime };
    return { status: 'ok' };
  });
  guarded('GET', status, () => {
    // A lost restore is answered with null from the beginning, also while its time still runs,
    // just as if none had been started.
    if (!restore || restore.outcome === 'lost') return reply(200, null);
    if (isRunning()) return { state: 'running', message: '' };
    return restore.outcome === 'success'
      ? { state: 'success', message: '' }
      : { state: 'failed', message: '备份文件校验失败，数据未改动' };
  });
  return control;
}

/**
 * Lines at the front are written more often, so the position decides how frequent a message is;
 * see the squaring in logOf.
 */
const LINES = [
  '[INFO] 读取数据源：销售订单',
  '[DEBUG] select count(*) from orders where updated_at > ?',
  '[INFO] 写入 2000 行',
  '[WARN] 3 行的日期为空，已跳过',
  '[INFO] 完成批次',
  '[ERROR] 连接超时，10 秒后重试',
];

function logOf(start: number, count: number): string {
  const next = repeatable(count);
  return Array.from({ length: count }, (_, place) => {
    // The first 23 characters reach to the milliseconds and leave off the Z.
    const time = new Date(start + place * 80).toISOString().replace('T', ' ').slice(0, 23);
    // Squaring a number below 1 pulls it towards 0 and so favours the first lines. With six lines,
    // 0.4 gives 0.96 and thus the first, while the last needs a number above about 0.913.
    return `${time} ${LINES[Math.floor(next() ** 2 * LINES.length)]} #${place + 1}`;
  }).join('\n');
}
