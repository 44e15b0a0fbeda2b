import type { DesktopBridge } from '../../../bridge/desktopBridge';
import type { UserEvent, UserEventSnapshot } from '../../../bridge/records';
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
  /** Events that came while the first snapshot was on its way, which may be older than they. */
  #meanwhile?: UserEvent[];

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
    agent.onUserEvent((event) => {
      this.#meanwhile?.push(event);
      this.#publish(applyUserEvent(this.#state, event));
    });
    agent.onUserEventSnapshot((snapshot) => {
      this.#meanwhile = undefined;
      // Without a snapshot nobody is logged in.
      this.#publish(snapshot ? applyUserEventSnapshot(this.#state, snapshot) : EMPTY_USER_EVENT_STATE);
    });
    void this.#load(agent);
  }

  /**
   * The feed may have begun before this page. It asks the server, because the host knows the runs of the time when its
   * stream began.
   */
  async #load(agent: DesktopBridge['agent']): Promise<void> {
    const meanwhile: UserEvent[] = [];
    this.#meanwhile = meanwhile;
    try {
      const snapshot = await this.readSnapshot().catch(() => agent.getUserEventSnapshot());
      if (!snapshot || this.#meanwhile !== meanwhile) return; // the host has told a newer one
      this.#publish(meanwhile.reduce(applyUserEvent, applyUserEventSnapshot(this.#state, snapshot)));
    } catch {
      // The next snapshot of the host brings the state.
    } finally {
      if (this.#meanwhile === meanwhile) this.#meanwhile = undefined;
    }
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
