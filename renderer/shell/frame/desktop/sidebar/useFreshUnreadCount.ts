import { useEffect } from 'react';
import { MESSAGE_COUNT_EVENT } from '../../../../services/message';
import { onBackOnline } from '../../../core/networkStatus';
import { useOrganisationChange } from '../../../core/organisation';
import { readUnreadCount, useUnreadCount } from '../../messages/unreadCount';

/** Read again when the messages or the organisation have changed, and when the window comes to the front. */
export function useFreshUnreadCount(): number {
  const isChanging = useOrganisationChange();
  useEffect(() => {
    if (isChanging) return;
    const read = () => void readUnreadCount();
    read();
    window.addEventListener(MESSAGE_COUNT_EVENT, read);
    window.addEventListener('focus', read);
    const endOnline = onBackOnline(read);
    return () => {
      endOnline();
      window.removeEventListener(MESSAGE_COUNT_EVENT, read);
      window.removeEventListener('focus', read);
    };
  }, [isChanging]);
  return useUnreadCount();
}
