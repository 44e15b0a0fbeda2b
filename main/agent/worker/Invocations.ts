import path from 'node:path';
import type { AutomationTask } from '../../../bridge/records';
import { HEARTBEAT_INTERVAL_MS, MAX_CONCURRENT_INVOCATIONS } from '../../limits';
import type { UserFiles } from '../../platform/UserFiles';
import type { AutomationScheduler } from '../automation/AutomationScheduler';
import type { LocalExecutionContext, LocalTool, LocalToolInvocation, Log } from '../contracts';
import { cutText } from '../cutText';
import { joinRuns } from '../joinRuns';
import { decideLocalToolAccess, needsUserConsent, normalizeAutomationAccessMode } from '../policy/access';
import { resolveWritePath } from '../policy/paths';
import { sanitizeLocalToolText } from '../policy/redaction';
import { sha256 } from '../sha256';
import { buildToolMap, type ServerBridge } from '../tools';
import type { Workspaces } from '../workspace/Workspaces';
import type { AskedCall, Confirmations } from './Confirmations';
import { type DeviceApi, type DeviceSession, failure, invocationPath, SHORT_CALL_TIMEOUT_MS } from './DeviceApi';
import type { InvocationRecords } from './InvocationRecords';
import { parseInvocation, wantsCancellation } from './invocation';
import type { LocalArtifacts } from './LocalArtifacts';
import type { InboxRecord, ResultOutbox, ToolOutcome } from './ResultOutbox';
import type { runTool, ToolCall } from './runTool';
import type { ToolResult } from './toolResult';

export interface InvocationsOptions {
  api: DeviceApi;
  outbox: ResultOutbox;
  inboxStore: InvocationRecords<InboxRecord>;
  confirmations: Confirmations;
  artifacts: LocalArtifacts;
  workspaces: Workspaces;
  files: UserFiles;
  tasks: Pick<AutomationScheduler, 'findTask' | 'asOwnWork'>;
  createBridge: (session: DeviceSession) => ServerBridge;
  pythonHomes: string[];
  userDataDir: string;
  runTool: typeof runTool;
  say: (text: string) => string;
  log: Log;
  /** Work is left that only another look at the server's list can take up. */
  onLeftOver: () => void;
}

interface ActiveInvocation {
  controller: AbortController;
  /** This device may have lost the right to report the invocation: its lease, its connection or its login ended. */
  uncertain: boolean;
  /** A question that nobody answers must not hold up the other conversations: it takes no place. */
  waitsForUser: boolean;
  settled: Promise<void>;
}

/** One claimed invocation on its way. */
interface Run {
  invocation: LocalToolInvocation;
  session: DeviceSession;
  entry: ActiveInvocation;
}

const LONGEST_ERROR = 4000;
const LONGEST_MEMORY_MS = 7 * 24 * 3600 * 1000;

const STALE_LEASES: ReadonlySet<unknown> = new Set([
  'STALE_DEVICE_SESSION',
  'STALE_CONNECTION_EPOCH',
  'STALE_WORKER',
  'STALE_FENCING_TOKEN',
  'STALE_INVOCATION_CONNECTION',
  'STALE_INVOCATION_WORKER',
]);

const CANCELLED: ToolOutcome = {
  action: 'cancelled',
  payload: { error_code: 'LOCAL_TOOL_CANCELLED', error_message: '服务端已取消本地工具调用' },
};

const INTERRUPTED: ToolOutcome = {
  action: 'failed',
  payload: { error_code: 'LOCAL_TOOL_INTERRUPTED', error_message: '本地工具执行中断，结果未知' },
};

/** Brings the server's list of pending invocations and this device's work together, and runs each invocation once. */
export class Invocations {
  /** Compares with the server's list and starts what is new. Fails when the list can't be read. */
  readonly reconcilePending = joinRuns(() => this.doReconcilePending());
  private readonly queued = new Map<string, LocalToolInvocation>();
  private readonly active = new Map<string, ActiveInvocation>();
  /** Conversations of automation runs of which the server knows that they work on this device. */
  private readonly announced = new Set<string>();

