import { serverAddress } from '../../shell/core/serverAddress';
import { besideSendUrl, buildSendBody } from './chatConfig';
import { eventKinds } from './eventKinds';
import {
  buildTaskSkillQuestionInteraction,
  formatInteractionAnswers,
  isApproval,
  waitingItemKey,
} from './interactions';
import { OWN_TEXTS } from './ownTexts';
import {
  CONNECTION_LOST,
  EMPTY_CHAT_STATE,
  finalizeTransientRunState,
  lastSaid,
  sseEventReducer,
  withoutNotices,
} from './reducer';
import { abortMessages, cancelMessages, isUnfinished, stopMessages, thinkingNotice } from './stopping';
import { normalizeLoadedMessages } from './storedMessages';
import { withTextIds } from './textIds';
import { connectSSE, connectSSEGet } from './transport';
import type {
  ApprovalDecision,
  ApprovalItem,
  ChatConfig,
  ChatState,
  ChatStreamEvent,
  InteractionAnswer,
  InteractionItem,
  InteractionResult,
  Message,
  SendParams,
  WaitingItem,
} from './types';

/** Why a run was stopped, unless somebody gives another reason. */
export const DEFAULT_CANCEL_REASON = OWN_TEXTS.cancelled;

/** What the browser itself says when a connection fails tells the user nothing. */
const CONNECTION_FAILED = /^(failed to fetch|fetch failed|network error|terminated|load failed)$/i;

/** A stream of events. The user may stop a run that has no name yet: its stream goes on unseen until it tells one. */
type Connection = AbortController & { hasAnswered?: boolean; onNamed?: (event?: ChatStreamEvent) => void };

/** Between two tries to stop a run. It is paid as long as it goes on, and whoever stops it has often just lost his network. */
const [SHORTEST_PAUSE_MS, LONGEST_PAUSE_MS] = [1000, 60_000];

/**
 * One conversation with the stream that feeds it. A stream only ever writes into its own thread, so the conversation on
 * show can't get a word of another one.
 */
interface Thread {
  state: ChatState;
  connection?: Connection;
  /** The last event taken, so that nothing doubles when the run is received again. */
  lastEvent?: { runId: string | null; eventId: number };
  /** The run waits for the user. Whoever answers gets the rest, perhaps in another window. */
  isPaused?: boolean;
  /** Part of the run is missing: it was asked for in another window, or its connection was lost for a while. */
  isPartial?: boolean;
  /** So many messages stand behind the run's answer: the user has gone on before it was finished. */
  behind?: number;
  /** Id of the message that tells of a lost connection. */
  lossNotice?: string;
  /** The user has logged out: nothing may go on in it. */
  closed?: boolean;
}

interface RunStart {
  /** The run, where the caller knows it. */
  runId?: string | null;
  /** Called before the first event that belongs to an answer. */
  onAnswer?: (event: ChatStreamEvent) => void;
  /** Events up to this one are in the thread already. */
  knownUpTo?: number;
  /** The run began before this stream, which may tell of questions that have their answer by now. */
  isUnderWay?: boolean;
  fallbackError: string;
  open: (signal: AbortSignal, onEvent: (event: ChatStreamEvent) => void) => Promise<void>;
}

export interface ResumeParams {
  conversationId: string;
  stepId?: string;
  interactionId?: string;
}

/** Sends a text as the user's next message; false when that is not possible now. */
export type InteractionMessageSender = (text: string) => boolean | Promise<boolean>;

/** Owns the conversation of one chat scope: its state, its stream, and the streams of conversations left meanwhile. */
export class ChatStreamManager {
  /** So many conversations may go on in the background. */
  static readonly MAX_STASHED = 5;

