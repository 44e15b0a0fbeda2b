import { setTimeout as wait } from 'node:timers/promises';
import type { Messages } from '../../../bridge/channels';
import type { UserEvent, UserEventSnapshot } from '../../../bridge/records';
import { USER_EVENT_RECONNECT_LIMIT_MS, USER_EVENT_RECONNECT_MS } from '../../limits';
import { startStopwatch } from '../clock';
import type { ActiveServerSource, HttpFetch, Log, Notify, UserTokenSource } from '../contracts';
import { ReadWatch, readFrames } from '../eventFrames';
import { agentAddress, currentLogin, userHeaders } from '../login';

export interface UserEventBusOptions {
  servers: ActiveServerSource;
  secrets: UserTokenSource;
  fetch: HttpFetch;
  /** Sends a message to every open window. */
  broadcast<Channel extends keyof Messages>(channel: Channel, payload: Messages[Channel]): void;
  /** Whether the user has this page's window in front. */
  isInFront(pageId: string): boolean | Promise<boolean>;
  /** Restores, shows and focuses the windows. */
  bringForward(): void;
  notify: Notify;
  log: Log;
}

const USER_EVENTS = 'chat/user-events/';
const SNAPSHOT_TIMEOUT_MS = 15_000;
const WATCH_INTERVAL_MS = 5000;
/** The wait while no server or no login is known. */
const IDLE_MS = 5000;

const NOTICE = { title: 'YQTClient', body: '有本地操作等待确认' };

/** The lists of the snapshot that events change, with the field that identifies their items. */
const PENDING_LISTS = {
  interaction: { list: 'interactions', key: 'interaction_id' },
  local_invocation: { list: 'local_invocations', key: 'invocation_id' },
} as const;

const EVENT_EFFECTS: Record<string, { of: keyof typeof PENDING_LISTS; waits: boolean }> = {
  interaction_pending: { of: 'interaction', waits: true },
  interaction_resolved: { of: 'interaction', waits: false },
  local_invocation_awaiting: { of: 'local_invocation', waits: true },
  local_invocation_resolved: { of: 'local_invocation', waits: false },
};

const text = (value: unknown) => String(value ?? '');

/** Holds the server's stream of user events and tells every window what waits for the user. */
export class UserEventBus {
  private running = false;
  private generation = 0;
  private stream: AbortController | undefined;
  private idle: AbortController | undefined;
  private snapshot: UserEventSnapshot | null = null;
  private reconnectDelay = USER_EVENT_RECONNECT_MS;
  /** Conversations whose notice has been shown and not been settled yet. */
  private readonly noticed = new Set<string>();
  private readonly activeConversations = new Map<string, string>();

  constructor(private readonly options: UserEventBusOptions) {
    options.servers.onActiveChanged(() => {
      if (this.running) this.restart();
    });
  }

  start(): void {
    if (!this.running) this.begin();
  }

  stop(): void {
    this.running = false;
    this.reset();
  }

  restart(): void {
    this.reset();
    this.begin();
  }

  getSnapshot(): UserEventSnapshot | null {
    return this.snapshot;
  }

  setActiveConversation(pageId: string, conversationId: string): void {
    const id = text(conversationId).trim();
    if (id) this.activeConversations.set(pageId, id);
    else this.activeConversations.delete(pageId);
  }

  clearActiveConversation(pageId: string): void {
    this.activeConversations.delete(pageId);
  }

  private begin(): void {
    this.running = true;
    this.generation += 1;
    void this.run(this.generation);
  }

  private reset(): void {
    this.generation += 1;
    this.stream?.abort();
    this.idle?.abort();
    this.snapshot = null;
    this.noticed.clear();
    this.options.broadcast('agent:userEventSnapshot', null);
  }

  private isCurrent(generation: number): boolean {
    return this.running && generation === this.generation;
  }

  private async run(generation: number): Promise<void> {
    while (this.isCurrent(generation)) {
      const held = startStopwatch();
      try {
        await this.readSnapshot(generation);
        await this.readStream(generation);
        this.reconnectDelay = USER_EVENT_RECONNECT_MS;
      } catch (error) {
        if (this.isCurrent(generation)) {
          this.options.log.warn(`[UserEventBus] 用户事件通道断开: ${(error as Error).message}`);
        }
        // A stream that held for a while has failed for a new reason.
        if (held() > USER_EVENT_RECONNECT_LIMIT_MS) this.reconnectDelay = USER_EVENT_RECONNECT_MS;
      }
      if (!this.isCurrent(generation)) return;
      await this.pause(this.reconnectDelay);
      this.reconnectDelay = Math.min(this.reconnectDelay * 2, USER_EVENT_RECONNECT_LIMIT_MS);
    }
  }

  /** A wait that ends early when the bus stops or starts anew. */
  private async pause(milliseconds: number): Promise<void> {
    const idle = new AbortController();
    this.idle = idle;
    await wait(milliseconds, undefined, { signal: idle.signal }).catch(() => {});
  }