  constructor(private readonly options: InvocationsOptions) {}

  /** Whether this device has to do with an invocation of the connected server. */
  isInFlight(invocationId: string): boolean {
    const { api, outbox } = this.options;
    const serverId = api.connection?.session.serverId ?? '';
    return this.queued.has(invocationId) || this.active.has(invocationId) || outbox.has(serverId, invocationId);
  }

  /** A new connection or another identity: the claims of the earlier one no longer hold. */
  abortActiveAsUncertain(): void {
    for (const entry of this.active.values()) abort(entry, true);
  }

  /** Forgets the queue and ends what runs; settles when everything has ended. */
  async abandon(): Promise<void> {
    this.queued.clear();
    this.abortActiveAsUncertain();
    await Promise.all([...this.active.values()].map(({ settled }) => settled));
  }

  private async doReconcilePending(): Promise<void> {
    const { api, outbox } = this.options;
    const { connection } = api;
    if (!connection) return;
    this.reportInterrupted(connection.session);
    await outbox.flushOutbox();
    const answer = await api.call(connection.session, 'local-tool-invocations/pending/', { method: 'GET' });
    if (!answer.ok || !Array.isArray(answer.body)) throw failure(answer, '待处理调用对账失败');
    // The list may be that of another server by now.
    if (api.connection !== connection) return;
    const pending = answer.body.flatMap((item) => parseInvocation(item) ?? []);
    for (const invocation of pending) {
      if (wantsCancellation(invocation)) await this.handleCancellation(invocation, connection.session);
      else if (!this.isInFlight(invocation.id)) this.queued.set(invocation.id, invocation);
      if (api.connection !== connection) return;
    }
    this.pruneInbox(connection.session, new Set(pending.map(({ id }) => id)));
    this.drainQueue();
  }

  /** A tool that had started when the host ended must not run again: nobody knows what it has done. */
  private reportInterrupted(session: DeviceSession): void {
    for (const [id, record] of this.inboxOf(session)) {
      if (!record.started || record.outcome || this.isInFlight(id)) continue;
      this.options.outbox.persistOutbox(session, { id, fencing_token: record.fencing_token }, INTERRUPTED);
    }
  }

  /** What the server lists no more is settled. What an earlier login claimed may only be hidden from this one. */
  private pruneInbox(session: DeviceSession, pending: ReadonlySet<string>): void {
    for (const [id, { login, claimed_at }] of this.inboxOf(session)) {
      if (pending.has(id) || this.isInFlight(id)) continue;
      const isOwn = login === sha256(session.token);
      if (isOwn || Date.now() - Date.parse(claimed_at) > LONGEST_MEMORY_MS)
        this.options.inboxStore.delete(session.serverId, id);
    }
  }

  private inboxOf(session: DeviceSession): [string, InboxRecord][] {
    return this.options.inboxStore.of(session.serverId).filter(([, { device_id }]) => device_id === session.deviceId);
  }

  private drainQueue(): void {
    const { connection } = this.options.api;
    if (!connection) return;
    for (const [id, invocation] of this.queued) {
      const running = [...this.active.values()].filter(({ waitsForUser }) => !waitsForUser);
      if (running.length >= MAX_CONCURRENT_INVOCATIONS) return;
      this.queued.delete(id);
      const entry: ActiveInvocation = {
        controller: new AbortController(),
        uncertain: false,
        waitsForUser: false,
        settled: Promise.resolve(),
      };
      this.active.set(id, entry);
      entry.settled = this.processInvocation(invocation, connection.session, entry)
        .catch((error) => this.warn(`调用处理失败 id=${id}: `, error))
        .finally(() => this.drainQueue());
    }
  }

