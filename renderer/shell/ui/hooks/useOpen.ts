/*
 * Keeps an open flag in React state; open and close run their callback on each call, even when the
 * flag already has that value.
 */
import { useState } from 'react';

interface OpenOptions {
  defaultOpen?: boolean;
  openCallback?(): void;
  closeCallback?(): void;
}

/** Whether a panel or a dialog is open. */
export function useOpen({ defaultOpen = false, openCallback, closeCallback }: OpenOptions = {}) {
  const [openState, setOpenState] = useState(defaultOpen);
  return {
    openState,
    state: openState,
    open() {
      setOpenState(true);
      openCallback?.();
    },
    close() {
      setOpenState(false);
      closeCallback?.();
    },
  };
}
