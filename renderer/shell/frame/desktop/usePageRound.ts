import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { onBackOnline } from '../../core/networkStatus';

/** So long after its opening, a page is still reading what it shows. */
const OPENING_MS = 5000;

/**
 * The key of the page that is shown. One that opened without its server opens anew when that answers again, unless the
 * user has begun to enter something.
 */
export function usePageRound(): number {
  const { key } = useLocation();
  const [round, setRound] = useState(0);
  useEffect(() => {
    const openedAt = Date.now();
    const entries = ['beforeinput', 'input'];
    let isUsed = false;
    const use = () => {
      isUsed = true;
    };
    for (const type of entries) window.addEventListener(type, use, true);
    const endOnline = onBackOnline((lostAt) => {
      if (!isUsed && lostAt < openedAt + OPENING_MS) setRound(round + 1);
    });
    return () => {
      endOnline();
      for (const type of entries) window.removeEventListener(type, use, true);
    };
  }, [key, round]);
  return round;
}
