import { useEffect } from 'react';
import { useBlocker } from 'react-router';
import { confirmLeaving, hasUnsavedChanges } from '../hooks/useUnsavedChanges';

/** Once in each window, as a router asks one guard only: holds links and the way back until the user has agreed. */
export function UnsavedChangesGuard() {
  const blocker = useBlocker(({ currentLocation: from, nextLocation: to, historyAction }) => {
    const isOwnAddress = historyAction === 'REPLACE' && to.pathname === from.pathname;
    return hasUnsavedChanges() && !isOwnAddress && to.pathname + to.search !== from.pathname + from.search;
  });
  useEffect(() => {
    if (blocker.state !== 'blocked') return;
    let isCurrent = true;
    void confirmLeaving().then((isAgreed) => {
      if (!isCurrent) return; // the user has asked for yet another page
      if (isAgreed) blocker.proceed();
      else blocker.reset();
    });
    return () => {
      isCurrent = false;
    };
  }, [blocker]);
  return null;
}
