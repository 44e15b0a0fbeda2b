/*
 * Serves agent chats over event streams: a message begins a run, a script plays it in the
 * background, and the client rejoins, resumes or cancels it by further requests. send() stores the
 * message, registers the run and starts play(), whose stage lets the script reach a device or the
 * user. When the user is needed, ask() leaves an entry in one of two shared maps and waits; a
 * decision route settles it, and a resume request lets the run go on. Pace and write are read from
 * the returned control at each use, so they can be replaced while runs are playing.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { isRecord, listOf } from '../../renderer/kernel/records';
import { AgentRun, type RunHost } from '../agent/AgentRun';
import { writeCode } from '../agent/editors';
import { figuresFor } from '../agent/figures';
import { revisePlan } from '../agent/planScript';
import type { Frame, SampleConversation } from '../agent/records';
import { chooseScript, withLimit } from '../agent/scripts';
import type { DeviceResult, Stage } from '../agent/stage';
import { RefusedRequest, reply, type SampleRequest } from '../http';
import type { SampleServer } from '../server';
import type { EventStream } from '../streams';
import type { ToolCall } from './localTools';

/** The beginning of the message; in languages with spaces up to the end of a word. */
const titleFrom = (message: string) =>
  /^[^\p{Script=Han}]{25,}/u.test(message)
    ? message.replace(/^(?=.{41})(.{20,40})\s.*$/s, '$1…')
    : message.replace(/^(.{24}).+$/su, '$1…');

/** For how many frames a run waits for a client: one whose user has just logged in offers its tools a moment later. */
const CONNECTING_FRAMES = 40;

/**
 * One open question or tool call, kept under the id that the client sends back. It stays in its
 * map after the decision, so that a second decision meets the settled status and the stage can
 * still read the answers.
 */
interface WaitingItem {
  event: Record<string, unknown>;
  run: AgentRun;
  /** "pending" until somebody decides or the time runs out. */
  status: string;
  answers?: Stage['answers'];
  decide(status: string): void;
}

export interface AgentChatControl {
  runs: Map<string, AgentRun>;
  /** Milliseconds between two frames; 0 plays a run at once. */
  pace: number;
  /** How one frame goes out. Replace it to cut or disturb the wire. */
  write(stream: EventStream, frame: Frame): void;
}

/** Sends a frame byte by byte, with everything around it that a reader has to leave out. */
export function writeTortured(stream: EventStream, frame: Frame): void {
  const good = `event: ${frame.type}\nid: ${frame.event_id}\ndata: ${JSON.stringify(frame)}\ndata: {"type":"error"}\n\n`;
  const late = frame.type === 'done' ? 'data: {"type":"agent_chunk","kind":"text","content":"zu spät"}\n\n' : '';
  const bytes = Buffer.from(`: 注释\n\ndata: {"type":"agent_chunk","content"\n\n\n\n${good}${late}`);
  // Single bytes also split UTF-8 characters, so a reader has to keep an unfinished character
  // until its next byte comes.
  for (const byte of bytes) stream.write(Uint8Array.of(byte));
}

