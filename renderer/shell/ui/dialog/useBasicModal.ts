import { useState } from 'react';

interface BasicModalOptions<Values extends unknown[]> {
  defaultOpen?: boolean;
  /** The dialog stays open when it gives false or fails; whoever fails tells the user why. */
  onOk?(...values: Values): unknown;
  onCancel?(): void;
  closeOnOk?: boolean;
}

/** The state of a dialog: `<BasicModal title={…} {...modalProps}>`, and `<FormModal …>`, whose values go to `onOk`. */
export function useBasicModal<Values extends unknown[] = []>({
  defaultOpen = false,
  onOk,
  onCancel,
  closeOnOk = true,
}: BasicModalOptions<Values> = {}) {
  const [openState, setOpenState] = useState(defaultOpen);
  const hide = () => setOpenState(false);
  return {
    openState,
    show: () => setOpenState(true),
    hide,
    modalProps: {
      open: openState,
      /** Gives false when the dialog stays. */
      async onOk(...values: Values): Promise<boolean> {
        try {
          if ((await onOk?.(...values)) === false) return false;
        } catch {
          return false;
        }
        if (closeOnOk) hide();
        return true;
      },
      onCancel() {
        onCancel?.();
        hide();
      },
    },
  };
}