  private async readSnapshot(generation: number): Promise<void> {
    const { servers, secrets, fetch, broadcast } = this.options;
    const login = currentLogin(servers, secrets);
    if (!login) {
      if (this.isCurrent(generation)) this.snapshot = null;
      return;
    }
    const response = await fetch(agentAddress(login, `${USER_EVENTS}snapshot/`), {
      headers: userHeaders(login),
      timeout: SNAPSHOT_TIMEOUT_MS,
    });
    if (response.status === 401 && this.isCurrent(generation)) broadcast('agent:loginRefused', undefined);
    if (!response.ok) throw new Error(`用户事件快照失败 (HTTP ${response.status})`);
    const snapshot = (await response.json()) as UserEventSnapshot;
    if (!this.isCurrent(generation)) return;
    this.snapshot = snapshot;
    const waiting = new Set(this.pendingItems().map((item) => text(item.conversation_id)));
    for (const id of this.noticed) if (!waiting.has(id)) this.noticed.delete(id);
    broadcast('agent:userEventSnapshot', snapshot);
  }

  private async readStream(generation: number): Promise<void> {
    const { servers, secrets, fetch } = this.options;
    const login = currentLogin(servers, secrets);
    if (!login) return this.pause(IDLE_MS);
    const stream = new AbortController();
    this.stream = stream;
    const watch = new ReadWatch();
    const timer = setInterval(() => {
      // Another organisation comes with another token: the old one's events are not for this user any more.
      if (this.isCurrent(generation) && secrets.getToken() !== login.token) this.restart();
      else if (watch.isStale()) stream.abort(new Error('no data from the server'));
    }, WATCH_INTERVAL_MS);
    try {
      watch.begin();
      const response = await fetch(agentAddress(login, USER_EVENTS), {
        headers: { ...userHeaders(login), Accept: 'text/event-stream', 'Cache-Control': 'no-cache' },
        signal: stream.signal,
      });
      if (!response.ok || !response.body) throw new Error(`用户事件 SSE 连接失败 (HTTP ${response.status})`);
      for await (const frame of readFrames(response.body, watch)) {
        if (!this.isCurrent(generation)) return;
        await this.handleFrame(frame, generation).catch(() => {});
      }
    } finally {
      clearInterval(timer);
      stream.abort();
    }
  }

  private async handleFrame(frame: string, generation: number): Promise<void> {
    const line = frame.split(/\r?\n/).find((candidate) => candidate.startsWith('data: '));
    if (!line) return;
    const event = JSON.parse(line.slice('data: '.length)) as UserEvent;
    if (event.type === 'ready' || event.type === 'snapshot_required') await this.readSnapshot(generation);
    else if (event.type !== 'heartbeat') this.pass(event);
  }

  private pass(event: UserEvent): void {
    const effect = EVENT_EFFECTS[event.type];
    if (effect) {
      this.apply(event, effect.of, effect.waits);
      if (effect.waits) void this.noticePending(event);
      else this.releaseNotice(event);
    }
    this.options.broadcast('agent:userEvent', event);
  }

  private apply(event: UserEvent, of: keyof typeof PENDING_LISTS, waits: boolean): void {
    const { list, key } = PENDING_LISTS[of];
    const id = text(event[key]);
    if (!this.snapshot || !id) return;
    const others = (this.snapshot[list] ?? []).filter((item) => text(item[key] || item.id) !== id);
    this.snapshot = { ...this.snapshot, [list]: waits ? [...others, event] : others };
  }

  private pendingItems(): UserEvent[] {
    return [...(this.snapshot?.interactions ?? []), ...(this.snapshot?.local_invocations ?? [])];
  }

  private async noticePending(event: UserEvent): Promise<void> {
    const id = text(event.conversation_id);
    if (!id || this.noticed.has(id)) return;
    this.noticed.add(id);
    const { isInFront, bringForward, notify, broadcast, servers } = this.options;
    const server = servers.getActive()?.id;
    const showing = [...this.activeConversations].filter(([, shown]) => shown === id);
    const inFront = await Promise.all(showing.map(([pageId]) => isInFront(pageId)));
    if (inFront.includes(true)) this.noticed.delete(id);
    if (!this.noticed.has(id)) return; // seen, or settled meanwhile
    notify({
      ...NOTICE,
      onClick: () => {
        bringForward();
        // The notice may outlast the login. Another server has a conversation of the same number.
        if (servers.getActive()?.id === server) broadcast('agent:openConversation', { conversation_id: id });
      },
    });
  }

  private releaseNotice(event: UserEvent): void {
    const id = text(event.conversation_id);
    if (!id || !this.snapshot) return;
    if (!this.pendingItems().some((item) => text(item.conversation_id) === id)) this.noticed.delete(id);
  }
}
