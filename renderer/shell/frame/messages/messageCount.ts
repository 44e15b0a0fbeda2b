import { getMessageUnreadCount } from '../../../services/message';

/** Told to the window when messages came or were read; counters read their number again. */
export const MESSAGE_COUNT_EVENT = 'message-unread-count-updated';

/** Gives undefined when the server doesn't answer: the old number then stays. */
export async function readUnreadCount(): Promise<number | undefined> {
  try {
    return (await getMessageUnreadCount()).count ?? 0;
  } catch {
    return undefined;
  }
}
