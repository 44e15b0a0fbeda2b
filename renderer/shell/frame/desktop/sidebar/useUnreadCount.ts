import { useEffect, useState } from 'react';
import { onBackOnline } from '../../../core/networkStatus';
import { useOrganisationChange } from '../../../core/organisation';
import { MESSAGE_COUNT_EVENT, readUnreadCount } from '../../messages/messageCount';

/** Read again when the messages or the organisation have changed, and when the window comes to the front. */
export function useUnreadCount(): number {
  const [count, setCount] = useState(0);
  const isChanging = useOrganisationChange();
  useEffect(() => {
    if (isChanging) return;
    let isCurrent = true;
    const read = () => void readUnreadCount().then((next) => isCurrent && next !== undefined && setCount(next));
    read();
    window.addEventListener(MESSAGE_COUNT_EVENT, read);
    window.addEventListener('focus', read);
    const endOnline = onBackOnline(read);
    return () => {
      isCurrent = false;
      endOnline();
      window.removeEventListener(MESSAGE_COUNT_EVENT, read);
      window.removeEventListener('focus', read);
    };
  }, [isChanging]);
  return count;
}
