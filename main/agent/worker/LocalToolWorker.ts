import { setMaxListeners } from 'node:events';
import type {
  ArtifactContent,
  ArtifactSaveResult,
  LocalToolConfirmation,
  LocalToolConfirmationChange,
  Outcome,
  SaveDialogOptions,
} from '../../../bridge/records';
import type { UserFiles } from '../../platform/UserFiles';
import { startStopwatch } from '../clock';
import {
  type ActiveServerSource,
  type DeviceCredentials,
  type DeviceIdSource,
  type DeviceNameSource,
  type HttpFetch,
  isRecord,
  type LocalExecutionContext,
  type Log,
  type UserTokenSource,
} from '../contracts';
import { ReadWatch, readFrames } from '../eventFrames';
import { currentLogin } from '../login';
import { sanitizeLocalToolText } from '../policy/redaction';
import { EncryptedRecordStore, type EncryptedRecordStoreOptions } from '../records/EncryptedRecordStore';
import { SpreadRecordStore } from '../records/SpreadRecordStore';
import { sha256 } from '../sha256';
import { buildToolMap, getLocalToolSchemas, ServerBridge } from '../tools';
import type { Workspaces } from '../workspace/Workspaces';
import { Confirmations } from './Confirmations';
import { type ConnectionConfig, DeviceApi, type DeviceDescription, type DeviceSession } from './DeviceApi';
import { InvocationRecords } from './InvocationRecords';
import { Invocations, type InvocationsOptions } from './Invocations';
import { type ArtifactRecord, LocalArtifacts } from './LocalArtifacts';
import { type InboxRecord, type LocalToolOutboxRecord, ResultOutbox } from './ResultOutbox';

const POLL_MS = 2000;
const IDENTITY_CHECK_MS = 2000;
const FIRST_BACKOFF_MS = 1000;
const LAST_BACKOFF_MS = 30_000;
const FIRST_RETRY_MS = 5000;
const LAST_RETRY_MS = 60_000;

/** For tools that are only described. */
const NO_FOLDER: LocalExecutionContext = {
  read_roots: [],
  write_root: '',
  cwd: '',
  conversation_id: '',
  mode: 'conversation',
};

export interface LocalToolWorkerOptions {
  userDataDir: string;
  clientVersion: string;
  servers: ActiveServerSource;
  secrets: UserTokenSource & DeviceIdSource & DeviceCredentials;
  settings: DeviceNameSource;
  http: HttpFetch;
  /** How record stores are opened and encrypted. */
  records: Omit<EncryptedRecordStoreOptions, 'name'>;
  workspaces: Workspaces;
  files: UserFiles;
  tasks: InvocationsOptions['tasks'];
  /** Folders that may hold the client's "python" folder. */
  pythonHomes: string[];
  runTool: InvocationsOptions['runTool'];
  /** Tells every window of a question to the user and of its end. */
  announceConfirmation: (change: LocalToolConfirmationChange) => void;
  /** Gives a text in the language of the pages. */
  say: (text: string) => string;
  log?: Log;
}

/**
 * Lets the server's agents call tools on this device: holds the device's stream to the active server and runs the
 * invocations that it announces. Follows each change of server and login by itself.
 */
export class LocalToolWorker {
  private loop: Promise<void> | undefined;
  private streamController: AbortController | undefined;
  private readonly stopping = new AbortController();
  private retryTimer: NodeJS.Timeout | undefined;
  private retryDelay = FIRST_RETRY_MS;
  private sinceRetry = startStopwatch();
  private readonly log: Log;
  private readonly api: DeviceApi;
  private readonly outbox: ResultOutbox;
  private readonly confirmations: Confirmations;
  private readonly artifacts: LocalArtifacts;
  private readonly invocations: Invocations;

  constructor(private readonly options: LocalToolWorkerOptions) {
    const { records, log = console } = options;
    const open = <T extends { server_id: string }>(name: string) =>
      new InvocationRecords(new EncryptedRecordStore<T>({ ...records, name }));
    const inboxStore = open<InboxRecord>('local-tool-inbox');
    const retryLater = () => this.retryLater();
    setMaxListeners(0, this.stopping.signal); // every call to the server listens to it for a while
    this.log = log;
    this.api = new DeviceApi(options.http, this.stopping.signal);
    this.outbox = new ResultOutbox({
      api: this.api,
      outboxStore: open<LocalToolOutboxRecord>('local-tool-outbox'),
      inboxStore,
      log,
      onLeftOver: retryLater,
    });
    this.confirmations = new Confirmations(this.api, options.announceConfirmation);
    const artifactStore = new SpreadRecordStore<ArtifactRecord>({ ...records, name: 'local-tool-artifacts' });
    this.artifacts = new LocalArtifacts({ ...options, artifactStore });
    this.invocations = new Invocations({
      ...options,
      api: this.api,
      outbox: this.outbox,
      inboxStore,
      confirmations: this.confirmations,
      artifacts: this.artifacts,
      createBridge: (session) => this.createBridge(session),
      log,
      onLeftOver: retryLater,
    });
  }

