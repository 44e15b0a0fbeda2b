import { createContext, type RefObject, useContext } from 'react';

interface Shell {
  /** The element in which the frame draws its pages. */
  layoutRef?: RefObject<HTMLElement | null>;
}

export const ShellContext = createContext<Shell>({});

/** @public */
export const useShellContext = () => useContext(ShellContext);