/** The chat streams: an agent's run, who listens to it, and what it waits for. */
export function agentChatRoutes(server: SampleServer): AgentChatControl {
  const approvals = new Map<string, WaitingItem>();
  const interactions = new Map<string, WaitingItem>();
  const control: AgentChatControl = {
    runs: new Map(),
    pace: 120,
    write: (stream, frame) => stream.send(frame),
  };
  const host: RunHost = {
    get pace() {
      return control.pace;
    },
    write: (stream, frame) => control.write(stream, frame),
    changed: (run) =>
      server.areas.userEvents.publish(run.conversation.owner, {
        type: 'run_status',
        conversation_id: run.conversation.id,
        run_id: run.id,
        status: run.status,
      }),
  };

  // Waits for a client of the account, hands it the call and turns its last action into a result.
  // An absent client or a failed call comes back as a result with status "error", not as an
  // exception, so the script can carry on.
  const runOnDevice = async (
    run: AgentRun,
    call: Pick<ToolCall, 'tool_name' | 'arguments' | 'isFromAfar'>,
  ): Promise<DeviceResult> => {
    const { devices, call: start, cancel } = server.areas.localTools;
    const accountId = run.conversation.owner;
    const isOnline = () => [...devices.values()].some((device) => device.accountId === accountId && device.stream);
    // At the usual pace this is 40 × 120 = 4800 ms from now. At pace 0 the time is already over,
    // so an account without a client gets its error at once.
    const latest = Date.now() + CONNECTING_FRAMES * control.pace;
    while (!isOnline() && Date.now() < latest && !run.signal.aborted) await wait(100);
    if (!isOnline()) return { status: 'error', error_message: '没有在线的客户端设备，本地工具无法执行' };
    const invocation = start({
      ...call,
      conversation_id: run.conversation.id,
      run_id: run.id,
      local_access_mode: run.conversation.authorization.mode, // by which the device decides whether to ask
      expires_at: new Date(Date.now() + 5 * 60_000).toISOString(),
      accountId,
    });
    run.signal.addEventListener('abort', () => cancel(invocation.id), { once: true });
    const { action, payload } = await invocation.finished;
    // Whatever is not "completed" counts as a failure; without an error_message the name of the
    // action becomes the message.
    if (action !== 'completed') return { status: 'error', error_message: String(payload.error_message ?? action) };
    const { result, artifact } = payload as { result: unknown; artifact?: DeviceResult['artifact'] };
    return {
      status: 'success',
      tool_output: typeof result === 'string' ? result : JSON.stringify(result),
      ...(artifact ? { artifact } : {}),
    };
  };

  /** Puts a question or a tool call before the user, ends the answer so far, and waits for the decision. */
  const ask = async (run: AgentRun, event: Record<string, unknown> & { type: string }, limitMs = 30 * 60_000) => {
    const isApproval = event.type === 'confirmation_required';
    const id = String(isApproval ? event.approval_id : event.interaction_id);
    const list = isApproval ? approvals : interactions;
    const kind = isApproval ? 'approval' : String(event.kind);
    const told = { conversation_id: run.conversation.id, run_id: run.id, interaction_id: id, kind };
    const publish = (type: string) => server.areas.userEvents.publish(run.conversation.owner, { type, ...told });
    // The entry must stand before the event goes out, because a client may decide as soon as it
    // sees the event. The executor runs at once and its resolve becomes decide(), so the route
    // settles this promise directly.
    const decision = new Promise<string>((resolve) => {
      list.set(id, { event, run, status: 'pending', decide: resolve });
    });
    await run.emit(event);
    publish('interaction_pending');
    const paused = run.pause(isApproval ? { awaiting_confirmation: true } : { awaiting_user_interaction: true });
    // Until the await further down, a rejection would have no handler and count as unhandled. The
    // empty catch prevents that, and the later await still throws.
    paused.catch(() => {});
    const status = await withLimit(decision, limitMs, run.signal);
    const item = list.get(id);
    // After a timeout decide() has not run, so the status is written here; a late decision then
    // gets 409.
    if (item) item.status = status;
    publish('interaction_resolved');
    // Then no client asks for the rest.
    if (status === 'expired') run.resume();
    if (status === 'cancelled') run.cancel();
    // A decision alone does not continue the run. Unless it expired or was cancelled, this waits
    // for the client's resume request, which brings a new stream.
    await paused;
    return status;
  };

  const play = async (run: AgentRun, scene: Omit<Stage, 'runOnDevice' | 'ask' | 'answers'>, isFromAfar: boolean) => {
    const stage: Stage = {
      ...scene,
      runOnDevice: (tool_name, input) => runOnDevice(run, { tool_name, arguments: input, isFromAfar }),
      ask: async (event, limitMs) => {
        const status = await ask(run, event, limitMs);
        // The promise gives only the status, so the answers are fetched from the entry afterwards.
        // An event without an entry among the interactions gives {}.
        stage.answers = interactions.get(String(event.interaction_id))?.answers ?? {};
        return status;
      },
      answers: {},
    };
    try {
      const { plan } = run.conversation;
      await (plan ? revisePlan(run, stage, plan) : chooseScript(scene)(run, stage));
    } catch (error) {
      if (run.signal.aborted) return;
      // A RefusedRequest shows its own message to the user; other errors go to the console, and
      // the user gets a general sentence. The error frame goes out before the run ends, so that
      // listeners learn the reason first.
      const isRefused = error instanceof RefusedRequest;
      if (!isRefused) console.error('[SampleServer] agent run:', error);
      await run.emit({ type: 'error', message: isRefused ? error.message : '服务器处理出错', error_code: 'FAILED' });
      await run.end('failed');
    }
  };

  /** An agent searches the bases that it was given, others those that the user has chosen, or may use at all. */
  const searchFor = (request: SampleRequest, { digital_employee_info: employee, agent }: SampleConversation) => {
    const { collections, knowledge, usableBases } = server.areas.agentCatalog;
    // The catalog's entry comes first, so changes made to an employee since the conversation began
    // count. The conversation's own record serves when the catalog has none.
    const present = collections.get('digital-employees')?.get(String(employee?.id)) ?? employee ?? agent;
    const idsOf = (bases: unknown) => listOf(bases).map((base) => String(isRecord(base) ? base.id : base));
    const usable = usableBases(request);
    const chosen = [
      ...idsOf(present?.knowledge_bases),
      ...idsOf(request.body.knowledge_base_ids).filter((id) => usable.includes(id)),
    ];
    // With nothing chosen the search covers all usable bases and isChosen is false. Requested ids
    // of which none is usable therefore act like no choice.
    return (question: string) => {
      return { found: knowledge.search(chosen.length ? chosen : usable, question), isChosen: chosen.length > 0 };
    };
  };

  // Begins a run for a message and returns before the run has finished. An empty message is
  // refused before anything is created, so a refusal leaves no conversation behind.
  const send = (request: SampleRequest, owner: number, conversation: SampleConversation | undefined = undefined) => {
    const { body, events } = request;
    const message = String(body.message ?? '').trim();
    if (!message) return reply(400, { error: '消息不能为空' });
    const { create, selection } = server.areas.agentService;
    const place = conversation ?? create(owner, titleFrom(message), body);
    if (!place.messages.length && !place.plan) place.title = titleFrom(message); // a file has begun it, and given it its name
    place.agent = server.areas.serverConsole.agents.find(({ id }) => id === String(body.agent_id)) ?? place.agent;
    if (body.llm_model_id) place.llm_model = String(body.llm_model_id);
    // Counts on runs staying in the map: with three known, the next is r-4 and its message u-4.
    // Removing runs would make ids repeat.
    const number = control.runs.size + 1;
    // The highest turn plus one, not the count, because turns can be deleted: 1 and 3 give 4, and
    // an empty conversation gives 1.
    const turn = Math.max(0, ...place.messages.map((entry) => entry.turn_id)) + 1;
    place.messages.push({
      id: `u-${number}`,
      role: 'user',
      content: message,
      content_type: 'text',
      created_at: new Date().toISOString(),
      turn_id: turn,
      metadata: selection(request),
    });
    const run = new AgentRun(`r-${number}`, number, place, turn, host);
    control.runs.set(run.id, run);
    // The run is registered and has its first listener before play() starts, so the opening frames
    // find somebody.
    run.attach(events());
    host.changed(run);
    const scopeContext = (body.scope_context ?? {}) as Record<string, unknown>;
    const scope = String(body.scope ?? '');
    const contextCode = String(body.context_code ?? '');
    const { account } = request;
    const form = server.areas.forms.find;
    const resources = body.resources as Stage['resources'];
    const scene = { message, scope, scopeContext, resources, contextCode, account, form };
    const known = { figures: figuresFor(server, request), passages: searchFor(request, place) };
    // Not awaited, since the script may wait for the user for a long time; play() handles the
    // script's errors itself. writeCode is passed as a function, so its work is done only if the
    // script calls it.
    void play(run, { ...scene, ...known, writeCode: () => writeCode(server, request) }, request.isFromAfar);
  };

  server.post('/api/agents/chat/stream/', (request) => {
    const { body, account } = request;
    const conversation = server.areas.agentService.conversations.get(String(body.conversation_id));
    const employee = conversation?.digital_employee_info?.id ?? body.digital_employee_id ?? body.agent_id;
    if (!server.areas.permissions.mayUse(request, 'digital_employee', employee)) {
      return reply(403, { error: '没有操作权限' });
    }
    if (!body.conversation_id) return send(request, account.id);
    return conversation?.owner === account.id
      ? send(request, account.id, conversation)
      : reply(404, { error: '会话不存在' });
  });

  server.post(
    '/api/agents/embed/chat/stream/',
    (request) => {
      const access = server.areas.agentService.embedAccess(request);
      if (!access) return reply(401, { error: '访问凭证无效或已过期' });
      // Has to happen before send(): create() stores the visitor in a new conversation, and the
      // next message finds that conversation by it.
      Object.assign(request.body, { agent_id: access.employeeId, visitor: access.visitor });
      // Visitors learn what the account may see under which the employee works.
      const account = server.areas.accounts.everybody.find(({ id }) => id === access.owner);
      if (!account) return reply(401, { error: '访问凭证无效或已过期' });
      // The request goes on under the owning account. conversation() gives the visitor's earlier
      // conversation or undefined, and with undefined send() begins a new one.
      return send(
        { ...request, account, organisationId: account.organisations[0] ?? 1 },
        access.owner,
        access.conversation(),
      );
    },
    { open: true },
  );

  server.post('/api/agents/chat/resume/', ({ body, account, events }) => {
    const run = [...control.runs.values()].findLast(
      ({ conversation, status }) => conversation.id === String(body.conversation_id) && status === 'waiting',
    );
    // Without a run the left side is undefined and equals no account id, so one test covers a
    // missing run and another user's.
    if (run?.conversation.owner !== account.id) return reply(404, { error: 'Run 不存在' });
    run.resume(events());
  });

  server.get('/api/agents/chat/subscribe/', ({ query, account, events }) => {
    const run = control.runs.get(query.run_id ?? '');
    if (run?.conversation.owner !== account.id) return reply(404, { error: 'Run 不存在' });
    // Without last_event_id the count of frames so far is the starting point, so old frames are
    // not asked for again.
    run.attach(events(), Number(query.last_event_id ?? run.frames.length));
  });

  server.post('/api/agents/chat/cancel/', ({ body, account }) => {
    for (const run of control.runs.values()) {
      // With a run_id this means one run, otherwise the conversation's runs whatever their status.
      // Runs of other accounts are passed over silently.
      const isMeant = body.run_id ? run.id === body.run_id : run.conversation.id === String(body.conversation_id);
      if (isMeant && run.conversation.owner === account.id) run.cancel();
    }
    return {};
  });

  const waitingIn = (list: Map<string, WaitingItem>, { params, account }: SampleRequest) =>
    [...list.values()].filter(
      ({ run, status }) =>
        status === 'pending' && run.conversation.id === params.id && run.conversation.owner === account.id,
    );
  server.get('/api/agents/conversations/:id/tool-approvals/', (request) =>
    waitingIn(approvals, request).map(({ event: { type: _type, tool_input, ...record } }) => ({
      ...record,
      arguments_preview: tool_input,
    })),
  );
  server.get('/api/agents/conversations/:id/interactions/', (request) => ({
    results: waitingIn(interactions, request).map(({ event: { type: _type, ...record } }) => record),
  }));

  const decide = (list: Map<string, WaitingItem>, { params, account }: SampleRequest, status: string) => {
    const item = list.get(params.id ?? '');
    if (item?.run.conversation.owner !== account.id) return reply(404, { error: '请求不存在' });
    if (item.status !== 'pending') return reply(409, { status: item.status });
    // Changes in the same step as the check above, before the waiting ask() continues, so of two
    // decisions only the first counts.
    item.status = status;
    item.decide(status);
    return { status };
  };
  server.post('/api/agents/tool-approvals/:id/decision/', (request) => {
    const { decision, grant_for_conversation } = request.body;
    if (decision !== 'approved' && decision !== 'rejected') return reply(400, { error: '决定无效' });
    const item = approvals.get(request.params.id ?? '');
    if (grant_for_conversation && item)
      server.areas.agentService.grant(item.run.conversation.id, String(item.event.tool_name));
    return decide(approvals, request, decision);
  });
  server.post('/api/agents/interactions/:id/respond/', (request) => {
    const item = interactions.get(request.params.id ?? '');
    // Answers to an older version of the question are refused while it is open. An entry already
    // decided skips this test and gets its 409 from decide().
    if (item?.status === 'pending' && request.body.version !== item.event.version) {
      return reply(409, { status: 'pending', error: '问题已更新，请重新回答' });
    }
    if (item) item.answers = request.body.answers as Stage['answers'];
    return decide(interactions, request, String(request.body.action));
  });

  return control;
}
