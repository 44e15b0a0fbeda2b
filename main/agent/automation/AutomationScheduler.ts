import { randomUUID } from 'node:crypto';
import path from 'node:path';
import type { AutomationRunSummary, AutomationStatus, AutomationTask } from '../../../bridge/records';
import { refusal } from '../../host/texts';
import { SYNC_INTERVAL_MS } from '../../limits';
import type { FoundFile, UserFiles } from '../../platform/UserFiles';
import { type Job, runAt } from '../clock';
import type {
  ActiveServerSource,
  DeviceIdSource,
  DeviceNameSource,
  HttpFetch,
  KeyValueStore,
  Log,
  Notify,
  UserTokenSource,
} from '../contracts';
import { joinRuns } from '../joinRuns';
import { agentAddress, currentLogin, userHeaders } from '../login';
import { normalizeAutomationAccessMode } from '../policy/access';
import type { ProcessedFiles } from '../records/ProcessedFiles';
import { sha256 } from '../sha256';
import { fileMark, OwnWork, startlessKey, type WatchedFolder } from './OwnWork';
import { filePatterns, scanFiles } from './scanFiles';
import { startRepeating } from './schedule';
import { type EventFile, type TriggerOutbox, taskKey } from './TriggerOutbox';

export type TriggerType = 'schedule' | 'manual';

export interface AutomationSchedulerOptions {
  servers: ActiveServerSource;
  secrets: UserTokenSource & DeviceIdSource;
  settings: DeviceNameSource;
  /** The folder in which a task works; fails when its selected folder is gone. */
  getTaskRoot(taskId: string): Promise<string>;
  outbox: TriggerOutbox;
  processed: ProcessedFiles;
  /** Remembers the commands that run in watched folders. */
  commands: KeyValueStore;
  files: UserFiles;
  clientVersion: string;
  fetch: HttpFetch;
  notify: Notify;
  log: Log;
}

interface DeviceSync {
  tasks?: AutomationTask[];
  server_time?: string;
  session?: { absolute_expires_at?: string };
}

const REQUEST_TIMEOUT_MS = 15_000;
const LOGIN_CHECK_MS = 2000;
/** Every so many syncs the whole list is read again, in case a change was missed. */
const FULL_SYNC_EVERY = 10;
const EXPIRY_WARNING_MS = 3 * 24 * 3600 * 1000;
/** A file that changed a moment ago may still be written. */
const SETTLE_MS = 5000;

/** Keeps the automation tasks that run on this device, and starts their runs at their times or when files arrive. */
export class AutomationScheduler {
  private running = false;
  private readonly tasks = new Map<string, AutomationTask>();
  private readonly jobs = new Map<string, Job & { schedule: string }>();
  private readonly firedOnce = new Set<string>();
  /** Tasks whose folders are being looked through. A large folder may take longer than the time between two looks. */
  private readonly lookedThrough = new Set<string>();
  private readonly ownWork: OwnWork;
  /** Server and user to whom the tasks belong. */
  private owner = '';
  private lastSyncAt: string | null = null;
  private syncCount = 0;
  private warnedExpiry = '';
  private syncTimer: NodeJS.Timeout | undefined;
  private loginTimer: NodeJS.Timeout | undefined;
  private endListening: (() => void) | undefined;

  constructor(private readonly options: AutomationSchedulerOptions) {
    const { files, processed, commands: store } = options;
    const scan = ({ root, patterns }: WatchedFolder) => scanFiles(files, root, patterns);
    this.ownWork = new OwnWork({ store, processed, scan });
  }

  async start(): Promise<void> {
    if (this.running) return;
    this.running = true;
    const { log, outbox, servers } = this.options;
    this.syncTimer = setInterval(() => void this.sync(), SYNC_INTERVAL_MS);
    // Who has just logged in may have a task that is due before the next sync.
    this.loginTimer = setInterval(() => {
      if (this.currentOwner() !== this.owner) void this.sync();
    }, LOGIN_CHECK_MS);
    this.endListening = servers.onActiveChanged(() => void this.sync());
    const first = await this.pullTasks(true).catch((error: Error) => {
      log.warn(`[AutomationScheduler] 首次拉取失败，等待下次重试: ${error.message}`);
    });
    await outbox.flush();
    if (first) this.lookForFiles();
  }

