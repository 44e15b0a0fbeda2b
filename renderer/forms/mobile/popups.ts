import type { DrawerProps } from 'antd';
import { createContext, useContext } from 'react';

/** The element in which pickers and questions open, such as the frame of a phone; without it they fill the window. */
export const PopupContainer = createContext<HTMLElement | null | undefined>(undefined);

/** Settings of a drawer that comes from below. */
export function useSheetProps(): DrawerProps {
  const container = useContext(PopupContainer);
  return {
    placement: 'bottom',
    size: 'auto',
    closable: false,
    ...(container && { getContainer: container, rootStyle: { position: 'absolute' } }),
  };
}