  /** From the claim to the stored outcome. Without an outcome the invocation is left for another look at the list. */
  private async processInvocation(
    invocation: LocalToolInvocation,
    session: DeviceSession,
    entry: ActiveInvocation,
  ): Promise<void> {
    const { outbox, inboxStore, onLeftOver } = this.options;
    const { id } = invocation;
    let heartbeats: NodeJS.Timeout | undefined;
    let isSettled = false;
    try {
      const earlier = this.earlierOutcome(id, session);
      const claimed = await this.claimInvocation(invocation, session, !earlier && this.needsConfirmation(invocation));
      if (!claimed) return;
      if (!earlier) inboxStore.keep(id, inboxRecord(session, claimed, false));
      heartbeats = setInterval(() => void this.heartbeatInvocation(claimed, session, entry), HEARTBEAT_INTERVAL_MS);
      const outcome = earlier ?? (await this.runClaimed({ invocation: claimed, session, entry }));
      if (!outcome) return;
      outbox.persistOutbox(session, claimed, outcome);
      isSettled = true;
    } finally {
      clearInterval(heartbeats);
      this.active.delete(id);
      if (!isSettled) onLeftOver();
    }
    await outbox.flushOutbox();
  }

  /** What became of an invocation that the server gives out once more: its outcome did not count under the last claim. */
  private earlierOutcome(id: string, session: DeviceSession): ToolOutcome | undefined {
    const record = this.options.inboxStore.get(session.serverId, id);
    return record?.outcome ?? (record?.started ? INTERRUPTED : undefined);
  }

  private needsConfirmation(invocation: LocalToolInvocation): boolean {
    if (invocation.requires_confirmation !== undefined) return invocation.requires_confirmation;
    if (invocation.automation_task_id) return false;
    return needsUserConsent(invocation.tool_name, { mode: this.conversationMode(invocation) });
  }

  private conversationMode({ local_access_mode, conversation_id }: LocalToolInvocation): unknown {
    return local_access_mode ?? this.options.workspaces.getConversationAccessMode(conversation_id ?? '');
  }

  private async claimInvocation(
    invocation: LocalToolInvocation,
    session: DeviceSession,
    awaitingConfirmation: boolean,
  ): Promise<LocalToolInvocation | undefined> {
    const body = { awaiting_confirmation: awaitingConfirmation };
    const answer = await this.options.api.call(session, invocationPath(invocation.id, 'claim'), { body });
    if (answer.status === 409) return undefined;
    const claimed = parseInvocation(answer.body);
    if (!answer.ok || claimed?.id !== invocation.id) throw failure(answer, '调用领取失败');
    return { ...claimed, requires_confirmation: claimed.requires_confirmation ?? invocation.requires_confirmation };
  }

  /** The outcome of a claimed invocation; none when it never started and may be claimed again. */
  private async runClaimed(run: Run): Promise<ToolOutcome | undefined> {
    const { session, entry } = run;
    const { signal } = entry.controller;
    let context: LocalExecutionContext | undefined;
    let isStarted = false;
    const stopped = () => (entry.uncertain ? (isStarted ? INTERRUPTED : undefined) : CANCELLED);
    try {
      const invocation = await this.loadClaimedInvocation(run);
      const taskId = invocation.automation_task_id;
      const task = taskId ? await this.options.tasks.findTask(taskId) : undefined;
      if (signal.aborted || wantsCancellation(invocation)) return stopped();
      if (taskId && !task) throw new Error(`未找到自动化任务本地快照: ${taskId}`);
      context = await this.buildExecutionContext(invocation, task);
      const server = this.options.createBridge(session);
      server.conversationId = context.conversation_id;
      const tool = buildToolMap(context, server, this.options.pythonHomes).get(invocation.tool_name);
      const refusal = await this.findRefusal({ invocation, tool, context }, run);
      if (signal.aborted) return stopped();
      if (refusal) return refusal;
      if (!tool) throw new Error(`未知的本地工具: ${invocation.tool_name}`);
      if (task) this.announceConversation(server, task);
      this.options.inboxStore.set(invocation.id, inboxRecord(session, run.invocation, true));
      isStarted = true;
      void this.reportProgress(run, sanitizeLocalToolText(`正在执行 ${tool.label}`, context));
      const call: ToolCall = {
        id: invocation.id,
        toolName: tool.name,
        input: invocation.arguments ?? {},
        context,
        server: { url: server.serverUrl, token: server.token, deviceName: server.deviceName },
        pythonHomes: this.options.pythonHomes,
        outputFolder: path.join(this.options.userDataDir, 'local-tool-artifacts'),
      };
      const work = () => this.options.runTool(call, signal);
      const result = await (task && tool.runsCode
        ? this.options.tasks.asOwnWork(task, invocation.run_id || invocation.id, work)
        : work());
      if (signal.aborted) return stopped();
      return this.succeeded(run, result);
    } catch (error) {
      if (signal.aborted) return stopped();
      const message = this.options.say(cutText(sanitizeLocalToolText(error, context), LONGEST_ERROR));
      return { action: 'failed', payload: { error_code: 'LOCAL_TOOL_FAILED', error_message: message } };
    }
  }