  stop(): void {
    this.running = false;
    clearInterval(this.syncTimer);
    clearInterval(this.loginTimer);
    this.endListening?.();
    this.forgetTasks();
  }

  getTask(taskId: string | number): AutomationTask | undefined {
    return this.tasks.get(String(taskId));
  }

  listTasks(): AutomationTask[] {
    return [...this.tasks.values()];
  }

  getStatus(): AutomationStatus {
    return {
      running: this.running,
      deviceId: this.deviceId,
      deviceName: this.deviceName,
      lastSyncAt: this.lastSyncAt,
      taskCount: this.tasks.size,
    };
  }

  /** Reads this device's tasks from the server: all, or what changed since the last time. */
  async pullTasks(full: boolean): Promise<DeviceSync | undefined> {
    const { servers, secrets, fetch, clientVersion } = this.options;
    const owner = this.checkOwner();
    const login = currentLogin(servers, secrets);
    if (!login) return undefined;
    const whole = full || !this.lastSyncAt;
    const query = new URLSearchParams({
      device_id: this.deviceId,
      device_name: this.deviceName,
      os: process.platform,
      client_version: clientVersion,
      active_task_count: String(this.jobs.size),
      ...(whole ? { full: '1' } : { updated_after: this.lastSyncAt ?? '' }),
    });
    const response = await fetch(agentAddress(login, `automation/device-sync/?${query}`), {
      headers: userHeaders(login),
      timeout: REQUEST_TIMEOUT_MS,
    });
    // The pages end an expired login; until there is a new one, there is nothing to read.
    if (response.status === 401) return undefined;
    if (!response.ok) throw new Error(`同步客户端设备失败 (HTTP ${response.status})`);
    const answer = (await response.json()) as DeviceSync;
    if (this.checkOwner() !== owner) return undefined;
    this.warnOfExpiry(answer.session?.absolute_expires_at);
    this.lastSyncAt = answer.server_time || new Date().toISOString();
    this.applyTaskDiff(answer.tasks ?? [], whole);
    return answer;
  }

  applyTaskDiff(records: AutomationTask[], full: boolean): void {
    const answered = new Map(records.map((task) => [String(task.id), task]));
    for (const id of this.tasks.keys()) {
      const task = answered.get(id);
      if (task ? !this.isOurs(task) : full) this.forget(id);
    }
    for (const [id, task] of answered) {
      if (!this.isOurs(task)) continue;
      this.tasks.set(id, task);
      this.schedule(id, task);
    }
  }

  /** A task also when it is newer than the last look at the server's list, or when that one failed. */
  async findTask(taskId: string | number): Promise<AutomationTask | undefined> {
    this.checkOwner();
    if (!this.getTask(taskId)) await this.pullTasks(true).catch(() => undefined);
    return this.getTask(taskId);
  }

  /** Runs a task because the user asked for it, also one that only the page knows yet. */
  async runTaskNow(taskId: string | number, pageTask?: AutomationTask): Promise<AutomationRunSummary> {
    const id = String(taskId);
    let task = await this.findTask(id);
    if (!task && pageTask && String(pageTask.id) === id && this.isOurs(pageTask)) {
      task = normalizeTaskSnapshot(pageTask);
      this.tasks.set(id, task);
    }
    if (!task) throw refusal('未找到任务', id);
    return this.runTask(task, 'manual');
  }