  readonly #listeners = new Set<() => void>();
  /** Conversations not on show whose run goes on or ended there, by conversation id; oldest first. */
  readonly #stash = new Map<string, Thread>();
  #shown: Thread = { state: EMPTY_CHAT_STATE };
  #config: ChatConfig = {};
  #approvalLoads = 0;
  #interactionLoads = 0;
  #sender?: InteractionMessageSender;
  /** Ends with the login. */
  #session = new AbortController();

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };

  readonly getSnapshot = (): ChatState => this.#shown.state;

  /** Makes the addresses known before the first stream: waiting items are loaded with them. */
  configure(config: ChatConfig): void {
    this.#config = config;
  }

  /** The last event of the conversation on show, when all of its run has come here. */
  get lastEvent(): { runId: string | null; eventId: number } | undefined {
    const { lastEvent, isPaused, isPartial } = this.#shown;
    return isPaused || isPartial ? undefined : lastEvent;
  }

  // Streams

  /** Sends a message that the caller has already appended, and streams the answer into the conversation. */
  connect(params: SendParams, config: ChatConfig): Promise<void> {
    const thread = this.#shown;
    if (params.conversationId && !thread.state.conversationId) this.setConversationId(params.conversationId);
    thread.lastEvent = undefined;
    thread.isPartial = false;
    thread.behind = 0;
    return this.#run(thread, config, {
      fallbackError: '发送失败',
      open: async (signal, onEvent) => {
        const body = buildSendBody(params);
        const prepared = (await config.prepareRequestBody?.(body, params)) ?? body;
        signal.throwIfAborted();
        if (thread.connection?.signal !== signal) return; // it was stopped before it went out
        await connectSSE({
          url: config.sseUrl ?? '/api/agents/chat/stream/',
          body: config.sseBodyTransform?.(prepared) ?? prepared,
          headers: config.sseHeaders,
          signal,
          onEvent,
        });
      },
    });
  }

  resumeAfterAuth(params: ResumeParams, config: ChatConfig): Promise<void> {
    return this.#resume(this.#shown, params, config);
  }

  #resume(thread: Thread, { conversationId, stepId, interactionId }: ResumeParams, config: ChatConfig): Promise<void> {
    const { messages } = thread.state;
    const hasBeginning = stepId ? messages.some((message) => message.step_id === stepId) : thread.isPaused;
    thread.isPartial ||= !hasBeginning || messages.some(({ id }) => id === thread.lossNotice);
    thread.behind = countBehind(withoutNotices(messages), stepId);
    return this.#run(thread, config, {
      fallbackError: '继续对话失败',
      open: (signal, onEvent) =>
        connectSSE({
          url: config.resumeUrl ?? besideSendUrl(config.sseUrl, '/chat/resume/') ?? '/api/agents/chat/resume/',
          body: { conversation_id: conversationId, step_id: stepId, interaction_id: interactionId },
          headers: config.sseHeaders,
          signal,
          onEvent,
        }),
    });
  }

  /** Receives a run that goes on, from `lastEventId` on. What the conversation already has of it is not taken twice. */
  reconnect(
    { runId, lastEventId }: { runId?: string | null; lastEventId?: number },
    config: ChatConfig,
  ): Promise<void> {
    const thread = this.#shown;
    const known = thread.lastEvent?.runId === runId ? thread.lastEvent : undefined;
    if (!known) thread.behind = 0;
    const query = new URLSearchParams({ run_id: runId ?? '' });
    if (lastEventId !== undefined) query.set('last_event_id', String(lastEventId));
    return this.#run(thread, config, {
      runId,
      isUnderWay: true,
      knownUpTo: known?.eventId,
      fallbackError: '重连失败',
      onAnswer: ({ step_id }) => {
        if (!known && lastEventId === 0) this.#forgetAnswer(thread, step_id);
        else this.#change(thread, { messages: thread.state.messages.filter(({ id }) => id !== thread.lossNotice) });
      },
      open: (signal, onEvent) =>
        connectSSEGet({
          url: `${config.subscribeUrl ?? '/api/agents/chat/subscribe/'}?${query}`,
          headers: config.sseHeaders,
          signal,
          onEvent,
        }),
    });
  }

  /** The whole run comes again: it replaces what the server had stored of it so far. */
  #forgetAnswer(thread: Thread, stepId: string | undefined): void {
    const messages = withoutNotices(thread.state.messages);
    thread.behind = countBehind(messages, stepId);
    const end = messages.length - thread.behind;
    const question = messages.findLastIndex((message, index) => index < end && message.role === 'user');
    if (question >= 0) this.#change(thread, { messages: [...messages.slice(0, question + 1), ...messages.slice(end)] });
  }

  async #run(thread: Thread, config: ChatConfig, start: RunStart): Promise<void> {
    if (thread.closed) return;
    const connection: Connection = new AbortController();
    thread.connection?.abort();
    thread.connection = connection;
    thread.isPaused = false;
    this.#config = config;
    const isOpen = () => thread.connection === connection;
    const messages = withoutNotices(thread.state.messages);
    const end = messages.length - (thread.behind ?? 0);
    this.#change(thread, {
      isStreaming: true,
      activeRunId: start.runId ?? null,
      messages: messages.toSpliced(end, 0, thinkingNotice(messages, config)),
    });
    if (thread === this.#shown) config.onStreamStart?.();

    let isFirst = true;
    let isAnswering = false;
    const taken = new Set<number>();
    /** With it the run has ended, or waits for the user. */
    let last: ChatStreamEvent | undefined;
    const dispatch = (event: ChatStreamEvent) => {
      const { conversationId } = thread.state;
      const asksServer = start.isUnderWay && REQUESTS.includes(event.type) && thread === this.#shown;
      if (asksServer && conversationId) this.#loadWaitingItems(conversationId);
      else this.#apply(thread, event, config);
    };
    const receive = (event: ChatStreamEvent) => {
      if (!isOpen()) {
        if (!connection.onNamed || !(event.run_id || event.conversation_id)) return;
        config.onEvent?.(event, () => {}); // whoever waits for it learns that the server has the message
        return connection.onNamed(event);
      }
      isFirst = false;
      connection.hasAnswered = true;
      if (!isAnswering && !ANNOUNCEMENTS.includes(event.type)) {
        isAnswering = true;
        start.onAnswer?.(event);
      }
      if (event.type === eventKinds.done || (event.type === eventKinds.error && !event.step_id)) last = event;
      if (typeof event.event_id === 'number') {
        // Where a server goes over from repeating a run to telling it live, an event can come twice.
        if (event.event_id <= (start.knownUpTo ?? -1) || taken.has(event.event_id)) return;
        taken.add(event.event_id);
        const runId = event.run_id ?? start.runId ?? thread.lastEvent?.runId ?? thread.state.activeRunId;
        thread.lastEvent = { runId, eventId: event.event_id };
      }
      if (config.onEvent) config.onEvent(event, dispatch);
      else dispatch(event);
      if (thread === this.#shown) config.onMessage?.(event);
    };
    const fail = (error: unknown, message: string) => {
      this.#apply(thread, { type: eventKinds.error, message }, config);
      thread.lossNotice = thread.state.messages.at(-1 - (thread.behind ?? 0))?.id;
      if (thread === this.#shown) config.onError?.(error);
    };

    try {
      await start.open(connection.signal, receive);
      // A proxy can end an answer in good order whose server was lost.
      if (isOpen() && !last && isUnfinished(thread.state) && !waitsForUser(thread, last))
        fail(new Error(CONNECTION_LOST), CONNECTION_LOST);
    } catch (error) {
      const message = (error instanceof Error && error.message) || start.fallbackError;
      const lost = isFirst ? OWN_TEXTS.offline : CONNECTION_LOST;
      if (isOpen()) fail(error, CONNECTION_FAILED.test(message) ? lost : message);
    } finally {
      connection.onNamed?.();
      if (isOpen()) {
        thread.connection = undefined;
        thread.isPaused = waitsForUser(thread, last);
        this.#publish(thread, finalizeTransientRunState(thread.state));
        if (thread === this.#shown) config.onStreamEnd?.();
      }
    }
  }

  #apply(thread: Thread, event: ChatStreamEvent, config: ChatConfig): void {
    const { autoCollapse, locale } = config;
    const { state, behind = 0 } = thread;
    const end = state.messages.length - behind;
    const run = behind ? { ...state, messages: state.messages.slice(0, end) } : state;
    const next = sseEventReducer(run, event, { autoCollapse, locale });
    this.#publish(thread, behind ? { ...next, messages: [...next.messages, ...state.messages.slice(end)] } : next);
    if (event.type === eventKinds.interactionResolved) this.#dropLoads(); // their answer may still list the item
    if (event.type !== eventKinds.session || !event.conversation_id) return;
    const conversationId = String(event.conversation_id);
    if (thread === this.#shown) this.#loadWaitingItems(conversationId);
    else if (this.#stash.get(conversationId) !== thread) this.#renameStashed(thread);
  }

  #publish(thread: Thread, state: ChatState): void {
    if (thread.state === state) return;
    thread.state = state;
    if (thread === this.#shown) this.#notify();
  }

  #change(thread: Thread, change: Partial<ChatState>): void {
    this.#publish(thread, { ...thread.state, ...change });
  }

  #notify(): void {
    for (const listener of [...this.#listeners]) listener();
  }

  // Stopping

  /** Stops the run at once on this side, then asks the server to end it, until that has heard it. */
  async cancelRun(config: ChatConfig, conversationId?: string | null): Promise<void> {
    const thread = this.#shown;
    const { connection, state } = thread;
    const { activeRunId: run_id, conversationId: shown } = state;
    const isNameless = connection && !run_id && !connection.hasAnswered;
    const named = isNameless && new Promise<ChatStreamEvent | undefined>((name) => (connection.onNamed = name));
    this.disconnect({ showCancelNotice: true });
    if (!named)
      return this.#askToCancel(thread, run_id ? { run_id } : { conversation_id: conversationId || shown }, config);

    const { signal } = this.#session;
    const end = () => connection?.abort();
    signal.addEventListener('abort', end, { once: true });
    const first = await named;
    signal.removeEventListener('abort', end);
    end();
    const conversation = first?.conversation_id ?? conversationId ?? shown;
    // What the user writes next belongs to the conversation that he has begun.
    const isStill = thread === this.#shown && !thread.state.conversationId && !thread.state.isStreaming;
    if (isStill && conversation) this.setConversationId(conversation);
    await this.#askToCancel(
      thread,
      first?.run_id ? { run_id: first.run_id } : { conversation_id: conversation },
      config,
    );
  }

  async #askToCancel(
    thread: Thread,
    run: { run_id: unknown } | { conversation_id: unknown },
    config: ChatConfig,
  ): Promise<void> {
    if (!Object.values(run)[0]) return;
    const { signal } = this.#session;
    const ask = () =>
      fetch(serverAddress(config.cancelUrl ?? '/api/agents/chat/cancel/'), {
        method: 'POST',
        headers: { 'Content-Type': 'application/json', ...config.sseHeaders },
        body: JSON.stringify(run),
        keepalive: true, // also when the user closes the window right after the click
      }).then(
        ({ status }) => status < 500, // a run that the server doesn't know has ended
        () => false,
      );
    for (let pause = SHORTEST_PAUSE_MS; ; pause = Math.min(pause * 2, LONGEST_PAUSE_MS)) {
      if (await ask()) return this.#tellOfStop(thread, OWN_TEXTS.cancelled);
      this.#tellOfStop(thread, OWN_TEXTS.stopUnheard);
      await new Promise((resolve) => setTimeout(resolve, pause));
      if (signal.aborted || ('conversation_id' in run && thread.state.isStreaming)) return; // it would end the next run
    }
  }

  /** The notice below what was stopped says whether the server has heard of it. */
  #tellOfStop(thread: Thread, cancel_reason: string): void {
    const { messages } = thread.state;
    const index = messages.findLastIndex(({ metadata }) => metadata?.interrupted);
    const stopped = messages[index];
    if (!stopped || stopped.metadata?.cancel_reason === cancel_reason) return;
    const told = { ...stopped, metadata: { ...stopped.metadata, cancel_reason } };
    this.#change(thread, { messages: messages.with(index, told) });
  }

  /** Aborts every stream of the scope, those in the background included. */
  disconnect({ showCancelNotice = false, cancelReason = DEFAULT_CANCEL_REASON } = {}): void {
    const { connection, state } = this.#shown;
    abort(this.#shown);
    for (const thread of this.#stash.values()) abort(thread);
    this.#stash.clear();
    if (state.isStreaming) {
      const messages = showCancelNotice ? cancelMessages(state.messages, cancelReason) : stopMessages(state.messages);
      this.#change(this.#shown, { messages, isStreaming: false, activeRunId: null });
    }
    if (connection) this.#config.onStreamEnd?.();
  }

  /** Ends the streams of one conversation, for instance because it was deleted. */
  abortConversation(conversationId: string | number): void {
    const id = String(conversationId);
    const thread = this.#shown;
    if (thread.state.conversationId === id && thread.connection) {
      abort(thread);
      if (thread.state.isStreaming) {
        const messages = abortMessages(thread.state.messages);
        this.#change(thread, { messages, isStreaming: false, activeRunId: null });
      }
    }
    const stashed = this.#stash.get(id);
    if (stashed) abort(stashed);
    this.#stash.delete(id);
  }

  /** Logout: nothing of the user stays, and mounted views show an empty conversation. */
  dispose(): void {
    this.#session.abort();
    this.#session = new AbortController();
    for (const thread of [this.#shown, ...this.#stash.values()]) {
      abort(thread);
      thread.closed = true;
    }
    this.#stash.clear();
    this.#config = {};
    this.#sender = undefined;
    this.#show({ state: EMPTY_CHAT_STATE });
  }

  // Conversations

  /** Leaves the conversation for an empty one; its run goes on in the background. */
  detach(): void {
    this.#leave();
    this.#show({ state: EMPTY_CHAT_STATE });
  }

  /** Shows a stored conversation in one step. */
  loadConversation(
    conversationId: string | number | null,
    stored: readonly Partial<Message>[] | null | undefined,
  ): void {
    this.#leave();
    const id = conversationId === null || conversationId === '' ? null : String(conversationId);
    if (id && !this.#stash.get(id)?.connection) this.#stash.delete(id); // the server's copy is newer
    const messages = normalizeLoadedMessages(stored);
    const last = lastSaid(messages);
    const source = { message_id: last?.id, final_step_id: last?.metadata?.final_step_id };
    const question =
      last?.role === 'assistant'
        ? buildTaskSkillQuestionInteraction(
            source,
            { conversationId: id, activeRunId: null },
            last.metadata?.task_skill_confirmation,
          )
        : undefined;
    this.#show({
      state: {
        ...EMPTY_CHAT_STATE,
        conversationId: id,
        messages,
        collapsedIds: new Set(messages.filter(({ content_type }) => content_type === 'error').map((entry) => entry.id)),
        pendingInteractions: question ? [question] : [],
      },
    });
    if (id) this.#loadWaitingItems(id);
  }

  /**
   * Takes up a conversation from the background; false when there is none. Its run may have ended there long ago, and
   * the conversation may have gone on elsewhere since.
   */
  restoreStreamState(conversationId: string | number): boolean {
    const id = String(conversationId);
    const thread = this.#stash.get(id);
    if (!thread) return false;
    this.#stash.delete(id);
    this.#leave();
    this.#show(thread);
    return true;
  }

  #show(thread: Thread): void {
    const { state } = this.#shown;
    this.#shown = thread;
    if (thread.state !== state) this.#notify();
  }

  /** Keeps the conversation on show for later when its run goes on. */
  #leave(): void {
    if (this.#shown.connection) this.#keep(this.#shown);
  }

  #keep(thread: Thread): void {
    // A new conversation has no id before its "session" event.
    const key = thread.state.conversationId ?? `new-${crypto.randomUUID()}`;
    const replaced = this.#stash.get(key);
    if (replaced && replaced !== thread) abort(replaced);
    this.#stash.set(key, thread);
    for (const [oldest, left] of this.#stash) {
      if (this.#stash.size <= ChatStreamManager.MAX_STASHED) break;
      abort(left);
      this.#stash.delete(oldest);
    }
  }

  /** A new conversation was left before it had its id. */
  #renameStashed(thread: Thread): void {
    for (const [key, entry] of this.#stash) if (entry === thread) this.#stash.delete(key);
    this.#keep(thread);
  }

  appendMessage(message: Message): void {
    this.#change(this.#shown, { messages: [...this.#shown.state.messages, message] });
  }

  /** Empties the scope for a new conversation. A run that goes on does so in the background. */
  clearMessages(): void {
    this.detach();
  }

  setConversationId(conversationId: string | number | null | undefined): void {
    const id = conversationId ? String(conversationId) : null;
    if (id !== this.#shown.state.conversationId) this.#change(this.#shown, { conversationId: id });
  }

  /** Folds a message, or unfolds it. */
  toggleCollapsed(messageId: string): void {
    const collapsedIds = new Set(this.#shown.state.collapsedIds);
    if (!collapsedIds.delete(messageId)) collapsedIds.add(messageId);
    this.#change(this.#shown, { collapsedIds });
  }

  // Waiting items

  #loadWaitingItems(conversationId: string): void {
    void this.loadPendingConfirmations(conversationId);
    void this.loadPendingInteractions(conversationId);
  }

  loadPendingConfirmations(conversationId: string): Promise<ChatStreamEvent[]> {
    const url =
      this.#config.pendingApprovalsUrl?.(conversationId) ??
      besideSendUrl(this.#config.sseUrl, `/conversations/${encodeURIComponent(conversationId)}/tool-approvals/`);
    if (!conversationId || !url) return Promise.resolve([]);
    this.#approvalLoads += 1;
    const load = this.#approvalLoads;
    return this.#loadWaiting(conversationId, {
      url,
      isLatest: () => load === this.#approvalLoads,
      toEvent: (item) => ({
        ...item,
        type: eventKinds.confirmationRequired,
        tool_input: item.arguments_preview ?? item.tool_input,
      }),
      failure: '待确认事项加载失败',
      log: '[Confirmation] 加载待确认事项失败:',
    });
  }

  loadPendingInteractions(conversationId: string): Promise<ChatStreamEvent[]> {
    const url =
      this.#config.pendingInteractionsUrl?.(conversationId) ??
      besideSendUrl(this.#config.sseUrl, `/conversations/${encodeURIComponent(conversationId)}/interactions/`);
    if (!conversationId || !url) return Promise.resolve([]);
    this.#interactionLoads += 1;
    const load = this.#interactionLoads;
    return this.#loadWaiting(conversationId, {
      url,
      isLatest: () => load === this.#interactionLoads,
      toEvent: (item) => ({ ...item, type: eventKinds.interactionRequired }),
      failure: '待补充信息加载失败',
      log: '[Interaction] 加载待补充信息失败:',
    });
  }

  async #loadWaiting(
    conversationId: string,
    load: {
      url: string;
      isLatest: () => boolean;
      toEvent: (item: Omit<ChatStreamEvent, 'type'>) => ChatStreamEvent;
      failure: string;
      log: string;
    },
  ): Promise<ChatStreamEvent[]> {
    const { signal } = this.#session;
    try {
      const response = await fetch(load.url, { headers: this.#confirmationHeaders(), signal });
      if (!response.ok) throw new Error(`${load.failure}（${response.status}）`);
      const answer: unknown = await response.json().catch(() => []);
      if (!load.isLatest() || this.#shown.state.conversationId !== conversationId) return [];
      const results = Array.isArray(answer) ? answer : (answer as { results?: unknown } | null)?.results;
      const items: Omit<ChatStreamEvent, 'type'>[] = Array.isArray(results) ? results : [];
      const { autoCollapse, locale } = this.#config;
      const state = items.reduce(
        (folded, item) => sseEventReducer(folded, load.toEvent(withTextIds(item)), { autoCollapse, locale }),
        this.#shown.state,
      );
      this.#publish(this.#shown, state);
      return items as ChatStreamEvent[];
    } catch (error) {
      if (!signal.aborted) console.error(load.log, error);
      return [];
    }
  }

  #dropLoads(): void {
    this.#approvalLoads += 1;
    this.#interactionLoads += 1;
  }

  #confirmationHeaders(): Record<string, string> {
    return { 'Content-Type': 'application/json', ...this.#config.sseHeaders };
  }

  /** Removes an approval that the server has settled by itself; without a key the first one. */
  clearPendingConfirmation(key?: string): void {
    this.#approvalLoads += 1;
    this.#removeWaiting(this.#shown, (item) => isApproval(item) && (!key || waitingItemKey(item) === key));
  }

  clearPendingInteraction(id?: string): void {
    this.#interactionLoads += 1;
    this.#removeWaiting(this.#shown, (item) => !isApproval(item) && (!id || waitingItemKey(item) === id));
  }

  /** The time to decide has run out: the server refuses the call by itself. */
  expirePendingConfirmation(key: string): void {
    this.clearPendingConfirmation(key);
  }

  #removeWaiting(thread: Thread, test: (item: WaitingItem) => boolean): void {
    const { pendingInteractions } = thread.state;
    const found = pendingInteractions.find(test);
    if (found) this.#change(thread, { pendingInteractions: pendingInteractions.filter((item) => item !== found) });
  }

  #updateWaiting(thread: Thread, item: WaitingItem, change: Partial<WaitingItem>): void {
    const pendingInteractions = thread.state.pendingInteractions.map((entry) =>
      isSameItem(entry, item) ? ({ ...entry, ...change } as WaitingItem) : entry,
    );
    this.#change(thread, { pendingInteractions });
  }

  /** Sends the user's decision on a tool call. */
  respondConfirmation(approval: ApprovalItem | string, decision: ApprovalDecision): Promise<InteractionResult> {
    const key = typeof approval === 'string' ? approval : waitingItemKey(approval);
    const item = this.#shown.state.pendingInteractions.find(
      (entry) => entry.kind === 'approval' && waitingItemKey(entry) === key,
    );
    if (!item) return Promise.reject(new Error(OWN_TEXTS.notWaiting));
    const config = this.#config;
    return this.#respond(item, {
      url:
        config.approvalDecisionUrl?.(key) ??
        besideSendUrl(config.sseUrl, `/tool-approvals/${encodeURIComponent(key)}/decision/`),
      body: decision,
      failure: OWN_TEXTS.decisionFailed,
      status: decision.decision,
      continues: true,
    });
  }

  /** Sends the user's answer to a question, and lets the run go on. */
  respondInteraction(interaction: InteractionItem | string, answer: InteractionAnswer): Promise<InteractionResult> {
    const item =
      typeof interaction === 'string'
        ? this.#shown.state.pendingInteractions.find(
            (entry) => entry.kind !== 'approval' && entry.interaction_id === interaction,
          )
        : interaction;
    if (!item || item.kind === 'approval' || !item.interaction_id) {
      return Promise.reject(new Error(OWN_TEXTS.notWaiting));
    }
    if (item.response_mode === 'chat_message') return this.#answerByMessage(item, answer);
    const config = this.#config;
    return this.#respond(item, {
      url:
        config.interactionResponseUrl?.(item.interaction_id) ??
        besideSendUrl(config.sseUrl, `/interactions/${encodeURIComponent(item.interaction_id)}/respond/`),
      body: { ...answer, version: item.version },
      failure: OWN_TEXTS.answerFailed,
      status: answer.action,
      continues: answer.action !== 'cancelled' && Boolean(item.conversation_id && item.step_id),
    });
  }

  /** The chat view's way to send a message. Returns the function that takes it back. */
  setInteractionMessageSender(sender: InteractionMessageSender): () => void {
    this.#sender = sender;
    return () => {
      if (this.#sender === sender) this.#sender = undefined;
    };
  }

  async #answerByMessage(item: InteractionItem, answer: InteractionAnswer): Promise<InteractionResult> {
    const thread = this.#shown;
    return this.#submitting(thread, item, OWN_TEXTS.answerFailed, async () => {
      if (answer.action !== 'cancelled') {
        if (!this.#sender) throw new Error('当前聊天面板无法继续发送答案');
        const isSent = await this.#sender(formatInteractionAnswers(item, answer));
        if (!isSent) throw new Error(OWN_TEXTS.busy);
      }
      this.#settle(thread, item);
      return { status: answer.action };
    });
  }

  async #respond(
    item: WaitingItem,
    request: { url?: string; body: unknown; failure: string; status: string; continues: boolean },
  ): Promise<InteractionResult> {
    const thread = this.#shown;
    const config = this.#config;
    return this.#submitting(thread, item, request.failure, async () => {
      const { isStreaming, activeRunId } = thread.state;
      // The answer lets its run go on here, which would cut off the answer that is arriving, or just asked for.
      if (isStreaming && item.run_id && activeRunId !== item.run_id) throw new Error(OWN_TEXTS.busy);
      if (!request.url) throw new Error(request.failure);
      const response = await fetch(request.url, {
        method: 'POST',
        headers: this.#confirmationHeaders(),
        body: JSON.stringify(request.body),
      });
      const result = (await response.json().catch(() => ({}))) as InteractionResult;
      if (!response.ok) {
        if (!result.status || result.status === 'pending') {
          throw new Error(result.error || `${request.failure}（${response.status}）`);
        }
        this.#settle(thread, item); // answered in another window
        return result;
      }
      if (result.event) this.#apply(thread, result.event, config);
      this.#settle(thread, item);
      if (request.continues) await this.#continue(thread, item, config);
      return result;
    });
  }

  async #submitting<Result>(
    thread: Thread,
    item: WaitingItem,
    fallback: string,
    send: () => Promise<Result>,
  ): Promise<Result> {
    this.#updateWaiting(thread, item, { submitting: true, submitError: '' });
    try {
      return await send();
    } catch (error) {
      const message = (error instanceof Error && error.message) || fallback;
      const submitError = CONNECTION_FAILED.test(message) ? OWN_TEXTS.offline : message;
      for (const place of new Set([thread, this.#shown])) {
        this.#updateWaiting(place, item, { submitting: false, submitError });
      }
      throw new Error(submitError, { cause: error });
    }
  }

  /** The item waits no longer, neither where it was answered nor in a copy of the conversation loaded meanwhile. */
  #settle(thread: Thread, item: WaitingItem): void {
    this.#dropLoads();
    for (const place of new Set([thread, this.#shown])) this.#removeWaiting(place, (entry) => isSameItem(entry, item));
  }

  /** Lets the run go on after an answer, in the background when the user has moved on to another conversation. */
  async #continue(answered: Thread, item: WaitingItem, config: ChatConfig): Promise<void> {
    const conversationId = item.conversation_id || answered.state.conversationId;
    if (!conversationId || answered.closed) return;
    const thread = this.#shown.state.conversationId === conversationId ? this.#shown : answered;
    if (thread !== this.#shown) this.#keep(thread);
    await this.#resume(thread, { conversationId, stepId: item.step_id, interactionId: waitingItemKey(item) }, config);
  }
}

const isSameItem = (one: WaitingItem, other: WaitingItem) =>
  isApproval(one) === isApproval(other) && waitingItemKey(one) === waitingItemKey(other);

function abort(thread: Thread): void {
  if (!thread.connection?.onNamed) thread.connection?.abort();
  thread.connection = undefined;
}

/** How many messages stand behind the answer with this step, from the user's next question on. */
function countBehind(messages: readonly Message[], stepId: string | undefined): number {
  const step = stepId ? messages.findLastIndex((message) => message.step_id === stepId) : -1;
  const next = messages.findIndex((message, index) => step >= 0 && index > step && message.role === 'user');
  return next < 0 ? 0 : messages.length - next;
}

const ANNOUNCEMENTS: readonly string[] = [eventKinds.session, eventKinds.agentPending];
const REQUESTS: readonly string[] = [eventKinds.confirmationRequired, eventKinds.interactionRequired];

/** The run goes on when the user has answered. */
function waitsForUser({ state, lastEvent }: Thread, last: ChatStreamEvent | undefined): boolean {
  if (last?.metadata?.awaiting_user_interaction || last?.metadata?.awaiting_confirmation) return true;
  return state.pendingInteractions.some((item) => {
    const isAnsweredHere = !isApproval(item) && item.response_mode === 'chat_message';
    return !isAnsweredHere && (!item.run_id || item.run_id === lastEvent?.runId);
  });
}
