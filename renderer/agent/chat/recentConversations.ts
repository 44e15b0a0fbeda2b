import { onLogout, onOrganisationSwitch } from '../../shell/core/session';
import type { Message } from '../core/types';

export interface RecentConversation {
  messages: readonly Partial<Message>[];
  /** The server's time of the last change; missing when the conversation has gone on since it was read. */
  updateTime?: string;
}

const MOST_CONVERSATIONS = 6;
const MOST_MESSAGES = 400;

/** The conversations last shown, so that going back to one shows it at once, while it is read again. */
const recent = new Map<string, RecentConversation>();

export const recentConversations = {
  get: (id: string) => recent.get(id),

  keep(id: string, conversation: RecentConversation): void {
    recent.delete(id);
    recent.set(id, conversation);
    let messages = [...recent.values()].reduce((sum, entry) => sum + entry.messages.length, 0);
    for (const [oldest, entry] of recent) {
      if (recent.size <= MOST_CONVERSATIONS && messages <= MOST_MESSAGES) break;
      recent.delete(oldest);
      messages -= entry.messages.length;
    }
  },

  forget: (id: string) => recent.delete(id),
};

onLogout(() => recent.clear());
onOrganisationSwitch(() => recent.clear());
