/** The number of the user's unread messages: one for the whole window. */
import { getMessageUnreadCount } from '../../../services/message';
import { onLogout } from '../../core/session';
import { addSlice, useAppStore } from '../../core/store';

declare module '../../core/store' {
  interface AppState {
    unreadMessages: { count: number };
  }
}

const unread = addSlice('unreadMessages', { count: 0 });
onLogout(unread.reset);

export const useUnreadCount = () => useAppStore((state) => state.unreadMessages.count);

let latest = 0;

/** When the server doesn't answer the old number stays, and this gives false. */
export async function readUnreadCount(): Promise<boolean> {
  latest += 1;
  const own = latest;
  try {
    const { count = 0 } = await getMessageUnreadCount();
    if (own === latest) unread.set({ count });
    return true;
  } catch {
    return false;
  }
}
