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

/**
 * What sets the address itself, such as a notice that leads to a conversation, passes the router's guard, and so does
 * the way back to there. It is undone before the router hears of it, and done again when the user has agreed. A window
 * calls its listeners in the order in which they came, so this one has to be there before the router.
 */
function holdOtherAddresses(): void {
  let isUndoing = false;
  const place = () => navigation.currentEntry?.index ?? 0;
  let before = place();
  const remember = ({ from }: NavigationCurrentEntryChangeEvent) => {
    before = from.index;
  };
  function hold(event: PopStateEvent): void {
    const isOfRouter = event.state !== null;
    if (!isUndoing && (isOfRouter || !hasUnsavedChanges())) return;
    event.stopImmediatePropagation();
    if (isUndoing) {
      isUndoing = false;
      return;
    }
    const steps = place() - before || 1;
    isUndoing = true;
    history.go(-steps);
    void confirmLeaving().then((isAgreed) => {
      if (isAgreed) history.go(steps);
    });
  }
  navigation.addEventListener('currententrychange', remember);
  window.addEventListener('popstate', hold, true);
}
if ('navigation' in globalThis) holdOtherAddresses();
