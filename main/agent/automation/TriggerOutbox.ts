import { setImmediate as nextTurn } from 'node:timers/promises';
import type { FoundFile } from '../../platform/UserFiles';
import { Breakdowns } from '../Breakdowns';
import type { ActiveServerSource, HttpFetch, Log, UserTokenSource } from '../contracts';
import { joinRuns } from '../joinRuns';
import { agentAddress, currentLogin, type Login, mayPassLater, userHeaders } from '../login';
import type { EncryptedRecordStore } from '../records/EncryptedRecordStore';
import type { ProcessedFiles } from '../records/ProcessedFiles';

export interface EventFile {
  name: string;
  relative_path: string;
  size: number;
  mtime: number;
}

/** One trigger of a task run, kept until the server has answered it. */
export interface TriggerOutboxRecord {
  server_id: string;
  task_id: string | number;
  device_id: string;
  client_run_log_id: string;
  idempotency_key: string;
  client_event: { trigger_type: string; triggered_at: string; files: EventFile[]; file_count: number };
  processed_files: FoundFile[];
  created_at: string;
}

export type TriggerFate = { status: 'accepted' } | { status: 'refused'; error: string } | { status: 'queued' };

export interface TriggerOutboxOptions {
  store: EncryptedRecordStore<TriggerOutboxRecord>;
  processed: ProcessedFiles;
  servers: Pick<ActiveServerSource, 'getActive'>;
  secrets: UserTokenSource;
  fetch: HttpFetch;
  log: Log;
}

const TIMEOUT_MS = 15_000;

/** Two servers may give the same id to tasks that share a folder. */
export const taskKey = (serverId: string, taskId: string | number) => `${serverId}:${taskId}`;

const isSameTask = (one: TriggerOutboxRecord, other: TriggerOutboxRecord) =>
  taskKey(one.server_id, one.task_id) === taskKey(other.server_id, other.task_id);

const isPlain = ({ client_event }: TriggerOutboxRecord, type: string) =>
  client_event.trigger_type === type && client_event.file_count === 0;

/**
 * Whether a trigger asks for the run for which another one waits. Who clicks again while his run waits means that one: the
 * server may have begun it, with only its answer lost, and knows it by its key.
 */
const isSameRun = (next: TriggerOutboxRecord, waiting: TriggerOutboxRecord) =>
  isSameTask(next, waiting) &&
  (next.idempotency_key === waiting.idempotency_key || (isPlain(next, 'manual') && isPlain(waiting, 'manual')));

/** Delivers the triggers of automation runs to the server, in their order, also after a restart or a lost network. */
export class TriggerOutbox {
  /** The triggers whose runs wait to hear what became of them. */
  private readonly awaited = new Set<{ id: string; fate: TriggerFate }>();

  private readonly breakdowns = new Breakdowns();
  private sending?: string;

  constructor(private readonly options: TriggerOutboxOptions) {}

  /** Delivers all queued triggers of the active server. */
  readonly flush = joinRuns(() => this.deliverAll());

  /** Queues a trigger, tries to deliver it, and tells what became of it. */
  async submit(record: TriggerOutboxRecord): Promise<TriggerFate> {
    const { store } = this.options;
    await nextTurn(); // a trigger may name thousands of files, and all windows wait while it is stored
    // Without the server, a task finds the same files at each of its times: they wait once.
    const same = store.entries().find(([, waiting]) => isSameRun(record, waiting));
    const id = same?.[0] ?? record.client_run_log_id;
    if (!same) {
      // After a weekend without a network a task runs once, and not for each time that it has missed: each run is paid.
      for (const [missed, waiting] of store.entries())
        if (this.isReplacedBy(record, waiting, missed)) store.delete(missed);
      store.set(id, record);
    }
    const run: { id: string; fate: TriggerFate } = { id, fate: { status: 'queued' } };
    this.awaited.add(run);
    try {
      await nextTurn();
      await this.flush();
      return run.fate;
    } finally {
      this.awaited.delete(run);
    }
  }

  /** Whether a time without files takes the place of one that still waits. What is on its way to the server runs. */
  private isReplacedBy(next: TriggerOutboxRecord, waiting: TriggerOutboxRecord, id: string): boolean {
    return (
      id !== this.sending && isPlain(next, 'schedule') && isPlain(waiting, 'schedule') && isSameTask(next, waiting)
    );
  }

  /** Files that wait in the queue already, so that they need no second trigger. */
  queuedFiles(key: string): FoundFile[] {
    const own = this.options.store.entries().filter(([, record]) => taskKey(record.server_id, record.task_id) === key);
    return own.flatMap(([, record]) => record.processed_files);
  }

  private async deliverAll(): Promise<void> {
    const { store, processed, servers, secrets, log } = this.options;
    const login = currentLogin(servers, secrets);
    if (!login) return;
    for (const [id, record] of store.entries()) {
      if (record.server_id !== login.serverId) continue;
      this.sending = id;
      const answer = await this.send(login, record)
        .catch(() => undefined)
        .finally(() => {
          this.sending = undefined;
        });
      if (!answer) return;
      if (mayPassLater(answer)) {
        if (this.breakdowns.holdUpOthers(id, answer.status)) return;
        continue;
      }
      const body = (await answer.json().catch(() => null)) as { error?: unknown; detail?: unknown } | null;
      if (answer.ok) {
        processed.markProcessed(taskKey(login.serverId, record.task_id), record.processed_files, id);
        this.settle(id, { status: 'accepted' });
      } else {
        const error = String(body?.error || body?.detail || `HTTP ${answer.status}`);
        log.warn(`[AutomationScheduler] 触发请求已丢弃 id=${id}: ${error}`);
        this.settle(id, { status: 'refused', error });
      }
    }
  }

  private settle(id: string, fate: TriggerFate): void {
    this.options.store.delete(id);
    for (const run of this.awaited) if (run.id === id) run.fate = fate;
  }

  private send(login: Login, record: TriggerOutboxRecord): Promise<Response> {
    const { task_id, device_id, client_run_log_id, idempotency_key, client_event } = record;
    return this.options.fetch(agentAddress(login, 'automation/client-runs/'), {
      method: 'POST',
      headers: { ...userHeaders(login), 'Content-Type': 'application/json' },
      body: JSON.stringify({ task_id, device_id, client_run_log_id, idempotency_key, client_event }),
      timeout: TIMEOUT_MS,
    });
  }
}
