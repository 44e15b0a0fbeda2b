import type { DesktopBridge } from '../../../../bridge/desktopBridge';
import type { LocalToolConfirmation, LocalToolConfirmationChange, Outcome } from '../../../../bridge/records';
import { desktopBridge } from '../../../shell/core/bridge';
import { OWN_TEXTS } from '../../core/ownTexts';

interface Snapshot {
  items: readonly LocalToolConfirmation[];
}

type Agent = DesktopBridge['agent'];

/**
 * The tool calls that wait on this device for the user's consent, as the host holds them. The host tells of every change; the
 * page only mirrors it.
 */
export class LocalToolConfirmationState {
  #snapshot: Snapshot = { items: [] };
  readonly #listeners = new Set<() => void>();
  #isStarted = false;
  #changes = 0;

  constructor(private readonly agent: () => Partial<Agent> | undefined) {}

  readonly getSnapshot = (): Snapshot => this.#snapshot;

  /** The first subscription starts the mirror, which then lives as long as the page. */
  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    this.#start();
    return () => this.#listeners.delete(listener);
  };

  /** "confirmed" allows the call, anything else refuses it. The item leaves when the host says so. */
  async decide(invocationId: string, decision: string, grantForConversation = false): Promise<Outcome> {
    const answer = await this.agent()?.decideLocalToolConfirmation?.(invocationId, decision, grantForConversation);
    if (!answer?.ok) throw new Error(answer?.error || OWN_TEXTS.decisionOver);
    return answer;
  }

  #start(): void {
    const agent = this.agent();
    if (this.#isStarted || !agent?.getPendingLocalToolConfirmations) return;
    this.#isStarted = true;
    agent.onLocalToolConfirmationChanged?.((change) => {
      this.#changes += 1;
      this.#apply(change);
    });
    void this.#load(agent.getPendingLocalToolConfirmations);
  }

  async #load(read: Agent['getPendingLocalToolConfirmations']): Promise<void> {
    const known = this.#changes;
    let items: LocalToolConfirmation[];
    try {
      items = await read();
      if (this.#changes !== known) items = await read(); // the first list may be older than a change
    } catch {
      items = [];
    }
    this.#publish(Array.isArray(items) ? items : []);
  }

  #apply(change: LocalToolConfirmationChange): void {
    const item = change.type === 'upsert' ? change.item : undefined;
    const id = String(('invocation_id' in change && change.invocation_id) || item?.invocation_id || '');
    if (!id) return;
    const others = this.#snapshot.items.filter((entry) => String(entry.invocation_id) !== id);
    this.#publish(item ? [...others, item] : others);
  }

  #publish(items: readonly LocalToolConfirmation[]): void {
    this.#snapshot = { items };
    for (const listener of [...this.#listeners]) listener();
  }
}

export const localToolConfirmationState = new LocalToolConfirmationState(() => desktopBridge()?.agent);
