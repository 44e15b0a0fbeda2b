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
  useEffect(holdOtherAddresses, []);
  return null;
}

/**
 * What sets the address itself, such as a notice that leads to a conversation, passes the router's guard. It is undone
 * before the router hears of it, and done again when the user has agreed.
 */
function holdOtherAddresses(): () => void {
  let isUndoing = false;
  function hold(event: PopStateEvent): void {
    const isOfRouter = event.state !== null;
    if (!isUndoing && (isOfRouter || !hasUnsavedChanges())) return;
    event.stopImmediatePropagation();
    if (isUndoing) {
      isUndoing = false;
      return;
    }
    const { hash } = location;
    isUndoing = true;
    history.back();
    void confirmLeaving().then((isAgreed) => {
      if (isAgreed) location.hash = hash;
    });
  }
  window.addEventListener('popstate', hold, true);
  return () => window.removeEventListener('popstate', hold, true);
}