  /** The server made the conversation of an automation run; it learns here on which device the run works. */
  private announceConversation(server: ServerBridge, { agent, llm_model, digital_employee }: AutomationTask): void {
    const { conversationId } = server;
    if (!conversationId || this.announced.has(conversationId)) return;
    this.announced.add(conversationId);
    void server.preCreateSession(conversationId, {
      agentId: agent,
      llmModelId: llm_model,
      digitalEmployeeId: digital_employee,
    });
  }

  private succeeded({ invocation, session }: Run, result: ToolResult): ToolOutcome {
    const payload = this.options.artifacts.prepareSuccessPayload(session, invocation, result);
    return { action: 'completed', payload };
  }

  /** Why the tool may not run: the user said no, or the access policy does not open it. */
  private async findRefusal(
    { invocation, tool, context }: Omit<AskedCall, 'tool'> & { tool?: LocalTool; context: LocalExecutionContext },
    { session, entry }: Run,
  ): Promise<ToolOutcome | undefined> {
    if (this.needsConfirmation(invocation)) {
      if (!tool) return undefined; // it fails, whatever the user says
      entry.waitsForUser = true;
      this.drainQueue();
      const { signal } = entry.controller;
      const replaces = await this.findReplaced(tool, invocation, context);
      const agreed = await this.options.confirmations.requestConfirmation(
        { invocation, tool, context, replaces },
        session,
        signal,
      );
      entry.waitsForUser = false;
      return agreed ? undefined : rejected('LOCAL_TOOL_REJECTED', this.options.say('用户未同意本次本地工具调用'));
    }
    if (invocation.requires_confirmation === false) return undefined;
    const mode = context.local_access_mode ?? this.conversationMode(invocation);
    const decision = decideLocalToolAccess(invocation.tool_name, { mode });
    return decision.allowed ? undefined : rejected('LOCAL_TOOL_NOT_ALLOWED', decision.reason);
  }

  /** The user's file that stands where the tool would write. A place that can't be looked at fails when the tool runs. */
  private async findReplaced(
    tool: LocalTool,
    { arguments: input }: LocalToolInvocation,
    context: LocalExecutionContext,
  ): Promise<AskedCall['replaces']> {
    if (!tool.replacesFile) return undefined;
    const { files } = this.options;
    try {
      const target = await resolveWritePath(context, String(input?.path), files);
      const { kind, size, mtime } = await files.stat(target);
      return kind === 'file' ? { name: path.basename(target), size, mtime } : undefined;
    } catch {
      return undefined;
    }
  }

  private async loadClaimedInvocation({ invocation, session, entry }: Run): Promise<LocalToolInvocation> {
    if (invocation.problem) throw new Error(invocation.problem);
    if (invocation.arguments) return invocation;
    const loading = this.options.api.call(session, invocationPath(invocation.id), { method: 'GET' });
    const answer = await loading.catch((error) => {
      abort(entry, true); // a lost network is no outcome: the invocation is claimed again
      throw error;
    });
    if (!answer.ok) throw failure(answer, '调用参数读取失败');
    const loaded = parseInvocation(answer.body);
    if (!loaded?.arguments) throw new Error(loaded?.problem ?? '服务端未返回已领取调用的工具参数');
    return { ...invocation, arguments: loaded.arguments };
  }

