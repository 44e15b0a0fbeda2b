import { Breakdowns } from '../Breakdowns';
import type { LocalToolInvocation, Log } from '../contracts';
import { joinRuns } from '../joinRuns';
import { mayPassLater } from '../login';
import { type ConnectionConfig, type DeviceApi, invocationPath } from './DeviceApi';
import type { InvocationRecords } from './InvocationRecords';

export type OutcomeAction = 'completed' | 'failed' | 'rejected' | 'cancelled';

export interface ToolOutcome {
  /** The last path segment of the result call. */
  action: OutcomeAction;
  payload: Record<string, unknown>;
}

export interface LocalToolOutboxRecord extends ToolOutcome {
  server_id: string;
  device_id: string;
  invocation_id: string;
  fencing_token: unknown;
  created_at: string;
}

/** An invocation that this device has claimed and not yet settled. */
export interface InboxRecord {
  server_id: string;
  device_id: string;
  /** The digest of the token under which it was claimed. */
  login: string;
  claimed_at: string;
  fencing_token: unknown;
  /** Set before the tool starts: from then on it must never run again. */
  started: boolean;
  /** An outcome that the server did not take under this claim. It counts should the invocation be given out again. */
  outcome?: ToolOutcome;
}

/** With these the server will never accept the outcome. */
const FINAL_CONFLICTS: ReadonlySet<unknown> = new Set([
  'RESULT_CONFLICT',
  'STALE_FENCING_TOKEN',
  'RUN_ALREADY_TERMINAL',
  'STALE_INVOCATION_CONNECTION',
  'STALE_INVOCATION_WORKER',
  'INVOCATION_CLAIMED',
]);

export interface ResultOutboxOptions {
  api: DeviceApi;
  outboxStore: InvocationRecords<LocalToolOutboxRecord>;
  inboxStore: InvocationRecords<InboxRecord>;
  log: Log;
  /** Results are left that the server may take later, or under another claim. */
  onLeftOver: () => void;
}

/** Keeps the outcome of each invocation on the disk until the server has taken it. */
export class ResultOutbox {
  /** Delivers what is stored for the current server, in the order in which it was stored. */
  readonly flushOutbox = joinRuns(() => this.doFlushOutbox());
  private readonly breakdowns = new Breakdowns();

  constructor(private readonly options: ResultOutboxOptions) {}

  persistOutbox(
    config: Pick<ConnectionConfig, 'serverId' | 'deviceId'>,
    invocation: Pick<LocalToolInvocation, 'id' | 'fencing_token'>,
    { action, payload }: ToolOutcome,
  ): void {
    this.options.outboxStore.keep(invocation.id, {
      server_id: config.serverId,
      device_id: config.deviceId,
      invocation_id: invocation.id,
      fencing_token: invocation.fencing_token,
      action,
      payload,
      created_at: new Date().toISOString(),
    });
  }

  has(serverId: string, invocationId: string): boolean {
    return this.options.outboxStore.get(serverId, invocationId) !== undefined;
  }

  private async doFlushOutbox(): Promise<void> {
    const { api, outboxStore, log, onLeftOver } = this.options;
    const { connection } = api;
    if (!connection) return;
    const { session } = connection;
    for (const [id, record] of outboxStore.of(session.serverId)) {
      if (record.device_id !== session.deviceId) continue;
      // An answer under another connection would speak about that one.
      if (api.connection !== connection) return;
      const body = { fencing_token: record.fencing_token, ...record.payload };
      const answer = await api.call(session, invocationPath(id, record.action), { body }).catch(() => undefined);
      if (!answer) return onLeftOver();
      const code = answer.fields.error_code;
      if (answer.ok) {
        this.forget(id, record);
      } else if (answer.status === 404 || FINAL_CONFLICTS.has(code)) {
        log.error(`[LocalToolWorker] 结果回传被拒绝 id=${id} code=${code ?? answer.status}`);
        this.setAside(id, record);
        onLeftOver();
      } else {
        log.warn(`[LocalToolWorker] 结果回传未被接受 id=${id} code=${code ?? answer.status}`);
        onLeftOver();
        if (mayPassLater(answer) && this.breakdowns.holdUpOthers(id, answer.status)) return;
      }
    }
  }

  /** The inbox keeps the outcome for as long as the server lists the invocation. */
  private setAside(id: string, { server_id, action, payload }: LocalToolOutboxRecord): void {
    const claim = this.options.inboxStore.get(server_id, id);
    if (claim) this.options.inboxStore.keep(id, { ...claim, outcome: { action, payload } });
    this.options.outboxStore.delete(server_id, id);
  }

  // The inbox goes first: should the host end in between, the outcome is sent again and not taken for a lost run.
  private forget(id: string, { server_id }: LocalToolOutboxRecord): void {
    this.options.inboxStore.delete(server_id, id);
    this.options.outboxStore.delete(server_id, id);
  }
}