  start(): void {
    this.loop ??= this.keepConnected();
  }

  /** Ends the connection and all runs, for good. What had started is reported as interrupted by the next worker. */
  async stop(): Promise<void> {
    this.stopping.abort();
    this.streamController?.abort();
    await Promise.all([this.loop, this.invocations.abandon()]);
  }

  getPendingConfirmations(): LocalToolConfirmation[] {
    return this.confirmations.getPending();
  }

  decideConfirmation(invocationId: string, decision: string, grantForConversation?: boolean): Promise<Outcome> {
    return this.confirmations.decideConfirmation(invocationId, decision, grantForConversation);
  }

  readLocalArtifact(artifactId: string): Promise<ArtifactContent> {
    return this.artifacts.readLocalArtifact(artifactId);
  }

  /** `chooseFile` shows the save dialog in the window that asked. */
  saveLocalArtifact(
    artifactId: string,
    suggestedName: string | undefined,
    chooseFile: (options: SaveDialogOptions) => Promise<string | undefined>,
  ): Promise<ArtifactSaveResult> {
    return this.artifacts.saveLocalArtifact(artifactId, suggestedName, chooseFile);
  }

  showLocalArtifact(artifactId: string, showFile: (file: string) => Promise<void>): Promise<Outcome> {
    return this.artifacts.showLocalArtifact(artifactId, showFile);
  }

  private async keepConnected(): Promise<void> {
    let backoff = FIRST_BACKOFF_MS;
    while (!this.stopping.signal.aborted) {
      const config = this.getConfig();
      if (!config) {
        await this.pause(POLL_MS);
        continue;
      }
      const held = startStopwatch();
      try {
        await this.consumeDeviceStream({ ...config, credential: await this.getCredential(config) });
      } catch (error) {
        if (this.stopping.signal.aborted) return;
        if (this.sameConfig(config)) {
          this.log.warn(`[LocalToolWorker] 设备通道已断开: ${sanitizeLocalToolText(error)}`);
          // A connection that held for a while has failed for a new reason.
          if (held() > LAST_BACKOFF_MS) backoff = FIRST_BACKOFF_MS;
          await this.backOff(config, backoff + Math.floor(Math.random() * Math.max(250, backoff / 4)));
          backoff = Math.min(backoff * 2, LAST_BACKOFF_MS);
        }
      }
      if (!this.sameConfig(config)) {
        void this.invocations.abandon();
        backoff = FIRST_BACKOFF_MS;
      }
    }
  }

  /** Waits, but not for a server or login that is no longer the current one. */
  private async backOff(config: ConnectionConfig, time: number): Promise<void> {
    const waited = startStopwatch();
    while (waited() < time && this.sameConfig(config) && !this.stopping.signal.aborted) {
      await this.pause(Math.min(IDENTITY_CHECK_MS, time - waited()));
    }
  }

  private pause(time: number): Promise<void> {
    const { signal } = this.stopping;
    return new Promise((resolve) => {
      const end = () => {
        clearTimeout(timer);
        signal.removeEventListener('abort', end);
        resolve();
      };
      const timer = setTimeout(end, time);
      signal.addEventListener('abort', end, { once: true });
    });
  }

  private getConfig(): ConnectionConfig | undefined {
    const { servers, secrets } = this.options;
    const login = currentLogin(servers, secrets);
    return login && { ...login, deviceId: secrets.getDeviceId() };
  }

  private sameConfig(config: ConnectionConfig): boolean {
    const now = this.getConfig();
    return (
      now?.serverId === config.serverId &&
      now.serverUrl === config.serverUrl &&
      now.token === config.token &&
      now.deviceId === config.deviceId
    );
  }

  /** The stored credential, unless the server knows another version of this client or its tools. */
  private async getCredential(config: ConnectionConfig): Promise<string> {
    const { secrets } = this.options;
    const device = this.describeDevice(config);
    const registration = sha256(JSON.stringify([device.client_version, device.tool_names, device.tool_schemas]));
    const stored = parseCredential(secrets.getLocalDeviceCredential(config.serverId, config.deviceId));
    if (stored?.registration === registration) return stored.credential;
    const credential = await this.api.registerDevice(config, device);
    secrets.setLocalDeviceCredential(config.serverId, config.deviceId, JSON.stringify({ credential, registration }));
    return credential;
  }

  private describeDevice(config: ConnectionConfig): DeviceDescription {
    const { settings, clientVersion } = this.options;
    const tools = buildToolMap(NO_FOLDER, this.createBridge(config), []);
    return {
      device_name: settings.getClientDeviceName(),
      os: process.platform,
      client_version: clientVersion,
      tool_names: [...tools.keys()],
      tool_schemas: getLocalToolSchemas(tools),
    };
  }