  private async buildExecutionContext(
    invocation: LocalToolInvocation,
    task?: AutomationTask,
  ): Promise<LocalExecutionContext> {
    const { workspaces } = this.options;
    const { conversation_id: conversationId = '', run_id: runId } = invocation;
    if (!task) return workspaces.getToolContext(conversationId);
    const taskId = String(task.id);
    // A fixed start time, so that all calls of one run write into one folder.
    const root = await workspaces.getAutomationTaskRoot(taskId);
    const context = await workspaces.createAutomationRunContext(
      taskId,
      conversationId,
      root,
      runId || undefined,
      new Date(0),
    );
    return { ...context, local_access_mode: normalizeAutomationAccessMode(task.access_mode) };
  }

  /** Renews the lease. While the stream is down there is no connection to renew it under. */
  private async heartbeatInvocation(
    invocation: LocalToolInvocation,
    session: DeviceSession,
    entry: ActiveInvocation,
  ): Promise<void> {
    const { api } = this.options;
    if (!api.connection) return;
    try {
      const body = { fencing_token: invocation.fencing_token };
      const path = invocationPath(invocation.id, 'heartbeat');
      const answer = await api.call(session, path, { body, timeout: SHORT_CALL_TIMEOUT_MS });
      if (answer.ok) {
        if (wantsCancellation(answer.fields)) abort(entry, false);
        return;
      }
      if (answer.status === 401 || STALE_LEASES.has(answer.fields.error_code)) abort(entry, true);
      throw failure(answer, '续租被拒绝');
    } catch {
      this.options.log.warn(`[LocalToolWorker] 调用续租失败 id=${invocation.id}`);
    }
  }

  private async reportProgress({ invocation, session }: Run, progress: string): Promise<void> {
    await this.postProgress(invocation, session, progress).catch((error) => this.warn('', error));
  }

  private async postProgress(invocation: LocalToolInvocation, session: DeviceSession, progress: string): Promise<void> {
    const body = { fencing_token: invocation.fencing_token, progress };
    const path = invocationPath(invocation.id, 'progress');
    const answer = await this.options.api.call(session, path, { body, timeout: SHORT_CALL_TIMEOUT_MS });
    if (!answer.ok) throw new Error(`调用进度上报失败 (HTTP ${answer.status})`);
  }

  private async handleCancellation(invocation: LocalToolInvocation, session: DeviceSession): Promise<void> {
    const { outbox, inboxStore } = this.options;
    const { id } = invocation;
    this.queued.delete(id);
    const entry = this.active.get(id);
    if (entry) return abort(entry, false);
    const fencing_token = invocation.fencing_token ?? inboxStore.get(session.serverId, id)?.fencing_token;
    if (!outbox.has(session.serverId, id)) outbox.persistOutbox(session, { id, fencing_token }, CANCELLED);
    await outbox.flushOutbox();
  }

  private warn(what: string, error: unknown): void {
    this.options.log.warn(`[LocalToolWorker] ${what}${sanitizeLocalToolText(error)}`);
  }
}

/** The first reason for which an invocation ends is the one that counts. */
function abort(entry: ActiveInvocation, uncertain: boolean): void {
  if (entry.controller.signal.aborted) return;
  entry.uncertain = uncertain;
  entry.controller.abort();
}

function rejected(code: string, message: string): ToolOutcome {
  return { action: 'rejected', payload: { error_code: code, error_message: message } };
}

function inboxRecord(session: DeviceSession, invocation: LocalToolInvocation, started: boolean): InboxRecord {
  return {
    server_id: session.serverId,
    device_id: session.deviceId,
    login: sha256(session.token),
    claimed_at: new Date().toISOString(),
    fencing_token: invocation.fencing_token,
    started,
  };
}