  async runTask(task: AutomationTask, triggerType: TriggerType, found?: FoundFile[]): Promise<AutomationRunSummary> {
    const { servers, outbox, getTaskRoot } = this.options;
    if (task.device_id?.trim() !== this.deviceId) throw refusal('任务未绑定到当前设备');
    const server = servers.getActive();
    if (!server?.id) throw refusal('未配置活动服务器');
    const runId = randomUUID();
    const root = await getTaskRoot(String(task.id));
    const files = found ?? (filePatterns(task.client_options).length ? await this.newFiles(task, root) : []);
    const events = files.map((file): EventFile => {
      const relative = path.relative(root, file.path).split(path.sep).join('/');
      return { name: file.name, relative_path: relative, size: file.size, mtime: file.mtime };
    });
    const now = new Date().toISOString();
    // What makes two triggers the same: the files, else the minute of a schedule, else nothing.
    const identity = events.length ? events : triggerType === 'schedule' ? now.slice(0, 16) : runId;
    const fingerprint = JSON.stringify({ task_id: task.id, trigger_type: triggerType, trigger_identity: identity });
    const fate = await outbox.submit({
      server_id: server.id,
      task_id: task.id,
      device_id: this.deviceId,
      client_run_log_id: runId,
      idempotency_key: `client:${task.id}:${sha256(fingerprint)}`,
      client_event: { trigger_type: triggerType, triggered_at: now, files: events, file_count: events.length },
      processed_files: files,
      created_at: now,
    });
    if (fate.status === 'refused') throw new Error(fate.error);
    const accepted = fate.status === 'accepted';
    return {
      status: 'success',
      result_summary: accepted ? '已提交服务端执行' : '触发已加入离线队列',
      processed_files: accepted ? files.map((file) => file.path) : [],
      is_waiting: !accepted,
    };
  }

  async scanWorkspaceForNewFiles(task: AutomationTask, root: string): Promise<FoundFile[]> {
    const folder = this.watchedFolder(task, root);
    const files = await this.ownWork.withoutOwn(folder);
    return this.options.processed.withoutProcessed(folder.key, files);
  }

  /** Runs a command of the task's run, whose files must not start the next one. */
  async asOwnWork<Result>(task: AutomationTask, runId: string, work: () => Promise<Result>): Promise<Result> {
    if (!filePatterns(task.client_options).length) return work();
    const root = await this.options.getTaskRoot(String(task.id));
    return this.ownWork.run(this.watchedFolder(task, root), runId, work);
  }

  private watchedFolder(task: AutomationTask, root: string): WatchedFolder {
    return { key: this.keyOf(task), root, patterns: filePatterns(task.client_options) };
  }

  private get deviceId(): string {
    return this.options.secrets.getDeviceId();
  }

  private get deviceName(): string {
    return this.options.settings.getClientDeviceName();
  }

  private keyOf(task: AutomationTask): string {
    return taskKey(this.options.servers.getActive()?.id ?? '', task.id);
  }

  private isOurs(task: AutomationTask): boolean {
    return task.execution_target === 'client' && task.device_id?.trim() === this.deviceId;
  }

  private readonly sync = joinRuns(() => this.doSync());

  private async doSync(): Promise<void> {
    this.syncCount += 1;
    try {
      await this.pullTasks(this.syncCount % FULL_SYNC_EVERY === 0);
      await this.options.outbox.flush();
      this.lookForFiles();
    } catch (error) {
      this.options.log.warn(`[AutomationScheduler] 同步失败: ${(error as Error).message}`);
    }
  }

  private currentOwner(): string {
    const { servers, secrets } = this.options;
    return `${servers.getActive()?.id ?? ''}\n${secrets.getToken() ?? ''}`;
  }

  /** Tasks of another server or user must neither run nor be taken for the new one's. */
  private checkOwner(): string {
    const owner = this.currentOwner();
    if (owner !== this.owner) {
      this.forgetTasks();
      this.lastSyncAt = null;
      this.owner = owner;
    }
    return owner;
  }

  private forgetTasks(): void {
    for (const id of [...this.tasks.keys()]) this.forget(id);
  }

  private forget(id: string): void {
    this.stopJob(id);
    this.tasks.delete(id);
  }

  private stopJob(id: string): void {
    this.jobs.get(id)?.stop();
    this.jobs.delete(id);
  }

  private schedule(id: string, task: AutomationTask): void {
    const { schedule_type, run_at, cron_expr, interval_minutes } = task;
    const schedule = JSON.stringify([schedule_type, run_at, cron_expr, interval_minutes]);
    // A new job would miss a time that has come but not been noticed yet, as after a sleep.
    if (this.jobs.get(id)?.schedule === schedule) return;
    this.stopJob(id);
    try {
      const job = schedule_type === 'once' ? this.scheduleOnce(id, run_at) : startRepeating(task, () => this.fire(id));
      if (job) this.jobs.set(id, { schedule, stop: () => job.stop() });
    } catch {
      const expression = cron_expr ?? interval_minutes ?? '';
      this.options.log.warn(`[AutomationScheduler] 任务 ${id} 的 cron 表达式无效: ${expression}`);
    }
  }