  private createBridge({ serverUrl, token }: ConnectionConfig): ServerBridge {
    const { settings, http } = this.options;
    const deviceName = settings.getClientDeviceName();
    return new ServerBridge(serverUrl, token, { deviceName, fetch: http, log: this.log });
  }

  private async consumeDeviceStream(session: DeviceSession): Promise<void> {
    if (this.stopping.signal.aborted) return;
    const { servers, secrets } = this.options;
    const controller = new AbortController();
    const watch = new ReadWatch();
    this.streamController = controller;
    const checkIdentity = () => {
      if (!this.sameConfig(session)) {
        void this.invocations.abandon();
        controller.abort(new Error('设备连接的服务器或登录已变化'));
      } else if (watch.isStale()) {
        controller.abort(new Error('设备通道长时间没有数据'));
      }
    };
    const identityTimer = setInterval(checkIdentity, IDENTITY_CHECK_MS);
    const endListening = servers.onActiveChanged(checkIdentity);
    try {
      watch.begin();
      const response = await this.api.openDeviceStream(session, controller.signal);
      if (response.status === 401) secrets.removeLocalDeviceCredential(session.serverId, session.deviceId);
      if (!response.ok || !response.body) {
        const text = await response.text().catch(() => '');
        throw new Error(`Device SSE 连接失败 (HTTP ${response.status}) ${text.slice(0, 160)}`);
      }
      for await (const frame of readFrames(response.body, watch)) {
        await this.handleFrame(frame, session);
        if (controller.signal.aborted) break;
      }
      throw new Error('Device SSE 已结束');
    } finally {
      clearInterval(identityTimer);
      endListening();
      this.disconnect();
      this.streamController = undefined;
    }
  }

  private async handleFrame(frame: string, session: DeviceSession): Promise<void> {
    const event = parseDeviceEvent(frame);
    if (event?.type === 'ready') {
      const epoch = Number(event.data.connection_epoch || 0);
      if (!Number.isInteger(epoch) || epoch <= 0) throw new Error('设备连接世代无效');
      this.invocations.abortActiveAsUncertain();
      this.disconnect();
      this.api.connection = { session, epoch };
      this.retryDelay = FIRST_RETRY_MS;
      await this.invocations.reconcilePending();
    } else if (event?.type === 'superseded') {
      throw new Error('设备连接已被新世代取代');
    } else if (event?.type === 'invocation_available') {
      const id = String(event.data.invocation_id ?? '');
      if (!id || !this.invocations.isInFlight(id)) await this.invocations.reconcilePending();
    } else if (event?.type === 'cancel_requested') {
      await this.invocations.reconcilePending();
    }
  }

  private disconnect(): void {
    this.api.connection = undefined;
    clearTimeout(this.retryTimer);
    this.retryTimer = undefined;
  }

  /** No event may come for what was left undone, so the worker looks again by itself while it is connected. */
  private retryLater(): void {
    if (this.retryTimer || !this.api.connection) return;
    if (this.sinceRetry() > 2 * LAST_RETRY_MS) this.retryDelay = FIRST_RETRY_MS;
    this.retryTimer = setTimeout(() => {
      this.retryTimer = undefined;
      this.sinceRetry = startStopwatch();
      this.invocations.reconcilePending().catch((error) => {
        this.log.warn(`[LocalToolWorker] ${sanitizeLocalToolText(error)}`);
        this.retryLater();
      });
    }, this.retryDelay);
    this.retryDelay = Math.min(this.retryDelay * 2, LAST_RETRY_MS);
  }
}

interface DeviceEvent {
  type: string;
  data: Record<string, unknown>;
}

/** One frame of the device stream; undefined for a comment. */
export function parseDeviceEvent(frame: string): DeviceEvent | undefined {
  if (!frame || frame.startsWith(':')) return undefined;
  let type = '';
  const data: string[] = [];
  for (const line of frame.split(/\r?\n/)) {
    if (line.startsWith('event:')) type = line.slice('event:'.length).trim();
    else if (line.startsWith('data:')) data.push(line.slice('data:'.length).trimStart());
  }
  const value: unknown = data.length ? JSON.parse(data.join('\n')) : {};
  return { type, data: isRecord(value) ? value : {} };
}

/** Credentials of earlier clients stand alone: their registration is unknown. */
function parseCredential(stored: string | null | undefined): { credential: string; registration: string } | undefined {
  try {
    const value: unknown = JSON.parse(stored ?? '');
    return isRecord(value) && typeof value.credential === 'string' && typeof value.registration === 'string'
      ? { credential: value.credential, registration: value.registration }
      : undefined;
  } catch {
    return undefined;
  }
}
