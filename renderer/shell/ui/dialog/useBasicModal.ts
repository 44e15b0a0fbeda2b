import { useState } from 'react';

interface BasicModalOptions {
  defaultOpen?: boolean;
  /** The dialog stays open when it gives false or fails; whoever fails tells the user why. */
  onOk?(): unknown;
  onCancel?(): void;
  closeOnOk?: boolean;
}

/** The state of a dialog: `<BasicModal title={…} {...modalProps}>`. */
export function useBasicModal({ defaultOpen = false, onOk, onCancel, closeOnOk = true }: BasicModalOptions = {}) {
  const [openState, setOpenState] = useState(defaultOpen);
  const hide = () => setOpenState(false);
  return {
    openState,
    show: () => setOpenState(true),
    hide,
    modalProps: {
      open: openState,
      async onOk() {
        try {
          if ((await onOk?.()) === false) return;
        } catch {
          return;
        }
        if (closeOnOk) hide();
      },
      onCancel() {
        onCancel?.();
        hide();
      },
    },
  };
}