  /** A time that has passed, or at which the task has run in this process, gives no job; a new time does. */
  private scheduleOnce(id: string, when = ''): Job | undefined {
    const time = Date.parse(when);
    const mark = `${id} ${time}`;
    if (!(time > Date.now()) || this.firedOnce.has(mark)) return undefined;
    return runAt(time, () => {
      this.firedOnce.add(mark);
      this.jobs.delete(id);
      this.fire(id);
    });
  }

  private fire(id: string): void {
    this.checkOwner();
    const task = this.tasks.get(id);
    if (!task || !startsByItself(task)) return;
    this.runTask(task, 'schedule').catch((error: Error) => this.logFailedRun(task, error));
  }

  /** Starts the tasks whose folders hold new files. Each is looked at by itself: the drive of one may not answer. */
  private lookForFiles(): void {
    for (const task of this.tasks.values()) {
      const key = this.keyOf(task);
      if (!filePatterns(task.client_options).length || !startsByItself(task) || this.lookedThrough.has(key)) continue;
      this.lookedThrough.add(key);
      this.runForNewFiles(task)
        .catch((error: Error) => this.logFailedRun(task, error))
        .finally(() => this.lookedThrough.delete(key));
    }
  }

  /** Starts the task when its folder holds files that no run has had and none waits to have. */
  private async runForNewFiles(task: AutomationTask): Promise<void> {
    const { outbox, processed } = this.options;
    const key = this.keyOf(task);
    const waiting = new Set(outbox.queuedFiles(key).map(fileMark));
    const found = await this.newFiles(task, await this.options.getTaskRoot(String(task.id)));
    const settled = found.filter(
      (file) => Math.abs(Date.now() - file.mtime) >= SETTLE_MS && !waiting.has(fileMark(file)),
    );
    this.checkOwner(); // another server may be active by now
    if (!processed.withoutProcessed(startlessKey(key), settled).length) return;
    if (this.tasks.get(String(task.id)) !== task) return;
    // Named like the runs at set times, so that the server takes the same files only once when both find them.
    await this.runTask(task, 'schedule', settled);
  }

  private newFiles(task: AutomationTask, root: string): Promise<FoundFile[]> {
    return this.scanWorkspaceForNewFiles(task, root).catch((error: Error) => {
      this.options.log.warn(`[AutomationScheduler] ${task.id} 扫描 workspace 失败: ${error.message}`);
      return [];
    });
  }

  private logFailedRun(task: AutomationTask, error: Error): void {
    this.options.log.warn(`[AutomationScheduler] 任务 ${task.id} 运行失败: ${error.message}`);
  }

  private warnOfExpiry(expiry = ''): void {
    const left = Date.parse(expiry) - Date.now();
    if (expiry === this.warnedExpiry || !(left > 0 && left <= EXPIRY_WARNING_MS)) return;
    this.warnedExpiry = expiry;
    this.options.notify({
      title: '登录即将过期',
      body: '当前登录将在 3 天内到期，请重新登录以保持客户端在线。',
    });
  }
}

function startsByItself({ is_enabled, effective_start = '', effective_end = '' }: AutomationTask): boolean {
  const now = Date.now();
  return is_enabled !== false && !(Date.parse(effective_start) > now) && !(Date.parse(effective_end) < now);
}

/** The form in which a task that only the page knows is kept. */
export function normalizeTaskSnapshot(task: AutomationTask): AutomationTask {
  return {
    id: String(task.id),
    name: task.name || '未命名任务',
    prompt: task.prompt || '',
    agent: task.agent,
    digital_employee: task.digital_employee,
    llm_model: task.llm_model,
    schedule_type: task.schedule_type || 'once',
    cron_expr: task.cron_expr,
    interval_minutes: task.interval_minutes,
    run_at: task.run_at,
    enable_thinking: Boolean(task.enable_thinking),
    execution_target: 'client',
    access_mode: normalizeAutomationAccessMode(task.access_mode),
    device_id: task.device_id,
    client_options: task.client_options ?? {},
    connectors_info: task.connectors_info ?? [],
    updated_at: task.updated_at,
  };
}
