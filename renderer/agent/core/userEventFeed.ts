import type { DesktopBridge } from '../../../bridge/desktopBridge';
import type { UserEventSnapshot } from '../../../bridge/records';
import { agentApi } from '../../services/agent';
import { desktopBridge } from '../../shell/core/bridge';
import {
  applyUserEvent,
  applyUserEventSnapshot,
  EMPTY_USER_EVENT_STATE,
  type UserEventState,
  updateConversation,
} from './userEvents';

/**
 * The user's live events on this page. The host holds the one stream to the server and tells every window; outside the
 * desktop client the state stays empty.
 *
 *   const events = useSyncExternalStore(userEventFeed.subscribe, userEventFeed.getSnapshot);
 */
export class UserEventFeed {
  #state = EMPTY_USER_EVENT_STATE;
  readonly #listeners = new Set<() => void>();
  #isStarted = false;
  #heard = 0;

  constructor(
    private readonly agent: () => DesktopBridge['agent'] | undefined,
    private readonly readSnapshot: () => Promise<Partial<UserEventSnapshot>>,
  ) {}

  /** The first subscription starts the feed, which then lives as long as the page. */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    this.#start();
    return () => this.#listeners.delete(listener);
  };

  readonly getSnapshot = (): UserEventState => this.#state;

  /** The user looks at the conversation: it has no news, and the host raises no desktop notice for it. */
  showConversation(conversationId: string | number | null | undefined): void {
    void this.agent()?.setActiveConversation(conversationId ? String(conversationId) : '');
    this.markConversationRead(conversationId);
  }

  markConversationRead(conversationId: string | number | null | undefined): void {
    this.#publish(
      updateConversation(this.#state, conversationId, (activity) =>
        activity.unread ? { ...activity, unread: false } : activity,
      ),
    );
  }

  #start(): void {
    const agent = this.agent();
    if (this.#isStarted || !agent) return;
    this.#isStarted = true;
    agent.onUserEvent((event) => this.#hear(applyUserEvent(this.#state, event)));
    // Without a snapshot nobody is logged in.
    agent.onUserEventSnapshot((snapshot) =>
      this.#hear(snapshot ? applyUserEventSnapshot(this.#state, snapshot) : EMPTY_USER_EVENT_STATE),
    );
    void this.#load(agent);
  }

  /**
   * The feed may have begun before this page: it asks once, and again when something came meanwhile. It asks the server,
   * because the host knows the runs of the time when its stream began.
   */
  async #load(agent: DesktopBridge['agent']): Promise<void> {
    const heard = this.#heard;
    try {
      const snapshot = await this.readSnapshot().catch(() => agent.getUserEventSnapshot());
      if (heard !== this.#heard) return await this.#load(agent);
      if (snapshot) this.#publish(applyUserEventSnapshot(this.#state, snapshot));
    } catch {
      // The next snapshot of the host brings the state.
    }
  }

  #hear(state: UserEventState): void {
    this.#heard += 1;
    this.#publish(state);
  }

  #publish(state: UserEventState): void {
    if (state === this.#state) return;
    this.#state = state;
    for (const listener of [...this.#listeners]) listener();
  }
}

export const userEventFeed = new UserEventFeed(
  () => desktopBridge()?.agent,
  () => agentApi.getUserEventSnapshot(),
);
