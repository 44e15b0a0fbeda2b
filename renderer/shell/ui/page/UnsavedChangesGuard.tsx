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
 * The router holds only what it can find the way back from: it numbers the entries of the history. What sets the address
 * itself, such as a notice that leads to a conversation, leaves one without a number, so it gets its number here.
 */
function numberOtherAddresses(): void {
  const numberOf = (state: { idx?: number } | null) => state?.idx;
  let last = numberOf(history.state) ?? 0;
  navigation.addEventListener('currententrychange', ({ navigationType }) => {
    const number = numberOf(history.state);
    if (number === undefined) history.replaceState({ idx: navigationType === 'push' ? last + 1 : last }, '');
    else last = number;
  });
}
if ('navigation' in globalThis) numberOtherAddresses();
